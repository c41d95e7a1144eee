// What the player owns: items in their containers and money; and what the tables say about types of items.
#pragma once

#include <map>
#include <string>
#include <unordered_map>

#include "config/animations.h"
#include "config/tables.h"
#include "item/item_data_info.h"

class PackageManager {
public:
    static PackageManager& getInstance();

    // Life: forgets what belongs to the role.
    void initData();
    void destroy() { initData(); }

    // Types of items. For an unknown one the answer is an empty record; its `Type` is -1.
    const ConfigTable::PackageData& getItemTypeData(uint32_t typeId) const;
    const ConfigTable::EquipData& getEquipTypeData(uint32_t typeId) const;
    int GetLevelDataCount() const;              // of strengthening
    int GetLevelDataIncrease(int index) const;  // in thousandths

    // The animation that starts with a picture, or null.
    const AniTimeData* GetAniTimeData(int64_t id) const { return config::findAnimation(id); }

    // Containers. Items stay where they are until their container changes.
    void setConSize(EItemConType container, int size);
    int getConSize(EItemConType container) const;
    void addNewItem(const ItemDataInfo& item);  // into its container, at its index
    bool removeItemWithIndex(EItemConType container, int16_t index);
    ItemDataInfo* getItemWithConIndex(EItemConType container, int16_t index);  // or null
    ItemDataInfo* getItemWith64(int64_t serial);                               // in any container, or null
    int getBlankCount(EItemConType container) const;
    int GetAllItemBagWeight() const;

    // Money: 0 silver, 1 yuanbao, 2 bound silver, 3 the second coin; and other coins by their own numbers.
    void setCoin(int kind, int64_t amount);
    int64_t GetCoin(int kind) const;
    void setOtherCoin(int kind, int64_t amount) { m_otherCoins[kind] = amount; }
    int64_t GetOtherCoin(int kind) const;

    // Fills an item from its link in a chat line, "<Equip=...>": from what stands between "=" and ">".
    void StringToEquip(const std::string& code, ItemDataInfo* item) const;

    // Items that windows show without the player owning them, found by their numbers as if they were owned.
    void AddOtherCtrlGoodsData(int64_t serial, ItemDataInfo* item);
    void DeleteGoodsInfoTemp(ItemDataInfo* item);
    ItemDataInfo* getGoodsInfoTemp(int64_t serial);  // or null

private:
    struct Container {
        int size = 0;
        std::map<int16_t, ItemDataInfo> items{};  // by index
    };
    Container* find(int kind);  // null for what isn't a container
    const Container* find(int kind) const { return const_cast<PackageManager*>(this)->find(kind); }

    std::map<int, Container> m_containers = {{EICT_Bag, {}},      {EICT_Bag2, {}},    {EICT_Storage, {}},
                                             {EICT_Equip, {100}}, {EICT_Horse, {10}}, {EICT_Bag3, {40}},
                                             {EICT_Equip2, {200}}};
    std::array<int64_t, 4> m_coins{};
    std::map<int, int64_t> m_otherCoins;
    std::unordered_map<ItemDataInfo*, int64_t> m_shown;
};
