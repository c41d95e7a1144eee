// One TCP connection to a server, cut into frames: eight bytes of header, of which the last four are the
// length of the whole frame (big-endian), then a message in its envelope.
//
// One thread may connect and receive while another sends. Opening and closing wait until both are done:
// interrupt them first.
#pragma once

#include <array>
#include <atomic>
#include <list>
#include <memory>
#include <string>
#include <string_view>

#include "net/cmd_adapter.h"

namespace Person {
class BaseMsg;
}

enum e_socket_type { SOCKET_TCP = 1 };

class c_socket {
public:
    explicit c_socket(e_socket_type type) : m_type(type) {}
    virtual ~c_socket() = default;
    c_socket(const c_socket&) = delete;

    virtual int open() = 0;
    virtual void close() = 0;

    int set_block(bool block);  // -1 without a descriptor
    void set_nagle(bool nagle);
    void set_reuse(bool reuse);

    // Without effect.
    void set_sigpipe(bool) {}  // a broken connection never raises a signal

protected:
    e_socket_type m_type;
    int m_descriptor = -1;
};

class c_tcp_socket : public c_socket {
public:
    static constexpr size_t maxSentFrame = 20480;
    // Milliseconds after which a connection ends whose other side doesn't confirm what was sent. The system
    // tries again after pauses that double, so a line that was gone for 15 seconds may be tried after 30.
    static constexpr int acknowledgementLimit = 40'000;

    explicit c_tcp_socket(c_mem_pool* pool);
    ~c_tcp_socket() override;

    // Opening and closing. `open` makes the socket ready for a connection and answers 1. `interrupt` may come
    // from any thread: what waits for the server fails at once, until the next `open`.
    int open() override;
    void close() override;
    void interrupt();

    // Waits for the server, 30 seconds at most. 0, or 2 when it can't be reached; `ip` has to be an address,
    // not a host name.
    int connect(const char* ip, unsigned short port, unsigned int = 0);
    bool IsConnected() const { return m_state == State::connected; }

    // 0, or 3 when the connection is broken. A message too long for a frame is logged and left out.
    int send(const Person::BaseMsg* message, bool = false);

    // Reads once, without waiting, and appends the frames that are complete in one piece. 2 when the
    // connection has ended.
    int receive(std::list<std::string>& out, bool = false);

    // Takes the first of several frames and answers the envelope in it.
    static std::string_view takeFrame(std::string_view& frames);

    // Whether the connection still stands; one that doesn't is ended.
    bool Check();

    // Waits until something can be read, or written: false when it can't be within the time.
    bool _wait(int microseconds, bool read);

    void Destroy();      // closes so that the server sees a reset
    void closeSocket();  // closes the descriptor only

    // The last failed call on this thread: whether it was more than "not yet"; 1 not yet, 2 connection lost,
    // 3 other.
    bool hasError() const { return _get_error_status() != 1; }
    int _get_error_status() const;

    void pack(const Person::BaseMsg* message, unsigned int& size, unsigned char** out) {
        m_adapter.pack(message, size, out);
    }

private:
    enum class State { none, connecting, connected };

    bool reach(const char* ip, unsigned short port);
    int end();

    std::atomic<State> m_state = State::none;
    int m_interrupt;  // readable from `interrupt` until `open`
    c_cmd_adapter m_adapter;
    std::array<char, maxSentFrame> m_sendBuffer;
    std::array<char, 40968> m_readBuffer;
    std::string m_received;  // the frame that isn't complete yet
};
