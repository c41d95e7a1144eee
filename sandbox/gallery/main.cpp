// Shows the gallery in a window, or keeps pictures of its pages and dialogs in a folder.
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <thread>

#include "app/app_delegate.h"
#include "base/file_tools.h"
#include "config/game_config.h"
#include "config/text_loader.h"
#include "engine/capture.h"
#include "engine/files.h"
#include "sandbox/gallery/gallery.h"
#include "sandbox/web.h"
#include "widgets/pictures/picture_sizes.h"

namespace {

// Runs in one of two ways: run() leaves the loop to the delegate, while keepPictures starts the
// application itself and steps the loop frame by frame. Both count on showFirstScene to bring up
// the gallery.
class GalleryApplication : public AppDelegate {
public:
    void showFirstScene() override {
        // Tables, addresses and picture sizes are set before the gallery is created, so that its
        // pages find them from the start.
        TextLoader::LoadAllTable();
        useWeb();
        m_loop.replaceScene(Gallery::create());
    }

    // A picture of each page as it opens and two seconds later, and one of each dialog that it opens.
    void keepPictures() {
        initGLContextAttrs();
        if (!applicationDidFinishLaunching()) return;
        // About three frames, so that the first scene is running before it is asked for below.
        pass(0.1f);
        // The cast is unchecked and holds only because showFirstScene makes a Gallery the running
        // scene.
        auto& gallery = static_cast<Gallery&>(*m_loop.getRunningScene());
        for (const Page::Entry* entry : Page::Entry::all()) {
            const Page& page = gallery.open(*entry);
            keep(entry->title + "-开始");
            // Longer than the 1.5 seconds that m_web waits, so that late pictures can be there for
            // the second shot.
            pass(2.5f);
            keep(entry->title);
            for (const auto& [name, open] : page.getOpeners()) {
                open();
                pass(1.2f);
                keep(entry->title + "-" + name);
                // Openers put their dialog into the scene under this name; left there, it would
                // cover the shots that follow.
                gallery.removeChildByName("box");
            }
        }
        m_loop.close();
    }

private:
    // The web host serves the dialogs' pages, and the pictures that are to arrive late at every start.
    void useWeb() {
        gameConfig& config = *gameConfig::getInstance();
        config.setStrInfo(gameConfig::loginSite, m_web.url(""));
        config.logger.officialurl = {m_web.url("/gallery/")};
        engine::Files& files = engine::Files::getInstance();
        // Copies kept from an earlier run would make these pictures appear at once. Removing a
        // file that doesn't exist is no error.
        for (const char* file :
             {"rawImg/60053.plist", "rawImg/60053.pvr.ccz", "rawImg/60054.plist", "rawImg/60054.pvr.ccz"})
            std::filesystem::remove(base::updateFolder() + file);
        const std::string sizes = files.getWritablePath() + "picinfo.txt";
        // The reader is given a single file, so the two lists are joined into one first.
        files.write(sizes,
                    files.readText(WEB "/update/picinfo.txt") + files.readText(WEB "/gallery/picinfo.txt"));
        widgets::readPictureSizes(sizes);
    }

    // In real time, for what comes from the web.
    void pass(float seconds) {
        // Each wake-up time is counted from the one before, not from the end of the frame, so the
        // time spent in frames doesn't add up. 2.5 seconds make about 75 frames.
        for (auto next = std::chrono::steady_clock::now(); seconds > 0; seconds -= 1 / 30.f) {
            m_loop.frame(1 / 30.f);
            std::this_thread::sleep_until(next += std::chrono::milliseconds(33));
        }
    }
    void keep(const std::string& name) {
        // The callback holds a reference to this local, so the function may not return before it
        // has been called; the loop below keeps frames going until then.
        bool done = false;
        engine::captureScreen(name + ".png", [&done](bool, const std::string& path) {
            std::printf("%s\n", path.c_str());
            done = true;
        });
        while (!done) m_loop.frame(0.01f);
    }

    engine::MainLoop& m_loop = engine::MainLoop::getInstance();
    sandbox::Web m_web{WEB, "/gallery/\n folder gallery\n wait 1.5"};
};

}  // namespace

int main(int count, char** arguments) {
    engine::Files& files = engine::Files::getInstance();
    files.setWritablePath((std::filesystem::temp_directory_path() / "gallery").string());
    std::string pictures;
    // Options come in pairs of name and value. A last name without a value is left out, and a pair
    // with an unknown name has no effect.
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string folder = std::filesystem::absolute(arguments[i + 1]);
        if (std::strcmp(arguments[i], "--data") == 0) files.setPackagedPath(folder);
        if (std::strcmp(arguments[i], "--pictures") == 0) pictures = folder;
    }
    files.makeDirectories(pictures.empty() ? files.getWritablePath() : pictures);
    // Replaces the temporary folder set above, so that captures, which are named without a folder,
    // land in the chosen one.
    if (!pictures.empty()) files.setWritablePath(pictures);
    GalleryApplication application;
    if (pictures.empty()) return application.run();
    application.keepPictures();
    return 0;
}
