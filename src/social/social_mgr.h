// The player's friends, black list and enemies, and those who ask to become a friend. The lists are the
// server's: they change only when it says so.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <vector>

#include "net/messages.h"

// What all three lists know of a role.
struct SocialRole {
    int64_t roleId = 0;
    int online = 0;
    int level = 1;
    int classType = 1;
    uint8_t sex = 1;
    int power = 0;
    std::string name;
};
struct tagFriendInfo_ : SocialRole {
    std::string guildName;
};
struct tagBlackInfo_ : SocialRole {};
struct tagFoeInfo_ : SocialRole {
    int64_t time = 0;  // since when, in seconds since 1970
};

template <class Record>
struct SocialList {
    std::map<int64_t, Record> records;  // by role
    std::vector<int64_t> order;         // as windows list them: who is online first

    const Record* find(int64_t id) const {
        auto found = records.find(id);
        return found == records.end() ? nullptr : &found->second;
    }
};

struct AddFriendAsk {
    int64_t roleId = 0;
    std::string name;
};

class SocialMgr {
public:
    static SocialMgr& getInstance();

    // Starting and stopping. InitData forgets the lists, after a lost connection.
    void Init();
    void InitData();
    void Destroy();

    // The lists.
    const SocialList<tagFriendInfo_>& getFriends() const { return m_friends; }
    const SocialList<tagBlackInfo_>& getBlackList() const { return m_blackList; }
    const SocialList<tagFoeInfo_>& getFoes() const { return m_foes; }
    bool has_friend(int64_t id) const { return m_friends.find(id); }
    bool has_black(int64_t id) const { return m_blackList.find(id); }
    int get_friend_num() const { return static_cast<int>(m_friends.records.size()); }
    int get_black_num() const { return static_cast<int>(m_blackList.records.size()); }
    int get_Foe_num() const { return static_cast<int>(m_foes.records.size()); }
    int get_friendOnLine_num() const;
    int get_blackOnline_num() const;
    int get_FoeOnline_num() const;
    void ChangeIDName(int64_t id, const std::string& name);

    // Requests. With the id 0, the role is looked up by its name.
    void onAddFriend(int64_t id, const std::string& name);
    void onDelFriend(int64_t id);
    void onAddBlack(int64_t id, const std::string& name);
    void onDelBlack(int64_t id);
    void onDelFoe(int64_t id);
    void FindFoePos(int64_t id);
    void UpdateFriendsState();

    // Those who ask to become a friend. An answered request stays until it is dropped.
    const AddFriendAsk* GetAskFiendData(bool dropFirst);  // the oldest, or null
    void onAllowFriend(int64_t id, bool agree);

    // The question whether to stop practising together, one at a time, and its answers.
    void CancelCompractice();
    void ComfirmCancelCompractice() { m_asksAboutPractice = false; }
    void UnComfirmCancelCompractice() { m_asksAboutPractice = false; }

    // Marriage. The servers know none of its requests.
    void setSpouseId(uint32_t id) { m_spouseId = id == UINT32_MAX ? int64_t{-1} : id; }
    int64_t getSpouseId() const { return m_spouseId; }  // -1: none

    static void ShowError(int code, int64_t roleId = 0);

    // Without effect.
    void MalePropose() {}
    void PlayerDivorce() {}
    void GetQbjjReward() {}

private:
    // Friends.
    void onServerInitFriendList(const SIS_Friend_SendFriendList& message);
    void onRoleMakeFriendResult(const SIS_Friend_RoleMakeFriendResult& message);
    void onDelFriendResult(const SIS_Friend_DelFriendResult& message);
    void onUpdateFriendState(const SIS_Friend_UpdateFriendState& message);
    void onServerFriendLogin(const SIS_Friend_LoginToFriend& message);
    void onServerFriendLogout(const SIS_Friend_LogoutToFriend& message);
    void onMakeFriendRequest(const CIS_Friend_MakeFriendRequest& message);
    void onMakeFriendAnswerResult(const SIC_Friend_MakeFriendAnswerResult& message);
    void setFriendOnline(int64_t id, bool online);

    // The black list.
    void onServerInitBlackList(const SIS_Friend_SendBlackList& message);
    void onMoveToBlackListResult(const SIS_Friend_MoveToBlackListResult& message);
    void onDeleteBlackListResult(const SIS_Friend_DeleteBlackListResult& message);

    // Enemies.
    void onServerInitEnemyList(const SIS_Friend_SendEnemyList& message);
    void onServerAddEnemy(const SIS_Friend_AddEnemy& message);
    void onRemoveEnemyResult(const SIS_Friend_RemoveEnemyResult& message);
    void onServerGetEnemyPosition(const SIS_Friend_GetEnemyPosition& message);

    // Without effect: no window needs these messages.
    void OnRoleUnsetState() {}
    void OnServerInitRoleSocialData() {}

    void UpdateFriendIDOrder();
    void UpdateBlackIDOrder();
    void UpdateFoeIDOrder();

    net::Handlers m_handlers;
    SocialList<tagFriendInfo_> m_friends;
    SocialList<tagBlackInfo_> m_blackList;
    SocialList<tagFoeInfo_> m_foes;
    std::deque<AddFriendAsk> m_asks;
    int64_t m_spouseId = -1;
    bool m_asksAboutPractice = false;
};
