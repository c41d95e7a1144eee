// What the client keeps of guilds, their members, sieges and wars.
#pragma once

#include <cstdint>
#include <map>
#include <string>

// Positions from 4 on are made and named by each guild.
enum EGuildMemberPos : int {
    EGMP_Member,
    EGMP_Leader,
    EGMP_ViceLeader,
    EGMP_Elite,
    EGMP_FirstNamed,
    EGMP_Count = 14,
};

// The player's own guild.
struct sGuildDesc {
    uint32_t id = 0;  // 0: the player has none
    int64_t leaderId = 0;
    std::string name, leaderName;
    std::string symbol;  // the text of its board
    int level = 0;
    int rank = 0;
    int money = 0;
    int memberCount = 0, memberLimit = 0;
    bool pass = false;  // applicants need no approval
};

// A guild in the list of all.
struct GuildInfo {
    uint32_t id = 0;
    std::string name, leaderName;
    std::string symbol;
    int memberCount = 0, memberLimit = 0;
    int level = 0;
    int needLevel = 0;  // of an applicant
    int rank = 0;
    bool applied = false;  // by the player
    bool pass = false;
};

struct GuildMemberInfo {
    int64_t roleId = 0;
    std::string name;
    int position = EGMP_Member;
    int roleType = 0;
    int level = 0;
    int ranking = 0;
    int contribution = 0;
    int sex = 0;
    bool online = false;
    std::string lastLogoutTime, joinTime;  // as the server writes them
};

// An entry of the log that the client keeps of the player's guild.
struct GuildMenberLog {
    enum Kind { joined, left, expelled, allied, allianceEnded, hostile, hostilityEnded, warBegan, warEnded };

    std::string time;
    std::string name;  // of the member, or of the other guild
    int kind = joined;
    std::string text;  // who expelled the member
};

// A player who asks to join.
struct guildRecruitInfo {
    std::string name;
    int64_t roleId = 0;
    int level = 0;
    int roleType = 0;
    bool online = false;
};

// An invitation into a guild, or a guild's offer of an alliance.
struct sInvateData {
    uint32_t guildId = 0;
    int64_t inviterId = 0;  // 0 for an alliance
    std::string guildName;
};

// An allied or hostile guild.
struct SocialGuild {
    uint32_t id = 0;
    std::string name;
};

struct GuildWarData {
    int guildId1 = 0;
    std::string guildName1;
    int guildId2 = 0;
    std::string guildName2;
    int64_t endTime = 0;  // seconds since 1970
};

// A guild at war with the player's.
struct EnemyGuildData {
    uint32_t id = 0;
    std::string name;
    int64_t secondsLeft = 0;
};

// A city that guilds fight for: a castle on a map.
struct AttackMapInfo {
    uint32_t Castleid = 0;
    std::string CastleName;
    uint32_t MapId = 0;
    std::string MapName;
    std::string Name;
    uint32_t id = 0;
};

// Who holds a city, and who besieges it.
struct guildSBKAttackData {
    uint32_t holderId = 0;
    uint32_t mapId = 0;
    std::string holderName, leaderName;
    std::string occupationTime;
    bool inWar = false;
    uint32_t tempHolderId = 0;  // who has the castle just now, during the siege
    std::string tempHolderName;
    std::map<uint32_t, std::string> signedUp;  // the names of the guilds that take part
};
