#include "widgets/controls/qx_normal_button.h"

#include "base/pictures.h"
#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/touch_finger.h"

QXNormalButton* QXNormalButton::CreateByPIR(const std::string& normal, const std::string& pressed,
                                            const std::string& disabled) {
    auto* button = engine::make<QXNormalButton>();
    button->m_pressed = pressed;
    button->m_disabled = disabled;
    button->m_normal.load(normal, {button, &QXNormalButton::showPictures});
    button->m_pictureSize = button->m_normal.getSize();
    if (button->m_pictureSize.width > 0) {
        button->setUserData(&button->m_pictureSize);
        button->setContentSize(button->m_pictureSize);
    }
    return button;
}

QXNormalButton* QXNormalButton::CreateByPIR(const std::string& normal) {
    return CreateByPIR(normal, getZPKImageName(normal, 1), getZPKImageName(normal, 2));
}

bool QXNormalButton::init() {
    if (!Button::init()) return false;
    setTouchEnabled(true);
    m_title = QXLabel::create(false);
    m_title->setFontSize(20);
    addChild(m_title, 100);
    return true;
}

void QXNormalButton::showPictures(bool) {
    engine::Frame* pressed = AtlasPicture::find(m_pressed);
    engine::Frame* disabled = AtlasPicture::find(m_disabled);
    if (m_normal.getFrame() && pressed && disabled) setPictures(m_normal.getFrame(), pressed, disabled);
}

void QXNormalButton::arrange() {
    Button::arrange();
    if (m_title) m_title->setPosition(engine::Vec2(getContentSize()) / 2);
}

// As long as its pictures are missing the title can be pressed.
bool QXNormalButton::isHit(const engine::Vec2& world) const {
    return Button::isHit(world) || m_title->containsWorldPoint(world);
}

bool QXNormalButton::onTouchBegan(const engine::Touch& touch) {
    if (!Button::onTouchBegan(touch)) return false;
    if (isSwallowsTouches()) widgets::showTouchFinger(true);
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
    return true;
}

void QXNormalButton::onTouchEnded(const engine::Touch& touch) {
    const bool isClick = isHighlighted();
    Button::onTouchEnded(touch);
    if (isClick && !m_clickLua.empty() && m_pace.accept())
        LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui", getThisHandleID());
}
