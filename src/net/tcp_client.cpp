#include "net/tcp_client.h"

#include <lzo/lzoconf.h>

#include <climits>

#include "base/clock.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "proto/Game_Person.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/commands.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"

static constexpr float heartPeriod = 5;
static constexpr int silentPeriodLimit = 3;

c_tcp_client* c_tcp_client::getSingleton() {
    static auto* client = new c_tcp_client;
    return client;
}

c_tcp_client::~c_tcp_client() {
    shutdown();
}

int c_tcp_client::initialize(float, bool, bool) {
    if (lzo_init() != LZO_E_OK) return 0;
    close();
    m_pool = std::make_unique<c_mem_pool>();
    m_socket = std::make_unique<c_tcp_socket>(m_pool.get());
    return m_socket->open();
}

void c_tcp_client::shutdown() {
    close();
    m_socket = nullptr;
    m_pool = nullptr;
}

// The client that a thread of it works for.
static c_tcp_client* clientOf(void* thread) {
    auto* client = static_cast<c_tcp_client*>(static_cast<c_thread*>(thread)->lock_user_data());
    static_cast<c_thread*>(thread)->unlock_user_data();
    return client;
}

int c_tcp_client::connect(const char* ip, unsigned short port) {
    std::string address = ip;  // may be what getConnectIP answered
    close();
    m_address = std::move(address);
    m_port = port;
    resetHeart();
    m_link = Link::connecting;
    if (m_socket) {
        m_socket->open();
        m_receiver = std::make_unique<c_thread>(
            [](void* thread) -> void* { return clientOf(thread)->connectAndReceive(), nullptr; },
            [](void* thread) { clientOf(thread)->m_socket->interrupt(); }, this);
        m_sender = std::make_unique<c_thread>(
            [](void* thread) -> void* { return clientOf(thread)->sendQueue(), nullptr; },
            [](void* thread) { clientOf(thread)->notify(); }, this);
    }
    if (!m_receiver || !m_receiver->isStarted() || !m_sender->isStarted()) m_link = Link::failed;
    return 1;
}

void c_tcp_client::close() {
    m_link = Link::none;
    m_announced = false;
    m_damageLogged = false;
    m_receiver = nullptr;
    m_sender = nullptr;
    if (m_socket) m_socket->close();
    m_received.clear();
    m_waitingBytes = 0;
    m_toSend.clear();
    m_unsent = 0;
}

void c_tcp_client::connectAndReceive() {
    constexpr size_t mostWaitingBytes = 64 << 20;
    Link expected = Link::connecting;
    const bool reached = m_socket->connect(m_address.c_str(), m_port) == 0;
    m_link.compare_exchange_strong(expected, reached ? Link::up : Link::failed);

    std::list<std::string> frames;
    while (m_link == Link::up) {
        m_socket->_wait(INT_MAX, true);
        m_isReading = true;
        const int result = m_socket->receive(frames);
        for (const std::string& piece : frames) m_waitingBytes += piece.size();
        m_received.append(frames);
        const bool isFlooded = m_waitingBytes > mostWaitingBytes;
        if (isFlooded) engine::log("The server sends more than the game can take; the connection ends");
        if (result != 0 || isFlooded) lose();
        m_isReading = false;
    }
}

void c_tcp_client::sendQueue() {
    std::list<std::unique_ptr<Person::BaseMsg>> messages;
    while (true) {
        {
            std::unique_lock lock(m_toSend.mutex);
            m_wake.wait(lock, [this] { return m_link == Link::none || !m_toSend.list.empty(); });
            if (m_link == Link::none) return;
            messages.swap(m_toSend.list);
        }
        for (const auto& message : messages) {
            const int result = m_socket->send(message.get());
            if (result == 0) continue;
            engine::log("send fail MsgID[%d][%d]!!!!!! ", message->id(), result);
            return lose();  // part of a message may have gone: nothing can follow it
        }
        m_unsent -= messages.size();
        messages.clear();
    }
}

// A link that was closed meanwhile stays closed.
void c_tcp_client::lose() {
    Link expected = Link::up;
    m_link.compare_exchange_strong(expected, Link::lost);
}

void c_tcp_client::notify() {
    { std::lock_guard lock(m_toSend.mutex); }  // the sender is either before its test or waiting
    m_wake.notify_all();
}

int c_tcp_client::step(float seconds) {
    const Link link = m_link;
    bool lost = link == Link::lost;  // all that came before is in the list by now, and is still handed out
    if ((link == Link::up || lost) && !m_announced) {
        m_announced = true;
        m_connected();
    }
    if (m_announced) deliver();  // what a newer connection has brought waits until that is announced
    if (m_link == Link::up) lost = !keepAlive(seconds);
    // A handler may have opened another connection, which isn't announced yet.
    if (link == Link::failed || (lost && m_announced)) {
        close();
        m_disconnected();
    }
    return 1;
}

// Only what is there now: a server that never stops talking doesn't stop the game.
void c_tcp_client::deliver() {
    std::list<std::string> received = m_received.take_all();
    for (const std::string& piece : received) m_waitingBytes -= piece.size();
    Person::BaseMsg message;
    for (std::string_view frames : received) {
        while (!frames.empty() && m_announced) {  // a handler may have closed the connection
            readEnvelope(c_tcp_socket::takeFrame(frames), message);
            m_silentPeriods = 0;
            ++m_receivedCount;
            auto found = m_handlers.find(message.id());
            if (found != m_handlers.end()) found->second(message.id(), message.info());
        }
    }
}

// A damaged envelope is used as far as it can be read.
void c_tcp_client::readEnvelope(std::string_view bytes, Person::BaseMsg& message) {
    const bool whole = message.ParsePartialFromArray(bytes.data(), bytes.size()) && message.IsInitialized();
    if (whole || m_damageLogged.exchange(true)) return;
    engine::log("ParseFromArray Fale ==%zu==================================", bytes.size());
}

std::unique_ptr<Person::BaseMsg> c_tcp_client::pop_front_recv() {
    std::lock_guard lock(m_received.mutex);
    if (m_received.list.empty()) return nullptr;
    std::string& frames = m_received.list.front();
    std::string_view rest = frames;
    auto message = std::make_unique<Person::BaseMsg>();
    readEnvelope(c_tcp_socket::takeFrame(rest), *message);
    m_waitingBytes -= frames.size() - rest.size();
    frames.erase(0, frames.size() - rest.size());
    if (frames.empty()) m_received.list.pop_front();
    return message;
}

// At the end of each silent period the server is asked for a sign of life; after the last one it is given up.
// A long frame makes up for its missed steps at once, in which no answer can come: it ends one period at
// most.
bool c_tcp_client::keepAlive(float seconds) {
    const double frame = engine::MainLoop::getInstance().getTime();
    if (frame == m_periodFrame) return true;
    m_heartTime += seconds;
    if (m_heartTime <= heartPeriod) return true;
    m_heartTime = 0;
    m_periodFrame = frame;
    if (++m_silentPeriods == silentPeriodLimit) {
        lose();
        return false;
    }
    SICS_heartbeat heartbeat;
    heartbeat.set_send_time(getcurrTime());
    sendStructMsg(ID_COMMAND_WORD_CS_heartbeat, heartbeat.SerializePartialAsString());
    return true;
}

void c_tcp_client::resetHeart() {
    m_heartTime = 0;
    m_silentPeriods = 0;
}

// The three stages are tested in the order in which bytes pass them, so that none slip through in between.
bool c_tcp_client::isIdle() const {
    const Link link = m_link;
    if (link != Link::up) return link != Link::connecting;
    return m_unsent == 0 && !m_socket->_wait(0, true) && !m_isReading;
}

void c_tcp_client::sendStructMsg(int id, const std::string& info) {
    game::BaseMsg envelope;
    envelope.set_id(id);
    envelope.set_len(info.size());
    envelope.set_info(info);
    send_net_cmd(&envelope);
}

void c_tcp_client::send_net_cmd(const game::BaseMsg* envelope) {
    const std::string bytes = envelope->SerializePartialAsString();
    sendMessageInteral(bytes, bytes.size());
}

void c_tcp_client::send_net_cmd(const login::BaseMsg* envelope) {
    const std::string bytes = envelope->SerializePartialAsString();
    sendMessageInteral(bytes, bytes.size());
}

void c_tcp_client::sendMessageInteral(const std::string& bytes, int size) {
    if (!is_connected()) return;
    auto message = std::make_unique<Person::BaseMsg>();
    message->ParsePartialFromArray(bytes.data(), std::min<size_t>(size, bytes.size()));
    ++m_unsent;
    m_toSend.push_back(std::move(message));
    m_wake.notify_all();
}
