// What the world forgets when a map is left, when a connection ends and when the role leaves. Every way to
// one of these moments passes its function.
#include "item/ground_item_manager.h"
#include "item/item_data_info.h"
#include "item/top_up.h"
#include "lua/event_manage.h"
#include "net/client_state.h"
#include "role/own_values.h"
#include "social/team_mgr.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

// Another map, or any map on a new connection.
void World::forgetMap() {
    stopAutoFight();
    GroundItemManager::getInstance().ClearAllData();
    GroundItemManager::getInstance().clearBuffer();
    SetTouchRunPos(-1, -1);
    m_visit.useCounts.clear();
    forgetCreatures();
}

// Also for another sub-map, where the map itself stays.
void World::forgetCreatures() {
    roles().clearAllRemote(true);
    roles().setSelectedRole(0);
    roles().setFindOutRole(0);
    roles().SaveSelectedRole(0);
    raiseLuaEvent(LuaEvent::UPDATE_SelectRoleHead_Show, "%s", "0");
}

// A lost connection, another map server, or the end of the visit. The next server tells only what holds then,
// and nothing of what has ended meanwhile. The managers' data can be looked at until that server is reached.
void World::forgetConnection() {
    stopAutoFight();
    dismissOwnPet();
    TeamMgr::getInstance().DeleteAllBuffData();
    m_visit.rateCheck.forgetClock();
    if (LocalPlayer* player = localPlayer()) player->forgetConnection();
}

// The world closes, whatever screen follows. The managers forget their share when they are stopped.
void World::ClearAllData() {
    forgetConnection();
    m_visit = {};
    ClientState::getInstance().m_bMapChanging = false;
    GetRoleCustomVar()->clear();
    OwnValues::getInstance().reset();
    TopUp::getInstance().reset();
    roles().ResetTouchRunPos();
}
