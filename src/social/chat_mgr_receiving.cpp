// The chat: lines of the server and of the client on their way into the queue.
#include <algorithm>
#include <unordered_map>

#include "base/player_text.h"
#include "base/text.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_markup.h"
#include "social/chat_mgr.h"
#include "social/social_mgr.h"
#include "widgets/red_point.h"
#include "widgets/texts/rich_markup.h"

static constexpr engine::Color3 red{255, 0, 0}, black{0, 0, 0}, sand{214, 193, 155};

// Splits a line into its level, its time of pinning and its text. Of several levels the first counts: the
// sender's client puts the real one in front.
static void readSegments(const std::string& text, s_receive_chat_info& line) {
    constexpr std::string_view pinned = "TopTime=";
    std::vector<std::string> segments = base::split(text, chat::separator);
    if (segments.size() < 2) segments = {text};
    line.text = segments.back();
    segments.pop_back();
    for (const std::string& segment : segments) {
        if (segment.find("(Lv") != std::string::npos) {
            if (line.level_tag.empty()) line.level_tag = segment;
        } else if (const size_t at = segment.find(pinned); at != std::string::npos) {
            line.top_time = widgets::readNumber(segment.substr(at + pinned.size()));
        }
    }
}

// Lines may come faster than they are printed. Then the oldest gives way of whoever has the most waiting.
void ChatMgr::queue(s_receive_chat_info line) {
    constexpr size_t mostWaiting = 500;
    if (m_waiting.size() >= mostWaiting) dropOneLine();
    m_waiting.push_back(std::move(line));
}

// The game itself counts only while it has more lines than all players, as many of them may talk at once.
void ChatMgr::dropOneLine() {
    static constexpr int64_t game = 0;
    auto speakerOf = [](const s_receive_chat_info& line) { return std::max(line.src_role_id, game); };
    std::unordered_map<int64_t, size_t> counts;
    for (const auto& line : m_waiting) ++counts[speakerOf(line)];
    if (counts[game] * 2 <= m_waiting.size()) counts[game] = 0;
    size_t most = 0;
    for (const auto& [speaker, count] : counts) most = std::max(most, count);
    m_waiting.erase(std::find_if(m_waiting.begin(), m_waiting.end(),
                                 [&](const auto& line) { return counts[speakerOf(line)] == most; }));
}

// Lines of the server.

void ChatMgr::onServer_Receive_Chat_Info(const SIS_WORD_RoleChar& message) {
    if (message.dw_error() != 0) return DoError(message.dw_error());
    const bool isPrivate = message.by_channel() == SEND_CHANNEL_PRIVATE;
    if (isPrivate && SocialMgr::getInstance().has_black(message.dw_srcroleid())) return;
    pushReceiveInfo2Channel(&message);
}

// What the server itself says has no sender, and keeps all of its mark-up.
static s_receive_chat_info readLine(const SIS_WORD_RoleChar& message, const std::vector<std::string>& faces) {
    s_receive_chat_info line;
    line.src_role_id = message.dw_srcroleid();
    line.dest_role_id = message.dw_destroleid();
    line.channel = static_cast<ESendChatChannel>(message.by_channel());
    line.auto_reply = static_cast<uint8_t>(message.by_autoreply()) != 0;
    line.tag = message.i_tag();
    line.src_name = message.w_name();

    std::string text = message.w_msg();
    if (const size_t at = text.find(chat::autoReplyMark); at != std::string::npos) {
        line.auto_reply = true;
        text.erase(at, std::string_view(chat::autoReplyMark).size());
    }
    readSegments(text, line);
    if (line.src_role_id > 0) {
        constexpr int longestPinning = 30'000;  // a forged line may name any "TopTime="
        line.top_time = std::min(line.top_time, longestPinning);
        line.src_name = base::plainName(line.src_name);
        line.level_tag = base::plainTitle(line.level_tag);
        line.text = chat::keepPlayersMarkup(line.text, faces);
    }
    return line;
}

void ChatMgr::pushReceiveInfo2Channel(const SIS_WORD_RoleChar* message) {
    if (!message) return;
    s_receive_chat_info line = readLine(*message, m_faces);
    const bool isPrivate = line.channel == SEND_CHANNEL_PRIVATE;
    const bool isOwn = line.src_role_id == RoleManager::getInstance().getLocalPlayerID();
    if (isPrivate && !isOwn && AutoGameSetMgr::getInstance().GetTalk_Flit() != 0 &&
        !SocialMgr::getInstance().has_friend(line.src_role_id)) {
        return;
    }
    if (isPrivate && isOwn) line.dest_name = line.src_name;
    AddPlayerNameAndID(isPrivate && isOwn ? line.dest_role_id : line.src_role_id, line.src_name);
    if (line.channel == SEND_CHANNEL_DECREE) line.post_time = getStamp();

    line.seq = m_nextSeq++;
    if (isChannel(line.channel) && line.channel != SEND_CHANNEL_SYSTEM) queue(std::move(line));
    if (isPrivate && !isOwn) showRedPoint(RedPoint::privateTalk, true);
}

// Lines of the client.

void ChatMgr::ShowInfoByChatChannel(s_receive_chat_info line, bool dropsSystemLine) {
    line.seq = m_nextSeq++;
    if (line.channel == SEND_CHANNEL_PRIVATE || (line.channel == SEND_CHANNEL_SYSTEM && !dropsSystemLine)) {
        queue(std::move(line));
    }
}

void ChatMgr::DoLuaAddTempMsg(const std::string& text, const engine::Color3& color,
                              const engine::Color3& backColor, int useBack, int channel) {
    s_receive_chat_info line;
    readSegments(text, line);
    line.channel = static_cast<ESendChatChannel>(channel);
    line.tag = 0;
    line.post_time = 0;
    line.use_text_colour = true;
    line.text_colour = color;
    line.use_back_colour = useBack > 0;
    line.back_colour = backColor;
    line.seq = m_nextSeq++;
    queue(std::move(line));
}

void ChatMgr::addSystemLine(const std::string& text) {
    s_receive_chat_info line;
    line.channel = SEND_CHANNEL_SYSTEM;
    line.text = text;
    ShowInfoByChatChannel(std::move(line), false);
}

void ChatMgr::addTipLine(const std::string& text) {
    DoLuaAddTempMsg(text, sand, red, true, SEND_CHANNEL_SYSTEM);
}

void ChatMgr::addAlertLine(const std::string& text) {
    DoLuaAddTempMsg(text, red, engine::white, true, SEND_CHANNEL_SYSTEM);
}

void ChatMgr::addRedLine(const std::string& text) {
    DoLuaAddTempMsg(text, red, black, false, SEND_CHANNEL_SYSTEM);
}

void ChatMgr::addWhiteLine(const std::string& text) {
    DoLuaAddTempMsg(text, engine::white, black, false, SEND_CHANNEL_SYSTEM);
}
