#include "login/login.h"

#include <array>
#include <cstdlib>

#include "base/deployment.h"
#include "base/device_id.h"
#include "base/md5.h"
#include "base/name_hash.h"
#include "base/utf16.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/commands.h"
#include "proto/login_message_defind.pb.h"

namespace {

// By which the login server knows a text, such as the client's version.
uint32_t checksum(const std::string& text) {
    std::array<unsigned short, 300> units{};
    Utf8ToUtf16(text.c_str(), units.data(), units.size());
    return message_id_crc_32(units.data());
}

}  // namespace

Login& Login::getInstance() {
    static auto* instance = new Login;
    return *instance;
}

void Login::setLoginInfo(std::string account, const std::string& password) {
    m_account = std::move(account);
    m_passwordHash = c_md5_creator().make((password + base::deployment().passwordSalt).c_str());
}

void Login::onSeverLogin() {
    login::C2L_BeginLogin request;
    request.set_str_username(m_account);
    request.set_str_psword(m_passwordHash);
    request.set_str_guid("123");
    request.set_str_uuid(getUUID());
    request.set_dw_checktype(1);
    request.set_dw_versionid(checksum(m_server.version));
    request.set_dw_worldnamecrc(m_server.id);
    m_request = request.SerializePartialAsString();

    ClientState& state = ClientState::getInstance();
    state.setLinkState(LinkState::login);
    state.setCmd(ID_COMMAND_BeginLogin, m_request);
    c_tcp_client::getSingleton()->connect(m_server.address.c_str(), atoi(m_server.port.c_str()));
}
