// A long evening in fast motion: rounds of strolling among 100 others, chatting, opening and closing every
// window, and hunting on the other maps. It tells what that left behind.
#pragma once

#include <set>

#include "support/playing.h"

class LongPlay : public Playing {
public:
    struct Outcome {
        double megabytesMore = 0;      // at the end, than after the first rounds
        double longestFrame = 0;       // milliseconds of the main thread, without drawing
        std::string whileDoing;        // in that frame
        int casts = 0;                 // that the servers were asked for
        std::set<std::string> logged;  // but for the lines of an ordinary game
    };
    static constexpr int minutesOfARound = 2, firstRounds = 2;

    Outcome playRounds(int count);

protected:
    void TestBody() override {}  // so that a benchmark can make one

private:
    void pass(const std::string& doing, float seconds);
    void stroll();
    void lookIntoWindows();
    void hunt(int mapId);
    void goTo(int mapId);

    Outcome m_outcome;
};
