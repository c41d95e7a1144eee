// The one connection to the servers: to the login server or to a game server, never both. Connecting, sending
// and receiving happen on threads of their own; the frame's `step` hands what came to the handlers.
//
// Managers don't call this class to send and to listen: "net/messages.h" has the forms for both.
#pragma once

#include <atomic>
#include <condition_variable>
#include <memory>
#include <string>
#include <unordered_map>

#include "base/safe_containers.h"
#include "base/signal.h"
#include "net/tcp_socket.h"

namespace game {
class BaseMsg;
}
namespace login {
class BaseMsg;
}

// A command of the older protocol: the hash of its name, the size of the whole record, then its fields.
struct s_net_cmd {
    uint32_t dwID;
    uint32_t dwSize;
};

class c_tcp_client {
public:
    static c_tcp_client* getSingleton();
    c_tcp_client() = default;
    ~c_tcp_client();

    // Starting and stopping, with the program. `initialize` answers 0 when there can be no connection; its
    // arguments have no meaning.
    int initialize(float = 0, bool = false, bool = false);
    void shutdown();

    // The connection. `connect` drops the one that stands, and answers at once: how it went is told by the
    // signals, in a later step. `close` tells nobody.
    int connect(const char* ip, unsigned short port);
    void close();
    bool is_connected() const { return m_link == Link::up; }
    const char* getConnectIP() const { return m_address.c_str(); }

    // Each connection that came up, and each that failed or was lost, once.
    c_signal<>& connected() { return m_connected; }
    c_signal<>& disconnected() { return m_disconnected; }

    // Every frame: tells of the connection, hands out the messages, and keeps the link alive by `seconds`,
    // which are 0 where silence is no fault.
    int step(float seconds);
    void resetHeart();
    // Whether its threads have nothing to do: all is sent, and all that has come waits for the next step.
    bool isIdle() const;

    // Sending, from the main thread. Without a connection nothing happens.
    void sendStructMsg(int id, const std::string& info);
    void send_net_cmd(const game::BaseMsg* envelope);
    void send_net_cmd(const login::BaseMsg* envelope);
    void sendMessageInteral(const std::string& bytes, int size);

    // Handlers of a command, called in the order they came with its id and its message. They may change the
    // list, close the connection and open another.
    template <class T>
    void register_ClientMsg(unsigned int id, T* object, void (T::*handler)(int, const std::string&)) {
        m_handlers[id].connect(object, handler);
    }
    template <class T>
    void unregister_ClientMsg(unsigned int id, T* object, void (T::*handler)(int, const std::string&)) {
        auto found = m_handlers.find(id);
        if (found == m_handlers.end()) return;
        found->second.disconnect(object, handler);
        if (found->second.empty()) m_handlers.erase(found);
    }

    // For tools, from any thread: how many messages were handed out since the last call; the first one
    // waiting, taken from its handlers, or null; giving the link up.
    unsigned int getHeartCount() { return m_receivedCount.exchange(0); }
    std::unique_ptr<Person::BaseMsg> pop_front_recv();
    void heartTimeout() { lose(); }
    void notify();

    // Without effect.
    void send_net_cmd(const s_net_cmd*) {}  // no server takes the older commands any more

private:
    enum class Link { none, connecting, failed, up, lost };  // a failed link has never stood
    using Handlers = c_signal<int, const std::string&>;

    // On the threads of the connection.
    void connectAndReceive();
    void sendQueue();
    void lose();

    void deliver();
    void readEnvelope(std::string_view bytes, Person::BaseMsg& message);
    bool keepAlive(float seconds);

    std::atomic<Link> m_link = Link::none;
    bool m_announced = false;  // the connected signal was given for this link
    std::string m_address;
    unsigned short m_port = 0;
    std::unique_ptr<c_mem_pool> m_pool;
    std::unique_ptr<c_tcp_socket> m_socket;

    c_safe_list<std::unique_ptr<Person::BaseMsg>> m_toSend;
    std::atomic<size_t> m_unsent = 0;        // messages in m_toSend, and those being sent
    std::atomic<bool> m_isReading = false;   // the receiver has read bytes and not queued them yet
    std::condition_variable m_wake;          // something to send, or the end
    c_safe_list<std::string> m_received;     // frames as they came, many in one piece
    std::atomic<size_t> m_waitingBytes = 0;  // of those
    std::atomic<unsigned int> m_receivedCount = 0;
    std::atomic<bool> m_damageLogged = false;  // one line a connection

    float m_heartTime = 0;  // since the last period ended
    int m_silentPeriods = 0;
    double m_periodFrame = -1;  // the frame in which the last period ended, by the main loop's time

    std::unordered_map<int, Handlers> m_handlers;
    c_signal<> m_connected;
    c_signal<> m_disconnected;

    std::unique_ptr<c_thread> m_receiver;  // last: they end before what they use
    std::unique_ptr<c_thread> m_sender;
};
