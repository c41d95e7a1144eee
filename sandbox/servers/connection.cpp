/*
 * Carries framed messages over TCP sockets that don't block. Port hands out the sockets of new
 * clients, and a Connection keeps one buffer for each direction. deliver only queues a frame and
 * take only cuts one from what has been read, so bytes move when exchange is called, which has to
 * happen again and again.
 */
#include "sandbox/servers/connection.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cstring>
#include <stdexcept>
#include <utility>

#include "proto/Game_Person.pb.h"
#include "sandbox/game_server.h"

namespace sandbox {

static constexpr size_t headerSize = 8;

void Connection::deliver(int command, const std::string& info) {
    if (isOpen()) m_out += GameServer::frame(command, info);
}

void Connection::exchange() {
    std::array<char, 16384> buffer;
    while (isOpen()) {
        const ssize_t size = recv(m_socket, buffer.data(), buffer.size(), 0);
        if (size < 0 && errno == EAGAIN) break;
        if (size <= 0) return close();
        m_in.append(buffer.data(), size);
    }
    if (!isOpen() || m_out.empty()) return;
    const ssize_t sent = ::send(m_socket, m_out.data(), m_out.size(), MSG_NOSIGNAL);
    // What the socket didn't accept waits for the next call: 600 of 1000 bytes sent leaves 400.
    if (sent > 0) m_out.erase(0, sent);
}

std::optional<Envelope> Connection::take() {
    if (m_in.size() < headerSize) return {};
    uint32_t length = 0;
    std::memcpy(&length, m_in.data() + 4, sizeof length);
    // The length counts the header too. A smaller one is raised to 8, or the subtraction below
    // would wrap around.
    length = std::max<uint32_t>(ntohl(length), headerSize);
    if (m_in.size() < length) return {};
    const auto message = read<Person::BaseMsg>(m_in.substr(headerSize, length - headerSize));
    m_in.erase(0, length);
    return Envelope{message.id(), message.info()};
}

void Connection::close() {
    if (isOpen()) ::close(std::exchange(m_socket, -1));
}

Port::Port(unsigned short number) : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    const int on = 1;
    setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(number), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* any = reinterpret_cast<sockaddr*>(&address);
    if (bind(m_socket, any, size) != 0 || listen(m_socket, 16) != 0 ||
        getsockname(m_socket, any, &size) != 0) {
        ::close(m_socket);
        // The socket is closed by hand before this, since no destructor runs when a constructor
        // throws.
        throw std::runtime_error("Port " + std::to_string(number) + " is taken by another program.");
    }
    m_number = ntohs(address.sin_port);
}

Port::~Port() {
    ::close(m_socket);
}

std::optional<int> Port::accept() {
    const int client = accept4(m_socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (client < 0) return {};
    const int on = 1;
    // Sends small frames at once instead of holding them back to be joined.
    setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    return client;
}

}  // namespace sandbox
