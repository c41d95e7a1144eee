// The stand-in servers as a program: `sandbox_server [PORT]` answers as the files in sandbox/answers say.
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

#include "sandbox/game_server.h"

int main(int count, char** arguments) try {
    std::string answers;
    for (const auto& file : std::filesystem::directory_iterator(ANSWERS)) {
        std::ifstream text(file.path());
        answers.append(std::istreambuf_iterator<char>(text), {});
        answers += '\n';
    }
    sandbox::GameServer server(answers, count > 1 ? std::stoi(arguments[1]) : 7100);
    std::printf("The game servers answer on 127.0.0.1:%d\n", server.port());
    std::fflush(stdout);
    pause();
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
