/*
 * Joins the managers' typed messages to c_tcp_client: requests are serialized and handed to it,
 * and what arrives comes back through Listener::onMessage to the owner's function.
 */
#include "net/messages.h"

#include "net/tcp_client.h"
#include "proto/game.pb.h"

namespace net {

void sendMessage(int command, const google::protobuf::MessageLite& message) {
    c_tcp_client::getSingleton()->sendStructMsg(command, message.SerializePartialAsString());
}

void sendCommand(int command) {
    game::BaseMsg envelope;
    envelope.set_id(command);
    c_tcp_client::getSingleton()->send_net_cmd(&envelope);
}

void read(google::protobuf::MessageLite& message, const std::string& bytes) {
    message.ParsePartialFromString(bytes);
}

void Listener::onMessage(int, const std::string& info) {
    // Keeps the owner alive until its function returns. After the call this listener may be gone,
    // so none of its fields may be read there.
    engine::Ref<engine::Object> held(object);
    call(owner, method, info);  // may stop the handlers, and this one with them
}

void Handlers::listen() {
    // The client gets the address of each element, so the list must not grow until stop has
    // unregistered them.
    for (Listener& listener : m_listeners) {
        c_tcp_client::getSingleton()->register_ClientMsg(listener.command, &listener, &Listener::onMessage);
    }
}

void Handlers::stop() {
    for (Listener& listener : m_listeners) {
        c_tcp_client::getSingleton()->unregister_ClientMsg(listener.command, &listener, &Listener::onMessage);
    }
    m_listeners.clear();
}

}  // namespace net
