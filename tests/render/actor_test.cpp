/*
 * Checks which frames and which sheets the actors show while their looks are loaded, replaced,
 * hidden or missing. A fixture keeps a small stage and the actors on it; each step lets the sheet
 * manager work, updates the actors and draws one frame. The tests on real game data compare frame
 * numbers and file contents. Those on looks give each sheet a single colour, so that one pixel
 * tells which sheet is on screen. The managers are singletons, and several tests change their
 * state in a fixed order.
 */
#include <gtest/gtest.h>

#include "config/tables.h"
#include "engine/log.h"
#include "render/actor_kinds.h"
#include "render/effect_manager.h"
#include "render/skill_item_node.h"
#include "resource/down_load_manager.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "support/atlases.h"
#include "support/game_data.h"

namespace {

using Play = void (CActorRole::*)(int dir, float time);

CTextrueDataMgr& sheets = CTextrueDataMgr::getInstance();

// Runs the actors and the loading of their sheets.
class Actors : public testing::Test {
protected:
    // The part and the per-action mode are set before the look is asked for. The returned
    // reference stays valid while the vector grows, because only the Refs move and not the actors;
    // it ends with the last Ref.
    template <class Kind>
    CActorRole& add(const std::string& look, int part = ActorPart::body, bool perAction = false) {
        CActorRole* actor = actors.emplace_back(Kind::create());
        stage.scene->addChild(actor);
        // Places the actor over pixel (32, 32), enlarged, because that is the pixel the colour
        // checks read. Actors of one test therefore cover each other.
        actor->setPosition(32, 32);
        actor->setScale(8);
        actor->setPerAction(perAction);
        actor->setBodyPart(look, part);
        show(*actor, look);
        actor->playStand(0, 1);
        return *actor;
    }
    // The second argument of loadActor is true here. OfOthersWaitForTheLocalPlayer passes false
    // instead, and then the look has to wait for RoleManager::init.
    static void show(CActorRole& actor, const std::string& look) {
        actor.loadActor(look, true, false, true, false, false);
    }
    // The sheets come first, so that one which has just arrived can be taken up by the actors and
    // drawn in the same step. The actors get a time of 0, which keeps their animations from
    // running on.
    void step() {
        sheets.update(0.1f);
        for (CActorRole* actor : actors) actor->update(0);
        stage.frame();
    }
    // The comma runs the step before the condition, which therefore sees the state after that
    // step.
    bool until(const std::function<bool()>& condition) {
        return framesUntil([&] { return step(), condition(); });
    }

    // Declared before the actors, so that their references are released while the stage still
    // exists.
    Stage stage;
    std::vector<engine::Ref<CActorRole>> actors;
};

// The game data is created after the stage and goes before the stage and the actors do.
class SandboxActors : public Actors {
protected:
    GameData data;
};

TEST_F(SandboxActors, EachKindPlaysItsOwnFrames) {
    CActorRole &player = add<CActorPlayer>("20402", 2, true), &npc = add<CActorNPC>("12001", 2, true);
    CActorRole &wolf = add<CActorMonster>("13004", 2, true),
               &withoutRows = add<CActorMonster>("19999", 2, true);
    // The frames listed are those shown at 0.001 s and then every tenth of a second. With 0.6 s
    // for six frames each lasts 0.1 s: at 0.601 s the attack stays at frame 5, while the walk
    // begins again at 0.
    struct Case {
        CActorRole& actor;
        Play play;
        float time;
        int action;
        std::vector<int> framesEveryTenth;
    };
    // The order counts. An action that an actor doesn't have leaves it as the case before left it:
    // the NPC's repel is still action 1 at frame 5 from its walk, and the last row still shows
    // action 6 from the magic.
    const Case cases[] = {
        {player, &CActorRole::playAttack, 0.6f, 6, {0, 1, 2, 3, 4, 5, 5, 5}},
        {player, &CActorRole::playWalk, 0.6f, 1, {0, 1, 2, 3, 4, 5, 0, 1}},
        {player, &CActorRole::playRepel, 0.6f, 1, {5, 4, 3, 2, 1, 0, 5}},
        {player, &CActorRole::playDeath, 0.8f, 4, {0, 1, 2, 3, 3}},
        {player, &CActorRole::playRestHangUp2, 0.3f, 13, {0, 2, 4, 6, 8, 10, 11}},
        {player, &CActorRole::playRideRun, 0.4f, 22, {0, 2, 4, 6, 0}},
        {npc, &CActorRole::playWalk, 0.3f, 1, {0, 2, 4, 5, 5}},
        {npc, &CActorRole::playRepel, 9, 1, {5, 5}},                  // has none: stays as it was
        {wolf, &CActorRole::playStand, 9, 0, {0, 0, 1, 1, 2, 2, 3}},  // by its row, not by the caller's time
        {wolf, &CActorRole::playAttacked, 9, 3, {0, 0, 1, 1, 1}},
        {withoutRows, &CActorRole::playMagic, 0.3f, 6, {0, 2, 4, 5}},
        {withoutRows, &CActorRole::playAttacked, 9, 6, {5}},
    };
    for (const Case& each : cases) {
        (each.actor.*each.play)(9, each.time);
        std::vector<int> frames;
        // The first thousandth of a second puts every later reading just behind a change of frame,
        // so that rounding can't give the frame before.
        for (float seconds = 0.001f; frames.size() < each.framesEveryTenth.size(); seconds = 0.1f) {
            each.actor.update(seconds);
            frames.push_back(each.actor.getFrameIndex());
        }
        EXPECT_EQ(frames, each.framesEveryTenth) << &each - cases;
        EXPECT_EQ(each.actor.getAction(), each.action) << &each - cases;
        // Direction 9 was asked for; the eight directions wrap round, which leaves 1.
        EXPECT_EQ(each.actor.getDirection(), 1);
    }

    player.playStand(3, 0.004f);  // counts as a hundredth of a second
    // With 0.01 s for a round, 0.008 s is near its end, hence the 03 at the end of the key. Taken
    // as 0.004 s it would be two full rounds and the first frame again.
    player.update(0.008f);
    EXPECT_EQ(player.getZOrderKey(), "000303");
    EXPECT_EQ(player.getLastFrame(), -1);
    player.playAttacked(0, 1);
    EXPECT_EQ(player.getAction(), ACT_ATTACKED);
    // Leaves the attacked action first. Otherwise the next call, which the switch turns into
    // nothing, couldn't be told from one that worked.
    player.playStand(0, 1);
    AutoGameSetMgr::getInstance().SetAutoGameFunEvent(GameSwitch::hitAction, 0);
    player.playAttacked(0, 1);
    EXPECT_EQ(player.getAction(), ACT_STAND);
}

TEST_F(SandboxActors, HaveEveryFrameThatIsPlayed) {
    // An atlas holds one action in eight directions, so 4 frames make 32 entries. The name is
    // look, action, direction and frame: the last one of action 1 for 20732 would be
    // 2073201703.png.
    const auto expectFrames = [](const std::string& look, int action, int count) {
        const auto list =
            engine::PropertyList::load(engine::format("rawImg/%s%02d.plist", look.c_str(), action));
        EXPECT_EQ(list["frames"].getDictionary().size(), 8u * count) << look << " " << action;
        EXPECT_FALSE(
            list["frames"][engine::format("%s%02d7%02d.png", look.c_str(), action, count - 1)].isEmpty());
    };
    // This actor only tells the action number and the frame count behind each method. The files
    // checked are those of the three other looks.
    CActorRole& player = add<CActorPlayer>("20402", 2, true);
    for (Play play :
         {&CActorRole::playStand,        &CActorRole::playWalk,       &CActorRole::playRun,
          &CActorRole::playAttack,       &CActorRole::playAttacked,   &CActorRole::playMagic,
          &CActorRole::playCollect,      &CActorRole::playAttackEnd,  &CActorRole::playDeath,
          &CActorRole::playCollide,      &CActorRole::playRestHangUp, &CActorRole::playRestHangUp2,
          &CActorRole::playToistMagic,   &CActorRole::playJumpAttack, &CActorRole::playRideStand,
          &CActorRole::playRideWalk,     &CActorRole::playRideRun,    &CActorRole::playRideAttack,
          &CActorRole::playRideAttacked, &CActorRole::playRideDeath,  &CActorRole::playRideMagic}) {
        (player.*play)(0, 1);
        for (const char* look : {"20732", "30201", "50101"}) {
            expectFrames(look, player.getAction(), player.GetFrameMaxCount());
        }
    }
    for (const auto& row : ConfigTable::ModelActionConfig::s_kInstance.rows()) {
        expectFrames(row.modelid, row.actionid, row.count);
    }
    for (const auto& row : ConfigTable::SkillEffectConfig::s_kInstance.rows()) {
        // The first five characters of a row's name give its atlas. The frame adds three digits of
        // direction and two of frame: 7000100001 with one direction and 3 frames ends at
        // 700010000100002.png.
        const auto list = engine::PropertyList::load("rawImg/" + row.name.substr(0, 5) + ".plist");
        const int lastDirection = row.isonedirection ? 0 : 7;
        const std::string last =
            engine::format("%s%03d%02d.png", row.name.c_str(), lastDirection, row.count - 1);
        EXPECT_FALSE(list["frames"][last].isEmpty()) << row.id;
    }
}

// Looks of one colour each; white ones stand in for bodies and wings.
class Looks : public Actors {
protected:
    // The list has to be written before readpreLoadInfo looks for it. Look 29999 is loaded into
    // the frame cache at once, so the white default is there before the first actor asks for it.
    Looks() {
        engine::Files::getInstance().write(host.device.path() + "preloadlist.xml", R"(<list>
            <preload id="29999" rolePart="2" roleType="1" isSingle="1"/>
            <preload id="29999" rolePart="4" roleType="1"/></list>)");
        ResoursLoadMgr::getInstance().readpreLoadInfo();
        RoleManager::getInstance().initGradeInfo();
        host.install("29999", 'w', standing("29999"));
        engine::FrameCache::getInstance().load("rawImg/29999.plist");
        host.install("20001", 'r', standing("20001"));
        host.install("20002", 'g', standing("20002"));
    }
    // The single frame is that of action 00, direction 0, frame 00. Any other action finds nothing
    // in such an atlas.
    static std::vector<std::string> standing(const std::string& look) { return {look + "00000.png"}; }
    bool shows(char color) {
        return until([&] { return stage.pixel(32, 32) == colorOf(color); });
    }
    // Only the colour after the last of the 40 steps counts. The pauses give work in the
    // background at least 80 ms to bring in a wrong look.
    bool stays(char color) {
        for (int frame = 0; frame < 40; ++frame)
            step(), std::this_thread::sleep_for(std::chrono::milliseconds(2));
        return stage.pixel(32, 32) == colorOf(color);
    }
    // Opaque black is the empty stage.
    bool showsNothing() { return step(), stage.pixel(32, 32) == engine::Color4(0, 0, 0, 255); }
    static unsigned usersOf(const std::string& sheet) {
        return sheets.GetTextureData(sheet + ".png", 1)->getCurRef();
    }

    AtlasHost host;
};

TEST_F(Looks, AMissingHalfOrDamagedSheetGivesTheDefaultLookAndIsFetched) {
    const engine::Files& files = engine::Files::getInstance();
    // Each one gets the path without its extension and leaves the device with a sheet that can't
    // be used: both files gone, one of them gone, or one with damaged contents.
    const std::function<void(const std::string&)> harms[] = {
        [&](const std::string& path) { files.remove(path + ".png"), files.remove(path + ".plist"); },
        [&](const std::string& path) { files.remove(path + ".png"); },
        [&](const std::string& path) { files.remove(path + ".plist"); },
        [&](const std::string& path) { files.write(path + ".png", std::string("<html>")); },
        [&](const std::string& path) { files.write(path + ".plist", std::string("<plist><dict><key>fra")); },
    };
    for (const auto& harm : harms) {
        // Every harm gets a look of its own, 21000 to 21004, so that no case finds what an earlier
        // one has loaded.
        const std::string look = std::to_string(21000 + (&harm - harms));
        host.install(look, 'r', {"an older frame"});
        harm(host.device.path() + "rawImg/" + look);
        // The device had a red sheet and the host has a blue one, so blue can only come from the
        // download.
        host.publish(look, 'b', standing(look));
        CActorRole& actor = add<CActorPlayer>(look);
        step();
        EXPECT_EQ(stage.pixel(32, 32), colorOf('w')) << look;
        // The default look counts as fit to be shown, although the wanted one is still being
        // loaded.
        EXPECT_TRUE(actor.isStatusOK());
        EXPECT_FALSE(actor.isLoadFisnish());
        EXPECT_TRUE(shows('b')) << look;
        EXPECT_EQ(actor.GetLookKey(), look);
        // The next actor stands at the same place, so this one has to be out of the way before the
        // pixel is read again.
        actor.stop();
    }
}

TEST_F(Looks, ThatNeverComeLeaveSomethingToSee) {
    CActorRole& actor = add<CActorPlayer>("20003");
    actor.loadActor("20004", true, true, true, false, false);
    actor.playRideRun(0, 1);  // for which the default look has no frames
    EXPECT_TRUE(stays('w'));

    // In per-action mode the sheet's name ends with the action: 00 is there for standing and 09
    // for collecting, but there is none for walking. The walk keeps the last picture.
    host.install("2000500", 'c', standing("20005"));
    host.install("2000509", 'y', {"2000509000.png"});
    actor.setPerAction(true);
    actor.setRestOnly(true);
    actor.playStand(0, 1);
    show(actor, "20005");
    EXPECT_TRUE(shows('c'));
    actor.playWalk(0, 1);
    EXPECT_TRUE(stays('c'));
    actor.playCollect(0, 1);
    EXPECT_TRUE(shows('y')) << "one missing action stops no other";
}

TEST_F(Looks, OfAnEffectThatRemainsIsItsLastFrameHoweverLateItsAtlasComes) {
    // The cache gets frames 0 and 1 of the effect in red, and the host offers frame 2 in blue. An
    // effect that settled for the last frame at hand would stay red.
    host.install("70002", 'r', {"700010000100000.png", "700010000100001.png"});  // in another colour
    engine::FrameCache::getInstance().load("rawImg/70002.plist");
    host.publish("70001", 'b', {"700010000100002.png"});
    engine::Files::getInstance().rename(host.host.path() + "rawImg/70001.png",
                                        host.host.path() + "rawImg/70001.pvr.ccz");
    SkillItemNode* effect = SkillItemNode::create();
    stage.scene->addChild(effect);
    effect->setPosition(32, 32);
    effect->setScale(8);
    effect->setRemain(true);
    effect->loadPIRAnim("7000100001", 0, 3);
    effect->playRepeat(1);
    // A minute is far more than the animation's second, so it is over before its atlas has come.
    effect->update(60);
    DownLoadManager::sharedInstance().sendRequest();
    ASSERT_TRUE(until([&] { return effect->getTexture() != nullptr; }));
    EXPECT_TRUE(stays('b'));
}

TEST_F(Looks, ReplaceEachOtherAndGiveTheirSheetsBack) {
    CActorRole& actor = add<CActorPlayer>("20001");
    ASSERT_TRUE(shows('r'));
    show(actor, "20002");
    EXPECT_EQ(actor.GetLookKey(), "20001") << "until the new one is there";
    // Takes the wish back before any step has run. The sheet of 20002 must then be given up,
    // whether or not its loading had begun.
    show(actor, "20001");
    EXPECT_TRUE(stays('r')) << "the last wish counts";
    EXPECT_EQ(usersOf("20002"), 0u);

    CActorRole& other = add<CActorPlayer>("20001");
    show(actor, "20002");
    ASSERT_TRUE(until([&] { return actor.GetLookKey() == "20002"; }));
    // Both actors used this sheet; the one left is the other actor.
    EXPECT_EQ(usersOf("20001"), 1u);
    // The look "0" means none: the actor stops and gives its sheet back.
    show(other, "0");
    EXPECT_FALSE(other.isRunning());
    EXPECT_EQ(usersOf("20001"), 0u);
    EXPECT_TRUE(shows('g'));

    // The two kinds of visibility are separate, and setVisible doesn't bring back what
    // SetFartherVisible has hidden.
    actor.SetFartherVisible(false, true);
    actor.setVisible(true);
    EXPECT_TRUE(showsNothing());
    stage.scene->removeAllChildren();
    // The vector's references have to go as well, or the actors would live on with their sheets.
    // From here on actor and other refer to nothing.
    actors.clear();
    stage.frame();
    EXPECT_EQ(usersOf("20002"), 0u);
}

TEST_F(Looks, OfOthersWaitForTheLocalPlayer) {
    CActorRole& actor = add<CActorPlayer>("");
    // The sheet is already on the device, so the white that follows is not a matter of loading.
    // The look waits until RoleManager knows the local player.
    actor.loadActor("20001", false, false, true, false, false);
    actor.playStand(0, 1);
    EXPECT_TRUE(stays('w'));
    RoleManager::getInstance().init(7);
    EXPECT_TRUE(shows('r'));
}

TEST_F(Looks, ComeBackAfterADisguise) {
    CActorRole& actor = add<CActorPlayer>("20001");
    ASSERT_TRUE(shows('r'));
    // No step runs between putting the disguise on and taking it off, so its sheet can't have been
    // shown.
    actor.changeToAvatarMode(true, "20002", false, true);
    actor.changeToAvatarMode(false, "20002", false, true);
    EXPECT_TRUE(stays('r')) << "left before it was loaded";

    actor.changeToAvatarMode(true, "20002", false, true);
    EXPECT_TRUE(shows('g'));
    // Has no effect during a disguise, as the next line checks.
    actor.SetFartherVisible(false, true);
    EXPECT_TRUE(actor.isFartherVisible());
    actor.setPerAction(true);
    // Nobody has this look. Taking it off must lead back to the actor's own look and not to the
    // first disguise.
    actor.changeToAvatarMode(true, "13999", true, true);  // a second one, which never arrives
    actor.setPerAction(false);
    actor.changeToAvatarMode(false, "13999", true, true);
    EXPECT_TRUE(shows('r'));

    actor.setPerAction(true);
    // Hides the actor. A look asked for meanwhile is remembered and appears when the second call
    // ends this state.
    actor.avatarProEx(true, false, false);
    actor.playStand(0, 1);
    show(actor, "20002");  // in one sheet, unlike the disguise
    EXPECT_TRUE(showsNothing());
    actor.setPerAction(false);
    actor.avatarProEx(false, false, true);
    EXPECT_TRUE(shows('g')) << "what was put on meanwhile";
}

TEST_F(Looks, AddLightOnlyDuringTheActionsThatDo) {
    add<CActorPlayer>("20001");
    CActorRole& inFront = add<CActorPlayer>("20002");
    inFront.setBlendFun(1);
    // The red actor behind and the green one in front add up to yellow: (255, 0, 0) + (0, 255, 0).
    // With blending off the front one covers the other.
    EXPECT_TRUE(until([this] { return stage.pixel(32, 32) == engine::Color4(255, 255, 0, 255); }));
    inFront.setBlendFun(0);
    EXPECT_TRUE(shows('g'));
}

TEST_F(Looks, GiveWayToSingleModeAndToMemoryGrades) {
    CActorRole& body = add<CActorPlayer>("20001");
    ASSERT_TRUE(shows('r'));
    body.changeToSingleMode(true);
    EXPECT_TRUE(shows('w'));
    EXPECT_EQ(usersOf("20001"), 0u);
    // Single mode shows the default look and has returned the sheet. The new wish is only noted
    // and comes true when the mode ends.
    body.loadActor("20002", true, false, true, false, true);
    EXPECT_TRUE(stays('w'));
    body.changeToSingleMode(false);
    EXPECT_TRUE(shows('g'));

    RoleManager::getInstance().SetRoleMemoryStrategy(32 | 1);
    step();
    EXPECT_FALSE(body.isMemoryGrade()) << "the player's own body";
    // Makes room at the pixel for the other parts.
    body.stop();
    CActorRole &wing = add<CActorPlayer>("20001", ActorPart::wing),
               &none = add<CActorPlayer>("", ActorPart::wing);
    CActorRole& shadow = add<CActorPlayer>("20002", ActorPart::shadow);
    EXPECT_TRUE(shows('w'));
    EXPECT_TRUE(wing.isMemoryGrade() && shadow.isMemoryGrade());
    // Under this strategy a wing is replaced by the white default, which is why it is visible but
    // can't show its own look. A shadow, or a wing without a look, isn't shown at all.
    EXPECT_FALSE(none.isVisible() || shadow.isVisible() || wing.isCanShow());
    // The hue belongs to the actor's own look and isn't taken while the default stands in for it.
    wing.setHue(100);
    EXPECT_EQ(wing.GetHueEx(), 0);
    // The shadow would come back in green and cover the wing's red.
    shadow.stop();
    RoleManager::getInstance().SetRoleMemoryStrategy(0);
    EXPECT_TRUE(shows('r'));
}

TEST_F(SandboxActors, LoadTheirRidingSheetsAhead) {
    CActorRole& actor = add<CActorPlayer>("20402", 2, true);
    ASSERT_TRUE(until([&] { return actor.isStatusOK(); }));
    EXPECT_FALSE(actor.isLoadRideFinish());
    actor.loadRideTextureData();
    EXPECT_TRUE(until([&] { return actor.isLoadRideFinish(); }));
    EXPECT_TRUE(actor.isRideStatusOk());
    actor.releasRideTextureData();
    // Releasing gives up the riding sheets that were loaded ahead, here that of action 25.
    EXPECT_EQ(sheets.GetTextureDataByKey("2040225.png")->getCurRef(), 0u);

    const engine::Texture* standing = actor.getTexture();
    // Shows a picture of the death without playing it: the texture changes but the action remains
    // standing.
    actor.stayDeadBody(ACT_DEATH, 4, 2);
    EXPECT_NE(actor.getTexture(), standing);
    EXPECT_EQ(actor.getAction(), ACT_STAND);
}

TEST(Geometry, OutlinesAndDirections) {
    // A square with a notch cut from its top edge down to (2, 2). The point (2, 3) lies within the
    // square's bounds but in the notch, and (4, 2) on the right edge counts as inside.
    const std::vector<engine::Vec2> notched{{0, 0}, {4, 0}, {4, 4}, {2, 2}, {0, 4}};
    for (auto [x, y, inside] :
         {std::tuple{1, 1, true}, {2, 3, false}, {4, 2, true}, {5, 2, false}, {-1, 2, false}}) {
        EXPECT_EQ(CActorRole::pointInPolygon(notched, engine::Vec2(x, y)), inside) << x << " " << y;
    }
    // The angles lie just beside the bounds. Direction 2 reaches 20 degrees to either side of 0
    // and direction 1 from there to 70, so the straight directions are narrower than the slanting
    // ones. Growing angles count down: 2, 1, 0, then 7.
    for (auto [degrees, direction] : {std::pair{0, 2},
                                      {19, 2},
                                      {21, 1},
                                      {69, 1},
                                      {71, 0},
                                      {111, 7},
                                      {180, 6},
                                      {201, 5},
                                      {270, 4},
                                      {291, 3},
                                      {341, 2}}) {
        const float radians = degrees * 3.14159265f / 180;
        EXPECT_EQ(CEffectManager::getEffectDir({std::cos(radians), std::sin(radians)}), direction) << degrees;
    }
}

}  // namespace
