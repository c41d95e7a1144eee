#include "map/map_manager.h"

#include "config/tables.h"
#include "support/game_data.h"

TEST(MapManager, MapsHaveNamesAndShareFiles) {
    GameData data;
    const MapManager& maps = MapManager::getInstance();
    EXPECT_EQ(maps.getMapName(1003), "林下石窟");
    EXPECT_EQ(maps.getMapName(9), "");
    EXPECT_EQ(maps.GetMapBoxSize(maps.getMapCopyName(1003))->SceneHeight, 40);
    EXPECT_EQ(maps.GetMapBoxSize(maps.getMapCopyName(9)), nullptr);
}
