/*
 * Keeps a fixed set of chat lines and reuses them instead of creating new ones. GetNormalItem
 * hands out the line at the front of m_lines, and once it is filled, UpdateNodeFrame stacks the
 * lines whose id is above 0. The pinned line works likewise in a holder of its own: GetSpecialItem
 * stores the time, and UpdateSpecialNodeFrame, called after the filling, places the line and
 * starts the countdown.
 */
#include "social/qx_main_chat_board_ui.h"

#include <algorithm>

#include "engine/actions.h"
#include "engine/clipping.h"
#include "social/chat_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

using namespace engine;

// Hides a line, and moves it off the board so that it takes no touches.
static void putAway(ChatNode& line) {
    line.SetNodeID(-1);
    line.setPosition(0, -1000);
    line.setVisible(false);
}

bool QXMainChatBoardUI::init(const Size& size, int lineCount) {
    constexpr int usualLines = 5, mostLines = 200;
    if (size.width > 0 && size.height > 0) m_size = size;
    setAnchorPoint({0, 0});
    setContentSize(size);
    const Vec2 middle = Vec2(m_size) / 2;

    QXUISprite* shape = QXUISprite::create("6000100131");
    shape->setSize(m_size);
    shape->setOpacity(0);
    ClippingNode* clip = ClippingNode::create(shape);
    clip->setPosition(middle);
    addChild(clip, 2, 1);

    m_holder = Node::create();
    // Undoes the clip's offset to the middle, so that lines are placed from the panel's lower left
    // corner.
    m_holder->setPosition(-middle);
    clip->addChild(m_holder, 0);
    for (int i = 0; i < (lineCount > 0 ? std::min(lineCount, mostLines) : usualLines); ++i) {
        // The ids run from 0 downwards: UpdateNodeFrame takes such lines for empty ones and skips
        // them.
        m_lines.push_back(addLine(*m_holder, -i));
    }

    Node* specialHolder = Node::create();
    specialHolder->setPosition(-middle);
    clip->addChild(specialHolder, 1);
    m_special = addLine(*specialHolder, -1);
    m_special->setOpacityReachesChildren(true);
    m_special->SetFullBackFrame(true);
    m_special->setVisible(false);
    return true;
}

ChatNode* QXMainChatBoardUI::addLine(Node& holder, int id) {
    ChatNode* line = ChatNode::create(m_size.width, id);
    line->setPosition(0, -2000);
    line->SetOwnerHandle(RegisterHandle());
    holder.addChild(line, 10);
    return line;
}

void QXMainChatBoardUI::ReleaseAllItem() {
    for (ChatNode* line : m_lines) putAway(*line);
    // Otherwise a running fade would go on working on the hidden line.
    m_special->stopAllActions();
    putAway(*m_special);
}

// The usual lines.

ChatNode* QXMainChatBoardUI::GetNormalItem() {
    std::rotate(m_lines.begin(), m_lines.begin() + 1, m_lines.end());
    return m_lines.back();
}

void QXMainChatBoardUI::DelItem(int id) {
    auto found =
        std::find_if(m_lines.begin(), m_lines.end(), [&](auto* line) { return line->GetNodeID() == id; });
    if (found == m_lines.end()) return;
    (*found)->SetNodeID(-id);
    (*found)->setVisible(false);
    // The line goes to the end and the others keep their order; they close the gap on the board at
    // the next UpdateNodeFrame.
    std::rotate(found, found + 1, m_lines.end());
}

// Few lines hang from the top of the panel; of too many, the oldest are cut off there.
void QXMainChatBoardUI::UpdateNodeFrame() {
    int total = 0;
    for (auto line = m_lines.rbegin(); line != m_lines.rend(); ++line) {
        if ((*line)->GetNodeID() <= 0) continue;
        (*line)->setPosition(0, total);
        (*line)->setVisible(true);
        total = static_cast<int>(total + (*line)->getContentSize().height);
    }
    // In a panel 100 high, lines of 60 put the holder at 40 - 50 = -10, so that their top meets
    // the panel's; lines of 130 leave it at -50, and the upper 30 are clipped.
    m_holder->setPositionY(std::max(m_size.height - total, 0.f) - m_size.height / 2);
}

// The pinned line.

int QXMainChatBoardUI::countRows(const s_receive_chat_info& line) const {
    ChatNode* trial = ChatNode::create(m_size.width, 0);
    trial->SetNormalStyleData(&line, 0, true);
    return trial->countRows();
}

ChatNode* QXMainChatBoardUI::GetSpecialItem(int milliseconds) {
    m_specialSeconds = milliseconds / 1000.f;
    return m_special;
}

void QXMainChatBoardUI::UpdateSpecialNodeFrame() {
    if (m_special->GetNodeID() == 0) return putAway(*m_special);
    if (m_specialSeconds <= 0) return;
    // The countdown of an earlier pinned text would otherwise hide this one too soon. Its fade may
    // also have left the opacity below 255, hence the reset below.
    m_special->stopAllActions();
    m_special->setPositionY(m_size.height - m_special->getContentSize().height);
    m_special->setVisible(true);
    m_special->setOpacity(255);
    m_special->runAction(Sequence::create(
        {Delay::create(m_specialSeconds), FadeTo::out(1), Call::create([this] { SpecialShowOver(); })}));
}

void QXMainChatBoardUI::SpecialShowOver() {
    putAway(*m_special);
}
