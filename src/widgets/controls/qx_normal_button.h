// The push button of windows: three pictures, named by their ids, and a title.
#pragma once

#include "engine/button.h"
#include "widgets/pictures/atlas_picture.h"
#include "widgets/texts/qx_label.h"
#include "widgets/widget_touches.h"

class QXNormalButton : public Widget<engine::Button, ENT_NORMAL_BUTTON> {
public:
    static QXNormalButton* CreateByPIR(const std::string& normal, const std::string& pressed,
                                       const std::string& disabled);
    // The three states of a button follow each other by their ids.
    static QXNormalButton* CreateByPIR(const std::string& normal);
    bool init() override;

    void SetBtnText(const std::string& text) { m_title->setString(text); }
    const std::string& GetBtnText() const { return m_title->getString(); }
    void SetQxBtnFontSize(int size) { m_title->setFontSize(size); }
    void setTitleColorN(const engine::Color3& color) { m_title->setColor(color); }

    // The script's function for a tap, called with the handle.
    void SetLuaClickEvent(const std::string& function) { m_clickLua = function; }
    const std::string& GetLuaClickEvent() const { return m_clickLua; }
    void setSoundKey(int sound) { m_sound = sound; }

    bool isHit(const engine::Vec2& world) const override;
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;

protected:
    void arrange() override;

private:
    void showPictures(bool late);

    AtlasPicture m_normal;
    std::string m_pressed, m_disabled;
    engine::Size m_pictureSize;  // published as the node's user data
    engine::Ref<QXLabel> m_title;
    std::string m_clickLua;
    int m_sound = 152;
    TapPace m_pace;
};
