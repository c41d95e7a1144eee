// One item, wherever the client meets it: in a container, in a window, or linked in a chat line.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/date_time.h"

// The kinds of containers. Servers and scripts name them by these numbers, so they pass for an int.
enum EItemConType : int {
    EICT_None = 0,
    EICT_Bag = 1,
    EICT_Bag2 = 2,  // quest items; it never has a free slot
    EICT_Storage = 4,
    EICT_Equip = 5,     // the slot is the position at which the item is worn
    EICT_Consign = 13,  // on the market, which keeps these items itself
    EICT_Horse = 14,
    EICT_Bag3 = 15,        // takes equipment that is taken off, like the bag
    EICT_Equip2 = 16,      // the second set of equipment
    EICT_BagAlias = 1023,  // the bag too
    // Item slots that belong to no container.
    EICT_SkillSlot = 1015,
    EICT_BuffSlot = 1030,
    EICT_PlainSlot = 1035,
};

// Where equipment is worn, as windows and requests number it.
namespace EquipPos {
enum Position : int {
    weapon = 0,
    head = 1,
    body = 2,
    mount = 13,
    hat = 24,  // drawn on the head
    fabao = 30,
    costume = 32,
    secondSet = 100,  // plus the slot in EICT_Equip2
    secondBody = 103,
};

struct Place {
    int container, slot;
};

constexpr Place placeOf(int position) {
    return position < secondSet ? Place{EICT_Equip, position} : Place{EICT_Equip2, position - secondSet};
}

// Bracelets, rings and their like are worn in pairs of positions. The first of a position's pair, or -1.
constexpr int firstOfPair(int position) {
    for (int first : {5, 9, 35, 37}) {
        if (position == first || position == first + 1) return first;
    }
    return -1;
}
}  // namespace EquipPos

// What a record stands for. Only item slots make records of skills and buffs.
enum ERecordKind : int { ERK_Item, ERK_Equip, ERK_Skill, ERK_Buff };

struct tagItemAttri {
    static constexpr int32_t none = -1;
    int32_t m_nType = none;  // the attribute's number
    int64_t m_n64Value = -1;
};

// A named value that the server attaches to an item or to the role.
struct stCustomVar {
    std::string sz_key;
    int64_t dw_value = 0;
    std::string sz_value;
    uint32_t clear_type = 0;
};
using stGoodsCustomVar = stCustomVar;
using CustomVars = std::map<std::string, stCustomVar>;  // by key
using ItemDataCustomVar = CustomVars;

struct ItemDataInfo {
    int64_t m_n64Serial = 0;     // 0: no item; negative for temporary records
    int64_t m_n64CostValue = 0;  // the price, of goods that have one
    uint32_t m_dwTypeId = 0;
    int m_nEquip = ERK_Item;
    int16_t m_n16Index = 0;  // its slot in the container
    int m_nNum = 0;
    bool m_bBind = false;
    bool m_bLock = false;
    bool m_bTrade = false;  // offered in a trade or on the stall
    int m_nUseTimes = 0;    // of equipment: its wear
    int m_nConsolidateLevel = 0;
    int m_nQuality = 0;
    int m_nRating = 0;
    int m_nLuck = 0;
    tagDWORDTime m_gainTime;
    int64_t m_n64LeftTime = 0;
    int64_t m_n64OwnerId = 0;
    std::string m_strOwnerName;
    int m_nCostType = 0;  // the kind of money of the price
    int m_eConType = EICT_None;
    int m_nMonsterId = 0;  // what dropped it, when, where and for whom
    int m_nDropTime = 0;
    int m_nMapId = 0;
    int64_t m_n64RoleId = 0;
    std::string m_strRoleName;
    int m_eCreateMode = 0;
    int m_nWeight = 0;  // of one piece
    int m_nEquipWeight = 0;
    int m_nBrawn = 0;          // of a weapon in the hand
    std::string m_strDurable;  // "7/10", of second-hand goods
    int m_nHoleNum = 0;
    std::array<int, 5> m_arrHoleGemId{};
    std::array<tagItemAttri, 155> m_arrEquipAtt;
    std::array<tagItemAttri, 6> m_arrSpecialAtt;
    int m_nHue = 0;                  // dyed; below 1 the hue of its type holds
    int m_nCustomVarTime = 0;        // the game's clock when its custom variables last changed
    int64_t m_lockedUntil = 0;       // the game's clock when a request's lock lapses; 0 without one
    bool m_wasLockedBefore = false;  // by the server, whose lock outlasts that of the request
    bool m_isFromLink = false;       // written by a player, not told by the server
    CustomVars m_linkVariables;      // those of the link; the server's are kept by PackageManager

    ItemDataInfo() = default;
    ItemDataInfo(const ItemDataInfo&) = default;
    ItemDataInfo& operator=(const ItemDataInfo&) = default;
    ~ItemDataInfo();  // withdraws the record from the lookup by serial

    void CopyGoodsInfo(const ItemDataInfo* source) {
        if (source) *this = *source;
    }
    bool isEquipment() const { return m_nEquip == ERK_Equip; }
};

// The items of one container, by slot.
using ItemMap = std::map<int16_t, ItemDataInfo>;

// Which items of the bag a window asks for. The fields bear the names of the scripts' keys; -1 and empty
// lists test nothing.
struct NeedItemData {
    int iNeedType = -1;  // 1 equipment, 0 other items
    int iBind = -1;
    int iTransaction = -1;
    int iSellShop = -1;
    int iForbiddenConsign = -1;
    std::vector<int> FindItem;   // type ids
    std::vector<int> EquipPart;  // positions, when only equipment is asked for
    std::vector<std::string> ItemKey;
    bool iAllBag = false;  // every slot of the bag, also the empty ones
};
