// The texts of windows: in the game's own font or the system's, with an outline, and able to count down.
#pragma once

#include "engine/label.h"
#include "widgets/widget.h"

class QXLabel : public Widget<engine::Label, ENT_LABEL> {
public:
    static QXLabel* create(bool systemFont) { return engine::make<QXLabel>(systemFont); }
    bool init(bool systemFont);

    // Look. The box wraps the text and gives it room to be aligned in.
    void setFontSize(int size);
    int getFontSize() const { return m_fontSize; }
    void setHorizontalAlignment(Horizontal horizontal) { setAlignment(horizontal, getVerticalAlignment()); }
    void setVerticalAlignment(Vertical vertical) { setAlignment(getHorizontalAlignment(), vertical); }
    void setDimensions(const engine::Size& size) { setBox(size); }
    void setColorEx(const engine::Color3& color, const engine::Color3& strokeColor);
    void SetStroke(bool on);
    bool hasSystemFont() const { return m_systemFont; }

    // Whether every character of the text can be shown, from its font or from the system's in its place.
    bool CheckString(const std::string& text) const;

    // Whether a place in the world is on the text or close to it.
    bool hitText(const engine::Vec2& world) const;

    // Counts seconds down and calls the script's function with the handle when none is left.
    void SetTime(int seconds, const std::string& endFunction);
    void setRunTime(int seconds);
    void PlayAgain();
    void StopTime();
    void SetEvent(const std::string& endFunction) { m_endLua = endFunction; }
    // 0 "1天 02:03:04", 1 seconds, 2 the largest unit: "1 D".
    void ShowType(int format);
    void ShowChangeTime(int seconds);

    // Without effect.
    void SetUseTTF(bool) {}  // the font stays as it was made

private:
    void countDown(float);

    bool m_systemFont = true;
    int m_fontSize = 20;
    bool m_hasStroke = false;
    engine::Color3 m_strokeColor{51, 51, 51};

    int m_timeLeft = 0;
    int m_timeFormat = 0;
    std::string m_daySuffix;
    std::string m_endLua;
};

// A text in a picture font of the caller's choice.
class QXBMLabel : public Widget<engine::Label, ENT_BM_LABEL> {
public:
    static QXBMLabel* create(const std::string& fontFile) { return engine::make<QXBMLabel>(fontFile); }
    bool init(const std::string& fontFile) { return Label::init() && setBitmapFont(fontFile); }

    void setColorEx(const engine::Color3& color) { setColor(color); }
};
