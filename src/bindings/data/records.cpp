/*
 * Turns positions and custom variables into records for scripts, and finds items and map rows for
 * the other bindings. Lookups that fail give an empty optional, a null pointer or an unchanged
 * row.
 */
#include "bindings/data/records.h"

#include "item/package_manager.h"
#include "map/map_manager.h"
#include "role/role_manager.h"

namespace bindings {

lua::Record describePosition(const ZVMapPoint& cell) {
    return {{"PosX", cell.x}, {"PosY", cell.y}};
}

static lua::Record describe(const stCustomVar& variable) {
    return {{"sz_key", variable.sz_key}, {"dw_value", variable.dw_value}, {"sz_value", variable.sz_value}};
}

std::optional<lua::Record> findVariable(const CustomVariables* variables, const std::string& key) {
    if (!variables || !variables->contains(key)) return {};
    return describe(variables->at(key));
}

lua::Record getVariable(const CustomVariables* variables, const std::string& key) {
    // The substitute carries the key that was asked for, with 0 and an empty text as its values.
    return findVariable(variables, key).value_or(describe({key, 0, "", 0}));
}

ItemDataInfo* findItemAt(int container, int slot) {
    PackageManager& items = PackageManager::getInstance();
    // The range is checked before the slot is narrowed to 16 bits; otherwise slot 65536 would turn
    // into slot 0.
    if (slot < 0 || slot >= items.getConSize(container)) return nullptr;
    return items.getItemWithConIndex(container, static_cast<int16_t>(slot));
}

ItemDataInfo* findWornItem(int position) {
    const auto [container, slot] = EquipPos::placeOf(position);
    return findItemAt(container, slot);
}

int flipRow(int row) {
    const MapManager& maps = MapManager::getInstance();
    // With a height of 200, row 30 becomes 169 and 169 becomes 30 again. If the map's size is
    // unknown, the row stays as it is.
    const MapBoxInfo* size = maps.GetMapBoxSize(maps.getMapCopyName(maps.getMapId()));
    return size ? static_cast<int>(int64_t{size->SceneHeight} - 1 - row) : row;
}

}  // namespace bindings
