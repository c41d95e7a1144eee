// A menu that opens in a window: a grid of buttons on a frame. It hides once a button is tapped, or when the
// player taps beside it.
#pragma once

#include <string>
#include <vector>

#include "widgets/controls/qx_normal_button.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"

class QXMenu : public Widget<engine::Node, ENT_MENU> {
public:
    // A frame of "0" isn't seen. A script's function hears of a tap on a button, with its handle and tag.
    static QXMenu* create(const std::string& frame, int columns, const std::string& clickFunction) {
        return engine::make<QXMenu>(frame, columns, clickFunction);
    }
    bool init(const std::string& frame, int columns, const std::string& clickFunction);

    // Buttons, known by their tags.
    QXNormalButton* AddMenuBtn(const std::string& normal, const std::string& pressed,
                               const std::string& disabled, const std::string& caption,
                               const engine::Color3& color, int tag);
    void DelMenuBtn(int tag);
    QXNormalButton* GetMenuBtn(int tag) const;
    void SetBtnFontSize(int size);

    // The margins and the gaps between the buttons; they count from the next layout on.
    void SetDistance(int top, int left, int bottom, int right, int columnGap, int rowGap);
    void UpdateBtnPos();

    // A touch beside the menu hides it at once and goes on to what lies below.
    void SetTouchThrough(bool through) { m_touchThrough = through; }
    void SetClickLua(const std::string& function) { m_clickLua = function; }
    void SetHideEventLua(const std::string& function) { m_hideLua = function; }  // with the menu's handle
    void setSoundKey(int sound) { m_sound = sound; }

private:
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);
    bool isInside(const engine::Touch& touch) const { return m_frame->containsWorldPoint(touch.location); }
    void MenuBtnClickEvent(engine::Control* sender, engine::TouchEvent event);
    void hideUnused();
    std::vector<QXNormalButton*> getButtons() const;  // scripts may have removed some

    engine::Ref<QXLuaScale9Sprite> m_frame;
    int m_columns = 1;
    std::vector<WidgetPointer> m_buttons;
    int m_fontSize = 20;
    struct {
        int top, left, bottom, right, columnGap, rowGap;
    } m_distance{};
    bool m_touchThrough = false;
    std::string m_clickLua, m_hideLua;
    int m_sound = clickSound;
};
