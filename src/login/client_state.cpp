#include "login/client_state.h"

#include <utility>

#include "login/select_role.h"

ClientState& ClientState::getInstance() {
    static auto* instance = new ClientState;
    return *instance;
}

void ClientState::setCmd(int command, std::string info) {
    m_request = {command, std::move(info)};
}

std::optional<ClientState::Request> ClientState::takeCmd() {
    return std::exchange(m_request, std::nullopt);
}

void ClientState::SetLoginGameServerAndPort(std::string address, int port) {
    m_mapServerAddress = std::move(address);
    m_mapServerPort = port;
}

void ClientState::gotoSelectServer() {
    m_bBackToLogin = false;
    SelectRole::getInstance().onBackToLogin();
}
