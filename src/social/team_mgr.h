// The player's team.
#pragma once

#include <cstdint>

class TeamMgr {
public:
    static TeamMgr& getInstance();

    // Asks the leader of a team to be let in.
    void ApplyJoinTeam(int64_t leaderId);
};
