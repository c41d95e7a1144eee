// The slider of windows: its five pictures are named by their ids, and scripts hear of the ball and its
// moves.
#pragma once

#include <string>

#include "engine/slider.h"
#include "widgets/pictures/state_pictures.h"
#include "widgets/widget.h"

class QXNormalSlider : public Widget<engine::Slider, ENT_SLIDER> {
public:
    static QXNormalSlider* create() { return engine::make<QXNormalSlider>(); }
    QXNormalSlider();
    bool init() override;

    void LoadByPIR(const std::string& bar, const std::string& progressBar, const std::string& ballNormal,
                   const std::string& ballPressed, const std::string& ballDisabled);

    // The scripts' functions, called with the handle, the percent and its maximum.
    void SetLuaChangeEvent(const std::string& function) { m_changeLua = function; }
    void SetLuaBallDownEvent(const std::string& function) { m_ballDownLua = function; }
    void SetLuaBallUpEvent(const std::string& function) { m_ballUpLua = function; }
    // Changes count only while the player holds the ball.
    void SetOnlyTouchActLua(bool only) { m_onlyTouch = only; }
    void setSoundKey(int sound) { m_sound = sound; }  // when the ball is let go

private:
    void sliderEvent(engine::Slider*, Event event);
    void callLua(const std::string& function) const;

    StatePictures m_pictures;
    std::string m_changeLua, m_ballDownLua, m_ballUpLua;
    int m_sound = clickSound;
    bool m_onlyTouch = false;
    bool m_ballHeld = false;
};
