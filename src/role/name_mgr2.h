// The names of roles and guilds that the client knows only by their ids. Kept until the process ends.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>

#include "base/signal.h"
#include "net/messages.h"

class NameMgr2 {
public:
    static NameMgr2& getInstance();

    // False for a name that isn't known: its id then waits for `update`.
    bool queryName(uint32_t id, std::string& name);
    bool queryGuildName(uint32_t id, std::string& name);
    bool QueryID(uint32_t& id, const std::string& name) const;  // the smallest id of that name

    // Asks for the guild that has waited longest. The servers know no request for roles.
    void update(float seconds);

    // Told of every name that arrives, with its id.
    c_signal<uint32_t, const std::string&> m_sigRoleName, m_sigGuildName;

private:
    NameMgr2();
    void onGetSomeNames(const SIS_Other_RoleGetSomeName& message);
    void onGetGuildNames(const SIS_Other_GetGuildName& message);

    net::Handlers m_handlers;
    std::map<uint32_t, std::string> m_mapRoleName, m_mapGuildName;
    std::deque<uint32_t> m_listRoleAsk, m_listGuildAsk;  // the oldest first
};
