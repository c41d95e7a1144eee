// Timers of a window, which is named by the handle of any of its widgets.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/qx_layer.h"

namespace {

int add(QXLayer& window, int id, float interval, const std::string& function) {
    return CppLua::getInstance().RegistTimeEvent(&window, function, interval, id, 0, 0);
}

int addCounted(QXLayer& window, int id, float interval, const std::string& function, unsigned node,
               int count) {
    return CppLua::getInstance().RegistTimeEvent(&window, function, interval, id, node, count);
}

int addNameless(QXLayer& window, float interval, const std::string& function) {
    return CppLua::getInstance().RegistTimeEvent(&window, function, interval, 0, 0, 0);
}

bool removeWithId(QXLayer& window, int id) {
    CppLua::getInstance().UnRegistTimeWithID(&window, id);
    return true;
}

bool removeWithNode(QXLayer& window, lua::Whole node) {
    CppLua::getInstance().UnRegistTimeWithNode(&window, node);
    return true;
}

bool removeWithFunction(QXLayer& window, const std::string& function) {
    CppLua::getInstance().UnRegistTimeEvent(&window, function);
    return true;
}

bool removeWithFunctionThird(QXLayer& window, int, const std::string& function) {
    return removeWithFunction(window, function);
}

void removeAll(QXLayer& window) {
    CppLua::getInstance().UnRegistTimeWithLayer(&window);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"WndAddTimer", lua::native<add>},
    {"WndAddTimerEX", lua::native<addCounted>},
    {"WndAddTimerBrief", lua::native<addNameless>},
    {"WndDelTimer", lua::native<removeWithId>},
    {"WndDelTimerWithNode", lua::native<removeWithNode>},
    {"WndDelTimerWithLua", lua::native<removeWithFunction>},
    {"WndDelTimerWithEX", lua::native<removeWithFunctionThird>},
    {"WndDelAllTimer", lua::native<removeAll>},
};

}  // namespace

void registerTimerFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
