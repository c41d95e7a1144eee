/*
 * Plays a further role over a real socket, without the client's code for it. ask() sends a
 * request; hear() waits through take(), which runs frames until the message is in m_heard and then
 * removes it. Messages of other commands stay there in their order and can be asked for later.
 */
#include "support/wire_player.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/tcp.h>

#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "support/threads.h"

static int connectTo(unsigned short port) {
    const int connection = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
    const sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    if (connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        throw std::runtime_error("No server");
    setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // Set only after connecting, so that connect itself waits, while later reads return at once
    // when nothing has come.
    fcntl(connection, F_SETFL, O_NONBLOCK);
    return connection;
}

WirePlayer::WirePlayer(unsigned short port, std::function<void()> frame)
    : m_connection(connectTo(port)), m_frame(std::move(frame)) {}

void WirePlayer::enter(const std::string& name, int profession, int sex) {
    ask(ID_COMMAND_REGISTACCOUNT, [&](auto& account) { account.set_account_name(name); });
    ask(ID_COMMAND_BeginLogin, [&](auto& login) { login.set_str_username(name); });
    const auto roles = hear(ID_COMMAND_AllRoleInfo);
    st_SimRole role;
    // An account that has a role keeps its first one; profession and sex count only for a new
    // role.
    if (roles.s_roleinfo_size() > 0) {
        role = roles.s_roleinfo(0);
    } else {
        ask(ID_COMMAND_BeginCreateRole, [&](auto& wish) {
            wish.set_w_rolename(name);
            wish.set_e_classtype(profession);
            wish.mutable_s_roleatt()->set_dw_sex(sex);
        });
        role = hear(ID_COMMAND_CreateRoleResult).s_simroleinfo();
    }
    id = role.dw_roleid();
    choose(id, role.dw_mapid());
    knock(id);
    hear(ID_COMMAND_WORD_goto_new_map);
    ask(ID_COMMAND_Other_C_LoadComplete);
    // Gives the servers a frame to take in the last request.
    m_frame();
}

void WirePlayer::choose(int64_t role, int map) {
    ask(ID_COMMAND_SelectRole, [&](auto& choice) {
        choice.set_dw_selectroleid(role);
        choice.set_dw_map_id(map);
    });
}

void WirePlayer::knock(int64_t role) {
    ask(ID_COMMAND_LoginMapServer, [&](auto& login) { login.set_role_id(role); });
}

// Collects what has come, but removes nothing: a message stays until take() or forget().
bool WirePlayer::hasHeard(int command) {
    m_connection.exchange();
    while (auto message = m_connection.take()) m_heard.push_back(std::move(*message));
    return std::ranges::count(m_heard, command, &sandbox::Envelope::command) > 0;
}

std::string WirePlayer::take(int command) {
    for (int frames = 0; !hasHeard(command); ++frames) {
        // The limit is counted in frames, whatever time the test gives to each.
        if (frames == 600)
            throw std::runtime_error(std::string(proto::commandName(command)) + " doesn't come");
        waitForThreads();  // it may follow from a request of the client
        m_frame();
    }
    // New messages go to the back, so the first match is the oldest. The loop above has made sure
    // that there is one.
    const auto found = std::ranges::find(m_heard, command, &sandbox::Envelope::command);
    std::string info = std::move(found->info);
    m_heard.erase(found);
    return info;
}
