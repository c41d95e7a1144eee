// Windows and the dialogs that servers lay out in them, buttons, the spotlight and the notice boards.
#include <random>

#include "widgets/controls/qx_button_ex.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/qx_flash_man_layer.h"
#include "widgets/game.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/notices/qx_hori_flash_msg_board_ui.h"
#include "widgets/notices/qx_horizontal_msg_board_ui.h"
#include "widgets/notices/qx_vertical_msg_board_ui.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"
#include "widgets/texts/qx_rich_text.h"
#include "window.h"

using engine::Size;
using engine::Vec2;

constexpr const char *emblem = "6005000001", *plate = "6005200010";  // 96 x 96 and 100 x 40

// Those that are seen, in the order of their parents' children.
template <class T>
static std::vector<T*> findAll(engine::Node& root) {
    // A hidden node yields nothing, and neither does anything beneath it, so a widget under an
    // invisible parent isn't found. The search also stops at the first match on each branch: a T
    // inside another T isn't listed.
    std::vector<T*> found;
    if (!root.isVisible()) return found;
    if (auto* self = dynamic_cast<T*>(&root)) return {self};
    for (engine::Node* child : root.getChildren()) {
        for (T* each : findAll<T>(*child)) found.push_back(each);
    }
    return found;
}

// The sprite laid under the windows reaches over the stage and says "below:", which makes a touch
// that a window lets pass audible. A touch is then judged by two things: the words collected from
// the scripts, and whether a node named "W" is still in the scene.
class Windows : public Window {
protected:
    Windows() {
        overhear({"inside", "outside", "below"});
        add(QXUISprite::create(emblem, {640, 480}), 160, 120)->setTouchLua("below");
    }
    // With a frame from (100, 100) to (200, 200).
    static QXLayer* open() {
        QXLayer* window = openScriptWindow("W");
        auto* frame = QXLuaScale9Sprite::create();
        frame->setSize({100, 100});
        frame->setPosition(100, 100);
        frame->joinWindow(*window, "frame");
        window->setMainFrame(frame);
        window->SetLayerLClickEvent("inside");
        window->FlashOpen();
        return window;
    }
    // The search goes by name, so another window opened as "W" counts just as well as the one that
    // a test opened first.
    bool isOpen() const { return stage.scene->getChildByName("W"); }
};

// Each case opens a window, changes it, and sends one finger along the way. The frame spans 100 to
// 200 both ways, so (150, 150) lies in it and (20, 20) beside it. The first two cases show that
// the place where the finger goes down decides, not the place where it lifts: from in to out says
// "inside:", from out to in says "outside:" and closes.
TEST_F(Windows, DecideWhatATouchDoes) {
    const Vec2 in{150, 150}, out{20, 20};
    const struct {
        const char* name;
        std::function<void(QXLayer&)> change;
        std::vector<Vec2> way;
        const char* said;
        bool staysOpen;
    } cases[] = {
        {"leaving the frame", [](QXLayer&) {}, {in, out}, "inside:", true},
        {"beside it", [](QXLayer& w) { w.SetLayerLClickOutEvent("outside"); }, {out, in}, "outside:", false},
        {"not closing", [](QXLayer& w) { w.SetTouchOutsideClose(false); }, {out}, "below:", true},
        {"taking all", [](QXLayer& w) { w.SetDepriveAllTouch(true); }, {out}, "", true},
        {"letting through", [](QXLayer& w) { w.SetTouchThrough(true); }, {in}, "below:", true},
        {"forgotten",
         [](QXLayer& w) { CppLua::getInstance().DelLayerNode(w.GetLayerID()); },
         {in},
         "",
         false},
        {"without its frame", [](QXLayer& w) { w.getMainFrame()->removeFromParent(); }, {in}, "below:", true},
        {"on a touch node",
         [](QXLayer& w) {
             // The arguments after the sprite are order 0 and tag 7. The sprite stays at the
             // window's origin, where its 96 x 96 cover (20, 20). As a touch node it makes that
             // place count as inside, though it is beside the frame.
             w.addChild(QXUISprite::create(emblem), 0, 7);
             w.AddTouchNode(w.getChildByTag(7));
         },
         {out},
         "inside:",
         true},
        {"after a touch that it let pass",
         [&](QXLayer& w) {
             // This case sends a touch of its own before the one in the table. The first passes
             // through and says "below:", the second must still reach the window, hence both words
             // in one answer.
             w.SetTouchOutsideClose(false);
             touch({out});
         },
         {in},
         "below: inside:",
         true},
    };
    for (const auto& each : cases) {
        pass(1);
        each.change(*open());
        touch(each.way);
        // Reading the words also empties the collection, so nothing said in one case leaks into
        // the next.
        EXPECT_EQ(heard(), each.said) << each.name;
        EXPECT_EQ(isOpen(), each.staysOpen) << each.name;
    }
}

// A window has to remember which finger it took. In the first half the second finger goes down
// outside and is let through, and the first must still click when it lifts.
TEST_F(Windows, TellTheirFingersApart) {
    const Vec2 in{150, 150}, out{20, 20};
    open()->SetTouchOutsideClose(false);
    input.touchBegan(1, in);
    input.touchBegan(2, out);  // as on the joystick
    input.touchEnded(1, in);
    EXPECT_EQ(heard(), "inside:");
    // Cancelled rather than ended, so that the sprite below says nothing. The check for silence
    // further down would catch a word left over from here.
    input.touchCancelled(2);

    open();
    input.touchBegan(1, out);
    input.touchBegan(2, in);
    // The finger that went down outside closes the window when it lifts, although another one
    // still rests inside. That other finger never lifts here, so "inside:" must not be heard.
    input.touchEnded(1, out);
    EXPECT_EQ(heard(), "");
    EXPECT_FALSE(isOpen());
}

// The tip is opened after the first window and then raised to 6000. The next window still gets the
// first one's order plus 1, not 6001, so a window as high as a tip is passed over when the top
// order is sought.
TEST_F(Windows, LieAboveTheOthersButNotAboveTips) {
    const int order = open()->getOrder();
    openScriptWindow("Tip")->setOrder(6000);
    EXPECT_EQ(openScriptWindow("Next")->getOrder(), order + 1);
}

// The window is closed while a finger is down on it, and a frame runs before the finger lifts. The
// end of that touch must neither reach the window that is gone nor click.
TEST_F(Windows, CloseUnderTheFingerAndAfterTheirFlash) {
    open();
    input.touchBegan(1, {150, 150});
    G_CloseLuaFile("W");
    stage.frame();
    input.touchEnded(1, {150, 150});
    EXPECT_EQ(heard(), "");

    // The function returns 0 because it leaves no results for Lua. It can do without captures only
    // because open() is static.
    LuaControl::GetInstance()->RegFunc("reopen", [](lua_State*) { return open(), 0; });
    open()->SetLayerLClickOutEvent("reopen");
    touch({{20, 20}});
    ASSERT_TRUE(isOpen()) << "the old window doesn't close the new one of its name";

    QXLayer* window = CppLua::getInstance().GetUsedLayer("W");
    window->SetOpenFlash(true);
    // With the flash on, closing takes time: after 0.1 s the window is still in the scene with its
    // frame shrunk to about 0.4, and after 0.2 s it is gone. The pointer must not be used after
    // that second frame.
    window->TrueClose();
    stage.frame(0.1f);
    EXPECT_TRUE(isOpen() && window->IsPlayFlash());
    EXPECT_NEAR(window->getMainFrame()->getScale(), 0.4f, 0.01f);
    stage.frame(0.1f);
    EXPECT_FALSE(isOpen());
}

// Places in the layout count from the upper left corner with y downwards, while the stage counts y
// upwards. The frame is centred on the stage and then shifted: x is (320 - 200) / 2 + 10 = 70, y
// is (240 - 100) / 2 - 20 = 50, so its upper edge is at 150.
TEST_F(Windows, ShowTheDialogThatAServerLaysOut) {
    QXLayer* window = open();
    const std::string layout =
        "[FramePosSize=10,20,200,100][NPCImage=6005000001,2,3][ListFrame=100,10,90,80,5,255]"
        "[RichText=18,#FF0000,80,0,0,4,2,一][RichText=18,#FF0000,80,0,0,4,30,二</"
        "n>三][RichText=18,#FF0000,80,0,0,0,0,a,b]";
    auto build = [&](const std::string& text) {
        window->SetNpcUISet(text);
        window->CreateNPCUI();
        stage.frame();
    };
    build(layout);
    // Building the same layout again must replace the first result. If it added to it, two lists
    // would be found below.
    build(layout);
    EXPECT_EQ(window->getMainFrame()->getBoundingBox(), engine::Rect(70, 50, 200, 100));
    ASSERT_EQ(findAll<QXScrollFrame>(*window).size(), 1u);
    QXScrollFrame* list = findAll<QXScrollFrame>(*window)[0];
    // The picture's upper left corner is 2 to the right of the frame's and 3 below it: 70 + 2 = 72
    // and 150 - 3 = 147. The list follows in the same way, with 70 + 100 = 170 and 150 - 10 = 140.
    EXPECT_EQ(findAll<QXUISprite>(*window)[0]->toWorld({0, 96}), Vec2(72, 147));
    EXPECT_EQ(list->toWorld({0, 80}), Vec2(170, 140));
    const auto texts = findAll<QxRichText>(*window);
    // The layout names three texts, but the one with a comma in its words isn't shown.
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_EQ(list->GetItemCount(), 1);
    // Both texts share one item of the list, and it is as high as the second text, not as the two
    // together.
    EXPECT_EQ(list->GetItemSize().height, texts[1]->getContentSize().height);
    // Texts are placed from the list's corner at (170, 140), not from the frame's: 170 + 4 = 174,
    // then 140 - 2 = 138 for the first and 140 - 30 = 110 for the second.
    EXPECT_EQ(texts[0]->toWorld({}), Vec2(174, 138));
    EXPECT_EQ(texts[1]->toWorld({}), Vec2(174, 110));

    // A list with too few numbers and no closing bracket isn't made, and a text without a list is
    // dropped. The picture between them still appears.
    build("[RichText=18,#FF0000,80,0,0,4,2,no list] words [NPCImage=6005000001,2,3][ListFrame=1,2,3");
    EXPECT_EQ(findAll<QXUISprite>(*window).size(), 1u);
    EXPECT_TRUE(findAll<QXScrollFrame>(*window).empty() && window->getTouchNodeVec().empty());

    // The fixed seed repeats the same sequence of throws in each run. Nothing is expected of the
    // damaged layouts except that building and drawing them comes to an end without a crash. Three
    // replacements take away at most six characters, so the size used as a divisor never gets to
    // zero.
    std::mt19937 dice(1);
    const char* nonsense[] = {"[", "]", ",", "-", "2147483647", "<", "\xff", ""};
    for (int i = 0; i < 150; ++i) {
        std::string damaged = layout;
        for (int n = 0; n < 3; ++n)
            damaged.replace(dice() % damaged.size(), dice() % 3, nonsense[dice() % 8]);
        build(damaged);
    }
}

// The fixture is itself the game that buttons call. Its answers go into the same collection as the
// scripts' words, so their order shows who was called first.
class Buttons : public Window, public widgets::Game {
protected:
    Buttons() {
        overhear({"click"});
        button->RegisterHandle();
        button->SetLuaClickEvent("click");
    }
    void useBagItem(int64_t serial) override { said() += "use" + std::to_string(serial); }
    void dropBagItem(int64_t serial) override { said() += "drop" + std::to_string(serial); }
    void useBagItemOfType(int type, uint32_t other) override {
        // Type and other are added up, so 1000 and 2 are heard as "type1002".
        said() += "type" + std::to_string(type + other);
    }

    // Made before the constructor's body runs, which already uses it. With its 100 x 40 around
    // (100, 100) it covers 50 to 150 across and 80 to 120 upwards.
    QXNormalButton* button = add(QXNormalButton::CreateByPIR(plate), 100, 100);
};

TEST_F(Buttons, ClickOnceInHalfASecondUnlessTheyWereCarried) {
    // The pauses add up. The touch after 0.4 s is refused, and the one 0.2 s later comes 0.6 s
    // after the click that counted. It is accepted, so a refused touch doesn't start the half
    // second anew.
    for (const auto& [pause, said] : {std::pair{0.f, "click:"}, {0.4f, ""}, {0.2f, "click:"}}) {
        pass(pause);
        touch({{100, 100}});
        EXPECT_EQ(heard(), said) << pause;
    }
    button->SetCanCarry(true);
    // How long the finger rests before it moves decides: after 0.2 s the button stays and clicks,
    // after 0.3 s it goes along by (10, 5) and doesn't click. The longer rest comes last because
    // it leaves the button in another place.
    for (const float rest : {0.2f, 0.3f}) {
        pass(1);
        input.touchBegan(1, {100, 100});
        pass(rest);
        input.touchMoved(1, {110, 105});
        input.touchEnded(1, {110, 105});
        EXPECT_EQ(heard(), rest < 0.25f ? "click:" : "");
        EXPECT_EQ(button->getPosition(), rest < 0.25f ? Vec2(100, 100) : Vec2(110, 105));
    }
    button->loadTextureWithPic("12345", emblem, emblem);
    button->loadTextureWithPic(emblem, "6005099999", emblem);
    EXPECT_EQ(button->getContentSize(), Size(100, 40)) << "without all three pictures it keeps its own";
}

// The finger lifts at x = 250, well past the button's right edge at 150. No time passes between
// the two touches, so the first, which didn't click, must not hold up the second.
TEST_F(Buttons, ThatTellOfThePressClickWhereverTheFingerLifts) {
    overhear({"press"});
    touch({{100, 100}, {250, 100}});
    EXPECT_EQ(heard(), "");
    button->SetTouchBeginLua("press");
    touch({{100, 100}, {250, 100}});
    EXPECT_EQ(heard(), "press: click:");
}

TEST_F(Buttons, DoWhatIsBoundToThemBeforeTheScriptHears) {
    widgets::setGame(*this);
    auto click = [&] {
        // A second is longer than the half second in which a further click is refused.
        pass(1);
        touch({{100, 100}});
        return heard();
    };
    button->SetBindUseItem(7, "QXBag.Discarded");
    EXPECT_EQ(click(), "drop7 click:");
    button->SetBindUseItem(8, "QXNPCSellDBUI.ItemUse");
    EXPECT_EQ(click(), "use8 click:");
    // This name leads to neither using nor dropping item 8, so the type set next decides what is
    // done.
    button->SetBindUseItem(8, "Other.ItemUse");
    button->SetUseItemType(1000, 2);
    EXPECT_EQ(click(), "type1002 click:");
    button->SetUseItemType(0, 0);
    // With this name as the click script, the button drops the item whose serial is its node
    // value, here 9. "click:" is no longer heard because its script has been replaced.
    button->SetLuaClickEvent("QXHorseUI.BtnPutBag");
    CppLua::getInstance().SetNodeValue(button, 9);
    EXPECT_EQ(click(), "drop9");
}

// A phone's allocator puts a tag into the top byte. These addresses are never followed.
TEST_F(Window, WidgetsAtTaggedAddressesAreFoundByTheKeysThatScriptsHold) {
    CppLua& widgets = CppLua::getInstance();
    auto at = [](uint64_t address) { return reinterpret_cast<engine::Object*>(address); };
    const auto neighbours = {at(0xb400'7fff'1234'5600), at(0xb400'7fff'1234'5610)};
    for (engine::Object* widget : neighbours) widgets.SetNodeType(widget, ENT_LABEL);
    for (engine::Object* widget : neighbours) {
        // Scripts hold the key as a double, which has 53 bits for the digits. Near 2^63 doubles
        // are 2048 apart, so these two addresses, only 16 apart, would become the same number if
        // they were converted as they are.
        const double inScript = CppLua::keyOf(widget);
        EXPECT_EQ(widgets.findByKey(inScript), widget);
        EXPECT_EQ(widgets.findByKey(inScript + 8), nullptr);
        // Once cleared, a widget's key finds nothing, while its neighbour is still found in the
        // next round.
        widgets.ClearNodeValueType(widget);
        EXPECT_EQ(widgets.findByKey(inScript), nullptr);
    }
}

TEST_F(Window, RadioButtonsAreStackedAndFollowTheirLinks) {
    overhear({"change"});
    QXListNode* layer = add(QXListNode::create(), 0, 0);
    layer->setContentSize({320, 240});
    QXRadioButtonGroup* group = add(QXRadioButtonGroup::create(), 0, 0);
    group->SetLayerNode(layer);
    CppLua::getInstance().SetNodeTouchLua(group, 0, "change");
    std::vector<QXRadioButton*> radios;
    for (int i = 0; i < 4; ++i)
        radios.push_back(group->AddOneRadio(plate, plate, plate, plate, plate, 0, i * 50, false));
    // Radios are placed by their upper left corner, counted down from the layer's top: 240 - 20 =
    // 220 for the middle of the first, then 50 lower for each. The third is therefore at y = 120,
    // where the touch goes.
    EXPECT_EQ(radios[0]->getPosition(), Vec2(50, 220));
    touch({{50, 120}});
    EXPECT_EQ(heard(), "change:2");
    // The chosen radio is raised to 4, the number of radios, and the others keep their index as
    // order.
    for (const auto& [i, order] : {std::pair{0, 0}, {1, 1}, {2, 4}, {3, 3}})
        EXPECT_EQ(radios[i]->getOrder(), order);

    QXUISprite* linked = add(QXUISprite::create(emblem), 250, 100);
    radios[1]->SetLinkNode(linked);
    // This is neither on the sprite, whose upper edge is at 148, nor where the radio was before it
    // was linked, at the left. It answers here only because it followed its link.
    touch({{250, 190}});
    EXPECT_EQ(heard(), "change:1");
    for (int i = 0; i < 20; ++i) {  // until another one has its address
        linked->removeFromParent();
        stage.frame();
        linked = add(QXUISprite::create(emblem), 250, 100);
        // A new sprite may get the address of the one that was freed. The radio must not take it
        // for its old link, and one answer in the twenty rounds is enough to fail the check after
        // the loop.
        touch({{250, 100}});
    }
    EXPECT_EQ(heard(), "");
}

TEST_F(Window, APictureButtonCoolsDownAndIsDragged) {
    overhear({"press", "dropped"});
    QXButtonEx* button = add(QXButtonEx::create(emblem), 100, 100);
    button->setLuaClickEvent("press");
    button->setCDTimeMask("6005200031");
    button->setCDTime(10, 4);
    pass(3.9f);
    // Asked for while the first cooldown still runs, this doesn't prolong it: 4.1 s after the
    // start the button can be pressed again.
    button->runCDTime(8);
    touch({{100, 100}});
    EXPECT_EQ(heard(), "");
    pass(0.2f);
    EXPECT_NE(stage.pixel(60, 100), engine::Color4(0, 0, 0, 255));

    button->AddNodeEvent(add(QXUISprite::create(emblem), 250, 100), "dropped");
    touch({{100, 100}, {250, 100}});
    EXPECT_EQ(heard(), "press:0 dropped:");
    // Once the button moves with the finger, lifting over the other sprite no longer says
    // "dropped:", although (250, 120) still lies on it.
    button->setTouchMove(true);
    touch({{100, 100}, {250, 120}});
    EXPECT_EQ(heard(), "press:0 press:2");
    EXPECT_EQ(button->getPosition(), Vec2(250, 120));
    EXPECT_EQ(button->getOrder(), 0);
}

TEST_F(Window, AClipShowsItsChildrenInItsShapes) {
    QXClippingNode* clip = add(QXClippingNode::create(), 0, 0);
    auto* green = engine::Sprite::create(textureOf({"g"}));
    green->setScale(40);
    clip->addChild(green);
    auto row = [&] {
        stage.frame();
        return shown(stage, 0, 1, 10, 1)[0];
    };
    clip->setHoldSize({8, 8});
    // Setting a size replaces the one before, or eight pixels would show at the left. The added
    // shape is 3 wide from x = 5, which gives pixels 5 to 7.
    clip->setHoldSize({2, 4});
    clip->addHoldSize({5, 0}, {3, 4});
    EXPECT_EQ(row(), "gg...ggg..");
    clip->setInverted(true);
    EXPECT_EQ(row(), "..ggg...gg");
    clip->initStencil();
    EXPECT_EQ(row(), "gggggggggg");
}

TEST_F(Buttons, TheSpotlightLetsOneTouchThrough) {
    overhear({"arrived"});
    add(QXFlashManLayer::create(button, 255, 1, "arrived"), 0, 0, 9)->setName("light");
    pass(0.5f);
    // The light is still on its way, and this touch on the button is swallowed: only the arrival
    // is heard afterwards.
    touch({{100, 100}});
    pass(0.6f);
    EXPECT_EQ(heard(), "arrived:100,140");
    // The button's left edge is at 50. Just outside it the picture is as dark as far away, just
    // inside it is lit.
    EXPECT_EQ(stage.pixel(45, 100), stage.pixel(300, 200));
    EXPECT_NE(stage.pixel(55, 100), stage.pixel(300, 200));
    touch({{100, 100}});
    // Only the clock is moved, by more than the button's half second, and no frame runs. The layer
    // is thus still there for the second touch, and it is the layer, not the button, that keeps it
    // from clicking.
    base::setGameTime(base::gameTime() + 1000);
    touch({{100, 100}});
    EXPECT_EQ(heard(), "click:");
    pass(0.2f);
    EXPECT_FALSE(stage.scene->getChildByName("light"));

    add(QXFlashManLayer::create({60, 130}, {5, 5}, 255, 0, "arrived"), 0, 0, 9);
    pass(0.2f);
    EXPECT_EQ(heard(), "arrived:60,130");
    // All three touches lie on the button, and its last click is more than a second ago, so the
    // edge of the light alone decides: y = 111 and 93 are stopped, 95 goes through.
    touch({{70, 111}});
    touch({{70, 93}});
    EXPECT_EQ(heard(), "");
    touch({{70, 95}});
    EXPECT_EQ(heard(), "click:");
}

// The texts on a board from the top down, each with the height of its upper edge.
static std::string linesOn(engine::Node& board, bool withPlaces = false) {
    auto texts = findAll<QxRichText>(board);
    // Children come in the order of the tree, which needn't be that of their heights.
    std::sort(texts.begin(), texts.end(),
              [](auto* a, auto* b) { return a->getPositionY() > b->getPositionY(); });
    std::string all;
    for (const QxRichText* text : texts) {
        all += (all.empty() ? "" : " ") + text->getString();
        if (withPlaces) all += std::to_string(static_cast<int>(text->getPositionY()));
    }
    return all;
}

TEST_F(Window, NoticesTakeTheirTurns) {
    auto* board = add(QXHoriFlashMsgBoardUI::create(""), 160, 120);
    // No queue has the number 7, so this one never shows. The others go by queue first, whatever
    // the order they came in. A last argument of false puts "pushy" ahead of "second" in its own
    // queue, but not ahead of "urgent". Zero times still shows "late" once.
    board->runMsg("dropped", eMsgType(7), 1, 0, true);
    board->runMsg("late", MSG_QUEUE_THIRD, 0, 0, true);
    board->runMsg("urgent", MSG_QUEUE_FIRST, 2, 0, true);
    board->runMsg("second", MSG_QUEUE_SECOND, 1, 0, true);
    board->runMsg("pushy", MSG_QUEUE_SECOND, 1, 0, false);
    pass(1.5f);
    for (const char* expected : {"urgent", "urgent", "pushy", "second", "late", ""}) {
        EXPECT_EQ(linesOn(*board), expected);
        pass(3.1f);
    }

    auto* band = add(QXHorizontalMsgBoardUI::create(100, 30, "", 255), 160, 120);
    // A step of 200 is more than the 100 of the band and the 40 of the text together, so this one
    // is gone before the next is added.
    band->runMsg("<Size=40>一", MSG_QUEUE_THIRD, 1, 200, true);
    stage.frames(2);
    band->runMsg("一二", MSG_QUEUE_THIRD, 2, 2, true);  // 48 wide
    // The text has to cross the band and its own width, 100 + 48 = 148, at 2 a frame, which takes
    // 74 frames. It starts at the band's right edge, 210, and ends at 62, just out of sight on the
    // left.
    stage.frames(74);
    EXPECT_EQ(findAll<QxRichText>(*band).at(0)->toWorld({}).x, 110 - 48);
    // Shown twice, it needs two crossings of 74 frames. The band is still visible after 149 frames
    // and hidden after 150.
    stage.frames(75);
    EXPECT_TRUE(band->isVisible());
    stage.frame();
    EXPECT_FALSE(band->isVisible());
}

// Lines are 22 high.
TEST_F(Window, LinesMoveUpInThreeStyles) {
    using Board = QXVerticalMsgBoardUI;
    auto create = [&](int style, float wait, int speed, const std::vector<std::string>& texts) {
        Board* board = add(Board::create(200, 70, Board::centre, 3, 20), 0, 0);
        board->SetShowStyle(style);
        board->SetWaitTime(wait);
        board->SetMoveUpSpeed(speed);
        for (const std::string& text : texts) board->AddShowString(text);
        return board;
    };
    Board* board = create(Board::rising, 1, 15, {"a", "", "b"});
    // Each round adds up to the wait of 1 s and lifts the lines by 15. "b" comes in 22 below "a",
    // at 52 - 22 = 30, so the empty text takes up no line. A line goes once its upper edge would
    // pass the board's 70: "a" would be at 82 in the fourth round.
    for (const char* expected : {"a37", "a52 b30", "a67 b45", "b60", ""}) {
        board->UpdateShow(0.5f);
        board->UpdateShow(0.5f);
        EXPECT_EQ(linesOn(*board, true), expected);
    }
    EXPECT_FALSE(board->isVisible());

    board = create(Board::listed, 1, 0, {"a", "b", "c", "d", "e"});
    // Of the five texts the last three are seen, 22 apart from the top. Each further second
    // removes the uppermost and moves the rest up a line.
    for (const char* expected : {"c70 d48 e26", "d70 e48", "e70", ""}) {
        board->UpdateShow(1);
        EXPECT_EQ(linesOn(*board, true), expected);
    }

    board = create(Board::scrolling, 0, 0, {"a[+]2000", "b"});
    auto play = [&](int frames) {
        while (frames-- > 0) board->UpdateShow(0.1f), stage.frame(0.1f);
        return linesOn(*board, true);
    };
    // The "[+]2000" isn't part of what is shown. Lines scroll until "b" stands at 22, fully on the
    // board, and rest there: "a" is still seen after 10 frames, or 1 s, and gone after 21, while
    // "b" hasn't moved.
    EXPECT_EQ(play(3), "a25 b3");
    EXPECT_EQ(play(7), "a44 b22");
    EXPECT_EQ(play(11), "b22");
    EXPECT_EQ(play(200).find('b'), std::string::npos) << "blank lines push it out";
}
