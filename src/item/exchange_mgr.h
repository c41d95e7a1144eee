// The fixed menus of the NPCs who exchange goods, and the formulas of the forge. The servers know no command
// for either: a choice is checked and confirmed, but nothing is sent.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The formulas of one type.
struct sComposeMenu {
    int m_nTypeId = 0;
    std::string m_strTypeName;
    std::vector<int> m_vecFormulaIds;  // in the order of the table
};

struct sComposeData {
    int m_nFormulaId = 0;
    int m_nProductId = 0, m_nProductNum = 0;
    std::array<int, 5> m_arrMaterialId{}, m_arrMaterialNum{};
    int m_nGoldCost = 0;
    int m_nSuccess = 0;
};

class ExchangeMgr {
public:
    struct sExchange {
        int m_nId = 0;  // 0 for a heading and for a talk
        std::string m_strText, m_strDesc;
    };
    using Menu = std::vector<sExchange>;

    static ExchangeMgr& getInstance();

    // Starting and stopping. The formulas are read once and stay; the menus depend on the player, so they
    // come and go with the world.
    void InitForgingFormula();
    void Init();
    void Destroy() { m_mapMenu.clear(); }

    // Menus. An NPC that has none closes the open one.
    void doTransScript(uint32_t npcTypeId, uint32_t npcId);
    const Menu* getOpenMenu() const;  // or null
    void onSelect(uint32_t index);

    // The forge.
    const std::map<int, sComposeMenu>* GetAllComposeMenuData() const { return &m_mapComposeMenu; }  // by type
    const sComposeData* getComposeData(int formulaId) const;                                        // or null
    void onProduce(uint32_t result);

    // Without effect.
    void confirmTrans() {}
    void SendComposeItem(int /*formulaId*/, bool) {}

private:
    std::map<uint32_t, Menu> m_mapMenu;  // by the NPC's type
    uint32_t m_dwCurKey = 0;             // that of the open menu
    std::map<int, sComposeMenu> m_mapComposeMenu;
    std::map<int, sComposeData> m_mapComposeData;
};
