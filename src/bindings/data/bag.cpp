// The player's containers: bag, storage and worn equipment, their slots in windows, and the offer of better
// equipment.
#include <algorithm>

#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "bindings/item_filter.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/stall_mgr.h"
#include "role/local_player.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"
#include "widgets/qx_layer.h"
#include "world/world.h"

using namespace bindings;

namespace {

PackageManager& items() {
    return PackageManager::getInstance();
}

// Finding items.

lua::Record summarize(const ItemDataInfo* found) {
    // With nothing found, a default item takes its place, so the record has the same three keys
    // either way and a script can read them without a test. All the finders below that answer with
    // one item rely on this.
    const ItemDataInfo& item = lua::orDefault(found);
    return {{"uServerID", item.m_n64Serial}, {"TypeID", item.m_dwTypeId}, {"IconType", item.m_nEquip}};
}

// The one function that counts slots from 1.
lua::Record getByNumber(int number) {
    // Number 1 is slot 0. Zero and negative numbers skip the search and give the record of a
    // default item.
    return summarize(number > 0 ? findItemAt(EICT_Bag, number - 1) : nullptr);
}

lua::Record getWorn(int position) {
    return summarize(findWornItem(position));
}

lua::Record getBySerial(int64_t serial) {
    // Serial 0 stands for no item, so it isn't searched for.
    return summarize(serial != 0 ? items().getItemWith64(serial) : nullptr);
}

lua::Record getByType(uint32_t typeId, int preference) {
    // 0 takes an item of the type whether bound or not, and 1 asks for an unbound one. Any other
    // number, 2 as well as -1, asks for a bound one, because the flag passed on below is merely
    // "not 1".
    constexpr int anyBinding = 0, unboundFirst = 1;
    if (typeId == 0) return summarize(nullptr);
    if (preference == anyBinding) return summarize(items().getItemWithConType(EICT_Bag, typeId));
    return summarize(items().getItemWithBConType(EICT_Bag, typeId, preference != unboundFirst));
}

// iIndex is the container's own slot number, counted from 0. To look the same item up through
// getByNumber, a script has to add 1: index 4 is number 5.
lua::List listBag() {
    return listOf(*items().getItemMap(EICT_Bag), [](const auto& entry) {
        return lua::Record{{"iIndex", entry.first}, {"iItemID", entry.second.m_n64Serial}};
    });
}

std::string searchBag(const NeedItemData& filter) {
    std::vector<int64_t> serials;
    items().FindOutItem(&filter, serials);
    std::string joined;
    // The separator is put before each serial but the first: 12, 34 and 56 become "12#34#56". A
    // serial's text is never empty, so joined is empty only on the first round. Without a match
    // the result is an empty string.
    for (int64_t serial : serials) joined += (joined.empty() ? "" : "#") + std::to_string(serial);
    return joined;
}

int getHue(int64_t serial) {
    const ItemDataInfo* item = items().getGoodsInfoTemp(serial);
    if (!item) return 0;
    // The item's own hue wins when it is above 0, otherwise the hue of its equipment type counts.
    // An item with hue 0 whose type has hue 7 gives 7.
    return item->m_nHue > 0 ? item->m_nHue : items().getEquipTypeData(item->m_dwTypeId).hue;
}

std::string getNoCode() {
    return "";
}

// Room and weight.

int getBagSize() {
    return items().getConSize(EICT_Bag);
}

// The search starts at slot 0. A negative answer means that there is no free slot, which is how
// moveToFreeSlot reads it too.
template <EItemConType container>
int getFreeSlot() {
    return items().getBlankSpace(container, 0);
}

lua::Record getWeights() {
    const int weight = items().GetAllItemBagWeight();
    const LocalPlayer* player = localPlayer();
    // Without a player there is no limit to ask for, so the current weight stands in for it: 120
    // carried gives 120 of 120.
    return {{"iCurWeight", weight},
            {"iMaxWeight", asNumber(player ? player->getAttribute(Attribute::weightLimit) : weight)}};
}

// Moves.

bool isSlotNumber(int number) {
    // These are the numbers that a signed 16-bit slot can hold: 32767 passes, while 32768 and -1
    // are refused. Larger numbers would change their value if they were narrowed to that size.
    return number >= 0 && number <= INT16_MAX;
}

// SetSplitAction keeps the new stack from being announced as a gain. It is set only when a part of a stack
// goes to an empty slot: a move, a swap or a merge makes no new stack, and the next real gain would be
// silenced.
void splitStack(int from, int to, int count) {
    const ItemDataInfo* stack = findItemAt(EICT_Bag, from);
    // Has to come before the flag is touched: once set without a move to follow, it would wait for
    // some later gain.
    if (!stack || !isSlotNumber(to)) return;
    // With a stack of 20 and an empty target, a count of 5 sets the flag. A count of 0 or 20
    // doesn't, since no part is split off, and neither does a target that holds an item.
    if (count > 0 && count < stack->m_nNum && !items().getItemWithConIndex(EICT_Bag, to))
        items().SetSplitAction(true);
    // The move is requested whether or not the flag was set. The flag comes first so that it
    // already stands when the new stack arrives.
    items().changeItemPosition(EICT_Bag, from, to, count);
}

void moveToFreeSlot(EItemConType source, int from, EItemConType destination, int firstSlot = 0) {
    // The search for room begins at firstSlot of the destination. When it finds none it answers
    // with a negative number, and then the item stays where it is without a message.
    const int to = items().getBlankSpace(destination, firstSlot);
    if (isSlotNumber(from) && to >= 0) items().changeItemPosition(source, destination, from, to, 0);
}

// Both containers are fixed at compile time, so the script function made from it takes the slot
// alone. The search for room starts at the destination's first slot.
template <EItemConType source, EItemConType destination>
void moveItem(int from) {
    moveToFreeSlot(source, from, destination);
}

// The storage's places count from 1 here.
void storeFromPlace(int from, int firstPlace) {
    // The clamp comes before the subtraction, so place 0 or -3 is treated as place 1 and the
    // search starts at slot 0. Place 41 starts it at slot 40.
    moveToFreeSlot(EICT_Bag, from, EICT_Storage, std::max(firstPlace, 1) - 1);
}

// The pause is kept by World and not per container: after the bag has been tidied, the storage has
// to wait as well, and the other way round.
template <EItemConType container>
void tidy() {
    constexpr float pauseSeconds = 5;
    if (!World::getInstance().IsCanSort()) return showTip("请稍后进行整理");
    // Reached only when a sort is allowed, so a refused attempt doesn't start the pause again.
    World::getInstance().SetSortOutCD(pauseSeconds);
    items().reorderPackage(container);
}

void prepareStall() {
    const LocalPlayer* player = localPlayer();
    if (StallMgr::getInstance().IsBeginStalling()) return;
    // A stall is prepared only for a player who exists and isn't trading, and, by the test above,
    // only when no stall has begun.
    if (player && !player->isInRoleStateAny(Attribute::trading)) StallMgr::getInstance().PrepareBaitan();
}

// Slots, and any widget of the window to which they belong.

void makeEquipmentSlot(QXItemNode& slot) {
    // The container is derived from the slot's box id, which is its position among the equipment.
    // The box id must therefore be set before this is called, and changing it later leaves the old
    // container in place.
    slot.setConType(EquipPos::placeOf(slot.getBoxID()).container);
}

// The slot is listed under the window in which the widget lies. Its container is set here too, so
// a script needn't do that itself.
void bindToBag(engine::Node& widget, QXItemNode& slot) {
    slot.setConType(EICT_Bag);
    CppLua::getInstance().AddBindBagNode(CppLua::getInstance().getWindow(&widget), &slot);
}

void bindToStorage(engine::Node& widget, QXItemNode& slot) {
    slot.setConType(EICT_Storage);
    CppLua::getInstance().AddBindStoneNode(CppLua::getInstance().getWindow(&widget), &slot);
}

void bindToEquipment(engine::Node& widget, QXItemNode& slot) {
    makeEquipmentSlot(slot);
    CppLua::getInstance().AddBindEquipNode(CppLua::getInstance().getWindow(&widget), &slot);
}

// Differs from bindToEquipment only in the list that the slot joins. The container is found in the
// same way.
void bindToOtherEquipment(engine::Node& widget, QXItemNode& slot) {
    makeEquipmentSlot(slot);
    CppLua::getInstance().AddBindOtherEquipNode(CppLua::getInstance().getWindow(&widget), &slot);
}

// Drawing anew.

// Unlike PackageManager::UpdateLuaPackage, it leaves the listening slots alone.
void updateBag() {
    CppLua::getInstance().UpdateBagNode(0);
    CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_BAG);
    items().UpdatePlayerCapital();
}

void updateEquipment() {
    items().UpdateLuaEquip(0);
}

void updateBagSlot(QXItemNode& slot) {
    // Tested before the lookup, because a closed slot and an empty one look different. With 40
    // open slots, box 39 is the last that can hold an item and box 40 is shown as blocked.
    if (slot.getBoxID() >= getBagSize()) return slot.setBlock();
    const ItemDataInfo* item = findItemAt(EICT_Bag, slot.getBoxID());
    if (!item) return slot.setBlank(false);
    const uint32_t typeId = item->m_dwTypeId;  // filling the slot calls scripts
    slot.InitItemWithID(item->m_n64Serial);
    // The item pointer must not be used from here on: a script called while the slot was filled
    // may have moved or removed the item. The copied type id is enough for the rest.
    const int end = CppLua::getInstance().GetItemEndCD(typeId);
    // The type's CD gives the whole length and end what GetItemEndCD answered. At zero or below no
    // cooldown is started.
    if (end > 0) slot.RunItemCD(items().getItemTypeData(typeId).CD, end);
}

void showOrEmpty(QXItemNode& slot, const ItemDataInfo* item) {
    if (!item) return slot.setBlank(false);
    slot.initWithItem(item);
}

// A slot of the second set of equipment bears its position, which is 100 more than its place in the
// container. The container's size isn't asked: that of the quest items is always 0.
void updateSlot(QXItemNode& slot) {
    const int container = slot.getConType(), index = slot.getBoxID();
    // Both conditions are needed. In the second set, position 103 is place 3, while a box 103 of
    // the bag is really slot 103. A second-set slot that already bears a number below 100 is taken
    // as it is.
    const bool isSecondSet = container == EICT_Equip2 && index >= EquipPos::secondSet;
    const int place = isSecondSet ? index - EquipPos::secondSet : index;
    // A box id that is negative or too large isn't looked up at all, and the slot is shown as
    // empty.
    showOrEmpty(slot, isSlotNumber(place) ? items().getItemWithConIndex(container, place) : nullptr);
}

void updateStorageSlot(QXItemNode& slot, int index) {
    // A negative index leaves the slot as it was drawn, while an index past the storage's size
    // blocks it.
    if (index < 0) return;
    if (index >= items().getConSize(EICT_Storage)) return slot.setBlock();
    showOrEmpty(slot, findItemAt(EICT_Storage, index));
}

// Better equipment.

// The position for which an item is recommended.
std::optional<int> findRecommendation(int64_t serial) {
    // The map leads from position to serial, so finding a position means walking through it. One
    // serial may stand at several positions, and the first one met is returned. An empty optional
    // means that the item isn't recommended at all, which is different from a recommendation at
    // position -1.
    for (const auto& [position, recommended] : items().getRecommendMap()) {
        if (recommended == serial) return position;
    }
    return {};
}

std::optional<lua::Record> getNewEquipment() {
    // This has to stay a reference to the manager's own list. The loop below drops offers at the
    // end that have lost their recommendation, and it comes to an end because DelNewEquip shortens
    // this very list. With a copy, back() would stay the same.
    const std::vector<int64_t>& serials = items().getRecommendList();
    while (!serials.empty() && !findRecommendation(serials.back())) items().DelNewEquip(serials.back());
    // After the loop the last offer, if there is one, has a recommendation. Serial 0 or position
    // -1 still counts as nothing to offer. Such an entry stays in the list, and the offers before
    // it aren't looked at.
    if (serials.empty() || serials.back() == 0 || findRecommendation(serials.back()) == -1) return {};
    return recordOf(items().getItemWithCon64(EICT_Bag, serials.back()), [](const ItemDataInfo& item) {
        return lua::Record{{"ID", item.m_n64Serial},
                           {"Name", items().getEquipTypeData(item.m_dwTypeId).Name}};
    });
}

void wearNewEquipment() {
    if (items().getRecommendList().empty()) return;
    // Copied by value, since the list may change while the item is put on and its recommendations
    // are deleted.
    const int64_t serial = items().getRecommendList().back();
    if (!findRecommendation(serial)) return;
    // The serial is worn first and cleared afterwards. The deletion is repeated until it reports
    // that nothing was left, because the same item can be recommended for more than one position.
    items().changEquip(serial, true);
    while (items().DelBestEquipRecommend(serial)) continue;
}

// The flag is in the negative: true stops the offers and false brings them back.
void switchOffersOff(lua::Flag off) {
    items().SetNoNewEquipTip(off);
}

// Names bound to withoutEffect do nothing but must stay registered: in Lua, calling a name that
// isn't defined raises an error and stops the script.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Bag_GetBagItemWithIndex", lua::native<getByNumber>, "P_GetBagItemWithIndex"},
    {"Bag_GetBagItemWithServerID", lua::native<getBySerial>, "P_GetBagItemWithServerID"},
    {"Bag_GetBagItemWithTypeID", lua::native<getByType>, "P_GetBagItemWithTypeID"},
    {"Bag_GetEquipItemWithIndex", lua::native<getWorn>, "P_GetEquipItemWithIndex"},
    {"Bag_GetAllItemID", lua::native<listBag>, "P_GetBagAllItemID"},
    {"Bag_FindTempItem", lua::native<searchBag>, "P_BagFindTempItem"},
    {"Bag_GetItemHue", lua::native<getHue>},
    {"Bag_ItemToCode", lua::native<getNoCode>, "P_BagGetString"},
    {"Bag_GetOtherCoin", ofManager<&PackageManager::GetOtherCoin>},

    {"Bag_GetOpenCount", lua::native<getBagSize>, "P_GetBagOpenCount"},
    {"Bag_GetEmptyPos", lua::native<getFreeSlot<EICT_Bag>>},
    {"Storage_GetEmptyPos", lua::native<getFreeSlot<EICT_Storage>>},
    {"Bag_GetAllItemWeight", lua::native<getWeights>},
    {"Bag_GetWeight", ofManager<&PackageManager::GetAllItemBagWeight>},
    {"Bag_GetEquipWeight", ofManager<&PackageManager::GetAllEquipWeight>},
    {"Bag_GetWeaponBrawn", ofManager<&PackageManager::GetAllItemEquipBrawn>},

    {"Bag_SplitItem", lua::native<splitStack>, "P_BagSplitItem"},
    {"Bag_PutInStorage", lua::native<moveItem<EICT_Bag, EICT_Storage>>, "P_BagPutInStorage"},
    {"Bag_PutInSeniorStorage", lua::native<storeFromPlace>},
    {"Storage_PutInBag", lua::native<moveItem<EICT_Storage, EICT_Bag>>, "P_StoragePutInBag"},
    {"Bag_EquipTakeOff", lua::native<moveItem<EICT_Equip, EICT_Bag>>, "P_EquipTakeOff"},
    {"Bag_SortOut", lua::native<tidy<EICT_Bag>>, "P_BagSortOut"},
    {"Storage_SortOut", lua::native<tidy<EICT_Storage>>, "P_StorageSortOut"},
    {"Bag_Stall", lua::native<prepareStall>, "P_BagStall"},

    {"Bag_BindBagItemCtrl", lua::native<bindToBag>, "P_ItemCtrlBagBindItem"},
    {"Bag_BindEquipItemCtrl", lua::native<bindToEquipment>, "P_ItemCtrlEquipBindItem"},
    {"Bag_BindOtherEquipCtrl", lua::native<bindToOtherEquipment>},
    {"Bag_SetEquipItemCtrl", lua::native<makeEquipmentSlot>},
    {"Storage_BindItem", lua::native<bindToStorage>, "P_StorageSignBindItem"},
    {"Bag_SetChangeEvent", ofManager<&PackageManager::SetBagChangeEvent>, "P_BagSetChangeEvent"},

    {"Bag_Update", lua::native<updateBag>, "P_BagUpdate"},
    {"Bag_UpdatePlayerCapital", ofManager<&PackageManager::UpdatePlayerCapital>, "P_UpdatePlayerCapital"},
    {"Bag_EquipUpdate", lua::native<updateEquipment>, "P_EquipUpdate"},
    {"Bag_ReplayAllItem", ofManager<&World::AddUpdateEquipViewTime>},
    {"Storage_UpdatePage", ofManager<&PackageManager::UpdateLuaStorage>, "P_StorageUpdatePage"},
    {"Bag_UpdateOneItem", lua::native<updateBagSlot>},
    {"Bag_UpdateThisItem", lua::native<updateSlot>},
    {"P_StorageUpdateItem", lua::native<updateStorageSlot>},

    {"NewEquip_GetData", lua::native<getNewEquipment>, "P_NewEquipGetData"},
    {"NewEquip_Change", lua::native<wearNewEquipment>, "P_NewEquipChange"},
    {"NewEquip_SetNoTip", lua::native<switchOffersOff>, "P_NewEquipSetNoTip"},
    {"Bag_SetNoTipNewEquip", lua::native<switchOffersOff>},
    {"P_NewEquipClearAll", ofManager<&PackageManager::ClearAllEquipRecommend>},

    {"Bag_GetOtherPlayerItems", withoutEffect},
    {"P_BagUseItem", withoutEffect},
    {"P_BagUseItemByType", withoutEffect},
    {"P_BagDiscardItem", withoutEffect},
};

// The same three manager functions are also in the list above as Bag_GetWeight, Bag_GetEquipWeight
// and Bag_GetWeaponBrawn. Here they go into QX_DATA, so a change to one of them is seen under both
// names.
constexpr std::initializer_list<LuaEntry> facts = {
    {"P_GetBagWeight", ofManager<&PackageManager::GetAllItemBagWeight>},
    {"P_GetEquipWeight", ofManager<&PackageManager::GetAllEquipWeight>},
    {"P_GetWeaponBrawn", ofManager<&PackageManager::GetAllItemEquipBrawn>},
};

}  // namespace

void registerBagFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}

void registerBagFacts() {
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
