/*
 * Works out the texts and sort positions of a type of item and keeps them, so that each type is
 * read from the tables only once. GetGoodsNameInfo lets AddGoodsNameInfo fill a gap and then
 * returns the stored entry. A std::map doesn't move its entries, so that reference stays valid
 * when more types are added.
 */
#include "item/goods_name_manager.h"

#include "config/string_mgr.h"
#include "item/package_manager.h"

namespace {

enum Text { firstProfession = 8, lastProfession = 10, kindOfItems = 10078, wornNowhere = 13207 };

// Compares the displayed texts: numbers 8, 9 and 10 give the classes 0, 1 and 2, and a profession
// that matches none sorts last.
int classOf(const std::string& profession) {
    for (int text = firstProfession; text <= lastProfession; ++text) {
        if (profession == config::text(text)) return text - firstProfession;
    }
    return GoodsNameInfo::sortsLast;
}

GoodsNameInfo readNames(uint32_t typeId) {
    const PackageManager& items = PackageManager::getInstance();
    if (const ItemTypeData& type = items.getItemTypeData(typeId); type.Type != ItemKind::equipment) {
        return {type.Name, GoodsNameInfo::sortsLast, config::text(kindOfItems), GoodsNameInfo::sortsLast,
                config::text(wornNowhere)};
    }
    const EquipTypeData& type = items.getEquipTypeData(typeId);
    return {type.Name, classOf(type.Profession), type.Profession, type.PosIndex, type.Pos};
}

}  // namespace

GoodsNameManager& GoodsNameManager::getInstance() {
    static auto* instance = new GoodsNameManager;
    return *instance;
}

const GoodsNameInfo& GoodsNameManager::GetGoodsNameInfo(uint32_t typeId) {
    AddGoodsNameInfo(typeId);
    return m_names.at(typeId);
}

void GoodsNameManager::AddGoodsNameInfo(uint32_t typeId) {
    if (!m_names.contains(typeId)) m_names.emplace(typeId, readNames(typeId));
}
