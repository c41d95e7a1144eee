// The player's own role: its attributes, money, battle mode and what the server keeps about it.
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "guild/guild_mgr.h"
#include "item/package_manager.h"
#include "role/role_manager.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/windows.h"
#include "world/world.h"

using namespace bindings;

namespace {

// Attributes.

int64_t getAttribute(int id) {
    // Without a local player the answer is 0, which a script can't tell from an attribute that
    // really is 0.
    return localPlayer() ? localPlayer()->getAttribute(id) : 0;
}

// An int64_t reaches scripts as text, so a state is narrowed to an int to arrive as a number. Use
// this only for attributes whose values fit in an int.
int getState(int id) {
    return static_cast<int>(getAttribute(id));
}

// The attributes that the character window gets as texts, under its own names.
constexpr std::pair<const char*, int> shownAttributes[] = {
    // clang-format off
    {"HP", 9}, {"MP", 11}, {"MaxHP", 8}, {"MaxMP", 10}, {"Hitrate", 16}, {"Dodge", 17}, {"CritRate", 19},
    {"UnCritRate", 21}, {"ExAttackMin", 33}, {"ExAttackMax", 34}, {"InAttackMin", 35}, {"InAttackMax", 36},
    {"ArAttackMin", 37}, {"ArAttackMax", 38}, {"ExMinDefense", 12}, {"ExMaxDefense", 13},
    {"InMinDefense", 14}, {"InMaxDefense", 15}, {"Luck", 61}, {"PaValue", 10000}, {"Knowledge", 73},
    {"Jinengdian", 7}, {"BattlePoint", 10016}, {"MeiliPoint", 10017}, {"RongYuPoint", 10018},
    {"WalkSpeed", 10020}, {"RunSpeed", 10021}, {"RideSpeed", 10015}, {"RideRunSpeed", 10022},
    {"WeiWang", 71}, {"AttactSpeed", 30}, {"RA_PA_Reflect_Pct", 80}, {"RA_PA_Reflect", 79},
    {"RA_MagicDodge", 78}, {"RA_Loading", 84}, {"RA_PA_Immunity", 83}, {"RA_PA_Reduce_Pct", 82},
    {"RA_PA_Reduce", 81}, {"RA_Attack_Magic", 88}, {"RA_Magic_Immunity", 87}, {"RA_Brawn", 86},
    {"RA_Equip_Loading", 85}, {"RA_Magic_Reduce_Pct", 94}, {"RA_Magic_Reduce", 93},
    {"RA_Magic_Reflect_Pct", 92}, {"RA_Magic_Reflect", 91}, {"RA_Attack_Magic_Pct_Max", 90},
    {"RA_Attack_Magic_Pct", 89}, {"RA_Ignore_Magic_Pct", 98}, {"RA_Ignore_Magic", 97},
    {"RA_Ignore_Pct", 96}, {"RA_Ignore", 95}, {"RA_MaxHP_Pct", 101}, {"RA_PK_Anti_Force_Drop", 100},
    {"RA_PK_Force_Drop", 99}, {"RA_ExDefense_Pct", 104}, {"RA_ExAttack_Pct", 103}, {"RA_MaxMP_Pct", 102},
    {"RA_InAttackMax_Pct", 113}, {"RA_InAttackMin_Pct", 112}, {"RA_ExAttackMax_Pct", 111},
    {"RA_ExAttackMin_Pct", 110}, {"RA_Speed_Y_Pct", 109}, {"RA_Speed_XZ_Pct", 108}, {"RA_HitRate_Pct", 107},
    {"RA_InDefense_Pct", 106}, {"RA_InAttack_Pct", 105}, {"RA_ExDamage_Other_Pct", 122},
    {"RA_ExDamage_Other", 121}, {"RA_ExDamage_Attack_Pct", 120}, {"RA_ExDamage_Attack", 119},
    {"RA_ExDamage_Absorb_Pct", 118}, {"RA_ExDamage_Pct", 117}, {"RA_Dodge_Pct", 116},
    {"RA_ArmorIn_Pct", 115}, {"RA_ArmorEx_Pct", 114},
    // clang-format on
};

// The C++ type of each value decides what a script receives. The states are ints and "BattleMode"
// and "Hair" are doubles, so they arrive as numbers; the attributes of the table above stay
// int64_t and arrive as texts. Here "PK_MODE" carries the battle mode and "BattleMode" carries
// Attribute::inCombat, whereas getNamedValue gives the battle mode itself under "BattleMode".
lua::Record getAllAttributes() {
    const LocalPlayer* player = localPlayer();
    // The record has the same keys with or without a local player; without one, the experience,
    // the speed and the attributes are all 0.
    lua::Record record = {{"CurLevelExp", player ? player->getCurLevelExp() : 0},
                          {"MaxLevelExp", player ? player->getMaxLevelExp() : 0},
                          {"Sex", getState(Attribute::sex)},
                          {"PK_MODE", getState(Attribute::battleMode)},
                          {"Dead", getState(Attribute::dead)},
                          {"Stall", getState(Attribute::stall)},
                          {"ShuangXiu", getState(Attribute::coPractice)},
                          {"RideState", getState(Attribute::riding)},
                          {"Exchange", getState(Attribute::trading)},
                          {"BattleMode", asNumber(getAttribute(Attribute::inCombat))},
                          {"Hair", asNumber(getAttribute(Attribute::hair))},
                          {"Speed", std::to_string(player ? player->getRoleAttSpeed() : 0)}};
    // The pair {"HP", 9}, for instance, adds the field "HP" with the value of attribute 9.
    for (const auto& [key, id] : shownAttributes) record.emplace_back(key, getAttribute(id));
    return record;
}

// The answer is an array in both cases: empty without a local player and empty when nothing has
// changed.
lua::List getLastChanges() {
    if (!localPlayer()) return {};
    lua::List changes;
    for (const auto& [id, change] : localPlayer()->getAttributeChanges()) {
        // Entries without a difference are left out. Changes of -20 for attribute 9 and 0 for
        // attribute 11 give a single element, with "Type" 9 and "Val" -20.
        if (change != 0) changes.emplace_back(lua::Record{{"Type", id}, {"Val", change}});
    }
    return changes;
}

// Values by name.

int64_t getMoney(ECoinType kind) {
    return PackageManager::getInstance().GetCoin(kind);
}

// The same four amounts are in getNamedValue under other names: "YuanBao" is "Money" there,
// "JinBi" is "Coin", "BYuanBao" is "BindMoney" and "BJinBi" is "BindCoin". This function doesn't
// ask for a local player, while getNamedValue answers 0 without one.
lua::Record getAllMoney() {
    return {{"YuanBao", getMoney(ECT_Yuanbao)},
            {"JinBi", getMoney(ECT_Silver)},
            {"BYuanBao", getMoney(ECT_Coin2)},
            {"BJinBi", getMoney(ECT_BindSilver)}};
}

// The three numbers are the attributes shown as "ExAttackMax", "InAttackMax" and "ArAttackMax". A
// magic player gets attribute 36, a taoist one 38, and everyone else falls through to 34.
int64_t getMainAttack(const LocalPlayer& player) {
    constexpr int physical = 34, magic = 36, taoist = 38;  // the upper ends
    return player.getAttribute(player.isMagic() ? magic : player.isTaoist() ? taoist : physical);
}

// The kind of answer depends on the key: names are texts, positions are records, and the rest are
// single values. An unknown key gets 0, just as every key does without a local player, so a
// misspelt key goes unnoticed.
lua::Value getNamedValue(std::string_view key) {
    const LocalPlayer* player = localPlayer();
    if (!player) return 0;
    if (key == "Name") return player->getNameUtf8();
    if (key == "Id") return player->getID();
    if (key == "RoleType") return player->getRoleTypeWithSex();
    // Jobs count from 0 and role types from 1, so role type 1 is job 0.
    if (key == "Job") return player->getRoleType() - 1;
    if (key == "Sex") return player->getSex();
    if (key == "Level") return player->getLevel();
    if (key == "Exp") return player->getCurLevelExp();
    if (key == "MaxExp") return player->getMaxLevelExp();

    if (key == "HP") return player->getRoleHP();
    if (key == "MaxHP") return player->getRoleHPMax();
    if (key == "MP") return player->getRoleMP();
    if (key == "MaxMP") return player->getRoleMPMax();
    if (key == "Power") return getMainAttack(*player);
    if (key == "BattleMode") return getState(Attribute::battleMode);

    // A guild ID of 0 means that the player is in no guild. The name is then empty, whatever
    // description GuildMgr holds.
    if (key == "GuildId") return player->getGuildID();
    if (key == "GuildName")
        return player->getGuildID() != 0 ? GuildMgr::getInstance().getGuildDesc().name : "";
    if (key == "GuildPos") return player->getGuildPos();

    // Both positions come from the same cell. On a map 200 rows high, row 30 is reported as 169 by
    // "MapPos", the way players count, and as 30 by "MapTruePos".
    const ZVMapPoint cell = player->getMapTitlePoint();
    if (key == "MapPos") return describePosition({cell.x, flipRow(cell.y)});
    if (key == "MapTruePos") return describePosition(cell);

    if (key == "Coin") return getMoney(ECT_Silver);
    if (key == "Money") return getMoney(ECT_Yuanbao);
    if (key == "BindCoin") return getMoney(ECT_BindSilver);
    if (key == "BindMoney") return getMoney(ECT_Coin2);
    return 0;
}

std::string getLook(int part) {
    return localPlayer() ? localPlayer()->GetActRoleLookKey(part) : "";
}

// The battle mode.

bool isModeLocked() {
    // Without a local player the mode doesn't count as locked, so a caller that needs a player has
    // to check for one itself.
    return localPlayer() && !localPlayer()->IsBuffFreedonMode();
}

// Answers 1 when the request is accepted, also if the mode was already set, and 0 when there is no
// player, the mode is outside 0 to BattleMode::count - 1, or the mode is locked. What RoleManager
// makes of the change isn't part of the answer.
int setBattleMode(int mode) {
    if (!localPlayer() || mode < 0 || mode >= BattleMode::count) return 0;
    if (isModeLocked()) {
        // Only the lock is explained to the player; the other refusals are silent.
        widgets::Windows::getInstance().showDialog(
            MessageBoxUi::createWithOneBtn("错误", "模式已被锁定", "确定"));
        return 0;
    }
    // Asking for the mode that is already on sends no change to RoleManager.
    if (mode != getState(Attribute::battleMode)) RoleManager::getInstance().SetBattleMode(mode);
    return 1;
}

// What the server keeps.

std::optional<lua::Record> findRoleVariable(const std::string& key) {
    return findVariable(World::getInstance().GetRoleCustomVar(), key);
}

// Unlike findRoleVariable, this gives a record even for an unknown key, so a script can read its
// fields without checking the result first.
lua::Record getRoleVariable(const std::string& key) {
    return getVariable(World::getInstance().GetRoleCustomVar(), key);
}

std::optional<lua::List> getActivities() {
    // The map is copied neither here nor in getActivityCount; both read World's own data at the
    // moment of the call.
    const std::map<int, int>& counts = *World::getInstance().GetActivityData();
    // No activities means no result, not an empty array.
    if (counts.empty()) return {};
    return listOf(counts, [](const auto& entry) {
        return lua::Record{{"ActivityID", entry.first}, {"LeftCount", entry.second}};
    });
}

// An activity that isn't listed gives 0, the same as one with no count left. Scripts that must
// tell them apart need getActivities.
int getActivityCount(int id) {
    const std::map<int, int>& counts = *World::getInstance().GetActivityData();
    return counts.contains(id) ? counts.at(id) : 0;
}

int bindPhone(const std::string& phone, const std::string& code) {
    return yesNo(World::getInstance().SendBindPhone(phone, code));
}

constexpr std::initializer_list<LuaEntry> facts = {
    {"Player_GetSelfAllAttri", lua::native<getAllAttributes>, "P_GetSelfPlayerAttr"},
    {"Player_GetSelfOneAttri", lua::native<getAttribute>, "P_GetSelfPlayerOneAttr"},
    {"Player_GetSelfChangeAttr", lua::native<getLastChanges>, "P_GetSelfChangeAttr"},
    {"Player_GetSelfOtherAttri", lua::native<getNamedValue, 0>, "P_GetSelfPlayerInfo"},
    {"Player_GetSelfCoinInfo", lua::native<getAllMoney>, "P_GetSelfCoinInfo"},
    {"Player_GetSelfEquipLook", lua::native<getLook>},
    {"Player_SetSelfBattleMode", lua::native<setBattleMode>, "P_SetBattleMode"},
    {"Player_IsLockMode", lua::native<isModeLocked>},
    {"Player_GetSelfOneCustomData", lua::native<findRoleVariable>, "P_GetSelfPlayerOneCustomData"},
    {"Player_GetSelfOneCustomData2", lua::native<getRoleVariable>},
};

constexpr std::initializer_list<LuaEntry> functions = {
    {"Activity_GetAllData", lua::native<getActivities>},
    {"Activity_GetOneData", lua::native<getActivityCount>},
    {"P_BindPhone", lua::native<bindPhone>},
    {"P_GetBindPhone", ofManager<&World::GetBindPhone>},
    {"P_AddSkillLimit", withoutEffect},
};

}  // namespace

// The two tables are registered under different names, this one under "QX_SYS" and the facts under
// "QX_DATA". Moving an entry from one to the other changes where scripts find it.
void registerOwnRoleFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}

void registerOwnRoleFacts() {
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
