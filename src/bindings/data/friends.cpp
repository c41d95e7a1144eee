// Friends, the black list and enemies.
#include <algorithm>

#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "social/social_mgr.h"
#include "world/world.h"

using namespace bindings;

namespace {

// The functions below keep no copy of the lists; each call reads the manager's present state
// through this one reference.
SocialMgr& social() {
    return SocialMgr::getInstance();
}

// The lists.

void requestLists() {
    constexpr int socialData = 4;
    // Nothing is returned here. A script reads the lists afterwards with the getters below, which
    // show whatever the manager holds at that moment.
    World::getInstance().SendRoleInitState(socialData);
}

// 0 means friends, 1 the black list, and every other number the enemies, so a wrong number isn't
// reported but gives the enemies. The ids are returned by reference, not copied.
const std::vector<int64_t>& getOrder(int list) {
    enum { friends, blackList };
    if (list == friends) return social().getFriends().order;
    return list == blackList ? social().getBlackList().order : social().getFoes().order;
}

// Pages count from 1. Places beyond the end of the list have the id 0.
std::optional<lua::List> getPage(int page, int size, int list) {
    // Bounds the work of one call: a script that asks for a million places gets 10000 entries.
    constexpr int largestPage = 10000;
    const std::vector<int64_t>& ids = getOrder(list);
    // Calculated in 64 bits, as a large page times a large size wouldn't fit an int. Page 3 of
    // size 20 starts at place 40.
    const int64_t first = (int64_t{page} - 1) * size;
    // An empty list or a page below 1 gives no list at all: page 0 of size 20 would start at -20.
    if (ids.empty() || first < 0) return {};
    lua::List entries;
    // A page is filled up to its full size. With 25 ids, page 2 of size 20 holds the ids at places
    // 20 to 24 and then 15 entries with the id 0, so a script must stop at 0 and not rely on the
    // length.
    for (int i = 0; i < std::min(size, largestPage); ++i)
        entries.emplace_back(lua::Record{{"PlayerID", lua::orDefault(elementAt(ids, first + i))}});
    return entries;
}

// The fields common to friends, the black list and enemies; a field added here appears in all
// three.
lua::Record describeRole(const SocialRole& role) {
    return {{"Name", role.name},     {"RoleID", role.roleId},       {"Level", role.level},
            {"Online", role.online}, {"ClassType", role.classType}, {"iPower", role.power}};
}

// An id that isn't among the friends gives no record. Only friends carry a guild name, added
// behind the common fields.
std::optional<lua::Record> getFriend(int64_t roleId) {
    return recordOf(social().getFriends().find(roleId), [](const tagFriendInfo_& role) {
        lua::Record record = describeRole(role);
        record.emplace_back("GuildName", role.guildName);
        return record;
    });
}

std::optional<lua::Record> getBlackListed(int64_t roleId) {
    return recordOf(social().getBlackList().find(roleId), describeRole);
}

std::optional<lua::Record> getFoe(int64_t roleId) {
    return recordOf(social().getFoes().find(roleId), describeRole);
}

// Those who ask to become a friend, the oldest first.

lua::Record getRequest() {
    // With false the request stays in the queue, so a script can ask repeatedly and sees the same
    // one until it is answered. Without a request the record has the id 0 and an empty name.
    const AddFriendAsk& request = lua::orDefault(social().GetAskFiendData(false));
    return {{"RoleID", request.roleId}, {"RoleName", request.name}};
}

// The script passes no id: the answer goes to the request at the front, the one getRequest shows.
void answerRequest(lua::Flag agrees) {
    if (const AddFriendAsk* request = social().GetAskFiendData(false))
        social().onAllowFriend(request->roleId, agrees);
    // Takes the request out of the queue, which brings the next one to the front. This must come
    // after the answer, since request points at the queue's own entry.
    social().GetAskFiendData(true);
}

// Entries with ofManager bind a method of the manager directly, while lua::native wraps the
// functions above, which reshape arguments or results.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Social_GetFriendDataFromServer", lua::native<requestLists>},
    {"Social_GetContinuitiesRoleID", lua::native<getPage>},
    {"Social_GetFriendDataWithID", lua::native<getFriend>},
    {"Social_GetBlackDataWithID", lua::native<getBlackListed>},
    {"Social_GetFoeDataWithID", lua::native<getFoe>},
    {"Social_GetFriendNum", ofManager<&SocialMgr::get_friend_num>},
    {"Social_GetBlackNum", ofManager<&SocialMgr::get_black_num>},
    {"Social_GetFoeNum", ofManager<&SocialMgr::get_Foe_num>},
    {"Social_GetFriendOnlineNum", ofManager<&SocialMgr::get_friendOnLine_num>},
    {"Social_GetBlackOnlineNum", ofManager<&SocialMgr::get_blackOnline_num>},
    {"Social_GetFoeOnlineNum", ofManager<&SocialMgr::get_FoeOnline_num>},

    {"Social_AddFriend", ofManager<&SocialMgr::onAddFriend>},
    {"Social_DelFriend", ofManager<&SocialMgr::onDelFriend>},
    {"Social_AddBlack", ofManager<&SocialMgr::onAddBlack>},
    {"Social_DelBlack", ofManager<&SocialMgr::onDelBlack>},
    {"Social_DelFoe", ofManager<&SocialMgr::onDelFoe>},
    {"Social_GetAskData", lua::native<getRequest>},
    {"Social_AddFriendResult", lua::native<answerRequest>},
};

}  // namespace

void registerFriendFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
