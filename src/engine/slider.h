// A bar on which the player moves a ball to choose a value.
#pragma once

#include "engine/control.h"
#include "engine/progress_timer.h"

namespace engine {

class Slider : public Control {
public:
    // A press first moves the ball to the finger and then takes it.
    enum class Event { percentChanged, ballDown, ballUp, ballCancelled };
    using SliderCallback = Callback<void(Slider*, Event)>;

    static Slider* create() { return make<Slider>(); }
    bool init() override;

    // The bar, what fills it up to the ball, and the ball in its three states. A missing ball is replaced by
    // the usual one.
    void setPictures(const Picture& bar, const Picture& fill, const Picture& ball, const Picture& pressedBall,
                     const Picture& disabledBall);

    // From 0 to the maximum, 100 at first. A change is told to the callback, in code too.
    void setPercent(int percent);
    int getPercent() const { return m_percent; }
    void setMaxPercent(int maximum);
    int getMaxPercent() const { return m_maximum; }
    void setSliderCallback(const SliderCallback& callback) { m_sliderCallback = callback; }

    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    bool isHit(const Vec2& world) const override;
    bool keepsTouch() const override { return true; }

protected:
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;
    void arrange() override;

private:
    void moveTo(const Vec2& world);
    void showBall(const Picture& ball);

    Picture m_barPicture, m_fillPicture, m_ballPicture, m_pressedBall, m_disabledBall;
    Ref<Sprite> m_bar, m_ball;
    Ref<ProgressTimer> m_fill;
    int m_percent = 0, m_maximum = 100;
    SliderCallback m_sliderCallback;
};

}  // namespace engine
