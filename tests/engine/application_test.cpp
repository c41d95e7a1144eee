#include "engine/application.h"

#include <SDL2/SDL_events.h>

#include "engine/view.h"

using namespace engine;
using testing::ElementsAre;

namespace {

void push(uint32_t type) {
    SDL_Event event{};
    event.type = type;
    SDL_PushEvent(&event);
}

// Sent away with a finger on the screen, and back after a third of a second.
class Traveller : public Application {
public:
    bool applicationDidFinishLaunching() override {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        Scene* scene = Scene::create();
        TouchListener* listener = TouchListener::create();
        listener->began = [](const Touch&) { return true; };
        listener->cancelled = [this](const Touch&) { told.push_back("finger gone"); };
        scene->addTouchListener(listener);
        scene->startTimer([this](float seconds) { frame(seconds); });
        MainLoop::getInstance().replaceScene(scene);
        return View::getInstance().open("test", 16, 16);
    }
    void applicationDidEnterBackground() override {
        told.push_back("away");
        m_back = std::thread([] {
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
            push(SDL_APP_DIDENTERFOREGROUND);
        });
    }
    void applicationWillEnterForeground() override {
        told.push_back("back");
        m_back.join();
        m_isBack = true;
    }

    std::vector<std::string> told;
    float firstFrame = 0;

private:
    void frame(float seconds) {
        if (m_isBack) {
            firstFrame = seconds;
            MainLoop::getInstance().end();
        } else if (m_frames++ == 1) {
            Input::getInstance().touchBegan(1, {1, 1});
            push(SDL_APP_WILLENTERBACKGROUND);
        }
    }

    std::thread m_back;
    bool m_isBack = false;
    int m_frames = 0;
};

}  // namespace

TEST(Application, TimeAwayDoesNotCount) {
    Traveller application;
    EXPECT_EQ(application.run(), 0);
    EXPECT_THAT(application.told, ElementsAre("finger gone", "away", "back"));
    EXPECT_FLOAT_EQ(application.firstFrame, MainLoop::getInstance().getSecondsPerFrame());
}
