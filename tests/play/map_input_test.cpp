// Taps on the map and the joystick.
#include "play/map_input.h"
#include "base/clock.h"
#include "play/map_touch_handle.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_Trade.pb.h"
#include "proto/Game_word.pb.h"
#include "skill/skill_manager.h"
#include "support/on_plain_map.h"
#include "widgets/cpp_lua.h"
#include "widgets/windows.h"

using engine::Vec2;

// Plays fingers on a plain map and looks at what they cause: a target to run to, a command to the
// server, an event for the scripts or a direction from the joystick. Touches go through
// engine::Input, as real ones do, so the tests also cover who gets a touch first. Finger 1 taps
// and finger 2 steers.
class MapInput : public OnPlainMap {
protected:
    void enter() {
        // The switches are set after the map is entered, and two seconds pass so that taps meet a
        // settled scene.
        OnPlainMap::enter();
        setSwitch(GameSwitch::tapToMove, 1);
        setSwitch(GameSwitch::moveLock, MoveLock::none);
        player().setAttactOptType(1);
        play(2);
    }
    // No time passes.
    void tapAt(const Vec2& onMap) {
        // Input expects window coordinates, so the point is converted through the map's layer,
        // which takes its scroll and scale into account.
        const Vec2 inWindow = map.getWorldLayer()->toWorld(onMap);
        input.touchBegan(1, inWindow);
        input.touchEnded(1, inWindow);
    }
    void tap(const ZVMapPoint& offset) { tapAt(middle(startCell + offset)); }
    // Aims 25 above the role's position, at the figure and not at the ground under it.
    void tapRole(int64_t id) { tapAt(role(id)->getPosition() + Vec2(0, 25)); }
    static void passMilliseconds(int count) { base::setGameTime(base::gameTime() + count); }
    // Asking empties the record, so each call counts only what was sent since the last one.
    int sent(int command) {
        const std::vector<int> commands = sentCommands();
        return std::count(commands.begin(), commands.end(), command);
    }
    bool arrivesAt(const ZVMapPoint& offset) {
        return program.until([&] { return player().getPosition() == middle(startCell + offset); }, 10);
    }

    // The joystick's pad has a radius of 85, its thumb a dead zone of 19.
    void hold(const Vec2& offset) {
        // Each hold starts in the middle of the pad, so the offset alone decides direction and
        // pace.
        input.touchBegan(2, padCentre);
        input.touchMoved(2, padCentre + offset);
    }
    std::string steering(int frames = 1) {
        while (frames-- > 0) program.frame(0.01f);
        // Reads what the player has been told and not where it is, so the answer doesn't depend on
        // walls or on how far it got.
        eOctDir dir = DIR_NONE;
        bool turns = false, runs = false;
        player().GetRunDirData(dir, turns, runs);
        return dir == DIR_NONE ? "stand" : (runs ? "run " : "walk ") + std::to_string(dir);
    }
    // Moves the finger that is already down, without lifting it, and lets one frame pass.
    std::string steeringTo(const Vec2& offset) {
        input.touchMoved(2, padCentre + offset);
        return steering();
    }

    engine::Input& input = engine::Input::getInstance();
    RoleManager& roles = RoleManager::getInstance();
    const Vec2 padCentre{210, 210};
};

TEST_F(MapInput, ATapOnFreeGroundWalksThereAndOneOnAWallTowardsIt) {
    // The first three walls stand between the start and 3,0, so the player has to go around them.
    // The fourth one is tapped later.
    addWalls({{1, 0}, {1, 1}, {1, -1}, {3, 4}});
    enter();
    tap({3, 0});
    EXPECT_TRUE(arrivesAt({3, 0}));
    play(1);
    // From 3,0 upwards the wall at 3,4 ends the way, so the last free cell is 3,3.
    EXPECT_EQ(MapTouchHandle::getEndPosByDir(DIR_UP), middle(startCell + ZVMapPoint(3, 3)));
    EXPECT_EQ(MapTouchHandle::getEndPosByDir(DIR_DOWN_RIGHT), middle({38, 0}));
    tap({3, 4});
    // The wall itself can't be reached. It is enough that the player gets into its column and
    // above row 0.
    EXPECT_TRUE(program.until([] { return playerCell().x == 3 && playerCell().y > 0; }));
}

TEST_F(MapInput, TapsLandWhereTheFingerIsOnAScaledMap) {
    enter();
    sendMap(firstMap, {36, 27});  // the view has stopped at the edge
    play(1);
    map.SetResolutionScale(1.25f);
    map.resetMapPos();
    tapAt(middle({32, 25}));
    // Despite the scale of 1.25 and the view held at the edge, the target must be the very cell
    // that was tapped.
    EXPECT_EQ(roles.GetTouchRunPos(), middle({32, 25}));

    // The tapped corpse is collected from.
    addMonster(7, ZVMapPoint(34, 27) - startCell, 3001);
    hear("ID_COMMAND_WORD_RoleDead dw_roleid: 7");
    tapRole(7);
    player().playCollect();
    play(0.1f);
    EXPECT_EQ(server.receive(ID_COMMAND_WORD_C_SkillAttack).dw_targetroleid(), 7);
}

TEST_F(MapInput, SettingsAndStatesKeepThePlayerStanding) {
    enter();
    listen("UPDATE_FaceAct");
    const auto tapSendsPlayer = [&] {
        // -1,-1 stands for no target. It is set before each tap, so that an old target can't pass
        // for a new one.
        roles.SetTouchRunPos(-1, -1);
        tap({2, 2});
        return roles.GetTouchRunPos() != Vec2(-1, -1);
    };
    for (int state : {Attribute::coPractice, Attribute::stall, Attribute::trading}) {
        player().setAttribute(state, 1);
        EXPECT_FALSE(tapSendsPlayer());
        player().setAttribute(state, 0);
    }
    setSwitch(GameSwitch::tapToMove, 0);
    EXPECT_FALSE(tapSendsPlayer());
    setSwitch(GameSwitch::tapToMove, 1);
    player().setEnterAttackState();
    // Empties what the scripts have heard so far, so that only the event of the next tap is
    // compared.
    heard();
    // The first tap only ends the attack, and the scripts are told of it. The second one walks
    // again.
    EXPECT_FALSE(tapSendsPlayer());
    EXPECT_EQ(heard(), "UPDATE_FaceAct(FaceActChace,6,0)");
    EXPECT_TRUE(tapSendsPlayer());
}

TEST_F(MapInput, TheScriptsHearOfADoubleTapAndOfTheFingersPlace) {
    enter();
    run("function GameLogic_DoubleTouchGroundEvent() Heard = 'double' end");
    // Each pause is the time since the tap before: 500 ms still make a double tap, 501 don't. The
    // first tap has no partner at all.
    for (const auto& [pause, words] : {std::pair(900, ""), {500, "double"}, {501, ""}}) {
        passMilliseconds(pause);
        tap({2, 2});
        EXPECT_EQ(heard(), words);
    }
    input.touchBegan(1, {900, 500});
    input.touchEnded(1, {950, 520});
    // The scripts get the place where the finger was lifted, the map keeps the one where it came
    // down.
    EXPECT_EQ(CppLua::getInstance().GetTouchPoint(), Vec2(950, 520));
    EXPECT_EQ(map.getLastTouchPoint(), Vec2(900, 500));
}

TEST_F(MapInput, NpcsInReachAreTalkedToNotTooOften) {
    enter();
    addNpc(800001, {2, 0});
    addNpc(800002, {-3, 3}, 2002);
    play(0.5f);
    // The second NPC stands three cells away, one too many, so neither a tap nor its name may
    // reach it.
    map.SetTouchNPCDistance(2);
    tapRole(800002);
    map.TouchLuaNPC("npc_smith");
    EXPECT_EQ(sent(ID_COMMAND_Other_C_LuaNPC), 0);
    tapRole(800001);
    const auto talk = server.receive(ID_COMMAND_Other_C_LuaNPC);
    EXPECT_EQ(std::tuple(talk.dw_roleid(), talk.dw_npctypeid(), talk.dw_npcid()),
              std::tuple(ownId, 2001u, 800001u));
    // After 1999 ms a request is still held back, and one more makes the two seconds full. The
    // refused tap must not start the wait anew, or the second one would fail as well.
    for (const auto& [pause, requests] : {std::pair(1999, 0), {1, 1}}) {
        passMilliseconds(pause);
        tapRole(800001);
        EXPECT_EQ(sent(ID_COMMAND_Other_C_LuaNPC), requests);
    }
    // No time has passed since the last request, so the wait applies to taps and not to calls by
    // name.
    map.TouchLuaNPC("npc_grocer");
    EXPECT_EQ(sent(ID_COMMAND_Other_C_LuaNPC), 1);
}

TEST_F(MapInput, MonstersAreAttackedButNotPetsAndStallsOpen) {
    enter();
    addMonster(900001, {3, 0});
    addMonster(900002, {3, 4});
    addPlayer(500002, {-3, 3});
    play(0.5f);
    // An owner turns the monster into a pet. Pets and players are selected by a tap, but not
    // attacked.
    role(900002)->setOwnerID(500002);
    for (int64_t id : {900002, 500002}) {
        tapRole(id);
        EXPECT_EQ(roles.getFindOutRole(), id);
        EXPECT_FALSE(player().getAttackState());
    }
    // Throws away what the taps before have sent, so that the single command below belongs to the
    // stall.
    sentCommands();
    role(500002)->setAttribute(Attribute::stall, 1);
    tapRole(500002);
    EXPECT_EQ(sentCommands().size(), 1u);
    tapRole(900001);
    EXPECT_TRUE(player().getAttackState() && roles.getSelectRole() == 900001);

    // A skill that waits for its aim takes the tap.
    SkillManager::getInstance().SetPriUseSkillTypeID(10201);
    roles.SetTouchRunPos(-1, -1);
    tap({-2, -1});
    // The tap on the ground goes to the skill: the monster is no longer selected and the player
    // gets no target to run to.
    EXPECT_TRUE(roles.getSelectRole() == 0 && roles.GetTouchRunPos() == Vec2(-1, -1));
}

TEST_F(MapInput, WhoTapsACreatureDoesNotRunOnAfterTheFirstCast) {
    enter();
    addMonster(900001, {3, 0});
    addPlayer(500002, {-3, 3});
    play(0.5f);
    // Three ways to tap a creature: to attack it, to select a player, and to aim a skill that
    // waits.
    for (const auto& [id, waitingSkill] : {std::pair(900001, 0), {500002, 0}, {900001, 10201}}) {
        player().setExitAttackState();
        // Starts a walk that the tap on the creature has to cancel for good. If its target were
        // kept, the end of the cast would send the player on to 8,8.
        tap({8, 8});
        SkillManager::getInstance().SetPriUseSkillTypeID(waitingSkill);
        tapRole(id);
        SkillManager::getInstance().SetPriUseSkillTypeID(0);
        player().setAutoRun(false);  // as a cast does
        hear("ID_COMMAND_WORD_skill dw_srcroleid: 500001 dw_skillid: 101");
        play(1);
        EXPECT_FALSE(player().isAutoRun()) << id << " with " << waitingSkill;
    }
}

TEST_F(MapInput, TheJoystickWalksInsideItsPadAndRunsBeyond) {
    enter();
    hold({50, 0});
    // Four frames of 10 ms aren't enough to steer. The fifth one is.
    EXPECT_EQ(steering(4), "stand");  // a flick
    EXPECT_EQ(steering(), "walk 2");
    EXPECT_EQ(steeringTo({200, 0}), "run 2");
    // The offset -40,-40 is about 57 long, between the dead zone of 19 and the radius of 85, so
    // the player walks.
    EXPECT_EQ(steeringTo({-40, -40}), "walk 5");
    // Exactly 19 still belongs to the dead zone.
    EXPECT_EQ(steeringTo({19, 0}), "stand");

    // Each offset would give the other pace without the lock: 200 lies beyond the pad and would
    // run, 50 lies inside and would walk.
    for (const auto& [lock, offset, words] :
         {std::tuple(MoveLock::walk, 200, "walk 0"), {MoveLock::run, 50, "run 0"}}) {
        setSwitch(GameSwitch::moveLock, lock);
        // The joystick takes over a changed switch only through this call.
        map.UpdateJoyStickSet();
        EXPECT_EQ(steeringTo(Vec2(0, offset)), words);
    }
    player().setAttribute(Attribute::weightLimit, -1);
    // The lock still says run, but the weight limit is stronger.
    EXPECT_EQ(steering(), "walk 0");

    // A second finger on the map is no tap.
    tap({4, 4});
    EXPECT_EQ(roles.GetTouchRunPos(), Vec2(-1, -1));
    input.touchEnded(2, padCentre);
    EXPECT_EQ(steering(), "stand");
    tap({4, 4});
    EXPECT_NE(roles.GetTouchRunPos(), Vec2(-1, -1));
}

TEST_F(MapInput, OnlyTheFingerThatTookTheJoystickSteers) {
    enter();
    const auto touchWithBall = [&] {
        input.touchBegan(3, {60, 40});
        input.touchMoved(3, {50, 40});
    };
    input.touchBegan(2, padCentre);
    touchWithBall();
    input.touchMoved(2, padCentre + Vec2(200, 0));
    EXPECT_EQ(steering(6), "run 2");
    // Lifting the other finger must not release the joystick, which belongs to finger 2.
    input.touchEnded(3, {50, 40});
    EXPECT_EQ(steering(), "run 2");
    EXPECT_EQ(steeringTo({0, 200}), "run 0");

    // The ball stays while the thumb is lifted, and comes back.
    touchWithBall();
    input.touchEnded(2, padCentre);
    // The ball moves on after the thumb is gone and must not take over the steering.
    input.touchMoved(3, {40, 40});
    EXPECT_EQ(steering(6), "stand");
    input.touchEnded(3, {40, 40});
    play(0.5f);
    EXPECT_EQ(roles.GetTouchRunPos(), Vec2(-1, -1)) << "it is no tap either";
    hold({-200, 0});
    EXPECT_EQ(steering(6), "run 6");

    // Whoever holds it when the map closes, the next finger gets it.
    map.CloseJoyStick();
    sendMap(secondMap, {5, 24});
    ASSERT_TRUE(program.until([&] { return map.getMapId() == secondMap; }));
    play(0.5f);
    input.touchBegan(4, padCentre);
    input.touchMoved(4, padCentre + Vec2(200, 0));
    EXPECT_EQ(steering(6), "run 2");
}

TEST_F(MapInput, TheJoystickHasItsCornerAndItsBrakes) {
    enter();
    // The corner is a rectangle: one unit further in either direction and the touch is left to the
    // map.
    for (const auto& [point, takes] :
         {std::pair(Vec2(422, 359), true), {{423, 359}, false}, {{422, 360}, false}}) {
        input.touchBegan(2, point);
        input.touchMoved(2, point + Vec2(1, 0));
        EXPECT_EQ(map.isJoystickActive(), takes);
        // Gives the joystick back, so that the next point is tried with nobody holding it.
        input.touchCancelled(2);
    }
    hold({0, 200});
    EXPECT_EQ(steering(5), "run 0");
    program.screenshot("map_joystick");
    map.SetJoyInCD();  // 100 ms in the sandbox
    // Eight frames make 80 of the 100 ms, and three more go past the end. The finger stays down
    // all the while, so steering has to resume by itself.
    EXPECT_EQ(steering(8), "stand");
    EXPECT_EQ(steering(3), "run 0");
    map.SetJoyCheatSleep(true);
    EXPECT_TRUE(steering() == "stand" && player().GetCheatSleep());
    map.SetJoyCheatSleep(false);
    EXPECT_TRUE(steering() == "run 0" && !player().GetCheatSleep());
    map.CloseJoyStick();
    // After closing, neither a movement of the finger nor further time may steer: both calls say
    // stand.
    EXPECT_EQ(steeringTo({200, 0}) + steering(6), "standstand");
}

TEST_F(MapInput, AWindowOverTheJoystickGetsItsTaps) {
    enter();
    const auto lowestWindowGetsTap = [&] {
        bool touched = false;
        engine::Node* window = engine::Node::create();
        auto* listener = engine::TouchListener::create();
        // The window would take the tap if it got it, so the result shows whether the joystick was
        // asked first and swallowed it.
        listener->swallows = true;
        listener->began = [&](const engine::Touch&) { return touched = true; };
        window->addTouchListener(listener);
        widgets::Windows::getInstance().getScene()->addChild(window, 1);
        input.touchBegan(1, padCentre);
        input.touchEnded(1, padCentre);
        window->removeFromParent();
        return touched;
    };
    EXPECT_TRUE(lowestWindowGetsTap()) << "before its first touch";

    hold({200, 0});
    EXPECT_EQ(steering(5), "run 2");
    sendMap(secondMap, {5, 24});
    ASSERT_TRUE(program.until([&] { return map.getMapId() == secondMap; }));
    // The finger is lifted only after the map has changed. A joystick that missed this would go on
    // claiming taps meant for the window above it.
    input.touchEnded(2, padCentre);
    EXPECT_TRUE(lowestWindowGetsTap()) << "after it has steered into a transfer";
}
