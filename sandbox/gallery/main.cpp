// Shows the gallery in a window, or keeps pictures of it and of its dialogs in a folder.
#include <cstdio>
#include <cstring>
#include <filesystem>

#include "app/app_delegate.h"
#include "config/text_loader.h"
#include "engine/capture.h"
#include "engine/files.h"
#include "sandbox/gallery/gallery.h"

namespace {

class GalleryApplication : public AppDelegate {
public:
    bool applicationDidFinishLaunching() override {
        if (!AppDelegate::applicationDidFinishLaunching()) return false;
        TextLoader::LoadAllTable();
        m_loop.replaceScene(Gallery::create());
        return true;
    }

    // One picture of the gallery, and one of each dialog as it stands after a second.
    void keepPictures() {
        initGLContextAttrs();
        if (!applicationDidFinishLaunching()) return;
        pass(0.5f);
        keep("gallery");
        std::vector<engine::Ref<engine::Node>> buttons;
        for (const auto& child : m_loop.getRunningScene()->getChildren()) {
            if (!child->getName().empty()) buttons.push_back(child);
        }
        for (const auto& button : buttons) {
            engine::Input::getInstance().touchBegan(1, button->getPosition());
            engine::Input::getInstance().touchEnded(1, button->getPosition());
            pass(1.2f);
            keep(button->getName());
            m_loop.getRunningScene()->removeChildByName("box");
        }
        m_loop.close();
    }

private:
    void pass(float seconds) {
        for (; seconds > 0; seconds -= 0.1f) m_loop.frame(0.1f);
    }
    void keep(const std::string& name) {
        bool done = false;
        engine::captureScreen(name + ".png", [&done](bool, const std::string& path) {
            std::printf("%s\n", path.c_str());
            done = true;
        });
        while (!done) m_loop.frame(0.01f);
    }

    engine::MainLoop& m_loop = engine::MainLoop::getInstance();
};

}  // namespace

int main(int count, char** arguments) {
    engine::Files& files = engine::Files::getInstance();
    files.setWritablePath((std::filesystem::temp_directory_path() / "gallery").string());
    std::string pictures;
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string folder = std::filesystem::absolute(arguments[i + 1]);
        if (std::strcmp(arguments[i], "--data") == 0) files.setPackagedPath(folder);
        if (std::strcmp(arguments[i], "--pictures") == 0) pictures = folder;
    }
    files.makeDirectories(pictures.empty() ? files.getWritablePath() : pictures);
    if (!pictures.empty()) files.setWritablePath(pictures);
    GalleryApplication application;
    if (pictures.empty()) return application.run();
    application.keepPictures();
    return 0;
}
