// Frame animations on the map, by the id of their first picture.
#pragma once

#include <cstdint>
#include <string>

class QXAnimNode;

constexpr int playForEver = -1;

// Plays one that the table of animations lists; false, and nothing changes, when it doesn't.
bool playListedAnimation(QXAnimNode& node, int64_t id, int loops = playForEver);

// A new node that plays the listed animation for ever, or else so many frames from another picture on.
QXAnimNode* createAnimation(int64_t id, const std::string& otherPicture, int otherFrames);
