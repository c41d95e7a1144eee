/*
 * Keeps a hidden creature's state machine and position going every frame; initFsm starts the
 * machine afresh, and the next update then sets the stand state.
 */
#include "role/role_proxy.h"

#include "role/role_manager.h"
#include "role/role_states.h"

void RoleProxy::initFsm() {
    destroyStateMachine();
    createStateMachine();
}

void RoleProxy::RemoveFromCache() {
    Role::RemoveFromCache();
    RoleManager::getInstance().removeRoleProxy(this);
}

void RoleProxy::update(float seconds) {
    setVisiable(false);
    if (m_hasMachine) {
        if (m_needsFirstState) setFirstState<RoleStateStand>();
        updateState(seconds);
    }
    updateRealPosition();
}
