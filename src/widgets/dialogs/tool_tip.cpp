/*
 * Shows one notice at a time on a node that is built once and moves from scene to scene. A pushed
 * text goes to the chat while the game state is world, and otherwise to the floating notice, where
 * a timer on the node counts the seconds down and then takes it off the scene.
 */
#include "widgets/dialogs/tool_tip.h"

#include "engine/main_loop.h"
#include "engine/view.h"
#include "net/client_state.h"
#include "widgets/game.h"
#include "widgets/scene_order.h"
#include "widgets/texts/qx_rich_text.h"

using engine::Vec2;

ToolTip& ToolTip::getInstance() {
    static auto* instance = new ToolTip;
    return *instance;
}

ToolTip::ToolTip() : m_root(engine::Node::create()) {
    m_back = QXUISprite::create("6000100125");
    m_root->addChild(m_back);
    const int width = static_cast<int>(engine::View::getInstance().getWindowSize().width);
    m_text = QxRichText::create({}, 24, width);
    m_text->SetLimitLenth(false);
    m_text->SetDir(1, 1);
    m_root->addChild(m_text, 1);
}

void ToolTip::push(const std::string& text, int seconds) {
    if (ClientState::getInstance().m_nGameState == GameState::world) {
        widgets::game().showTipInChat(text);
    } else {
        getInstance().show(text, seconds);
    }
}

void ToolTip::show(const std::string& text, int seconds) {
    engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene();
    // Without a running scene the text is dropped, not kept for later.
    if (!scene) return;
    m_text->setString(text);
    m_timeLeft = static_cast<float>(seconds);
    UpdateCenter();
    // In the same scene the new text and time are enough, as the timer goes on counting.
    if (m_root->getParent() == scene) return;
    hide();
    scene->addChild(m_root, SceneOrder::toolTip);
    m_root->startTimer({this, &ToolTip::UpdateWait});
}

void ToolTip::hide() {
    m_root->removeFromParent();
}

void ToolTip::UpdateWait(float seconds) {
    m_timeLeft -= seconds;
    // With 2 seconds and steps of 0.5, the fourth step leaves 0 and the fifth hides the notice.
    if (m_timeLeft < 0) hide();
}

void ToolTip::UpdateCenter() {
    m_root->setPosition(Vec2(engine::View::getInstance().getWindowSize()) / 2);
}

void ToolTip::SetPicData(const sToolTipPicData* look) {
    if (look) m_back->loadPIR(look->backPicture);
}

void ToolTip::SetWebNode(engine::Node* node) {
    m_webNode = node;
    if (node) m_webPosition = node->getPosition();
}

void ToolTip::MoveOutWebNode(int mode) {
    constexpr float outOfSight = 3000;
    // Measured from the remembered place, so moving it out twice doesn't add up to 6000.
    if (m_webNode) m_webNode->setPosition(m_webPosition + Vec2(0, mode == 1 ? outOfSight : 0));
}
