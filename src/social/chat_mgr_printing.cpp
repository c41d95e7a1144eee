// The chat: the boards and lists that scripts bind, and the lines on them.
#include <algorithm>

#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_markup.h"
#include "social/chat_mgr.h"
#include "social/chat_node.h"
#include "social/qx_main_chat_board_ui.h"
#include "social/social_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/qx_layer.h"

// Null when the widget is gone, and then it is forgotten.
template <class T>
static T* findBound(uint32_t& handle) {
    // Handle 0 stands for "nothing bound" and isn't looked up. The reference lets the member that
    // holds a dead handle be reset on the spot.
    T* widget = handle == 0 ? nullptr : CppLua::getInstance().find<T>(handle);
    if (!widget) handle = 0;
    return widget;
}

// Gives how many lines a list keeps. SEND_CHANNEL_ALL is asked for first, because the comparison
// after it would also give it a number.
static size_t mostLinesOf(int channel) {
    return channel == SEND_CHANNEL_ALL ? 60 : channel < SEND_CHANNEL_DECREE ? 24 : 19;
}

// Binding.

void ChatMgr::SetRecordFrame(QXMainChatBoardUI* board) {
    m_board = board ? board->RegisterHandle() : 0;
    if (board) board->ReleaseAllItem();
    restartNumbers();
}

void ChatMgr::SetChatWndFrame(QXLayer* window) {
    // The ID of the root layer is kept, not the window itself, so DelWndRecordFrame can recognise
    // the window by any layer with the same root.
    m_windowId = window ? window->getRootLayerID() : 0;
}

// A null frame undoes the binding and leaves the stored lines alone. A new frame isn't filled with
// them; it gets the lines printed from now on.
void ChatMgr::SetWndRecordFrame(int channel, QXScrollFrame* frame) {
    if (channel != SEND_CHANNEL_ALL && !isChannel(channel)) return;
    (isChannel(channel) ? m_channels[channel] : m_allChannels).frame = frame ? frame->RegisterHandle() : 0;
    if (!frame) return;
    frame->SetRegistListNode(false);
    frame->SetDelRecycle(false);
}

void ChatMgr::DelWndRecordFrame(QXLayer* window) {
    // Another window may close while the chat's own is open, so only a matching root ends the
    // binding.
    if (window && m_windowId != 0 && window->getRootLayerID() == m_windowId) forgetWindow();
}

// Only the handles go; the stored lines stay. With m_windowId at 0 PrintChat stops, and new lines
// gather in m_waiting until a window is set again.
void ChatMgr::forgetWindow() {
    m_windowId = 0;
    m_allChannels.frame = 0;
    for (LineList& list : m_channels) list.frame = 0;
}

void ChatMgr::BindOtherChatList(int channel, QXLayer* window, QXScrollFrame* frame) {
    if (!isChannel(channel) || !window || !frame) return;
    const uint32_t handle = frame->RegisterHandle();
    vecOtherChatFrame& bound = m_otherFrames[listChannelOf(channel)];
    // A frame that was bound twice to one channel would show each of its lines twice.
    if (std::none_of(bound.begin(), bound.end(), [&](const auto& other) { return other.frame == handle; })) {
        bound.push_back({window->getRootLayerID(), handle});
    }
}

void ChatMgr::DeleteOtherChatList(QXScrollFrame* frame) {
    if (!frame) return;
    const uint32_t handle = frame->getThisHandleID();
    // The caller doesn't say for which channel the frame was bound, and it may be bound for
    // several, so all are searched.
    for (vecOtherChatFrame& bound : m_otherFrames) {
        std::erase_if(bound, [&](const auto& other) { return other.frame == handle; });
    }
}

// Called when the manager starts and when it stops. The board, the window and its frames stay bound.
void ChatMgr::clearLines() {
    auto clear = [](LineList& list) {
        list.lines.clear();
        if (auto* frame = findBound<QXScrollFrame>(list.frame)) frame->ReleaseAllItem(false);
    };
    if (auto* board = findBound<QXMainChatBoardUI>(m_board)) board->ReleaseAllItem();
    clear(m_allChannels);
    for (LineList& list : m_channels) {
        clear(list);
        list.showType = 0;
    }
    // Unlike the chat's own frames, these bindings are dropped and have to be made again with
    // BindOtherChatList.
    m_otherFrames = {};
    m_forbidden = {};
    m_talkMode = SEND_CHANNEL_NEAR;
    SetChatTargetInfo(0, "");
    // Has to follow the clearing, as it looks whether m_allChannels is empty. Lines in m_waiting
    // aren't cleared here, and while there are some the numbers go on.
    restartNumbers();
}

// Two lines of one number would share their place in a list, so numbers go on while any line is left.
void ChatMgr::restartNumbers() {
    // Numbers start at 1 because show and append use 0 for "no line was dropped".
    if (m_waiting.empty() && m_allChannels.lines.empty()) m_nextSeq = 1;
}

// Every frame.

static bool isWhisper(const s_receive_chat_info& line) {
    return line.channel == SEND_CHANNEL_PRIVATE &&
           line.src_role_id != RoleManager::getInstance().getLocalPlayerID();
}

void ChatMgr::PrintChat(float) {
    constexpr int framesPerLine = 5;
    // While a list is touched, nothing is printed, so it doesn't move under the player's finger.
    // The lines wait in the queue meanwhile, and these frames don't count towards the pause below.
    if (m_windowId == 0 || m_board == 0 || isBeingScrolled()) return;
    if (--m_framesToWait > 0) return;
    // After a line the counter goes 4, 3, 2, 1, 0, so every fifth call that gets this far prints
    // one line. Laying out text is thus spread over frames when many lines come at once.
    m_framesToWait = framesPerLine;
    // The whole queue is sifted, not just the next line, so somebody blocked a moment ago also
    // loses the lines he has waiting.
    std::erase_if(m_waiting, [](const auto& line) { return !isWanted(line); });
    if (m_waiting.empty()) return;
    s_receive_chat_info line = takeNextLine();

    if (isWhisper(line)) answerAutomatically(line);
    // Settled before the four places get the line, as they read top_time too. A line that is too
    // tall isn't lost; it is shown as a normal one.
    if (!mayBePinned(line)) line.top_time = 0;
    DoLuaAppendMsg(line);
    DoLuaAppendWndMsg(line);
    DoLuaAppendWndSingleMsg(line);
    DoLuaOtherAppendWndSingleMsg(line);
}

// Whispers, the player's own words and the tips, which tell what he can't do, don't wait for the talk of a
// busy town. Every fourth line is still the oldest of all, so that no flood of them holds up the rest for
// good.
s_receive_chat_info ChatMgr::takeNextLine() {
    constexpr int turns = 4;
    const int64_t ownId = RoleManager::getInstance().getLocalPlayerID();
    const auto concernsPlayer = [ownId](const s_receive_chat_info& line) {
        const bool isTip = line.src_role_id == 0 && line.use_back_colour;  // broadcasts have no ground
        return isTip || line.channel == SEND_CHANNEL_PRIVATE || line.src_role_id == ownId;
    };
    // The turn runs 1, 2, 3, 0. On 0 the oldest line is taken; on the others the oldest that
    // concerns the player, or the oldest of all if none does.
    m_turn = (m_turn + 1) % turns;
    auto next = m_turn == 0 ? m_waiting.begin() : std::ranges::find_if(m_waiting, concernsPlayer);
    if (next == m_waiting.end()) next = m_waiting.begin();
    s_receive_chat_info line = std::move(*next);
    m_waiting.erase(next);
    return line;
}

// The player may have chosen whom he hears after a line arrived.
bool ChatMgr::isWanted(const s_receive_chat_info& line) {
    const SocialMgr& social = SocialMgr::getInstance();
    const bool onlyFriends = isWhisper(line) && AutoGameSetMgr::getInstance().GetTalk_Flit() == 1;
    // The blacklist holds for every channel, the wish to hear only friends just for whispers of
    // others.
    return !social.has_black(line.src_role_id) && (!onlyFriends || social.has_friend(line.src_role_id));
}

// A player's line may not lie over most of the others.
bool ChatMgr::mayBePinned(const s_receive_chat_info& line) {
    constexpr int mostRows = 2;
    // Lines without pinning and those of the game pass unmeasured. For a player's line the board
    // has to count the rows, so without a board it isn't pinned.
    if (line.top_time <= 0 || line.src_role_id <= 0) return true;
    const auto* board = findBound<QXMainChatBoardUI>(m_board);
    return board && board->countRows(line) <= mostRows;
}

bool ChatMgr::isBeingScrolled() const {
    auto isTouched = [](const LineList& list) {
        // Does without findBound, which would reset the handle: this method is const and only
        // looks.
        auto* frame = list.frame == 0 ? nullptr : CppLua::getInstance().find<QXScrollFrame>(list.frame);
        return frame && frame->isTouching();
    };
    return isTouched(m_allChannels) || std::any_of(m_channels.begin(), m_channels.end(), isTouched);
}

void ChatMgr::answerAutomatically(const s_receive_chat_info& line) {
    const AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    // An automatic answer isn't answered again, or two clients with this setting would write to
    // each other without end.
    if (line.auto_reply || settings.GetTalk_AutoBack() != 1 || settings.GetTalk_BackStrInfo().empty()) return;
    // The mark in front lets readLine on the other side set auto_reply. The answer goes through
    // Send_Chat and so keeps to the level and the interval of the private channel.
    Send_Chat(chat::autoReplyMark + settings.GetTalk_BackStrInfo(), SEND_CHANNEL_PRIVATE, line.src_role_id);
}

// The four places of a line.

void ChatMgr::DoLuaAppendMsg(const s_receive_chat_info& line) {
    auto* board = findBound<QXMainChatBoardUI>(m_board);
    if (!board) return;
    const bool isPinned = line.top_time > 0;
    ChatNode* node = isPinned ? board->GetSpecialItem(line.top_time) : board->GetNormalItem();
    node->SetNodeID(line.seq);
    node->SetNormalStyleData(&line, 0, isPinned || m_hidesIcons);
    node->setContentSize(node->getContentSize());
    if (isPinned) {
        board->UpdateSpecialNodeFrame();
    } else {
        board->UpdateNodeFrame();
    }

    // Only nearby talk of a role gets a bubble. Its words are taken from the node once that has
    // its data, so without a board there is no bubble either.
    if (line.channel != SEND_CHANNEL_NEAR || line.src_role_id == 0 || node->GetTalk().empty()) return;
    // The speaker may have left the map before his line had its turn.
    if (Role* speaker = RoleManager::getInstance().findRole(line.src_role_id)) {
        speaker->ShowTalkPaoPao(node->GetTalk());
    }
}

void ChatMgr::DoLuaAppendWndMsg(const s_receive_chat_info& line) {
    append(m_allChannels, mostLinesOf(SEND_CHANNEL_ALL), line);
}

void ChatMgr::DoLuaAppendWndSingleMsg(const s_receive_chat_info& line) {
    // A line outside the known channels stays on the board and in the list of all channels.
    if (isChannel(line.channel))
        append(m_channels[listChannelOf(line.channel)], mostLinesOf(line.channel), line);
}

void ChatMgr::DoLuaOtherAppendWndSingleMsg(const s_receive_chat_info& line) {
    if (!isChannel(line.channel)) return;
    const int channel = listChannelOf(line.channel);
    CppLua& lua = CppLua::getInstance();
    // Windows may close without DeleteOtherChatList being called, so dead bindings are cleared out
    // before each line.
    std::erase_if(m_otherFrames[channel], [&](const ChatListFrameData& bound) {
        return !lua.GetUsedLayerWithID(bound.windowId) || !lua.find<QXScrollFrame>(bound.frame);
    });
    // Goes over a copy, so that a change of the bindings while a line is shown can't spoil the
    // loop. For the same reason each frame is looked up again.
    for (const ChatListFrameData& bound : vecOtherChatFrame(m_otherFrames[channel])) {
        auto* frame = lua.find<QXScrollFrame>(bound.frame);
        if (!frame) continue;
        // No LineList stands behind these frames, so the frame's own count decides, and the oldest
        // item goes by its place instead of its number.
        if (frame->GetItemCount() > static_cast<int>(mostLinesOf(channel))) frame->DelItemWithIndex(0, true);
        show(*frame, line, m_channels[channel].showType);
    }
}

// The line is stored even when no frame is bound. With a limit of 24, the 25th line pushes out the
// first, whose number goes to show so that its item leaves the frame too.
void ChatMgr::append(LineList& list, size_t mostLines, const s_receive_chat_info& line) {
    uint32_t droppedSeq = 0;
    list.lines.push_back(line);
    if (list.lines.size() > mostLines) {
        droppedSeq = list.lines.front().seq;
        list.lines.pop_front();
    }
    if (auto* frame = findBound<QXScrollFrame>(list.frame)) show(*frame, line, list.showType, droppedSeq);
}

// A list that stood at its end follows the new line; any other stays where the player left it.
void ChatMgr::show(QXScrollFrame& frame, const s_receive_chat_info& line, int showType, uint32_t droppedSeq) {
    constexpr const char* nodeName = "ChatNode";
    // Both are read before the list changes: a new line moves the end, and a list that stood there
    // would no longer seem to.
    const bool wasAtEnd = frame.IsInDown();
    const engine::Vec2 position = frame.GetCurPos();
    if (droppedSeq != 0) frame.DelItem(droppedSeq);
    QXListNode* item = frame.AddItem(line.seq);
    if (!item) return;

    const float width = frame.GetItemSize().width;
    // An item may come back with the ChatNode of an earlier line. That node is reset and used
    // again instead of laying a second one over it.
    auto* node = dynamic_cast<ChatNode*>(item->getChildByName(nodeName));
    if (node) {
        node->ResetInit(width, line.seq);
    } else {
        node = ChatNode::create(width, line.seq);
        item->addChild(node, 0, nodeName);
    }
    node->setData(&line, showType, line.top_time > 0 || m_hidesIcons);
    const engine::Size size = node->getContentSize();
    node->setContentSize(size);
    // The item takes the height of its text before UpdateNodeFrame sets the items in place;
    // otherwise lines of several rows would overlap.
    item->setContentSize(size);
    frame.UpdateNodeFrame(true);

    // A list that fits into its frame has nowhere to scroll.
    if (!frame.IsHightThanFrame()) return;
    if (wasAtEnd) {
        frame.MoveToDown();
    } else {
        frame.SetMovePos(position);
    }
}

// Lines that were shown.

const s_receive_chat_info* ChatMgr::GetReceiveData(uint32_t seq) const {
    const auto& lines = m_allChannels.lines;
    auto found = std::find_if(lines.begin(), lines.end(), [&](const auto& line) { return line.seq == seq; });
    return found == lines.end() ? nullptr : &*found;
}

// Compares what was said, by whom and to whom, but not the number or the time. Two equal lines of
// one speaker therefore count as the same, and null equals nothing.
bool ChatMgr::LuaIsChatInfoEqual(const s_receive_chat_info* a, const s_receive_chat_info* b) {
    return a && b && a->src_role_id == b->src_role_id && a->dest_role_id == b->dest_role_id &&
           a->channel == b->channel && a->src_name == b->src_name && a->dest_name == b->dest_name &&
           a->text == b->text && a->auto_reply == b->auto_reply;
}

void ChatMgr::DoLuaDeleteMsg(const s_receive_chat_info& line) {
    const auto& lines = m_allChannels.lines;
    auto found = std::find_if(lines.begin(), lines.end(),
                              [&](const auto& shown) { return LuaIsChatInfoEqual(&shown, &line); });
    if (found == lines.end()) return;
    // Number and channel are copied because removeFrom erases the element that found points to.
    // The line passed in may be that very element, so it isn't read after this either.
    const uint32_t seq = found->seq;
    const int channel = listChannelOf(found->channel);

    auto removeFrom = [&](LineList& list) {
        std::erase_if(list.lines, [&](const auto& shown) { return shown.seq == seq; });
        if (auto* frame = findBound<QXScrollFrame>(list.frame)) {
            frame->DelItem(seq);
            frame->UpdateNodeFrame(true);
        }
    };
    removeFrom(m_allChannels);
    if (isChannel(channel)) removeFrom(m_channels[channel]);
    if (auto* board = findBound<QXMainChatBoardUI>(m_board)) {
        board->DelItem(seq);
        board->UpdateNodeFrame();
    }
}
