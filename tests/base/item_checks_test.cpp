/*
 * Asks the item rules about a small invented world, which SomeItems supplies in place of the
 * game's tables. setItemKnowledge() keeps the pointer, so a later change of the hero counts at
 * once. As the object is a local of its test, each test that needs one must set its own first.
 */
#include "base/item_checks.h"

#include "base/attributes.h"

// Item 1 is a sword for men of class 2, 2 a potion for everybody, 3 one for class 1.
class SomeItems : public base::ItemKnowledge {
public:
    ItemType itemType(uint32_t id) const override {
        const ItemType types[] = {{}, {5, "sword", 0}, {1, "potion", 0}, {1, "elixir", 1}};
        // Ids from 4 on get the empty type of entry 0, as an unknown item would.
        return types[id < 4 ? id : 0];
    }
    EquipmentType equipmentType(uint32_t id) const override {
        // "text 10076" is what text(10076) returns: the class an equipment is for is compared as a
        // text, not as a number.
        return id == 1 ? EquipmentType{"sword", "text 10076", 0} : EquipmentType{};
    }
    std::optional<Player> player() const override { return hero; }
    std::string text(int id) const override { return "text " + std::to_string(id); }
    int levelCount() const override { return 4; }
    int levelIncrease(int index) const override { return index == 2 ? 1500 : 0; }

    // Empty until a test sets it, which stands for having no player yet.
    std::optional<Player> hero;
};

TEST(ItemChecks, ThePlayerMayUseSomeItems) {
    EXPECT_FALSE(EnableClassItem(1));  // no game yet
    SomeItems items;
    base::setItemKnowledge(&items);
    EXPECT_FALSE(EnableClassItem(2));
    items.hero = {2, 0};
    const std::pair<uint32_t, bool> types[] = {{0, false}, {1, true}, {2, true}, {3, false}, {4, false}};
    for (const auto& [id, usable] : types) EXPECT_EQ(EnableClassItem(id), usable) << id;
    items.hero = {2, 1};
    // The second number is the sex: the sword is for 0 only. Below, the sex fits but the class
    // doesn't.
    EXPECT_FALSE(EnableClassItem(1));
    items.hero = {1, 0};
    EXPECT_FALSE(EnableClassItem(1));
}

TEST(ItemChecks, NamesAndValues) {
    SomeItems items;
    base::setItemKnowledge(&items);
    EXPECT_EQ(converQualityToString(-2) + converQualityToString(6), "");
    // Qualities from -1 to 5 have names, at text 11071 + quality; those outside give an empty one.
    EXPECT_EQ(converQualityToString(-1) + converQualityToString(5), "text 11070text 11076");
    // Level 3 takes the increase at index 2, in thousandths: 500 * 1500 / 1000 = 750.
    EXPECT_EQ(getConsolidateAtt(500, 3), 750);
    EXPECT_EQ(getConsolidateAtt(500, 0) + getConsolidateAtt(500, 4), 0);

    const std::tuple<int, const char*, int> attributes[] = {{95, "无视物理防御", 0},
                                                            {96, "无视物理防御", 1},
                                                            {10022, "骑乘跑步速度", 0},
                                                            {4, "", 0},
                                                            {9999, "", 0}};
    for (const auto& [id, name, expected] : attributes) {
        // Neither 0 nor 1, to see that it is written for ids without a name too.
        int isRate = 2;
        EXPECT_EQ(GetAttriName(id, isRate), name);
        EXPECT_EQ(isRate, expected);
    }
}

TEST(ItemChecks, ActionsAreForbiddenByStateAndLock) {
    SomeItems items;
    base::setItemKnowledge(&items);
    f_item sword({1, 0}), bound({2, 2});
    EXPECT_TRUE(sword.isWearable() && sword.isTradeable() && sword.isSellable());
    // Being bound forbids wearing, trading and selling, but neither using nor stacking.
    EXPECT_FALSE(bound.isWearable() || bound.isTradeable() || bound.isSellable());
    EXPECT_TRUE(bound.isUsable() && bound.isStackable());
    bound.lock();
    // Locks aren't counted: one unlock() ends both.
    bound.lock();
    EXPECT_FALSE(bound.isUsable() || bound.isMovable());
    bound.unlock();
    EXPECT_TRUE(bound.isUsable() && bound.isMovable());
}
