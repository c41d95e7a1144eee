// The field of a window that the player types into. Scripts hear of a tap on it and of each new text, which
// can be held to a range of numbers.
#pragma once

#include "engine/edit_box.h"
#include "widgets/widget.h"

class QXEditBox : public Widget<engine::EditBox, ENT_EDIT_BOX> {
public:
    // With backgrounds that fill it.
    static QXEditBox* create(const engine::Size& size, engine::Sprite* normal,
                             engine::Sprite* pressed = nullptr, engine::Sprite* disabled = nullptr) {
        return engine::make<QXEditBox>(size, normal, pressed, disabled);
    }
    QXEditBox();
    ~QXEditBox() override;

    // The scripts' functions, called with the handle and the text.
    void SetLuaClickEvent(const std::string& function) { m_clickLua = function; }
    const std::string& GetLuaClickEvent() const { return m_clickLua; }
    void SetLuaTextChangeEvent(const std::string& function);
    const std::string& GetLuaTextChangeEvent() const { return m_changeLua; }

    // A number outside the range becomes the nearest one in it, as soon as changes are listened to.
    void SetCheckNum(bool on, int64_t minimum, int64_t maximum);

    // Another text without a report.
    void SetShowText(const std::string& text);

protected:
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;

private:
    void RuningTime(float);

    bool m_pressed = false;
    std::string m_clickLua, m_changeLua;
    std::string m_lastText;  // reported or set
    bool m_checksNumber = false;
    int64_t m_minimum = 0, m_maximum = 1;
};
