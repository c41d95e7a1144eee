#include "item/package_manager.h"

#include <cstdlib>

#include "base/text.h"

namespace {

// The numbers and texts of an item link, from the first to the last. A link may end anywhere.
class LinkFields {
public:
    explicit LinkFields(const std::string& code) { SplitString(code, m_fields, "|"); }

    // Nothing happens, and the answer is false, at the end.
    template <class Number>
    bool read(Number& number) {
        if (m_next >= m_fields.size()) return false;
        number = static_cast<Number>(atoll(m_fields[m_next++].c_str()));
        return true;
    }
    bool read(bool& flag) {
        int number = flag;
        bool read = this->read(number);
        flag = number == 1;
        return read;
    }
    // A text stands behind its length; an empty one is its length alone.
    void read(std::string& text) {
        int length = 0;
        if (read(length) && length > 0 && m_next < m_fields.size()) text = m_fields[m_next++];
    }
    // Attributes: how many, then for each its place, its number and its value.
    template <size_t size>
    void read(std::array<tagItemAttri, size>& attributes) {
        int count = 0;
        read(count);
        size_t place = 0;
        for (tagItemAttri attribute; count > 0 && read(place) && read(attribute.m_nType); --count) {
            read(attribute.m_n64Value);
            if (place < size) attributes[place] = attribute;
        }
    }

private:
    std::vector<std::string> m_fields;
    size_t m_next = 0;
};

}  // namespace

ItemDataInfo::~ItemDataInfo() {
    if (m_n64Serial != 0) PackageManager::getInstance().DeleteGoodsInfoTemp(this);
}

PackageManager& PackageManager::getInstance() {
    static auto* instance = new PackageManager;
    return *instance;
}

void PackageManager::initData() {
    for (auto& [kind, container] : m_containers) container.items.clear();
    m_coins.fill(0);
    m_otherCoins.clear();
    m_shown.clear();
}

const ConfigTable::PackageData& PackageManager::getItemTypeData(uint32_t typeId) const {
    static const auto* unknown = [] {
        auto* type = new ConfigTable::PackageData{};
        type->Type = -1;
        return type;
    }();
    const ConfigTable::PackageData* row = ConfigTable::PackageDataConfig::s_kInstance.Get(typeId);
    return row ? *row : *unknown;
}

const ConfigTable::EquipData& PackageManager::getEquipTypeData(uint32_t typeId) const {
    static const auto* unknown = new ConfigTable::EquipData{};
    const ConfigTable::EquipData* row = ConfigTable::EquipDataConfig::s_kInstance.Get(typeId);
    return row ? *row : *unknown;
}

int PackageManager::GetLevelDataCount() const {
    return static_cast<int>(ConfigTable::EquipLevelUpConfig::s_kInstance.rows().size());
}

int PackageManager::GetLevelDataIncrease(int index) const {
    if (index < 0 || index >= GetLevelDataCount()) return 0;
    return ConfigTable::EquipLevelUpConfig::s_kInstance.rows()[index].zengfu;
}

PackageManager::Container* PackageManager::find(int kind) {
    auto found = m_containers.find(kind == EICT_BagAlias ? EICT_Bag : kind);
    return found == m_containers.end() ? nullptr : &found->second;
}

void PackageManager::setConSize(EItemConType container, int size) {
    if (Container* known = find(container)) known->size = size;
}

int PackageManager::getConSize(EItemConType container) const {
    const Container* known = find(container);
    return known ? known->size : 0;
}

void PackageManager::addNewItem(const ItemDataInfo& item) {
    Container* container = find(item.m_eConType);
    if (container && item.m_n64Serial != 0) container->items[item.m_n16Index] = item;
}

bool PackageManager::removeItemWithIndex(EItemConType container, int16_t index) {
    Container* known = find(container);
    return known && known->items.erase(index) > 0;
}

ItemDataInfo* PackageManager::getItemWithConIndex(EItemConType container, int16_t index) {
    Container* known = find(container);
    if (!known) return nullptr;
    auto found = known->items.find(index);
    return found == known->items.end() ? nullptr : &found->second;
}

ItemDataInfo* PackageManager::getItemWith64(int64_t serial) {
    for (EItemConType kind : {EICT_Bag, EICT_Equip, EICT_Equip2, EICT_Storage, EICT_Horse}) {
        for (auto& [index, item] : m_containers[kind].items) {
            if (item.m_n64Serial == serial) return &item;
        }
    }
    return nullptr;
}

int PackageManager::getBlankCount(EItemConType container) const {
    const Container* known = find(container);
    return known ? known->size - static_cast<int>(known->items.size()) : 0;
}

int PackageManager::GetAllItemBagWeight() const {
    int weight = 0;
    for (const auto& [index, item] : find(EICT_Bag)->items) weight += item.m_nNum * item.m_nWeight;
    return weight;
}

void PackageManager::setCoin(int kind, int64_t amount) {
    if (kind >= 0 && kind < static_cast<int>(m_coins.size())) m_coins[kind] = amount;
}

int64_t PackageManager::GetCoin(int kind) const {
    return kind >= 0 && kind < static_cast<int>(m_coins.size()) ? m_coins[kind] : 0;
}

int64_t PackageManager::GetOtherCoin(int kind) const {
    auto found = m_otherCoins.find(kind);
    return found == m_otherCoins.end() ? 0 : found->second;
}

void PackageManager::StringToEquip(const std::string& code, ItemDataInfo* item) const {
    if (!item) return;
    LinkFields fields(code);
    fields.read(item->m_dwTypeId);
    fields.read(item->m_n64Serial);
    fields.read(item->m_nEquip);
    fields.read(item->m_n16Index);
    fields.read(item->m_nNum);
    fields.read(item->m_bBind);
    fields.read(item->m_bLock);
    fields.read(item->m_nUseTimes);
    fields.read(item->m_nConsolidateLevel);
    fields.read(item->m_nQuality);
    fields.read(item->m_nRating);
    fields.read(item->m_nLuck);
    fields.read(item->m_gainTime);
    fields.read(item->m_n64LeftTime);
    fields.read(item->m_n64OwnerId);
    fields.read(item->m_nCostType);
    fields.read(item->m_eConType);
    fields.read(item->m_nMonsterId);
    fields.read(item->m_nDropTime);
    fields.read(item->m_nMapId);
    fields.read(item->m_n64RoleId);
    fields.read(item->m_eCreateMode);
    item->m_nHoleNum = 0;
    for (int& gem : item->m_arrHoleGemId) {
        if (fields.read(gem) && gem > 0) ++item->m_nHoleNum;
    }
    fields.read(item->m_arrEquipAtt);
    fields.read(item->m_arrSpecialAtt);
    fields.read(item->m_strOwnerName);
    fields.read(item->m_strRoleName);
}

void PackageManager::AddOtherCtrlGoodsData(int64_t serial, ItemDataInfo* item) {
    if (serial != 0 && item) m_shown[item] = serial;
}

void PackageManager::DeleteGoodsInfoTemp(ItemDataInfo* item) {
    m_shown.erase(item);
}

ItemDataInfo* PackageManager::getGoodsInfoTemp(int64_t serial) {
    for (const auto& [item, shown] : m_shown) {
        if (shown == serial) return item;
    }
    return getItemWith64(serial);
}
