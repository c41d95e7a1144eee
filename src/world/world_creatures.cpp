// Other players, monsters, persons and things to gather: they come with a record of their state, and go.
#include <cinttypes>

#include "base/player_text.h"
#include "engine/log.h"
#include "guild/guild_mgr.h"
#include "login/role_state.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "net/points.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "role/gather.h"
#include "role/monster.h"
#include "role/npc.h"
#include "role/state_bit.h"
#include "social/team_mgr.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;
using engine::Vec2;

namespace {

// What taoists call up comes in blocks of a hundred types.
constexpr uint32_t skeletonBlock = 22030, beastBlock = 22110;

// The division drops the last two digits, so types 2203000 to 2203099 and 2211000 to 2211099 count
// as called up, while 2203100 gives 22031 and doesn't.
bool isSummoned(uint32_t typeId) {
    return typeId / 100 == skeletonBlock || typeId / 100 == beastBlock;
}

// The skill whose effect a creature of this type appears with, or 0.
int appearanceOf(uint32_t typeId) {
    // Type 2 is compared as a whole number and lies in neither block. It gets an appearance effect
    // here, though isSummoned says no to it.
    if (typeId == 2) return 1031401;
    if (typeId / 100 == beastBlock) return 1030501;
    return typeId / 100 == skeletonBlock ? 1030301 : 0;
}

// findRole can return a placeholder. Whoever adds a player or creature must treat such an id as
// still free, or the full role would never be built.
bool isPlaceholder(const Role& role) {
    return role.getCreatureType() == eCreatureType::proxy;
}

// Both callers test for an empty list first. For a player the empty case goes to RemoveRoleBuff
// instead.
void addBuffs(Role& role, const std::vector<tagBuffMsgInfo>& buffs) {
    for (const tagBuffMsgInfo& buff : buffs) role.addBufferId(buff.dwBuffTypeID);
    TeamMgr::getInstance().InitBuffData(&role, static_cast<int>(buffs.size()), buffs.data());
    role.UpdateSpecialBuffer(true, 0);
}

void takePlayerAttributes(Player& player, const st_RemoteRoleData& data) {
    // The general list goes in first, so the single fields of the record written below it win
    // wherever both set the same attribute.
    login::takeAttributes(player, data.natt());
    player.setAttribute(Attribute::pkValue, data.i_pkvalue());
    player.setAttribute(Attribute::riding, data.n64_rolestate() & StateBit::riding);
    player.setAttribute(Attribute::profession, data.e_classtype());
    player.setAttribute(Attribute::sex, data.s_avatar().dw_sex());
    player.setAttribute(Attribute::dead, data.dw_state() & StateBit::dead);
    // The list is indexed by attribute id and may be short: the entry groundSpeed exists only when
    // the size is above that number. Without it moveSpeed stays as it is, whereas
    // takeCreatureState falls back to a fixed speed.
    if (data.natt_size() > Attribute::groundSpeed) {
        player.setAttribute(Attribute::moveSpeed, login::stepsPerMinute(data.natt(Attribute::groundSpeed)));
    }
    player.setAttribute(Attribute::hair, data.s_avatar().dw_hairmdlid());
    player.setAttribute(Attribute::stall, data.n64_rolestate() & StateBit::stall);
    player.setAttribute(Attribute::coPractice, data.n64_rolestate() & StateBit::coPractice);
}

void takePlayerStanding(Player& player, const st_RemoteRoleData& data) {
    constexpr uint32_t noTitle = 0x10000;
    player.setRideId(data.dw_mountridetypeid());
    player.setRideLv(data.by_solidatelevel());
    player.m_nTeamID = data.dw_teamid();
    player.m_bTeamLeader = data.b_leader();
    player.setLevel(data.n_level());
    player.setGuild(data.dw_guildid());
    player.setGuildName(base::plainName(data.w_guild_name()));
    player.setVIPLevel(data.n_viplevel());
    player.setName(base::plainName(data.w_name()));
    // The record doesn't carry the city's name; it is looked up by guild id in what GuildMgr holds
    // at this moment.
    player.setCityName(GuildMgr::getInstance().GetWinnerCityName(data.dw_guildid()));
    // Only the first title in the list is used. An empty list and a first entry of 0x10000 (65536)
    // both leave the title untouched.
    if (data.u_curacttitleid_size() > 0 && data.u_curacttitleid(0) != noTitle) {
        player.setCurTilleData(0, data.u_curacttitleid(0), true);
        player.updateTitleUi();
    }
}

// A robot shows only its endless buffs, and keeps its own shape.
void takePlayerBuffs(Player& player, const st_RemoteRoleData& data) {
    std::vector<tagBuffMsgInfo> buffs = login::readBuffs(data.s_buff());
    if (player.isOfflineRobot()) {
        std::erase_if(buffs, [](const tagBuffMsgInfo& buff) {
            // A negative time marks an endless buff, so 0 and above is dropped. With time -1, a
            // buff whose avatar is 0 stays and one whose avatar is 12 goes.
            return buff.nMaxPersistTime >= 0 ||
                   MapManager::getInstance().getBufferForDB(buff.dwBuffTypeID)->avatar != 0;
        });
    }
    // This is tested after the filter, so a robot that has only timed buffs is handled like a
    // player without buffs.
    if (buffs.empty()) {
        TeamMgr::getInstance().RemoveRoleBuff(player.getID());
    } else {
        addBuffs(player, buffs);
        player.UpdateShowAvantData();
    }
    login::takeKillValue(player, data.i_pkvalue());
}

void addPlayer(const st_RemoteRoleData& data, bool offline) {
    const int64_t id = data.dw_id();
    Player& player = *roles().newPlayer();
    // This must come before takePlayerBuffs, which asks isOfflineRobot to decide which buffs to
    // keep.
    player.setOfflineRobot(offline);
    player.initBloodUi();
    player.setID(id);
    player.initFsm();
    player.SetFootPrintLevel(data.dw_footprintid());
    player.SetCallName(data.call_name());
    takePlayerAttributes(player, data);
    takePlayerStanding(player, data);
    login::takeLooks(player, data.s_avatarequip(), data.s_displayset());
    player.addToMap();

    const Vec2 position = net::readPoint(data.f_pos(), "ID_COMMAND_WORD_RemoteRoleState f_pos", id);
    player.setDirection(net::readPoint(data.f_faceto(), "ID_COMMAND_WORD_RemoteRoleState f_faceTo", id));
    player.loadAnimate(static_cast<unsigned int>(id), position);
    player.setPosition(position);
    // The placeholder has the same id as the new player, so it goes before the player is entered
    // in the list of roles.
    roles().releaseProxy(id);
    greyForDeadPlayer(player);
    roles().AddRole(&player);
    takePlayerBuffs(player, data);
    player.playKeptEffect();
}

// Null for a kind that the client doesn't know.
Role* newCreature(const st_RemoteCreatureData& data) {
    Role* role = nullptr;
    switch (static_cast<eCreatureType>(data.e_cretype())) {
        case eCreatureType::monster:
            role = roles().newMonster();
            role->SetIsNewCreate(true);
            role->setVisiable(false);
            break;
        case eCreatureType::gather:
            role = roles().newGather();
            break;
        case eCreatureType::npc:
            // An npc is returned at once, so setDynamic below reaches only monsters and things to
            // gather.
            return roles().newNPC();
        default:
            engine::log("The creature %" PRId64 " is of the unknown kind %u", data.dw_id(), data.e_cretype());
            return nullptr;
    }
    role->setDynamic(data.b_dynamic());
    return role;
}

// Takes what may change when a creature is announced again. The server announces only living ones.
void takeCreatureState(Role& role, const st_RemoteCreatureData& data) {
    constexpr int speedWithoutAny = 10000;
    // Used both for a new creature and for one already known. Position, direction and buffs aren't
    // touched here, so a known creature keeps them when it is announced again.
    role.setTypeID(data.dw_dataid());
    login::takeAttributes(role, data.n_atta());
    const bool hasSpeed = data.n_atta_size() > Attribute::groundSpeed;
    role.setAttribute(Attribute::moveSpeed, hasSpeed
                                                ? login::stepsPerMinute(data.n_atta(Attribute::groundSpeed))
                                                : speedWithoutAny);
    // Written after the attribute list, so it overrides a dead value there. addRemoteCreatureState
    // has already turned away records with the dead bit.
    role.setAttribute(Attribute::dead, 0);
    role.setLevel(data.n_level());
    role.setOwnerID(data.dw_targetid());
}

void addCreature(Role& role, const st_RemoteCreatureData& data) {
    const int64_t id = data.dw_id();
    const Vec2 position = net::readPoint(data.f_pos(), "ID_COMMAND_WORD_GetRemoteCreatureState f_pos", id);
    role.setID(id);
    // Type, level and position are set here although takeCreatureState and the later setPosition
    // set them again: the steps up to addToMap run in between and would otherwise work on a role
    // without them.
    role.setTypeID(data.dw_dataid());
    role.initBloodUi();
    greyForDeadPlayer(role);
    role.initFsm();
    role.setLevel(data.n_level());
    role.setPosition(position);
    role.addToMap();
    takeCreatureState(role, data);
    if (Role* placeholder = roles().findProxy(id)) {
        // The effects are taken over from the placeholder, so this has to happen before
        // releaseProxy gives it up.
        role.switchEffectBuffer(placeholder);
        roles().releaseProxy(id);
    }
    role.setPosition(position);
    role.setDirection(net::readPoint(data.f_faceto(), "ID_COMMAND_WORD_GetRemoteCreatureState f_faceto", id));
    role.loadAnimate(data.dw_dataid(), {});
    role.playStandAni();
    roles().AddRole(&role);

    if (data.s_buff_size() > 0) addBuffs(role, login::readBuffs(data.s_buff()));
    role.playKeptEffect();
    // The effect plays only if the server marks the creature as newly created. Type 2211005 then
    // appears with 1030501; without the mark it is simply there.
    if (const int effect = appearanceOf(data.dw_dataid()); effect != 0 && data.b_newcreate()) {
        role.setKuLouAppear();
        CEffectManager::getInstance().createEffect(effect)->playEffectFallDown(&role, position);
    }
}

}  // namespace

void World::onGetRemoteRoleState(const SIS_WORD_RemoteRoleState& message) {
    addRemoteRoleState(message.s_roledata(), false);
}

void World::onGetOutLineRemoteRoleState(const SIS_WORD_RemoteRoleState& message) {
    addRemoteRoleState(message.s_roledata(), true);
}

// The own role is never built here, but its gathering pet is still created below. A player who is
// already known only has the robot flag updated, and the function returns before the pet.
void World::addRemoteRoleState(const st_RemoteRoleData& data, bool offline) {
    const int64_t id = data.dw_id();
    // Player ids must be above 0, because the negated id is used for the player's pet:
    // onRemoveRemoteResult looks for the pet of player 57 under -57.
    if (id <= 0) return engine::log("A player comes without an id");
    roles().cancelRoleRequest(id);
    if (!isOwnRole(id)) {
        if (Role* known = roles().findRole(id); known && !isPlaceholder(*known))
            return known->setOfflineRobot(offline);
        addPlayer(data, offline);
    }
    if (data.dw_pick_pet_type_id() >= 1) {
        CreateOtherPickPet(id, data.dw_pick_pet_type_id(), data.dw_pick_pet_speed(), data.w_name());
    }
}

void World::onGetRemoteCreatureState(const SIS_WORD_GetRemoteCreatureState& message) {
    const st_RemoteCreatureData& data = message.s_creaturedata();
    if (isSummoned(data.dw_dataid())) {
        // The owner is found through dw_targetid. If that role isn't here or isn't a taoist, the
        // creature is still added below, only without being noted as a pet.
        Role* owner = roles().findRole(data.dw_targetid());
        if (owner && owner->isTaoist()) owner->setPetBySummon(static_cast<uint32_t>(data.dw_id()));
    }
    addRemoteCreatureState(data);
}

void World::addRemoteCreatureState(const st_RemoteCreatureData& data) {
    const int64_t id = data.dw_id();
    // Such a record is dropped before anything is touched, so a pending request for the id and a
    // role already known under it stay as they are.
    if (data.dw_rstate() & StateBit::dead) return;
    if (isOwnRole(id)) return engine::log("A creature comes with the player's id");
    roles().cancelRoleRequest(id);
    if (Role* known = roles().findRole(id); known && !isPlaceholder(*known)) {
        // Only a dead monster is replaced. A living monster, and a known role of another kind,
        // takes the new state in place and keeps its object.
        if (!known->IsMonster() || !known->isDead()) return takeCreatureState(*known, data);
        roles().freeRole(id);  // the corpse makes way for the new monster
    }
    // For an unknown kind newCreature has logged the id and returned null, and nothing is added.
    if (Role* role = newCreature(data)) addCreature(*role, data);
}

void World::onRemoveRemoteResult(const SIS_WORD_RemoveRemote& message) {
    AutoActionMgr& autoFight = AutoActionMgr::getInstance();
    for (int64_t id : message.dw_roleid()) {
        roles().SaveSelectedRole(id);
        // Found out before the player is freed, since isPlayer(id) needs the role to be there
        // still. The test for id > 0 keeps a pet's own negative id from being negated back into
        // its owner's.
        const bool hasPet = id > 0 && isPlayer(id) && roles().findRole(-id);
        roles().freeRole(id);
        if (hasPet) roles().freeRole(-id);
        if (autoFight.isRuning()) autoFight.DeleteMissMonster(id);
    }
}
