// The client in the world, on an empty map of 40 x 30 cells to which a test adds what it needs before
// `enter`.
#pragma once

#include "engine/log.h"
#include "map/map_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "support/in_world.h"
#include "support/maps.h"

class OnPlainMap : public InWorld {
protected:
    // So many cells from the start.
    void addWalls(const std::vector<ZVMapPoint>& offsets) {
        std::string cells = file["sme_Block"]["date"].getText();
        for (const ZVMapPoint& offset : offsets)
            cells += engine::format("{%d,%d}|", startCell.x + offset.x, startCell.y + offset.y);
        file.entry("sme_Block").entry("date") = cells;
    }
    // Rows for one of the sandbox's tables.
    void addRows(const std::string& table, const std::string& rows) {
        std::string text = engine::Files::getInstance().readText("xml/" + table + ".xml");
        program.write("upd/xml/" + table + ".xml", text.insert(text.rfind("</root>"), rows));
    }
    void enter() {
        program.write("upd/map/1001/1001.map", file.toXml());
        InWorld::enter();
    }

    // From the start.
    static ZVMapPoint playerCell() { return player().getMapTitlePoint() - startCell; }
    static void setSwitch(int number, int value) {
        AutoGameSetMgr::getInstance().SetAutoGameFunEvent(number, value);
    }

    engine::PropertyList file = emptyMapFile();
    MapManager& map = MapManager::getInstance();
};
