// The server's scripts and the windows', over a real connection.
#include "base/player_text.h"
#include "net/client_state.h"
#include "proto/Game_Other.pb.h"
#include "role/monster.h"
#include "role/role_manager.h"
#include "support/scripts.h"

// Messages go through a real connection to the scripts, and the scripts answer through say, whose
// words heard returns and clears. tell joins both ends, so a test reads as a message and its
// answer.
class ScriptMessages : public Scripts {
protected:
    // W.Show repeats what it was given and builds a frame only for the remark 'open'.
    // GetLimitNPCID returns a global that is nil until a test sets it, so W is open to everyone by
    // default. The role's id, 42, comes back in what the client sends.
    ScriptMessages() {
        RoleManager::getInstance().init(42);
        data.write(
            "Script/W.lua",
            "W = {} function W.Show(text, remark) say(text .. '/' .. remark) "
            "if remark == 'open' then W.frame = QX_UI.Nivra_WndCreateWnd(AttachPartent, 'F', '90', 0, 0, 9, "
            "9) end end "
            "function W.GetLimitNPCID() return limit end");
    }
    void SetUp() override {
        ASSERT_TRUE(connect(server));
        // The value isn't needed, only the reading: tell relies on the count starting anew, so
        // that a beat from the time of connecting isn't taken for the answer to the first message.
        client.getHeartCount();
        lua.MsgRegister();
    }

    // Sends a message to the scripts and answers what they say when it has been handled.
    std::string tell(const std::string& file, const std::string& function, const std::string& remark,
                     const std::string& parameter = "") {
        SIS_Other_LuaMessage message;
        message.set_n64_roleid(0);
        message.set_str_filename(file);
        message.set_str_funname(function);
        message.set_str_remark(remark);
        message.set_str_parameter(parameter);
        server.send(ID_COMMAND_Other_C_LuaMessage, message);
        // A heartbeat counted after the sending is the sign that the message has been handled.
        // Without this wait, an empty answer could simply be an early one.
        EXPECT_TRUE(until([&] { return client.getHeartCount() > 0; }));
        return heard();
    }
};

TEST_F(ScriptMessages, TheyWaitUntilTheWindowsAreReady) {
    // With this file name the function field holds Lua code to be run, not the name of a function.
    EXPECT_EQ(tell("脚本表单", "say('first')", ""), "");
    EXPECT_EQ(tell("脚本表单", "this isn't Lua", ""), "");
    EXPECT_EQ(tell("say", "say", "again", "second"), "");
    World::getInstance().open();
    // What has waited runs in the order of its arrival, and the broken script between the two
    // doesn't stop the second.
    EXPECT_EQ(heard(), "first second");
    EXPECT_EQ(tell("脚本表单", "say('third')", ""), "third");
    World::getInstance().close();
    EXPECT_EQ(tell("脚本表单", "say('late')", ""), "");
    World::getInstance().open();
    EXPECT_EQ(heard(), "") << "nothing of the last stay is left";
}

TEST_F(ScriptMessages, TheServerOpensLaysOutAndClosesWindows) {
    openWorld();
    EXPECT_EQ(tell("W", "W.Show", "refresh", "early"), "") << "the script hasn't run yet";
    // The script gets only the text before the #; the layout and the tail are cut off. The numbers
    // fit a middle at (160, 120): 160 + 10 - 50 is 120 and 120 - 20 - 25 is 75.
    EXPECT_EQ(tell("W", "W.Show", "open", "hello#NPCTalkUI={[FramePosSize=10,20,100,50][Other=1]}tail"),
              "hello/open");
    QXLayer* window = lua.GetUsedLayer("W");
    ASSERT_TRUE(window);
    EXPECT_TRUE(window->isVisible());
    EXPECT_EQ(window->getMainFrame()->getBoundingBox(), engine::Rect(120, 75, 100, 50))
        << "right and down of the middle";
    EXPECT_EQ(tell("W", "W.Show", "more", "text#NPCTalkUI={[FramePosSize=0,0,20,10]}"), "text/more");
    EXPECT_EQ(window->getMainFrame()->getContentSize(), (engine::Size{20, 10}));
    EXPECT_EQ(tell("W", "W.Show", "close"), "");
    EXPECT_EQ(lua.GetUsedLayer("W"), nullptr);
    EXPECT_EQ(tell("No", "No.Show", "open"), "");
    EXPECT_TRUE(lua.GetUsedLayer("No")) << "a window without a script is empty";
}

TEST_F(ScriptMessages, AWindowForOnePersonOpensOnlyAfterTheTalkWithIt) {
    openWorld();
    // W now asks for a talk with type 1005. Number 7 or 8 is the single person, and the window has
    // to know which of them was spoken to last.
    run("limit = 1005");
    EXPECT_EQ(tell("W", "W.Show", "open"), "");
    run("QX_SYS.SndNpcMessage(1005, 7)");
    const SIC_Other_LuaNPC sent = server.receive(ID_COMMAND_Other_C_LuaNPC);
    EXPECT_EQ(sent.dw_roleid(), 42);
    EXPECT_EQ(sent.dw_npctypeid(), 1005u);
    EXPECT_EQ(sent.dw_npcid(), 7u);
    EXPECT_EQ(tell("W", "W.Show", "open"), "/open");
    const auto person = [&] {
        return value("NPCTYPEID .. ' ' .. NPCID") + " " + std::to_string(lua.GetUsedLayer("W")->GetNPCID());
    };
    EXPECT_EQ(person(), "1005 7 7");
    EXPECT_EQ(tell("W", "W.Show", "open"), "/open") << "the answer to a second tap";
    EXPECT_EQ(person(), "1005 7 7");
    run("QX_SYS.SndNpcMessage(1005, 8)");
    EXPECT_EQ(tell("W", "W.Show", "open"), "/open");
    EXPECT_EQ(person(), "1005 8 8");
    tell("W", "W.Show", "close");
    EXPECT_EQ(tell("W", "W.Show", "open"), "") << "the talk counts for one window";
}

TEST_F(ScriptMessages, ScriptsWriteToTheServer) {
    openWorld();
    run("QX_SYS.SndLuaMessage('商店', 'buy', '剑')");
    SI_Other_LuaMessage sent = server.receive(ID_COMMAND_Other_C_LuaMessage);
    EXPECT_EQ(sent.n64_roleid(), 42);
    EXPECT_EQ(sent.str_filename(), "\xC9\xCC\xB5\xEA") << "in GBK";
    // Joined together, the three fields also prove that the remark is empty.
    EXPECT_EQ(sent.str_funname() + sent.str_parameter() + sent.str_remark(), "buy剑");
    EXPECT_EQ(sent.command_type(), 0);
    run("QX_SYS.SndLuaMessage('商店', 'buy', '" + base::plainName("<剑>") + "')");
    EXPECT_EQ(server.receive(ID_COMMAND_Other_C_LuaMessage).str_parameter(), "<剑>");
    lua.SndLuaMessage(7, "f", "g", true, true, "", "");
    EXPECT_EQ(server.receive(ID_COMMAND_Other_C_LuaMessage).command_type(), 2);
}

TEST_F(ScriptMessages, SomeMeanTheWorldAndNoWindow) {
    openWorld();
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    tell("set_ghost", "open", "");
    EXPECT_TRUE(player->IsBuffGhost());
    // A word other than open and close changes nothing.
    tell("set_ghost", "other", "");
    EXPECT_TRUE(player->IsBuffGhost());
    tell("set_ghost", "close", "");
    EXPECT_FALSE(player->IsBuffGhost());

    auto monster = engine::Ref<Monster>::adopt(new Monster);
    monster->setID(9);
    RoleManager::getInstance().AddRole(monster);
    // The function field carries the monster's id and the remark its numbers, parted by #: offset
    // x and y, scale, hiding, delay. Those left out stay at scale 1 and delay -1, and a scale of 0
    // below leaves it at 1 too.
    tell("deathbody_explode", "9", "100#200", "boom");
    EXPECT_EQ(monster->getOtherDeadInfo().name, "boom");
    EXPECT_EQ(monster->getOtherDeadInfo().offset, engine::Vec2(100, 200));
    EXPECT_EQ(monster->getOtherDeadInfo().scale, 1);
    EXPECT_EQ(monster->getOtherDeadInfo().delay, -1);
    tell("deathbody_explode", "9", "1#2#0#3#2.5", "boom");
    EXPECT_EQ(monster->getOtherDeadInfo().scale, 1);
    EXPECT_FALSE(monster->getOtherDeadInfo().hidesBody) << "only 1 hides it";
    EXPECT_EQ(monster->getOtherDeadInfo().delay, 2.5f);
}

TEST_F(Scripts, WidthsOfCharactersAndMoneyAsText) {
    // A block gives a size before Type, then characters with AS and their width, parted by BD and
    // closed by ED. 'broken' has no width and is skipped; the last block has a second Type and
    // counts for nothing.
    data.write("WordLenth.txt", "24TypeaAS12BDWAS20BDbrokenED12TypeaAS6Typex");
    // Reading the file drops widths that were added before, so b has none afterwards.
    lua.AddWordLenth(24, "b", 9);
    lua.ReadWordLenthData();
    EXPECT_EQ(lua.GetWordLenth(24, "a"), 12);
    EXPECT_EQ(lua.GetWordLenth(24, "W"), 20);
    EXPECT_EQ(lua.GetWordLenth(24, "b") + lua.GetWordLenth(12, "a"), 0);

    // From 10000 on, the text counts in 万 and drops the rest: 123456 gives 12. From 100000000 on
    // it counts in 亿, with the 万 behind it only if there are any: 100005000 leaves 5000, too
    // little for one.
    const std::pair<int64_t, const char*> cases[] = {
        {0, "0"},           {9999, "9999"},           {10000, "1万"},     {123456, "12万"},
        {100000000, "1亿"}, {123456789, "1亿2345万"}, {100005000, "1亿"}, {-50000, ""},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(CppLua::GetShowMoneyString(value, 1), text) << value;
    EXPECT_EQ(CppLua::GetShowMoneyString(123456, 0), "123456");
}
