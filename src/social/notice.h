// A notice of the server, and the places where one is shown.
#pragma once

#include <string>

enum class NoticePlace { chat, waitingBoard, verticalBoard, scrollingBoard, scripts, flashingBoard };

// A text with what the scrolling and the flashing board want to know of it.
struct Notice {
    // Takes off a tail such as "||<PS=6><PL=1>", which overrides the speed and the queue. Answers the board
    // that the tail asks for: with "<PT=1>" the flashing one.
    NoticePlace readTail();
    void show(NoticePlace place, int count = 1, bool append = true) const;  // not for the scripts

    std::string text;
    int queue = 0;
    float speed = 0;
};
