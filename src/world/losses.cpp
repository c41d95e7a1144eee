/*
 * Remembers what a new connection takes away and later tells the windows. note stores a snapshot
 * from look while the managers still have their data; update waits for the return, compares with a
 * fresh look and passes what is still missing to tell. An entry in m_lost that isn't 0 is a loss
 * not told yet, and telling it sets it back to 0.
 */
#include "world/losses.h"

#include <utility>

#include "base/text.h"
#include "guild/guild_mgr.h"
#include "item/consign_manager.h"
#include "item/exchange_business_mgr.h"
#include "item/package_manager.h"
#include "item/stall_mgr.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"
#include "social/social_mgr.h"
#include "social/team_mgr.h"
#include "widgets/red_point.h"

Losses::Belongings Losses::look() {
    const TeamMgr& teams = TeamMgr::getInstance();
    const StallMgr& stalls = StallMgr::getInstance();
    const SkillManager& skills = SkillManager::getInstance();
    Belongings found{};
    // Conditions are stored as 0 or 1, the stalls and the team as ids. tell needs the value itself
    // for the stalls alone.
    found[tradeInvitations] = ExchangeBusinessMgr::getInstance().GetInviteBusinessAskData(false) != nullptr;
    found[teamRequests] = !teams.GetAllTeamAskData().empty();
    found[friendRequests] = SocialMgr::getInstance().GetAskFiendData(false) != nullptr;
    found[allianceOffers] = !GuildMgr::getInstance().GetInvateFriendGuildData().empty();
    found[ownStall] = stalls.IsBeginStalling() ? RoleManager::getInstance().getLocalPlayerID() : 0;
    found[visitedStall] = stalls.getSellerId();
    found[betterEquipment] = !PackageManager::getInstance().getRecommendList().empty();
    found[marketGoods] = ConsignManager::getInstance().hasGoods();
    found[petState] = skills.GetPetState() != SkillManager::firstPetState;
    found[team] = teams.getTeamId();
    return found;
}

void Losses::tell(int kind, int64_t lost) {
    switch (kind) {
        case tradeInvitations:
            return showRedPoint(RedPoint::trade, false);
        case teamRequests:
            return showRedPoint(RedPoint::team, false);
        case friendRequests:
            return showRedPoint(RedPoint::friendRequest, false);
        case allianceOffers:
            return showRedPoint(RedPoint::alliance, false);
        case ownStall:
        case visitedStall:
            return raiseLuaEvent(LuaEvent::Stall_MsgEvent, "%s%s", "RecvClose", Long64ToString(lost));
        case betterEquipment:
            return PackageManager::getInstance().UpdateNewEquip();
        case marketGoods:
            return raiseLuaEvent(LuaEvent::Consign_UpdateAllItems, "%s%i%i", "DownLoadComplete", 0, 0);
        case petState:
            // The windows get the state as it is now, not the one that was lost.
            return raiseLuaEvent(LuaEvent::UPDATE_PET_STATE, "%i", SkillManager::getInstance().GetPetState());
        case team:
            // The role carries its own copy of the team, which must be cleared before the scripts
            // ask. update has made sure that there is a player.
            localPlayer()->m_nTeamID = Role::noTeam;
            localPlayer()->m_bTeamLeader = false;
            return raiseLuaEvent(LuaEvent::UPDATE_TEAM_LIST, "%s", "");
    }
}

// Something may be lost twice, when the way to one server leads on to another.
void Losses::note() {
    const Belongings found = look();
    for (int kind = 0; kind < kinds; ++kind) {
        // A 0 doesn't overwrite: if team 7 was noted and the managers are already empty at the
        // second call, 7 stays.
        if (found[kind] != 0) m_lost[kind] = found[kind];
    }
    m_sinceReturn = 0;
}

void Losses::update(float seconds) {
    // The server tells of a team unasked, a while after the role's state; without one it says nothing.
    constexpr float teamIsToldWithin = 5;
    const bool isBack = localPlayer() && c_tcp_client::getSingleton()->is_connected() &&
                        ClientState::getInstance().getLinkState() == LinkState::mapServer;
    if (m_lost == Belongings{} || !isBack) return;
    m_sinceReturn += seconds;
    const Belongings present = look();
    for (int kind = 0; kind < kinds; ++kind) {
        // What the server has restored is dropped silently.
        if (present[kind] != 0) m_lost[kind] = 0;
        // The other kinds are told in the first frame after the return; the team is looked up
        // again in each frame until its time is over.
        if (m_lost[kind] == 0 || (kind == team && m_sinceReturn < teamIsToldWithin)) continue;
        tell(kind, std::exchange(m_lost[kind], 0));
    }
}
