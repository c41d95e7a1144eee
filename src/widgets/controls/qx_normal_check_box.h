// The check box of windows: five pictures, named by their ids, and a text beside it that can be tapped, too.
#pragma once

#include "widgets/controls/marked_choice.h"

class QXNormalCheckBox : public Widget<engine::CheckBox, ENT_CHECK_BOX>, public MarkedChoice {
public:
    static QXNormalCheckBox* create() { return engine::make<QXNormalCheckBox>(); }
    QXNormalCheckBox() : MarkedChoice(static_cast<engine::MarkControl&>(*this)) {}
    bool init() override;

    void SetText(const std::string& text, int fontSize, const engine::Color3& color);

    // The script's function for a change by the player, called with the handle and 1 or 0. It comes with a
    // sound.
    void SetLuaClickEvent(const std::string& function) { m_clickLua = function; }
    const std::string& GetLuaClickEvent() const { return m_clickLua; }
    void setSoundKey(int sound) { m_sound = sound; }

    bool isHit(const engine::Vec2& world) const override;
    bool onTouchBegan(const engine::Touch& touch) override;

private:
    void selectedEvent(engine::CheckBox*, Event event);

    std::string m_clickLua;
    int m_sound = clickSound;
};
