#include "widgets/controls/qx_normal_slider.h"

#include <algorithm>

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/touch_finger.h"

bool QXNormalSlider::init() {
    if (!Slider::init()) return false;
    setSliderCallback({this, &QXNormalSlider::sliderEvent});
    return true;
}

void QXNormalSlider::LoadByPIR(const std::string& bar, const std::string& progressBar,
                               const std::string& ballNormal, const std::string& ballPressed,
                               const std::string& ballDisabled) {
    if (bar.size() < 6) return;
    m_others = {progressBar, ballNormal, ballPressed, ballDisabled};
    m_bar.load(bar, {this, &QXNormalSlider::showPictures});
    const engine::Size listed = m_bar.getSize();
    if (listed.width <= 0) return;
    m_barSize = listed;
    setUserData(&m_barSize);
    setContentSize(listed);
}

void QXNormalSlider::showPictures(bool) {
    std::array<engine::Frame*, 4> others;
    std::transform(m_others.begin(), m_others.end(), others.begin(), AtlasPicture::find);
    if (!m_bar.getFrame() || std::count(others.begin(), others.end(), nullptr) > 0) return;
    setPictures(m_bar.getFrame(), others[0], others[1], others[2], others[3]);
}

void QXNormalSlider::sliderEvent(engine::Slider*, Event event) {
    switch (event) {
        case Event::ballDown:
            m_ballHeld = true;
            widgets::showTouchFinger(true);
            callLua(m_ballDownLua);
            break;
        case Event::ballUp:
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
    LuaControl::GetInstance()->CallFunc(function, "%ui%i%i", getThisHandleID(), getPercent(),
                                        std::max(1, getMaxPercent()));
}
