#include "role/role_manager.h"

#include "role/creature_info.h"
#include "role/monster.h"
#include "support/game_data.h"

TEST(RoleManager, KnowsThePlayerTheOthersAndTheirTypes) {
    GameData data;
    RoleManager& roles = RoleManager::getInstance();
    EXPECT_EQ(roles.getLocalPlayer(), nullptr);
    roles.init(5);
    LocalPlayer* player = roles.getLocalPlayer();
    auto monster = engine::Ref<Monster>::adopt(new Monster);
    monster->setID(6);
    roles.AddRole(monster);
    EXPECT_EQ(roles.findRoleOny(5), player);
    EXPECT_TRUE(roles.findRoleOny(6)->IsMonster());
    EXPECT_EQ(roles.findRoleOny(7), nullptr);

    player->setLevel(2);
    player->setAttribute(10006, 3);
    player->updateCurMaxExp();
    EXPECT_EQ(player->getMaxLevelExp(), 400);
    player->setLevel(99);
    player->updateCurMaxExp();
    EXPECT_EQ(player->getMaxLevelExp(), 400);
    EXPECT_EQ(roles.getCreatureInfo(2001).CreatureName, "王掌柜");
    EXPECT_EQ(roles.getCreatureInfo(0).CreatureName + roles.getCreatureInfo(-1).CreatureName, "");

    roles.clearAllRemote();
    EXPECT_EQ(roles.findRoleOny(6), nullptr);
    EXPECT_EQ(roles.findRoleOny(5), player);
    roles.destory();
    EXPECT_EQ(roles.findRoleOny(5), nullptr);
}
