// The stand-in servers as a program: `sandbox_server [ACCOUNTS_FILE [CROWD]]` serves the sandbox's world and
// its web hosts, on the ports that sandbox/data names, until it is ended.
#include <chrono>
#include <cstdio>
#include <thread>

#include "sandbox/servers/servers.h"
#include "sandbox/web.h"

int main(int count, char** arguments) try {
    using Clock = std::chrono::steady_clock;
    constexpr int gamePort = 7100, webPort = 7180;
    sandbox::Servers servers(SANDBOX "/data", {.port = gamePort,
                                               .accountsFile = count > 1 ? arguments[1] : "",
                                               .crowd = count > 2 ? std::atoi(arguments[2]) : 0});
    sandbox::Web web(SANDBOX "/web", "", webPort);
    servers.realm().site.serveOn(web);
    std::printf("The game servers answer on 127.0.0.1:%d, the web on %s\n", servers.port(),
                web.url().c_str());
    std::fflush(stdout);
    for (Clock::time_point last = Clock::now();; std::this_thread::sleep_for(std::chrono::milliseconds(5))) {
        const Clock::time_point now = Clock::now();
        servers.step(std::chrono::duration<double>(now - std::exchange(last, now)).count());
    }
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
