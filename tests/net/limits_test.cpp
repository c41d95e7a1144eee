// A server can't make the client keep whatever it sends.
#include "support/connection.h"

using Limits = Connection;

TEST_F(Limits, AFrameOfAGigabyteEndsTheConnectionAtItsHeader) {
    sandbox::GameServer server;
    ASSERT_TRUE(connect(server));
    std::string header = sandbox::GameServer::frame(ID_COMMAND_WORD_CS_heartbeat, "").substr(0, 8);
    // The second four bytes carry the length, so this header announces 0x40404040, or
    // 1,077,952,576 bytes. Only the eight bytes themselves are sent, so the client has to hang up
    // on the announcement alone.
    header.replace(4, 4, "\x40\x40\x40\x40");
    server.sendBytes(header);
    EXPECT_TRUE(until([&] { return drops == 1; }));
}

TEST_F(Limits, FramesThatPileUpWhileTheGameIsBusyEndIt) {
    sandbox::GameServer server;
    ASSERT_TRUE(connect(server));
    const std::string megabyte =
        sandbox::GameServer::frame(ID_COMMAND_WORD_CS_heartbeat, std::string(1 << 20, 'x'));
    auto flood = [&](int count) {
        std::string frames;
        for (int i = 0; i < count; ++i) frames += megabyte;
        server.sendBytes(frames);
    };
    // Three rounds of 30 MB make 90 MB, more than the 80 MB sent below. A step after each round
    // works off the backlog.
    for (int round = 0; round < 3; ++round) {
        flood(30);
        client.step(0);
    }
    EXPECT_EQ(drops, 0) << "what was handled doesn't count";
    std::jthread sender([&] {
        try {
            flood(80);
        } catch (const std::exception&) {  // the client has hung up
        }
    });
    // The client isn't stepped here, so nothing is handled while the frames pile up.
    for (int i = 0; i < 60000 && client.is_connected(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(until([&] { return drops == 1; }));
}
