// What tips and slots ask about an item, wherever it is shown, and about suits of equipment.
#include <algorithm>

#include "base/attributes.h"
#include "base/clock.h"
#include "base/player_text.h"
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/records.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/remote_role_state_mgr.h"
#include "role/local_player.h"
#include "role/role_manager.h"

using namespace bindings;

namespace {

PackageManager& items() {
    return PackageManager::getInstance();
}

// Null when no item has this serial. Getters that need a special answer for that test the pointer,
// the others pass it through lua::orDefault and read a default item.
const ItemDataInfo* findItem(int64_t serial) {
    return items().getGoodsInfoTemp(serial);
}

// Which item it is.

lua::Record describeKey(const QXItemNode::ItemKey& key) {
    return {{"ItemID", key.serial}, {"ItemTypeID", key.typeId}, {"Type", key.kind}};
}

// A nonzero previous picks GetPriItemData, otherwise GetCurItemData. Without a slot the record is
// made from a default key, so scripts find the same three fields in either case.
lua::Record getKeyOfSlot(const QXItemNode* slot, int previous) {
    if (!slot) return describeKey({});
    return describeKey(previous != 0 ? *slot->GetPriItemData() : *slot->GetCurItemData());
}

// Builds the key by hand from the worn item, in the shape getKeyOfSlot answers, so scripts can
// treat both alike. Type comes from m_nEquip, the field that Item_GetType reads.
lua::Record getKeyOfWorn(int position) {
    const ItemDataInfo& item = lua::orDefault(findWornItem(position));
    return describeKey({item.m_n64Serial, item.m_dwTypeId, item.m_nEquip});
}

// The order of the tests matters. A slot of another role is ruled out first, because its container
// type may also be an equipment one. Then the slot's own container decides, and last the container
// of the item it shows: a slot with another container type still gives 1 if its item lies in
// EICT_Equip2.
int showsOwnEquipment(const QXItemNode& slot) {
    auto isWorn = [](int container) { return container == EICT_Equip || container == EICT_Equip2; };
    if (slot.getOtherRoleID() > 0) return 0;
    if (isWorn(slot.getConType())) return 1;
    const ItemDataInfo* item = slot.HadItem() ? findItem(slot.get_Item_Server_id()) : nullptr;
    return yesNo(item && isWorn(item->m_eConType));
}

// Its fields.

template <auto field>
auto getField(int64_t serial) {
    // The plain auto return type copies the value, so nothing refers to the item afterwards. For
    // an unknown serial this is the field of a default item, which a script can't tell from a real
    // item with the same value.
    return lua::orDefault(findItem(serial)).*field;
}

// Uses -1 for a missing item instead of going through getField, whose default could be taken for
// an index.
int getSlot(int64_t serial) {
    const ItemDataInfo* item = findItem(serial);
    return item ? item->m_n16Index : -1;
}

// The server type belongs to the item's type, so this takes two steps: serial to item, then type
// id to the row of the type table. -1 means that there is no such item.
int getServerType(int64_t serial) {
    const ItemDataInfo* item = findItem(serial);
    return item ? items().getItemTypeData(item->m_dwTypeId).ServerType : -1;
}

lua::Record getCost(int64_t serial) {
    const ItemDataInfo& item = lua::orDefault(findItem(serial));
    return {{"CostType", item.m_nCostType}, {"CostValue", item.m_n64CostValue}};
}

lua::Record getTimes(int64_t serial) {
    const ItemDataInfo& item = lua::orDefault(findItem(serial));
    return {{"GetTime", uint32_t{item.m_gainTime}}, {"LeftTime", asNumber(item.m_n64LeftTime)}};
}

lua::Record getOwner(int64_t serial) {
    const ItemDataInfo& item = lua::orDefault(findItem(serial));
    return {{"ID", item.m_n64OwnerId}, {"Name", base::plainName(item.m_strOwnerName)}};
}

lua::Record getOrigin(int64_t serial) {
    const ItemDataInfo& item = lua::orDefault(findItem(serial));
    // The monster id goes out as decimal text of its unsigned value, so a stored -1 reads
    // "4294967295".
    return {{"FromMonsterID", std::to_string(static_cast<uint32_t>(item.m_nMonsterId))},
            {"DropTime", static_cast<uint32_t>(item.m_nDropTime)},
            {"MapID", static_cast<uint32_t>(item.m_nMapId)},
            {"RoleID", item.m_n64RoleId},
            {"RoleName", base::plainName(item.m_strRoleName)}};
}

uint32_t getGem(int64_t serial, int hole) {
    // Holes count from 1 for scripts, so hole 1 is element 0. Widening to 64 bits before the
    // subtraction keeps the lowest int from overflowing. The two fallbacks nest: one stands in for
    // a missing item, the other for a missing hole.
    return lua::orDefault(elementAt(lua::orDefault(findItem(serial)).m_arrHoleGemId, int64_t{hole} - 1));
}

// Can answer nothing, where getItemVariable has a record for every call. Scripts that test for a
// missing variable need this one.
std::optional<lua::Record> findItemVariable(int64_t serial, const std::string& key) {
    return findVariable(items().GetItemCustomVar(serial), key);
}

lua::Record getItemVariable(int64_t serial, const std::string& key) {
    return getVariable(items().GetItemCustomVar(serial), key);
}

// Counts. A key name stands for all of that type in the bag.

int countItem(const std::string& keyOrSerial) {
    // The text is tried as a key first and only then as a number. A key counts the whole bag by
    // type, while a number is the serial of one item and gives just that item's m_nNum.
    if (const ItemTypeData* type = items().getPackateForKey(keyOrSerial))
        return items().getItemNumber(EICT_Bag, type->TypeId);
    // strtoll gives 0 for text that doesn't start with a number, so an unknown key ends as a
    // lookup of serial 0.
    return getField<&ItemDataInfo::m_nNum>(std::strtoll(keyOrSerial.c_str(), nullptr, 10));
}

// Unlike in countItem, a number here is a type id, so both kinds of text lead to a count over the
// bag. Text that is neither a key nor a number becomes type 0 and counts as 0 without asking the
// manager.
int countType(const std::string& keyOrId) {
    const ItemTypeData* type = items().getPackateForKey(keyOrId);
    const uint32_t typeId = type ? type->TypeId : std::strtoll(keyOrId.c_str(), nullptr, 10);
    return typeId != 0 ? items().getItemNumber(EICT_Bag, typeId) : 0;
}

// Attributes: an item has a list of extra ones and a list of special ones. Entries count from 1.

template <auto list>
tagItemAttri getEntry(int64_t serial, int number) {
    // The template argument is a pointer to one of the item's two lists. Entry 1 is element 0. A
    // missing item and a number outside the list both give an entry of type none with value 0, so
    // the callers can fill their records without a test.
    const ItemDataInfo* item = findItem(serial);
    const tagItemAttri* entry = item ? elementAt(item->*list, int64_t{number} - 1) : nullptr;
    return entry ? *entry : tagItemAttri{tagItemAttri::none, 0};
}

template <auto list>
std::optional<int64_t> findValue(int64_t serial, int attribute) {
    // The first entry of the wanted type wins, and later ones of that type are neither added nor
    // looked at. An empty result covers both a missing item and a missing attribute, and so
    // differs from an attribute whose value is 0.
    const ItemDataInfo* item = findItem(serial);
    if (!item) return {};
    for (const tagItemAttri& entry : item->*list) {
        if (entry.m_nType == attribute) return entry.m_n64Value;
    }
    return {};
}

lua::Record getExtraEntry(int64_t serial, int number) {
    const tagItemAttri entry = getEntry<&ItemDataInfo::m_arrEquipAtt>(serial, number);
    return {{"Type", entry.m_nType}, {"Value", entry.m_n64Value}};
}

// Works like getExtraEntry, but its record uses the field names AttriType and AttriValue, so a
// script can't read both records with the same code.
lua::Record getSpecialEntry(int64_t serial, int number) {
    const tagItemAttri entry = getEntry<&ItemDataInfo::m_arrSpecialAtt>(serial, number);
    return {{"AttriType", entry.m_nType}, {"AttriValue", entry.m_n64Value}};
}

// Turns "not there" into 0, which suits adding up. Item_GetHGAttriWithType is bound to findValue
// itself and keeps the difference.
int64_t getExtraValue(int64_t serial, int attribute) {
    return findValue<&ItemDataInfo::m_arrEquipAtt>(serial, attribute).value_or(0);
}

lua::Record getAttributeName(int attribute) {
    int isRate = 0;
    // GetAttriName also reports through its second argument, which becomes NameType. It starts at
    // 0 in case the call leaves it alone.
    const std::string name = GetAttriName(attribute, isRate);
    return {{"Name", name}, {"NameType", isRate}};
}

// Types.

template <auto column>
int getEquipmentColumn(uint32_t typeId) {
    return items().getEquipTypeData(typeId).*column;
}

lua::Record getCoolDown(uint32_t typeId) {
    const int end = CppLua::getInstance().GetItemEndCD(typeId);
    // A negative end means that no cooldown runs. Otherwise the difference is read as a signed
    // number: with end 5000, a clock at 3000 leaves 2000, and a clock at 6000 leaves -1000, which
    // std::max turns into 0 below.
    const int left = end < 0 ? 0 : static_cast<int>(static_cast<uint32_t>(end) - getCurSysTime());
    return {{"CurCD", std::max(left, 0)}, {"ItemCD", items().getItemTypeData(typeId).CD}};
}

lua::Record getExpiry(uint32_t typeId, uint32_t start) {
    const int period = items().getItemTypeData(typeId).period;
    // Both 0 and -1 stand for a type that doesn't expire. In that case IncreaseTime gets 0 instead
    // of the marker, and every field of the record becomes -1, so scripts need to test only one of
    // them.
    const bool expires = period != 0 && period != -1;
    const tagDWORDTime end = IncreaseTime(start, expires ? period : 0);
    auto field = [&](int value) { return expires ? value : -1; };
    return {{"Year", field(end.year)}, {"Month", field(end.month)}, {"Day", field(end.day)},
            {"Hour", field(end.hour)}, {"Min", field(end.minute)},  {"Second", field(end.second)}};
}

// Suits.

bool isWorn(uint32_t typeId, bool byOwnRole) {
    // The own role has two equipment containers, and a piece in either counts. For another role
    // the manager holds the data of one remote role and no id is passed, so the answer is about
    // whichever role it holds at the moment.
    if (byOwnRole)
        return items().getItemWithConType(EICT_Equip, typeId) ||
               items().getItemWithConType(EICT_Equip2, typeId);
    ItemMap& equipment = RemoteRoleStateMgr::getInstance().GetRemoteRoleData().equipment;
    return items().getItemWithMapType(&equipment, typeId) != nullptr;
}

lua::Record getSuitPieces(uint32_t typeId, lua::Or<true> ofOwnRole) {
    const int suitId = items().getEquipTypeData(typeId).suit_id_1;
    const sSuitData* suit = suitId >= 0 ? items().FindOutSuitData(suitId) : nullptr;
    const LocalPlayer* player = localPlayer();
    const int wearer = player ? player->getRoleTypeWithSex() : -1;
    // A suit lists its pieces by role type with sex, and the local player's value picks the row.
    // No suit, no player or no row for this value all end in a null pointer here, and the short
    // record below has the two counts but no suitlist.
    const std::vector<int>* types = suit ? elementAt(suit->typeIds, wearer) : nullptr;
    if (!types) return {{"hadcount", 0}, {"TotalCount", 0}};

    lua::List pieces;
    int wornCount = 0;
    for (size_t i = 0; i < types->size(); ++i) {
        const bool worn = isWorn((*types)[i], ofOwnRole);
        wornCount += worn;
        // Names and type ids are parallel tables. Only typeIds bounds the loop, so names must have
        // an entry for each piece under the same wearer.
        pieces.emplace_back(lua::Record{{"name", suit->names[wearer][i]}, {"have", worn}});
    }
    return {{"suitlist", std::move(pieces)},
            {"hadcount", wornCount},
            {"TotalCount", static_cast<int>(types->size())},
            {"SuidID", suitId},
            {"SuitName", lua::orDefault(items().GetSuitAttri(suitId)).SuitName}};
}

// Each bonus keeps the number of its columns in the table, so the array may have gaps.
int getSuitBonuses(lua_State* state) {
    // Works on the Lua stack by hand, as its array can have gaps. The outer table stays at the
    // bottom and is the single result. For an unknown suit it holds only TotalCount 0, without
    // Attrilist.
    const sEquipSuitAttriData* suit = items().GetSuitAttri(lua::read<int>(state, 1));
    int count = 0;
    lua_newtable(state);
    if (suit) {
        lua_newtable(state);
        for (size_t i = 0; i < suit->SuitNeedCount_.size(); ++i) {
            if (suit->SuitNeedCount_[i] <= 0) continue;
            lua::push(state, lua::Record{{"iActNeedCount", suit->SuitNeedCount_[i]},
                                         {"iAttriType", suit->SuitAttriName_[i]},
                                         {"iAttriValue", suit->SuitAttriValue_[i]}});
            // Stores the record in the inner table, which lies just below it, and pops it. With
            // bonuses in columns 0 and 2 the keys are 1 and 3 while TotalCount is 2, so scripts
            // must not loop from 1 to TotalCount or trust the length operator.
            lua_rawseti(state, -2, static_cast<int>(i) + 1);
            ++count;
        }
        // Moves the inner table into the outer one and pops it, so that TotalCount is then set on
        // the outer table.
        lua_setfield(state, -2, "Attrilist");
    }
    lua_pushnumber(state, count);
    lua_setfield(state, -2, "TotalCount");
    return 1;
}

using Item = ItemDataInfo;

// Rows are bound by script name, so renaming a C++ function is harmless, but changing a string
// breaks the scripts that use it. At namespace scope the list's array lives as long as the
// program.
constexpr std::initializer_list<LuaEntry> facts = {
    {"Item_GetDataWithItemCtrl", lua::native<getKeyOfSlot>, "P_ItemTipGetItemDataWithBoxHandle"},
    {"Item_GetDataWithEquipIndex", lua::native<getKeyOfWorn>, "P_ItemCtrlGetItemDataWithEquipBoxIndex"},
    {"Item_IsMyEquip", lua::native<showsOwnEquipment>, "P_ItemTipIsMyEquip"},

    {"Item_GetType", lua::native<getField<&Item::m_nEquip>>, "P_ItemCtrlGetType"},
    {"Item_GetTypeID", lua::native<getField<&Item::m_dwTypeId>>, "P_ItemCtrlGetTypeID"},
    {"Item_GetBind", lua::native<getField<&Item::m_bBind>>, "P_ItemTipGetBind"},
    {"Item_GetUseTimes", lua::native<getField<&Item::m_nUseTimes>>, "P_ItemTipGetUseTimes"},
    {"Item_GetConsolidateLevel", lua::native<getField<&Item::m_nConsolidateLevel>>,
     "P_ItemTipGetConsolidateLevel"},
    {"Item_GetQuality", lua::native<getField<&Item::m_nQuality>>, "P_ItemTipGetQuality"},
    {"Item_GetPower", lua::native<getField<&Item::m_nRating>>, "P_ItemTipGetPower"},
    {"Item_GetLuck", lua::native<getField<&Item::m_nLuck>>, "P_ItemTipGetLuck"},
    {"Item_GetContainerType", lua::native<getField<&Item::m_eConType>>, "P_ItemTipGetContainerType"},
    {"Item_GetCreateMode", lua::native<getField<&Item::m_eCreateMode>>, "P_ItemTipGetCreateMode"},
    {"Item_GetOpenHoleCount", lua::native<getField<&Item::m_nHoleNum>>, "P_ItemTipGetOpenHoleCount"},
    {"Item_GetIndex", lua::native<getSlot>, "P_ItemTipGetIndex"},
    {"Item_GetServerType", lua::native<getServerType>},
    {"Item_GetCost", lua::native<getCost>, "P_ItemTipGetCost"},
    {"Item_GetTime", lua::native<getTimes>, "P_ItemTipGetTime"},
    {"Item_GetOwnerID", lua::native<getOwner>, "P_ItemTipGetOwnerID"},
    {"Item_GetDropInfo", lua::native<getOrigin>, "P_ItemTipGetDropInfo"},
    {"Item_GetStoneID", lua::native<getGem>, "P_ItemTipGetStoneID"},
    {"Item_GetOneCustomData", lua::native<findItemVariable>, "P_ItemTipGetOneCustomData"},
    {"Item_GetOneCustomData2", lua::native<getItemVariable>},
    {"Item_GetNum", lua::native<countItem>, "P_ItemTipGetNum"},
    {"Item_GetNumWithType", lua::native<countType>, "P_ItemTipGetNumWithType"},

    {"Item_GetNorAttri", lua::native<getExtraEntry>, "P_ItemTipGetNorAttri"},
    {"GetItemEntityPropByGUID", lua::native<getExtraValue>},
    {"Item_GetHGAttriWithIndex", lua::native<getSpecialEntry>, "P_ItemTipGetHGAttriWithIndex"},
    {"Item_GetHGAttriWithType", lua::native<findValue<&Item::m_arrSpecialAtt>>,
     "P_ItemTipGetHGAttriWithType"},
    {"Item_GetAttriName", lua::native<getAttributeName>, "P_ItemTipGetAttriName"},

    {"Item_GetEquipPos", lua::native<getEquipmentColumn<&EquipTypeData::PosIndex>>,
     "DB_GetEquipDataPosIndex"},
    {"Item_GetEquipRank", lua::native<getEquipmentColumn<&EquipTypeData::RankIndex>>,
     "DB_GetEquipDataRankIndex"},
    {"Item_GetCD", lua::native<getCoolDown>, "P_ItemTipGetCD"},
    {"Item_GetEquipLeftTime", lua::native<getExpiry>, "P_GetEquipLeftTime"},
    {"Item_GetSuitListByEquipID", lua::native<getSuitPieces>, "GetSuitListByEquipID"},
    {"Item_GetSuitAttriList", lua::native<getSuitBonuses>, "GetSuitAttriList"},
};

}  // namespace

void registerItemFacts() {
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
