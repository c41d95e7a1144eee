/*
 * Gives a pet its look, its animations and its place near the owner. `loadAnimate` prepares the
 * parts and leaves the pet hidden; `updateNormal` then finishes loading, enters the first state
 * and plays the find sound once the pet can be seen. The hiding setting is applied in two ways, to
 * the whole pet in `setVisiable` and to its single parts in `setRoleHide`, and the local player's
 * own pet is exempt from both.
 */
#include "role/pick_pet.h"

#include "engine/log.h"
#include "map/map_manager.h"
#include "render/actor_role.h"
#include "role/creature_info.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"

static int hidingSetting() {
    return AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::hidePickPets);
}

// The setting hides other players' pets alone.
static bool isOwnPet(const PickPet& pet) {
    // The pet of player 42 has the id -42.
    return pet.getID() == -RoleManager::getInstance().getLocalPlayerID();
}

bool PickPet::loadAnimate(unsigned int, Vec2) {
    // The look is built again if it isn't ready or if the type now leads to another record; the
    // addresses of the records are compared.
    if (!m_lookReady || m_info != &RoleManager::getInstance().getCreatureInfo(m_typeId)) {
        readRecord();
        setName(creature::replaceString(m_info->CreatureName) + "(Baby)");
        loadParts(false);
        // A look that isn't split counts as ready at once, without waiting for `checkLoadFinish`.
        if (m_info->issplited == 0) m_lookReady = m_hasTextures = true;
    }
    if (m_headUi) {
        m_headUi->HideHP();
        m_headUi->UPdateHPShow();
    }
    // Set directly, because `playStandAni` does nothing while the look isn't ready or the pet
    // already stands.
    m_act = ACT_STAND;
    playOnParts(&CActorRole::playStand, 1);
    m_findSoundIsDue = true;
    setVisiable(false);
    updateDistanceLocal();
    return true;
}

void PickPet::RemoveFromCache() {
    Beast::RemoveFromCache();
    m_runEnd = {};
    m_findSoundIsDue = false;
    RoleManager::getInstance().removePickPet(this);
}

void PickPet::loadImageSuccess(const std::string& file) {
    engine::log(" PickPet::loadImageSuccess load file name is %s\n", file.c_str());
}

void PickPet::updateNormal(float seconds) {
    Role::updateNormal(seconds);
    checkLoadFinish();
    if (updateFirstState() && hidingSetting() != 0) setRoleHide(false);
    updateState(seconds);
    updateOrderAndView();
    // The exchange comes last, so the sound stays due until the pet is both alive and visible.
    if (!isDead() && isVisible() && std::exchange(m_findSoundIsDue, false)) playSound(m_info->FindSound);
}

// Look.

void PickPet::setVisiable(bool visible) {
    // Hiding goes through in any case. Only showing another player's pet is refused, and only when
    // the setting is 1.
    if (!visible || isOwnPet(*this) || hidingSetting() != 1) Role::setVisiable(visible);
}

void PickPet::setRoleHide(bool visible) {
    if (isOwnPet(*this)) return;
    forEachActor([&](CActorRole& actor, int) {
        if (actor.isCanShow()) showActor(actor, visible);
    });
}

void PickPet::playStandAni() {
    if (!m_lookReady || isStandStatus()) return;
    m_act = ACT_STAND;
    stopMotion();
    playOnParts(&CActorRole::playStand, 1);
}

// It has no pictures of running.
void PickPet::playRunAni() {
    if (m_act == ACT_DEATH) return;
    // The action is noted even before the look is ready, unlike in `playWalkAniForTime`, which
    // then changes nothing.
    m_act = ACT_RUN;
    if (!m_lookReady) return;
    stopMotion();
    playOnParts(&CActorRole::playWalk, getRoleTime());
}

void PickPet::playWalkAniForTime(float seconds) {
    if (m_act == ACT_DEATH || isWalkStatus() || !m_lookReady) return;
    m_act = ACT_WALK;
    stopMotion();
    playOnParts(&CActorRole::playWalk, seconds);
}

bool PickPet::playDeadAni() {
    lieDown();
    return true;
}

bool PickPet::playDeadBodyAni() {
    m_needsFirstState = false;
    return playDeadAni();
}

// Its place beside the owner.

ZVMapPoint PickPet::GetEmptyPos(const ZVMapPoint& cell, int dir) {
    std::array<ZVMapPoint, 1 + octDirCount> candidates;
    // The cell behind comes first: from (10, 10) with a step of (1, 0) it is (9, 10). A direction
    // out of range is replaced by up-left.
    candidates[0] = cell - stepOf(dir >= 0 && dir < octDirCount ? dir : DIR_UP_LEFT);
    for (int side = 0; side < octDirCount; ++side) candidates[1 + side] = cell + stepOf(side);
    const MapManager& maps = MapManager::getInstance();
    for (const ZVMapPoint& candidate : candidates) {
        if (!maps.isBlock(candidate)) return candidate;
    }
    // Second round, with the narrower test `isBlockOnly`, for when the first found no cell. If
    // this fails too, the cell below is returned, blocked or not.
    for (const ZVMapPoint& candidate : candidates) {
        if (!maps.isBlockOnly(candidate)) return candidate;
    }
    return cell + stepOf(DIR_DOWN);
}

void PickPet::TurnToDir(const ZVMapPoint& to, const ZVMapPoint& from) {
    // Two equal cells give no direction, so up is taken.
    const eOctDir dir = to == from ? DIR_UP : getDirForMapPoint(from, to);
    if (dir == getRoleDir()) return;
    setDirection(stepOf(dir).x, stepOf(dir).y);
    playOnParts(&CActorRole::playStand, 1);
}

void PickPet::DoPickPetStandBack() {
    const ZVMapPoint cell = getMapTitlePoint();
    // The owner is looked up only if the pet stands on the end cell of its run; it turns only when
    // the owner is exactly one cell away.
    const Role* owner = cell == m_runEnd ? RoleManager::getInstance().findRole(-m_id, false, true) : nullptr;
    if (owner && cell.LineDistanceMin(owner->getMapTitlePoint()) == 1)
        TurnToDir(owner->getMapTitlePoint(), cell);
}
