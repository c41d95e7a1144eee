// The rankings that windows have asked the server for. They hear of each through the event UPDATE_RANK_EVENT.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "net/messages.h"

struct RoleRankInfo {
    int64_t roleId = 0;
    std::string name;
    int level = 0;
    int profession = 0;
    int sex = 0;
    std::string guildName;
};

class RankMgr {
public:
    using Ranking = std::vector<RoleRankInfo>;  // the best first

    static RankMgr& getInstance();

    // Starting and stopping, by the world.
    void Init();
    void Destroy();

    void AskRankData(int type);
    const std::map<int, Ranking>& GetRankData() const { return m_rankings; }  // by type
    int GetMinLevel() const { return m_minLevel; }                            // for asking

private:
    void onGetRankData(const game::SIS_role_level_rank& answer);

    net::Handlers m_handlers;
    std::map<int, Ranking> m_rankings;
    int m_minLevel = 0;
};
