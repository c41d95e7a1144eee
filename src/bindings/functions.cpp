/*
 * Prepares the script side by loading and clearing data before registering the native functions,
 * and lends out one shared list of map points.
 */
#include "bindings/functions.h"

#include "bindings/data/data.h"
#include "map/map_point.h"
#include "widgets/cpp_lua.h"

void CppLua::Init() {
    ReadWordLenthData();
    ClearAllData();
    RegisterLuaTools();
    RegistLuaLumethUI();
    RegistLuaLumethLogic();
    RegistLuaData();
    RegisterLuaRechargePay();
}

// Each call empties the same list, so points from an earlier call are lost.
std::vector<ZVMapPoint>& CppLua::GetTempVecPos() {
    static std::vector<ZVMapPoint> points;
    points.clear();
    return points;
}
