// A scripted game server for tests; the living one is in sandbox/servers. It answers as a text tells it:
//
//     # a command that the client sends, and below it, indented, the answers with their fields
//     ID_COMMAND_WORD_C_TouchRun
//         ID_COMMAND_WORD_SynchronizeRun dw_roleid: 7 f_speed: 1.5
//         wait 0.5
//         ID_COMMAND_WORD_RoleHpChange n_hp: 20
//     # what a new connection is greeted with; `cut` ends it
//     connected
//         cut
//
// In a test:
//
//     sandbox::GameServer server("ID_COMMAND_WORD_CS_heartbeat\n ID_COMMAND_WORD_CS_heartbeat");
//     client->connect("127.0.0.1", server.port());
//     EXPECT_EQ(server.receive(ID_COMMAND_WORD_C_GMCommand).sz_command(), "help");
//
// It serves one client at a time. What doesn't come within 30 seconds, and a mistake in the answers, is
// thrown.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "proto/Game_Person.pb.h"
#include "proto/commands.h"

namespace sandbox {

class GameServer {
public:
    // On a free port, unless one is given.
    explicit GameServer(const std::string& answers = "", unsigned short port = 0);
    ~GameServer();
    unsigned short port() const { return m_port; }

    // The next message of this command that the client sent; others wait for their turn.
    template <class Command>
    typename Command::Sent receive(Command command) {
        typename Command::Sent message;
        message.ParsePartialFromString(take(command).info());
        return message;
    }
    Person::BaseMsg take(int command);
    // Without waiting: whether there is one, and all that there are.
    bool has(int command);
    std::list<Person::BaseMsg> takeAll();

    // To the client, which is waited for: a message, or any bytes.
    template <class Command>
    void send(Command command, const typename Command::Received& message) {
        sendBytes(frame(command, message.SerializePartialAsString()));
    }
    void sendBytes(const std::string& bytes);
    static std::string frame(int command, const std::string& info);
    // Messages written like the answers, each from a line that starts with its command.
    void say(const std::string& messages) { sendBytes(frames(messages)); }
    static std::string frames(const std::string& messages);

    // Trouble: ends the connection now, or as soon as so many more bytes have gone to the client.
    void cut();
    void cutAfter(size_t bytes);

private:
    struct Answer {
        std::string frame = "";
        float wait = 0;  // seconds before it
        bool cut = false;
    };

    void readAnswers(const std::string& text);
    void serve();
    void serveClient(int client);
    void answer(int command);
    void waitFor(std::unique_lock<std::mutex>& lock, const char* failure,
                 const std::function<bool()>& condition);

    std::map<int, std::vector<Answer>> m_answers;  // by command; 0 is a new connection
    int m_listener = -1;
    unsigned short m_port = 0;

    std::mutex m_sending;  // held for a whole piece, and to close the connection
    std::mutex m_mutex;    // guards what follows
    std::condition_variable m_changed;
    bool m_running = true;
    int m_client = -1;
    size_t m_left = SIZE_MAX;  // bytes until the connection is cut
    std::list<Person::BaseMsg> m_received;

    std::thread m_thread;
};

}  // namespace sandbox
