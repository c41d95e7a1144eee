// Opening and closing maps, their layers, and the view that follows the player.
#include "map/map_manager.h"

#include "base/settings.h"
#include "engine/actions.h"
#include "engine/log.h"
#include "engine/texture_cache.h"
#include "engine/view.h"
#include "map/map_animations.h"
#include "map/map_manager_state.h"
#include "render/effect_font_manager.h"
#include "resource/mini_map_asyn.h"
#include "resource/zq_animation_cache.h"
#include "role/role_manager.h"
#include "widgets/windows.h"

using engine::Node;
using engine::Vec2;

static engine::Size windowSize() {
    return engine::View::getInstance().getWindowSize();
}

// It is made at the first call and never destroyed, as the deleted destructor demands; destroy()
// and close() let go of what it holds.
MapManager& MapManager::getInstance() {
    static auto* instance = new MapManager;
    return *instance;
}

MapManager::MapManager() : m_state(std::make_unique<State>()) {}

bool MapManager::init() {
    m_showsLines = false;
    m_resolutionScale = 1;
    initInput();
    return true;
}

// Opening.

void MapManager::changeMap(unsigned int idOrKey) {
    // The request is kept even when the map turns out to be unknown, while m_mapPath and m_mapId
    // then still name the map chosen before.
    m_requestedId = idOrKey;
    // The number is tried as a key first. Only when no row has that key does it count as an id
    // itself.
    const stuMapInfoDB* row = searchMapInfoForMapID(std::to_string(idOrKey));
    const unsigned int id = row ? row->id : idOrKey;
    if (localPlayer()) localPlayer()->initGreyShader();
    const std::string path = GetMapTmxName(id);
    if (path.empty()) return engine::log("There is no map %u", idOrKey);
    m_mapPath = path;
    m_mapId = id;
}

// The order of the steps matters. resetMapPos needs the world node that getMapNode makes,
// buildLayers takes its size from the map that showChosenMap sets, and buildSelectionMarks hangs
// its marks into the world layer, where addWorldChild would drop them if there were no layers.
void MapManager::openMap() {
    if (m_map) closeMap(false);
    m_status = loading;
    m_locked = false;
    if (!getMapNode()->getParent()) widgets::Windows::getInstance().getWorldScene()->addChild(getMapNode());
    resetMapPos();
    openInput();
    buildDarkness();
    showChosenMap();
    buildLayers();
    buildSelectionMarks();
    EffectFontManager::getInstance().initLabelCache();
    ShowLine(false);
    // This must come before update(0): when the map is already loaded, that call runs
    // doWorkLoadEnd, which fills the list of NPCs.
    clearCreatureData();
    reloadAstarFinder();
    reloadPickPetAstarFinder();
    playMapMusic();
    // A frame of no length puts the ground and the layers in place around the player before the
    // fade begins to reveal them.
    update(0);
    fadeIn();
    if (localPlayer()) localPlayer()->inNewMap();

    // Unused textures go now, and again in two seconds, when the old map's creatures and effects are gone.
    engine::TextureCache::getInstance().removeUnused();
    m_state->untilPurge = 2;
}

// A map stays in the state until close(), so the plain pointers m_map and previousMap hold until
// then, and a map that was visited before is found again instead of being created.
ZVTMXTiledMapFast* MapManager::getMapForName(const std::string& path) {
    engine::Ref<ZVTMXTiledMapFast>& map = m_state->maps[path];
    if (!map) {
        map = ZVTMXTiledMapFast::create(path);
        map->doWork();
    }
    return map;
}

// Does nothing for null and leaves null behind, so a map isn't taken out twice.
static void takeOut(ZVTMXTiledMapFast*& map) {
    if (!map) return;
    map->LeaveMap();
    std::exchange(map, nullptr)->removeFromParent();
}

void MapManager::showChosenMap() {
    // The old ground has stayed in the world node since closeMap. It must go before the new one is
    // added: when the same map opens again, both are one object, and removing it later would take
    // away the map just opened.
    takeOut(m_state->previousMap);
    m_map = getMapForName(m_mapPath);
    // getMapForName starts the work only for a new map; one that was kept from an earlier visit is
    // started here.
    m_map->doWork();
    m_realMapName = getRealMapName(m_mapPath);
    ClientCfg::getInstance().setMap(m_mapPath);
    getMapNode()->addChild(m_map, MapOrder::ground);
    m_map->attcheWeather();
    ZQAnimationCache& overviews = ZQAnimationCache::getInstance();
    overviews.freeUnusedMinimaps();
    if (CMiniMapAsyn* miniMap = overviews.getMiniMap(GetMimiMapFileName(m_mapId), 1)) miniMap->loadMap();
}

void MapManager::buildLayers() {
    // The layers outlive a change of maps and are made anew only after onExit has forgotten them.
    // An opening otherwise just fits them to the new map and empties two of them.
    if (!m_state->layers) {
        const auto add = [this](int order) {
            Node* layer = Node::create();
            getMapNode()->addChild(layer, order);
            return layer;
        };
        m_state->layers = {.world = add(MapOrder::world),
                           .titles = add(MapOrder::titles),
                           .heads = add(MapOrder::heads),
                           .names = add(MapOrder::heads),
                           .effects = add(MapOrder::effects),
                           .feet = add(MapOrder::feet),
                           .groundItems = add(MapOrder::groundItems),
                           .lines = add(MapOrder::lines),
                           .mapEffects = add(MapOrder::mapEffects)};
    }
    for (Node* layer : m_state->layers->all()) layer->setContentSize(m_map->getContentSize());
    m_state->layers->groundItems->removeAllChildren();
    m_state->layers->mapEffects->removeAllChildren();
    m_state->mapEffects.clear();
}

void MapManager::buildSelectionMarks() {
    const auto add = [this](int64_t animation) {
        constexpr int underCreatures = 12;
        // closeMap empties the world layer and the marks with it, so each opening makes new ones,
        // hidden until something is selected. A creature's order is the map's height minus its y,
        // which exceeds 12 except within 12 pixels of the top edge.
        QXAnimNode* mark = QXAnimNode::create();
        playListedAnimation(*mark, animation);
        mark->setVisible(false);
        addWorldChild(mark, underCreatures);
        return mark;
    };
    m_state->marks = {add(7409100000), add(7409200000), add(7409300000), nullptr};
}

void MapManager::buildDarkness() {
    if (!m_state->darkness) m_state->darkness = DarknessLayer::create();
    // destroy() empties the world node, so a layer kept from before may have lost its parent.
    if (!m_state->darkness->getParent()) getMapNode()->addChild(m_state->darkness, MapOrder::darkness);
}

void MapManager::fadeIn() {
    using namespace engine;
    Ref<ColorLayer>& fade = m_state->fade;
    if (!fade) getMapNode()->addChild(fade = ColorLayer::create(), MapOrder::fade);
    fade->setContentSize(windowSize());
    // A fade still running from the last opening would otherwise also reach its end and call
    // onOpenNewMapCallback a second time.
    fade->stopAllActions();
    fade->setVisible(true);
    fade->setOpacity(255);
    // Called again with the value it already has, because the fade may only just have been made
    // and needs its scale.
    SetResolutionScale(m_resolutionScale);
    fade->runAction(
        Sequence::create({FadeTo::out(1), Hide::create(), Call::create([this] { onOpenNewMapCallback(); })}));
}

void MapManager::doWorkLoadEnd() {
    if (!m_map) return;
    for (const ZMPAreaInfo& unit : m_map->getObjects().units) {
        // A unit's name is the number of its creature type. An unknown type gives an NPC with an
        // empty title, not a missing one.
        const auto* type = ConfigTable::CreatureInfoConfig::s_kInstance.Get(std::atoi(unit.name.c_str()));
        const CreatureInfo npc{type ? type->title : "", Vec2(unit.rect.x1, unit.rect.y1)};
        // An NPC with the same name on the same cell is entered once, so running this again
        // doesn't double the list.
        const auto same = [&](const CreatureInfo& other) {
            return other.position == npc.position && other.name == npc.name;
        };
        if (std::none_of(m_npcs.begin(), m_npcs.end(), same)) m_npcs.push_back(npc);
    }
    placeMapEffects();
}

void MapManager::clearCreatureData() {
    m_npcs.clear();
    m_monsters.clear();
    m_gathers.clear();
}

// Closing.

void MapManager::closeMap(bool withoutPlayer) {
    removeWeather();
    m_state->marks = {};
    closeInput();
    SetAutoFindMap(false);
    // The map stays visible as previousMap until the next one opens or destroy() runs. Closing
    // twice in a row keeps the one that still has to be taken out.
    if (m_map) m_state->previousMap = m_map;
    clearObjects();
    m_state->mapEffects.clear();
    if (const auto& layers = m_state->layers) {
        for (Node* layer : layers->all()) {
            if (layer != layers->feet) layer->removeAllChildren();  // the creatures keep their footprints
        }
    }
    m_state->lineDrawing = nullptr;
    // This has to follow the emptying of the layers, which would otherwise remove the player
    // again.
    if (!withoutPlayer && localPlayer()) localPlayer()->addToMap();
    m_map = nullptr;
    if (m_state->darkness) m_state->darkness->setVisible(false);
}

void MapManager::onExit() {
    // The state forgets the layers before they are removed, so the getters already answer null
    // during the removal.
    if (const auto layers = std::exchange(m_state->layers, std::nullopt)) {
        for (Node* layer : layers->all()) layer->removeFromParent();
    }
}

// onExit comes first, so closeMap finds no layers to empty. previousMap is taken out only after
// closeMap, which has just put the open map there. The maps themselves stay in the state for the
// next visit.
void MapManager::destroy(bool atExit) {
    onExit();
    closeMap(atExit);
    takeOut(m_state->previousMap);
    // The local reference keeps the node alive while it is emptied; getMapNode makes a new one
    // when it is next asked.
    if (const engine::Ref<Node> worldNode = std::exchange(m_state->worldNode, nullptr)) {
        worldNode->removeAllChildren();
        worldNode->removeFromParent();
    }
    // The fade was a child of that world node. Forgetting it lets fadeIn make one in the next
    // world node.
    m_state->fade = nullptr;
    clearCreatureData();
}

void MapManager::close() {
    // Both point into the state's maps, which are released below, so they are cleared first.
    m_map = m_state->previousMap = nullptr;
    for (const auto& [path, map] : m_state->maps) map->removeFromParent();
    m_state->maps.clear();
    m_state->buffs.clear();
}

void MapManager::ResetMapZMPNodeState() {
    if (!m_map) return;
    m_map->ResetAllNodeState();
    m_map->ResetMyPos();
}

// Every frame.

void MapManager::update(float seconds) {
    // This stands before the test of the lock, so a locked or closed map doesn't hold up the
    // purge.
    if (m_state->untilPurge && (*m_state->untilPurge -= seconds) <= 0) {
        m_state->untilPurge.reset();
        engine::TextureCache::getInstance().removeUnused();
    }
    initMapArea();
    if (m_locked || !m_map || !m_state->layers) return;
    retryLoading(seconds);
    // The status lets doWorkLoadEnd run once for each opening, in the first unlocked frame that
    // finds the files read.
    if (m_status == loading && m_map->isLoadOK()) {
        doWorkLoadEnd();
        m_status = loaded;
    }
    if (!localPlayer()) return;
    const Vec2 position = localPlayer()->getPosition();
    followPlayer(position);
    showObjectsAround(position);
    updateMasks();
    if (m_showsLines) updateMapGird();
    updateSelectionMark();
    UpdateMapEffect(seconds);
}

void MapManager::retryLoading(float seconds) {
    constexpr float pause = 5;
    const bool failed = m_map->getLoadState() == ZVTMXTiledMapFast::LoadState::failed;
    // Counts only an unbroken time of failure: any frame in another state sets it back to 0. After
    // 5 seconds the loading is started again.
    m_state->sinceFailure = failed ? m_state->sinceFailure + seconds : 0;
    if (m_state->sinceFailure >= pause) m_map->doWork();
}

void MapManager::followPlayer(const Vec2& position) {
    const engine::Size window = windowSize(), map = m_map->getContentSize();
    // The map position under the window's lower left corner at scale 1, with the player in the
    // middle.
    Vec2 corner = position - Vec2(window) / 2;
    // A map whose size isn't known yet sets no limits, and the view simply centres on the player.
    if (map.width > 0 && map.height > 0) {
        // Scaling about the window's centre moves this much of the map out of the window on each side.
        const Vec2 lost = Vec2(window) / 2 * (1 - 1 / getMapScale());
        // With a window 1000 wide and scale 1.25, lost.x is 500 * (1 - 0.8) = 100. A player at x =
        // 200 gives -300, which is raised to -100, and the map's left edge then meets the
        // window's. The lower limit is applied last, so a map smaller than the window lies against
        // the left and lower edges.
        corner.x = std::max(-lost.x, std::min(map.width - window.width + lost.x, corner.x));
        corner.y = std::max(-lost.y, std::min(map.height - window.height + lost.y, corner.y));
    }
    // The ground and all layers get the same place in whole pixels, so what is drawn on them stays
    // aligned.
    const Vec2 place(std::trunc(-corner.x), std::trunc(-corner.y));
    m_map->setPosition(place);
    m_map->setLocalPostion(position);
    for (Node* layer : m_state->layers->all()) layer->setPosition(place);
}

// A creature of another kind than these three gets the mark that was used last.
void MapManager::updateSelectionMark() {
    State::Marks& marks = m_state->marks;
    RoleManager& roles = RoleManager::getInstance();
    // A selected creature that can't be found any more counts as no selection, and all marks are
    // hidden.
    const Role* selected = roles.getSelectRole() > 0 ? roles.findRoleOny(roles.getSelectRole()) : nullptr;
    if (selected && selected->IsPlayer()) marks.inUse = marks.player;
    if (selected && selected->IsMonster()) marks.inUse = marks.monster;
    if (selected && selected->isNPC()) marks.inUse = marks.npc;
    if (!marks.inUse) return;
    for (QXAnimNode* mark : {marks.player, marks.monster, marks.npc})
        mark->setVisible(selected && mark == marks.inUse);
    if (selected) marks.inUse->setPosition(selected->getPosition());
}

// The current map.

bool MapManager::isMapLoaded() const {
    return m_map && m_map->isLoadOK();
}

// Other downloads wait for this; they mustn't wait for a map or a picture that doesn't come.
bool MapManager::isMapLoadFinish() const {
    return !m_map || !m_map->isGroundComing();
}

int MapManager::getHideMonster() const {
    return m_map ? m_map->getHideMonster() : 0;
}

// The view.

void MapManager::SetResolutionScale(float scale) {
    m_resolutionScale = scale > 0 ? scale : 1;
    // The fade hangs in the scaled world node. At scale 0.5 it must be twice the window's size to
    // cover it; at scales above 1 its own size is enough.
    if (m_state->fade) m_state->fade->setScale(std::max(1.f, 1 / m_resolutionScale));
}

float MapManager::getMapScale() const {
    return m_state->worldNode ? m_state->worldNode->getScale() : 1;
}

void MapManager::setMapScale(float scale) {
    if (!m_state->worldNode) return;
    m_state->worldNode->setScale(scale);
    // Moves the node back by half of what it grew. At scale 1.25 a window 1000 wide gives -125,
    // and the point at 500 lands on -125 + 625 = 500 again.
    m_state->worldNode->setPosition(Vec2(windowSize()) * ((scale - 1) * -0.5f));
}

// Layers.

Node* MapManager::getMapNode() {
    if (!m_state->worldNode) m_state->worldNode = Node::create();
    return m_state->worldNode;
}

Node* MapManager::getFootLayer() const {
    return m_state->layers ? m_state->layers->feet : nullptr;
}

Node* MapManager::getWorldLayer() const {
    return m_state->layers ? m_state->layers->world : nullptr;
}

Node* MapManager::getTitleLayer() const {
    return m_state->layers ? m_state->layers->titles : nullptr;
}

Node* MapManager::getHeadLayer() const {
    return m_state->layers ? m_state->layers->heads : nullptr;
}

Node* MapManager::getNameLayer() const {
    return m_state->layers ? m_state->layers->names : nullptr;
}

// Without layers the node isn't added anywhere; the same holds for the two operations below.
void MapManager::addGroundItem(Node* node) {
    if (m_state->layers) m_state->layers->groundItems->addChild(node);
}

void MapManager::addWorldChild(Node* node, int order, int tag) {
    if (m_state->layers) m_state->layers->world->addChild(node, order, tag);
}

// The order and the tag that callers pass are ignored.
void MapManager::addEffectChild(Node* node, int, int) {
    if (m_state->layers) m_state->layers->effects->addChild(node);
}

float MapManager::getZOrderAtPoint(const Vec2& position) const {
    // On a map 2000 high, y = 300 gives 1700 and y = 500 gives 1500, so the lower one is drawn
    // later.
    return m_map ? m_map->getContentSize().height - position.y : 0;
}

float MapManager::getMaxZOrderAtPoint(const Vec2&) const {
    // One more than the highest order that a position on the map can have, which is the height
    // itself at y = 0.
    return m_map ? m_map->getContentSize().height + 1 : 0;
}
