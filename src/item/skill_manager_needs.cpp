// What skills need out of the bag.
#include "item/package_manager.h"
#include "skill/skill_manager.h"

bool SkillManager::hasPoisonInBag() {
    constexpr uint32_t greenPoison = 2000004, redPoison = 2000005;
    PackageManager& items = PackageManager::getInstance();
    if (!items.getItemMap(EICT_Bag)) return true;  // not known yet
    return items.getItemNumber(EICT_Bag, greenPoison) > 0 || items.getItemNumber(EICT_Bag, redPoison) > 0;
}
