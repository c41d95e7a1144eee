/*
 * Fetches what can be seen of another player and keeps it for the slots, tips and scripts that
 * show it. A request empties the one shared record and notes the player's id; the answer is
 * accepted only if it carries that id, fills the record with its equipment, and then tells the
 * scripts. A new request therefore replaces the player shown before. The handlers work between
 * init and Destroy.
 */
#include "item/remote_role_state_mgr.h"

#include <algorithm>

#include "base/player_text.h"
#include "config/tables.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "widgets/boards.h"
#include "widgets/dialogs/tips.h"

RemoteRoleStateMgr& RemoteRoleStateMgr::getInstance() {
    static auto* instance = new RemoteRoleStateMgr;
    return *instance;
}

void RemoteRoleStateMgr::init() {
    m_role = {};
    m_handlers.start(
        this, {{ID_COMMAND_Role_GetRoleEquipInfo, &RemoteRoleStateMgr::onServerGetRemoteRoleEquipInfo},
               {ID_COMMAND_Role_RemoteRoleEquipOffline, &RemoteRoleStateMgr::onServerGetRoleInfoFale}});
}

void RemoteRoleStateMgr::Destroy() {
    m_role = {};
    m_handlers.stop();
}

// Some of the shapes that players can take hide them.
static bool isDisguised(int64_t roleId) {
    Role* role = RoleManager::getInstance().findRole(roleId);
    // A player who isn't found, wears no shape or has one without a table row counts as visible,
    // so only a shape marked as not viewable stops the request.
    if (!role || role->GetAvatar() <= 0) return false;
    const auto* shape = ConfigTable::AvatarConfig::s_kInstance.Get(role->GetAvatar());
    return shape && shape->CanBeViewed == 0;
}

void RemoteRoleStateMgr::RefreshRemoteRoleAllInfo(int64_t roleId, const std::string& name) {
    // The id is compared by its low 32 bits, so -1 is turned away as well.
    if (static_cast<uint32_t>(roleId) == UINT32_MAX) return;
    // Refused before the record is emptied, so the last player's data stays.
    if (isDisguised(roleId)) return showTip("该角色目前不可以查看");
    // Taken before the reset, because the caller's name may refer to the record's own, which the
    // next line empties.
    const std::string plainName = base::plainName(name);
    m_role = {};
    m_role.roleId = roleId;
    m_role.name = plainName;
    SIC_Role_C_GetRoleEquipInfo request;
    request.set_dw_roleid(roleId);
    net::send(ID_COMMAND_Role_C_GetRoleEquipInfo, request);
}

void RemoteRoleStateMgr::onServerGetRemoteRoleEquipInfo(const SIC_Role_GetRoleEquipInfo& message) {
    // After asking for one player and then another, the first one's late answer stops here instead
    // of mixing with the second.
    if (message.dw_role_id() != m_role.roleId) return;
    m_role.level = message.level();
    // The record has room for 125 values. A longer list is cut, and a shorter one leaves the
    // remaining values as they were.
    const size_t count = std::min<size_t>(message.att_value_size(), m_role.attributes.size());
    std::copy_n(message.att_value().begin(), count, m_role.attributes.begin());
    m_role.guildName = base::plainName(message.guild_name());
    m_role.power = message.fight_value();

    const st_RoleAvatarAtt& looks = message.avatar();
    m_role.hairModel = static_cast<int16_t>(looks.dw_hairmdlid());
    m_role.hairTexture = static_cast<int16_t>(looks.dw_hairtexid());
    m_role.faceModel = static_cast<int16_t>(looks.dw_facemdlid());
    m_role.faceDetailTexture = static_cast<int16_t>(looks.dw_facedetailtexid());
    m_role.dressModel = static_cast<int16_t>(looks.dw_dressmdlid());
    m_role.sex = static_cast<uint8_t>(looks.dw_sex());
    m_role.classType = static_cast<uint8_t>(looks.dw_class());
    m_role.visualize = static_cast<uint8_t>(looks.dw_visualize());

    // The equipment must be in the record before the event below, since the scripts open the
    // window on hearing it.
    readEquipment(message);
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%i", "OpenQXQXPlayerLookEquip", "", 0);
}

// Slots and tips find the items by their serials as long as they lie here.
void RemoteRoleStateMgr::readEquipment(const SIC_Role_GetRoleEquipInfo& message) {
    PackageManager& items = PackageManager::getInstance();
    for (int i = 0; i < message.equip_list_size(); ++i) {
        ItemDataInfo item;
        items.TranslationEquipData(&message.equip_list(i), item);
        // Both sets share one map, so the second is moved up: index 3 becomes 103. An index that
        // is already in the upper range isn't moved twice.
        if (item.m_eConType == EICT_Equip2 && item.m_n16Index < EquipPos::secondSet) {
            item.m_n16Index += EquipPos::secondSet;
        }
        // Colours match the equipment by position in the list; items past its end get 0.
        item.m_nHue = i < message.equip_changed_color_size() ? message.equip_changed_color(i) : 0;
        // emplace alone would keep an earlier item in the same slot. Erasing first lets the last
        // one win.
        m_role.equipment.erase(item.m_n16Index);
        m_role.equipment.emplace(item.m_n16Index, item);
    }
    // Runs after all slots are settled and hands over the items in the map, not the loop's
    // temporary copies.
    for (auto& [slot, item] : m_role.equipment) items.AddOtherCtrlGoodsData(item.m_n64Serial, &item);
}

void RemoteRoleStateMgr::onServerGetRoleInfoFale() {
    constexpr int isOffline = 178;
    widgets::Boards::getInstance().PlayVerticalMsg(config::text(isOffline));
    showTip(isOffline);
}
