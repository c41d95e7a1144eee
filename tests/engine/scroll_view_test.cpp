/*
 * Moves a finger over lists and pages by feeding touches to Input between frames, then checks
 * pixels, positions and callbacks. The time of a frame is mostly given by the test, so how far a
 * scroll has run is known. The helper drag rests for a second before it lets go, so no speed is
 * left to throw the content; where speed matters, the test sends the touches itself. Views stand
 * centred on the stage, and probes just inside and outside their edges show that the content is
 * cut off there.
 */
#include "engine/scroll_view.h"

#include "engine/sprite.h"
#include "support/stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// A page or row of one colour.
Ref<Sprite> plain(Color4 color, float width, float height) {
    Ref<Sprite> sprite = Sprite::create(
        Texture::create(*Image::create(1, 1, PixelFormat::rgba8888, {color.r, color.g, color.b, color.a})));
    sprite->setContentSize({width, height});
    return sprite;
}

const Color4 black(0, 0, 0, 255), red(255, 0, 0, 255), green(0, 255, 0, 255), blue(0, 0, 255, 255);

// The finger moves in even steps, one a frame.
void drag(Stage& stage, Vec2 from, Vec2 to, int frames, float seconds = 0.1f) {
    Input& input = Input::getInstance();
    input.touchBegan(1, from);
    for (int i = 1; i <= frames; ++i) {
        // In 4 steps from 30 to 70 the finger is at 40, 50, 60 and 70, with a frame after each.
        input.touchMoved(1, from.lerp(to, static_cast<float>(i) / frames));
        stage.frame(seconds);
    }
    stage.frame(1);  // it rests
    input.touchEnded(1, to);
}

}  // namespace

TEST(ScrollView, AListMovesUnderTheFinger) {
    Stage stage(100, 100);
    Ref<ListView> list = ListView::create();
    list->setContentSize({60, 60});
    list->setPosition(50, 50);
    list->setScrollBarEnabled(false);
    stage.scene->addChild(list);
    int clicks = 0;
    for (Color4 color : {red, green, blue}) {
        Ref<Container> row = Container::create();
        row->setContentSize({60, 40});
        row->setTouchEnabled(true);
        // An event counts 1 when it is ended and 0 otherwise, so a touch that becomes a drag must
        // reach the row as something else than ended.
        row->setTouchCallback([&](Control*, TouchEvent event) { clicks += event == TouchEvent::ended; });
        Ref<Sprite> back = plain(color, 60, 40);
        back->setPosition(30, 20);
        row->addChild(back);
        list->addItem(row);
    }
    auto colors = [&] {
        // No time passes in this frame, so looking doesn't move a list that is running.
        stage.frame(0);
        return std::vector{stage.pixel(50, 85), stage.pixel(50, 75), stage.pixel(50, 25),
                           stage.pixel(50, 15)};
    };
    EXPECT_EQ(list->getInnerSize(), (Size{60, 120}));
    // The list covers 20 to 80 and starts at its top: red from 40 to 80, green below it, cut off
    // at 20. 85 and 15 lie outside.
    EXPECT_THAT(colors(), ElementsAre(black, red, green, black));
    stage.tap(50, 75);
    EXPECT_EQ(clicks, 1);

    // Dragged by a row, which then isn't clicked.
    drag(stage, {50, 30}, {50, 70}, 4);
    EXPECT_EQ(clicks, 1);
    EXPECT_THAT(colors(), ElementsAre(black, green, blue, black));
    drag(stage, {50, 30}, {50, 90}, 4);  // no further than the end
    EXPECT_THAT(colors(), ElementsAre(black, green, blue, black));
    list->jumpToTop();
    EXPECT_THAT(colors(), ElementsAre(black, red, green, black));

    // A quick finger leaves the list running, beyond its end and back when it bounces.
    list->setBounces(true);
    Input& input = Input::getInstance();
    input.touchBegan(1, {50, 25});
    // Steps of 15 in 0.02 seconds and no rest before the release, so the speed carries on.
    for (float y : {40.f, 55.f, 70.f}) {
        input.touchMoved(1, {50, y});
        stage.frame(0.02f);
    }
    input.touchEnded(1, {50, 70});
    EXPECT_TRUE(list->isScrolling());
    float highest = 0;
    for (int i = 0; i < 120; ++i) {
        stage.frame(0.02f);
        highest = std::max(highest, list->getInnerContainer()->getPositionY());
    }
    // At 0 the content's lower end meets the list's, and above that the list has run too far. The
    // 120 frames make 2.4 seconds, time enough to come back.
    EXPECT_GT(highest, 5);
    EXPECT_FALSE(list->isScrolling());
    EXPECT_NEAR(list->getInnerContainer()->getPositionY(), 0, 0.01);

    list->getItem(0)->removeFromParent();
    list->getItem(0)->setContentSize({60, 10});
    // What is left is 10 + 40 = 50 high, less than the list's 60, so the inner size stays at 60
    // and the lowest 10, where 25 lies, are empty.
    EXPECT_THAT(colors(), ElementsAre(black, green, black, black));
    EXPECT_EQ(list->getInnerSize(), (Size{60, 60}));
}

TEST(ScrollView, PagesTurnWhole) {
    // As a game may change it: told of every page on the way, and with an even, short turn.
    struct Book : PageView {
        void moveInnerContainer(const Vec2& delta, bool canBounce) override {
            PageView::moveInnerContainer(delta, canBounce);
            // The exchange stores the new page and returns the one before, so a move within a page
            // adds nothing.
            if (std::exchange(page, getCurrentPage()) != getCurrentPage())
                told.push_back("at " + std::to_string(getCurrentPage()));
        }
        void handleReleaseLogic() override {
            PageView::handleReleaseLogic();
            // Set after the base's release logic, so that these values are the ones the turn runs
            // with.
            m_scroll.slowsDown = false;
            m_scroll.seconds = 0.2f;
        }
        void remedyLayoutParameter(Node* item) override { ListView::remedyLayoutParameter(item); }
        std::vector<std::string> told;
        int page = 0;
    };
    Stage stage(100, 100);
    Ref<Book> book = make<Book>();
    book->setContentSize({40, 40});
    book->setPosition(50, 50);
    book->setPageCallback([&](PageView* view, PageView::PageEvent) {
        book->told.push_back("turned to " + std::to_string(view->getCurrentPage()));
    });
    stage.scene->addChild(book);
    for (Color4 color : {red, green, blue}) {
        Ref<Container> page = Container::create();
        page->setContentSize({50, 40});  // with a gap to the next
        Ref<Sprite> picture = plain(color, 40, 40);
        picture->setPosition(20, 20);
        page->addChild(picture);
        book->addItem(page);
    }
    auto take = [&] { return std::exchange(book->told, {}); };
    auto edges = [&] {
        stage.frame(0);
        return std::vector{stage.pixel(29, 50), stage.pixel(31, 50), stage.pixel(68, 50),
                           stage.pixel(71, 50)};
    };
    EXPECT_THAT(edges(), ElementsAre(black, red, red, black));

    drag(stage, {60, 50}, {45, 50}, 3);  // not far enough
    EXPECT_TRUE(book->isScrolling());
    stage.frames(3);
    // A pull of 15 isn't enough for a page of 50, so it comes back. Returning to the same page is
    // no turn, and the callback stays silent.
    EXPECT_THAT(take(), ElementsAre());
    EXPECT_THAT(edges(), ElementsAre(black, red, red, black));

    drag(stage, {90, 50}, {60, 50}, 3);  // began beside it
    EXPECT_THAT(take(), ElementsAre());

    drag(stage, {68, 50}, {-20, 50}, 6);
    // The pull of 88 in all goes past the middle of two pages, at 25 and 75, so both are told of
    // under the finger. The turn is told of once the rest of the way is done, after two frames of
    // 0.1 seconds.
    EXPECT_THAT(take(), ElementsAre("at 1", "at 2"));
    stage.frame(0.1f);
    EXPECT_THAT(take(), ElementsAre());
    stage.frame(0.1f);
    EXPECT_THAT(take(), ElementsAre("turned to 2"));
    EXPECT_THAT(edges(), ElementsAre(black, blue, blue, black));

    book->scrollToPage(1, 0.25f);
    stage.frames(3);
    EXPECT_THAT(take(), ElementsAre("at 1", "turned to 1"));
    // In code also under a resting finger.
    Input::getInstance().touchBegan(1, {50, 50});
    book->scrollToPage(2, 0.25f);
    stage.frames(3);
    EXPECT_THAT(take(), ElementsAre("at 2", "turned to 2"));
    Input::getInstance().touchEnded(1, {50, 50});
    book->jumpToPage(0);
    stage.frames(3);
    // A jump goes from 2 to 0 in one move: page 1 isn't passed, and the page callback isn't
    // called.
    EXPECT_THAT(take(), ElementsAre("at 0"));
    EXPECT_THAT(edges(), ElementsAre(black, red, red, black));
}

// Whoever moves first in its own direction keeps the finger.
TEST(ScrollView, AListInsideAPageLeavesItTheOtherDirection) {
    Stage stage(100, 100);
    Ref<PageView> book = PageView::create();
    book->setContentSize({100, 100});
    book->setPosition(50, 50);
    stage.scene->addChild(book);
    Ref<ListView> list = ListView::create();
    list->addItem(plain(red, 100, 300));
    book->addItem(list);
    book->addItem(Container::create());

    drag(stage, {80, 50}, {75, 90}, 4);
    stage.frames(10);
    // With 300 in a page 100 high the content starts at -200, and the 40 upwards bring it to -160.
    // The 5 sideways don't turn the book.
    EXPECT_EQ(list->getInnerContainer()->getPositionY(), -160);
    EXPECT_EQ(book->getCurrentPage(), 0);
    // Now mostly sideways: 60 of 100 turn the page, and the 10 upwards don't reach the list.
    drag(stage, {80, 50}, {20, 60}, 4);
    stage.frames(10);
    EXPECT_EQ(list->getInnerContainer()->getPositionY(), -160);
    EXPECT_EQ(book->getCurrentPage(), 1);
}
