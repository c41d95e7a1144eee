// Guilds: the player's own with its members, applicants, allies and log, the list of all, and sieges.
#include <cstdio>
#include <ctime>

#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "guild/guild_mgr.h"

using namespace bindings;

namespace {

// The one way from this file to the guild data. The getters below only read what the manager holds
// at the time; the requests go through it as well.
GuildMgr& guilds() {
    return GuildMgr::getInstance();
}

// The list getter is a template argument, so each list gets a plain function of its own without
// parameters, which the table below can register.
template <auto getList>
int count() {
    return static_cast<int>((guilds().*getList)().size());
}

// {"Size": n, key: the array}; without entries only the size.
lua::Record withSize(const char* key, lua::List entries) {
    // The size has to be taken before the entries are moved into the record, as a moved list no
    // longer has its contents.
    lua::Record record = {{"Size", static_cast<int>(entries.size())}};
    // Without entries the key is missing altogether, so a script must look at Size before it goes
    // through the array.
    if (!entries.empty()) record.emplace_back(key, std::move(entries));
    return record;
}

// The player's guild.

lua::Record getOwnGuild() {
    // The description of the guild doesn't hold everything: the contribution, the level needed to
    // join and the highest level come from the manager itself.
    const sGuildDesc& guild = guilds().getGuildDesc();
    return {{"id", guild.id},
            {"leaderId", guild.leaderId},
            {"name", guild.name},
            {"leaderName", guild.leaderName},
            {"symbol", guild.symbol},
            {"level", guild.level},
            {"topten", guild.rank},
            {"money", guild.money},
            {"cur_num", guild.memberCount},
            {"max_num", guild.memberLimit},
            {"bPass", guild.pass},
            {"contri", guilds().GetGuildContribution()},
            {"NeedLevel", guilds().getJoinLevel()},
            {"MaxLevel", guilds().GetGuildMaxLevel()}};
}

void create(const std::string& name, lua::Whole itemId) {
    guilds().sendCreateGuild(name, itemId);
}

void setPass(int pass) {
    // Scripts give a number: 1 becomes true, 0 and negative numbers become false.
    guilds().SendPass(pass > 0);
}

// Members and positions.

// Roughly: a year has 365 days, and a month 30 and a half.
double getDaysAway(const GuildMemberInfo& member) {
    // Must come first, because an online member can still carry the time of an earlier logout,
    // which would count as absence.
    if (member.online) return 0;
    int year = 2020, month = 10, day = 10;  // where the text doesn't say
    // A member with no logout on record is counted from the day of joining.
    const std::string& since = member.lastLogoutTime.empty() ? member.joinTime : member.lastLogoutTime;
    // Reading stops behind the day, so a time of day in the text is ignored. A field that can't be
    // read keeps its default: "2023-05" gives 10 May 2023.
    std::sscanf(since.c_str(), "%9d-%9d-%9d", &year, &month, &day);

    const std::time_t now = std::time(nullptr);
    std::tm today{};
    localtime_r(&now, &today);
    // m / 2 rounds down, which adds one day for every second month. 5 March 2024 is 738760 + 90 +
    // 1 + 5 = 738856 and 28 February 738849, which makes 7 days where the calendar has 6. The 64
    // bits matter, as a nine-digit year times 365 would overflow an int.
    auto dayNumber = [](int64_t y, int64_t m, int64_t d) { return y * 365 + m * 30 + m / 2 + d; };
    // The C library counts years from 1900 and months from 0, the text counts them as people do;
    // both sides must use the same count before they are subtracted.
    return asNumber(dayNumber(today.tm_year + 1900, today.tm_mon + 1, today.tm_mday) -
                    dayNumber(year, month, day));
}

// LastOutTime is the stored text, unchanged and possibly empty; OutTimeDay is calculated anew in
// each call and so grows without any new data from the manager.
lua::Record describeMember(const GuildMemberInfo& member) {
    return {{"roleId", member.roleId},
            {"name", member.name},
            {"position", member.position},
            {"roleType", member.roleType},
            {"level", member.level},
            {"ranking", member.ranking},
            {"contribute", member.contribution},
            {"sex", member.sex},
            {"onLine", member.online},
            {"LastOutTime", member.lastLogoutTime},
            {"OutTimeDay", getDaysAway(member)}};
}

// An id the manager has no data for gives no record, and getMemberAt passes that on.
std::optional<lua::Record> getMember(int64_t roleId) {
    return recordOf(guilds().GetMemberData(roleId), describeMember);
}

// Goes from the place, counted from 0, to the id and from there to the data. It gives nothing if
// the place is outside the list or if the id has no data.
std::optional<lua::Record> getMemberAt(int index) {
    const int64_t* roleId = elementAt(guilds().getMember(), index);
    return roleId ? getMember(*roleId) : std::nullopt;
}

// Gives only ids, which a script turns into records with getMember. The order is the one the
// manager fills in here, so a place in this list mustn't be used as an index for getMemberAt,
// which counts in getMember's list.
lua::List listMembersByRank() {
    std::vector<int64_t> ids;
    guilds().GetPosSoldMember(ids);
    return listOf(ids, [](int64_t id) { return lua::Record{{"MemberID", id}}; });
}

lua::List listPositions() {
    // The four fixed positions are written out because their order here is the order shown to the
    // script, whatever their numeric values are.
    std::vector<int> byRank = {EGMP_Leader, EGMP_ViceLeader, EGMP_Elite, EGMP_Member};
    // The named positions follow by number; EGMP_Count is the end and isn't a position itself.
    for (int position = EGMP_FirstNamed; position < EGMP_Count; ++position) byRank.push_back(position);
    return listOf(byRank, [](int position) {
        return lua::Record{{"postion", position}, {"PosName", guilds().strGetGuildPosName(position)}};
    });
}

// Scripts give the position first, the manager takes the name first, so this can't be bound
// directly like the neighbouring functions for positions.
void renamePosition(int position, const std::string& name) {
    guilds().DoEditPosName(name, position);
}

// Applicants and invitations.

std::optional<lua::Record> getApplicantAt(int index) {
    // The index counts from 0 in the same list whose size Guild_GetJoinPlayerNum gives, so valid
    // places end at that number less one.
    return recordOf(elementAt(guilds().getWantJoinList(), index), [](const guildRecruitInfo& applicant) {
        return lua::Record{{"name", applicant.name},
                           {"id", applicant.roleId},
                           {"level", applicant.level},
                           {"roleType", applicant.roleType},
                           {"onLine", applicant.online}};
    });
}

lua::Record getFirstInvitation() {
    // Without an invitation the record still comes, with the id 0 and an empty name, so a script
    // has to test the id. listInvitations gives an empty list instead and calls the name field
    // "name", not "GuildName".
    const sInvateData& invitation = lua::orDefault(elementAt(guilds().getGuildInvateList(), 0));
    return {{"id", invitation.guildId}, {"GuildName", invitation.guildName}};
}

lua::List listInvitations() {
    return listOf(guilds().getGuildInvateList(), [](const sInvateData& invitation) {
        return lua::Record{{"id", invitation.guildId}, {"name", invitation.guildName}};
    });
}

void answerInvitation(uint32_t guildId, bool accepts) {
    // The return keeps an accepted invitation from being refused right afterwards.
    if (accepts) return guilds().ApplyToJoinGuild(guildId);
    guilds().RefuseToJoinGuild(guildId);
}

// The list of all guilds.

void requestList() {
    guilds().sendAllGuildRequest(false);
}

lua::Record describeGuild(const GuildInfo& guild) {
    // The id is text here, but a number in getOwnGuild and listGuilds. Lua doesn't treat "5" and 5
    // as equal, so a script must convert one of them before it compares. bState tells whether the
    // player has applied to this guild.
    return {{"id", std::to_string(guild.id)}, {"name", guild.name},           {"symbol", guild.symbol},
            {"leaderName", guild.leaderName}, {"level", guild.level},         {"needLevel", guild.needLevel},
            {"topten", guild.rank},           {"cur_num", guild.memberCount}, {"max_num", guild.memberLimit},
            {"bState", yesNo(guild.applied)}, {"bPass", yesNo(guild.pass)}};
}

// Scripts give the id as a number, although the record that comes back has it as text.
std::optional<lua::Record> getGuild(uint32_t guildId) {
    return recordOf(guilds().GetSelGuildInfo(guildId), describeGuild);
}

// The index is a place from 0 in the list of all guilds, the same count that search returns.
std::optional<lua::Record> getGuildAt(int index) {
    const uint32_t* guildId = elementAt(guilds().getAllGuildsList(), index);
    return guildId ? getGuild(*guildId) : std::nullopt;
}

lua::List listGuilds() {
    return listOf(guilds().getAllGuildsList(), [](uint32_t id) { return lua::Record{{"guildID", id}}; });
}

// The places in the list, from 0, of the guilds that have the text in their name or in their leader's.
lua::List search(const std::string& text) {
    // A plain search for the bytes of the text: upper and lower case differ, and an empty text is
    // found in every name.
    auto holdsText = [&](const std::string& name) { return name.find(text) != name.npos; };
    lua::List places;
    int place = 0;
    for (uint32_t id : guilds().getAllGuildsList()) {
        const GuildInfo* guild = guilds().GetSelGuildInfo(id);
        // A guild in the list may have no data under its id; it can't match then and is passed
        // over.
        if (guild && (holdsText(guild->name) || holdsText(guild->leaderName))) places.emplace_back(place);
        // Counts the guilds without a match or without data too, since the result must be places
        // in the whole list. If only the third guild matches, the result is 2, and getGuildAt(2)
        // finds it.
        ++place;
    }
    return places;
}

// Allies and hostile guilds.

lua::Record getFirstAllianceOffer() {
    // Only the first offer is shown. When there is none, the id is 0 and the name empty.
    const sInvateData& offer = lua::orDefault(elementAt(guilds().GetInvateFriendGuildData(), 0));
    return {{"GuildID", offer.guildId}, {"GuildName", offer.guildName}};
}

// 0 gives the allies, any other number the hostile guilds. Both lists come under the same key, so
// the record itself doesn't tell which one it is.
lua::Record listRelations(int hostile) {
    auto describe = [](const SocialGuild& guild) {
        return lua::Record{{"Name", guild.name}, {"ID", guild.id}};
    };
    return withSize("GuildInfo",
                    listOf(hostile ? guilds().GetHostileGuild() : guilds().GetFriendGuild(), describe));
}

// Sieges.

void requestCities() {
    guilds().GetCityListFromServer(0);
}

std::optional<lua::List> listCities() {
    // Without siege data there is no list at all, not an empty one, so a script has to check the
    // result before it goes through it.
    if (guilds().GetSBKData().empty()) return {};
    // Only the keys are listed. Each is a map id that getCity accepts.
    return listOf(guilds().GetSBKData(), [](const auto& city) { return lua::Record{{"MapID", city.first}}; });
}

std::optional<lua::Record> getCity(uint32_t mapId) {
    // at() throws for a missing key, so an unknown map has to be turned away first; the script
    // then gets no record.
    if (!guilds().GetSBKData().contains(mapId)) return {};
    const guildSBKAttackData& city = guilds().GetSBKData().at(mapId);
    // The guilds that signed up are stored as pairs of id and name.
    auto describe = [](const auto& guild) {
        return lua::Record{{"GuildID", guild.first}, {"GuildName", guild.second}};
    };
    // JoinCount is taken from the same container as JoinGuildData, so it always equals the number
    // of entries in it. The guild that holds the city and the one that holds it for the time being
    // are separate fields, each with its own id and name.
    return lua::Record{{"guild_id", city.holderId},
                       {"map_id", city.mapId},
                       {"strGuildName", city.holderName},
                       {"strGuildLeaderName", city.leaderName},
                       {"strOccp_time", city.occupationTime},
                       {"b_in_war", yesNo(city.inWar)},
                       {"i_temp_guild_id", city.tempHolderId},
                       {"str_temp_guild_name", city.tempHolderName},
                       {"JoinCount", static_cast<int>(city.signedUp.size())},
                       {"JoinGuildData", listOf(city.signedUp, describe)}};
}

// The log.

lua::Record describeLogEntry(const GuildMenberLog& entry) {
    return {{"Time", entry.time}, {"Name", entry.name}, {"Type", entry.kind}};
}

lua::Record getLog() {
    // With an empty log the script gets only Size 0, and GuildLog is missing.
    return withSize("GuildLog", listOf(guilds().GetGuildLog(), describeLogEntry));
}

lua::Record getLastLogEntry() {
    const std::vector<GuildMenberLog>& log = guilds().GetGuildLog();
    // back() mustn't be called on an empty vector. The script gets a record with empty fields
    // instead, so it can show them without checking for a missing result.
    if (log.empty()) return {{"Time", ""}, {"Name", ""}, {"Type", 0}, {"OtherName", ""}};
    return describeLogEntry(log.back());
}

// The names on the left are what scripts call, so renaming a C++ function is harmless, but
// changing a name here breaks its callers. Use ofManager only where a method's arguments and
// result suit the scripts as they are; otherwise write a function above, as for renamePosition.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Guild_SelfInfo", lua::native<getOwnGuild>},
    {"Guild_GetMaxMoney", ofManager<&GuildMgr::getMaxMoney>},
    {"Guild_GetNotice", ofManager<&GuildMgr::getBoradCast>},
    {"Guild_GetSymbol", ofManager<&GuildMgr::getBringStr>},
    {"Guild_ReqCreate", lua::native<create>},
    {"Guild_ReqLeave", ofManager<&GuildMgr::sendLeaveGuild>},
    {"Guild_ReqDestroy", ofManager<&GuildMgr::sendDestroyGuild>},
    {"Guild_ReqUpgrade", ofManager<&GuildMgr::sendUpgradeGuild>},
    {"Guild_ReqNotice", ofManager<&GuildMgr::sendLocalGuildTenet>},
    {"Guild_ReqModifyNotice", ofManager<&GuildMgr::sendModifyGuild>},
    {"Guild_ReqModifySymbol", ofManager<&GuildMgr::sendGuildBring>},
    {"Guild_ReqModifyLevel", ofManager<&GuildMgr::sendModifyLevel>},
    {"Guild_ReqModifyPass", lua::native<setPass>},
    {"Guild_ReqModifyApply", ofManager<&GuildMgr::sendForbiddenApplyState>},

    {"Guild_ReqMemberList", ofManager<&GuildMgr::sendLocalGuildMember>},
    {"Guild_SetMemberSort", ofManager<&GuildMgr::SetMemberSort>},
    {"Guild_GetMemberNum", lua::native<count<&GuildMgr::getMember>>},
    {"Guild_GetMemberAll", lua::native<listMembersByRank>},
    {"Guild_GetMemberById", lua::native<getMember>},
    {"Guild_GetMemberByIndex", lua::native<getMemberAt>},
    {"Guild_ReqFire", ofManager<&GuildMgr::sendGuildFire>},
    {"Guild_ReqChangeLeader", ofManager<&GuildMgr::confirmTrunover>},
    {"Guild_ReqModifyPos", ofManager<&GuildMgr::sendGuildAppoint>},
    {"Guild_GetPosNameAll", lua::native<listPositions>},
    {"Guild_GetPosStrByIdx", ofManager<&GuildMgr::strGetGuildPosName>},
    {"Guild_CreatePosName", ofManager<&GuildMgr::DoCreatePosName>},
    {"Guild_EditPosName", lua::native<renamePosition>},
    {"Guild_DelPosName", ofManager<&GuildMgr::DoDelPosName>},

    {"Guild_ReqJoinList", ofManager<&GuildMgr::sendWantJoinList>},
    {"Guild_GetJoinTip", ofManager<&GuildMgr::hasNewApplicants>},
    {"Guild_GetJoinPlayerNum", lua::native<count<&GuildMgr::getWantJoinList>>},
    {"Guild_GetJoinPlayerByIdx", lua::native<getApplicantAt>},
    {"Guild_ReqAgreeJoin", ofManager<&GuildMgr::sendSomebodyJoin>},
    {"Guild_ReqRefuseJoin", ofManager<&GuildMgr::sendSomebodyRefuse>},
    {"Guild_ReqAgreeAllJoin", ofManager<&GuildMgr::AgreeToJoinGuildALL>},
    {"Guild_ReqInvateWithName", ofManager<&GuildMgr::InvatePlayerJoinGuildWithName>},
    {"Guild_ReqInvateWithID", ofManager<&GuildMgr::InvatePlayerJoinGuildWithID>},
    {"Guild_GetGuildInvateAskData", lua::native<getFirstInvitation>},
    {"Guild_GetInvateList", lua::native<listInvitations>},
    {"Guild_ReqReplyInvate", lua::native<answerInvitation>},
    {"Guild_ReqRefuseAllInvate", ofManager<&GuildMgr::RefuseToJoinGuildALL>},

    {"Guild_ReqGuildList", lua::native<requestList>},
    {"Guild_GetListNum", lua::native<count<&GuildMgr::getAllGuildsList>>},
    {"Guild_GetListAll", lua::native<listGuilds>},
    {"Guild_GetInfoById", lua::native<getGuild>},
    {"Guild_GetInfoByIndex", lua::native<getGuildAt>},
    {"Guild_FindList", lua::native<search>},
    {"Guild_ReqSymbol", ofManager<&GuildMgr::sendGuildSymbol>},
    {"Guild_ReqJoin", ofManager<&GuildMgr::sendJoinGuild>},
    {"Guild_ReqCancelJoin", ofManager<&GuildMgr::sendCancelGuild>},

    {"Guild_GetSocialGuild", lua::native<listRelations>},
    {"Guild_GetFriendAskData", lua::native<getFirstAllianceOffer>},
    {"Guild_FriendAsk", ofManager<&GuildMgr::SendMakeGuildFriend>},
    {"Guild_FriendAnswer", ofManager<&GuildMgr::SendMakeGuildFriendAnswer>},
    {"Guild_DelFriend", ofManager<&GuildMgr::SendDelFriendGuild>},
    {"Guild_AddHostile", ofManager<&GuildMgr::SendAddHostileGuild>},
    {"Guild_DelHostile", ofManager<&GuildMgr::SendDelHostileGuild>},

    {"Guild_AskCityList", lua::native<requestCities>},
    {"Guild_GetAttackCityIDList", lua::native<listCities>},
    {"Guild_GetAttackCityData", lua::native<getCity>},
    {"Guild_SetSBKFightColour", ofManager<&GuildMgr::SetSBKFightColour>},
    {"Guild_SetGuildFightColour", ofManager<&GuildMgr::SetGuildFightColour>},

    {"Guild_GetAllLog", lua::native<getLog>},
    {"Guild_GetLastLog", lua::native<getLastLogEntry>},
};

}  // namespace

// The initializer list is constexpr at namespace scope, so the entries exist for the whole run and
// can be handed over at any time.
void registerGuildFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
