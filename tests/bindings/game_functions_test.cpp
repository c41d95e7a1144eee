// Every function of QX_DATA and QX_SYS, held against "game_functions.txt": called with nothing and with
// nonsense, it answers in its usual type and sends only what is its own to send.
#include <fstream>
#include <set>
#include <sstream>

#include "base/device_id.h"
#include "base/text.h"
#include "lua/native.h"
#include "sandbox/servers/rules.h"
#include "sandbox/servers/servers.h"
#include "support/in_world.h"
#include "support/wire_player.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"
#include "world/world.h"

namespace {

// One entry of the list: the heading it stands under, the names that must share one function, the
// type lists it may answer with, and the commands it may send.
struct Contract {
    std::string table;
    std::vector<std::string> names, results;
    std::set<int> commands;
};

// Under the heading "[QX_SYS]", an entry such as "A=B number|nothing 12 13" gives the table
// QX_SYS, the names A and B, the results "number" and "nothing" and the commands 12 and 13. Blanks
// separate the fields, so names and results can't contain them.
std::vector<Contract> readContracts() {
    std::vector<Contract> contracts;
    std::ifstream file(sourceFolder() + "/tests/bindings/game_functions.txt");
    std::string table;
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line[0] == '#') continue;
        if (line[0] == '[') {
            // Cuts off the first and the last character, so nothing may follow the closing
            // bracket, not even a blank.
            table = line.substr(1, line.size() - 2);
            continue;
        }
        std::istringstream words(line);
        std::string names, results;
        words >> names >> results;
        contracts.push_back({table, base::split(names, "="), base::split(results, "|"), {}});
        // Reading ends at the first word that isn't a number; an entry without numbers permits no
        // command.
        for (int command; words >> command;) contracts.back().commands.insert(command);
    }
    return contracts;
}

lua_State* state() {
    return LuaControl::GetInstance()->GetLuaState();
}

// The native functions of a global table, by name.
std::map<std::string, lua_CFunction> functionsOf(const std::string& table) {
    std::map<std::string, lua_CFunction> functions;
    lua_getglobal(state(), table.c_str());
    // lua_next needs the previous key on top of the stack, so each round pops the value alone.
    // lua_tostring would turn a number key into a string in place and lead lua_next astray, so the
    // keys must be strings. A value that isn't a C function comes out as null.
    for (lua_pushnil(state()); lua_next(state(), -2); lua_pop(state(), 1))
        functions[lua_tostring(state(), -2)] = lua_tocfunction(state(), -1);
    lua_pop(state(), 1);
    return functions;
}

// `Try(f)` calls it without arguments, and then with each value in all places and behind a 1.
constexpr const char* trials = R"(
    local values = {0, 1, 2, -1, 65536, 2^31 - 1, -2^31, 2^53, 0/0, 1/0, "", "abc", "-9223372036854775808",
                    "%s%n<\255", "../../x", string.rep("长", 3000), true, {}, print, Slot, Frame, 500001, 900001,
                    3000000001, 4000000001}
    local function typesOf(ok, ...)
        if not ok then return "an error: " .. tostring(...) end
        local types = {}
        for i = 1, select("#", ...) do types[i] = type((select(i, ...))) end
        return #types == 0 and "nothing" or table.concat(types, ",")
    end
    function Try(f)
        local seen = {[typesOf(pcall(f))] = true}
        for _, v in pairs(values) do
            seen[typesOf(pcall(f, v, v, v, v, v, v, v, v, v, v, v, v, v, v))] = true
            seen[typesOf(pcall(f, 1, v, v, v, v, v, v, v))] = true
        end
        Results = ""
        for types in pairs(seen) do Results = Results .. types .. "|" end
    end)";

class GameFunctions : public InWorld {
protected:
    // Slot and Frame are globals because the script in `trials` puts them among its values, and it
    // reads them when it is run. This must therefore come before tryAll; otherwise both are nil
    // and pairs passes over the gaps.
    void makeWidgets() {
        openScriptWindow("Trial");
        run(R"(Frame = QX_UI.WndCreateWnd(AttachPartent, "Frame", "", 0, 0, 300, 300)
               Slot = QX_UI.ItemCtrlCreate(Frame, "Slot", "", 0, 0, 60, 60)
               assert(Slot ~= 0))");
    }

    void tryAll(bool watchesRequests = true) {
        run(trials);
        // Drops what was sent before, which would otherwise be blamed on the first function.
        if (watchesRequests) sentCommands();
        for (const Contract& contract : readContracts()) {
            // One name is enough, since the test of the names holds the others to the same
            // function.
            const std::string& name = contract.names[0];
            run("Try(" + contract.table + "." + name + ")");
            lua_getglobal(state(), "Results");
            // Results holds the distinct type lists of the calls, for instance
            // "number,string|nothing|", in no fixed order. An error appears there as "an error:
            // ..." and fails the check, because a listed result can't contain blanks.
            for (const std::string& result : base::split(LuaGetString(state(), -1), "|")) {
                EXPECT_TRUE(std::ranges::count(contract.results, result)) << name << " answers " << result;
            }
            lua_pop(state(), 1);
            if (!watchesRequests) continue;
            const std::vector<int> commands = sentCommands();
            for (int command : std::set(commands.begin(), commands.end())) {
                EXPECT_TRUE(contract.commands.contains(command)) << name << " sends " << command;
            }
        }
        play(0.5f);
    }
};

}  // namespace

// The second entry shows that the tables are filled again after a leave. No name may occur twice
// in the four tables together, and the names of one entry must lead to one function.
TEST_F(GameFunctions, HaveTheirNamesAlsoOnComingBack) {
    enter();
    leave();
    enter();
    std::map<std::string, std::map<std::string, lua_CFunction>> tables;
    std::set<std::string> allNames;
    for (const char* table : {"QX_DATA", "QX_SYS", "QX_UI", "QX_TOOL"}) {
        tables[table] = functionsOf(table);
        for (const auto& [name, function] : tables[table]) EXPECT_TRUE(allNames.insert(name).second) << name;
    }
    for (const Contract& contract : readContracts()) {
        auto& functions = tables[contract.table];
        const lua_CFunction current = functions[contract.names[0]];
        for (const std::string& name : contract.names) {
            EXPECT_TRUE(current && functions[name] == current) << name;
            // What is left in the map afterwards is a function without an entry. The lookup puts a
            // missing name there as null, and erasing it keeps it from being reported a second
            // time.
            functions.erase(name);
        }
    }
    for (const char* table : {"QX_DATA", "QX_SYS"}) {
        for (const auto& [name, function] : tables[table])
            ADD_FAILURE() << name << " has no line in tests/bindings/game_functions.txt";
    }
}

TEST_F(GameFunctions, TakeNonsenseOutsideTheWorld) {
    connect();
    CppLua::getInstance().Init();
    tryAll();
}

TEST_F(GameFunctions, TakeNonsenseInAnEmptyWorld) {
    enter();
    tryAll();
}

// Most things have the id 1 or 2 here, which the nonsense hits.
TEST_F(GameFunctions, TakeNonsenseAmongItemsCreaturesAndPeople) {
    enter();
    addMonster(900001, {1, 0});
    addPlayer(2, {0, 1});
    addNpc(65536, {-1, 0});
    hear(R"(ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: 10 n_storesize: 4
              s_itemdata {econtype: 1 n16index: 0 n64_serial: 1 dw_data_id: 1001 dw_num: 5}
              s_itemdata {econtype: 4 n16index: 0 n64_serial: 3 dw_data_id: 1002 dw_num: 5}
              s_equipdata {item_info {econtype: 1 n16index: 1 n64_serial: 2 dw_data_id: 3001 dw_num: 1}}
              s_equipdata {item_info {econtype: 5 n16index: 2 n64_serial: 4 dw_data_id: 3004 dw_num: 1}}
            ID_COMMAND_Team_SetInfo dw_teamid: 4 dw_leader_id: 500001
            ID_COMMAND_Team_MemberInfo dw_roleid: 2 w_name: "Ann" b_online: true
            ID_COMMAND_Team_PlayerApplyYou s_roledata {dw_roleid: 1} w_sendername: "Bob"
            ID_COMMAND_FRIEND_SendFriendList n_num: 1 s_friendinfo {u_friendid: 2 w_name: "Ann"}
            ID_COMMAND_FRIEND_MakeFriendRequest dw_scrid: 1 w_name: "Bob"
            ID_COMMAND_GUILD_INFO_MEMBER s_base {dw_id: 1 w_name: "ours" dw_leaderroleid: 500001 by_level: 1}
              member_list {dw_roleid: 500001 n_guildpos: 1} member_list {dw_roleid: 2 dw_timelastlogout: "9-"}
            ID_COMMAND_GUILD_AllGuildInfo s_guildinfo {dw_guildid: 2 w_guildname: "theirs"}
            ID_COMMAND_GUILD_WantJoinList s_joindata {dw_roleid: 1 w_name: "Bob"})");
    settle();
    makeWidgets();
    tryAll();
}

TEST_F(GameFunctions, TakeNonsenseInTheLivingWorld) {
    sandbox::Servers servers(sourceFolder() + "/sandbox/data");
    WirePlayer hero(servers.port(), [&] { servers.step(0.01); });
    hero.enter("阿澄");
    hero.hangUp();
    // From here the game's own loop drives the servers, which the wait below depends on. The
    // callback refers to a local, so the loop mustn't tick once this test has ended.
    program.loop.getTimers().start(&servers, "servers", [&](float seconds) { servers.step(seconds); });
    connectTo(servers.port(), hero.id);
    expect(*servers.realm().findPlayer(hero.id), getUUID());
    ASSERT_TRUE(program.until([] { return World::getInstance().IsInitLuaLayerOK(); }));
    settle();
    makeWidgets();
    tryAll(false);
    program.leave();
}
