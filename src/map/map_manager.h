// The maps: their names and sizes, and the one on which the player is.
#pragma once

#include <string>

#include "config/tables.h"
#include "engine/node.h"
#include "map/map_point.h"

class MapManager {
public:
    static MapManager& getInstance();

    // Of any map. Several share the files of one, found under its copy name.
    std::string getMapName(unsigned int id) const;      // as players read it; empty for an unknown one
    std::string getMapCopyName(unsigned int id) const;  // empty for an unknown one
    const ConfigTable::MapBaseXML* GetMapBoxSize(const std::string& copyName) const;  // in cells; or null

    // The current map; 0 when there is none.
    void changeMap(unsigned int id) { m_mapId = id; }
    unsigned int getMapId() const { return m_mapId; }
    engine::Vec2 getMapForTitle(const ZVMapPoint& cell) const;  // the centre of a cell

    // The mark that the map shows where a finger touches, also when a widget took the touch.
    void ShowFingerTouchEffect(bool show);

    // Night falls on the map.
    void ShowDark(bool dark, int value);
    bool IsDark() const { return m_darkness > 0; }

private:
    unsigned int m_mapId = 0;
    engine::Size m_cellSize{60, 40};
    int m_darkness = 0;
};
