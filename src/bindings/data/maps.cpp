// The current map, its NPCs, and the ways to them.
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "config/tables.h"
#include "map/map_manager.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "widgets/windows.h"

using namespace bindings;

namespace {

MapManager& maps() {
    return MapManager::getInstance();
}

// Maps.

std::string getMapName(unsigned id) {
    return maps().getMapName(id);
}

lua::Record describeMap(const stuMapInfoDB& map) {
    return {{"mapid", map.mapid},
            {"scenemoveinfoid", map.scenemoveinfoid},
            {"mapname", map.mapname},
            {"maptype", map.SceneType},
            {"mapquestcontact", map.mapquestcontact},
            {"plateid", map.plateid},
            {"mapcopy", map.mapcopy},
            {"BGM", map.BGM},
            {"raid", map.raid},
            {"showother", map.showother},
            {"NormalSceneType", map.NormalSceneType},
            {"canPk", map.canPk},
            {"killIsPk", map.killIsPk},
            {"dieBagDrop", map.dieBagDrop},
            {"dieEquipDrop", map.dieEquipDrop}};
}

std::optional<lua::Record> getCurrentMap() {
    // The search takes the map id as text, hence the conversion. The result is optional, so
    // scripts must be ready for a current map without a table row.
    return recordOf(maps().searchMapInfoForMapID(std::to_string(maps().getMapId())), describeMap);
}

bool isInSafeArea() {
    constexpr int safeArea = 2;
    return maps().isInSafeArea(safeArea);
}

void toggleGrid() {
    // The grid's own state decides, and the version display follows it. After one call both are
    // shown or both hidden, even if they differed before.
    const bool shown = !maps().isShowLine();
    maps().ShowLine(shown);
    widgets::Windows::getInstance().showVersion(shown);
}

// NPCs.

lua::Record describeNpc(const MapManager::CreatureInfo& npc) {
    return {{"Name", npc.name}, {"XPos", npc.position.x}, {"YPos", npc.position.y}};
}

// One script function with three kinds of result, a text, a number or a list, chosen by the key.
// An unknown key gives nothing. All three are about the current map.
std::optional<lua::Value> getNpcData(std::string_view key) {
    if (key == "Name") return getMapName(maps().getMapId());
    if (key == "NPCNum") return static_cast<int>(maps().getNpcInfo().size());
    if (key == "NPCList") return listOf(maps().getNpcInfo(), describeNpc);
    return {};
}

template <std::string ConfigTable::CreatureInfo::*column>
std::string getNpcText(int64_t typeId) {
    // The id arrives with 64 bits and is cut to 32, so -1 looks up 4294967295. The column is a
    // template argument, and its text is returned as a copy.
    return RoleManager::getInstance().getCreatureInfo(static_cast<uint32_t>(typeId)).*column;
}

// Ways.

// The place is remembered, so that the run goes on after a push. Answers it in map pixels.
engine::Vec2 aimAt(const ZVMapPoint& cell) {
    const engine::Vec2 point = maps().getMapForTitle(cell);
    // Only whole pixels are remembered, while the caller gets the exact point.
    RoleManager::getInstance().SetTouchRunPos(lua::toInteger(point.x), lua::toInteger(point.y));
    return point;
}

void runToNpc(int index) {
    LocalPlayer* player = localPlayer();
    // The index counts from 0, matching the order of NPCList before Lua numbers it from 1: the
    // first NPC of that list is index 0 here.
    const MapManager::CreatureInfo* npc = elementAt(maps().getNpcInfo(), index);
    // aimAt runs only when both player and NPC are found, so a wrong index leaves the remembered
    // place as it was.
    if (player && npc) player->runToPoint(aimAt(ZVMapPoint(npc->position)));
}

void walkTo(int column, int shownRow) {
    LocalPlayer* player = localPlayer();
    if (!player) return;
    // Scripts give the row as shown on screen, and flipRow turns it into the row of the map. The
    // column needs no change.
    const ZVMapPoint cell(column, flipRow(shownRow));
    // The role leaves its attack state before it gets the new goal. runToNpc doesn't do this, nor
    // does it set the goto point, so the two ways aren't interchangeable.
    player->setExitAttackState();
    const engine::Vec2 point = aimAt(cell);
    // Takes the cell with its flipped row, whereas the run below takes pixels.
    player->SetLuaGotoPoint(true, cell.x, cell.y);
    player->runPathTo(point);
}

constexpr std::initializer_list<LuaEntry> facts = {
    {"Map_GetCurID", ofManager<&MapManager::getMapId>, "P_GetCurMapTerrainID"},
    {"Map_GetIDWithKey", ofManager<&MapManager::GetMapID>, "P_GetMapTerrainID"},
    {"Map_GetName", lua::native<getMapName>, "P_GetMapName"},
    {"Map_GetMapInfo", lua::native<getCurrentMap>, "P_GetMapInfo"},
    {"Map_GetMapNPCData", lua::native<getNpcData>, "NET_GetMapInfo"},
    {"P_GetNPCName", lua::native<getNpcText<&CreatureInfo::CreatureName>>},
    {"P_GetNPCTalk", lua::native<getNpcText<&CreatureInfo::Context>>},
};

// These go into QX_SYS, while the facts above go into QX_DATA. The two tables are registered by
// separate functions, and both must be called for scripts to have all the map functions.
constexpr std::initializer_list<LuaEntry> functions = {
    {"P_IsInSafeArea", lua::native<isInSafeArea>},         {"P_ShowGridLine", lua::native<toggleGrid>},
    {"P_RunToNPC", lua::native<runToNpc>, "NET_RunToNPC"}, {"P_GotoPointPos", lua::native<walkTo>},
    {"P_TouchNPC", ofManager<&MapManager::TouchLuaNPC>},
};

}  // namespace

void registerMapFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}

void registerMapFacts() {
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
