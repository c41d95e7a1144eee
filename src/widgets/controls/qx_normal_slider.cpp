/*
 * Feeds five pictures to the engine's slider and turns its events into calls of scripts.
 * sliderEvent keeps m_ballHeld as the ball goes down and up, and that tells a change by the player
 * from one made by code.
 */
#include "widgets/controls/qx_normal_slider.h"

#include <algorithm>

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/touch_finger.h"

QXNormalSlider::QXNormalSlider()
    : m_pictures(*this, [this](const StatePictures::Frames& frames) {
          setPictures(frames[0], frames[1], frames[2], frames[3], frames[4]);
      }) {}

bool QXNormalSlider::init() {
    if (!Slider::init()) return false;
    setSliderCallback({this, &QXNormalSlider::sliderEvent});
    return true;
}

void QXNormalSlider::LoadByPIR(const std::string& bar, const std::string& progressBar,
                               const std::string& ballNormal, const std::string& ballPressed,
                               const std::string& ballDisabled) {
    // The order has to match the indexes that the constructor's callback hands to setPictures.
    m_pictures.load({bar, progressBar, ballNormal, ballPressed, ballDisabled});
}

void QXNormalSlider::sliderEvent(engine::Slider*, Event event) {
    switch (event) {
        case Event::ballDown:
            m_ballHeld = true;
            widgets::showTouchFinger(true);
            callLua(m_ballDownLua);
            break;
        case Event::ballUp:
            // Cleared before the script is called: if that sets the percent, the change doesn't
            // count as the player's.
            m_ballHeld = false;
            CSoundMgr::getHinstance().playSoundEffect(m_sound);
            callLua(m_ballUpLua);
            break;
        case Event::ballCancelled:
            m_ballHeld = false;
            break;
        case Event::percentChanged:
            if (m_ballHeld || !m_onlyTouch) callLua(m_changeLua);
            break;
    }
}

void QXNormalSlider::callLua(const std::string& function) const {
    if (function.empty()) return;
    // The maximum is passed as at least 1, so that a script can divide by it: 0 becomes 1.
    LuaControl::GetInstance()->CallFunc(function, "%ui%i%i", getThisHandleID(), getPercent(),
                                        std::max(1, getMaxPercent()));
}
