// Another player of the sandbox's servers, without a client: it speaks the protocol on a real socket and
// keeps what it hears. Waiting for a message runs the test's own frames.
#pragma once

#include <deque>
#include <functional>

#include "sandbox/servers/connection.h"

class WirePlayer {
public:
    WirePlayer(unsigned short port, std::function<void()> frame);

    // Registers an account, makes a role of the same name, enters the world and says that it has loaded.
    void enter(const std::string& name, int profession = 1, int sex = 1);
    int64_t id = 0;

    // Steps of that, for any role: the choice at the login server, and the wish to be let in.
    void choose(int64_t role, int map);
    void knock(int64_t role);

    template <class Command, class Fill = void (*)(typename Command::Sent&)>
    void ask(
        Command command, Fill fill = [](typename Command::Sent&) {}) {
        typename Command::Sent request;
        fill(request);
        m_connection.deliver(command, sandbox::Link::bytesOf(request));
        m_connection.exchange();
    }
    // The oldest message of a command that hasn't been taken yet. One that doesn't come is thrown.
    template <class Command>
    typename Command::Received hear(Command command) {
        return sandbox::read<typename Command::Received>(take(command));
    }
    bool hasHeard(int command);
    void forget() { m_heard.clear(); }
    void hangUp() { m_connection.close(); }

private:
    std::string take(int command);

    sandbox::Connection m_connection;
    std::function<void()> m_frame;
    std::deque<sandbox::Envelope> m_heard;
};
