// What the role says by itself, and the other texts and small things kept for it.
#include "base/settings.h"
#include "base/text.h"
#include "engine/log.h"
#include "skill/auto_game_set_mgr.h"

// The mark-up of a face in a shout, and how it stands in the file.
static constexpr const char *faceMark = "Image=", *savedFaceMark = "Image|";
// Loading and saving share this key, so changing it would lose the replies already saved.
static constexpr const char* replyKey = "m_Talk_BackStrInfo";

// Guards the access to m_Talk_OneInfo and keeps other numbers from reaching switches that don't
// belong to a shout.
static bool isShoutLine(int line) {
    return line >= 0 && line < AutoGameSetMgr::shoutLines;
}

static std::string shoutKey(int line) {
    return engine::format("m_Talk_OneInfo_%d", line);
}

static std::string guildLogKey(int guildId) {
    return engine::format("GuildID_%d", guildId);
}

// Flushes after each text, which also writes out values set just before without a flush.
static void save(const std::string& section, const std::string& key, const std::string& text) {
    AutoGameCfg::getInstance().setString(section, key, text);
    AutoGameCfg::getInstance().flush();
}

void AutoGameSetMgr::readTexts() {
    const AutoGameCfg& file = AutoGameCfg::getInstance();
    for (int line = 0; line < shoutLines; ++line) {
        m_Talk_OneInfo[line] = file.getString(m_strSection, shoutKey(line), "");
        // Reverses the replacement made by SetTalk_OneInfo: "Image|5" in the file becomes
        // "Image=5" in memory.
        replace_str(m_Talk_OneInfo[line], savedFaceMark, faceMark);
    }
    m_Talk_BackStrInfo = file.getString(m_strSection, replyKey, "");
}

void AutoGameSetMgr::SetTalk_OneInfo(int line, const std::string& text) {
    if (!isShoutLine(line)) return;
    // Memory keeps the text as given, and only the copy for the file gets the other mark-up.
    // GetTalk_OneInfo therefore answers the same before and after a reload.
    std::string saved = m_Talk_OneInfo[line] = text;
    replace_str(saved, faceMark, savedFaceMark);
    save(m_strSection, shoutKey(line), saved);
}

std::string AutoGameSetMgr::GetTalk_OneInfo(int line) const {
    return isShoutLine(line) ? m_Talk_OneInfo[line] : "";
}

void AutoGameSetMgr::SetTalk_OneBegin(int line, int on) {
    if (isShoutLine(line)) SetAutoGameFunEvent(GameSwitch::firstShoutLine + line, on);
}

int AutoGameSetMgr::GetTalk_OneBegin(int line) const {
    return isShoutLine(line) ? switchOr0(GameSwitch::firstShoutLine + line) : 0;
}

void AutoGameSetMgr::SetTalk_BackStrInfo(const std::string& text) {
    m_Talk_BackStrInfo = text;
    save(m_strSection, replyKey, text);
}

// The log isn't kept in a member: GetGuildLog reads it from the settings at each call, under the
// same key, and gives an empty text for a guild without one.
void AutoGameSetMgr::SetGuildLog(int guildId, const std::string& text) {
    save(m_strSection, guildLogKey(guildId), text);
}

std::string AutoGameSetMgr::GetGuildLog(int guildId) const {
    return AutoGameCfg::getInstance().getString(m_strSection, guildLogKey(guildId), "");
}

void AutoGameSetMgr::SetSpecialWord(const std::string& first, const std::string& second) {
    // Both maps are filled together, one for each direction, so a pair with an empty half is
    // dropped as a whole.
    if (first.empty() || second.empty()) return;
    m_mapSpecialWord[first] = second;
    m_mapReSpecialWord[second] = first;
}

void AutoGameSetMgr::SetAutoKey(int key, int state) {
    m_iLianGongKey = key;
    m_iLianGongState = state;
    // The key is set first because setInt doesn't flush here; the flush in save then covers both
    // values.
    AutoGameCfg::getInstance().setInt(m_strSection, "Skill_LianGongKey", key);
    save(m_strSection, "Skill_LianGongState", std::to_string(state));
}

void AutoGameSetMgr::GetAutoKey(int& key, int& state) const {
    key = m_iLianGongKey;
    state = m_iLianGongState;
}
