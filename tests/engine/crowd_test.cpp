// What a crowded screen asks of the engine: batches of many textures, honest clocks, and clips that hold.
#include <thread>

#include "engine/actions.h"
#include "engine/application.h"
#include "engine/button.h"
#include "engine/clipping.h"
#include "engine/files.h"
#include "engine/scroll_view.h"
#include "engine/shape_node.h"
#include "engine/sprite.h"
#include "engine/texture_cache.h"
#include "support/frames.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// Each call makes a texture of its own, which the count of batches below relies on.
Sprite* block(char color, float x, float y, float width = 1, float height = 1) {
    Sprite* sprite = Sprite::create(textureOf({{color}}));
    sprite->setAnchorPoint({0, 0});
    sprite->setPosition(x, y);
    sprite->setContentSize({width, height});
    return sprite;
}

Button* button(std::vector<TouchEvent>& events) {
    Button* button = Button::create(Frame::create(textureOf({"r"}), Rect(0, 0, 1, 1)));
    button->setAnchorPoint({0, 0});
    button->setContentSize({20, 20});
    button->setTouchCallback([&events](Control*, TouchEvent event) { events.push_back(event); });
    return button;
}

}  // namespace

TEST(Batches, HoldSixteenTexturesInTheOrderOfDrawing) {
    Stage stage(40, 1);
    Renderer& renderer = Renderer::getInstance();
    renderer.setTexturesInBatch(16);
    std::string row;
    for (int i = 0; i < 40; ++i) {
        // The squares leave 0, 1, 4, 2, 2, 4 and 1 when divided by 7, over and over, so the
        // colours run r, g, r, b, b, r, g and w never comes.
        row += "rgbw"[i * i % 7 % 4];
        // Each has one of another global order beneath it, added later.
        stage.scene->addChild(block(row.back(), i, 0));
        Sprite* beneath = block('r', i, 0);
        // Drawn before everything of order 0 although added later. Were the order lost, this red
        // would cover the green and blue of the row.
        beneath->setGlobalOrder(-1);
        stage.scene->addChild(beneath);
    }
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 40, 1), ElementsAre(row));
    // Forty sprites and the forty beneath them have 80 textures, and 80 / 16 makes five full
    // batches.
    EXPECT_EQ(renderer.getDrawCalls(), 5u);

    Sprite* gray = block('w', 0, 0);
    gray->setGray(true);
    stage.scene->addChild(gray);
    stage.frame();
    EXPECT_EQ(renderer.getDrawCalls(), 6u) << "another program is another batch";
}

TEST(Clocks, ChargeNothingForTheTimeBeforeTheirStart) {
    Stage stage;
    Ref<Scene> scene = Scene::create();
    Ref<Node> node = Node::create();
    int calls = 0;
    scene->addChild(node);
    node->runAction(FadeTo::create(1, 0));
    node->startTimer([&](float) { ++calls; }, 3);
    stage.loop.replaceScene(scene);
    stage.frame(4);  // the loading before its first picture
    stage.frame(4);  // and that picture itself
    // Eight seconds have passed on the stage, enough for the fade of 1 second and the timer of 3,
    // yet neither has moved.
    EXPECT_EQ(node->getOpacity(), 255);
    EXPECT_EQ(calls, 0);
    stage.frame(0.5f);
    EXPECT_NEAR(node->getOpacity(), 127, 1);

    int owner = 0;
    // Posted work runs within a frame, so this timer starts while the loop is busy.
    stage.loop.post([&] {
        stage.loop.getTimers().start(
            &owner, [&](float) { calls += 10; }, 1, 1);
    });
    stage.frame(0);
    stage.frame(2);
    EXPECT_EQ(calls, 0);
    stage.frame(1);
    // The node's timer stood at 0.5 + 0 + 2 = 2.5 seconds and is now past its 3, which adds 1. The
    // posted timer wasn't charged for the frame of 2 seconds, so it fires only here and adds 10.
    EXPECT_EQ(calls, 11);
}

TEST(Launch, ItsObjectsBelongToTheFirstFrameOnWhateverThread) {
    struct Launcher : Application {
        bool applicationDidFinishLaunching() override {
            made = Node::create();
            // Ends the loop from within the launch, so that run returns and the thread can be
            // joined.
            MainLoop::getInstance().end();
            return true;
        }
        void applicationDidEnterBackground() override {}
        void applicationWillEnterForeground() override {}
        Ref<Node> made;
    } application;
    std::thread([&] { application.run(); }).join();
    // Only the launcher's reference is left: the hold that came with the creation has been given
    // up on this thread too.
    EXPECT_EQ(application.made->getReferenceCount(), 1);
}

TEST(Callbacks, HoldTheirNodeOrAreCancelled) {
    struct Waiter : Node {
        ~Waiter() override { told->push_back("gone"); }
        void loaded(Texture* texture) { told->push_back(texture ? "loaded" : "failed"); }
        std::vector<std::string>* told;
    };
    // Stands before the stage so that it is destroyed after it, since a waiter's destructor still
    // writes here.
    std::vector<std::string> told;
    Stage stage;
    auto waiter = [&] {
        Waiter* made = make<Waiter>();
        made->told = &told;
        return made;
    };

    Waiter* timed = waiter();
    stage.scene->addChild(timed);
    stage.frame();
    // The removal doesn't destroy the node at once: it lives until its callback is over, hence
    // "removed" before "gone".
    timed->startTimer([&](float) {
        timed->removeFromParent();
        told.push_back("removed");
    });
    stage.frame();
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("removed", "gone"));

    TemporaryFolder folder;
    const std::string file = folder.path() + "a.png";
    Files::getInstance().write(file, png({"r"}));
    TextureCache& cache = TextureCache::getInstance();
    Waiter* cancelling = waiter();
    // Neither waiter has a parent, so the pending loads keep them alive. Cancelling lets go of the
    // first without a call, hence its lone "gone"; the second is called and then let go.
    cache.loadInBackground(file, {cancelling, &Waiter::loaded});
    cache.loadInBackground(file, {waiter(), &Waiter::loaded});
    cache.cancel({cancelling, &Waiter::loaded});
    ASSERT_TRUE(framesUntil([&] { return told.size() == 3; }));
    EXPECT_THAT(told, ElementsAre("gone", "loaded", "gone"));
}

TEST(Clips, KeepTheirOwnGlobalOrder) {
    Stage stage(2, 1);
    stage.scene->addChild(block('b', 0, 0, 2));
    Container* container = Container::create();
    container->setClipping(true);
    float x = 0;
    for (Container* clip : {container, static_cast<Container*>(ScrollView::create())}) {
        Sprite* film = block('g', 0, 0);
        // The film is drawn first for its order of -1. If the clip added after it took over that
        // order, its red child would end up beneath the blue strip and the row would show b.
        film->setGlobalOrder(-1);
        stage.scene->addChild(film);
        clip->setAnchorPoint({0, 0});
        clip->setPosition(x++, 0);
        clip->setContentSize({1, 1});
        clip->addChild(block('r', 0, 0));
        stage.scene->addChild(clip);
    }
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 2, 1), ElementsAre("rr"));
}

TEST(Clips, CountTheAreaOfShapesThatShowNothingAndCutTouchesOff) {
    Stage stage(20, 20);
    Sprite* awaited = Sprite::create();
    awaited->setAnchorPoint({0, 0});
    awaited->setContentSize({10, 20});
    ShapeNode* transparent = ShapeNode::create();
    transparent->addPolygon({{0, 0}, {10, 0}, {10, 20}, {0, 20}}, {0, 0, 0, 0});

    std::vector<TouchEvent> events;
    Ref<ClippingNode> clip = ClippingNode::create();
    clip->addChild(button(events));
    stage.scene->addChild(clip);
    // These references keep both shapes alive: neither has a parent, and the clip gives up the
    // first when it gets the second.
    for (Node* shape : std::vector<Ref<Node>>{awaited, transparent}) {
        clip->setShape(shape);
        stage.frame();
        // The shape ends at x 10, so of columns 8 to 11 the first two show. The tap at 15 then
        // hits the button's 20 x 20 but not the shape.
        EXPECT_THAT(shown(stage, 8, 5, 4, 1), ElementsAre("rr.."));
        stage.tap(15, 5);
        EXPECT_THAT(events, ElementsAre());
        stage.tap(5, 5);
        EXPECT_THAT(std::exchange(events, {}), ElementsAre(TouchEvent::began, TouchEvent::ended));
    }
}

TEST(Presses, NeedAnAreaAndEndOnIt) {
    Stage stage;
    std::vector<TouchEvent> events;
    Button* pressed = button(events);
    stage.scene->addChild(pressed);
    Input::getInstance().touchBegan(1, {5, 5});
    Input::getInstance().touchEnded(1, {50, 5});
    EXPECT_THAT(std::exchange(events, {}), ElementsAre(TouchEvent::began, TouchEvent::cancelled));

    // With a scale of 0 all its corners fall on one point, where the first tap goes; even there it
    // isn't hit.
    pressed->setScale(0);
    stage.tap(0, 0);
    stage.tap(5, 5);
    EXPECT_THAT(events, ElementsAre());
}

TEST(ScrollViews, ShowTheirChildrenAsTheirOwn) {
    Stage stage;
    ScrollView* view = ScrollView::create();
    Node* named = Node::create();
    view->addChild(named, 0, "named");
    view->addChild(Node::create(), 0, 7);
    view->setOpacity(100);
    EXPECT_EQ(view->getChildByName("named"), named);
    EXPECT_EQ(named->getDisplayedOpacity(), 100);
    EXPECT_EQ(view->getChildrenCount(), 2u);
    view->removeChildByTag(7);
    view->removeChildByName("named");
    EXPECT_EQ(view->getChildrenCount(), 0u);
}

TEST(Overrides, MayCallTheOtherFormOfTheirBase) {
    struct Shifted : Node {
        // If the base's form with two numbers led back to this override, the call would never end;
        // the same goes for setScale below. An x of 1 becomes 2, and a scale of 2 becomes 4 on
        // both axes.
        void setPosition(const Vec2& place) override { Node::setPosition(place.x + 1, place.y); }
        void setScale(float x, float) override { Node::setScale(x * 2); }
    };
    Stage stage;
    Node* node = make<Shifted>();
    node->setPosition(Vec2(1, 1));
    node->setScale(2, 2);
    EXPECT_EQ(node->getPosition(), Vec2(2, 1));
    EXPECT_EQ(node->getScaleY(), 4);
}

TEST(Frames, APartOfATightlyPackedPictureShowsNoNeighbour) {
    Stage stage(4, 2);
    // The picture is the red triangle; the green one belongs to another.
    Ref<Frame> frame = Frame::create(textureOf({"rggg", "rrrg"}), Rect(0, 0, 4, 2));
    // The corners count from the top: the triangle covers one pixel of the upper row and three of
    // the lower, exactly the red ones.
    frame->setPolygon(Polygon::create({4, 2}, {0, 0, 0, 2, 4, 2}, {0, 0, 0, 2, 4, 2}, {0, 1, 2}));
    // What mask leaves stays in its place, so pixels 1 and 2 of the lower row show there, while
    // cut moves them to the left edge. The last part lies wholly in the neighbour's green, so
    // nothing shows.
    const std::pair<Ref<Frame>, Letters> cases[] = {
        {frame->mask({1, 0, 3, 2}), {"....", ".rr."}},
        {frame->cut({1, 0, 3, 2}), {"....", "rr.."}},
        {frame->cut({3, 0, 1, 1}), {"....", "...."}},
    };
    for (const auto& [part, letters] : cases) {
        Sprite* sprite = Sprite::create(part.get());
        sprite->setAnchorPoint({0, 0});
        stage.scene->removeAllChildren();
        stage.scene->addChild(sprite);
        stage.frame();
        EXPECT_EQ(shown(stage, 0, 0, 4, 2), letters);
    }
}
