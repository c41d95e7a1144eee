// The queue of the server's notices that are shown again and again.
#pragma once

#include <vector>

#include "social/notice.h"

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
