// The client and a second player in a clearing of the living sandbox: both have each other at the same
// places.
#include <gtest/gtest.h>

#include "engine/renderer.h"
#include "map/map_manager.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "sandbox/servers/rules.h"
#include "support/in_world.h"
#include "support/whole_game.h"
#include "support/wire_player.h"

// Cells are counted from the clearing's lower left corner.
class Together : public WholeGame {
protected:
    static constexpr int woodId = 1002, plainBlow = 101;
    // Cells run from {0, 0} to {8, 3}. The runs to {8, 1} use the last column; in a smaller
    // clearing they would leave the ground that isClearing has looked at.
    static constexpr ZVMapPoint clearing{9, 4};

    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(enterWorld());
        engine::Renderer::getInstance().setDrawing(false);
        other.enter("过客");
        // isClearing looks at blocks and triggers but not at who stands there, so the natives go
        // first.
        for (sandbox::Native& native : realm.natives) vanish(native);
        while (!isClearing(corner)) {
            // The search goes right along a row up to x = columns and then starts the next one:
            // {columns, 2} is followed by {0, 3}. Past the last row the assertion ends SetUp, and
            // the loop with it.
            corner = corner.x < wood.ground.columns ? corner + ZVMapPoint(1, 0) : ZVMapPoint(0, corner.y + 1);
            ASSERT_LT(corner.y, wood.ground.rows);
        }
        carry(roleOnServer(), wood, corner + ZVMapPoint(0, 1));
        carry(otherOnServer(), wood, corner + ZVMapPoint(0, 3));
        // The figure doesn't exist until the client has heard of the other, so the null check
        // stands before the calls on it. The tests use figure() without a check and rely on this
        // wait.
        ASSERT_TRUE(program.until([this] {
            const MapManager& maps = MapManager::getInstance();
            return maps.getMapId() == woodId && maps.isMapLoadFinish() && figure() && figure()->isVisible() &&
                   figure()->getStateMachine()->current();
        }));
        pass(1);
        // The server put the player here without a step, so the chain that whereOtherSeesPlayer
        // follows has to begin at this cell.
        heardCell = {0, 1};
    }

    bool isClearing(const ZVMapPoint& from) const {
        for (int x = 0; x < clearing.x; ++x) {
            for (int y = 0; y < clearing.y; ++y) {
                const ZVMapPoint cell = from + ZVMapPoint(x, y);
                auto leadsAway = [&](const ZMPAreaInfo& way) { return way.rect.PointInRect(cell); };
                if (wood.ground.isBlock(cell) || std::ranges::any_of(wood.objects.triggers, leadsAway))
                    return false;
            }
        }
        return true;
    }

    // Time.
    void frame() { program.frame(0.02f); }
    bool passUntil(const std::function<bool()>& condition, float seconds = 30) {
        // The condition is asked before a frame and once more at the end: one that holds already
        // costs no frame, and one that comes true in the last frame still counts. The default of
        // 30 seconds is about 1500 frames.
        for (float left = seconds; left > 0 && !condition(); left -= 0.02f) frame();
        return condition();
    }
    void pass(float seconds) {
        passUntil([] { return false; }, seconds);
    }

    // The client's side.
    static LocalPlayer& player() { return *RoleManager::getInstance().getLocalPlayer(); }
    Role* figure() const { return RoleManager::getInstance().findRoleOny(other.id); }  // of the other
    engine::Vec2 at(const ZVMapPoint& cell) const { return wood.centreOf(corner + cell); }
    testing::AssertionResult isAt(const Role& role, const ZVMapPoint& cell) const {
        const engine::Vec2 off = role.getPosition() - at(cell);
        if (off == engine::Vec2()) return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it is off by " << off.x << ", " << off.y << " pixels";
    }
    void goTo(const ZVMapPoint& cell) {
        player().runPathTo(at(cell));
        EXPECT_TRUE(passUntil([] { return !player().isAutoRun() && player().isStandStatus(); }));
        // Time for the news of the last step to reach the server and the other.
        pass(0.5f);
    }

    // The other's side.
    sandbox::Player& otherOnServer() { return *realm.findPlayer(other.id); }
    ZVMapPoint cellIn(const sandbox::Floats& point) const { return cellOf(wood, point) - corner; }
    void otherRuns(const ZVMapPoint& to) {
        other.ask(ID_COMMAND_WORD_C_TouchRun,
                  [&](auto& step) { sandbox::setPoint(step.mutable_f_dpos(), at(to)); });
    }
    // Where the steps that it has heard of lead: runs, and a walk at the end. Each begins where the last
    // ended.
    ZVMapPoint whereOtherSeesPlayer() {
        // Takes the waiting messages of one kind off the queue, skips those about other roles and
        // checks that a step starts in the cell where the one before ended.
        auto follow = [&](auto command) {
            while (other.hasHeard(command)) {
                const auto step = other.hear(command);
                if (step.dw_roleid() != player().getID()) continue;
                EXPECT_EQ(cellIn(step.f_srcpos()), heardCell);
                heardCell = cellIn(step.f_dstpos());
                heardSpeed = step.f_fxzspeed();
            }
        };
        // Runs are read before walks whatever order they came in, which fits one path per call.
        // With two paths, the runs of the second would be checked before the walk that ends the
        // first.
        follow(ID_COMMAND_WORD_SynchronizeRun);
        follow(ID_COMMAND_WORD_SynchronizeWalk);
        return heardCell;
    }

    sandbox::Realm& realm = servers.realm();
    const sandbox::Map& wood = realm.lore.maps.at(woodId);
    // While the other waits for a message, this callback runs frames, so client and servers go on
    // meanwhile.
    WirePlayer other{servers.port(), [this] { frame(); }};
    ZVMapPoint corner, heardCell;
    float heardSpeed = 0;
};

TEST_F(Together, TheySeeEachOtherWalkAndRide) {
    EXPECT_TRUE(isAt(*figure(), {0, 3}));
    goTo({5, 1});
    EXPECT_TRUE(isAt(player(), {5, 1}));
    EXPECT_EQ(whereOtherSeesPlayer(), ZVMapPoint(5, 1));

    // Both runs are asked for before the first has played out; the figure must take them one after
    // the other and not skip to {4, 3}.
    otherRuns({2, 3});
    otherRuns({4, 3});
    ASSERT_TRUE(passUntil([this] { return figure()->getPosition().x > at({0, 3}).x; }));
    EXPECT_LT(figure()->getPosition().x, at({2, 3}).x) << "it runs, and doesn't jump";
    pass(2);
    EXPECT_TRUE(isAt(*figure(), {4, 3}));

    // Both mount at the same moment.
    constexpr int horseType = 3009;
    for (sandbox::Player* rider : {&roleOnServer(), &otherOnServer()}) {
        sandbox::Item horse = makeItem(realm, horseType);
        sandbox::putAt(horse, sandbox::worn, sandbox::horseSlot);
        rider->items[sandbox::serialOf(horse)] = horse;
    }
    RoleManager::getInstance().BeginSendRideMsg();
    other.ask(ID_COMMAND_WORD_C_BeginRide);
    auto& rider = static_cast<Player&>(*figure());
    ASSERT_TRUE(program.until([&] { return player().isRider() && rider.isRider(); }));
    // The two notices may come in either order; a set makes that unimportant.
    const std::set riders{other.hear(ID_COMMAND_Role_BeginRide).dw_roleid(),
                          other.hear(ID_COMMAND_Role_BeginRide).dw_roleid()};
    EXPECT_TRUE(riders.contains(player().getID()));

    otherRuns({6, 3});
    goTo({8, 1});
    EXPECT_EQ(whereOtherSeesPlayer(), ZVMapPoint(8, 1));
    // Steps per minute turned into seconds per step: 300 a minute would be 0.2 seconds.
    EXPECT_FLOAT_EQ(player().getRoleTime(Role::moveRun), 60 / heardSpeed);
    EXPECT_EQ(heardSpeed, sandbox::ridingStepsPerMinute);
    EXPECT_TRUE(isAt(rider, {6, 3}));
    engine::Renderer::getInstance().setDrawing(true);
    photograph("together-riding");

    other.ask(ID_COMMAND_WORD_C_CancelRide);
    EXPECT_TRUE(program.until([&] { return !rider.isRider(); }));
    EXPECT_TRUE(player().isRider());
}

TEST_F(Together, TheyFightAndFallAtTheSamePlaces) {
    roleOnServer().battleMode = otherOnServer().battleMode = BattleMode::all;
    otherRuns({2, 1});
    otherRuns({4, 1});
    pass(2);
    const int64_t fullLife = figure()->getRoleHP();
    RoleManager::getInstance().setSelectedRole(other.id);
    player().setEnterAttackState();
    player().attackTo(other.id);
    ASSERT_TRUE(passUntil([&] { return figure()->getRoleHP() < fullLife; }));
    player().StopMove();
    auto blow = other.hear(ID_COMMAND_WORD_skill);
    while (blow.dw_tarroleid() != other.id) blow = other.hear(ID_COMMAND_WORD_skill);
    // whereOtherSeesPlayer also brings heardCell up to date, which the checks below read, so it
    // has to be called before them.
    EXPECT_EQ(cellIn(blow.v_srcpos()), whereOtherSeesPlayer());
    EXPECT_TRUE(isAt(player(), heardCell));
    EXPECT_TRUE(isAt(*figure(), {4, 1}));
    pass(3);

    other.ask(ID_COMMAND_WORD_C_SkillAttack, [&](auto& cast) {
        cast.set_dw_skillid(plainBlow);
        cast.set_dw_targetroleid(player().getID());
    });
    EXPECT_TRUE(passUntil([this] { return figure()->getRoleAct() == ACT_ATTACK; }));
    EXPECT_TRUE(isAt(*figure(), {4, 1}));
    EXPECT_EQ(figure()->getRoleDir(), Role::getDirForMapPoint({4, 1}, heardCell));
    pass(3);

    // Each is killed in the middle of a step.
    auto kill = [](sandbox::Player& killer, sandbox::Player& victim) {
        setVital(victim, Attribute::hp, 1);
        while (!victim.isDead()) strike(killer, victim, plainBlow);
    };
    otherRuns({6, 1});
    otherRuns({8, 1});
    // The blow falls while the client still shows the figure on its way, and yet it must lie at
    // {8, 1}, the end of the second run.
    ASSERT_TRUE(passUntil([this] { return figure()->getPosition().x > at({4, 1}).x; }));
    kill(roleOnServer(), otherOnServer());
    pass(2);
    EXPECT_EQ(other.hear(ID_COMMAND_WORD_RoleDead).dw_roleid(), other.id);
    EXPECT_EQ(figure()->getRoleAct(), ACT_DEATH);
    EXPECT_TRUE(isAt(*figure(), {8, 1}));

    const ZVMapPoint goal = heardCell - ZVMapPoint(2, 0);
    player().runPathTo(at(goal));
    ASSERT_TRUE(passUntil([&] { return roleOnServer().cell == corner + goal; }));
    kill(otherOnServer(), roleOnServer());
    pass(2);
    EXPECT_EQ(other.hear(ID_COMMAND_WORD_RoleDead).dw_roleid(), player().getID());
    EXPECT_EQ(player().getRoleAct(), ACT_DEATH);
    EXPECT_TRUE(isAt(player(), whereOtherSeesPlayer()));
}

// Only the server knows of the wall, and its answers are so late that the client is through by then.
TEST_F(Together, ARefusedStepPutsThePlayerBackBeforeTheWall) {
    auto& ground = const_cast<ZMPAreaZone&>(wood.ground);
    // The wall fills column 3 through the whole height of the map, so there is no way round it.
    for (int y = 0; y < ground.rows; ++y)
        ground.cells[ground.numberOf({corner.x + 3, y})] |= ZMPAreaZone::block;

    // The servers get their time from this callback; without it they stand still while the client
    // walks on alone. Once it is put back, the refusal arrives.
    auto serve = std::exchange(program.eachFrame, nullptr);
    player().runPathTo(at({8, 1}));
    ASSERT_TRUE(passUntil([this] { return player().getPosition().x > at({5, 1}).x; }));
    program.eachFrame = serve;
    ASSERT_TRUE(passUntil([this] { return player().getPosition().x < at({3, 1}).x; }));
    // passUntil is used the other way round: false means that for three seconds the player didn't
    // leave {2, 1}, where the last step before the wall ended.
    EXPECT_FALSE(passUntil([this] { return !isAt(player(), {2, 1}); }, 3)) << "nothing draws it back";
    EXPECT_EQ(roleOnServer().cell - corner, ZVMapPoint(2, 1));
    EXPECT_EQ(whereOtherSeesPlayer(), ZVMapPoint(2, 1));

    player().runPathTo(at({0, 1}));
    // A leftover of the refused path would pull the player to the right of {2, 1} again.
    EXPECT_FALSE(passUntil([this] { return player().getPosition().x > at({2, 1}).x; }, 3));
    EXPECT_TRUE(isAt(player(), {0, 1}));
    EXPECT_EQ(whereOtherSeesPlayer(), ZVMapPoint(0, 1));
}
