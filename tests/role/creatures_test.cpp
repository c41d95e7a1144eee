// What all creatures share: attributes, facing, states, the queue of moves, collisions, buffs and colours.
#include "support/creatures.h"

#include <numbers>

#include "map/map_manager.h"
#include "render/actor_role.h"
#include "role/role_head_blood_ui.h"
#include "role/role_states.h"
#include "social/team_mgr.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_label.h"

using engine::Color3;
using engine::Vec2;

// Sends telegrams and sets attributes on players and monsters, lets time pass in fixed amounts,
// and checks where they stand, which way they face and which state they are in. Telegrams go
// through tell, which answers whether the present state took them; players queue their steps,
// while monsters turn to the newest one. Many checks depend on how much time has passed, so a
// changed speed or step time shows up here as a wrong place or state. The last test gives a player
// back with everything set on it and checks that the next user of the object finds none of it.
class Creatures : public testing::Test, public CreatureMap {
protected:
    // The player has to settle before a test talks to it, because without a state it refuses
    // telegrams. The id 7 is also the one that the buff test hands to TeamMgr.
    Player* standingPlayer(const ZVMapPoint& offset = {2, 0}) {
        Player* added = addPlayer(7, offset);
        settle();
        return added;
    }
    Monster* standingMonster(const ZVMapPoint& offset = {2, 0}) {
        Monster* added = addMonster(9, offset);
        settle();
        return added;
    }
};

TEST(RoleStates, TakeTheTelegramsThatTheServersRelyOn) {
    // A bit in a mask stands for telegrams that the state takes. RoleStateStand and
    // RoleStateRunTo, for example, differ in the lowest bit alone: 0x628e5d against 0x628e5c. A
    // change to a state's telegrams has to be made here as well.
    const std::pair<uint32_t, uint32_t> masks[] = {{LocalPlayerStateRun::mask, 0x62dfd3},
                                                   {LocalPlayerStatePreAttack::mask, 0x62dfd3},
                                                   {LocalPlayerStateStand::mask, 0x62dfd1},
                                                   {LocalPlayerStateAttack::mask, 0x628c00},
                                                   {LocalPlayerStateAttackUnRide::mask, 0x60dc83},
                                                   {LocalPlayerStateManualAttack::mask, 0x629f91},
                                                   {LocalPlayerStateBeAttack::mask, 0x628c00},
                                                   {LocalPlayerStateDead::mask, 0x622000},
                                                   {LocalPlayerStateSit::mask, 0x620020},
                                                   {LocalPlayerAutoUse::mask, 0x628c00},
                                                   {LocalPlayerDizzyState::mask, 0x630800},
                                                   {RoleStateBeforeCollide::mask, 0x600},
                                                   {RoleStateCollide::mask, 0x800200},
                                                   {RoleStateBeCollide::mask, 0x800400},
                                                   {RoleStateUpdateDisplay::mask, 0x618830},
                                                   {RoleStateStand::mask, 0x628e5d},
                                                   {RoleStateRunTo::mask, 0x628e5c},
                                                   {RoleStateAttack::mask, 0x628e4c},
                                                   {RoleStateBeAttack::mask, 0x628e0c},
                                                   {RoleStateDead::mask, 0x622000},
                                                   {RoleStateSit::mask, 0x620820},
                                                   {RoleStateDizzy::mask, 0x630800}};
    // A failure prints the expected mask in hex. Several rows share a value, so the number may
    // point to more than one state.
    for (auto [mask, expected] : masks) EXPECT_EQ(mask, expected) << std::hex << expected;
}

TEST_F(Creatures, AttributesAndWhatFollowsFromThem) {
    open();
    Role* other = standingPlayer();
    // Profession 7 stands for an unknown one, which gives type 0.
    for (auto [profession, sex, type] : {std::tuple(2, 0, 3), {7, 1, 0}, {3, 1, 4}, {1, 0, 1}}) {
        other->setAttribute(Attribute::profession, profession);
        other->setAttribute(Attribute::sex, sex);
        EXPECT_EQ(other->getRoleTypeWithSex(), type);
    }
    // The time is 1000 divided by the speed, so 2000 gives 0.5 seconds. A speed of 0 is not
    // divided by but gives 100 seconds.
    for (auto [speed, seconds] : {std::pair(2000, 0.5f), {0, 100.f}, {100000, 0.01f}}) {
        other->setAttribute(Attribute::attackSpeed, speed);
        EXPECT_FLOAT_EQ(other->getAttactTime(1), seconds);
    }
    // 120 gives half a second, and zero or a negative speed falls back to one second.
    for (auto [speed, seconds] : {std::pair(120, 0.5f), {0, 1.f}, {-5, 1.f}}) {
        other->setAttribute(Attribute::moveSpeed, speed);
        EXPECT_EQ(other->getRoleTime(Role::moveRideRun), seconds);
    }
    // The limits belong to the higher colour: 200 is already yellow and 199 still white.
    for (auto [kills, color] :
         {std::pair(500, Color3{255, 0, 0}), {200, {255, 255, 48}}, {199, {255, 255, 255}}}) {
        other->setAttribute(Attribute::pkValue, kills);
        EXPECT_EQ(other->getNameColor(), color);
    }
    other->setAttribute(Attribute::positionX, 300);
    EXPECT_EQ(other->getPosition(), Vec2(300, 0));

    Role* monster = standingMonster();
    // Without hit points a player keeps its name on screen, while a monster's name goes.
    for (Role* role : {other, monster}) role->setAttribute(Attribute::hp, 0);
    EXPECT_TRUE(other->getHeadUi()->getRow(RoleHeadBloodUi::nameRow)->isVisible());
    EXPECT_FALSE(monster->getHeadUi()->getRow(RoleHeadBloodUi::nameRow)->isVisible());
}

TEST_F(Creatures, FiguresAndAimsDivideTheCircleDifferently) {
    open();
    Role* role = standingMonster();
    // A zero vector has no direction: the call reports false and the creature goes on facing down.
    EXPECT_FALSE(role->setDirection({0, 0}));
    EXPECT_EQ(role->getRoleDir(), DIR_DOWN);
    // Directions are numbered clockwise from 0 for up, while the degrees run the other way from
    // the right. At 65 degrees the figure still faces up right (1) but the aim is already up (0);
    // at 335 the figure faces down right (3) and the aim is right (2).
    for (auto [degrees, facing, aim] : {std::tuple(19, 2, 2),
                                        {21, 1, 2},
                                        {65, 1, 0},
                                        {115, 7, 0},
                                        {145, 7, 7},
                                        {205, 5, 6},
                                        {270, 4, 4},
                                        {335, 3, 2},
                                        {345, 2, 2}}) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const Vec2 direction(std::cos(angle), std::sin(angle));
        EXPECT_TRUE(role->setDirection(direction));
        EXPECT_EQ(role->getRoleDir(), facing) << degrees;
        EXPECT_EQ(Role::getDirForPoint(direction), aim) << degrees;
    }
    EXPECT_EQ(Role::getDirForMapPoint({5, 5}, {5, 5}), DIR_DOWN);
    // Four columns to the left and one row up still counts as diagonal, however flat the line is.
    EXPECT_EQ(Role::getDirForMapPoint({5, 5}, {1, 6}), DIR_UP_LEFT);
    // With the last argument true the point lies two cells away: from (5, 5) down right to (7, 3).
    // Down makes y smaller.
    EXPECT_EQ(Role::MapForDir({5, 5}, DIR_DOWN_RIGHT, true), ZVMapPoint(7, 3));
}

TEST_F(Creatures, APlayerTakesTheServersStepsOneAfterTheOther) {
    open();
    Player* other = standingPlayer();
    // Walking is a matter of the step and not of the player: the flag is on for the first telegram
    // and off for the later ones. So the first step is walked and the rest are run, although the
    // flag changes before any time has passed.
    other->setRoleWalk(true);
    other->tell(eMessage::moveTo, at({3, 0}));
    other->setAttribute(Attribute::moveSpeed, 120);
    other->setRoleWalk(false);
    other->tell(eMessage::moveTo, at({3, 2}));
    other->tell(eMessage::moveTo, at({3, 2}));
    // The far point (9, 9) and the repeated (3, 2) must leave no trace. The near point (3, 3) is
    // taken and is where the player ends.
    other->tell(eMessage::position, at({9, 9}));
    other->tell(eMessage::position, at({3, 3}));
    // Cells of waiting steps count as taken at once, and the cell the player is leaving is free
    // again before it has moved.
    EXPECT_TRUE(other->isRoleBlock(home + ZVMapPoint(3, 0)) && other->isRoleBlock(home + ZVMapPoint(3, 2)));
    EXPECT_FALSE(other->isRoleBlock(home + ZVMapPoint(2, 0)));

    play(0.5f);
    EXPECT_TRUE(other->isWalkStatus());
    // The speed of 120 was set after the first step was given, and that step still covers about 30
    // pixels in half a second.
    EXPECT_NEAR(other->getPosition().x, at({2, 0}).x + 30, 4);
    EXPECT_EQ(other->getHeadUi()->getPosition(), other->getPosition() + Vec2(0, 131));
    play(0.8f);
    EXPECT_TRUE(other->isRunStatus());
    EXPECT_EQ(other->getRoleDir(), DIR_UP);
    EXPECT_EQ(other->getActor(ActorPart::body)->getAction(), ACT_RUN);
    play(0.5f);
    EXPECT_EQ(other->getPosition(), at({3, 3}));
    EXPECT_TRUE(other->isInState<RoleStateStand>() && !other->isMoving());
}

TEST_F(Creatures, APlayerKeepsUpWithItsStepsAlsoWithFewFrames) {
    open();
    Player* other = standingPlayer();
    other->setAttribute(Attribute::moveSpeed, 240);
    for (int step = 1; step <= 5; ++step) other->tell(eMessage::moveTo, at({2 + step, 0}));
    // Fourteen frames make 1.4 seconds for five steps. Rounding each step up to three whole frames
    // would need 1.5, so time left over at the end of a step has to count for the next.
    for (int frame = 0; frame < 14; ++frame) tick(0.1f);
    EXPECT_TRUE(other->getPosition() == at({7, 0}) && other->isStandStatus());
}

TEST_F(Creatures, APlayerWhoseStepsComeLateIsSoonWhereTheServerHasIt) {
    open();
    Player* other = standingPlayer();
    other->setAttribute(Attribute::moveSpeed, 120);
    // The first begins at once. A few that wait are all shown.
    for (const auto& [steps, seconds] : {std::pair(4, 2.f), {60, 1.f}}) {
        other->setPosition(at({2, 0}));
        // The column changes with each step, so no two points in a row are equal and none is
        // dropped as a repeat.
        for (int step = 1; step < steps; ++step) other->tell(eMessage::moveTo, at({2 + step % 2, step % 3}));
        other->tell(eMessage::moveTo, at({-2, 2}));
        // The attack waits behind all the steps. Seeing it begin at (-2, 2) proves that the queue
        // was emptied in order.
        other->tell(eMessage::attack, AttackOrder{101, ownId, at({-3, 2}), at({-2, 2})});
        play(seconds - 0.1f);
        EXPECT_TRUE(other->isRunStatus()) << steps;
        play(0.3f);
        EXPECT_TRUE(other->getPosition() == at({-2, 2}) && other->isInState<RoleStateAttack>()) << steps;
        // Lets the attack end, so that the next round starts with a standing player.
        play(1);
    }
}

TEST_F(Creatures, LongAndUnseenStepsArentShown) {
    open();
    Player* other = standingPlayer({-5, 0});
    const Vec2 start = other->getPosition();
    // The two moves lie on both sides of a limit: 641 pixels are jumped at once, while the way
    // back to 2 is 639 and is run.
    other->tell(eMessage::moveTo, start + Vec2(641, 0));
    EXPECT_EQ(other->getPosition(), start + Vec2(641, 0));
    other->tell(eMessage::moveTo, start + Vec2(2, 0));
    EXPECT_TRUE(other->isMoving());
    play(1.2f);

    other->setRoleTeleport(true);
    other->tell(eMessage::moveTo, at({20, 0}));
    other->tell(eMessage::moveTo, at({21, 0}));
    // Both points are taken over without a frame in between. So far from the own player the
    // creature is out of view, and it is hidden together with its plate until it comes nearer.
    EXPECT_EQ(other->getPosition(), at({21, 0}));
    tick();
    EXPECT_FALSE(other->isVisible() || other->getHeadUi()->isVisible());
    other->setPosition(at({11, 0}));
    tick();
    EXPECT_TRUE(other->isVisible() && other->getHeadUi()->isVisible());
}

TEST_F(Creatures, AMonsterHeadsForTheNewestPoint) {
    open();
    Monster* monster = standingMonster();
    // A monster takes a reported position as a small correction: 21 pixels away is ignored, 19 is
    // taken over at once.
    monster->tell(eMessage::position, at({2, 0}) + Vec2(21, 0));
    EXPECT_EQ(monster->getPosition(), at({2, 0}));
    monster->tell(eMessage::position, at({2, 0}) + Vec2(19, 0));
    EXPECT_EQ(monster->getPosition(), at({2, 0}) + Vec2(19, 0));

    monster->setRoleWalk(true);
    monster->tell(eMessage::moveTo, at({4, 0}));
    play(0.5f);
    // Unlike a player, the monster gives up the step to (4, 0) halfway and heads from where it is
    // to the new point.
    monster->tell(eMessage::moveTo, at({2, 3}));
    EXPECT_EQ(monster->getRoleRealPoint(), at({2, 3}));
    play(1.1f);
    EXPECT_EQ(monster->getPosition(), at({2, 3}));
    EXPECT_TRUE(monster->isStandStatus());

    // The step that was under way doesn't draw it back.
    monster->tell(eMessage::moveTo, at({3, 3}));
    play(0.2f);
    monster->setRoleTeleport(true);
    monster->tell(eMessage::moveTo, at({-3, 0}));
    play(1);
    EXPECT_EQ(monster->getPosition(), at({-3, 0}));
}

TEST_F(Creatures, APlayersAttackWaitsForItsStepAMonstersDoesNot) {
    open();
    Role *other = standingPlayer(), *monster = standingMonster({2, 2});
    for (Role* role : {other, monster}) {
        role->tell(eMessage::moveTo, at({3, 1}));
        // The order carries the target's place and then the attacker's own. The monster is put on
        // its own place (3, 1) at once and strikes, while the player first finishes its step
        // there.
        role->tell(eMessage::attack, AttackOrder{101, ownId, at({0, 1}), at({3, 1})});
    }
    EXPECT_EQ(other->getRoleAct(), ACT_RUN);
    EXPECT_EQ(monster->getRoleAct(), ACT_ATTACK);
    EXPECT_EQ(monster->getPosition(), at({3, 1}));
    play(1.2f);
    EXPECT_TRUE(monster->isStandStatus() && other->isInState<RoleStateAttack>());
    EXPECT_EQ(other->getRoleDir(), DIR_LEFT);
    EXPECT_GE(other->getBodyFrame(), 0);
    play(0.5f);
    EXPECT_TRUE(other->isStandStatus());
    // The body frame is -1 again once the attack is over.
    EXPECT_EQ(other->getBodyFrame(), -1);
}

TEST_F(Creatures, StatesRefuseWhatDoesntFitThem) {
    open();
    Player* other = addPlayer(7, {2, 0});
    // Asked before settle, while the player has no state that could take a telegram.
    EXPECT_FALSE(other->tell(eMessage::sit)) << "it has no state yet";
    settle();
    EXPECT_FALSE(other->tell(eMessage::run));
    EXPECT_FALSE(other->tell(eMessage::moveTo)) << "without a point";
    // An unknown receiver and a null sender must simply be passed over.
    MessageDispatcher::Instance().DispatchMsg(-1, nullptr, nullptr, eMessage::sit);

    other->tell(eMessage::moveTo, at({4, 0}));
    // Dizziness ends the step by putting the player on its end point, and while it lasts no new
    // step is taken.
    other->setRoleState(EState::dizzy, true);
    EXPECT_EQ(other->getPosition(), at({4, 0}));
    EXPECT_FALSE(other->tell(eMessage::moveTo, at({5, 0})));
    other->setRoleState(EState::dizzy, false);
    EXPECT_TRUE(other->isInState<RoleStateStand>());

    other->enterShuangxiuState();
    // A change of the display must lead back to sitting and not make the player stand up.
    other->tell(eMessage::updateDisplay);
    tick();
    EXPECT_TRUE(other->isInState<RoleStateSit>());

    other->doDead();
    EXPECT_EQ(other->getActor(ActorPart::body)->getAction(), ACT_DEATH);
    EXPECT_FALSE(other->tell(eMessage::moveTo, at({5, 0})) || other->tell(eMessage::collide, at({5, 0})));
    EXPECT_TRUE(other->tell(eMessage::revive) && other->isStandStatus());
}

TEST_F(Creatures, ChargesAndPushesRunThroughTheirPoints) {
    open();
    Role *other = standingPlayer(), *monster = standingMonster({3, 0});
    // Charge and push come in pairs, so the monster stays one cell ahead: the player runs to (3,
    // 0) and (4, 0), the monster is driven to (4, 0) and (5, 0).
    for (int step : {1, 2}) {
        other->tell(eMessage::collide, at({2 + step, 0}));
        monster->tell(eMessage::beCollided, at({3 + step, 0}));
    }
    monster->doDead();
    EXPECT_FALSE(monster->isDead()) << "it falls when the push is over";
    // A pushed creature goes on facing the one who pushes it, so it moves to the right while
    // looking left.
    EXPECT_EQ(monster->getRoleDir(), DIR_LEFT);
    play(0.6f);
    EXPECT_EQ(other->getPosition(), at({4, 0}));
    EXPECT_TRUE(other->isInState<RoleStateStand>());
    EXPECT_EQ(monster->getPosition(), at({5, 0}));
    EXPECT_EQ(monster->getRoleAct(), ACT_DEATH);

    // A step that comes while it flinches from a push isn't forgotten.
    other->tell(eMessage::beCollided, at({4, 1}));
    play(0.3f);
    // Makes sure that the step below really arrives during the flinch, which has its own state.
    ASSERT_EQ(other->getRoleAct(), ACT_ATTACKED);
    other->tell(eMessage::moveTo, at({4, 2}));
    play(1.5f);
    EXPECT_EQ(other->getPosition(), at({4, 2}));
}

TEST_F(Creatures, StepsThatStillWaitNeverLeadAwayFromTheServersPlace) {
    open();
    Role* other = standingPlayer();
    // Each case breaks into a queue of two steps. Where the interruption names a place of its own,
    // that place wins over the waiting (4, 0); dizziness names none, so the last waiting point
    // holds.
    const struct {
        const char* what;
        std::function<void()> interrupt;
        ZVMapPoint end;
    } cases[] = {
        {"push",
         [&] {
             other->tell(eMessage::beCollided, at({4, 1}));
         },
         {4, 1}},
        {"charge",
         [&] {
             other->tell(eMessage::collide, at({4, 1}));
         },
         {4, 1}},
        {"blink",
         [&] {
             other->RoleTransport(at({4, 1}), 0);
         },
         {4, 1}},
        {"death",
         [&] {
             other->tell(eMessage::dead);
             other->setPosition(at({4, 1}));
             other->tell(eMessage::revive);
         },
         {4, 1}},
        {"dizziness",
         [&] {
             other->setRoleState(EState::dizzy, true);
             other->setRoleState(EState::dizzy, false);
         },
         {4, 0}},
    };
    for (const auto& [what, interrupt, end] : cases) {
        other->setPosition(at({2, 0}));
        for (int x : {3, 4}) other->tell(eMessage::moveTo, at({x, 0}));
        // One frame puts the first step under way while the second still waits, which is the
        // situation that the cases are about.
        tick();
        interrupt();
        play(1.8f);
        // Asks once more for the next action. A step left in the queue would start now and lead
        // away from the checked place.
        other->onRoleAction();
        EXPECT_FALSE(other->isMoving()) << what;
        EXPECT_EQ(other->getPosition(), at(end)) << what;
    }
}

TEST_F(Creatures, AMonstersBarComesBackIntoViewAndItsBodyStaysDown) {
    open();
    Role* monster = standingMonster({3, 0});
    monster->setAttribute(Attribute::hp, 20);
    // The monster goes out of view first and then comes back, so the second round shows that the
    // bar returns and wasn't just there from the start.
    for (int x : {15, 3}) {
        monster->setPosition(at({x, 0}));
        tick();
        EXPECT_EQ(monster->getHeadUi()->getBar()->isVisible(), x == 3);
    }

    monster->doDead();
    EXPECT_FALSE(monster->tell(eMessage::moveTo, at({4, 0})));
    EXPECT_FALSE(monster->tell(eMessage::beCollided, at({4, 0})));
    // The order is otherwise valid, so the refusal comes from the monster being dead.
    EXPECT_FALSE(monster->tell(eMessage::attack, AttackOrder{.targetPoint = at({}), .ownPoint = at({3, 0})}));
    EXPECT_EQ(monster->getRoleAct(), ACT_DEATH);
}

TEST_F(Creatures, TheOwnPlayerMovesByWholePixelsAndIsPushedLikeOthers) {
    open();
    player().setPosition({0, 0});
    player().setRoleMoveTo({10, 0}, 1);
    // A quarter of the way is 2.5 pixels, and the fraction is cut off to 2.
    player().updateMove(0.25f);
    EXPECT_EQ(player().getPosition(), Vec2(2, 0));
    // Transporting the player also drops the move that was under way.
    player().RoleTransport(at({0, 0}), 0);
    EXPECT_FALSE(player().isMoving());

    player().tell(eMessage::beCollided, at({1, 0}));
    // After the push the own player must be back in its standing state, or it would neither turn
    // nor run the path that follows.
    play(1);
    player().tell(eMessage::queueFacing, Vec2(0, 1));
    EXPECT_TRUE(player().isInState<LocalPlayerStateStand>());
    EXPECT_EQ(player().getRoleDir(), DIR_UP);
    player().runPathTo(at({5, 0}), -1);
    EXPECT_TRUE(playUntil([] { return player().getPosition() == at({5, 0}); }));
}

TEST_F(Creatures, BuffsTintHideAndDisguise) {
    addRows(
        "Buffer",
        R"(<content BufferId="90101" RoleColor="{0,255,0}"/> <content BufferId="90203" RoleColor="{0,0,255}"/>
        <content BufferId="90301" RoleColor="{-1,-1,-1}"/> <content BufferId="90401" EffectType="22" ContinuedParam_1="1"/>)");
    open();
    Player* other = standingPlayer();
    CActorRole* body = other->getActor(ActorPart::body);
    // Adds or removes a buff in the places that know of it: the team's data first, then the
    // creature's own list, then the special effects and the colour that are worked out from them.
    auto buff = [&](int id, bool on) {
        if (on) {
            TeamMgr::getInstance().AddBuffData(7, id, 100, 100);
        } else {
            TeamMgr::getInstance().RemoveBuffData(7, id);
        }
        if (on) {
            other->addBufferId(id);
        } else {
            other->removeBufferId(id);
        }
        other->UpdateSpecialBuffer(on, id);
        other->updateRolleColor();
    };
    buff(90101, true);
    // The buff that came last decides the colour, so blue covers green.
    buff(90203, true);
    EXPECT_EQ(body->getColor(), (Color3{0, 0, 255}));
    // The last two digits are the level and the rest is the type: 90203 is type 902 at level 3. It
    // is higher than 90202 but not than itself, and 90101 isn't higher than 90102.
    EXPECT_TRUE(other->hasHighBuff(90202) && other->hasTypeBuff(902));
    EXPECT_FALSE(other->hasHighBuff(90203) || other->hasHighBuff(90102));
    // A colour of -1 in all three parts isn't a tint but turns the body grey.
    buff(90301, true);
    EXPECT_TRUE(body->IsGrayMode());
    for (int id : {90301, 90203, 90101}) buff(id, false);
    EXPECT_FALSE(body->IsGrayMode());
    EXPECT_EQ(body->getColor(), engine::white);

    other->SetPlayerDeadView(true);
    buff(90101, true);
    // A new hue while the player is seen as dead must not take away the grey. When the view ends,
    // the tint of the buff that came meanwhile appears.
    other->setDisplayHue(DISPLAY_BODY, 100);
    EXPECT_TRUE(body->IsGrayMode());
    other->SetPlayerDeadView(false);
    EXPECT_EQ(body->getColor(), (Color3{0, 255, 0}));

    buff(90401, true);
    EXPECT_TRUE(other->IsBuffHide());
    buff(90401, false);
    EXPECT_FALSE(other->IsBuffHide());

    // This buff is a disguise: it changes the name as well as the body, and both come back when it
    // ends.
    buff(3, true);
    EXPECT_EQ(other->getNameUtf8(), "稻草人");
    EXPECT_TRUE(body->isAvatar());
    buff(3, false);
    EXPECT_EQ(other->getNameUtf8(), "侠客7");

    other->addEffectBufferID(1, false);
    other->addEffectBufferID(90101, false);
    EXPECT_TRUE(other->HadEffectBufferID(1));
    EXPECT_FALSE(other->HadEffectBufferID(90101)) << "it shows nothing";
    // Hands the effects over: the own player has them afterwards and the other one no longer does.
    player().switchEffectBuffer(other);
    EXPECT_TRUE(player().HadEffectBufferID(1) && !other->HadEffectBufferID(1));
    // The removal is checked after a second, since it need not be finished at once.
    player().removeEffectBufferID(1, false);
    play(1);
    EXPECT_FALSE(player().HadEffectBufferID(1));
}

TEST_F(Creatures, FootprintsStayInTheCellsThatWereLeft) {
    open();
    // The picture for level 1 has to be known before the player's foot node is set up.
    RoleManager::getInstance().SetFootPrintData(1, 6009000100);
    Player* other = standingPlayer();
    other->SetFootPrintLevel(1);
    other->InitFootNode();
    other->tell(eMessage::moveTo, at({4, 0}));
    play(0.5f);
    const auto& prints = MapManager::getInstance().getFootLayer()->getChildren();
    auto shown = [&] {
        std::vector<Vec2> places;
        // The layer may hold other nodes and prints that are hidden, so just visible ones of the
        // right type count.
        for (engine::Node* print : prints) {
            if (dynamic_cast<QXAnimNode*>(print) && print->isVisible())
                places.push_back(print->getPosition());
        }
        return places;
    };
    // Half a second into the way there is one print, in the cell that was left, and none in those
    // still ahead. Two seconds later it has gone too.
    EXPECT_EQ(shown(), std::vector{at({2, 0})});
    play(2);
    EXPECT_TRUE(shown().empty());
}

TEST_F(Creatures, OneThatWasGivenBackKeepsNothing) {
    open();
    RoleManager& roles = RoleManager::getInstance();
    MapManager& maps = MapManager::getInstance();
    auto nodesOnMap = [&] {
        return maps.getWorldLayer()->getChildrenCount() + maps.getHeadLayer()->getChildrenCount() +
               maps.getNameLayer()->getChildrenCount() + maps.getTitleLayer()->getChildrenCount();
    };
    // Counted before the player is there, so that after freeRole the four layers must hold exactly
    // as many nodes as without it.
    const size_t before = nodesOnMap();
    Player* first = addPlayer(7, {2, 0}, [](Player& player) {
        player.setDisplayAttr(DISPLAY_WEAPON, 3001);
        player.setDisplayAttr(DISPLAY_FABAO, 3001);
        player.setGuild(4);
        player.setGuildName("青云");
        player.SetCallName("大侠");
        player.setCurTille(0, 1, true);
        player.setLevel(30);
        player.m_nTeamID = 5;
    });
    settle();
    // Taken before buffs and effects add nodes of their own, as the measure for the next user of
    // the object.
    const size_t layers = first->getNode()->getChildrenCount();
    first->addBufferId(3);
    first->addEffectBufferID(1, false);
    first->PlayRoleSelfEffect(6009000100, {}, 0);
    first->SetPKGrayView(true);
    first->SetPlayerDeadView(true);
    first->setHasTab(true);
    first->SetCycleEndLevel(40);
    // The player is given back with two steps waiting, a stall, a mount and death all set at once,
    // so each of them has to be cleared whatever state the others leave.
    first->tell(eMessage::moveTo, at({3, 0}));
    first->tell(eMessage::moveTo, at({4, 0}));
    first->enterStallState();
    first->enterRideState(3009);
    first->setAttribute(Attribute::dead, 1);
    roles.freeRole(7);
    EXPECT_EQ(nodesOnMap(), before);

    Player* second = addPlayer(8, {-2, 0});
    ASSERT_EQ(second, first);
    settle();
    // Gives steps or timers of the first player time to move or change the second one.
    play(2);
    EXPECT_EQ(second->getPosition(), at({-2, 0}));
    EXPECT_EQ(second->getNode()->getChildrenCount(), layers);
    EXPECT_FALSE(second->isDead() || second->isRider() || second->isStallState() || second->isHasTab() ||
                 second->hasWeapon() || second->hasBuff(3) || second->HadEffectBufferID(1));
    EXPECT_EQ(second->getLevel() + second->getGuildID() + second->GetAvatar() + second->getCurTitle(), 0);
    EXPECT_EQ(second->m_nTeamID, Role::noTeam);
    EXPECT_FALSE(second->getActor(ActorPart::body)->IsGrayMode());
    const RoleHeadBloodUi& head = *second->getHeadUi();
    EXPECT_EQ(head.getName(), "侠客8");
    EXPECT_EQ(head.getRow(head.guildRow)->getString() + head.getRow(head.callNameRow)->getString(), "");
    // Player 9 serves as the measure for the name's colour. It gets another object, since 8 is
    // still on the map.
    EXPECT_EQ(head.getRow(head.nameRow)->getColor(),
              addPlayer(9, {})->getHeadUi()->getRow(head.nameRow)->getColor());
}
