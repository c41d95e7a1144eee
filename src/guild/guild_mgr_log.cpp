// The guild's log, which lies in the role's settings as "time,name,kind,text.time,name,kind,text".
#include "base/clock.h"
#include "base/fields.h"
#include "guild/guild_helpers.h"
#include "skill/auto_game_set_mgr.h"

// A name with one of the separators couldn't be read back.
static std::string withoutSeparators(std::string name) {
    replace_str(name, ",", "，");
    replace_str(name, ".", "．");
    return name;
}

const std::vector<GuildMenberLog>& GuildMgr::GetGuildLog() {
    // The entries in memory belong to one guild. After a change of guild, or while there are none,
    // the settings are read again.
    if (!m_log.empty() && m_logGuildId == m_guild.id) return m_log;
    m_log.clear();
    m_logGuildId = m_guild.id;
    for (const std::string& entry : base::split(AutoGameSetMgr::getInstance().GetGuildLog(m_guild.id), ".")) {
        base::Fields fields(entry, ",");
        // An entry may lack the text at its end. With any other number of fields it isn't an entry
        // and is passed over.
        if (fields.count() != 3 && fields.count() != 4) continue;
        // Braces evaluate their parts from left to right, so the four calls take the fields in the
        // order they were stored.
        m_log.push_back({fields.text(), fields.text(), fields.number(), fields.text()});
    }
    return m_log;
}

void GuildMgr::SaveGuildLog(const std::string& name, int kind, const std::string& text) {
    constexpr size_t mostEntries = 50;
    // Brings the current guild's log into memory. Without it the new entry could join another
    // guild's log, or replace the stored one.
    GetGuildLog();
    m_log.push_back({getcurrTime(), base::plainName(name), kind, base::plainName(text)});
    // New entries go to the end, so the oldest are cut off at the front: with 51 entries the first
    // one goes.
    if (m_log.size() > mostEntries) m_log.erase(m_log.begin(), m_log.end() - mostEntries);

    std::string stored;
    for (const GuildMenberLog& entry : m_log) {
        if (!stored.empty()) stored += ".";
        stored += entry.time + "," + withoutSeparators(entry.name) + "," + std::to_string(entry.kind) + "," +
                  withoutSeparators(entry.text);
    }
    AutoGameSetMgr::getInstance().SetGuildLog(m_guild.id, stored);
    guild::report("NewGuildLog", m_log.back().name, kind);
}
