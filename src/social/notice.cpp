/*
 * Reads the tail of a server's text and hands the text to a board or the chat. A caller that wants
 * the tail obeyed calls readTail first, which changes the notice, and passes its answer to show.
 */
#include "social/notice.h"

#include <cstdlib>

#include "base/chat_channel.h"
#include "social/chat_mgr.h"
#include "widgets/boards.h"

// What stands between the first `tag` and the ">" after it; empty when either is missing.
static std::string valueOf(const std::string& tag, const std::string& text) {
    // Without the tag, start is npos and the search from there finds nothing, so one test of end
    // covers both. In "||<PS=6>", start is 2 and end 7, which leaves "6".
    const size_t start = text.find(tag), end = text.find('>', start);
    return end == std::string::npos ? "" : text.substr(start + tag.size(), end - start - tag.size());
}

NoticePlace Notice::readTail() {
    const size_t start = text.rfind("||<");
    if (start == std::string::npos) return NoticePlace::scrollingBoard;
    const std::string tail = text.substr(start);
    text.resize(start);
    if (const std::string value = valueOf("<PS=", tail); !value.empty())
        speed = strtof(value.c_str(), nullptr);
    if (const std::string value = valueOf("<PL=", tail); !value.empty()) queue = atoi(value.c_str());
    // Without "<PT=" the value is empty, and atoi makes it 0: the scrolling board.
    return atoi(valueOf("<PT=", tail).c_str()) == 1 ? NoticePlace::flashingBoard
                                                    : NoticePlace::scrollingBoard;
}

// In the chat, count is the number of equal lines; the waiting and the vertical board take the
// text alone.
void Notice::show(NoticePlace place, int count, bool append) const {
    widgets::Boards& boards = widgets::Boards::getInstance();
    switch (place) {
        case NoticePlace::chat:
            for (int line = 0; line < count; ++line) {
                ChatMgr::getInstance().DoLuaAddTempMsg(text, {255, 0, 0}, {0, 0, 0}, 0, SEND_CHANNEL_SYSTEM);
            }
            break;
        case NoticePlace::waitingBoard:
            boards.PlayWaitVerticalMsg(text);
            break;
        case NoticePlace::verticalBoard:
            boards.PlayVerticalMsg(text);
            break;
        case NoticePlace::scrollingBoard:
            boards.PlayBoardMsg(text, queue, count, speed, append);
            break;
        case NoticePlace::flashingBoard:
            boards.PlayFlashMsg(text, queue, count, speed, append);
            break;
        case NoticePlace::scripts:
            break;
    }
}
