// The game played through its windows, by taps and keys.
#include "support/playing.h"

#include "engine/edit_box.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_Other.pb.h"
#include "support/whole_game.h"
#include "widgets/dialogs/tips.h"
#include "widgets/qx_layer.h"

using namespace sandbox;

// Plays the client by taps, keys and drags on named widgets, against servers that run in the same
// process. A test looks at both sides: at the screen through isShown, comesTo and find, and at
// `hero`, the servers' own record of the role. What he owns and where he starts is often set on
// that record before enter(); later changes need time played before the client shows them. A
// failed assertion in a helper ends just the helper, so calls to enter() and talkTo() stand in
// ASSERT_NO_FATAL_FAILURE. The last test does without this fixture and logs in through the
// screens.
class Adventure : public Playing {
protected:
    enum ItemType {
        redPotion = 1001,
        wolfPelt = 2005,
        sword = 3001,
        armour = 3006,
        horse = 3009,
        helmet = 3010,
        necklace = 3011
    };
    enum Person { grocer = 2001, smith = 2002, elder = 2003 };

    // Changes the servers' record alone, so it comes before enter(): the client then loads the
    // wood as its first map. The map is set first, because the free cell is looked for on it.
    void startInTheWood() {
        hero.map = &servers.realm().lore.maps.at(wood);
        hero.cell = freeCellNear(servers.realm(), *hero.map, startOf(*hero.map));
    }
    // Anything but a living monster on the hero's map counts as INT32_MAX away and loses to real
    // prey. Without prey the first native is returned, whoever it is, so call it on a map with
    // monsters. The reference leads into the realm's own list, and changes made through it count
    // for the servers.
    Native& nearestMonster() {
        auto distance = [&](const Native& each) {
            const bool isPrey = each.kind == Creature::monster && each.map == hero.map && !each.isDead();
            return isPrey ? each.cell.LineDistance(hero.cell) : INT32_MAX;
        };
        return *std::ranges::min_element(servers.realm().natives, {}, distance);
    }
    // The tap on the title in the world map sends the hero walking, and he has arrived when he
    // neither runs by himself nor moves. The talk may open on arrival; a tap on the person follows
    // if it hasn't.
    void talkTo(int type) {
        tap("OpenWorldMap");
        tap("QXWorldMap/" + native(type).type->title);
        ASSERT_TRUE(playUntil([&] { return !player().isAutoRun() && !player().isMoving(); }));
        if (!isShown("QXNpcTalk")) tapCreature(native(type).id);
        ASSERT_TRUE(comesTo("QXNpcTalk"));
    }
    void openFromMenu(const std::string& window) {
        tap("QXMainMenu/menu");
        tap("Open" + window);
        ASSERT_TRUE(isShown(window));
    }
    // Waits up to 10 seconds, since an item moves when the servers have agreed. The test for the
    // item comes first: there may be none of the type yet, and containerOf needs one.
    bool lies(int type, Container container) {
        return playUntil([&] { return itemOfType(type) && containerOf(*itemOfType(type)) == container; }, 10);
    }
    // The words must come, and no window may lie over them. They go by themselves.
    void expectTip(const std::string& words) {
        ASSERT_TRUE(playUntil([&] { return isShown("QXTip/" + words); }, 2)) << words;
        const engine::Node* tip = find("QXTip");
        // Order decides what lies on top among the children of one parent, so the siblings are
        // compared; those that aren't a QXLayer are no windows and are passed over.
        for (const engine::Node* other : tip->getParent()->getChildren()) {
            if (other == tip || !dynamic_cast<const QXLayer*>(other)) continue;
            EXPECT_LT(other->getOrder(), tip->getOrder()) << other->getName() << " covers " << words;
        }
        photograph("play-refusal-" + std::to_string(++m_tips));
        // Waiting until the words are gone keeps a later call with the same words from being
        // content with this tip.
        EXPECT_TRUE(playUntil([&] { return !isShown("QXTip/" + words); }, 10)) << words;
    }
    int64_t silver() { return hero.purse(Coin::silver); }

private:
    int m_tips = 0;
};

TEST_F(Adventure, AWarriorArmsHimselfAndLooksAround) {
    ASSERT_NO_FATAL_FAILURE(enter());
    const ZVMapPoint start = hero.cell;
    EXPECT_TRUE(comesTo("RoleHead/200"));
    EXPECT_TRUE(isShown("Minimap/青石镇"));
    photograph("play-01-village");

    tap("OpenQXBag");
    tap("QXBag/装备");
    tapItem(sword);
    EXPECT_TRUE(isShown("QXItemTip/青铜剑"));
    photograph("play-02-bag");
    tap("穿上");
    EXPECT_TRUE(lies(sword, worn));
    EXPECT_FALSE(isShown("QXItemTip"));
    photograph("play-03-role");
    tap("Worn0");
    tap("卸下");
    EXPECT_TRUE(lies(sword, bag));

    tapItem(redPotion);
    tap("拆分");
    type("QXQuestion/Edit", "7");
    photograph("play-04-question");
    tap("确定");
    // He starts with 20 potions; 7 go into a stack of their own, and the stack that itemOfType
    // finds keeps 13.
    EXPECT_EQ(countOf(*itemOfType(redPotion)), 13);
    tapItem(redPotion);
    strike('c');
    // The role's window was open for the worn sword; the key takes it away and leaves the tip of
    // the bag's item. Closing the bag then takes the tip along.
    EXPECT_TRUE(isShown("QXItemTip/使用") && !isShown("QXRole"));
    strike('b');
    EXPECT_FALSE(isShown("QXBag") || isShown("QXItemTip"));
    EXPECT_EQ(hero.cell, start) << "no tap has gone through a window";

    tap("QXMainMenu/menu");
    photograph("play-05-menu");
    tap("OpenQXSkills");
    tap("QXSkills/横扫");
    tap("Set9");
    EXPECT_EQ(hero.hotKeys[9], hero.hotKeys[3]);
    photograph("play-06-skills");
    tap("QXSkills/Close");

    tap("QXMainChat/chat");
    type("Words", "大家好#001");
    tap("QXChat/发送");
    EXPECT_TRUE(comesTo("QXChat/大家好"));
    photograph("play-07-chat");
    tap("QXChat/Close");
    EXPECT_FALSE(isShown("QXChat"));
    EXPECT_TRUE(isShown("QXMainChat/大家好"));
}

TEST_F(Adventure, HeFightsPicksUpAndWearsTheLoot) {
    startInTheWood();
    hero.level = 9;  // for the helmet, and to charge
    ASSERT_NO_FATAL_FAILURE(enter());
    Native& monster = nearestMonster();
    carry(hero, *hero.map, freeCellNear(servers.realm(), *hero.map, monster.cell + ZVMapPoint(-2, 0)));
    play(3);
    tapCreature(monster.id);
    ASSERT_TRUE(
        playUntil([&] { return monster.attributes[Attribute::hp] < monster.attributes[Attribute::maxHp]; }));
    tap("Key5");
    EXPECT_TRUE(
        playUntil([&] { return hero.attributes[Attribute::mp] < hero.attributes[Attribute::maxMp]; }, 5));
    play(0.2f);
    EXPECT_TRUE(isShown("Target/" + monster.name));
    photograph("play-10-fight");
    strike(' ');
    ASSERT_TRUE(playUntil([&] { return monster.isDead(); }));
    EXPECT_FALSE(hero.readyAt.contains(1010701)) << "he charges only when he is told to";
    EXPECT_TRUE(comesTo("Gains/经验"));

    drop(servers.realm(), makeItem(servers.realm(), helmet), *hero.map, hero.cell + ZVMapPoint(0, 1));
    play(1);
    photograph("play-11-loot");
    // The monster's own loot may lie there too and be taken first, so up to 8 taps are made, with
    // 2 seconds for the servers after each.
    for (int attempt = 0; attempt < 8 && !itemOfType(helmet); ++attempt) {
        tap("TakeGroundItem");
        play(2);
    }
    ASSERT_TRUE(comesTo("立即穿上"));
    photograph("play-12-better-equipment");
    for (int offer = 0; offer < 4 && isShown("立即穿上"); ++offer)
        tap("立即穿上");  // the monster may drop more
    EXPECT_TRUE(lies(helmet, worn));
    EXPECT_FALSE(isShown("QXNewEquipTipUI"));

    tap("Key11");
    EXPECT_TRUE(playUntil([&] { return countOf(*itemOfType(redPotion)) < 20; }, 5));
}

TEST_F(Adventure, HeSellsBuysStoresAndRides) {
    give(hero, makeItem(servers.realm(), wolfPelt, 3));
    earn(hero, Coin::silver, 1000);
    ASSERT_NO_FATAL_FAILURE(enter());
    ASSERT_NO_FATAL_FAILURE(talkTo(grocer));
    photograph("play-20-talk");
    tap("QXNpcTalk/看看货物");
    tapItem(wolfPelt);
    photograph("play-21-shop");
    const int64_t before = silver();
    tap("卖出");
    EXPECT_FALSE(itemOfType(wolfPelt));
    EXPECT_GT(silver(), before);
    EXPECT_TRUE(isShown("QXBag/" + std::to_string(silver())));

    tap("＋");
    tap("购买");
    // 20 potions from the start and 2 bought: the plus has raised the number from 1 to 2.
    EXPECT_EQ(countOf(*itemOfType(redPotion)), 22);
    tap("QXShop/杂物");
    tap("QXShop/枣红马");
    tap("购买");
    EXPECT_TRUE(lies(horse, worn)) << "the first horse is taken out at once";
    tapAt(find("QXShop/枣红马")->toWorld({-40, 0}));  // its picture
    EXPECT_TRUE(isShown("QXItemTip/枣红马"));
    // The script closes the shop here without a tap, and the bag and the tip beside it must go as
    // well.
    LuaControl::GetInstance()->DoLuaDataInfo("Kit.close('QXShop')");
    react();
    EXPECT_FALSE(isShown("QXBag") || isShown("QXItemTip"));

    ASSERT_NO_FATAL_FAILURE(talkTo(elder));
    tap("QXNpcTalk/打开仓库");
    tapItem(sword);
    tap("存入");
    EXPECT_TRUE(lies(sword, storage));
    tap("QXStorage/Slot0");
    photograph("play-22-storage");
    tap("取出");
    EXPECT_TRUE(lies(sword, bag));
    tap("QXStorage/Close");

    openFromMenu("QXHorse");
    tap("休息");
    EXPECT_TRUE(lies(horse, stable));
    tap("牵出");
    photograph("play-23-horse");
    tap("上马");
    EXPECT_TRUE(playUntil([] { return player().isRider(); }));
    play(1);
    photograph("play-24-riding");
    strike('z');
    EXPECT_TRUE(playUntil([&] { return !player().isRider(); }, 5)) << "no skill can be cast from a horse";
}

TEST_F(Adventure, NothingRefusesHimInSilence) {
    ASSERT_NO_FATAL_FAILURE(enter());
    strike('r');
    expectTip("还没有坐骑");

    tapCreature(native(elder).id);
    EXPECT_TRUE(isShown("QXNpcTalk/白须公")) << "from where a new role arrives";
    tap("QXNpcTalk/Close");
    tapCreature(native(elder).id);
    EXPECT_TRUE(comesTo("QXNpcTalk/白须公")) << "within the client's pause between two talks";
    tap("QXNpcTalk/打开仓库");
    EXPECT_TRUE(comesTo("QXStorage"));
    tap("QXStorage/Close");
    ASSERT_NO_FATAL_FAILURE(talkTo(smith));
    tap("QXNpcTalk/看看货物");
    tap("QXShop/首饰");
    tap("购买");
    EXPECT_TRUE(isShown("QXNewEquipTipUI/需要 3 级"));
    tap("立即穿上");
    expectTip("等级不足");
    tapItem(necklace);
    EXPECT_TRUE(isShown("QXItemTip/法力") && isShown("QXItemTip/准确"));
    photograph("play-25-necklace");
    tap("QXItemTip/卖出");

    // Leaves him exactly 30 silver, less than the chosen article costs.
    pay(hero, Coin::silver, silver() - 30);
    tap("购买");
    expectTip("银两不够");
    tap("QXShop/Close");
    ASSERT_NO_FATAL_FAILURE(talkTo(grocer));
    tap("QXNpcTalk/看看货物");

    // Shop and bag cover the buttons of the potions.
    const int potions = countOf(*itemOfType(redPotion));
    // The first potion is drunk here. With 0.2 seconds until the next stroke, the second falls
    // into the cooldown, so one potion is gone and not two.
    engine::Input::getInstance().keyStruck({'q'});
    play(0.2f);
    strike('q');
    EXPECT_EQ(countOf(*itemOfType(redPotion)), potions - 1);
    expectTip("物品还在冷却");
    tap("QXShop/Close");

    while (give(hero, makeItem(servers.realm(), armour))) continue;
    react();
    tap("QXMainMenu/menu");
    photograph("play-26-offer-beside-menu");
    tap("OpenQXSettings");
    EXPECT_TRUE(isShown("QXSettings")) << "the offer of the armour leaves the menu free";
    tap("QXSettings/Close");
    tap("QXNewEquipTipUI/Close");
    strike('b');
    tapItem(armour);
    tap("穿上");
    expectTip("等级不足");
    // The bag was filled until give() refused, so the worn piece has no slot to go to and must
    // stay on.
    tap("QXBag/装备");
    tap("Worn2");
    tap("卸下");
    expectTip("背包已满");
}

TEST_F(Adventure, OnASlowLineAPersonIsAskedOnce) {
    ASSERT_NO_FATAL_FAILURE(enter());
    servers.realm().lag = 0.7;
    tapCreature(native(elder).id);
    tap("QXNpcTalk/打开仓库");
    EXPECT_TRUE(comesTo("QXStorage"));
    // Played on before counting, so that a request repeated late would be counted too.
    play(3);
    EXPECT_EQ(asked[ID_COMMAND_Other_C_LuaNPC], 1);
}

TEST_F(Adventure, AnOrderIsBoughtWhollyOrNotAtAll) {
    // The books fill the bag until one free slot is left: enough for one gourd, too few for two.
    constexpr int largePotion = 1004, gourd = 1008, book = 1202;
    while (freeSlots(hero) > 1) give(hero, makeItem(servers.realm(), book));
    ASSERT_NO_FATAL_FAILURE(enter());
    ASSERT_NO_FATAL_FAILURE(talkTo(grocer));
    tap("QXNpcTalk/看看货物");
    // Choosing an article sets the number back to 1, even after an order of two; the plus then
    // makes it 2.
    auto orderTwo = [&](const std::string& article) {
        tap("QXShop/" + article);
        EXPECT_TRUE(isShown("QXShop/" + article + " ×1")) << "the number begins anew";
        tap("＋");
        tap("购买");
    };
    orderTwo("酒葫芦");  // they don't stack
    expectTip("背包放不下");
    // No gourd at all may arrive, although one would have fitted.
    EXPECT_FALSE(itemOfType(gourd));

    // Two large potions cost 160. With 159 the whole order is refused; one more silver buys both
    // and leaves 0.
    pay(hero, Coin::silver, silver() - 159);
    orderTwo("大瓶红药水");
    expectTip("银两不够");
    EXPECT_FALSE(itemOfType(largePotion));
    earn(hero, Coin::silver, 1);
    react();
    tap("购买");
    EXPECT_EQ(countOf(*itemOfType(largePotion)), 2);
    EXPECT_EQ(silver(), 0);
}

TEST_F(Adventure, ItemsDoWhatTheirTipsSay) {
    constexpr int scroll = 1006, bundle = 1007, magesBook = 1202, staff = 3002;
    for (int type : {scroll, bundle, magesBook, staff}) give(hero, makeItem(servers.realm(), type));
    ASSERT_NO_FATAL_FAILURE(enter());
    auto use = [&](int type, const std::string& caption) {
        tapItem(type);
        tap("QXItemTip/" + caption);
    };
    strike('b');
    use(staff, "穿上");
    expectTip("职业不符，无法装备");
    use(magesBook, "使用");
    expectTip("职业不符，无法学习");

    const int potions = countOf(*itemOfType(redPotion));
    use(bundle, "使用");
    EXPECT_EQ(countOf(*itemOfType(redPotion)), potions + 6);
    use(scroll, "使用");
    EXPECT_FALSE(itemOfType(scroll));
    EXPECT_TRUE(playUntil([&] { return player().getMapTitlePoint() == hero.cell; }));
}

TEST_F(Adventure, HeTypesLineAfterLine) {
    engine::Input& input = engine::Input::getInstance();
    ASSERT_NO_FATAL_FAILURE(enter());
    strike('y');
    tap("Words");
    input.textTyped("今晚八点在老码头集合，一起去林下石窟打蘑菇王，还缺一个道士");
    input.keyPressed(engine::Key::enter);
    strike('\r');
    // The last clause is looked for, so a long line that was cut short would fail.
    EXPECT_TRUE(comesTo("QXMainChat/还缺一个道士"));
    // While the box is being typed in, the key of the guild must not open that window. The back
    // key ends the typing, and after that a letter closes the chat again.
    strike('g');
    input.textTyped("good");
    EXPECT_FALSE(isShown("QXGuild"));
    EXPECT_EQ(dynamic_cast<engine::EditBox&>(*find("Words")).getText(), "good");
    input.keyPressed(engine::Key::back);
    strike('y');
    EXPECT_FALSE(isShown("QXChat")) << "letters are hot keys again";
    for (int mode = 0; mode < 2; ++mode) tap("BattleMode");
    photograph("play-08-speech");
}

TEST_F(Adventure, AHugeBagOpensWithABoundedNumberOfSlots) {
    hero.bagSize = 32767;
    ASSERT_NO_FATAL_FAILURE(enter());
    strike('b');
    // The bag claims 32767 slots; 120 of them, 0 to 119, have to be there, but no slot 500.
    EXPECT_TRUE(isShown("QXBag/Slot119"));
    EXPECT_FALSE(isShown("QXBag/Slot500"));
}

TEST_F(Adventure, TheWorldMapLeadsThroughEveryDoor) {
    ASSERT_NO_FATAL_FAILURE(enter());
    int doors = 0;
    for (const std::string goal : {"落叶林", "林下石窟", "落叶林", "青石镇"}) {
        strike('m');
        photograph("play-34-doors-" + std::to_string(++doors));
        // The counter has been raised for the photograph already, so trips 1 and 3 tap a door on
        // the map, and trips 2 and 4 an entry of the list.
        tap((doors % 2 == 0 ? "QXWorldMap/前往" : "QXWorldMap/Door") + goal);  // in the list, or on the map
        ASSERT_TRUE(playUntil([&] {
            // His life is filled up at each check, so that the monsters on the way don't end the
            // journey.
            setVital(hero, Attribute::hp, INT64_MAX);
            return isShown("MapName/" + goal) && hero.isLoaded && MapManager::getInstance().isMapLoaded();
        })) << goal;
        play(2);
    }
}

TEST_F(Adventure, HeTravelsLetsTheGameFightDiesAndComesBack) {
    ASSERT_NO_FATAL_FAILURE(enter());
    strike('m');
    const ZVMapPoint bridge(32, 14);
    // The middle of the cell as a part of the map, which is 40 by 30 cells, counted from the map's
    // centre. For (32, 14): 32.5 / 40 - 0.5 = 0.3125 and 14.5 / 30 - 0.5 = -0.017, multiplied by
    // the drawn size below.
    const engine::Vec2 part((bridge.x + 0.5f) / 40 - 0.5f, (bridge.y + 0.5f) / 30 - 0.5f);
    const engine::Node* map = find("WorldMap");
    ASSERT_TRUE(map);
    tapAt(map->toWorld({part.x * map->getContentSize().width, part.y * map->getContentSize().height}));
    photograph("play-30-world-map");
    EXPECT_TRUE(playUntil([&] { return hero.cell == bridge; }));
    tap("QXWorldMap/前往落叶林");
    ASSERT_TRUE(playUntil([&] { return hero.map->id == wood && hero.isLoaded; }));
    // The servers may have him in the wood before the client has loaded it, so the client is
    // waited for separately and much longer.
    ASSERT_TRUE(
        playUntil([&] { return isShown("MapName/落叶林") && MapManager::getInstance().isMapLoaded(); }, 600));
    play(2);

    openFromMenu("QXAutoPlay");
    photograph("play-31-automatic-play");
    tap("开始挂机");
    EXPECT_TRUE(comesTo("挂机中"));
    EXPECT_TRUE(playUntil([&] { return isShown("Gains/经验"); }, 300));
    photograph("play-32-wood");
    tap("AutoFight");
    EXPECT_FALSE(AutoActionMgr::getInstance().isRuning());

    Native& monster = nearestMonster();
    monster.attributes[leastAttack] = monster.attributes[mostAttack] = 10000;
    // The condition strikes as well: blow after blow until he is dead, and none on a dead hero
    // while the window is on its way.
    ASSERT_TRUE(playUntil([&] {
        if (!hero.isDead()) sandbox::strike(monster, hero, 101);
        return isShown("QXRelifeAsk");
    }));
    play(2);
    photograph("play-33-dead");
    gainExperience(hero, 5000);  // as from a team mate's kill
    tap("复活");
    EXPECT_TRUE(playUntil([&] { return !hero.isDead() && !isShown("QXRelifeAsk"); }));
}

TEST_F(Adventure, HeChargesBurnsAndRisesWhereTheServersHaveHim) {
    constexpr int charge = 1010701, fireStrike = 1010401;
    startInTheWood();
    ASSERT_NO_FATAL_FAILURE(enter());
    Native& monster = nearestMonster();
    // Puts the monster's next act far off, so it stays where it is and both cells can be compared.
    monster.nextAct = 1e9;
    carry(hero, *hero.map, freeCellNear(servers.realm(), *hero.map, monster.cell - ZVMapPoint(2, 0)));
    play(1);
    RoleManager& roles = RoleManager::getInstance();
    auto expectAgreement = [&] {
        EXPECT_EQ(player().getMapTitlePoint(), hero.cell);
        EXPECT_EQ(roles.findRole(monster.id)->getMapTitlePoint(), monster.cell);
    };
    // Goes past the buttons and gives the client the skill and the place where it shows the
    // monster. The 2 seconds let the servers answer before anything is compared.
    auto cast = [&](int skill) {
        player().onUserSkillActive(skill, roles.findRole(monster.id)->getPosition());
        play(2);
    };
    expectAgreement();
    const ZVMapPoint stood = hero.cell;
    cast(charge);
    EXPECT_NE(hero.cell, stood);
    expectAgreement();

    cast(fireStrike);
    EXPECT_TRUE(hero.buffs.contains(fireStrike) && player().hasBuff(fireStrike));
    static_cast<Client*>(hero.link)->close();
    ASSERT_TRUE(comesTo("重连"));
    play(6);  // before that the button doesn't work
    tap("重连");
    ASSERT_TRUE(playUntil([&] { return hero.link && hero.isLoaded; }));
    play(2);
    EXPECT_TRUE(player().hasBuff(fireStrike)) << "it outlasts a lost connection";

    carry(hero, servers.realm().lore.maps.at(village), ZVMapPoint(28, 20));
    ASSERT_TRUE(playUntil([] { return MapManager::getInstance().isMapLoaded(); }, 600));
    play(2);
    while (!hero.isDead()) sandbox::strike(monster, hero, 101);
    tap("复活");
    EXPECT_TRUE(playUntil([&] { return !hero.isDead() && !isShown("QXRelifeAsk"); }));
    play(2);
    EXPECT_TRUE(hero.cell.isDistance(startOf(*hero.map), 3));
    EXPECT_EQ(player().getMapTitlePoint(), hero.cell);
}

TEST_F(Adventure, HisFingersSteerTurnAndCarry) {
    auto middleOf = [&](const std::string& path) {
        return find(path)->toWorld(engine::Vec2(find(path)->getContentSize()) / 2);
    };
    ASSERT_NO_FATAL_FAILURE(enter());
    const ZVMapPoint start = hero.cell;
    drag({150, 150}, {220, 150}, 0, 1.5f);
    EXPECT_GT(hero.cell.x, start.x) << "the joystick";

    // Kept before the wheel turns. Afterwards Key6 must stand where Key2 stood, give or take 3.
    const engine::Vec2 lowest = middleOf("Key2");
    drag(middleOf("Key5"), middleOf("Key3"));
    EXPECT_LT(middleOf("Key6").distance(lowest), 3) << "the wheel shows its second page";
    strike('2');
    EXPECT_TRUE(isShown("QXSkills")) << "the key taps the empty button of that page";
    tap("QXSkills/Close");

    strike('b');
    drag(find("QXBag/Slot0")->toWorld({}), find("QXBag/Slot8")->toWorld({}), 0.5f);
    EXPECT_EQ(slotOf(*itemOfType(sword)), 8);
    tapItem(redPotion);
    tap("展示");
    EXPECT_TRUE(comesTo("QXMainChat/<Equip="));
    tapItem(sword);
    tap("丢弃");
    if (isShown("确定")) tap("确定");
    EXPECT_FALSE(itemOfType(sword));
    strike('b');

    for (int board = 1; board <= 5; ++board) {
        hero.send(ID_COMMAND_Other_error_string, [&](auto& notice) {
            notice.set_str_info("第" + std::to_string(board) + "块告示牌上的消息");
            notice.set_show_pos(board);
        });
    }
    EXPECT_TRUE(comesTo("QXTip/第4"));
    // Board 4 shows as a tip, the other four on QXBoards. comesTo waits for each, because they
    // needn't be there together.
    for (int board : {1, 2, 5, 3}) EXPECT_TRUE(comesTo("QXBoards/第" + std::to_string(board))) << board;
    play(0.4f);
    photograph("play-35-notices");
}

using FirstDay = WholeGame;

// The main screen must work on after each of these.
TEST_F(FirstDay, TheConnectionIsLostAndTheRoleLeftAndTakenAgain) {
    auto tapAndWait = [&](const std::string& what) {
        ASSERT_TRUE(comesTo(what)) << what;
        tap(what);
        play(0.6f);
    };
    auto expectWorkingScreen = [&](const std::string& words) {
        play(1);
        // A reference, so the text is made from the present value at each check. From 100 it falls
        // to 91, and the screen may say 91/100 or, once some has come back, 92/100.
        const int64_t& magic = roleOnServer().attributes[Attribute::mp];  // it comes back by itself
        setVital(roleOnServer(), Attribute::mp, magic - 9);
        EXPECT_TRUE(program.until([&] { return program.isShown(std::to_string(magic) + "/100"); }));
        showTip(words);
        EXPECT_TRUE(program.until([&] {
            engine::Node* tip = program.find("QXTip");
            return tip && ClientProgram::find(tip, words, false);
        }));
        tapAndWait("OpenQXBag");
        EXPECT_TRUE(program.isShown("4/40"));
        tapAndWait("Close");
    };
    logIn();
    // From here on an error that a script reports fails the test, wherever it happens.
    script_luac::setFailureReport([](const std::string& error) { ADD_FAILURE() << error; });
    enterWorld("白鹭", taoist, woman);
    expectWorkingScreen("第一次");

    const int arrivals = roleOnServer().arrivals;
    servers.cutAll();
    play(1);
    photograph("play-40-connection-lost");
    play(5);
    tapAndWait("重连");
    // isLoaded may still be true from before the cut; a raised number of arrivals proves that he
    // has come anew. The loop gives up after 30 rounds and leaves the failure to the next
    // assertion.
    for (int second = 0; second < 30 && !(roleOnServer().arrivals > arrivals && roleOnServer().isLoaded);
         ++second)
        play(1);
    ASSERT_GT(roleOnServer().arrivals, arrivals);
    expectWorkingScreen("第二次");

    tapAndWait("menu");
    tapAndWait("OpenQXSettings");
    tapAndWait("Switch音乐");
    photograph("play-41-settings");
    tapAndWait("切换角色");
    tapAndWait("确定");
    ASSERT_TRUE(comesTo("enter"));
    EXPECT_FALSE(program.isShown("RoleHead"));
    photograph("play-43-roles-again");
    enterWorld();
    expectWorkingScreen("第三次");
    tapAndWait("OpenQXRole");
    photograph("play-42-back-again");
}
