// The world's share of a frame.
#include "guild/guild_mgr.h"
#include "item/top_up.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "render/effect_font_manager.h"
#include "resource/ui_sprite_cache_manager.h"
#include "role/progress_bars.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"
#include "widgets/boards.h"
#include "widgets/cpp_lua.h"
#include "widgets/previews.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

namespace {

// The frames of the return to the choice of a role, which count down.
enum ReturnFrame { first = 60, tellServer = 55, last = 1 };

// Adds to a time, and starts it again once it has passed the period.
bool isDue(float& time, float seconds, float period) {
    // The time has to exceed the period, and what is left over is dropped. With a period of 1 and
    // frames of 0.4, the sums 0.4 and 0.8 aren't due, 1.2 is, and the count starts again at 0.
    time += seconds;
    if (time <= period) return false;
    time = 0;
    return true;
}

}  // namespace

// Runs once a frame with the seconds since the last one. startOnLoadedMap comes before
// AutoActionMgr's update, so a fight that it starts is already seen in the same frame.
void World::update(float seconds) {
    ChatMgr::getInstance().PrintChat(seconds);
    UpdateProgressUI(seconds);
    CppLua::getInstance().DoEvent(seconds);
    widgets::Boards::getInstance().UpdateMsgBoard(seconds);
    UpdateSBKAndGuildWar(seconds);
    UpdateEquipState(seconds);
    m_visit.place.UpdateMyMapPos(seconds);
    GuildMgr::getInstance().RunAgreeAllJoin(seconds);

    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    settings.updateProtectDrugHP(seconds);
    settings.updateProtectDrugMP(seconds);
    settings.updateTalk(seconds);
    TopUp::getInstance().UpdateWaitAddMoneyTime(seconds);
    UISpriteCacheManager::getInstance().DeleteUICache(seconds);
    // Isn't stopped at 0, so readers must compare with <= 0 rather than == 0.
    m_fSortCD -= seconds;

    startOnLoadedMap();
    AutoActionMgr::getInstance().Update(seconds);
    if (m_visit.returnCountdown > 0) BeginToSelectRole();
    EffectFontManager::getInstance().UpdateHP(seconds);
    updateEverySecond(seconds);
    m_visit.rateCheck.update(seconds);
    roles().DoTouchRunPos(seconds);
    m_visit.losses.update(seconds);
    // Counts down only while above 0, so the choice is made once, in the frame that reaches 0 or
    // passes it. At 0 or below the timer rests.
    if (m_visit.chooseAgainIn > 0 && (m_visit.chooseAgainIn -= seconds) <= 0) chooseRoleAgain();
}

void World::UpdateProgressUI(float seconds) {
    ProgressBars::getInstance().update(seconds);
}

void World::UpdateSBKAndGuildWar(float seconds) {
    constexpr float reportPeriod = 600;
    GuildMgr& guild = GuildMgr::getInstance();
    // The order matters: isDue adds the time, so this timer stands still while no attack runs and
    // goes on from its old value at the next.
    if (guild.IsAttackBegin() && isDue(m_visit.siegeColourTime, seconds, 1))
        guild.UpdateAllPlayerSBKNameColor();
    if (!guild.IsGuildWar()) return;
    if (isDue(m_visit.warColourTime, seconds, 1)) guild.UpdateGuildWarNameColor();
    // The period serves both as the wait and as the argument of the report, so the two can't drift
    // apart.
    if (isDue(m_visit.warReportTime, seconds, reportPeriod)) guild.ReportGuildWarInfo(reportPeriod);
}

void World::UpdateEquipState(float seconds) {
    if (widgets::Previews::ofSlots().isDue(seconds)) CppLua::getInstance().ReplayEquipAllItem();
    if (widgets::Previews::ofScripts().isDue(seconds))
        raiseLuaEvent(LuaEvent::UPDATE_EQUIP_VIEW_TOGETHER, "");
}

// Roaming starts afresh on each map, and with each start of automatic fighting; both need the map's cells.
void World::startOnLoadedMap() {
    if (!m_visit.regionsPending && !m_visit.autoFightPending) return;
    LocalPlayer* player = localPlayer();
    // Both wishes stay pending until the player and the map are there, so this is tried again in
    // each frame.
    if (!player || !MapManager::getInstance().isMapLoaded()) return;
    m_visit.regionsPending = false;
    CreateWhiteData();
    player->SetNextGoIndex(-1);
    player->SetNextGoPos({0, 0});

    // Whatever has stopped automatic fighting since the server's order has called off its start.
    if (!std::exchange(m_visit.autoFightPending, false) || !AutoGameSetMgr::getInstance().GetAutoFight())
        return;
    // Reached only if a start was pending and the setting is still on. The exchange above has
    // cleared the wish in either case, so it isn't repeated.
    player->SetAutoFightPower(true);
    AutoActionMgr::getInstance().SetAutoFightStart(true);
}

void World::updateEverySecond(float seconds) {
    m_visit.secondTime += seconds;
    if (m_visit.secondTime <= 1) return;
    // Keeps the remainder, unlike isDue: 1.4 leaves 0.4, so the seconds don't drift. After one
    // long frame of 3.5 the surplus is worked off at one second a frame.
    m_visit.secondTime -= 1;
    UpdateWaitPlayBoard();
    if (int& quiet = ClientState::getInstance().m_nNoMsgShowCD; quiet > 0) --quiet;
}

void World::returnToSelectRole() {
    // Just starts the count, which update takes down by one in each frame. A further call starts
    // it again from 60.
    m_visit.returnCountdown = ReturnFrame::first;
}

void World::BeginToSelectRole() {
    // Takes the value from before the step down. The first call sees 60, the sixth sees 55 and
    // tells the server, and the sixtieth sees 1 and leaves. The counter is then 0, and update
    // stops calling.
    const int frame = m_visit.returnCountdown--;
    if (frame == ReturnFrame::last) {
        MapManager::getInstance().ShowDark(false, 0);
        leaveForRoleSelection();
    } else if (frame == ReturnFrame::tellServer) {
        stopAutoFight();
        ClientState::getInstance().setCmd(ID_COMMAND_ROLE_OFF_LINE);
        // Without a player there is no id to send, so the notice is left out. The countdown still
        // goes on to its last frame.
        if (!localPlayer()) return;
        CIS_WORD_ExitGame notice;
        notice.set_owner_id(localPlayer()->getID());
        notice.set_exit_type(ExitType::toRoleSelection);
        net::send(ID_COMMAND_WORD_C_ExitGame, notice);
    }
}
