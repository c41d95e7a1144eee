// Skill buttons, their wheel and the slots from which they are filled, built by scripts and used by fingers.
#include <gmock/gmock.h>

#include <numbers>

#include "base/clock.h"
#include "lua/event_manage.h"
#include "play/qx_skill_node.h"
#include "play/qx_turntable.h"
#include "proto/Game_Package.pb.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "support/scripted_arena.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/windows.h"

using engine::Vec2;
using testing::HasSubstr;
using testing::Not;

// Drives skill buttons, the wheel that carries them and the skill slots by simulated fingers, and
// compares what they show, report and send as short texts. SetUp writes the skill table, learns
// the skills and leaves one script-made `button` at `centre`; tests bind content to it and make
// more with makeButton(). look() turns a button's children into words, heard() gives the events
// and script calls since it was last asked, and sent() what went to the server. Many checks build
// on the state left by the one before, so the order of steps and table rows matters.
class SkillBar : public ScriptedArena {
protected:
    static inline const Vec2 centre{900, 300};  // of `button`, whose radius is 38

    // A skill's type is its id without the last two digits: 1020101 is type 10201, and 101 is type
    // 1. CD is in milliseconds. The table is written before enter(), so it is in place when play
    // begins. The final takeSent() drops what entering and learning sent, so that a test sees only
    // its own messages.
    void SetUp() override {
        program.write("upd/xml/SkillData.xml", R"(<root>
            <content ID="101" SkillTarget="1" replace="0" AttackRange="40" WarriorType="1"/>
            <content ID="1010301" skillName="穿刺" CircleICON="6000200005" isOnOff="1"/>
            <content ID="1010401" CircleICON="6000200006" SkillTarget="7" replace="-1" CD="8000" WarriorType="5"/>
            <content ID="1020101" CircleICON="6000200003" SkillTarget="1" replace="-1" AttackRange="240" NeedTarget="1" CD="4000"/>
            <content ID="1020201" CircleICON="6000200008" SkillTarget="1" replace="-1" AttackRange="240" NeedTarget="1" AutoLockTarget="1"/>
            <content ID="1020401" CircleICON="6000200009" SkillTarget="4" replace="-1" UseMagicType="1"/>
            <content ID="1020501" CircleICON="6000200010" SkillTarget="4" replace="-1" UseMagicType="1"/>
            </root>)");
        engine::Renderer::getInstance().setDrawing(false);
        enter();
        learn({101, 1010301, 1010401, 1020101, 1020201, 1020401, 1020501});
        openWindow();
        run(R"(function makeButton()
                   local made = UI.SkillBtnCreate(frame, "", 6007000001, 6007000002, 6007000003, 6007000004, 6007000005, "note")
                   UI.SkillBtnSetTouchLightPic(made, 6007000006)
                   UI.SkillBtnSetCDNum(made, 6007000100, 10, 20)
                   return made
               end
               button = makeButton())");
        widget("button").setPosition(centre);
        takeSent();
    }

    // What a node shows: its pictures from below, without a button's back and frame; then numbers, and the
    // share of a sweep.
    static std::string look(const engine::Node& node) {
        static const std::map<std::string, std::string> names = {
            {"6007000001", ""},      {"6007000003", ""},        {"6007000004", "on"},
            {"6007000005", "empty"}, {"6007000006", "pressed"}, {"6007000200", "flash"},
            {"6007000220", "glow"},  {"6007000230", "fire"},    {"6104500000", "chosen"}};
        const auto nameOf = [](const std::string& id) { return names.contains(id) ? names.at(id) : id; };
        std::string pictures, numbers, sweep;
        const auto add = [](std::string& list, const std::string& word) {
            list += word.empty() ? "" : " " + word;
        };
        for (const engine::Node* child : node.getChildren()) {
            if (!child->isVisible()) continue;
            // A grey picture whose name is mapped to nothing still adds "grey".
            if (auto* picture = dynamic_cast<const QXUISprite*>(child))
                add(pictures, (picture->getGray() ? "grey " : "") + nameOf(picture->getPicName()));
            // An animation without a running action is marked, so a stopped one can't pass for one
            // that plays.
            if (auto* animation = dynamic_cast<const QXAnimNode*>(child))
                add(pictures, nameOf(animation->strGetImageName()) +
                                  (child->getRunningActionsCount() ? "" : " (still)"));
            if (auto* number = dynamic_cast<const QXPicNumber*>(child)) add(numbers, number->GetNumber());
            if (auto* bar = dynamic_cast<const QXNormalLuaProgress*>(child);
                bar && bar->GetProgressPercent() > 0)
                add(sweep, std::to_string((bar->GetProgressPercent() + 5) / 10 * 10) + "%");
        }
        // Every word brought its own leading space; only the very first is dropped.
        return (pictures + numbers + sweep).erase(0, 1);
    }
    static std::string look(const std::string& handle = "button") { return look(widget(handle)); }

    void drag(const Vec2& from, const Vec2& to) {
        input.touchBegan(1, from);
        input.touchMoved(1, to);
        input.touchEnded(1, to);
    }
    // A tap still includes a move, but one of no distance.
    void tap(const Vec2& place = centre) { drag(place, place); }
    // A binding is a kind (0 for a skill, 1 for an item), the skill's type or the item's id, and a
    // second item or 0. The short pass lets the tap take effect before the test looks.
    void bindAndTap(const std::string& binding) {
        run("UI.SkillBtnSetID(button, " + binding + ")");
        tap();
        pass(0.1f);
    }

    // A place so far from the screen's lower right corner, at an angle from the right.
    static Vec2 onWheel(float degrees, float distance = 200) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        return Vec2(1280, 0) + Vec2(std::cos(angle), std::sin(angle)) * distance;
    }
    // `button` lies at 135 degrees; `other` comes there on page 1.
    void buildWheel(int pageAngle) {
        run("wheel = UI.TurntableCreate(frame, 'Wheel', 300, 300, " + std::to_string(pageAngle) + R"(, 30, "")
             UI.TurntableSetInsideRadius(wheel, 100, 260)
             other = makeButton()
             UI.TurntableAddNode(wheel, button)
             UI.TurntableAddNode(wheel, other))");
        // The wheel turns about its lower right corner, which is put on the screen's. Being 300
        // wide, it starts at x = 980, and this is subtracted to get places in its own coordinates.
        widget("wheel").setPosition(1280, 0);
        widget("button").setPosition(onWheel(135) - Vec2(980, 0));
        widget("other").setPosition(onWheel(0) - Vec2(980, 0));
    }
    // The buttons hang on an inner node that turns, so the rotation is read from a button's
    // parent, not from the wheel itself.
    static float wheelRotation() { return widget("button").getParent()->getRotation(); }
    // The finger moves in three parts, so the wheel has to follow it on the way and not just jump
    // to the end.
    void turn(float from, float to) {
        input.touchBegan(1, onWheel(from));
        for (float part : {0.3f, 0.6f, 1.f}) input.touchMoved(1, onWheel(from + (to - from) * part));
        input.touchEnded(1, onWheel(to));
    }

    engine::Input& input = engine::Input::getInstance();
};

TEST_F(SkillBar, ShowsItsSkillOrItem) {
    give(1001, 2, 0);
    give(1007, 1, 1);
    AutoGameSetMgr::getInstance().SetOpenSkillState(10103, 1);
    // The extra 50 ms cover the time the test takes until the item is looked at; whole seconds are
    // shown, so 1.55 reads 1.
    CppLua::getInstance().AddItemCD(1003, getCurSysTime() + 1550);
    SkillManager::getInstance().ToCDSkill(1020101);
    // Two of the skill's four seconds are left, hence "2 50%" below. A button bound in the middle
    // of a cooldown must join it there.
    SkillManager::getInstance().getSkillDataByType(10201)->cdTime = 2;
    run("UI.SkillBtnSetLightAnim(button, 6007000220, 1) UI.SkillBtnSetLieHuoAnim(button, 6007000230, 1)");
    // Item 1001 shows 8: two loose ones and six from the one bundle of 1007. An item that has run
    // out turns grey with a 0. Skill 1 has no icon in the table and looks empty, just like an
    // unknown id.
    const std::pair<const char*, const char*> cases[] = {
        {"0, 10202, 0", "6000200008"},
        {"0, 10103, 0", "6000200005 on glow"},
        {"0, 10104, 0", "6000200006 fire"},
        {"0, 10201, 0", "grey 6000200003 2 50%"},
        {"0, 1, 0", "empty"},
        {"1, 1001, 1007", "6001001001 8"},
        {"1, 1002, 0", "grey 6001001002 0"},
        {"1, 1003, 0", "grey 6001001003 0 1 50%"},
        {"1, 77777, 0", "grey empty 0"},
        {"0, 55555, 0", "empty"},
        {"0, 0, 0", "empty"},
    };
    for (const auto& [binding, shown] : cases) {
        run(std::string("UI.SkillBtnSetID(button, ") + binding + ")");
        EXPECT_EQ(look(), shown) << binding;
    }

    run("UI.SkillBtnSetID(button, 1, 1002, 0)");
    give(1002, 3, 2);
    // The new count, and the end of the grey, are looked at after this call.
    run("UI.SkillBtnUpdateCount(button)");
    EXPECT_EQ(look(), "6001001002 3");
    EXPECT_EQ(QXSkillNode::create("6009999999", "", "0", "", "")->getContentSize(), (engine::Size{80, 80}));
}

TEST_F(SkillBar, CoolsDown) {
    run("UI.SkillBtnSetID(button, 0, 10202, 0)");
    // Each row goes on from the state the last one left; a row without code just lets time pass.
    // RunCDTime names a content and is ignored by a button bound to another, as in the first row.
    // SetCDTime takes the time left and the whole time, where -1 means all of it: after 1.25 of 4
    // seconds 2.75 are left, shown as 2 and 70%. A negative time in RunCDTime keeps the button
    // grey without a number until the next call.
    const struct {
        const char* code;
        float seconds;
        const char* shown;
    } steps[] = {
        {"UI.SkillBtnRunCDTime(button, 1, 10202, 0, 5000) UI.SkillBtnRunCDTime(button, 0, 1, 0, 5000)", 0,
         ""},
        {"UI.SkillBtnSetCDTime(button, -1, 4000)", 0, "grey 4 100%"},
        {"", 1.25f, "grey 2 70%"},
        {"", 2.3f, "grey 0.5 10%"},
        {"UI.SkillBtnRunCDTime(button, 0, 10202, 0, 700)", 0, "grey 0.5 10%"},
        {"UI.SkillBtnRunCDTime(button, 0, 10202, 0, 1500)", 0, "grey 1 10%"},
        {"", 1.6f, ""},
        {"UI.SkillBtnRunCDTime(button, 0, 10202, 0, 800)", 0.45f,
         "grey 0.4 10%"},  // the last one is forgotten
        {"UI.SkillBtnRunCDTime(button, 0, 10202, 0, -2)", 9, "grey 100%"},
        {"UI.SkillBtnRunCDTime(button, 0, 10202, 0, 500)", 0.6f, ""},
        {"UI.SkillBtnSetCDTime(button, 3000, 0)", 0, "grey 3 100%"},
        {"UI.SkillBtnSetCDTime(button, 0, 5000)", 0, ""},
        {"UI.SkillBtnSetCDOverAnim(button, 6007000200, 1) UI.SkillBtnSetCDTime(button, -1, 1000)", 1.15f,
         "grey flash"},
        {"", 0.2f, "flash"},
        {"", 0.2f, ""},
        {"UI.SkillBtnSetCDTime(button, -1, 1000)", 1.1f, "grey flash"},
        {"UI.SkillBtnSetCDTime(button, -1, 60000)", 1.5f, "grey 58 100%"},
    };
    for (const auto& step : steps) {
        if (*step.code) run(step.code);
        pass(step.seconds);
        std::string shown = look();
        // The icon's id has 10 characters, and the eleventh is the space after it; at the end of
        // the text erase takes what there is. The icon must be visible in every step, as erase
        // throws when find comes back without a place.
        shown.erase(shown.find("6000200008"), 11);
        EXPECT_EQ(shown.ends_with(' ') ? shown.substr(0, shown.size() - 1) : shown, step.shown) << step.code;
    }

    listen("UPDATE_WMSG_MSG");
    // The last row left 58 seconds to go, so this tap is refused with an event and nothing is
    // sent.
    tap();
    EXPECT_EQ(heard(), "UPDATE_WMSG_MSG(InCD,10202,0)");
    EXPECT_EQ(sent(), "");
    // In the button's own coordinates the centre is 38,38, so 48,18 is 10 to the right and 20
    // down, as given to SkillBtnSetCDNum.
    EXPECT_TRUE(std::ranges::any_of(widget("button").getChildren(), [](const auto& child) {
        return dynamic_cast<QXPicNumber*>(child.get()) && child->getPosition() == Vec2(48, 18);
    })) << "the countdown lies 10 to the right of the centre and 20 below it";
}

TEST_F(SkillBar, TellsTapsFromSlides) {
    // The same picture is registered twice, and only the later function is called: a slide gives
    // "slid" alone.
    run(R"(picture = UI.Nivra_ImageCreate(frame, "", 6007000001, 970, 300)
           function slid() note("slid") end
           UI.SkillBtnAddTouchNodeEvent(button, picture, "note")
           UI.SkillBtnAddTouchNodeEvent(button, picture, "slid"))");
    const std::string tapped = "note(" + value("button") + ")";
    const struct {
        Vec2 from, to;
        std::string outcome;
    } cases[] = {
        {{37, 0}, {50, 0}, tapped}, {{0, 0}, {26, 0}, tapped},        {{4, 0}, {34, 0}, "note(slid)"},
        {{-25, 0}, {25, 0}, ""},    {{0, 0}, {80, 10}, "note(slid)"}, {{30, 30}, {30, 30}, ""},
    };
    for (const auto& [from, to, outcome] : cases) {
        drag(centre + from, centre + to);
        EXPECT_EQ(heard(), outcome) << from.x << " to " << to.x;
    }
    widget("picture").removeFromParent();
    // A slide to where the picture was must find nothing and not touch the removed node.
    program.frame();
    drag(centre, centre + Vec2(80, 10));
    EXPECT_EQ(heard(), "");

    run("UI.SkillBtnSetID(button, 0, 10204, 0)");
    input.touchBegan(1, centre);
    EXPECT_THAT(look(), HasSubstr("pressed"));
    input.touchCancelled(1);
    EXPECT_THAT(look(), Not(HasSubstr("pressed")));

    // The handler closes the window that holds the button, so the button has to get through the
    // rest of its own tap.
    run("UI.SkillBtnSetID(button, 0, 0, 0) function close() UI.WndClose(frame) note() end "
        "UI.ButtonSetClickLua(button, 'close')");
    tap();
    pass(1);
    tap();
    EXPECT_EQ(heard(), "note()") << "once, as the window has gone";
}

TEST_F(SkillBar, AHiddenButtonLetsTouchesPass) {
    run("holder = UI.Nivra_ImageCreate(frame, '', 6007000001) upper = makeButton() "
        "UI.WndChangeParent(upper, holder)");
    // The holder's coordinates differ from the screen's, so the centre is converted; `upper` then
    // covers `button` exactly.
    widget("upper").setPosition(widget("holder").toNode(centre));
    // Hiding the holder must work like hiding `upper` itself, though `upper` keeps its own visible
    // flag. With "0" nothing is hidden, and the upper button takes the tap.
    for (const std::string hidden : {"upper", "holder", "0"}) {
        run("UI.WndSetVisible(" + hidden + ", false)");
        tap();
        EXPECT_EQ(heard(), "note(" + value(hidden == "0" ? "upper" : "button") + ")") << hidden;
        run("UI.WndSetVisible(" + hidden + ", true)");
    }
}

TEST_F(SkillBar, AttacksAndCastsAtItsTarget) {
    bindAndTap("0, 1, 0");
    EXPECT_THAT(sent(), HasSubstr("101 on 0")) << "nobody is there: straight ahead";
    pass(2);

    addMonster(7, {3, 0});
    settle();
    // Skill 10201 needs a target but has no AutoLockTarget, so it neither finds the monster nor
    // accepts the one selected by hand, and the selection is cleared as well. Skill 10202 has the
    // flag and finds it.
    roles.setSelectedRole(7);
    bindAndTap("0, 10201, 0");
    EXPECT_EQ(lastTip(), "此技能必须要有目标") << "only the found creature counts";
    EXPECT_EQ(roles.getSelectRole(), 0);
    EXPECT_EQ(sent(), "");

    bindAndTap("0, 10202, 0");
    EXPECT_EQ(sent(), "1020201 on 7 at 3,0") << "it finds its own target";
    EXPECT_EQ(SkillManager::getInstance().GetJoyStickSkillTypeID(), 10202);
    pass(2);

    bindAndTap("0, 1, 0");
    // The plain attack has a range of only 40, so the player first runs to 2,0, the cell beside
    // the monster at 3,0. The longer pass covers the run.
    pass(1.5f);
    EXPECT_THAT(sent(), HasSubstr("run 2,0; 101 on 7"));
    EXPECT_TRUE(player().getAttackState());
}

TEST_F(SkillBar, UsesItemsUnlessABuffForbidsIt) {
    // There is no loose 1001, only a bundle, so using the item has to open that.
    give(1007, 1, 4);
    listen("UPDATE_IEC_MSG");
    player().SetBuffCanUseItem(false);
    player().SetBuffCanUseSkill(false);
    bindAndTap("0, 1, 0");
    bindAndTap("1, 1001, 1007");
    EXPECT_EQ(heard(), "UPDATE_IEC_MSG(OtherString,,3) UPDATE_IEC_MSG(OtherString,,1)");
    EXPECT_THAT(sentCommands(), Not(testing::Contains(ID_COMMAND_Package_C_UseItem)));
    // Only the item's buff is lifted, and the skill stays forbidden: the two are checked apart
    // from each other.
    player().SetBuffCanUseItem(true);
    tap();
    EXPECT_THAT(sentCommands(), testing::Contains(ID_COMMAND_Package_C_UseItem)) << "the bundle is opened";
}

TEST_F(SkillBar, SwitchesAndChoosesSkills) {
    for (const char* event : {"UPDATE_SKILL_CD", "UPDATE_SKILL_PRI", "CHATFRAME_OTHERINFO"}) listen(event);
    bindAndTap("0, 10103, 0");
    EXPECT_EQ(heard(),
              "UPDATE_SKILL_CD(0,10103,0) UPDATE_SKILL_PRI() CHATFRAME_OTHERINFO(OnOffSkill,穿刺,1)");
    EXPECT_EQ(lastTip() + " " + look(), "开启技能 [穿刺] 6000200005 on");
    // The same button switches the skill off again, which leaves its state at 0.
    tap();
    EXPECT_EQ(lastTip() + " " + look(), "关闭技能 [穿刺] 6000200005");
    EXPECT_EQ(value("SYS.Skill_GetActed(10103)"), "0");

    // The chosen skill is shared by all buttons, so the event has to refresh both: choosing one
    // must take the mark off the other.
    run(R"(other = makeButton() UI.SkillBtnSetID(other, 0, 10205, 0)
           function OnUPDATE_SKILL_PRI() UI.SkillBtnUpdatePriSkill(button) UI.SkillBtnUpdatePriSkill(other) end)");
    widget("other").setPosition(centre + Vec2(100, 0));
    const auto both = [] { return look() + ", " + look("other"); };
    bindAndTap("0, 10204, 0");
    EXPECT_EQ(both(), "6000200009 chosen, 6000200010");
    tap(centre + Vec2(100, 0));
    EXPECT_EQ(both(), "6000200009, 6000200010 chosen");
    // A tap on the skill already chosen gives the choice up.
    tap(centre + Vec2(100, 0));
    EXPECT_EQ(both(), "6000200009, 6000200010");
    tap();
    // The choice was just made again; binding another skill to its button must clear it, or a
    // skill without a button would stay chosen.
    run("UI.SkillBtnSetID(button, 0, 10201, 0)");
    EXPECT_EQ(both(), "6000200003, 6000200010");
    EXPECT_EQ(SkillManager::getInstance().GetPriUseSkillTypeID(), 0);
    EXPECT_EQ(sent(), "");
}

TEST_F(SkillBar, TheFireStrikeGlowsWhileItIsReadyOrCharged) {
    run("UI.SkillBtnSetLieHuoAnim(button, 6007000230, 1) UI.SkillBtnSetID(button, 0, 10104, 0)");
    // Listening starts after the skill is bound, so that binding isn't part of the record.
    listen("UPDATE_SKILL_SHOW_LIEHUO");
    run("UI.SkillBtnSetCDTime(button, -1, 8000)");
    // Without the buff the first cooldown ends the glow with a 0. With it, the same cooldown no
    // longer does, and the 0 comes back only at the very end.
    addBuff(TestSkill::fireStrike);
    run("UI.SkillBtnSetCDTime(button, -1, 8000) UI.SkillBtnUpdateLieHuo(button, 1) "
        "UI.SkillBtnUpdateLieHuo(button, 2)");
    EXPECT_EQ(heard(),
              "UPDATE_SKILL_SHOW_LIEHUO(0) UPDATE_SKILL_SHOW_LIEHUO(1) UPDATE_SKILL_SHOW_LIEHUO(1) "
              "UPDATE_SKILL_SHOW_LIEHUO(0)");
}

TEST_F(SkillBar, TheWheelTurnsBetweenItsPagesAndHandsOnTaps) {
    buildWheel(135);
    const std::string first = "note(" + value("button") + ")", second = "note(" + value("other") + ")";
    const struct {
        float from, to, rotation;
        std::string outcome;
    } steps[] = {
        {135, 135, 0, first}, {135, 140, 0, first}, {135, 155, 0, first},
        {135, 95, 0, ""},     {135, 175, -135, ""}, {135, 135, -135, second},
        {135, 175, -135, ""}, {135, 95, 0, ""},     {170, 190, 0, ""},  // across the left horizontal
    };
    // A button that is taken along by a short drag stays under the finger, and counts as tapped.
    for (const auto& [from, to, rotation, outcome] : steps) {
        turn(from, to);
        // By then the wheel has finished swinging to its page.
        pass(0.6f);
        EXPECT_EQ(wheelRotation(), rotation) << from << " to " << to;
        // The buttons turn against the wheel, so their pictures stay upright.
        EXPECT_EQ(widget("button").getRotation(), -rotation) << from << " to " << to;
        EXPECT_EQ(heard(), outcome) << from << " to " << to;
    }
    // One point inside the inner radius of 100 and one point outside the outer one of 260; either
    // must leave the wheel alone.
    for (float distance : {99.f, 261.f}) {
        drag(onWheel(110, distance), onWheel(170, distance));
        pass(0.6f);
        EXPECT_EQ(wheelRotation(), 0) << "outside the ring, at " << distance;
    }

    // Only the buttons of the current page stay visible, here those of page 0.
    run("UI.TurntableUpdateBtn(wheel)");
    EXPECT_EQ(value("UI.WndGetVisible(button)") + value("UI.WndGetVisible(other)"), "truefalse");
}

TEST_F(SkillBar, TheWheelKeepsToItsFinger) {
    run("UI.SkillBtnSetLieHuoAnim(button, 6007000230, 1) UI.SkillBtnSetID(button, 0, 10104, 0)");
    buildWheel(90);
    // Adding the button to the wheel moves it to a new parent, which mustn't stop its animation;
    // look() would then add "(still)".
    EXPECT_EQ(look(), "6000200006 fire") << "it plays on";
    // Neither the window that holds the wheel nor the wheel itself may become its child, as the
    // tree would then contain itself. The rest of the test relies on the wheel being unchanged.
    run("UI.SkillBtnSetID(button, 0, 0, 0) UI.TurntableAddNode(wheel, frame) UI.TurntableAddNode(wheel, "
        "wheel)");

    input.touchBegan(1, onWheel(135));
    input.touchBegan(2, {200, 150});
    input.touchEnded(2, {200, 150});
    input.touchEnded(1, onWheel(135));
    EXPECT_EQ(heard(), "note(" + value("button") + ")") << "a finger elsewhere doesn't take the tap away";

    turn(135, 140);
    // This drops the tap of the short drag. No time passes before the next touches, so the wheel
    // is still swinging back.
    heard();
    run("below = makeButton() UI.WndSetZorder(below, -1)");
    widget("below").setPosition(centre);
    // The centre is about 484 from the corner, well outside the ring, so the touch must get
    // through to the button below.
    tap();
    EXPECT_EQ(heard(), "note(" + value("below") + ")") << "while it swings back, outside its ring";
    input.touchBegan(1, onWheel(135));  // and inside
    pass(0.6f);
    input.touchEnded(1, onWheel(135));
    EXPECT_EQ(heard(), "");

    turn(135, 175);
    pass(0.6f);
    // The page angle is 90 here and 135 in the other tests, yet page 1 lies at the same rotation.
    EXPECT_EQ(wheelRotation(), -135) << "whatever the turn, that is where page 1 lies";
    // Switching the wheel off puts it back to 0 at once, without a swing, and later turns are
    // ignored.
    run("UI.TurntableSetEnabled(wheel, false)");
    EXPECT_EQ(wheelRotation(), 0);
    turn(135, 175);
    pass(0.6f);
    EXPECT_EQ(widget<QXTurntable>("wheel").getCurPage(), 0);
}

TEST_F(SkillBar, TheWheelHandsOnEveryTapThoughFingersSlipAndOverlap) {
    buildWheel(135);
    run("third = makeButton() UI.TurntableAddNode(wheel, third)");
    widget("third").setPosition(onWheel(105) - Vec2(980, 0));
    const std::string first = "note(" + value("button") + ")", third = "note(" + value("third") + ")";
    // A slip of about 9 points, too short to turn the wheel.
    const Vec2 slip(6, 7);

    // The second round shows that the first leaves nothing behind that would swallow a tap.
    for (int tap = 0; tap < 2; ++tap) {
        input.touchBegan(1, onWheel(135));
        input.touchMoved(1, onWheel(135) + slip);
        EXPECT_EQ(wheelRotation(), 0);
        input.touchEnded(1, onWheel(135) + slip);
        EXPECT_EQ(heard(), first);
    }

    // Both fingers are down at once, and each tap must reach the button under its own finger, in
    // the order in which they are lifted.
    input.touchBegan(1, onWheel(135));
    input.touchBegan(2, onWheel(105));
    input.touchMoved(2, onWheel(105) + slip);
    input.touchEnded(1, onWheel(135));
    input.touchEnded(2, onWheel(105) + slip);
    EXPECT_EQ(heard(), first + " " + third);

    input.touchBegan(1, onWheel(135));
    input.touchCancelled(1);
    EXPECT_EQ(heard(), "") << "the phone took the finger for a gesture of its own";

    // One finger turns the wheel, and the other's tap doesn't stop it.
    input.touchBegan(1, onWheel(135));
    input.touchMoved(1, onWheel(155));
    // The wheel has turned by 20 degrees, which brings the third button from 105 to 125, so the
    // second finger goes there.
    input.touchBegan(2, onWheel(125));
    input.touchEnded(2, onWheel(125));
    EXPECT_EQ(heard(), third);
    EXPECT_FLOAT_EQ(wheelRotation(), -20);
    // The finger is lifted 20 degrees beyond its last move; the lifting point counts, and the 40
    // degrees in all change the page.
    input.touchEnded(1, onWheel(175));
    pass(0.6f);
    EXPECT_EQ(wheelRotation(), -135);
}

TEST_F(SkillBar, SlotsTellWhereTheirContentIsDropped) {
    run(R"(slot = UI.Nivra_SkillCtrlCreate(frame, "Slot", 6007000001, 6007000005, 6007000003, 738, 438)
           function dropped(handle, ...) note(handle == slot and "slot" or "?", ...) end
           UI.WndRegistScript(slot, 9, "dropped"))");
    const Vec2 place(700, 400);
    const auto dragged = [] {
        std::string pictures;
        // A dragged icon is known only by its place, among the pictures in the layers of the world
        // scene. The odd x of 500.5 makes it unlikely that another picture lies there.
        for (engine::Node* layer : widgets::Windows::getInstance().getWorldScene()->getChildren()) {
            for (engine::Node* child : layer->getChildren()) {
                auto* picture = dynamic_cast<QXUISprite*>(child);
                if (picture && picture->isVisible() && picture->getPosition() == Vec2(500.5f, 200))
                    pictures += picture->getPicName();
            }
        }
        return pictures;
    };
    // Kind 2 is stored as 1, and an item id of 0 becomes the empty content 0,0. An unknown skill
    // gets a substitute icon and no dragged picture, yet its drop is reported, as is that of the
    // empty content; skill 1 reports none. The drop gives whole numbers, 500 for 500.5.
    const struct {
        const char *content, *table, *icon, *dragged, *outcome;
    } cases[] = {
        {"0, 10201", "{iType=0 skillId=10201}", "6000200003", "6000200003", "note(slot,0,10201,500,200)"},
        {"2, 1001", "{iType=1 skillId=1001}", "6001001001", "6001001001", "note(slot,1,1001,500,200)"},
        {"0, 55555", "{iType=0 skillId=55555}", "6000100041", "", "note(slot,0,55555,500,200)"},
        {"0, 1", "{iType=0 skillId=1}", "empty", "", ""},
        {"1, 0", "{iType=0 skillId=0}", "empty", "", "note(slot,0,0,500,200)"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.content);
        EXPECT_EQ(value(std::string("UI.SkillCtrlSetSkill(slot, ") + one.content + ")"), "true");
        EXPECT_EQ(value("UI.SkillCtrlGetSkill(slot)"), one.table);
        EXPECT_EQ(look("slot"), one.icon);
        input.touchBegan(1, place);
        input.touchMoved(1, {500.5f, 200});
        EXPECT_EQ(dragged(), one.dragged);
        input.touchEnded(1, {500.5f, 200});
        // After the finger is lifted, no dragged picture may be left, so dragged() adds nothing
        // here.
        EXPECT_EQ(heard() + dragged(), one.outcome);
    }

    // The script reads the slot from within the event, so `seen` proves that the new content was
    // stored before the event went out.
    run("function readSlot() seen = UI.SkillCtrlGetSkill(slot) end");
    LuaEventManage::getInstance().Register("reader", LuaEvent::UPDATE_SKILL_UI, "readSlot");
    run("SYS.Skill_SetSkillIDWithKey(slot, 1, 1, 0)");
    expectValues({{"seen", "{iType=0 skillId=1}"},
                  {"UI.SkillCtrlGetSkill(slot)", "{iType=0 skillId=1}"},
                  {"SYS.Skill_GetSkillIDWithKey(1)", "{iType=0 skillId=1}"},
                  {"UI.SkillCtrlGetSkill(button)", "nil"},
                  {"UI.SkillCtrlSetGray(button, true)", "false"}});

    run("UI.SkillCtrlSetSkill(slot, 1, 1001) UI.WndSetCanRevMsg(slot, 0)");
    tap(place);
    EXPECT_EQ(heard() + value("UI.WndGetCanRevMsg(slot)"), "0");
    run("UI.SkillCtrlSetTouchEnable(slot, true)");
    input.touchBegan(1, place);
    input.touchMoved(1, {500.5f, 200});
    // The picture under the finger must go with its slot, and the lifting that follows must not
    // reach for either.
    widget("slot").removeFromParent();
    EXPECT_EQ(dragged(), "") << "the slot has gone under the finger";
    input.touchEnded(1, place);
}
