// Small steps that several of the world's sources take.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/fields.h"
#include "role/role_manager.h"

namespace world {

inline RoleManager& roles() {
    return RoleManager::getInstance();
}
inline bool isOwnRole(int64_t id) {
    return localPlayer() && localPlayer()->getID() == id;
}

// The creature that a message is about, or null. A miss is logged, once for a run of them about one id.
Role* findSubject(int64_t id, bool request = false);
Player* findPlayer(int64_t id);  // the own one or another

// The player's own pick pet (world_pick_pets.cpp).
LocalPickPet* workingPet();  // null unless it works
void dismissOwnPet();

// What the scripts are told has happened to the player, so that they can end what it was busy with.
enum class FaceAct { killedPlayer = 4, died = 5, changedPlace = 6, wasHit = 7, revived = 100 };
void raiseFaceAct(FaceAct act);

// Those of the player's attributes that the server sets. The scripts hear of a change, except for a few.
constexpr int lastServerAttribute = 124;
void tellAttributeChange(int id, int64_t before, int64_t now);

// Where a role that leaves the world goes.
enum ExitType { toLogin = 1, toRoleSelection = 2 };

void stopAutoFight();
void showNoticeBox(const std::string& text);  // with one button

// A dead player sees the world in grey, and is asked how to go on.
constexpr const char* reviveWindow = "QXRelifeAsk";
void showWorldGrey(bool grey);
void greyForDeadPlayer(Role& role);  // one that comes into view meanwhile
void openReviveWindow(const std::string& killerName);

// That of the smallest area of the map in which a position lies.
std::optional<int> findAreaType(const engine::Vec2& position);

void restartCorpseTime(Role& monster);
// How a monster is to die. The fields that are left: x, y, scale, 1 to hide the body, delay; any may be
// missing.
void setDeathEffect(int64_t id, const std::string& effect, base::Fields& fields);

}  // namespace world
