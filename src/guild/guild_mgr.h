// All that the client knows of guilds: the player's own with its members, applicants, allies and log, the
// list of all, sieges and wars. The servers decide; the scripts hear of each change by an event.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/geometry.h"
#include "guild/guild_records.h"
#include "net/messages.h"

class Role;
class st_GuildBase;
class st_GuildMemInfo;

class GuildMgr {
public:
    static GuildMgr& getInstance();

    // Starting and stopping, by the world; the tables are read once. initData follows a lost connection.
    void InitGuild();
    void InitAttackMap();
    void init();
    void initData();
    void destroy();

    // The player's guild.
    const sGuildDesc& getGuildDesc() const { return m_guild; }
    const std::string& getBoradCast() const { return m_tenet; }
    const std::string& getBringStr() const { return m_boardText; }
    int getJoinLevel() const { return m_joinLevel; }
    int GetGuildContribution() const { return m_contribution; }
    int GetGuildMaxLevel() const { return static_cast<int>(m_moneyOfLevels.size()); }
    int getMaxMoney(int level) const;
    void ChangeIDName(int64_t roleId, const std::string& name);
    void beExpelled(const std::string& byWhom = "");  // nobody says who did it while the player was away

    // Finding a guild, getting in and out.
    const std::vector<uint32_t>& getAllGuildsList() const { return m_guildList; }
    const GuildInfo* GetSelGuildInfo(uint32_t guildId) const;  // or null
    void sendAllGuildRequest(bool siegeList);
    void sendGuildSymbol(uint32_t guildId);
    void sendJoinGuild(uint32_t guildId);
    void sendCancelGuild();
    void sendCreateGuild(const std::string& name, int64_t itemId);
    void sendLeaveGuild();
    void sendDestroyGuild();

    // Members. Sorted by 0 id, 1 level, 2 position, 3 contribution, 4 who is online.
    const std::vector<int64_t>& getMember() const { return m_memberList; }
    const GuildMemberInfo* GetMemberData(int64_t roleId) const;  // or null
    bool IsMyGuildMember(int64_t roleId) const;
    void SetMemberSort(int mode);
    void GetPosSoldMember(std::vector<int64_t>& ids) const;  // by position
    void sendLocalGuildMember();
    void UpdateOtherPlayerGuildName(int64_t roleId);  // shows the guild above that player's head

    // Positions. One without a name doesn't exist.
    std::string strGetGuildPosName(int position) const;
    void ResetPosName();
    void DoCreatePosName(const std::string& name);
    void DoEditPosName(const std::string& name, int position);
    void DoDelPosName(int position);

    // The log, oldest first. It is kept on the device.
    const std::vector<GuildMenberLog>& GetGuildLog();
    void SaveGuildLog(const std::string& name, int kind, const std::string& text = "");

    // Running the guild.
    void sendUpgradeGuild();
    void sendModifyGuild(const std::string& tenet);
    void sendGuildBring(const std::string& boardText);
    void sendModifyLevel(int joinLevel);
    void SendPass(bool pass);
    void sendLocalGuildTenet();
    void sendGuildAppoint(int64_t roleId, int position);
    void sendGuildFire(int64_t roleId);
    void confirmTrunover(int64_t newLeaderId);

    // Applicants. The world calls RunAgreeAllJoin in every frame.
    const std::vector<guildRecruitInfo>& getWantJoinList() const { return m_applicants; }
    bool hasNewApplicants() const { return m_hasNewApplicants; }
    void sendWantJoinList();
    void sendSomebodyJoin(int64_t roleId, int all);
    void sendSomebodyRefuse(int64_t roleId);
    void AgreeToJoinGuildALL();
    void RunAgreeAllJoin(float seconds);

    // Invitations: giving them, and accepting or refusing those that came.
    void InvatePlayerJoinGuildWithID(int64_t roleId);
    void InvatePlayerJoinGuildWithName(const std::string& name);
    const std::vector<sInvateData>& getGuildInvateList() const { return m_invitations; }
    void ApplyToJoinGuild(uint32_t guildId);
    void RefuseToJoinGuild(uint32_t guildId);
    void RefuseToJoinGuildALL();

    // Allies and hostile guilds.
    const std::vector<SocialGuild>& GetFriendGuild() const { return m_allies; }
    const std::vector<SocialGuild>& GetHostileGuild() const { return m_hostiles; }
    const std::vector<sInvateData>& GetInvateFriendGuildData() const { return m_allianceOffers; }
    void SendMakeGuildFriend(const std::string& guildName);
    void SendMakeGuildFriendAnswer(uint32_t guildId, bool agree);
    void SendDelFriendGuild(uint32_t guildId);
    void SendAddHostileGuild(const std::string& guildName);
    void SendDelHostileGuild(uint32_t guildId);

    // Sieges. While one runs, the world has the names coloured once a second.
    const AttackMapInfo* GetAttackMapInfo(uint32_t castleOrMapId) const;  // or null
    void GetCityListFromServer(uint32_t mapId);
    const std::map<uint32_t, guildSBKAttackData>& GetSBKData() const { return m_cities; }
    std::string GetWinnerCityName(uint32_t guildId) const;  // "[city]", or empty
    bool IsAttackBegin() const { return m_siegeRuns; }
    bool IsInSBKWar() const { return m_isInSiegeZone; }
    void UpdateAllPlayerSBKNameColor();
    void SetSBKFightColour(int state, int kind, int red, int green, int blue);

    // Wars. While the guild has one, the world has the names coloured and the player reminded.
    bool IsGuildWar() const { return !m_warEnemies.empty(); }
    void UpdateGuildWarNameColor();
    void ReportGuildWarInfo(float secondsPassed);
    void SetGuildFightColour(int kind, int red, int green, int blue);
    void ResetEnemyGuildData();

    // Gives the players' names their usual colour again.
    void BackAllPlayerSBKColour();
    void BackAllPlayerGuildWarColour();
    void BackAllPlayerColour();

    // Tells the player what a server's code means. Only one code uses `name`: that of a player who declined.
    static void ShowError(int code, const std::string& name = "");

    // Without effect.
    bool IsFriendGuildMember(int64_t) const { return false; }
    void sendForbiddenApplyState() {}

private:
    // A part of the map, in cells.
    struct AreaTypeData {
        int type;
        engine::Rect cells;
    };

    GuildMgr();
    void forgetStay();
    void forgetRelations();

    // The player's guild.
    void readGuild(const st_GuildBase& guild);
    void readFigures(const st_GuildBase& guild);
    void forgetGuild();
    void leaveGuild();
    void showGuildOn(Role& role, uint32_t guildId, const std::string& name) const;

    // Finding a guild, getting in and out.
    void onServerAllGuildInfo(const SIS_GUILD_AllGuildInfo& message);
    void onJoinGuildResult(const SIS_GUILD_JoinGuildResult& message);
    void onRevokeGuildResult(const SIS_GUILD_RevokeGuildResult& message);
    void endApplication(uint32_t guildId);
    void onGuildRecruitInfo(const SIS_GUILD_GuildRecruitInfo& message);
    void onGuildLeaveResult(const SIS_GUILD_LeaveResult& message);
    void onGuildDestoryed();

    // Members and positions.
    void onRoleGuildInfo(const SIS_GUILD_RoleGuildInfo& message);
    void onAllMemberInfo(const SIS_GUILD_AllMemberInfo& message);
    void onGetGuildAllMemberInfo(const SIS_GUILD_Info_Member& message);
    void onUpdateGuildMemberInfo(const SIS_GUILD_UpdateMemberInfo& message);
    void onGuildAllPosInfo(const SIS_GUILD_AllPosInfo& message);
    template <class List>
    void replaceMembers(const List& members);
    GuildMemberInfo* findMember(int64_t roleId);
    std::string removeMember(int64_t roleId, GuildMenberLog::Kind why, const std::string& byWhom);

    // Running the guild.
    void onGuildUpgrade(const SIS_GUILD_BuildUpgrade& message);
    void onGuildChangeTenetResult(const SIS_GUILD_ChangeTenetResult& message);
    void onGuildDonateResult(const SIS_GUILD_DonateResult& message);
    void onGuildLevelUP(const SIS_GUILD_LevelUP& message);
    void onGuildAppointmentResult(const SIS_GUILD_AppointmentResult& message);
    void onMinApplyLevel(const SIS_GUILD_MinApplyLevel& message);
    void onGuildTenetInfo(const SIS_GUILD_TenetInfo& message);
    void onGuildContributionChanged(const SIS_GUILD_ContributionChange& message);
    void onGuildAdvertisement(const SIS_GUILD_Advertisement& message);
    void onGuildRolePositionChange(const SIS_GUILD_RolePositionChange& message);
    void onGuildFireMember(const SIS_GUILD_FireMember& message);
    void onGuildTrunoverResult(const SIS_GUILD_TrunoverResult& message);
    void onGuildMoneyChanged(const SIS_GUILD_MoneyChange& message);
    void onGuildFailedDisposal(const SIS_GUILD_FailedDisposal& message);
    void onPassResult(const SIC_Guild_ExamineSet& message);
    void changeOwnPosition(uint32_t guildId, int position);

    // Applicants and invitations.
    void onWantJoinList(const SIS_GUILD_WantJoinList& message);
    void onAgreeJoinResult(const SIS_GUILD_AgreeJoinResult& message);
    void onGuildDisAgreeJoin(const SIS_GUILD_DisagreeJoin& message);
    void onGuildJoinBroad(const SIS_GUILD_JoinBroad& message);
    void onGuildInvatePlayerResult(const SIS_GUILD_InvatePlayerResult& message);
    void onGuildJoinRequestResult(const SIS_GUILD_JoinRequestResult& message);
    void onGuildRefuseApply() {}  // without effect
    void onGuildFlash() { m_hasNewApplicants = true; }
    void takeOwnDecision(uint32_t guildId, int code);
    void takeDecisionAsLeader(int64_t applicantId, int code);
    bool removeApplicant(int64_t roleId);
    void answerInvitation(uint32_t guildId, bool accept);

    // Allies and hostile guilds.
    void onAllSocialGuildInfo(const SIS_GUILD_SocialGuildList& message);
    void onMakeGuildFriendAskResult(const SIS_GUILD_MakeFriendRequest& message);
    void MakeFriendAnswerResult(const SIS_GUILD_MakeFriendAnswerResult& message);
    void MakeFriendGuildResult(const SIS_GUILD_MakeFriendResult& message);
    void OnAddHostileGuildResult(const SIS_GUILD_MakeHostileResult& message);
    void OnDelFriendGuildResult(const SIS_GUILD_DelFriendResult& message);
    void OnDelHostileGuildResult(const SIS_GUILD_DelHostileResult& message);
    void addRelation(std::vector<SocialGuild>& list, uint32_t id, const std::string& name,
                     GuildMenberLog::Kind entry);
    void endRelation(std::vector<SocialGuild>& list, uint32_t id, GuildMenberLog::Kind entry);

    // Sieges.
    void onCityGuildSignUP(const SIS_City_Guild_sign_up& message);
    void onCityGuildSignCancel(const SIS_City_Guild_sign_up& message);
    void onGetCityListResult(const SIS_City_Guild_Info_List& message);
    void onAttackCityWinner(const SIS_City_War_Win_Guild& message);
    void onCityWinnerClear(const SIS_GUILD_CityWarCancel& message);
    uint32_t cityIdOf(uint32_t mapId) const;
    const guildSBKAttackData* findSiegeHere() const;
    void reportSignUp(const char* what, uint32_t mapId) const;
    void endSiege(uint32_t cityId, uint32_t holderId, uint32_t mapId);
    void updateSiegeState();
    void MakeWinnerCityName();
    void SetAllRoleCityName();
    void DoCityAttackingStateColor();
    void readSiegeAreas();
    bool isInSiegeZone(Role& role) const;

    // Wars.
    void onGuildWarUpdate(const SIS_guild_war_update& message);
    std::optional<EnemyGuildData> findEnemy(const GuildWarData& war) const;
    void beginWar(const EnemyGuildData& enemy);
    void endWar(const EnemyGuildData& enemy);

    net::Handlers m_handlers;
    std::vector<int> m_moneyOfLevels;  // from level 1 on

    sGuildDesc m_guild;
    std::string m_tenet, m_boardText;
    int m_joinLevel = 0;
    int m_contribution = 0;  // of all members
    std::map<int64_t, GuildMemberInfo> m_members;
    std::vector<int64_t> m_memberList;
    std::array<std::string, EGMP_Count> m_positionNames;
    int m_positionCount = 0;
    std::vector<GuildMenberLog> m_log;  // read from the device while it is empty
    uint32_t m_logGuildId = 0;

    std::map<uint32_t, GuildInfo> m_guilds;
    std::vector<uint32_t> m_guildList;     // in the server's order
    std::set<uint32_t> m_appliedTo;        // marked in the list, from the request on
    std::vector<uint32_t> m_applications;  // those that the server has taken, the newest last
    bool m_hasJustJoined = false;          // told when the members arrive
    std::vector<sInvateData> m_invitations;

    std::vector<guildRecruitInfo> m_applicants;
    bool m_hasNewApplicants = true;
    bool m_approvesAll = false;
    std::deque<int64_t> m_toApprove;
    float m_approvalWait = 0;  // seconds

    std::vector<SocialGuild> m_allies, m_hostiles;
    std::vector<sInvateData> m_allianceOffers;

    std::map<uint32_t, AttackMapInfo> m_siegeMaps;    // each under its castle and under its map
    std::map<uint32_t, guildSBKAttackData> m_cities;  // by castle
    std::map<uint32_t, std::string> m_holderTitles;   // by guild
    std::vector<AreaTypeData> m_siegeAreas;
    uint32_t m_siegeAreasMapId = 0;
    bool m_siegeRuns = false, m_isInSiegeZone = false;
    std::array<std::array<engine::Color3, 5>, 4> m_siegeColours;  // by the player's side and the other's

    std::map<std::pair<int, int>, GuildWarData> m_wars;  // by both guilds, the smaller id first
    std::map<uint32_t, EnemyGuildData> m_warEnemies;
    std::array<engine::Color3, 3> m_warColours;  // the player, the guild's members, its enemies
};
