/*
 * Keeps the state of the player's guild, fills it from server records and empties it in layers.
 * init resets the state and then binds the server's messages to their methods; readGuild copies a
 * record into m_guild and onto the local player, and leaveGuild takes both back. An m_guild.id of
 * 0 stands for no guild, which ChangeIDName and UpdateOtherPlayerGuildName test before they act.
 * ShowError stands apart from this state and turns a server's code into events and tips.
 */
#include "guild/guild_mgr.h"

#include "config/code_texts.h"
#include "config/tables.h"
#include "engine/log.h"
#include "guild/guild_helpers.h"

using namespace guild;

GuildMgr& GuildMgr::getInstance() {
    // Made at the first call and never deleted, so no destructor runs at exit; destroy does the
    // emptying instead.
    static auto* instance = new GuildMgr;
    return *instance;
}

GuildMgr::GuildMgr() {
    constexpr engine::Color3 green{0, 255, 0}, blue{0, 0, 255}, gold{215, 165, 0};
    // The row is the player's side and the column the other's, so the order matters: [1][4] is
    // gold, while [3][4] is blue.
    m_siegeColours = {{{green, engine::white, engine::white, engine::white, engine::white},
                       {blue, green, engine::white, green, gold},
                       {blue, gold, gold, gold, gold},
                       {blue, gold, gold, gold, blue}}};
    m_warColours = {blue, blue, gold};
}

// Starting and stopping.

void GuildMgr::InitGuild() {
    // GetGuildMaxLevel returns the size of this list, so a second call without clearing would
    // double the highest level. The rows have to come in the order of levels: level 1 lies at
    // index 0, and three rows make 3 the highest level.
    m_moneyOfLevels.clear();
    for (const auto& level : ConfigTable::GuildConfig::s_kInstance.rows()) {
        m_moneyOfLevels.push_back(level.CountNumber);
    }
}

void GuildMgr::init() {
    // The reset comes before the handlers start, so it can't wipe out what a first message has
    // brought.
    initData();
    m_handlers.start(this, {{ID_COMMAND_GUILD_AllGuildInfo, &GuildMgr::onServerAllGuildInfo},
                            {ID_COMMAND_GUILD_JoinGuildResult, &GuildMgr::onJoinGuildResult},
                            {ID_COMMAND_GUILD_RevokeGuildResult, &GuildMgr::onRevokeGuildResult},
                            {ID_COMMAND_GUILD_GuildRecruitInfo, &GuildMgr::onGuildRecruitInfo},
                            {ID_COMMAND_GUILD_RoleGuildInfo, &GuildMgr::onRoleGuildInfo},
                            {ID_COMMAND_GUILD_AllMemberInfo, &GuildMgr::onAllMemberInfo},
                            {ID_COMMAND_GUILD_INFO_MEMBER, &GuildMgr::onGetGuildAllMemberInfo},
                            {ID_COMMAND_GUILD_UpdateMemberInfo, &GuildMgr::onUpdateGuildMemberInfo},
                            {ID_COMMAND_GUILD_LeaveResult, &GuildMgr::onGuildLeaveResult},
                            {ID_COMMAND_GUILD_Upgrade, &GuildMgr::onGuildUpgrade},
                            {ID_COMMAND_GUILD_ChangeTenetResult, &GuildMgr::onGuildChangeTenetResult},
                            {ID_COMMAND_GUILD_DonateResult, &GuildMgr::onGuildDonateResult},
                            {ID_COMMAND_GUILD_LevelUP, &GuildMgr::onGuildLevelUP},
                            {ID_COMMAND_GUILD_AppointmentResult, &GuildMgr::onGuildAppointmentResult},
                            {ID_COMMAND_GUILD_MinApplyLevel, &GuildMgr::onMinApplyLevel},
                            {ID_COMMAND_GUILD_AgreeJoinResult, &GuildMgr::onAgreeJoinResult},
                            {ID_COMMAND_GUILD_TenetInfo, &GuildMgr::onGuildTenetInfo},
                            {ID_COMMAND_GUILD_ContributionChange, &GuildMgr::onGuildContributionChanged},
                            {ID_COMMAND_GUILD_Advertisement, &GuildMgr::onGuildAdvertisement},
                            {ID_COMMAND_GUILD_WantJoinList, &GuildMgr::onWantJoinList},
                            {ID_COMMAND_GUILD_RolePositionChange, &GuildMgr::onGuildRolePositionChange},
                            {ID_COMMAND_GUILD_FireMember, &GuildMgr::onGuildFireMember},
                            {ID_COMMAND_GUILD_TrunoverResult, &GuildMgr::onGuildTrunoverResult},
                            {ID_COMMAND_GUILD_MoneyChange, &GuildMgr::onGuildMoneyChanged},
                            {ID_COMMAND_GUILD_FailedDisposal, &GuildMgr::onGuildFailedDisposal},
                            {ID_COMMAND_GUILD_DisagreeJoin, &GuildMgr::onGuildDisAgreeJoin},
                            {ID_COMMAND_GUILD_JoinBroad, &GuildMgr::onGuildJoinBroad},
                            {ID_COMMAND_GUILD_InvatePlayerResult, &GuildMgr::onGuildInvatePlayerResult},
                            {ID_COMMAND_GUILD_JoinRequestResult, &GuildMgr::onGuildJoinRequestResult},
                            {ID_COMMAND_GUILD_RefuseApply, &GuildMgr::onGuildRefuseApply},
                            {ID_COMMAND_GUILD_Flash, &GuildMgr::onGuildFlash},
                            {ID_COMMAND_GUILD_DissolutionResult, &GuildMgr::onGuildDestoryed},
                            {ID_COMMAND_GUILD_ExamineSetResult, &GuildMgr::onPassResult},
                            {ID_COMMAND_CITY_GUILD_SIGN_UP, &GuildMgr::onCityGuildSignUP},
                            {ID_COMMAND_CITY_GUILD_CNACEL_SIGN_UP, &GuildMgr::onCityGuildSignCancel},
                            {ID_COMMAND_CITY_GUILD_LIST, &GuildMgr::onGetCityListResult},
                            {ID_COMMAND_CITY_WAR_WIN_GUILD, &GuildMgr::onAttackCityWinner},
                            {ID_COMMAND_GUILD_WAR_UPDATE, &GuildMgr::onGuildWarUpdate},
                            {ID_COMMAND_GUILD_AllPosInfo, &GuildMgr::onGuildAllPosInfo},
                            {ID_COMMAND_GUILD_SocialGuildList, &GuildMgr::onAllSocialGuildInfo},
                            {ID_COMMAND_GUILD_MakeFriendRequest, &GuildMgr::onMakeGuildFriendAskResult},
                            {ID_COMMAND_GUILD_MakeFriendAnswerResult, &GuildMgr::MakeFriendAnswerResult},
                            {ID_COMMAND_GUILD_MakeFriendResult, &GuildMgr::MakeFriendGuildResult},
                            {ID_COMMAND_GUILD_DelFriendResult, &GuildMgr::OnDelFriendGuildResult},
                            {ID_COMMAND_GUILD_MakeHostileResult, &GuildMgr::OnAddHostileGuildResult},
                            {ID_COMMAND_GUILD_DelHostileResult, &GuildMgr::OnDelHostileGuildResult},
                            {ID_COMMAND_GUILD_CITY_WAR_CANCEL, &GuildMgr::onCityWinnerClear}});
}

// The members, the list of guilds and the invitations outlast a lost connection.
void GuildMgr::initData() {
    forgetStay();
    // Only the id and the level are reset here. The name, the leader and the other fields keep
    // their old values until readGuild overwrites them, so test the id before using them.
    m_guild.id = 0;
    m_guild.level = -1;
    m_joinLevel = 0;
    m_appliedTo.clear();
    m_hasJustJoined = false;
    m_approvalWait = 0;
    ResetPosName();
    forgetRelations();
    m_holderTitles.clear();
    m_isInSiegeZone = false;
    m_wars.clear();
    m_warEnemies.clear();
    BackAllPlayerColour();  // a war or a siege that still runs colours the names again
}

void GuildMgr::destroy() {
    // The handlers stop first, so that no message fills the containers again while they are
    // emptied. The guild's id, its relations and the wars are left to initData, which init calls
    // at the next start.
    m_handlers.stop();
    forgetStay();
    m_guilds.clear();
    m_guildList.clear();
    m_applications.clear();
    m_members.clear();
    m_memberList.clear();
    m_invitations.clear();
}

// Clears what is dropped both when the manager starts and when it stops.
void GuildMgr::forgetStay() {
    m_contribution = 0;
    // An empty log is the sign to read it from the device again, so clearing it here loses only
    // the copy in memory.
    m_log.clear();
    m_applicants.clear();
    m_toApprove.clear();
    m_approvesAll = false;
    m_cities.clear();
    m_siegeAreasMapId = 0;
    m_siegeRuns = false;
}

void GuildMgr::forgetRelations() {
    m_allies.clear();
    m_hostiles.clear();
    m_allianceOffers.clear();
}

// The player's guild.

void GuildMgr::readFigures(const st_GuildBase& guild) {
    // These figures can be refreshed alone; the guild's id, name and leader are left as they were.
    m_guild.level = static_cast<int>(guild.by_level());
    m_guild.rank = guild.n_rank();
    m_guild.memberCount = guild.n_membernum();
    m_guild.memberLimit = guild.n_maxnumber();
    m_guild.money = guild.n_fund();
}

void GuildMgr::readGuild(const st_GuildBase& guild) {
    readFigures(guild);
    m_guild.id = guild.dw_id();
    m_guild.leaderId = guild.dw_leaderroleid();
    m_guild.name = base::plainName(guild.w_name());
    m_guild.pass = guild.b_pass();
    m_joinLevel = guild.n_applylevel();
    // The record is kept even when there is no local player yet; only the labels on the player are
    // skipped then.
    if (!localPlayer()) return;
    localPlayer()->setGuildName(m_guild.name);
    localPlayer()->setGuild(m_guild.id);
}

void GuildMgr::forgetGuild() {
    sGuildDesc none;
    // The symbol and the pass setting outlive the guild; every other field falls back to the
    // default of sGuildDesc.
    none.symbol = m_guild.symbol;
    none.pass = m_guild.pass;
    m_guild = none;
    m_tenet.clear();
    m_boardText.clear();
    m_approvesAll = false;
    m_applicants.clear();
    m_appliedTo.clear();
    m_applications.clear();
    // Only the enemies of the player's guild go, which makes IsGuildWar false. m_wars is kept by
    // pairs of guilds and stays. The names then get back their usual colours, those of a siege
    // included.
    m_warEnemies.clear();
    BackAllPlayerColour();
}

void GuildMgr::leaveGuild() {
    if (localPlayer()) showGuildOn(*localPlayer(), 0, "");
    forgetGuild();
    ResetPosName();
    // Has to be read before forgetRelations empties the offers; asked afterwards it would be false
    // each time, and the red point would stay lit for offers that are gone.
    const bool wasOfferedAlliance = !m_allianceOffers.empty();
    forgetRelations();
    m_log.clear();
    if (wasOfferedAlliance) showRedPoint(RedPoint::alliance, false);
}

void GuildMgr::ChangeIDName(int64_t roleId, const std::string& newName) {
    if (m_guild.id == 0) return;
    const std::string name = base::plainName(newName);
    if (roleId == m_guild.leaderId) m_guild.leaderName = name;
    if (GuildMemberInfo* member = findMember(roleId)) member->name = name;
    // One role can be leader, member and applicant in these records, so all three are searched,
    // and the loop goes on after a match.
    for (guildRecruitInfo& applicant : m_applicants) {
        if (applicant.roleId == roleId) applicant.name = name;
    }
}

// Over the players' heads.

void GuildMgr::showGuildOn(Role& role, uint32_t guildId, const std::string& name) const {
    role.setGuild(guildId);
    role.setGuildName(base::plainName(name));
    // Set even when the guild holds no city: the empty title then replaces one shown earlier, as
    // when leaveGuild passes the id 0.
    role.setCityName(GetWinnerCityName(guildId));
}

void GuildMgr::UpdateOtherPlayerGuildName(int64_t roleId) {
    Role* role = RoleManager::getInstance().findRole(roleId);
    // Does nothing when the role isn't on the map, isn't a player, or the local player has no
    // guild.
    if (m_guild.id != 0 && role && role->IsPlayer()) showGuildOn(*role, m_guild.id, m_guild.name);
}

void GuildMgr::BackAllPlayerSBKColour() {
    forAllPlayers([](Role& player) { player.BackSBKNameColor(); });
}

void GuildMgr::BackAllPlayerGuildWarColour() {
    forAllPlayers([](Role& player) { player.BackGuildWarColor(); });
}

void GuildMgr::BackAllPlayerColour() {
    BackAllPlayerSBKColour();
    BackAllPlayerGuildWarColour();
}

// Refusals.

void GuildMgr::ShowError(int code, const std::string& name) {
    enum Code { noRightOverPositions = 10, declined = 20, firstOfPositions = 194, lastOfPositions = 196 };
    // Each row has a first code, a last code and the text of the first; the ids count up from
    // there. Codes 20 to 28 take 13402 to 13410, and 30 goes on with 13411. A new code inside a
    // range therefore needs its text at the matching place.
    constexpr CodeTexts texts[] = {
        {1, 5, 13393},     {6, 6, 13650},     {10, 12, 13398}, {14, 14, 13401},   {20, 28, 13402},
        {30, 30, 13411},   {35, 36, 13412},   {40, 47, 13414}, {50, 51, 13422},   {60, 62, 13424},
        {70, 70, 13427},   {80, 83, 13428},   {90, 91, 13432}, {100, 105, 13434}, {110, 169, 13440},
        {180, 182, 13500}, {190, 192, 13503},
    };
    // Code 0 is no error. A refusal without a name is dropped, since its text is put together with
    // the name of the player who declined.
    if (code == 0 || (code == declined && name.empty())) return;
    // These three codes go to the guild's windows as bare numbers, without a text or a tip.
    if (code >= firstOfPositions && code <= lastOfPositions) return report("ChangePosNameError", code);

    const int textId = findTextId(texts, code);
    // A code outside all ranges, such as 7, still shows up as "Guild Error 7". A code whose text
    // is found but empty is dropped further down, unless it is noRightOverPositions.
    std::string text = textId != 0 ? config::text(textId) : engine::format("Guild Error %d", code);
    if (code == declined) text = base::plainName(name) + text;
    if (code == noRightOverPositions) {
        // Unlike codes 194 to 196, this one also goes on to the tip below, so the player reads the
        // reason as well.
        report("ChangePosNameError", code);
    } else if (text.empty()) {
        return;
    } else {
        report("GuildError", text);
    }
    showTip(text);
}
