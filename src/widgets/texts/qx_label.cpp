/*
 * Gives a text label its font, its outline and a countdown. init settles which font is used, and
 * setFontSize goes by that. For the countdown, setRunTime stores and shows the seconds and starts
 * a timer of one second; countDown takes one off at each tick, and at the end it stops the timer
 * and calls the script. What is shown is chosen in ShowChangeTime by the format that ShowType has
 * set.
 */
#include "widgets/texts/qx_label.h"

#include <algorithm>

#include "base/text.h"
#include "engine/log.h"
#include "lua/script.h"

// Without the game's font the texts show all the same.
bool QXLabel::init(bool systemFont) {
    if (!Label::init()) return false;
    m_systemFont = systemFont || !setBitmapFont("fonts/itemFont.fnt");
    return true;
}

// The letters of the game's font are smaller than its nominal size, so that size is scaled up.
void QXLabel::setFontSize(int size) {
    if (!m_systemFont) m_fontSize = std::max(size, 8);
    // In the game's font a size of 20 is set as 28.
    Label::setFontSize(m_systemFont ? size : std::round(size * 1.414f));
}

void QXLabel::setColorEx(const engine::Color3& color, const engine::Color3& strokeColor) {
    m_strokeColor = strokeColor;
    setColor(color);
    // The outline is a shadow with a colour of its own, so it has to be set again to take the new
    // one.
    if (m_hasStroke) SetStroke(true);
}

void QXLabel::SetStroke(bool on) {
    m_hasStroke = on;
    if (on) {
        setShadow(engine::Color4(m_strokeColor), {1, 1});
    } else {
        removeShadow();
    }
}

bool QXLabel::CheckString(const std::string& text) const {
    std::vector<std::string> characters;
    SplitStringInVector(text, characters);
    const Label* system = Label::create();
    return std::all_of(characters.begin(), characters.end(), [&](const std::string& character) {
        return hasCharacters(character) || system->hasCharacters(character);
    });
}

bool QXLabel::hitText(const engine::Vec2& world) const {
    const engine::Size size = getContentSize();
    // The margin of 8 on each side makes small texts easier to hit: one of 100 x 20 reacts from -8
    // to 108 across and from -8 to 28 up.
    return isVisible() && engine::Rect(-8, -8, size.width + 16, size.height + 16).contains(toNode(world));
}

void QXLabel::SetTime(int seconds, const std::string& endFunction) {
    m_daySuffix = "天";
    m_endLua = endFunction;
    setRunTime(seconds);
}

void QXLabel::setRunTime(int seconds) {
    m_timeLeft = seconds;
    ShowChangeTime(seconds);
    PlayAgain();
}

void QXLabel::PlayAgain() {
    // Stopped first, so a repeated start leaves one timer and not two that count at double speed.
    StopTime();
    // With nothing left no timer starts, so the end function isn't called either.
    if (m_timeLeft > 0) startTimer({this, &QXLabel::countDown}, 1);
}

void QXLabel::StopTime() {
    stopTimer({this, &QXLabel::countDown});
}

void QXLabel::ShowType(int format) {
    m_timeFormat = format;
    ShowChangeTime(m_timeLeft);
}

void QXLabel::ShowChangeTime(int seconds) {
    using engine::format;
    // 93784 seconds are 1 day and 02:03:04.
    const int days = seconds / 86400, hours = seconds % 86400 / 3600, minutes = seconds % 3600 / 60;
    const std::string clock = format("%02d:%02d:%02d", hours, minutes, seconds % 60);
    // Stands for a time without end, whatever the format; no timer runs for it, as it isn't above
    // 0.
    if (seconds <= -2) {
        setString("∞");
    } else if (m_timeFormat == 0) {
        setString(days == 0 ? clock : format("%d%s %s", days, m_daySuffix.c_str(), clock.c_str()));
    } else if (m_timeFormat == 1) {
        setString(std::to_string(seconds));
    } else if (m_timeFormat == 2) {
        setString(days > 0      ? format("%d D", days)
                  : hours > 0   ? format("%d H", hours)
                  : minutes > 0 ? format("%d M", minutes)
                                : format("%d S", seconds));
    }
}

void QXLabel::countDown(float) {
    if (--m_timeLeft > 0) return ShowChangeTime(m_timeLeft);
    // The timer stops before the script is called, so a new time that the script sets from there
    // keeps running.
    StopTime();
    if (m_timeFormat == 2) {
        setString("00:00");
    } else {
        ShowChangeTime(0);
    }
    if (!m_endLua.empty()) LuaControl::GetInstance()->CallFunc(m_endLua, "%ui", getThisHandleID());
}
