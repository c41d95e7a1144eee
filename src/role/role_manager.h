// All creatures of the current map, by their number, and the player's own role.
#pragma once

#include <map>

#include "config/tables.h"
#include "role/local_player.h"
#include "role/monster.h"

class RoleManager {
public:
    static RoleManager& getInstance();

    // Life: the player's role is there from the way into the world to the way out.
    void init(int64_t playerId);
    void destory();
    LocalPlayer* getLocalPlayer() const { return m_localPlayer; }  // null outside the world

    // The others. Looking for one finds the player too, or null.
    void AddRole(Role* role);
    void freeRole(int64_t id) { m_roles.erase(id); }
    void clearAllRemote() { m_roles.clear(); }
    Role* findRoleOny(int64_t id) const;
    void SetMonsterDeadEffect(int64_t id,
                              const Monster::DeathEffect& effect);  // of a monster; others keep theirs

    // What is known about a type of creature; an empty record for an unknown one.
    const ConfigTable::CreatureInfo& getCreatureInfo(unsigned int typeId) const;

private:
    engine::Ref<LocalPlayer> m_localPlayer;
    std::map<int64_t, engine::Ref<Role>> m_roles;
};
