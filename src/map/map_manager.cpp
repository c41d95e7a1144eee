#include "map/map_manager.h"

#include "config/tables.h"
#include "map/map_manager_state.h"
#include "widgets/touch_finger.h"

static bool dark;

MapManager::MapManager() = default;

MapManager& MapManager::getInstance() {
    static auto* instance = new MapManager;
    return *instance;
}

std::string MapManager::getMapName(unsigned int id) const {
    const ConfigTable::MapInfo* map = ConfigTable::MapInfoConfig::s_kInstance.Get(id);
    return map ? map->mapname : "";
}

std::string MapManager::getMapCopyName(unsigned int id) const {
    const ConfigTable::MapInfo* map = ConfigTable::MapInfoConfig::s_kInstance.Get(id);
    return map ? map->mapcopy : "";
}

const ConfigTable::MapBaseXML* MapManager::GetMapBoxSize(const std::string& copyName) const {
    return ConfigTable::MapBaseXMLConfig::s_kInstance.Get(copyName);
}

engine::Vec2 MapManager::getMapForTitle(const ZVMapPoint& cell) const {
    return {60 * (cell.x + 0.5f), 40 * (cell.y + 0.5f)};
}

void MapManager::ShowFingerTouchEffect(bool show) {
    widgets::showTouchFinger(show);
}

void MapManager::ShowDark(bool show, int) {
    dark = show;
}

bool MapManager::IsDark() const {
    return dark;
}

void MapManager::changeMap(unsigned int id) {
    m_mapId = id;
}
