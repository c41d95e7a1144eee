// Starting and stopping the manager, its containers, and finding items in them.
#include "item/package_manager.h"

#include <algorithm>

#include "base/lookup.h"
#include "engine/main_loop.h"
#include "item/exchange_business_mgr.h"
#include "item/pick_item_act_layer.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"

namespace {

// Of the stacks that fit, the smallest; of equal ones the first.
template <class Fits>
ItemDataInfo* findSmallest(ItemMap* items, Fits fits) {
    if (!items) return nullptr;
    ItemDataInfo* smallest = nullptr;
    for (auto& [slot, item] : *items) {
        if (fits(item) && (!smallest || item.m_nNum < smallest->m_nNum)) smallest = &item;
    }
    return smallest;
}

// The numbers are the server's: a sum beyond all reason stops at the end of the range.
template <class Share>
int sum(const ItemMap* items, Share share) {
    if (!items) return 0;
    int64_t total = 0;
    for (const auto& [slot, item] : *items) {
        // The total goes back into 32 bits after each item, which leaves the 64-bit addition room
        // for the next share. 2147483000 plus 1000 becomes 2147483647, and later items start from
        // there.
        total = std::clamp<int64_t>(total + share(item), INT32_MIN, INT32_MAX);
    }
    return static_cast<int>(total);
}

// type_identity_t keeps the second argument out of the deduction: Value comes from the list alone,
// and a value of another arithmetic type is converted to it.
template <class Value>
bool isEmptyOrHolds(const std::vector<Value>& list, const std::type_identity_t<Value>& value) {
    return list.empty() || std::find(list.begin(), list.end(), value) != list.end();
}

// A filter's flag asks for 0 or for 1; any other number asks nothing.
bool fitsFlag(int wanted, int value) {
    // With -1 anything passes; with 1 a value of 1 passes, but 0 and 2 do not.
    return (wanted != 0 && wanted != 1) || wanted == value;
}

}  // namespace

ItemDataInfo::~ItemDataInfo() {
    // Runs for each record, registered or not, since DeleteGoodsInfoTemp ignores unknown
    // addresses. Without it m_shownRecords would keep a pointer to a dead record.
    PackageManager::getInstance().DeleteGoodsInfoTemp(this);
}

// Starting and stopping.

PackageManager& PackageManager::getInstance() {
    // Created at the first call and not deleted, so a record destroyed while the program exits can
    // still call into it from its destructor.
    static auto* instance = new PackageManager;
    return *instance;
}

// The sizes of bag and storage come from the server.
PackageManager::PackageManager()
    : m_containers{{EICT_Bag, {}},     {EICT_Bag2, {}},   {EICT_Storage, {}},  {EICT_Equip, {100}},
                   {EICT_Horse, {10}}, {EICT_Bag3, {40}}, {EICT_Equip2, {200}}} {}

PackageManager::~PackageManager() = default;

int PackageManager::init() {
    using Self = PackageManager;
    initData();
    // These two settings are renewed here and not in initData, so a reset between roles keeps what
    // SetNoNewEquipTip and AddAllowEffectEquipPos have set, until the next init.
    m_bNoNewEquipTip = false;
    m_mapAllowEffectPos = {{EquipPos::body, 1}, {EquipPos::secondBody, 1}};
    m_handlers.start(this,
                     {{ID_COMMAND_Package_SetRoleInitAllItem, &Self::onInitLocalPlayerItem},
                      {ID_COMMAND_Package_ChangeItemPosInSameCon, &Self::onChangeItemPosInSameCon},
                      {ID_COMMAND_Package_StackItem, &Self::onStackItem},
                      {ID_COMMAND_Package_ChangeItemPosInDifferentCon, &Self::onChangeItemPosInDifferentCon},
                      {ID_COMMAND_Package_AddStackItem, &Self::onAddStackItem},
                      {ID_COMMAND_Package_ItemReorderWithIndex, &Self::onItemReorderWithIndex},
                      {ID_COMMAND_Package_ItemReorderWithOrder, &Self::onItemReorderWithOrder},
                      {ID_COMMAND_Package_InitAllMoney, &Self::onInitAllMoney},
                      {ID_COMMAND_ROLE_MONEY_LIST, &Self::onUpdateOtherCoin},
                      {ID_COMMAND_Package_ChangeSilver, &Self::onChangeSilver},
                      {ID_COMMAND_Package_ChangeYuanbao, &Self::onChangeYuanbao},
                      {ID_COMMAND_Package_ChangeBagCoin2, &Self::onChangeBagCoin2},
                      {ID_COMMAND_Package_ItemRemove, &Self::onItemRemove},
                      {ID_COMMAND_Package_UseItemResult, &Self::onItemUsedResult},
                      {ID_COMMAND_Package_PutdownFail, &Self::onItemPutDownFail},
                      {ID_COMMAND_Package_AddNewItem, &Self::onAddNewItem},
                      {ID_COMMAND_Package_UpdateItem, &Self::onUpdateItem},
                      {ID_COMMAND_Package_AddNewEquip, &Self::onAddNewEquip},
                      {ID_COMMAND_Package_UpdateEquip, &Self::onUpdateEquip},
                      {ID_COMMAND_Package_OnEquipResult, &Self::onEquipResult},
                      {ID_COMMAND_Package_OnUnequipResult, &Self::onUnEquipItem},
                      {ID_COMMAND_Package_EquipAttriChange, &Self::onEquipAttrChange},
                      {ID_COMMAND_Package_DurabilityChange, &Self::onEquipDurabilityChange},
                      {ID_COMMAND_Package_VolumeExtend, &Self::onVolumeExtend},
                      {ID_COMMAND_Package_Exploits, &Self::onExploitsChange},
                      {ID_COMMAND_Package_EquipLuckChangeShow, &Self::onEquipLuckChange},
                      {ID_COMMAND_Skill_LearnedResult, &Self::onSkillLearnedResult},
                      {ID_COMMAND_Package_EquipRide, &Self::onEquipRide},
                      {ID_COMMAND_Package_UnEquipRide, &Self::onUnEquipRide},
                      {ID_COMMAND_ITEM_CUSTOM_VAR_LOAD, &Self::onItemCustomVarLoad},
                      {ID_COMMAND_CUSTOM_VAR_UPDATE, &Self::onItemCustomVarUpdate},
                      {ID_COMMAND_UPDATE_ITEM_NEW_ID, &Self::onChangeOldItemID},
                      {ID_COMMAND_Other_OpenStore, &Self::onOpenStore}});
    engine::MainLoop::getInstance().getTimers().start(this, {this, &Self::update}, 1);
    return 1;
}

// The records of other players' items stay registered, and their serials taken: the windows that show them
// outlive this reset, and each record unregisters itself. What the scripts have switched stays, too.
void PackageManager::initData() {
    ClearAllItem();
    m_nBagWeight = m_nAllEquipWeight = m_nEquipBrawn = 0;
    m_coins.fill(0);
    m_mapOtherCoin.clear();
    m_n64TotalBillYuanbao = 0;
    m_mapCustomVar.clear();
    m_mapNewSerial.clear();
    // Restarting the count while a record is still shown could hand out its serial a second time:
    // with -2 still open, the next new record would be -2 again.
    if (m_shownRecords.empty()) m_n64TempSerial = -1;

    m_mapEquipWait.clear();
    m_bSplitAction = m_bRidePending = false;
    forgetDrop();
    m_nWaitTypeId = 0;
    m_proposedOrders.clear();
    m_appliedOrder = {};

    ClearAllEquipRecommend();
}

int PackageManager::destroy() {
    // Messages and timers stop before the data goes, so that neither fills it again. The instance
    // remains, and init can start it once more.
    m_handlers.stop();
    engine::MainLoop::getInstance().getTimers().stopAll(this);
    initData();
    return 1;
}

// Containers.

PackageManager::Container* PackageManager::findContainer(int kind) {
    // The alias is resolved in this one place, so whatever reaches a container through here treats
    // both numbers as the bag. A kind that is not in the map gives null.
    return base::findIn(m_containers, kind == EICT_BagAlias ? EICT_Bag : kind);
}

const PackageManager::Container* PackageManager::findContainer(int kind) const {
    return const_cast<PackageManager*>(this)->findContainer(kind);
}

ItemMap* PackageManager::getItemMap(int kind) {
    Container* container = findContainer(kind);
    return container ? &container->items : nullptr;
}

int PackageManager::getConSize(int kind) const {
    const Container* container = findContainer(kind);
    return container ? container->size : 0;
}

void PackageManager::setConSize(int kind, int size) {
    // Slots are int16_t, so the size may not pass 32767: a size of 40000 is stored as 32767, a
    // negative one as 0.
    if (Container* container = findContainer(kind)) container->size = std::clamp<int>(size, 0, INT16_MAX);
}

void PackageManager::addNewItem(const ItemDataInfo& item) {
    ItemMap* items = getItemMap(item.m_eConType);
    if (!items || item.m_n64Serial == 0) return;
    noteChange(items);
    // try_emplace copies the item just when the slot is free, and then the item's own hue stays.
    // In a taken slot everything but the hue is replaced: an item of hue 0 put over one of hue 3
    // ends with 3.
    auto [place, isNew] = items->try_emplace(item.m_n16Index, item);
    if (isNew) return;
    const int hue = place->second.m_nHue;
    place->second = item;
    place->second.m_nHue = hue;
}

void PackageManager::addNewItem(ItemMap* items, const ItemDataInfo& item) {
    if (!items || item.m_n64Serial == 0) return;
    noteChange(items);
    // Unlike the overload above, operator[] first makes a default record in a free slot, so the
    // hue taken over there is the default one and not the item's.
    ItemDataInfo& place = (*items)[item.m_n16Index];
    const int hue = place.m_nHue;
    place = item;
    place.m_nHue = hue;
}

bool PackageManager::removeItemWithIndex(ItemMap* items, int16_t slot) {
    if (!items || items->erase(slot) == 0) return false;
    noteChange(items);
    return true;
}

bool PackageManager::removeItemWith64(ItemMap* items, int64_t serial) {
    const ItemDataInfo* item = getItemWithMap64(items, serial);
    // The slot is passed by value, so it outlives the record that it is read from. This relies on
    // m_n16Index matching the key under which the item lies.
    return item && removeItemWithIndex(items, item->m_n16Index);
}

void PackageManager::destoryCon(int kind) {
    if (ItemMap* items = getItemMap(kind)) items->clear();
}

void PackageManager::ClearAllItem() {
    for (auto& [kind, container] : m_containers) container.items.clear();
}

void PackageManager::ChangeIDName(int64_t roleId, const std::string& name) {
    for (auto& [kind, container] : m_containers) {
        for (auto& [slot, item] : container.items) {
            if (item.m_n64OwnerId == roleId) item.m_strOwnerName = name;
        }
    }
}

// Finding items.

ItemDataInfo* PackageManager::getItemWithConIndex(int kind, int16_t slot) {
    return getItemWithMapIndex(getItemMap(kind), slot);
}

ItemDataInfo* PackageManager::getItemWithMapIndex(ItemMap* items, int16_t slot) {
    if (!items) return nullptr;
    auto found = items->find(slot);
    return found == items->end() ? nullptr : &found->second;
}

ItemDataInfo* PackageManager::getItemWithCon64(int kind, int64_t serial) {
    return getItemWithMap64(getItemMap(kind), serial);
}

ItemDataInfo* PackageManager::getItemWithMap64(ItemMap* items, int64_t serial) {
    if (!items) return nullptr;
    for (auto& [slot, item] : *items) {
        if (item.m_n64Serial == serial) return &item;
    }
    return nullptr;
}

ItemDataInfo* PackageManager::getItemWith64(int64_t serial) {
    for (int kind : {EICT_Bag, EICT_Equip, EICT_Equip2, EICT_Storage, EICT_Horse}) {
        if (ItemDataInfo* item = getItemWithCon64(kind, serial)) return item;
    }
    return nullptr;
}

ItemDataInfo* PackageManager::getItemWithConType(int kind, uint32_t typeId) {
    return getItemWithMapType(getItemMap(kind), typeId);
}

ItemDataInfo* PackageManager::getItemWithMapType(ItemMap* items, uint32_t typeId) {
    return findSmallest(items, [&](const ItemDataInfo& item) { return item.m_dwTypeId == typeId; });
}

ItemDataInfo* PackageManager::getItemWithBConType(int kind, uint32_t typeId, bool bound) {
    ItemDataInfo* item = getItemWithBMapType(getItemMap(kind), typeId, bound);
    // The asked sort wins even against a smaller stack: with 20 bound and 3 unbound, asking for
    // bound gives the 20. The 3 come when there is no bound stack at all.
    return item ? item : getItemWithConType(kind, typeId);
}

ItemDataInfo* PackageManager::getItemWithBMapType(ItemMap* items, uint32_t typeId, bool bound) {
    return findSmallest(
        items, [&](const ItemDataInfo& item) { return item.m_dwTypeId == typeId && item.m_bBind == bound; });
}

int16_t PackageManager::getItemPos(ItemMap* items, int64_t serial) {
    const ItemDataInfo* item = getItemWithMap64(items, serial);
    return item ? item->m_n16Index : -1;
}

void PackageManager::getKindItemMap(int kind, uint32_t typeId, ItemMap& found) {
    if (kind != EICT_Bag || typeId == UINT32_MAX) return;
    // The bag's container is made in the constructor, so the pointer is not null. Copies are added
    // to what the caller's map already holds, and a slot that is taken there is kept.
    for (const auto& [slot, item] : *getItemMap(EICT_Bag)) {
        if (item.m_dwTypeId == typeId) found.try_emplace(slot, item);
    }
}

void PackageManager::FindOutItem(const NeedItemData* filter, std::vector<int64_t>& serials) {
    serials.clear();
    if (!filter) return;
    // Here the position in the list is the slot, and the filter's other fields are not read. Items
    // in slots 0 and 2 alone give serial, 0, serial and then zeros up to 200 entries.
    if (filter->iAllBag) {
        constexpr int16_t largestBag = 200;
        for (int16_t slot = 0; slot < largestBag; ++slot) {
            const ItemDataInfo* item = getItemWithConIndex(EICT_Bag, slot);
            serials.push_back(item ? item->m_n64Serial : 0);
        }
        return;
    }
    for (const auto& [slot, item] : *getItemMap(EICT_Bag)) {
        if (item.m_n64Serial > 0 && !item.m_bTrade && passes(item, *filter))
            serials.push_back(item.m_n64Serial);
    }
}

bool PackageManager::passes(const ItemDataInfo& item, const NeedItemData& filter) const {
    if (!fitsFlag(filter.iBind, item.m_bBind) || !fitsFlag(filter.iNeedType, item.isEquipment()))
        return false;
    // Parts are compared just for a filter that asks for equipment; with other values of iNeedType
    // the list EquipPart has no effect.
    if (filter.iNeedType == 1 &&
        !isEmptyOrHolds(filter.EquipPart, getEquipTypeData(item.m_dwTypeId).PosIndex)) {
        return false;
    }
    if (!isEmptyOrHolds(filter.FindItem, item.m_dwTypeId)) return false;
    const ItemTypeData* type = getPackateForTypeid(item.m_dwTypeId);
    // The conditions below need a row of the table; a type without one passes on the strength of
    // those above.
    if (!type) return true;
    // iForbiddenConsign differs from the flags: just -1 means any, and other numbers must match
    // exactly, so 2 demands a ForbiddenSell of 2.
    return fitsFlag(filter.iTransaction, type->bTransaction) && fitsFlag(filter.iSellShop, type->cansell) &&
           (filter.iForbiddenConsign == -1 || filter.iForbiddenConsign == type->ForbiddenSell) &&
           isEmptyOrHolds(filter.ItemKey, type->KeyName);
}

void PackageManager::getSellAll(std::vector<int64_t>& serials) {
    constexpr int junk = 2;
    // Serials are appended: unlike FindOutItem, this keeps what the caller's list already holds.
    for (const auto& [slot, item] : *getItemMap(EICT_Bag)) {
        if (getItemTypeData(item.m_dwTypeId).cansell == junk) serials.push_back(item.m_n64Serial);
    }
}

// Counting.

int PackageManager::GetUsedCount(int kind) const {
    const Container* container = findContainer(kind);
    return container ? static_cast<int>(container->items.size()) : -1;
}

int PackageManager::getBlankCount(int kind) const {
    // Without the test a kind without container would seem to have a free slot, as 0 - (-1) is 1.
    // The result is negative when more items lie in a container than its size, say 40 - 42 = -2.
    return findContainer(kind) ? getConSize(kind) - GetUsedCount(kind) : 0;
}

int PackageManager::getBlankSpace(int kind, int start) const {
    const Container* container = findContainer(kind);
    if (!container) return -1;
    // A negative start counts as 0, and one at or past the size gives -1. The cast loses nothing,
    // because setConSize keeps sizes within int16_t.
    for (int slot = std::max(start, 0); slot < container->size; ++slot) {
        if (!container->items.contains(static_cast<int16_t>(slot))) return slot;
    }
    return -1;
}

int PackageManager::getItemNumber(int kind, uint32_t typeId) const {
    const Container* container = findContainer(kind);
    return container ? getItemNumber(&container->items, typeId) : 0;
}

int PackageManager::getItemNumber(const ItemMap* items, uint32_t typeId) const {
    if (typeId == 0) return 0;
    return sum(items, [&](const ItemDataInfo& item) { return item.m_dwTypeId == typeId ? item.m_nNum : 0; });
}

// Counts the single stack in a slot; getItemNumber, which differs by one capital letter, sums a
// type over the container.
int PackageManager::GetItemNumber(int kind, int16_t slot) {
    const ItemDataInfo* item = getItemWithConIndex(kind, slot);
    return item ? item->m_nNum : 0;
}

int PackageManager::getBindItemNumBer(const ItemMap* items, uint32_t typeId, bool bound) const {
    return sum(items, [&](const ItemDataInfo& item) {
        return item.m_dwTypeId == typeId && item.m_bBind == bound ? item.m_nNum : 0;
    });
}

// Weights.

void PackageManager::ResetBagAllItemWeight() {
    m_nBagWeight = sum(getItemMap(EICT_Bag), [](const ItemDataInfo& item) {
        // Widening before multiplying keeps a large product whole until sum limits it: 100000
        // pieces of weight 50000 make 5000000000, stored as 2147483647.
        return item.m_n64Serial > 0 ? int64_t{item.m_nNum} * item.m_nWeight : 0;
    });
}

void PackageManager::ResetEquipAllWeight() {
    auto weight = [](const ItemDataInfo& item) { return item.m_n64Serial > 0 ? item.m_nEquipWeight : 0; };
    m_nAllEquipWeight = sum(getItemMap(EICT_Equip), weight) + sum(getItemMap(EICT_Equip2), weight);
}

void PackageManager::ResetEquipAllBrawn() {
    const ItemDataInfo* weapon = getItemWithConIndex(EICT_Equip, EquipPos::weapon);
    m_nEquipBrawn = weapon ? weapon->m_nBrawn : 0;
}

// Money.

int64_t PackageManager::GetCoin(int kind) const {
    return kind >= 0 && kind < ECT_Count ? m_coins[kind] : 0;
}

void PackageManager::setCoin(int kind, int64_t amount) {
    if (kind >= 0 && kind < ECT_Count) m_coins[kind] = amount;
}

int64_t PackageManager::GetOtherCoin(int kind) const {
    auto found = m_mapOtherCoin.find(kind);
    return found == m_mapOtherCoin.end() ? 0 : found->second;
}

// Records of others.

std::unique_ptr<ItemDataInfo> PackageManager::CreateTempGoodsData() {
    auto item = std::make_unique<ItemDataInfo>();
    // Decrementing before use makes the first serial -2, as the counter starts at -1. So -1 stays
    // free, which extendPackage takes for a payment with yuanbao.
    item->m_n64Serial = --m_n64TempSerial;
    AddOtherCtrlGoodsData(item->m_n64Serial, item.get());
    return item;
}

void PackageManager::AddOtherCtrlGoodsData(int64_t serial, ItemDataInfo* item) {
    if (serial == 0 || !item) return;
    // A record has one place at most, as m_shownPlaces holds a single iterator for it. Adding it
    // again without this step would leave its older entry behind after its destruction. It also
    // makes the record the newest of its serial, because a multimap puts equal keys at the end of
    // their range.
    DeleteGoodsInfoTemp(item);
    m_shownPlaces[item] = m_shownRecords.emplace(serial, item);
}

void PackageManager::DeleteGoodsInfoTemp(const ItemDataInfo* item) {
    auto found = m_shownPlaces.find(item);
    if (found == m_shownPlaces.end()) return;
    // The iterator is stored in the entry that the next line erases, so it has to be used first.
    // It stays valid while other records come and go, as multimap iterators do.
    m_shownRecords.erase(found->second);
    m_shownPlaces.erase(found);
}

// An item changes while older records of it are still shown, so the server's last word on it counts. Links
// come last: anybody can write one, and a forged one must not stand in for goods that are on offer.
ItemDataInfo* PackageManager::getGoodsInfoTemp(int64_t serial) {
    if (serial == 0) return nullptr;
    if (ItemDataInfo* item = getItemWith64(serial)) return item;
    for (int kind : {EICT_Bag2, EICT_Bag3}) {
        if (ItemDataInfo* item = getItemWithCon64(kind, serial)) return item;
    }
    if (m_described && m_described->m_n64Serial == serial) return m_described.get();
    for (int side : {ExchangeBusinessMgr::localSide, ExchangeBusinessMgr::remoteSide}) {
        if (ItemDataInfo* item = ExchangeBusinessMgr::getInstance().GetStallGoodsInfo(side, serial))
            return item;
    }
    // An empty std::function throws when called, so it is tested first; until setMailItemFinder
    // has run, mails are passed over.
    if (ItemDataInfo* item = m_findMailItem ? m_findMailItem(serial) : nullptr) return item;
    const auto [oldest, end] = m_shownRecords.equal_range(serial);
    // Walks from the newest record to the oldest and stops at the first that is no link. Of a
    // plain A, a plain B and a link C, added in that order, B is the answer; of links alone the
    // newest is. Stepping back before reading keeps `end` from being dereferenced, and an empty
    // range skips the loop.
    for (auto shown = end; shown != oldest;) {
        if (!(--shown)->second->m_isFromLink) return shown->second;
    }
    return oldest != end ? std::prev(end)->second : nullptr;
}

int64_t PackageManager::GetTempToTruleID(int64_t serial) const {
    auto found = m_mapNewSerial.find(serial);
    return found == m_mapNewSerial.end() ? 0 : found->second;
}

const ItemDataCustomVar* PackageManager::GetItemCustomVar(int64_t serial) {
    const ItemDataInfo* shown = getGoodsInfoTemp(serial);
    // A link that brought no variables falls back on the server's. The answer points into the
    // shown record or into m_mapCustomVar, so it must not be kept beyond either.
    const bool isLink = shown && !shown->m_linkVariables.empty();
    return isLink ? &shown->m_linkVariables : findServersVariables(serial);
}

const CustomVars* PackageManager::findServersVariables(int64_t serial) const {
    return base::findIn(m_mapCustomVar, serial);
}
