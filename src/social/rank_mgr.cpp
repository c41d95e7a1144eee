/*
 * Asks the server for rankings and keeps the last answer for each type. AskRankData sends a
 * request and returns; onGetRankData later fills the map and raises the event, after which
 * GetRankData has the new rows. Init must run first, since it reads the lowest level for asking
 * and starts the handler.
 */
#include "social/rank_mgr.h"

#include "base/fields.h"
#include "base/player_text.h"
#include "config/miscellaneous.h"
#include "lua/event_manage.h"
#include "proto/game.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"

RankMgr& RankMgr::getInstance() {
    static auto* instance = new RankMgr;
    return *instance;
}

void RankMgr::Init() {
    constexpr int rankingEntry = 42;
    m_minLevel = base::Fields(config::miscellaneous(rankingEntry), "|").number();
    m_rankings.clear();
    m_handlers.start(this, {{ID_COMMAND_ROLE_LEVEL_RANK, &RankMgr::onGetRankData}});
}

void RankMgr::Destroy() {
    m_minLevel = 0;
    m_rankings.clear();
    m_handlers.stop();
}

void RankMgr::AskRankData(int type) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    if (player->getLevel() < m_minLevel) return showTip("等级不足" + std::to_string(m_minLevel) + "级");
    game::SIC_role_level_rank request;
    request.set_type_(type);
    net::send(ID_COMMAND_C_ROLE_LEVEL_RANK, request);
}

void RankMgr::onGetRankData(const game::SIS_role_level_rank& answer) {
    // Creates the ranking on a type's first answer; the clear below keeps a later answer from
    // being appended to the old rows.
    Ranking& ranking = m_rankings[answer.type_()];
    ranking.clear();
    for (const st_role_rank_info& row : answer.list_()) {
        ranking.push_back({row.role_id(), base::plainName(row.role_name()), row.role_level(),
                           row.role_class(), row.role_sex(), base::plainName(row.guild_name())});
    }
    // Raised last, so that listeners read the full ranking.
    raiseLuaEvent(LuaEvent::UPDATE_RANK_EVENT, "%s%i%i", "MsgOver", answer.type_(), 0);
}
