// How managers talk with the servers.
//
// A request: fill the message and send it with its command. A command without fields is sent alone.
//
//     SIC_Team_FireMember request;
//     request.set_dw_destroleid(role);
//     net::send(ID_COMMAND_Team_C_FireMember, request);
//     net::send(ID_COMMAND_Team_C_Leave);
//
// A handler is a member function that is given the message, or nothing when it doesn't look at it. The
// manager lists its handlers once, where it starts:
//
//     m_handlers.start(this, {{ID_COMMAND_Team_Fire, &TeamMgr::onFire},
//                             {ID_COMMAND_Team_Leave, &TeamMgr::onLeave}});
//     m_handlers.stop();
//
// A message that isn't the command's doesn't compile.
#pragma once

#include <bit>
#include <concepts>
#include <initializer_list>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/object.h"
#include "proto/commands.h"

namespace google::protobuf {
class MessageLite;
}

namespace net {

// Fields that were never set are left out. Nothing is sent while there is no connection.
void sendMessage(int command, const google::protobuf::MessageLite& message);
void sendCommand(int command);

template <class Command, class Message>
requires std::same_as<Message, typename Command::Sent>
void send(Command command, const Message& message) {
    sendMessage(command, message);
}

template <class Command>
requires std::same_as<proto::NoMessage, typename Command::Sent>
void send(Command command) {
    sendCommand(command);
}

// Fills the message with what can be read: fields that are missing or damaged keep their zeros.
void read(google::protobuf::MessageLite& message, const std::string& bytes);

// One line of a manager's list: a command and the member function that takes its message.
struct Listener {
    using Method = void (Listener::*)();  // stands for the owner's function, whose type only `call` knows

    void onMessage(int command, const std::string& info);

    int command;
    Method method;
    void (*call)(void* owner, Method method, const std::string& info);
    void* owner = nullptr;
    engine::Object* object = nullptr;  // the owner when it is one: held while its function runs
};

template <class Owner>
struct Handler : Listener {
    template <class Command>
    Handler(Command command, void (Owner::*method)(const typename Command::Received&))
        : Listener{command, std::bit_cast<Method>(method), &callWith<typename Command::Received>} {}

    template <class Command>
    requires(!std::is_void_v<typename Command::Received>) Handler(Command command, void (Owner::*method)())
        : Listener{command, std::bit_cast<Method>(method), &callAlone} {}

private:
    template <class Message>
    static void callWith(void* owner, Method method, const std::string& info) {
        Message message;
        read(message, info);
        (static_cast<Owner*>(owner)->*std::bit_cast<void (Owner::*)(const Message&)>(method))(message);
    }
    static void callAlone(void* owner, Method method, const std::string&) {
        (static_cast<Owner*>(owner)->*std::bit_cast<void (Owner::*)()>(method))();
    }
};

// The handlers of one manager, from `start` to `stop` or its end. Starting what is started changes nothing.
class Handlers {
public:
    Handlers() = default;
    ~Handlers() { stop(); }
    Handlers(const Handlers&) = delete;

    template <class Owner>
    void start(Owner* owner, std::initializer_list<Handler<std::type_identity_t<Owner>>> handlers) {
        if (isStarted()) return;
        m_listeners.assign(handlers.begin(), handlers.end());
        for (Listener& listener : m_listeners) {
            listener.owner = owner;
            if constexpr (std::is_base_of_v<engine::Object, Owner>) listener.object = owner;
        }
        listen();
    }
    void stop();
    bool isStarted() const { return !m_listeners.empty(); }

private:
    void listen();

    std::vector<Listener> m_listeners;
};

}  // namespace net
