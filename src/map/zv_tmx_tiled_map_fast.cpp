/*
 * Loads a map on the worker thread, shows the pieces of ground around a position and converts
 * between cells and pixels. doWork queues a read; doThreadWork either posts the data to takeOver
 * on the main loop or has doThreadDownLoad fetch the missing file and queue the read again.
 * m_loadState tells which step is due, so it is set before the next step is queued. Once it is
 * ready, setLocalPostion picks pieces and showPieces swaps them in; LeaveMap takes them out but
 * keeps the loaded data. The wave effects all go through one action on the ground.
 */
#include "map/zv_tmx_tiled_map_fast.h"

#include <cstdio>

#include "base/file_tools.h"
#include "config/tables.h"
#include "engine/files.h"
#include "engine/grid.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "map/czmp_node.h"
#include "map/hot_wave_3d.h"
#include "map/map_manager.h"
#include "resource/c_downloader.h"
#include "resource/file_requests.h"
#include "resource/zq_animation_cache.h"

using engine::Vec2;

ZVTMXTiledMapFast::ZVTMXTiledMapFast() {
    // An empty zone until the file is read: the size and cell methods use m_data.zone without a
    // test for null.
    m_data.zone = std::make_shared<ZMPAreaZone>();
}

ZVTMXTiledMapFast::~ZVTMXTiledMapFast() = default;

bool ZVTMXTiledMapFast::initWithZMPFile(const std::string& path) {
    constexpr int groundOrder = 2, underEnvironmentOrder = 10;
    addChild(m_ground = engine::GridNode::create(), groundOrder);
    m_ground->addChild(m_underEnvironment = engine::Node::create(), underEnvironmentOrder);

    const MapManager& maps = MapManager::getInstance();
    m_key = m_baseName = m_displayName = MapManager::getRealMapName(path);
    if (const stuMapInfoDB* row = maps.searchMapInfoForMapID(m_key)) {
        m_baseName = row->mapcopy;
        m_displayName = row->mapname;
    }
    // Creatures enter before the file is read, and their drawing order depends on the map's height.
    if (const MapBoxInfo* box = maps.GetMapBoxSize(m_baseName)) {
        const engine::Size tile = getTileSize();
        setContentSize({box->SceneWidth * tile.width, box->SceneHeight * tile.height});
    }
    return true;
}

// Loading.

void ZVTMXTiledMapFast::doWork() {
    if (m_baseName.empty() || (m_loadState != LoadState::idle && m_loadState != LoadState::failed)) return;
    // Remembered so that isGroundComing stays false during a new try. Emptying m_fetched below
    // allows each file one more download.
    m_hasFailed = m_loadState == LoadState::failed;
    m_loadState = LoadState::reading;
    m_fetched.clear();
    m_host = resource::FileRequests::getCorrectUrl("");
    ZQAnimationCache::getInstance().addThreadInstance("_ZVTMXTiledMapFast_" + m_key, this);
}

bool ZVTMXTiledMapFast::wasFetched(MapData::File file) const {
    return std::find(m_fetched.begin(), m_fetched.end(), file) != m_fetched.end();
}

// A map whose sounds can't be had is played without them.
bool ZVTMXTiledMapFast::doThreadWork(const std::string&) {
    // The sounds are required only until a fetch of them has been tried. When load gives nothing,
    // m_lacking tells which file stopped it.
    if (auto data = MapData::load(m_key, m_baseName, m_lacking, !wasFetched(MapData::File::sounds))) {
        engine::MainLoop::getInstance().post(
            [map = engine::Ref(this), read = std::move(*data)]() mutable { map->takeOver(std::move(read)); });
        return true;
    }
    // A file that is still lacking after its one fetch ends the load, so the rounds of reading and
    // fetching can't go on for ever. Another file that is lacking starts a further round.
    if (wasFetched(m_lacking)) {
        engine::log("Map %s can't be shown without %s", m_key.c_str(),
                    MapData::pathOf(m_lacking, m_key, m_baseName).c_str());
        m_loadState = LoadState::failed;
        return false;
    }
    m_loadState = LoadState::fetching;
    ZQAnimationCache::getInstance().addMapDownload("_ZVTMXTiledMapFast_" + m_key, this);
    return true;
}

bool ZVTMXTiledMapFast::doThreadDownLoad() {
    if (isLoadOK()) {
        for (MapData::File file : m_data.flawed) fetch(file);
        return true;
    }
    fetch(m_lacking);
    // Read again even if the fetch failed: doThreadWork then finds the file lacking a second time
    // and gives up.
    m_loadState = LoadState::reading;
    ZQAnimationCache::getInstance().addThreadInstance("_ZVTMXTiledMapFast_" + m_key, this);
    return true;
}

// What arrives takes the file's place only when it can be used. Copies of one map may fetch its files side by
// side, hence the key in the name.
void ZVTMXTiledMapFast::fetch(MapData::File file) {
    if (wasFetched(file)) return;
    m_fetched.push_back(file);
    const std::string name = MapData::pathOf(file, m_key, m_baseName);
    const std::string path = base::updateFolder() + name, arrived = path + "." + m_key + ".new";
    if (!CDownloader().DownFile(m_host + name, arrived)) return;
    const engine::Files& files = engine::Files::getInstance();
    if (!MapData::isUsable(file, arrived)) {
        files.remove(arrived);
        return;
    }
    // The damaged one may lie in the chosen server's folder. One that is only flawed stays there: it is that
    // server's own.
    if (!isLoadOK() && files.fullPath(name) != path) base::removeDamagedFile(name);
    base::noteFetched(name);
    if (!files.rename(arrived, path)) files.remove(arrived);
    base::noteFetched(name);
}

// Flawed files are played as they are, and fetched again for the next start.
void ZVTMXTiledMapFast::takeOver(MapData data) {
    m_data = std::move(data);
    for (const ZMPAreaInfo* area : m_data.objects.areasOf(ZMPAreaInfo::freeRun))
        m_freeRunAreas.push_back(area->rect);
    setContentSize({getMapSize().width * getTileSize().width, getMapSize().height * getTileSize().height});
    makeFinders();
    m_loadState = LoadState::ready;
    // Queued after the state is ready, since doThreadDownLoad then fetches the flawed files
    // instead of m_lacking.
    if (!m_data.flawed.empty())
        ZQAnimationCache::getInstance().addThreadDownLoadZPK("_ZVTMXTiledMapFast_" + m_key, this);
}

void ZVTMXTiledMapFast::makeFinders() {
    // Each purpose gets its own finder because a PathFinder runs one search at a time; the zone is
    // shared.
    for (auto* finder : {&m_playerFinder, &m_pickPetFinder, &m_windowFinder})
        *finder = std::make_shared<PathFinder>(m_data.zone);
}

// The ground in view.

// The three by three pieces around a position. Near the map's edge the window isn't centred on the position,
// and may reach further.
ZVMapRect ZVTMXTiledMapFast::piecesAround(const Vec2& position) const {
    const auto range = [scale = std::max(getWorldTransform().a, 0.1f)](float at, float window, float map) {
        const auto pieceOf = [&](float pixel) {
            return static_cast<int>(std::clamp(pixel, 0.f, map - 1)) / CZMPNode::side;
        };
        const float reach = window / 2 / scale;
        // A window 1200 wide at scale 1 reaches 600 to each side. At position 100 the centre is
        // held at 600, so the view covers 0 to 1200, and a map narrower than the window is also
        // seen from 0. At scale 0.5 the reach doubles.
        const float centre = std::max(reach, std::min(map - reach, at));
        return std::pair(pieceOf(std::min(at - CZMPNode::side, centre - reach)),
                         pieceOf(std::max(at + CZMPNode::side, centre + reach)));
    };
    const engine::Size window = engine::View::getInstance().getWindowSize();
    const auto [left, right] = range(position.x, window.width, getContentSize().width);
    const auto [bottom, top] = range(position.y, window.height, getContentSize().height);
    return {left, bottom, right, top};
}

CZMPNode* ZVTMXTiledMapFast::pieceAt(const ZVMapPoint& place) {
    // Rounded up to take in a partial last column: a map two and a half sides wide has three
    // pieces across, and place (1, 2) gets the id 2 * 3 + 1 = 7.
    const int across = (static_cast<int>(getContentSize().width) + CZMPNode::side - 1) / CZMPNode::side;
    const int id = place.y * across + place.x;
    engine::Ref<CZMPNode>& piece = m_pieces[id];
    if (!piece) {
        piece = CZMPNode::create(engine::format("%s/%d_%d.jpg", m_baseName.c_str(), place.x, place.y));
        piece->setID(id);
        piece->setPosition(place.x * CZMPNode::side, place.y * CZMPNode::side);
    }
    return piece;
}

void ZVTMXTiledMapFast::setLocalPostion(const Vec2& position) {
    // The sum isn't finite if either part is infinite or not a number; such a value can't be
    // turned into a piece number.
    if (!isLoadOK() || !std::isfinite(position.x + position.y)) return;
    const ZVMapRect range = piecesAround(position);
    if (m_shownRange == range) return;
    m_shownRange = range;

    std::vector<CZMPNode*> pieces;
    for (int y = range.y1; y <= range.y2; ++y) {
        for (int x = range.x1; x <= range.x2; ++x) pieces.push_back(pieceAt({x, y}));
    }
    // The nearest are loaded first.
    const Vec2 corner = position - Vec2(CZMPNode::side, CZMPNode::side) / 2;
    // A piece's position is its lower left corner, so `corner` is the position moved by half a
    // side: the distances are then those between the position and the pieces' centres.
    std::sort(pieces.begin(), pieces.end(), [&](const CZMPNode* a, const CZMPNode* b) {
        return a->getPosition().distance(corner) < b->getPosition().distance(corner);
    });
    showPieces(std::move(pieces));
}

void ZVTMXTiledMapFast::showPieces(std::vector<CZMPNode*> pieces) {
    for (CZMPNode* piece : m_shownPieces) {
        if (std::find(pieces.begin(), pieces.end(), piece) != pieces.end()) continue;
        piece->setVisiable(false);
        piece->detalTexture();
        piece->removeFromParent();
    }
    m_shownPieces = std::move(pieces);
    for (CZMPNode* piece : m_shownPieces) {
        // A picture may be a pixel larger than its square; its right and upper neighbours cover that.
        if (!piece->getParent()) m_ground->addChild(piece, std::numeric_limits<int>::min() + piece->getID());
        piece->setVisiable(true);
        piece->setGray(m_gray);
        piece->detalTexture();
    }
}

void ZVTMXTiledMapFast::LeaveMap() {
    ResetMyPos();
    showPieces({});
    ResetAllNodeState();
    m_underEnvironment->removeAllChildren();
    m_gray = false;
    if (isLoadOK()) makeFinders();  // gives back the memory of their searches
}

void ZVTMXTiledMapFast::ResetAllNodeState() {
    // All pieces made so far, not just those on show, so that each that gave up is tried again
    // when it is next wanted.
    for (const auto& [id, piece] : m_pieces) piece->ResetState();
}

bool ZVTMXTiledMapFast::isAllDownLoad() const {
    return !m_shownPieces.empty() &&
           std::all_of(m_shownPieces.begin(), m_shownPieces.end(),
                       [](const CZMPNode* piece) { return piece->isLoadSuccess(); });
}

// Before the map is ready, true during the first load only. After that, true until pieces are
// chosen and while one of them is neither shown nor given up. With one given up and the rest
// shown, this and isAllDownLoad are both false.
bool ZVTMXTiledMapFast::isGroundComing() const {
    if (!isLoadOK())
        return m_loadState != LoadState::idle && m_loadState != LoadState::failed && !m_hasFailed;
    return m_shownPieces.empty() ||
           std::any_of(m_shownPieces.begin(), m_shownPieces.end(),
                       [](const CZMPNode* piece) { return !piece->isLoadSuccess() && !piece->hasGivenUp(); });
}

void ZVTMXTiledMapFast::SetZMPNodeGray(bool gray) {
    m_gray = gray;
    for (CZMPNode* piece : m_shownPieces) piece->setGray(gray);
}

// Cells.

engine::Size ZVTMXTiledMapFast::getMapSize() const {
    return {static_cast<float>(m_data.zone->columns), static_cast<float>(m_data.zone->rows)};
}

engine::Size ZVTMXTiledMapFast::getTileSize() const {
    return {static_cast<float>(m_data.zone->tileWidth), static_cast<float>(m_data.zone->tileHeight)};
}

const ZMPAreaInfo* ZVTMXTiledMapFast::getTrigger(const std::string& name) const {
    for (const ZMPAreaInfo& trigger : m_data.objects.triggers) {
        if (trigger.name == name) return &trigger;
    }
    return nullptr;
}

Vec2 ZVTMXTiledMapFast::MapToWorldPoint(const ZVMapPoint& cell, bool centre) const {
    // WorldToPoint adds half a cell itself. With tiles of 64 by 32, cell (2, 1) gives its centre
    // (160, 48), or without `centre` its lower left corner (128, 32).
    const float shift = centre ? 0 : -0.5f;
    return WorldToPoint({cell.x + shift, cell.y + shift});
}

Vec2 ZVTMXTiledMapFast::WorldToPoint(const Vec2& cell) const {
    return {(cell.x + 0.5f) * m_data.zone->tileWidth, (cell.y + 0.5f) * m_data.zone->tileHeight};
}

ZVMapPoint ZVTMXTiledMapFast::cellAt(const Vec2& position, float scale) const {
    const auto along = [&](float pixel, int tile, int count) {
        // With tiles of 64 at scale 1, pixel 127.995 gives 128.005 / 64 and so cell 2, not 1.
        const float bias = 0.01f;  // what lies a rounding error below a cell belongs to it
        const float cell = (pixel * scale + bias) / (tile * scale);
        // Before the zone is read there is no count, and the bound just keeps the cast within
        // range. Otherwise it is the count itself: with 100 columns a position far to the right
        // gives 100, the first column outside. Below 0 the result is 0.
        const float last = count > 0 ? count : std::numeric_limits<int16_t>::max();
        return cell > 0 ? static_cast<int>(std::min(cell, last)) : 0;
    };
    const ZMPAreaZone& zone = *m_data.zone;
    return {along(position.x, zone.tileWidth, zone.columns), along(position.y, zone.tileHeight, zone.rows)};
}

ZVMapPoint ZVTMXTiledMapFast::WorldToMapPointEx(const Vec2& position) const {
    return cellAt(position, MapManager::getInstance().GetResolutionScale());
}

Vec2 ZVTMXTiledMapFast::NormalPointGirlLB(const Vec2& position) const {
    return MapToWorldPoint(WorldToMapPoint(position), false);
}

ZVMapPoint ZVTMXTiledMapFast::XYForID(int id) const {
    // Ids run along the rows: with 100 columns, 250 is column 50 of row 2. Zero columns would mean
    // a division by zero.
    const int columns = m_data.zone->columns;
    return columns > 0 ? ZVMapPoint(id % columns, id / columns) : ZVMapPoint();
}

bool ZVTMXTiledMapFast::IsOutSideWorldMap(const ZVMapPoint& cell) const {
    // Column 0 and row 0 count as outside too, though the zone may hold them.
    return cell.x < 1 || cell.y < 1 || !m_data.zone->contains(cell);
}

bool ZVTMXTiledMapFast::NormalMapPointTwo(ZVMapPoint& lower, ZVMapPoint& upper) {
    // Each axis is ordered by itself: (5, 1) and (2, 7) become (2, 1) and (5, 7).
    if (lower.x > upper.x) std::swap(lower.x, upper.x);
    if (lower.y > upper.y) std::swap(lower.y, upper.y);
    return true;
}

ZVMapPoint ZVTMXTiledMapFast::MapPointForString(const std::string& text) {
    ZVMapPoint cell;
    // Nine digits fit an int. Text that doesn't match leaves the rest at 0: "{12" gives (12, 0).
    std::sscanf(text.c_str(), "{%9d,%9d}", &cell.x, &cell.y);
    return cell;
}

bool ZVTMXTiledMapFast::isBlock(const Vec2& cell) const {
    // Cuts the fraction off, where ZVMapPoint's constructor rounds: 3.9 is cell 3 here.
    return m_data.zone->has({static_cast<int>(cell.x), static_cast<int>(cell.y)}, ZMPAreaZone::block);
}

bool ZVTMXTiledMapFast::isFreeRun(const ZVMapPoint& cell) const {
    return std::any_of(m_freeRunAreas.begin(), m_freeRunAreas.end(),
                       [&](const ZVMapRect& area) { return area.PointInRect(cell); });
}

// What lies on the ground.

void ZVTMXTiledMapFast::addUnderEnvNode(engine::Node* node) {
    m_underEnvironment->addChild(node);
}

void ZVTMXTiledMapFast::attcheWeather() {
    constexpr size_t atlasDigits = 5;
    MapManager& maps = MapManager::getInstance();
    const stuMapInfoDB* row = maps.searchMapInfoForMapID(m_key);
    if (!row || row->weather.size() < atlasDigits) return;
    maps.addClimateObject(Vec2(engine::View::getInstance().getWindowSize()) / 2,
                          row->weather.substr(0, atlasDigits));
}

HotWave3D* ZVTMXTiledMapFast::createHotWave3D() {
    constexpr int waveTag = 99;
    constexpr float pixelsPerGridCell = 10;
    // One action serves all effects. The cast relies on no other kind of action on m_ground having
    // this tag.
    if (auto* running = static_cast<HotWave3D*>(m_ground->getActionByTag(waveTag))) return running;
    const engine::Size window = engine::View::getInstance().getVisibleSize();
    m_ground->setArea(engine::Rect({}, window));
    HotWave3D* waves =
        HotWave3D::create({window.width / pixelsPerGridCell, window.height / pixelsPerGridCell});
    waves->setTag(waveTag);
    m_ground->runAction(waves);
    return waves;
}

void ZVTMXTiledMapFast::addHotWaveEffect(const Vec2& from, const Vec2& to, float delay, float duration,
                                         float radius, float extra) {
    const Vec2 shift(30, 20);
    createHotWave3D()->run(this, from + shift, to + shift, HotWave3D::upRight, delay, duration, radius,
                           extra);
}

void ZVTMXTiledMapFast::addKaitianWaveEffect(const Vec2& from, const Vec2& to, float delay, float duration,
                                             float radius, float extra) {
    // The direction follows the line between the points, while addHotWaveEffect keeps to one and
    // shifts both points.
    createHotWave3D()->runKaitian(this, from, to, HotWave3D::directionOf(to - from), delay, duration, radius,
                                  extra);
}

void ZVTMXTiledMapFast::addWaterRippleEffect(const Vec2& from, const Vec2& to, float delay, float duration,
                                             float radius, float extra) {
    createHotWave3D()->ruanWaterRipple(this, from, to, delay, duration, radius, extra);
}
