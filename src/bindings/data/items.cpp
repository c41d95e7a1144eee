// The player's containers: their slots in windows, and their items.
#include "base/clock.h"
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "widgets/qx_layer.h"

namespace {

// Slots, and any widget of the window to which they belong.

using Bind = void (CppLua::*)(QXLayer* window, QXItemNode* slot);

template <Bind bind>
void bindSlot(engine::Node& widget, QXItemNode& slot, EItemConType container) {
    CppLua& lua = CppLua::getInstance();
    slot.setConType(container);
    (lua.*bind)(lua.getWindow(&widget), &slot);
}

void bindToBag(engine::Node& widget, QXItemNode& slot) {
    bindSlot<&CppLua::AddBindBagNode>(widget, slot, EICT_Bag);
}

void bindToStorage(engine::Node& widget, QXItemNode& slot) {
    bindSlot<&CppLua::AddBindStoneNode>(widget, slot, EICT_Storage);
}

void bindToEquipment(engine::Node& widget, QXItemNode& slot) {
    bindSlot<&CppLua::AddBindEquipNode>(widget, slot, slot.getBoxID() < 100 ? EICT_Equip : EICT_Equip2);
}

void bindToOtherEquipment(engine::Node& widget, QXItemNode& slot) {
    bindSlot<&CppLua::AddBindOtherEquipNode>(widget, slot, slot.getBoxID() < 100 ? EICT_Equip : EICT_Equip2);
}

void updateMoney() {
    for (int kind = ESV_MONEY; kind < ESV_WEIGHT; ++kind)
        CppLua::getInstance().UpdateNodeShowValue(0, 0, kind);
}

void updateBag() {
    CppLua::getInstance().UpdateBagNode(0);
    CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_BAG);
    updateMoney();
}

void updateStorage() {
    CppLua::getInstance().UpdateListenItemNode();
    CppLua::getInstance().UpdateStoneNode(0);
    CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_STORAGE);
}

constexpr std::initializer_list<LuaEntry> actions = {
    {"Bag_BindBagItemCtrl", lua::native<bindToBag>, "P_ItemCtrlBagBindItem"},
    {"Bag_BindEquipItemCtrl", lua::native<bindToEquipment>, "P_ItemCtrlEquipBindItem"},
    {"Bag_BindOtherEquipCtrl", lua::native<bindToOtherEquipment>},
    {"Storage_BindItem", lua::native<bindToStorage>, "P_StorageSignBindItem"},
    {"Bag_Update", lua::native<updateBag>, "P_BagUpdate"},
    {"Bag_UpdatePlayerCapital", lua::native<updateMoney>, "P_UpdatePlayerCapital"},
    {"Storage_UpdatePage", lua::native<updateStorage>, "P_StorageUpdatePage"},
};

// Items.

lua::Record getCoolDown(unsigned typeId) {
    const int end = CppLua::getInstance().GetItemEndCD(typeId);
    const int left = end < 0 ? 0 : static_cast<int>(static_cast<uint32_t>(end) - getCurSysTime());
    return {{"CurCD", std::max(left, 0)},
            {"ItemCD", PackageManager::getInstance().getItemTypeData(typeId).CD}};
}

constexpr std::initializer_list<LuaEntry> facts = {
    {"Item_GetCD", lua::native<getCoolDown>, "P_ItemTipGetCD"},
};

}  // namespace

void registerItemFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", actions);
    LuaControl::GetInstance()->RegFuncs("QX_DATA", facts);
}
