// What shops pay and ask. The server reckons the same way, in single precision.
#include <algorithm>
#include <cmath>

#include "base/attribute_id.h"
#include "item/package_manager.h"
#include "item/shop_mgr.h"

namespace {

using Attributes = std::map<int, int64_t>;

// Items may come from other players' links, with any numbers: prices stop short of an overflow.
constexpr int64_t highestPrice = int64_t{1} << 61;

// Two values within these bounds add up to at most 2^62 either way, which int64_t still holds. So
// a sum is cut after each addition, before the next.
int64_t limited(int64_t price) {
    return std::clamp(price, -highestPrice, highestPrice);
}

// Clamped while still a float, because converting one beyond the range of int64_t is undefined.
// Single precision holds whole numbers exactly up to 16,777,216; larger ones may be rounded, and
// fractions are cut off.
int64_t times(float coefficient, int64_t number) {
    return static_cast<int64_t>(
        std::clamp<float>(coefficient * static_cast<float>(number), -highestPrice, highestPrice));
}

const tagShopPriceCoef& coefficients() {
    return ShopMgr::getInstance().GetShopPriceCoefficient();
}

// What attributes, luck (bad luck too) and durability add to the price of equipment.
int64_t surcharge(Attributes attributes, int64_t luck, int64_t durability) {
    // Replaces a luck value that is among the attributes already. Luck of -3 counts as 3.
    if (luck != 0) attributes[Attribute::luck] = std::abs(luck);
    int64_t total = times(coefficients().m_fDurableCoef, durability);
    auto add = [&](const std::vector<int>& ids, float coefficient) {
        // An attribute the piece lacks is created as 0 and adds nothing. The map is a copy, so the
        // caller's stays as it was. An id in both lists counts with both coefficients.
        for (int id : ids) total = limited(total + times(coefficient, attributes[id]));
    };
    add(coefficients().m_vecAttrIdsA, coefficients().m_fAttrCoefA);
    add(coefficients().m_vecAttrIdsB, coefficients().m_fAttrCoefB);
    return total;
}

}  // namespace

int64_t PackageManager::GetSellShopPrice(const ItemDataInfo* item, bool applyRate) const {
    if (!item) return 0;
    const ItemTypeData& type = getItemTypeData(item->m_dwTypeId);
    int64_t value = type.price;
    if (item->isEquipment()) {
        Attributes attributes;
        for (const tagItemAttri& entry : item->m_arrEquipAtt) {
            // If a type comes twice, the later value replaces the earlier one.
            if (entry.m_nType != tagItemAttri::none) attributes[entry.m_nType] = entry.m_n64Value;
        }
        value += surcharge(attributes, item->m_nLuck,
                           getEquipTypeData(item->m_dwTypeId).getDurabilityLeft(item->m_nUseTimes));
    } else if (type.UseTime >= 1) {
        // Pays for the uses left: 10 less 3 used gives 7 times the coefficient. Widened first so
        // that the subtraction can't overflow an int.
        value += times(coefficients().m_fDurableCoef, int64_t{type.UseTime} - item->m_nUseTimes);
    }
    // The rate applies to one piece, and its fraction is lost before the count comes in: a value
    // of 10 at a rate of 0.25 gives 2, and four pieces give 8, not 10.
    if (applyRate) value = times(coefficients().m_fSellRate, value);
    return __builtin_mul_overflow(value, item->m_nNum, &value) ? highestPrice : value;
}

int64_t PackageManager::GetSecondHandTypePrice(int typeId) const {
    const ItemTypeData& type = getItemTypeData(typeId);
    if (type.Type != ItemKind::equipment) {
        // The type's full number of uses counts, as there is no single item that could be worn. A
        // type with just one use gets no surcharge here, unlike in GetSellShopPrice.
        return type.price + (type.UseTime >= 2 ? times(coefficients().m_fDurableCoef, type.UseTime) : 0);
    }
    const EquipTypeData& equipment = getEquipTypeData(typeId);
    Attributes attributes;
    for (size_t i = 0; i < equipment.baseAttributes.size(); ++i) {
        const int64_t value = equipment.baseAttributes[i];
        // A negative number stands for an attribute that the type lacks; 0 is a value.
        if (value >= 0) attributes[EquipTypeData::baseAttributeIds[i]] = static_cast<int32_t>(value);
    }
    return type.price + surcharge(attributes, equipment.Luck, equipment.Durability);
}
