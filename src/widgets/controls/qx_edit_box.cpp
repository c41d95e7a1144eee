/*
 * A timer compares the field's text with the last known one every 0.2 seconds, corrects it to the
 * range if asked, and reports the result, so scripts hear of changes by polling and not with each
 * key.
 */
#include "widgets/controls/qx_edit_box.h"

#include <cstdlib>

#include "lua/script.h"
#include "widgets/cpp_lua.h"

QXEditBox::QXEditBox() {
    CppLua::getInstance().AddEditBox(this);
}

QXEditBox::~QXEditBox() {
    CppLua::getInstance().DelEditBox(this);
}

void QXEditBox::SetLuaTextChangeEvent(const std::string& function) {
    m_changeLua = function;
    startTimer({this, &QXEditBox::RuningTime}, 0.2f);
}

void QXEditBox::SetCheckNum(bool on, int64_t minimum, int64_t maximum) {
    m_checksNumber = on;
    m_minimum = minimum;
    m_maximum = maximum;
}

void QXEditBox::SetShowText(const std::string& text) {
    // Remembered as already known, so the next tick finds no difference.
    m_lastText = text;
    setText(text);
}

void QXEditBox::onPressStateChangedToPressed() {
    EditBox::onPressStateChangedToPressed();
    m_pressed = true;
}

void QXEditBox::onPressStateChangedToNormal() {
    EditBox::onPressStateChangedToNormal();
    // The flag is cleared before the script runs, and a return to normal without a press reports
    // nothing.
    if (std::exchange(m_pressed, false) && !m_clickLua.empty())
        LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui%s", getThisHandleID(), getText());
}

void QXEditBox::RuningTime(float) {
    if (getText() == m_lastText) return;
    m_lastText = getText();
    if (m_checksNumber) {
        // Text without a leading number reads as 0: in a range of 1 to 99 an empty field becomes
        // 1, and 150 becomes 99.
        const int64_t value = std::strtoll(m_lastText.c_str(), nullptr, 10);
        const int64_t inRange = std::max(m_minimum, std::min(value, m_maximum));
        if (inRange != value) SetShowText(std::to_string(inRange));
    }
    if (!m_changeLua.empty())
        LuaControl::GetInstance()->CallFunc(m_changeLua, "%ui%s", getThisHandleID(), m_lastText);
}
