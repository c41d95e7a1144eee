/*
 * Makes the text beside the box part of it for touches and passes the player's changes on to a
 * script. init has to run before a change can be heard, since it sets the callback through which
 * selectedEvent is reached.
 */
#include "widgets/controls/qx_normal_check_box.h"

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/touch_finger.h"

bool QXNormalCheckBox::init() {
    if (!CheckBox::init()) return false;
    setSelectCallback({this, &QXNormalCheckBox::selectedEvent});
    return true;
}

void QXNormalCheckBox::SetText(const std::string& text, int fontSize, const engine::Color3& color) {
    SetFontSizeAndColor(fontSize, color);
    SetString(text);
}

bool QXNormalCheckBox::isHit(const engine::Vec2& world) const {
    return CheckBox::isHit(world) || isOnTextOrLink(world);
}

bool QXNormalCheckBox::onTouchBegan(const engine::Touch& touch) {
    if (!CheckBox::onTouchBegan(touch)) return false;
    if (isSwallowsTouches()) widgets::showTouchFinger(true);
    return true;
}

void QXNormalCheckBox::selectedEvent(engine::CheckBox*, Event event) {
    // Without a script's function the change is silent, too, as the sound follows the call.
    if (m_clickLua.empty()) return;
    LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui%i", getThisHandleID(),
                                        event == Event::selected ? 1 : 0);
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
}
