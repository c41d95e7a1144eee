/*
 * Fetches a map's picture from its loader and puts arrows and place names over it. The functions
 * keep no state: the caller owns the loader pointer and the layers, and asks takePicture again
 * until it yields something.
 */
#include "play/map_marks.h"

#include <numbers>

#include "map/map_manager.h"
#include "resource/mini_map_asyn.h"
#include "role/role.h"
#include "widgets/texts/qx_label.h"

using engine::Vec2;

engine::Texture* MapMarks::takePicture(CMiniMapAsyn*& loader) {
    if (loader && loader->isErrorStatus()) loader = nullptr;
    engine::Texture* picture = loader ? loader->loadMap() : nullptr;
    // The loader stays in place while either half is missing, so the next call can try again.
    if (!picture || !isCurrentMapLoaded()) return nullptr;
    loader = nullptr;
    return picture;
}

bool MapMarks::isCurrentMapLoaded() {
    const MapManager& maps = MapManager::getInstance();
    return maps.isMapOpened() && maps.getMapStatus() == MapManager::loaded;
}

void MapMarks::turnArrow(engine::Node& arrow, const Role& role) {
    arrow.setRotation(-role.getRoleAngle() * 180 / std::numbers::pi_v<float>);
}

void MapMarks::addLabel(engine::Node& layer, const std::string& text, const engine::Color3& color,
                        int fontSize, const Vec2& position) {
    QXLabel* label = QXLabel::create(false);
    label->setColor(color);
    label->setFontSize(fontSize);
    label->setString(text);
    label->setPosition(position);
    layer.addChild(label);
}

void MapMarks::showJumps(engine::Node& layer, int mapId, int rows, const engine::Size& shownCell,
                         const Vec2& corner) {
    constexpr int fontSize = 20;
    layer.removeAllChildren();
    const MapIconData* icons = MapManager::getInstance().GetMapIconData(mapId);
    if (!icons) return;
    for (const MapJumpIconInfo& jump : icons->jumps) {
        // Map rows count downwards, the layer's height upwards: of 50 rows, row 0 lies 49 cells
        // above the corner and row 49 lies on it.
        const Vec2 place(jump.position.x * shownCell.width, (rows - 1 - jump.position.y) * shownCell.height);
        addLabel(layer, jump.name, jump.color, fontSize, corner + place);
    }
}
