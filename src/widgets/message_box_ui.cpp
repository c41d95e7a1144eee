#include "widgets/message_box_ui.h"

#include "engine/color_layer.h"
#include "engine/log.h"

MessageBoxUi* MessageBoxUi::createWithOneBtn(const char* title, const char* message, const char* okCaption) {
    return engine::make<MessageBoxUi>(title, message, okCaption, nullptr);
}

MessageBoxUi* MessageBoxUi::createWithTwoBtn(const char* title, const char* message, const char* okCaption,
                                             const char* cancelCaption) {
    return engine::make<MessageBoxUi>(title, message, okCaption, cancelCaption);
}

bool MessageBoxUi::init(const char* title, const char* message, const char* okCaption,
                        const char* cancelCaption) {
    if (!Layer::init()) return false;
    setTouchEnabled(true);
    setSwallowsTouches(true);
    const engine::Vec2 center = engine::Vec2(getContentSize()) / 2;

    auto* frame = engine::ColorLayer::create({40, 44, 60, 240});
    frame->setContentSize({480, 300});
    frame->setPosition(center - engine::Vec2(240, 150));
    addChild(frame);
    auto* titleLabel = engine::Label::create(title, 24);
    titleLabel->setPosition(center + engine::Vec2(0, 120));
    addChild(titleLabel);
    auto* messageLabel = engine::Label::create(message, 24);
    messageLabel->setBox({380, 0});
    messageLabel->setAlignment(engine::Label::Horizontal::center, engine::Label::Vertical::center);
    messageLabel->setPosition(center + engine::Vec2(0, 15));
    addChild(messageLabel);

    m_okCaption = okCaption;
    m_ok = addButton(okCaption, cancelCaption ? -100 : 0, m_okPressed);
    if (cancelCaption) addButton(cancelCaption, 100, m_cancelPressed);
    return true;
}

engine::Button* MessageBoxUi::addButton(const char* caption, float x, c_signal<>& pressed) {
    auto* button = engine::Button::create();
    button->setCaption(caption);
    button->setCaptionFontSize(24);
    button->setSizeFollowsPicture(false);
    button->setContentSize({140, 48});
    button->setPosition(engine::Vec2(getContentSize()) / 2 + engine::Vec2(x, -105));
    button->setTouchCallback([this, &pressed](engine::Control*, engine::TouchEvent event) {
        if (event != engine::TouchEvent::ended) return;
        engine::Ref<MessageBoxUi> held(this);
        pressed();
        removeFromParent();
    });
    auto* back = engine::ColorLayer::create({90, 110, 160, 255});
    back->setContentSize(button->getContentSize());
    button->addChild(back, -1);
    addChild(button, 1);
    return button;
}

void MessageBoxUi::SetWaitOK(int seconds) {
    stopTimer({this, &MessageBoxUi::countDown});
    m_wait = seconds;
    if (seconds < 1) return;
    startTimer({this, &MessageBoxUi::countDown}, 1);
    showWait();
}

void MessageBoxUi::countDown(float) {
    if (--m_wait == 0) stopTimer({this, &MessageBoxUi::countDown});
    showWait();
}

void MessageBoxUi::showWait() {
    m_ok->setEnabled(m_wait == 0);
    m_ok->setCaption(m_wait == 0 ? m_okCaption : engine::format("%s(%d)", m_okCaption.c_str(), m_wait));
}
