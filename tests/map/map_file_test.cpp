/*
 * Checks how the ground of a map and the objects on it are read from property lists. Tests take
 * the valid file that emptyMapFile() gives, overwrite an entry and read it with ZMPAreaZone or
 * MapObjects, whose read() answers how healthy the file is. A flawed file is still used as far as
 * it makes sense. MapData::load() joins the ground of one map with the objects of another. The
 * last test loads the maps of the configuration tables and looks for a way from each arrival to
 * the exits there.
 */
#include "map/map_file.h"

#include "config/tables.h"
#include "engine/log.h"
#include "map/path_finder.h"
#include "support/game_data.h"
#include "support/maps.h"

using engine::PropertyList;

TEST(MapFile, CellsAndMasksAreReadFromTheirLists) {
    PropertyList file = emptyMapFile(10, 10);
    // The number of a cell is its row times the columns plus its column: {3, 4} is 43 on a ground
    // ten wide. A lone {7} lies in row 0, empty parts between the bars are skipped, and {1,2} gets
    // the flags of both lists.
    file.entry("sme_Block").entry("date") = "|{1,2}||{3, 4}|{7}|";
    file.entry("sme_Alpha").entry("date") = "{9,9}";
    file.entry("sme_Flying").entry("date") = "{1,2}|{5,5}";
    // Two masks start at 2048,1024. The later one is kept, and it follows the one at 0,0.
    file.entry("sme_Mask").entry("date") = "{2048,1024,512,512}|{0,0,1,1}|{2048,1024,64,32}";
    ZMPAreaZone zone;
    ASSERT_EQ(zone.read(file, "test"), FileHealth::good);

    std::map<int, int> marked;
    for (int number = 0; number < zone.cellCount(); ++number) {
        if (zone.cells[number]) marked[number] = zone.cells[number];
    }
    using enum ZMPAreaZone::CellFlag;
    const std::map<int, int> expected = {
        {7, block}, {21, block | blockFlying}, {43, block}, {55, blockFlying}, {99, alpha}};
    EXPECT_EQ(marked, expected);
    EXPECT_TRUE(zone.isBlock({10, 5}) && zone.isBlock({-1, 5}) && zone.isBlock({5, 10}));
    ASSERT_EQ(zone.masks.size(), 2u);
    EXPECT_EQ(zone.masks[1].width, 64);
}

TEST(MapFile, WhatCannotBeMeantIsFlawedOrUseless) {
    // -4 times -4 is a plausible 16, so a look at the product alone wouldn't do; 30000 times 30000
    // is too many cells, and 99999999999 exceeds an int. Points off the ground make a file flawed,
    // while text in place of a list counts as no list.
    const std::tuple<const char*, PropertyList, FileHealth> cases[] = {
        {"MapSize", "{0,10}", FileHealth::useless},
        {"MapSize", "{-4,-4}", FileHealth::useless},
        {"MapSize", "{30000,30000}", FileHealth::useless},
        {"MapSize", "{99999999999,1}", FileHealth::useless},
        {"MapTitleSize", "", FileHealth::useless},
        {"sme_Alpha", PropertyList::Dictionary{{"date", "{5,10}|{-1,0}|{99999999999,2147483647}"}},
         FileHealth::flawed},
        {"sme_Block", "no dictionary", FileHealth::good},
    };
    for (const auto& [key, value, health] : cases) {
        PropertyList file = emptyMapFile(10, 10);
        file.entry(key) = value;
        ZMPAreaZone zone;
        EXPECT_EQ(zone.read(file, "test"), health) << key << value.getText();
        EXPECT_EQ(std::count(zone.cells.begin(), zone.cells.end(), 0), zone.cellCount());
    }
    PropertyList file = emptyMapFile(10, 10);
    file.entry("sme_Block").entry("date") = "{12,0}";
    ZMPAreaZone zone;
    // Column 12 of ten is a flaw, yet its number 12 lies on the ground and marks row 1, column 2.
    EXPECT_EQ(zone.read(file, "test"), FileHealth::flawed);
    EXPECT_TRUE(zone.isBlock({2, 1}));
}

TEST(MapFile, ACellWithoutASoundHasThatOfTheFirst) {
    // The sounds are the seventh part, in the order of the cell numbers. 7,0,3 has a 0 for the
    // second cell and nothing for the fourth, and both take the 7 of the first. Values beyond the
    // four cells and parts after the seventh are ignored.
    const std::pair<const char*, std::vector<int>> cases[] = {{"a|b|c|d|e|f|7,0,3", {7, 7, 3, 7}},
                                                              {"||||||0,2,0,1,9,9|more", {0, 2, 0, 1}},
                                                              {"a|b|c|d|e|f", {0, 0, 0, 0}}};
    for (const auto& [text, sounds] : cases) {
        ZMPAreaZone zone;
        zone.read(emptyMapFile(2, 2), "test");
        zone.readSounds(text, "test");
        EXPECT_EQ(std::vector({zone.soundOf({0, 0}), zone.soundOf({1, 0}), zone.soundOf({0, 1}),
                               zone.soundOf({1, 1})}),
                  sounds);
    }
}

TEST(MapFile, ObjectsKeepTheirOrderWhateverTheCountsSay) {
    PropertyList file;
    // Twelve are needed to show the order: sorted as text, 10 and 11 would come before 2.
    for (int i = 0; i < 12; ++i) addMapObject(file, "sme_tag_unit", {{"name", i}});
    addMapObject(file, "sme_tag_topenv", {{"name", "cloud"}});
    // The larger corner comes first here and the two are put in order; the scale of an area isn't
    // taken. HideTP removes the transfer area but not the one of type 18.
    addMapObject(file, "sme_tag_area",
                 {{"type", 18}, {"HideTP", 1}, {"rect", "{5,9,2,3}"}, {"scaleNum", "2"}});
    addMapObject(file, "sme_tag_area", {{"type", 2}, {"HideTP", 1}});
    const PropertyList::Dictionary target = {{"name", "MapName"}, {"value", "1002"}};
    // CustomSize claims 2000000000 entries where one is given, under number 3; it has to be found
    // by its name all the same.
    addMapObject(file, "sme_tag_mask",
                 {{"scaleNum", "0.5"},
                  {"flipy", 1},
                  {"offsetx", "-2.5"},
                  {"CustomSize", 2000000000},
                  {"Custom-3", target}});
    MapObjects objects;
    ASSERT_EQ(objects.read(file, "test"), FileHealth::good);
    EXPECT_EQ(objects.units[10].name, "10");
    EXPECT_EQ(objects.topEnvironment.size(), 2u);
    ASSERT_EQ(objects.areasOf(ZMPAreaInfo::freeRun).size(), 1u);
    EXPECT_EQ(objects.areas[0].rect, ZVMapRect(2, 3, 5, 9));
    EXPECT_EQ(objects.areas[0].scale, 1);
    EXPECT_TRUE(objects.areasOf(ZMPAreaInfo::transfer).empty());
    const ZMPAreaInfo& mask = objects.masks.at(0);
    EXPECT_EQ(std::tuple(mask.scale, mask.flipX, mask.flipY, mask.offset.x),
              std::tuple(0.5f, false, true, -2.5f));
    EXPECT_EQ(mask.customValue("MapName"), "1002");

    // A count beyond the list or below zero is a flaw: the first keeps the 12 that exist, the
    // second none. A smaller count is believed and cuts the list to 3.
    for (const auto& [count, held] : {std::pair(2000000000, 12u), {3, 3u}, {-1, 0u}}) {
        file.entry("sme_tag_unit").entry("datesize") = count;
        MapObjects others;
        EXPECT_EQ(others.read(file, "test"), count == 3 ? FileHealth::good : FileHealth::flawed);
        EXPECT_EQ(others.units.size(), held);
    }
}

TEST(MapFile, CopiesShareTheGroundAndAddTheirOwnObjects) {
    GameData data;
    PropertyList base = emptyMapFile(), own;
    addMapObject(base, "sme_tag_trigger", {{"name", "base"}});
    addMapObject(own, "sme_tag_trigger", {{"name", "own"}});
    writeMap(data, "7", base);
    MapData::File lacking{};
    EXPECT_FALSE(MapData::load("8", "7", lacking));
    EXPECT_EQ(lacking, MapData::File::own);

    data.write("map/8/8.map", own.toXml());
    const auto original = MapData::load("7", "7", lacking), copy = MapData::load("8", "7", lacking);
    ASSERT_TRUE(original && copy);
    // Both hold the same ground, so a change to it would reach the original and its copy.
    EXPECT_EQ(original->zone, copy->zone);
    EXPECT_EQ(original->objects.triggers.size(), 1u);
    ASSERT_EQ(copy->objects.triggers.size(), 2u);
    EXPECT_EQ(copy->objects.triggers[1].name, "own");
}

// The pictures are drawn by a script from the tables; this notices when it has to be run again.
TEST(SandboxMaps, AgreeWithTheTablesAndLeadToEachOther) {
    GameData data;
    std::map<std::string, MapData> maps;
    for (const auto& row : ConfigTable::MapBaseXMLConfig::s_kInstance.rows()) {
        MapData::File lacking{};
        const auto map = MapData::load(row.mapid, row.mapid, lacking, true);
        ASSERT_TRUE(map && map->flawed.empty()) << row.mapid;
        EXPECT_EQ(ZVMapPoint(map->zone->columns, map->zone->rows),
                  ZVMapPoint(row.SceneWidth, row.SceneHeight));
        for (const stuMaskRect& mask : map->zone->masks)
            EXPECT_TRUE(engine::Files::getInstance().exists(
                engine::format("map/%s/data/%d_%d.png", row.mapid.c_str(), mask.x, mask.y)));
        maps[row.mapid] = *map;
    }
    // This needs a loop of its own, because an exit may lead to a map that is read later; at()
    // throws for one that the table lacks.
    for (const auto& [key, map] : maps) {
        for (const ZMPAreaInfo& unit : map.objects.units)
            EXPECT_TRUE(unit.name.starts_with("2"))
                << unit.name << " would be listed among the people of " << key;
        for (const ZMPAreaInfo& transfer : map.objects.triggers) {
            const MapData& target = maps.at(transfer.customValue("MapName"));
            const ZVMapPoint arrival(PropertyList(transfer.customValue("Arrival")).getPoint());
            EXPECT_FALSE(target.zone->isBlock(arrival)) << key << " to " << transfer.TPname;
            for (const ZMPAreaInfo& onward : target.objects.triggers) {
                EXPECT_FALSE(onward.rect.PointInRect(arrival));
                std::vector<ZVMapPoint> way;
                // The goal is a cell just inside a corner of the trigger; an empty way means that
                // it can't be reached.
                PathFinder(target.zone).route(arrival, {onward.rect.x1 + 1, onward.rect.y2 - 1}, way);
                EXPECT_FALSE(way.empty());
            }
        }
    }
    for (const auto& person : ConfigTable::CreatureInfoConfig::s_kInstance.rows()) {
        if (person.xpos == 0) continue;
        const MapData& map = maps.at(std::to_string(person.map));
        // ypos counts from the bottom and rows count from the top: with 64 rows, ypos 10 is row
        // 53.
        const ZVMapPoint cell(person.xpos, map.zone->rows - 1 - person.ypos);
        EXPECT_TRUE(std::any_of(map.objects.units.begin(), map.objects.units.end(),
                                [&](const ZMPAreaInfo& unit) {
                                    return unit.name == std::to_string(person.AnimaterId) &&
                                           unit.rect.PointInRect(cell);
                                }))
            << person.CreatureName << ": run sandbox/make_pictures maps";
    }
}
