/*
 * Sends two messages of a connection: one is built here from the device's id, the other passes on
 * login data that the client state has kept.
 */
#include "app/server_entry.h"

#include "base/device_id.h"
#include "net/client_state.h"
#include "net/messages.h"
#include "net/tcp_client.h"
#include "proto/game.pb.h"

void app::sendDevice(std::optional<int64_t> accountId) {
    game::SIC_send_ip_machineID device;
    device.set_sz_ip("127.0.0.1");
    device.set_sz_machineid(getUUID());
    // Without an account the field stays unset instead of carrying a zero.
    if (accountId) device.set_account_id(*accountId);
    net::send(ID_COMMAND_SEND_IP_MACHINEID, device);
}

void app::sendMapServerLogin() {
    const std::string& kept = ClientState::getInstance().GetLoginMapServerInfo();
    c_tcp_client::getSingleton()->sendStructMsg(ID_COMMAND_LoginMapServer, kept);
}
