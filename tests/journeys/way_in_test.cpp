// From the list of servers into the world, and all that can go wrong on the way.
#include <sys/socket.h>
#include <unistd.h>

#include "base/deployment.h"
#include "base/file_tools.h"
#include "base/md5.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "engine/check_box.h"
#include "engine/edit_box.h"
#include "engine/notices.h"
#include "engine/renderer.h"
#include "engine/video_player.h"
#include "engine/web_view.h"
#include "login/login.h"
#include "login/login_ui.h"
#include "login/screens.h"
#include "login/select_role.h"
#include "net/tcp_client.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "role/role_manager.h"
#include "sandbox/game_server.h"
#include "sandbox/servers/rules.h"
#include "support/whole_game.h"
#include "support/wire_player.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/pictures/qx_anim_node.h"
#include "world/world.h"

namespace {

using sandbox::Client;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

// What the client sends for the password `secret`. The WirePlayer logins put it on the wire
// themselves, as no login screen makes it for them.
constexpr const char* digestOfSecret = "43da40c4e1a5dfd6d4e7603265c8577d";

std::string md5(const std::string& text) {
    return c_md5_creator().make(text.c_str());
}

std::string setting(const std::string& key) {
    return ClientCfg::getInstance().getString("general", key, "(none)");
}

// The wire format, written without the protocol's files.
std::string varint(uint64_t value) {
    // Seven bits to a byte, the lowest first; 128 is added while more bytes follow. 300 gives 300
    // % 128 + 128 = 172 and then 300 / 128 = 2, the bytes AC 02.
    const std::string low(1, static_cast<char>(value % 128 + (value < 128 ? 0 : 128)));
    return value < 128 ? low : low + varint(value / 128);
}

// The tag is the field's number times eight plus the wire type, here 0 for a varint: field(1, 9)
// is 08 09.
std::string field(int number, uint64_t value) {
    return varint(number * 8) + varint(value);
}

// Wire type 2 puts the length before the bytes: field(2, "ab") is 12 02 61 62. An empty text still
// has its tag and length, so field(2, "") is 12 00 and differs from a field that is left out.
std::string field(int number, const std::string& bytes) {
    return varint(number * 8 + 2) + varint(bytes.size()) + bytes;
}

// Eight bytes of header go before the envelope, and the last of them holds the length of both
// together. It is a single byte here, so the envelope may have at most 247 bytes. For field(1,
// 21), which has two bytes, it is 10.
std::string frame(const std::string& shortEnvelope) {
    return std::string(7, '\0') + static_cast<char>(8 + shortEnvelope.size()) + shortEnvelope;
}

std::string frame(int command, const std::string& info) {
    return frame(field(1, command) + field(2, info.size()) + field(3, info));
}

// A server that only has its socket. It listens to the latest connection.
class BareServer {
public:
    explicit BareServer(ClientProgram& program) : m_program(program) {}
    ~BareServer() { hangUp(); }
    std::string port() const { return std::to_string(m_port.number()); }

    // Runs the client until enough bytes have come or the wait is over, and compares them from the
    // front. What was compared is taken away and the rest stays, so the calls in a test must
    // follow the order in which the client sends.
    void expect(const std::string& bytes) {
        m_program.until([&] { return receive(), m_received.size() >= bytes.size(); });
        EXPECT_EQ(m_received.substr(0, bytes.size()), bytes);
        m_received.erase(0, bytes.size());
    }
    void say(const std::string& messages) const {
        const std::string bytes = sandbox::GameServer::frames(messages);
        // Without MSG_NOSIGNAL, writing to a connection that the client has closed would raise
        // SIGPIPE and end the whole test program.
        send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    }
    void hangUp() {
        // The exchange leaves -1 behind, so a second call, such as that of the destructor, closes
        // nothing. Bytes of the old connection are dropped, or the next expect would take them for
        // the new one's.
        if (m_socket >= 0) close(std::exchange(m_socket, -1));
        m_received.clear();
    }

private:
    // A new connection replaces the one before. As long as there is none, recv on -1 returns an
    // error and nothing is added.
    void receive() {
        if (const std::optional<int> next = m_port.accept()) {
            hangUp();
            m_socket = *next;
        }
        std::array<char, 4096> piece;
        const ssize_t size = recv(m_socket, piece.data(), piece.size(), 0);
        if (size > 0) m_received.append(piece.data(), size);
    }

    ClientProgram& m_program;
    sandbox::Port m_port{0};
    int m_socket = -1;
    std::string m_received;
};

class WayIn : public WholeGame {
protected:
    WayIn() {
        // A message is noted before it is decided who answers it. True hands it on to the servers;
        // false means that the test has answered, or keeps silent on purpose, and the message goes
        // no further.
        servers.admit = [this](Client& client, const sandbox::Envelope& message) {
            heard.push_back(message);
            const auto answer = answers.find(message.command);
            if (answer == answers.end()) return true;
            answer->second(client);
            return false;
        };
    }

    // In place of the servers' own answer, from now on.
    template <class Command, class Fill>
    void answer(int request, Command command, Fill fill) {
        // The lambda runs after this call has returned, so command and fill are copied into it. A
        // second answer to the same request replaces the first, and answers.clear() gives the
        // request back to the servers.
        answers[request] = [=](Client& client) { client.send(command, fill); };
    }
    void ignore(int request) {
        // The empty entry makes the difference: a request without an entry is answered by the
        // servers, one with this entry by nobody, though it still counts in heard.
        answers[request] = [](Client&) {};
    }

    int countHeard(int command) const {
        return std::ranges::count(heard, command, &sandbox::Envelope::command);
    }
    // The latest one, as text.
    template <class Command>
    std::string lastHeard(Command command) {
        // Waits for the first message of its kind, not for a new one: if one came earlier, that is
        // found at once. The search starts at the end of heard.
        program.until([&] { return countHeard(command) > 0; }, 5);
        const auto found = std::find_if(heard.rbegin(), heard.rend(),
                                        [&](const auto& message) { return message.command == int{command}; });
        return found == heard.rend() ? "(nothing)"
                                     : sandbox::read<typename Command::Sent>(found->info).Utf8DebugString();
    }

    int boxes() const { return countBoxes(*program.find("")); }
    // A box comes with this text, and is the only one; its button takes it away.
    void confirm(const std::string& text, const std::string& button = "确定") {
        ASSERT_TRUE(comesTo(text)) << text;
        EXPECT_EQ(boxes(), 1) << text;
        tap(button);
        EXPECT_EQ(boxes(), 0) << text;
    }
    // For places that have no node to name, such as the ground beside a form. The touch begins and
    // ends before the next frame runs.
    void tapAt(float x, float y) {
        engine::Input::getInstance().touchBegan(1, {x, y});
        engine::Input::getInstance().touchEnded(1, {x, y});
        program.frame();
    }
    // The first picture of a part of the figure; empty while it is hidden.
    std::string worn(const std::string& part) const {
        auto* node = dynamic_cast<QXAnimNode*>(program.find(part));
        return node ? node->strGetImageName() : "";
    }
    // The role is put into the account on the server's side, so it has to be added before the
    // login whose list should show it.
    sandbox::Player& addRole(const std::string& name, int profession, int sex) {
        sandbox::Player& role = sandbox::createRole(servers.realm(), name, profession, sex);
        servers.realm().accounts.at("guest").roles.push_back(&role);
        return role;
    }

    // Neither in the log, since it was captured, nor in any file that the game has written.
    void expectKeptSecret(std::vector<std::string> secrets) {
        // Needs a CaptureStderr at the start of the test; taking the log ends the capture. It is
        // printed afterwards so that it isn't lost from the test's output.
        const std::string log = testing::internal::GetCapturedStderr();
        std::fputs(log.c_str(), stderr);
        // A text that is known to be in the log proves that it was really captured; an empty log
        // would hold no secret either.
        EXPECT_THAT(log, HasSubstr("Link state"));
        std::map<std::string, std::string> written{{"the log", log}};
        for (const auto& file : std::filesystem::recursive_directory_iterator(program.writableFolder())) {
            // The deployment file is left out, since it is the source of the sign token that joins
            // the secrets just below.
            if (file.is_regular_file() && file.path().filename() != "deployment.ini")
                written[file.path()] = base::readFile(file.path()).value_or("");
        }
        secrets.push_back(base::deployment().webSignToken);
        for (const auto& [name, content] : written) {
            for (const std::string& secret : secrets)
                EXPECT_EQ(content.find(secret), std::string::npos) << secret << " stands in " << name;
        }
    }

    std::vector<sandbox::Envelope> heard;
    std::map<int, std::function<void(Client&)>> answers;

private:
    static int countBoxes(const engine::Node& node) {
        int count = dynamic_cast<const MessageBoxUi*>(&node) != nullptr;
        for (const auto& child : node.getChildren()) count += countBoxes(*child);
        return count;
    }
};

}  // namespace

TEST_F(WayIn, ANewcomerRegistersMakesARoleAndEnters) {
    testing::internal::CaptureStderr();
    openServerList();
    EXPECT_TRUE(program.isShown("guest"));
    photograph("way-1-notice");
    tap("ok");
    tap("start");
    EXPECT_EQ(setting("_IP"), "(none)") << "no server is chosen yet";
    tap("东海一区");
    photograph("way-2-servers");
    tap("start");

    ASSERT_TRUE(comesTo("RegisterUi"));
    const std::string account = textOf("account"), password = textOf("password");
    EXPECT_THAT(account + " " + password, MatchesRegex("qx[0-9]{7} qx[0-9]{6}"));
    photograph("way-3-register");
    tap("register");
    EXPECT_TRUE(program.isShown("mustAgree"));
    program.screenshot("way-3-must-agree");
    play(3.3f);
    EXPECT_FALSE(program.isShown("mustAgree"));
    EXPECT_TRUE(heard.empty());

    tap("agree");
    EXPECT_EQ(setting("AllowAgreement_2") + setting("AllowAgreement_3") + setting("AllowAgreement_4"), "111");
    // The Ref keeps the box alive, so its flag can be read after the answer even if the form is
    // gone by then.
    const engine::Ref box = static_cast<engine::EditBox*>(program.find("password"));
    tap("register");
    EXPECT_FALSE(isEnabled("register"));
    ASSERT_TRUE(comesTo("注册成功，请完善游戏账号信息"));
    EXPECT_EQ(box->getInputFlag(), engine::EditBox::InputFlag::password) << "on the receipt";
    EXPECT_THAT(engine::Files::getInstance().list(program.writableFolder()),
                testing::Contains(MatchesRegex("KVNO_Regist_20[0-9]{6}_[0-9]{3,6}.png")));
    const std::string digest = md5(password + "sandbox-salt");
    EXPECT_EQ(heard[0].command, ID_COMMAND_SEND_IP_MACHINEID);
    EXPECT_THAT(
        lastHeard(ID_COMMAND_REGISTACCOUNT),
        MatchesRegex("world_name_crc: -?[0-9]{4,}\naccount_name: \"" + account + "\"\npassword: \"" + digest +
                     "\"\nphone_code: \"ANDROID&\"\nquestion_id: 1\ndw_spreaderid: 1\ndw_agentid: 0\n"
                     "dw_serveriD: 1\n"));
    photograph("way-4-registered");
    tap("确定");
    ASSERT_TRUE(program.until([&] { return !program.isShown("login"); }));
    photograph("way-5-door");

    ASSERT_TRUE(comesTo("createOk")) << "an account without roles starts with their creation";
    photograph("way-6-create");
    tap("job1");
    tap("sex1");
    EXPECT_EQ(worn("body") + " " + worn("weapon") + " " + worn("hat"), "6001130075 6001130020 3010100000");
    photograph("way-6-create-mage");
    createRole("白鹭", mage, woman);
    // The name is printed as the escaped bytes of its UTF-8: \347\231\275 is its first character.
    EXPECT_EQ(lastHeard(ID_COMMAND_BeginCreateRole),
              "w_rolename: \"\\347\\231\\275\\351\\271\\255\"\ns_roleatt {\n  dw_sex: 0\n}\ne_classtype: "
              "2\ne_camp: 0\n");
    EXPECT_TRUE(program.isShown("法师") && program.isShown("等级:1"));
    EXPECT_EQ(worn("body"), "6001130050");
    photograph("way-7-roles");

    enterWorld();
    EXPECT_EQ(RoleManager::getInstance().getLocalPlayer()->getName(), "白鹭");
    EXPECT_THAT(lastHeard(ID_COMMAND_LoginMapServer), HasSubstr("account_name: \"" + account + "\""));
    EXPECT_EQ(setting(account + "_SelUserID"), std::to_string(roleOnServer().id));
    EXPECT_EQ(setting("Sex"), "0");
    photograph("way-8-world");

    expectKeptSecret({password, digest});
}

TEST_F(WayIn, RequestsToTheLoginServerHaveTheirBytes) {
    const std::string settings = base::readFile(program.writableFolder() + "upd/deployment.ini").value();
    program.write("upd/deployment.ini", settings + "\nclientIpAddress = 10.1.2.3\n");
    openLoginScreen();
    ASSERT_EQ(base::deployment().clientIpAddress, "10.1.2.3");
    BareServer server(program);
    // Points the client at the bare server. The 7 comes back in the bytes below, as field 13 of
    // the registration and field 4 of the login.
    Login::getInstance().setSeverInfo({"127.0.0.1", server.port(), "2.0.5", 7, 0, "ab"});
    const std::string device = frame(5228, field(1, "127.0.0.1") + field(2, "ANDROID&"));
    const std::string digest = md5("newer1sandbox-salt");

    tap("findAccount");
    type("account", "hero1");
    tap("getCode");
    server.expect(frame(5232, field(1, "hero1") + field(2, "") + field(3, "")));
    type("password", "newer1");
    type("code", "654321");
    tap("submit");
    server.expect(frame(5232, field(1, "hero1") + field(2, digest) + field(3, "654321")));
    tap("close");

    tap("agree");
    tap("register");
    type("account", "hero12");
    type("password", "newer1");
    tap("register");
    server.expect(device + frame(1, field(1, 0x61006200) + field(2, "hero12") + field(3, digest) +
                                        field(4, "ANDROID&") + field(7, 1) + field(11, 1) + field(12, 0) +
                                        field(13, 7)));
    server.say("ID_COMMAND_RegistResult dw_error: 0");
    ASSERT_TRUE(comesTo("注册成功"));
    tap("确定");
    // Nothing is tapped but the receipt's button: the client logs in with the new account by
    // itself, and announces the device anew.
    server.expect(device + frame(4, field(1, "hero12") + field(2, 1) + field(3, 0xE0C83881) + field(4, 7) +
                                        field(5, digest) + field(6, "123") + field(7, "ANDROID&")));
    server.say("ID_COMMAND_PROOFRESULT error_code: 0\nID_COMMAND_LoginGameServerResult");
    // This request has no content but still names a size of 0, while the one for the deleted roles
    // further down consists of its number alone.
    server.expect(frame(field(1, 9) + field(2, 0)));

    // Larger than 4294967295, so an id that was cut to 32 bits on its way would show in the bytes.
    constexpr uint64_t role = 5000000001;
    server.say("ID_COMMAND_AllRoleInfo s_roleinfo {dw_roleid: 5000000001 e_classtype: 1 dw_mapid: 1001}");
    engine::Renderer::getInstance().setDrawing(false);
    ASSERT_TRUE(comesTo("SelectRoleLayerUI"));
    tap("create");
    tap("job2");
    type("roleName", "白鹭");
    tap("createOk");
    // The job buttons count from 0 and the classes from 1, so job2 goes out as 3. The sex lies in
    // a message of its own inside field 3.
    server.expect(frame(11, field(1, "白鹭") + field(3, field(6, 1)) + field(4, 3) + field(5, 0)));
    tap("createCancel");
    tap("delete");
    tap("确定");
    server.expect(frame(14, field(1, role)));
    tap("regain");
    server.expect(frame(field(1, 21)));
    server.say("ID_COMMAND_S2C_Deleted_Result s_deleteroleinfo {u_role_id: 5000000002}");
    ASSERT_TRUE(comesTo("regain0"));
    tap("regain0");
    server.expect(frame(23, field(1, role + 1)));
    tap("close");
    // The deletion was not answered, and `enter` stays shut for about five seconds after it.
    play(5.3f);
    tap("enter");
    server.expect(frame(13, field(1, role) + field(2, 1001)));
}

TEST_F(WayIn, RequestsToASiteThatIsDownAreSignedAndTrapNobody) {
    testing::internal::CaptureStderr();
    askToLogIn("unproven", "secret");
    BareServer site(program);
    // This site accepts the connection and reads, but hangs up without an answer.
    gameConfig::getInstance()->setStrInfo(gameConfig::loginSite, "http://127.0.0.1:" + site.port() + "/");
    std::vector<std::string> secrets{digestOfSecret, "11010519491231002X", "987654"};
    // The signature is the MD5 of the signed values followed by the token, and stands last in the
    // address. It joins the secrets, so the log may not show it either. The comparison ends with
    // the request's first line; hangUp drops whatever came after it.
    auto expectRequest = [&](const std::string& target, const std::string& signedValues) {
        secrets.push_back(md5(signedValues + "sandbox-web-sign-token-0001"));
        site.expect("GET /ClientInter/" + target + "&TokenIn=" + secrets.back() + " HTTP/1.1\r\n");
        site.hangUp();
    };
    ASSERT_TRUE(comesTo("accept"));
    tap("accept");
    type("realName", "张&~=");
    type("identityCard", "11010519491231002X");
    EXPECT_FALSE(program.isShown("giveUp"));
    tap("submit");
    // & and = would split the query and are escaped, ~ stays as it is, and the escapes have small
    // letters. The signature covers just the account.
    expectRequest("CForbidAddiction?Account=unproven&RealName=%e5%bc%a0%26~%3d&IDCard=11010519491231002X",
                  "unproven");
    ASSERT_TRUE(comesTo("giveUp"));
    EXPECT_TRUE(isEnabled("submit"));
    photograph("way-real-name-down");
    tap("giveUp");

    tap("findAccount");
    tap("accountTab");
    type("phone", "13800000000");
    tap("getCode");
    expectRequest("SendSMSVerification2?phone=13800000000", "13800000000");
    type("code", "987654");
    tap("submit");
    expectRequest("AccoutList?phone=13800000000&VCode=987654", "13800000000987654");
    confirm("验证码或账号错误");
    tap("close");
    logIn();
    expectKeptSecret(secrets);
}

TEST_F(WayIn, AnAccountIsPlayedByItsLatestLogin) {
    auto logInElsewhere = [&](WirePlayer& other) {
        other.ask(ID_COMMAND_BeginLogin, [](auto& login) {
            login.set_str_username("guest");
            login.set_str_psword(digestOfSecret);
        });
        other.hear(ID_COMMAND_AllRoleInfo);
    };
    const sandbox::Player& role = addRole("甲", 1, 1);
    WirePlayer other(servers.port(), [&] { program.frame(); });
    logIn();
    logInElsewhere(other);
    confirm("与服务器断开连接");

    // The other goes on into the world with the login that won, so that enterWorld finds the role
    // in use and it is the other who has to leave.
    other.choose(role.id, role.map->id);
    other.knock(role.id);
    other.hear(ID_COMMAND_WORD_goto_new_map);
    enterWorld();
    EXPECT_TRUE(other.hasHeard(ID_COMMAND_WORD_GetOut));

    WirePlayer third(servers.port(), [&] { program.frame(); });
    logInElsewhere(third);
    confirm("你已被踢出服务器！");
    logIn();
}

TEST_F(WayIn, AnAccountThatIsRefusedOnItsWayBackFromTheWorldIsTold) {
    const std::pair<std::function<void()>, const char*> refusals[] = {
        {[&] {
             answer(ID_COMMAND_BeginLogin, ID_COMMAND_PROOFRESULT,
                    [](auto& result) { result.set_error_code(25); });
         },
         "您是未成年人，请按国家法定时间登录游戏"},
        {[&] {
             answer(ID_COMMAND_BeginLogin, ID_COMMAND_AllRoleInfo,
                    [](auto& list) { list.set_dw_error(121); });
         },
         "该账号已经被封"},
    };
    for (const auto& [refuse, text] : refusals) {
        // The refusal of the last round has to go before enterWorld, which needs a real login. The
        // new one is set after it, as it is meant for the login that returnToSelectRole starts.
        answers.clear();
        enterWorld();
        refuse();
        World::getInstance().returnToSelectRole();
        confirm(text);
        EXPECT_TRUE(comesTo("LoginUi"));
    }
}

TEST_F(WayIn, WhatHappensBehindTheBoxOfAKickIsToldAfterIt) {
    const struct {
        bool isBanned;
        float secondsAway;
        const char* text;
    } cases[] = {
        {true, 0, "该账号已经被封"}, {true, 200, "该账号已经被封"}, {false, 200, "与服务器断开连接.."}};
    for (const auto& each : cases) {
        answers.clear();
        enterWorld();
        if (each.isBanned)
            answer(ID_COMMAND_BeginLogin, ID_COMMAND_AllRoleInfo, [](auto& list) { list.set_dw_error(121); });
        // Counted before the kick, because enterWorld has logged in already. One more login shows
        // that the client is at work behind the box.
        const int logins = countHeard(ID_COMMAND_BeginLogin);
        roleOnServer().send(ID_COMMAND_WORD_GetOut, [](auto& kick) {
            kick.set_dw_error(1);
            kick.set_exit_type(2);
        });
        ASSERT_TRUE(program.until([&] { return countHeard(ID_COMMAND_BeginLogin) > logins; }));
        // After 200 seconds a client that waits at the choice of roles has lost its connection,
        // hence the text of the third case. With a ban the wait changes nothing: the ban is still
        // what has to be told.
        program.pass(1 + each.secondsAway);
        ASSERT_TRUE(program.isShown("你已被踢出服务器！"));
        EXPECT_EQ(boxes(), 1);
        tap("确定");
        confirm(each.text);
        EXPECT_TRUE(comesTo("LoginUi"));
    }
}

TEST_F(WayIn, ASecondVisitRemembersServerAccountAndRole) {
    addRole("甲", 1, 1);
    const int64_t second = addRole("乙", 3, 0).id;
    logIn();
    EXPECT_EQ(
        lastHeard(ID_COMMAND_BeginLogin),
        std::string(
            "str_username: \"guest\"\ndw_checktype: 1\ndw_versionid: 3771218049\ndw_worldnamecrc: 1\n") +
            "str_psword: \"" + digestOfSecret + "\"\nstr_guid: \"123\"\nstr_UUID: \"ANDROID&\"\n");
    EXPECT_EQ(World::getInstance().GetBindPhone(), "13800000000");
    tap("乙");
    enterWorld();
    EXPECT_EQ(roleOnServer().id, second);

    // Back from the world: the client logs in by itself, without naming the device.
    World::getInstance().returnToSelectRole();
    ASSERT_TRUE(program.until([&] { return program.isShown("乙") && isEnabled("enter"); }));
    EXPECT_THAT(lastHeard(ID_COMMAND_BeginLogin),
                testing::EndsWith(digestOfSecret + std::string("\"\nstr_guid: \"123\"\n")));
    EXPECT_EQ(worn("hat"), "3010100000") << "the role that was played";
    photograph("way-roles-again");
    tap("甲");
    enterWorld();
    EXPECT_EQ(RoleManager::getInstance().getLocalPlayer()->getName(), "甲");

    sandbox::throwOut(roleOnServer());
    confirm("你已被踢出服务器！");
    EXPECT_TRUE(program.isShown("LoginUi"));

    // Start is tapped without choosing a server: the remembered one is taken, and account and
    // password stand in their boxes. The consent isn't remembered, so the login is stopped.
    login::openServerList();
    program.frame();
    tap("ok");
    tap("start");
    ASSERT_TRUE(comesTo("LoginUi"));
    EXPECT_EQ(boxes(), 0);
    EXPECT_EQ(textOf("account") + " " + textOf("password"), "guest secret");
    photograph("way-login");
    tap("login");
    EXPECT_TRUE(program.isShown("mustAgree")) << "on every visit";
}

// The list of servers.

TEST_F(WayIn, TheHighlightedServerIsStartedAndRemembered) {
    openServerList();
    // The id makes the other numbers: 3 has port 7003 and land 30, so the settings checked at the
    // end show which field they were taken from.
    auto server = [](const std::string& name, int id) {
        return ServerItem{name, "", "10.0.0.1", 7000 + id, std::to_string(id), "oem" + name, id, 10 * id, {}};
    };
    gameConfig::getInstance()->addZoneItem(
        {"sandbox", {{"空区", {}}, {"东区", {server("A", 1), server("B", 2)}}, {"西区", {server("C", 3)}}}});
    gameConfig::getInstance()->setStrInfo(gameConfig::notice, "");
    std::string started;
    login::setServerUpdate([&](const std::string& oemId) { started = oemId; });
    // A list from earlier visits with a hole at 0 and, at 1, a server that isn't in the zones.
    // Neither may disturb the visits; the unknown server is kept, the hole isn't.
    ClientCfg::getInstance().setInt("general", "LoginServerCount", 2);
    ClientCfg::getInstance().setString("general", "LoginIndex_1", "gone-1-1");

    // The rows build on one another, as a started server is remembered for the next visit. The
    // empty zone starts nothing at first, but starts B once B is remembered. `A, 西区` starts C,
    // which wasn't tapped, while `A, 西区, 空区` comes back to A.
    const std::pair<std::vector<std::string>, std::string> visits[] = {
        {{}, ""},
        {{"空区"}, ""},
        {{"东区", "空区"}, ""},
        {{"B"}, "oemB"},
        {{}, "oemB"},
        {{"空区"}, "oemB"},
        {{"西区", "空区"}, ""},
        {{"A", "西区", "空区"}, "oemA"},
        {{"A", "西区"}, "oemC"},
        {{"A", "空区"}, "oemA"},
        {{"东区", "C"}, "oemC"},
    };
    for (const auto& [taps, expected] : visits) {
        started = "";
        login::openServerList();
        program.frame();
        for (const std::string& name : taps) tap(name);
        tap("start");
        EXPECT_EQ(started, expected) << testing::PrintToString(taps);
    }
    std::vector<std::string> kept;
    for (const char* key : {"LoginServerCount", "LoginIndex_0", "LoginIndex_1", "LoginIndex_2",
                            "LoginIndex_3", "_Name", "_IP", "_Port", "_Version", "iServeriD", "iLand_ID"})
        kept.push_back(setting(key));
    // The latest comes first and none stands twice: after B came A, C, A and C, which leaves C, A,
    // B and then the unknown one.
    EXPECT_THAT(kept, ElementsAre("4", "10.0.0.1-7003-3", "10.0.0.1-7001-1", "10.0.0.1-7002-2", "gone-1-1",
                                  "C", "10.0.0.1", "7003", "2.0.5", "3", "30"));
    EXPECT_EQ(Login::getInstance().getLand_ID(), 30);
    EXPECT_EQ(gameConfig::getInstance()->curServer->name, "C");

    tap("service");
    EXPECT_TRUE(program.isShown("投诉电话:  400-000-0000"));
    photograph("way-service");
    tap("close");
    gameConfig::getInstance()->setStrInfo(gameConfig::loginSite, web.url("/"));
    tap("age");
    ASSERT_TRUE(comesTo("webView"));
    EXPECT_EQ(static_cast<engine::WebView*>(program.find("webView"))->getUrl(), web.url("/ageProtect.html"));
}

TEST_F(WayIn, TheNoticeIsShownByItsRule) {
    openServerList();
    // The rows build on one another. After a tick and `close` the same text comes again; after a
    // tick and `ok` it stays away until the text changes. The backslash and n in the last text
    // become a real line break, and it is tapped under that name.
    const struct {
        const char *way, *text;
        bool isShown;
        std::vector<std::string> taps;
    } visits[] = {
        {"1", "", false, {}},
        {"3", "a", false, {}},
        {"2", "a", true, {"close"}},
        {"2", "a", false, {}},
        {"7", "a", true, {"notAgainToday", "close"}},
        {"", "a", true, {"notAgainToday", "ok"}},
        {"1", "a", false, {}},
        {"1", "b\\nc", true, {"b\nc", "notAgainToday", "ok"}},  // which takes the tick away
        {"1", "b\\nc", true, {}},
    };
    for (const auto& visit : visits) {
        // The row's number, for the failure message; visit has to be a reference for this
        // subtraction to work.
        SCOPED_TRACE(&visit - visits);
        gameConfig::getInstance()->setStrInfo(gameConfig::noticeWay, visit.way);
        gameConfig::getInstance()->setStrInfo(gameConfig::notice, visit.text);
        login::openServerList();
        program.frame();
        ASSERT_EQ(program.isShown("NoticeFrameUI"), visit.isShown);
        EXPECT_EQ(program.isShown("今日不再提示"), visit.isShown && visit.way != std::string("2"));
        for (const std::string& name : visit.taps) tap(name);
    }
}

// Logging in.

TEST_F(WayIn, EveryRefusalIsToldAndLeavesAScreenThatWorks) {
    const std::array<const char*, 3> accounts[] = {
        {"guest", "", "账号和密码不能为空"},    {"客人", "secret", "账号不能有汉字"},
        {"guest", "wrong", "账号或密码错误"},   {"nobody", "secret", "账号不存在"},
        {"banned", "secret", "该账号已经被封"}, {"minor", "secret", "您是未成年人，请按国家法定时间登录游戏"},
    };
    for (const auto& [account, password, text] : accounts) {
        askToLogIn(account, password);
        confirm(text);
    }
    // Six attempts, four logins: the empty password and the account in Chinese characters are
    // stopped in the client.
    EXPECT_EQ(countHeard(ID_COMMAND_BeginLogin), 4);

    answer(ID_COMMAND_BeginLogin, ID_COMMAND_PROOFRESULT, [](auto& result) { result.set_error_code(30); });
    askToLogIn("guest", "secret");
    confirm("未知失败30");
    // With the login itself unanswered, the box can come from nothing but the answer to the device
    // message.
    ignore(ID_COMMAND_BeginLogin);
    for (const auto& [error, text] :
         {std::pair(1, "您的IP被封，不能登录游戏。"), {2, "您的机械码被封不能登录游戏。"}}) {
        answer(ID_COMMAND_SEND_IP_MACHINEID, ID_COMMAND_RET_IP_MACHINEID,
               [error = error](auto& result) { result.set_error_(error); });
        tap("login");
        confirm(text);
        EXPECT_FALSE(c_tcp_client::getSingleton()->is_connected());
    }
    play(11);
    EXPECT_EQ(boxes(), 0) << "an answer ends the wait";

    // What is typed in the open box counts.
    answers.clear();
    type("password", "sec");
    tap("maskPassword");
    EXPECT_EQ(textOf("password"), "sec");
    type("password", "secret");
    tap("login");
    EXPECT_TRUE(comesTo("SelectRoleLayerUI"));
}

TEST_F(WayIn, ASilentServerIsAskedAgain) {
    constexpr const char* busy = "服务器繁忙，请耐心等待或者重新连接。";
    askToLogIn("silent", "secret");
    EXPECT_FALSE(isEnabled("login") || isEnabled("register") || isEnabled("findAccount"));
    photograph("way-waiting");
    tap("age");
    // Eight seconds bring no question, two more do. It takes the age tip and the waiting sign away
    // with it.
    play(8);
    EXPECT_EQ(boxes(), 0);
    play(2);
    EXPECT_FALSE(program.isShown("Age16TipUI") || program.isShown("正在登录中"));
    confirm(busy, "取消");
    tap("login");
    play(10.5f);
    confirm(busy);
    // A second tap on the consent takes it back, so the last `确定` leads to the hint and not to a
    // fourth login. The three counted are the first, the one tapped after `取消` and the one that
    // `确定` started.
    tap("agree");
    play(10.5f);
    EXPECT_EQ(countHeard(ID_COMMAND_BeginLogin), 3);
    confirm(busy);
    EXPECT_TRUE(program.isShown("mustAgree") && isEnabled("login"));

    // A late answer takes the question away. The connection breaks while the door opens.
    askToLogIn("guest", "secret");
    ignore(ID_COMMAND_BeginLogin);
    play(10.5f);
    ASSERT_EQ(boxes(), 1);
    // Sent by hand on the open connection, after the question has already come up.
    servers.realm().clients.back().send(ID_COMMAND_LoginGameServerResult);
    answer(ID_COMMAND_GetAllRole, ID_COMMAND_AllRoleInfo, [](auto&) {});
    ASSERT_TRUE(program.until([&] { return boxes() == 0; }));
    // The made-up answers go before the cut, so that what the client sends after it reaches the
    // servers.
    answers.clear();
    servers.cutAll();
    ASSERT_TRUE(comesTo("SelectRoleLayerUI"));
    enterWorld();
}

TEST_F(WayIn, TheAgreementsCanBeRead) {
    openLoginScreen();
    tap("《用户注册协议》");
    photograph("way-agreement");
    tapAt(640, 360);
    ASSERT_TRUE(program.isShown("WebFrameUI"));
    EXPECT_FALSE(program.isShown("webView"));
    // The tap falls on the open frame: it closes that and doesn't reach the button behind it.
    tap("findAccount");
    EXPECT_FALSE(program.isShown("WebFrameUI") || program.isShown("FindBackAccountUI"));

    gameConfig::getInstance()->setStrInfo(gameConfig::landerId, "a&b");
    gameConfig::getInstance()->setStrInfo(gameConfig::loginSite, web.url("/"));
    tap("register");
    tap("《用户隐私协议》");
    auto* page = dynamic_cast<engine::WebView*>(program.find("webView"));
    ASSERT_TRUE(page);
    // The & is escaped in the address, but the signature is made over the plain `a&b`.
    EXPECT_EQ(page->getUrl(), web.url("/privacypoliciesdb.html?landerid=a%26b&tokenin=") +
                                  md5("a&bsandbox-web-sign-token-0001"));
    tap("close");
    EXPECT_FALSE(program.isShown("webView"));

    engine::VideoPlayer* film = nullptr;
    for (const auto& child : program.find("")->getChildren()) {
        if (!film) film = dynamic_cast<engine::VideoPlayer*>(child.get());
    }
    engine::Notices::getInstance().send("EnterBackground");
    EXPECT_FALSE(film->isPlaying());
    engine::Notices::getInstance().send("EnterForeground");
    EXPECT_TRUE(film->isPlaying());
}

TEST_F(WayIn, ARegistrationThatFailsMayBeTriedAgain) {
    openLoginScreen();
    tap("agree");
    tap("register");
    const std::string proposed = textOf("account");
    tap("random");
    EXPECT_NE(textOf("account"), proposed);
    type("account", "");
    tap("register");
    confirm("账号和密码不能为空");
    // Six letters are long enough, but a digit is missing; hero123 below passes.
    type("account", "abcdef");
    tap("register");
    confirm("账号由6~16位数字和字母组成");

    type("account", "hero123");
    for (const auto& [error, text] :
         {std::pair(23, "已经有相同的账号"), {22, "账号注册失败"}, {7, "未知失败7"}}) {
        answer(ID_COMMAND_REGISTACCOUNT, ID_COMMAND_RegistResult,
               [error = error](auto& result) { result.set_dw_error(error); });
        tap("register");
        confirm(text);
    }
    EXPECT_EQ(setting("user"), "(none)");
    ignore(ID_COMMAND_REGISTACCOUNT);
    tap("register");
    play(5.5f);
    confirm("注册失败，请重试！", "取消");
    tap("register");
    play(5.5f);
    // Has to come before confirm: its button registers anew, and this time the servers must get
    // the request.
    answers.clear();
    confirm("注册失败，请重试！");
    ASSERT_TRUE(comesTo("注册成功"));
    EXPECT_EQ(setting("user"), "hero123");
}

TEST_F(WayIn, TheReceiptOfAClosedFormShowsTheAccountAndNoPassword) {
    openLoginScreen();
    tap("agree");
    tap("register");
    const std::string account = textOf("account");
    ignore(ID_COMMAND_REGISTACCOUNT);
    tap("register");
    // The request is out and unanswered when the form is closed, so its result comes to a screen
    // without the form.
    tap("close");
    tap("maskPassword");
    ASSERT_FALSE(program.isShown("RegisterUi"));

    // The result is handed over directly, so the checks below see the screen before another frame
    // has run. By then the form must be back, with the account filled in and the password hidden.
    static_cast<LoginUi*>(program.find(""))->RegResult(0);  // the picture is that of the next frame
    ASSERT_TRUE(program.isShown("account"));
    EXPECT_EQ(textOf("account"), account);
    EXPECT_EQ(static_cast<engine::EditBox*>(program.find("password"))->getInputFlag(),
              engine::EditBox::InputFlag::password);
    EXPECT_TRUE(static_cast<engine::CheckBox*>(program.find("maskPassword"))->isSelected());
    EXPECT_TRUE(comesTo("注册成功"));
}

TEST_F(WayIn, TheReceiptShowsTheAccountThatWasRegistered) {
    openLoginScreen();
    tap("agree");
    tap("register");
    const std::string account = textOf("account");
    ignore(ID_COMMAND_REGISTACCOUNT);
    tap("register");
    // Changes the boxes while the request is under way. The receipt has to show what was sent, not
    // what the boxes hold now.
    tap("random");
    EXPECT_NE(textOf("account"), account);
    static_cast<LoginUi*>(program.find(""))->RegResult(0);
    EXPECT_EQ(textOf("account"), account);
    EXPECT_TRUE(comesTo("注册成功"));
}

TEST_F(WayIn, AnUnprovenAccountGivesItsRealName) {
    auto submit = [&](const std::string& name, const std::string& card) {
        // A refusal by the site closes the form, an empty name leaves it open. submit logs in
        // again just where it has to, so both kinds can follow one another.
        if (!program.isShown("UI_Attestation")) {
            askToLogIn("unproven", "secret");
            ASSERT_TRUE(comesTo("accept"));
            tap("accept");
        }
        type("realName", name);
        type("identityCard", card);
        tap("submit");
    };
    submit("", "1");
    EXPECT_TRUE(program.isShown("nameHint"));
    photograph("way-real-name");
    submit("张三", "1");
    confirm("身份证信息有误(2)");

    sandbox::Web::Query asked;
    auto answerWith = [&](const std::string& text) {
        web.answerBy("/ClientInter/CForbidAddiction",
                     [&asked, text](const auto& query) { return asked = query, text; });
    };
    // What follows the comma is shown in brackets: `501,0` gives (0).
    const std::pair<const char*, const char*> refusals[] = {
        {"500", "账号不存在"},   {"501,0", "操作次数过于频繁(0)"}, {"502", "已经实名认证过了"},
        {"503", "实名认证失败"}, {"504", "身份证信息有误(3)"},     {"505", "签名失败"}};
    for (const auto& [result, text] : refusals) {
        answerWith(result);
        submit("张&三=", "");
        confirm(text);
        EXPECT_FALSE(program.isShown("UI_Attestation"));
    }
    // The query of the last round: & and = have come through the address unchanged, and the
    // account alone is signed.
    EXPECT_EQ(asked, (sandbox::Web::Query{{"Account", "unproven"},
                                          {"RealName", "张&三="},
                                          {"IDCard", ""},
                                          {"TokenIn", md5("unprovensandbox-web-sign-token-0001")}}));
    // Nothing stands before the comma, and this leads to the hint on the form instead of a box.
    answerWith(",504");
    submit("张三", "1");
    ASSERT_TRUE(comesTo("nameHint"));
    EXPECT_EQ(boxes(), 0);

    servers.realm().site.serveOn(web);
    submit("张三", "11010519491231002X");
    ASSERT_TRUE(comesTo("close"));
    photograph("way-real-name-done");
    tap("close");
    logIn("unproven");
}

// A lost account.

TEST_F(WayIn, ALostAccountIsFoundAndGetsANewPassword) {
    testing::internal::CaptureStderr();
    // The file lies in the folder that expectKeptSecret searches at the end, so it is looked
    // through as well.
    servers.realm().accountsFile = program.writableFolder() + "accounts.txt";
    openLoginScreen();
    tap("findAccount");
    photograph("way-recovery");
    tap("getCode");
    EXPECT_TRUE(program.isShown("账号不能为空") && program.isShown("getCode"));

    tap("accountTab");
    for (const auto& [phone, text] : {std::pair("", "手机号不能为空"),
                                      {"1380000000", "手机号码为11位"},
                                      {"13900000000", "该手机号没有绑定账号"}}) {
        type("phone", phone);
        tap("getCode");
        confirm(text);
    }
    tap("submit");
    confirm("手机号和验证码不能为空");
    type("code", "123456");
    tap("submit");
    confirm("未绑定手机号码或验证码错误");
    type("phone", "13800000000");
    tap("submit");
    ASSERT_TRUE(comesTo("1/1"));
    photograph("way-accounts");
    tap("choose0");
    EXPECT_EQ(textOf("account"), "guest");

    tap("getCode");
    EXPECT_TRUE(program.isShown("180") && !program.isShown("getCode"));
    EXPECT_EQ(lastHeard(ID_COMMAND_MODFIY_ACCOUNT_PASSW_ASK),
              "account_name: \"guest\"\npass_word: \"\"\nver_code: \"\"\n");
    EXPECT_EQ(heard.size(), 1u) << "without a word about the device";
    photograph("way-code");
    const std::array<const char*, 3> attempts[] = {{"a b", "", "账号、新密码和验证码不能为空"},
                                                   {"a b", "1", "密码只能是 a~z A~Z 0~9 @ _ 组成"},
                                                   {"abcde", "1", "密码由6~16位数字和字母组成"},
                                                   {"newer1", "1", "验证码错误"},
                                                   {"newer1", "123456", "修改密码成功"}};
    for (const auto& [password, code, text] : attempts) {
        type("password", password);
        type("code", code);
        tap("submit");
        confirm(text);
        play(3.3f);
    }
    // The count started at 180. Five attempts of 3.3 seconds make 16.5; with 150 that is 166.5 and
    // the button is still away; 15 more make 181.5 and it is back.
    program.pass(150);
    EXPECT_FALSE(program.isShown("getCode"));
    program.pass(15);
    EXPECT_TRUE(isEnabled("getCode"));
    tapAt(20, 700);
    logIn("guest", "newer1");
    expectKeptSecret({"newer1", md5("newer1sandbox-salt"), "123456"});
}

TEST_F(WayIn, ManyAccountsComeOnPages) {
    // Seven accounts, `first` and a2 to a7. Six fit on a page, so the second page starts with a7
    // and has no choose1. The server's name of ten characters is cut to eight and dots.
    std::string list = R"([5, {"name": "first", "ServerName": "一二三四五六七八九十"})";
    for (int number = 2; number < 8; ++number) list += R"(, {"name": "a)" + std::to_string(number) + "\"}";
    web.answerBy("/ClientInter/AccoutList", [list](const auto&) { return list + "]"; });
    openLoginScreen();
    tap("findAccountInFrame");
    tap("accountTab");
    type("phone", "1");
    type("code", "1");
    tap("submit");
    ASSERT_TRUE(comesTo("1/2"));
    EXPECT_TRUE(program.isShown("一二三四五六七八...") && !isEnabled("previous"));
    tap("next");
    EXPECT_TRUE(program.isShown("2/2") && !isEnabled("next") && !program.isShown("choose1"));
    tap("choose0");
    EXPECT_EQ(textOf("account"), "a7");
}

// The roles.

TEST_F(WayIn, ANameThatIsRefusedIsTold) {
    addRole("旧人", 1, 1);
    logIn();
    tap("create");
    tap("job2");
    tap("createCancel");
    tap("create");
    EXPECT_TRUE(static_cast<engine::RadioButton*>(program.find("job0"))->isSelected());
    EXPECT_EQ(worn("body"), "6001130060");

    const std::pair<const char*, const char*> names[] = {
        {"", "名字不能为空"},       {"a _", "禁止使用字符‘_’作为名字"},
        {"a b", "名字有非法字符"},  {"\U0010FFFD", "系统不支持该名字"},
        {"卖外挂", "包含非法字符"}, {"a,b", "名字含有禁用的字词"},
        {"旧人", "名字已被使用"},   {"管理员", "禁止创建角色"}};
    for (const auto& [name, text] : names) {
        type("roleName", name);
        tap("createOk");
        confirm(text);
    }
    // Eight names were tried and two requests sent, so six were refused in the client without
    // asking the server.
    EXPECT_EQ(countHeard(ID_COMMAND_BeginCreateRole), 2);
    answer(ID_COMMAND_BeginCreateRole, ID_COMMAND_CreateRoleResult,
           [](auto& result) { result.set_dw_error(99); });
    tap("createOk");
    confirm("名字含有不能使用的字符");

    ignore(ID_COMMAND_BeginCreateRole);
    tap("createOk");
    // Without an answer the button opens again between 4.5 and 5.5 seconds.
    play(4.5f);
    EXPECT_FALSE(isEnabled("createOk"));
    play(1);
    answers.clear();
    createRole("一二三四五六七八", taoist, woman);
    enterWorld();
    EXPECT_EQ(roleOnServer().name, "一二三四五六七") << "the new role is the selected one";
}

TEST_F(WayIn, RolesAreDeletedAndRegained) {
    addRole("云听澜", 1, 1).level = 35;
    addRole("林望舒", 2, 0);
    addRole("沈归舟", 3, 1);
    logIn();
    EXPECT_FALSE(program.isShown("create"));
    photograph("way-three-roles");
    tap("delete");
    EXPECT_FALSE(isEnabled("enter"));
    confirm("要删除角色 [云听澜] ?", "取消");
    EXPECT_TRUE(isEnabled("enter"));
    tap("delete");
    tap("确定");
    confirm("level over 20  70");
    // The deletion gets no answer this time; `enter` has to open by itself about five seconds
    // after the tap.
    ignore(ID_COMMAND_DeleteRole);
    play(1.2f);
    tap("delete");
    tap("确定");
    EXPECT_FALSE(isEnabled("enter"));
    play(5.3f);
    EXPECT_TRUE(isEnabled("enter")) << "without an answer";
    answers.clear();
    for (const char* name : {"林望舒", "沈归舟"}) {
        tap(name);
        tap("delete");
        tap("确定");
        ASSERT_TRUE(program.until([&] { return !program.isShown(name); }));
        EXPECT_TRUE(isEnabled("enter"));
    }
    // One role is left after the two deletions. With this one there are two, so a single place is
    // free for the two that want to come back.
    createRole("苏栖梧");

    // Both are asked for before an answer comes; there is room for the first.
    tap("regain");
    ASSERT_TRUE(comesTo("regain1"));
    photograph("way-regain");
    // The servers stand still without this callback, so both taps are made before the first
    // answer. With it back, they find both requests waiting.
    program.eachFrame = nullptr;
    tap("regain0");
    tap("regain1");
    program.eachFrame = [this](float seconds) { servers.step(seconds); };
    confirm("当前已有三个角色，无法恢复角色");
    EXPECT_TRUE(program.isShown("沈归舟") && !program.isShown("regain1"));
    tap("close");
    EXPECT_TRUE(program.isShown("林望舒") && !program.isShown("沈归舟"));
}

TEST_F(WayIn, ARoleThatCannotEnterStaysOnItsScreen) {
    const int64_t id = addRole("甲", 1, 1).id;
    logIn();
    for (const auto& [error, text] : {std::pair(1, "角色不存在"),
                                      {2, "地图没有注册"},
                                      {3, "WORLDSVR连接失败"},
                                      {7, "---onSelectRole---Error:7"}}) {
        answer(ID_COMMAND_SelectRole, ID_COMMAND_SelectRoleResult,
               [error = error](auto& result) { result.set_dw_error(error); });
        tap("enter");
        confirm(text);
        // `enter` stays shut for a while even though the answer has come: still after 2 seconds,
        // but open after 5.3. The next round of the loop needs it open.
        play(2);
        EXPECT_FALSE(isEnabled("enter"));
        play(3.3f);
    }
    EXPECT_EQ(lastHeard(ID_COMMAND_SelectRole),
              "dw_selectroleid: " + std::to_string(id) + "\ndw_map_id: 1001\n");

    // The map server isn't ready at first.
    answer(ID_COMMAND_SelectRole, ID_COMMAND_SelectRoleResult,
           [id](auto& result) { result.set_dw_roleid(id); });
    // The test itself says yes to the choice, so the servers haven't heard of it and the client
    // waits in the link screen. Once the answers are cleared it must get into the world without
    // another tap.
    tap("enter");
    ASSERT_TRUE(comesTo("LoginLinkUI"));
    answers.clear();
    play(2.1f);
    engine::Renderer::getInstance().setDrawing(false);  // loading takes many frames
    EXPECT_TRUE(comesTo("SceneWorld"));
}

TEST_F(WayIn, TheListOfRolesIsTakenAsItComes) {
    // Written before the login, as the figures are put together from it. Type 1 shows no body
    // below and names type 2 as its cloak; type 2 has a picture for either sex; type 3 has a hue.
    program.write("upd/xml/EquipData.xml", R"(<root>
        <content typeId="1" PosIndex="103" IsShowBottomModel="0" MaleEquipView="6001130060" ExCloak="2"/>
        <content typeId="2" PosIndex="32" IsShowBottomModel="1" MaleEquipView="6001130070" FemaleEquipView="6001130075"/>
        <content typeId="3" MaleEquipView="6001130100" FemaleEquipView="6001130100" hue="40"/></root>)");
    answer(ID_COMMAND_BeginLogin, ID_COMMAND_AllRoleInfo, [](auto& list) {
        auto add = [&](const char* name, int profession, int sex, std::vector<std::pair<int, int>> worn) {
            st_SimRole* role = list.add_s_roleinfo();
            role->set_dw_roleid(list.s_roleinfo_size());
            role->set_w_rolename(name);
            role->set_e_classtype(profession);
            role->mutable_s_avatar()->set_dw_sex(sex);
            role->set_b_forbid(true);
            for (const auto& [position, type] : worn) {
                st_EquipDisplay* part = role->mutable_s_avatarequip()->add_s_avatarequip();
                part->set_by_displaypos(position);
                part->set_dw_dataid(type);
            }
        };
        add("蒙面", 1, 1, {{0, 1}, {1, 3}, {2, 3}, {3, 3}, {99, 3}});
        add("无业", 9, 1, {});
        add("盛装", 3, 0, {{0, 2}, {1, 3}, {3, 2}, {5, 3}});
        add("第四", 1, 1, {});
    });
    logIn();
    auto figure = [&] {
        std::vector<std::string> parts;
        for (const char* part : {"bareBody", "body", "hat", "wing", "weapon", "armourCloak"})
            parts.push_back(worn(part));
        return parts;
    };
    // The body is type 1 in its male picture, and the cloak is the male picture of type 2, to
    // which ExCloak points. Type 1 also leaves the bare body and the hat away.
    EXPECT_THAT(figure(), ElementsAre("", "6001130060", "", "", "6001130100", "6001130070"));
    tap("盛装");
    // For a woman type 2 gives 6001130075, and with its IsShowBottomModel the bare body stands
    // below it. The hat is type 3, whose hue of 40 is checked next.
    EXPECT_THAT(figure(), ElementsAre("3070100000", "6001130075", "6001130100", "", "", ""));
    EXPECT_EQ(static_cast<QXAnimNode*>(program.find("hat"))->GetHueEx(), 40);
    // The role of class 9 isn't shown but takes up one of the three places, so the fourth role is
    // dropped.
    EXPECT_FALSE(program.isShown("无业") || program.isShown("第四"));
    tap("create");
    EXPECT_FALSE(program.isShown("createOk")) << "there are three";

    tap("enter");
    confirm("该角色已经被封");
    // b_forbid from the list is enough: the client refuses without asking the server.
    EXPECT_EQ(countHeard(ID_COMMAND_SelectRole), 0);
    EXPECT_EQ(setting("EnterGameSteps"), "0");
}

TEST_F(WayIn, EveryWayOutOfTheChoiceLeadsToTheLoginScreen) {
    addRole("甲", 1, 1);
    const std::function<void()> ways[] = {
        [&] { tap("quit"); },
        [&] {
            servers.cutAll();
            confirm("与服务器断开连接");
        },
        [&] {
            // Still connected after 178 seconds, cut off by 378. The text differs from that of a
            // broken connection by its two dots.
            program.pass(178);
            EXPECT_EQ(boxes(), 0);
            program.pass(200);
            confirm("与服务器断开连接..");
        },
        [&] {
            servers.realm().clients.back().send(ID_COMMAND_RET_IP_MACHINEID,
                                                [](auto& ban) { ban.set_error_(2); });
            confirm("您的机械码被封不能登录游戏。");
        },
    };
    // A way has to end where the next logIn can begin, so one that leaves a box or an open
    // connection behind would be noticed.
    for (const auto& leave : ways) {
        logIn();
        leave();
        EXPECT_TRUE(comesTo("LoginUi"));
        EXPECT_FALSE(c_tcp_client::getSingleton()->is_connected());
    }
}

TEST_F(WayIn, AFullServerLeadsBackToTheLoginScreen) {
    logIn("full");
    createRole("甲");
    tap("enter");
    confirm("服务器玩家已满请稍后再试..");
    logIn();
    enterWorld();
}
