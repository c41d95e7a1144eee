// What is particular to players, monsters, pets, people and things to gather.
#include "config/game_config.h"
#include "item/ground_item_manager.h"
#include "map/map_manager.h"
#include "render/actor_role.h"
#include "render/effect_item.h"
#include "resource/down_load_manager.h"
#include "role/gather.h"
#include "role/own_values.h"
#include "role/pick_pet.h"
#include "role/progress_bars.h"
#include "role/role_head_blood_ui.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "support/connection.h"
#include "support/creatures.h"
#include "support/frames.h"
#include "support/http_server.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Vec2;
using namespace ActorPart;

// Sets up players, monsters, pets, people and things to gather on a test map and checks the looks,
// names, places and actions they end up with. Table rows are added before the map is opened, and
// creatures then come from the shared RoleManager. New equipment or a new type takes hold through
// loadAnimate; lookOf tells at once which look was chosen, while shows turns true once its picture
// is there. Time passes through tick and play, so a check placed before them tests what happens
// immediately. A freed creature's object is handed out again, and several tests use this to look
// for leftovers.
class Kinds : public Connection, public CreatureMap {
protected:
    // The look that a part shows or waits for.
    static std::string lookOf(const Role* role, int part) {
        // A look still being loaded counts before the present one, so a test can check the choice
        // without waiting for pictures. A part without an actor gives an empty string, like one
        // with an empty look.
        const CActorRole* actor = role->getActor(part);
        return !actor ? "" : actor->getPendingLook().empty() ? actor->GetLookKey() : actor->getPendingLook();
    }
    static bool shows(const Role* role, int part) {
        // The texture is part of the test: an actor that is switched on but has no picture yet
        // counts as not shown. A false result can therefore mean hidden or still loading, and
        // tests that mean hidden first wait for the load.
        const CActorRole* actor = role->getActor(part);
        return actor && actor->isShown() && actor->getTexture();
    }
    static SIS_Other_DropItemData drop(int64_t serial, const Vec2& place) {
        SIS_Other_DropItemData item;
        item.set_n64_serial(serial);
        item.set_dw_dataid(1001);
        item.set_n_num(1);
        item.set_dw_ownerid(ownId);
        // The place goes in as three numbers, x, 0 and y, so the map's y is the third value and
        // not the second.
        for (float value : {place.x, 0.f, place.y}) item.add_f_pos(value);
        return item;
    }

    LocalPickPet& startPet(const ZVMapPoint& offset) {
        LocalPickPet& pet = *roles.getLocalPickPet();
        pet.setRoleActive(true);
        fill(pet, -ownId, offset, 5001);
        pet.loadAnimate(0, {});
        EXPECT_TRUE(playUntil([&] {
            // The condition also drives the pet: each check updates it with zero time until it
            // stands. SetWork comes after that, so the pet doesn't start following or fetching
            // before it has a state.
            pet.updateNormal(0);
            return pet.isInState<RoleStateStand>();
        }));
        pet.SetWork(true);
        return pet;
    }

    RoleManager& roles = RoleManager::getInstance();
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
};

// Players.

TEST_F(Kinds, APlayerShowsWhatItWears) {
    addRows("DisplayData", R"(<content Id="9001" AnimFile="50201" issplited="1"/>)");
    open();
    Player* other = addPlayer(7, {2, 0}, [](Player& player) {
        player.setAttribute(Attribute::sex, 0);
        player.setAttribute(Attribute::hair, 2);
        player.setDisplayAttr(11, 3001);
    });
    settle();
    // The expected text ends in a space because the weapon's look is still empty.
    EXPECT_EQ(lookOf(other, body) + " " + lookOf(other, head) + " " + lookOf(other, weapon), "20702 50201 ");

    other->setAttribute(Attribute::sex, 1);
    other->setAttribute(Attribute::hair, 1);
    other->setDisplayAttr(DISPLAY_BODY, 3006);
    other->setDisplayAttr(DISPLAY_WEAPON, 3001);
    other->setDisplayAttr(DISPLAY_HELMET, 9001);
    other->loadAnimate(0, {});
    // No frame has passed since loadAnimate, so this compares the looks that were asked for,
    // whether or not their pictures have come.
    EXPECT_EQ(lookOf(other, body) + " " + lookOf(other, head) + " " + lookOf(other, weapon),
              "20412 50201 30501");
    // Weapon and head must be on screen before the costume goes on. Otherwise the head could pass
    // as hidden just because its picture was missing.
    ASSERT_TRUE(playUntil([&] { return shows(other, weapon) && shows(other, head); }));

    other->setFashionEquip(Player::fullFashion);
    tick();
    EXPECT_TRUE(shows(other, body) && !shows(other, head));
    other->setFashionEquip(Player::noFashion);
    tick();
    EXPECT_TRUE(shows(other, head));

    // A hue that is too large is brought into range (700 is stored as 72), a negative one becomes
    // 0, and 300 stays as it is.
    for (auto [hue, stored] : {std::pair(700, 72), {-5, 0}, {300, 300}}) {
        other->setDisplayHue(DISPLAY_BODY, hue);
        other->attachHue();
        // The second call checks that attaching the same hue again doesn't shift the stored value.
        other->attachHue();
        EXPECT_EQ(other->getActor(body)->GetHueEx(), stored);
    }

    // What was taken off doesn't come back when players are shown again.
    other->setDisplayAttr(DISPLAY_WEAPON, 0);
    other->loadAnimate(0, {});
    other->playStandAni();
    // The argument works the other way round from the method's name: false hides the player and
    // true shows it again.
    other->setRoleHide(false);
    tick();
    EXPECT_FALSE(shows(other, body));
    other->setRoleHide(true);
    EXPECT_TRUE(shows(other, body) && !shows(other, weapon));
}

TEST_F(Kinds, WhatIsPutOnKeepsToTheSettingsThatHideIt) {
    open();
    Player* other = addPlayer(7, {2, 0});
    settle();
    settings.SetAutoGameFunEvent(GameSwitch::hideWings, 1);
    other->setDisplayAttr(DISPLAY_WING, 3001);
    other->loadAnimate(0, {});
    // For the wing the check is on the parent node, since that is what the setting makes
    // invisible.
    EXPECT_FALSE(other->getActor(wing)->getParent()->isVisible());

    settings.SetAutoGameFunEvent(GameSwitch::hidePlayers, 1);
    other->setDisplayAttr(DISPLAY_WEAPON, 3001);
    other->loadAnimate(0, {});
    // Once the weapon has loaded, a missing picture can no longer be the reason why it isn't
    // shown.
    ASSERT_TRUE(playUntil([&] { return other->getActor(weapon)->isLoadFisnish(); }));
    tick();
    EXPECT_FALSE(shows(other, body) || shows(other, weapon));
    other->setFashionEquip(Player::fullFashion);
    tick();
    EXPECT_FALSE(shows(other, body)) << "in a costume";
    // Putting on and ending a disguise swaps the body's look twice, to 13003 and back. Neither
    // swap may bring a hidden player into view, so the test waits for both before it looks.
    other->changeToAvatar(true, 1);
    ASSERT_TRUE(playUntil([&] { return other->getActor(body)->GetLookKey() == "13003"; }));
    other->changeToAvatar(false, 1);
    ASSERT_TRUE(playUntil([&] { return other->getActor(body)->GetLookKey() != "13003"; }));
    tick();
    EXPECT_FALSE(shows(other, body) || shows(other, weapon)) << "after a disguise";
    // Showing the player directly brings back body and weapon although the setting is still on.
    // The wait allows for looks that are still loading.
    other->setRoleHide(true);
    EXPECT_TRUE(playUntil([&] { return shows(other, body) && shows(other, weapon); }));
}

TEST_F(Kinds, OthersWaitForTheOwnSheetsOnlyWhileTheyMayCome) {
    addRows("DisplayData", R"(<content Id="9001" AnimFile="39999"/>)");
    open();
    Player* other = addPlayer(7, {2, 0});
    settle();
    HttpServer host;
    gameConfig::getInstance()->logger.officialurl = {host.url()};
    DownLoadManager& downloads = DownLoadManager::sharedInstance();
    // With downloads paused the own weapon's sheet 39999 can't arrive, so the own player stays
    // unfinished and the other player's new body look has to stay pending, even after 8 seconds.
    downloads.pause();
    player().setDisplayAttr(DISPLAY_WEAPON, 9001);
    player().loadAnimate(0, {});
    other->setDisplayAttr(DISPLAY_BODY, 3006);
    other->loadAnimate(0, {});
    play(8);
    ASSERT_EQ(other->getActor(body)->getPendingLook(), "20412");

    downloads.resume();
    // After the pause the requests are sent by hand, frame by frame, until the other player gets
    // its look.
    EXPECT_TRUE(framesUntil([&] {
        downloads.sendRequest();
        tick();
        return other->getActor(body)->GetLookKey() == "20412";
    }));
    // The own player is still not loaded, so the other one went ahead because the waiting ended
    // and not because the own sheet came.
    EXPECT_FALSE(player().isLoadFisnish());
}

TEST_F(Kinds, TheAvatarBeforeComesBackWhenTheNewestEnds) {
    addRows("Avatar",
            R"(<content id="91" ModolId="130049" IsMonsterModel="1" IsShowModol="1" Size="5000"/>)");
    open();
    player().changeToAvatar(true, 1);
    player().changeToAvatar(true, 91);
    player().changeToAvatar(true, 92);
    // Avatar 92 gets no row in this test and leaves the look of 91 in place: ModolId 130049 gives
    // 13004, and Size 5000 gives half scale.
    EXPECT_EQ(lookOf(&player(), body), "13004");
    EXPECT_EQ(player().getActor(body)->getScale(), 0.5f);
    // 91 ends while 92 is still on. The body falls back to avatar 1 with its look 13003 and full
    // scale, and to the player's own look once 1 has ended too.
    player().changeToAvatar(false, 91);
    EXPECT_EQ(lookOf(&player(), body), "13003");
    EXPECT_EQ(player().getActor(body)->getScale(), 1);
    player().changeToAvatar(false, 1);
    EXPECT_EQ(lookOf(&player(), body), "20402");
}

TEST_F(Kinds, AnAvatarsShadowShowsOnABodyThatHasNone) {
    // The row names a shadow but no model, so the body keeps its look and the shadow is all that
    // the avatar adds.
    addRows("Avatar", R"(<content id="91" ShadowId="20702" IsShowShadow="1"/>)");
    open();
    player().changeToAvatar(true, 91);
    ASSERT_TRUE(playUntil([&] { return shows(&player(), shadow); }));
    player().loadAnimate(0, {});
    tick();
    EXPECT_TRUE(shows(&player(), shadow)) << "other equipment leaves it";
    player().changeToAvatar(false, 91);
    tick();
    EXPECT_FALSE(shows(&player(), shadow));
}

TEST_F(Kinds, APlayerComesDeadOrKeepingAStall) {
    open();
    Player* dead = addPlayer(7, {2, 0}, [](Player& player) { player.setAttribute(Attribute::dead, 1); });
    Player* keeper =
        addPlayer(8, {3, 0}, [](Player& player) { player.setAttribute(Attribute::stall, 0x400); });
    settle();
    EXPECT_TRUE(dead->isInState<RoleStateDead>());
    EXPECT_EQ(dead->getActor(body)->getAction(), ACT_DEATH);
    // One who joins dead is found lying in frame 3 of the death action.
    EXPECT_EQ(dead->getActor(body)->getFrameIndex(), 3);

    EXPECT_TRUE(keeper->isInState<RoleStateSit>());
    // Keeping a stall also fixes the facing: the keeper sits turned down left, and leaving the
    // stall makes it stand.
    EXPECT_EQ(keeper->getRoleDir(), DIR_DOWN_LEFT);
    keeper->setStallName("好货");
    EXPECT_EQ(keeper->GetStallName(), "好货");
    keeper->exitStallState();
    EXPECT_TRUE(keeper->isInState<RoleStateStand>() && !keeper->isStallState());
}

TEST_F(Kinds, APlayerRidesWhenTheBarIsFull) {
    open();
    Player* other = addPlayer(7, {2, 0});
    settle();
    const engine::Node* bar = ProgressBars::getInstance().getRideBar();
    other->enterRideState(3009);
    tick();
    // Entering the ride state is just the beginning: a frame later the player isn't a rider yet.
    // The bar stays hidden because it is for the own player, as the last part of this test shows.
    EXPECT_FALSE(other->isRider() || bar->isVisible());
    ASSERT_TRUE(playUntil([&] { return shows(other, mount); }));
    other->tell(eMessage::moveTo, at({4, 0}));
    EXPECT_EQ(other->getActor(body)->getAction(), ACT_RIDE_RUN);
    play(1.2f);
    other->setDisplayAttr(DISPLAY_WEAPON, 3001);
    other->loadAnimate(0, {});
    for (int part : {mount, body, weapon})
        EXPECT_EQ(other->getActor(part)->getAction(), ACT_RIDE_STAND) << "other equipment unseats nobody";
    other->exitRideState();
    EXPECT_EQ(other->getActor(body)->getAction(), ACT_STAND);
    EXPECT_FALSE(shows(other, mount));

    // Stopped before it sat in the saddle.
    player().enterRideState(3009);
    tick();
    EXPECT_TRUE(bar->isVisible());
    // Leaving before the bar is full must also cancel the mounting that was to follow. The 5
    // seconds give a forgotten timer time to put the player in the saddle after all.
    player().exitRideState();
    tick();
    EXPECT_FALSE(bar->isVisible());
    play(5);
    EXPECT_FALSE(player().isRider());
}

TEST_F(Kinds, ACostumeLeavesTheMountShown) {
    open();
    Player* mounting =
        addPlayer(7, {2, 0}, [](Player& player) { player.setFashionEquip(Player::fullFashion); });
    // The second player arrives already riding, while the first one mounts later in its costume.
    // Both ways have to end with the mount on screen.
    Player* mounted = addPlayer(8, {3, 0}, [](Player& player) {
        player.setFashionEquip(Player::fashionWithHelmet);
        player.setRideId(3009);
        player.setAttribute(Attribute::riding, 1);
    });
    settle();
    mounting->enterRideState(3009);
    for (Player* rider : {mounting, mounted}) {
        ASSERT_TRUE(playUntil([&] { return shows(rider, mount); })) << rider->getID();
        // Hiding, showing and applying the costume again each set the parts' visibility anew. The
        // mount must not be hidden along with the parts that a costume covers.
        rider->setVisiable(false);
        rider->setVisiable(true);
        rider->FashionEquipPro();
        tick();
        EXPECT_TRUE(shows(rider, mount)) << rider->getID();
    }
}

TEST_F(Kinds, LevelsAreShownOneAfterTheOther) {
    open();
    Player* other = addPlayer(7, {2, 0});
    for (Player* role : {other, static_cast<Player*>(&player())}) {
        role->setLevel(10);
        role->SetCycleEndLevel(13);
    }
    tick();
    // The other player shows its first new level within a frame, while the own player still waits.
    // After that both gain about one level a second, so after 1.2 seconds they are at 12 and 11,
    // and both stop at 13.
    EXPECT_EQ(std::pair(other->getLevel(), player().getLevel()), std::pair(11, 10));
    play(1.2f);
    EXPECT_EQ(std::pair(other->getLevel(), player().getLevel()), std::pair(12, 11));
    play(4);
    EXPECT_EQ(std::pair(other->getLevel(), player().getLevel()), std::pair(13, 13));

    // With the step by step display off the end level is taken over at once, downwards as well:
    // the own player drops from 13 to 5.
    OwnValues::getInstance().SetCyclePlayLevelUp(false);
    other->SetCycleEndLevel(20);
    player().SetCycleEndLevel(5);
    tick();
    EXPECT_EQ(std::pair(other->getLevel(), player().getLevel()), std::pair(20, 5));
}

// Monsters.

TEST_F(Kinds, AMonsterIsBuiltFromItsRecord) {
    addRows("CreatureInfo", R"(
        <content AnimaterId="9001" AnimaterFileName="13003" WeaponAniName="30501" CreatureName="a\nb\c" monstersize="10"/>
        <content AnimaterId="9002" AnimaterFileName="13003" boss="10" bound="100*90" monstersize="5"/>)");
    open();
    Monster *small = addMonster(1, {2, 0}, 9001), *rock = addMonster(2, {4, 0}, 9002),
            *unknown = addMonster(3, {6, 0}, 77);
    settle();
    // The row is a raw string, so the name holds a backslash and an n, which become a line break.
    // A backslash before another letter stays.
    EXPECT_EQ(small->getName(), "a\nb\\c");
    // The record gives the size in hundredths, so 10 means a scale of 0.1.
    EXPECT_FLOAT_EQ(small->getActor(body)->getScale(), 0.1f);
    EXPECT_TRUE(rock->isRock() && !rock->CanSelect() && !rock->getActor(body) && !unknown->getActor(body));
    // Offsets are measured from the creature's own position. Sideways the small one ends between
    // 30 and 31 pixels; the rock takes its area from the bound 100*90 and so still answers at 31,
    // but not at a height of 91.
    for (auto [offset, onSmall, onRock] :
         {std::tuple(Vec2(30, 60), true, true), {Vec2(31, 0), false, true}, {Vec2(0, 91), false, false}}) {
        EXPECT_EQ(small->isTouched(small->getPosition() + offset), onSmall);
        EXPECT_EQ(rock->isTouched(rock->getPosition() + offset), onRock);
    }
    for (auto [type, cannot] :
         {std::pair(2203019, true), {10000058, true}, {2203018, false}, {2211012, false}})
        EXPECT_EQ(Monster::MonsterCannotHit(type), cannot) << type;

    roles.freeRole(1);
    // The new monster gets the freed object. The weapon and the small scale of type 9001 must be
    // gone, because the new type wouldn't necessarily overwrite them.
    ASSERT_EQ(addMonster(4, {2, 0}), small);
    EXPECT_FALSE(small->getActor(weapon));
    EXPECT_EQ(small->getActor(body)->getScale(), 1);
}

TEST_F(Kinds, ASummonedPetAppearsLateAndBearsItsOwnersName) {
    addRows("CreatureInfo",
            R"(<content AnimaterId="2203050" AnimaterFileName="13003" CreatureName="Wolf"/>)");
    open();
    // The last argument names player 7 as the owner, who isn't on the map yet. Until it is, the
    // pet bears its plain name.
    Monster* pet = addMonster(1, {2, 0}, 2203050, 7);
    settle();
    pet->setKuLouAppear();
    pet->setLevel(3);
    play(0.4f);
    EXPECT_FALSE(shows(pet, body));
    EXPECT_EQ(pet->getName(), "Wolf");
    EXPECT_EQ(pet->getNameColor(), (engine::Color3{0, 255, 0}));
    Player* owner = addPlayer(7, {3, 0});
    owner->setPetBySummon(1);
    ASSERT_TRUE(playUntil([&] { return shows(pet, body); }));
    EXPECT_EQ(pet->getName(), "Wolf(侠客7)");

    settings.SetAutoGameFunEvent(GameSwitch::deathAnimation, 0);
    pet->doDead();
    // With the death animation switched off the pet leaves the manager inside doDead, without
    // another frame, and its owner forgets it too.
    EXPECT_FALSE(roles.findRoleOny(1));
    EXPECT_EQ(owner->getPetBySummon(), 0);
}

TEST_F(Kinds, AMonsterFlinchesFallsDropsAndIsClearedAway) {
    open();
    GroundItemManager& items = GroundItemManager::getInstance();
    Monster *monster = addMonster(1, {2, 0}), *burst = addMonster(2, {4, 0});
    settle();
    monster->onAttackedPlay();
    EXPECT_EQ(monster->getRoleAct(), ACT_ATTACKED);
    play(0.4f);
    EXPECT_TRUE(monster->isStandStatus());

    roles.setSelectedRole(1);
    monster->addGroundItem(drop(31, at({3, 0})));
    monster->setRoleWalk(true);
    monster->tell(eMessage::moveTo, at({3, 0}));
    // Dying in the middle of a step puts the monster at the step's end, so the body and the
    // dropped item both lie at (3, 0). It also loses the selection.
    monster->doDead();
    monster->setWaitRemoveTick(2);
    EXPECT_EQ(monster->getPosition(), at({3, 0}));
    EXPECT_EQ(roles.getSelectRole(), 0);
    EXPECT_EQ(items.getGroundItemForPos(at({3, 0})).size(), 1);
    // An attack animation that comes too late must not lift the body from its death action.
    monster->playAttackAni();
    play(1.9f);
    EXPECT_EQ(monster->getActor(body)->getAction(), ACT_DEATH);
    // The body is drawn 10 below the usual order of its cell, so those who stand there cover it.
    EXPECT_EQ(monster->getNode()->getOrder(), MapManager::getInstance().getZOrderAtPoint(at({3, 0})) - 10);
    // 1.9 and 0.3 seconds make 2.2, just past the wait of 2 that was set above.
    play(0.3f);
    EXPECT_FALSE(roles.findRoleOny(1));

    burst->SetOtherDeadInfo("boom", {}, 1, 1, 0.5f);
    burst->doDead();
    play(0.4f);
    EXPECT_TRUE(burst->isVisible());
    // This one had no removal time set: it disappears from view but can still be found in the
    // manager.
    play(5);
    EXPECT_TRUE(roles.findRoleOny(2) && !burst->isVisible());
}

TEST_F(Kinds, ARingOfFireBurnsWhereNoWallIs) {
    addRows("SkillData", R"(<content ID="9900101" EffectFile="ring"/>)");
    addRows("SkillEffect",
            R"(<content id="ring" key="3" name="7000100000" count="4" time="100" isonedirection="1"/>)");
    std::vector<std::string> rows(30, std::string(40, '.'));
    // The first string is the top row of the map, so a cell's y is counted from the end: y stands
    // in row 29 - y.
    rows[29 - (home.y + 2)] = std::string(40, '#');
    open(rows);
    const engine::Node& layer = *MapManager::getInstance().getMapNode();
    auto countEffects = [&] {
        // Effects may hang at any depth below the map node, so the count goes through all
        // children. It is a std::function because the lambda has to call itself.
        std::function<int(const engine::Node&)> count = [&](const engine::Node& node) {
            int sum = dynamic_cast<const CEffectItem*>(&node) != nullptr;
            for (const engine::Node* child : node.getChildren()) sum += count(*child);
            return sum;
        };
        return count(layer);
    };
    Monster* fire = roles.newMonster();
    // For this monster the level carries the id of the skill whose effect it burns with. It is set
    // before loadAnimate, which is why the monster is built by hand here.
    fire->setLevel(9900101);
    fire->setPosition(at({0, 0}));
    fill(*fire, 1, {0, 0}, 2);
    fire->loadAnimate(2, {});
    roles.AddRole(fire);
    EXPECT_EQ(countEffects(), 6);
    EXPECT_FALSE(fire->isBlock());
    roles.freeRole(1);
    EXPECT_EQ(countEffects(), 0);
}

// Pets that pick up items.

TEST_F(Kinds, APetLooksForRoomBehindItsOwner) {
    std::vector<std::string> rows(30, std::string(40, '.'));
    // Blocks the cell (9, 10), the place behind an owner at (10, 10) who looks right. The pet then
    // gets (10, 11) instead.
    rows[29 - 10].replace(9, 1, "#");
    // Blocks columns 4 to 6 in rows 4 to 6, so the owner at (5, 5) has no free neighbour. The
    // answer is then (5, 4), a blocked cell, so callers get a place in any case.
    for (int y : {4, 5, 6}) rows[29 - y].replace(4, 3, "###");
    open(rows);
    EXPECT_EQ(PickPet::GetEmptyPos({10, 10}, DIR_UP), ZVMapPoint(10, 9));
    EXPECT_EQ(PickPet::GetEmptyPos({10, 10}, DIR_RIGHT), ZVMapPoint(10, 11));
    EXPECT_EQ(PickPet::GetEmptyPos({5, 5}, DIR_RIGHT), ZVMapPoint(5, 4));

    PickPet* pet = roles.newPickPet();
    fill(*pet, -7, {2, 0}, 5001);
    pet->loadAnimate(0, {});
    roles.AddRole(pet);
    EXPECT_TRUE(pet->getName().ends_with("(Baby)"));
    EXPECT_TRUE(playUntil([&] { return shows(pet, body); })) << "before its first step";
    // Two equal points give no direction, and a pet then faces up. Role::getDirForMapPoint answers
    // down for the same case.
    pet->TurnToDir({3, 3}, {3, 3});
    EXPECT_EQ(pet->getRoleDir(), DIR_UP);
    pet->setTypeID(3001);
    pet->loadAnimate(0, {});
    EXPECT_EQ(lookOf(pet, body), "13003");
}

TEST_F(Kinds, TheOwnPetFollowsFetchesAndJumpsBack) {
    open();
    sandbox::GameServer server;
    ASSERT_TRUE(connect(server));
    auto nextMove = [&] {
        client.step(0);
        const auto move = server.receive(ID_COMMAND_WORD_CS_PickPetMove);
        EXPECT_EQ(move.owner_id(), ownId);
        return std::pair(Vec2(move.pos_x(), move.pos_z()), move.ifast());
    };
    // The player looks down, so the place behind is the one above.
    LocalPickPet& pet = startPet({0, 4});
    ASSERT_TRUE(playUntil([&] { return pet.getPosition() == at({0, 1}); }));
    // The way from (0, 4) to (0, 1) is reported as two moves, first two cells and then one,
    // neither of them marked as fast.
    EXPECT_EQ(nextMove(), std::pair(at({0, 2}), 0));
    EXPECT_EQ(nextMove(), std::pair(at({0, 1}), 0));
    EXPECT_EQ(pet.getAttribute(Attribute::moveSpeed), 100);

    GroundItemManager::getInstance().init();
    // The setting is on before the item drops, so the pet may fetch it from the moment it appears.
    settings.SetAutoGameFunEvent(GameSwitch::pickEverything, 1);
    GroundItemManager::getInstance().showDrop(drop(31, at({2, 1})), false);
    ASSERT_TRUE(playUntil([&] { return pet.getPosition() == at({2, 1}); }));
    EXPECT_EQ(nextMove(), std::pair(at({2, 1}), 0));
    play(0.2f);

    player().setPosition(at({20, 0}));
    ASSERT_TRUE(playUntil([&] { return pet.getPosition() == at({20, 1}); }));
    // At most two other moves may come before the jump, which is told apart by its fast flag of 1.
    int moves = 0;
    while (nextMove() != std::pair(at({20, 1}), 1)) ASSERT_LT(++moves, 3);
}

TEST_F(Kinds, TheOwnPetReportsNoMovesWhileItsLookIsMissing) {
    addRows("CreatureInfo",
            R"(<content AnimaterId="5002" AnimaterFileName="14001" WingAniName="19999" issplited="1"/>)");
    open();
    sandbox::GameServer server;
    ASSERT_TRUE(connect(server));
    // Started by hand and not with startPet, which waits until the pet stands.
    LocalPickPet& pet = *roles.getLocalPickPet();
    pet.setRoleActive(true);
    fill(pet, -ownId, {0, 4}, 5002);
    pet.loadAnimate(0, {});
    pet.SetWork(true);
    play(1);
    ASSERT_EQ(pet.getPosition(), at({0, 4}));
    // The rest command serves as a marker. Messages arrive in the order they were sent, so once it
    // is there, a move sent earlier would be there too.
    net::send(ID_COMMAND_Skill_C_PetRest);
    server.take(ID_COMMAND_Skill_C_PetRest);
    EXPECT_FALSE(server.has(ID_COMMAND_WORD_CS_PickPetMove));
}

// People and things.

TEST_F(Kinds, APersonNoticesThePlayer) {
    addRows("CreatureInfo",
            R"(<content AnimaterId="9001" AnimaterFileName="12001" title="来" TriggerRadius="3"
        EnterEffect="greet" holdingeffect="30501" imageFile="6000700026"/>)");
    addRows("RoleEffect",
            R"(<content id="greet" key="1" name="7000100000" count="4" time="100" isonedirection="1"/>)");
    open();
    NPC* person = addNpc(1, {4, 0}, 9001);
    ASSERT_TRUE(playUntil([&] { return shows(person, body); }));
    // Kept for the comparison below, where the same object comes back for a person without the
    // extra picture.
    const size_t children = person->getNode()->getChildrenCount();
    EXPECT_FALSE(shows(person, held));
    // The person stands at (4, 0). With TriggerRadius 3 one cell away still counts, also
    // diagonally as at (3, 1), while two cells to either side don't: the 3 spans the whole width
    // and not the distance.
    for (auto [offset, talks] :
         {std::pair(ZVMapPoint(2, 0), false), {{3, 1}, true}, {{4, 0}, true}, {{6, 0}, false}}) {
        player().setPosition(at(offset));
        tick();
        EXPECT_EQ(person->getHeadUi()->getPlate()->isVisible(), talks);
    }
    EXPECT_FALSE(person->getHeadUi()->getBar()->isVisible());

    roles.freeRole(1);
    ASSERT_EQ(addNpc(2, {5, 0}), person);
    ASSERT_TRUE(playUntil([&] { return shows(person, body); }));
    EXPECT_LT(person->getNode()->getChildrenCount(), children) << "its picture has gone";
    EXPECT_EQ(person->getName(), "王掌柜");
}

TEST_F(Kinds, AThingToGatherNeedsALook) {
    open();
    Gather* herb = roles.newGather();
    fill(*herb, 1, {2, 0}, 77);
    EXPECT_FALSE(herb->loadAnimate(0, {}));
    // A type without a look fails on the first call, but a second call reports success.
    EXPECT_TRUE(herb->loadAnimate(0, {}));
    roles.AddRole(herb);
    roles.freeRole(1);

    // The freed object comes back, and with a known type its first load succeeds, so nothing of
    // the earlier failure has stayed.
    ASSERT_EQ(roles.newGather(), herb);
    fill(*herb, 2, {2, 0}, 4001);
    EXPECT_TRUE(herb->loadAnimate(0, {}));
    roles.AddRole(herb);
    EXPECT_TRUE(playUntil([&] { return shows(herb, body); }));
}
