// What hangs over heads, the magic treasure, and the progress bars of the world.
#include "base/clock.h"
#include "map/map_manager.h"
#include "proto/Game_Other.pb.h"
#include "resource/c_downloader.h"
#include "role/player_title_ui.h"
#include "role/progress_bars.h"
#include "role/role_fabao_node.h"
#include "role/role_head_blood_ui.h"
#include "skill/auto_game_set_mgr.h"
#include "support/connection.h"
#include "support/creatures.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Color3;
using engine::Vec2;
using Head = RoleHeadBloodUi;

// Fixture for the widgets that hang in the world. Title 1 gets its row before the connection
// opens, while title 999 has none. A test either builds a widget by hand and drives it directly,
// or takes the one that the player or an NPC already owns.
class Heads : public Connection, public CreatureMap {
protected:
    Heads() {
        addRows("TitleData", R"(<content id="1" Type="1" TitleName="A horse with the id of a title"/>)");
        open();
    }
    // The Ref lets a test go on using the head after removeFromWorld() has taken it out of its
    // parent.
    static engine::Ref<Head> makeHead(Head::Kind kind) {
        Head* head = Head::create(kind);
        head->addToWorld();
        return head;
    }
};

TEST_F(Heads, TheBarAndItsNumber) {
    auto head = makeHead(Head::playerKind);
    // A small share is raised to 0.05, so 3 of 100 does not give 0.03, and above the maximum both
    // bar and number are clamped. A maximum of 0 gives a full bar instead of a division by zero; a
    // negative value empties the bar but stays in the text. The last row would overflow if the
    // value were multiplied before the division, and its empty string skips the text check.
    for (auto [current, most, share, number] :
         {std::tuple<int64_t, int64_t, float, std::string>(3, 100, 0.05f, "3/100"),
          {150, 100, 1, "100/100"},
          {7, 0, 1, "7/0"},
          {-5, 100, 0, "-5/100"},
          {INT64_MAX / 2 + 1, INT64_MAX, 0.5f, ""}}) {
        head->setBlood(current, most);
        EXPECT_FLOAT_EQ(head->getBar()->getScaleX(), share);
        if (!number.empty()) {
            EXPECT_EQ(head->getNumber()->getString(), number);
        }
    }
    // The units begin at 10,000 and 100,000,000. One decimal is kept and the rest cut, not
    // rounded: 19,999 gives 1.9, and 10,500 gives 1.05, which is cut to 1.0 and written as 1.
    for (auto [value, text] : {std::pair<int64_t, std::string>(9999, "9999"),
                               {10'500, "1万"},
                               {19'999, "1.9万"},
                               {99'999'999, "9999.9万"},
                               {100'000'000, "1亿"},
                               {1'234'567'890, "12.3亿"}})
        EXPECT_EQ(Head::strMakePointShow(value), text);

    RoleManager::getInstance().SetRoleHPShow(3, true, false, true, true, false);
    auto monster = makeHead(Head::otherKind);
    // The third call shows the bar that two calls with the same values left hidden, so setBlood()
    // must not return early when nothing has changed.
    monster->setBlood(5, 9);
    monster->setBlood(5, 9);
    EXPECT_FALSE(monster->getBar()->isVisible());
    monster->setBlood(5, 9);
    EXPECT_TRUE(monster->getBar()->isVisible() && !monster->getNumber()->isVisible());
    for (Head* each : {head.get(), monster.get()}) each->setBlood(9, 9);
    EXPECT_TRUE(head->getNumber()->isShown() && !monster->getBar()->isVisible());
    head->showUI(false);
    EXPECT_FALSE(head->getNumber()->isShown());
}

TEST_F(Heads, RowsCloseUpAndFollowTheirCreature) {
    auto head = makeHead(Head::playerKind), twin = makeHead(Head::playerKind);
    auto heightOf = [&](Head::Row row) { return head->getRow(row)->getPositionY(); };
    head->setName("甲");
    // The script text holds a backslash and an n, which the head turns into a real line break. The
    // long line is then cut and ends in dots; size() counts bytes, not characters.
    head->setCallName("一\\n" + std::string(80, 'w'));
    EXPECT_EQ(heightOf(Head::nameRow), -73);
    EXPECT_EQ(heightOf(Head::callNameRow), -94);
    const std::string callName = head->getRow(Head::callNameRow)->getString();
    EXPECT_TRUE(callName.starts_with("一\nww") && callName.ends_with("w...") && callName.size() < 40)
        << callName;

    head->setGuildName("青云");
    head->setCityName("城主");
    head->updateBloodPos(true);
    head->offetBlood(2, 7);
    EXPECT_EQ(heightOf(Head::cityRow), -62);
    EXPECT_EQ(heightOf(Head::callNameRow), -83);
    // Guild and city share a line centred on x 0: the left edge of the one mirrors the right edge
    // of the other, within 4 units.
    EXPECT_NEAR(head->getRow(Head::guildRow)->getBoundingBox().minX(),
                -head->getRow(Head::cityRow)->getBoundingBox().maxX(), 4);

    // Only one of the heads has had its blood offset. The twin must stand exactly where it is put,
    // so the offset belongs to a single head.
    for (Head* each : {head.get(), twin.get()}) each->updatePosition(100, 200);
    EXPECT_EQ(twin->getPosition(), Vec2(100, 200));
    EXPECT_EQ(head->getNumber()->getPositionY() - head->getBar()->getPositionY(), 11);

    // Avatar 1 replaces the name and hides rows without forgetting them, since avatar 0 brings the
    // city row back.
    head->SetCurAvatarID(1, true);
    EXPECT_EQ(head->getName(), "稻草人");
    EXPECT_FALSE(head->getRow(Head::guildRow)->isVisible() || head->getRow(Head::callNameRow)->isVisible());
    head->SetCurAvatarID(0, true);
    EXPECT_TRUE(head->getRow(Head::cityRow)->isVisible());
}

TEST_F(Heads, TheStrongerReasonColoursTheName) {
    auto head = makeHead(Head::playerKind);
    // The steps build on each other, so their order matters. Grey 124 beats the set red, and
    // {1,1,1} beats the grey. {2,2,2} is only remembered at first and appears once death is over
    // and {1,1,1} is withdrawn. Leaving the world gives white, but the PK view is still on: the
    // next setNameColor() yields 124 again, not 3.
    const std::pair<std::function<void()>, Color3> steps[] = {
        {[&] { head->showNameLight(true); }, {0, 255, 0}},
        {[&] { head->setNameColor(255, 0, 0); }, {255, 0, 0}},
        {[&] { head->SetPKView(true); }, {124, 124, 124}},
        {[&] {
             head->setSBKNameColor({1, 1, 1});
         },
         {1, 1, 1}},
        {[&] {
             head->setGuildWarColour({2, 2, 2});
         },
         {1, 1, 1}},
        {[&] { head->SetDeathView(true); }, {125, 125, 125}},
        {[&] { head->SetDeathView(false), head->BackSBKNameColor(); }, {2, 2, 2}},
        {[&] { head->removeFromWorld(); }, {255, 255, 255}},
        {[&] { head->setNameColor(3, 3, 3); }, {124, 124, 124}}};
    for (const auto& [step, color] : steps) {
        step();
        EXPECT_EQ(head->getRow(Head::guildRow)->getColor(), color) << +color.r;
    }
}

TEST_F(Heads, ATapOnAPersonsPlateGoesToTheServer) {
    sandbox::GameServer server;
    ASSERT_TRUE(connect(server));
    base::setGameTime(10'000);
    NPC* person = addNpc(900, {1, 0});
    const QXNormalButton* plate = person->getHeadUi()->getPlate();
    // The plate needs a size before its middle can be worked out and tapped.
    ASSERT_TRUE(playUntil([&] { return plate->isShown() && plate->getContentSize().width > 0; }));
    const Vec2 middle = plate->toWorldFromAnchor({});
    stage.tap(middle.x, middle.y);
    client.step(0);
    EXPECT_EQ(server.receive(ID_COMMAND_Other_C_LuaNPC).dw_npcid(), 900);
}

TEST_F(Heads, ATitleShowsOnlyWhileEverythingAllowsIt) {
    engine::Ref<PlayerTitleUi> title = PlayerTitleUi::create();
    title->addToWorld();
    title->SetFatherOutsideVisible(true);
    title->setTitle(999, 0);
    EXPECT_FALSE(title->isVisible());
    title->setTitle(1, 0);
    EXPECT_TRUE(title->isVisible());
    // Riding lifts the title by 45, from y 20 to 65.
    title->SetRide(true);
    title->updatePosition({10, 20});
    EXPECT_EQ(title->getNode()->getPosition(), Vec2(10, 65));

    title->SetCurAvatarID(1, true);
    EXPECT_FALSE(title->isVisible());
    title->SetCurAvatarID(0, true);
    // Each condition is kept by itself: turning the outside visibility off and on again must not
    // undo setTitlePartShow(false).
    title->setTitlePartShow(false);
    title->SetFatherOutsideVisible(false);
    title->SetFatherOutsideVisible(true);
    EXPECT_FALSE(title->isVisible());
    title->setTitlePartShow(true);
    EXPECT_TRUE(title->isVisible());
    title->clear();
    title->UpdateTitleShow();
    EXPECT_FALSE(title->isVisible());
}

TEST_F(Heads, TheSettingsShowAndHideTheOwnRowsAtOnce) {
    const Head& head = *player().getHeadUi();
    player().SetTitleShow(1, tagTitleData::shown);
    auto areShown = [&] {
        const auto& titles = MapManager::getInstance().getTitleLayer()->getChildren();
        return std::tuple(head.getRow(Head::nameRow)->isVisible(), head.getRow(Head::guildRow)->isVisible(),
                          std::ranges::any_of(titles, &engine::Node::isVisible));
    };
    for (const bool on : {true, false, true}) {
        AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
        settings.SetAutoGameFunEvent(GameSwitch::playerNames, on);
        settings.SetAutoGameFunEvent(GameSwitch::guildNames, on);
        // This switch hides, so it gets the opposite value. No time passes before the check,
        // because the rows must follow within the call itself.
        settings.SetAutoGameFunEvent(GameSwitch::hideTitles, !on);
        EXPECT_EQ(areShown(), std::tuple(on, on, on));
    }
}

TEST_F(Heads, TheTreasureSwingsTheShortWayDipsAndSettles) {
    engine::Ref<RoleFabaoNode> treasure = RoleFabaoNode::create("", DIR_UP);
    treasure->addToWorld();
    play(0.1f);
    treasure->UpdateTestDir(DIR_UP, ACT_WALK, {});
    EXPECT_EQ(treasure->getFloatHeight(), -95);

    // Two turns follow at once, the second while the first is still locked. The angle 360 is the
    // same bearing as 0 with a full turn added, so reaching 303 takes 57 degrees back instead of
    // 303 forward.
    treasure->UpdateTestDir(DIR_UP_LEFT, ACT_WALK, {});
    treasure->UpdateTestDir(DIR_DOWN, ACT_WALK, {});
    EXPECT_EQ(treasure->getOrbitAngle(), 360);
    EXPECT_TRUE(treasure->isTurnLock());
    play(0.35f);
    EXPECT_EQ(treasure->getOrbitAngle(), 303);
    EXPECT_EQ(treasure->getFloatHeight(), -82);
    EXPECT_FALSE(treasure->isTurnLock());

    // Standing lifts the treasure from -82 to -72. It is still below -73 after 0.2 seconds and has
    // settled after 1.1.
    treasure->movEndToStand();
    play(0.2f);
    EXPECT_LT(treasure->getFloatHeight(), -73);
    play(0.9f);
    EXPECT_EQ(treasure->getFloatHeight(), -72);

    treasure->UpdateTestDir(DIR_UP_RIGHT, ACT_WALK, {});
    // This is 303 less a full turn, the same bearing written so that the swing crosses the top.
    EXPECT_EQ(treasure->getOrbitAngle(), -57) << "over the top in this direction, too";

    treasure->ShowAvantaID(1);
    treasure->OutsidePro(true);
    EXPECT_FALSE(treasure->isVisible());
}

TEST_F(Heads, ACastIsReportedOnceAsCompletedOrBroken) {
    sandbox::GameServer server;
    ASSERT_TRUE(connect(server));
    UseItemProgressUI& bar = *ProgressBars::getInstance().getUseItemBar();
    auto cast = [&](const std::string& parameter) {
        bar.RunUseItemProgress(ownId, 1, "回城", "done", "broken", parameter);
    };
    auto report = [&] {
        client.step(0);
        const auto message = server.receive(ID_COMMAND_Other_C_LuaMessage);
        return message.str_funname() + " " + message.str_parameter();
    };
    // A cast lasts one second. Starting b breaks a; b is half done after 0.5 seconds and complete
    // after 1.1, so StopIt() has nothing left to break. Running breaks c, and the two seconds
    // after it would expose a late completion. The reports are read in order at the end, so one
    // too many would shift those behind it.
    cast("a");
    cast("b");
    play(0.5f);
    EXPECT_NEAR(bar.getPercentage(), 50, 1);
    play(0.6f);
    bar.StopIt();
    EXPECT_FALSE(bar.isVisible());
    cast("c");
    player().runWithDir(DIR_RIGHT, false, false);
    play(2);
    cast("d");
    ProgressBars::getInstance().StopUseItemProgress();
    for (const char* expected : {"broken a", "done b", "broken c", "broken d"}) EXPECT_EQ(report(), expected);
}

TEST_F(Heads, TheDownloadBarShowsForAMomentAfterEachReport) {
    const DownloadProgressUI& bar = *ProgressBars::getInstance().getDownloadBar();
    // Every report starts the time anew: the bar is still visible 0.4 seconds after the first
    // report, which is 0.2 after the second, and gone at 0.3 after the second.
    for (int received : {10, 30}) {
        DownloaderMsg::getInstance().setProgress("a", received, 40);
        play(0.2f);
        EXPECT_TRUE(bar.isVisible());
    }
    EXPECT_EQ(bar.getPercentage(), 75);
    play(0.1f);
    EXPECT_FALSE(bar.isVisible());
}
