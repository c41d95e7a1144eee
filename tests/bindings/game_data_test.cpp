// What scripts learn about the game and ask of it, subject by subject.
#include <gmock/gmock.h>
#include <sys/stat.h>

#include <filesystem>

#include "base/clock.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/remote_role_state_mgr.h"
#include "lua/native.h"
#include "map/map_manager.h"
#include "render/effect_font_manager.h"
#include "resource/down_load_manager.h"
#include "social/chat_mgr.h"
#include "support/exchanges.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"
#include "world/world.h"

using testing::HasSubstr;

namespace {

// `Pick(record, "a b")` answers some fields.
constexpr const char* helpers = R"(
    for _, functions in pairs{QX_DATA, QX_SYS, QX_UI} do
        for name, f in pairs(functions) do _G[name] = f end
    end
    function Pick(record, keys)
        local values = {}
        for key in keys:gmatch("%S+") do values[#values + 1] = record[key] == nil and "missing" or record[key] end
        return unpack(values)
    end
    function Count(record)
        local count = 0
        for _ in pairs(record) do count = count + 1 end
        return count
    end
    Frame = WndCreateWnd(AttachPartent, "Frame", "", 0, 0, 300, 300))";

// Lets scripts read and change items, map, role, chat, guild and team, and compares their answers
// as plain text. start() builds the world and makes the functions of QX_DATA, QX_SYS and QX_UI
// global, given() feeds in server messages, and check() runs calls in order and compares each
// answer with the tips and requests it caused. State carries over between the rows of a test, so
// their order matters. Rows for the game's tables are written before start().
class GameScripts : public Exchanges {
protected:
    // A call, and its results followed by the tips and requests that came of it.
    struct Call {
        // An empty result means that the call returned nothing and caused nothing. Strings are
        // shown in quotes and numbers without, so '7' and 7 differ. Lua cuts each call in a list
        // to one value except the last, so a call without a result shows as nil in front and as
        // nothing at the end.
        std::string code, result = "";
    };

    // Writes Miscellaneous afresh from the sandbox, so rows that a test added to that table
    // beforehand would be lost.
    void start() {
        std::string limits = sandboxTable("Miscellaneous");  // anybody may talk at any time
        replace_str(limits, "</root>",
                    R"(<content id="20" data="1#a|0#a|1#a|0#a|1#a|0#a|1#a|0#a|1#a|0#a|1#a|0#a"/></root>)");
        program.write("upd/xml/Miscellaneous.xml", limits);
        Exchanges::start({});
        openScriptWindow("Trial")->setVisible(true);
        // The helpers create Frame inside AttachPartent, so the script window is opened first.
        run(helpers);
    }
    static std::string sandboxTable(const std::string& name) {
        return engine::Files::getInstance().readText(sourceFolder() + "/sandbox/data/xml/" + name + ".xml");
    }
    // Starts from the sandbox's table each time, so a second call for the same table drops the
    // rows of the first. Put all rows of one table into one call.
    void addRows(const std::string& table, const std::string& rows) {
        std::string text = sandboxTable(table);
        replace_str(text, "</root>", rows + "</root>");
        program.write("upd/xml/" + table + ".xml", text);
    }
    // outcome() is called only to empty what the messages caused, so that the next call() shows
    // its own tips and requests and no earlier ones.
    void given(const std::string& messages) {
        hear(messages);
        outcome();
    }

    std::string call(const std::string& code) { return outcome(evaluate(code)); }
    // A failing row does not stop the others, but later rows may build on what it should have
    // changed.
    void check(const std::vector<Call>& calls) {
        for (const Call& step : calls) EXPECT_EQ(call(step.code), step.result) << step.code;
    }

    // The name must belong to an item control directly inside Frame: neither the lookup nor the
    // cast is checked.
    static QXItemNode& slot(const std::string& name) {
        return *static_cast<QXItemNode*>(CppLua::getInstance().GetNode("Trial", "Frame," + name));
    }
    // The chat request as outcome() prints it. The words follow a prefix with the role's level,
    // which is 1 here. CEscape writes Chinese characters as octal bytes, the way protobuf prints
    // them. A target is given only for whispers, on channel 1.
    static std::string said(int channel, const std::string& words, int target = 0) {
        return engine::format(
            R"*(1051(dw_destroleid: %d by_channel: %d by_autoreply: 0 n_tag: %d w_info: "%s"))*", target,
            channel, player().getRoleTypeWithSex(), google::protobuf::CEscape("(Lv:1)[|]" + words).c_str());
    }

    // A serial that no Lua number holds.
    static constexpr int64_t sword = 9007199254740993;
    // Of five bag slots 2 and 4 are free, and of three in storage 0 and 2. The bag holds type 1001
    // twice, 7 unbound and 9 bound, and storage another 50. Containers 5 and 16 are worn
    // equipment; scripts add 100 to an index in the second, so its slot 3 is 103.
    static constexpr const char* possessions = R"(
ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: 5 n_storesize: 3
        s_itemdata {econtype: 1 n16index: 0 n64_serial: 11 dw_data_id: 1001 dw_num: 7}
        s_itemdata {econtype: 1 n16index: 1 n64_serial: 12 dw_data_id: 1001 dw_num: 9 bybind: 2}
        s_itemdata {econtype: 4 n16index: 1 n64_serial: 13 dw_data_id: 1001 dw_num: 50}
        s_equipdata {item_info {econtype: 1 n16index: 3 n64_serial: 9007199254740993 dw_data_id: 3001 dw_num: 1}}
        s_equipdata {item_info {econtype: 5 n16index: 2 n64_serial: 15 dw_data_id: 3006 dw_num: 1}}
        s_equipdata {item_info {econtype: 16 n16index: 3 n64_serial: 16 dw_data_id: 3004 dw_num: 1}})";

    PackageManager& items = PackageManager::getInstance();
};

}  // namespace

TEST_F(GameScripts, ReadItems) {
    // The key name 12 is also the serial of a stack in the bag, which shows what a text means
    // first. The period of 90061 seconds is one day, one hour, one minute and one second.
    addRows("PackageData", R"(<content TypeId="7" KeyName="12" period="90061" ServerType="4"/>)");
    // The second attribute is left out on purpose: the third keeps its place 3 in the answer,
    // while TotalCount is 2.
    addRows("EquipSuitData",
            R"(<content SuitID="2" SuitNeedCount_1="2" SuitAttriName_1="8" SuitAttriValue_1="5"
                                         SuitNeedCount_3="4" SuitAttriName_3="9" SuitAttriValue_3="6"/>)");
    start();
    given(possessions);
    given(
        R"(ID_COMMAND_ITEM_CUSTOM_VAR_LOAD item_id: 11 var_list_ {sz_key: "k" dw_value: 5000000000 sz_value: "v" itemserial_id: 11})");
    // The fields are set on the manager's own record, so the getters below see them without any
    // message. Every value differs from its neighbours, so a getter that reads the wrong field
    // fails.
    ItemDataInfo& item = *items.getItemWith64(sword);
    item.m_n64CostValue = 5000000000, item.m_nCostType = 2, item.m_nUseTimes = 3,
    item.m_nConsolidateLevel = 4;
    item.m_nQuality = 5, item.m_nRating = 6, item.m_nLuck = 7, item.m_eCreateMode = 8, item.m_nHoleNum = 2;
    // 0xF0000000 does not fit a signed 32-bit number and must come back as 4026531840.
    item.m_gainTime = 0xF0000000, item.m_n64LeftTime = 9, item.m_n64OwnerId = 10, item.m_strOwnerName = "Ann";
    // The negative monster ID is answered as an unsigned 32-bit number, 4294967294.
    item.m_nMonsterId = -2, item.m_nDropTime = 11, item.m_nMapId = 12, item.m_n64RoleId = 13;
    item.m_strRoleName = "Bob", item.m_arrHoleGemId = {21, 0, 0, 0, 25};
    // Two normal attributes share type 33, in the first and the last place asked for; a search by
    // type answers the first, value 1. Type 8 is only among the special ones, so the search for
    // normal attributes gives 0.
    item.m_arrEquipAtt[0] = {33, 1}, item.m_arrEquipAtt[154] = {33, 2}, item.m_arrSpecialAtt[5] = {8, 70};
    // The serial goes in as text, because as a Lua number it would be rounded to its even
    // neighbour.
    run("S = '9007199254740993'");
    // Places of stones and attributes count from 1, so 0 is empty. Text is read as a number up to
    // the first odd character: '  12x' is 12. Item_GetNum tries key names before serials, so '12'
    // counts type 7 and finds none, while '13' is the stack of 50. The 16 of type 1001 are 7 and 9
    // in the bag, without storage. The packed time is 29 February of year 24, and the period leads
    // to 1 March, 1:01:01. Index 65538 must not wrap round to 2.
    check({
        {"Item_GetType(S), Item_GetTypeID(S), Item_GetIndex(S), Item_GetContainerType(S)", "1 3001 3 1"},
        {"Item_GetUseTimes(S), Item_GetConsolidateLevel(S), Item_GetQuality(S), Item_GetPower(S)", "3 4 5 6"},
        {"Item_GetLuck(S), Item_GetCreateMode(S), Item_GetOpenHoleCount(S)", "7 8 2"},
        {"Item_GetBind('11'), Item_GetBind('  12x'), Item_GetIndex('abc'), Item_GetServerType(0)",
         "false true -1 -1"},
        {"Item_GetCost(S), Item_GetCost()", "{CostType=2 CostValue='5000000000'} {CostType=0 CostValue='0'}"},
        {"Item_GetTime(S), Item_GetOwnerID(S)", "{GetTime=4026531840 LeftTime=9} {ID='10' Name='Ann'}"},
        {"Item_GetDropInfo(S)",
         "{DropTime=11 FromMonsterID='4294967294' MapID=12 RoleID='13' RoleName='Bob'}"},
        {"Item_GetDropInfo()", "{DropTime=0 FromMonsterID='0' MapID=0 RoleID='0' RoleName=''}"},
        {"Item_GetStoneID(S, 0), Item_GetStoneID(S, 1), Item_GetStoneID(S, 5), Item_GetStoneID(S, 6)",
         "0 21 25 0"},
        {"Item_GetNorAttri(S, 155), Item_GetNorAttri(S, 156)", "{Type=33 Value='2'} {Type=-1 Value='0'}"},
        {"GetItemEntityPropByGUID(S, 33), GetItemEntityPropByGUID(S, 8)", "'1' '0'"},
        {"Item_GetHGAttriWithIndex(S, 6), Item_GetHGAttriWithIndex(S, 0)",
         "{AttriType=8 AttriValue='70'} {AttriType=-1 AttriValue='0'}"},
        {"Item_GetHGAttriWithType(S, 8), Item_GetHGAttriWithType(S, 33)", "'70'"},
        {"Item_GetOneCustomData(11, 'k'), Item_GetOneCustomData(11, 'x')",
         "{dw_value='5000000000' sz_key='k' sz_value='v'}"},
        {"Item_GetOneCustomData2(12, 'k')", "{dw_value='0' sz_key='k' sz_value=''}"},
        {"Item_GetNum('hp_small'), Item_GetNum('13'), Item_GetNum('12'), Item_GetNumWithType(1001)",
         "16 50 0 16"},
        {"Item_GetDataWithEquipIndex(2), Item_GetDataWithEquipIndex(103)",
         "{ItemID='15' ItemTypeID=3006 Type=1} {ItemID='16' ItemTypeID=3004 Type=1}"},
        {"Item_GetDataWithEquipIndex(65538), Item_GetDataWithItemCtrl(Frame)",
         "{ItemID='0' ItemTypeID=0 Type=0} {ItemID='0' ItemTypeID=0 Type=0}"},
        {"Item_GetEquipLeftTime(7, 24 * 2^26 + 2 * 2^22 + 29 * 2^17)",
         "{Day=1 Hour=1 Min=1 Month=3 Second=1 Year=24}"},
        {"Item_GetEquipLeftTime(1001, 5)", "{Day=-1 Hour=-1 Min=-1 Month=-1 Second=-1 Year=-1}"},
        {"Item_GetEquipPos(3006), Item_GetEquipPos(5), Item_GetCD(1001)", "2 -1 {CurCD=0 ItemCD=500}"},
        {"Item_GetSuitListByEquipID(3001)",
         "{SuidID=1 SuitName='新兵套装' TotalCount=2 hadcount=1 "
         "suitlist={{have=false name='青铜剑'} {have=true name='铁甲'}}}"},
        {"Item_GetSuitListByEquipID(3001, false).hadcount, Item_GetSuitListByEquipID(5)",
         "0 {TotalCount=0 hadcount=0}"},
        {"Item_GetSuitAttriList(2), Item_GetSuitAttriList(9)",
         "{Attrilist={{iActNeedCount=2 iAttriType=8 iAttriValue=5} 3={iActNeedCount=4 iAttriType=9 "
         "iAttriValue=6}} TotalCount=2} {TotalCount=0}"},
    });
}

TEST_F(GameScripts, WorkTheBag) {
    start();
    given(possessions);
    // Bag_GetBagItemWithIndex counts from 1, but the iIndex of Bag_GetAllItemID from 0. In
    // Bag_FindTempItem an empty iBind does not filter, and lists such as '5,1001' match if one
    // entry does. With iAllBag free slots are answered as 0: four entries and 196 more make 200,
    // however few slots are open.
    check({
        {"Bag_GetBagItemWithIndex(1), Bag_GetBagItemWithIndex(0)",
         "{IconType=0 TypeID=1001 uServerID='11'} {IconType=0 TypeID=0 uServerID='0'}"},
        {"Bag_GetEquipItemWithIndex(103), Bag_GetBagItemWithServerID('13').TypeID",
         "{IconType=1 TypeID=3004 uServerID='16'} 1001"},
        {"Bag_GetBagItemWithTypeID(1001).uServerID, Bag_GetBagItemWithTypeID(1001, 2).uServerID",
         "'11' '12'"},
        {"Bag_GetAllItemID()",
         "{{iIndex=0 iItemID='11'} {iIndex=1 iItemID='12'} {iIndex=3 iItemID='9007199254740993'}}"},
        {"Bag_GetOpenCount(), Bag_GetEmptyPos(), Storage_GetEmptyPos(), Bag_GetAllItemWeight()",
         "5 2 0 {iCurWeight=21 iMaxWeight=1000}"},
        {"Bag_FindTempItem{iBind = '0'}, Bag_FindTempItem{iNeedType = 0, iBind = ''}",
         "'11#9007199254740993' '11#12'"},
        {"Bag_FindTempItem{iNeedType = 1, EquipPart = '1,3'}, Bag_FindTempItem{FindItem = '5,1001', iBind = "
         "1}",
         "'' '12'"},
        {"Bag_FindTempItem{ItemKey = 'x,bronze_sword'}, Bag_FindTempItem{iForbiddenConsign = 1}",
         "'9007199254740993' ''"},
        {"Bag_FindTempItem{iAllBag = 1} == '11#12#0#9007199254740993' .. ('#0'):rep(196)", "true"},
    });

    // Without a wanted slot the first free one is taken: 0 in storage, 2 in the bag.
    // Bag_PutInSeniorStorage gets slot 2 as asked, but for the occupied slot 1 it falls back to 0.
    const std::pair<const char*, const char*> moves[] = {
        {"Bag_PutInStorage(0)", "e_contypesrc: 1 n64_serial: 11 e_contypedst: 4 n_posdst: 0"},
        {"Bag_PutInSeniorStorage(1, 1)", "n64_serial: 12 e_contypedst: 4 n_posdst: 0"},
        {"Bag_PutInSeniorStorage(1, 2)", "n64_serial: 12 e_contypedst: 4 n_posdst: 2"},
        {"Storage_PutInBag(1)", "e_contypesrc: 4 n64_serial: 13 e_contypedst: 1 n_posdst: 2"},
        {"Bag_SplitItem(0, 4, 3)", "n64_serial: 11 n_num: 3 n_posdst: 4"},
        {"Bag_EquipTakeOff(2)", "n64_serial: 15"},
    };
    for (const auto& [code, request] : moves) {
        // Each move starts from the same possessions, so the slots named above hold for every row.
        given(possessions);
        EXPECT_THAT(call(code), HasSubstr(request)) << code;
    }
    given(possessions);
    // With two slots the bag is full, so nothing can come back from storage or from the body.
    // Storage has only three slots, so 4 is refused, and 65536 must not wrap round to slot 0,
    // where serial 11 lies.
    items.setConSize(EICT_Bag, 2);
    check({{"Storage_PutInBag(1)"},
           {"Bag_EquipTakeOff(2)"},
           {"Bag_PutInSeniorStorage(0, 4)"},
           {"Bag_PutInStorage(65536)"}});

    // Lets any pause from before run out, so that the first sorting is allowed.
    play(5.2f);
    outcome();
    EXPECT_THAT(call("Storage_SortOut()"), HasSubstr("(e_contype: 4"));
    // Bag and storage share one pause: four seconds after storage was sorted, the bag is still
    // refused. After 1.2 more, 5.2 in all, it is allowed, so the refused try did not start the
    // pause again.
    play(4);
    outcome();
    check({{"Bag_SortOut()", "tip(请稍后进行整理)"}});
    play(1.2f);
    EXPECT_THAT(call("Bag_SortOut()"), HasSubstr("(e_contype: 1"));
}

// A new stack is normally announced as a gain. After a split the same message only brings the part
// that was split off, so it stays silent. The table holds the calls that must not silence it,
// because they split nothing.
TEST_F(GameScripts, OnlyASplitSilencesTheNextNewStack) {
    start();
    listen("UPDATE_IEC_MSG");
    // The server's refusal: serial 11 stays on slot 0 with all its 7, so the split that was
    // waiting is over.
    const std::string refused =
        "ID_COMMAND_Package_ChangeItemPosInSameCon e_contype: 1 n64_serial_1: 11 n_posdst_1: 0 n_num_1: 7\n";
    const struct {
        const char* code;
        bool isTargetLocked, isGain;
        std::string answer = "";
    } cases[] = {
        {"Bag_SplitItem(0, 4, 3)", false, true, refused}, {"Bag_SplitItem(0, 2, 3)", false, false},
        {"Bag_SplitItem(0, 0, 3)", false, true},          {"Bag_SplitItem(0, 1, 3)", true, true},
        {"Bag_SplitItem(0, 1, 3)", false, true},          {"Bag_SplitItem(0, 2, 7)", false, true},
        {"Bag_SplitItem(0, 2, 0)", false, true},
    };
    for (const auto& [code, isTargetLocked, isGain, answer] : cases) {
        // Clears what the last case left, so that its new stack on slot 2 does not stand in the
        // way.
        items.ClearAllItem();
        given(possessions);
        // The lock comes after given(), which puts the items in place, and before the call that
        // must notice it.
        if (isTargetLocked) items.lockItemByIndex(EICT_Bag, 1, false);
        call(code);
        // The refusal, if there is one, arrives before the new stack, as it must end the waiting
        // split first.
        hear(answer +
             "ID_COMMAND_Package_AddNewItem s_item {econtype: 1 n16index: 2 n64_serial: 17 dw_data_id: 1001 "
             "dw_num: 3}");
        EXPECT_EQ(heard(), isGain ? "UPDATE_IEC_MSG(AddItem,小瓶红药水,3)" : "") << code;
    }
}

TEST_F(GameScripts, FillSlotsAndOfferBetterEquipment) {
    start();
    given(possessions);
    // Held() reads what the control shows now, or with 1 what it showed before.
    run("S = ItemCtrlCreate(Frame, 'S', '', 0, 0, 60, 60)"
        "function Held(previous) return Item_GetDataWithItemCtrl(S, previous).ItemID end");
    CppLua::getInstance().AddItemCD(1001, getCurSysTime() + 400);
    // Box 1 is the bag's slot 1, counted from 0, which holds serial 12. Its type 1001 is cooling
    // down since the line above, and the control must take that over.
    check({{"ItemCtrlSetBoxID(S, 1), Bag_UpdateOneItem(S), Held(), Item_IsMyEquip(S)", "nil nil '12' 0"}});
    EXPECT_TRUE(slot("S").IsInCD());
    // A negative index changes nothing, so 13 stays. Storage slot 0 is free, so the control is
    // emptied. Index 3 is past the three open slots and blocks the control instead.
    check({
        {"P_StorageUpdateItem(S, 1), Held(), Held(1)", "nil '13' '12'"},
        {"P_StorageUpdateItem(S, -1), Held(), P_StorageUpdateItem(S, 0), Held()", "nil '13' nil '0'"},
        {"P_StorageUpdateItem(S, 3)"},
    });
    EXPECT_TRUE(slot("S").IsBlock());
    given(
        "ID_COMMAND_Package_AddNewItem s_item {econtype: 2 n16index: 1 n64_serial: 17 dw_data_id: 1002 "
        "dw_num: 1}");
    // The box number is still 1; only the container decides that the control now shows serial 17
    // and not 12.
    slot("S").setConType(EICT_Bag2);
    check({{"Bag_UpdateThisItem(S), Held()", "nil '17'"}});
    run("ItemCtrlSetBoxID(S, 103) Bag_SetEquipItemCtrl(S) Bag_UpdateThisItem(S)");
    check({{"Held(), Item_IsMyEquip(S)", "'16' 1"}});
    // Stands in for the role window's script, to catch the warning text. Bag_EquipUpdate refreshes
    // the bound controls and reports worn-out equipment, here none, so the text is empty.
    run("RoleHead = {UpdateEquipDurable = function(text) Warning = text end}"
        "ItemCtrlSetBoxID(S, 2) Bag_BindEquipItemCtrl(Frame, S) Bag_EquipUpdate()");
    check({{"Warning", "''"}});
    // The same item no longer counts as the own equipment once the control belongs to another
    // role.
    slot("S").setOtherRoleID(7);
    check({{"Held(), Item_IsMyEquip(S)", "'15' 0"}, {"NewEquip_GetData()"}, {"NewEquip_Change()"}});

    player().setLevel(50);
    // Offers the sword as better equipment. The offer is good for one change: NewEquip_Change
    // sends the request and clears it, so the last query finds nothing.
    items.AddNewEquipInfo(sword);
    outcome();
    check({{"NewEquip_GetData()", "{ID='9007199254740993' Name='青铜剑'}"}});
    EXPECT_THAT(call("NewEquip_Change()"), HasSubstr("9007199254740993"));
    check({{"NewEquip_GetData()"}});
}

TEST_F(GameScripts, SeeTheMapAndItsCreatures) {
    addRows("Avatar", R"(<content id="2" ShowLevel="50"/>)");
    start();
    // Distance is the larger of the two axes: 5 at 9,-9 is still near, 4 at 10,0 is not. 2 and 3
    // are equally far away, and 2 is expected first although 3 was added earlier. 1 is dead and
    // must be left out.
    addMonster(5, {9, -9});
    addMonster(4, {10, 0});
    addMonster(3, {2, 1}, 3002);
    addMonster(2, {-1, 2});
    addMonster(6, {0, 0});
    addMonster(1, {1, 0});
    addPlayer(7, {3, 3});
    addNpc(8, {1, 1});
    role(1)->setAttribute(Attribute::hp, 0);
    // More than its maximum of 50: the raw value is answered as 70, but Player_GetFindOutRoleHP
    // cuts it to 50.
    role(3)->setAttribute(Attribute::hp, 70);
    role(3)->setNameColor(0x102030);
    role(3)->setName("Grey\nWolf");
    given(
        "ID_COMMAND_Role_AddBuffer dw_roleid: 7 s_buff {dw_bufftypeid: 1020301 n_persisttimeleft: 900 "
        "n_maxpersisttime: 1000}");
    // A query for the wrong kind of creature, as Map_GetMonsterData for player 7, answers an empty
    // record and not nil, so scripts can read its fields without checking. Map_GetMapNPCData minds
    // upper and lower case. The near players leave out the own role, yet Player_GetNearPlayerData
    // finds it by its ID. The colour 1056816 is 0x102030.
    check({
        {"Map_GetCurID(), Map_GetIDWithKey('1002'), Map_GetName(1002), Map_GetMapNPCData('Name')",
         "1001 1002 '落叶林' '青石镇'"},
        {"Map_GetMapInfo()",
         "{BGM='501' NormalSceneType=1 canPk=0 dieBagDrop=0 dieEquipDrop=0 killIsPk=0 mapcopy='1001' "
         "mapid='1001' "
         "mapname='青石镇' mapquestcontact='' maptype=0 plateid=0 raid=1 scenemoveinfoid=0 showother=1}"},
        {"Map_GetMapNPCData('NPCNum') == #Map_GetMapNPCData('NPCList'), Map_GetMapNPCData('npclist')",
         "true"},
        {"Map_GetMonsterID(), Player_GetNearPlayerID()", "{MonsterID={'6' '2' '3' '5'}} {PlayerID={'7'}}"},
        {"Pick(Map_GetMonsterData('3'), 'ID Face Level hp maxHp')", "'3' '6000300004' 1 '70' '50'"},
        {"Map_GetMonsterData('3').Name == 'Grey\\nWolf', Player_GetFindOutRoleInfo(3).Name == 'Grey\\nWolf'",
         "true true"},
        {"Map_GetMonsterData('7')", "{Face='' ID='0' Level=0 Name='' hp='0' maxHp='1'}"},
        {"Pick(Player_GetNearPlayerData(7), 'ID Name Level hp maxHp GuildID')", "'7' '白露' 3 '150' '200' 0"},
        {"Player_GetNearPlayerData(500001).Name, Player_GetNearPlayerData(3).maxHp", "'青岚' '1'"},
        {"Player_GetNearPlayerBuffNum(7), Pick(Player_GetNearPlayerOneBuff(7, 0), 'BuffID Forerver')",
         "1 1020301 0"},
        {"Player_GetNearPlayerOneBuffByID(7, 1020301).BuffID, Player_GetNearPlayerOneBuff(7, 1)",
         "1020301 {AddTime=0 BuffID=0 Forerver=0 LeftTime=0 MaxTime=0}"},
        {"Pick(Player_GetFindOutRoleInfo(3), 'RoleID ShowType Npc LineHp Color')",
         "'3' 2 0 '5000000000' 1056816"},
        {"Player_GetFindOutRoleInfo(2).ShowType, Pick(Player_GetFindOutRoleInfo(8), 'ShowType Npc LineHp')",
         "3 1 1 '0'"},
        {"Player_GetFindOutRoleInfo(7).Face == tostring(Player_GetNearPlayerData(7).EType)", "true"},
        {"Player_GetFindOutRoleInfo(9)",
         "{Color=0 Face='' Level=0 LineHp='0' Name='' Npc=0 RoleID='0' ShowType=0}"},
        {"Player_GetFindOutRoleHP(3), Player_GetFindOutRoleHP(8)",
         "{HP='50' MP='0' MaxHP='50' MaxMP='0'} {HP='100' MP='100' MaxHP='100' MaxMP='100'}"},
        {"Chat_GetAroundPlayerNameAndID(), Chat_GetPlayerIDWithName('白露')",
         "{{PlayerID='7' PlayerName='白露'}} '7'"},
        {"Team_GetNearPlayerCount(), Team_GetNearPlayerInfo(0), Team_GetNearPlayerInfo(1)",
         "1 {ClassEx=2 GuildName='' Level=3 Name='白露' RoleID='7' Sex=0}"},
    });
    // Only asks the server; the details below are there once the next message has answered.
    EXPECT_THAT(call("Player_LookRoleAllInfo('7', '白露')"), testing::StartsWith("2220("));
    given(
        R"(ID_COMMAND_Role_GetRoleEquipInfo dw_role_id: 7 level: 3 att_value: [4, 5] guild_name: "g" fight_value: 60
             avatar {dw_hairmdlid: 8 dw_sex: 1 dw_class: 2}
             equip_list {item_info {econtype: 5 n16index: 2 n64_serial: 70 dw_data_id: 3006}})");
    // Lets Pick() read the other player's details by key; an unknown key such as 'id' gives nil
    // and shows as missing.
    run("Other = setmetatable({}, {__index = function(_, key) return (Player_LookRoleGetOtherInfo(key)) "
        "end})");
    // Attributes count from 0, so 1 is the second value, 5. GetSuitListByEquipID with false counts
    // the equipment of the player looked at, who wears 3006, so one piece is there.
    check({
        {"Pick(Other, 'ClassType Sex Hair Power ID Name Level GuildName id')",
         "2 1 8 60 '7' '白露' 3 'g' 'missing'"},
        {"Player_LookRoleGetOneAttr(1), Player_LookRoleGetOneAttr(125), Player_LookRoleGetOtherInfo('')",
         "'5' '0' 0"},
        {"Player_LookRoleGetEquipID(2), Player_LookRoleGetEquipID(0), GetSuitListByEquipID(3001, "
         "false).hadcount",
         "'70' '0' 1"},
    });

    // Script coordinates count rows from the other end: 30 - 1 - 16 = 13.
    run("P_GotoPointPos(23, 16)");  // of 30 rows
    EXPECT_TRUE(program.until([] { return player().getMapTitlePoint() == ZVMapPoint(23, 13); }));
}

TEST_F(GameScripts, KnowTheOwnRole) {
    start();
    // Each attribute holds its own number above five billion, so an answer shows which one was
    // read and that it was not cut to 32 bits: Luck gives 61 and Power 34.
    for (int id = 12; id <= 122; ++id) player().setAttribute(id, 5000000000 + id);
    // Set after the loop, which could otherwise overwrite it.
    player().setAttribute(Attribute::battleMode, 3);
    for (int kind = 0; kind < ECT_Count; ++kind) items.setCoin(kind, 100 + kind);
    // Health falls from 200 to 150 and mana from 100 to 90. Type 8 arrives too, but is not among
    // the changes expected below.
    given(R"(ID_COMMAND_WORD_MutipleRoleAttChange n_num: 3 s_attvalue {e_type: 11 n_value: 90}
               s_attvalue {e_type: 8 n_value: 200} s_attvalue {e_type: 9 n_value: 150}
             ID_COMMAND_ROLE_CUSTOM_VAR_LOAD role_id: 500001 var_list_ {sz_key: "k" dw_value: 4 sz_value: "v"}
             ID_COMMAND_UPDATE_ACTIVITY_COUNT list_ {activity_id: 9 activity_count: 2} list_ {activity_id: 4 activity_count: 1})");
    run("Own = setmetatable({}, {__index = function(_, key) return Player_GetSelfOtherAttri(key) end})");
    // The changes are listed by type, 9 before 11, though they arrived the other way round;
    // activities likewise by ID. PK_MODE holds the mode, while BattleMode in the same record stays
    // 0. MapPos counts rows from the other end, so row 15 of 30 is 14. An unknown mode 8 answers
    // 0, and the mode already set answers 1 without a request.
    check({
        {"Count(Player_GetSelfAllAttri())", "88"},
        {"Pick(Player_GetSelfAllAttri(), 'CurLevelExp Sex PK_MODE BattleMode HP Luck RA_ArmorEx_Pct "
         "WalkSpeed')",
         "'30' 1 3 0 '150' '5000000061' '5000000114' '100'"},
        {"Pick(Own, 'Name Id Level Job GuildId GuildName BattleMode Power hp')",
         "'青岚' '500001' 1 0 0 '' 3 '5000000034' 0"},
        {"Pick(Own, 'HP MaxHP MP MaxMP Exp Coin Money BindCoin BindMoney')",
         "'150' '200' '90' '100' '30' '100' '101' '102' '103'"},
        {"Own.MapPos, Own.MapTruePos", "{PosX=20 PosY=14} {PosX=20 PosY=15}"},
        {"Player_GetSelfCoinInfo()", "{BJinBi='102' BYuanBao='103' JinBi='100' YuanBao='101'}"},
        {"Player_GetSelfChangeAttr(), Player_GetSelfOneAttri(9)",
         "{{Type=9 Val='-50'} {Type=11 Val='-10'}} '150'"},
        {"Player_GetSelfOneCustomData('k'), Player_GetSelfOneCustomData('x')",
         "{dw_value='4' sz_key='k' sz_value='v'}"},
        {"Activity_GetAllData(), Activity_GetOneData(9), Activity_GetOneData(1)",
         "{{ActivityID=4 LeftCount=1} {ActivityID=9 LeftCount=2}} 2 0"},
        {"Player_GetHadHeadID(), Player_GetHadFootPrintID()", "{HeadID={0}} {FootID={0}}"},
        {"Player_SetSelfBattleMode(8), Player_SetSelfBattleMode(3), Player_IsLockMode()", "0 1 false"},
    });
    EXPECT_THAT(call("Player_SetSelfBattleMode(7)"), testing::StartsWith("1 1047("));
    // From here the mode is locked: the call answers 0, and the notice is looked for on the
    // screen.
    player().SetBuffFreedonMode(false);
    check({{"Player_SetSelfBattleMode(2), Player_IsLockMode()", "0 true"}});
    EXPECT_TRUE(program.isShown("模式已被锁定"));

    // Only the number 1 switches a health display on; 0, 2 and true do not. The kinds 2 and 258
    // are both refused: cut to a byte, 258 would be 2.
    run(R"(Player_AddVIPData(1, 'badge', 10, 20) Player_SetHPShow(2, 0, 1, 2, true, 1)
           for _, kind in pairs{2, 20, 258} do
               P_SetCustomHPChange(kind, '6003900070', 1, 0, 0, 0, 0, '', 0, 0, 'kind' .. kind)
           end)");
    const RoleManager& roles = RoleManager::getInstance();
    // The offset is stored with its sign turned.
    EXPECT_EQ(roles.GetVipData(1)->y, -20);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(roles.GetRoleHPShow(2, i), i == 1 || i == 4) << i;
    for (int kind : {2, 20, 258}) {
        EXPECT_EQ(EffectFontManager::getInstance().FindOutActiveChangeType("kind" + std::to_string(kind)),
                  kind == 20 ? 20 : -1);
    }
}

TEST_F(GameScripts, ReadRowsOfTheTables) {
    // The key name is the type ID of another item, to see which of the two wins. Species is 65536
    // + 1 and must come back as 1. The other numbers run from 2 to 6, so that mixed-up columns
    // show.
    addRows("PackageData",
            R"(<content TypeId="7" KeyName="1001" Species="65537" uselv="2" level="3" RightclickUse="4"
                                       IsInterruptFinding="5" iWeight="6" color="{255,8,0}"/>)");
    // Luck is 2^32 + 3, of which only the lower 32 bits are kept: 3.
    addRows("EquipData", R"(<content typeId="7" Luck="4294967299" suit_id_1="4" iBrawn="5"/>)");
    addRows("SkillData", R"(<content ID="7" ICON="square" CircleICON="round"/>)");
    start();
    // A type ID wins over a key name, so '1001' finds hp_small and not type 7. Scripts know some
    // columns by other names: level becomes iItemQuality, RightclickUse becomes iQuickUse, and
    // IsInterruptFinding becomes RightclickUse. A missing item, buff or creature gives a record of
    // defaults, but a missing skill gives 0. A missing text gives its number, '#12'.
    check({
        {"Count(XML_GetPackageDataWithID()), Count(XML_GetEquipDataWithTypeID()), "
         "Count(XML_GetSkillDataWithID(7))",
         "40 35 31"},
        {"Pick(XML_GetPackageDataWithID(7), 'spcialType ItemLevel iItemQuality iQuickUse RightclickUse "
         "Weight')",
         "1 2 3 4 5 6"},
        {"Pick(XML_GetPackageDataWithID('7'), 'color strokecolor')", "'#FF0800' '#FFFFFF'"},
        {"XML_GetPackageDataWithID('1001').KeyName, XML_GetPackageDataWithID('ruby').TypeId",
         "'hp_small' 2003"},
        {"XML_GetPackageDataWithID('none').Type, XML_GetEquipDataWithTypeID('iron_armour').Name",
         "-1 '铁甲'"},
        {"Pick(XML_GetEquipDataWithTypeID(7), 'Luck SuitID Brawn')", "3 4 5"},
        {"XML_GetSkillDataWithID(7).ICON, XML_GetSkillDataWithID(8), XML_GetString(12), XML_GetString(-1)",
         "'round' 0 '#12' ''"},
        {"XML_GetBufferDataWithID(7)",
         "{KeyName='' Show=0 ShowSmallIcon=0 SkillId=0 detail='' icon='' iconmin='' id=7 name=''}"},
        {"Pick(XML_GetCreatureDataWithTypeID(2002), 'ID KeyName')", "2 'npc_smith'"},
        {"XML_GetCreatureDataWithTypeID(-1), P_GetNPCName('7')", "{ID=0 KeyName='' creatureName=''} ''"},
    });
}

TEST_F(GameScripts, Chat) {
    // One banned word is the map's number, to see that links the game builds itself are not
    // censored.
    program.write("upd/xml/BannedWord.xml", R"(<root><content Word="1001"/><content Word="坏人"/></root>)");
    start();
    given(possessions);
    // Code #001 in a text stands for picture 0.
    const std::string face = ChatMgr::getInstance().GetFacePic(0);
    const std::string place =
        "<TouchText;Colour2=#00ff00;Size=18;Name=青石镇 20,14;Type=1;ShowType=1;Pos=1001,20,14;>";
    // A refused message is still remembered, so 'hi' and 'ho' turn up later. In typed text
    // brackets and banned words become asterisks: '<Pos=1001>' gives '*Pos=**', one for each
    // bracket and one for the number. The position sent by the game keeps its brackets and its
    // 1001. Size 18.9 is cut to 18.
    check({
        {"Chat_GetPriChatInfo(), Chat_GetSecretPlayerNameAndID()", "{TalkInfo_1='' TalkInfo_2=''}"},
        {"Chat_SendChatInfo(0, '')", "0"},
        {"Chat_SendChatInfo(2, 'hi')", "0 tip(组队后才能使用该频道)"},
        {"Chat_SendChatInfo(3, 'ho')", "0 tip(拥有行会后才能使用该频道)"},
        {"Chat_GetPriChatInfo()", "{TalkInfo_1='hi' TalkInfo_2='ho'}"},
        {"Chat_SendChatInfo(0, '<Equip=1>')", "0 " + said(0, "*Equip=1*")},
        {"Chat_SendChatInfo(0, '<Pos=1001>#001坏人')", "0 " + said(0, "*Pos=**<Image=" + face + ">*")},
        {"Chat_SendChatInfo(0, '~LUAUI=a')", "0 " + said(0, "~LUAUI=a")},
        {"Chat_SendChatSiLiao('7', '~LUAUI=,,f')", "0 " + said(1, "~LUAUI=,,f", 7)},
        {"Chat_SendMyPosInfo(4, '#00ff00', 18.9)", said(4, place)},
        {"Chat_SendChatMyPosSiLiao('7', '#00ff00', 18)", said(1, place, 7)},
        {"Chat_SendJoinTeamInfo(0, '#00ff00', 18)", "tip(有队伍后才能使用该指令)"},
        {"Chat_SendJoinTeamSiLiao(7, '#00ff00', 18)", "0 tip(有队伍后才能使用该指令)"},
        {"Chat_AddSecretPlayerNameAndID('Bob', '9'), Chat_AddSecretPlayerNameAndID('Ann', 8)", "nil"},
        {"Chat_GetSecretPlayerNameAndID(), Chat_GetPlayerNameWithID(9), Chat_GetPlayerIDWithName('x')",
         "{{PlayerID='8' PlayerName='Ann'} {PlayerID='9' PlayerName='Bob'}} 'Bob' '0'"},
    });
    EXPECT_THAT(call("Chat_SendShowItem(0, '9007199254740993')"), HasSubstr("[|]<Equip="));
    check(
        {{"Chat_SendShowItem(0, '15')", "tip(#2047)"}, {"Chat_SendShowSiLiaoItem(7, '15')"}});  // it is worn
    // Channel 2 and the invitation were refused above; with a team both work.
    given("ID_COMMAND_Team_SetInfo dw_teamid: 4 dw_leader_id: 7 sz_leader_name: 'Ann'");
    check({{"Chat_SendJoinTeamInfo(2, '#0000ff', 20)",
            said(2,
                 "<WordColour=#00ff00>[Ann的队伍] <TouchText;Colour2=#0000ff;Size=20;Name=点击此处申请入队;"
                 "Type=7;ShowType=0;LeaderID=7;>")}});

    // Channel 4 is the map's; 9 does not exist and must leave it chosen. The last colour part is
    // cut to a byte: 262 - 256 = 6.
    run(R"(Chat_BindChatWnd(Frame) Chat_BindMainChat(BoardUI_CreateMainChat(Frame, "Board", 300, 100, 3))
           Chat_UpdateTypeWndMainChat(4) Chat_UpdateTypeWndMainChat(9) Chat_SetTalkColour(0, 1, 2, 3, 1, 4, 5, 262))");
    EXPECT_EQ(ChatMgr::getInstance().getShownChannel(), SEND_CHANNEL_MAP);
    EXPECT_EQ(ChatMgr::getInstance().GetTalkNodeColour(0)->back, (engine::Color3{4, 5, 6}));
    // Lines wait to be printed over several frames, so the test has to let the program run.
    EXPECT_TRUE(program.until([] { return ChatMgr::getInstance().getWaitingLines().empty(); })) << "printed";
}

TEST_F(GameScripts, LeadAGuild) {
    start();
    // Before anything has arrived, records are empty but present. The fourth name is that of
    // position 0, ordinary members, so from the fifth entry on a position is one less than its
    // place.
    check({
        {"Guild_GetSocialGuild(0), Guild_GetAllLog(), Guild_GetLastLog(), Guild_GetAttackCityIDList()",
         "{Size=0} {Size=0} {Name='' OtherName='' Time='' Type=0}"},
        {"Guild_GetGuildInvateAskData(), Guild_GetFriendAskData()",
         "{GuildName='' id=0} {GuildID=0 GuildName=''}"},
        {"#Guild_GetPosNameAll(), Guild_GetPosNameAll()[1], Guild_GetPosNameAll()[4], "
         "Guild_GetPosNameAll()[5]",
         "14 {PosName='会长' postion=1} {PosName='帮会成员' postion=0} {PosName='' postion=4}"},
    });
    given("ID_COMMAND_GUILD_InvatePlayerResult dw_srcroleid: 7 dw_guildid: 5 w_guildname: 'five'");
    check({{"Guild_GetGuildInvateAskData(), Guild_GetInvateList()",
            "{GuildName='five' id=5} {{id=5 name='five'}}"}});
    // Lua takes 0 for true, so this accepts the invitation.
    EXPECT_THAT(call("Guild_ReqReplyInvate(5, 0)"), HasSubstr("dw_error: 0")) << "0 is true";

    const std::time_t now = std::time(nullptr);
    const std::tm today = *std::localtime(&now);
    // tm_year counts from 1900, so adding 1898 gives the year before last. Three days later than
    // today then leaves 2 * 365 - 3 = 727 days. The day is not carried into the next month and may
    // read 33.
    const std::string away =
        engine::format("%d-%d-%d 1:2:3", today.tm_year + 1898, today.tm_mon + 1, today.tm_mday + 3);
    given(
        R"(ID_COMMAND_GUILD_INFO_MEMBER s_base {dw_id: 3 w_name: "ours" dw_leaderroleid: 500001 by_level: 1 n_fund: 40 n_rank: 6 b_pass: true}
               member_list {dw_roleid: 500001 w_name: "me" n_guildpos: 1 b_online: true}
               member_list {dw_roleid: 8 n_guildpos: 4}
               member_list {dw_roleid: 7 w_name: "Ann" by_level: 30 by_class: 2 by_sex: 1 n_curcontrib: 9 dw_jointime: ")" +
        away + R"("}
             ID_COMMAND_GUILD_AllGuildInfo s_guildinfo {dw_guildid: 4 w_guildname: "Oak" w_leadername: "Bob" by_level: 2
                 n_applylevel: 10 n_membernumber: 6 n_maxnumber: 7 b_pass: true}
               s_guildinfo {dw_guildid: 5 w_guildname: "Elm" w_leadername: "Oakley"}
             ID_COMMAND_GUILD_WantJoinList s_joindata {dw_roleid: 9 n_level: 4 e_class: 3 b_line: true w_name: "Cy"}
             ID_COMMAND_CITY_GUILD_LIST list {guild_id: 4 map_id: 77 guild_name: "Oak" leader_name: "Bob" occp_time: "t"
               temp_guild_id: 5 temp_guild_name: "Elm" join_list {guild_id: 3 guild_name: "ours"}})");
    // Guild_FindList answers places from 0, not IDs, and searches the names of guilds and leaders:
    // 'Oak' finds the guild Oak and Elm, led by Oakley. Upper and lower case differ, and no text
    // finds all. The guild holding the city counts among those joining, so there are two. Member 8
    // came without a date and counts as long away, while one who is online has 0 days.
    check({
        {"Count(Guild_SelfInfo()), Pick(Guild_SelfInfo(), 'id leaderId name money topten bPass')",
         "14 3 '500001' 'ours' 40 6 true"},
        {"Guild_GetMemberNum(), Guild_GetMemberAll()",
         "3 {{MemberID='500001'} {MemberID='7'} {MemberID='8'}}"},
        {"Pick(Guild_GetMemberById('7'), 'roleId name position roleType level contribute sex onLine "
         "OutTimeDay')",
         "'7' 'Ann' 0 2 30 9 1 false 727"},
        {"Guild_GetMemberById(500001).OutTimeDay, Guild_GetMemberById(8).OutTimeDay > 1000", "0 true"},
        {"Guild_SetMemberSort(0), Guild_GetMemberByIndex(0).roleId, Guild_GetMemberByIndex(3)", "nil '7'"},
        {"Guild_GetInfoByIndex(0), Guild_GetInfoById(6)",
         "{bPass=1 bState=0 cur_num=6 id='4' leaderName='Bob' level=2 max_num=7 name='Oak' needLevel=10 "
         "symbol='' topten=0}"},
        {"Guild_GetListAll(), Guild_FindList('Oak'), Guild_FindList('lm'), Guild_FindList('oak'), "
         "Guild_FindList()",
         "{{guildID=4} {guildID=5}} {0 1} {1} {} {0 1}"},
        {"Guild_GetJoinPlayerByIdx(0), Guild_GetJoinPlayerByIdx(-1)",
         "{id='9' level=4 name='Cy' onLine=true roleType=3}"},
        {"Guild_GetAttackCityIDList(), Guild_GetAttackCityData(77), Guild_GetAttackCityData(78)",
         "{{MapID=77}} {JoinCount=2 JoinGuildData={{GuildID=3 GuildName='ours'} {GuildID=4 GuildName='Oak'}} "
         "b_in_war=0 guild_id=4 "
         "i_temp_guild_id=5 map_id=77 strGuildLeaderName='Bob' strGuildName='Oak' strOccp_time='t' "
         "str_temp_guild_name='Elm'}"},
    });
    // A number is cut to a whole one first, so 0.9 means no, unlike the plain 0 above.
    EXPECT_THAT(call("Guild_ReqModifyPass(0.9)"), testing::ContainsRegex(": (false|0)\\)"));
    EXPECT_THAT(call("Guild_EditPosName(2, 'Aide')"), testing::AllOf(HasSubstr(": 2"), HasSubstr("Aide")));
}

TEST_F(GameScripts, KeepFriendsAndATeam) {
    start();
    check(
        {{"Social_GetAskData(), Team_GetTeamAskData(), Team_HadTeam(), Social_GetContinuitiesRoleID(1, 5, 0)",
          "{RoleID='0' RoleName=''} {RoleID='0' RoleName='' Type=0} false"}});
    // Only friend 3 is online. Player 7 applies to the team twice, the second time without class
    // and level.
    given(
        R"(ID_COMMAND_FRIEND_SendFriendList n_num: 3 s_friendinfo {u_friendid: 1} s_friendinfo {u_friendid: 2}
               s_friendinfo {u_friendid: 3 w_name: "Ann" n_level: 4 e_classtype: 2 i_power: 5 w_guild_name: "g" b_online: 1}
             ID_COMMAND_FRIEND_SendBlackList n_num: 1 s_blackinfo {u_blackid: 4 w_name: "Bob" n_level: 6 e_classtype: 3}
             ID_COMMAND_FRIEND_SendEnemyList n_num: 1 s_enemyinfo {dw_enemyid: 5 w_name: "Cy"}
             ID_COMMAND_FRIEND_MakeFriendRequest dw_scrid: 6 w_name: "Di"
             ID_COMMAND_Team_SetInfo dw_teamid: 4 dw_leader_id: 500001
             ID_COMMAND_Team_MemberInfo dw_roleid: 3 dw_mapid: 1002 e_classex: 2 by_sex: 1 n_level: 4 n_maxhp: 50 n_hp: 40
               n_maxmp: 30 n_mp: 20 f_x: 1.5 f_z: 2 b_online: true w_name: "Ann" w_guild_name: "g"
             ID_COMMAND_Team_PlayerApplyYou s_roledata {dw_roleid: 7 e_classex: 3 n_level: 9 guild_name: "h"} w_sendername: "Ed"
             ID_COMMAND_Team_PlayerApplyYou s_roledata {dw_roleid: 7} w_sendername: "Ed"
             ID_COMMAND_Team_MapTeamInfo n_teamnum: 1 s_data {dw_leaderid: 8 str_teamleadername: "Flo" dw_member_count: 2})");
    // The arguments are page, size and list. Page 2 of size 2 holds the third friend and is filled
    // up with '0'; that friend is 2, so 3, who is online, has moved ahead. List 1 is the blocked
    // ones, and 9 falls through to the enemies. The second application adds no line and does not
    // change the first. Only 1 switches automatic consent on, so 2 leaves it 0.
    check({
        {"Social_GetFriendNum(), Social_GetFriendOnlineNum(), Social_GetContinuitiesRoleID(2, 2, 0)",
         "3 1 {{PlayerID='2'} {PlayerID='0'}}"},
        {"Social_GetContinuitiesRoleID(1, 1, 1), Social_GetContinuitiesRoleID(1, 1, 9), "
         "Social_GetContinuitiesRoleID(0, 1)",
         "{{PlayerID='4'}} {{PlayerID='5'}}"},
        {"Social_GetFriendDataWithID('3'), Social_GetFriendDataWithID(4)",
         "{ClassType=2 GuildName='g' Level=4 Name='Ann' Online=1 RoleID='3' iPower=5}"},
        {"Social_GetBlackDataWithID(4), Social_GetFoeDataWithID(5).Name",
         "{ClassType=3 Level=6 Name='Bob' Online=0 RoleID='4' iPower=0} 'Cy'"},
        {"Social_GetAskData(), Team_GetTeamAskData()",
         "{RoleID='6' RoleName='Di'} {RoleID='7' RoleName='Ed' Type=1}"},
        {"Team_GetTeamMemberByIndex(1), Team_GetTeamMemberByIndex(0)",
         "{ClassEx=2 GuildName='g' HP=40 Level=4 MP=20 MapID=1002 MaxHp=50 MaxMp=30 Name='Ann' Online=1 "
         "PosX=1.5 "
         "PosY=2 RoleID='3' Sex=1}"},
        {"Team_HadTeam(), Team_IsMember(3), Team_IsMember(4), Team_TeamGetLeaderID()", "true 1 0 '500001'"},
        {"Team_GetAllApplyInfo()", "{{iJob=3 iLevel=9 iSex=0 sGuildName='h' sName='Ed' uRoleID='7'}}"},
        {"Team_GetNearTeamInfo(0), Team_GetNearTeamInfo(1)",
         "{GuildName='' MemberNum=2 Name='Flo' RoleID='8'}"},
        {"Team_TeamSetAutoAllow(2), Team_TeamSetGuildAutoAllow(1), Team_TeamGetAutoAllow(), "
         "Team_TeamGetGuildAutoAllow()",
         "nil nil 0 1"},
    });
    // The same 2 means no to a friend but sends true for the team.
    EXPECT_THAT(call("Social_AddFriendResult(2)"), testing::AllOf(HasSubstr(": 6"), HasSubstr("false")));
    EXPECT_THAT(call("Team_ApplyJoinAskResult(2)"), testing::AllOf(HasSubstr(": 7"), HasSubstr("true")));
    // Answering uses the request up, so a second answer sends nothing.
    check({{"Social_GetAskData().RoleID, Social_AddFriendResult(1)", "'0'"}});
}

TEST_F(GameScripts, KeepSettings) {
    start();
    // Year and month are as in C's tm, counted from 1900 and from 0.
    check({
        {"SYS_GetAllSoundMute(), SYS_GetMusicMute(), SYS_GetSoundMute(), SYS_GetMusicValue(), "
         "SYS_GetSoundValue()",
         "0 1 1 50 50"},
        {"SYS_GetJoyStickLockTouchType(), SYS_GetResolutionData(), SYS_GetSysPower(), SYS_GetSysWifi()",
         "{PosLock=1 TouchLock=1} 100 4 0"},
        {"SYS_GetSystemTimeData().Year + 1900 == os.date('*t').year, SYS_GetSystemTimeData().Month + 1 == "
         "os.date('*t').month",
         "true true"},
    });
    // Volumes are cut to whole numbers, but a mute value of 2 is kept as it is.
    run("SYS_SetAllSoundMute(1) SYS_SetMusicMute(2) SYS_SetSoundMute(0) SYS_SetMusicValue(80.7) "
        "SYS_SetSoundValue(30)");
    check(
        {{"SYS_GetAllSoundMute(), SYS_GetMusicMute(), SYS_GetSoundMute(), SYS_GetMusicValue()", "1 2 0 80"}});
    // Changes are written later on their own; this forces it, so that the file can be read now.
    base::SettingsFile::flushChanged();
    EXPECT_THAT(engine::Files::getInstance().readText(program.writableFolder() + "ClientConfig.cfg"),
                HasSubstr("GameSoundValue=30"));
}

// A script may hand on whatever another player wrote.
TEST_F(GameScripts, TextsBecomeNoCommandsPathsOrAddresses) {
    // A script named xdg-open stands first in PATH and notes each address it is given in the file
    // "opened", so no browser starts.
    const std::string folder = program.writableFolder(), opened = folder + "opened";
    program.write("xdg-open", "#!/bin/sh\necho \"$1\" >> " + opened);
    chmod((folder + "xdg-open").c_str(), 0755);
    setenv("PATH", (folder + ":/usr/bin:/bin").c_str(), 1);
    // Lies one folder above the place the text names, and would set Escaped if it were loaded.
    program.write("upd/outside.lua", "Escaped = true");
    start();

    run("function Mine(word) Called = word end");
    // A text that asks for a call may only reach plain global functions: os.execute has a dot in
    // its name and does not run. With '../outside' the function Mine is still called, but the file
    // is not loaded.
    check({
        {"Chat_SendChatInfo(0, '~LUAUI=,,os.execute,touch " + folder + "run')", "1"},
        {"Chat_SendChatInfo(0, '~LUAUI=,../outside,Mine,yes'), Escaped, Called", "1 nil 'yes'"},
    });
    EXPECT_FALSE(std::filesystem::exists(folder + "run"));
    given("ID_COMMAND_Team_SetInfo dw_teamid: 4 dw_leader_id: 7 sz_leader_name: '<TouchText;Lua=x;>'");
    // Neither the leader's name nor the colour may bring an attribute of its own into the link.
    EXPECT_THAT(call("Chat_SendJoinTeamInfo(0, '#fff;Lua=x', 20)"), testing::Not(HasSubstr(";Lua=")));

    given(possessions);
    addPlayer(7, {1, 1});
    // Names come back with ‹ and › in place of the brackets, so that a text field shows them and
    // does not read them as a tag.
    role(7)->setName("<a>");
    items.getItemWith64(11)->m_strRoleName = "<a>";
    for (const char* code :
         {"Player_GetNearPlayerData(7)", "Player_GetFindOutRoleInfo(7)", "Item_GetDropInfo(11)",
          "Chat_GetAroundPlayerNameAndID()", "Team_GetNearPlayerCount(), Team_GetNearPlayerInfo(0)"}) {
        EXPECT_THAT(call(code), HasSubstr("‹a›")) << code;
    }

    DownLoadManager& downloads = DownLoadManager::sharedInstance();
    // Kind 1 asks for pictures 00 to 07 of a row and then goes on with 10, so 08 is not requested.
    // A name with a path in it requests nothing.
    run("SysDownLoadResources('hero', 1) SysDownLoadResources('../../out', 3)");
    for (const char* name : {"hero00.png", "hero07.plist", "hero10.png"})
        EXPECT_TRUE(downloads.isExistRequest(downloads.getCorrectUrl(std::string("rawImg/") + name))) << name;
    for (const char* name : {"hero08.png", "../../out.png"})
        EXPECT_FALSE(downloads.isExistRequest(downloads.getCorrectUrl(std::string("rawImg/") + name)))
            << name;

    // Refused are local files, texts without a scheme, schemes that are not wanted, in any
    // spelling, and addresses with a space in front or a line break inside.
    for (const std::string refused :
         {"file:///etc/passwd", "/bin/sh", "a/b:c", "", ":a", "Content://sms", " file:/a",
          "intent:#Intent;end", "JavaScript:quit()", "http://a\\nb"}) {
        run("P_SocialOpenNet('" + refused + "')");
    }
    // The whole file is compared, so an address from the refused list that had been opened after
    // all would show up as an extra line.
    std::string all;
    for (const std::string address :
         {"https://game.example", "market://details?id=a", "mailto:a@game.example"}) {
        run("P_SocialOpenNet('" + address + "')");
        all += address + "\n";
        // The opener runs as a process of its own, so each address is waited for before the next;
        // otherwise their order could change.
        EXPECT_TRUE(program.until([&] { return engine::Files::getInstance().readText(opened) == all; }))
            << address;
    }
}
