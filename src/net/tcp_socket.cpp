/*
 * Carries messages as length-prefixed frames over one non-blocking TCP descriptor. `open` clears
 * an earlier interrupt, `connect` waits for the server, and then `send` and `receive` work on the
 * same descriptor. `receive` gathers bytes in m_received until frames are complete, and
 * `takeFrame` cuts them apart later. Waits go through `_wait`, which also watches m_interrupt so
 * that another thread can break them off. A connection that ends in use is only shut down by
 * `end`; `close` gives the descriptor back.
 */
#include "net/tcp_socket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <cerrno>
#include <chrono>
#include <climits>
#include <cstring>

#include "engine/log.h"
#include "proto/Game_Person.pb.h"

using std::chrono::steady_clock;

static constexpr uint32_t headerSize = 8;
static constexpr uint32_t longestFrame = 32 << 20;  // far above any message
static constexpr int connectLimit = 30'000'000;     // microseconds
static constexpr int sendLimit = 900'000;

int c_socket::set_block(bool block) {
    if (m_descriptor < 0) return -1;
    int flags = fcntl(m_descriptor, F_GETFL);
    return fcntl(m_descriptor, F_SETFL, block ? flags & ~O_NONBLOCK : flags | O_NONBLOCK);
}

void c_socket::set_nagle(bool nagle) {
    const int on = 1;
    if (!nagle) setsockopt(m_descriptor, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
}

void c_socket::set_reuse(bool reuse) {
    const int on = 1;
    if (reuse) setsockopt(m_descriptor, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
}

c_tcp_socket::c_tcp_socket(c_mem_pool* pool)
    : c_socket(SOCKET_TCP), m_interrupt(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)), m_adapter(pool) {}

c_tcp_socket::~c_tcp_socket() {
    close();
    ::close(m_interrupt);
}

// An interrupt stays in force until its counter is read here, and that happens only while no
// descriptor is held. A failed `connect` may leave one behind, so `close` has to come first.
int c_tcp_socket::open() {
    if (m_descriptor < 0) {
        eventfd_t ignored;
        eventfd_read(m_interrupt, &ignored);
        m_received.clear();
        m_state = State::none;
    }
    return 1;
}

void c_tcp_socket::close() {
    if (m_descriptor >= 0) ::shutdown(m_descriptor, SHUT_WR);
    closeSocket();
    m_state = State::none;
    m_received.clear();
    m_received.shrink_to_fit();
}

void c_tcp_socket::interrupt() {
    eventfd_write(m_interrupt, 1);
}

void c_tcp_socket::closeSocket() {
    if (m_descriptor >= 0) ::close(m_descriptor);
    m_descriptor = -1;
}

static void resetWhenClosed(int descriptor) {
    const linger now = {.l_onoff = 1, .l_linger = 0};
    setsockopt(descriptor, SOL_SOCKET, SO_LINGER, &now, sizeof(now));
}

void c_tcp_socket::Destroy() {
    resetWhenClosed(m_descriptor);
    close();
}

// Reads errno, so it has to be asked right after the failed call, before another call changes it.
int c_tcp_socket::_get_error_status() const {
    switch (errno) {
        case EINPROGRESS:
        case EAGAIN:
            return 1;
        case ENETRESET:
        case ECONNABORTED:
        case ECONNRESET:
        case ENOTCONN:
        case ETIMEDOUT:
            return 2;
        default:
            return 3;
    }
}

bool c_tcp_socket::_wait(int microseconds, bool read) {
    const auto end = steady_clock::now() + std::chrono::microseconds(microseconds);
    pollfd watched[] = {{m_descriptor, short(read ? POLLIN : POLLOUT), 0}, {m_interrupt, POLLIN, 0}};
    int ready;
    do {
        // Rounded up, so 0.4 ms left is a wait of 1 ms. After a signal, only the rest of the time
        // is waited for.
        auto left = std::chrono::ceil<std::chrono::milliseconds>(end - steady_clock::now()).count();
        ready = poll(watched, 2, std::max<int>(left, 0));
    } while (ready < 0 && errno == EINTR);
    // The interrupt wins even when the socket is ready too. True also covers an error on the
    // socket, so the caller has to learn from its next call how it went.
    return ready > 0 && watched[1].revents == 0;
}

int c_tcp_socket::connect(const char* ip, unsigned short port, unsigned int) {
    if (m_state.exchange(State::connecting) == State::connecting) return 2;
    const bool reached = reach(ip, port);
    if (reached) {  // before, it would limit the wait for the server
        setsockopt(m_descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &acknowledgementLimit,
                   sizeof(acknowledgementLimit));
    }
    m_state = reached ? State::connected : State::none;
    return reached ? 0 : 2;
}

bool c_tcp_socket::reach(const char* ip, unsigned short port) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    if (inet_pton(AF_INET, ip, &address.sin_addr) != 1) return false;
    closeSocket();
    m_descriptor = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (m_descriptor < 0) return false;
    set_block(false);
    set_nagle(false);
    set_reuse(true);

    if (::connect(m_descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) == 0)
        return true;
    // EINPROGRESS is the ordinary answer of a non-blocking connect. A refused connection wakes the
    // wait as well, so only SO_ERROR tells whether the server was reached.
    if (hasError() || !_wait(connectLimit, false)) return false;
    int error = 0;
    socklen_t size = sizeof(error);
    return getsockopt(m_descriptor, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

int c_tcp_socket::send(const Person::BaseMsg* message, bool) {
    const size_t size = message->ByteSizeLong() + headerSize;
    if (size > m_sendBuffer.size()) {
        engine::log("message %d is too long to be sent: %zu bytes", message->id(), size);
        return 0;
    }
    const uint32_t header[] = {0, htonl(size)};
    std::memcpy(m_sendBuffer.data(), header, headerSize);
    message->SerializePartialToArray(m_sendBuffer.data() + headerSize, size - headerSize);

    // The system may take 3000 of 5000 bytes; the next turn goes on from there. Each wait for room
    // has its own 0.9 seconds. Giving up midway leaves the server half a frame, so the connection
    // can't be used after a 3.
    for (size_t sent = 0; sent < size;) {
        ssize_t written = ::send(m_descriptor, m_sendBuffer.data() + sent, size - sent, MSG_NOSIGNAL);
        if (written > 0)
            sent += written;
        else if (hasError() || !_wait(sendLimit, false))
            return 3;
    }
    return 0;
}

// Another thread may still use the descriptor, so it stays until `close`; the server learns of the end now.
int c_tcp_socket::end() {
    resetWhenClosed(m_descriptor);
    ::shutdown(m_descriptor, SHUT_RDWR);
    m_state = State::none;
    m_received.clear();
    return 2;
}

bool c_tcp_socket::Check() {
    if (m_descriptor < 0) return false;
    char next;
    ssize_t size = recv(m_descriptor, &next, 1, MSG_PEEK);
    if (size > 0 || (size < 0 && !hasError())) return true;
    end();
    return false;
}

static uint32_t frameLength(std::string_view frames) {
    uint32_t length;
    std::memcpy(&length, frames.data() + 4, sizeof(length));
    return ntohl(length);
}

// Needs a piece from `receive`, which has checked the lengths. From frames of 12 and 20 bytes, the
// first call answers 4 bytes of envelope and leaves 20 in `frames`.
std::string_view c_tcp_socket::takeFrame(std::string_view& frames) {
    const std::string_view frame = frames.substr(0, frameLength(frames));
    frames.remove_prefix(frame.size());
    return frame.substr(headerSize);
}

int c_tcp_socket::receive(std::list<std::string>& out, bool) {
    if (!Check()) return 2;
    const ssize_t size = recv(m_descriptor, m_readBuffer.data(), m_readBuffer.size(), 0);
    if (size <= 0) return 0;
    m_received.append(m_readBuffer.data(), size);

    // Only whole frames leave the buffer. With two frames of 20 bytes and the first 10 bytes of a
    // third, 40 bytes go out as one string and 10 stay for the next read.
    std::string_view rest = m_received;
    bool damaged = false;
    while (rest.size() >= headerSize) {
        const uint32_t length = frameLength(rest);
        // A length under 8 can't even hold its header, and 0 would keep this loop in place for
        // ever.
        damaged = length < headerSize || length > longestFrame;
        if (damaged) engine::log("The server announces a frame of %u bytes; the connection ends", length);
        if (damaged || length > rest.size()) break;
        rest.remove_prefix(length);
    }
    const size_t complete = m_received.size() - rest.size();
    // Frames before a damaged one are still handed out, although the answer is then 2.
    if (complete > 0) out.push_back(m_received.substr(0, complete));
    m_received.erase(0, complete);
    return damaged ? end() : 0;
}
