// The account's choice of a role: asks the login server for the map server of a role, takes the role into
// the world there, and leads back to the login screen.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/messages.h"

class LocalPlayer;

class SelectRole {
public:
    static SelectRole& getInstance();

    // It listens while the choice or the loading scene is shown. From the first opening on, a lost connection
    // is told to the player.
    void open();
    void close();
    static void askForRoles();  // the answer to the login server's welcome

    // The account, also kept in the settings.
    void SetAccountID(int id);
    int GetAccountID() const { return m_accountId; }

    // Chooses a role for the world: the login server, which is connected, names its map server.
    void gameStart(int64_t roleId, unsigned int mapId);
    void GetRoleIDAndMapID(int64_t& roleId, unsigned int& mapId) const;
    int64_t GetSelectRoleID() const { return m_roleId; }

    // The request that lets a role in at a map server.
    enum class MapLogin { first, fromOtherServer };
    std::string makeMapServerLogin(int64_t roleId, MapLogin kind) const;

    void onBackToLogin();

private:
    // Entering the world (select_role_map_entry.cpp).
    void onGotoNextMap(const SIS_WORD_GotoNewMap& message);
    void onRoleInitStateAtt(const SIS_WORD_GetRoleInitStateAtti& state);
    void onMoveloading(const SIS_WORD_MoveLoading& message);
    void onDeathBobyDisappear(const SIS_WORD_CreatureDeathBobyDisappear& message);
    void onAttackCityActivity(const SIS_WORD_AttackCityActivity& message);
    void initEnd(LocalPlayer& player);

    net::Handlers m_handlers;
    int m_accountId = 0;
    int64_t m_roleId = 0;
    unsigned int m_mapId = 0;
    bool m_hasMap = false;                  // the map server has named it
    std::vector<int64_t> m_vanishedBodies;  // kept for the world
};
