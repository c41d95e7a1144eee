// Windows, each named by the handle of any of its widgets.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/qx_layer.h"

namespace {

// Forgotten at once, whatever its animation takes; one that is being opened or closed goes on.
void closeWindow(QXLayer& window) {
    if (window.IsPlayFlash()) return;
    CppLua& lua = CppLua::getInstance();
    const std::string name = window.GetLayerName();
    if (window.getParent() && name.find(',', 1) != std::string::npos) {
        lua.DelNodeInfo(lua.GetNodeRootInfo(window.getParent()).rootLayerID, name, &window);
    }
    lua.ClearNodeValueType(&window);
    lua.DelLayerNode(window.getRootLayerID());
    window.TrueClose();
}

void setCloseFunction(QXLayer& window, const std::string& function) {
    window.SetCloseLua(function);
}

void setEventFunction(engine::Node& widget, int event, const std::string& function) {
    CppLua::getInstance().SetNodeTouchLua(&widget, event, function);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"WndRegistScript", lua::native<setEventFunction>},
    {"WndClose", lua::native<closeWindow>},
    {"WndSetCloseLua", lua::native<setCloseFunction>},
};

}  // namespace

void registerWindowFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
