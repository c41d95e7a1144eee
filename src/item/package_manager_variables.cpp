// Custom variables of items and of the role, and new serials.
#include "base/clock.h"
#include "item/package_manager.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "role/role_manager.h"
#include "widgets/cpp_lua.h"

namespace {

// The variable with this key carries the hue of its item as a number.
constexpr const char* dyeKey = "talvo_color_change";

stCustomVar readVariable(const st_custom_var& variable) {
    return {variable.sz_key(), variable.dw_value(), variable.sz_value(), variable.clear_type()};
}

}  // namespace

void PackageManager::onItemCustomVarLoad(const SIS_item_Custom_var_Load& message) {
    // The variables are kept by serial even if the item itself isn't known. Loading replaces a
    // variable whole, including its clear type, unlike updateItemVar.
    CustomVars& variables = m_mapCustomVar[message.item_id()];
    ItemDataInfo* item = getItemWith64(message.item_id());
    for (const st_custom_var& variable : message.var_list_()) {
        variables[variable.sz_key()] = readVariable(variable);
        if (item && variable.sz_key() == dyeKey) dye(*item, static_cast<int>(variable.dw_value()));
    }
}

void PackageManager::onItemCustomVarUpdate(const SIS_Custom_Var_Update& message) {
    const st_custom_var& variable = message.var_();
    // The field that is present tells the owner. The item's serial is asked first, and a variable
    // with neither field is ignored.
    if (variable.has_itemserial_id()) {
        updateItemVar(variable);
    } else if (variable.has_role_id()) {
        updateRoleVar(variable);
    }
}

// A variable keeps the clear type with which it came first.
void PackageManager::updateItemVar(const st_custom_var& variable) {
    CustomVars& variables = m_mapCustomVar[variable.itemserial_id()];
    // Adds the variable only if its key is new; the two lines below then write the values in
    // either case. If one is kept with clear type 1 and an update brings value 7 with clear type
    // 2, it ends with 7 and 1.
    stCustomVar& kept = variables.try_emplace(variable.sz_key(), readVariable(variable)).first->second;
    kept.dw_value = variable.dw_value();
    kept.sz_value = variable.sz_value();

    ItemDataInfo* item = getItemWith64(variable.itemserial_id());
    if (!item) return;
    item->m_nCustomVarTime = static_cast<int>(getCurSysTime());
    if (variable.sz_key() == dyeKey) dye(*item, static_cast<int>(variable.dw_value()));
}

void PackageManager::updateRoleVar(const st_custom_var& variable) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // Only the local player's own variables are kept.
    if (!player || player->getID() != variable.role_id()) return;
    m_roleCustomVars[variable.sz_key()] = readVariable(variable);
    if (variable.sz_key() == "change_footprint") player->DoMyFootPrintMsg(variable.sz_value());
    if (variable.sz_key() == "small_head_id") player->DoMyHeadMsg(variable.sz_value());
}

void PackageManager::dye(ItemDataInfo& item, int hue) {
    item.m_nHue = hue;
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // The hue is stored wherever the item lies, but the figure changes only for an item worn in
    // one of the two sets.
    if (player && (item.m_eConType == EICT_Equip || item.m_eConType == EICT_Equip2)) {
        player->UpdateMyPlayerEquipHue(getEquipTypeData(item.m_dwTypeId).PosIndex);
    }
}

void PackageManager::onChangeOldItemID(const game::SIS_update_item_new_id& message) {
    const int64_t oldSerial = message.old_id(), newSerial = message.new_id();
    if (oldSerial < 1 || newSerial < 1) return;
    m_mapNewSerial[oldSerial] = newSerial;
    // The item must be looked up before its serial changes, while the old one still finds it.
    ItemDataInfo* item = getItemWith64(oldSerial);
    if (item) item->m_n64Serial = newSerial;
    // The variables are copied under the new serial, so that later lookups by it find them.
    if (const CustomVars* variables = findServersVariables(oldSerial)) m_mapCustomVar[newSerial] = *variables;
    CppLua::getInstance().UpdateAllItemNodeNewID(oldSerial, newSerial);
    // Equipment outside the bag also needs the equipment display brought up to date.
    if (item && item->isEquipment() && item->m_eConType != EICT_Bag) UpdateLuaEquip(0);
}
