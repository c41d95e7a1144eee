#include "base/item_checks.h"

using base::ItemKnowledge;

static constexpr int equipmentKind = 5;

static const ItemKnowledge*& knowledge() {
    static const ItemKnowledge none;
    static const ItemKnowledge* current = &none;
    return current;
}

void base::setItemKnowledge(const ItemKnowledge* game) {
    knowledge() = game;
}

std::string converQualityToString(int quality) {
    return quality >= -1 && quality <= 5 ? knowledge()->text(11071 + quality) : "";
}

bool isBeEquipItem(uint32_t typeId) {
    return knowledge()->itemType(typeId).kind == equipmentKind;
}

static bool mayWear(const ItemKnowledge::EquipmentType& type, const ItemKnowledge::Player& player) {
    constexpr int anySex = -1;
    bool known = player.profession >= 1 && player.profession <= 3;
    std::string profession = known ? knowledge()->text(10074 + player.profession) : "";
    std::string everybody = knowledge()->text(10078);
    return !type.name.empty() && (type.profession == profession || type.profession == everybody) &&
           (type.sex == player.sex || type.sex == anySex);
}

bool EnableClassItem(uint32_t typeId) {
    auto player = typeId == 0 ? std::nullopt : knowledge()->player();
    if (!player) return false;
    auto type = knowledge()->itemType(typeId);
    if (type.kind == equipmentKind) return mayWear(knowledge()->equipmentType(typeId), *player);
    return !type.name.empty() && (type.profession < 1 || type.profession == player->profession);
}

int getConsolidateAtt(int value, int level) {
    if (level <= 0 || level >= knowledge()->levelCount()) return 0;
    return static_cast<int>(int64_t(value) * knowledge()->levelIncrease(level - 1) / 1000);
}

f_item::f_item(const tagItem& item) : m_item(item) {
    if (!isBeEquipItem(item.typeId)) m_forbidden |= wear;
    if (item.state > 1) m_forbidden |= trade;
}

void f_item::lock() {
    if (!m_beforeLock) m_beforeLock = m_forbidden;
    m_forbidden = ~0;
}

void f_item::unlock() {
    if (m_beforeLock) m_forbidden = *m_beforeLock;
    m_beforeLock.reset();
}
