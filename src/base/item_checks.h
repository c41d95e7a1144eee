// Questions about item types that many windows ask: what is equipment, who may use it, what enhancement adds.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace base {

// What the checks ask the game, which hands in the real one at the start. The base class knows no items.
class ItemKnowledge {
public:
    struct ItemType {
        int kind = -1;
        std::string name;
        int profession = 0;  // below 1: everybody's
    };
    struct EquipmentType {
        std::string name;
        std::string profession;
        int sex = -1;
    };
    struct Player {
        int profession = 0;
        int sex = 0;
    };

    virtual ~ItemKnowledge() = default;
    virtual ItemType itemType(uint32_t /*typeId*/) const { return {}; }
    virtual EquipmentType equipmentType(uint32_t /*typeId*/) const { return {}; }
    virtual std::optional<Player> player() const { return std::nullopt; }
    virtual std::string text(int /*id*/) const { return ""; }
    virtual int levelCount() const { return 0; }                  // of the enhancement
    virtual int levelIncrease(int /*index*/) const { return 0; }  // in thousandths
};

// Kept until the process ends.
void setItemKnowledge(const ItemKnowledge* knowledge);

}  // namespace base

std::string converQualityToString(int quality);  // -1 to 5
bool isBeEquipItem(uint32_t typeId);
bool EnableClassItem(uint32_t typeId);        // whether the player may use it
int getConsolidateAtt(int value, int level);  // what an attribute gains by its enhancement

struct tagItem {
    uint32_t typeId = 0;
    int state = 0;
};

// An item with the actions that are forbidden for it.
class f_item {
public:
    enum Forbidden {
        operate = 0x01,
        move = 0x02,
        wear = 0x04,
        use = 0x08,
        drop = 0x10,
        sell = 0x20,
        trade = 0x40,
        stack = 0x80
    };

    explicit f_item(const tagItem& item);

    bool isOperable() const { return allows(operate); }
    bool isMovable() const { return allows(operate | move); }
    bool isWearable() const { return allows(operate | move | wear); }
    bool isUsable() const { return allows(operate | use); }
    bool isTradeable() const { return allows(operate | move | trade); }
    bool isSellable() const {
        return allows(operate | move | sell) && m_item.state != 2 && m_item.state != 3;
    }
    bool isStackable() const { return allows(stack); }

    // While it is locked everything is forbidden.
    void lock();
    void unlock();

private:
    bool allows(int actions) const { return (m_forbidden & actions) == 0; }

    tagItem m_item;
    int m_forbidden = 0;
    std::optional<int> m_beforeLock;
};

// A piece of equipment: an item with its enhancement.
class f_equipment : public f_item {
public:
    f_equipment(const tagItem& item, int level) : f_item(item), m_level(level) {}
    int getEnhanced(int attribute) const { return attribute + getConsolidateAtt(attribute, m_level); }

private:
    int m_level;
};
