// Items that the player owns or is shown, and what the tables say about their types.
#include "item/package_manager.h"

#include <google/protobuf/text_format.h>

#include "item/item_knowledge.h"
#include "item/shop_mgr.h"
#include "proto/CommonStruct.pb.h"
#include "role/role_manager.h"
#include "support/game_data.h"

namespace {

// The type defaults to 0 and the count to 1, and whatever isn't named here keeps ItemDataInfo's
// own default, so a test sets flags and attributes itself afterwards.
ItemDataInfo makeItem(EItemConType container, int16_t index, int64_t serial, uint32_t type = 0,
                      int count = 1) {
    ItemDataInfo item;
    item.m_dwTypeId = type;
    item.m_nNum = count;
    item.m_eConType = container;
    item.m_n16Index = index;
    item.m_n64Serial = serial;
    return item;
}

// Little-endian numbers of these sizes, one after the other.
std::string bytesOf(std::initializer_list<std::pair<int, int64_t>> numbers) {
    // Takes the first bytes of each int64_t as they lie in memory, which are the low ones only on
    // a little-endian machine. A size may not exceed 8. Negative numbers survive at either width:
    // {8, -2} gives FE and seven times FF.
    std::string bytes;
    for (const auto& [size, number] : numbers) bytes.append(reinterpret_cast<const char*>(&number), size);
    return bytes;
}

// The sandbox's tables, some of them with other rows.
void loadTables(GameData& data, const std::map<std::string, std::string>& rows) {
    // Each file is rewritten whole, so a table named here has just the given rows. This must come
    // before the load at the end.
    for (const auto& [table, text] : rows) data.write("xml/" + table + ".xml", "<root>" + text + "</root>");
    ConfigTable::ShopConfig::s_kInstance.Release();
    ConfigTable::ShopItemConfig::s_kInstance.Release();
    ConfigTable::GoldIconConfig::s_kInstance.Release();
    // In a helper, ASSERT_TRUE leaves only the helper: a failed load is reported, but the calling
    // test runs on. It also forces the return type to be void.
    ASSERT_TRUE(TextLoader::LoadAllTable());
}

}  // namespace

TEST(PackageManager, ItemsAreFoundByPlaceAndNumber) {
    PackageManager& items = PackageManager::getInstance();
    items.setConSize(EICT_Bag, 40);
    // The alias is another name for the bag: serial 11 is put in through it, found through
    // EICT_Bag, and counted in either.
    items.addNewItem(makeItem(EICT_BagAlias, 3, 11));
    items.addNewItem(makeItem(EICT_Equip, 3, 12));
    // Serial 0 means no item, so slot 4 stays empty. The next one names a container that doesn't
    // exist and must be dropped as well.
    items.addNewItem(makeItem(EICT_Bag, 4, 0));
    items.addNewItem(makeItem(static_cast<EItemConType>(99), 4, 13));
    EXPECT_EQ(items.getItemWithConIndex(EICT_Bag, 3)->m_n64Serial, 11);
    EXPECT_EQ(items.getItemWithConIndex(EICT_Bag, 4), nullptr);
    EXPECT_EQ(items.getItemWith64(12), items.getItemWithConIndex(EICT_Equip, 3));
    EXPECT_EQ(items.getItemWith64(13), nullptr);
    // 40 slots less serial 11. The equipped item and the two refused ones take no room in the bag.
    EXPECT_EQ(items.getBlankCount(EICT_BagAlias), 39);
    {
        // The manager hands back the address of this very object, not of a copy, so the entry has
        // to go when the object does. The inner block ends its life before the next lookup.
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
    // After the five gem fields comes a count, here 2, and then that many triples of place, type
    // and value: 3|12|40 and 999|1|1. The second has to be read to its end though it is dropped,
    // or the fields behind it would shift and the special attribute and owner's name would come
    // out wrong.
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
        // A fresh item for each text, so that a name surviving one round can't hide its loss in
        // the next. The texts cover nothing at all, empty fields, an early end, a huge and a
        // negative number, and letters in place of numbers.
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
    // An unknown type gives a record with Type -1, not a failure, so callers need no null check.
    // GetAniTimeData below returns a pointer, and there they do.
    EXPECT_EQ(items.getItemTypeData(99).Type, -1);
    EXPECT_EQ(items.GetAniTimeData(7000100000)->Count, 4);
    EXPECT_EQ(items.GetAniTimeData(1), nullptr);
    // Has to stand before init(), which creates the local player. Without a player the answer is
    // no, even for an item that class 1 may use.
    EXPECT_FALSE(EnableClassItem(3001)) << "there is no player yet";

    RoleManager::getInstance().init(5);
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // Class, type, and whether it may be used. 3001 and 3002 belong to different classes, 1001
    // isn't closed to class 2, and 99 is in no table and therefore refused.
    const std::tuple<int, uint32_t, bool> cases[] = {
        {1, 3001, true}, {2, 3001, false}, {2, 3002, true}, {2, 1001, true}, {1, 99, false}};
    for (const auto& [playersClass, typeId, usable] : cases) {
        // The class is taken from attribute 10006 at the time of the call, so changing it here is
        // enough to get another answer for 3001.
        player->setAttribute(10006, playersClass);
        EXPECT_EQ(EnableClassItem(typeId), usable) << playersClass << ' ' << typeId;
    }
}

TEST(PackageManager, StacksAreCountedAndTheSmallestIsTaken) {
    PackageManager& items = PackageManager::getInstance();
    items.setConSize(EICT_Bag, 4);
    // The biggest stack is the only bound one, so a search that ignored size or binding would pick
    // a different serial.
    ItemDataInfo bound = makeItem(EICT_Bag, 0, 10, 1001, 9);
    bound.m_bBind = true;
    for (const ItemDataInfo& item :
         {bound, makeItem(EICT_Bag, 3, 11, 1001, 5), makeItem(EICT_Bag, 1, 12, 1001, 5),
          makeItem(EICT_Bag2, 0, 13, 1002, 2)}) {
        items.addNewItem(item);
    }
    // Two stacks of 5 are tied. Serial 12 in slot 1 wins over serial 11 in slot 3, although 11 was
    // added first.
    EXPECT_EQ(items.getItemWithConType(EICT_Bag, 1001)->m_n64Serial, 12);
    EXPECT_EQ(items.getItemWithBConType(EICT_Bag, 1001, true)->m_n64Serial, 10);
    EXPECT_EQ(items.getItemWithBConType(EICT_Bag2, 1002, true)->m_n64Serial, 13) << "unbound ones will do";
    // Unlike the search by container just above, the search in a map doesn't fall back to unbound
    // items.
    EXPECT_EQ(items.getItemWithBMapType(items.getItemMap(EICT_Bag2), 1002, true), nullptr);
    // Serial 13 does lie in EICT_Bag2, but the lookup by serial doesn't reach there.
    EXPECT_EQ(items.getItemWith64(13), nullptr);
    // Bound and unbound together: 9 + 5 + 5. The next line leaves out the bound stack and gets 10.
    EXPECT_EQ(items.getItemNumber(EICT_BagAlias, 1001), 19);
    EXPECT_EQ(items.getBindItemNumBer(items.getItemMap(EICT_Bag), 1001, false), 10);
    // Slots 0, 1 and 3 of 4 are taken, so the search from 0 finds 2. From 3 on there is nothing
    // free, and it doesn't wrap round to 2.
    EXPECT_EQ(items.getBlankSpace(EICT_Bag, 0), 2);
    EXPECT_EQ(items.getBlankSpace(EICT_Bag, 3), -1);
    // This test sets no size for EICT_Bag2 or EICT_Consign. The answer is then -1, which callers
    // must tell apart from a count of 0.
    EXPECT_EQ(items.getBlankSpace(EICT_Bag2, 0), -1);
    EXPECT_EQ(items.getBlankCount(EICT_Bag2), -1);
    EXPECT_EQ(items.GetUsedCount(EICT_Consign), -1);
}

TEST(PackageManager, WindowsAskForItemsThatFit) {
    GameData data;
    PackageManager& items = PackageManager::getInstance();
    const uint32_t types[] = {1001, 3011, 3012, 2007, 99, 2005};  // serials 1 to 6
    for (int16_t slot = 0; slot < 6; ++slot) {
        ItemDataInfo item = makeItem(EICT_Bag, slot, slot + 1, types[slot]);
        // Serials 2 and 3 become equipment, and of these only 2 is bound.
        item.m_nEquip = types[slot] > 3000;
        item.m_bBind = slot == 1;
        items.addNewItem(item);
    }
    // The lookup returns the stored record itself, so this changes the item in the bag. Being in
    // trade keeps serial 6 out of every filtered result below, even where its type 2005 is asked
    // for by name.
    items.getItemWith64(6)->m_bTrade = true;
    using Serials = std::vector<int64_t>;
    // A field left out of the filter doesn't restrict anything. EquipPart concerns equipment only:
    // with iNeedType 0 it is ignored, with 1 it narrows serials 2 and 3 down to 2. Serial 5 has
    // the unknown type 99. Designated initializers must follow the order in which the fields are
    // declared.
    const std::pair<NeedItemData, Serials> cases[] = {
        {{}, {1, 2, 3, 4, 5}},
        {{.iNeedType = 0, .EquipPart = {3}}, {1, 4, 5}},
        {{.iNeedType = 1, .EquipPart = {3}}, {2}},
        {{.iNeedType = 1, .iBind = 0}, {3}},
        {{.iTransaction = 0}, {4, 5}},  // what the table doesn't know passes its tests
        {{.iSellShop = 1}, {1, 2, 3, 5}},
        {{.iForbiddenConsign = 1}, {4, 5}},
        {{.FindItem = {3012, 2005}}, {3}},
        {{.ItemKey = {"hp_small"}}, {1, 5}},
    };
    // Shared by all calls on purpose: FindOutItem has to replace what is in it, or serials of the
    // case before would still be there.
    Serials found;
    for (const auto& [filter, serials] : cases) {
        items.FindOutItem(&filter, found);
        EXPECT_EQ(found, serials);
    }
    // With iAllBag the result is a map of the bag, not a list of matches: 200 entries, one for
    // each slot, with 0 for an empty one. The traded serial 6 is back in it.
    const NeedItemData all{.iAllBag = true};
    items.FindOutItem(&all, found);
    Serials slots = {1, 2, 3, 4, 5, 6};
    slots.resize(200);
    EXPECT_EQ(found, slots);
}

TEST(PackageManager, ShownRecordsNeverHideOwnItems) {
    PackageManager& items = PackageManager::getInstance();
    // Made-up records count downwards from -2, so their serials can't meet those of real items.
    // The caller's pointer keeps the record alive, and the manager finds it only for that long.
    auto first = items.CreateTempGoodsData();
    EXPECT_EQ(first->m_n64Serial, -2);
    // Must not restart the numbering, or the next record would get -2 while the first is still in
    // use.
    items.initData();
    // Nobody keeps this one, so it dies at the end of the statement, and -3 is not found below.
    EXPECT_EQ(items.CreateTempGoodsData()->m_n64Serial, -3) << "an open window still shows the first";
    EXPECT_EQ(items.getGoodsInfoTemp(-2), first.get());
    EXPECT_EQ(items.getGoodsInfoTemp(-3), nullptr);

    ItemDataInfo link = makeItem(EICT_Bag, 0, 10, 3001);
    items.AddOtherCtrlGoodsData(10, &link);
    // Serial 10 now exists as a shown link of type 3001 and as an own item of type 1001. The own
    // item wins.
    items.addNewItem(makeItem(EICT_Bag, 0, 10, 1001));
    EXPECT_EQ(items.getGoodsInfoTemp(10)->m_dwTypeId, 1001u);
    // Takes slot 0 from serial 10, which the player then no longer owns. The lookup has to go by
    // serial and return to the link, since the slot now holds something else.
    items.addNewItem(makeItem(EICT_Bag, 0, 11, 1002));
    EXPECT_EQ(items.getGoodsInfoTemp(10), &link) << "not the new item of its slot";

    ItemDataInfo attachment;
    // Asked by serial, and null means that no mail has it. Its pointer is passed on as it is, so
    // the attachment must outlive the lookups.
    items.setMailItemFinder([&](int64_t serial) { return serial == 12 ? &attachment : nullptr; });
    EXPECT_EQ(items.getGoodsInfoTemp(12), &attachment);
    EXPECT_EQ(items.getGoodsInfoTemp(0), nullptr);

    // A seller's link with the serial of his goods doesn't stand in for them, though it came first.
    ItemDataInfo forged[2], onMarket = makeItem(EICT_None, 0, 13, 1001);
    // Serial 12 collides with the mail attachment and 13 with the goods on the market. Both
    // records are filled by StringToEquip, and that is what sets them apart from onMarket, which
    // is registered in the same way.
    for (int serial : {12, 13}) {
        items.StringToEquip("3016|" + std::to_string(serial), &forged[serial - 12]);
        items.AddOtherCtrlGoodsData(serial, &forged[serial - 12]);
    }
    // As long as nothing better is known under the serial, the link's record is shown.
    EXPECT_EQ(items.getGoodsInfoTemp(13), &forged[1]);
    items.AddOtherCtrlGoodsData(13, &onMarket);
    EXPECT_EQ(items.getGoodsInfoTemp(12), &attachment);
    EXPECT_EQ(items.getGoodsInfoTemp(13), &onMarket);
}

TEST(PackageManager, TheServersRecordsAreRead) {
    GameData data;
    PackageManager& items = PackageManager::getInstance();
    st_db_Equip_info record;
    google::protobuf::TextFormat::Parser parser;
    // Lets the text leave out required fields, which would otherwise make the parse fail.
    parser.AllowPartialMessage(true);
    ASSERT_TRUE(parser.ParseFromString(
        R"(byluck: 2 byholenum: 2 item_info {n64_serial: 9000000000 dw_data_id: 3001 dw_num: 1
        bybind: 1 gain_time: "4000000000" w_rolename: "青岚\0\0|>"})",
        &record));
    // Each attribute is a 4-byte type followed by an 8-byte value. Type 0 marks an empty place: it
    // becomes -1 and still takes up its index, so 34 ends up at 2. 5'000'000'000 shows that the
    // value isn't cut to 32 bits.
    record.set_equipattitionalatt(bytesOf({{4, 33}, {8, 5'000'000'000}, {4, 0}, {8, 0}, {4, 34}, {8, -2}}));
    record.set_dwholegemid(bytesOf({{8, 2003}, {8, 2001}}));
    ItemDataInfo item;
    items.TranslationEquipData(&record, item);
    EXPECT_TRUE(item.isEquipment());
    // The record's bybind is 1, and yet the item is not bound: the number can't be copied over as
    // a flag.
    EXPECT_FALSE(item.m_bBind);
    EXPECT_EQ(uint32_t{item.m_gainTime}, 4'000'000'000u);
    EXPECT_EQ(item.m_arrEquipAtt[0].m_n64Value, 5'000'000'000);
    EXPECT_EQ(item.m_arrEquipAtt[1].m_nType, -1);
    EXPECT_EQ(item.m_arrEquipAtt[2].m_n64Value, -2);
    EXPECT_EQ(item.m_arrEquipAtt[3].m_nType, -1);
    EXPECT_EQ(item.m_arrHoleGemId, (std::array{2003, 2001, 0, 0, 0}));
    EXPECT_EQ(std::pair(item.m_nBrawn, item.m_nEquipWeight), std::pair(5, 0));

    // The link holds all of it.
    item.m_n64OwnerId = 0x1'8000'0000;
    std::string name;
    // The gain time 4000000000 appears as a signed 32-bit number: 4000000000 - 4294967296 =
    // -294967296. The name's | and > must not get into the link, where they would end a field or
    // the link itself. The 9 before the name is its length in bytes, three for each character.
    const std::string link = items.EquipToString(&item, name);
    EXPECT_EQ(name, "[青铜剑]");
    EXPECT_EQ(
        link,
        "<Equip=3001|9000000000|1|0|1|0|0|0|0|0|0|2|-294967296|0|2147483648|0|0|0|0|0|0|0|2003|2001|0|0|0"
        "|2|0|33|5000000000|2|34|-2|0|0|9|青岚\uFFFD|0>");
    ItemDataInfo received;
    // Cuts off the 7 characters of "<Equip=" and the closing ">", because StringToEquip expects
    // the bare fields.
    items.StringToEquip(link.substr(7, link.size() - 8), &received);
    EXPECT_EQ(received.m_n64OwnerId, INT32_MIN);
    EXPECT_EQ(items.EquipToString(&received, name), link);

    // Fields that are too long.
    record.mutable_item_info()->set_n16index(3);
    // 1872 bytes would be 156 attributes, and the 48 bytes below six gems for five holes.
    record.set_equipattitionalatt(std::string(1872, '\1'));
    record.set_dwholegemid(std::string(48, '\1'));
    items.TranslationEquipData(&record, item);
    // The item is reused, so type 33 is left from the first reading: the long attribute field is
    // ignored. The gems don't keep their old values but are cleared.
    EXPECT_EQ(item.m_arrEquipAtt[0].m_nType, 33);
    EXPECT_EQ(item.m_arrHoleGemId, (std::array{0, 0, 0, 0, 0}));
    EXPECT_EQ(std::pair(item.m_nBrawn, item.m_nEquipWeight), std::pair(0, 5));
}

TEST(PackageManager, ALinksVariablesStayWithItsRecord) {
    PackageManager& items = PackageManager::getInstance();
    // Sends a link through reading and writing and returns what became of its variables. The cut
    // skips "<Equip=", the code and one "|", 8 characters besides the code. That fits only because
    // the 29 zero fields are written back at the same length.
    auto read = [&](int serial, const std::string& variables, ItemDataInfo& item) {
        std::string code = "3001|" + std::to_string(serial);
        for (int field = 2; field < 31; ++field) code += "|0";
        items.StringToEquip(code + "|" + variables, &item);
        items.AddOtherCtrlGoodsData(serial, &item);
        std::string name;
        const std::string link = items.EquipToString(&item, name);
        return link.substr(code.size() + 8);
    };
    {
        ItemDataInfo link, other;
        EXPECT_EQ(read(8, "0", other), "0>");
        EXPECT_EQ(read(8, "1|a", other), "0>");
        // A variable takes four fields, the name first and the number second: b|1||4 and
        // a|5000000000|x|2. The count promises three, but c breaks off after two fields and is
        // dropped, as the lone a was above. The link is written with the true count 2, and a comes
        // before b.
        EXPECT_EQ(read(8, "3|b|1||4|a|5000000000|x|2|c|1", link), "2|a|5000000000|x|2|b|1||4>");
        ASSERT_TRUE(items.GetItemCustomVar(8));
        EXPECT_EQ(items.GetItemCustomVar(8)->at("a").dw_value, 5000000000);
    }
    EXPECT_EQ(items.GetItemCustomVar(8), nullptr) << "they are gone with the line";

    // A seller posts a forged link, and then hands the item over.
    for (EItemConType container : {EICT_Bag, EICT_Bag2, EICT_Bag3}) {
        // Each container gets its own serial, so that one round can't clear the variables for the
        // next.
        const int serial = 100 + container;
        ItemDataInfo forged;
        read(serial, "1|a|1|x|2", forged);
        items.addNewItem(makeItem(container, 0, serial));
        // The forged record is still alive here, so it is the arrival of the real item that
        // removes the variables, not the end of the link.
        EXPECT_EQ(items.GetItemCustomVar(serial), nullptr) << container;
    }
}

TEST(PackageManager, TablesAreTakenOverWithTheirDefaults) {
    GameData data;
    loadTables(
        data,
        {{"EquipData",
          R"(<content typeId="1" Name="a" Profession="法师" Sex="0" suit_id_1="9" NewnessUseTimes="0"/>
        <content typeId="2" Name="b" Profession="法师" Sex="2" suit_id_1="9" PosIndex="38"/>
        <content typeId="3001" Name="c" Sex="1" suit_id_1="9" ZAtcMin="-1" WFangMax="7" WFangMin="3" Luck="2"/>)"},
         {"PackageData",
          R"(<content TypeId="7" Type="4" special_value_1="11" special_value_2="20" IsShowIn="2"/>)"},
         {"GoldIcon",
          R"(<content iconid="10" sectionend="99"/><content iconid="5" sectionstart="50" sectionend="500"/>)"}});
    PackageManager& items = PackageManager::getInstance();
    using Ids = std::vector<int>;
    // Two lists for each of three professions: the even ones for Sex 1, the odd ones for Sex 0.
    // Type 1 is in list 3 only, type 2 with Sex 2 in both lists of its profession, 2 and 3, and
    // 3001, which names no profession, in 0, 2 and 4.
    EXPECT_EQ(items.FindOutSuitData(9)->typeIds,
              (std::array<Ids, 6>{{{3001}, {}, {2, 3001}, {1, 2}, {3001}, {}}}));
    EXPECT_EQ(items.FindOutSuitData(9)->names[3], (std::vector<std::string>{"a", "b"}));
    // The row says 0, which is raised to 1.
    EXPECT_EQ(items.getEquipTypeData(1).NewnessUseTimes, 1);
    // Despite its sound this is no yes or no: it returns the row's PosIndex.
    EXPECT_EQ(items.IsColoutEquip(2), 38);
    // A type without a row gets a record that carries the asked id and defaults for the rest.
    const EquipTypeData& unknown = items.getEquipTypeData(123);
    EXPECT_EQ(
        std::tuple(unknown.typeId, unknown.PosIndex, unknown.IsShowBottomModel, unknown.baseAttributes[18]),
        std::tuple(123, -1, 1, -1));
    EXPECT_EQ(items.getItemTypeData(123).CD, 3000);
    EXPECT_EQ(items.getItemTypeData(7).IsShowIn, 0);
    EXPECT_EQ(items.getDropIconForID(7), "6000100041");
    // 60 lies between 50 and 500. The row for icon 10 stands first but has no sectionstart, and it
    // isn't chosen.
    EXPECT_EQ(items.getGoldIconByNum(60), "5");
    // Beyond the last section. Cut to 32 bits it would be 1, so the number has to be compared in
    // full.
    EXPECT_EQ(items.getGoldIconByNum(0x1'0000'0001), "");
    EXPECT_EQ(items.GetLevelUpGemID(10), Ids{2001});
    EXPECT_EQ(items.GetLevelUpGemID(11), Ids{7});
    EXPECT_EQ(items.GetNextSculptureData(0), nullptr);
    EXPECT_EQ(items.GetNextSculptureData(1)->id, 1);

    ItemDataInfo shown;
    items.TranslationGoodsDataWithTypeID(3001, shown, 4);
    EXPECT_EQ(shown.m_nLuck, 2);
    EXPECT_EQ(shown.m_arrEquipAtt[0].m_nType, 34) << "what is negative is left out";
    // The 7 is the row's WFangMax, which arrives here as type 13.
    EXPECT_EQ(std::pair(shown.m_arrEquipAtt[5].m_nType, shown.m_arrEquipAtt[5].m_n64Value),
              std::pair(13, int64_t{7}));
}

TEST(ShopMgr, PricesFollowTheCoefficients) {
    GameData data;
    PackageManager& items = PackageManager::getInstance();
    ItemDataInfo wine = makeItem(EICT_Bag, 0, 1, 1008, 3);
    wine.m_nUseTimes = 2;
    EXPECT_EQ(items.GetSellShopPrice(&wine, false), 3 * 23);
    // Halved and rounded down for each piece before the count is applied: 23 / 2 = 11, times 3 is
    // 33, whereas half of 69 would be 34.
    EXPECT_EQ(items.GetSellShopPrice(&wine, true), 3 * 11);
    EXPECT_EQ(items.GetSecondHandTypePrice(1008), 25);
    EXPECT_EQ(items.GetSecondHandTypePrice(99), 0);

    ItemDataInfo sword = makeItem(EICT_Bag, 0, 1, 3001);
    sword.m_nEquip = ERK_Equip;
    sword.m_nUseTimes = 605;
    sword.m_nLuck = -3;
    sword.m_arrEquipAtt[0] = {34, 100};
    sword.m_arrEquipAtt[5] = {34, 7};
    sword.m_arrEquipAtt[6] = {33, 50};
    // The parts add up to 290, and the flag halves that to 145.
    EXPECT_EQ(items.GetSellShopPrice(&sword, true), (150 + 70 + 30 + 40) / 2);
    EXPECT_EQ(items.GetSecondHandTypePrice(3001), 150 + 50 + 100);
    // The largest value there is, times 100 pieces: the sum must be limited before it is
    // multiplied, or it would overflow and could turn negative.
    sword.m_arrEquipAtt[5].m_n64Value = INT64_MAX;
    sword.m_nNum = 100;
    EXPECT_GT(items.GetSellShopPrice(&sword, false), 0);
}

TEST(ShopMgr, TheCatalogueComesFromTheTables) {
    GameData data;
    loadTables(
        data,
        {{"Shop", R"(<content shopid="1" name="first" page1name="A" page3name="B\nC" usedSaleList="5#2x"/>
                                  <content shopid="1" name="second" usedSaleType="1"/>)"},
         {"ShopItem", R"(<content id="1" shopid="7" itemid="1001" sellprice="9" page="2"/>)"},
         {"Miscellaneous", R"(<content id="25" data="20#x|30"/><content id="27" data="61#5|62"/>)"}});
    const ShopMgr& shops = ShopMgr::getInstance();
    // The missing page2name leaves no gap in the list, and the backslash and n in the raw string
    // become a real line break. The second row with the same shopid doesn't take the pages away.
    EXPECT_EQ(shops.get_shop_data(1)->m_vecPageName, (std::vector<std::string>{"A", "B\nC"}));
    // The list is split at "#", and "2x" still counts as 2.
    EXPECT_TRUE(shops.InSellType(1, 2));
    EXPECT_FALSE(shops.InSellType(1, 3));
    // Shop 7 has no row among the shops above. Its goods alone are enough to create it.
    EXPECT_EQ(shops.get_shop_data(7)->m_vecGoods.at(0).m_dwPrice, 9u);
    // "|" separates the entries, and of each only the number before a "#" counts: "20#x|30" gives
    // 20 and 30, "61#5|62" gives 61 and 62.
    const tagShopPriceCoef& prices = shops.GetShopPriceCoefficient();
    EXPECT_EQ(std::tuple(prices.m_fAttrCoefA, prices.m_fAttrCoefB, prices.m_fSellRate),
              std::tuple(20.f, 30.f, 0.5f));
    EXPECT_EQ(prices.m_vecAttrIdsB, (std::vector{61, 62}));
}
