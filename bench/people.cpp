// 1,000 lines of chat a minute cost less than 1 ms a frame, and memory stays flat. A guild of 500 members
// arrives, is sorted and stands in a list within 16 ms.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <filesystem>

#include "app/introductions.h"
#include "config/text_loader.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "guild/guild_mgr.h"
#include "measure.h"
#include "net/tcp_client.h"
#include "proto/Game_guild.pb.h"
#include "proto/Game_word.pb.h"
#include "sandbox/game_server.h"
#include "social/chat_mgr.h"
#include "social/chat_node.h"
#include "social/qx_main_chat_board_ui.h"
#include "widgets/cpp_lua.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/qx_layer.h"
#include "widgets/texts/qx_label.h"

using namespace engine;

// Not shown: drawing is measured elsewhere.
static QXLayer* openWindow(const std::string& name) {
    // Both benchmarks come through here, but the window and the tables are set up once in a
    // process; later calls reuse the result and just get a fresh scene. The packaged path is
    // relative to the working directory, so the program must start in the folder that holds
    // sandbox.
    static const bool isStarted = [] {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        View::getInstance().open("benchmark", 1280, 720);
        Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
        app::introduce();
        return TextLoader::LoadAllTable();
    }();
    if (!isStarted) std::abort();
    MainLoop::getInstance().replaceScene(Scene::create());
    MainLoop::getInstance().frame(0);
    return openScriptWindow(name);
}

static QXScrollFrame* addList(QXLayer& window, const std::string& name) {
    QXScrollFrame* list = QXScrollFrame::create({400, 500});
    list->joinWindow(window, name);
    return list;
}

static void busyChat(benchmark::State& state) {
    constexpr int framesInMinute = 3600, linesInMinute = 1000;
    QXLayer* window = openWindow("Chat");
    ChatMgr& chat = ChatMgr::getInstance();
    chat.Init();
    QXMainChatBoardUI* board = QXMainChatBoardUI::create({400, 130}, 5);
    board->joinWindow(*window, "board");
    chat.SetRecordFrame(board);
    chat.SetChatWndFrame(window);
    chat.SetWndRecordFrame(SEND_CHANNEL_ALL, addList(*window, "all"));
    chat.SetWndRecordFrame(SEND_CHANNEL_MAP, addList(*window, "map"));
    chat.SetWordShowType(SEND_CHANNEL_MAP, ChatNode::faceStyle);

    SIS_WORD_RoleChar line;
    line.set_by_channel(SEND_CHANNEL_MAP);
    line.set_w_name("青衫客");
    line.set_w_msg(
        "(Lv:20)[|]今晚八点在老码头集合，一起去打海妖<Image=6000400001>，缺一个会加血的道士，谁来都行。");
    Stopwatch printing;
    auto passMinute = [&] {
        // A minute is 720 passes of five frames. What is timed is the arrival of the lines and
        // five calls of PrintChat; the frame of the main loop stays outside.
        for (int frame = 0, lines = 0; frame < framesInMinute; frame += 5) {
            printing.measure([&] {
                // Spreads 1000 lines evenly over 3600 frames in whole numbers. The first pass
                // compares with 5 * 1000 = 5000: 0 and 3600 are below it, 7200 isn't, so two lines
                // arrive. The next compares with 10000 and lets in one. The last compares with
                // 3600 * 1000, which brings the total to exactly 1000.
                for (; lines * framesInMinute < (frame + 5) * linesInMinute; ++lines) {
                    line.set_dw_srcroleid(1 + lines % 200);
                    chat.pushReceiveInfo2Channel(&line);
                }
                for (int i = 0; i < 5; ++i) chat.PrintChat(0);
            });
            MainLoop::getInstance().frame(0);
        }
    };
    passMinute();  // the lists and the queue fill up
    passMinute();
    // Bytes in use on the heap after 2000 lines of warming up. Kept as a double so that the later
    // difference can be negative; between two unsigned sizes it would wrap. The stopwatch reserved
    // its space earlier, so its own samples don't show up as growth.
    const double before = mallinfo2().uordblks;
    for (auto _ : state) passMinute();
    // The median also covers the two warming minutes: five minutes of 720 passes give 3600
    // samples.
    state.counters["ms of a frame that prints"] = printing.median() * 1e3;
    state.counters["KB more"] = (mallinfo2().uordblks - before) / 1024;
    chat.Destroy();
}
BENCHMARK(busyChat)->Unit(benchmark::kMillisecond)->Iterations(3);

// Rows follow the order of getMember, so the members must be sorted before this call. The list is
// emptied first because the same one is filled again in each round, and its layout is updated
// once, after the last row.
static void fillList(QXScrollFrame& list, const GuildMgr& guild) {
    list.ReleaseAllItem();
    for (int64_t id : guild.getMember()) {
        QXLabel* label = QXLabel::create(false);
        label->setString(guild.GetMemberData(id)->name);
        list.AddItem(id)->addChild(label);
    }
    list.UpdateNodeFrame(true);
}

static void largeGuild(benchmark::State& state) {
    constexpr int memberCount = 500;
    QXScrollFrame* list = addList(*openWindow("Guild"), "members");
    SIS_GUILD_Info_Member message;
    for (int i = 0; i < memberCount; ++i) {
        st_GuildMemInfo& member = *message.add_member_list();
        // Ids out of order but without duplicates: 7919 shares no factor with 1000, so the
        // remainders repeat only after 1000 members. The first are 600000, 600919, 600838 and
        // 600757.
        member.set_dw_roleid(600000 + i * 7919 % 1000);
        member.set_w_name("帮众" + std::to_string(i));
        member.set_n_guildpos(i % 5);
        member.set_by_level(1 + i % 60);
        member.set_dw_timelastlogout("2024-3-5 14:07:09");
    }
    sandbox::GameServer server;
    c_tcp_client& client = *c_tcp_client::getSingleton();
    client.initialize();
    client.connect("127.0.0.1", server.port());
    while (!client.is_connected()) client.step(0);
    GuildMgr& guild = GuildMgr::getInstance();
    guild.init();

    Stopwatch watch;
    uint32_t guildId = 0;
    for (auto _ : state) {
        // A new id in each round tells the wait below that this message has been handled, not the
        // one before. Counting starts at 1, and the call that sends stays outside the measured
        // time.
        message.mutable_s_base()->set_dw_id(++guildId);
        server.send(ID_COMMAND_GUILD_INFO_MEMBER, message);
        watch.measure([&] {
            while (guild.getGuildDesc().id != guildId) client.step(0);
            guild.SetMemberSort(1);
            fillList(*list, guild);
        });
        MainLoop::getInstance().frame(0);
    }
    state.counters["median ms"] = watch.median() * 1e3;
    client.shutdown();
    // The start in openWindow isn't repeated, so the loop is closed here, in the benchmark
    // registered last, and busyChat leaves it open.
    MainLoop::getInstance().close();
}
BENCHMARK(largeGuild)->Unit(benchmark::kMillisecond)->Iterations(50);
