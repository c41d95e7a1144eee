/*
 * Draws small letter pictures through frames and sprites and compares the pixels that come out. A
 * frame tells which part of a texture to take, whether it lies turned there and where it sits in
 * its untrimmed size; a sprite or sliced sprite brings it into the scene. shownAt2() puts a sprite
 * alone on the stage, runs a frame and reads the picture back. Pictures are written from the top
 * row down, while positions count from the lower left corner. The last test builds sprites on
 * other threads and fills their textures on the main one.
 */
#include "engine/sprite.h"

#include <atomic>
#include <thread>

#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/sliced_sprite.h"
#include "engine/texture_cache.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// An atlas with the same picture, yb over rg with an empty row above and an empty column on the right, once
// as it is and once turned.
const Letters atlas = {
    "yb......",  //
    "rg..ry..",  //
    "....gb..",  //
    "........",  //
};

// What is seen from (2, 2) on when a sprite's lower left corner lies there.
Letters shownAt2(Stage& stage, Sprite* sprite, int width = 4, int height = 4) {
    // Takes away the sprite of the call before, which would show through the empty pixels of this
    // one.
    stage.scene->removeAllChildren();
    sprite->setAnchorPoint({0, 0});
    sprite->setPosition(2, 2);
    stage.scene->addChild(sprite);
    stage.frame();
    return shown(stage, 2, 2, width, height);
}

}  // namespace

// The 2 by 2 picture sits in an untrimmed size of 3 by 3. The offset of -0.5 moves its centre from
// 1.5 to 1, so it covers 0 to 2, the lower left corner. The mesh at the end counts its vertices
// from the top of the 3 by 3 size and its UVs in texture pixels: the triangles 0 1 2 and 2 1 3
// make the left column, y over r, and the other two the g.
TEST(Frame, OfEveryFormatIsShownAsItWas) {
    Stage stage(8, 8);
    Ref<Texture> texture = textureOf(atlas);
    auto shownFrame = [&](int format, const std::string& entry) {
        Ref<Frame> frame = Frame::create(texture, PropertyList::parse("<dict>" + entry + "</dict>"), format);
        Ref<Sprite> sprite = Sprite::create(frame);
        EXPECT_EQ(sprite->getContentSize(), (Size{3, 3}));
        return shownAt2(stage, sprite);
    };
    auto whole = ElementsAre("....", "....", "yb..", "rg..");
    // This format has a key for each number. The original width of -3 must count as 3, which the
    // lambda checks by the content size.
    EXPECT_THAT(shownFrame(0,
                           "<key>x</key><integer>0</integer><key>y</key><integer>0</integer>"
                           "<key>width</key><real>2</real><key>height</key><real>2</real>"
                           "<key>offsetX</key><real>-0.5</real><key>offsetY</key><real>-0.5</real>"
                           "<key>originalWidth</key><integer>-3</integer>"
                           "<key>originalHeight</key><integer>3</integer>"),
                whole);
    EXPECT_THAT(shownFrame(1,
                           "<key>frame</key><string>{{0,0},{2,2}}</string>"
                           "<key>offset</key><string>{-0.5,-0.5}</string>"
                           "<key>sourceSize</key><string>{3,3}</string>"),
                whole);
    // The rectangle points at the second copy, ry over gb, which is the picture turned clockwise.
    // Turned back it must look like the first.
    EXPECT_THAT(shownFrame(2,
                           "<key>frame</key><string>{{4,1},{2,2}}</string><key>rotated</key><true/>"
                           "<key>offset</key><string>{-0.5,-0.5}</string>"
                           "<key>sourceSize</key><string>{3,3}</string>"),
                whole);
    EXPECT_THAT(
        shownFrame(3,
                   "<key>textureRect</key><string>{{4,1},{2,2}}</string><key>textureRotated</key><true/>"
                   "<key>spriteSize</key><string>{2,2}</string>"
                   "<key>spriteOffset</key><string>{-0.5,-0.5}</string>"
                   "<key>spriteSourceSize</key><string>{3,3}</string>"),
        whole);
    // A mesh that leaves out the upper right pixel.
    EXPECT_THAT(shownFrame(3,
                           "<key>textureRect</key><string>{{0,0},{2,2}}</string>"
                           "<key>spriteSize</key><string>{2,2}</string>"
                           "<key>spriteSourceSize</key><string>{3,3}</string>"
                           "<key>vertices</key><string>0 1 1 1 0 3 1 3 1 2 2 2 1 3 2 3</string>"
                           "<key>verticesUV</key><string>0 0 1 0 0 2 1 2 1 1 2 1 1 2 2 2</string>"
                           "<key>triangles</key><string>0 1 2 2 1 3 4 5 6 6 5 7</string>"),
                ElementsAre("....", "....", "y...", "rg.."));
}

// The right two columns of the atlas hold the same 6 by 2 picture turned clockwise. Rectangles
// given to cut() and mask() count in the upright picture from its upper left corner, so {1, 0, 3,
// 1} is gbc in both; in the turned copy these pixels lie below each other in the last column, rows
// 1 to 3.
TEST(Frame, PartsOfItAreTheSameWhenTheAtlasTurnedIt) {
    Stage stage(10, 6);
    Ref<Texture> texture = textureOf({
        "rgbcmywr",  //
        "wwrrggwg",  //
        "......rb",  //
        "......rc",  //
        "......gm",  //
        "......gy",  //
    });
    // The second rectangle gives the upright size, 6 by 2, though the picture takes 2 by 6 pixels
    // of the atlas.
    for (const Ref<Frame>& frame : {Ref<Frame>(Frame::create(texture, Rect(0, 0, 6, 2))),
                                    Ref<Frame>(Frame::create(texture, Rect(6, 0, 6, 2), true, {}, {6, 2}))}) {
        EXPECT_THAT(shownAt2(stage, Sprite::create(frame->clone()), 6, 2), ElementsAre("rgbcmy", "wwrrgg"));
        // A cut frame is as large as the part, 3 by 1, so the part moves into the sprite's corner.
        // A masked frame keeps the size of 6 by 2, and the part stays where it was in the picture.
        Ref<Sprite> cut = Sprite::create(frame->cut({1, 0, 3, 1}));
        EXPECT_THAT(shownAt2(stage, cut, 6, 2), ElementsAre("......", "gbc..."));
        Ref<Sprite> masked = Sprite::create(frame->mask({1, 0, 3, 1}));
        EXPECT_THAT(shownAt2(stage, masked, 6, 2), ElementsAre(".gbc..", "......"));
    }
}

TEST(Sprite, FlipsStretchesAndBlends) {
    Stage stage(8, 8);
    Ref<Texture> texture = textureOf(atlas);
    // Without this the stretched sprite would have mixed colours between its pixels, and no letter
    // would fit them.
    texture->setSmooth(false);
    Ref<Sprite> sprite = Sprite::create(texture, Rect(0, 0, 2, 2));
    sprite->setFlippedX(true);
    EXPECT_THAT(shownAt2(stage, sprite, 2, 2), ElementsAre("by", "gr"));
    sprite->setFlippedY(true);
    EXPECT_THAT(shownAt2(stage, sprite, 2, 2), ElementsAre("gr", "by"));
    // Both flips still hold while each pixel becomes two wide.
    sprite->setContentSize({4, 2});
    EXPECT_THAT(shownAt2(stage, sprite, 4, 2), ElementsAre("ggrr", "bbyy"));

    Ref<Sprite> below = Sprite::create(texture, Rect(0, 1, 1, 1));  // red
    // Its centre lies at the stage's corner (0, 0), so a size of 20 reaches to 10 and covers the
    // whole stage of 8 by 8.
    below->setContentSize({20, 20});
    sprite->setTextureRect({1, 1, 1, 1});  // green
    shownAt2(stage, sprite, 1, 1);
    stage.scene->addChild(below, -1);
    // 51 is a fifth of 255: the green adds 51, and the red below keeps four fifths, 204.
    sprite->setOpacity(51);
    stage.frame();
    EXPECT_EQ(stage.pixel(2, 2), Color4(204, 51, 0, 255));
    // Now both sides are added in full, so the red stays at 255. The green still counts with its
    // opacity, or it would be 255 too.
    sprite->setBlend({1, 1});
    stage.frame();
    EXPECT_EQ(stage.pixel(2, 2), Color4(255, 51, 0, 255));
    sprite->setBlend({});
    sprite->setOpacity(255);
    // Green has the usual weight of 0.587 in the brightness, and 0.587 * 255 is about 150.
    sprite->setShader(Shader::find(Shader::gray));
    stage.frame();
    EXPECT_EQ(stage.pixel(2, 2), Color4(150, 150, 150, 255));
}

// Calling init() on a sprite in use changes its picture and sets anchor, position, scale and
// opacity back, while tag, colour, children and parent stay. The opacity of 0 set before would
// otherwise hide the new picture. The colour without red turns yellow into green and red into
// black, so yb over rg is seen as gb over .g.
TEST(Sprite, TakesANewPictureInItsPlace) {
    Stage stage(8, 8);
    Ref<Texture> texture = textureOf(atlas), unfilled = Texture::create();
    Ref<Sprite> sprite = Sprite::create(unfilled);
    Node* child = Node::create();
    sprite->addChild(child);
    sprite->setTag(7);
    sprite->setColor({0, 255, 255});
    sprite->setScale(2);
    sprite->setOpacity(0);
    EXPECT_THAT(shownAt2(stage, sprite, 1, 1), ElementsAre("."));

    ASSERT_TRUE(sprite->init(Frame::create(texture, Rect(0, 0, 2, 2))));
    EXPECT_EQ(sprite->getAnchorPoint(), Vec2(0.5f, 0.5f));
    EXPECT_EQ(sprite->getPosition(), Vec2());
    EXPECT_EQ(sprite->getScale(), 1);
    EXPECT_EQ(sprite->getTag(), 7);
    EXPECT_EQ(child->getParent(), sprite);
    EXPECT_EQ(sprite->getParent(), stage.scene);
    EXPECT_THAT(shownAt2(stage, sprite, 2, 2), ElementsAre("gb", ".g"));  // coloured: without red

    // One reference for the test, one for the sprite; the frame went with its frame.
    EXPECT_EQ(texture->getReferenceCount(), 2);
    // The size stays when the texture goes. A frame without a texture is allowed as well and draws
    // nothing.
    sprite->setTexture(nullptr);
    EXPECT_EQ(sprite->getContentSize(), (Size{2, 2}));
    sprite->setFrame(Frame::create(nullptr, Rect()));
    EXPECT_THAT(shownAt2(stage, sprite, 2, 2), ElementsAre("..", ".."));
    EXPECT_EQ(texture->getReferenceCount(), 1);
    EXPECT_FALSE(Sprite::create("no such picture.png"));
    // The cast chooses the create() that takes a frame, since a bare nullptr would fit others as
    // well. The result is null, as for a file that isn't there.
    EXPECT_FALSE(Sprite::create(static_cast<Frame*>(nullptr)));
}

TEST(SlicedSprite, StretchesItsEdgesAndCentre) {
    Stage stage(10, 8);
    Ref<Texture> texture = textureOf({"rgb", "cwm", "ygr"});
    texture->setSmooth(false);
    Ref<Frame> frame = Frame::create(texture, Rect(0, 0, 3, 3));
    Ref<SlicedSprite> sprite = SlicedSprite::create();
    sprite->setContentSize({5, 4});
    sprite->setAnchorPoint({0, 0});
    sprite->setPosition(2, 2);
    stage.scene->addChild(sprite);
    // The comma runs the frame first and then reads the picture, so a change made before the call
    // is in it.
    auto seen = [&] { return stage.frame(), shown(stage, 2, 2, 5, 4); };
    // Other than with a plain sprite, init() leaves size, anchor and position as they are. Without
    // a centre given, the picture is cut into thirds: 5 = 1 + 3 + 1 wide and 4 = 1 + 2 + 1 high,
    // where only the middle parts stretch.
    EXPECT_TRUE(sprite->init(frame));
    EXPECT_THAT(seen(), ElementsAre("rgggb", "cwwwm", "cwwwm", "ygggr"));
    sprite->setFlippedX(true);
    EXPECT_THAT(seen(), ElementsAre("bgggr", "mwwwc", "mwwwc", "rgggy"));
    sprite->setFlippedX(false);
    // The centre counts from the upper left: two columns lie left of it and two rows below it.
    // These keep their size, so b, the centre, becomes 5 - 2 = 3 wide and 4 - 2 = 2 high.
    EXPECT_TRUE(sprite->init(frame, {2, 0, 1, 1}));  // no edge above and on the right
    EXPECT_THAT(seen(), ElementsAre("rgbbb", "rgbbb", "cwmmm", "ygrrr"));
    sprite->setContentSize({3, 3});
    EXPECT_TRUE(sprite->init(frame, {7, 7, 3, 3}));  // doesn't fit: the whole picture
    EXPECT_THAT(seen(), ElementsAre(".....", "rgb..", "cwm..", "ygr.."));
    sprite->setContentSize({2, 2});  // no room but for the corners
    // An empty centre brings the thirds back. The corners need 1 + 1 = 2 each way, so nothing is
    // left for edges and centre.
    sprite->setCentre({});
    EXPECT_THAT(seen(), ElementsAre(".....", ".....", "rb...", "yr..."));

    // The same picture trimmed by its left column and turned in the atlas.
    texture = textureOf({"gwg", "rmb"});
    texture->setSmooth(false);
    sprite->setContentSize({5, 4});
    // The offset of 0.5 moves the 2 wide picture to columns 1 to 3 of its 3 wide size. The thirds
    // are those of the untrimmed size: the missing column stays empty and unstretched at the left,
    // and only g and w grow.
    sprite->setFrame(Frame::create(texture, Rect(0, 0, 2, 3), true, {0.5f, 0}, {3, 3}));
    EXPECT_THAT(seen(), ElementsAre(".gggb", ".wwwm", ".wwwm", ".gggr"));
    EXPECT_EQ(sprite->getPosition(), Vec2(2, 2));
    EXPECT_EQ(sprite->getAnchorPoint(), Vec2());
}

// Run with the thread sanitizer too.
TEST(Sprite, IsBuiltOnOtherThreadsWhileFramesRun) {
    Stage stage;
    std::vector<uint8_t> file = pngOf(1, 1, {255, 0, 0, 255});
    // Has its full size from the start: each thread keeps references into its own pair, and these
    // would dangle if the vector grew.
    std::vector<std::pair<Ref<Image>, Ref<Sprite>>> built(8);
    std::vector<std::thread> threads;
    std::atomic<size_t> done = 0;
    for (auto& [image, sprite] : built) {
        threads.emplace_back([&] {
            for (int i = 0; i < 50; ++i) {
                // A new object comes with one reference, and adopt() takes it over without adding
                // another. So the count below is 2: this Ref and the sprite.
                image = Ref<Image>::adopt(new Image);
                EXPECT_TRUE(decodeImage(*image, file, "A picture"));
                Ref<Texture> texture = Ref<Texture>::adopt(Texture::create());
                // Gives the texture its size before it has pixels, so that the sprite can be built
                // now and filled later.
                texture->setSize({1, 1});
                sprite = Ref<Sprite>::adopt(Sprite::create(texture));
                sprite->addChild(Ref<Node>::adopt(Node::create()));
                EXPECT_EQ(texture->getReferenceCount(), 2);
            }
            ++done;
        });
    }
    while (done < built.size()) stage.frame();
    // The pairs are read here again only after the threads have ended. Filling the textures was
    // left for this thread.
    for (std::thread& thread : threads) thread.join();
    for (size_t i = 0; i < built.size(); ++i) {
        auto& [image, sprite] = built[i];
        EXPECT_TRUE(sprite->getTexture()->fill(*image));
        // Puts each sprite of one pixel on a pixel of its own, 0 to 7, so the ninth stays empty.
        sprite->setPosition(static_cast<float>(i) + 0.5f, 0.5f);
        stage.scene->addChild(sprite);
    }
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 0, 9, 1)[0], "rrrrrrrr.");
}
