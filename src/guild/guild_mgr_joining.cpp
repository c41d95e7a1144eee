// The guild: the list of all, applying to one, founding one and leaving it.
#include <algorithm>

#include "base/lookup.h"
#include "config/filter_mgr.h"
#include "guild/guild_helpers.h"

using namespace guild;

// The list.

void GuildMgr::sendAllGuildRequest(bool siegeList) {
    SIC_GUILD_GetAllGuildInfo request;
    request.set_b_sbklist(siegeList);
    net::send(ID_COMMAND_GUILD_C_GetAllGuildInfo, request);
}

void GuildMgr::onServerAllGuildInfo(const SIS_GUILD_AllGuildInfo& message) {
    // m_guilds finds a guild by its id, while m_guildList keeps the order in which the server sent
    // them. The two have to be rebuilt together, or the list would name guilds that can't be
    // looked up.
    m_guilds.clear();
    m_guildList.clear();
    for (const st_GuildWarInfo& entry : message.s_guildinfo()) {
        GuildInfo guild;
        guild.id = entry.dw_guildid();
        guild.name = base::plainName(entry.w_guildname());
        guild.leaderName = base::plainName(entry.w_leadername());
        guild.memberCount = entry.n_membernumber();
        guild.memberLimit = entry.n_maxnumber();
        guild.needLevel = entry.n_applylevel();
        guild.level = static_cast<int>(entry.by_level());
        // m_appliedTo outlives the list, so a newly received one still marks the guilds the player
        // has applied to.
        guild.applied = m_appliedTo.contains(guild.id);
        guild.pass = entry.b_pass();
        m_guilds.emplace(guild.id, guild);
        m_guildList.push_back(guild.id);
    }
    report("RecvGuildList");
}

const GuildInfo* GuildMgr::GetSelGuildInfo(uint32_t guildId) const {
    // Null for a guild that isn't in the list received last.
    return base::findIn(m_guilds, guildId);
}

void GuildMgr::sendGuildSymbol(uint32_t guildId) {
    SIC_GUILD_GetGuildBoardInfo request;
    request.set_dw_guildid(guildId);
    net::send(ID_COMMAND_GUILD_C_GetGuildBoardInfo, request);
}

void GuildMgr::onGuildRecruitInfo(const SIS_GUILD_GuildRecruitInfo& message) {
    const uint32_t id = message.dw_guildid();
    const std::string text = base::plainText(message.w_symbol());
    // The text of the player's own guild is kept in two places, that of another guild only if it
    // is in the list. The windows are told in each case.
    if (id == m_guild.id) {
        m_boardText = m_guild.symbol = text;
    } else if (m_guilds.contains(id)) {
        m_guilds[id].symbol = text;
    }
    report("RecvSymbol", message.dw_guildid());
}

// Applying.

void GuildMgr::sendJoinGuild(uint32_t guildId) {
    // Marked before the server has answered. If it refuses, onJoinGuildResult takes the mark back,
    // unless an earlier application to the same guild still stands.
    m_appliedTo.insert(guildId);
    SIC_GUILD_JoinGuildInRecruit request;
    request.set_dw_roleid(RoleManager::getInstance().getLocalPlayerID());
    request.set_dw_guildid(guildId);
    net::send(ID_COMMAND_GUILD_C_JoinGuildInRecruit, request);
}

void GuildMgr::onJoinGuildResult(const SIS_GUILD_JoinGuildResult& message) {
    const uint32_t id = message.dw_guildid();
    if (message.dw_error() != 0) {
        // An id in m_applications belongs to an application the server has accepted, so a failed
        // repeat must not end it. Otherwise this undoes what sendJoinGuild noted.
        if (std::ranges::count(m_applications, id) == 0) endApplication(id);
        return ShowError(message.dw_error());
    }
    // Taking the id out first keeps it unique and moves it to the end, where onRevokeGuildResult
    // looks for the newest application: 3, 8, 5 becomes 3, 5, 8 after another application to 8.
    std::erase(m_applications, id);
    m_applications.push_back(id);
    m_appliedTo.insert(id);
    if (m_guilds.contains(id)) m_guilds[id].applied = true;
    report("RecvJoin");
}

// The guild loses its mark in the list.
void GuildMgr::endApplication(uint32_t guildId) {
    std::erase(m_applications, guildId);
    m_appliedTo.erase(guildId);
    // The test keeps the subscript from adding an empty guild under an id that isn't in the list.
    if (m_guilds.contains(guildId)) m_guilds[guildId].applied = false;
}

void GuildMgr::sendCancelGuild() {
    SIC_GUILD_CancelGuildInRecruit request;
    request.set_dw_roleid(RoleManager::getInstance().getLocalPlayerID());
    net::send(ID_COMMAND_GUILD_C_CancelGuildInRecruit, request);
}

// Neither the request nor the answer names a guild: the newest application is meant.
void GuildMgr::onRevokeGuildResult(const SIS_GUILD_RevokeGuildResult& message) {
    if (message.dw_error() != 0) return;
    if (!m_applications.empty()) endApplication(m_applications.back());
    report("RecvCancelJoin");
}

// Founding, leaving and dissolving.

void GuildMgr::sendCreateGuild(const std::string& name, int64_t itemId) {
    constexpr int shortest = 2, longest = 7, mostBytes = 100;
    // The length is checked before the filter is asked, and each hurdle has a text of its own.
    // Nothing is sent unless the name passes both.
    if (!checkText(name, shortest, longest, Text::wrongNameLength)) return;
    if (FilterMgr::getInstance().IsNameLegal(name, mostBytes) != FilterMgr::accepted) {
        return showTip(Text::forbiddenWord);
    }
    SIC_GUILD_Create request;
    request.set_n64_itemid(itemId);
    request.set_w_guildname(name);
    net::send(ID_COMMAND_GUILD_C_Create, request);
}

void GuildMgr::sendLeaveGuild() {
    net::send(ID_COMMAND_GUILD_C_LeaveGuild);
}

void GuildMgr::onGuildLeaveResult(const SIS_GUILD_LeaveResult& message) {
    // For the player the whole guild is given up; for anyone else a single member goes and the log
    // notes it.
    if (isLocalPlayer(message.dw_srcroleid())) {
        leaveGuild();
    } else {
        removeMember(message.dw_srcroleid(), GuildMenberLog::left, "");
    }
    report("RecvLeave", Long64ToString(message.dw_srcroleid()));
}

void GuildMgr::sendDestroyGuild() {
    for (const auto& [id, city] : m_cities) {
        // Both conditions have to hold for the same city. A war in a city the guild hasn't signed
        // up for doesn't stop the request, nor does a sign-up where there is no war.
        if (city.inWar && city.signedUp.contains(m_guild.id)) return report("GuildAttactNotDestory");
    }
    SIC_Guild_Dissolution request;
    request.set_dw_npcid(0);
    net::send(ID_COMMAND_GUILD_C_Dissolution, request);
}

void GuildMgr::onGuildDestoryed() {
    // Comes first, so that whoever hears the report below finds the guild already left.
    leaveGuild();
    showTip(Text::dissolved);
    report("GuildDestory");
}
