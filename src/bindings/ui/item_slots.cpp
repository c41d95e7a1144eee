// Item slots.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "item/qx_item_node.h"
#include "widgets/qx_layer.h"

namespace {

void follow(QXItemNode& slot) {
    CppLua& lua = CppLua::getInstance();
    lua.AddListenItemNode(lua.getWindow(&slot), &slot);
}

void callPut(QXItemNode& slot) {
    slot.DoPutLua();
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"P_ItemCtrlAddListen", lua::native<follow>},
    {"ItemCtrlDoPutLua", lua::native<callPut>, "P_ItemCtrlDoPutLua"},
};

}  // namespace

void registerItemSlotFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
