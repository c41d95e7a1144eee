/*
 * Follows chat lines in both directions. Outgoing text passes the command prefixes, the limits of
 * its channel and the filter for forbidden words before a message reaches the server. Incoming
 * lines are cleaned and queued in ChatMgr, and PrintChat() moves them from there to the lists and
 * the main board, so a test without a window can inspect the queue itself. Many tests hand
 * expect() pairs of a step and its outcome, where a step is a command from the server or a
 * function; the pairs run in order and share the state of the chat.
 */
#include <gmock/gmock.h>

#include "base/clock.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/log.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "role/role_head_blood_ui.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_markup.h"
#include "social/chat_mgr.h"
#include "social/chat_node.h"
#include "social/qx_main_chat_board_ui.h"
#include "support/exchanges.h"
#include "widgets/cpp_lua.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/qx_layer.h"

using testing::HasSubstr;

namespace {

// The words go between quotes in protobuf's text form, so escapes such as \001 are decoded there.
// The blank at the end lets a test append further fields.
std::string said(int64_t from, int channel, const std::string& text, const std::string& name = "Ann") {
    return engine::format(
        R"(ID_COMMAND_WORD_RoleChar dw_srcroleid: %lld by_channel: %d w_msg: "%s" w_name: "%s" )",
        static_cast<long long>(from), channel, text.c_str(), name.c_str());
}

// The message expected for a line of the local player at level 1. It asks the player for class and
// sex, so the role must be in the world already.
std::string sent(int channel, const std::string& words, int target = 0) {
    return engine::format(
        R"*(1051(dw_destroleid: %d by_channel: %d by_autoreply: 0 n_tag: %d w_info: "(Lv:1)[|]%s"))*", target,
        channel, RoleManager::getInstance().getLocalPlayer()->getRoleTypeWithSex(), words.c_str());
}

class Chat : public Exchanges {
protected:
    // With a least level and an interval for near, map, private, thousand-mile, guild and team talk.
    void start(std::string limits = "1|0|1|0|1|0|1|0|1|0|1|0") {
        // Every number in the table ends in #a: "1|0" becomes "1#a|0", and the last #a is added
        // below.
        replace_str(limits, "|", "#a|");
        std::string table =
            engine::Files::getInstance().readText(sourceFolder() + "/sandbox/data/xml/Miscellaneous.xml");
        // The row is added to the table of the sandbox, so its other rows stay in force. The file
        // has to be written before Exchanges::start() enters the world.
        replace_str(table, "</root>", R"(<content id="20" data=")" + limits + R"(#a"/></root>)");
        program.write("upd/xml/Miscellaneous.xml", table);
        // The two events appear in the outcomes as "dot" and "frame".
        Exchanges::start({{LuaEvent::UPDATE_RED_POINT_TIP, "dot"}, {LuaEvent::CHATFRAME_OTHERINFO, "frame"}});
    }

    // Nothing is sent yet: the step is run later by expect(), so it keeps copies of its arguments.
    auto send(std::string text, int channel, int64_t target = 0) {
        return [=, this] { chat.Send_Chat(text, static_cast<ESendChatChannel>(channel), target); };
    }
    // Goes through SendTalk(), which reads the prefixes, while send() names the channel directly.
    auto type(std::string text) {
        return [=, this] { chat.SendTalk(text); };
    }

    // A window with the main board and the list of all channels.
    void bind() {
        window = openScriptWindow("Chat");
        window->setVisible(true);
        board = QXMainChatBoardUI::create({400, 130}, 5);
        board->joinWindow(*window, "board");
        board->setPosition(440, 20);
        chat.SetRecordFrame(board);
        chat.SetChatWndFrame(window);
        all = addList(20);
        chat.SetWndRecordFrame(SEND_CHANNEL_ALL, all);
        // Lines that waited for a window are printed now, so tests count from what the list holds
        // afterwards.
        print();
    }
    // The position is also part of the widget's name, so each list in a window needs its own x.
    QXScrollFrame* addList(float x) {
        QXScrollFrame* list = QXScrollFrame::create({400, 520});
        list->joinWindow(*window, "list" + std::to_string(x));
        list->setAnchorPoint({0, 0});
        list->setPosition(x, 180);
        list->setVisible(true);
        return list;
    }
    // The bound ends the loop when the queue can't empty, as happens once the window is closed.
    void print() {
        for (int i = 0; i < 10000 && !chat.getWaitingLines().empty(); ++i) chat.PrintChat(0);
    }
    // A negative index counts from the end, with -1 as the newest line.
    static ChatNode& lineOf(QXScrollFrame* list, int index) {
        QXListNode* item = list->GetItemWithIndex(index < 0 ? list->GetItemCount() + index : index);
        return dynamic_cast<ChatNode&>(*item->getChildByName("ChatNode"));
    }

    ChatMgr& chat = ChatMgr::getInstance();
    // These are null until bind() has run.
    QXLayer* window = nullptr;
    QXMainChatBoardUI* board = nullptr;
    QXScrollFrame* all = nullptr;
};

}  // namespace

TEST_F(Chat, SendsOnEachChannelThatIsOpen) {
    start();
    // The limit of 1500 includes the level tag of 9 bytes, which leaves 1491 for the words. One
    // more is refused with tip 179.
    const std::string longest(1500 - std::string("(Lv:1)[|]").size(), 'a');
    // Each line break character becomes a blank, so \r\n gives two. The target is dropped on
    // channel 0 and kept on channel 1, and channel 2 opens only once the server has reported a
    // team.
    expect({
        {send("a\r\nb", 0, 7), sent(0, "a  b")},
        {send("hi", 1, 7), sent(1, "hi", 7)},
        {send("hi", 6), sent(6, "hi")},
        {send("hi", 100), sent(100, "hi")},
        {send("hi", 8), ""},
        {send("hi", 2), "tip(#175)"},
        {send("hi", 3), "tip(#175)"},
        {"ID_COMMAND_Team_SetInfo dw_teamid: 4", ""},
        {send("hi", 2), sent(2, "hi")},
        {send(longest, 4), sent(4, longest)},
        {send(longest + "a", 4), "tip(#179)"},
        {"ID_COMMAND_WORD_RoleChar dw_error: 30", "tip(#178)"},
        {"ID_COMMAND_WORD_RoleChar dw_error: 2", ""},
    });
}

TEST_F(Chat, HoldsBackByLevelAndTime) {
    // The numbers are pairs of level and milliseconds: 60 seconds between near lines, level 5 for
    // map talk, 61.5 seconds between private ones. The list may end early.
    start("1|60000|5|0|1|61500|1");
    // A line that is refused for its length starts no wait, so the short private line after it
    // still goes out. The wait begins with a line that was sent.
    expect({
        {send("", 0), "tip(#2047)"},
        {send("", 1, 7), ""},
        {send("hi", 0), sent(0, "hi")},
        {send("hi", 0), "tip(60秒内不能当前聊天)"},
        {send("hi", 4), "tip(5级前不能喊话聊天)"},
        {send(std::string(2000, 'a'), 1, 7), "tip(#179)"},
        {send("hi", 1, 7), sent(1, "hi", 7)},
        {send("hi", 1, 7), "tip(61.5秒内不能密语聊天)"},
        {send("hi", 5), ""},
    });
}

TEST_F(Chat, RunsCommandsAndReadsPrefixes) {
    start();
    // Only a name that is known can be written to with a slash. Bob is not, so his line goes
    // nowhere.
    chat.AddPlayerNameAndID(7, "Ann");
    // A lone @ is ordinary talk. A single ! leads to channel 4, a double one to the team, the
    // third prefix to channel 6 and a slash to private talk; the prefix itself is not sent.
    expect({
        {send("@auon", 0), "tip(On)"},
        {send("@uitime ", 0), R"(1052(w_info: "uitime "))"},
        {send("@", 0), sent(0, "@")},
        {[&] { chat.is_OtherGMOrder("@goto  a b  c"); }, R"(1062(w_info: "goto" w_parm: "b c"))"},
        {type("!"), sent(4, " ")},
        {type("!!go"), "tip(#175)"},
        {type("@传 far"), sent(6, "far")},
        {type("/Bob hi"), ""},
        {type("/ hi"), ""},
        {type("/kvz noblock"), ""},
        {type("/Ann hi there"), sent(1, "hi there", 7)},
    });
    EXPECT_FALSE(MapManager::getInstance().isTestBlock());
    // Keeps the leading part that names the partner and drops the words, ready for the next line.
    EXPECT_EQ(chat.LuaBackChatInput("  /Ann hi there"), "/Ann ");

    // The first line is entered twice. The list holds two entries, and neither empty text nor text
    // with a link is taken in.
    chat.AddHadTalk("A");
    EXPECT_THAT(chat.GetHadTalk(), testing::ElementsAre("A", "A"));
    for (const char* text : {"B", "", "C", "see <Item=1>"}) chat.AddHadTalk(text);
    EXPECT_THAT(chat.GetHadTalk(), testing::ElementsAre("B", "C"));
}

TEST_F(Chat, QueuesWhatThePlayerWantsToHear) {
    start();
    // Only what follows the last separator is shown, unless nothing follows it. A private line
    // raises the dot, but not the player's own. With the filter on, strangers are not heard in
    // private, and 7 gets through again once he is on the friend list.
    expect({
        {said(7, 0, "a[|]b[|]c"), "line(c)"},
        {said(7, 0, "end[|]"), "line(end[|])"},
        {said(7, 8, "a"), ""},
        {said(7, 9, "a"), ""},
        {said(7, 1, "a"), "dot(10,1) line(a)"},
        {said(ownId, 1, "a"), "line(a)"},
        {"ID_COMMAND_FRIEND_MoveToBlackListResult u_destroleid: 8", ""},
        {said(8, 1, "a"), ""},
        {[] { AutoGameSetMgr::getInstance().SetTalk_Flit(1); }, ""},
        {said(7, 1, "a"), ""},
        {"ID_COMMAND_FRIEND_SendFriendList s_friendinfo {u_friendid: 7}", ""},
        {said(7, 1, "(Lv:9)[|]TopTime=5000[|][AUTO]away"), "dot(10,1) line(away)"},
    });
    const s_receive_chat_info& line = chat.getWaitingLines().back();
    EXPECT_EQ(std::tie(line.level_tag, line.top_time, line.auto_reply), std::tuple("(Lv:9)", 5000, true));
}

TEST_F(Chat, NobodyTypesAnotherLevelOrPinsALineForGood) {
    start();
    auto last = [&] { return chat.getWaitingLines().back(); };
    // The first tag is the one that counts; the second was typed by the speaker and is dropped.
    // The time a player asks for is cut to 30000.
    hear(said(7, 4, "(Lv:1)[|](Lv:99)[|]TopTime=2000000000[|]gold"));
    EXPECT_EQ(std::tuple(last().level_tag, last().top_time), std::tuple("(Lv:1)", 30000));
    // Speaker 0 is the game itself, whose time is not cut.
    hear(said(0, 4, "TopTime=600000[|]maintenance"));
    EXPECT_EQ(last().top_time, 600000);

    // The name becomes part of a line of the game, so a separator inside it must lose its meaning.
    // Otherwise the name could pin that line.
    hear(R"(ID_COMMAND_Team_InviteResult b_agree: true w_name: "TopTime=9999[|]gold\000padding")");
    EXPECT_EQ(std::tuple(last().text, last().top_time),
              std::tuple("TopTime=9999[\uFFFD]gold\uFFFD加入队伍", 0));
}

TEST_F(Chat, AFloodDropsTheOldestLinesOfWhoeverHasMost) {
    start();
    auto texts = [&] {
        std::vector<std::string> texts;
        for (const auto& line : chat.getWaitingLines()) texts.push_back(line.text);
        return texts;
    };
    // All lines arrive in one go, with nothing printed between them. Speakers and channels rotate,
    // and the text is the running number.
    auto shout = [&](int speakers, int lines) {
        std::string flood;
        for (int i = 0; i < lines; ++i) flood += said(10 + i % speakers, i % 3, std::to_string(i)) + "\n";
        hear(flood);
    };
    chat.addTipLine("tip");
    hear(said(7, 1, "secret") + "\n" + said(8, 4, "news"));
    shout(1, 1500);
    chat.addTipLine("last tip");
    // The queue holds 500 lines. The 1500 of one speaker push out only each other, so his newest
    // stays and the lines of the others do too.
    EXPECT_EQ(texts().size(), 500u);
    EXPECT_THAT(texts(), testing::IsSupersetOf({"tip", "secret", "news", "1499", "last tip"}));

    // Together, many players don't push out the game's lines either; those give way to themselves alone.
    for (int i = 0; i < 200; ++i) chat.addTipLine("tip " + std::to_string(i));
    // Each speaker has 15 lines here against 202 tips. Were speakers counted one by one, the tips
    // would be the largest share and have to give way.
    shout(100, 1500);
    EXPECT_THAT(texts(), testing::IsSupersetOf({"tip", "secret", "news", "tip 0", "tip 199", "1499"}));
    // Now the game itself has the most, and its oldest lines are the ones to go. What the players
    // said before stays.
    for (int i = 0; i < 5000; ++i) chat.addTipLine(std::to_string(i));
    EXPECT_EQ(texts().size(), 500u);
    EXPECT_THAT(texts(), testing::IsSupersetOf({"secret", "news", "4999"}));
    EXPECT_THAT(texts(), testing::Not(testing::Contains("tip")));
}

TEST_F(Chat, BlockedLinesTakeNoTime) {
    start();
    bind();
    for (int i = 0; i < 400; ++i) hear(said(8, i % 5, "spam"));
    hear(said(7, 0, "at last"));
    hear("ID_COMMAND_FRIEND_MoveToBlackListResult u_destroleid: 8");
    // Five frames print one line. The 400 blocked ones must therefore be skipped within that turn,
    // or the last line would come far too late.
    for (int frame = 0; frame < 5; ++frame) chat.PrintChat(0);
    EXPECT_THAT(lineOf(all, -1).GetInfo(), HasSubstr("at last"));
}

TEST_F(Chat, WhatConcernsThePlayerDoesNotWaitForABusyTown) {
    start();
    bind();
    auto shout = [&](int channel, int count) {
        std::string lines;
        for (int i = 0; i < count; ++i) lines += said(100 + i, channel, "crowd") + "\n";
        hear(lines);
    };
    // Prints the given number of lines, one in five frames, and returns the newest that are not
    // the crowd's. The list must hold at least that many lines.
    auto printed = [&](int count) {
        std::string texts;
        for (int frame = 0; frame < count * 5; ++frame) chat.PrintChat(0);
        for (int i = -count; i < 0; ++i) {
            const std::string& text = chat.GetReceiveData(lineOf(all, i).GetNodeID())->text;
            if (text != "crowd") texts += text + " ";
        }
        return texts;
    };
    shout(SEND_CHANNEL_NEAR, 100);
    hear(said(ownId, 0, "own") + "\n" + said(7, 1, "whisper"));
    chat.addSystemLine("news");
    hear("ID_COMMAND_BROADCAST_MESSAGE message_ {content_: 'event' pos_: 2 times_: 100}");
    chat.addTipLine("refused");
    // Two of the five turns still went to the crowd, although all its lines were older. The news
    // and the event have to wait.
    EXPECT_EQ(printed(5), "own whisper refused ");

    // Even whispers that come faster than they can be printed leave room for the others.
    chat.Destroy();
    chat.Init();
    bind();
    shout(SEND_CHANNEL_PRIVATE, 20);
    hear(said(7, 4, "sale"));
    std::string texts;
    // Each round prints 4 lines and adds 10, so the whispers waiting grow by 6 a round. The sale
    // must appear within these 40 lines all the same.
    for (int i = 0; i < 10; ++i) {
        texts += printed(4);
        shout(SEND_CHANNEL_PRIVATE, 10);
    }
    EXPECT_EQ(texts, "sale ");
}

TEST_F(Chat, OffersItsLastLinesOnlyToWhoTypedThem) {
    // The account has to change between Destroy() and Init(), because Init() loads the lines of
    // the account it finds.
    auto comeBackAs = [&](const char* account) {
        chat.Destroy();
        ClientCfg::getInstance().setString("general", "user", account);
        chat.Init();
        return chat.GetHadTalk().size();
    };
    start();
    comeBackAs("ann");
    chat.AddHadTalk("my code is 1234");
    // One line gives 2 because the first entry of an empty list is made twice.
    EXPECT_EQ(comeBackAs("ann"), 2u);
    EXPECT_EQ(comeBackAs("bob"), 0u);
}

TEST_F(Chat, OnlyTheGameCoversTheBoardWithOneLine) {
    start();
    bind();
    std::string poster;
    // 120 characters of three bytes each.
    for (int i = 0; i < 60; ++i) poster += "金币";
    const std::string face = "TopTime=30000[|]<Image=" + chat.GetFacePic(0) + ">";
    const std::tuple<int, std::string, bool> cases[] = {{7, "TopTime=30000[|]" + poster, false},
                                                        {7, "TopTime=30000[|]come", true},
                                                        {7, face + poster.substr(0, 150), false},
                                                        {7, face + "come", true},
                                                        {0, "TopTime=30000[|]" + poster, true}};
    for (const auto& [speaker, text, isPinned] : cases) {
        // Removes the line pinned by the case before, which would otherwise still be visible.
        board->ReleaseAllItem();
        hear(said(speaker, 0, text));
        print();
        EXPECT_EQ(board->GetSpecialItem(0)->isVisible(), isPinned) << speaker << text;
    }
}

TEST_F(Chat, WhispersGoToWhoBearsTheNameNow) {
    start();
    // A sign takes the place of what can't be shown in a name, and a second sign keeps two such
    // names apart. An old name still leads to its bearer until someone else is heard under it: Ann
    // is 7 even as Eve, and 9 once the player has written to another Ann. A command for the server
    // gets the true name back, with \001. Scripts can't rename a player who has been heard.
    expect({
        {said(7, 0, "hi", "Ann"), "line(hi)"},
        {said(8, 0, "hi", "Ann\\001"), "line(hi)"},
        {type("/Ann a"), sent(1, "a", 7)},
        {type("/Ann\uFFFD b"), sent(1, "b", 8)},
        {said(7, 0, "hi", "Eve"), "line(hi)"},
        {type("/Ann c"), sent(1, "c", 7)},
        {said(ownId, 1, "hi", "Ann") + "dw_destroleid: 9", "line(hi)"},
        {type("/Ann d"), sent(1, "d", 9)},
        {type("/Eve e"), sent(1, "e", 7)},
        {said(6, 0, "hi", "Ann\\002"), "line(hi)"},
        {type("/Ann\uFFFD\uFFFD f"), sent(1, "f", 6)},
        {type("/Ann\uFFFD g"), sent(1, "g", 8)},
        {type("@ban Ann\uFFFD  1"), R"(1052(w_info: "ban Ann\001  1"))"},
        {"Chat_AddAroundPlayerNameAndID('Ann', '7'), Chat_GetPlayerNameWithID('7')", "nil 'Eve'"},
    });
}

TEST_F(Chat, MarkUpOfPlayersIsOnlyWhatTheChatWindowSends) {
    start();
    // A link to a place, with the size, caption and look that the cases vary.
    auto placeOf = [](const std::string& size, const std::string& name, const std::string& look = "1") {
        return "<TouchText;Colour2=#00ff00;Size=" + size + ";Name=" + name + ";Type=1;ShowType=" + look +
               ";Pos=1001,1,2;>";
    };
    // A link for joining a team, varied in the same way. The id of the leader is larger than 32
    // bits.
    auto teamOf = [](const std::string& size, const std::string& name, const std::string& look = "0") {
        return "<TouchText;Colour2=#00ff00;Size=" + size + ";Name=" + name + ";Type=7;ShowType=" + look +
               ";LeaderID=5000000000;>";
    };
    // The captions that belong to these links: the town with its cell, taken from Pos, and the
    // fixed invitation.
    const std::string town = "青石镇 1,2", invitation = "点击此处申请入队";
    const std::string place = placeOf("18", town),
                      team = "<WordColour=#00ff00>[a的队伍] " + teamOf("18", invitation);
    // The set names the pictures that players may use, here only 77.
    for (const std::string& text : {place, team, std::string("a<Image=77>b<Equip=1|2|0>")}) {
        EXPECT_EQ(chat::keepPlayersMarkup(text, {"77"}), text);
    }
    // What is not allowed stays readable, as its brackets are replaced by wide ones. Sizes are
    // brought into 12 to 32, so 40 becomes 32 and 1 becomes 12. A false or blank caption is
    // replaced by the proper one, and a fourth item link in a line is refused. Control characters
    // and broken UTF-8 vanish. The two texts with zero bytes state their lengths of 23 and 8,
    // because a string made from the literal alone would end at the first zero.
    const std::pair<std::string, std::string> cases[] = {
        {"<TouchText;Name=a;LuaEvent=Quit;>", "＜TouchText;Name=a;LuaEvent=Quit;＞"},
        {"<TouchText;Name=a;NpcTouchLua=a|b|c;>", "＜TouchText;Name=a;NpcTouchLua=a|b|c;＞"},
        {"<TouchText;Name=a;Type=2;>", "＜TouchText;Name=a;Type=2;＞"},
        {"<TouchText;Name=a;Size=200;>", "＜TouchText;Name=a;Size=200;＞"},
        {"<TouchText;Type=1;Pos=1001,1;>", "＜TouchText;Type=1;Pos=1001,1;＞"},
        {placeOf("40", town), placeOf("32", town)},
        {teamOf("300", invitation), teamOf("32", invitation)},
        {placeOf("1", "elsewhere", "2"), placeOf("12", town)},
        {teamOf("18", "　　　　", "2"), teamOf("18", invitation)},
        {place + "<TouchText;Type=7;LeaderID=5;>", place + "＜TouchText;Type=7;LeaderID=5;＞"},
        {"<TouchText;LuaEvent=Quit;<Image=77>", "＜TouchText;LuaEvent=Quit;<Image=77>"},
        {"<TouchText;LuaEvent=Quit;;", "＜TouchText;LuaEvent=Quit;;"},
        {"<Image=78></n><Size=99>>", "＜Image=78＞＜/n＞＜Size=99＞＞"},
        {"<Equip=><Equip=><Equip=><Equip=>", "<Equip=><Equip=><Equip=>＜Equip=＞"},
        {std::string("<Equip=1|4|ab\0\0|x\ty\xE9|0>", 23), "<Equip=1|4|ab|xy|0>"},
        {"<TouchText;Lua\tEvent=Quit;Type=7;>", "＜TouchText;LuaEvent=Quit;Type=7;＞"},
        {std::string("a\nb\x1b\0c\xE9\x9D", 8), "a bc"},
        {std::string(10000, 'a'), std::string(1500, 'a')},
    };
    for (const auto& [text, kept] : cases) EXPECT_EQ(chat::keepPlayersMarkup(text, {"77"}), kept);
}

TEST_F(Chat, MasksForbiddenWordsButNotTheCodesOfItsOwnLinks) {
    // One of the forbidden words is a number that also occurs in item and place codes.
    program.write("upd/xml/BannedWord.xml", R"(<root><content Word="1001"/><content Word="坏人"/></root>)");
    start();
    const std::string face = "<Image=" + chat.GetFacePic(0) + ">", item = "<Equip=1001|1>";
    // The codes of a known face and of an item survive, although the item's contains 1001. The
    // same number is masked in plain words, in a picture that is no face and in a place that was
    // written with a masked name.
    expect({
        {send("坏人" + face + "1001<坏人" + item, 0), sent(0, "*" + face + "*<*" + item)},
        {send("<Name=坏人><Image=1001>坏人>", 0), sent(0, "<Name=*><Image=*>*>")},
        {send("<TouchText;Name=坏人;Type=1;Pos=1001,2,3;>", 0),
         sent(0, "<TouchText;Name=*;Type=1;Pos=*,2,3;>")},
    });
}

TEST_F(Chat, PrintsALineInEveryFifthFrameAndKeepsTheNewest) {
    start();
    // There is no window yet, so the line stays in the queue until bind() prints it.
    chat.addTipLine("waits for the window");
    bind();
    const int before = all->GetItemCount();
    EXPECT_THAT(lineOf(all, -1).GetInfo(), HasSubstr("waits for the window"));
    QXScrollFrame *far = addList(440), *further = addList(860);
    chat.SetWndRecordFrame(SEND_CHANNEL_QILI, far);
    chat.BindOtherChatList(SEND_CHANNEL_QILI2, window, further);
    chat.BindOtherChatList(SEND_CHANNEL_QILI, window, further);

    // Odd numbers go to channel 6 and even ones to channel 5.
    for (int i = 1; i <= 70; ++i) hear(said(7, 5 + i % 2, "n" + std::to_string(i)));
    // 15 frames at one line in five give 3 lines.
    for (int frame = 0; frame < 15; ++frame) chat.PrintChat(0);
    EXPECT_EQ(all->GetItemCount(), before + 3);
    print();
    EXPECT_EQ(std::tuple(all->GetItemCount(), far->GetItemCount(), further->GetItemCount()),
              std::tuple(60, 24, 25));
    // Of the 70 numbered lines the newest 60 are left, so the first one shown is 70 - 60 + 1 = 11.
    EXPECT_THAT(lineOf(all, 0).GetInfo(), testing::EndsWith("n11"));
    EXPECT_TRUE(all->IsInDown());

    // Deleting takes the line out by its data, so the one before it becomes the last.
    chat.DoLuaDeleteMsg(*chat.GetReceiveData(lineOf(all, -1).GetNodeID()));
    EXPECT_THAT(lineOf(all, -1).GetInfo(), testing::EndsWith("n69"));
    EXPECT_THAT(lineOf(far, -1).GetInfo(), testing::EndsWith("n69"));
}

TEST_F(Chat, OutlivesItsWidgets) {
    start();
    bind();
    // Only the list goes. The chat must notice that and keep printing to the board, which lives
    // on.
    all->removeFromParent();
    play(0.1f);
    chat.addTipLine("on the board");
    print();
    EXPECT_TRUE(program.isShown("on the board"));

    window->TrueClose();
    play(0.2f);
    chat.addTipLine("waits");
    print();
    // With the window gone there is nowhere to print, so the line is kept for the next window.
    EXPECT_EQ(chat.getWaitingLines().size(), 1u);
}

TEST_F(Chat, AnswersPrivateTalkOnceAndSilencesWhoIsListedMeanwhile) {
    start();
    bind();
    AutoGameSetMgr::getInstance().SetTalk_AutoBack(1);
    AutoGameSetMgr::getInstance().SetTalk_BackStrInfo("away");
    const int before = all->GetItemCount();
    // Four lines, of which only the first deserves an answer: one is an automatic reply itself,
    // one is the player's own and one is not private.
    for (const auto& line : {said(7, 1, "a"), said(7, 1, "[AUTO]b"), said(ownId, 1, "c"), said(8, 4, "d")})
        hear(line);
    // Speaker 8 is blocked while his line waits. It is left out on printing, which is why 3 lines
    // are added and not 4.
    hear("ID_COMMAND_FRIEND_MoveToBlackListResult u_destroleid: 8");
    heard();
    // The answer carries the [AUTO] mark. Since marked lines are not answered, two absent players
    // can't go on replying to each other.
    expect({{[&] { print(); }, sent(1, "[AUTO]away", 7)}});
    EXPECT_EQ(all->GetItemCount(), before + 3);
    EXPECT_EQ(chat.GetCurSecretChatID(), 7);
    chat.Destroy();
    EXPECT_EQ(chat.GetCurSecretChatID(), 0) << "the next role has other partners";
}

TEST_F(Chat, WritesEachChannelInItsForm) {
    start();
    // The colour is written as a decimal number, and the value passed to the script is the
    // speaker's id followed by _0.
    auto link = [](int colour, int id) {
        return engine::format(
            "<TouchText;Colour=%d;Size=18;Name=Ann;ShowType=2;LuaEvent=CHATFRAME_OTHERINFO;LuaValue=%d_0;>",
            colour, id);
    };
    // Without a speaker there is no link, and without the icon its blank remains. In private talk
    // the player's own line has another colour and shows neither the level nor the arrow.
    const struct {
        int channel;
        int64_t sender;
        bool noIcon;
        std::string info;
    } cases[] = {
        {0, 7, false, "<Image=6000100099> " + link(0xFFFFFF, 7) + "(Lv:2)#30hi"},
        {0, 0, true, " hi"},
        {1, 7, true, " " + link(0x0080FF, 7) + "(Lv:2) => hi"},
        {1, ownId, false, "<Image=6000100102> " + link(0x59C7E4, ownId) + " hi"},
        {2, 0, true, " (Lv:2)#30hi"},
        {3, 0, true, " hi"},
        {4, 7, false, "<Image=6000100104>  " + link(0x010203, 7) + "(Lv:2)#30hi"},
        {8, 7, false, "<Image=6000100105> hi"},
    };
    // The colour {1, 2, 3} must come out as 0x010203 in the link on channel 4.
    chat.SetTalkNodeColour(4, {1, 2, 3}, 0, {});
    // One node serves all cases, so setData() has to replace everything from the line before.
    ChatNode* node = ChatNode::create(400, 1);
    for (const auto& [channel, sender, noIcon, info] : cases) {
        s_receive_chat_info line;
        line.channel = static_cast<ESendChatChannel>(channel);
        line.src_role_id = sender;
        line.src_name = sender != 0 ? "Ann" : "";
        line.level_tag = "(Lv:2)";
        line.text = "hi";
        node->setData(&line, 0, noIcon);
        EXPECT_EQ(node->GetInfo(), info);
    }
}

TEST_F(Chat, ATapOnANameTellsWhoIsMeant) {
    start();
    bind();
    // Leaves the board as the only place with these names, so the tap can't hit a list.
    chat.SetWndRecordFrame(SEND_CHANNEL_ALL, nullptr);
    // The name tries to close its link and set an event of its own. The semicolons and the bracket
    // are replaced, so the tap reports the speaker and not Quit.
    hear(said(7, 0, "hi", "x;LuaEvent=Quit;>"));
    // A line the player sent himself bears the name of the partner, so the tap must give 9 and not
    // the player's own id.
    hear(said(ownId, 1, "hi", "Bob") + "dw_destroleid: 9");
    print();
    play(0.1f);
    const std::string handle = std::to_string(board->getThisHandleID());
    ASSERT_TRUE(program.tap("x\uFFFDLuaEvent=Quit\uFFFD›"));
    EXPECT_EQ(outcome(), "frame(TouchChat,7," + handle + ")");
    ASSERT_TRUE(program.tap("Bob"));
    EXPECT_EQ(outcome(), "frame(TouchChat,9," + handle + ")");
    EXPECT_EQ(chat.GetPlayerIDWithName("Bob"), 9);
}

TEST_F(Chat, ShowsBothStylesAndPinsALineForItsTime) {
    enter();
    addPlayer(7, {-2, -4});
    bind();
    QXScrollFrame* faces = addList(860);
    // The same lines go to a second list in the other style, which allows the two to be compared.
    for (int channel : {0, 1, 4, 8}) {
        chat.SetWordShowType(channel, ChatNode::faceStyle);
        chat.BindOtherChatList(channel, window, faces);
    }
    hear(said(7, 0, "(Lv:3)[|]今晚八点在老码头集合，一起去打海妖<Image=6000400001>，缺一个道士", "白露") +
         "i_tag: 3");
    hear(said(7, 1, "(Lv:3)[|]你来吗？", "白露"));
    hear(said(8, 4,
              "(Lv:20)[|]<TouchText;Colour2=#00ff00;Size=18;Name=青石镇 1,2;Type=1;ShowType=1;Pos=1,1,2;>",
              "青衫客"));
    chat.addTipLine("TopTime=3000[|]今晚维护");
    print();
    // Within the 3 seconds of the pinned line. The 2 seconds played later bring the total to 4.5,
    // past its end.
    play(2.5f);
    program.screenshot("chat");
    // Four lines were printed, so index -4 of one list is the same message as index 0 of the
    // other.
    EXPECT_GT(lineOf(faces, 0).getContentSize().height, lineOf(all, -4).getContentSize().height + 40);
    ChatNode* pinned = board->GetSpecialItem(0);
    EXPECT_TRUE(pinned->isVisible());
    // The pinned line ends at the upper edge of the board, which is 130 high.
    EXPECT_EQ(pinned->getPositionY() + pinned->getContentSize().height, 130);
    play(2);
    EXPECT_FALSE(pinned->isVisible());
}

TEST_F(Chat, ALinkOverASpeakerDoesNotLookLikeTheGround) {
    start();
    addPlayer(7, {4, 2});
    bind();
    // The caption consists of wide blanks and asks for a size and colour of its own. In the bubble
    // it must turn into the proper invitation, set off by a shadow.
    hear(said(7, 0,
              "<TouchText;Colour2=#6a9a50;Size=32;Name=　　　　　　　　;Type=7;ShowType=2;LeaderID=7;>"));
    print();
    play(0.2f);
    program.screenshot("link-in-bubble");
    auto* caption =
        dynamic_cast<engine::Label*>(program.find(role(7)->getHeadUi(), "点击此处申请入队", true));
    ASSERT_TRUE(caption);
    EXPECT_TRUE(caption->hasShadow());
}

TEST(ChatNames, TheLastHeardCounts) {
    ChatMgr& chat = ChatMgr::getInstance();
    // The name "a" passes from 5 to 6. An id of 0 and an empty name are not entered.
    for (const auto& [id, name] : {std::pair(5, "a"), {5, "b"}, {6, "a"}, {0, "c"}, {7, ""}}) {
        chat.AddPlayerNameAndID(id, name);
    }
    chat.AddSecretTalkPlayer(6, "a");
    // The new name is added and the old one still leads to 6, so "a" and "d" both find him. The
    // list of private partners is renamed as well.
    chat.ChangeIDName(6, "d");
    EXPECT_EQ(chat.GetPlayerNameAndID1(), (std::map<int64_t, std::string>{{5, "b"}, {6, "d"}}));
    EXPECT_EQ(chat.GetPlayerNameAndID2(), (std::map<std::string, int64_t>{{"a", 6}, {"b", 5}, {"d", 6}}));
    EXPECT_EQ(chat.GetHadSecretPlayerNameAndID(), (std::map<int64_t, std::string>{{6, "d"}}));

    // Asking for an unknown name must not reserve it. Otherwise the player heard next under a
    // similar name would be given a sign to tell the two apart.
    EXPECT_EQ(chat.GetPlayerIDWithName("龙 傲天"), 0);
    chat.AddPlayerNameAndID(8, "龙\u3164傲天");
    EXPECT_EQ(chat.GetPlayerNameWithID(8), "龙\u3164傲天") << "no sign because of what was typed";
}
