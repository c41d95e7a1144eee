// The maps of the game, and the one on which the player is: opens it, moves the view with the player, carries
// the layers on which everything is drawn, and answers questions about cells. Main thread only.
//
// Positions are pixels of the map, cells are ZVMapPoint; both count upwards from the lower left corner.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/node.h"
#include "map/map_point.h"
#include "map/path_job.h"

namespace ConfigTable {
struct MapBaseXML;
struct MapInfo;
}  // namespace ConfigTable
class Role;
class ZVTMXTiledMapFast;  // "map/zv_tmx_tiled_map_fast.h"
struct stuDBBuffer;       // "map/db_buffer.h"
struct ZMPAreaInfo;       // "map/map_file.h"

// Rows of tables; their fields stand in "config/tables.h".
using stuMapInfoDB = ConfigTable::MapInfo;
using MapBoxInfo = ConfigTable::MapBaseXML;

// What the mini map and the world map draw on a map.
struct MapJumpIconInfo {
    std::string name;
    engine::Vec2 position;  // a cell, its row counted from the top
    engine::Color3 color = engine::white;
};
struct MapIconData {
    std::vector<MapJumpIconInfo> jumps;
    std::map<int, std::pair<std::string, std::string>> monsters;  // by type: the picture alive and killed
};

class MapManager {
public:
    using Vec2 = engine::Vec2;

    enum Status { noMap = -1, loaded = 0, loading = 1 };
    enum WaveKind { hotWave = 1, kaitianWave = 2, waterRipple = 3 };

    struct CreatureInfo {
        std::string name;
        Vec2 position;  // a cell
    };
    struct Trigger {
        int targetId = 0;
        std::string targetName;
        engine::Rect rect;
    };
    struct MapArea {
        int type = 0;
        engine::Rect rect;
    };

    static MapManager& getInstance();

    // Starting and stopping. A change of maps is changeMap, closeMap(false), openMap.
    bool init();
    void changeMap(unsigned int idOrKey);  // chooses the map that opens next
    void openMap();
    void closeMap(bool withoutPlayer);  // false: the own player stays on the emptied layers
    void update(float seconds);
    void destroy(bool atExit);  // when the world is left
    void close();               // at the exit, once the worker pool has ended
    void onExit();              // forgets the layers
    void LockMapUpdate() { m_locked = true; }
    void UnLockMapUpdate() { m_locked = false; }
    void ResetMapZMPNodeState();  // pieces of the ground that gave up are fetched again
    // Takes the highlight from the creature that was tapped last (play/map_manager_input.cpp).
    void switchMap();

    // The current map.
    unsigned int getMapId() const { return m_mapId; }
    unsigned int getRequestedMapId() const { return m_requestedId; }  // as the server named it
    ZVTMXTiledMapFast* getCurMap() const { return m_map; }            // null while none is open
    bool isMapOpened() const { return m_map != nullptr; }
    bool isMapLoaded() const;  // open, and its files are read
    int getMapStatus() const { return m_status; }
    bool isMapLoadFinish() const;  // the ground in view has its pictures; true without a map
    bool isMapName(const std::string& key) const { return key == m_realMapName; }
    std::string getCurBgm() const;
    bool canCurMapRide() const;
    bool forceShowOther() const { return forceShowOther(m_mapId); }
    int getHideMonster() const;
    void doWorkLoadEnd();

    // Any map. Unknown ones give null, 0 or an empty text. Several maps may share the ground of one, which is
    // found under their copy name.
    void InitMapInfo();
    void InitBaseMapXML();
    const stuMapInfoDB* searchMapInfoForID(unsigned int id) const;
    const stuMapInfoDB* searchInstanceMapInfoForID(unsigned int id) const;
    const stuMapInfoDB* searchMapInfoForMapID(const std::string& key) const;
    std::string GetMapTmxName(unsigned int id) const;  // its path
    std::string GetMapInfoID(unsigned int id) const;   // its key; "0" for an unknown one
    unsigned int GetMapID(const std::string& key) const;
    std::string getMapName(unsigned int id) const;          // as players read it
    std::string getMapName(const std::string& text) const;  // of the map whose id is the text's hash
    std::string getMapCopyName(unsigned int id) const;
    std::string GetMimiMapFileName(unsigned int id) const { return getMapCopyName(id); }
    int getMapType(unsigned int id) const;
    bool forceShowOther(unsigned int id) const;
    const MapIconData* GetMapIconData(int id) const;
    const MapBoxInfo* GetMapBoxSize(const std::string& copyName) const;
    static std::string getRealMapName(const std::string& path);  // without folder and extension
    ZVTMXTiledMapFast* getMapForName(const std::string& path);   // starts to load it when it is new

    // Buffs. Never null: an unknown id has an empty record. Records stay until close().
    void InitBuffer();
    stuDBBuffer* getBufferForDB(int id);

    // Cells and positions. Until a map's file is read it has no cells, and they count as 60 x 40 pixels.
    engine::Size getTileSize() const;  // (0, 0) without a map
    engine::Size getMapSize() const;   // in cells
    ZVMapPoint getTitleForMap(const Vec2& position) const;
    ZVMapPoint getTitleForMapEx(const Vec2& position) const;
    ZVMapPoint getTitleForMapGame(const Vec2& position) const;  // its row counted from the top
    Vec2 getMapForTitle(const ZVMapPoint& cell) const;          // the centre
    Vec2 getStandardMap(const Vec2& position) const { return getMapForTitle(getTitleForMap(position)); }
    Vec2 getPostionForGird(const Vec2& cell) const;  // the centre
    Vec2 getPostionForGird(float x, float y) const { return getPostionForGird({x, y}); }
    Vec2 getMapGirdForPos(const Vec2& cell) const { return getPostionForGird(cell); }
    Vec2 getTitleCoordinate(const Vec2& cell) const { return getPostionForGird(cell); }
    bool isSameTitile(const Vec2& a, const Vec2& b) const { return getTitleForMap(a) == getTitleForMap(b); }
    ZVMapPoint getTitleDistanceForTitle(const ZVMapPoint& a, const ZVMapPoint& b) const { return a - b; }
    ZVMapPoint getTitleDistanceForMap(const Vec2& a, const Vec2& b) const;
    int getIDForMapPoint(const Vec2& position) const { return getIDForTitlePoint(getTitleForMap(position)); }
    int getIDForTitlePoint(const ZVMapPoint& cell) const;  // -1 without a map
    bool isOutsideMap(int x, int y) const;                 // column 0 and row 0 are outside, too
    void checkBoundex(int& x, int& y) const;

    // The window on the map.
    Vec2 getMousePointForMap() const;  // the position under the window's lower left corner, at scale 1
    ZVMapPoint getMouseTitleForMap() const { return getTitleForMap(getMousePointForMap()); }
    Vec2 switchMapPos(const Vec2& inWindow) const { return inWindow + getMousePointForMap(); }
    Vec2 getViewCentre() const;                  // where the player stands, unless the map's edge is near
    bool isInSight(const Vec2& position) const;  // about a window around that centre or around the player
    float GetResolutionScale() const { return m_resolutionScale; }
    void SetResolutionScale(float scale);
    float getMapScale() const;
    void setMapScale(float scale);  // about the window's centre
    void resetMapPos() { setMapScale(m_resolutionScale); }

    // Neighbours. A number that is no eOctDir makes no step. The "Side" operations write 2 cells into
    // `sides`, one on either side of the direction; "SideEX" writes 4, beginning with the one furthest
    // clockwise.
    ZVMapPoint getMapPoinForDir(const ZVMapPoint& cell, int dir) const { return cell + stepOf(dir); }
    Vec2 getPostionForDir(const Vec2& position, int dir) const;
    Vec2 getPostionForDir(float x, float y, int dir) const { return getPostionForDir({x, y}, dir); }
    void getMapPostionForDirSide(const ZVMapPoint& cell, int dir, ZVMapPoint* sides) const;
    void getMapPostionForDirSideEX(const ZVMapPoint& cell, int dir, ZVMapPoint* sides) const;
    void getPostionForDirSide(const Vec2& position, int dir, ZVMapPoint* sides) const;

    // What is in the way: a wall, the map's edge or a creature. Nothing is while the test is switched off.
    bool isTestBlock() const { return m_testsBlocks; }
    void setTestBlock(bool on) { m_testsBlocks = on; }
    void setCross(int players, int monsters);  // whom one may walk through on this map
    bool canCrossPlayers() const { return m_crossesPlayers; }
    bool canCrossMonsters() const { return m_crossesMonsters; }
    bool isBlock(const ZVMapPoint& cell) const;
    bool isBlock(int x, int y, bool = true) const { return isBlock(ZVMapPoint(x, y)); }
    bool getBlock(int x, int y) const { return isBlock(ZVMapPoint(x, y)); }
    bool isBlock(const Vec2& position) const;        // nobody may be walked through
    bool isBlockOnly(const ZVMapPoint& cell) const;  // without creatures
    bool isGhostBlock(int x, int y) const;           // of the creatures only NPCs

    // Kinds of ground.
    bool isFreeRun(const ZVMapPoint& cell) const;  // players and monsters are in nobody's way here
    bool isAlpha(const ZVMapPoint& cell) const;    // creatures are drawn translucent here
    bool isAlpha(const Vec2& position) const;
    bool is_in_attack_city_area(float column, float row) const;
    bool isInSafeArea(int areaType) const;  // where the own player stands
    int getSoundUnit(const Vec2& position) const;

    // Free places.
    ZVMapPoint randTitleMapPoint() const;  // (-1, -1) when none was hit
    Vec2 randMapPoint() const { return getMapForTitle(randTitleMapPoint()); }
    Vec2 findNoBlockPoint(const Vec2& position) const;  // the position itself when it is walled in
    // A cell without a wall in one of the map's 3 x 3 regions, which count from the lower left, row by row.
    // They are those of the map that was loaded at the last CreateWhiteData.
    void CreateWhiteData();
    std::optional<ZVMapPoint> GetRandPos(int region) const;

    // Ways. The searches on the worker thread answer null until they are done: ask again with the same cells.
    stuFinderAStar* findPathThread(const ZVMapPoint& start, const ZVMapPoint& end, bool force,
                                   bool throughCreatures);
    stuFinderAStar* findPathDirect(const ZVMapPoint& start, const ZVMapPoint& end, bool force,
                                   bool throughCreatures);  // at once; never null
    stuFinderAStar* PickPetFindPathThread(const ZVMapPoint& start, const ZVMapPoint& end, bool force);
    void reloadAstarFinder();
    void reloadPickPetAstarFinder();
    static void removeBegin(std::vector<ZVMapPoint>& path, const ZVMapPoint& cell);  // when it is that cell
    static void removeEnd(std::vector<ZVMapPoint>& path, const ZVMapPoint& cell);

    // Travel to a place on some map. When it ends, `ended` is called with the reason (0: arrived) and the
    // value.
    using TravelEnded = std::function<void(int reason, int value)>;
    bool AutoFindMap(const std::string& mapKey, const ZVMapPoint& cell, TravelEnded ended);
    bool AutoFindMap(const std::string& mapKey, const ZVMapPoint& cell, TravelEnded ended, int value);
    void StopMove(int reason);  // ends the travel only for reason 0, and only on its target map
    void AutoStop(int reason);  // ends the travel on any map
    void SetAutoFindMap(bool on);
    void onOpenNewMapCallback();

    // Layers, from below. They are null before the first openMap and after destroy.
    engine::Node* getMapNode();  // holds them all; made when it is missing
    engine::Node* getFootLayer() const;
    engine::Node* getWorldLayer() const;
    engine::Node* getTitleLayer() const;
    engine::Node* getHeadLayer() const;
    engine::Node* getNameLayer() const;
    void addGroundItem(engine::Node* node);
    void addWorldChild(engine::Node* node, int order = 0, int tag = 0);
    void addEffectChild(engine::Node* node, int = 0, int = 0);

    // Orders in the world layer: what stands lower is drawn over what stands higher.
    float getZOrderAtPoint(const Vec2& position) const;
    float getMaxZOrderAtPoint(const Vec2& position) const;

    // The objects of the map's file.
    void initMapArea();
    bool AreaHadRead() const;
    const std::vector<MapArea>& GetAreaVector() const;    // the smallest first
    const std::map<int, Trigger>& getTriggerMap() const;  // by their numbers, from 1
    int CheckTriggerID(const Vec2& position) const;       // 0: none
    const std::vector<CreatureInfo>& getNpcInfo() const { return m_npcs; }
    const std::vector<CreatureInfo>& getMonsterInfo() const { return m_monsters; }
    const std::vector<CreatureInfo>& getGatherInfo() const { return m_gathers; }
    void clearCreatureData();
    void initCreatureData() { clearCreatureData(); }
    void addTransfer(const Vec2& position, const std::string& label, const std::string& animation);
    void addEnvObject(const Vec2& position, const ZMPAreaInfo& object);
    void addMaskObject(const Vec2& position, const ZMPAreaInfo& object);
    void addMapZoneEffect(const std::vector<const ZMPAreaInfo*>& areas);

    // Weather, one kind at a time, until the map closes.
    void addClimateObject(const Vec2& inWindow, const std::string& atlas);
    void initSandStorm();
    void initRain();
    void initSnow();
    void setEmitterPosition();

    // Blindness, with its countdown.
    void ShowDark(bool show, int seconds);
    bool IsDark() const;
    void SetDark(const std::string& style);

    // Shakes and waves. The times of waves are seconds.
    void playShake(int delayMs, int durationMs);
    void playShake(int delayMs, int durationMs, int strengthX, int strengthY);
    void addMapWaveEffect(int kind, const Vec2& from, const Vec2& to, float delay, float duration,
                          float radius, float extra);
    void addMapEffectHotWave(const Vec2& from, const Vec2& to, float delay, float duration, float radius,
                             float extra);
    void addMapEffectKaitianWave(const Vec2& from, const Vec2& to, float delay, float duration, float radius,
                                 float extra);
    void addMapEffectWaterRipple(const Vec2& from, const Vec2& to, float delay, float duration, float radius,
                                 float extra);
    bool hasChargeHotWave() const { return m_chargeHotWave; }  // the charge skill makes the ground shimmer
    void setChargeHotWave(bool on) { m_chargeHotWave = on; }

    // Animations that the server puts on cells, their rows counted from the top. Duration 0: for ever; -1:
    // played once.
    void AddMapEffect(int64_t animation, ZVMapPoint cell, int durationMs);
    void DelMapEffect(int64_t animation, ZVMapPoint cell);
    void MapEffectPlayOver(engine::Node* node);
    void UpdateMapEffect(float seconds);
    void switchMapBgm(bool special);

    // The lines between the cells.
    void ShowLine(bool show);
    bool isShowLine() const { return m_showsLines; }
    void setGridView(bool show);
    void updateMapGird();
    engine::Size getGirdSize() const { return m_girdSize; }
    void setGirdSize(const engine::Size& size) { m_girdSize = size; }

    // Taps, and the flag on the place that the player walks to (play/map_manager_input.cpp).
    void SetTouchNPCDistance(int cells);
    void TouchLuaNPC(const std::string& keyName);
    void showRoadFlag(const Vec2& position);
    void hideRoadFlag();

    // What follows a finger (play/map_manager_input.cpp): a short effect, and the picture of a dragged skill.
    void ShowFingerTouchEffect(bool show);
    void SetFingerNodePic(const std::string& picture, float scaleX, float scaleY);
    void MoveFingerNode(const Vec2& inWindow);
    void HideFingerNode();
    Vec2 getLastTouchPoint() const;  // in the window

    // The joystick (play/map_manager_input.cpp). Nothing happens before the first openMap has made it.
    void UpdateJoyStickSet();
    void CloseJoyStick();
    void SetJoyStickCenterPos(const Vec2& inWindow);
    void SetJoyStickMaxMoveDistance(int distance);
    void SetJoyStickZorder(int order);
    void SetJoyStickWait(float seconds);
    void SetJoyInCD();
    void SetJoyCheatSleep(bool frozen);
    bool GetJoyCheatSleep() const;
    bool isJoystickActive() const;
    bool isJoystickUseLast() const;
    int getJoystickTouchFrame() const;

    // Without effect.
    void LeaveOldMap() {}
    void inNewMap() {}
    Vec2 getMouseForWindows() const { return {}; }
    bool getRoundFree(ZVMapPoint&) const { return false; }
    bool checkRoleArea(int64_t) const { return true; }
    bool checkRoleArea(const Role*) const { return true; }
    float getMinZOrderAtPoint(const Vec2&) const { return 0; }
    bool getMapEntry(int, Vec2&) const { return false; }
    bool getTriggerPosition(int, Vec2&) const { return false; }
    void addSkeletionToMap(const Vec2&) {}  // the dead leave no bones
    void newGraph() {}
    void preLoadMap(const std::string&) {}
    void fillLineData() {}
    void updateWorldNode() {}
    void updateBlock() {}
    void setSmallMapMode(bool) {}
    void runClickAnims(const Vec2&) {}
    void setShiftStatus(bool) {}
    bool getKeyDown(int) const { return false; }
    // No travel leads across maps by itself.
    bool AutoMapPath() const { return false; }
    bool isCrossMapping() const { return false; }
    void resetCrossMapping() {}
    std::vector<int> getMapPath(int, int) const { return {}; }

private:
    struct State;  // "map/map_manager_state.h"

    MapManager();
    ~MapManager() = delete;

    // The steps of opening, closing and of a frame.
    void showChosenMap();
    void buildLayers();
    void buildSelectionMarks();
    void buildDarkness();
    void playMapMusic();
    void fadeIn();
    void removeWeather();
    void followPlayer(const Vec2& position);
    void showObjectsAround(const Vec2& position);
    void updateMasks();
    void updateSelectionMark();
    void retryLoading(float seconds);
    void clearObjects();
    void placeMapEffects();
    void readTriggers();
    void readAreas();

    // The same steps for taps and the joystick (play/map_manager_input.cpp).
    void initInput();
    void openInput();
    void closeInput();

    const std::unique_ptr<State> m_state;
    ZVTMXTiledMapFast* m_map = nullptr;  // one of the state's maps
    unsigned int m_mapId = 0, m_requestedId = 0;
    std::string m_mapPath;      // of the map that was chosen
    std::string m_realMapName;  // the key of the one that was opened last
    Status m_status = noMap;
    bool m_locked = false;
    float m_resolutionScale = 1;
    bool m_testsBlocks = true;
    bool m_crossesPlayers = false, m_crossesMonsters = false;
    bool m_chargeHotWave = false;
    bool m_showsLines = false;
    engine::Size m_girdSize;
    std::vector<CreatureInfo> m_npcs, m_monsters, m_gathers;
};
