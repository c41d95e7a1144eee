// The player's team.
#pragma once

#include <cstdint>

class TeamMgr {
public:
    static TeamMgr& getInstance();

    uint32_t m_dwTeamID = 0;  // 0: the player is in no team

    // Asks the leader of a team to be let in.
    void ApplyJoinTeam(int64_t leaderId);
};
