#include "widgets/controls/qx_normal_check_box.h"

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/touch_finger.h"

using engine::Vec2;

bool QXNormalCheckBox::init() {
    if (!CheckBox::init()) return false;
    setTouchEnabled(true);
    setPressZoom(0);
    setSelectCallback({this, &QXNormalCheckBox::selectedEvent});
    return true;
}

void QXNormalCheckBox::LoadByPIR(const std::string& back, const std::string& backSelected,
                                 const std::string& cross, const std::string& backDisabled,
                                 const std::string& crossDisabled) {
    if (back.size() < 6) return;
    m_others = {backSelected, cross, backDisabled, crossDisabled};
    m_back.load(back, {this, &QXNormalCheckBox::showPictures});
    const engine::Size listed = m_back.getSize();
    if (listed.width <= 0) return;
    m_boxSize = listed;
    setUserData(&m_boxSize);
    setContentSize(listed);
}

void QXNormalCheckBox::showPictures(bool) {
    std::array<engine::Frame*, 4> others;
    std::transform(m_others.begin(), m_others.end(), others.begin(), AtlasPicture::find);
    if (!m_back.getFrame() || std::count(others.begin(), others.end(), nullptr) > 0) return;
    setPictures(m_back.getFrame(), others[0], others[1], others[2], others[3]);
    m_boxSize = getContentSize();
}

// The text.

QXLabel& QXNormalCheckBox::caption() {
    if (!m_caption) {
        m_caption = QXLabel::create(false);
        m_caption->setAnchorPoint({0, 0.5f});
        auto even = [](float value) { return static_cast<float>(static_cast<int>(value) / 2 * 2); };
        m_caption->setPosition(even(m_boxSize.width + 10), even(m_boxSize.height / 2));
        addChild(m_caption);
    }
    return *m_caption;
}

void QXNormalCheckBox::SetText(const std::string& text, int fontSize, const engine::Color3& color) {
    SetFontSizeAndColor(fontSize, color);
    SetString(text);
}

void QXNormalCheckBox::SetFontSizeAndColor(int fontSize, const engine::Color3& color) {
    caption().setFontSize(fontSize);
    caption().setColor(color);
}

void QXNormalCheckBox::SetString(const std::string& text) {
    caption().setString(text);
}

void QXNormalCheckBox::SetStringEx(const std::string& text, int x, int fromTop) {
    caption().setString(text);
    caption().setPosition(x, std::trunc(m_boxSize.height - fromTop));
}

// Touches.

bool QXNormalCheckBox::isHit(const Vec2& world) const {
    return CheckBox::isHit(world) || (m_caption && m_caption->hitText(world)) || isOnLinked(world);
}

bool QXNormalCheckBox::isOnLinked(const Vec2& world) const {
    const CppLua& lua = CppLua::getInstance();
    if (!m_linked || lua.GetNodeType(m_linked) == ENT_NONE) return false;
    if (const auto* label = lua.cast<QXLabel>(m_linked)) return label->hitText(world);
    const engine::Size size = m_linked->getContentSize();
    return engine::Rect(0, -size.height / 2, size.width, size.height * 2).contains(m_linked->toNode(world));
}

bool QXNormalCheckBox::onTouchBegan(const engine::Touch& touch) {
    if (!CheckBox::onTouchBegan(touch)) return false;
    if (isSwallowsTouches()) widgets::showTouchFinger(true);
    return true;
}

void QXNormalCheckBox::selectedEvent(engine::CheckBox*, Event event) {
    if (m_clickLua.empty()) return;
    LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui%i", getThisHandleID(),
                                        event == Event::selected ? 1 : 0);
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
}
