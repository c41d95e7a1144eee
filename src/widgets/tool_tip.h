// A short notice for the player: in the middle of the screen, in the world a line of the chat.
#pragma once

#include <string>

#include "engine/label.h"

class ToolTip {
public:
    static ToolTip& getInstance();

    static void push(const std::string& text, int seconds);

    // The floating one. A second notice replaces the first.
    void show(const std::string& text, int seconds);
    void hide();
    void UpdateWait(float seconds);  // every frame
    void UpdateCenter();             // back to the middle, when the window has changed

private:
    engine::Ref<engine::Label> m_label;
    float m_timeLeft = 0;
};
