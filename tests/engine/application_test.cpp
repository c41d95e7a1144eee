/*
 * Feeds made-up SDL events to the application, its view and its main loop, and checks what the
 * game gets to hear and see of them. Two small applications go through run(): one is sent to the
 * background and back, the other measures how evenly frames come. The other tests open an
 * offscreen window and drive it by hand: events are pushed into SDL's queue and take effect only
 * when the view polls them or the loop runs a frame. View, input and main loop are shared
 * instances, so a test sets up its own window and scene before it pushes anything.
 */
#include "engine/application.h"

#include <SDL2/SDL_events.h>
#include <sys/prctl.h>

#include "engine/canvas.h"
#include "engine/color_layer.h"
#include "engine/edit_box.h"
#include "engine/view.h"
#include "support/lost_context.h"

using namespace engine;
using testing::ElementsAre;

namespace {

void push(uint32_t type) {
    SDL_Event event{};
    event.type = type;
    SDL_PushEvent(&event);
}

// Only tells of a new size, as the system would after the window has changed.
void pushSize(int width, int height) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_SIZE_CHANGED;
    event.window.data1 = width;
    event.window.data2 = height;
    SDL_PushEvent(&event);
}

// Sent away with a finger on the screen, and back after a third of a second.
class Traveller : public Application {
public:
    bool applicationDidFinishLaunching() override {
        // Has to be set before the window is opened, since SDL chooses its driver then. It needs
        // no screen.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        Scene* scene = Scene::create();
        TouchListener* listener = TouchListener::create();
        // Takes the touch, since only a listener that has taken one is told of its end.
        listener->began = [](const Touch&) { return true; };
        listener->cancelled = [this](const Touch&) { told.push_back("finger gone"); };
        scene->addTouchListener(listener);
        scene->startTimer([this](float seconds) { frame(seconds); });
        MainLoop::getInstance().replaceScene(scene);
        return View::getInstance().open("test", 16, 16);
    }
    void applicationDidEnterBackground() override {
        told.push_back("away");
        // The return has to come from another thread, as this one is busy with the loop.
        // SDL_PushEvent() may be called from any thread.
        m_back = std::thread([] {
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
            push(SDL_APP_DIDENTERFOREGROUND);
        });
    }
    void applicationWillEnterForeground() override {
        told.push_back("back");
        // A thread that is still joinable when its object is destroyed would end the program.
        m_back.join();
        m_isBack = true;
    }

    std::vector<std::string> told;
    float firstFrame = 0;

private:
    void frame(float seconds) {
        // The first frame after the return. Its length is what the test is about, so it is kept
        // and the loop ends.
        if (m_isBack) {
            firstFrame = seconds;
            MainLoop::getInstance().end();
        } else if (m_frames++ == 1) {
            // In the second frame the finger goes down before the application is sent away, so
            // there is a touch that has to be cancelled.
            Input::getInstance().touchBegan(1, {1, 1});
            push(SDL_APP_WILLENTERBACKGROUND);
        }
    }

    std::thread m_back;
    bool m_isBack = false;
    int m_frames = 0;
};

// Runs until 50 frames together have taken no longer than they should, or for 20 seconds.
class Walker : public Application {
public:
    static constexpr float interval = 0.01f;

    bool applicationDidFinishLaunching() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        Scene* scene = Scene::create();
        scene->startTimer([this](float seconds) { frame(seconds); });
        MainLoop::getInstance().replaceScene(scene);
        MainLoop::getInstance().setFramesPerSecond(1 / interval);
        return View::getInstance().open("test", 16, 16);
    }

    float afterLongFrame = 0;  // what the next five frames took
    bool keepsPace = false;

private:
    void frame(float seconds) {
        const int number = m_frames++;
        // One frame takes ten times its share. Its length shows in the seconds of frame 6, so the
        // sum below begins with frame 7.
        if (number == 5) std::this_thread::sleep_for(std::chrono::milliseconds(100));
        if (number > 6 && number < 12) afterLongFrame += seconds;
        // Starts again at every 50th frame, whose own time is left out, so the sum covers 49
        // frames.
        m_fifty = number % 50 == 0 ? 0 : m_fifty + seconds;
        // 49 frames of 0.01 seconds with a tenth on top are 0.539 seconds. The first such check
        // comes at frame 49, when the five frames after the long one have long been counted.
        keepsPace = number % 50 == 49 && m_fifty < 49 * interval * 1.1f;
        if (keepsPace || number * interval > 20) MainLoop::getInstance().end();
    }

    int m_frames = 0;
    float m_fifty = 0;
};

}  // namespace

// A loop that waited a full interval after each late frame could take up to 14 ms for a frame of
// 10, more than the 11 that Walker allows.
TEST(Application, LateFramesDelayNoOthersAndALongOneIsNotMadeUpFor) {
    prctl(PR_SET_TIMERSLACK, 4'000'000);  // the system wakes this thread up to 4 ms late
    Walker application;
    EXPECT_EQ(application.run(), 0);
    EXPECT_TRUE(application.keepsPace);
    // Five frames at full pace take 0.05 seconds. If the loop hurried to make up for the long
    // frame, they would take far less than the 0.04 asked for here.
    EXPECT_GT(application.afterLongFrame, 4 * Walker::interval);
}

TEST(Application, TimeAwayDoesNotCount) {
    Traveller application;
    EXPECT_EQ(application.run(), 0);
    EXPECT_THAT(application.told, ElementsAre("finger gone", "away", "back"));
    // The third of a second spent away isn't in it: the frame counts as one of normal length.
    EXPECT_FLOAT_EQ(application.firstFrame, MainLoop::getInstance().getSecondsPerFrame());
}

TEST(Application, ANewDrawingContextIsReadyBeforeTheReturnIsTold) {
    struct Painter : Traveller {
        // Replaces the version that starts the thread. The return is pushed by the test, and there
        // is nothing to join.
        void applicationDidEnterBackground() override {}
        void applicationWillEnterForeground() override { canvas->clear({0, 255, 0, 255}); }
        Ref<Canvas> canvas = Canvas::create(1, 1);
    } application;
    ASSERT_TRUE(application.applicationDidFinishLaunching());
    application.canvas->clear();
    push(SDL_APP_WILLENTERBACKGROUND);
    push(SDL_APP_DIDENTERFOREGROUND);
    // The events are only queued so far, so the context is lost before the return is handled. The
    // canvas has to be usable again when the application draws on it, or its green wouldn't be
    // there to read.
    loseContext();
    View::getInstance().pollEvents();
    EXPECT_EQ(application.canvas->readPixel(0, 0), Color4(0, 255, 0, 255));
    MainLoop::getInstance().close();
}

TEST(Application, AWindowOfAnotherShapeShowsTheSamePictureBetweenBars) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    View& view = View::getInstance();
    ASSERT_TRUE(view.open("test", 64, 64));
    view.setDesignSize({200, 100});
    view.setFrameSize(64, 32);
    view.settleDesignSize();
    // Takes what is waiting in the queue first, so the size pushed next is the last one to count.
    view.pollEvents();
    pushSize(32, 32);

    Scene* scene = Scene::create();
    Node* overlarge = ColorLayer::create(Color4(255, 0, 0, 255));
    // Reaches far beyond the design area on all sides, so it would color the bars too if drawing
    // weren't kept to the picture.
    overlarge->setContentSize({1000, 1000});
    overlarge->setPosition(-400, -400);
    scene->addChild(overlarge);
    MainLoop::getInstance().replaceScene(scene);
    MainLoop::getInstance().frame(0);

    EXPECT_EQ(view.getWindowSize(), Size(200, 100));
    // The 200 units of width go into 32 pixels, so the 100 of height take 16, which leaves bars of
    // 8 above and below. Window rows count downwards and design heights upwards, so row 8 is the
    // height 100 and row 24 the height 0.
    EXPECT_EQ(view.toDesign(0, 8), Vec2(0, 100));
    EXPECT_EQ(view.toDesign(32, 24), Vec2(200, 0));
    // The last row of each bar next to the picture and the first and last row of the picture
    // itself.
    for (int y : {7, 8, 23, 24}) EXPECT_EQ(view.readPixel(16, y).r, y == 8 || y == 23 ? 255 : 0) << y;
}

TEST(Application, APhonesPictureLiesFlatThoughTheWindowIsTurnedLateOrNever) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    View& view = View::getInstance();
    view.setOnPhone();
    ASSERT_TRUE(view.open("test", 36, 64));
    view.setDesignSize({200, 100});
    // Nobody turns it, and the program goes on. The picture fits the window that will lie flat.
    view.settleDesignSize();
    // The window is 36 by 64 but is reckoned as 64 by 36: at 200 units for 64 pixels, 36 pixels
    // are 112.5 units.
    EXPECT_EQ(view.getWindowSize(), Size(200, 112.5f));
    EXPECT_EQ(view.getShownArea().size.width, 200);
    // While the window still stands upright, 200 units go into 36 pixels, so its 64 pixels show
    // about 355 units of height.
    EXPECT_GT(view.getShownArea().size.height, 300);
    pushSize(64, 36);
    view.pollEvents();
    EXPECT_EQ(view.getShownArea(), Rect({}, {200, 112.5f}));
}

TEST(Application, EscapeIsTheBackKeyAndKeysRestWhileATextIsTyped) {
    struct Listening : Application {
        bool applicationDidFinishLaunching() override { return true; }
        void backKeyPressed() override { heard += '<'; }
        std::string heard;
    } application;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ASSERT_TRUE(View::getInstance().open("test", 16, 16));
    Scene* scene = Scene::create();
    KeyListener* listener = KeyListener::create();
    listener->struck = [&](const KeyStroke& key) { application.heard += key.character; };
    scene->addKeyListener(listener);
    EditBox* box = EditBox::create({16, 16});
    scene->addChild(box);
    MainLoop::getInstance().replaceScene(scene);
    MainLoop::getInstance().frame(0);

    box->startTyping();
    // The "a" is typed while the box has the keys, so the listener doesn't hear it. The first
    // escape only ends the typing. Its repetition isn't a new press, nor is that of "b". The last
    // escape finds nobody typing and is the back key.
    const std::pair<SDL_Keycode, bool> keysAndRepeats[] = {{SDLK_a, false},     {SDLK_ESCAPE, false},
                                                           {SDLK_ESCAPE, true}, {SDLK_b, false},
                                                           {SDLK_b, true},      {SDLK_ESCAPE, false}};
    for (auto [key, repeats] : keysAndRepeats) {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.repeat = repeats;
        event.key.keysym.sym = key;
        SDL_PushEvent(&event);
    }
    View::getInstance().pollEvents();
    EXPECT_EQ(application.heard, "b<");
}

TEST(Application, FingersOnTheBarsOnlyEndTheTypingAndThreeThatGoTogetherAreCancelled) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    View& view = View::getInstance();
    ASSERT_TRUE(view.open("test", 64, 32));
    view.setDesignSize({200, 100});
    view.settleDesignSize();
    view.pollEvents();
    // The picture now lies between 0.25 and 0.75 of the window's height.
    pushSize(64, 64);  // a quarter of it above the picture, and one below
    std::string heard;
    Scene* scene = Scene::create();
    TouchListener* listener = TouchListener::create();
    listener->began = [&](const Touch&) { return true; };
    listener->moved = [&](const Touch&) { heard += "moved "; };
    listener->ended = [&](const Touch&) { heard += "up "; };
    listener->cancelled = [&](const Touch&) { heard += "lost "; };
    scene->addTouchListener(listener);
    EditBox* box = EditBox::create({16, 16});
    scene->addChild(box);
    MainLoop::getInstance().replaceScene(scene);
    MainLoop::getInstance().frame(0);
    const auto touch = [](uint32_t type, int finger, float y) {
        SDL_Event event{};
        event.type = type;
        // SDL gives the places of fingers as parts of the window, from 0 to 1.
        event.tfinger.fingerId = finger;
        event.tfinger.x = 1;
        event.tfinger.y = y;
        SDL_PushEvent(&event);
    };

    // Where a finger goes down decides. One that starts on a bar isn't heard even when it moves
    // into the picture, while one that starts on the very edge is followed out onto the bar.
    const struct {
        float from, to;
        const char* outcome;
    } ways[] = {{0.2f, 0.5f, ""}, {0.8f, 0.5f, ""}, {0.25f, 0.1f, "moved up "}, {0.75f, 1, "moved up "}};
    for (const auto& [from, to, outcome] : ways) {
        box->startTyping();
        touch(SDL_FINGERDOWN, 0, from);
        touch(SDL_FINGERMOTION, 0, to);
        touch(SDL_FINGERUP, 0, to);
        view.pollEvents();
        EXPECT_EQ(std::exchange(heard, ""), outcome) << from;
        // Typing ends with each of the four, even with those that the listener isn't told of.
        EXPECT_FALSE(Input::getInstance().getTextReceiver()) << from;
    }

    // All fingers are down before the first goes up. Two end as usual, but with three each touch
    // is cancelled.
    for (const auto& [fingers, outcome] : {std::pair(2, "up up "), {3, "lost lost lost "}}) {
        for (int finger = 0; finger < fingers; ++finger) touch(SDL_FINGERDOWN, finger, 0.5f);
        for (int finger = 0; finger < fingers; ++finger) touch(SDL_FINGERUP, finger, 0.5f);
        view.pollEvents();
        EXPECT_EQ(std::exchange(heard, ""), outcome);
    }
    // The same finger three times in one poll. No two are down at once, so they aren't taken for
    // three together.
    for (int tap = 0; tap < 3; ++tap) {  // during a long frame
        touch(SDL_FINGERDOWN, 0, 0.5f);
        touch(SDL_FINGERUP, 0, 0.5f);
    }
    view.pollEvents();
    EXPECT_EQ(heard, "up up up ");
}

TEST(Application, AnInjectedTapLeavesTheDragOfTheMouseAlone) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ASSERT_TRUE(View::getInstance().open("test", 16, 16));
    std::string heard;
    Scene* scene = Scene::create();
    TouchListener* listener = TouchListener::create();
    // Takes only touches in the left half. The mouse events below leave their place at 0 and are
    // taken, and the tap at 12 isn't.
    listener->began = [](const Touch& touch) { return touch.location.x < 8; };
    listener->ended = [&](const Touch&) { heard += "up"; };
    listener->cancelled = [&](const Touch&) { heard += "lost"; };
    scene->addTouchListener(listener);
    MainLoop::getInstance().replaceScene(scene);
    MainLoop::getInstance().frame(0);
    auto mouse = [](uint32_t type) {
        SDL_Event event{};
        event.type = type;
        event.button.button = SDL_BUTTON_LEFT;
        SDL_PushEvent(&event);
        View::getInstance().pollEvents();
    };

    mouse(SDL_MOUSEBUTTONDOWN);
    // The tap comes while the button is held. It must not end the touch that belongs to the mouse,
    // so nothing is heard until the button goes up.
    Input::getInstance().touchBegan(0, {12, 12});
    Input::getInstance().touchEnded(0, {12, 12});
    EXPECT_EQ(heard, "");
    mouse(SDL_MOUSEBUTTONUP);
    EXPECT_EQ(heard, "up");
}
