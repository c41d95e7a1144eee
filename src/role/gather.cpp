/*
 * Shows a gatherable thing with a single body actor. initFsm must come before loadAnimate, which
 * hangs the actor on the layer made there.
 */
#include "role/gather.h"

#include "render/actor_kinds.h"
#include "role/creature_info.h"
#include "role/role_manager.h"

void Gather::initFsm() {
    makeLayer(ActorPart::body, 7);
    createStateMachine();
}

bool Gather::loadAnimate(unsigned int, Vec2) {
    m_act = ACT_STAND;
    // The flag is raised before anything loads, so record, picture and name are set up on the
    // first call and later calls go straight to the animation.
    if (!std::exchange(m_lookReady, true)) {
        m_info = &RoleManager::getInstance().getCreatureInfo(m_typeId);
        setLevel(m_info->Level);
        if (m_info->AnimaterFileName.empty()) return false;
        if (CActorRole* actor = adoptActor(ActorPart::body, CActorNPC::create(), m_layers[ActorPart::body])) {
            m_hasTextures = true;
            actor->loadActor(m_info->AnimaterFileName, false, false, false, false, false);
        }
        setNameColor(engine::white);
        setName(m_info->CreatureName);
    }
    playStandAni();
    return true;
}

void Gather::RemoveFromCache() {
    Role::RemoveFromCache();
    destroyStateMachine();
    setVisiable(false);
    RoleManager::getInstance().removeGather(this);
}

void Gather::playStandAni() {
    // A thing in its death act stays so; loadAnimate resets m_act beforehand to make it stand
    // again.
    if (m_act == ACT_DEATH) return;
    m_act = ACT_STAND;
    if (!m_lookReady) return;
    stopMotion();
    if (CActorRole* actor = m_actors[ActorPart::body]) actor->playStand(getRoleDir(), 1);
}
