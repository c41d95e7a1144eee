// The frame animations of the interface and of items, by the id of their first picture.
#pragma once

#include <cstdint>
#include <string>

struct AniTimeData {
    std::string name;
    float time = 0;  // seconds for each frame
    int Count = 0;
    int blendsrc = 0, blenddst = 0;
    int width = 0, height = 0;
    int imgformat = 0;  // 0: its atlas is a ".png"
};

namespace config {

// Takes the rows of the table over. Their names count as numbers, and of two equal ones the later wins.
void readAnimations();
const AniTimeData* findAnimation(int64_t id);  // or null

}  // namespace config
