/*
 * Supplies the records for types without a table row and adjusts the rows that exist. The default
 * constructors fill in values such as -1 for what is absent, while the others copy a row and then
 * narrow or limit single columns.
 */
#include "item/item_type_data.h"

#include <algorithm>

// Never deleted, so references to it stay valid until the program ends.
const ItemTypeData& ItemTypeData::INVALID_TYPE_DATA = *new ItemTypeData;

ItemTypeData::ItemTypeData() : ConfigTable::PackageData{} {
    color = {255, 255, 255};
    strokecolor = {0, 0, 0};
    Type = ItemKind::unknown;
    ServerType = Species = period = special_value_1 = special_value_2 = -1;
    StackNumber = use_level_min = IsScalingBagIcon = bTransaction = FailureTip = 1;
    CD = 3000;
    use_level_max = 99999;
    frameeffect = iconeffect = "\xFF";
}

ItemTypeData::ItemTypeData(const ConfigTable::PackageData& row) : ConfigTable::PackageData(row) {
    // Keeps the low 16 bits as a signed number: 65535 becomes -1.
    Species = static_cast<int16_t>(Species);
    StackNumber = static_cast<int16_t>(StackNumber);
    IsShowIn = IsShowIn == 1;
}

EquipTypeData::EquipTypeData() : ConfigTable::EquipData{} {
    PosIndex = levelUpId = stuff1Id = stuff2Id = stuff3Id = suit_id_1 = -1;
    NewnessUseTimes = IsShowBottomModel = 1;
    ZAtcMin = ZActMax = FAtcMin = FAtcMax = DAtcMin = DAtcMiax = WFangMax = WFangMin = MFangMax = MFangMin =
        -1;
    Life = Mafa = Hit = Miss = Baoji = renxing = baoshang = hphuifu = -1;
    baseAttributes.fill(-1);
}

// The order must match baseAttributeIds entry by entry: ZAtcMin, the first, has number 33, and
// AttackSpeed, the last, has 30.
EquipTypeData::EquipTypeData(const ConfigTable::EquipData& row)
    : ConfigTable::EquipData(row), baseAttributes{ZAtcMin,  ZActMax,  FAtcMin,  FAtcMax,    DAtcMin,
                                                  DAtcMiax, WFangMax, WFangMin, MFangMax,   MFangMin,
                                                  Life,     Mafa,     Hit,      Miss,       Baoji,
                                                  renxing,  baoshang, hphuifu,  AttackSpeed} {
    Luck = static_cast<int32_t>(Luck);
    AttackSpeed = static_cast<int32_t>(AttackSpeed);
    // getDurabilityLeft divides by this, so a 0 from the table must not remain.
    NewnessUseTimes = std::max(NewnessUseTimes, 1);
}
