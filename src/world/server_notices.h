// The server's notices: where each is shown, and the queue of those that are shown again and again.
#pragma once

#include <string>
#include <vector>

enum class NoticePlace { chat, waitingBoard, verticalBoard, scrollingBoard, scripts, flashingBoard };

// A text with what the scrolling and the flashing board want to know of it.
struct Notice {
    // Takes off a tail such as "||<PS=6><PL=1>", which overrides the speed and the queue.
    void readTail();
    void show(NoticePlace place, int count = 1, bool append = true) const;  // not for the scripts

    std::string text;
    int queue = 0;
    float speed = 0;
};

struct sBoardData {
    Notice notice;
    NoticePlace place;
    int remaining;      // showings
    int interval;       // passes between two of them
    int countdown = 0;  // passes until the next
};

class NoticeQueue {
public:
    void add(sBoardData entry) { m_entries.push_back(std::move(entry)); }
    void pass();  // once a second

private:
    std::vector<sBoardData> m_entries;
};
