// Fills roles from the records of the map server: the own one on entering the world and on coming back, and
// what the records of all creatures have in common.
#pragma once

#include <google/protobuf/repeated_field.h>
#include <cstdint>
#include <vector>

#include "proto/commands.h"
#include "social/team_mgr.h"

class LocalPlayer;
class Player;
class Role;
class st_AvatarEquip;

namespace login {

// Block 0 is answered with the record that the next two take.
void askForRoleState(int block);
void takeRoleState(LocalPlayer& player, const SIS_WORD_GetRoleInitStateAtti& state);
void takeRoleBuffs(LocalPlayer& player, const SIS_WORD_GetRoleInitStateAtti& state);  // in an open world

// Whether the client has a map of this id or key; logs when it hasn't.
bool isKnownMap(uint32_t mapId);
void takePlace(LocalPlayer& player, const SIS_WORD_GotoNewMap& message);  // position and facing

// A value's index is the number of its attribute.
void takeAttributes(Role& role, const google::protobuf::RepeatedField<int64_t>& values);
void takeLooks(Player& player, const st_AvatarEquip& equipment, uint32_t displaySet);
void takeKillValue(Player& player, int value);  // after the buffs, one of which greys the name
int64_t stepsPerMinute(int64_t speed, int ofBaseSpeed = 10000);

template <class Records>
std::vector<tagBuffMsgInfo> readBuffs(const Records& records) {
    std::vector<tagBuffMsgInfo> buffs;
    for (const auto& buff : records) {
        buffs.push_back(
            {buff.dw_bufftypeid(), buff.n_persisttimeleft(), buff.n_maxpersisttime(), buff.n_warptimes()});
    }
    return buffs;
}

}  // namespace login
