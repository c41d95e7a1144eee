/*
 * Follows the player's cell and does nothing while map and cell stay the same. UpdateMyMapPos
 * stores the new cell before the rest, because CheckAllPopFramesMoveClose and findFarRole measure
 * from it; then come the windows, the event for the scripts and the targets.
 */
#include "world/place_report.h"

#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"
#include "world/common.h"

using namespace world;

void PlaceReport::UpdateMyMapPos(float seconds) {
    m_fMapPosTime -= seconds;
    if (m_fMapPosTime > 0) return;
    m_fMapPosTime = 0.2f;

    const LocalPlayer* player = localPlayer();
    const MapManager& map = MapManager::getInstance();
    if (!player || !map.isMapLoaded()) return;
    const ZVMapPoint cell = player->getMapTitlePoint();
    if (map.getMapId() == m_nMapId && cell == m_ptMyCell) return;

    const std::optional<int> area = findAreaType(player->getPosition());
    s_wasInAnArea = s_wasInAnArea || area.value_or(-1) >= 0;
    // Leaves before the cell is stored, so the next look tries again even if the player stands
    // still.
    if (!s_wasInAnArea) return;

    m_nMapId = map.getMapId();
    m_ptMyCell = cell;
    CheckAllPopFramesMoveClose();
    // The scripts count rows from the top: on a map 100 cells high, y = 0 becomes 99.
    const int rowFromTop = static_cast<int>(map.getMapSize().height) - 1 - cell.y;
    raiseLuaEvent(LuaEvent::UPDATE_MAPPOS, "%i%i%i%s", cell.x, rowFromTop, area.value_or(0),
                  map.getMapName(map.getMapId()));
    dropFarTargets();
}

void PlaceReport::CheckAllPopFramesMoveClose() const {
    widgets::Windows::getInstance().closeThose([this](QXLayer& window) {
        if (window.GetNPCID() == 0) return false;
        const Role* npc = roles().findRoleOny(window.GetNPCID());
        // An NPC that can't be found closes its window as well.
        return !npc || !npc->getMapTitlePoint().isDistance(m_ptMyCell, m_nLeaveNpcDistance);
    });
}

void PlaceReport::dropFarTargets() const {
    if (const Role* target = findFarRole(roles().getSelectRole())) {
        LocalPlayer* player = localPlayer();
        // With attack option 1 a target that isn't a monster is let go without being passed over
        // or stopping the run.
        if (player->HadAutoFightPower() && (player->getAttactOptType() != 1 || target->IsMonster())) {
            roles().AddPassRole(target->getID());
            player->setAutoRun(false);
        }
        roles().setSelectedRole(0);
    }
    if (findFarRole(roles().getFindOutRole())) roles().setFindOutRole(0);
}

const Role* PlaceReport::findFarRole(int64_t id) const {
    const Role* role = id > 0 ? roles().findRole(id) : nullptr;
    return role && !role->getMapTitlePoint().isDistance(m_ptMyCell, targetRange) ? role : nullptr;
}
