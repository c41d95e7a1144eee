/*
 * Drives c_tcp_client against sandbox servers on the local machine: framing, heartbeats, lost and
 * replaced links, unreachable hosts and malformed input. The socket works in the background, but
 * messages and the news of a link reach listeners only when the client is stepped, so the tests
 * decide when to step and check what comes out in which order. An Ear records messages, while the
 * counters connects and drops record announcements.
 */
#include "net/tcp_client.h"

#include <arpa/inet.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/main_loop.h"
#include "proto/Game_word.pb.h"
#include "support/connection.h"

using namespace std::chrono_literals;
using sandbox::GameServer;
using testing::ElementsAre;

// Keeps what arrives, in order.
struct Ear {
    explicit Ear(c_tcp_client& client) : client(client) {
        // The client is given a pointer to this object, so the destructor has to take back exactly
        // the same ids.
        for (int id : {0, 1, 1011, 1067}) client.register_ClientMsg(id, this, &Ear::onMessage);
    }
    ~Ear() {
        for (int id : {0, 1, 1011, 1067}) client.unregister_ClientMsg(id, this, &Ear::onMessage);
    }
    void onMessage(int id, const std::string& info) { messages.emplace_back(id, info); }

    c_tcp_client& client;
    std::vector<std::pair<int, std::string>> messages;
};

TEST_F(Connection, MessagesTravelInFramesBothWays) {
    GameServer server("connected\n ID_COMMAND_WORD_trigger_unlock");
    Ear listener(client);
    // It shares its id with the long text taken below, so a client that kept it for later would be
    // caught there.
    client.sendStructMsg(1052, "dropped: there is no connection");
    ASSERT_TRUE(connect(server));
    EXPECT_TRUE(client.is_connected());
    EXPECT_TRUE(until([&] { return !listener.messages.empty(); }));

    // A frame holds 20480 bytes: 8 of header, here 12 around the text, which doesn't fit when it is one
    // longer.
    client.sendStructMsg(1053, std::string(20461, 'x'));
    // 8 + 12 + 20460 makes exactly 20480. The text of 20461 before it would need 20481 and must
    // not be sent.
    client.sendStructMsg(1052, std::string(20460, 'x'));
    EXPECT_EQ(server.take(1052).info(), std::string(20460, 'x'));
    net::send(ID_COMMAND_Skill_C_PetRest);
    // In protobuf's encoding 08 announces field 1 as a varint, and CA 0C is 0x4A + (0x0C << 7) =
    // 74 + 1536 = 1610.
    EXPECT_EQ(server.take(1610).SerializePartialAsString(), "\x08\xCA\x0C") << "the id alone";
    EXPECT_EQ(connects, 1);
    EXPECT_EQ(drops, 0);
}

TEST_F(Connection, FramesMayBeSplitAndJoinedAtEveryByte) {
    GameServer server;
    Ear listener(client);
    ASSERT_TRUE(connect(server));
    const std::string frames =
        GameServer::frame(1011, "first") + GameServer::frame(1067, "") + GameServer::frame(1, "x");
    // Both ends are included, so in the first and last rounds one half is empty and all three
    // frames arrive joined.
    for (size_t split = 0; split <= frames.size(); ++split) {
        server.sendBytes(frames.substr(0, split));
        // Gives the first half time to be read by itself. Without the pause both halves could
        // arrive as one piece and the split would test nothing.
        std::this_thread::sleep_for(1ms);
        server.sendBytes(frames.substr(split));
        ASSERT_TRUE(until([&] { return listener.messages.size() >= 3; })) << split;
        ASSERT_THAT(listener.messages,
                    ElementsAre(std::pair(1011, "first"), std::pair(1067, ""), std::pair(1, "x")));
        listener.messages.clear();
    }
    // The 20480 bytes limit only what the client sends. A longer frame from the server must arrive
    // whole.
    const std::string large(300'000, 'y');
    server.sendBytes(GameServer::frame(1, large));
    ASSERT_TRUE(until([&] { return !listener.messages.empty(); }));
    EXPECT_EQ(listener.messages[0].second, large);
}

// Each step is a frame of its own, unless it makes up for what a long frame missed.
TEST_F(Connection, SilenceIsAskedTwiceAndThenEndsTheLink) {
    GameServer server;
    ASSERT_TRUE(connect(server));
    // A frame of the main loop comes before the client's step, so that the client can tell a new
    // frame from a repeated step within the same one.
    auto pass = [&](float seconds) {
        engine::MainLoop::getInstance().frame(seconds);
        client.step(seconds);
    };
    pass(5);
    // The two steps add up to 5.1 seconds without a message, after which the heartbeat must be
    // out.
    pass(0.1f);
    const auto heartbeat = server.receive(ID_COMMAND_WORD_CS_heartbeat);
    EXPECT_THAT(heartbeat.send_time(), testing::MatchesRegex("........ ..:..:.."));
    pass(5.1f);
    server.take(ID_COMMAND_WORD_CS_heartbeat);
    server.sendBytes(GameServer::frame(1011, ""));  // any message counts
    // Reading the count empties it, so the wait below ends only with the message just sent.
    client.getHeartCount();
    ASSERT_TRUE(until([&] { return client.getHeartCount() > 0; }));

    pass(5.1f);
    // These nine steps come without a new frame of the main loop. They stand for time that one
    // long frame missed and must not count as nine more silences: only the two passes around them
    // ask, and the third one ends the link.
    for (int missed = 0; missed < 9; ++missed) client.step(5.1f);
    pass(5.1f);
    EXPECT_EQ(drops, 0);
    pass(5.1f);
    EXPECT_EQ(drops, 1);
    EXPECT_FALSE(client.is_connected());
    // A link that is gone isn't announced a second time.
    pass(5.1f);
    EXPECT_EQ(drops, 1);
}

TEST_F(Connection, ConnectingAgainDropsTheOldLinkWithoutAWord) {
    GameServer first, second("connected\n ID_COMMAND_WORD_trigger_unlock");
    Ear listener(client);
    ASSERT_TRUE(connect(first));
    first.sendBytes(GameServer::frame(1067, "too late"));
    // Time for the message to reach the client, which isn't stepped meanwhile. It waits
    // undelivered when the second connection replaces the first, and must be thrown away with it.
    std::this_thread::sleep_for(10ms);
    ASSERT_TRUE(connect(second));
    ASSERT_TRUE(until([&] { return !listener.messages.empty(); }));
    EXPECT_THAT(listener.messages, ElementsAre(std::pair(1011, "")));
    EXPECT_EQ(drops, 0);
}

// What a server said before it closed the link comes before the news that it is gone.
TEST_F(Connection, LastWordsAreHeard) {
    GameServer server;
    Ear listener(client);
    ASSERT_TRUE(connect(server));
    const std::string frame = GameServer::frame(1011, "get out");
    // The link is cut three bytes into the second frame. The first one must be delivered, and the
    // torn one must vanish without a trace.
    server.cutAfter(frame.size() + 3);
    server.sendBytes(frame + frame);
    std::this_thread::sleep_for(20ms);
    // Checked at the moment the loss is announced: by then the message must already have been
    // heard.
    client.disconnected().connect([&] { EXPECT_EQ(listener.messages.size(), 1u); });
    EXPECT_TRUE(until([&] { return drops == 1; }));
}

TEST_F(Connection, OneThatComesAndGoesBetweenTwoStepsIsHeardAllTheSame) {
    GameServer server("connected\n ID_COMMAND_WORD_trigger_unlock\n cut");
    Ear listener(client);
    client.disconnected().connect([&] { EXPECT_EQ(listener.messages.size(), 1u); });
    client.connect("127.0.0.1", server.port());
    while (!client.isIdle() || client.is_connected()) std::this_thread::yield();
    // Until this step the client has told nobody anything. It now has to announce the connection,
    // the message and the loss, in that order.
    client.step(0);
    EXPECT_EQ(connects, 1);
    EXPECT_EQ(drops, 1);
}

TEST_F(Connection, OneThatIsOpenedWhileALostOneIsAnnouncedHasItsOwnTurn) {
    GameServer first("connected\n ID_COMMAND_WORD_CS_heartbeat\n cut");
    GameServer second("connected\n ID_COMMAND_WORD_trigger_unlock\n cut");
    Ear listener(client);
    auto connectAndLose = [&](GameServer& server) {
        client.connect("127.0.0.1", server.port());
        while (!client.isIdle() || client.is_connected()) std::this_thread::yield();
    };
    client.connected().connect([&] {
        // Only the first announcement opens another link. By the second one connects is 2, which
        // keeps this from going on for ever.
        if (connects == 1) connectAndLose(second);
    });
    connectAndLose(first);
    client.step(0);
    // The second link replaced the first during its announcement, so the loss of the first is
    // never told. The next step brings the second one's connection, message and loss.
    EXPECT_EQ(std::pair(connects, drops), std::pair(1, 0));
    client.step(0);
    EXPECT_EQ(std::pair(connects, drops), std::pair(2, 1));
    EXPECT_THAT(listener.messages, ElementsAre(std::pair(1011, "")));
}

TEST_F(Connection, HostsThatCannotBeReached) {
    // The temporary server is destroyed at the end of this statement, which leaves a port where
    // nobody listens.
    unsigned short closedPort = GameServer().port();
    for (const char* address : {"127.0.0.1", "localhost", ""}) {
        client.connect(address, closedPort);
        EXPECT_STREQ(client.getConnectIP(), address);
        // A failed attempt is reported as a drop, though no connection was ever announced.
        EXPECT_TRUE(until([&] { return drops == 1; })) << address;
        std::exchange(drops, 0);
    }

    // A host that never answers: its queue is full. Closing doesn't wait for it.
    int silent = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in place = {};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(place);
    ASSERT_EQ(bind(silent, reinterpret_cast<sockaddr*>(&place), size), 0);
    ASSERT_EQ(listen(silent, 0), 0);
    // The socket was bound to port 0, so the system chose the port, and it has to be asked for it.
    getsockname(silent, reinterpret_cast<sockaddr*>(&place), &size);
    c_tcp_socket waiting(nullptr);
    // This connection is never accepted and fills the queue, so the client's own attempt below
    // gets no answer.
    ASSERT_EQ(waiting.connect("127.0.0.1", ntohs(place.sin_port)), 0);

    client.connect("127.0.0.1", ntohs(place.sin_port));
    std::this_thread::sleep_for(50ms);
    client.step(0);
    EXPECT_FALSE(client.is_connected());
    const auto start = std::chrono::steady_clock::now();
    client.close();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 25s) << "it hung until the attempt was given up";
    client.step(0);
    // An attempt that the game itself gives up counts neither as a connection nor as a loss.
    EXPECT_EQ(connects + drops, 0);
    ::close(silent);
}

TEST_F(Connection, HostileServers) {
    struct Case {
        const char* name;
        std::string bytes;
        bool dropped;
    };
    const std::string head(4, '\xFF');
    // The second four bytes are the length, highest byte first, with the header's 8 included: 7 is
    // impossible, 8 is an empty message and 0x0B is 8 + 3. The unfinished frame announces
    // 0x01000000, or 16,777,216 bytes, which is allowed, so the client keeps waiting for the rest.
    // Contents that can't be parsed cost only the message, not the link.
    const Case cases[] = {
        {"a length below the header", head + std::string("\0\0\0\7", 4), true},
        {"a length that no message has", head + std::string("\xFF\xFF\xFF\xFF"), true},
        {"a frame that never ends", head + std::string("\x01\0\0\0", 4) + std::string(100'000, 'x'), false},
        {"an envelope that isn't one", head + std::string("\0\0\0\x0B\xFF\xFF\xFF", 7), false},
        {"an empty frame", head + std::string("\0\0\0\x08", 4), false},
    };
    for (const Case& each : cases) {
        GameServer server;
        drops = 0;
        ASSERT_TRUE(connect(server));
        server.sendBytes(each.bytes);
        while (!client.isIdle()) std::this_thread::yield();
        client.step(0);
        EXPECT_EQ(drops, each.dropped) << each.name;
    }

    // A million tiny frames: one line in the log, memory in proportion, and the game goes on between them.
    GameServer server;
    ASSERT_TRUE(connect(server));
    std::string frames;
    for (int i = 0; i < 1'000'000; ++i) frames.append("\0\0\0\0\0\0\0\x08", 8);
    testing::internal::CaptureStderr();
    rusage before, after;
    getrusage(RUSAGE_SELF, &before);
    // Sent from a thread of its own, so that the client can work off the frames while they are
    // still coming.
    std::thread sending([&] { server.sendBytes(frames); });
    client.getHeartCount();
    size_t count = 0;
    EXPECT_TRUE(until([&] { return (count += client.getHeartCount()) == 1'000'000; }));
    sending.join();
    getrusage(RUSAGE_SELF, &after);
    // The peak may grow by some 50 bytes for each frame of 8.
    EXPECT_LT(after.ru_maxrss - before.ru_maxrss, 50'000);  // kilobytes
    EXPECT_LT(testing::internal::GetCapturedStderr().size(), 200u);
    EXPECT_TRUE(client.is_connected());
}
