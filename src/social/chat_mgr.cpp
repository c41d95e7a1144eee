#include "social/chat_mgr.h"

ChatMgr& ChatMgr::getInstance() {
    static auto* instance = new ChatMgr;
    return *instance;
}

void ChatMgr::DoLuaAddTempMsg(const std::string& text, const engine::Color3&, const engine::Color3&, int,
                              int) {
    m_waiting.emplace_back().text = text;
}
void ChatMgr::addTipLine(const std::string& text) {
    DoLuaAddTempMsg(text, {214, 193, 155}, {255, 0, 0}, 2, SEND_CHANNEL_SYSTEM);
}
void ChatMgr::DelWndRecordFrame(QXLayer*) {}
