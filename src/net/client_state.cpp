/*
 * Keeps the one shared state through which it is settled what the next connection is for:
 * setLinkState names the purpose, setCmd leaves a request, and takeCmd hands that out once.
 * gotoSelectServer ends the connection and leaves for the login screen.
 */
#include "net/client_state.h"

#include <utility>

#include "engine/log.h"
#include "net/tcp_client.h"

ClientState& ClientState::getInstance() {
    static auto* instance = new ClientState;
    return *instance;
}

void ClientState::setLinkState(LinkState state) {
    // Indexed by the value of LinkState, so the names must keep the enum's order: relink is 4 and
    // finds "relink".
    static constexpr const char* names[] = {"login",           "mapServer",     "none",
                                            "mapServerAgain",  "relink",        "relinkRole",
                                            "relinkMapServer", "relinkEntered", "accountRecovery"};
    if (state == m_nLinkState) return;
    engine::log("Link state: %s -> %s", names[static_cast<int>(m_nLinkState)],
                names[static_cast<int>(state)]);
    m_nLinkState = state;
}

void ClientState::setCmd(int command, std::optional<std::string> info) {
    m_request = {command, std::move(info)};
}

std::optional<ClientState::Request> ClientState::takeCmd() {
    return std::exchange(m_request, std::nullopt);
}

void ClientState::SetLoginGameServerAndPort(std::string address, int port) {
    m_mapServerAddress = std::move(address);
    m_mapServerPort = port;
}

// A way back into the world that was still under way ends here: a late answer would lead on from the login
// screen.
void ClientState::gotoSelectServer() {
    c_tcp_client::getSingleton()->close();
    // Cleared before leaving, so that ClientUpdate isn't asked to go back a second time.
    m_bBackToLogin = false;
    m_wayBackToLogin();
}
