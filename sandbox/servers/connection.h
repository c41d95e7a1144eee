// The servers' end of the wire: a port that takes connections, and connections that carry frames. Nothing
// here waits, so that one thread serves all clients.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "proto/commands.h"

namespace sandbox {

// Whom a server talks to: a client, or a player that the sandbox plays itself.
class Link {
public:
    virtual ~Link() = default;
    virtual void deliver(int command, const std::string& info) = 0;

    // A message, or a function that fills one: `link.send(ID_COMMAND_Team_Create, [](auto& m) { ... })`.
    template <class Command>
    void send(Command command, const typename Command::Received& message = {}) {
        deliver(command, bytesOf(message));
    }
    template <class Command, std::invocable<typename Command::Received&> Fill>
    void send(Command command, Fill fill) {
        typename Command::Received message;
        fill(message);
        send(command, message);
    }

    template <class Message>
    static std::string bytesOf(const Message& message) {
        if constexpr (std::is_same_v<Message, proto::NoMessage>) {
            return "";
        } else {
            return message.SerializePartialAsString();
        }
    }
};

// Fields that are missing read as 0.
template <class Message>
Message read(const std::string& bytes) {
    Message message;
    if constexpr (!std::is_same_v<Message, proto::NoMessage>) message.ParsePartialFromString(bytes);
    return message;
}

struct Envelope {
    int command = 0;
    std::string info;
};

class Connection : public Link {
public:
    explicit Connection(int socket) : m_socket(socket) {}
    ~Connection() override { close(); }
    Connection(const Connection&) = delete;

    void deliver(int command, const std::string& info) override;
    // Reads what has come and writes what waits.
    void exchange();
    std::optional<Envelope> take();  // the next whole message

    void close();
    bool isOpen() const { return m_socket >= 0; }

private:
    int m_socket;
    std::string m_in, m_out;
};

// On the loopback address; 0 takes a free port. One that is taken is thrown.
class Port {
public:
    explicit Port(unsigned short number);
    ~Port();
    Port(const Port&) = delete;

    unsigned short number() const { return m_number; }
    std::optional<int> accept();  // the socket of a client that waits

private:
    int m_socket;
    unsigned short m_number;
};

}  // namespace sandbox
