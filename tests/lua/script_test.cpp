// Calls into scripts, script files, and native functions offered to them.
#include "lua/script.h"

#include "bindings/functions.h"
#include "engine/files.h"
#include "lua/event_manage.h"
#include "social/chat_mgr.h"
#include "support/scripts.h"

TEST_F(Scripts, ArgumentsArriveAsTheFormatSays) {
    run("function show(...) for i = 1, select('#', ...) do local v = select(i, ...) say(type(v)) say(v) end "
        "end");
// Runs show() with the arguments and yields what it said, the type and value of each. heard() also
// empties the record, so one check doesn't see the words of the one before.
#define CALL(format, ...) (script.CallFunc("show", format, __VA_ARGS__), heard())
    EXPECT_EQ(CALL("%s%i%i", "Member", 3, -4), "string Member number 3 number -4");
    EXPECT_EQ(CALL("%ui%i", 4294967295u, 4294967295u), "number 4294967295 number -1");
    EXPECT_EQ(CALL("%b%b%c", 2, true, 65), "boolean false boolean true string A");
    // %bt and %si begin like %b and %s, so the longer token has to win. 255 is -1 in a signed
    // byte, and 65535 is -1 in 16 signed bits but stays itself without a sign.
    EXPECT_EQ(CALL("%bt%si%usi", 255, 65535, 65535), "number -1 number -1 number 65535");
    EXPECT_EQ(CALL("%ll%ull%f", int64_t(-5), uint64_t(1) << 40, 0.5f),
              "number -5 number 1099511627776 number 0.5");
    EXPECT_EQ(CALL("%s%s", static_cast<const char*>(nullptr), std::string("b")), "nil nil string b");
    // The i counts although no percent sign stands before it, so 1 goes to it and last to %s; %x
    // and %S use up no argument.
    EXPECT_EQ(CALL("i%x%S%s", 1, "last"), "number 1 string last") << "what is no token stands for nothing";
#undef CALL
}

TEST_F(Scripts, ACallAnswersAnIntegerAndLeavesNothingBehind) {
    // A result is cut towards zero (3.9 gives 3, -2.5 gives -2), a text of digits counts as its
    // number, and true gives 0. A name is split at its first dot, so T.B.C finds the key B.C in T.
    // Functions behind __index are found too; -1 means that there was no function to call.
    run("T = {A = function() return 3.9 end, ['B.C'] = function() return '12' end, N = 5} "
        "setmetatable(T, {__index = {Inherited = function() return -2.5 end}}) "
        "function yes() return true end");
    const std::pair<const char*, int> cases[] = {
        {"T.A", 3},   {"T.B.C", 12}, {"T.Inherited", -2}, {"yes", 0},     {"T.N", -1},
        {"T.No", -1}, {"T", -1},     {"No.No", -1},       {"yes.No", -1}, {"", -1},
    };
    const int height = lua_gettop(script.GetLuaState());
    for (const auto& [function, result] : cases) EXPECT_EQ(script.CallFunc(function, ""), result) << function;
    EXPECT_EQ(lua_gettop(script.GetLuaState()), height);
    EXPECT_EQ(ChatMgr::getInstance().getWaitingLines().size(), 0u) << "a missing function isn't worth a word";
}

// None of them reaches further than its own call.
TEST_F(Scripts, AFailureIsShownAndTheGameGoesOn) {
    openWorld();
    // Each row holds a script, a part of the error it causes and what CallFunc() answers. The
    // event that raises itself gives 0, because the overflow is caught in an inner call and the
    // outer f returns normally. The last two rows depend on their order: the first makes the T
    // that the second changes.
    const std::tuple<const char*, const char*, int> failures[] = {
        {"function f() error('my own fault') end", "my own fault", -1},
        {"function f() error({}) end", "", -1},
        {"function f() return nothing.there end", "index global 'nothing'", -1},
        {"function f() return 1 + f() end", "stack overflow", -1},
        {"function f() DoLuaEvent('f', 1) end", "stack overflow", 0},
        {"function f() coroutine.wrap(function() DoLuaEvent('g', 1) error('in a coroutine') end)() end "
         "function g() say('called from a coroutine') end",
         "in a coroutine", -1},
        {"function f() coroutine.yield() end", "yield", -1},
        {"f = nil setmetatable(_G, {__index = function(_, name) error(name .. ' is unknown') end}) T = {}",
         "", -1},
        {"setmetatable(T, {__index = function() error('no such field') end}) f = function() return T.x end",
         "no such field", -1},
    };
    for (const auto& [code, error, result] : failures) {
        run(code);
        EXPECT_EQ(script.CallFunc("f", ""), result) << code;
        EXPECT_THAT(script.getLastError(), testing::HasSubstr(error)) << code;
    }
    EXPECT_EQ(script.CallFunc("T.missing", ""), -1) << "the search for the function fails";
    // This replaces the lookup in _G that raised errors; functions found through the new one are
    // called like others.
    run("setmetatable(_G, {__index = {served = function() return 5 end, Served = {f = function() return 6 "
        "end}}})");
    EXPECT_EQ(script.CallFunc("served", ""), 5);
    EXPECT_EQ(script.CallFunc("Served.f", ""), 6);
    // The proxy is garbage at once, and its finalizer raises an error. A failed call collects
    // garbage, as the test of ScriptState shows, so that error comes up inside CallFunc().
    run("getmetatable(newproxy(true)).__gc = function() error('no end') end");
    EXPECT_EQ(script.CallFunc("unknown", ""), -1) << "as does the end of what it left behind";
    EXPECT_THAT(ChatMgr::getInstance().getWaitingLines().back().text, testing::HasSubstr("no such field"));
    EXPECT_EQ(heard(), "called from a coroutine");
    EXPECT_THAT(
        engine::Files::getInstance().readText(engine::Files::getInstance().getWritablePath() + "LogOut.txt"),
        testing::HasSubstr("[Lua print] Error lua_pcall:f\n"));
    EXPECT_EQ(value("1 + 1"), "2");
}

TEST_F(Scripts, AFailureIsLoggedUnderTheNameThatWasCalled) {
    // The name is handed over in a variable that the called function changes. The log has to show
    // first, the name at the time of the call, and not other. A plain Lua function can't capture,
    // so the variable is static.
    static std::string clickFunction = "first";
    script.RegFunc("rebind", [](lua_State*) { return clickFunction = "other", 0; });
    run("function first() rebind() error('afterwards') end");
    testing::internal::CaptureStderr();
    script.CallFunc(clickFunction, "");
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::ContainsRegex("lua_pcall:first .*afterwards"));
    engine::Files& files = engine::Files::getInstance();
    EXPECT_THAT(files.readText(files.getWritablePath() + "LogOut.txt"),
                testing::HasSubstr("lua_pcall:first\n"));
}

TEST_F(Scripts, AFileRunsOnceFromTheFirstPlaceWhereItCanBeRead) {
    const std::string folder = engine::Files::getInstance().getWritablePath();
    // This copy can't be parsed, so none of it runs and the copy in Script/ has its turn. A file
    // that has started to run isn't looked for elsewhere.
    data.write("upd/Script/A.lua", "A = true this isn't Lua");
    data.write("Script/A.lua", "A = true say('A') return 7");
    data.write("Script/Broken.lua", "say('Broken') error('on purpose')");
    data.write("Script/Again.lua", "say('Again') require('Script/Again')");
    data.write("Script/Compiled.lua", "\x1bLJ\x02");
    script.SetPath(folder + "upd/");
    script.SetPathPre(folder + "upd/");

    EXPECT_EQ(script.ToExeFile("Script/A.lua"), 7);
    EXPECT_EQ(script.ToExeFile("Script/A.lua"), 1);
    EXPECT_EQ(heard(), "A");
    EXPECT_EQ(script.ToExeFile("Script/Broken.lua"), 0);
    EXPECT_EQ(heard(), "Broken") << "one that fails isn't tried elsewhere";
    run("function __G__TRACKBACK__(error) say(error:match('on purpose')) end");
    // A file that failed doesn't count as run, so it starts again here.
    EXPECT_EQ(script.ToExeFile("Script/Broken.lua"), 0);
    EXPECT_EQ(heard(), "Broken on purpose") << "the scripts' own function hears of it";
    for (const char* missing : {"", "Script/No.lua", "Script/Compiled.lua"}) {
        EXPECT_EQ(script.ToExeFile(missing), 0) << missing;
    }
    // A file counts as run only once it has ended, so each require starts it anew until the
    // nesting is stopped. The heard() below throws away what it said meanwhile.
    EXPECT_EQ(script.ToExeFile("Script/Again.lua"), 0) << "it requires itself without end";
    heard();
    EXPECT_EQ(value("require('Script/A')"), "Script/A");
    EXPECT_EQ(value("select('#', require(nil)) + select('#', require('Script/No'))"), "0");

    // Both kinds of slash part folders. A name that starts with its last dot keeps it, and a path
    // whose last dot lies before the last slash comes back whole.
    const std::tuple<const char*, bool, const char*> names[] = {
        {"Script/QXBag.lua", false, "QXBag"},
        {"Script/QXBag.lua", true, "QXBag.lua"},
        {"a\\b.c", false, "b"},
        {"Script/", false, ""},
        {".lua", false, ".lua"},
        {"a.b/c", false, "a.b/c"},
    };
    for (const auto& [path, extension, name] : names) EXPECT_EQ(script.GetFileName(path, extension), name);
}

TEST_F(Scripts, ToolsTakeWhateverScriptsGiveThem) {
    RegisterLuaTools();
    // WordsCut counts characters, not bytes, and a negative limit cuts nothing. GetPercent is the
    // part through the whole times 100, so 50 of 200 is 25, and it takes numbers as text.
    const std::pair<const char*, const char*> cases[] = {
        {"mkcolor('#FF8000') == 0xFF8000", "true"},
        {"mkcolor('FF8000')", "0"},
        {"QX_TOOL.WordsCut('你好吗', 2)", "你好..."},
        {"QX_TOOL.WordsCut('abcdef', -1)", "abcdef"},
        {"QX_TOOL.WordsCut()", ""},
        {"QX_TOOL.GetPercent('50', 200)", "25"},
        {"QX_TOOL.GetPercent('1', '200')", "0.5"},
        {"QX_TOOL.GetPercent('abc', {})", "0"},
        {"QX_TOOL.TwoPoint_Distance(1.9, 0, 0, 0)", "1"},
        {"QX_TOOL.TwoPoint_Distance(0/0, 1e300, print, nil) ~= nil", "true"},
        {"QX_TOOL.GetWordNumber('105', 0)", "一百零五"},
        {"QX_TOOL.FilterText('').iResult", "0"},
        {"QX_TOOL.FilterText('good').Text", "good"},
        {"#QX_TOOL.UTF8ToGBK('好')", "2"},
        {"QX_TOOL.IS_PC()", "0"},
        {"select('#', DoLuaEvent())", "0"},
    };
    for (const auto& [expression, expected] : cases) EXPECT_EQ(value(expression), expected) << expression;
}

namespace {
// Shows how each kind of argument arrived; the 10 tells a missing count from a 0 that was given.
std::string describe(int64_t id, uint64_t large, bool truth, std::optional<int> count) {
    return std::to_string(id) + " " + std::to_string(large) + (truth ? " yes " : " no ") +
           std::to_string(count.value_or(10));
}
int64_t sameId(int64_t id) {
    return id;
}
}  // namespace

TEST_F(Scripts, IdsTravelAsTextAndMissingArgumentsHaveDefaults) {
    script.RegFuncs("T", {{"describe", lua::native<describe>}, {"sameId", lua::native<sameId>}});
    // Text is read up to the first character that doesn't belong to a whole number, so 1e15 gives
    // 1. Numbers lose their fraction, and NaN, infinity and what exceeds 64 bits give 0. A
    // negative number wraps where no sign is allowed: 2^64 - 2^53 is 18437736874454810624. As in
    // Lua, 0 is true. A count of the wrong type is 0 and not the default. 9007199254740993 is 2^53
    // + 1, which a double can't hold.
    const std::pair<const char*, const char*> cases[] = {
        {"T.describe()", "0 0 no 10"},
        {"T.describe('-9223372036854775808', '18446744073709551615', 0, 0)",
         "-9223372036854775808 18446744073709551615 yes 0"},
        {"T.describe('  12x', '1e15', nil, nil)", "12 1 no 10"},
        {"T.describe(250000000000000, 2^53, nil, nil)", "250000000000000 9007199254740992 no 10"},
        {"T.describe(-2^53, -2^53, nil, nil)", "-9007199254740992 18437736874454810624 no 10"},
        {"T.describe(-12.9, 12.9, nil, nil)", "-12 12 no 10"},
        {"T.describe(0/0, 1/0, nil, nil)", "0 0 no 10"},
        {"T.describe(1e19, -1e300, nil, nil)", "0 0 no 10"},
        {"T.describe(12345, {}, false, 'x')", "12345 0 no 0"},
        {"T.sameId('9007199254740993')", "9007199254740993"},
    };
    for (const auto& [expression, expected] : cases) EXPECT_EQ(value(expression), expected) << expression;
}

TEST_F(Scripts, EventsReachThoseWhoListenedWhenTheyWereRaised) {
    LuaEventManage& events = LuaEventManage::getInstance();
    events.Register("shop", "E", "no");
    // A second registration of shop for E replaces the first, so the function no isn't called.
    events.Register("shop", "E", "shop");
    events.Register("bag", "E", "bag");
    events.Register("bag", "F", "bag");
    script.RegFunc("leave", lua::native<[](const std::string& who) {
                       LuaEventManage::getInstance().Unregister(who);
                       LuaEventManage::getInstance().Register("new", "E", "bag");
                   }>);
    // shop() removes shop and bag and puts new on E while E is being raised. new isn't called in
    // that round; afterwards it answers E alone, and F reaches nobody.
    run("function bag(n) say('bag' .. n) end function shop(n) say('shop' .. n) leave('shop') leave('bag') "
        "end");
    raiseLuaEvent("E", "%i", 1);
    EXPECT_EQ(heard(), "bag1 shop1");
    raiseLuaEvent("E", "%i", 2);
    raiseLuaEvent("F", "%i", 3);
    raiseLuaEvent("unknown", "%i", 4);
    EXPECT_EQ(heard(), "bag2");
}

TEST(ScriptState, CollectsItsGarbageAfterAFailedCall) {
    script_luac script;
    // With the collector stopped, the empty table in weak, which nothing else holds, stays until
    // someone collects. left() counts it: 1 at first and 0 after a failed call, so the failure
    // itself has collected.
    ASSERT_TRUE(
        script.DoLuaDataInfo("collectgarbage('stop') weak = setmetatable({{}}, {__mode = 'v'}) "
                             "function left() return #weak end"));
    EXPECT_EQ(script.CallFunc("left", ""), 1);
    script.CallFunc("missing", "");
    EXPECT_EQ(script.CallFunc("left", ""), 0);
}
