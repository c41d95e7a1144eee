// The base of the game's application object: the engine asks it to launch and tells it when it leaves the
// screen and returns.
#pragma once

#include <string>

#include "engine/main_loop.h"

namespace engine {

class Application {
public:
    Application();
    virtual ~Application();
    static Application* getInstance();  // null before the application exists

    virtual void initGLContextAttrs() {}
    virtual bool applicationDidFinishLaunching() = 0;
    virtual void applicationDidEnterBackground() {}
    virtual void applicationWillEnterForeground() {}
    virtual void backKeyPressed() {}  // Escape on a desktop; not when it ends the typing of a text

    // Runs until somebody asks for the end (MainLoop::end); answers the status of the process.
    int run();

    // Shows an address in the system's browser.
    static bool openAddress(const std::string& address);

    // Told by the view. While the application is away no frame runs, and the time away doesn't count.
    void enterBackground();
    void enterForeground();

private:
    bool m_inBackground = false;
    bool m_returned = false;  // the next frame is the first after the background
};

}  // namespace engine
