// Item slots.
#include "lua/native.h"
#include "lua/ui/ui.h"
#include "widgets/qx_item_node.h"
#include "widgets/qx_layer.h"

namespace {

// The window is looked up from the slot itself, so a script passes only the slot.
void follow(QXItemNode& slot) {
    CppLua& lua = CppLua::getInstance();
    lua.AddListenItemNode(lua.getWindow(&slot), &slot);
}

void callPut(QXItemNode& slot) {
    slot.DoPutLua();
}

// Two of the names lead to callPut, so a script may use either.
constexpr std::initializer_list<LuaEntry> functions = {
    {"P_ItemCtrlAddListen", lua::native<follow>},
    {"ItemCtrlDoPutLua", lua::native<callPut>},
    {"P_ItemCtrlDoPutLua", lua::native<callPut>},
};

}  // namespace

void registerItemSlotFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
