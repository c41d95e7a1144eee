/*
 * Copies the records of the map server into the game's role objects. For the player's own role,
 * takeRoleState() writes attributes, then identity and level, then looks, while takeRoleBuffs()
 * handles the buffs and the kill value that depends on them. Both build on takeAttributes(),
 * takeLooks() and takeKillValue(), which accept other roles or players too. Nothing is kept here:
 * the results land in the object passed in and in the managers for guild, team, packages and
 * social matters.
 */
#include "login/role_state.h"

#include <algorithm>

#include "base/player_text.h"
#include "engine/log.h"
#include "guild/guild_mgr.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/messages.h"
#include "net/points.h"
#include "proto/Game_word.pb.h"
#include "role/local_player.h"
#include "role/state_bit.h"
#include "skill/svr_config_msg.h"
#include "social/social_mgr.h"

namespace login {

static void takeOwnAttributes(LocalPlayer& player, const SIS_WORD_GetRoleInitStateAtti& state) {
    const auto& values = state.u_natt();
    // The plain list comes first, so that the values set below from separate fields of the record
    // win over it.
    takeAttributes(player, values);
    // The list may be shorter than the client's table, so an index is checked before it is read.
    if (values.size() > Attribute::attackSpeed)
        player.setRoleAttSpeed(static_cast<int>(values[Attribute::attackSpeed]));
    // The masked bits are stored as they are, not turned into 1, so test these attributes for
    // being nonzero.
    player.setAttribute(Attribute::riding, state.n64_rolestate() & StateBit::riding);
    player.setAttribute(Attribute::profession, state.e_classtype());
    player.setAttribute(Attribute::sex, state.s_roleavatar().dw_sex());
    player.setAttribute(Attribute::dead, state.dw_state() & StateBit::dead);
    player.setAttribute(Attribute::inCombat, state.n64_rolestate() & StateBit::inCombat);
    player.setAttribute(Attribute::battleMode, state.e_pkstate());
    if (values.size() > Attribute::rideSpeed) {
        player.setAttribute(Attribute::rideWalkSpeed, stepsPerMinute(values[Attribute::rideSpeed]));
    }
    player.setAttribute(Attribute::power, state.n_equiprating());
    player.setAttribute(Attribute::charm, state.n_meili());
    player.setAttribute(Attribute::honor, state.n32_curexploits());
    player.setAttribute(Attribute::hair, state.s_roleavatar().dw_hairmdlid());
}

void askForRoleState(int block) {
    SIC_WORD_GetRoleInitStateAtti request;
    request.set_e_type(block);
    net::send(ID_COMMAND_WORD_C_GetRoleInitStateAtti, request);
}

void takeRoleState(LocalPlayer& player, const SIS_WORD_GetRoleInitStateAtti& state) {
    takeOwnAttributes(player, state);
    player.setGuild(state.dw_guildid());
    player.setName(base::plainName(state.w_rolename()));
    // The record has no city; it is looked up by the guild's id.
    player.setCityName(GuildMgr::getInstance().GetWinnerCityName(state.dw_guildid()));
    player.setLevel(state.n_level());
    player.SetCycleEndLevel(0);  // levels that were still being shown one by one are a part of it
    player.setCurLevelExp(state.n_curlevelexp());
    SocialMgr::getInstance().setSpouseId(state.dw_spouseid());
    PackageManager::getInstance().setTotalRecharge(state.n_totalrecharge());
    player.updateCurMaxExp();
    player.setInstanceData(state.n_instancedata());
    takeLooks(player, state.s_avatarequip(), state.u_displayset());
}

void takeRoleBuffs(LocalPlayer& player, const SIS_WORD_GetRoleInitStateAtti& state) {
    const std::vector<tagBuffMsgInfo> buffs = readBuffs(state.s_buff());
    std::vector<int> ids;
    for (const tagBuffMsgInfo& buff : buffs) ids.push_back(buff.dwBuffTypeID);
    // With buffs 5 and 7 present and 7 and 9 in the state, this leaves 7, and the loop below then
    // goes through 7 and 9.
    player.keepOnlyBuffs(ids);  // drops buffs that arrived earlier and aren't in the state
    for (int id : ids) player.addBufferIdSingle(id);
    player.UpdateSpecialBuffer(true, 0);
    // The pointer leads into a local vector, so it is good only until this function returns.
    TeamMgr::getInstance().InitBuffData(&player, static_cast<int>(buffs.size()), buffs.data());
    raiseLuaEvent(LuaEvent::UPDATE_MY_Buff, "");
    takeKillValue(player, state.i_pkvalue());
}

bool isKnownMap(uint32_t mapId) {
    const MapManager& maps = MapManager::getInstance();
    // The number is tried as an id first, then its decimal text as a key.
    if (maps.searchMapInfoForID(mapId) || maps.searchMapInfoForMapID(std::to_string(mapId))) return true;
    engine::log("The server names the unknown map %u", mapId);
    return false;
}

void takePlace(LocalPlayer& player, const SIS_WORD_GotoNewMap& message) {
    const engine::Vec2 position =
        net::readPoint(message.f_pos(), "ID_COMMAND_WORD_goto_new_map f_pos", player.getID());
    // Coordinates below zero become 0 and fractions are cut off: (12.7, -3) is stored as 12 and 0.
    // The facing below keeps its sign and fraction.
    player.setAttribute(Attribute::positionX, static_cast<int64_t>(std::max(position.x, 0.f)));
    player.setAttribute(Attribute::positionY, static_cast<int64_t>(std::max(position.y, 0.f)));
    player.setDirection(
        net::readPoint(message.f_pir(), "ID_COMMAND_WORD_goto_new_map f_pir", player.getID()));
}

// Attribute ids from pkValue on are the client's own, so a record that reaches them is refused.
void takeAttributes(Role& role, const google::protobuf::RepeatedField<int64_t>& values) {
    // A record of exactly pkValue values still passes, since its last index is pkValue - 1. A
    // longer one is dropped whole, with no attribute set.
    if (values.size() > Attribute::pkValue) return engine::log("A record with %d attributes", values.size());
    for (int id = 0; id < values.size(); ++id) role.setAttribute(id, values[id]);
}

void takeLooks(Player& player, const st_AvatarEquip& equipment, uint32_t displaySet) {
    for (const st_EquipDisplay& part : equipment.s_avatarequip()) {
        // An unknown position costs only that entry; the rest of the equipment is still taken.
        if (part.by_displaypos() >= DISPLAY_COUNT) continue;
        player.setDisplayAttr(part.by_displaypos(), part.dw_dataid());
        player.setDisplayHue(part.by_displaypos(), part.n8_colorid(), !player.isLocalPlayer());
    }
    // Two settings share one number: bits 0 and 1 are for the clothes, bits 6 and 7 for the
    // weapon. For 129 the first is 129 & 3 = 1 and the second 129 >> 6 & 3 = 2.
    player.setFashionEquip(displaySet & 3);
    player.setFashionWeapon(displaySet >> 6 & 3);
}

void takeKillValue(Player& player, int value) {
    player.setAttribute(Attribute::pkValue, value);
    // Reads the player's present buffs, so a later change of buffs needs another call.
    player.SetPKGrayView(player.hasBuff(SvrConfigMsg::getInstance().getGrey_Buff()));
}

int64_t stepsPerMinute(int64_t speed, int ofBaseSpeed) {
    // A speed equal to ofBaseSpeed gives gRoleBaseSpeed, half of it gives half, and the division
    // drops the remainder. The clamp keeps the product within 64 bits for a base speed that fits
    // an int. ofBaseSpeed must not be 0.
    return std::clamp<int64_t>(speed, INT32_MIN, INT32_MAX) * Role::gRoleBaseSpeed / ofBaseSpeed;
}

}  // namespace login
