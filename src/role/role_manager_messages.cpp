// What the server says about single creatures: their looks, states, buffs and mounts.
#include <cstring>

#include "base/name_hash.h"
#include "base/text.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "net/tcp_client.h"
#include "proto/Game_Role.pb.h"
#include "role/role_manager.h"
#include "role/state_bit.h"
#include "skill/skill_anim_manager.h"
#include "skill/svr_config_msg.h"
#include "social/chat_mgr.h"
#include "social/team_mgr.h"
#include "widgets/dialogs/tips.h"

namespace {

// Writes the item id and its hue under the same display position and redraws nothing. The handlers
// call showNewLook once after the last piece, so a whole outfit costs one reload.
void wear(Player& player, const st_EquipDisplay& piece) {
    player.setDisplayAttr(piece.by_displaypos(), piece.dw_dataid());
    player.setDisplayHue(piece.by_displaypos(), piece.n8_colorid());
}

// Must run after the display attributes are set, since the animation is loaded again at the spot
// where the player stands. The own player's equipment is also drawn by scripts, so they are told
// as well.
void showNewLook(Player& player) {
    player.loadAnimate(0, player.getPosition());
    if (player.isLocalPlayer()) PackageManager::getInstance().UpdateLuaEquip(0);
}

// Works by role id alone, so it can run before the role is looked up.
void noteBuff(int64_t roleId, const st_BuffMsgInfo& buff) {
    TeamMgr::getInstance().AddBuffData(roleId, buff.dw_bufftypeid(), buff.n_persisttimeleft(),
                                       buff.n_maxpersisttime());
}

// A buff that was running before the role came into view shows without its beginning.
void showBuff(Role& role, const st_BuffMsgInfo& buff) {
    // Equal times mean that the buff has just begun: 5000 left of 5000 starts the effect, 3000
    // left of 5000 continues it.
    if (buff.n_persisttimeleft() == buff.n_maxpersisttime()) {
        // A negative time left passes true here. It reaches this branch when the maximum holds the
        // same negative value, as with -1 and -1.
        role.addEffectBufferID(buff.dw_bufftypeid(), buff.n_persisttimeleft() < 0);
    } else {
        role.continueMagicShield(buff.dw_bufftypeid());
    }
}

// The common end of adding and removing a buff. Both callers change the role's effects and buffer
// ids first, so the refreshes here come after the role's list is up to date.
void applyBuffChange(Role& role, int buffId, bool added) {
    role.UpdateSpecialBuffer(added, buffId);
    if (role.IsMy()) RoleManager::getInstance().DoSpecialBuffEvent(buffId, added);
    role.UpdateShowAvantData();
    // The configured grey buff alone switches the grey PK view; other buffs leave that view as it
    // is.
    if (buffId == SvrConfigMsg::getInstance().getGrey_Buff()) role.SetPKGrayView(added);
    role.updateRolleColor();
}

// The fields of an old command; none when it is too short for them.
template <class Fields>
std::optional<Fields> fieldsOf(const s_net_cmd* command) {
    // dwSize has to cover the header as well as the fields. A longer command is accepted and its
    // tail ignored.
    if (!command || command->dwSize < sizeof(s_net_cmd) + sizeof(Fields)) return std::nullopt;
    Fields fields;
    // The fields follow directly after the header. Copying the bytes avoids reading them through a
    // pointer that may not be aligned, and it requires Fields to be a plain struct or array that
    // matches the message byte for byte.
    std::memcpy(&fields, command + 1, sizeof fields);
    return fields;
}

}  // namespace

void RoleManager::listen() {
    // Ties each command id to the method that takes its message. The two s_net_cmd methods at the
    // end of these handlers are not in the table.
    m_handlers.start(this, {{ID_COMMAND_Role_EquipChange, &RoleManager::onEquipChange},
                            {ID_COMMAND_Role_SetState, &RoleManager::onRoleSetState},
                            {ID_COMMAND_Role_UnsetState, &RoleManager::onRoleUnsetState},
                            {ID_COMMAND_Role_SetPKValue, &RoleManager::onSetPKValue},
                            {ID_COMMAND_Role_UpdateTeamEquip, &RoleManager::onRoleUpdateTeamEquip},
                            {ID_COMMAND_Role_EquipView, &RoleManager::onRoleEquipView},
                            {ID_COMMAND_Role_AddBuffer, &RoleManager::onRoleAddBuffer},
                            {ID_COMMAND_Role_UpdateBuffer, &RoleManager::onRoleUpdateBuff},
                            {ID_COMMAND_Role_RemoveBuffer, &RoleManager::onRoleRemoveBuff},
                            {ID_COMMAND_Role_SetBattleState, &RoleManager::onRoleSetBattleState},
                            {ID_COMMAND_Role_UnsetBattleState, &RoleManager::onRoleUnSetBattleState},
                            {ID_COMMAND_Role_BeginRide, &RoleManager::onRoleBeginRide},
                            {ID_COMMAND_Role_StopRide, &RoleManager::onRoleStopRide},
                            {ID_COMMAND_Role_SetBattleMode, &RoleManager::onRoleBattleMode}});
}

Player* RoleManager::findPlayer(int64_t id) {
    Role* role = findRole(id);
    // The cast is valid only because IsPlayer is asked first. Callers get null both for an unknown
    // id and for a role that is no player.
    return role && role->IsPlayer() ? static_cast<Player*>(role) : nullptr;
}

// Looks.

void RoleManager::onEquipChange(const SIS_Role_EquipChange& message) {
    Player* player = findPlayer(message.dw_roleid());
    if (!player) return;
    wear(*player, message.s_equipdata());
    showNewLook(*player);
}

void RoleManager::onRoleEquipView(const SIS_Role_EquipView& message) {
    Player* player = findPlayer(message.dw_roleid());
    if (!player) return;
    // Both fashion settings and every piece are in place before the single reload at the end.
    player->setFashionEquip(message.n_fashion());
    player->setFashionWeapon(message.n_fashionweapon());
    for (const st_EquipDisplay& piece : message.s_avatarequip().s_avatarequip()) wear(*player, piece);
    showNewLook(*player);
}

// States and values.

void RoleManager::onRoleSetState(const SIS_Role_SetState& message) {
    Player* player = findPlayer(message.dw_roleid());
    if (!player) return;
    // The state is a set of bits tested one by one, so one message can switch on several. A
    // missing bit changes nothing here; clearing is left to onRoleUnsetState.
    if (message.n64_state() & StateBit::stall) {
        // Stores the bit itself instead of 1. The attack check by id compares the attribute with
        // 0, so any other value counts as a stall.
        player->setAttribute(Attribute::stall, StateBit::stall);
        player->enterStallState();
    }
    if (message.n64_state() & StateBit::trading) player->setAttribute(Attribute::trading, StateBit::trading);
    if (message.n64_state() & StateBit::inCombat)
        player->setAttribute(Attribute::inCombat, StateBit::inCombat);
}

void RoleManager::onRoleUnsetState(const SIS_Role_UnsetState& message) {
    Player* player = findPlayer(message.dw_roleid());
    if (!player) return;
    if (message.n64_state() & StateBit::stall) {
        player->setAttribute(Attribute::stall, 0);
        player->exitStallState();
    }
    // This state is cleared here but is not among those that onRoleSetState sets; it begins in
    // onSetPractice, with the value 1.
    if (message.n64_state() & StateBit::coPractice) {
        player->setAttribute(Attribute::coPractice, 0);
        player->exitShuangxiuState();
    }
    if (message.n64_state() & StateBit::trading) player->setAttribute(Attribute::trading, 0);
    if (message.n64_state() & StateBit::inCombat) player->setAttribute(Attribute::inCombat, 0);
}

void RoleManager::onSetPKValue(const SIS_Role_SetPKValue& message) {
    Role* role = findRole(message.dw_roleid());
    if (!role) return;
    // Must be taken before the attribute is overwritten. Going from 10 to 25 gives 15, and a drop
    // gives a negative number.
    const int64_t change = message.n_pkvalue() - role->getRolePKValue();
    role->setAttribute(Attribute::pkValue, message.n_pkvalue());
    // Scripts hear about the own role alone, and not when the value is repeated.
    if (role->isLocalPlayer() && change != 0) {
        raiseLuaEvent(LuaEvent::UPDATE_ROLE_ATTRI, "%i%ll", static_cast<int>(Attribute::pkValue), change);
    }
}

void RoleManager::onRoleUpdateTeamEquip(const SIS_Role_UpdateTeamEquip& message) {
    Role* role = findRole(message.dw_roleid());
    // Of the equipment data just the rating is used, kept as the role's power.
    if (role) role->setAttribute(Attribute::power, message.s_equipinfo().n_rating());
}

void RoleManager::onRoleSetBattleState(const SIS_Role_SetBattleState& message) {
    Player* player = findPlayer(message.dw_roleid());
    if (player) player->setRoleState(static_cast<EState>(message.e_state()), true);
}

void RoleManager::onRoleUnSetBattleState(const SIS_Role_UnsetBattleState& message) {
    Role* role = findRole(message.dw_roleid());
    if (role) role->setRoleState(static_cast<EState>(message.e_state()), false);
}

// Always of the own role, whatever id it bears.
void RoleManager::onRoleBattleMode(const SIS_Role_SetBattleMode& message) {
    constexpr int modeIsLocked = 1;
    // Indexed by the mode, so the order of the lines has to follow the values of BattleMode.
    static constexpr const char* lines[BattleMode::count] = {
        "攻击模式：和平模式", "攻击模式：行会模式", "攻击模式：全体模式", "攻击模式：组队模式",
        "攻击模式：善恶模式", "攻击模式：阵营模式", "攻击模式：夫妻模式", "攻击模式：联盟模式"};

    // A refusal leaves the battle mode attribute untouched. Scripts still get their event, with 0,
    // and the tip appears for the locked case only.
    if (message.dw_error() != 0) {
        raiseLuaEvent(LuaEvent::UPDATE_ModeChange_MsgEvent, "%i", 0);
        if (message.dw_error() == modeIsLocked) showTip("攻击模式锁定不可修改！");
        return;
    }
    const int mode = message.e_pkstate();
    if (m_pLocalPlayer) m_pLocalPlayer->setAttribute(Attribute::battleMode, mode);
    raiseLuaEvent(LuaEvent::UPDATE_ModeChange_MsgEvent, "%i", mode);
    // The range check protects the index into the lines. An unknown mode is still stored and
    // reported, but has no line in the chat.
    if (mode >= 0 && mode < BattleMode::count) ChatMgr::getInstance().addAlertLine(lines[mode]);
}

// Buffs. The team's list of them is kept for unknown roles, too.

void RoleManager::onRoleAddBuffer(const SIS_Role_AddBuffer& message) {
    const int buffId = message.s_buff().dw_bufftypeid();
    // Comes before the lookup because the team's list needs no role on the map.
    noteBuff(message.dw_roleid(), message.s_buff());
    if (Role* role = findRole(message.dw_roleid())) {
        showBuff(*role, message.s_buff());
        // The id is entered before applyBuffChange refreshes the role's look.
        role->addBufferId(buffId);
        applyBuffChange(*role, buffId, true);
    }
    tellScriptsOfBuff(message.dw_roleid(), buffId);
}

void RoleManager::onRoleUpdateBuff(const SIS_Role_UpdateBuffer& message) {
    noteBuff(message.dw_roleid(), message.s_buff());
    if (Role* role = findRole(message.dw_roleid())) {
        showBuff(*role, message.s_buff());
        // An update concerns a buff already running, so the role's buffer ids and the special buff
        // handling stay as they are; the effect and the colour are renewed.
        role->updateRolleColor();
    }
    tellScriptsOfBuff(message.dw_roleid(), message.s_buff().dw_bufftypeid());
    // Refreshes the own player whichever role the buff belongs to.
    if (m_pLocalPlayer) m_pLocalPlayer->UpdateShowAvantData();
}

void RoleManager::onRoleRemoveBuff(const SIS_Role_RemoveBuffer& message) {
    const int buffId = message.dw_bufftypeid();
    // Stops the animation by ids, so this also happens when the role is no longer found.
    SkillAnimManager::getInstance().stopBuffer(message.dw_roleid(), buffId);
    TeamMgr::getInstance().RemoveBuffData(message.dw_roleid(), buffId);
    if (Role* role = findRole(message.dw_roleid())) {
        role->removeEffectBufferID(buffId, false);
        role->removeBufferId(buffId);
        applyBuffChange(*role, buffId, false);
    }
    tellScriptsOfBuff(message.dw_roleid(), buffId);
}

// The own role is never the found target.
void RoleManager::tellScriptsOfBuff(int64_t roleId, int buffId) const {
    // Role id 0 and buffs whose table row is not marked Show raise no event.
    if (roleId == 0 || !MapManager::getInstance().getBufferForDB(buffId)->Show) return;
    if (roleId == getLocalPlayerID()) raiseLuaEvent(LuaEvent::UPDATE_MY_Buff, "");
    if (roleId == m_nFindOutRoleID) raiseLuaEvent(LuaEvent::UPDATE_SelectRoleHead_Buff, "");
}

// Mounts.

void RoleManager::onRoleBeginRide(const SIS_Role_BeginRide& message) {
    if (message.dw_error() != 0) {
        // A refused ride goes to the scripts with its error code, and no role changes.
        raiseLuaEvent(LuaEvent::UPDATE_WMSG_MSG, "%s%i%i", "Ride", static_cast<int>(message.dw_error()), 0);
    } else if (Player* player = findPlayer(message.dw_roleid())) {
        // The level is already set when the ride state is entered.
        player->setRideLv(message.n_level());
        player->enterRideState(message.dw_typeid());
    }
}

void RoleManager::onRoleStopRide(const SIS_Role_StopRide& message) {
    Player* player = findPlayer(message.dw_roleid());
    // An answer with an error is ignored and the player stays mounted.
    if (player && message.dw_error() == 0) player->exitRideState();
}

// The older protocol.

int RoleManager::onSetPractice(const s_net_cmd* command) {
    const auto partners = fieldsOf<std::array<int64_t, 2>>(command);
    if (!partners || command->dwID != message_id_crc("NET_SIS_practice_to_all")) return 0;
    // The two partners are handled independently: if one is not found, the other still enters the
    // state.
    for (int64_t id : *partners) {
        Player* player = findPlayer(id);
        if (!player) continue;
        player->setAttribute(Attribute::coPractice, 1);
        player->enterShuangxiuState();
    }
    return 0;
}

int RoleManager::onSyncRideData(const s_net_cmd* command) {
    constexpr int mountHasGrown = 2196;  // "**" is its grade, "*" its stars
    struct Mount {
        // The order and width of these three fields are the layout of the message, 12 bytes in
        // all.
        int32_t level, kind, typeId;
    };
    const auto mount = fieldsOf<Mount>(command);
    if (!mount || !m_pLocalPlayer) return 0;

    // Brings levels into 0 to 119, ten stars to a grade. Level 35 becomes 34, shown as grade 3 and
    // star 5; level 120 becomes 119, grade 11 and star 10.
    auto rankOf = [](int level) { return std::clamp(level, 1, 120) - 1; };
    // The old rank has to be read before setRideLv overwrites the level.
    const int before = rankOf(m_pLocalPlayer->getRideLv()), rank = rankOf(mount->level);
    m_pLocalPlayer->setRideId(mount->typeId);
    m_pLocalPlayer->setRideLv(mount->level);
    // The first message only makes the level known and shows no tip. The exchange stands first in
    // the condition so that the flag is set even when the rank is unchanged.
    if (!std::exchange(m_knowsRideLevel, true) || rank == before) return 0;
    std::string text = config::text(mountHasGrown);
    // The double star goes first, because replacing the single one would eat into it.
    replace_str(text, "**", std::to_string(rank / 10));
    replace_str(text, "*", std::to_string(rank % 10 + 1));
    showTip(text);
    return 0;
}
