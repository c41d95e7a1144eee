// The mini map, the picture of any map, and the world map.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "play/qx_big_map.h"
#include "play/qx_mini_map_node_ui.h"
#include "widgets/texts/qx_label.h"

namespace {

using engine::Node;

// The origin is fixed to the engine's, so scripts have no second version with the window's. If no
// map can be made, nothing is added and the handle is 0.
int createMiniMap(Node& parent, const std::string& name, lua::PictureKey frame, int x, int y) {
    auto* map = QXMiniMapNodeUI::create(frame.id);
    return map ? bindings::add(*map, parent, name, Origin::engine, x, y) : 0;
}

int createMapPicture(Node& parent, const std::string& name, int mapId, lua::Length width,
                     lua::Length height) {
    // The map's id comes last here but before the size in the script's call; mind the order, as
    // the compiler may not notice a swap.
    auto* map = QXBigMapBase::create(width, height, mapId);
    if (!map) return 0;
    map->SetMapActPoint({0, 0});
    return map->joinWindow(parent, name);
}

void showMap(QXBigMapBase& picture, int mapId) {
    // An id of 0 leaves the present map in the picture.
    if (mapId != 0) picture.ResetMap(mapId);
}

int createWorldMap(Node& parent, const std::string& name, lua::Length width, lua::Length height) {
    auto* map = QXBigMap::create(width, height);
    // A map that couldn't be made gives 0. No position is taken, here or in createMapPicture.
    return map ? map->joinWindow(parent, name) : 0;
}

// The flag arrives as a number: 0 hides the area, and anything else shows it.
void showArea(QXBigMap& map, int areaType, double shown) {
    map.ShowArea(areaType, shown != 0);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Map_MiniMapCreate", lua::native<createMiniMap>, "P_MiniMapCreate"},
    {"Map_MiniMapSetPic", lua::method<&QXMiniMapNodeUI::SetMiniMapPic>, "P_MiniMapSetPic"},
    {"Map_MapNodeCreate", lua::native<createMapPicture>},
    {"Map_SetMapNodeID", lua::native<showMap>},
    {"Map_BigMapCreate", lua::native<createWorldMap>},
    {"Map_BigMapShowArea", lua::native<showArea>},
    {"Map_BigMapBindLabel", lua::method<&QXBigMap::BindUILabel>},
};

}  // namespace

void registerMapWidgetFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
