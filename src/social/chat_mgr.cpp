#include "social/chat_mgr.h"

static constexpr size_t mostLines = 60;

ChatMgr& ChatMgr::getInstance() {
    static auto* instance = new ChatMgr;
    return *instance;
}

void ChatMgr::DoLuaAddTempMsg(const std::string& text, const engine::Color3& color,
                              const engine::Color3& secondColor, int flag, int kind) {
    if (m_tempMsgs.size() == mostLines) m_tempMsgs.pop_front();
    m_tempMsgs.push_back({text, color, secondColor, flag > 0, kind});
}
