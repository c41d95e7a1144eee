// Tells the scripts' windows what happened in the game. A window listens with one function for each event:
//
//     raiseLuaEvent(LuaEvent::UPDATE_TEAM_LIST, "%s%i%i", "UpdateMember", 3, 4);
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "lua/script.h"

// The scripts listen to these very names.
namespace LuaEvent {
#define LUA_EVENT(name) inline constexpr char name[] = #name;
// The player, targets and the world.
LUA_EVENT(UPDATE_ROLE_LEVEl)
LUA_EVENT(UPDATE_ROLE_ATTRI)
LUA_EVENT(UPDATE_CHANGE_ARRIBUTE)
LUA_EVENT(UPDATE_FaceAct)
LUA_EVENT(PLAYER_FaceChange)
LUA_EVENT(UPDATE_SelectRoleHead_Show)
LUA_EVENT(UPDATE_SelectRoleHead_HP)
LUA_EVENT(UPDATE_SelectRoleHead_Buff)
LUA_EVENT(UPDATE_MY_Buff)
LUA_EVENT(UPDATE_AnyRoleHead_HP)
LUA_EVENT(UPDATE_MYHead_HP)
LUA_EVENT(UPDATE_MonsetList)
LUA_EVENT(UPDATE_ModeChange_MsgEvent)
LUA_EVENT(UPDATE_NEW_EQUIP_TIP)
LUA_EVENT(UPDATE_EQUIP_VIEW_TOGETHER)
LUA_EVENT(UPDATE_MAPPOS)
LUA_EVENT(UPDATE_DELAYTIME)
LUA_EVENT(UPDATE_IEC_MSG)
LUA_EVENT(UPDATE_WMSG_MSG)
// The team.
LUA_EVENT(UPDATE_TEAM_LIST)
LUA_EVENT(UPDATE_TEAM_STATE)
LUA_EVENT(UPDATE_TEAM_LEADER)
LUA_EVENT(UPDATE_NEARTEAM_INFO)
LUA_EVENT(UPDATE_TEAM_APPLYINFO)
// Skills and automatic play.
LUA_EVENT(UPDATE_SKILL_UI)
LUA_EVENT(UPDATE_SKILL_CD)
LUA_EVENT(UPDATE_SKILL_PRI)
LUA_EVENT(UPDATE_SKILL_ITEM_COUNT)
LUA_EVENT(UPDATE_SKILL_BUFFSHOW)
LUA_EVENT(UPDATE_SKILL_AUTOFIGHTBTN)
LUA_EVENT(UPDATE_SKILL_SHOW_LIEHUO)
LUA_EVENT(UPDATE_AUTO_PLAY_DATA)
LUA_EVENT(UPDATE_PET_STATE)
// Items and trade.
LUA_EVENT(UPDATE_SHOP)
LUA_EVENT(CHANGE_EQUIP)
LUA_EVENT(UPDATE_HORSE_EVENT)
LUA_EVENT(Consign_UpdateAllItems)
LUA_EVENT(Mall_UpdateAllItem)
LUA_EVENT(Stall_MsgEvent)
LUA_EVENT(Exchange_MsgEvent)
// Friends, chat and mail.
LUA_EVENT(UPDATE_WORD_CHAT)
LUA_EVENT(Friend_NetCallBack)
LUA_EVENT(GET_ENEMY_POSITION)
LUA_EVENT(UPDATE_EmailUI_updateUI)
LUA_EVENT(UPDATE_TITLE_EVENT)
LUA_EVENT(UPDATE_RANK_EVENT)
// The guild and the maps.
LUA_EVENT(Guild_MsgEvent)
LUA_EVENT(Guild_AttackCity)
LUA_EVENT(UPDATE_MAPINFO)
LUA_EVENT(UPDATE_MapUI_AttackCity)
// From everywhere: a red dot on a button, a line for the chat frame.
LUA_EVENT(UPDATE_RED_POINT_TIP)
LUA_EVENT(CHATFRAME_OTHERINFO)
// Known to scripts, and never raised.
LUA_EVENT(RECONNECT_GAME)
LUA_EVENT(UPDATE_TAKE_ITEM_INFO)
LUA_EVENT(AUTO_FIGHT_MSG)
#undef LUA_EVENT
}  // namespace LuaEvent

class LuaEventManage {
public:
    static LuaEventManage& getInstance();
    static void destroyInstance();

    // A listener is the name of a window. A second function for the same event replaces the first.
    void Register(const std::string& listener, const std::string& event, const std::string& function);
    void Unregister(const std::string& listener);

    // Calls back with the function of each listener, in the order of their names. Those are called that were
    // there when it began, whatever changes meanwhile.
    void Dispatch(const std::string& event, const std::function<void(const std::string& function)>& callback);

private:
    using Listeners = std::map<std::string, std::string>;  // functions by listener

    static Listeners& change(std::shared_ptr<Listeners>& listeners);

    static LuaEventManage* m_pLuaEventManage;
    std::map<std::string, std::shared_ptr<Listeners>> m_events;
};

// Calls every function that listens to the event.
template <class... Arguments>
void raiseLuaEvent(const std::string& event, lua::Format<std::type_identity_t<Arguments>...> format,
                   const Arguments&... arguments) {
    LuaEventManage::getInstance().Dispatch(event, [&](const std::string& function) {
        LuaControl::GetInstance()->CallFunc(function, format, arguments...);
    });
}
