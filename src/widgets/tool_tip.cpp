/*
 * Passes a notice to the chat while the game state is the world, and otherwise floats it as a
 * label over the running scene. UpdateWait counts the label's time down and takes it off the
 * scene, but the label itself is kept for the next notice.
 */
#include "widgets/tool_tip.h"

#include "engine/main_loop.h"
#include "engine/view.h"
#include "login/client_state.h"
#include "social/chat_mgr.h"

ToolTip& ToolTip::getInstance() {
    static auto* instance = new ToolTip;
    return *instance;
}

void ToolTip::push(const std::string& text, int seconds) {
    if (ClientState::getInstance().m_nGameState == GameState::world) {
        ChatMgr::getInstance().DoLuaAddTempMsg(text, {214, 193, 155}, {255, 0, 0}, 2, 8);
    } else {
        getInstance().show(text, seconds);
    }
}

void ToolTip::show(const std::string& text, int seconds) {
    constexpr int aboveAll = 10004;
    engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene();
    if (!scene) return;
    if (!m_label) m_label = engine::Label::create("", 24);
    m_label->setString(text);
    m_timeLeft = static_cast<float>(seconds);
    UpdateCenter();
    // After a change of scene the label may still hang in the old one, so it moves over; m_label
    // keeps it alive while it has no parent.
    if (m_label->getParent() == scene) return;
    m_label->removeFromParent();
    scene->addChild(m_label, aboveAll);
}

void ToolTip::hide() {
    if (m_label) m_label->removeFromParent();
}

void ToolTip::UpdateWait(float seconds) {
    if (!m_label || !m_label->getParent()) return;
    m_timeLeft -= seconds;
    if (m_timeLeft < 0) hide();
}

void ToolTip::UpdateCenter() {
    if (m_label) m_label->setPosition(engine::Vec2(engine::View::getInstance().getWindowSize()) / 2);
}
