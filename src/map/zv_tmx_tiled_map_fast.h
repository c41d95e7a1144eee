// One map as a node: loads its files on the worker threads, fetches those that are missing or damaged, shows
// the pieces of the ground around the view, and knows its cells. Until isLoadOK it has no cells and no
// objects.
#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/node.h"
#include "map/map_file.h"
#include "map/path_finder.h"
#include "resource/thread_instance.h"

namespace engine {
class GridNode;
}
class CZMPNode;
class HotWave3D;

class ZVTMXTiledMapFast final : public engine::Node, public CThreadInstance {
public:
    using Vec2 = engine::Vec2;
    enum class LoadState { idle, reading, fetching, ready, failed };

    // Only the file name of the path counts: it is the map's key.
    static ZVTMXTiledMapFast* create(const std::string& path) {
        return engine::make<ZVTMXTiledMapFast>(path);
    }
    ZVTMXTiledMapFast();
    ~ZVTMXTiledMapFast() override;
    bool init(const std::string& path) { return initWithZMPFile(path); }
    bool initWithZMPFile(const std::string& path);
    const std::string& getMapKey() const { return m_key; }
    const std::string& getBaseName() const { return m_baseName; }
    const std::string& getDisplayName() const { return m_displayName; }

    // Loading. doWork starts it, and starts it again after a failure.
    void doWork();
    LoadState getLoadState() const { return m_loadState; }
    bool isLoadOK() const { return m_loadState == LoadState::ready; }
    bool doThreadWork(const std::string& key) override;
    bool doThreadDownLoad() override;

    // The ground in view.
    void setLocalPostion(const Vec2& position);
    void LeaveMap();
    void ResetMyPos() { m_shownRange.reset(); }
    void ResetAllNodeState();  // pieces that gave up try again
    bool isAllDownLoad() const;
    bool isGroundComing() const;  // its files or pictures in view are on their way, and were never given up
    void SetZMPNodeGray(bool gray);

    // What its files say.
    const std::shared_ptr<const ZMPAreaZone>& getZone() const { return m_data.zone; }
    const MapObjects& getObjects() const { return m_data.objects; }
    engine::Size getMapSize() const;  // in cells
    engine::Size getTileSize() const;
    ZVMapPoint getMapTMXSize() const { return {m_data.zone->columns, m_data.zone->rows}; }
    ZVMapPoint getTitleTMXSize() const { return {m_data.zone->tileWidth, m_data.zone->tileHeight}; }
    int getHideMonster() const { return m_data.zone->hideMonster; }
    const std::string& getMapVersion() const { return m_data.zone->version; }
    const std::vector<stuMaskRect>& getMapMask() const { return m_data.zone->masks; }
    const ZMPAreaInfo* getTrigger(const std::string& name) const;

    // Cells and pixels. A position beyond the right or upper edge lies in the first cell outside.
    Vec2 MapToWorldPoint(const ZVMapPoint& cell, bool centre) const;
    Vec2 WorldToPoint(const Vec2& cell) const;  // the centre
    ZVMapPoint WorldToMapPoint(const Vec2& position) const { return cellAt(position, 1); }
    ZVMapPoint WorldToMapPointEx(const Vec2& position) const;
    Vec2 NormalPointGirlLB(const Vec2& position) const;  // the lower left corner of its cell
    int IDForXY(const ZVMapPoint& cell) const { return m_data.zone->numberOf(cell); }
    int IDForXY(int x, int y) const { return IDForXY(ZVMapPoint(x, y)); }
    int IDForXY(const Vec2& cell) const {
        return IDForXY(static_cast<int>(cell.x), static_cast<int>(cell.y));
    }
    ZVMapPoint XYForID(int id) const;
    bool IsOutSideWorldMap(const ZVMapPoint& cell) const;
    static bool NormalMapPointTwo(ZVMapPoint& lower, ZVMapPoint& upper);
    static ZVMapPoint MapPointForString(const std::string& text);

    // Kinds of ground. Cells outside the map are blocked.
    bool isBlock(const ZVMapPoint& cell) const { return m_data.zone->isBlock(cell); }
    bool isBlock(const Vec2& cell) const;
    bool isBlockForWorld(const Vec2& position) const { return isBlock(WorldToMapPoint(position)); }
    bool isAlpha(const ZVMapPoint& cell) const { return m_data.zone->has(cell, ZMPAreaZone::alpha); }
    bool isAlphaForWorld(const Vec2& position) const { return isAlpha(WorldToMapPoint(position)); }
    bool isBlockFlying(const ZVMapPoint& cell) const {
        return m_data.zone->has(cell, ZMPAreaZone::blockFlying);
    }
    bool isBlockFlyingForWorld(const Vec2& position) const {
        return isBlockFlying(WorldToMapPoint(position));
    }
    bool isFreeRun(const ZVMapPoint& cell) const;
    int getSoundUnit(const ZVMapPoint& cell) const { return m_data.zone->soundOf(cell); }

    // Finders of ways, null until it is loaded. That of the window is for searches on the main thread.
    const std::shared_ptr<PathFinder>& getPlayerFinder() const { return m_playerFinder; }
    const std::shared_ptr<PathFinder>& getPickPetFinder() const { return m_pickPetFinder; }
    PathFinder* getWindowFinder() const { return m_windowFinder.get(); }

    // What lies on the ground and wavers with it.
    void addUnderEnvNode(engine::Node* node);
    void attcheWeather();
    HotWave3D* createHotWave3D();
    void addHotWaveEffect(const Vec2& from, const Vec2& to, float delay, float duration, float radius,
                          float extra);
    void addKaitianWaveEffect(const Vec2& from, const Vec2& to, float delay, float duration, float radius,
                              float extra);
    void addWaterRippleEffect(const Vec2& from, const Vec2& to, float delay, float duration, float radius,
                              float extra);

private:
    ZVMapPoint cellAt(const Vec2& position, float scale) const;
    bool wasFetched(MapData::File file) const;
    void fetch(MapData::File file);
    void takeOver(MapData data);
    void makeFinders();
    ZVMapRect piecesAround(const Vec2& position) const;
    CZMPNode* pieceAt(const ZVMapPoint& place);
    void showPieces(std::vector<CZMPNode*> pieces);

    std::string m_key, m_baseName, m_displayName;
    MapData m_data;
    std::vector<ZVMapRect> m_freeRunAreas;
    std::shared_ptr<PathFinder> m_playerFinder, m_pickPetFinder, m_windowFinder;
    bool m_hasFailed = false;  // before the present attempt to load it

    // No lock guards these: the load state says which one thread may touch them.
    std::atomic<LoadState> m_loadState = LoadState::idle;
    MapData::File m_lacking = MapData::File::base;
    std::vector<MapData::File> m_fetched;  // in this attempt
    std::string m_host;

    engine::GridNode* m_ground = nullptr;
    engine::Node* m_underEnvironment = nullptr;
    std::map<int, engine::Ref<CZMPNode>> m_pieces;  // by id; made when first in view
    std::vector<CZMPNode*> m_shownPieces;
    std::optional<ZVMapRect> m_shownRange;
    bool m_gray = false;
};
