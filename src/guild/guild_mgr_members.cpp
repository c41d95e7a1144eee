// The guild: its members, their order and their positions.
#include <span>

#include "base/lookup.h"
#include "guild/guild_helpers.h"
#include "social/chat_mgr.h"

using namespace guild;

namespace {

// Keeps the guild's members and the names of their positions. m_members holds the records by id,
// and m_memberList holds ids in the order of the last sort. A list from the server passes through
// replaceMembers, which rebuilds both, while single updates and departures touch one entry in
// each. Sorting computes a key for every member and orders the ids, never the records. Edits of
// position names only send a request; onGuildAllPosInfo then takes over the names and corrects the
// members who hold a position without one.
enum SortMode { byId, byLevel, byPosition, byContribution, byPresence };

GuildMemberInfo readMember(const st_GuildMemInfo& member) {
    return {.roleId = member.dw_roleid(),
            .name = base::plainName(member.w_name()),
            .position = member.n_guildpos(),
            .roleType = static_cast<int>(member.by_class()),
            .level = member.by_level(),
            .contribution = member.n_curcontrib(),
            .sex = static_cast<int>(member.by_sex()),
            .online = member.b_online(),
            .lastLogoutTime = member.dw_timelastlogout(),
            .joinTime = member.dw_jointime()};
}

// What the mode sorts by, and for members who are equal in that a mix of all fields.
using SortKey = std::pair<int64_t, uint32_t>;

// `number` counts the members in the order of their ids.
SortKey sortKeyOf(const GuildMemberInfo& member, uint32_t number, int mode) {
    // Only the lower 32 bits of the id count here. If two members agree in them, sortIds decides
    // by the whole id.
    if (mode == byId) return {static_cast<uint32_t>(member.roleId), 0};
    constexpr uint32_t highestLevel = 2000, placeOfPlainMembers = 6;
    // Plain members are sorted as if their position were 6; all others keep their own number.
    const uint32_t position = member.position == EGMP_Member ? placeOfPlainMembers : member.position;
    const uint32_t level = highestLevel - member.level;
    const uint32_t contribution = member.contribution;
    const uint32_t offline = !member.online;
    // A smaller sum comes first. The field that the mode sorts by is shifted furthest. In
    // byPosition a level weighs 65536 and a point of contribution 16, so 4096 points outweigh one
    // level. The arithmetic is unsigned, so sums beyond 32 bits wrap around.
    const uint32_t mix =
        number + (level << (mode == byLevel ? 24 : 16)) + (position << (mode == byPosition ? 24 : 20)) +
        (contribution << (mode == byContribution ? 24 : 4)) + (offline << (mode == byPresence ? 24 : 8));
    // Keys sort upwards, so the level is negated: 60 and 45 become -60 and -45, and the higher
    // level leads. Contributions run from low to high, and members who are online (0) stand before
    // those who aren't (1).
    switch (mode) {
        case byLevel:
            return {-int64_t{member.level}, mix};
        case byPosition:
            return {position, mix};
        case byContribution:
            return {member.contribution, mix};
        case byPresence:
            return {offline, mix};
        default:
            return {0, mix};
    }
}

// The ids, sorted by their keys, and by id where keys are equal.
template <class Key>
std::vector<int64_t> sortIds(std::vector<std::pair<Key, int64_t>> keysAndIds) {
    std::sort(keysAndIds.begin(), keysAndIds.end());
    std::vector<int64_t> ids;
    for (const auto& [key, id] : keysAndIds) ids.push_back(id);
    return ids;
}

// Has to hold before a number may index m_positionNames.
bool isPosition(int position) {
    return position >= 0 && position < EGMP_Count;
}

}  // namespace

// Members.

const GuildMemberInfo* GuildMgr::GetMemberData(int64_t roleId) const {
    return base::findIn(m_members, roleId);
}

GuildMemberInfo* GuildMgr::findMember(int64_t roleId) {
    // Shares the const lookup. Casting the const away is allowed because m_members itself isn't
    // const in this method. Null for a stranger.
    return const_cast<GuildMemberInfo*>(GetMemberData(roleId));
}

bool GuildMgr::IsMyGuildMember(int64_t roleId) const {
    // The leader is tested separately, because after onRoleGuildInfo the list holds nobody but the
    // player.
    return m_guild.id != 0 && (roleId == m_guild.leaderId || m_members.contains(roleId));
}

void GuildMgr::sendLocalGuildMember() {
    net::send(ID_COMMAND_GUILD_C_GetAllMember);
}

template <class List>
void GuildMgr::replaceMembers(const List& members) {
    // Summed in 64 bits and narrowed once at the end.
    int64_t contribution = 0;
    m_members.clear();
    for (const st_GuildMemInfo& entry : members) {
        const GuildMemberInfo& member = m_members[entry.dw_roleid()] = readMember(entry);
        UpdateOtherPlayerGuildName(member.roleId);
        if (isLocalPlayer(member.roleId)) localPlayer()->setGuildPos(member.position);
        ChatMgr::getInstance().AddPlayerNameAndID(member.roleId, member.name);
        contribution += member.contribution;
    }
    m_contribution = static_cast<int>(contribution);
    m_guild.memberCount = static_cast<int>(m_members.size());
    // Until this call m_memberList still holds the ids from before.
    SetMemberSort(byPosition);
}

// The guild, and one member of it: the player. The leader's name is told only if that is the player's.
void GuildMgr::onRoleGuildInfo(const SIS_GUILD_RoleGuildInfo& message) {
    const st_GuildMemInfo& member = message.s_guildmemberdata();
    readGuild(message.s_guildbasedata());
    // Either the id or the position is enough to make the player the leader.
    const bool leads = member.dw_roleid() == m_guild.leaderId || member.n_guildpos() == EGMP_Leader;
    m_guild.leaderName = leads ? base::plainName(member.w_name())
                               : ChatMgr::getInstance().GetPlayerNameWithID(m_guild.leaderId);
    if (localPlayer()) localPlayer()->setGuildPos(member.n_guildpos());
    // A span of one takes the single record down the same path as a full list. The member count is
    // 1 afterwards, until a message with more members arrives.
    replaceMembers(std::span(&member, 1));
    ResetEnemyGuildData();
    GetCityListFromServer(0);
}

void GuildMgr::onAllMemberInfo(const SIS_GUILD_AllMemberInfo& message) {
    replaceMembers(message.by_data());
    // If the leader isn't among the members, the name known so far stays.
    if (const GuildMemberInfo* leader = findMember(m_guild.leaderId)) m_guild.leaderName = leader->name;
    report("UpdateMember");
}

void GuildMgr::onGetGuildAllMemberInfo(const SIS_GUILD_Info_Member& message) {
    readGuild(message.s_base());
    // The exchange lowers the flag that takeOwnDecision raised, so the welcome is shown once for
    // each joining, however often this message comes.
    if (std::exchange(m_hasJustJoined, false)) showTip(Text::youJoined);
    replaceMembers(message.member_list());
    // Goes by the position and not by leaderId, as onAllMemberInfo does. Without a leader in the
    // list the name stays empty.
    m_guild.leaderName.clear();
    for (const st_GuildMemInfo& member : message.member_list()) {
        if (member.n_guildpos() == EGMP_Leader) m_guild.leaderName = base::plainName(member.w_name());
    }
    ResetEnemyGuildData();
    GetCityListFromServer(0);
    m_invitations.clear();
    showRedPoint(RedPoint::guildInvitation, false);
}

void GuildMgr::onUpdateGuildMemberInfo(const SIS_GUILD_UpdateMemberInfo& message) {
    if (message.dw_guild_id() != m_guild.id) return;
    for (const st_GuildMemInfo& entry : message.by_data()) {
        const int64_t id = entry.dw_roleid();
        // True only if the id is new. A known member just gets a fresh record, since adding the id
        // again would list the member twice.
        const bool isNew = m_members.insert_or_assign(id, readMember(entry)).second;
        if (isNew) {
            // Goes to the end whatever the order is; the next SetMemberSort puts it in its place.
            m_memberList.push_back(id);
            m_guild.memberCount = static_cast<int>(m_memberList.size());
            UpdateOtherPlayerGuildName(id);
        }
        report(isNew ? "addOneMenber" : "UpdateOneMenber", Long64ToString(id));
    }
}

// Answers the member's name, or nothing for a stranger.
std::string GuildMgr::removeMember(int64_t roleId, GuildMenberLog::Kind why, const std::string& byWhom) {
    std::string name;
    if (const GuildMemberInfo* member = findMember(roleId)) {
        name = member->name;
        SaveGuildLog(name, why, byWhom);
    }
    // `member` points into the map, so the name has to be copied and logged before this.
    m_members.erase(roleId);
    std::erase(m_memberList, roleId);
    m_guild.memberCount = static_cast<int>(m_memberList.size());
    return name;
}

// Their order.

void GuildMgr::SetMemberSort(int mode) {
    std::vector<std::pair<SortKey, int64_t>> keys;
    for (const auto& [id, member] : m_members) {
        keys.emplace_back(sortKeyOf(member, static_cast<uint32_t>(keys.size() + 1), mode), id);
    }
    m_memberList = sortIds(std::move(keys));
}

// Plain members stand between the fixed positions and the named ones.
void GuildMgr::GetPosSoldMember(std::vector<int64_t>& ids) const {
    std::vector<std::pair<uint32_t, int64_t>> keys;
    for (const auto& [id, member] : m_members) {
        // Members whose position is out of range don't appear in the result at all.
        if (!isPosition(member.position)) continue;
        // Named positions move up by one, which leaves the place EGMP_FirstNamed to the plain
        // members. If that is 4, position 3 stays at 3, plain members get 4 and position 4 gets 5.
        const int place = member.position < EGMP_FirstNamed ? member.position : member.position + 1;
        keys.emplace_back(member.position == EGMP_Member ? EGMP_FirstNamed : place, id);
    }
    ids = sortIds(std::move(keys));
}

// Positions.

std::string GuildMgr::strGetGuildPosName(int position) const {
    return isPosition(position) ? m_positionNames[position] : "";
}

void GuildMgr::ResetPosName() {
    m_positionNames = {"帮会成员", "会长", "副会长", "精英"};
    // Only the fixed positions have names now. onGuildAllPosInfo compares its own count with this
    // one.
    m_positionCount = EGMP_FirstNamed;
}

namespace {

enum EditType { createPosition, renamePosition, deletePosition };

void editPosition(EditType type, int position, const std::string& name) {
    SIC_GUILD_EditPosInfo request;
    request.set_edit_type(type);
    // Creating sends no number and deleting sends no name, so the 0 and the empty text that the
    // callers pass never reach the server.
    if (type != createPosition) request.set_dw_pos(position);
    if (type != deletePosition) request.set_w_posname(name);
    net::send(ID_COMMAND_GUILD_C_EditPosInfo, request);
}

}  // namespace

void GuildMgr::DoCreatePosName(const std::string& name) {
    if (!name.empty()) editPosition(createPosition, 0, name);
}

void GuildMgr::DoEditPosName(const std::string& name, int position) {
    if (!name.empty() && isPosition(position)) editPosition(renamePosition, position, name);
}

void GuildMgr::DoDelPosName(int position) {
    // The fixed positions can be renamed but not deleted.
    if (isPosition(position) && position >= EGMP_FirstNamed) editPosition(deletePosition, position, "");
}

// Fewer names than before: a position was deleted, and who held it is a plain member again.
void GuildMgr::onGuildAllPosInfo(const SIS_GUILD_AllPosInfo& message) {
    if (message.ierror() != 0) return report("ChangePosNameError", message.ierror());
    // Keeps the old count for the comparisons below, while the new one starts at 0.
    const int countBefore = std::exchange(m_positionCount, 0);
    // The message brings all the names, so a position it leaves out ends up without one. That is
    // how the loop below recognises who has lost theirs.
    m_positionNames = {};
    for (const st_GuildPosData& position : message.by_pos_data()) {
        if (!isPosition(position.n_guildpos())) continue;
        m_positionNames[position.n_guildpos()] = base::plainTitle(position.w_posname());
        if (!position.w_posname().empty()) ++m_positionCount;
    }
    report("UpdateAllPosName");
    if (m_positionCount < countBefore) {
        for (auto& [id, member] : m_members) {
            if (strGetGuildPosName(member.position).empty()) member.position = EGMP_Member;
        }
    }
    // An equal count, as after a renaming, is reported as well, because the members' titles may
    // read differently now. A higher count isn't.
    if (m_positionCount <= countBefore) report("UpdateMember");
}
