/*
 * Sets up the chat and keeps what the rest of it looks up: limits, faces, display settings and
 * names. Init reads the tables, and until it has run no channel has a condition; Destroy drops the
 * lines, the window and the partners but leaves the names. Settings held in arrays are reached
 * only after a range check on the channel. Names go into two maps, by id and by name, which
 * AddPlayerNameAndID fills together.
 */
#include "social/chat_mgr.h"

#include "base/fields.h"
#include "base/lookup.h"
#include "base/player_text.h"
#include "base/settings.h"
#include "base/text.h"
#include "config/miscellaneous.h"
#include "config/tables.h"
#include "engine/log.h"
#include "proto/Game_word.pb.h"

ChatMgr& ChatMgr::getInstance() {
    static auto* instance = new ChatMgr;
    return *instance;
}

// Starting and stopping.

void ChatMgr::Init() {
    m_handlers.start(this, {{ID_COMMAND_WORD_RoleChar, &ChatMgr::onServer_Receive_Chat_Info}});
    clearLines();
    m_tableCommands.clear();
    for (const auto& command : ConfigTable::gmcmdConfig::s_kInstance.rows()) {
        m_tableCommands.insert(command.name);
    }
    readLimits();
    readFaces();
    const std::string account = ClientCfg::getInstance().getString("general", "user", "");
    // exchange stores the new account and returns the old one, so the typed texts outlast a
    // restart for the same account and are cleared for another.
    if (std::exchange(m_account, account) != account) m_history.clear();
}

void ChatMgr::Destroy() {
    m_handlers.stop();
    m_waiting.clear();
    clearLines();
    m_board = 0;
    forgetWindow();
    m_allChannels.showType = 0;
    m_shownChannel = SEND_CHANNEL_NEAR;
    m_partners.clear();
    m_partnerId = 0;
}

// The table has a least level and an interval for each group of channels: "1#note|1000#note|...".
void ChatMgr::readLimits() {
    constexpr int limitsEntry = 20;
    // The order is that of the number pairs in the table: the first pair is for the first group,
    // and so on.
    const struct {
        std::string name;
        std::vector<int> channels;
    } groups[] = {
        {"当前", {SEND_CHANNEL_NEAR}},
        {"喊话", {SEND_CHANNEL_MAP}},
        {"密语", {SEND_CHANNEL_PRIVATE, SEND_CHANNEL_PRIVATE2}},
        {"千里传音", {SEND_CHANNEL_QILI, SEND_CHANNEL_QILI2, SEND_CHANNEL_DECREE}},
        {"帮派", {SEND_CHANNEL_GUILD}},
        {"组队", {SEND_CHANNEL_TEAM}},
    };
    std::vector<int> numbers;
    for (const std::string& segment : base::split(config::miscellaneous(limitsEntry), "|")) {
        base::Fields fields(segment, "#");
        if (fields.count() >= 2) numbers.push_back(fields.number());
    }
    // A last number without a partner is dropped: five numbers fill two groups.
    for (size_t i = 0; i < std::min(std::size(groups), numbers.size() / 2); ++i) {
        ChatCondition condition;
        condition.minLevel = numbers[2 * i];
        condition.interval = numbers[2 * i + 1];
        const char* name = groups[i].name.c_str();
        condition.levelRefusal = engine::format("%d级前不能%s聊天", condition.minLevel, name);
        condition.intervalRefusal = engine::format("%0.1f秒内不能%s聊天", condition.interval / 1000.0, name);
        // 3000 gives 3.0秒, shortened to 3秒; 1500 stays 1.5秒.
        replace_str(condition.intervalRefusal, ".0秒", "秒");
        // Sets lastSent back to 0 as well, and gives each channel its own copy, so the channels of
        // one group keep separate times.
        for (int channel : groups[i].channels) m_conditions[channel] = condition;
    }
}

void ChatMgr::readFaces() {
    constexpr int facesEntry = 44;
    m_faces = base::split(base::Fields(config::miscellaneous(facesEntry), "#").text(), ",");
}

// How lines are shown.

int ChatMgr::listChannelOf(int channel) {
    return channel == SEND_CHANNEL_QILI2 ? SEND_CHANNEL_QILI : channel;
}

void ChatMgr::SetWordShowType(int channel, int type) {
    if (channel == SEND_CHANNEL_ALL) m_allChannels.showType = type;
    if (isChannel(channel)) m_channels[listChannelOf(channel)].showType = type;
}

void ChatMgr::SetTalkNodeColour(int channel, const engine::Color3& text, int hasBack,
                                const engine::Color3& back) {
    // A map takes any number, so SEND_CHANNEL_PRIVATE2, which is 100, can have colours without a
    // range check.
    m_colours[channel] = {text, hasBack == 1, back};
}

const sTalkNodeColour* ChatMgr::GetTalkNodeColour(int channel) const {
    return base::findIn(m_colours, channel);
}

void ChatMgr::SetForbiddenChatChannel(int channel, bool forbidden) {
    if (isChannel(channel)) m_forbidden[channel] = forbidden;
}

bool ChatMgr::LuaCheckShield(int channel) const {
    return isChannel(channel) && m_forbidden[channel];
}

std::string ChatMgr::GetFacePic(int index) const {
    return index >= 0 && index < std::ssize(m_faces) ? m_faces[index] : "";
}

// Names.

void ChatMgr::AddPlayerNameAndID(int64_t id, const std::string& name) {
    const std::string plain = base::plainName(name);
    if (id <= 0 || plain.empty()) return;
    m_names[id] = plain;
    // After a rename from A to B, id 7 is found under both names, while m_names has only B.
    m_ids[plain] = id;
    // Tested first because m_partners[id] alone would make every named player a partner.
    if (m_partners.contains(id)) m_partners[id] = plain;
}

std::string ChatMgr::GetPlayerNameWithID(int64_t id) const {
    auto found = m_names.find(id);
    return found == m_names.end() ? "" : found->second;
}

// As it is shown. The player may have typed it, so nobody else's name gets a sign because of it.
int64_t ChatMgr::GetPlayerIDWithName(const std::string& name) const {
    auto found = m_ids.find(name);
    // 0 can mean unknown because AddPlayerNameAndID refuses ids below 1.
    return found == m_ids.end() ? 0 : found->second;
}

void ChatMgr::AddSecretTalkPlayer(int64_t id, const std::string& name) {
    if (id > 0 && !name.empty()) m_partners[id] = base::plainName(name);
}
