/*
 * Shows the surroundings of the player in a clipped frame: the arrow stays in the middle and the
 * picture slides beneath it. In each frame update handles a change of map, takes a picture that
 * has arrived and moves it; the markers of creatures are renewed at longer intervals. Markers are
 * children of the picture, so they travel with it, and each kind keeps its unused ones in a pool.
 * Leaving the scene or changing the map empties the pools and the picture together.
 */
#include "play/qx_mini_map_node_ui.h"

#include "config/tables.h"
#include "engine/clipping.h"
#include "engine/control.h"
#include "map/map_manager.h"
#include "play/map_marks.h"
#include "resource/zq_animation_cache.h"
#include "role/monster.h"
#include "role/role_manager.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Vec2;

namespace {

enum Order { pictureOrder = 1, jumpOrder = 3, markerOrder = 5, arrowOrder = 100 };
// The size of a cell on the picture, which is asked for at single scale here, so the divisor is
// used whole.
constexpr engine::Size shownCell{MapMarks::cellSize.width / MapMarks::divisor,
                                 MapMarks::cellSize.height / MapMarks::divisor};

// Steps are added, not measured in a straight line: 7 columns and 5 rows make 12 and are near, 7
// and 6 are not.
bool isNear(const Role& role, const ZVMapPoint& ownCell) {
    constexpr int reach = 12;  // columns and rows together
    const ZVMapPoint way = role.getMapTitlePoint() - ownCell;
    return std::abs(way.x) + std::abs(way.y) <= reach;
}

// Needs a local player, which is not checked here.
bool isNear(const MapManager::Trigger& trigger) {
    constexpr float reach = 720;  // map pixels
    return trigger.rect.origin.distance(localPlayer()->getPosition()) <= reach;
}

}  // namespace

QXMiniMapNodeUI* QXMiniMapNodeUI::create(const std::string& framePicture) {
    return engine::make<QXMiniMapNodeUI>(framePicture);
}

// Kind is the index into these markers, so this list and the one in SetMiniMapPic have to keep the
// same order.
QXMiniMapNodeUI::QXMiniMapNodeUI()
    : m_markers{{{MapMarks::monster},
                 {MapMarks::npc},
                 {MapMarks::guildMate},
                 {MapMarks::player},
                 {MapMarks::teammate},
                 {MapMarks::gather},
                 {MapMarks::trigger}}} {}

QXMiniMapNodeUI::~QXMiniMapNodeUI() = default;

bool QXMiniMapNodeUI::init(const std::string& framePicture) {
    if (!Node::init()) return false;
    m_outerClip = engine::Container::create();
    m_outerClip->setAnchorPoint({0, 0});
    m_outerClip->setClipping(true);
    addChild(m_outerClip, 1);

    // The frame's picture is the stencil, so the map is cut to its shape, while the outer
    // container cuts to the plain rectangle.
    auto* clip = engine::ClippingNode::create(m_frame = QXUISprite::create(framePicture));
    clip->setAlphaThreshold(0);
    clip->setPosition(-1, -1);
    m_outerClip->addChild(clip);
    clip->addChild(m_picture = engine::Sprite::create(), pictureOrder);
    // The arrow is a sibling of the picture and not its child; otherwise it would slide away with
    // the map.
    clip->addChild(m_arrow = QXUISprite::create(MapMarks::own), arrowOrder);
    fitFrame();
    return true;
}

void QXMiniMapNodeUI::fitFrame() {
    const engine::Size size = m_frame->getContentSize();
    setContentSize(size);
    m_outerClip->setContentSize(size);
    // Whole points only: a frame 151 wide has its centre at 75, not at 75.5.
    const Vec2 centre(std::trunc(size.width / 2), std::trunc(size.height / 2));
    m_frame->setPosition(centre);
    m_arrow->setPosition(centre);
}

// The first name is ignored. An empty name or "0" keeps the picture that the kind already has.
// Markers made earlier, shown or pooled, keep their old picture; only newly created ones get the
// new one.
void QXMiniMapNodeUI::SetMiniMapPic(const std::string&, const std::string& monster, const std::string& npc,
                                    const std::string& guildMate, const std::string& player,
                                    const std::string& teammate, const std::string& gather,
                                    const std::string& trigger) {
    const std::string pictures[kindCount] = {monster, npc, guildMate, player, teammate, gather, trigger};
    for (int kind = 0; kind < kindCount; ++kind) {
        if (!pictures[kind].empty() && pictures[kind] != "0") m_markers[kind].picture = pictures[kind];
    }
}

void QXMiniMapNodeUI::onEnter() {
    startUpdates();
    Node::onEnter();
}

// When it comes back, the map counts as a new one and gets its names and transfers again.
void QXMiniMapNodeUI::onExit() {
    stopUpdates();
    Node::onExit();
    ClearAllNods();
    m_mapId = -1;
}

void QXMiniMapNodeUI::update(float seconds) {
    constexpr float refreshTime = 0.25f;
    const LocalPlayer* own = localPlayer();
    // The functions called from here use the local player without asking again, so this test
    // protects them too.
    if (!own) return;
    // The size of a frame picture that isn't listed is known only when it arrives.
    if (m_frame->getContentSize() != m_outerClip->getContentSize()) fitFrame();
    // Comes before the picture is taken, because it replaces the loader; a picture of the map
    // before can then no longer be put up.
    if (const int mapId = MapManager::getInstance().getMapId(); mapId != m_mapId) changeMap(mapId);
    if (engine::Texture* picture = MapMarks::takePicture(m_loader)) showPicture(picture);

    const Vec2 middle = Vec2(m_cells.width * shownCell.width, m_cells.height * shownCell.height) / 2;
    // The picture is placed by its centre. With the arrow at 75, a picture 400 wide and the player
    // at 100 on it, the centre goes to 75 + 200 - 100 = 175. The left edge is then at -25, and the
    // player's place falls on 75, under the arrow.
    m_picture->setPosition(m_arrow->getPosition() + middle - own->getPosition() / MapMarks::divisor);
    MapMarks::turnArrow(*m_arrow, *own);
    // Frames of 0.1 seconds add up to 0.1, 0.2 and 0.3, so the third one renews the markers. What
    // exceeds the limit isn't carried over.
    if ((m_sinceRefresh += seconds) <= refreshTime) return;
    m_sinceRefresh = 0;
    UpdateRole();
}

// The picture.

void QXMiniMapNodeUI::changeMap(int mapId) {
    m_mapId = mapId;
    ClearAllNods();
    const MapManager& maps = MapManager::getInstance();
    m_loader = ZQAnimationCache::getInstance().getMiniMap(maps.GetMimiMapFileName(mapId), 1);
    // The old picture would be wrong under the new map's positions, so nothing is shown until
    // showPicture.
    m_picture->setVisible(false);
    if (const MapBoxInfo* box = maps.GetMapBoxSize(maps.getMapCopyName(mapId)))
        m_cells = {static_cast<float>(box->SceneWidth), static_cast<float>(box->SceneHeight)};
}

void QXMiniMapNodeUI::showPicture(engine::Texture* picture) {
    m_picture->setTexture(picture);
    m_picture->setVisible(true);
    UpdateJump(m_mapId);
    UpdateTrigger();
}

void QXMiniMapNodeUI::UpdateJump(int mapId) {
    // The layer is made on demand, since ClearAllNods throws it away with the other children of
    // the picture.
    if (!m_jumps) m_picture->addChild(m_jumps = Node::create(), jumpOrder);
    MapMarks::showJumps(*m_jumps, mapId, static_cast<int>(m_cells.height), shownCell, {});
}

// The references must go together with the children. A pool that outlived them would hand out
// sprites that no longer belong to the picture, as mark adds only new sprites to it.
void QXMiniMapNodeUI::ClearAllNods() {
    for (Markers& markers : m_markers) {
        markers.shown.clear();
        markers.pool.clear();
    }
    m_jumps = nullptr;
    m_picture->removeAllChildren();
}

// Markers.

template <class Condition>
void QXMiniMapNodeUI::Markers::recycle(Condition isUnwanted) {
    // An unwanted marker is hidden and moves to the pool but stays a child of the picture, so it
    // can be reused without being added again. The pool takes its reference before the entry is
    // erased.
    std::erase_if(shown, [&](const auto& entry) {
        if (!isUnwanted(entry.first)) return false;
        entry.second->setVisible(false);
        pool.push_back(entry.second);
        return true;
    });
}

// Moves a marker; what has none gets one when it is near.
void QXMiniMapNodeUI::mark(Markers& markers, int64_t id, const Vec2& position, bool isNear) {
    auto found = markers.shown.find(id);
    if (found == markers.shown.end()) {
        // Distance matters only for getting a marker. One that is already shown is moved even when
        // far away, until recycle takes it back.
        if (!isNear) return;
        if (markers.pool.empty()) {
            markers.pool.push_back(QXUISprite::create(markers.picture));
            m_picture->addChild(markers.pool.back(), markerOrder);
        }
        // The map takes its reference before the pool gives up its own, so the sprite is held
        // throughout.
        found = markers.shown.emplace(id, markers.pool.back()).first;
        markers.pool.pop_back();
        found->second->setVisible(true);
    }
    found->second->setPosition(position / MapMarks::divisor);
}

// Gives kindCount for whatever gets no marker, such as a monster whose boss value is 10 or more.
// The guild is asked before the team, so a teammate from the player's own guild counts as a guild
// mate. A guild id of 0 matches nobody.
QXMiniMapNodeUI::Kind QXMiniMapNodeUI::kindOf(const Role& role, const Role& own) {
    constexpr int highestMarkedBoss = 9;
    switch (role.getCreatureType()) {
        case eCreatureType::player:
            if (role.getGuildID() != 0 && role.getGuildID() == own.getGuildID()) return guildMates;
            return role.m_nTeamID != Role::noTeam && role.m_nTeamID == own.m_nTeamID ? teammates : players;
        case eCreatureType::monster:
            return static_cast<const Monster&>(role).GetBoss() <= highestMarkedBoss ? monsters : kindCount;
        case eCreatureType::gather:
            return gathers;
        case eCreatureType::npc:
            return npcs;
        default:
            return kindCount;
    }
}

void QXMiniMapNodeUI::UpdateRole() {
    if (MapManager::getInstance().getHideMonster() <= 0) RecycleNode(monsters);
    // Recycling comes before marking: freed sprites can be used again in the same pass, and a
    // player who has joined the team loses the old marker before getting the new one.
    for (Kind kind : {npcs, guildMates, players, teammates, gathers}) RecycleNode(kind);

    const LocalPlayer& own = *localPlayer();
    const ZVMapPoint ownCell = own.getMapTitlePoint();
    for (const auto& [id, role] : RoleManager::getInstance().getRoles()) {
        const Kind kind = kindOf(*role, own);
        // kindCount lies beyond the last marker kind and must not be used as an index.
        if (kind != kindCount) mark(m_markers[kind], id, role->getPosition(), isNear(*role, ownCell));
    }
}

// Takes the markers from creatures that are gone, far away, or of another kind by now.
void QXMiniMapNodeUI::RecycleNode(Kind kind) {
    const LocalPlayer& own = *localPlayer();
    const ZVMapPoint ownCell = own.getMapTitlePoint();
    m_markers[kind].recycle([&](int64_t id) {
        const Role* role = RoleManager::getInstance().findRoleOny(id);
        return !role || !isNear(*role, ownCell) || kindOf(*role, own) != kind;
    });
}

void QXMiniMapNodeUI::UpdateTrigger() {
    // Triggers have their number as the id, and a separate set of markers keeps it from clashing
    // with the ids of creatures.
    for (const auto& [number, trigger] : MapManager::getInstance().getTriggerMap())
        mark(m_markers[triggers], number, trigger.rect.origin, isNear(trigger));
}

// Takes markers from triggers that are no longer listed or lie beyond the reach. The numbers were
// widened when they were stored, so they are narrowed again for the search.
void QXMiniMapNodeUI::RecycleTeleport() {
    const auto& all = MapManager::getInstance().getTriggerMap();
    m_markers[triggers].recycle([&](int64_t number) {
        const auto found = all.find(static_cast<int>(number));
        return found == all.end() || !isNear(found->second);
    });
}
