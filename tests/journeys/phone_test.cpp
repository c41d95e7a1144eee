// The client under the conditions of a phone: the data lie in the application's package, which the activity
// names; the working directory is "/"; there is no home, and fontconfig knows no font. The window opens
// upright and is turned later.
#include "engine/phone.h"

#include <SDL2/SDL.h>

#include "engine/java.h"
#include "support/archives.h"
#include "support/java_machine.h"
#include "support/whole_game.h"

namespace fs = std::filesystem;
using engine::Files;

namespace {

class OnAPhone : public WholeGame {
protected:
    OnAPhone() {
        packData();
        startActivity();
        fs::create_directories(root.path() + "system/fonts");
        fs::create_symlink("/usr/share/fonts/truetype/wqy/wqy-microhei.ttc",
                           root.path() + "system/fonts/DroidSansFallback.ttf");
        Files::getInstance().write(root.path() + "fonts.conf", "<fontconfig/>");
        setenv("FONTCONFIG_FILE", (root.path() + "fonts.conf").c_str(), 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        for (const char* variable : {"HOME", "XDG_DATA_HOME"}) unsetenv(variable);
        fs::current_path("/");
        Files::getInstance().setPackagedPath("/");
        // The application object is made when the library is loaded, before any place is known.
        Files::getInstance().setWritablePath(root.path() + "nowhere");
        program.beforeLaunch = [this] {
            fs::rename(program.writableFolder(), root.path() + "files");  // the system has a folder beside it
            EXPECT_TRUE(engine::settleOnPhone(root.path() + "files/", root.path()));
            turnWindow();
        };
    }

    // Whether the picture changes when the thing is hidden.
    bool leavesInk(engine::Node* node) {
        program.frame(0);
        const auto shown = engine::View::getInstance().readPixels();
        node->setVisible(false);
        program.frame(0);
        node->setVisible(true);
        return shown != engine::View::getInstance().readPixels();
    }

    TemporaryFolder root;

private:
    // It opens nearly square, so that the pixels without a display suffice before and after.
    void turnWindow() {
        engine::View::getInstance().setFrameSize(1280, 1300);
        SDL_InitSubSystem(SDL_INIT_EVENTS);
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = SDL_WINDOWEVENT_SIZE_CHANGED;
        event.window.data1 = 1280;
        event.window.data2 = 576;
        SDL_PushEvent(&event);
    }

    void packData() {
        const fs::path data = sourceFolder() + "/sandbox/data";
        ArchiveEntries entries{{"classes.dex", "code"}};
        for (const auto& file : fs::recursive_directory_iterator(data)) {
            if (!file.is_regular_file()) continue;
            entries.emplace_back("assets" / file.path().lexically_relative(data),
                                 Files::getInstance().readText(file.path()));
        }
        writeArchive(root.path() + "base.apk", entries);
    }

    void startActivity() {
        const char* activity = "org/client/AppActivity";
        engine::Java::setMachine(startJavaMachine(
            activity,
            "package org.client; public class AppActivity { String getPackageCodePath() { return \"" +
                root.path() + "base.apk\"; } }"));
        JNIEnv* environment = engine::Java::getEnvironment();
        engine::Java::setActivity(environment->AllocObject(environment->FindClass(activity)));
    }
};

}  // namespace

// Only the given address and the updated deployment.ini name the ports of this test's servers.
TEST_F(OnAPhone, ThePlayerGetsFromTheLogoIntoTheWorldAndSeesLetters) {
    program.write("ClientConfig.cfg", "[general]\nAllowAgreement_1=1\n");
    program.start();
    program.screenshot("phone-1-logo");
    EXPECT_EQ(engine::View::getInstance().getVisibleSize(), engine::Size(1600, 720));
    ASSERT_TRUE(comesTo("SceneServerList"));
    ASSERT_NO_FATAL_FAILURE(openLoginScreen());
    photograph("phone-2-login");
    ASSERT_NO_FATAL_FAILURE(enterWorld("青岚"));
    photograph("phone-3-world");

    engine::Node* name = program.find("青岚");
    ASSERT_TRUE(name);
    EXPECT_GT(name->getContentSize().width, 20);
    EXPECT_TRUE(leavesInk(name));
    EXPECT_EQ(Files::getInstance().list(root.path() + "no_backup"), std::vector<std::string>{"device.key"});
}
