// The stand-in servers as a program: `sandbox_server [PORT [WEB_PORT]]` answers as the files in
// sandbox/answers and sandbox/web say.
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

#include "sandbox/game_server.h"
#include "sandbox/web.h"

int main(int count, char** arguments) try {
    std::string answers;
    for (const auto& file : std::filesystem::directory_iterator(ANSWERS)) {
        std::ifstream text(file.path());
        answers.append(std::istreambuf_iterator<char>(text), {});
        answers += '\n';
    }
    sandbox::GameServer server(answers, count > 1 ? std::stoi(arguments[1]) : 7100);
    sandbox::Web web(WEB, "", count > 2 ? std::stoi(arguments[2]) : 7180);
    std::printf("The game servers answer on 127.0.0.1:%d, the web on %s\n", server.port(), web.url().c_str());
    std::fflush(stdout);
    pause();
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
