/*
 * Turns touches into a whole number between 0 and a maximum and shows it with a bar, a filling and
 * a ball. Touches and code both go through setPercent, which limits the value, lets arrange place
 * the pieces and then tells the callback. Touch handlers add their own events on top of what
 * Control does with the press.
 */
#include "engine/slider.h"

#include <algorithm>

namespace engine {

bool Slider::init() {
    if (!Control::init()) return false;
    m_bar = Sprite::create();
    m_fill = ProgressTimer::create();
    m_fill->setType(ProgressTimer::Type::bar);
    m_fill->setMidpoint({0, 0});
    m_fill->setBarChangeRate({1, 0});
    m_ball = Sprite::create();
    for (Node* piece : {static_cast<Node*>(m_bar), static_cast<Node*>(m_fill), static_cast<Node*>(m_ball)})
        addProtectedChild(piece);
    setTouchEnabled(true);
    return true;
}

void Slider::setPictures(const Picture& bar, const Picture& fill, const Picture& ball,
                         const Picture& pressedBall, const Picture& disabledBall) {
    m_barPicture = bar;
    m_bar->setFrame(bar);
    m_fillPicture = fill;
    m_fill->setPicture(Sprite::create(fill));
    m_ballPicture = ball;
    m_pressedBall = pressedBall ? pressedBall : ball;
    m_disabledBall = disabledBall ? disabledBall : ball;
    // Comes after the ball pictures are stored, since the press state handlers show them from
    // these fields.
    showPressState();
    if (bar) takePictureSize(bar->getOriginalSize());
}

// The bar fills the control, and what fills the bar is stretched as much; the ball keeps its size.
void Slider::arrange() {
    if (!m_ball) return;  // not initialised yet
    const Size& size = storedContentSize();
    m_bar->setContentSize(size);
    // The filling may be smaller than the bar and keeps that proportion: with a bar of 200, a
    // filling of 180 and a control 400 wide, it becomes 360 wide.
    if (m_barPicture && m_fillPicture) {
        const Size &natural = m_barPicture->getOriginalSize(), &fill = m_fillPicture->getOriginalSize();
        m_fill->setContentSize(
            {fill.width * size.width / natural.width, fill.height * size.height / natural.height});
    }
    // The cast prevents integer division, so 25 of 200 gives 0.125. setMaxPercent keeps the
    // divisor at 1 or more.
    float part = static_cast<float>(m_percent) / m_maximum;
    m_bar->setPosition(size.width / 2, size.height / 2);
    m_fill->setPosition(size.width / 2, size.height / 2);
    m_fill->setPercentage(part * 100);
    m_ball->setPosition(size.width * part, size.height / 2);
}

void Slider::showBall(const Picture& ball) {
    m_ball->setFrame(ball);
}
void Slider::onPressStateChangedToNormal() {
    showBall(m_ballPicture);
}
void Slider::onPressStateChangedToPressed() {
    showBall(m_pressedBall);
}
void Slider::onPressStateChangedToDisabled() {
    showBall(m_disabledBall);
}

void Slider::setPercent(int percent) {
    percent = std::clamp(percent, 0, m_maximum);
    // Stores the new value and compares the old one, so an unchanged value causes neither layout
    // nor callback. The callback comes last and finds value and pieces up to date.
    if (std::exchange(m_percent, percent) == percent) return;
    arrange();
    m_sliderCallback(this, Event::percentChanged);
}

void Slider::setMaxPercent(int maximum) {
    m_maximum = std::max(1, maximum);
    // Needed even if the value stays: 30 moves from 30% to 60% of the way when the maximum drops
    // from 100 to 50, yet setPercent returns early. A value of 80 is then cut to 50 and reported.
    arrange();
    setPercent(m_percent);
}

// The finger. Once it has the ball it keeps it, wherever it goes.

bool Slider::isHit(const Vec2& world) const {
    // At both ends the ball is placed right on the control's edge, so part of it can stick out and
    // must still be touchable.
    return Control::isHit(world) || m_ball->containsWorldPoint(world);
}

void Slider::moveTo(const Vec2& world) {
    float width = storedContentSize().width;
    // Rounds to the nearest step: 131 on a width of 200 with a maximum of 10 gives 7. A finger
    // beyond the ends is limited by setPercent.
    if (width > 0) setPercent(static_cast<int>(std::lround(toNode(world).x / width * m_maximum)));
}

bool Slider::onTouchBegan(const Touch& touch) {
    if (!canPress(touch.location)) return false;
    // percentChanged can therefore arrive before ballDown.
    moveTo(touch.location);
    beginPress(touch);
    m_sliderCallback(this, Event::ballDown);
    return true;
}

void Slider::onTouchMoved(const Touch& touch) {
    Control::onTouchMoved(touch);
    // After the base call, so that the ball stays highlighted whatever that call decided.
    setHighlighted(true);
    moveTo(touch.location);
}

void Slider::onTouchEnded(const Touch& touch) {
    Control::onTouchEnded(touch);
    m_sliderCallback(this, Event::ballUp);
}

void Slider::onTouchCancelled(const Touch& touch) {
    Control::onTouchCancelled(touch);
    m_sliderCallback(this, Event::ballCancelled);
}

}  // namespace engine
