// What the player owns, as the server tells it: the items in their containers, and money. A request locks the
// items it touches and changes nothing else. Also keeps what the tables say about types of items.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "config/animations.h"
#include "engine/geometry.h"
#include "item/item_data_info.h"
#include "item/item_type_data.h"
#include "net/messages.h"

class PickItemActLayer;
class st_custom_var;
class st_db_Equip_info;
class st_db_Item_Info;
namespace engine {
class Frame;
}

enum ECoinType : int { ECT_Silver, ECT_Yuanbao, ECT_BindSilver, ECT_Coin2, ECT_Count };

class PackageManager {
public:
    enum class ItemSound { get, pickup, putdown, use, slash, hit, drop };

    static PackageManager& getInstance();

    // Starting and stopping, by the world. `initData` forgets what belongs to the role.
    int init();
    void initData();
    int destroy();
    void update(float seconds);  // releases the locks of requests that were never answered; runs by itself

    // Tables, taken over when they are loaded.
    void InitPackageData();
    void InitEquipLevelUp();
    void InitSculptureData();
    void InitEquipData();
    void InitEquipSuitAttriData();
    void InitAniTime() { config::readAnimations(); }
    void InitGoldIcon();
    void InitHair();

    // Types of items. An unknown one is ItemTypeData::INVALID_TYPE_DATA, or null where a pointer is answered;
    // its pictures are the question mark.
    const ItemTypeData& getItemTypeData(uint32_t typeId) const;
    const ItemTypeData* getPackateForTypeid(uint32_t typeId) const;
    const ItemTypeData* getPackateForKey(const std::string& keyName) const;
    const std::map<uint32_t, const ItemTypeData*>& getMapPackage() const { return m_mapPackage; }
    bool isValidItem(uint32_t typeId) const { return getItemTypeData(typeId).Type != ItemKind::unknown; }
    std::string getIconFrameName(uint32_t typeId) const;
    std::string getDropIconForID(uint32_t typeId) const;
    std::string getTipIconForID(uint32_t typeId) const;
    std::string getGoldIconByNum(int64_t amount) const;  // empty when no row holds the amount
    void playSoundEffect(int typeId, ItemSound sound) const;
    void playSoundEffect(const ItemTypeData* type, ItemSound sound) const;

    // Types of equipment. An unknown one gets a default record.
    const EquipTypeData& getEquipTypeData(uint32_t typeId) const;
    const EquipTypeData::BaseAttributes& getEquipBaseAttrDB(uint32_t typeId) const;
    int IsColoutEquip(int typeId) const;  // its position when that is one of fashion, else 0
    const sSuitData* FindOutSuitData(int suitId) const;
    const sEquipSuitAttriData* GetSuitAttri(int suitId) const;

    // Strengthening, whose rows count from 0, and holes for gems, whose rows count from 1.
    const ConfigTable::EquipLevelUp* GetNextEquipLevelData(int index) const;
    int GetLevelDataIncrease(int index) const;  // in thousandths
    int GetLevelDataCount() const { return static_cast<int>(m_vecLevelUp.size()); }
    std::vector<int> GetLevelUpGemID(int level) const;
    const ConfigTable::SculptureData* GetNextSculptureData(int number) const;
    int GetSculptureCount() const { return static_cast<int>(m_vecSculpture.size()); }

    // Other tables.
    const AniTimeData* GetAniTimeData(int64_t id) const { return config::findAnimation(id); }
    const stuHair& getHair(int id) const;  // an empty record for an unknown id
    std::string GetHair(int id, bool = false) const { return getHair(id).NView; }
    std::string getMSG(int id) const;  // of the table RoleError
    engine::Frame* getIconFrameByName(const std::string& file) const;
    static engine::Color3 GetQualityColor(int quality);

    // Filling records: from the server's, from a type alone, and from and to the link in a chat line.
    // StringToEquip takes what stands between "<Equip=" and ">".
    void TranslationItemData(const st_db_Item_Info* message, ItemDataInfo& item) const;
    void TranslationEquipData(const st_db_Equip_info* message, ItemDataInfo& item) const;
    void TranslationGoodsDataWithTypeID(int typeId, ItemDataInfo& item, int16_t slot) const;
    std::string EquipToString(const ItemDataInfo* item, std::string& bracketedName) const;
    void StringToEquip(const std::string& code, ItemDataInfo* item);

    // Containers (EItemConType). A kind without one has no items and no size.
    ItemMap* getItemMap(int kind);
    int getConSize(int kind) const;
    void setConSize(int kind, int size);
    // Puts the item into its container and slot. It takes over the hue of the item that lay there.
    void addNewItem(const ItemDataInfo& item);
    void addNewItem(ItemMap* items, const ItemDataInfo& item);  // in an empty slot it loses its hue
    bool removeItemWithIndex(ItemMap* items, int16_t slot);
    bool removeItemWithIndex(int kind, int16_t slot) { return removeItemWithIndex(getItemMap(kind), slot); }
    bool removeItemWith64(ItemMap* items, int64_t serial);
    void destoryCon(int kind);
    void ClearAllItem();
    void ChangeIDName(int64_t roleId, const std::string& name);  // of the owner of items
    bool hasInitItems() const { return m_bInitItems; }           // the server has sent a role's items

    // Finding items: null or -1 when there is none. A record stays until its container changes. Of several
    // stacks of a type the smallest is answered.
    ItemDataInfo* getItemWithConIndex(int kind, int16_t slot);
    ItemDataInfo* getWorn(int position);            // an EquipPos, of either set
    ItemDataInfo* getWornAtPosIndex(int posIndex);  // of an equipment type: there 100 is of the first set
    ItemDataInfo* getItemWithMapIndex(ItemMap* items, int16_t slot);
    ItemDataInfo* getItemWithCon64(int kind, int64_t serial);
    ItemDataInfo* getItemWithMap64(ItemMap* items, int64_t serial);
    ItemDataInfo* getItemWith64(int64_t serial);  // in any container but EICT_Bag2 and EICT_Bag3
    ItemDataInfo* getItemWithConType(int kind, uint32_t typeId);
    ItemDataInfo* getItemWithMapType(ItemMap* items, uint32_t typeId);
    // Prefers an item that is bound or unbound as asked, and else answers one of the other sort.
    ItemDataInfo* getItemWithBConType(int kind, uint32_t typeId, bool bound);
    ItemDataInfo* getItemWithBMapType(ItemMap* items, uint32_t typeId, bool bound);
    int16_t getItemPos(ItemMap* items, int64_t serial);
    void getKindItemMap(int kind, uint32_t typeId, ItemMap& found);
    void FindOutItem(const NeedItemData* filter, std::vector<int64_t>& serials);
    void getSellAll(std::vector<int64_t>& serials);

    // Counting.
    int GetUsedCount(int kind) const;  // -1 for a kind without container
    int getBlankCount(int kind) const;
    int getBlankSpace(int kind, int start) const;  // the first free slot from `start` on, or -1
    int getItemNumber(int kind, uint32_t typeId) const;
    int getItemNumber(const ItemMap* items, uint32_t typeId) const;
    int GetItemNumber(int kind, int16_t slot);
    int getBindItemNumBer(const ItemMap* items, uint32_t typeId, bool bound) const;

    // Weights, as last summed up.
    int GetAllItemBagWeight() const { return m_nBagWeight; }
    int GetAllEquipWeight() const { return m_nAllEquipWeight; }
    int GetAllItemEquipBrawn() const { return m_nEquipBrawn; }
    void ResetBagAllItemWeight();
    void ResetEquipAllWeight();
    void ResetEquipAllBrawn();

    // Money (ECoinType), and the other coins by their own numbers.
    int64_t GetCoin(int kind) const;
    int64_t GetOtherCoin(int kind) const;
    void setCoin(int kind, int64_t amount);
    void setOtherCoin(int kind, int64_t amount) { m_mapOtherCoin[kind] = amount; }
    int64_t getTotalBillYuanbao() const { return m_n64TotalBillYuanbao; }
    int getTotalRecharge() const { return m_totalRecharge; }
    void setTotalRecharge(int amount) { m_totalRecharge = amount; }

    // What shops pay for an item (without the rate: what it is worth), and ask for a second-hand type.
    int64_t GetSellShopPrice(const ItemDataInfo* item, bool applyRate) const;
    int64_t GetSecondHandTypePrice(int typeId) const;

    // Records that windows show without the player owning them, found by their serials as long as they live.
    // Of several with one serial the last one added is found.
    std::unique_ptr<ItemDataInfo> CreateTempGoodsData();  // with a new, negative serial
    void AddOtherCtrlGoodsData(int64_t serial, ItemDataInfo* item);
    void DeleteGoodsInfoTemp(const ItemDataInfo* item);
    ItemDataInfo* getGoodsInfoTemp(int64_t serial);  // owned, offered, mailed or shown; or null
    // While it lives, the record is found before any other but the player's own.
    class Description {
    public:
        explicit Description(std::shared_ptr<ItemDataInfo> record)
            : m_outer(std::exchange(getInstance().m_described, std::move(record))) {}
        ~Description() { getInstance().m_described = std::move(m_outer); }
        Description(const Description&) = delete;
        Description& operator=(const Description&) = delete;

    private:
        std::shared_ptr<ItemDataInfo> m_outer;
    };
    int64_t GetTempToTruleID(int64_t serial) const;  // the serial that the server gave it since, or 0
    // The application hands in how the attachment of a mail is found.
    void setMailItemFinder(std::function<ItemDataInfo*(int64_t serial)> find) {
        m_findMailItem = std::move(find);
    }

    // Custom variables. Those of a link count while the link is all that is known of the item.
    const ItemDataCustomVar* GetItemCustomVar(int64_t serial);    // or null
    CustomVars* GetRoleCustomVar() { return &m_roleCustomVars; }  // the world fills and empties it

    // Locks and marks.
    void lockItemByIndex(int kind, int16_t slot, bool redraw) { setLockAt(kind, slot, true, redraw); }
    void unLockItemByIndex(int kind, int16_t slot, bool redraw) { setLockAt(kind, slot, false, redraw); }
    void lockItemBy64(int kind, int64_t serial, bool redraw) { setLockOf(kind, serial, true, redraw); }
    void unLockItemBy64(int kind, int64_t serial, bool redraw) { setLockOf(kind, serial, false, redraw); }
    void lockItemByCon(int kind, bool redraw) { setLocks(kind, true, redraw); }
    void unLockItemByCon(int kind, bool redraw) { setLocks(kind, false, redraw); }
    void LockAllItem(int kind, bool locked) { setLocks(kind, locked, false); }
    bool hasLockItem(int kind) const;
    void SetItemTrade(int64_t serial, bool inTrade);
    void SetTouchItemID(int64_t serial) { m_n64TouchItemId = serial; }  // whose tip is open
    void closeTipOf(int64_t serial);  // it left the place where it was shown

    // Requests: moving within a container (a count of 0 moves all) and between two, tidying, enlarging.
    void changeItemPosition(int kind, int16_t from, int16_t to, int count);
    void changeItemPosition(int source, int destination, int16_t from, int16_t to, int);
    void SetSplitAction(bool splits) { m_bSplitAction = splits; }  // the next new stack is no gain
    void reorderPackage(int kind);
    static constexpr int extendsBag = 0, extendsStorage = 1;
    void extendPackage(int64_t serial, int type);  // with an item, or for -1 with yuanbao
    void useYuanbaoToExpendPackage() { extendPackage(-1, extendsBag); }
    void useYuanbaoToExpendStorage() { extendPackage(-1, extendsStorage); }

    // Requests: dropping on the ground. For a bound item the player is asked first.
    void putDownBagItem(int64_t serial);
    void putDownBagItem(int16_t slot, int kind);
    void DesideDrop();
    void DropCancel();

    // Requests: wearing. Where two of a kind are worn, `byRank` replaces the lesser one.
    int changEquip(int64_t serial, bool byRank);
    void roleGetEquip(const ItemDataInfo* item, int position);
    void equipRide(int64_t serial);
    void unEquipRide(int64_t serial);
    void SetEquipChangeMode(int mode);  // 0 by rank, 1 in turns
    void AddAllowEffectEquipPos(int position, int value) { m_mapAllowEffectPos[position] = value; }
    bool IsAllowEffctEquipPos(int position) const;
    const std::vector<int>& GetAllEquipPos() const;

    // Requests: using.
    bool useBagItemWithInfo(const ItemDataInfo* item);  // whether a request went out
    void useBagItemWithIndex(int16_t slot);
    void useBagItemWithServerID(int64_t serial);
    int useBagItemWithType(uint32_t typeId, uint32_t fallbackTypeId);  // 1 when one of `typeId` was used
    void useDrugItem_AutoProtece(const ItemDataInfo* item);
    void P_BagUseItem(int64_t serial);  // uses or puts on, as a double tap does
    void UpdateUseItemData(int64_t serial);
    void showErrorInfoByUseItem(uint32_t code);
    void UpdateQuickItem(uint32_t typeId, bool wasUsed);
    void ClearWaitID() { m_nWaitTypeId = 0; }
    // A type that is used as soon as it arrives in the bag; 0 for none.
    int GetBuyUseItemID() const { return m_buyUseTypeId; }
    void SetBuyUseItemID(int typeId) { m_buyUseTypeId = typeId; }

    // New equipment that ranks above what the player wears, and the window that offers it.
    void AddNewEquipInfo(int64_t serial);
    int IsBetterEquip(const ItemDataInfo* worn, const ItemDataInfo* candidate) const;  // 1, 0 or -1
    int DoBetterMyEquip1(const ItemDataInfo* item, int16_t position);
    int DoBetterMyEquip2(const ItemDataInfo* item, int16_t position);
    void AddNewEquip(int64_t serial);
    void DelNewEquip(int64_t serial);
    int DelBestEquipRecommend(int64_t serial);
    void DelBestEquipRecommend(int16_t position);
    void ClearAllEquipRecommend();
    void SetNoNewEquipTip(bool off) { m_bNoNewEquipTip = off; }
    const std::vector<int64_t>& getRecommendList() const { return m_vecRecommend; }       // the oldest first
    const std::map<int16_t, int64_t>& getRecommendMap() const { return m_mapRecommend; }  // by position
    void ShowNewEquip(int64_t serial);
    void UpdateNewEquip();
    void CloseNewEquip();

    // The flights of picked items into the bag, while the world has a layer for them.
    void setPickItemLayer(PickItemActLayer* layer);
    PickItemActLayer* getPickItemLayer() const;
    void AddPickItemActData(int64_t id, int typeId, const engine::Vec2& position, int64_t amount);
    void UpdatePickItemBagPos();
    void DeletePickItemActData(int64_t id);
    void PlayPickItemActData(int64_t id);
    void ClearAllItemAct();

    // Redrawing what windows have bound.
    void updateUiWithConType(int kind, int16_t slot);
    void UpdateLuaEquip(int position);  // below 1: all
    void UpdateLuaPackage();
    void UpdateLuaPackageBlank();
    void UpdateLuaPackageOneBox2(int16_t slot);
    void UpdateLuaStorage();
    void UpdateLuaStorageOneBox2(int16_t slot);
    void UpdatePlayerCapital();
    void UpdateEquipDurable();
    void SetBagChangeEvent(const std::string& function) { m_strBagChangeEvent = function; }

    // Without effect.
    void AskOtherPlayerBagItem(int64_t) {}
    void ToCharge() {}
    void normalUseBagItem() {}
    bool IsSameAttri(const ItemDataInfo*, const ItemDataInfo*) const { return true; }
    void UpdateLuaPackageOneBox1(int64_t) {}

private:
    struct Container {
        int size = 0;
        ItemMap items;
    };
    struct Move {
        int16_t from, to;
    };

    PackageManager();
    ~PackageManager();

    // The server's messages: moves.
    void onChangeItemPosInSameCon(const SIS_Package_ChangeItemPosInSameCon& message);
    void onChangeItemPosInDifferentCon(const SIS_Package_ChangeItemPosInDifferentCon& message);
    void onStackItem(const SIS_Package_StackItem& message);
    void onItemReorderWithIndex(const SIS_Package_ItemReorderWithIndex& message);
    void onItemReorderWithOrder(const SIS_Package_ItemReorderWithOrder& message);
    // Money.
    void onInitAllMoney(const SIS_Package_InitAllMoney& message);
    void onUpdateOtherCoin(const game::SIS_role_money_list& message);
    void onChangeSilver(const SIS_Package_ChangeSilver& message);
    void onChangeYuanbao(const SIS_Package_ChangeYuanbao& message);
    void onChangeBagCoin2(const SIS_Package_ChangeBagCoin2& message);
    // Items that come, change and go.
    void onInitLocalPlayerItem(const SIS_Package_SetRoleInitAllItem& message);
    void onAddStackItem(const SIS_Package_AddStackItem& message);
    void onAddNewItem(const SIS_Package_AddNewItem& message);
    void onUpdateItem(const SIS_Package_UpdateItem& message);
    void onAddNewEquip(const SIS_Package_AddNewEquip& message);
    void onUpdateEquip(const SIS_Package_UpdateEquip& message);
    void onItemRemove(const SIS_Package_ItemRemove& message);
    void onItemPutDownFail(const SIS_Package_PutdownFail& message);
    void onVolumeExtend(const SIS_Package_VolumeExtend& message);
    void onOpenStore();
    // Use.
    void onItemUsedResult(const SIS_Package_UseItemResult& message);
    void onSkillLearnedResult(const SIS_Skill_LearnedResult& message);
    // Equipment.
    void onEquipResult(const SIS_Package_OnEquipResult& message);
    void onUnEquipItem(const SIS_Package_OnUnequipResult& message);
    void onEquipAttrChange(const SIS_Package_EquipAttriChange& message);
    void onEquipDurabilityChange(const SIS_Package_DurabilityChange& message);
    void onExploitsChange(const SIS_Package_exploits& message);
    void onEquipLuckChange(const SIS_Package_EquipLuckChangeShow& message);
    void onEquipRide(const SIS_Package_EquipRide& message);
    void onUnEquipRide(const SIS_Package_UnEquipRide& message);
    // Custom variables and serials.
    void onItemCustomVarLoad(const SIS_item_Custom_var_Load& message);
    void onItemCustomVarUpdate(const SIS_Custom_Var_Update& message);
    void onChangeOldItemID(const game::SIS_update_item_new_id& message);

    Container* findContainer(int kind);
    const Container* findContainer(int kind) const;
    void InitMapEquipSuitData(const EquipTypeData& type);
    bool passes(const ItemDataInfo& item, const NeedItemData& filter) const;
    void weighEquipment(ItemDataInfo& item) const;

    void setLockAt(int kind, int16_t slot, bool locked, bool redraw);
    void setLockOf(int kind, int64_t serial, bool locked, bool redraw);
    void setLocks(int kind, bool locked, bool redraw);
    void withdrawLock(int kind, ItemDataInfo& item);
    void setLockOfWorn(int position, bool locked);

    void noteChange(const ItemMap* items);
    std::optional<ItemDataInfo> takeOut(ItemMap& items, int64_t serial);
    void reorder(int kind, const std::vector<Move>& moves);
    void announceMove(int64_t first, int64_t second);
    void withdrawRecommendation(int64_t serial);
    void requestStorageMove(int source, int destination, int16_t from, int16_t to);
    bool startDrop(int64_t serial);
    void sendDrop(int64_t serial);
    void forgetDrop();
    static uint32_t getKeeperOf(int kind);

    void stackArrived(int kind, int16_t slot, uint32_t typeId);
    void announceGain(const char* what, uint32_t typeId, int count);
    void callBagChange(int64_t serial, uint32_t typeId);
    void announceArrival(const char* what, int64_t serial, uint32_t typeId);
    void announceItemCount(int64_t serial, uint32_t typeId);
    uint32_t reduceItem(const SIS_Package_ItemRemove& message);
    void updateOtherCoins();
    void updateBagWeight();
    void updateAllWeights();

    int choosePosition(int position, bool byRank);
    void equipFrom(int kind, int16_t slot, int position);
    void requestEquip(int kind, const ItemDataInfo& item, int position);
    void requestUnequip(int destination, int16_t position, int16_t to);
    ItemDataInfo* getRecommended(int16_t position);
    bool useGenericItem(const ItemDataInfo& item, const ItemTypeData& type);
    bool useLuckItem(int64_t serial);

    const CustomVars* findServersVariables(int64_t serial) const;  // or null
    void updateItemVar(const st_custom_var& variable);
    void updateRoleVar(const st_custom_var& variable);
    void dye(ItemDataInfo& item, int hue);

    net::Handlers m_handlers;

    // Tables.
    std::deque<ItemTypeData> m_itemTypes;  // in the order of the table
    std::map<uint32_t, const ItemTypeData*> m_mapPackage;
    std::unordered_map<std::string, const ItemTypeData*> m_mapPackageKey;
    mutable std::unordered_map<uint32_t, EquipTypeData> m_mapEquipType;
    std::map<int, sSuitData> m_mapSuitData;
    std::map<int, sEquipSuitAttriData> m_mapSuitAttri;
    std::vector<ConfigTable::EquipLevelUp> m_vecLevelUp;
    std::vector<ConfigTable::SculptureData> m_vecSculpture;
    std::map<uint32_t, GoldIconInfo> m_mapGoldIcon;
    std::map<int, stuHair> m_mapHair;

    // Possessions.
    std::map<int, Container> m_containers;  // by kind
    bool m_bInitItems = false;
    int m_nBagWeight = 0, m_nAllEquipWeight = 0, m_nEquipBrawn = 0;
    std::array<int64_t, ECT_Count> m_coins{};
    std::map<int, int64_t> m_mapOtherCoin;
    int64_t m_n64TotalBillYuanbao = 0;
    int m_totalRecharge = 0;
    std::unordered_map<int64_t, ItemDataCustomVar> m_mapCustomVar;  // by serial
    CustomVars m_roleCustomVars;
    std::unordered_map<int64_t, int64_t> m_mapNewSerial;  // by the old one

    // Records of others.
    using Records = std::multimap<int64_t, ItemDataInfo*>;  // by serial, the oldest first
    Records m_shownRecords;
    std::unordered_map<const ItemDataInfo*, Records::iterator> m_shownPlaces;
    std::shared_ptr<ItemDataInfo> m_described;
    int64_t m_n64TempSerial = -1;  // the last one handed out
    std::function<ItemDataInfo*(int64_t)> m_findMailItem;

    // Requests under way.
    std::map<int64_t, int> m_mapEquipWait;  // positions by serial
    bool m_bSplitAction = false;
    bool m_bRidePending = false;    // the player rides on once the other horse is his mount
    int64_t m_n64DropSerial = 0;    // waits for the player's answer
    uint32_t m_nWaitTypeId = 0;     // is used when it comes out of the bundle that was opened for it
    uint32_t m_nLastUseTypeId = 0;  // the last one whose use stopped the player's walk
    int m_buyUseTypeId = 0;

    // Tidying. An order is a container, and its slots as they shall follow.
    using Order = std::pair<int, std::vector<int>>;
    std::multimap<Order, int64_t> m_proposedOrders;  // unanswered, with the game's clock at their sending
    Order m_appliedOrder;                            // the last one, until its container changes

    // Equipment.
    int m_nEquipChangeMode = 1;
    std::map<int, bool> m_replacesSecond;  // whose turn it is in a pair of positions, by its first
    std::map<int, int> m_mapAllowEffectPos;
    std::map<int16_t, int64_t> m_mapRecommend;  // 0: taken back
    std::vector<int64_t> m_vecRecommend;
    bool m_bNoNewEquipTip = false;

    // Windows.
    int64_t m_n64TouchItemId = 0;
    std::string m_strBagChangeEvent;
    engine::Ref<PickItemActLayer> m_pickItemLayer;
};
