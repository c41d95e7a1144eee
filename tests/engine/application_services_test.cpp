// What the application offers beside its frames: notices, the browser, pictures of the screen.
#include <sys/stat.h>

#include "engine/application.h"
#include "engine/capture.h"
#include "engine/files.h"
#include "engine/image_file.h"
#include "engine/notices.h"
#include "support/frames.h"
#include "support/stage.h"
#include "support/temporary_folder.h"

using namespace engine;

TEST(Notices, ReachTheirObserversWhoMayLeaveAtAnyTime) {
    struct Screen : Object {
        // An object observes from its making to its end. The destructor has to take it off the
        // list, or a later notice would call an object that is gone.
        Screen(std::vector<std::string>& heard, std::string name) : heard(heard), name(std::move(name)) {
            Notices::getInstance().observe(this, "Away", {this, &Screen::onAway});
        }
        ~Screen() override { Notices::getInstance().stopObserving(this); }
        void onAway(Object* sender) {
            heard.push_back(name);
            // Gives up the only reference, so the destructor runs inside send(), while the list is
            // being gone through. Nothing may touch the object after this.
            if (sender == this) release();
        }
        std::vector<std::string>& heard;
        std::string name;
    };
    std::vector<std::string> heard;
    Notices& notices = Notices::getInstance();
    Screen kept(heard, "kept");
    Screen* sender = new Screen(heard, "sender");  // ends in the first call
    // The address of the log only serves to name the observer, for stopObserving() below.
    notices.observe(&heard, "Away", [&](Object*) { heard.push_back("last"); });
    notices.observe(&heard, "Back", [&](Object*) { heard.push_back("back"); });

    // All three hear it in the order in which they signed up, "last" too, although the one before
    // it leaves during the call.
    notices.send("Away", sender);
    notices.send("Unknown");
    // Takes back one notice only, so "Back" is still heard.
    notices.stopObserving(&heard, "Away");
    notices.send("Away");
    notices.send("Back");
    EXPECT_EQ(heard, (std::vector<std::string>{"kept", "sender", "last", "kept", "back"}));
}

TEST(Application, OpensAnAddressInTheBrowser) {
    TemporaryFolder folder;
    std::string program = folder.path() + "xdg-open", opened = folder.path() + "opened";
    // Stands in for the system's program and writes down its argument. It writes to another name
    // and then renames, so the file that is waited for is complete as soon as it exists.
    Files::getInstance().write(
        program, "#!/bin/sh\nprintf %s \"$1\" > " + opened + ".new\nmv " + opened + ".new " + opened);
    chmod(program.c_str(), 0755);
    // The folder comes first, so that its xdg-open is found. The others are needed for mv.
    setenv("PATH", (folder.path() + ":/usr/bin:/bin").c_str(), 1);
    // The address has to arrive as it is, though a shell would replace $HOME and end the command
    // at the semicolon.
    EXPECT_TRUE(Application::openAddress("https://a.example/?q=1&w=$HOME;x"));
    // A program would take this for an option, not for an address.
    EXPECT_FALSE(Application::openAddress("--help"));
    EXPECT_TRUE(framesUntil([&] { return Files::getInstance().exists(opened); }));
    EXPECT_EQ(Files::getInstance().readText(opened), "https://a.example/?q=1&w=$HOME;x");
}

TEST(Capture, WritesTheFrameAsItIsShown) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    Stage stage(8, 4);
    Renderer::getInstance().setClearColor({10, 200, 30, 255});
    std::vector<uint8_t> pixels;
    for (int i = 0; i < 8 * 4; ++i) pixels.insert(pixels.end(), {10, 200, 30, 255});
    int answers = 0;
    captureScreen("screen.png", [&](bool success, const std::string& path) {
        EXPECT_TRUE(success);
        EXPECT_EQ(path, folder.path() + "screen.png");
        Ref<Image> image = loadImage(path);
        ASSERT_TRUE(image);
        EXPECT_EQ(image->getWidth(), 8);
        EXPECT_EQ(image->getPixels(), pixels);
        ++answers;
    });
    // The folder doesn't exist, so writing fails, and this has to be answered as well.
    captureScreen("no folder/screen.png", [&](bool success, const std::string&) {
        EXPECT_FALSE(success);
        ++answers;
    });
    // No answer comes from within captureScreen() itself, only in later frames.
    EXPECT_EQ(answers, 0);
    // Waits for both, as the functions refer to variables of this test.
    ASSERT_TRUE(framesUntil([&] { return answers == 2; }));
}
