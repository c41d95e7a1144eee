// Items that the player owns or is shown, and what the tables say about their types.
#include "item/package_manager.h"

#include "item/item_knowledge.h"
#include "role/role_manager.h"
#include "support/game_data.h"

namespace {

ItemDataInfo makeItem(EItemConType container, int16_t index, int64_t serial) {
    ItemDataInfo item;
    item.m_eConType = container;
    item.m_n16Index = index;
    item.m_n64Serial = serial;
    return item;
}

}  // namespace

TEST(PackageManager, ItemsAreFoundByPlaceAndNumber) {
    PackageManager& items = PackageManager::getInstance();
    items.setConSize(EICT_Bag, 40);
    items.addNewItem(makeItem(EICT_BagAlias, 3, 11));
    items.addNewItem(makeItem(EICT_Equip, 3, 12));
    items.addNewItem(makeItem(EICT_Bag, 4, 0));
    items.addNewItem(makeItem(static_cast<EItemConType>(99), 4, 13));
    EXPECT_EQ(items.getItemWithConIndex(EICT_Bag, 3)->m_n64Serial, 11);
    EXPECT_EQ(items.getItemWithConIndex(EICT_Bag, 4), nullptr);
    EXPECT_EQ(items.getItemWith64(12), items.getItemWithConIndex(EICT_Equip, 3));
    EXPECT_EQ(items.getItemWith64(13), nullptr);
    EXPECT_EQ(items.getBlankCount(EICT_BagAlias), 39);
    {
        ItemDataInfo shown = makeItem(EICT_None, 0, 20);
        items.AddOtherCtrlGoodsData(20, &shown);
        EXPECT_EQ(items.getGoodsInfoTemp(20), &shown);
    }
    EXPECT_EQ(items.getGoodsInfoTemp(20), nullptr) << "it is gone with its window";
    items.destroy();
    EXPECT_EQ(items.getItemWith64(11), nullptr);
}

TEST(PackageManager, ALinkBecomesItsItem) {
    ItemDataInfo item;
    PackageManager::getInstance().StringToEquip(
        "3001|9000000000|1|-2|1|1|0|4|5|3|0|2|0|0|77|0|1|0|0|0|0|0|2003|0|2003|0|0"
        "|2|3|12|40|999|1|1|1|0|33|7|4|Abcd|0|0",
        &item);
    EXPECT_EQ(item.m_dwTypeId, 3001u);
    EXPECT_EQ(item.m_n64Serial, 9000000000);
    EXPECT_EQ(item.m_n16Index, -2);
    EXPECT_TRUE(item.m_bBind);
    EXPECT_FALSE(item.m_bLock);
    EXPECT_EQ(item.m_nHoleNum, 2);
    EXPECT_EQ(item.m_arrEquipAtt[3].m_nType, 12);
    EXPECT_EQ(item.m_arrEquipAtt[3].m_n64Value, 40);
    EXPECT_EQ(item.m_arrSpecialAtt[0].m_n64Value, 7) << "an attribute with an impossible place is left out";
    EXPECT_EQ(item.m_strOwnerName, "Abcd");

    // Other players write links: any text is survived, and what it doesn't reach stays.
    for (const char* code : {"", "|", "5", "5|6|7|8|9|1|1|||||||||||||||||||||99999999|-1", "a|b|c"}) {
        ItemDataInfo other;
        other.m_strOwnerName = "kept";
        PackageManager::getInstance().StringToEquip(code, &other);
        EXPECT_EQ(other.m_strOwnerName, "kept") << code;
    }
}

TEST(PackageManager, TheTablesKnowWhoMayUseAnItem) {
    GameData data;
    base::setItemKnowledge(&item::knowledge());
    PackageManager& items = PackageManager::getInstance();
    EXPECT_EQ(items.getItemTypeData(1001).Name, "小瓶红药水");
    EXPECT_EQ(items.getItemTypeData(1).Type, -1);
    EXPECT_EQ(items.GetAniTimeData(7000100000)->Count, 4);
    EXPECT_EQ(items.GetAniTimeData(1), nullptr);
    EXPECT_FALSE(EnableClassItem(3001)) << "there is no player yet";

    RoleManager::getInstance().init(5);
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    player->setAttribute(10007, 2);  // the sex that the sandbox's weapons ask for
    const std::tuple<int, uint32_t, bool> cases[] = {
        {1, 3001, true}, {2, 3001, false}, {2, 3002, true}, {2, 1001, true}, {1, 99, false}};
    for (const auto& [playersClass, typeId, usable] : cases) {
        player->setAttribute(10006, playersClass);
        EXPECT_EQ(EnableClassItem(typeId), usable) << playersClass << ' ' << typeId;
    }
}
