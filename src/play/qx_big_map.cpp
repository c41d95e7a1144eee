/*
 * Draws the whole current map around the node's origin and sends the player to a tapped cell. The
 * base class loads the picture and sets the scale; with that scale map pixels become places in the
 * node, and each sort of mark fills a layer of its own. Once a frame, update follows a change of
 * map, rebuilds marks that were made too early, and then moves the arrow and the dots of the
 * route. A touch goes the opposite way, from a place in the node to a cell, and ends in travelTo.
 */
#include "play/qx_big_map.h"

#include "guild/guild_mgr.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/lists/scrolling_area.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_label.h"

using engine::Node;
using engine::Touch;
using engine::Vec2;

namespace {

// Higher values are drawn over lower ones. The picture has no order of its own and so lies beneath
// all of these.
enum Order { areaOrder = 1, markOrder = 2, nameOrder = 3, arrowOrder = 10, fingerOrder = 20 };
constexpr int smallFont = 12;

Node* addLayer(Node& parent, int order) {
    Node* layer = Node::create();
    parent.addChild(layer, order);
    return layer;
}

QXUISprite* addMark(Node& layer, const char* picture, const Vec2& position) {
    QXUISprite* mark = QXUISprite::create(picture);
    mark->setPosition(position);
    layer.addChild(mark);
    return mark;
}

// A label that was not bound is passed over. The cast holds because BindUILabel stores nothing but
// QXLabels.
void write(const WidgetPointer& label, const std::string& text) {
    if (Node* node = label.get()) static_cast<QXLabel*>(node)->setString(text);
}

}  // namespace

QXBigMap* QXBigMap::create(float width, float height) {
    return engine::make<QXBigMap>(width, height);
}

// The base class is a widget of the kind ENT_BIG_MAP_BASE, so this class has to put its own kind
// in place.
QXBigMap::QXBigMap() {
    setKind(nodeType);
}

QXBigMap::~QXBigMap() = default;

bool QXBigMap::init(float width, float height) {
    // The layers must exist before the base's init, which calls the virtual ResetMap and so
    // already fills them through buildMarks.
    m_areas = addLayer(*this, areaOrder);
    m_npcs = addLayer(*this, markOrder);
    m_triggers = addLayer(*this, markOrder);
    m_jumps = addLayer(*this, nameOrder);
    m_dots = addLayer(*this, nameOrder);
    if (!QXBigMapBase::init(width, height, MapManager::getInstance().getMapId())) return false;
    addChild(m_arrow = QXUISprite::create(MapMarks::own), arrowOrder);
    addChild(m_fingerLabel = engine::Label::create("", smallFont), fingerOrder);

    auto* listener = engine::TouchListener::create();
    listener->swallows = true;
    listener->began = {this, &QXBigMap::onTouchBegan};
    listener->moved = {this, &QXBigMap::onTouchMoved};
    listener->ended = {this, &QXBigMap::onTouchEnded};
    listener->cancelled = {this, &QXBigMap::onTouchCancelled};
    addTouchListener(listener);

    if (const LocalPlayer* own = RoleManager::getInstance().getLocalPlayer()) m_guildId = own->getGuildID();
    return true;
}

// Places.

engine::Rect QXBigMap::getFrame() const {
    return {-Vec2(getContentSize()) / 2, getContentSize()};
}

// With a scale of 0.1 and a frame of 600 by 400, map pixel (1000, 500) lies at (-300 + 100, -200 +
// 50), that is (-200, -150).
Vec2 QXBigMap::GetCorrectPosToMap(const Vec2& position) const {
    const Vec2 scale = getMapScale();
    return getFrame().origin + Vec2(position.x * scale.x, position.y * scale.y);
}

ZVMapPoint QXBigMap::FramePosToMapPos(const Vec2& inNode) const {
    const Vec2 scale = getMapScale(), fromCorner = inNode - getFrame().origin;
    // A scale of zero can't be divided by; the caller then gets a default cell.
    if (scale.x == 0 || scale.y == 0) return {};
    return MapManager::getInstance().getTitleForMap({fromCorner.x / scale.x, fromCorner.y / scale.y});
}

// Players count rows from the top.
std::string QXBigMap::describe(const ZVMapPoint& cell, const char* separator) const {
    // On a map of 100 rows, cell row 0 is written as 99 and row 99 as 0.
    return std::to_string(cell.x) + separator + std::to_string(getRows() - 1 - cell.y);
}

// Marks.

void QXBigMap::ResetMap(int mapId) {
    QXBigMapBase::ResetMap(mapId);
    // Has to come before buildMarks, since UpdateArea reads this set to decide which of the new
    // marks are visible.
    m_shownAreaTypes.clear();
    buildMarks();
}

// Both are needed: the base's scale and row count must belong to this map, and the current map's
// own data must be there. Marks built before that are built again by update.
bool QXBigMap::isMapKnown() const {
    return !waitsForMapFile() && MapMarks::isCurrentMapLoaded();
}

void QXBigMap::buildMarks() {
    m_hasAllMarks = isMapKnown();
    // The row count may have changed, so the player's position is written anew even if the cell is
    // the same.
    m_ownCell.reset();
    UpdateMapNPC();
    UpdateTrigger();
    UpdateArea();
    UpdateJump(getMapId());
}

void QXBigMap::UpdateMapNPC() {
    const MapManager& maps = MapManager::getInstance();
    m_npcs->removeAllChildren();
    for (const MapManager::CreatureInfo& npc : maps.getNpcInfo())
        addMark(*m_npcs, MapMarks::npc, GetCorrectPosToMap(maps.getMapForTitle(ZVMapPoint(npc.position))));
}

void QXBigMap::UpdateTrigger() {
    m_triggers->removeAllChildren();
    for (const auto& [number, trigger] : MapManager::getInstance().getTriggerMap()) {
        const Vec2 place = GetCorrectPosToMap(trigger.rect.origin);
        addMark(*m_triggers, MapMarks::trigger, place);
        if (!trigger.targetName.empty())
            MapMarks::addLabel(*m_triggers, trigger.targetName, {240, 240, 0}, smallFont,
                               place + Vec2(0, 12));
    }
}

void QXBigMap::UpdateArea() {
    const Vec2 scale = getMapScale();
    m_areas->removeAllChildren();
    for (const MapManager::MapArea& area : MapManager::getInstance().GetAreaVector()) {
        QXUISprite* mark = addMark(*m_areas, MapMarks::area, GetCorrectPosToMap(area.rect.origin));
        mark->setSize({area.rect.size.width * scale.x, area.rect.size.height * scale.y});
        // An area is placed by the origin of its rectangle, so the mark must grow from that corner
        // and not from its middle.
        mark->setAnchorPoint({0, 0});
        mark->setOpacity(100);
        mark->setTag(area.type);
        mark->setVisible(m_shownAreaTypes.contains(area.type));
    }
}

// The type is remembered as well as applied, so that marks rebuilt later on the same map keep
// their visibility.
void QXBigMap::ShowArea(int areaType, bool show) {
    if (show) {
        m_shownAreaTypes.insert(areaType);
    } else {
        m_shownAreaTypes.erase(areaType);
    }
    for (Node* mark : m_areas->getChildren()) mark->setVisible(m_shownAreaTypes.contains(mark->getTag()));
}

void QXBigMap::UpdateJump(int mapId) {
    const Vec2 scale = getMapScale();
    const engine::Size shownCell{MapMarks::cellSize.width * scale.x, MapMarks::cellSize.height * scale.y};
    MapMarks::showJumps(*m_jumps, mapId, getRows(), shownCell, getFrame().origin);
}

// Every frame.

void QXBigMap::update(float seconds) {
    // The base goes first: it may find the map's file read in this very frame, and then the marks
    // below are rebuilt with the new scale at once.
    QXBigMapBase::update(seconds);
    if (const int current = MapManager::getInstance().getMapId(); current != getMapId()) {
        ResetMap(current);
        showMapName();
    }
    if (!m_hasAllMarks && isMapKnown()) buildMarks();
    followPlayer();

    const GuildMgr& guild = GuildMgr::getInstance();
    // Lua is told in every frame, whether or not anything has changed. The guild's id is the one
    // read in init.
    const bool fightsInSiege = guild.IsAttackBegin() && guild.IsInSBKWar();
    raiseLuaEvent(LuaEvent::UPDATE_MapUI_AttackCity, "%i%i", fightsInSiege ? 1 : 0, m_guildId);
}

void QXBigMap::BindUILabel(QXLabel* mapName, QXLabel* ownPosition, QXLabel* tappedPosition) {
    m_nameLabel = mapName;
    m_ownLabel = ownPosition;
    m_tappedLabel = tappedPosition;
    showMapName();
}

void QXBigMap::showMapName() {
    // Without a name label the event isn't raised either.
    if (!m_nameLabel.get()) return;
    const std::string name = MapManager::getInstance().getMapName(getMapId());
    write(m_nameLabel, name);
    raiseLuaEvent(LuaEvent::UPDATE_MAPINFO, "%s%s%i", "NewName", name, 0);
}

void QXBigMap::followPlayer() {
    const LocalPlayer* own = RoleManager::getInstance().getLocalPlayer();
    if (!own) return;
    const ZVMapPoint cell = own->getMapTitlePoint();
    // The text is made only when the cell changes. An empty m_ownCell differs from any cell, so
    // the first call after buildMarks writes too.
    if (std::exchange(m_ownCell, cell) != cell) write(m_ownLabel, describe(cell, ","));
    m_arrow->setPosition(GetCorrectPosToMap(own->getPosition()));
    MapMarks::turnArrow(*m_arrow, *own);
    UpdateRunPoint(own->getRoute());
}

// Dots from the goal backwards. Where the picture is shrunk, cells are left out between them.
void QXBigMap::UpdateRunPoint(const std::vector<ZVMapPoint>& route) {
    // A stretch of 0.4 gives 2.5, rounded up to every 3rd cell. A stretch of 1 or more gives every
    // cell, and the lower limit keeps a stretch of zero from dividing by zero.
    const auto step = static_cast<size_t>(std::ceil(1 / std::clamp(getStretch().x, 0.001f, 1.f)));
    const size_t count = route.size() / step;
    while (m_dots->getChildrenCount() < count) addMark(*m_dots, MapMarks::pathDot, {})->setScale(0.7f);
    // Dots are reused and never removed; those beyond the count are hidden until a longer route
    // needs them.
    for (size_t i = 0; i < m_dots->getChildrenCount(); ++i) {
        Node& dot = *m_dots->getChildren()[i];
        dot.setVisible(i < count);
        if (i >= count) continue;
        // With 20 cells and a step of 3 there are 6 dots, on cells 19, 16, 13, 10, 7 and 4. As
        // count is rounded down, the index can't fall below zero.
        const ZVMapPoint& cell = route[route.size() - 1 - i * step];
        dot.setPosition(GetCorrectPosToMap(MapManager::getInstance().getMapForTitle(cell)));
    }
}

// Touches.

bool QXBigMap::onTouchBegan(const Touch& touch) {
    // The switch is asked only here, so turning touches off doesn't stop a touch that has already
    // begun.
    if (!m_touchEnabled || !getFrame().contains(toNode(touch.location))) return false;
    if (!ScrollingArea::shows(*this, touch.location)) return false;
    MapManager::getInstance().ShowFingerTouchEffect(true);
    MapManager::getInstance().hideRoadFlag();
    return true;
}

void QXBigMap::onTouchMoved(const Touch& touch) {
    const Vec2 point = toNode(touch.location);
    // Outside the frame the finger's label disappears, while the bound label keeps the last cell.
    m_fingerLabel->setVisible(getFrame().contains(point));
    if (!m_fingerLabel->isVisible()) return;
    const std::string text = describe(FramePosToMapPos(point), ", ");
    write(m_tappedLabel, text);
    m_fingerLabel->setString(text);
    m_fingerLabel->setPosition(point + Vec2(0, 5));
}

void QXBigMap::onTouchEnded(const Touch& touch) {
    m_fingerLabel->setVisible(false);
    const Vec2 point = toNode(touch.location);
    // Sliding off the map before lifting the finger is a way to give up the run; the map may also
    // have been hidden meanwhile.
    if (!isVisible() || !getFrame().contains(point)) return;
    const ZVMapPoint cell = FramePosToMapPos(point);
    write(m_tappedLabel, describe(cell, ", "));
    travelTo(cell);
}

void QXBigMap::onTouchCancelled(const Touch&) {
    m_fingerLabel->setVisible(false);
}

// Nothing happens without a player, or while the player can neither walk nor run.
void QXBigMap::travelTo(const ZVMapPoint& cell) {
    LocalPlayer* own = RoleManager::getInstance().getLocalPlayer();
    if (!own || (!own->IsBuffCanWalk() && !own->IsBuffCanRun())) return;
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    settings.SetOpenAutoFightPickItem(false);
    // During automatic fighting the goal is also left with the settings and the player, as a
    // command of the path kind.
    if (settings.GetAutoFight()) {
        settings.SetRefuseAutoCommand(RefuseAuto::path);
        own->SetRefuseAutoCommandPos(cell);
    }
    // The goal is the map point of the cell, not the exact place of the finger.
    const Vec2 goal = MapManager::getInstance().getMapForTitle(cell);
    RoleManager::getInstance().SetTouchRunPos(static_cast<int>(goal.x), static_cast<int>(goal.y));
    own->runToPoint(goal);
}
