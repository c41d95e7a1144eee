// The player's team: its other members, those who ask to join or invite, and the teams nearby. Also keeps
// the buffs of every creature, team mate or not.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "net/messages.h"

class Role;

// A member other than the player.
struct tagTeammateData {
    int64_t n64RoleID = 0;
    int nClassEx = 0;
    int nLevel = 0;
    bool bOnline = false;
    int64_t n64HP = 0, n64MaxHP = 0;
    int64_t n64MP = 0, n64MaxMP = 0;
    std::string strName;
    uint8_t bySex = 0;
    uint32_t dwMapID = 0;
    float fX = 0, fZ = 0;  // in pixels of that map
    std::string strGuildName;

    void Copy(const tagTeammateData& other) { *this = other; }
};

// An invitation or an application that waits for the player's answer.
struct sCreateTeamData {
    enum Type { invitation, application };

    int64_t n64RoleID = 0;
    std::string strName;
    int nClassEx = 0;
    uint32_t dwSex = 1;
    int nLevel = 0;
    std::string strGuildName;
    Type nType = invitation;
};

// A team nearby.
struct tagMapTeamInfo {
    int64_t n64LeaderID = 0;
    std::string strLeaderName;
    uint32_t dwMemberCount = 0;
    std::string strGuildName;
};

// A buff as it is kept. Its id is its type times 100 plus its level; times are seconds.
struct BufferData {
    int nBuffID = 0;
    int nTimeLeft = 0;
    int nMaxTime = 0;
    int64_t tUpdateTime = 0;  // when nTimeLeft was true
    bool bForever = false;
};
using sVecBuffData = std::vector<BufferData>;

// A buff as a creature's state tells it.
struct tagBuffMsgInfo {
    uint32_t dwBuffTypeID = 0;
    int nPersistTimeLeft = 0;
    int nMaxPersistTime = 0;
    int nWarpTimes = 0;
};

// Appends the buffs to the list, and starts or resumes their effects on the role.
void InitSetBuffData(Role* role, sVecBuffData& list, int count, const tagBuffMsgInfo* entries);

class TeamMgr {
public:
    static TeamMgr& getInstance();
    static constexpr int mostTeammates = 12;

    // Starting and stopping. The server tells the team before the world opens: Init_Signal listens for that,
    // and Init keeps what has arrived. InitData forgets the team, after a lost connection.
    void Init_Signal();
    void Init();
    void InitData();
    void Destroy();

    // The team.
    uint32_t getTeamId() const { return m_dwTeamID; }  // 0: the player is in none
    int64_t getLeaderId() const { return m_n64LeaderID; }
    const std::string& GetLeaderName() const { return m_strLeaderName; }
    const std::string& getLeaderGuildName() const { return m_strLeaderGuildName; }
    static int64_t getSelfId();
    bool isLeader() const { return m_n64LeaderID == getSelfId(); }
    bool IsMyTeamMember(int64_t id) const;
    void ChangeIDName(int64_t id, const std::string& name);
    void initialTeamInfo();  // the player is in no team any more

    // The other members.
    const std::vector<tagTeammateData>& getTeammates() const { return m_vecTeammate; }
    int get_teammate_num() const { return static_cast<int>(m_vecTeammate.size()); }
    bool is_teammate(int64_t id) const;
    bool is_teammate_online(int64_t id) const;
    tagTeammateData* get_teammate_data(int64_t id);  // or null
    void swapTeamLeaderPosFirst(int64_t id);

    // Requests.
    void CreateTeam();
    void LeaveTeam();
    void DestroyTeam();
    void KickMember(int64_t id);
    void ChangerTeamLeader(int64_t id);
    void onSignalLeaveTeamConfirm() { LeaveTeam(); }
    void onSignalKickMemberConfirm();
    void onSignalKickMemberCancel() { m_n64KickID = 0; }

    // Inviting and applying. MakeTeammate takes the name when the id is -1.
    void MakeTeammate(int64_t id, const std::string& name);
    void InviteRemoteRoleJoinTeam(int64_t id);
    void InviteRemoteRoleJoinTeamWithName(const std::string& name);
    void ApplyJoinTeam(int64_t roleId);

    // Answering. An answer above 0 is yes; the request stays in the list until it is dropped.
    const sCreateTeamData* GetTeamAskData(bool dropFirst);  // the oldest, or null
    const std::vector<sCreateTeamData>& GetAllTeamAskData() const { return m_vecAskData; }
    void DeleteOneAsk(int64_t roleId);
    void JoinToTeamInvite(int64_t leaderId, int answer);
    void JoinToTeamApply(int64_t roleId, int answer);
    void onSignalLeaderAgreeMemberInvite() { answerMemberInvite(true); }
    void onSignalLeaderDisagreeMemberInvite() { answerMemberInvite(false); }

    // Saying yes without asking: to everybody, or to members of the player's guild.
    void SetAllowTeam(bool allow) { m_bAllowTeam = allow; }
    bool IsAllowTeam() const { return m_bAllowTeam; }
    void SetGuildAllowTeam(bool allow) { m_bGuildAllowTeam = allow; }
    bool IsGuildAllowTeam() const { return m_bGuildAllowTeam; }

    // Teams nearby.
    void OnAskUpdateNearTeamInfo();
    int GetNearTeamCount() const { return static_cast<int>(m_vecNearTeam.size()); }
    const tagMapTeamInfo* GetNearTeamInfo(int index) const;  // or null

    // Buffs: changing them. A state without buffs leaves the role's as they are.
    void InitBuffData(Role* role, int count, const tagBuffMsgInfo* entries);
    void AddBuffData(int64_t roleId, int buffId, int timeLeft, int maxTime);
    void RemoveBuffData(int64_t roleId, int buffId);
    void RemoveRoleBuff(int64_t roleId) { m_mapRoleBuff.erase(roleId); }
    void DeleteAllBuffData();

    // Buffs: reading them. Times are counted down when they are asked for.
    void UpdateBuffData(int64_t roleId) { GetBuffData(roleId); }
    const sVecBuffData* GetBuffData(int64_t roleId);  // or null
    int GetBuffLeftTime(int64_t roleId, int buffId);
    int getBufferID(int64_t roleId, int type) const;  // or 0
    bool IsHadBuff(int64_t roleId, int value, bool byType) const;
    static bool IsShowBuff(int buffId);

    // The members whose heads and buffs the team's window shows.
    void SetShowCount(int count);
    int getShowCount() const { return m_nShowCount; }
    bool UpdateShowRoleID();  // true when the window has to be drawn anew
    bool IsChangeInShowRoleID(int64_t id) const;

    static void ShowError(uint32_t code);

private:
    void forgetChoices();

    // The state of the team.
    void onMemberInfo(const SIS_Team_MemberInfo& message);
    void onSetTeamInfo(const SIS_Team_SetInfo& message);
    void onSetLeader(const SIS_Team_SetLeader& message);
    void onChangeLeader(const SIS_Team_ChangeLeader& message);
    void onLeaveTeam(const SIS_Team_Leave& message);
    void onFireMember(const SIS_Team_Fire& message);
    void onDestoryTeam(const pub::p2m_team_delete& message);
    void onCreateTeamResult(const SIC_Team_CreateTeamResult& message);
    void onMemberOnline(const SIS_Team_MemberOnline& message);
    void onMemberPostion(const SIS_Team_MemberPos& message);
    void onSingleRemoteAttChange(const SIS_WORD_SingleRemoteAttChange& message);
    void onChangeRoleLevel(const SIS_WORD_ChangeRoleLevel& message);
    void onMapTeamInfo(const SIS_Team_MapTeamInfo& message);
    void setLeader(int64_t id);
    void changeLeader(int64_t id);
    void putLeaderFirst();
    void endTeam(int textId);
    bool removeMember(int64_t id, int textId);

    // Invitations and applications.
    void onInviteYouJoin(const SIS_Team_InviteYouJoin& message);
    void onInviteByLeader(const SIS_Team_InviteByLeader& message);
    void onInviteResult(const SIS_Team_InviteResult& message);
    void onPlayerApplyYou(const SIS_Team_PlayerApplyYou& message);
    void onMemberInviteYouResult(const SIS_Team_MemberInviteYouResult& message);
    void onApplySendResult(const SIS_Team_ApplySendResult& message);
    void onApplyFailReason(const SIS_Team_ApplyFailReason& message);
    void onMemberInviteYouJoin() {}  // without effect
    void onMemberInviteReply() {}    // without effect
    void answerMemberInvite(bool agree);

    net::Handlers m_entryHandlers, m_handlers;

    uint32_t m_dwTeamID = 0;
    std::vector<tagTeammateData> m_vecTeammate;
    int64_t m_n64LeaderID = 0;
    std::string m_strLeaderName, m_strLeaderGuildName;
    std::vector<tagMapTeamInfo> m_vecNearTeam;

    std::vector<sCreateTeamData> m_vecAskData;
    int64_t m_n64InviterID = 0, m_n64InviteeID = 0, m_n64KickID = 0;
    bool m_bAllowTeam = false, m_bGuildAllowTeam = false;

    std::map<int64_t, sVecBuffData> m_mapRoleBuff;
    int m_nShowCount = 0;
    std::array<int64_t, mostTeammates> m_arrShowRoleID{};
};
