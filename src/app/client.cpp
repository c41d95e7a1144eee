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
    // Null when SDL can't provide the folder; the temporary folder serves then. The text belongs
    // to the caller and is freed once it has been copied.
    char* found = SDL_GetPrefPath("", "TalvoGame");
    std::string folder = found ? found : std::filesystem::temp_directory_path() / "TalvoGame";
    SDL_free(found);
    return folder;
}

// What is wrong with an option; empty when it was taken.
static std::string takeOption(const std::string& option, const std::string& value) {
    engine::Files& files = engine::Files::getInstance();
    if (option == "--data") {
        if (!std::filesystem::is_directory(value))
            return "There is no folder \"" + value + "\" with the game's data.";
        // Made absolute, so that a later change of the working directory doesn't matter.
        files.setPackagedPath(std::filesystem::absolute(value));
    } else if (option == "--writable") {
        // The folder is made before it is set, so a failure leaves the former one in use.
        if (value.empty() || !files.makeDirectories(std::filesystem::absolute(value)))
            return "The folder \"" + value + "\" can't be made.";
        files.setWritablePath(std::filesystem::absolute(value));
    } else if (option == "--servers") {
        if (!value.starts_with("http")) return "\"" + value + "\" is no web address.";
        LogoScene::setAgentAddress(value);
    } else if (option == "--size") {
        int width = 0, height = 0;
        // Both numbers have to be read: "1280" gives only one and is refused, and so is "0x720"
        // for its width.
        if (std::sscanf(value.c_str(), "%dx%d", &width, &height) != 2 || width <= 0 || height <= 0)
            return "\"" + value + "\" is no size, such as 1280x720.";
        engine::View::getInstance().setFrameSize(width, height);
    } else {
        return "What is \"" + option + "\"?\n" + help;
    }
    return "";
}

// Gives 0 after the help, 2 after a faulty option, and otherwise what the application's run
// returns.
int runClient(int count, char** arguments) {
    // Set before the options are read, so that --writable can replace it.
    engine::Files::getInstance().setWritablePath(usualWritableFolder());
    // Options come in pairs of name and value, hence the step of two. --help is recognised only
    // where a name is expected.
    for (int i = 1; i < count; i += 2) {
        if (std::strcmp(arguments[i], "--help") == 0) {
            std::fputs(help, stdout);
            return 0;
        }
        // A name at the very end gets an empty value, which each of the options refuses with its
        // own message.
        const std::string fault = takeOption(arguments[i], i + 1 < count ? arguments[i + 1] : "");
        if (fault.empty()) continue;
        std::fprintf(stderr, "%s\n", fault.c_str());
        return 2;
    }
    for (int end : {SIGINT, SIGTERM}) std::signal(end, [](int) { engine::MainLoop::getInstance().end(); });
    // Built only now because its constructor already starts services; the folders, the address and
    // the window's size have to be settled before that.
    AppDelegate application;
    return application.run();
}
