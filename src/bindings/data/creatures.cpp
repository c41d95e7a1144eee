// The monsters and players around, the target, and the player whose equipment is looked at.
#include <algorithm>
#include <array>

#include "base/pictures.h"
#include "base/player_text.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/remote_role_state_mgr.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "social/team_mgr.h"

using namespace bindings;

namespace {

RoleManager& roles() {
    return RoleManager::getInstance();
}

// The kind has to match as well as the id: a player's id asked for as a monster gives null. So
// does a role that can't be selected at the moment, even though it is around.
const Role* findSelectable(int64_t id, eCreatureType kind) {
    const Role* role = roles().findRole(id);
    return role && role->CanSelect() && role->getCreatureType() == kind ? role : nullptr;
}

// A name of the game's own tables may have several lines and mark-up.
std::string nameOf(const Role& role) {
    // Only players' names are cleaned. Cleaning the others would strip the mark-up that belongs to
    // them.
    return role.IsPlayer() ? base::plainName(role.getNameUtf8()) : role.getNameUtf8();
}

// Who is around.

// The nearest first, and by id at the same distance.
lua::List listNear(bool (*isWanted)(const Role&)) {
    constexpr int reach = 9;  // cells
    const LocalPlayer* player = localPlayer();
    if (!player) return {};
    const ZVMapPoint centre = player->getMapTitlePoint();
    // One list for each distance from 0 to 9, hence ten of them. Roles are added in the order of
    // getRoles, which is by id, so joining the lists gives the final order without sorting: ids 5,
    // 8 and 9 at distances 3, 1 and 3 come out as 8, 5, 9.
    std::array<std::vector<int64_t>, reach + 1> byDistance;
    for (const auto& [id, role] : roles().getRoles()) {
        if (!role->CanSelect() || !isWanted(*role)) continue;
        const int distance = role->getMapTitlePoint().LineDistance(centre);
        // The distance is used as an index, so this test also keeps the access inside the array. A
        // role 10 cells away is left out.
        if (distance >= 0 && distance <= reach) byDistance[distance].push_back(id);
    }
    lua::List ids;
    for (const std::vector<int64_t>& ring : byDistance) ids.insert(ids.end(), ring.begin(), ring.end());
    return ids;
}

lua::Record getNearMonsters() {
    // Monsters without life left are skipped even while they can still be selected.
    return {
        {"MonsterID", listNear([](const Role& role) { return role.IsMonster() && role.getRoleHP() > 0; })}};
}

lua::Record getNearPlayers() {
    return {{"PlayerID", listNear([](const Role& role) { return role.IsPlayer(); })}};
}

lua::Record getMonster(int64_t id) {
    const Role* monster = findSelectable(id, eCreatureType::monster);
    // A missing monster gives a record with the usual keys. The greatest life is 1 and not 0, so
    // that a script dividing hp by maxHp gets 0 instead of dividing by zero.
    if (!monster) return {{"ID", "0"}, {"Face", ""}, {"Name", ""}, {"Level", 0}, {"hp", "0"}, {"maxHp", "1"}};
    return {{"ID", id},
            {"Face", roles().getCreatureInfo(monster->getTypeID()).FaceIcon},
            {"Name", nameOf(*monster)},
            {"Level", monster->getLevel()},
            {"hp", monster->getRoleHP()},
            {"maxHp", monster->getRoleHPMax()}};
}

lua::Record getPlayer(int64_t id) {
    const Role* player = findSelectable(id, eCreatureType::player);
    if (!player) {
        // Has the same keys as the record of a player who was found, and they have to be kept in
        // step. As with monsters, maxHp is 1 so that it can be divided by.
        return {{"ID", "0"},    {"EType", 0}, {"Name", ""},   {"Level", 0},   {"hp", "0"},
                {"maxHp", "1"}, {"Mp", "0"},  {"maxMp", "0"}, {"GuildID", 0}, {"GuildName", ""}};
    }
    // The guild's name is given only together with a guild id other than 0. Without a guild the
    // text is empty, whatever name the role may still hold.
    return {{"ID", id},
            {"EType", player->getRoleTypeWithSex()},
            {"Name", nameOf(*player)},
            {"Level", player->getLevel()},
            {"hp", player->getRoleHP()},
            {"maxHp", player->getRoleHPMax()},
            {"Mp", player->getRoleMP()},
            {"maxMp", player->getRoleMPMax()},
            {"GuildID", player->getGuildID()},
            {"GuildName", player->getGuildID() != 0 ? base::plainName(player->GetGuildName()) : ""}};
}

// Their buffs.

const sVecBuffData& buffsOf(int64_t roleId) {
    // A role for which no buffs are known counts as one with an empty list, so the callers need no
    // test for null.
    return lua::orDefault(TeamMgr::getInstance().GetBuffData(roleId));
}

lua::Record describeBuff(const BufferData* found) {
    // Without a buff the values are those of a default one, so that an unknown index or id still
    // gives a complete record.
    const BufferData& buff = lua::orDefault(found);
    return {{"BuffID", buff.nBuffID},
            {"LeftTime", buff.nTimeLeft},
            {"MaxTime", buff.nMaxTime},
            {"AddTime", asNumber(buff.tUpdateTime)},
            {"Forerver", yesNo(buff.bForever)}};
}

int countBuffs(int64_t roleId) {
    return static_cast<int>(buffsOf(roleId).size());
}

// The index counts from 0: with three buffs counted by countBuffs, 0 to 2 are valid. Any other
// index gives the default record.
lua::Record getBuffByIndex(int64_t roleId, int index) {
    return describeBuff(elementAt(buffsOf(roleId), index));
}

// The list is walked from its start, and the first buff with this id is the one described.
lua::Record getBuffById(int64_t roleId, int buffId) {
    for (const BufferData& buff : buffsOf(roleId)) {
        if (buff.nBuffID == buffId) return describeBuff(&buff);
    }
    return describeBuff(nullptr);
}

// The target.

// How the target's frame shows a kind of creature.
struct Portrait {
    // The values reach scripts as plain numbers in ShowType: 0 for no frame, 1 for a person, 2 for
    // a boss and 3 for a monster. Reordering them changes what the scripts draw.
    enum Frame { noFrame, person, boss, monster };
    // Goes to scripts as Npc, again by number: 0 for a beast, 1 for an npc and 2 for a player.
    enum Kind { beast, npc, player };

    // The defaults are what getTarget reports for a role that is gone or that is neither npc,
    // player nor monster: no frame, no face and no life per line.
    Frame frame = noFrame;
    Kind kind = beast;
    std::string face;
    int64_t lifePerLine = 0;
};

Portrait portraitOf(const Role& role) {
    if (role.isNPC()) return {Portrait::person, Portrait::npc, role.getHeadFrameName()};
    // A player's face is the number of the role type and sex written as text, not the name of a
    // picture from a table. For npcs and players lifePerLine stays 0.
    if (role.IsPlayer())
        return {Portrait::person, Portrait::player, std::to_string(role.getRoleTypeWithSex())};
    if (!role.IsMonster()) return {};
    const CreatureInfo& type = roles().getCreatureInfo(role.getTypeID());
    // Any boss value from 1 upwards gets the boss frame, and 0 the ordinary monster's. The kind is
    // beast in both cases, so only the frame tells them apart.
    return {type.boss >= 1 ? Portrait::boss : Portrait::monster, Portrait::beast, type.FaceIcon, type.PartHp};
}

int getShownLevel(const Role& role) {
    const ConfigTable::Avatar* avatar =
        role.GetAvatar() > 0 ? ConfigTable::AvatarConfig::s_kInstance.Get(role.GetAvatar()) : nullptr;
    // An avatar's level replaces the role's own only when it is above 0. A role of level 35 whose
    // avatar has ShowLevel 60 is shown with 60, and with ShowLevel 0 it is shown with 35.
    return avatar && avatar->ShowLevel > 0 ? avatar->ShowLevel : role.getLevel();
}

// Unlike getMonster and getPlayer, this takes any role that is found, whether or not it can be
// selected. RoleID 0 tells a script that the target no longer exists.
lua::Record getTarget(int64_t id) {
    const Role* role = roles().findRole(id);
    const Portrait portrait = role ? portraitOf(*role) : Portrait{};
    return {{"RoleID", role ? id : 0},
            {"ShowType", int{portrait.frame}},
            {"Face", portrait.face},
            {"Level", role ? getShownLevel(*role) : 0},
            {"Name", role ? nameOf(*role) : ""},
            {"Color", role ? ChangeColorToDWORD(role->getNameColor()) : 0},
            {"Npc", int{portrait.kind}},
            {"LineHp", portrait.lifePerLine}};
}

lua::Record getTargetLife(int64_t id) {
    const Role* role = roles().findRole(id);
    // An npc, like a missing target, is shown with full bars: 100 of 100 for both life and mana.
    if (!role || role->isNPC()) return {{"HP", "100"}, {"MaxHP", "100"}, {"MP", "100"}, {"MaxMP", "100"}};
    // The current value is capped at the greatest one, so a bar can't run over its end: 1200 of
    // 1000 is reported as 1000 of 1000.
    return {{"HP", std::min(role->getRoleHP(), role->getRoleHPMax())},
            {"MaxHP", role->getRoleHPMax()},
            {"MP", std::min(role->getRoleMP(), role->getRoleMPMax())},
            {"MaxMP", role->getRoleMPMax()}};
}

// The player who is looked at.

const RemoteRoleData& lookedAt() {
    return RemoteRoleStateMgr::getInstance().GetRemoteRoleData();
}

int64_t getLookedAtAttribute(int attribute) {
    // An attribute number outside the list gives 0 instead of failing.
    return lua::orDefault(elementAt(lookedAt().attributes, attribute));
}

std::optional<lua::Value> getLookedAtField(std::string_view key) {
    const RemoteRoleData& role = lookedAt();
    // An empty key is answered with 0, while a key that matches none of the names below gives no
    // value at all.
    if (key.empty()) return 0;
    if (key == "ClassType") return int{role.classType};
    if (key == "Sex") return int{role.sex};
    if (key == "Hair") return int{role.hairModel};
    if (key == "Power") return role.power;
    if (key == "ID") return role.roleId;
    if (key == "Name") return role.name;
    if (key == "Level") return role.level;
    if (key == "GuildName") return role.guildName;
    return {};
}

// Gives only the serial of the item at this position. 0 means that nothing is worn there.
int64_t getLookedAtEquipment(int position) {
    for (const auto& [slot, item] : lookedAt().equipment) {
        if (slot == position) return item.m_n64Serial;
    }
    return 0;
}

// The buff functions also bear names that begin with Team_, but they aren't limited to the team:
// buffsOf asks by role id alone.
constexpr std::initializer_list<LuaEntry> facts = {
    {"Map_GetMonsterID", lua::native<getNearMonsters>, "P_GetMapMonsterID"},
    {"Map_GetMonsterData", lua::native<getMonster>, "P_GetMonsterData"},
    {"Player_GetNearPlayerID", lua::native<getNearPlayers>, "P_GetMapPlayerID"},
    {"Player_GetNearPlayerData", lua::native<getPlayer>, "P_GetPlayerData"},
    {"Player_GetNearPlayerBuffNum", lua::native<countBuffs>, "Team_GetRoleBuffNumWithId"},
    {"Player_GetNearPlayerOneBuff", lua::native<getBuffByIndex>, "Team_GetRoleBuffWithIdByIndex"},
    {"Player_GetNearPlayerOneBuffByID", lua::native<getBuffById>, "Team_GetRoleBuffWithIdByID"},

    {"Player_GetFindOutRoleInfo", lua::native<getTarget>},
    {"Player_GetFindOutRoleHP", lua::native<getTargetLife>},

    {"Player_LookRoleAllInfo", ofManager<&RemoteRoleStateMgr::RefreshRemoteRoleAllInfo>, "P_LookRoleAllInfo"},
    {"Player_LookRoleGetOneAttr", lua::native<getLookedAtAttribute>, "P_LookRoleGetOneAttr"},
    {"Player_LookRoleGetOtherInfo", lua::native<getLookedAtField>, "P_LookRoleGetOtherInfo"},
    {"Player_LookRoleGetEquipID", lua::native<getLookedAtEquipment>, "P_LookRoleGetEquipID"},
};

}  // namespace

void registerCreatureFacts() {
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
