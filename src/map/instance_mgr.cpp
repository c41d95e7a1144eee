/*
 * Copies the table of dungeons into a list, which stays empty until InitInstanceInfo has run, and
 * answers questions about the player's map by looking up its current id in MapManager.
 */
#include "map/instance_mgr.h"

#include "config/tables.h"
#include "map/map_manager.h"

InstanceMgr& InstanceMgr::getInstance() {
    // Never deleted, so it can be used until the process ends.
    static auto* instance = new InstanceMgr;
    return *instance;
}

void InstanceMgr::InitInstanceInfo() {
    m_instances.clear();
    for (const auto& row : ConfigTable::InstanceInfoConfig::s_kInstance.rows())
        m_instances.push_back({row.Title, row.Level, row.Icon, row.DakID, row.BossDropInfo});
}

bool InstanceMgr::IsPlayerInInstanceMap() const {
    const MapManager& maps = MapManager::getInstance();
    return maps.searchInstanceMapInfoForID(maps.getMapId()) != nullptr;
}

const ConfigTable::MapInfo* InstanceMgr::GetPlayerInInstanceMapInfo() const {
    const MapManager& maps = MapManager::getInstance();
    return maps.searchMapInfoForID(maps.getMapId());
}
