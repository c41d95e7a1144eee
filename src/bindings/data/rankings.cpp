// The rankings of players, by their type.
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "role/role_manager.h"
#include "social/rank_mgr.h"

using namespace bindings;

namespace {

// Null until the server has sent it.
const RankMgr::Ranking* findRanking(int type) {
    // The result points into RankMgr's own map, so use it at once and don't keep it across an
    // update of the rankings.
    const auto& rankings = RankMgr::getInstance().GetRankData();
    return rankings.contains(type) ? &rankings.at(type) : nullptr;
}

// A ranking that hasn't arrived is read as an empty one, so null covers both that case and a role
// without a row.
const RoleRankInfo* findRow(int type, int64_t roleId) {
    for (const RoleRankInfo& row : lua::orDefault(findRanking(type))) {
        if (row.roleId == roleId) return &row;
    }
    return nullptr;
}

std::optional<lua::List> getIds(int type) {
    const RankMgr::Ranking* ranking = findRanking(type);
    // A ranking that hasn't arrived gives no result, while one that arrived without rows gives an
    // empty array.
    if (!ranking) return {};
    return listOf(*ranking, [](const RoleRankInfo& row) { return lua::Record{{"RoleID", row.roleId}}; });
}

std::optional<lua::Record> getRow(int type, int64_t roleId) {
    const RoleRankInfo* row = findRow(type, roleId);
    if (!row) return {};
    return lua::Record{{"RoleID", row->roleId}, {"RoleName", row->name},       {"RoleClass", row->profession},
                       {"RoleSex", row->sex},   {"GuildName", row->guildName}, {"RoleLevel", row->level}};
}

// From 1; 0 for a player who isn't ranked.
int getOwnPlace(int type) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    const RoleRankInfo* row = player ? findRow(type, player->getID()) : nullptr;
    // The place is the row's distance from the start of the ranking: the third row is at index 2
    // and gives 3. This needs rows stored side by side, and both pointers taken from the same
    // ranking. A row that was found proves that the ranking exists, so it isn't checked again.
    return row ? static_cast<int>(row - findRanking(type)->data()) + 1 : 0;
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Rank_AskRankData", ofManager<&RankMgr::AskRankData>},
    {"Rank_GetMinLevel", ofManager<&RankMgr::GetMinLevel>},
    {"Rank_GetRankIDWithType", lua::native<getIds>},
    {"Rank_GetRankRoleData", lua::native<getRow>},
    {"Rank_GetMyPos", lua::native<getOwnPlace>},
};

}  // namespace

void registerRankingFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
