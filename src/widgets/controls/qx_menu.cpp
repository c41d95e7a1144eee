#include "widgets/controls/qx_menu.h"

#include <algorithm>
#include <cmath>

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/touch_finger.h"

using engine::Size;

bool QXMenu::init(const std::string& frame, int columns, const std::string& clickFunction) {
    if (!Node::init()) return false;
    m_clickLua = clickFunction;
    m_columns = std::max(1, columns);
    setContentSize({100, 100});
    m_frame = QXLuaScale9Sprite::create();
    m_frame->loadPIR(frame == "0" ? "6000100133" : frame);
    if (frame == "0") m_frame->setOpacity(0);
    m_frame->setAnchorPoint({0, 0});
    m_frame->setSize({100, 100});
    addChild(m_frame, 0);

    auto* listener = engine::TouchListener::create();
    listener->swallows = true;
    listener->began = {this, &QXMenu::onTouchBegan};
    listener->ended = {this, &QXMenu::onTouchEnded};
    addTouchListener(listener);
    return true;
}

// Buttons.

QXNormalButton* QXMenu::AddMenuBtn(const std::string& normal, const std::string& pressed,
                                   const std::string& disabled, const std::string& caption,
                                   const engine::Color3& color, int tag) {
    QXNormalButton* button = QXNormalButton::CreateByPIR(normal, pressed, disabled);
    if (!button) return nullptr;
    button->setRootLayerName(getRootLayerName());
    button->SetQxBtnFontSize(m_fontSize);
    button->setTitleColorN(color);
    button->SetBtnText(caption);
    button->setTouchCallback({this, &QXMenu::MenuBtnClickEvent});
    m_frame->addChild(button, 0, tag);
    m_buttons.push_back(button);
    UpdateBtnPos();
    return button;
}

QXNormalButton* QXMenu::GetMenuBtn(int tag) const {
    auto found = std::find_if(m_buttons.begin(), m_buttons.end(),
                              [tag](const QXNormalButton* button) { return button->getTag() == tag; });
    return found == m_buttons.end() ? nullptr : *found;
}

void QXMenu::DelMenuBtn(int tag) {
    if (QXNormalButton* button = GetMenuBtn(tag)) {
        std::erase(m_buttons, button);
        button->removeFromParent();
    }
    UpdateBtnPos();
}

void QXMenu::SetBtnFontSize(int size) {
    m_fontSize = size;
    for (QXNormalButton* button : m_buttons) button->SetQxBtnFontSize(size);
}

void QXMenu::SetDistance(int top, int left, int bottom, int right, int columnGap, int rowGap) {
    m_distance = {top, left, bottom, right, columnGap, rowGap};
}

// A button whose picture hasn't arrived publishes the size it will have.
static Size sizeOf(const QXNormalButton& button) {
    const Size size = button.getContentSize();
    const bool isKnown = size.width > 0 || size.height > 0 || !button.getUserData();
    return isKnown ? size : *static_cast<const Size*>(button.getUserData());
}

void QXMenu::UpdateBtnPos() {
    if (m_buttons.empty()) return;
    const size_t columns = m_columns;
    int width = m_distance.left + m_distance.right;
    for (size_t i = 0; i < std::min(columns, m_buttons.size()); ++i) {
        width = static_cast<int>(width + sizeOf(*m_buttons[i]).width) + (i > 0 ? m_distance.columnGap : 0);
    }
    int height = m_distance.top + m_distance.bottom;
    for (size_t i = 0; i < m_buttons.size(); i += columns) {
        height = static_cast<int>(height + sizeOf(*m_buttons[i]).height) + (i > 0 ? m_distance.rowGap : 0);
    }
    const Size whole{static_cast<float>(width), static_cast<float>(height)};
    setContentSize(whole);
    m_frame->setSize(whole);

    int x = m_distance.left, top = height - m_distance.top;
    for (size_t i = 0; i < m_buttons.size(); ++i) {
        const Size size = sizeOf(*m_buttons[i]);
        m_buttons[i]->setPosition(std::trunc(x + size.width / 2), std::trunc(top - size.height / 2));
        if ((i + 1) % columns != 0) {
            x = static_cast<int>(x + size.width) + m_distance.columnGap;
        } else {
            x = m_distance.left;
            top = static_cast<int>(top - size.height) - m_distance.rowGap;
        }
    }
}

// Touches.

void QXMenu::MenuBtnClickEvent(engine::Control* sender, engine::TouchEvent event) {
    if (event != engine::TouchEvent::ended) return;
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
    const int handle = static_cast<QXNormalButton*>(sender)->getThisHandleID();
    if (!m_clickLua.empty())
        LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui%i", handle, sender->getTag());
    setVisible(false);
}

bool QXMenu::onTouchBegan(const engine::Touch& touch) {
    if (!isShown()) return false;
    if (!m_touchThrough || isInside(touch)) return true;
    widgets::showTouchFinger(true);
    hideUnused();
    return false;
}

void QXMenu::onTouchEnded(const engine::Touch& touch) {
    if (isVisible() && !isInside(touch)) hideUnused();
}

void QXMenu::hideUnused() {
    if (!m_hideLua.empty()) LuaControl::GetInstance()->CallFunc(m_hideLua, "%ui", getThisHandleID());
    setVisible(false);
}
