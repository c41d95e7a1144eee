/*
 * Touches pictures, colours and stretches them, and lets their pixels arrive late, then looks at
 * what scripts were told and what the stage shows. The tests on Taps share one picture whose touch
 * calls a script function; that function says a word, and heard() returns what was said since it
 * was last asked. Those on LatePictures ask for pictures from atlases that aren't loaded yet:
 * publish puts an atlas where the host can serve it, and until runs frames and the download
 * manager together until a condition holds. Much of what they check is that sizes, colours and
 * places set in the meantime outlast the arrival.
 */
#include "bindings/functions.h"
#include "engine/color_layer.h"
#include "engine/scroll_view.h"
#include "resource/down_load_manager.h"
#include "resource/ui_sprite_cache_manager.h"
#include "support/atlases.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/pictures/picture_sizes.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_sprite.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"
#include "window.h"

using engine::Vec2;

constexpr const char* emblem = "6005000001";  // 96 x 96

class Taps : public Window {
protected:
    // The picture is 96 wide about (100, 100), so it covers 52 to 148 both ways, and the points in
    // the tests are chosen by that. The touch function is set by name before it is defined, and a
    // test may define it anew later.
    Taps() {
        picture = add(QXUISprite::create(emblem), 100, 100);
        picture->RegisterHandle();
        picture->setTouchLua("tapped");
        LuaControl::GetInstance()->DoLuaDataInfo("function tapped(handle) say('tap') end");
    }

    // The reference keeps the picture alive while a test takes it from one parent and gives it to
    // another.
    engine::Ref<QXUISprite> picture;
};

TEST_F(Taps, CountAsPlayersMakeThem) {
    touch({{100, 100}});
    EXPECT_EQ(heard(), "tap");
    touch({{100, 100}});
    EXPECT_EQ(heard(), "") << "the second of a double tap";
    // After this pause the next touch is a new tap and no longer the second of a double tap.
    pass(0.6f);
    touch({{100, 100}, {300, 200}, {110, 100}});
    EXPECT_EQ(heard(), "tap") << "the finger left and came back";
    pass(0.6f);
    touch({{100, 100}, {200, 100}});
    EXPECT_EQ(heard(), "") << "a swipe";
    // The first finger stays down while the second one makes a whole touch, so both end on the
    // picture but only one tap is told.
    engine::Input::getInstance().touchBegan(1, {90, 100});
    touch({{110, 100}}, 2);
    engine::Input::getInstance().touchEnded(1, {90, 100});
    EXPECT_EQ(heard(), "tap") << "two fingers are one tap";
    pass(0.6f);
    touch({{160, 100}});
    EXPECT_EQ(heard(), "") << "beside it";
}

TEST_F(Taps, ReachWhatThePlayerSees) {
    auto* below = add(QXUISprite::create(emblem), 100, 100, -1);
    below->setTouchLua("below");
    LuaControl::GetInstance()->DoLuaDataInfo("function below() say('below') end");
    touch({{100, 100}});
    EXPECT_EQ(heard(), "tap") << "the picture in front takes it";

    auto* parent = add(engine::Node::create(), 0, 0);
    picture->removeFromParent();
    parent->addChild(picture);
    // The picture itself is still visible; only its parent is hidden, and the tap has to go on to
    // the one behind.
    parent->setVisible(false);
    pass(1);
    touch({{100, 100}});
    EXPECT_EQ(heard(), "below") << "in a hidden parent";

    parent->setVisible(true);
    picture->removeFromParent();
    auto* list = add(engine::ScrollView::create(), 250, 100);
    list->setContentSize({100, 100});
    list->addChild(picture);
    // The list covers 200 to 300 across and the picture, now centred at 200, covers 152 to 248. So
    // x = 220 lies in both, while 190 is on the picture but outside the list.
    picture->setPosition(0, 50);  // half of it lies left of the list
    pass(1);
    touch({{220, 100}});
    EXPECT_EQ(heard(), "tap");
    pass(1);
    touch({{190, 100}});
    EXPECT_EQ(heard(), "") << "where the list cuts it off";
}

TEST_F(Taps, MayEndTheWidgetAndItsWindow) {
    // A function for Lua is a plain function pointer, so the lambda can't capture anything and
    // needs a static variable to reach the window.
    static engine::Node* window = nullptr;
    window = add(engine::Node::create(), 0, 0);
    picture->removeFromParent();
    window->addChild(picture);
    // Once the test lets go of its reference, only the window holds the picture. Closing the
    // window from the tap then takes the widget away while its own touch is being handled.
    picture = nullptr;
    LuaControl::GetInstance()->RegFunc("close", [](lua_State*) {
        window->removeFromParent();
        return 0;
    });
    // Saying something after close() proves that the script function runs on to its end though its
    // widget has been removed.
    LuaControl::GetInstance()->DoLuaDataInfo("function tapped() close() say('closed') end");
    pass(0.1f);
    touch({{100, 100}});
    pass(0.1f);
    EXPECT_EQ(heard(), "closed");
    touch({{100, 100}});
    EXPECT_EQ(heard(), "");
}

TEST_F(Taps, APressedPictureGrowsAndAlwaysComesBack) {
    picture->SetTouchAction(true);
    engine::Input::getInstance().touchBegan(1, {100, 100});
    pass(0.2f);
    EXPECT_FLOAT_EQ(picture->getScaleX(), 1.2f);
    engine::Input::getInstance().touchEnded(1, {100, 100});
    // This touch follows at once and is the second of a double tap, which isn't told to the
    // script. The picture must shrink again all the same.
    touch({{100, 100}});
    pass(0.2f);
    EXPECT_FLOAT_EQ(picture->getScaleX(), 1) << "after a double tap";
    engine::Input::getInstance().touchBegan(1, {100, 100});
    engine::Input::getInstance().touchCancelled(1);
    pass(0.2f);
    EXPECT_FLOAT_EQ(picture->getScaleX(), 1) << "after a touch that was taken away";
}

TEST_F(Taps, BesideThePictureAreToldWhenSomebodyListens) {
    picture->setTouchOutsideLua("outside");
    LuaControl::GetInstance()->DoLuaDataInfo("function outside() say('outside') end");
    // Where the finger goes down decides: this touch begins beside the picture and ends on it, and
    // only the outside function is called. The next one begins on the picture and ends 22 pixels
    // past its edge at 148, and still counts as a tap.
    touch({{300, 200}, {100, 100}});
    EXPECT_EQ(heard(), "outside");
    touch({{100, 100}, {170, 100}});
    EXPECT_EQ(heard(), "tap");
}

TEST_F(Window, ColoursTurnAboutTheGreyAxis) {
    engine::Ref<engine::Texture> red = textureOf({"rr", "rr"});
    auto* sprite = add(ZVSpriteWithHue::create(), 10, 10);
    sprite->setTexture(red);
    // Two pixels scaled by 4 cover 8 about (10, 10), so the point that is read lies well inside.
    sprite->setScale(4);
    const auto color = [&] {
        stage.frame();
        return stage.pixel(10, 10);
    };
    sprite->InitHue();
    EXPECT_EQ(color(), engine::Color4(255, 0, 0, 255));
    // Three times 209 is 627, about a full turn, so red becomes green. It isn't exactly a third,
    // hence the small tolerance for the other two channels.
    sprite->setHue(209);  // a third of a turn
    EXPECT_GT(color().g, 250);
    EXPECT_LT(color().r + color().b, 8);
    // Half the light takes 255 to about 128, and the opacity of 128 over the black stage halves
    // that again to about 64.
    sprite->SetLight(0.5f);
    EXPECT_NEAR(color().g, 128, 3);
    sprite->setOpacity(128);
    EXPECT_NEAR(color().g, 64, 3);
    sprite->setOpacity(255);
    sprite->InitGray();
    EXPECT_EQ(color().g, color().r);
    // Leaving the grey brings back the hue and the light that were set before it, so green is at
    // 128 again and not at 255.
    sprite->BackGray();
    EXPECT_NEAR(color().g, 128, 3);
    // With hues forbidden, InitHue leads back to the picture's own red at full light.
    sprite->SetForbidenHue(true);
    sprite->InitHue();
    EXPECT_EQ(color(), engine::Color4(255, 0, 0, 255));
}

// The corners c, edges r and the middle g, each 2 pixels wide, on a frame of 7 x 6.
TEST_F(Window, AFrameRepeatsItsEdgesAndCutsTheLast) {
    engine::Ref<engine::Texture> corner = textureOf({"cc", "cc"}), edge = textureOf({"rb", "my"}),
                                 middle = textureOf({"gg", "gg"});
    for (int i = 0; i < 9; ++i) {
        // Of the nine pieces, counted row by row, 4 is the middle, the other even ones 0, 2, 6 and
        // 8 are the corners, and the odd ones the edges.
        engine::Texture* texture = i == 4 ? middle : i % 2 == 0 ? corner : edge;
        engine::FrameCache::getInstance().add("610000000" + std::to_string(i) + ".png",
                                              engine::Frame::create(texture, {0, 0, 2, 2}));
    }
    auto* frame = add(QXLuaScale9Sprite::create(), 1, 1);
    frame->loadPIR("6100000000");
    // The corners take 2 + 2 of the 7 across, which leaves 3: one whole edge picture and one
    // column of the next, shown as rbr. Downwards 6 - 4 = 2 is just one picture.
    frame->setSizeEx({7, 6});
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 0, 9, 8), (Letters{".........", ".ccrbrcc.", ".ccmymcc.", ".rbgggrb.",
                                                 ".mygggmy.", ".ccrbrcc.", ".ccmymcc.", "........."}));
    // Four by four is filled by the corners alone, so neither edges nor middle appear.
    frame->setSizeEx({4, 4});
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 0, 6, 6),
              (Letters{"......", ".cccc.", ".cccc.", ".cccc.", ".cccc.", "......"}));
}

TEST_F(Window, PackagedPicturesWaitForTheirPixels) {
    engine::Ref<QXTexture2D> texture = QXTexture2D::create();
    texture->doFreeStatus();
    engine::Ref<QXSpriteFrame> frame = QXSpriteFrame::createWithTexture(texture, {0, 0, 4, 4});
    engine::Ref<QXSprite> sprite = QXSprite::createWithSpriteFrame(frame);
    add(sprite.get(), 10, 10);
    // The size comes from the frame's rectangle and is known before the texture has any pixels.
    EXPECT_EQ(sprite->getContentSize(), (engine::Size{4, 4}));
    stage.frame();
    // The pixels go in first, then the texture is marked as ready and after it the frame. The
    // sprite was made before all this and has to notice by itself.
    texture->fill(*imageOf({"gggg", "gggg", "gggg", "gggg"}));
    texture->doSuccesStatus();
    frame->setLoadOK(true);
    stage.frame();
    stage.frame();
    EXPECT_EQ(shown(stage, 7, 7, 6, 1), Letters{"......"});
    EXPECT_EQ(shown(stage, 7, 8, 6, 1), Letters{".gggg."});
    EXPECT_FALSE(QXSprite::createWithSpriteFrame(nullptr));
    EXPECT_TRUE(QXSprite::create(""));
}

// Atlases that a server has, or hasn't.
class LatePictures : public Window {
protected:
    // An atlas consists of two files, the list of its pictures and the pixels, and both have to be
    // there before it can be loaded.
    void publish(const std::string& atlas) {
        engine::Files& files = engine::Files::getInstance();
        const std::string from = sourceFolder() + "/sandbox/data/rawImg/", to = host.host.path() + "rawImg/";
        files.makeDirectories(to);
        for (const char* ending : {".plist", ".pvr.ccz"}) {
            const auto bytes = files.readBytes(from + atlas + ending);
            files.write(to + atlas + ending, {bytes.begin(), bytes.end()});
        }
    }
    // Downloads move on only through the manager's update, so it is called before each look at the
    // condition. The seconds limit the waiting when the condition stays false.
    bool until(const std::function<bool()>& condition, double seconds = 20) {
        return framesUntil(
            [&] {
                DownLoadManager::sharedInstance().update(0.002f);
                return condition();
            },
            seconds);
    }

    AtlasHost host;
};

TEST_F(LatePictures, FitWhatWasAskedForBeforeTheyCame) {
    // The first five digits of a picture's name are its atlas: 6005000001 lies in 60050.
    for (const char* atlas : {"60001", "60029", "60050"}) publish(atlas);
    const engine::Size size{60, 40};

    auto* picture = add(QXUISprite::create(emblem, size), 40, 200);
    picture->setGray(true);
    auto* tinted = add(QXUISprite::create(emblem), 120, 200);
    tinted->setSize(size);
    tinted->setColor({255, 0, 0});
    tinted->setAnchorPoint({0, 0});
    auto* bar = add(QXNormalLuaProgress::create(emblem, "0", 60, 40, 1), 40, 140);
    bar->SetProgressPercent(1, 2);
    auto* frame = add(QXLuaScale9Sprite::create(), 90, 110);
    frame->loadPIR("6000100064");
    frame->setSizeEx(size);
    frame->SetGray(true);
    auto* page = add(QXStretchScale9Sprite::create(), 200, 140);
    page->loadPIR("6002900021");
    page->setContentSize(size);
    auto* button = add(QXNormalButton::CreateByPIR("6002900022"), 80, 60);
    auto* box = add(QXNormalCheckBox::create(), 200, 60);
    box->LoadByPIR("6002900017", "6002900019", "6002900020", "6002900020", "6002900020");
    struct Place {
        const char* name;
        int x, y;
    };
    // One point on each widget that must be black before the atlases come and coloured afterwards.
    // The bar, for example, covers 10 to 70 and is half full, so 25 lies in its full half and 55,
    // read further down, in the empty one.
    const Place places[] = {{"picture", 40, 200}, {"tinted", 150, 220}, {"bar", 25, 140}, {"frame", 92, 130},
                            {"page", 200, 140},   {"button", 80, 74},   {"box", 200, 70}};
    stage.frame();
    for (const Place& place : places)
        EXPECT_EQ(stage.pixel(place.x, place.y), engine::Color4(0, 0, 0, 255)) << place.name;

    // One picture from each of the three atlases stands for its whole atlas.
    ASSERT_TRUE(until([] {
        return engine::FrameCache::getInstance().find("6005000001.png") &&
               engine::FrameCache::getInstance().find("6000100064.png") &&
               engine::FrameCache::getInstance().find("6002900022.png");
    }));
    stage.frame();
    for (const Place& place : places)
        EXPECT_NE(stage.pixel(place.x, place.y), engine::Color4(0, 0, 0, 255)) << place.name;

    // The picture stays centred at (40, 200) with the size it was asked for, so its corner is at
    // 40 - 30 and 200 - 20. The tinted one is anchored at its corner and begins at its position.
    EXPECT_EQ(picture->getBoundingBox(), engine::Rect(10, 180, 60, 40));
    EXPECT_EQ(stage.pixel(40, 200).r, stage.pixel(40, 200).b) << "still grey";
    EXPECT_EQ(tinted->getBoundingBox(), engine::Rect(120, 200, 60, 40));
    EXPECT_EQ(stage.pixel(150, 220).g, 0) << "still red";
    EXPECT_EQ(stage.pixel(55, 140), engine::Color4(0, 0, 0, 255)) << "the empty half of the bar";
    EXPECT_EQ(frame->getContentSize(), size);
    EXPECT_EQ(stage.pixel(92, 130).r, stage.pixel(92, 130).b) << "still grey";
    EXPECT_EQ(page->getContentSize(), size);
    EXPECT_EQ(button->getContentSize(), (engine::Size{120, 40}));
    EXPECT_EQ(box->getContentSize(), (engine::Size{38, 38}));
}

TEST_F(LatePictures, LeaveTheOldOneAsItIsUntilTheyCome) {
    engine::FrameCache::getInstance().add("7000000001.png",
                                          engine::Frame::create(textureOf({"gg", "gg"}), {0, 0, 2, 2}));
    publish("60050");
    for (const bool isListed : {false, true}) {
        // The round without the list has to come first, because nothing in the test takes the
        // sizes back once they are read.
        if (isListed) widgets::readPictureSizes(sourceFolder() + "/sandbox/web/update/picinfo.txt");
        auto* picture = add(QXUISprite::create("7000000001", {20, 20}), isListed ? 200 : 100, 100);
        picture->loadPIR(emblem, {70, 70});
        // This size comes after the first request and before the second one for the same picture,
        // and it is the one that holds in the end, not 70 x 70 or 80 x 80.
        picture->setSize({48, 24});
        picture->loadPIR(emblem, {80, 80});
        // A listed picture answers with its coming width of 96 at once; otherwise the old
        // picture's 2 is all that is known.
        EXPECT_EQ(picture->getContentSize().width, isListed ? 96 : 2);
        picture->setTag(isListed);
    }
    stage.frame();
    // The old picture is still drawn 20 wide, up to x + 10. From x + 8 on that gives two green
    // columns and two black ones.
    for (const int x : {100, 200}) EXPECT_EQ(shown(stage, x + 8, 100, 4, 1), Letters{"gg.."});
    ASSERT_TRUE(until([] { return engine::FrameCache::getInstance().find("6005000001.png"); }));
    for (const int tag : {0, 1})
        EXPECT_EQ(stage.scene->getChildByTag(tag)->getBoundingBox().size, engine::Size(48, 24));
}

TEST_F(LatePictures, KeepTheirCornerWhenAScriptSizesThem) {
    engine::FrameCache::getInstance().add("7000000001.png",
                                          engine::Frame::create(textureOf({"gg", "gg"}), {0, 0, 2, 2}));
    publish("60050");
    RegistLuaLumethUI();
    script_luac& script = *LuaControl::GetInstance();
    QXListNode* holder = add(QXListNode::create(), 0, 0);
    holder->setContentSize({320, 240});
    // With QX_UI behind the global table, the script can call ImageCreate and the others by their
    // bare names.
    script.DoLuaDataInfo("setmetatable(_G, {__index = QX_UI}) emblem, holder = '6005000001', " +
                         std::to_string(holder->RegisterHandle()));
    for (const bool isListed : {false, true}) {
        if (isListed) widgets::readPictureSizes(sourceFolder() + "/sandbox/web/update/picinfo.txt");
        // Three ways to the same place: created there, moved there after sizing, and given another
        // picture before sizing and moving. Without the list the width can't be told yet, so the
        // script reads 0 although it set 300.
        script.DoLuaDataInfo(R"(
            new, moved = ImageCreate(holder, '', emblem, 10, 20), ImageCreate(holder, '', emblem)
            replaced = ImageCreate(holder, '', '7000000001')
            ImageSetImageID(replaced, emblem)
            for _, picture in ipairs({new, moved, replaced}) do WndSetSize(picture, 300, 200) end
            for _, picture in ipairs({moved, replaced}) do WndSetPostion(picture, 10, 20) end
            say(WndGetSize(new).width))");
        EXPECT_EQ(heard(), isListed ? "300" : "0");
    }
    ASSERT_TRUE(until([] { return engine::FrameCache::getInstance().find("6005000001.png"); }));
    ASSERT_EQ(holder->getChildrenCount(), 6u);
    for (size_t i = 0; i < 6; ++i) {
        const engine::Rect box = holder->getChildren()[i]->getBoundingBox();
        // The corner's distance from (10, 20) and the size's from (300, 200) are added, so one
        // check covers both.
        EXPECT_LT(box.origin.distance({10, 20}) + Vec2(box.size).distance({300, 200}), 0.01f) << i;
    }
}

TEST_F(LatePictures, GiveAButtonTheirSizeUnlessItGotOneMeanwhile) {
    publish("60029");
    const auto changeOf = [&](const char* picture) {
        auto* button = add(QXNormalButton::create(), 100, 100);
        button->setSizeFollowsPicture(false);  // as the scripts' buttons
        button->setBtnContentSize({100, 40});
        button->loadTextureWithPic(picture, picture, picture);
        return button;
    };
    QXNormalButton *late = changeOf("6002900022"), *sized = changeOf("6002900022");
    // A size set after the request wins over the picture's own 120 x 40. The size set before the
    // request, 100 x 40, gives way to it when the picture arrives.
    sized->setBtnContentSize({50, 50});
    ASSERT_TRUE(until([] { return engine::FrameCache::getInstance().find("6002900022.png"); }));
    EXPECT_EQ(late->getContentSize(), engine::Size(120, 40));
    EXPECT_EQ(sized->getContentSize(), engine::Size(50, 50));
    EXPECT_EQ(changeOf("6002900022")->getContentSize(), engine::Size(120, 40)) << "pictures that are there";
}

TEST_F(LatePictures, MayNeverCome) {
    auto* picture = add(QXUISprite::create(emblem, {60, 40}), 40, 200);
    auto* button = add(QXNormalButton::CreateByPIR("6002900022"), 80, 60);
    button->SetBtnText("OK");
    int pressed = 0;
    button->setTouchCallback(
        [&](engine::Control*, engine::TouchEvent event) { pressed += event == engine::TouchEvent::ended; });
    // More than one request shows that a missing atlas is asked for again; three seconds are the
    // limit for that.
    until([&] { return host.requestsFor("/rawImg/60050.plist") > 1; }, 3);
    touch({{80, 60}});
    EXPECT_EQ(pressed, 1) << "its text can be pressed";
    EXPECT_EQ(picture->getPosition(), Vec2(40, 200));

    // One that is gone before its atlas comes.
    picture->removeFromParent();
    publish("60050");
    pass(1);
    // The condition can't come true, so this just runs half a second of downloads, in which the
    // atlas may arrive for a picture that was removed.
    until([] { return false; }, 0.5);
}
