// What the sources of MapManager share and its callers needn't see.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/color_layer.h"
#include "engine/particles.h"
#include "map/czmp_node.h"
#include "map/darkness_layer.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "map/path_search.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "widgets/pictures/qx_anim_node.h"

// Among the children of the world node.
namespace MapOrder {
enum Order : int {
    ground = 0,
    groundItems = 1,
    lines = 1,
    feet = 2,
    mapEffects = 2,
    world = 3,
    titles = 4,
    heads = 5,
    effects = 6,
    darkness = 6,
    fade = 10003,
};
}

struct MapManager::State {
    // The tables.
    std::map<std::string, stuMapInfoDB> rowsByKey;
    std::map<std::string, MapBoxInfo> boxes;
    std::map<int, MapIconData> icons;
    std::map<int, stuDBBuffer> buffs;

    // Every map that was asked for, by its path. The one that was closed stays in sight until the next opens.
    std::map<std::string, engine::Ref<ZVTMXTiledMapFast>> maps;
    ZVTMXTiledMapFast* previousMap = nullptr;
    std::optional<float> untilPurge;  // seconds until unused textures are dropped
    float sinceFailure = 0;           // seconds for which the current map has lacked a file

    engine::Ref<engine::Node> worldNode;
    // Children of the world node, there all together or not at all. They move with the map.
    struct Layers {
        engine::Node *world, *titles, *heads, *names, *effects, *feet, *groundItems, *lines, *mapEffects;

        std::array<engine::Node*, 9> all() const {
            return {world, titles, heads, names, effects, feet, groundItems, lines, mapEffects};
        }
    };
    std::optional<Layers> layers;
    engine::Ref<engine::ColorLayer> fade;
    engine::Ref<DarknessLayer> darkness;
    engine::Ref<engine::Node> lineDrawing;  // its content size is that of the window it was drawn for

    // What was made of the open map's file.
    struct Objects {
        bool areRead = false;
        std::map<int, Trigger> triggers;
        std::vector<MapArea> areas;
        std::vector<engine::Ref<engine::Node>> transfers;
        std::vector<engine::Ref<QXAnimNode>> environment, zoneEffects;
        std::map<size_t, engine::Ref<CNodeMapMask>> masks;  // by their place in the file; made when in view
        std::optional<ZVMapPoint> playerCell, viewCell;     // for which they were last shown and hidden
    } objects;

    // Under the selected creature, by its kind.
    struct Marks {
        engine::Ref<QXAnimNode> player, monster, npc, inUse;
    } marks;

    struct Weather {
        bool isShown = false;
        std::vector<engine::Ref<engine::Node>> nodes;  // in the scene
        engine::Ref<engine::Particles> emitter;

        engine::Particles* addEmitter(engine::Particles* particles, const std::string& picture);
    } weather;

    struct MapEffectData {
        enum Mode { timed, permanent, once };

        int64_t animation;
        ZVMapPoint cell;  // its row counted from the top
        Mode mode;
        int secondsLeft;
        bool active;
        engine::Ref<QXAnimNode> node;
    };
    std::vector<MapEffectData> mapEffects;
    float effectClock = 0;
    MapEffectData* findMapEffect(int64_t animation, const ZVMapPoint& cell);

    PathSearch playerSearch{"_findPathThread_"}, pickPetSearch{"_PickPetfindPathThread_"};
    std::shared_ptr<const ZMPAreaZone> randomPlaces;
    struct Travel {
        bool active = false;
        std::string mapKey;
        TravelEnded ended;
        int value = 0;
    } travel;
};
