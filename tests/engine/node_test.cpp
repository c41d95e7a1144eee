/*
 * Builds small trees of nodes on a stage and checks what comes of them: where pictures land, which
 * lies on top, what a child keeps when its parent goes, and whom a touch reaches. Pixels count
 * from the lower left and are read after a frame has drawn the change, whereas world coordinates
 * follow at once.
 */
#include "engine/node.h"

#include "engine/sprite.h"
#include "support/stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

Ref<Texture> plainTexture(Color4 color, int width, int height) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < width * height; ++i)
        pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
    return Texture::create(*Image::create(width, height, PixelFormat::rgba8888, pixels));
}

const Color4 black(0, 0, 0, 255), red(255, 0, 0, 255), green(0, 255, 0, 255);

}  // namespace

TEST(Node, PicturesStandWhereTheTreePutsThem) {
    Stage stage;
    Ref<Node> parent = Node::create();
    parent->setPosition(32, 32);
    parent->setRotation(90);
    parent->setScale(2);
    stage.scene->addChild(parent);
    Ref<Sprite> sprite = Sprite::create(plainTexture(red, 4, 2));
    sprite->setPosition(8, 0);  // 90 degrees clockwise: below the parent
    parent->addChild(sprite);
    stage.frame();
    // The offset of 8 is doubled and turned downwards, so the centre is at 32 - 16 = 16. The
    // picture of 4 by 2 becomes 4 wide and 8 high, from 30 to 34 and from 12 to 20: 13 is inside,
    // 35 beside it.
    EXPECT_EQ(stage.pixel(32, 16), red);
    EXPECT_EQ(stage.pixel(32, 13), red);
    EXPECT_EQ(stage.pixel(35, 16), black);
    EXPECT_EQ(stage.pixel(32, 32), black);
    EXPECT_NEAR(sprite->toWorldFromAnchor({0, 0}).y, 16, 0.001);
    EXPECT_TRUE(sprite->containsWorldPoint({32, 13}));
    EXPECT_FALSE(sprite->containsWorldPoint({35, 16}));

    parent->setPosition(32, 48);
    stage.frame();
    EXPECT_EQ(stage.pixel(32, 32), red);
    EXPECT_EQ(stage.pixel(32, 13), black);
    parent->setVisible(false);
    stage.frame();
    EXPECT_EQ(stage.pixel(32, 32), black);
}

TEST(Node, AKeptChildLosesThePlaceAndTheLookOfItsDestroyedParent) {
    Stage stage;
    Ref<Node> parent = Node::create(), child = Node::create(), grandchild = Node::create();
    parent->setPosition(10, 10);
    parent->setOpacityReachesChildren(true);
    parent->setOpacity(100);
    parent->addChild(child);
    child->addChild(grandchild);
    stage.frame();
    EXPECT_EQ(grandchild->toWorld({}), Vec2(10, 10));
    // The frame above was drawn with the parent in place, and its position and opacity must not
    // linger once it is destroyed. The child is still held here, and the grandchild by the child.
    parent = nullptr;
    EXPECT_EQ(grandchild->toWorld({}), Vec2());
    EXPECT_EQ(child->getDisplayedOpacity(), 255);
}

TEST(Node, DrawsInOrder) {
    Stage stage;
    Ref<Sprite> below = Sprite::create(plainTexture(red, 32, 32)),
                above = Sprite::create(plainTexture(green, 32, 32));
    for (Sprite* sprite : {below.get(), above.get()}) {
        sprite->setPosition(32, 32);
        stage.scene->addChild(sprite);
    }
    stage.frame();
    EXPECT_EQ(stage.pixel(32, 32), green);
    below->setOrder(1);
    stage.frame();
    EXPECT_EQ(stage.pixel(32, 32), red);
    below->setOrder(0);  // equal again: as they were added
    stage.frame();
    EXPECT_EQ(stage.pixel(32, 32), green);
    // The order among siblings is equal here, so the global one decides.
    below->setGlobalOrder(1);
    stage.frame();
    EXPECT_EQ(stage.pixel(32, 32), red);
}

TEST(Node, EntersTouchesAndLeaves) {
    Stage stage;
    std::vector<std::string> told;
    auto listening = [&](const char* name, bool swallows, int order) {
        Ref<Node> node = Node::create();
        Ref<TouchListener> listener = TouchListener::create();
        listener->swallows = swallows;
        listener->began = [&told, name](const Touch&) { return told.push_back(name), true; };
        listener->ended = [&told, name, node = node.get()](const Touch&) {
            told.push_back(std::string(name) + " ended");
            // The node goes while its own touch is being delivered, and middle, next in line after
            // front, must still hear of the end.
            node->removeFromParent();
        };
        node->addTouchListener(listener);
        stage.scene->addChild(node, order);
        return node.get();
    };
    listening("below", true, 0);
    listening("middle", true, 1);
    listening("front", false, 2);
    stage.tap(1, 1);
    // The highest order is asked first. front lets the touch through and middle swallows it, so
    // below hears nothing until the other two have gone.
    EXPECT_THAT(told, ElementsAre("front", "middle", "front ended", "middle ended"));
    told.clear();
    stage.tap(1, 1);
    EXPECT_THAT(told, ElementsAre("below", "below ended"));
}
