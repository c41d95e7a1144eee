// One item, wherever the client meets it: in a container, in a window, or linked in a chat line.
#pragma once

#include <array>
#include <cstdint>
#include <string>

enum EItemConType {
    EICT_None = 0,
    EICT_Bag = 1,
    EICT_Bag2 = 2,
    EICT_Storage = 4,
    EICT_Equip = 5,
    EICT_Horse = 14,
    EICT_Bag3 = 15,
    EICT_Equip2 = 16,
    EICT_BagAlias = 1023,  // the bag too
};

struct tagItemAttri {
    int32_t m_nType = -1;  // the attribute's number; -1: none
    int64_t m_n64Value = -1;
};

struct ItemDataInfo {
    int64_t m_n64Serial = 0;  // 0: no item
    uint32_t m_dwTypeId = 0;
    int m_nEquip = 0;        // 1: equipment
    int16_t m_n16Index = 0;  // its place in the container
    int m_nNum = 0;
    bool m_bBind = false;
    bool m_bLock = false;
    int m_nUseTimes = 0;
    int m_nConsolidateLevel = 0;
    int m_nQuality = 0;
    int m_nRating = 0;
    int m_nLuck = 0;
    uint32_t m_gainTime = 0;  // a packed date
    int64_t m_n64LeftTime = 0;
    int64_t m_n64OwnerId = 0;
    std::string m_strOwnerName;
    int m_nCostType = 0;
    int m_eConType = EICT_None;
    int m_nMonsterId = 0;  // what dropped it, when, where and for whom
    int m_nDropTime = 0;
    int m_nMapId = 0;
    int64_t m_n64RoleId = 0;
    std::string m_strRoleName;
    int m_eCreateMode = 0;
    int m_nWeight = 0;  // of one piece
    int m_nHoleNum = 0;
    std::array<int, 5> m_arrHoleGemId{};
    std::array<tagItemAttri, 155> m_arrEquipAtt;
    std::array<tagItemAttri, 6> m_arrSpecialAtt;

    ItemDataInfo() = default;
    ItemDataInfo(const ItemDataInfo&) = default;
    ItemDataInfo& operator=(const ItemDataInfo&) = default;
    ~ItemDataInfo();  // no longer found by its number
};
