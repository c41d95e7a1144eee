// The account's roles: keeps their list, makes and deletes them at the login server, asks it for the map
// server of the chosen one, and takes that role into the world.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/messages.h"

class LocalPlayer;
class SelectRoleLayerUI;
class st_SimRole;

struct RoleInfo {
    int64_t id = 0;
    int job = 0;  // 0 to 5: warrior, mage and taoist, each as a man and as a woman
    int level = 0;
    std::string name;
    bool isBanned = false;
    unsigned int mapId = 0;
};

// What a role shows at a display position: a type of equipment, or its colour.
struct PosHue {
    int64_t roleId = 0;
    int position = 0;
    int value = 0;
};

class SelectRole {
public:
    static SelectRole& getInstance();
    static void destroyInstance();  // forgets all

    // It listens while the choice or the loading scene is shown. From the first opening on, a lost connection
    // is told to the player.
    void open();
    void close();
    void SetRoleLayer(SelectRoleLayerUI* screen) { m_screen = screen; }
    void onBackToLogin();

    // The account, also kept in the settings.
    void SetAccountID(int id);
    int GetAccountID() const { return m_accountId; }

    // Its roles, in the server's order. None may be made before their list has come.
    static void askForRoles();  // the answer to the login server's welcome
    void takeRoles(const login::SIS_AllRoleInfo& list);
    void addRole(const RoleInfo& role) { m_roles.push_back(role); }
    void clearRole();
    const std::vector<RoleInfo>& GetAllRoleInfo() const { return m_roles; }
    void SetCreateAllow(bool allowed) { m_mayCreate = allowed; }
    bool CanCreateAllow() const { return m_mayCreate; }

    // What they wear.
    enum WornList { equipment, colors };
    void AddVecEquipData(int64_t roleId, int position, int value, WornList list);
    void ClearEquipDataAndHue();
    const std::vector<PosHue>& GetVecEquipData() const { return m_equipment; }
    const std::vector<PosHue>& GetVecEquipHue() const { return m_colors; }

    // Requests to the login server.
    void createRole(std::string name, int job, int camp);
    void deleteRole(int64_t roleId);
    void DoReload();  // logs in again with what the settings remember; the roles follow

    // Chooses a role for the world. With `reload` there is no connection, and the choice waits for the roles.
    void gameStart(int64_t roleId, unsigned int mapId, bool reload = false);
    void GetRoleIDAndMapID(int64_t& roleId, unsigned int& mapId) const;
    int64_t GetSelectRoleID() const { return m_roleId; }

    // The request that lets a role in at a map server.
    enum class MapLogin { first, fromOtherServer };
    std::string makeMapServerLogin(int64_t roleId, MapLogin kind) const;

private:
    void addRole(const st_SimRole& record, int job, bool isBanned);
    void onProofResult(const login::L2C_ProofResult& result);  // of DoReload
    void onLoginGameServerResult() { askForRoles(); }
    void onAllRoleInfo(const login::SIS_AllRoleInfo& list);
    void onCreateRoleResult(const login::SIS_CreateRoleResult& result);
    void onDeleteRoleResult(const login::SIS_DeleteRoleResult& result);
    void onAskDeletedRoleListResult(const login::S2C_Deleted_ResultMsg& list);
    void onSaveThisRoleResult(const login::S2C_SaveThisRole_ResultMsg& result);
    void onMachineidResult(const game::SIS_ret_ip_machineID& result);
    void onBindPhoneResult(const game::SIS_ret_bind_phone& result);

    // Entering the world (select_role_map_entry.cpp).
    void sendChoice();
    void onSelectRoleResult(const login::SIS_Login_SelectRoleResult& result);
    void onGotoNextMap(const SIS_WORD_GotoNewMap& message);
    void onRoleInitStateAtt(const SIS_WORD_GetRoleInitStateAtti& state);
    void onMoveloading(const SIS_WORD_MoveLoading& message);
    void onRoleRevive() {}         // without effect
    void onCreatureDeathBoby() {}  // without effect: the world ignores this message too
    void onDeathBobyDisappear(const SIS_WORD_CreatureDeathBobyDisappear& message);
    void onAttackCityActivity(const SIS_WORD_AttackCityActivity& message);
    void initEnd(LocalPlayer& player);

    net::Handlers m_handlers;
    SelectRoleLayerUI* m_screen = nullptr;  // forgotten when it leaves
    int m_accountId = 0;
    std::vector<RoleInfo> m_roles;
    std::vector<PosHue> m_equipment, m_colors;
    bool m_mayCreate = false;

    int64_t m_roleId = 0;
    unsigned int m_mapId = 0;
    bool m_choiceWaits = false;             // for the roles of a new login
    bool m_hasMap = false;                  // the map server has named it
    std::vector<int64_t> m_vanishedBodies;  // kept for the world
};
