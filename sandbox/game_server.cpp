/*
 * Plays the game's server for one client at a time, with answers written as text. The constructor
 * turns the text into finished frames and starts a thread, which accepts a client, cuts its stream
 * into messages, records each and sends what is listed for its command. Other threads take the
 * recorded messages or send bytes of their own. m_mutex guards the state they share and m_changed
 * tells of its changes; m_sending keeps whole sends apart and is taken before m_mutex when both
 * are held. The answers are fixed before the thread starts, so they are read without a lock.
 */
#include "sandbox/game_server.h"

#include <arpa/inet.h>
#include <google/protobuf/empty.pb.h>
#include <google/protobuf/text_format.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "proto/Game_Email.pb.h"
#include "proto/Game_Friend.pb.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_Reward.pb.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_Social.pb.h"
#include "proto/Game_Team.pb.h"
#include "proto/Game_Title.pb.h"
#include "proto/Game_Trade.pb.h"
#include "proto/Game_guild.pb.h"
#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "proto/public_message_defind.pb.h"
#include "proto/world_message_defind.pb.h"

using google::protobuf::Message;

namespace sandbox {

// Four bytes of zero, then four with the length of the whole frame, header included, in network
// order.
static constexpr size_t headerSize = 8;

// What the answers may name: a command, and an empty message of the kind that the server sends with it.
struct Known {
    int id;
    // Null for a command that only the client sends; encode refuses those.
    const Message* answer;
};

// Chooses by type at compile time: void gives null, NoMessage an empty message, and any other type
// its own default instance.
template <class M>
static const Message* emptyMessage() {
    if constexpr (std::is_void_v<M>)
        return nullptr;
    else if constexpr (std::is_same_v<M, proto::NoMessage>)
        return &google::protobuf::Empty::default_instance();
    else
        return &M::default_instance();
}

static const Known& find(const std::string& name) {
    // Built at the first call from commands.def, whose lines expand to entries through the three
    // macros. The macros' names for the ids become the keys.
    static const std::map<std::string, Known> commands = {
#define SENT(ID, NAME, TO) {#NAME, {ID, nullptr}},
#define RECEIVED(ID, NAME, FROM) {#NAME, {ID, emptyMessage<FROM>()}},
#define BOTH(ID, NAME, TO, FROM) {#NAME, {ID, emptyMessage<FROM>()}},
#include "proto/commands.def"
    };
    auto found = commands.find(name);
    if (found == commands.end()) throw std::runtime_error("answers: there is no command " + name);
    return found->second;
}

static std::string encode(const std::string& name, const std::string& fields) {
    const Known& command = find(name);
    if (!command.answer) throw std::runtime_error("answers: no server sends " + name);
    // The default instance serves as a pattern: New makes an empty message of the same type,
    // without the type being known here.
    std::unique_ptr<Message> message(command.answer->New());
    google::protobuf::TextFormat::Parser parser;
    // Lets an answer leave out required fields; the serialising below is the partial kind for the
    // same reason.
    parser.AllowPartialMessage(true);
    if (!parser.MergeFromString(fields, message.get())) {  // of a field given twice the later counts
        throw std::runtime_error("answers: " + name + " has no such fields: " + fields);
    }
    return GameServer::frame(command.id, message->SerializePartialAsString());
}

std::string GameServer::frame(int command, const std::string& info) {
    Person::BaseMsg envelope;
    envelope.set_id(command);
    // Counts the inner message only, unlike the length in the header: with an envelope of 10 bytes
    // the header says 18.
    envelope.set_len(info.size());
    envelope.set_info(info);
    const std::string body = envelope.SerializeAsString();
    const uint32_t header[] = {0, htonl(headerSize + body.size())};
    return std::string(reinterpret_cast<const char*>(header), headerSize) + body;
}

// Turns messages written as text into one run of frames. A line that begins with ID_ starts a
// message, and other lines go on with the fields of the one before; those ahead of the first
// command are passed over.
std::string GameServer::frames(const std::string& messages) {
    std::vector<std::pair<std::string, std::string>> found;  // command and fields
    std::istringstream lines(messages);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string first;
        words >> first;
        if (first.starts_with("ID_")) {
            // Adds the pair and reads the rest of the line straight into its fields.
            std::getline(words, found.emplace_back(first, "").second);
        } else if (!found.empty()) {
            // The space keeps the last word of one line from running into the first of the next.
            found.back().second += ' ' + line;
        }
    }
    std::string bytes;
    for (const auto& [name, fields] : found) bytes += encode(name, fields);
    return bytes;
}

GameServer::GameServer(const std::string& answers, unsigned short port) {
    // Comes first: a mistake in the answers throws before there is a socket to close or a thread
    // to join.
    readAnswers(answers);
    m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int on = 1;
    // Lets a new server take a port on which connections of an earlier one are still winding down.
    setsockopt(m_listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on));
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    auto* place = reinterpret_cast<sockaddr*>(&address);
    if (bind(m_listener, place, size) != 0 || listen(m_listener, 8) != 0) {
        ::close(m_listener);
        throw std::runtime_error("can't listen on port " + std::to_string(port));
    }
    // With port 0 the system picks a free one, and this is how its number is learnt.
    getsockname(m_listener, place, &size);
    m_port = ntohs(address.sin_port);
    // Last, because serve uses the listener and the answers at once.
    m_thread = std::thread(&GameServer::serve, this);
}

GameServer::~GameServer() {
    {
        std::lock_guard lock(m_mutex);
        // Set under the lock that serve takes after accepting: either serve sees the end and
        // closes the new client itself, or the client is already known here and shut down below.
        m_running = false;
        // Wakes the thread from accept4, as the next line wakes it from recv. The descriptor is
        // closed only after the join, so its number can't pass to another file while the thread
        // still uses it.
        shutdown(m_listener, SHUT_RDWR);
        if (m_client >= 0) shutdown(m_client, SHUT_RDWR);
    }
    // Cuts short a wait within an answer, so that the join needn't sit it out.
    m_changed.notify_all();
    m_thread.join();
    ::close(m_listener);
}

// Works in two steps, since the fields of a message may run over several lines: first the text is
// gathered by command, then each message is encoded whole.
void GameServer::readAnswers(const std::string& text) {
    // Command and fields of each answer; a line that names no command goes on with the fields above it.
    std::map<int, std::vector<std::pair<std::string, std::string>>> answers;
    // Stays valid while further commands are added, as a std::map doesn't move its elements.
    std::vector<std::pair<std::string, std::string>>* current = nullptr;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string first, rest;
        if (!(words >> first) || first[0] == '#') continue;
        std::getline(words, rest);
        // A line without a leading space names the command to be answered. Those indented below it
        // are the steps of the answer, in order.
        if (line[0] != ' ') {
            // "connected" is kept under 0, the key that serveClient asks for when a client
            // arrives. A command named twice goes on with its first list.
            current = &answers[first == "connected" ? 0 : find(first).id];
        } else if (!current) {
            throw std::runtime_error("answers: to what is this one? " + line);
        } else if (first == "wait" || first == "cut" || first.starts_with("ID_")) {
            current->emplace_back(first, rest);
        } else {
            current->back().second += line;
        }
    }
    for (const auto& [command, list] : answers) {
        for (const auto& [name, fields] : list) {
            if (name == "wait")
                m_answers[command].push_back({.wait = std::stof(fields)});
            else if (name == "cut")
                m_answers[command].push_back({.cut = true});
            else
                m_answers[command].push_back({.frame = encode(name, fields)});
        }
    }
}

void GameServer::serve() {
    while (true) {
        const int client = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        {
            std::lock_guard lock(m_mutex);
            if (!m_running) {
                if (client >= 0) ::close(client);
                return;
            }
            // A failed accept gives -1, which here means that there is no client; the loop then
            // tries again.
            m_client = client;
        }
        // Wakes a sendBytes that was called before the client came.
        m_changed.notify_all();
        if (client >= 0) serveClient(client);
    }
}

void GameServer::serveClient(int client) {
    const int on = 1;
    // Small frames leave at once instead of being held back to be joined with later ones.
    setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    answer(0);
    std::string bytes;
    char piece[4096];
    // A piece may hold part of a frame or several, so bytes are gathered and only whole frames
    // taken out. The loop ends when the client closes or the connection is shut down.
    for (ssize_t size; (size = recv(client, piece, sizeof(piece), 0)) > 0;) {
        bytes.append(piece, size);
        while (bytes.size() >= headerSize) {
            uint32_t length;
            std::copy_n(bytes.data() + 4, sizeof(length), reinterpret_cast<char*>(&length));
            length = ntohl(length);
            // The length includes the header. With 20 bytes there and a length of 30, the frame
            // stays until the other 10 arrive.
            if (bytes.size() < length) break;
            Person::BaseMsg message;
            message.ParsePartialFromArray(bytes.data() + headerSize, length - headerSize);
            bytes.erase(0, length);
            {
                // Held only for the list: answer takes the same mutex again and would otherwise
                // block for good.
                std::lock_guard lock(m_mutex);
                m_received.push_back(message);
            }
            m_changed.notify_all();
            // Runs on the thread that reads, so a wait in the answer also puts off the messages
            // behind it.
            answer(message.id());
        }
    }
    shutdown(client, SHUT_RDWR);  // ends what a test may be sending
    // sendBytes writes with only m_sending held, so both locks are needed to keep the descriptor
    // from being closed in the middle of a send. The shutdown above makes such a send fail and
    // give up its lock.
    std::scoped_lock lock(m_sending, m_mutex);
    ::close(client);
    m_client = -1;
}

void GameServer::answer(int command) {
    auto found = m_answers.find(command);
    // A command without an answer is merely recorded.
    if (found == m_answers.end()) return;
    for (const Answer& answer : found->second) {
        if (answer.wait > 0) {
            std::unique_lock lock(m_mutex);
            // Lets go of the mutex while it waits, and ends early when the server is being
            // destroyed.
            m_changed.wait_for(lock, std::chrono::duration<float>(answer.wait),
                               [this] { return !m_running; });
        }
        if (answer.cut)
            cut();
        else
            sendBytes(answer.frame);
    }
}

// The caller holds the lock, and the condition is checked under it. Gives up after 30 seconds by
// throwing the failure as its message.
void GameServer::waitFor(std::unique_lock<std::mutex>& lock, const char* failure,
                         const std::function<bool()>& condition) {
    if (!m_changed.wait_for(lock, std::chrono::seconds(30), condition)) throw std::runtime_error(failure);
}

bool GameServer::has(int command) {
    std::lock_guard lock(m_mutex);
    return std::ranges::any_of(m_received, [command](const Person::BaseMsg& message) {
        return static_cast<int>(message.id()) == command;
    });
}

std::list<Person::BaseMsg> GameServer::takeAll() {
    std::lock_guard lock(m_mutex);
    // Empties the list in the same locked step, so no message is lost or given out twice.
    return std::exchange(m_received, {});
}

Person::BaseMsg GameServer::take(int command) {
    std::unique_lock lock(m_mutex);
    std::list<Person::BaseMsg>::iterator found;
    // The condition leaves its find in `found`, which is still good afterwards because the lock is
    // held again. The earliest match is taken, and messages of other commands stay in the list.
    waitFor(lock, "the client didn't send what was waited for", [&] {
        found = std::find_if(m_received.begin(), m_received.end(),
                             [&](const auto& message) { return message.id() == command; });
        return found != m_received.end();
    });
    Person::BaseMsg message = std::move(*found);
    m_received.erase(found);
    return message;
}

void GameServer::sendBytes(const std::string& bytes) {
    // Held to the end, so that frames from the server's thread and from others don't mix.
    std::lock_guard order(m_sending);
    int client;
    size_t size;
    bool last;
    {
        std::unique_lock lock(m_mutex);
        waitFor(lock, "no client came", [this] { return m_client >= 0; });
        client = m_client;
        // m_left is how many bytes may still go out, with SIZE_MAX for no limit. With 10 left, a
        // send of 4 leaves 6; a following one of 8 sends 6 and is the last, after which the limit
        // is lifted for the next client.
        size = std::min(bytes.size(), m_left);
        if (m_left != SIZE_MAX) m_left -= size;
        last = m_left == 0;
        if (last) m_left = SIZE_MAX;
    }
    // Done without m_mutex, so that a client slow to read doesn't hold up has or take. One call
    // may write only a part; a broken connection gives an error instead of a signal and ends the
    // loop.
    for (size_t sent = 0; sent < size;) {
        const ssize_t written = ::send(client, bytes.data() + sent, size - sent, MSG_NOSIGNAL);
        if (written <= 0) break;
        sent += written;
    }
    // Closes the sending side only: the client sees the stream end after these bytes, perhaps
    // within a frame, and can still send.
    if (last) shutdown(client, SHUT_WR);
}

// Counts over all sends from now on, not just the next one.
void GameServer::cutAfter(size_t bytes) {
    std::lock_guard lock(m_mutex);
    m_left = bytes;
}

void GameServer::cut() {
    cutAfter(0);
    // Sends nothing, but with no bytes left it counts as the last send and so ends the stream.
    sendBytes("");
}

}  // namespace sandbox
