/*
 * Answers the item checks' questions from the game's singletons: type data and levels from
 * PackageManager, the player from RoleManager, texts from StringMgr. Nothing is cached here, so an
 * answer reflects the moment at which it is asked for.
 */
#include "item/item_knowledge.h"

#include "config/string_mgr.h"
#include "item/package_manager.h"
#include "role/role_manager.h"

namespace {

class Knowledge : public base::ItemKnowledge {
    ItemType itemType(uint32_t typeId) const override {
        const auto& type = PackageManager::getInstance().getItemTypeData(typeId);
        return {type.Type, type.Name, type.vocation};
    }
    EquipmentType equipmentType(uint32_t typeId) const override {
        const auto& type = PackageManager::getInstance().getEquipTypeData(typeId);
        return {type.Name, type.Profession, type.Sex};
    }
    // Empty while there is no local player, so a check must cope with having no profession or sex
    // to compare.
    std::optional<Player> player() const override {
        const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
        if (!player) return std::nullopt;
        return Player{static_cast<int>(player->getAttribute(Attribute::profession)), player->getSex()};
    }
    std::string text(int id) const override { return StringMgr::getInstance().getString(id); }
    int levelCount() const override { return PackageManager::getInstance().GetLevelDataCount(); }
    int levelIncrease(int index) const override {
        return PackageManager::getInstance().GetLevelDataIncrease(index);
    }
};

}  // namespace

// Made on the first call and never deleted, so the reference that base keeps stays valid to the
// end of the program.
const base::ItemKnowledge& item::knowledge() {
    static const auto* instance = new Knowledge;
    return *instance;
}
