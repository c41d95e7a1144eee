// The world's part in coming back after a lost connection: the login server names the role's map server, and
// the map server lets the role in again, while the world stays open.
#pragma once

#include "net/messages.h"

class Relink {
public:
    static Relink& getInstance();

    // As long as the world is open.
    void start();
    void stop() { m_handlers.stop(); }

private:
    void onAllRoleInfo(const login::SIS_AllRoleInfo& roles);
    void onSelectRoleResult(const login::SIS_Login_SelectRoleResult& result);
    void onGotoNextMap();
    void onRoleInitStateAtt();

    net::Handlers m_handlers;
};
