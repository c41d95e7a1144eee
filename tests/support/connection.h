// The network client with a test's server: steps it like the game's frames do, and counts what it tells.
#pragma once

#include <chrono>
#include <thread>

#include "net/messages.h"
#include "net/tcp_client.h"
#include "sandbox/game_server.h"

class Connection : public testing::Test {
protected:
    Connection() {
        client.initialize();
        client.connected().connect([this] { ++connects; });
        client.disconnected().connect([this] { ++drops; });
    }
    ~Connection() override {
        client.shutdown();
        client.connected().clear();
        client.disconnected().clear();
    }

    // Steps until the condition holds; false after half a minute.
    template <class Condition>
    bool until(Condition condition) {
        for (int i = 0; i < 30000; ++i) {
            if (condition()) return true;
            client.step(0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }
    bool connect(const sandbox::GameServer& server) {
        const int before = connects;
        client.connect("127.0.0.1", server.port());
        return until([&] { return connects > before; });
    }

    c_tcp_client& client = *c_tcp_client::getSingleton();
    int connects = 0;
    int drops = 0;
};
