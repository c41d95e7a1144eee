#include "engine/application.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "engine/java.h"
#include "engine/log.h"
#include "engine/phone.h"
#include "engine/touch.h"
#include "engine/view.h"

namespace engine {

static Application* current = nullptr;

Application::Application() {
    MainLoop::getInstance();  // its thread is the main one until the application runs
    current = this;
}

Application::~Application() {
    if (current == this) current = nullptr;
}

Application* Application::getInstance() {
    return current;
}

int Application::run() {
    using Clock = std::chrono::steady_clock;
    MainLoop& loop = MainLoop::getInstance();
    loop.takeThread();  // what the launch creates belongs to the first frame
#ifdef __ANDROID__
    Java::setActivity(static_cast<jobject>(SDL_AndroidGetActivity()));
    const char* writable = SDL_AndroidGetInternalStoragePath();
    if (!writable || !settleOnPhone(writable, "/")) return 1;
#endif
    initGLContextAttrs();
    if (!applicationDidFinishLaunching()) return 1;

    Clock::time_point last = Clock::now(), planned = last;
    while (!loop.hasEnded()) {
        while (m_inBackground && !loop.hasEnded()) {
            View::getInstance().pollEvents();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        Clock::time_point now = Clock::now();
        float seconds = std::chrono::duration<float>(now - last).count();
        if (std::exchange(m_returned, false)) seconds = loop.getSecondsPerFrame();
        last = now;
        loop.frame(seconds);
        // Counted from the planned time, since each frame starts a little late. A long one isn't made up for.
        planned += std::chrono::duration_cast<Clock::duration>(
            std::chrono::duration<float>(loop.getSecondsPerFrame()));
        planned = std::max(planned, Clock::now());
        std::this_thread::sleep_until(planned);
    }
    loop.close();
    View::getInstance().close();
    return 0;
}

bool Application::openAddress(const std::string& address) {
    // What begins with a dash would be an option of the program that opens it.
    bool opened = !address.empty() && address[0] != '-' && SDL_OpenURL(address.c_str()) == 0;
    // The query may hold an account and a signature.
    if (!opened) log("Can't open %s", address.substr(0, address.find('?')).c_str());
    return opened;
}

void Application::enterBackground() {
    if (std::exchange(m_inBackground, true)) return;
    Input::getInstance().cancelAllTouches();  // nobody tells when those fingers leave the screen
    applicationDidEnterBackground();
}

void Application::enterForeground() {
    if (!std::exchange(m_inBackground, false)) return;
    m_returned = true;
    applicationWillEnterForeground();
}

}  // namespace engine
