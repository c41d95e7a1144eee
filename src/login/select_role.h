// The account's choice of a role: asks the login server for the map server of a role, and leads back to the
// login screen.
#pragma once

#include <cstdint>

class SelectRole {
public:
    static SelectRole& getInstance();

    // From here on a lost connection is told to the player.
    void open();

    // The account, also kept in the settings.
    void SetAccountID(int id);
    int GetAccountID() const { return m_accountId; }

    // Chooses a role for the world: the login server, which is connected, names its map server.
    void gameStart(int64_t roleId, unsigned int mapId);
    void GetRoleIDAndMapID(int64_t& roleId, unsigned int& mapId) const;

    void onBackToLogin();

private:
    int m_accountId = 0;
    int64_t m_roleId = 0;
    unsigned int m_mapId = 0;
};
