// However the client is left, its process ends well: all threads are done, and with the address sanitizer
// nothing is reported.
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include <csignal>

#include "login/message_box_relink.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "sandbox/game_server.h"
#include "support/client_program.h"
#include "support/frames.h"
#include "world/world.h"

namespace {

// Checks that the client stops cleanly, once inside the test's process and once as a process of
// its own. The first test counts the entries of /proc/self/task, one for each thread, before the
// client starts and after it has been left in each of four states. The second starts the built
// program, waits for a sign of life in its error output and ends it with SIGTERM.
int threads() {
    int count = 0;
    for ([[maybe_unused]] const auto& thread : std::filesystem::directory_iterator("/proc/self/task"))
        ++count;
    return count;
}

}  // namespace

TEST(Leaving, EndsEveryThreadInEveryState) {
    ClientState& state = ClientState::getInstance();
    c_tcp_client& client = *c_tcp_client::getSingleton();
    sandbox::GameServer server;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    // Tells Mesa's software renderer to work without threads of its own, which would disturb the
    // count.
    setenv("LP_NUM_THREADS", "0", 1);
    // Opened and closed once before the count, so that whatever the driver keeps for good is in it
    // from the start.
    engine::View::getInstance().open("", 64, 64);
    engine::View::getInstance().close();
    const int before = threads();  // the stand-in server's, and what the drawing driver keeps
    for (GameState left : {GameState::start, GameState::login, GameState::loading, GameState::world}) {
        SCOPED_TRACE(int(left));
        {
            ClientProgram program;
            program.start();
            state.m_bLinkNotice = true;
            if (left == GameState::login) state.gotoSelectServer();
            if (left == GameState::loading) state.setLinkState(LinkState::mapServer);
            if (left == GameState::world) {
                World::getInstance().open();
                program.loop.getRunningScene()->addChild(MessageBoxReLink::create());
            }
            client.connect("127.0.0.1", server.port());
            // In the start state nobody waits for the connection, so the client may also be left
            // while it is still being made.
            if (left != GameState::start) program.until([&] { return client.is_connected(); });
            program.pass(0.3f);
            // The program is destroyed at the end of this block, before the threads are counted
            // again.
            program.leave();
        }
        EXPECT_FALSE(client.is_connected());
        EXPECT_EQ(threads(), before);
    }
}

TEST(Leaving, TheProcessEndsWithoutAFault) {
    TemporaryFolder writable;
    // The client is expected one folder above the one that holds the test's program.
    const std::string program =
        std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "client";
    const std::string data = sourceFolder() + "/sandbox/data";
    // The pointers belong to strings that must live until the process is spawned; the null ends
    // the list.
    const char* arguments[] = {program.c_str(),         "--data", data.c_str(), "--writable",
                               writable.path().c_str(), "--size", "640x360",    nullptr};
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const std::string log = writable.path() + "errors";
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The error output goes to a file that logged() reads again at each poll.
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, log.c_str(), O_WRONLY | O_CREAT, 0600);
    pid_t process = 0;
    const int error =
        posix_spawn(&process, program.c_str(), &files, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&files);
    // posix_spawn() returns the error number itself instead of setting errno.
    ASSERT_EQ(error, 0);
    auto logged = [&] { return engine::Files::getInstance().readText(log); };
    // The client handles the signal from its first line on. How far it gets after that doesn't matter.
    EXPECT_TRUE(framesUntil([&] { return logged().find("QXGame Ver") != std::string::npos; }));
    std::this_thread::sleep_for(std::chrono::seconds(2));
    kill(process, SIGTERM);
    int status = -1;
    waitpid(process, &status, 0);
    // The exit code means something only if the process ended by itself. One killed by the signal
    // fails here.
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) == 0) << "status " << status << "\n" << logged();
}
