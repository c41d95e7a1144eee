// The chat: the way of a line to the server.
#include "base/clock.h"
#include "base/text.h"
#include "config/filter_mgr.h"
#include "engine/log.h"
#include "guild/guild_mgr.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "social/chat_markup.h"
#include "social/chat_mgr.h"
#include "social/team_mgr.h"
#include "widgets/dialogs/tips.h"

namespace {

// Numbers of texts for showTip. The client uses them when it refuses a line itself, and DoError
// when the server does.
enum Text {
    notInThatChannel = 175,
    sendingFailed = 177,
    partnerOffline = 178,
    tooLong = 179,
    silenced = 234,
    itemMissing = 2029,
    nothingWritten = 2047,
    tooOften = 13040,
};

// Takes a copy, as FilterText changes the text it is given.
std::string masked(std::string text) {
    FilterMgr::getInstance().FilterText(text);
    return text;
}

// Leaves the faces and links that the client makes: a forbidden word may be a number that also stands there.
std::string maskWords(const std::string& text, const std::vector<std::string>& faces) {
    std::string result;
    // Everything before next is already in the result. Text from there on is masked only when a
    // tag to be kept follows or the line ends.
    size_t next = 0;
    for (size_t end = text.find('>'); end != text.npos; end = text.find('>', end + 1)) {
        const size_t start = text.rfind('<', end);
        // A '<' before next belongs to a tag that was already copied, so this '>' is plain text.
        if (start == text.npos || start < next) continue;
        const std::string tag = text.substr(start, end + 1 - start);
        // A tag counts as the client's own if keepPlayersMarkup leaves it as it is. Any other
        // stays in the open piece and is masked with it. From "a<x>b" with a good tag come masked
        // "a", "<x>" as it stands and masked "b".
        if (chat::keepPlayersMarkup(tag, faces) != tag) continue;
        result += masked(text.substr(next, start - next)) + tag;
        next = end + 1;
    }
    return result + masked(text.substr(next));
}

// Returns false so that a channel can show its reason and report the failure in one statement.
bool refuse(Text why) {
    showTip(why);
    return false;
}

}  // namespace

void ChatMgr::Send_Chat(std::string text, ESendChatChannel channel, int64_t targetId) {
    replace_str(text, "\n", " ");
    replace_str(text, "\r", " ");
    // Commands leave before the limits are checked, so they work at any level and don't start the
    // interval. The first of the three that knows the text ends the search.
    if (is_OtherOrder(text) || is_gmorder(text) || is_OtherGMOrder(text)) return;
    if (!CheckChatCondition(channel)) return;

    // Masking comes before the level is put in front, so a forbidden number can't spoil the part
    // that readSegments looks for.
    text = maskWords(text, m_faces);
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // An empty text stays empty, so that the channel refuses it.
    if (!text.empty())
        text = engine::format("(Lv:%d)", player ? player->getLevel() : 1) + chat::separator + text;
    // Only a line that went out starts the interval; after a refusal the player may try again at
    // once.
    if (sendOnChannel(text, channel, targetId)) UpdateChatConditionTime(channel);
}

// Limits.

uint32_t ChatMgr::getStamp() {
    return static_cast<uint32_t>(timeout_gettime() * 1000);
}

bool ChatMgr::CheckChatCondition(ESendChatChannel channel) const {
    auto found = m_conditions.find(channel);
    // A channel without an entry in m_conditions can't be used for sending, and no tip is shown
    // for it.
    if (found == m_conditions.end()) return false;
    const ChatCondition& condition = found->second;
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // A player of exactly minLevel may talk. Without a player the level isn't checked, only the
    // interval.
    if (player && player->getLevel() < condition.minLevel) {
        showTip(condition.levelRefusal);
        return false;
    }
    // With an interval of 5000 and a last line at 12000, a line at 15000 is refused, as 3000 is
    // less; at 17000 it may go.
    if (getStamp() - condition.lastSent < static_cast<uint32_t>(condition.interval)) {
        showTip(condition.intervalRefusal);
        return false;
    }
    return true;
}

void ChatMgr::UpdateChatConditionTime(ESendChatChannel channel) {
    auto found = m_conditions.find(channel);
    if (found != m_conditions.end()) found->second.lastSent = getStamp();
}

// The channels.

bool ChatMgr::sendOnChannel(const std::string& text, ESendChatChannel channel, int64_t targetId) {
    switch (channel) {
        case SEND_CHANNEL_PRIVATE:
            return Send_Private_Chat(text, channel, targetId);
        case SEND_CHANNEL_TEAM:
            return Send_Team_Chat(text, channel);
        case SEND_CHANNEL_GUILD:
            return Send_Guild_Chat(text, channel);
        case SEND_CHANNEL_MAP:
            return Send_Map_Chat(text, channel);
        case SEND_CHANNEL_QILI:
        case SEND_CHANNEL_QILI2:
            return Send_Qili_Chat(text, channel);
        case SEND_CHANNEL_DECREE:
            return Send_Decree_Chat(text, channel);
        default:
            // Channels without a case are checked like nearby talk, but the request still carries
            // their own number. Only the private channel uses targetId.
            return Send_Near_Chat(text, channel);
    }
}

bool ChatMgr::Send_Near_Chat(const std::string& text, ESendChatChannel channel) {
    return text.empty() ? refuse(nothingWritten) : Send_ChatMsg2Server(text, channel);
}

// An empty whisper fails in Send_ChatMsg2Server without a tip, unlike on the other channels, which
// show nothingWritten.
bool ChatMgr::Send_Private_Chat(const std::string& text, ESendChatChannel channel, int64_t targetId) {
    return text != " " && Send_ChatMsg2Server(text, channel, targetId);
}

bool ChatMgr::Send_Team_Chat(const std::string& text, ESendChatChannel channel) {
    if (text.empty()) return refuse(nothingWritten);
    // Asked here so that the player gets the reason at once, without a request to the server.
    if (TeamMgr::getInstance().getTeamId() == 0) return refuse(notInThatChannel);
    return Send_ChatMsg2Server(text, channel);
}

bool ChatMgr::Send_Guild_Chat(const std::string& text, ESendChatChannel channel) {
    if (text.empty()) return refuse(nothingWritten);
    const uint32_t guildId = GuildMgr::getInstance().getGuildDesc().id;
    // Both 0 and the highest number stand for having no guild.
    if (guildId == 0 || guildId == UINT32_MAX) return refuse(notInThatChannel);
    return Send_ChatMsg2Server(text, channel);
}

bool ChatMgr::Send_Map_Chat(const std::string& text, ESendChatChannel channel) {
    return Send_Near_Chat(text, channel);
}

bool ChatMgr::Send_Qili_Chat(const std::string& text, ESendChatChannel channel) {
    return Send_Near_Chat(text, channel);
}

bool ChatMgr::Send_Decree_Chat(const std::string& text, ESendChatChannel channel) {
    return Send_Near_Chat(text, channel);
}

bool ChatMgr::Send_ChatMsg2Server(const std::string& text, ESendChatChannel channel, int64_t targetId,
                                  bool autoReply) {
    if (text.empty()) return false;
    // The limit is in bytes, not characters, and the level in front counts too. In UTF-8 most
    // Chinese characters take three bytes.
    if (text.size() > chat::mostBytes) return refuse(tooLong);
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    SIC_WORD_RoleChat request;
    request.set_w_info(text);
    request.set_dw_destroleid(targetId);
    request.set_by_channel(channel);
    request.set_by_autoreply(autoReply);
    // Without a player -1 is sent in place of his role type.
    request.set_n_tag(player ? player->getRoleTypeWithSex() : -1);
    net::send(ID_COMMAND_WORD_C_RoleRoleChat, request);
    // True means that the request was handed to the net, not that the server took it. Its refusal
    // comes later by way of onServer_Receive_Chat_Info and DoError.
    return true;
}

void ChatMgr::DoError(uint32_t code) {
    constexpr std::pair<uint32_t, Text> texts[] = {
        {1, sendingFailed}, {3, tooLong},           {10, silenced},
        {21, itemMissing},  {30, partnerOffline},   {35, itemMissing},
        {36, tooOften},     {40, notInThatChannel}, {50, notInThatChannel},
    };
    // Several codes may share a text, as 21 and 35 do, but each code stands there once, so one tip
    // at most appears. An unknown code shows nothing.
    for (const auto& [known, text] : texts) {
        if (known == code) showTip(text);
    }
}
