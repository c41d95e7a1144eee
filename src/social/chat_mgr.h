// The chat. So far it collects the lines that the client writes itself.
#pragma once

#include <deque>
#include <string>

#include "engine/geometry.h"

class ChatMgr {
public:
    static ChatMgr& getInstance();

    // A line that no server sent, such as a notice, for the boards of the chat.
    struct TempMsg {
        std::string text;
        engine::Color3 color;
        engine::Color3 secondColor;
        bool flag = false;
        int kind = 0;
    };
    void DoLuaAddTempMsg(const std::string& text, const engine::Color3& color,
                         const engine::Color3& secondColor, int flag, int kind);
    const std::deque<TempMsg>& getTempMsgs() const { return m_tempMsgs; }

private:
    std::deque<TempMsg> m_tempMsgs;
};
