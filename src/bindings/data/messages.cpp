// What a window hears of the game and says to the server's scripts.
#include "base/player_text.h"
#include "base/text.h"
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/records.h"
#include "lua/event_manage.h"
#include "role/role_manager.h"

namespace {

void listen(engine::Node& widget, const std::string& event, const std::string& function) {
    const std::string window = CppLua::getInstance().GetNodeRootInfo(&widget).rootLayerName;
    if (window.empty() || event.empty() || function.empty()) return;
    LuaEventManage::getInstance().Register(window, event, function);
}

bool followValue(engine::Node& widget, unsigned param, unsigned kind) {
    CppLua& lua = CppLua::getInstance();
    return lua.BindNodeShowValue(lua.getWindow(&widget), &widget, param, kind);
}

// File names travel in GBK, and the name of a player or a guild as the server knows it.
void sendToScript(const std::string& file, const std::string& function, const std::string& parameter,
                  const std::string& remark) {
    CppLua::getInstance().SndLuaMessage(0, UTF8ToGBK(file), function, false, false,
                                        base::serverName(parameter), base::serverName(remark));
}

void speakTo(unsigned npcTypeId, unsigned npcId) {
    if (localPlayer()) CppLua::getInstance().SndLuaNpcMsg(0, npcTypeId, npcId);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"P_EventListener", lua::native<listen>},
    {"P_BindTextValue", lua::native<followValue>},
    {"SndLuaMessage", lua::native<sendToScript>},
    {"SndNpcMessage", lua::native<speakTo>},
};

}  // namespace

void registerMessageFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
