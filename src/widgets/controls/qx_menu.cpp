/*
 * A grid of buttons sits on a frame, and adding or deleting one lays the grid out again and fits
 * the frame to it. Since scripts may remove or move buttons, the list holds pointers that are
 * checked at each use instead of owning them. A button's release plays a sound, calls the click
 * function and hides the menu; a touch beside it calls the hide function instead.
 */
#include "widgets/controls/qx_menu.h"

#include <algorithm>
#include <cmath>

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/touch_finger.h"

using engine::Size;
using widgets::sizeOf;

bool QXMenu::init(const std::string& frame, int columns, const std::string& clickFunction) {
    if (!Node::init()) return false;
    m_clickLua = clickFunction;
    // UpdateBtnPos steps by this number and divides by it, so it must not be zero.
    m_columns = std::max(1, columns);
    setContentSize({100, 100});
    m_frame = QXLuaScale9Sprite::create();
    // Without a visible frame a picture is still loaded and made transparent, because the frame
    // carries the buttons and decides which touches are inside.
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
    // A script may move the button elsewhere, where it outlives the menu, or close the menu on a click.
    button->setTouchCallback(
        [pointer = WidgetPointer(this)](engine::Control* sender, engine::TouchEvent event) {
            // The reference keeps the menu alive until the handler returns, which still hides it
            // after the script's call.
            if (const engine::Ref<QXMenu> menu = static_cast<QXMenu*>(pointer.get()))
                menu->MenuBtnClickEvent(sender, event);
        });
    m_frame->addChild(button, 0, tag);
    // Only pointers to buttons that are gone are dropped. One that was moved elsewhere stays
    // listed and counts again if it returns to the frame.
    std::erase_if(m_buttons, [](const WidgetPointer& other) { return !other.get(); });
    m_buttons.emplace_back(button);
    UpdateBtnPos();
    return button;
}

std::vector<QXNormalButton*> QXMenu::getButtons() const {
    std::vector<QXNormalButton*> buttons;
    for (const WidgetPointer& pointer : m_buttons) {
        auto* button = static_cast<QXNormalButton*>(pointer.get());
        if (button && button->getParent() == m_frame) buttons.push_back(button);
    }
    return buttons;
}

QXNormalButton* QXMenu::GetMenuBtn(int tag) const {
    for (QXNormalButton* button : getButtons()) {
        if (button->getTag() == tag) return button;
    }
    return nullptr;
}

void QXMenu::DelMenuBtn(int tag) {
    // Leaving the frame is enough for getButtons to pass it over; the new layout then closes the
    // gap.
    if (QXNormalButton* button = GetMenuBtn(tag)) button->removeFromParent();
    UpdateBtnPos();
}

void QXMenu::SetBtnFontSize(int size) {
    m_fontSize = size;
    for (QXNormalButton* button : getButtons()) button->SetQxBtnFontSize(size);
}

void QXMenu::SetDistance(int top, int left, int bottom, int right, int columnGap, int rowGap) {
    m_distance = {top, left, bottom, right, columnGap, rowGap};
}

void QXMenu::UpdateBtnPos() {
    const std::vector<QXNormalButton*> buttons = getButtons();
    // Without buttons the menu keeps its last size.
    if (buttons.empty()) return;
    const size_t columns = m_columns;
    // The first row alone sets the width, and the first button of each row sets that row's share
    // of the height.
    int width = m_distance.left + m_distance.right;
    for (size_t i = 0; i < std::min(columns, buttons.size()); ++i) {
        width = static_cast<int>(width + sizeOf(*buttons[i]).width) + (i > 0 ? m_distance.columnGap : 0);
    }
    int height = m_distance.top + m_distance.bottom;
    for (size_t i = 0; i < buttons.size(); i += columns) {
        height = static_cast<int>(height + sizeOf(*buttons[i]).height) + (i > 0 ? m_distance.rowGap : 0);
    }
    const Size whole{static_cast<float>(width), static_cast<float>(height)};
    setContentSize(whole);
    m_frame->setSize(whole);

    // Heights count upwards, so the rows start at the top and go down. Three buttons of 100 by 40
    // in two columns, with margins of 5 and gaps of 10, make a menu of 220 by 100 with centres at
    // (55, 75), (165, 75) and (55, 25).
    int x = m_distance.left, top = height - m_distance.top;
    for (size_t i = 0; i < buttons.size(); ++i) {
        const Size size = sizeOf(*buttons[i]);
        buttons[i]->setPosition(std::trunc(x + size.width / 2), std::trunc(top - size.height / 2));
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
    // Comes last, so the menu ends up hidden even if the function showed it again.
    setVisible(false);
}

bool QXMenu::onTouchBegan(const engine::Touch& touch) {
    if (!isShown()) return false;
    // Without touch-through each touch is claimed while the menu is shown, so a tap beside it
    // reaches nothing below and hides the menu once it is lifted.
    if (!m_touchThrough || isInside(touch)) return true;
    widgets::showTouchFinger(true);
    hideUnused();
    return false;
}

void QXMenu::onTouchEnded(const engine::Touch& touch) {
    // A menu that was hidden during the touch isn't reported to the hide function again.
    if (isVisible() && !isInside(touch)) hideUnused();
}

void QXMenu::hideUnused() {
    if (!m_hideLua.empty()) LuaControl::GetInstance()->CallFunc(m_hideLua, "%ui", getThisHandleID());
    setVisible(false);
}
