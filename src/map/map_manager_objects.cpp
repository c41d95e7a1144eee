// The objects of the map's file: transfers, areas, pictures on the ground and masks.
#include <cstdlib>
#include <numbers>

#include "engine/label.h"
#include "engine/view.h"
#include "map/map_animations.h"
#include "map/map_manager_state.h"
#include "role/role_manager.h"

using engine::Vec2;

// Turns the objects of the loaded map into nodes and lookup tables, and keeps the costly ones
// limited to what is near. initMapArea reads them one time per map into m_state->objects and sets
// areRead last; the lookups, showObjectsAround and updateMasks then work from that state. The two
// updates remember the last cell they ran for and return early until it changes. clearObjects
// drops the whole state, after which another map can be read. Ids are taken from text here, and
// text without a leading number gives 0.
static int64_t idOf(const std::string& text) {
    return std::strtoll(text.c_str(), nullptr, 10);
}

// Cuts toward zero on both axes: (12.7, -3.2) becomes (12, -3).
static Vec2 truncated(const Vec2& point) {
    return {std::trunc(point.x), std::trunc(point.y)};
}

// From a corner to the same corner of the last cell.
static engine::Size spanOf(const ZVMapRect& cells, const engine::Size& tile) {
    // Columns 2 to 5 with tiles 60 wide give 180, three tiles and not four.
    return {tile.width * (cells.x2 - cells.x1), tile.height * (cells.y2 - cells.y1)};
}

// Reading.

void MapManager::initMapArea() {
    // Returning early leaves areRead unset, so the call can be repeated once the map and the
    // layers are there.
    if (m_state->objects.areRead || !isMapLoaded() || !m_state->layers) return;
    const MapObjects& objects = m_map->getObjects();
    addMapZoneEffect(objects.areasOf(ZMPAreaInfo::transfer));
    addMapZoneEffect(objects.areasOf(ZMPAreaInfo::zoneEffect));
    readTriggers();
    readAreas();
    const auto placeOf = [this](const ZMPAreaInfo& picture) {
        // Leads from the middle of a 60 by 40 cell to its corner. A middle of (150, 140) gives
        // (120.01, 120.01), cut to (120, 120); the spare hundredth keeps a rounding error from
        // ending at 119.
        const Vec2 toCorner(-29.99f, -19.99f);
        return truncated(getMapForTitle({picture.rect.x1, picture.rect.y1}) + toCorner + picture.offset);
    };
    for (const ZMPAreaInfo& picture : objects.underEnvironment) addEnvObject(placeOf(picture), picture);
    for (const ZMPAreaInfo& picture : objects.masks) addMaskObject(placeOf(picture), picture);
    // Set last, because other methods take it as the sign that the tables are filled.
    m_state->objects.areRead = true;
}

// A trigger covers the cells from x1 to below x2, and from above y1 to y2.
void MapManager::readTriggers() {
    int number = 0;
    for (const ZMPAreaInfo& object : m_map->getObjects().triggers) {
        const std::string target = object.customValue("MapName");
        const engine::Rect rect(m_map->MapToWorldPoint({object.rect.x1, object.rect.y1 + 1}, false),
                                spanOf(object.rect, getTileSize()));
        const Trigger trigger{static_cast<int>(idOf(target)), getMapName(target), rect};
        // Numbers start at 1, since CheckTriggerID returns 0 when no trigger is hit.
        m_state->objects.triggers[++number] = trigger;
        // A hidden trigger still works; it just gets no picture or label.
        if (object.hidden) continue;
        addTransfer(rect.origin + truncated(Vec2(rect.size) / 2),
                    object.TPname.empty() ? trigger.targetName : object.TPname, object.name);
    }
}

void MapManager::readAreas() {
    std::vector<MapArea>& areas = m_state->objects.areas;
    for (const ZMPAreaInfo& object : m_map->getObjects().areas) {
        const Vec2 origin = truncated(getMapForTitle({object.rect.x1, object.rect.y1}));
        areas.push_back({object.type, {origin, spanOf(object.rect, getTileSize())}});
    }
    const auto sizeOf = [](const MapArea& area) {
        // Multiplying as double keeps the areas of large rectangles exact enough to compare.
        return double(area.rect.size.width) * area.rect.size.height;
    };
    // Small areas come first, so a search from the front meets the innermost of nested areas
    // before those around it. Areas of equal size keep the order of the map's objects.
    std::stable_sort(areas.begin(), areas.end(),
                     [&](const MapArea& a, const MapArea& b) { return sizeOf(a) < sizeOf(b); });
}

void MapManager::clearObjects() {
    // Masks need their exit call while the table still holds them; the next line drops them.
    for (const auto& [index, mask] : m_state->objects.masks) mask->exit();
    m_state->objects = {};
}

// True also means that there is a map, which callers rely on before they use m_map.
bool MapManager::AreaHadRead() const {
    return m_map && m_state->objects.areRead;
}

const std::vector<MapManager::MapArea>& MapManager::GetAreaVector() const {
    return m_state->objects.areas;
}

const std::map<int, MapManager::Trigger>& MapManager::getTriggerMap() const {
    return m_state->objects.triggers;
}

// Where triggers overlap, the lowest number wins, because the map is walked in the order of its
// keys.
int MapManager::CheckTriggerID(const Vec2& position) const {
    for (const auto& [number, trigger] : getTriggerMap()) {
        if (trigger.rect.contains(position)) return number;
    }
    return 0;
}

// Pictures.

void MapManager::addTransfer(const Vec2& position, const std::string& label, const std::string& animation) {
    constexpr int frames = 12, fontSize = 16, aboveSelectionMarks = 13;
    engine::Node* transfer = engine::Node::create();
    transfer->setPosition(position);
    transfer->addChild(animation.empty() ? createAnimation(Role::gPortalPoint, "7301100400", frames)
                                         : createAnimation(idOf(animation), "7300100400", frames));
    engine::Label* text = engine::Label::create(label, fontSize);
    text->setColor({200, 0, 100});
    transfer->addChild(text, 1);
    addWorldChild(transfer, aboveSelectionMarks);
    m_state->objects.transfers.emplace_back(transfer);
}

static void arrange(QXAnimNode& node, const Vec2& position, const ZMPAreaInfo& object) {
    node.setPosition(position);
    node.setScale(object.scale);
    node.setFlippedX(object.flipX);
    node.setFlippedY(object.flipY);
    // The object's angle is in radians and the node takes degrees: half of pi becomes 90.
    node.setRotation(object.rotation * 180 / std::numbers::pi_v<float>);
}

void MapManager::addEnvObject(const Vec2& position, const ZMPAreaInfo& object) {
    if (!m_map) return;
    constexpr int frames = 15;
    // An object without a name of its own gets the portal picture.
    QXAnimNode* node = object.TPname.empty()
                           ? createAnimation(Role::gPortalPoint, "7301700400", frames)
                           : createAnimation(idOf(object.TPname), object.TPname + "00400", frames);
    node->setAnchorPoint({0.5f, 0.5f});
    arrange(*node, position, object);
    m_map->addUnderEnvNode(node);
    // Kept so that showObjectsAround can stop the animation while it is out of sight.
    m_state->objects.environment.emplace_back(node);
}

void MapManager::addMaskObject(const Vec2& position, const ZMPAreaInfo& object) {
    if (object.TPname.empty()) return;
    QXAnimNode* node = createAnimation(idOf(object.TPname), object.TPname, 1);
    node->setOpacity(CNodeMapMask::opacity);
    // The position handed over is a corner, so the node is anchored at its corner and not at its
    // middle.
    node->setAnchorPoint({0, 0});
    arrange(*node, position, object);
    addWorldChild(node, static_cast<int>(getZOrderAtPoint(position)));
}

// The cells on an area's border, as far as a map of that size has them.
static std::vector<ZVMapPoint> borderOf(const ZVMapRect& area, const ZVMapPoint& mapSize) {
    std::vector<ZVMapPoint> cells;
    for (int x = std::max(area.x1, 0); x <= std::min(area.x2, mapSize.x - 1); ++x)
        cells.insert(cells.end(), {{x, area.y1}, {x, area.y2}});
    // Starts below y2 and stops above y1, as the first loop has already listed the corners.
    // Columns 2 to 5 and rows 3 to 6 give 8 cells there and 4 here, none of them twice.
    for (int y = std::min(area.y2, mapSize.y) - 1; y > std::max(area.y1, -1); --y)
        cells.insert(cells.end(), {{area.x1, y}, {area.x2, y}});
    return cells;
}

void MapManager::addMapZoneEffect(const std::vector<const ZMPAreaInfo*>& areas) {
    if (!m_map) return;
    constexpr int frames = 10, aboveWhoStandsThere = 2;
    for (const ZMPAreaInfo* area : areas) {
        if (area->TPname.empty()) continue;
        for (const ZVMapPoint& cell : borderOf(area->rect, m_map->getMapTMXSize())) {
            // Asks the map directly, so neither roles nor m_testsBlocks decide where the effect
            // appears.
            if (m_map->isBlock(cell)) continue;
            QXAnimNode* node = createAnimation(idOf(area->TPname), "7300900000", frames);
            node->turnLight();
            node->setPosition(getMapForTitle(cell));
            // The order follows from the cell's position, and the addition lifts the effect over a
            // role on the same cell.
            addWorldChild(node,
                          static_cast<int>(getZOrderAtPoint(node->getPosition())) + aboveWhoStandsThere);
            m_state->objects.zoneEffects.emplace_back(node);
        }
    }
}

// Only what is near the player is shown.

static void showAndPlay(QXAnimNode& node, bool show) {
    // Without this test an animation in view would start again at each call.
    if (node.isVisible() == show) return;
    node.setVisible(show);
    if (show) {
        node.PlayAgain();
    } else {
        node.Stop();
    }
}

void MapManager::showObjectsAround(const Vec2& position) {
    State::Objects& objects = m_state->objects;
    const ZVMapPoint cell = getTitleForMap(position);
    // Runs only when the position enters another cell. Until the objects are read the cell isn't
    // stored, so the first call afterwards does the full work.
    if (!objects.areRead || std::exchange(objects.playerCell, cell) == cell) return;
    for (const auto& node : objects.zoneEffects) showAndPlay(*node, isInSight(node->getPosition()));
    // Transfers are only shown or hidden; their animations are not stopped.
    for (const auto& node : objects.transfers) node->setVisible(isInSight(node->getPosition()));
    const Vec2 centre = getViewCentre();
    // Pictures on the ground are judged by their whole box, so a large one stays while any part
    // that matters is near, even if its position is far off.
    for (const auto& node : objects.environment) {
        const engine::Rect box = node->getBoundingBox();
        showAndPlay(*node,
                    !Role::isEnvAnimOutsideView(box, position) || !Role::isEnvAnimOutsideView(box, centre));
    }
}

// Needs a current map. Masks outside the view are unloaded first, then those inside are created or
// brought back.
void MapManager::updateMasks() {
    State::Objects& objects = m_state->objects;
    const engine::Rect window({}, engine::View::getInstance().getWindowSize());
    // The inverse transform carries the window into the map's own coordinates, in which the masks'
    // rectangles are given.
    const engine::Rect view = m_map->getWorldTransform().inverted().apply(window);
    // The view's lower corner decides the cell: (130, 90) gives (2, 2). Smaller movements don't
    // cause another pass.
    const ZVMapPoint cell(static_cast<int>(view.minX() / 60), static_cast<int>(view.minY() / 40));
    if (!objects.areRead || std::exchange(objects.viewCell, cell) == cell) return;

    for (const auto& [index, mask] : objects.masks) {
        if (!mask->getParent() || view.intersects(mask->getBoundingBox())) continue;
        // The mask leaves the scene but stays in the table, so coming back into view needs a load
        // and no new object.
        mask->unload();
        mask->removeFromParent();
    }
    const std::vector<stuMaskRect>& rects = m_map->getMapMask();
    for (size_t index = 0; index < rects.size(); ++index) {
        const stuMaskRect& rect = rects[index];
        if (!view.intersects(engine::Rect(rect.x, rect.y, rect.width, rect.height))) continue;
        // The key is the rectangle's place in getMapMask, so that order must hold until
        // clearObjects. A new key starts with an empty reference, which the next line fills.
        engine::Ref<CNodeMapMask>& mask = objects.masks[index];
        if (!mask) mask = CNodeMapMask::create(m_map->getBaseName(), rect);
        if (!mask->getParent()) addWorldChild(mask, static_cast<int>(getZOrderAtPoint(mask->getPosition())));
        mask->load();
    }
}
