/*
 * Counts queued notices down and drops those used up; an interval of 2 shows one at passes 1, 4
 * and 7.
 */
#include "world/server_notices.h"

void NoticeQueue::pass() {
    for (sBoardData& entry : m_entries) {
        if (entry.remaining < 1 || entry.countdown-- > 0) continue;
        entry.countdown = entry.interval;
        entry.notice.show(entry.place, 1, false);
        --entry.remaining;
    }
    std::erase_if(m_entries, [](const sBoardData& entry) { return entry.remaining < 1; });
}
