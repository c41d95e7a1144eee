// A wheel of pictures behind a window of one picture's size: it rolls some rounds and stops at a chosen
// value.
#pragma once

#include <string>
#include <vector>

#include "engine/clipping.h"
#include "widgets/pictures/qx_ui_sprite.h"

class QXSlotMachine : public Widget<engine::Node, ENT_SLOT_MACHINE> {
public:
    // Values from 0 are pictures that follow each other by their ids, laid out upwards (0), to the right (1),
    // downwards (2) or to the left (3).
    static QXSlotMachine* create(const std::string& firstPicture, int count, int direction) {
        return engine::make<QXSlotMachine>(firstPicture, count, direction);
    }
    bool init(const std::string& firstPicture, int count, int direction);

    // What doesn't fit is ignored. Rounds and end value set while the wheel rolls count from its next run on.
    void SetRound(int rounds);      // 1 to 20
    void SetSpeed(int speed);       // pixels a second, from 10
    void SetRunType(int type);      // 0 slows down, 1 runs evenly
    void SetStartValue(int value);  // stops the wheel there, silently
    void SetEndValue(int value);
    void SetSoundID(int rollingSound, int stopSound);
    // A script's function, called at the end with the handle and the value.
    void SetStopEvent(const std::string& function) { m_stopLua = function; }

    void DoRun();  // from anew when it rolls already

private:
    static constexpr int none = -1;

    bool isUpright() const { return m_direction == 0 || m_direction == 2; }
    engine::Vec2 placeOf(float distance) const;  // along the direction
    engine::Vec2 wheelAt(float distance) const { return -placeOf(distance); }
    float cellExtent() const { return isUpright() ? m_cell.height : m_cell.width; }
    void addStrip(const std::vector<QXUISprite*>& pictures);
    std::vector<QXUISprite*> makePictures() const;
    void showAll();
    void DoStopEvent();
    void rest();  // at the end value, with what was set meanwhile

    engine::Node* m_wheel = nullptr;
    std::vector<std::string> m_pictures;
    std::vector<engine::Node*> m_strips;
    std::vector<QXUISprite*> m_firstStrip;
    engine::Size m_cell{10, 10};
    int m_direction = 0;
    int m_stripLength = 0;
    int m_speed = 100;
    int m_runType = 0;
    int m_rounds = 1, m_pendingRounds = none;
    int m_value = 0, m_endValue = 0, m_pendingEndValue = none;
    engine::Vec2 m_runTarget;
    int m_rollingSound = 0, m_stopSound = 0;
    bool m_isRunning = false;
    std::string m_stopLua;
};
