// Cells and positions of the current map, and what is in the way there.
#include <cstdlib>

#include "base/failed_check.h"
#include "engine/view.h"
#include "map/map_manager_state.h"
#include "role/role_manager.h"

using engine::Vec2;

// Converts between world positions and cells of the current map, and tells whether something is in
// the way at a cell. Without a map the conversions return an empty or neutral value, while the
// computed positions fall back on the size below. The block tests join the map's own blocked cells
// with the roles RoleManager knows, and m_testsBlocks turns them off together, apart from
// isBlockOnly. The searches for a free place build on these tests, except GetRandPos, which draws
// from the zone that CreateWhiteData stores beforehand.
static constexpr engine::Size usualTile{60, 40};

// Cells and positions.

engine::Size MapManager::getTileSize() const {
    return m_map ? m_map->getTileSize() : engine::Size();
}

engine::Size MapManager::getMapSize() const {
    return m_map ? m_map->getMapSize() : engine::Size();
}

ZVMapPoint MapManager::getTitleForMap(const Vec2& position) const {
    return m_map ? m_map->WorldToMapPoint(position) : ZVMapPoint();
}

ZVMapPoint MapManager::getTitleForMapEx(const Vec2& position) const {
    return m_map ? m_map->WorldToMapPointEx(position) : ZVMapPoint();
}

// Counts rows from the opposite end: with 100 rows, row 0 becomes 99 and row 99 becomes 0.
ZVMapPoint MapManager::getTitleForMapGame(const Vec2& position) const {
    if (!m_map) return {};
    const ZVMapPoint cell = getTitleForMap(position);
    return {cell.x, m_map->getMapTMXSize().y - 1 - cell.y};
}

Vec2 MapManager::getMapForTitle(const ZVMapPoint& cell) const {
    return getPostionForGird(Vec2(cell.x, cell.y));
}

Vec2 MapManager::getPostionForGird(const Vec2& cell) const {
    if (m_map) return m_map->WorldToPoint(cell);
    // The added half leads to the middle of the cell: cell (2, 3) gives (150, 140).
    return {(cell.x + 0.5f) * usualTile.width, (cell.y + 0.5f) * usualTile.height};
}

ZVMapPoint MapManager::getTitleDistanceForMap(const Vec2& a, const Vec2& b) const {
    return getTitleForMap(a) - getTitleForMap(b);
}

int MapManager::getIDForTitlePoint(const ZVMapPoint& cell) const {
    return m_map ? m_map->IDForXY(cell) : -1;
}

bool MapManager::isOutsideMap(int x, int y) const {
    return !m_map || m_map->IsOutSideWorldMap({x, y});
}

// Both coordinates are checked against the number of all cells, not against the map's width and height.
void MapManager::checkBoundex(int& x, int& y) const {
    // Without a map the count is 0 and the limit below would be -1; std::max raises it, so both
    // coordinates become 0.
    const int count = m_map ? m_map->getZone()->cellCount() : 0;
    for (int* value : {&x, &y}) {
        if (*value < 0 || *value >= count) *value = std::max(0, count - 1);
    }
}

// The sign turns the map's own offset into a point on the map: a map placed at (-300, -200) gives
// (300, 200).
Vec2 MapManager::getMousePointForMap() const {
    return m_map ? -m_map->getPosition() : Vec2();
}

Vec2 MapManager::getViewCentre() const {
    return switchMapPos(Vec2(engine::View::getInstance().getWindowSize()) / 2);
}

// Being near the middle of the view or near the local player is enough, so the answer still works
// while there is no player.
bool MapManager::isInSight(const Vec2& position) const {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    return !Role::isOutsideView(getViewCentre(), position, false) ||
           (player && !Role::isOutsideView(player->getPosition(), position, false));
}

// Neighbours.

Vec2 MapManager::getPostionForDir(const Vec2& position, int dir) const {
    // getTileSize() would be empty without a map, and the step would then lead nowhere.
    const engine::Size tile = m_map ? m_map->getTileSize() : usualTile;
    return position + Vec2(stepOf(dir).x * tile.width, stepOf(dir).y * tile.height);
}

// Clockwise by eighths of a turn.
static int turned(int dir, int eighths) {
    // Adding octDirCount keeps the remainder from turning negative: with eight directions, 1
    // turned by -2 gives 7.
    return (dir + octDirCount + eighths) % octDirCount;
}

// Writes two cells, a quarter turn to either side of dir, so sides must have room for both.
void MapManager::getMapPostionForDirSide(const ZVMapPoint& cell, int dir, ZVMapPoint* sides) const {
    for (int eighths : {2, -2}) *sides++ = getMapPoinForDir(cell, turned(dir, eighths));
}

// Writes four cells in the order 2, 1, -1, -2 eighths; sides needs room for four.
void MapManager::getMapPostionForDirSideEX(const ZVMapPoint& cell, int dir, ZVMapPoint* sides) const {
    for (int eighths : {2, 1, -1, -2}) *sides++ = getMapPoinForDir(cell, turned(dir, eighths));
}

void MapManager::getPostionForDirSide(const Vec2& position, int dir, ZVMapPoint* sides) const {
    for (int eighths : {2, -2}) *sides++ = getTitleForMap(getPostionForDir(position, turned(dir, eighths)));
}

// What is in the way.

void MapManager::setCross(int players, int monsters) {
    // Only the isBlock that takes a cell reads these two flags; the one for positions passes false
    // for both.
    m_crossesPlayers = players != 0;
    m_crossesMonsters = monsters != 0;
}

bool MapManager::isBlockOnly(const ZVMapPoint& cell) const {
    return m_map && m_map->isBlock(cell);
}

// With m_testsBlocks off nothing blocks, neither ground nor roles.
bool MapManager::isBlock(const ZVMapPoint& cell) const {
    return m_testsBlocks && (isBlockOnly(cell) || RoleManager::getInstance().isRoleStand(
                                                      cell, m_crossesPlayers, m_crossesMonsters));
}

bool MapManager::isBlock(const Vec2& position) const {
    const ZVMapPoint cell = getTitleForMap(position);
    return m_testsBlocks && (isBlockOnly(cell) || RoleManager::getInstance().isRoleStand(cell, false, false));
}

// Roles count here only as far as isHadNPC reports them, whatever setCross has chosen.
bool MapManager::isGhostBlock(int x, int y) const {
    const ZVMapPoint cell(x, y);
    return m_testsBlocks && (isBlockOnly(cell) || RoleManager::getInstance().isHadNPC(cell));
}

// Kinds of ground.

bool MapManager::isFreeRun(const ZVMapPoint& cell) const {
    return m_map && m_map->isFreeRun(cell);
}

bool MapManager::isAlpha(const ZVMapPoint& cell) const {
    return m_map && m_map->isAlpha(cell);
}

// Maps of the editor's version 1.0.1 hide creatures with masks instead.
bool MapManager::isAlpha(const Vec2& position) const {
    return m_map && m_map->getMapVersion() != "1.0.1" && m_map->isAlphaForWorld(position);
}

bool MapManager::is_in_attack_city_area(float column, float row) const {
    if (!m_map) return false;
    // Only the first siege area counts, and its borders belong to it on all four sides.
    const auto sieges = m_map->getObjects().areasOf(ZMPAreaInfo::siege);
    if (sieges.empty()) return false;
    const ZVMapRect& rect = sieges.front()->rect;
    return rect.x1 <= column && column <= rect.x2 && rect.y1 <= row && row <= rect.y2;
}

bool MapManager::isInSafeArea(int areaType) const {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // AreaHadRead also vouches for m_map, which is used below without another test.
    if (areaType < 0 || areaType > ZMPAreaInfo::siege || !player || !AreaHadRead()) return false;
    const ZVMapPoint cell = player->getMapTitlePoint();
    const auto& areas = m_map->getObjects().areas;
    return std::any_of(areas.begin(), areas.end(), [&](const ZMPAreaInfo& area) {
        return area.type == areaType && area.rect.PointInRect(cell);
    });
}

int MapManager::getSoundUnit(const Vec2& position) const {
    return m_map ? m_map->getSoundUnit(getTitleForMap(position)) : 0;
}

// Free places.

ZVMapPoint MapManager::randTitleMapPoint() const {
    constexpr int mostDraws = 21;
    // The loaded map is tested before its size is used as a divisor. When no draw succeeds, the
    // caller gets (-1, -1) and has to check for it.
    for (int draw = 0; isMapLoaded() && draw < mostDraws; ++draw) {
        const ZVMapPoint size = m_map->getMapTMXSize();
        const int x = std::rand() % size.x, y = std::rand() % size.y;
        if (!isBlock(x, y)) return {x, y};
    }
    return {-1, -1};
}

// Meant for a blocked position; a free one is reported but still moved to a neighbour. Down, up,
// right and left are tried in that order, and the position comes back unchanged if all four are
// blocked.
Vec2 MapManager::findNoBlockPoint(const Vec2& position) const {
    if (!isBlock(position)) base::logFailedCheck();
    for (eOctDir dir : {DIR_DOWN, DIR_UP, DIR_RIGHT, DIR_LEFT}) {
        const ZVMapPoint neighbour = getMapPoinForDir(getTitleForMap(position), dir);
        if (!isBlock(neighbour)) return getMapForTitle(neighbour);
    }
    return position;
}

void MapManager::CreateWhiteData() {
    if (isMapLoaded()) m_state->randomPlaces = m_map->getZone();
}

std::optional<ZVMapPoint> MapManager::GetRandPos(int region) const {
    const auto& zone = m_state->randomPlaces;
    // The count of free cells must not be 0, because it is the divisor of the draw below.
    if (!zone || region < 0 || region >= ZMPAreaZone::regionCount || zone->freeCellsIn(region) == 0)
        return std::nullopt;
    return zone->freeCell(region, std::rand() % zone->freeCellsIn(region));
}
