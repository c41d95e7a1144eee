// The whole client in a test's process, without a display: against the sandbox's data, with a writable folder
// of its own. The test runs its frames, taps what is on the screen by its text or name, and keeps pictures of
// it in the folder "screenshots" beside the test programs.
#pragma once

#include <chrono>
#include <fstream>
#include <functional>
#include <thread>

#include "app/app_delegate.h"
#include "app/new_package.h"
#include "engine/button.h"
#include "engine/files.h"
#include "support/pictures.h"
#include "support/places.h"
#include "support/temporary_folder.h"
#include "support/threads.h"
#include "widgets/texts/qx_rich_text.h"

class ClientProgram {
public:
    ClientProgram() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        setenv("LP_NUM_THREADS", "0", 0);  // the tests run side by side
        engine::Files::getInstance().setWritablePath(m_folder.path());
        engine::Files::getInstance().setPackagedPath(sourceFolder() + "/sandbox/data");
        update::followNewPackage();  // as in an earlier start, so that what a test writes below stays
    }
    ~ClientProgram() { leave(); }

    // Before the start: a file in the writable folder. Under "upd/" it is found before the sandbox's own.
    void write(const std::string& name, const std::string& content) {
        const std::filesystem::path path = m_folder.path() + name;
        std::filesystem::create_directories(path.parent_path());
        engine::Files::getInstance().write(path, content);
    }
    const std::string& writableFolder() const { return m_folder.path(); }

    void start() {
        m_application = std::make_unique<AppDelegate>();
        if (beforeLaunch) beforeLaunch();
        m_application->initGLContextAttrs();
        if (!m_application->applicationDidFinishLaunching()) std::abort();
        frame();
    }
    // As if somebody had closed the window.
    void leave() {
        if (!m_application) return;
        loop.close();
        engine::View::getInstance().close();
        m_application = nullptr;
    }

    // Time: one frame; the game's time alone; or real time, several times as fast, until something holds
    // (false when it doesn't within some seconds of both times). What another thread is given in one frame
    // is done before the next, so that a test goes the same way on any machine.
    void frame(float seconds = 1 / 60.f) {
        prepareFrame(seconds);
        loop.frame(seconds);
        waitForThreads();
    }
    // All that precedes the client's own part of a frame.
    void prepareFrame(float seconds) {
        waitForThreads();
        if (!eachFrame) return;
        eachFrame(seconds);
        waitForThreads();
    }
    void pass(float seconds) {
        const int frames = 10;
        for (int i = 0; i < frames; ++i) frame(seconds / frames);
    }
    bool until(const std::function<bool()>& condition, double seconds = 20) {
        const auto start = std::chrono::steady_clock::now();
        for (int frames = 0; !condition(); ++frames) {
            const std::chrono::duration<double> waited = std::chrono::steady_clock::now() - start;
            if (waited.count() > seconds && frames > seconds * 60) return false;
            frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(3));  // for downloads and films
        }
        return true;
    }

    // What the player sees: the frontmost node with this name or text, or else whose text holds these words.
    // Without words it is the whole scene.
    engine::Node* find(const std::string& nameOrText) const {
        engine::Scene* scene = loop.getRunningScene();
        if (!scene || nameOrText.empty()) return scene;
        engine::Node* exact = find(scene, nameOrText, true);
        return exact ? exact : find(scene, nameOrText, false);
    }
    bool isShown(const std::string& nameOrText) const { return find(nameOrText) != nullptr; }
    // Touches its middle. False when there is no such thing.
    bool tap(const std::string& nameOrText) {
        engine::Node* node = find(nameOrText);
        if (!node) return false;
        const engine::Vec2 middle = node->toWorld(engine::Vec2(node->getContentSize()) / 2);
        engine::Input::getInstance().touchBegan(1, middle);
        engine::Input::getInstance().touchEnded(1, middle);
        frame();
        return true;
    }

    void screenshot(const std::string& name) const {
        const engine::View& view = engine::View::getInstance();
        const engine::Size size = view.getFrameSize();
        const auto file = pngOf(size.width, size.height, view.readPixels());
        std::filesystem::create_directories(m_screenshots);
        std::ofstream(m_screenshots / (name + ".png"), std::ios::binary)
            .write(reinterpret_cast<const char*>(file.data()), file.size());
    }

    std::function<void()> beforeLaunch;            // once the application object exists
    std::function<void(float seconds)> eachFrame;  // what else runs in the frames, such as servers
    engine::MainLoop& loop = engine::MainLoop::getInstance();

    // The same below one node.
    static engine::Node* find(engine::Node* node, const std::string& wanted, bool exact) {
        if (!node->isVisible()) return nullptr;
        const auto& children = node->getChildren();  // in the order of drawing
        for (auto child = children.rbegin(); child != children.rend(); ++child) {
            if (engine::Node* found = find(*child, wanted, exact)) return found;
        }
        std::string text;
        if (auto* label = dynamic_cast<engine::Label*>(node)) text = label->getString();
        if (auto* button = dynamic_cast<engine::Button*>(node)) text = button->getCaption();
        if (auto* rich = dynamic_cast<QxRichText*>(node)) text = rich->getString();
        const bool says = exact ? text == wanted : text.find(wanted) != std::string::npos;
        return node->getName() == wanted || says ? node : nullptr;
    }

private:
    TemporaryFolder m_folder;
    const std::filesystem::path m_screenshots = std::filesystem::absolute("screenshots");
    std::unique_ptr<AppDelegate> m_application;
};
