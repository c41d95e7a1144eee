// The check box of windows: five pictures, named by their ids, and a text beside it that can be tapped, too.
#pragma once

#include <array>

#include "engine/check_box.h"
#include "widgets/pictures/atlas_picture.h"
#include "widgets/texts/qx_label.h"

class QXNormalCheckBox : public Widget<engine::CheckBox, ENT_CHECK_BOX> {
public:
    static QXNormalCheckBox* create() { return engine::make<QXNormalCheckBox>(); }
    bool init() override;

    // The box, the box under the finger, its mark, and the two while it is disabled.
    void LoadByPIR(const std::string& back, const std::string& backSelected, const std::string& cross,
                   const std::string& backDisabled, const std::string& crossDisabled);

    // The text to the right of the box, or at a place measured from the box's upper left corner.
    void SetText(const std::string& text, int fontSize, const engine::Color3& color);
    void SetFontSizeAndColor(int fontSize, const engine::Color3& color);
    void SetString(const std::string& text);
    void SetStringEx(const std::string& text, int x, int fromTop);
    std::string GetString() const { return m_caption ? m_caption->getString() : ""; }

    // The script's function for a change by the player, called with the handle and 1 or 0. It comes with a
    // sound.
    void SetLuaClickEvent(const std::string& function) { m_clickLua = function; }
    const std::string& GetLuaClickEvent() const { return m_clickLua; }
    void setSoundKey(int sound) { m_sound = sound; }

    // Another widget whose taps count as the box's. It isn't owned; once it is gone it is forgotten.
    void SetLinkNode(engine::Node* node) { m_linked = node; }

    bool isHit(const engine::Vec2& world) const override;
    bool onTouchBegan(const engine::Touch& touch) override;

private:
    QXLabel& caption();
    void showPictures(bool late);
    void selectedEvent(engine::CheckBox*, Event event);
    bool isOnLinked(const engine::Vec2& world) const;

    AtlasPicture m_back;
    std::array<std::string, 4> m_others;  // pictures, in the order of LoadByPIR
    engine::Size m_boxSize{10, 10};       // published as the node's user data
    engine::Ref<QXLabel> m_caption;       // null until it is asked for
    std::string m_clickLua;
    int m_sound = 152;
    engine::Node* m_linked = nullptr;
};
