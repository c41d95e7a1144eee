// Pictures and animations from a resource package, in a script's window.
#include "engine/files.h"
#include "lua/script.h"
#include "resource/zpk_data.h"
#include "resource/zq_animation_cache.h"
#include "support/frames.h"
#include "support/packages.h"
#include "support/temporary_folder.h"
#include "widgets/pictures/c_lua_node.h"
#include "widgets/pictures/zv_lua_scale9_sprite.h"

using testing::ElementsAre;

namespace {

// Nine frames of one pixel each: r g b, c m y, w r g.
class PackageWidgets : public testing::Test {
protected:
    // The package file has to be in the device's folder before the elements are asked for, and the
    // constructor returns only after waiting for the package to be ready.
    PackageWidgets() : stage(16, 16) {
        engine::Files& files = engine::Files::getInstance();
        files.setWritablePath(device.path());
        files.setPackagedPath(device.path());
        std::vector<FrameRow> rows;
        // Frame i has the key 1001 + i and lies at column i % 3, row i / 3 of the picture; frame
        // 5, for example, is the y at (2, 1).
        for (int i = 0; i < 9; ++i) rows.push_back({1001 + i, i % 3, i / 3, 1, 1, {}, {}, {}, 1, {}});
        const Bytes file = packageOf(rows, pictureOf({"rgb.", "cmy.", "wrg.", "...."}), record);
        files.makeDirectories(device.path() + "resource1/");
        files.write(device.path() + "resource1/4711.zpk", file.data(), file.size());
        ZQAnimationCache::getInstance().init();
        package = std::make_unique<CZPKData>(record);
        for (const FrameRow& row : rows) package->newZPKDataElement({row.key, 9, 1, 1});
        package->doWork();
        framesUntil([this] { return package->isStatusOK(); });
        package->getPublicTexture2D(3, false)->setSmooth(false);
    }
    // The body of the destructor runs before the members go, so the cache's thread is told to end
    // while package and folder still exist.
    ~PackageWidgets() override { ZQAnimationCache::getInstance().SetThreadEnd(); }

    TemporaryFolder device;
    stuZPKDBSaveResMD5 record;
    std::unique_ptr<CZPKData> package;
    Stage stage;
};

}  // namespace

TEST_F(PackageWidgets, AFrameOfNinePiecesRepeatsItsEdges) {
    auto* frame = ZVLuaScale9Sprite::create();
    stage.scene->addChild(frame);
    frame->setSize({4, 4});
    frame->loadZPK("1001");
    frame->loadZPK("77");  // an unknown name while the other one loads
    stage.frame();
    frame->loadZPK("1001");
    stage.frames(2);
    // The corners keep their pixel while edges and middle repeat to fill 4 x 4. At 3 x 2 there is
    // no room between the corner rows, so the middle row disappears.
    EXPECT_THAT(shown(stage, 0, 0, 5, 4), ElementsAre("rggb.", "cmmy.", "cmmy.", "wrrg."));
    frame->setSize({3, 2});
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 4, 2), ElementsAre("rgb.", "wrg."));
}

TEST_F(PackageWidgets, AnimationsPlayAndAnswerTaps) {
    auto* node = CLuaNode::create();
    stage.scene->addChild(node);
    node->setAnchorPoint({0, 0});
    node->setSize({8, 8});
    int ended = 0;
    node->addEventPlayOver([&ended](engine::Node*) { ++ended; });
    // Two passes of nine frames at 100 milliseconds take 1.8 seconds. At 0.51 frame 5 is shown, a
    // y; at 1.41 it is frame 5 of the second pass; at 1.91 the end has been told, once.
    node->loadZPK("1001", 2, 100);
    auto color = [&] {
        stage.frame(0);
        return shown(stage, 4, 4, 1, 1)[0];
    };
    EXPECT_EQ(color(), "r");
    stage.frame(0.11f);
    EXPECT_EQ(color(), "g");
    stage.frame(0.4f);
    EXPECT_EQ(color(), "y") << "a long frame passes several";
    stage.frame(0.9f);
    EXPECT_EQ(color(), "y");
    EXPECT_EQ(ended, 0);
    stage.frame(0.5f);
    EXPECT_EQ(color(), "y") << "the last one shown stays";
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(node->getPixelColor({0, 0}), engine::Color4(255, 255, 0, 255));

    LuaControl::GetInstance()->DoLuaDataInfo("taps = 0  function tapped(node) taps = taps + 1 end");
    LuaControl::GetInstance()->DoLuaDataInfo("function count() return taps end");
    stage.tap(4, 4);
    node->setTouchLua("tapped");
    stage.tap(4, 4);
    stage.tap(12, 12);
    node->setVisible(false);
    stage.tap(4, 4);
    // Of four taps one counts: the first came before the function was set, the third lies outside
    // the 8 x 8 node, and the fourth met a hidden one.
    EXPECT_EQ(LuaControl::GetInstance()->CallFunc("count", ""), 1);
    node->loadZPK("9", 1, 100);
    EXPECT_FALSE(node->isVisible());
}
