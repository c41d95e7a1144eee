#include "bindings/data/records.h"

#include "item/package_manager.h"
#include "map/map_point.h"

namespace bindings {

lua::Record describePosition(const ZVMapPoint& cell) {
    return {{"PosX", cell.x}, {"PosY", cell.y}};
}

ItemDataInfo* findItemAt(int container, int slot) {
    PackageManager& items = PackageManager::getInstance();
    if (slot < 0 || slot >= items.getConSize(container)) return nullptr;
    return items.getItemWithConIndex(container, static_cast<int16_t>(slot));
}

ItemDataInfo* findWornItem(int position) {
    return position < EquipPos::secondSet ? findItemAt(EICT_Equip, position)
                                          : findItemAt(EICT_Equip2, position - EquipPos::secondSet);
}

}  // namespace bindings
