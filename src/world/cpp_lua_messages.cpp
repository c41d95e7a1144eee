// Messages between the server's scripts and those of the windows.
#include "base/fields.h"
#include "engine/log.h"
#include "lua/script.h"
#include "proto/Game_Other.pb.h"
#include "role/role_manager.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/tips.h"
#include "widgets/qx_layer.h"
#include "world/common.h"
#include "world/world.h"

namespace {

// What isn't meant for a window.
constexpr std::string_view deathEffect = "deathbody_explode";
constexpr std::string_view ghost = "set_ghost";
constexpr std::string_view code = "脚本表单";

// A dialog's layout follows the parameter.
constexpr std::string_view layoutMark = "#NPCTalkUI={";

int64_t now() {
    return time(nullptr);
}

// With id 0 and no player the result stays 0, and the message is sent with that.
int64_t idOrPlayer(int64_t id) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    return id != 0 || !player ? id : player->getID();
}

void setGhost(const std::string& state) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (player && (state == "open" || state == "close")) player->SetBuffGhost(state == "open");
}

}  // namespace

// The queue is emptied before the handler starts, so nothing left from an earlier visit is run in
// the new world.
void CppLua::MsgRegister() {
    m_waitingMessages.clear();
    m_messageHandlers.start(this, {{ID_COMMAND_Other_C_LuaMessage, &CppLua::ReceiveLuaMessage}});
}

void CppLua::MsgUnregister() {
    m_messageHandlers.stop();
    m_waitingMessages.clear();
}

// A message goes through the queue even when the windows are ready, so it can't overtake those
// that wait. The copy outlives this call, and InitUI runs what has waited.
void CppLua::ReceiveLuaMessage(const SIS_Other_LuaMessage& message) {
    m_waitingMessages.push_back(std::make_shared<SIS_Other_LuaMessage>(message));
    if (World::getInstance().IsInitLuaLayerOK()) DoSaveLuaMsg();
}

// The messages are taken one at a time: one of them may close the world, which empties the queue.
void CppLua::DoSaveLuaMsg() {
    while (!m_waitingMessages.empty()) {
        // The pointer is copied and popped before the message is run: the content stays alive if
        // the queue is cleared meanwhile, and a nested call doesn't run the same message again.
        const auto message = m_waitingMessages.front();
        m_waitingMessages.pop_front();
        DoLuaMessage(*message);
    }
}

void CppLua::DoLuaMessage(const SIS_Other_LuaMessage& message) {
    const std::string& file = message.str_filename();
    const std::string& function = message.str_funname();
    // Here the fields mean something else: the function is the monster's id, the parameter the
    // effect, and the remark holds the rest for setDeathEffect, as in DoMonsterDeadMsg.
    if (file == deathEffect) {
        base::Fields fields(message.str_remark(), "#");
        return world::setDeathEffect(atoll(function.c_str()), message.str_parameter(), fields);
    }
    if (file == ghost) return setGhost(function);
    if (file == code) {
        LuaControl::GetInstance()->DoLuaDataInfo(function);
        return;
    }

    const int64_t start = now();
    // "Shop.Refresh" belongs to the window "Shop"; a function without a dot belongs to the window
    // named like the file.
    const size_t dot = function.find('.');
    const std::string window = dot == std::string::npos ? file : function.substr(0, dot);
    std::string argument = message.str_parameter(), layout;
    // "hi#NPCTalkUI={3}" gives the layout "3" and the argument "hi". Without the closing brace the
    // layout stays empty, but the argument is cut at the mark all the same.
    if (const size_t mark = argument.find(layoutMark); mark != std::string::npos) {
        const size_t begin = mark + layoutMark.size(), end = argument.find('}', begin);
        if (end != std::string::npos) layout = argument.substr(begin, end - begin);
        argument.resize(mark);
    }

    if (message.str_remark() == "open") {
        // An answer that comes again replaces its own window, and is still about the same person.
        const QXLayer* replaced = GetUsedLayer(window);
        // Ids that SndLuaNpcMsg left and no window has used win over the old window's, which must
        // be read before that window is deleted.
        if (replaced && m_npcTypeId == 0 && m_npcId == 0) {
            m_npcTypeId = replaced->GetNPCTypeID();
            m_npcId = replaced->GetNPCID();
        }
        World::getInstance().DoDeleteLayer(file);
        LuaControl::GetInstance()->ToExeFile("Script/" + file + ".lua");
        const int npcTypeId = LuaControl::GetInstance()->CallFunc(window + ".GetLimitNPCID", "");
        // A limit below 1 admits all NPCs. Otherwise the type must match: a limit of 120 with a
        // type of 0 opens nothing, and the ids stay for a later window.
        if (npcTypeId >= 1 && static_cast<uint32_t>(npcTypeId) != m_npcTypeId) return;
        if (!file.empty()) openWindowForServer(message, window, argument, layout);
    } else if (message.str_remark() == "close") {
        G_CloseLuaFile(window);
    } else {
        QXLayer* layer = GetUsedLayer(window);
        // An open window gets its new layout before the function runs; the function is called even
        // when the window isn't open.
        if (layer && !layout.empty()) {
            layer->SetNpcUISet(layout);
            layer->CreateNPCUI();
        }
        LuaControl::GetInstance()->CallFunc(function, "%s%s", argument, message.str_remark());
    }
    if (!m_showsTimes) return;
    showTip(engine::format("SendTime: %lld, OpenTime: %lld", static_cast<long long>(now() - m_lastSendTime),
                           static_cast<long long>(now() - start)));
}

void CppLua::openWindowForServer(const SIS_Other_LuaMessage& message, const std::string& window,
                                 const std::string& argument, const std::string& layout) {
    script_luac* script = LuaControl::GetInstance();
    const engine::Ref<QXLayer> layer = openScriptWindow(window);
    // The NPC that was talked to is passed to one window only, and only when its id and its type are known.
    const bool known = m_npcTypeId != 0 && m_npcId != 0;
    // Taking the ids sets them to 0, so the next window can't inherit them. If one of the two is
    // 0, neither is taken and the window gets 0 for both.
    const uint32_t typeId = known ? std::exchange(m_npcTypeId, 0) : 0;
    const uint32_t id = known ? std::exchange(m_npcId, 0) : 0;
    // Set before the window's function runs, so that it can read them, and also when they are 0,
    // lest it sees the NPC of an earlier window.
    script->CallFunc("QX_setCurLuaGlobal", "%s%i", "NPCTYPEID", typeId);
    script->CallFunc("QX_setCurLuaGlobal", "%s%i", "NPCID", id);
    if (known) layer->SetNPCTypeIDAndID(typeId, id);
    layer->SetNpcUISet(layout);
    script->CallFunc(message.str_funname(), "%s%s", argument, message.str_remark());
    layer->CreateNPCUI();
    OpenShowLayer(window);
}

void CppLua::SndLuaMessage(int64_t roleId, const std::string& file, const std::string& function, bool isLink,
                           bool isInput, const std::string& parameter, const std::string& remark) {
    SetTouchNPCTime();
    SI_Other_LuaMessage message;
    message.set_n64_roleid(idOrPlayer(roleId));
    message.set_str_filename(file);
    message.set_str_funname(function);
    message.set_str_remark(remark);
    message.set_str_parameter(parameter);
    message.set_command_type(isInput ? 2 : isLink ? 1 : 0);
    net::send(ID_COMMAND_Other_C_LuaMessage, message);
}

void CppLua::SndLuaNpcMsg(int64_t roleId, uint32_t npcTypeId, uint32_t npcId) {
    SetTouchNPCTime();
    // Kept until openWindowForServer hands them to a window; a second talk before that replaces
    // them.
    m_npcTypeId = npcTypeId;
    m_npcId = npcId;
    SIC_Other_LuaNPC message;
    message.set_dw_roleid(idOrPlayer(roleId));
    message.set_dw_npctypeid(npcTypeId);
    message.set_dw_npcid(npcId);
    net::send(ID_COMMAND_Other_C_LuaNPC, message);
}

void CppLua::SetTouchNPCTime() {
    m_lastSendTime = now();
}

int64_t CppLua::GetTouchNPCTime() const {
    return now() - m_lastSendTime;
}
