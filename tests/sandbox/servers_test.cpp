// The sandbox's servers, as two players meet them on the wire.
#include "sandbox/servers/servers.h"

#include "proto/Game_Other.pb.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_Team.pb.h"
#include "proto/Game_Title.pb.h"
#include "proto/Game_Trade.pb.h"
#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "sandbox/servers/rules.h"
#include "support/places.h"
#include "support/wire_player.h"

using namespace sandbox;

// Runs the servers and two logged-in players in one thread: a player steps the servers through its
// callback while it waits for an answer. The servers are declared first because both players need
// their port when they are built.
class SandboxServers : public testing::Test {
protected:
    SandboxServers() {
        ann.enter("Ann");
        bob.enter("Bob");
    }
    // Gives the server's own record of a player, so that a test can look behind the messages or
    // set up a situation directly. The id must be known to the realm, as the result is
    // dereferenced unchecked.
    Player& roleOf(const WirePlayer& player) { return *servers.realm().findPlayer(player.id); }

    Servers servers{sourceFolder() + "/sandbox/data"};
    WirePlayer ann{servers.port(), [this] { servers.step(0.05); }},
        bob{servers.port(), [this] { servers.step(0.05); }};
};

TEST_F(SandboxServers, SendNothingThatHasToBeAskedFor) {
    servers.step(1);
    // The commands belong to different enums, so the list needs its element type spelled out.
    for (int command : std::initializer_list<int>{
             ID_COMMAND_WORD_GetRoleInitStateAtti, ID_COMMAND_Package_SetRoleInitAllItem,
             ID_COMMAND_Skill_RoleSkillList, ID_COMMAND_Email_GetMailList}) {
        EXPECT_FALSE(ann.hasHeard(command)) << command;
    }
    ann.ask(ID_COMMAND_WORD_C_GetRoleInitStateAtti, [](auto& topic) { topic.set_e_type(2); });
    EXPECT_EQ(ann.hear(ID_COMMAND_Package_SetRoleInitAllItem).s_equipdata_size(), 2);
}

TEST_F(SandboxServers, ShowStepsToOthersRefuseLeapsAndLetGoOfWhoIsLost) {
    servers.step(0.5);
    const Map& map = *roleOf(ann).map;
    const ZVMapPoint next = freeCellNear(servers.realm(), map, roleOf(ann).cell);
    auto walkTo = [&](ZVMapPoint cell) {
        ann.ask(ID_COMMAND_WORD_C_TouchWalk,
                [&](auto& step) { setPoint(step.mutable_f_dpos(), map.centreOf(cell)); });
    };
    walkTo(next);
    // Natives walk about as well, so announcements are skipped until one is about her.
    while (bob.hear(ID_COMMAND_WORD_SynchronizeWalk).dw_roleid() != ann.id) {
    }
    // Five cells at once is a leap. The refusal names the place where the server has her, which is
    // the cell of the first step, so this also proves that the first one was accepted.
    walkTo(next + ZVMapPoint(5, 0));
    EXPECT_EQ(cellOf(map, ann.hear(ID_COMMAND_WORD_movefailed).f_curpos()), next);

    ann.hangUp();
    // A step without any time lets the servers notice the closed connection before the long wait
    // begins. She stays in view for 80 and is gone by 100.
    servers.step(0);
    servers.step(80);
    EXPECT_TRUE(roleOf(bob).seen.contains(&roleOf(ann)));
    servers.step(20);
    EXPECT_FALSE(roleOf(bob).seen.contains(&roleOf(ann)));
}

// His id alone is known to everybody around.
TEST_F(SandboxServers, LetInOnlyWhomHisAccountHasJustChosenOnTheSameDevice) {
    const auto& [id, map] = std::pair(ann.id, roleOf(ann).map->id);
    // Remembered so that a refused visitor can be shown not to have taken over her connection.
    const Link* const link = roleOf(ann).link;
    // Tries to enter on a fresh connection, which closes again when the function returns. A
    // refusal may bring no answer at all, so it runs a fixed five frames instead of waiting for a
    // message.
    auto isLetIn = [&](const std::string& device) {
        WirePlayer visitor(servers.port(), [this] { servers.step(0.05); });
        visitor.ask(ID_COMMAND_LoginMapServer, [&](auto& login) {
            login.set_role_id(id);
            login.mutable_game_log()->set_mac_address(device);
        });
        for (int frames = 0; frames < 5; ++frames) servers.step(0.05);
        return visitor.hasHeard(ID_COMMAND_WORD_goto_new_map);
    };
    EXPECT_FALSE(isLetIn(""));
    // Bob names her role from his own account. That must neither open the way for a visitor nor
    // disturb her.
    bob.choose(id, map);
    EXPECT_FALSE(isLetIn("")) << "it isn't his to choose";
    EXPECT_EQ(roleOf(ann).link, link) << "she plays on";

    // Back after a lost connection: the login tells the device.
    WirePlayer login(servers.port(), [this] { servers.step(0.05); });
    login.ask(ID_COMMAND_BeginLogin, [](auto& request) {
        request.set_str_username("Ann");
        request.set_str_uuid("phone");
    });
    login.hear(ID_COMMAND_AllRoleInfo);
    // The device is right, but the role hasn't been chosen since this login, so entry is still
    // refused.
    EXPECT_FALSE(isLetIn("phone"));
    login.choose(id, map);
    login.hear(ID_COMMAND_SelectRoleResult);
    // A try from another device fails without using up the choice: the right one gets in straight
    // after, and even twice.
    EXPECT_FALSE(isLetIn("another"));
    EXPECT_TRUE(isLetIn("phone"));
    EXPECT_TRUE(isLetIn("phone")) << "no answer came, and the client asks again";
    // A choice doesn't last: after 600 the same device is refused again.
    servers.step(600);
    EXPECT_FALSE(isLetIn("phone"));
}

TEST_F(SandboxServers, TheirOwnPlayerJoinsATeamAndTrades) {
    const int64_t companion = servers.realm().findPlayer("白露")->id;
    ann.ask(ID_COMMAND_Team_C_InviteYouJoin,
            [&](auto& invitation) { invitation.set_dw_destroleid(companion); });
    EXPECT_EQ(ann.hear(ID_COMMAND_Team_MemberInfo).w_name(), "白露");

    ann.ask(ID_COMMAND_Trade_Exchange_C_Request,
            [&](auto& invitation) { invitation.set_dw_dstid(companion); });
    // The companion accepts and puts in an item without being told to. Its serial is kept, to
    // recognise the same item in her bag at the end.
    const auto offered = ann.hear(ID_COMMAND_Trade_Exchange_AddItem_Dest).s_itemdata();
    ann.ask(ID_COMMAND_Trade_Exchange_C_Money, [](auto& offer) { offer.set_n64_money(100); });
    ann.ask(ID_COMMAND_Trade_Exchange_C_Lock);
    // The companion needs a moment to do its part before the trade can be finished.
    servers.step(2);
    ann.ask(ID_COMMAND_Trade_Exchange_C_Finish);
    EXPECT_EQ(ann.hear(ID_COMMAND_Package_AddNewItem).s_item().n64_serial(), offered.n64_serial());
    EXPECT_EQ(ann.hear(ID_COMMAND_Package_ChangeSilver).n64_changesilver(), -100);
}

TEST_F(SandboxServers, MonstersHitBackDieDropAndComeAgain) {
    Realm& realm = servers.realm();
    const auto monster = std::ranges::find(realm.natives, Creature::monster, &Native::kind);
    ASSERT_NE(monster, realm.natives.end());
    carry(roleOf(ann), *monster->map, monster->cell);
    // The pause after the blow gives the monster time to strike back and lets her strike again.
    auto blow = [&] {
        ann.ask(ID_COMMAND_WORD_C_SkillAttack, [&](auto& cast) {
            cast.set_dw_skillid(101);
            cast.set_dw_targetroleid(monster->id);
        });
        servers.step(2);
    };
    // The limit ends the test with a failed check instead of an endless loop if the monster won't
    // die.
    for (int i = 0; i < 30 && !monster->isDead(); ++i) blow();
    EXPECT_EQ(ann.hear(ID_COMMAND_WORD_RoleDead).dw_roleid(), monster->id);
    EXPECT_LT(ann.hear(ID_COMMAND_WORD_SingleRoleAttChange).n_value(), 200);
    EXPECT_GT(ann.hear(ID_COMMAND_WORD_ChangeRoleExp).n_change(), 0);

    const auto money = ann.hear(ID_COMMAND_Other_DropItemData);
    EXPECT_EQ(money.dw_ownerid(), ann.id);
    // Puts the player's record right on the cell of the money, so that distance can't be the
    // reason for a refusal.
    auto pickUp = [&](WirePlayer& player) {
        roleOf(player).map = monster->map;
        roleOf(player).cell = cellOf(*monster->map, money.f_pos());
        player.ask(ID_COMMAND_Package_C_PickupItem,
                   [&](auto& pick) { pick.set_n64_serial(money.n64_serial()); });
        return player.hear(ID_COMMAND_Other_RolePickupItem).dw_error();
    };
    constexpr uint32_t notYours = 8;
    // Bob tries first. A refused attempt has to leave the money where it is, or her own attempt
    // would fail.
    EXPECT_EQ(pickUp(bob), notYours);
    EXPECT_EQ(pickUp(ann), 0u);
    EXPECT_EQ(ann.hear(ID_COMMAND_Package_ChangeSilver).n64_changesilver(), money.n_num());
    servers.step(20);
    // The same native comes back to life; none is added in its place.
    EXPECT_FALSE(monster->isDead());
}

TEST_F(SandboxServers, SkillsAreChargedPushAndHaveToCoolDown) {
    constexpr int fireStrike = 1010401, charge = 1010701, notReady = 4, noWay = 64;
    Native& monster = *std::ranges::find(servers.realm().natives, Creature::monster, &Native::kind);
    carry(roleOf(ann), *monster.map, monster.cell + ZVMapPoint(1, 0));
    servers.step(0.3);
    auto cast = [&](int skill, int64_t target) {
        ann.ask(ID_COMMAND_WORD_C_SkillAttack, [&](auto& request) {
            request.set_dw_skillid(skill);
            request.set_dw_targetroleid(target);
        });
        SIS_WORD_skill answer;
        // The monster's skills are announced by the same command, so answers are skipped until one
        // names her as the source.
        do {
            answer = ann.hear(ID_COMMAND_WORD_skill);
        } while (answer.dw_srcroleid() != ann.id);
        servers.step(0.3);
        return answer.dw_errorcode();
    };
    // Cast on herself, the skill charges and gives a buff. The blow at the monster then uses the
    // buff up, and the next attempt to charge comes too early.
    EXPECT_EQ(cast(fireStrike, ann.id), 0u);
    EXPECT_EQ(ann.hear(ID_COMMAND_Role_AddBuffer).dw_roleid(), ann.id);
    EXPECT_EQ(cast(fireStrike, monster.id), 0u);
    EXPECT_EQ(ann.hear(ID_COMMAND_Role_RemoveBuffer).dw_bufftypeid(), uint32_t(fireStrike));
    EXPECT_EQ(cast(fireStrike, ann.id), uint32_t(notReady));

    // Both are copied before the charge, because the monster may have walked since she was placed
    // beside it and will be moved by the push.
    const ZVMapPoint stood = monster.cell, way = directionTo(roleOf(ann).cell, stood);
    ann.ask(ID_COMMAND_WORD_changeface,
            [&](auto& turn) { setPoint(turn.mutable_f_faceto(), engine::Vec2(way.x, way.y)); });
    // The request names another native on purpose. The charge goes where she faces, so the monster
    // in front of her is the one pushed.
    EXPECT_EQ(cast(charge, servers.realm().natives.back().id), 0u) << "whoever is selected";
    EXPECT_EQ(ann.hear(ID_COMMAND_WORD_SpecialMoveSkill).dw_roleid(), ann.id);
    // Each call takes the next message of its kind: first her own move, then the one of the
    // monster she pushes.
    EXPECT_EQ(ann.hear(ID_COMMAND_WORD_SpecialMoveSkill).dw_roleid(), monster.id);
    EXPECT_NE(monster.cell, stood);

    Player& role = roleOf(ann);
    while (!role.map->ground.isBlock(role.cell + ZVMapPoint(1, 0))) role.cell.x += 1;
    role.facing = engine::Vec2(1, 0);
    // Clears the waiting time from the first charge. Otherwise the answer would be that the skill
    // isn't ready, and not that the way is blocked.
    role.readyAt.clear();
    EXPECT_EQ(cast(charge, 0), uint32_t(noWay));
    EXPECT_GT(waitFor(role, charge), 3000) << "a blocked one cools down as well";
}

TEST_F(SandboxServers, SkillsDoWhatTheySay) {
    constexpr int magicShield = 1020301, poison = 1030201, summon = 1030301, bite = 2000001;
    Realm& realm = servers.realm();
    Native& monster = *std::ranges::find(realm.natives, Creature::monster, &Native::kind);
    Player& role = roleOf(ann);
    // So much life that neither dies in the long fights below, which would spoil the differences
    // measured.
    for (Creature* creature : std::initializer_list<Creature*>{&monster, &role})
        creature->attributes[Attribute::maxHp] = creature->attributes[Attribute::hp] = 100'000;
    carry(role, *monster.map, monster.cell + ZVMapPoint(1, 0));
    auto cast = [&](int skill, int64_t target) {
        // Hands her the skill directly, so that learning it plays no part here.
        role.skills.insert(skill);
        ann.ask(ID_COMMAND_WORD_C_SkillAttack, [&](auto& request) {
            request.set_dw_skillid(skill);
            request.set_dw_targetroleid(target);
            setPlace(request.mutable_f_dpos(), monster);
        });
        servers.step(0.3);
        servers.step(0);
    };
    // Returns how much life the creature loses while the given action runs. A gain would come out
    // negative.
    auto lossOf = [](Creature& creature, const std::function<void()>& trouble) {
        const int64_t before = creature.attributes[Attribute::hp];
        trouble();
        return before - creature.attributes[Attribute::hp];
    };
    auto bites = [&] {
        // Calls the rule itself, without messages and without time passing, so that the shield is
        // what differs between the two totals.
        for (int i = 0; i < 300; ++i) strike(monster, role, bite);
    };
    const int64_t unprotected = lossOf(role, bites);
    role.states |= Player::riding;
    cast(magicShield, 0);
    EXPECT_TRUE(role.buffs.contains(magicShield)) << "though the monster stands where it aims";
    // A renewal can come at any moment while she rides, so casting the shield must not throw her
    // off. The poison below, aimed at an enemy, does end the ride.
    EXPECT_TRUE(role.states & Player::riding) << "the client renews it by itself";
    // The shield has to take off more than a quarter: of 1200 without it, fewer than 900 may be
    // left.
    EXPECT_LT(lossOf(role, bites), unprotected * 3 / 4);

    cast(poison, monster.id);
    EXPECT_FALSE(role.states & Player::riding);
    // She doesn't strike in this time, so the loss comes from the poison working on. After another
    // 30 it has worn off and nothing more is lost.
    EXPECT_GT(lossOf(monster, [&] { servers.step(9); }), 8);
    servers.step(30);
    EXPECT_EQ(lossOf(monster, [&] { servers.step(9); }), 0);

    cast(summon, ann.id);
    // The skeleton is found by its master, the one link to her that is sure to be set.
    const auto skeleton = std::ranges::find(realm.natives, &role, &Native::master);
    ASSERT_NE(skeleton, realm.natives.end());
    skeleton->attributes[Attribute::maxHp] = skeleton->attributes[Attribute::hp] = 100'000;
    monster.foe = &role;
    EXPECT_GT(lossOf(monster, [&] { servers.step(30); }), 8) << "it fights for her";
    // Carries her alone to the map with the highest id. The skeleton has to follow by itself, and
    // later to vanish when she has been lost for long enough.
    const Map& cave = realm.lore.maps.rbegin()->second;
    carry(role, cave, startOf(cave));
    servers.step(1);
    EXPECT_TRUE(skeleton->isNear(role, 3));
    ann.hangUp();
    servers.step(0);
    servers.step(100);
    EXPECT_FALSE(skeleton->isPresent);
}

TEST_F(SandboxServers, BlowsAtPlayersInPeaceAreExplained) {
    Player &attacker = roleOf(ann), &victim = roleOf(bob);
    const Map& wood = servers.realm().lore.maps.at(1002);
    for (Player* player : {&attacker, &victim}) carry(*player, wood, startOf(wood));
    const int64_t life = victim.attributes[Attribute::hp];
    auto blow = [&] {
        // Drops what was heard earlier, so that the checks below speak of this blow alone.
        ann.forget();
        ann.ask(ID_COMMAND_WORD_C_SkillAttack, [&](auto& request) {
            request.set_dw_skillid(101);
            request.set_dw_targetroleid(bob.id);
        });
        servers.step(1);
    };
    blow();
    EXPECT_EQ(ann.hear(ID_COMMAND_Other_error_string).str_info(), "和平模式下不能攻击其他玩家。");
    EXPECT_EQ(victim.attributes[Attribute::hp], life);
    // The refusal holds for the second blow too, but its reason isn't repeated. After a pause of
    // 60 it is given again.
    blow();
    EXPECT_FALSE(ann.hasHeard(ID_COMMAND_Other_error_string)) << "the client strikes on by itself";
    servers.step(60);
    blow();
    EXPECT_TRUE(ann.hasHeard(ID_COMMAND_Other_error_string)) << "much later he has forgotten it";
    attacker.battleMode = 2;
    // Several blows are added up, since the check needs just some loss of life and not a hit each
    // time.
    for (int i = 0; i < 5; ++i) blow();
    EXPECT_FALSE(ann.hasHeard(ID_COMMAND_Other_error_string));
    EXPECT_LT(victim.attributes[Attribute::hp], life);
}

TEST_F(SandboxServers, HerbsBooksAndTitlesAreOfUse) {
    Player& role = roleOf(ann);
    // Taken by kind and not by name. The reference is kept because the same herb must first vanish
    // and then grow again.
    Native& herb = *std::ranges::find(servers.realm().natives, Creature::gatherable, &Native::kind);
    auto count = [&](const char* name) {
        const int type = servers.realm().lore.itemNamed(name);
        return std::ranges::count_if(role.items,
                                     [&](const auto& entry) { return typeOf(entry.second) == type; });
    };
    auto pick = [&] {
        ann.ask(ID_COMMAND_Other_C_LuaNPC, [&](auto& request) { request.set_dw_npcid(herb.id); });
        servers.step(0);
    };
    pick();
    // She is still where she entered, too far away to pick anything, so nothing may be gathered
    // yet.
    EXPECT_EQ(ann.hear(ID_COMMAND_Other_error_string).str_info(), "走近些才能采。");
    carry(role, *herb.map, herb.cell);
    pick();
    EXPECT_TRUE(count("herb") == 1 && !herb.isPresent);
    servers.step(40);
    EXPECT_TRUE(herb.isPresent);

    constexpr int slash = 1010101;
    const Item book = makeItem(servers.realm(), servers.realm().lore.itemNamed("warrior_book"));
    give(role, book);
    ann.ask(ID_COMMAND_Skill_C_LearnedNewSkill, [&](auto& request) {
        request.set_n64_itemid(serialOf(book));
        // The request names both the book and the skill it teaches, which is read from the book's
        // own table row.
        request.set_dw_skillid(servers.realm().lore.items.Get(typeOf(book))->special_value_1);
    });
    EXPECT_EQ(ann.hear(ID_COMMAND_Skill_LearnedResult).dw_error(), 0);
    // The higher skill replaces the lower one and doesn't stand beside it.
    EXPECT_TRUE(role.skills.contains(slash + 1) && !role.skills.contains(slash));

    Item sword = makeItem(servers.realm(), servers.realm().lore.itemNamed("bronze_sword"));
    const Item oil = makeItem(servers.realm(), servers.realm().lore.itemNamed("luck_oil"));
    // The oil works on the worn weapon, so the sword is put straight into that slot. The oil goes
    // in by give(), as anything she receives would.
    putAt(sword, worn, weaponSlot);
    role.items[serialOf(sword)] = sword;
    give(role, oil);
    ann.ask(ID_COMMAND_Package_C_EquipLuckChange,
            [&](auto& request) { request.set_n64_itemid(serialOf(oil)); });
    EXPECT_EQ(ann.hear(ID_COMMAND_Package_EquipLuckChangeShow).i_curluck(), 1);
    EXPECT_EQ(role.attributes[Attribute::luck], 1);

    // Measured after sword and oil are in place, so that the difference of 2 is due to the title
    // alone and must vanish with it.
    const int64_t attack = role.attributes[mostAttack];
    ann.ask(ID_COMMAND_Title_C_GetAllTitles);
    ann.ask(ID_COMMAND_Title_C_UseTitle, [](auto& request) { request.set_dw_titleid(1); });
    servers.step(0);
    EXPECT_EQ(role.attributes[mostAttack], attack + 2);
    ann.ask(ID_COMMAND_Title_C_StopTitle);
    servers.step(0);
    EXPECT_EQ(role.attributes[mostAttack], attack);
}

TEST_F(SandboxServers, NoShopPaysMoreThanItAsks) {
    Player& role = roleOf(ann);
    // Looks up the shop behind a native. Not every native has one, so a missing row counts as no.
    auto buysAll = [&](const Native& native) {
        const auto* shop = servers.realm().lore.shops.Get(native.type->funid);
        return shop && shop->usedSaleType == 1;
    };
    const int64_t keeper = std::ranges::find_if(servers.realm().natives, buysAll)->id;
    for (const auto& article : servers.realm().lore.shopItems.rows()) {
        // Leaves her with the one article to be sold, so that slot 0 is free for it and nothing
        // else can bring in silver.
        role.items.clear();
        Item item = makeItem(servers.realm(), article.itemid);
        putAt(item, bag, 0);
        role.items[serialOf(item)] = item;
        ann.ask(ID_COMMAND_Trade_Shop_C_SellToNPC, [&](auto& sale) {
            sale.set_npc_id(keeper);
            sale.set_item_id(serialOf(item));
        });
        // Less, and not merely no more: equal prices fail too. If some article brought in more
        // than it costs, buying and selling it in turn would make money without end.
        EXPECT_LT(ann.hear(ID_COMMAND_Package_ChangeSilver).n64_changesilver(), article.sellprice)
            << article.itemid;
    }
}
