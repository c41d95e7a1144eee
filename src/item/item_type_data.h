// What the tables say about types of items and equipment, in the form in which the game reads it.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "config/tables.h"

// The values of the column `Type` that the client tells apart.
namespace ItemKind {
enum Kind : int {
    unknown = -1,
    usable = 1,
    gem = 4,
    equipment = 5,
    bagExtension = 10,
    skillBook = 11,
    repair = 12,
    luck = 13
};
}  // namespace ItemKind

struct ItemTypeData : ConfigTable::PackageData {
    static constexpr int moneyTypeId = 1;
    static const ItemTypeData& INVALID_TYPE_DATA;  // stands for every unknown type

    ItemTypeData();
    explicit ItemTypeData(const ConfigTable::PackageData& row);  // `IsShowIn` becomes 0 or 1
};

struct EquipTypeData : ConfigTable::EquipData {
    // The attributes that every piece of the type has, negative where it has none, and their numbers.
    using BaseAttributes = std::array<int64_t, 19>;
    static constexpr std::array<int, 19> baseAttributeIds = {33, 34, 35, 36, 37, 38, 13, 12, 15, 14,
                                                             8,  10, 16, 17, 19, 21, 20, 23, 30};
    static constexpr int anySex = -1;

    EquipTypeData();
    explicit EquipTypeData(const ConfigTable::EquipData& row);  // `NewnessUseTimes` becomes at least 1

    // The durability that is left after so many uses; negative beyond its end.
    int getDurabilityLeft(int useTimes) const { return Durability - useTimes / NewnessUseTimes; }
    int getShownDurability(int useTimes) const {
        return std::max(getDurabilityLeft(std::max(useTimes, 0)), 0);
    }

    BaseAttributes baseAttributes;
};

// The pieces of a suit, for each class and sex (Role::getRoleTypeWithSex); names and ids run in parallel.
struct sSuitData {
    std::array<std::vector<int>, 6> typeIds;
    std::array<std::vector<std::string>, 6> names;
};

using sEquipSuitAttriData = ConfigTable::EquipSuitData;
using stuHair = ConfigTable::Hair;

// The picture for amounts of money from one number to another.
struct GoldIconInfo {
    int sectionstart = 0;
    int sectionend = 0;
    std::string iconid;
};
