/*
 * Mirrors three lists of the server: friends, black list and enemies. A message that changes a
 * list goes the same way for all three: its handler changes the records, rebuilds the order and
 * then raises Friend_NetCallBack, so that windows read a finished state. Where an answer brings an
 * error, that is shown and the list stays as it was. The templates at the top do the work that the
 * lists share. An enemy's position is passed on through an event and not stored.
 */
#include "social/social_mgr.h"

#include <algorithm>

#include "base/clock.h"
#include "base/player_text.h"
#include "base/text.h"
#include "config/tables.h"
#include "map/map_manager.h"
#include "proto/Game_Friend.pb.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "widgets/dialogs/tips.h"
#include "widgets/red_point.h"

namespace {

// Ids for config::text. The first three make up one tip: 106, the friend's name, then 107 or 108.
enum FriendText { yourFriend = 106, wentOffline = 107, cameOnline = 108, isYourFriendNow = 235 };

// The messages about a role differ only in what they call its id.
template <class Record, class Message>
Record& store(SocialList<Record>& list, int64_t id, const Message& message) {
    // Starts from a blank record, so what the shared fields don't cover, such as a guild name or a
    // time, falls back to its default until the caller sets it. The reference stays valid while
    // other records come and go, as std::map doesn't move its elements.
    Record& record = list.records[id] = {};
    record.roleId = id;
    record.online = message.b_online();
    record.level = message.n_level();
    record.classType = static_cast<int>(message.e_classtype());
    record.sex = static_cast<uint8_t>(message.by_sex());
    record.power = message.i_power();
    record.name = base::plainName(message.w_name());
    return record;
}

template <class Record>
void updateOrder(SocialList<Record>& list) {
    // Two walks through a map that is sorted by id: first for who is online, then for who isn't.
    // With 5 and 9 online and 3 and 7 offline, the order is 5, 9, 3, 7.
    list.order.clear();
    for (const auto& [id, role] : list.records) {
        if (role.online > 0) list.order.push_back(id);
    }
    for (const auto& [id, role] : list.records) {
        if (role.online == 0) list.order.push_back(id);
    }
}

template <class Record>
int countOnline(const SocialList<Record>& list) {
    return static_cast<int>(std::count_if(list.records.begin(), list.records.end(),
                                          [](const auto& entry) { return entry.second.online != 0; }));
}

template <class Record>
void rename(SocialList<Record>& list, int64_t id, const std::string& name) {
    // find comes first because operator[] would add an empty record for a role that isn't in the
    // list.
    if (list.find(id)) list.records[id].name = base::plainName(name);
}

void tellChat(const SocialRole& role) {
    ChatMgr::getInstance().AddPlayerNameAndID(role.roleId, role.name);
}

// The event carries the role's id as text; handlers that pass no role leave it empty.
void report(const char* what, const std::string& roleId = "") {
    raiseLuaEvent(LuaEvent::Friend_NetCallBack, "%s%s%s", what, roleId, "");
}

}  // namespace

SocialMgr& SocialMgr::getInstance() {
    static auto* instance = new SocialMgr;
    return *instance;
}

// Starting and stopping.

void SocialMgr::Init() {
    m_handlers.start(this, {{ID_COMMAND_FRIEND_RoleMakeFriendResult, &SocialMgr::onRoleMakeFriendResult},
                            {ID_COMMAND_FRIEND_MakeFriendRequest, &SocialMgr::onMakeFriendRequest},
                            {ID_COMMAND_FRIEND_MakeFriendAnswerResult, &SocialMgr::onMakeFriendAnswerResult},
                            {ID_COMMAND_FRIEND_DelFriendResult, &SocialMgr::onDelFriendResult},
                            {ID_COMMAND_FRIEND_MoveToBlackListResult, &SocialMgr::onMoveToBlackListResult},
                            {ID_COMMAND_FRIEND_DeleteBlackListResult, &SocialMgr::onDeleteBlackListResult},
                            {ID_COMMAND_FRIEND_SendFriendList, &SocialMgr::onServerInitFriendList},
                            {ID_COMMAND_FRIEND_SendBlackList, &SocialMgr::onServerInitBlackList},
                            {ID_COMMAND_FRIEND_SendEnemyList, &SocialMgr::onServerInitEnemyList},
                            {ID_COMMAND_FRIEND_GetEnemyPosition, &SocialMgr::onServerGetEnemyPosition},
                            {ID_COMMAND_FRIEND_AddEnemy, &SocialMgr::onServerAddEnemy},
                            {ID_COMMAND_FRIEND_RemoveEnemyResult, &SocialMgr::onRemoveEnemyResult},
                            {ID_COMMAND_FRIEND_UpdateFriendState, &SocialMgr::onUpdateFriendState},
                            {ID_COMMAND_FRIEND_LoginToFriend, &SocialMgr::onServerFriendLogin},
                            {ID_COMMAND_FRIEND_LogoutToFriend, &SocialMgr::onServerFriendLogout},
                            {ID_COMMAND_Role_UnsetState, &SocialMgr::OnRoleUnsetState},
                            {ID_COMMAND_Role_GetRoleCard, &SocialMgr::OnServerInitRoleSocialData}});
    InitData();
}

// Leaves m_asksAboutPractice alone, so a question that is still open stays marked as open; Destroy
// resets that itself.
void SocialMgr::InitData() {
    m_friends = {};
    m_blackList = {};
    m_foes = {};
    m_asks.clear();
}

void SocialMgr::Destroy() {
    InitData();
    m_asksAboutPractice = false;  // the box goes with the world's scene
    m_handlers.stop();
}

// The lists.

int SocialMgr::get_friendOnLine_num() const {
    // Counted anew on each call, so there is no counter to keep in step with the records.
    return countOnline(m_friends);
}

int SocialMgr::get_blackOnline_num() const {
    return countOnline(m_blackList);
}

int SocialMgr::get_FoeOnline_num() const {
    return countOnline(m_foes);
}

void SocialMgr::UpdateFriendIDOrder() {
    updateOrder(m_friends);
}

void SocialMgr::UpdateBlackIDOrder() {
    updateOrder(m_blackList);
}

void SocialMgr::UpdateFoeIDOrder() {
    updateOrder(m_foes);
}

// A role may be in more than one list. The orders needn't be rebuilt, since they depend on the id
// and the online state alone; no event is raised either.
void SocialMgr::ChangeIDName(int64_t id, const std::string& name) {
    rename(m_friends, id, name);
    rename(m_blackList, id, name);
    rename(m_foes, id, name);
}

// Friends.

void SocialMgr::onServerInitFriendList(const SIS_Friend_SendFriendList& message) {
    // Emptied first, as the message brings the whole list: whoever it doesn't name is gone.
    m_friends = {};
    for (const st_tagFriendInfo& entry : message.s_friendinfo()) {
        tagFriendInfo_& role = store(m_friends, entry.u_friendid(), entry);
        role.guildName = base::plainName(entry.w_guild_name());
        tellChat(role);
    }
    UpdateFriendIDOrder();
    report("UpdateAllFriend");
}

void SocialMgr::onRoleMakeFriendResult(const SIS_Friend_RoleMakeFriendResult& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    tagFriendInfo_& role = store(m_friends, message.u_destroleid(), message);
    role.guildName = base::plainName(message.w_guild_name());
    showTip(role.name + config::text(isYourFriendNow));
    tellChat(role);
    UpdateFriendIDOrder();
    report("UpdateAllFriend", Long64ToString(message.u_destroleid()));
}

void SocialMgr::onDelFriendResult(const SIS_Friend_DelFriendResult& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    // Erasing an unknown id does nothing. The order has to follow at once, or it would still name
    // an id without a record.
    m_friends.records.erase(message.u_destroleid());
    UpdateFriendIDOrder();
    report("UpdateAllFriend", Long64ToString(message.u_destroleid()));
}

void SocialMgr::onUpdateFriendState(const SIS_Friend_UpdateFriendState& message) {
    for (const st_tagFriendUpdate& entry : message.s_friendupdate()) {
        // operator[] below would otherwise make friends of unknown roles. An entry changes just
        // two fields, so name and guild stay, and the order is rebuilt once, after the loop.
        if (!has_friend(entry.dw_roleid())) continue;
        tagFriendInfo_& role = m_friends.records[entry.dw_roleid()];
        role.online = entry.b_online();
        role.level = entry.n_level();
    }
    UpdateFriendIDOrder();
    report("UpdateAllFriend");
}

void SocialMgr::onServerFriendLogin(const SIS_Friend_LoginToFriend& message) {
    setFriendOnline(message.dw_roleid(), true);
}

void SocialMgr::onServerFriendLogout(const SIS_Friend_LogoutToFriend& message) {
    setFriendOnline(message.dw_roleid(), false);
}

void SocialMgr::setFriendOnline(int64_t id, bool online) {
    // The login or logout of a role that isn't a friend is ignored, without a tip or an event.
    if (!has_friend(id)) return;
    tagFriendInfo_& role = m_friends.records[id];
    role.online = online;
    showTip(config::text(yourFriend) + role.name + config::text(online ? cameOnline : wentOffline));
    UpdateFriendIDOrder();
    report("UpdateAllFriend");
}

// The black list.

void SocialMgr::onServerInitBlackList(const SIS_Friend_SendBlackList& message) {
    m_blackList = {};
    for (const st_tagBlackInfo& entry : message.s_blackinfo())
        tellChat(store(m_blackList, entry.u_blackid(), entry));
    UpdateBlackIDOrder();
    // Sends two numbers after the name of the change, where report sends two strings.
    raiseLuaEvent(LuaEvent::Friend_NetCallBack, "%s%i%i", "UpdateAllBlack", 0, 0);
}

void SocialMgr::onMoveToBlackListResult(const SIS_Friend_MoveToBlackListResult& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    // A role that is also a friend stays in m_friends; this handler touches the black list alone.
    store(m_blackList, message.u_destroleid(), message);
    UpdateBlackIDOrder();
    report("UpdateAllBlack", Long64ToString(message.u_destroleid()));
}

void SocialMgr::onDeleteBlackListResult(const SIS_Friend_DeleteBlackListResult& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    m_blackList.records.erase(message.u_destroleid());
    UpdateBlackIDOrder();
    report("UpdateAllBlack", Long64ToString(message.u_destroleid()));
}

// Enemies.

void SocialMgr::onServerInitEnemyList(const SIS_Friend_SendEnemyList& message) {
    m_foes = {};
    for (const st_tagEnemyInfo& entry : message.s_enemyinfo()) {
        tagFoeInfo_& role = store(m_foes, entry.dw_enemyid(), entry);
        role.time = entry.i64_time();
        tellChat(role);
    }
    UpdateFoeIDOrder();
    report("UpdateAllFoe");
}

void SocialMgr::onServerAddEnemy(const SIS_Friend_AddEnemy& message) {
    tagFoeInfo_& role = store(m_foes, message.dw_destroleid(), message);
    // The time comes from the local clock when the message arrives, while onServerInitEnemyList
    // takes it from the server.
    role.time = timeout_gettime();
    tellChat(role);
    UpdateFoeIDOrder();
    report("UpdateAllFoe");
}

void SocialMgr::onRemoveEnemyResult(const SIS_Friend_RemoveEnemyResult& message) {
    // An id that isn't in the list changes nothing, yet the event is still raised.
    m_foes.records.erase(message.dw_destroleid());
    UpdateFoeIDOrder();
    report("UpdateAllFoe");
}

// Players count rows from the other end of the map.
void SocialMgr::onServerGetEnemyPosition(const SIS_Friend_GetEnemyPosition& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error(), message.dw_roleid());
    const MapManager& maps = MapManager::getInstance();
    ZVMapPoint cell = maps.getTitleForMap({message.f_fx(), message.f_fz()});
    // With a SceneHeight of 200, row 30 is passed on as 170. If the map's size isn't known, the
    // row stays as it was computed.
    if (const MapBoxInfo* size = maps.GetMapBoxSize(maps.getMapCopyName(message.dw_mapid()))) {
        cell.y = size->SceneHeight - cell.y;
    }
    raiseLuaEvent(LuaEvent::GET_ENEMY_POSITION, "%s%s%i%i", "", maps.getMapName(message.dw_mapid()), cell.x,
                  cell.y);
}
