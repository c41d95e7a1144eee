#include "widgets/controls/qx_normal_button.h"

#include "base/pictures.h"
#include "config/animations.h"
#include "engine/actions.h"
#include "engine/frame_cache.h"
#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/game.h"
#include "widgets/lists/scrolling_area.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/touch_finger.h"

using engine::Picture;
using engine::Vec2;

QXNormalButton* QXNormalButton::CreateByPIR(const std::string& normal, const std::string& pressed,
                                            const std::string& disabled) {
    QXNormalButton* button = create();
    button->loadTextureWithPic(normal, pressed, disabled);
    return button;
}

QXNormalButton* QXNormalButton::CreateByPIR(const std::string& normal) {
    return CreateByPIR(normal, getZPKImageName(normal, 1), getZPKImageName(normal, 2));
}

QXNormalButton::QXNormalButton() : m_pictures(*this, {this, &QXNormalButton::showPictures}) {}

QXNormalButton::~QXNormalButton() = default;

bool QXNormalButton::init() {
    // Has to exist before Button::init, since arrange, setOpacity and the hooks for the press
    // state use the title without asking whether it is there.
    m_title = QXLabel::create(false);
    m_title->setFontSize(20);
    addChild(m_title, 100);
    return Button::init();
}

// Pictures.

void QXNormalButton::initRenderer() {
    for (auto* renderer : {&m_normalRenderer, &m_pressedRenderer, &m_disabledRenderer}) {
        *renderer = QXNormalScale9Sprite::create();
        (*renderer)->setSliced(false);
        addProtectedChild(*renderer, -2);
    }
}

void QXNormalButton::loadTextureWithPic(const std::string& normal, const std::string& pressed,
                                        const std::string& disabled) {
    if (!AtlasPicture::isId(normal)) return;
    // Noted before the load, because showPictures reads it. A picture without a listed width
    // leaves the size open until the frames are there.
    m_awaitsSize = AtlasPicture::sizeOf(normal).width <= 0;
    m_pictures.load({normal, pressed, disabled});
    if (!engine::FrameCache::getInstance().find(normal + ".png")) AddTouchTempPic();
}

void QXNormalButton::showPictures(const StatePictures::Frames& frames) {
    loadTexture(frames[0], frames[1], frames[2]);
    // setBtnContentSize clears the mark, so the pictures set the size at most once per load, and a
    // size the caller sets in the meantime wins.
    if (m_awaitsSize) setBtnContentSize(szGetBtnSize());
}

void QXNormalButton::setBtnContentSize(const engine::Size& size) {
    m_awaitsSize = false;
    setContentSize(size);
}

void QXNormalButton::AddTouchTempPic() {
    engine::Frame* standIn = engine::FrameCache::getInstance().find("6000100131.png");
    if (!standIn) return;
    loadTexture(standIn, standIn, standIn);
    // Not through setBtnContentSize: that would clear m_awaitsSize, and the real pictures could no
    // longer set the size.
    setContentSize(szGetBtnSize());
}

void QXNormalButton::loadTexture(const Picture& normal, const Picture& pressed, const Picture& disabled) {
    loadTextureNormal(normal);
    loadTexturePressed(pressed);
    loadTextureDisabled(disabled);
}

void QXNormalButton::loadTextureNormal(const Picture& picture) {
    if (picture) setNormalPicture(picture);
}

void QXNormalButton::loadTexturePressed(const Picture& picture) {
    if (picture) setPressedPicture(picture);
}

void QXNormalButton::loadTextureDisabled(const Picture& picture) {
    if (!picture) return;
    m_disabledRenderer->setGray(true);
    setDisabledPicture(picture);
}

void QXNormalButton::setOpacity(uint8_t opacity) {
    Button::setOpacity(opacity);
    m_title->setOpacity(opacity);
}

void QXNormalButton::onPressStateChangedToNormal() {
    Button::onPressStateChangedToNormal();
    // While it flashes, both pictures have to show, as the pressed one fades above the normal one.
    // This follows the base call to have the last word on visibility.
    if (m_flashes) m_pressedRenderer->setVisible(true);
    m_title->setColor(m_normalColor);
    m_title->setOpacity(getOpacity());
}

void QXNormalButton::onPressStateChangedToPressed() {
    constexpr int pressedOpacity = 180;
    Button::onPressStateChangedToPressed();
    if (m_flashes) m_normalRenderer->setVisible(true);
    m_title->setColor(m_pressedColor);
    // Reckoned from the button's opacity and not from the title's, so that repeated presses don't
    // fade it further: 255 gives 180, 128 gives 90.
    m_title->setOpacity(getOpacity() * pressedOpacity / 255);
}

// The button may be disabled under the finger.
void QXNormalButton::onPressStateChangedToDisabled() {
    // Going through the normal state first gives the title back its usual colour and opacity.
    onPressStateChangedToNormal();
    Button::onPressStateChangedToDisabled();
}

void QXNormalButton::arrange() {
    Button::arrange();
    UpdateBtnTextPos();
}

// The title.

void QXNormalButton::SetBtnText(const std::string& text) {
    m_title->setString(text);
}

void QXNormalButton::SetQxBtnFontSize(int size) {
    m_title->setFontSize(size);
}

void QXNormalButton::setTitleColorN(const engine::Color3& color) {
    m_normalColor = color;
    m_title->setColor(color);
}

void QXNormalButton::UpdateBtnTextPos() {
    // A pressed title moves one to the right and one down: on a button of 100 by 40 from (50, 20)
    // to (51, 19).
    m_title->setPosition(Vec2(getContentSize()) / 2 + (isHighlighted() ? Vec2(1, -1) : Vec2()));
}

// Marks.

void QXNormalButton::SetTipInfo(const std::string& picture, int x, int y, bool animated) {
    if (picture.empty()) return;
    if (animated) {
        if (!m_tipAnimation) {
            addChild(m_tipAnimation = QXAnimNode::create());
            m_tipAnimation->setPosition(x, y);
        }
        if (config::findAnimation(std::atoll(picture.c_str()))) m_tipAnimation->loadPIRAnim(picture);
        return;
    }
    if (!m_tipPicture) {
        addChild(m_tipPicture = QXUISprite::create());
        m_tipPicture->setVisible(false);
    }
    m_tipPicture->loadPIR(picture);
    m_tipPicture->setPosition(x, y);
}

void QXNormalButton::ShowTip(bool show) {
    if (m_tipPicture) m_tipPicture->setVisible(show);
    if (!m_tipAnimation) return;
    if (show) {
        m_tipAnimation->PlayAgain();
    } else {
        m_tipAnimation->Stop();
    }
    m_tipAnimation->setVisible(show);
}

void QXNormalButton::PlayFlashBtn(bool on) {
    constexpr float fadeSeconds = 0.25f;
    m_flashes = on;
    // Ends an earlier flash and restores full opacity; otherwise switching it off in mid-fade
    // would leave the pressed picture half transparent.
    m_pressedRenderer->stopAllActions();
    m_pressedRenderer->setOpacity(255);
    showPressState();
    if (!on) return;
    // The picture starts at 255, so the first fade-in is a rest of a quarter second; after that a
    // round goes up and down in half a second.
    m_pressedRenderer->runAction(engine::Repeat::endless(engine::Sequence::create(
        {engine::FadeTo::create(fadeSeconds, 255), engine::FadeTo::create(fadeSeconds, 0)})));
}

// Calls the base's versions directly, so the title keeps its colour, and m_flashes, which would
// keep both pictures visible, has no say. The pressed picture's visibility tells which state comes
// next.
void QXNormalButton::ChangeFlash() {
    if (m_pressedRenderer->isVisible()) {
        Button::onPressStateChangedToNormal();
    } else {
        Button::onPressStateChangedToPressed();
    }
}

// Touches.

// A button whose pictures and size aren't known yet can be pressed by its title.
bool QXNormalButton::isHit(const Vec2& world) const {
    return getContentSize() == engine::Size() ? m_title->containsWorldPoint(world) : Button::isHit(world);
}

bool QXNormalButton::onTouchBegan(const engine::Touch& touch) {
    constexpr float carryAfter = 0.25f;
    if (!canPress(touch.location) || !ScrollingArea::shows(*this, touch.location)) return false;
    beginPress(touch);
    if (isSwallowsTouches()) widgets::showTouchFinger(true);
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
    if (!m_touchBeginLua.empty())
        LuaControl::GetInstance()->CallFunc(m_touchBeginLua, "%ui", getThisHandleID());
    if (m_canCarry) {
        stopCarrying();
        m_lastTouch = touch.location;
        startTimer({this, &QXNormalButton::startCarrying}, carryAfter, 1);
    }
    return true;
}

void QXNormalButton::onTouchMoved(const engine::Touch& touch) {
    Button::onTouchMoved(touch);
    if (!m_carried || !getParent()) return;
    // Both points are turned into the parent's coordinates, in which the position counts.
    // m_lastTouch still holds the first touch when carrying starts, so the first step makes up for
    // the whole way since then.
    setPosition(getPosition() + getParent()->toNode(touch.location) - getParent()->toNode(m_lastTouch));
    m_lastTouch = touch.location;
}

bool QXNormalButton::stopCarrying() {
    // A timer still running would otherwise start the carrying after the finger has gone.
    stopTimer({this, &QXNormalButton::startCarrying});
    return std::exchange(m_carried, false);
}

// A script that heard of the press learns of the release only by the click, so it gets one wherever the
// finger lifts.
void QXNormalButton::onTouchEnded(const engine::Touch& touch) {
    // Read before the base call, which ends the press.
    const bool clicks = isHighlighted() || !m_touchBeginLua.empty();
    Button::onTouchEnded(touch);
    const bool wasCarried = stopCarrying();
    // The pace is asked last, so that only a touch that would otherwise click counts against it.
    if (clicks && !wasCarried && getThisHandleID() != 0 && m_pace.accept()) click();
}

void QXNormalButton::onTouchCancelled(const engine::Touch& touch) {
    Button::onTouchCancelled(touch);
    stopCarrying();
}

// Clicks.

void QXNormalButton::SetBindUseItem(int64_t serial, const std::string& function) {
    m_boundItem = serial;
    m_boundFunction = function;
}

void QXNormalButton::click() {
    widgets::Game& game = widgets::game();
    // The function's name is only compared here, not called; with another name a bound item does
    // nothing.
    if (m_boundItem > 0) {
        if (m_boundFunction == "QXBag.ItemUse" || m_boundFunction == "QXNPCSellDBUI.ItemUse") {
            game.useBagItem(m_boundItem);
        } else if (m_boundFunction == "QXBag.Discarded" || m_boundFunction == "QXNPCSellDBUI.Discarded") {
            game.dropBagItem(m_boundItem);
        }
    }
    // These two names add an action of the game; the script's function of that name is still
    // called below.
    if (m_clickLua == "QXMallBuyUI.Btn_OKFun") {
        game.buyMallProduct();
    } else if (m_clickLua == "QXHorseUI.BtnPutBag") {
        if (const int64_t serial = CppLua::getInstance().GetNodeValue(this); serial > 0)
            game.dropBagItem(serial);
    }
    if (m_useType > 0) game.useBagItemOfType(m_useType, m_useOtherType);
    if (m_picksUp) game.pickUpItems();
    // Nothing of the button is read after this call, whatever the script does with it.
    if (!m_clickLua.empty()) LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui", getThisHandleID());
}
