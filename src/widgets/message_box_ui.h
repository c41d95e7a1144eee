// The box that stops the game with a message until the player presses one of its buttons. Whoever makes one
// adds it to a scene.
#pragma once

#include <string>

#include "base/signal.h"
#include "engine/button.h"
#include "engine/scene.h"

class MessageBoxUi : public engine::Layer {
public:
    static MessageBoxUi* createWithOneBtn(const char* title, const char* message, const char* okCaption);
    static MessageBoxUi* createWithTwoBtn(const char* title, const char* message, const char* okCaption,
                                          const char* cancelCaption);
    bool init(const char* title, const char* message, const char* okCaption, const char* cancelCaption);

    // A pressed button calls these; then the box leaves the scene.
    c_signal<>& okPressed() { return m_okPressed; }
    c_signal<>& cancelPressed() { return m_cancelPressed; }

    // Keeps the OK button off for so many seconds, which it counts down.
    void SetWaitOK(int seconds);

    bool onTouchBegan(const engine::Touch&) override { return true; }  // nothing below is touched

private:
    engine::Button* addButton(const char* caption, float x, c_signal<>& pressed);
    void showWait();
    void countDown(float);

    c_signal<> m_okPressed;
    c_signal<> m_cancelPressed;
    engine::Ref<engine::Button> m_ok;
    std::string m_okCaption;
    int m_wait = 0;
};
