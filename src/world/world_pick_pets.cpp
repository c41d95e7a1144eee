// The pets that pick up items. Each has its owner's id, negated.
#include "base/player_text.h"
#include "map/map_manager.h"
#include "net/points.h"
#include "proto/Game_word.pb.h"
#include "role/creature_info.h"
#include "role/pick_pet.h"
#include "skill/auto_game_set_mgr.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

namespace {

// Keeps item-picking pets in step with their owners. A pet is found among the roles by its owner's
// negated id, so owner 57 has pet -57; findPet gives null for owner ids below 1 and for roles that
// are not pets, such as placeholders. The player's own pet is one lasting object that is started
// and dismissed through its work flag, while other pets are created, added to the roles and freed.
// Both kinds share the helpers for speed, place and name. The type must be set before the name,
// which is looked up by type.
PickPet* findPet(int64_t ownerId) {
    Role* role = ownerId > 0 ? roles().findRole(-ownerId) : nullptr;
    return role && role->isPickPet() ? static_cast<PickPet*>(role) : nullptr;
}

void setSpeed(PickPet& pet, int64_t speed) {
    using namespace Attribute;
    // The pet gets one speed for walking, running and riding, so its pace is the same whichever of
    // these attributes is read.
    for (int id : {groundSpeed, rideWalkSpeed, walkSpeed, moveSpeed, rideRunSpeed, runSpeed})
        pet.setAttribute(id, speed);
}

void putBeside(PickPet& pet, const Role& owner) {
    const ZVMapPoint ownerCell = owner.getMapTitlePoint();
    // The place depends on the owner's cell and direction, so the owner has to be positioned
    // first.
    const ZVMapPoint cell = PickPet::GetEmptyPos(ownerCell, owner.getRoleDir());
    pet.setPosition(MapManager::getInstance().getMapForTitle(cell));
    pet.TurnToDir(ownerCell, cell);
}

void giveName(PickPet& pet, const std::string& name) {
    // The kind of creature comes first and the given name follows in brackets, as in "Fox(Red)".
    pet.setName(roles().getCreatureInfo(pet.getTypeID()).CreatureName + "(" + base::plainTitle(name) + ")");
}

void hide(PickPet& pet) {
    pet.setVisiable(false);
    pet.ShowName(false);
}

// The object is used again from one start to the next, so what an earlier pet left behind, such as
// its type, range, speed and name, is set anew here.
void startOwnPet(LocalPickPet& pet, const LocalPlayer& player, const SIS_PickPet_Create& message) {
    pet.initBloodUi();
    pet.initFsm();
    // The pet starts with a range of 0; onPickPetSetRange brings the real one in a message of its
    // own.
    pet.SetSpiratorPickRange(0);
    pet.SetWork(true);
    pet.setTypeID(message.pettype());
    pet.setID(-player.getID());
    // With the dead mark cleared here and one point of health set below, the pet counts as a
    // living role.
    pet.setAttribute(Attribute::dead, 0);
    pet.setPosition(player.getPosition());
    pet.setDirection(player.getDirection());
    pet.setAttribute(Attribute::maxHp, 1);
    pet.setAttribute(Attribute::hp, 1);
    setSpeed(pet, message.speed());
    // The pet also keeps the speed apart from its attributes.
    pet.SetMyPetSpeed(message.speed());

    pet.addToMap();
    pet.setRoleActive(true);
    // This stands before loadAnimate, because the object may still count as loaded with the looks
    // of its former type.
    pet.ResetAniLoaded();
    pet.loadAnimate(message.pettype(), {});
    pet.setVisiable(true);
    pet.playStandAni();
    // Until now the pet stood on the player's own spot. It moves to the cell beside him once it is
    // on the map.
    putBeside(pet, player);
    giveName(pet, message.pet_name());
    pet.ShowName(true);
    pet.ResetCommand();
}

}  // namespace

LocalPickPet* world::workingPet() {
    LocalPickPet* pet = roles().getLocalPickPet();
    // The object can exist while no pet is out, so callers have to go by the work flag and not by
    // the pointer alone.
    return pet && pet->IsWork() ? pet : nullptr;
}

// The pet is switched off and hidden but not freed, so startOwnPet can bring the same object back.
void world::dismissOwnPet() {
    LocalPickPet* pet = workingPet();
    if (!pet) return;
    pet->SetWork(false);
    hide(*pet);
}

void World::onPickPetCreate(const SIS_PickPet_Create& message) {
    if (!localPlayer()) return;
    // If the roles hold no local pet object, even the own pet goes the way of the others.
    if (LocalPickPet* pet = roles().getLocalPickPet(); pet && isOwnRole(message.owner_id())) {
        roles().freeRole(-message.owner_id());  // the role's own record may have brought one
        startOwnPet(*pet, *localPlayer(), message);
    } else {
        CreateOtherPickPet(message.owner_id(), message.pettype(), message.speed(), message.pet_name());
    }
}

// Creates another's pet or renews the one that is there, so a repeated message makes no second
// pet. The last argument is unnamed and has no effect.
void World::CreateOtherPickPet(int64_t ownerId, uint32_t petType, int64_t speed, const std::string& petName,
                               bool) {
    // The own working pet already uses the id that would be given out here, so a second one is
    // refused.
    if (ownerId <= 0 || (isOwnRole(ownerId) && workingPet())) return;
    // The pet is being made from this message, so a pending request for its record is no longer
    // needed.
    roles().cancelRoleRequest(-ownerId);
    PickPet* pet = findPet(ownerId);
    // This is remembered now, because pet is no longer null by the time AddRole has to know.
    const bool isNew = !pet;
    if (isNew) {
        roles().freeRole(-ownerId);  // a placeholder may have its id
        pet = roles().newPickPet();
        pet->setID(-ownerId);
        pet->setTypeID(petType);
        pet->initBloodUi();
        pet->initFsm();
        pet->addToMap();
    } else {
        pet->setVisiable(true);
        pet->setTypeID(petType);
    }
    setSpeed(*pet, speed);
    // Without a known owner there is no cell to stand beside, and the pet keeps the position it
    // has.
    if (const Role* owner = roles().findRole(ownerId)) putBeside(*pet, *owner);
    pet->loadAnimate(petType, {});
    pet->playStandAni();
    giveName(*pet, petName);
    // A new pet joins the roles once it has its id, type, looks and name. A renewed one is there
    // already and must not be added twice.
    if (isNew) roles().AddRole(pet);
    pet->setVisiable(true);
    const int hiding = AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::hidePickPets);
    // This comes last, or the call that makes the pet visible would undo it. The setting leaves
    // the player's own pet in sight.
    if (hiding != 0 && !isOwnRole(ownerId)) hide(*pet);
}

void World::onPickPetSetRange(const SIS_PickPet_CreateEx& message) {
    if (LocalPickPet* pet = roles().getLocalPickPet()) pet->SetSpiratorPickRange(message.range());
}

void World::onPickPetDel(const SIS_PickPet_Del& message) {
    if (!localPlayer() || message.owner_id() <= 0) return;
    roles().freeRole(-message.owner_id());
    // The own pet is an object of its own, so besides freeing the role under the negated id it has
    // to be switched off.
    if (isOwnRole(message.owner_id())) dismissOwnPet();
}

void World::onPickPetMove(const SICS_PickPet_Move& message) {
    const int64_t ownerId = message.owner_id();
    // Moves of the own pet are ignored, as it is steered on this side.
    PickPet* pet = localPlayer() && !isOwnRole(ownerId) ? findPet(ownerId) : nullptr;
    if (!pet) return;
    // A pet whose owner is gone is removed instead of moved.
    if (!roles().findRole(ownerId)) return roles().freeRole(-ownerId);

    // The speed is taken over only together with a new type; otherwise the pet keeps the one it
    // has.
    if (const uint32_t type = message.pettype(); type != pet->getTypeID()) {
        pet->setTypeID(type);
        setSpeed(*pet, message.speed());
        pet->loadAnimate(type, {});
    }
    const engine::Vec2 to =
        net::checkedPoint(message.pos_x(), message.pos_z(), "ID_COMMAND_WORD_CS_PickPetMove pos", -ownerId);
    // The end cell is noted in both cases, whether the pet runs there or is set down.
    pet->SetRunEndPos(MapManager::getInstance().getTitleForMap(to));
    // Zero lets the pet run to the point. Other values put it there at once, and then its
    // collision is cancelled and it stands.
    if (message.ifast() == 0) {
        pet->tell(eMessage::moveTo, to);
        return;
    }
    pet->setPosition(to);
    pet->cancelCollision();
    pet->playStandAni();
    pet->DoPickPetStandBack();
}

void World::onPickPetSetPickFilter(const SIS_Allow_Pick& message) {
    // Only a 1 turns the filter on; other values turn it off.
    AutoGameSetMgr::getInstance().SetPetAutoFilterPick(message.iallow() == 1);
}
