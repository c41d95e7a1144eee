// The desktop program's way into the application.
#include <SDL2/SDL_filesystem.h>

#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <string>

#include "app/app_delegate.h"
#include "app/logo_scene.h"
#include "engine/files.h"
#include "engine/view.h"

static constexpr const char* help = R"(Options:
  --data FOLDER        the game's data; the servers stand there in config.xml and deployment.ini
  --servers ADDRESS    where the list of the servers is asked for instead, such as http://host/agent
  --writable FOLDER    what the client keeps: settings, updates; by default in your own data folder
  --size WIDTHxHEIGHT  of the window, in pixels; 1280x720 by default
Without a display the client runs all the same, unseen.
)";

// The user's data folder, as the system has it.
static std::string usualWritableFolder() {
    char* found = SDL_GetPrefPath("", "TalvoGame");
    std::string folder = found ? found : std::filesystem::temp_directory_path() / "TalvoGame";
    SDL_free(found);
    return folder;
}

// False for what isn't an option.
static bool takeOption(const std::string& option, const std::string& value) {
    engine::Files& files = engine::Files::getInstance();
    int width = 0, height = 0;
    if (option == "--data" && std::filesystem::is_directory(value)) {
        files.setPackagedPath(std::filesystem::absolute(value));
    } else if (option == "--writable" && files.makeDirectories(std::filesystem::absolute(value))) {
        files.setWritablePath(std::filesystem::absolute(value));
    } else if (option == "--servers" && value.starts_with("http")) {
        LogoScene::setAgentAddress(value);
    } else if (option == "--size" && std::sscanf(value.c_str(), "%dx%d", &width, &height) == 2 && width > 0 &&
               height > 0) {
        engine::View::getInstance().setFrameSize(width, height);
    } else {
        return false;
    }
    return true;
}

int runClient(int count, char** arguments) {
    engine::Files::getInstance().setWritablePath(usualWritableFolder());
    for (int i = 1; i < count; i += 2) {
        const bool asksForHelp = std::strcmp(arguments[i], "--help") == 0;
        if (!asksForHelp && i + 1 < count && takeOption(arguments[i], arguments[i + 1])) continue;
        if (!asksForHelp)
            std::fprintf(stderr, "What is \"%s %s\"?\n", arguments[i], i + 1 < count ? arguments[i + 1] : "");
        std::fputs(help, asksForHelp ? stdout : stderr);
        return asksForHelp ? 0 : 2;
    }
    for (int end : {SIGINT, SIGTERM}) std::signal(end, [](int) { engine::MainLoop::getInstance().end(); });
    AppDelegate application;
    return application.run();
}
