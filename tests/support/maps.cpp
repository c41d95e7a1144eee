/*
 * Makes map files as property lists and opens maps in the running client. A test starts with
 * `mapFile` or `emptyMapFile`, may add objects, and stores the result with `writeMap`; this has to
 * happen before `openMap` reads the map.
 */
#include "support/maps.h"

#include <gtest/gtest.h>

#include "engine/log.h"
#include "map/map_manager.h"
#include "resource/zq_animation_cache.h"
#include "support/frames.h"
#include "support/game_data.h"
#include "widgets/windows.h"

using engine::PropertyList;

// Needs at least one row, and each row as long as the first.
PropertyList mapFile(const std::vector<std::string>& rows) {
    PropertyList file;
    file.entry("MapTitleSize") = "{60,40}";
    file.entry("MapSize") = engine::format("{%zu,%zu}", rows.front().size(), rows.size());
    for (const auto& [mark, list] : {std::pair('#', "sme_Block"), {'a', "sme_Alpha"}, {'f', "sme_Flying"}}) {
        std::string cells;
        for (size_t y = 0; y < rows.size(); ++y) {
            for (size_t x = 0; x < rows.front().size(); ++x) {
                // The file counts rows from the bottom, the text from the top: of 30 rows, the top
                // one has y = 29.
                if (rows[rows.size() - 1 - y][x] == mark) cells += engine::format("{%zu,%zu}|", x, y);
            }
        }
        file.entry(list).entry("date") = cells;
    }
    return file;
}

PropertyList emptyMapFile(int columns, int rows) {
    return mapFile(std::vector<std::string>(rows, std::string(columns, '.')));
}

void addMapObject(PropertyList& file, const std::string& list, PropertyList::Dictionary object) {
    // The count is also the number of the next object: with 2 there, the new one becomes "frame-2"
    // and the count 3.
    const int count = file[list]["datesize"].getInt();
    file.entry(list).entry("frames").entry(engine::format("frame-%d", count)) = std::move(object);
    file.entry(list).entry("datesize") = count + 1;
}

void writeMap(GameData& data, const std::string& key, const PropertyList& file) {
    const engine::Size size = file["MapSize"].getSize();
    std::string sounds = "||||||";
    // One entry for each cell, so 1200 for a map of 40 x 30.
    for (int cell = 0; cell < size.width * size.height; ++cell) sounds += "1,";
    data.write("map/" + key + "/" + key + ".map", file.toXml());
    data.write("map/" + key + "/" + key + ".md", sounds);
}

void openMap(unsigned int id) {
    ZQAnimationCache::getInstance().init();
    engine::MainLoop::getInstance().replaceScene(widgets::Windows::getInstance().getWorldScene());
    MapManager& map = MapManager::getInstance();
    map.changeMap(id);
    map.openMap();
    // Loading goes on over several frames, and `update(0)` drives it without game time passing. A
    // failure here ends only this function, not the calling test.
    ASSERT_TRUE(framesUntil([&] {
        map.update(0);
        return map.getMapStatus() == MapManager::loaded;
    }));
    engine::MainLoop::getInstance().frame(0);
}
