// The pad in the lower left of the screen with which a thumb steers the player: in eight directions, walking
// within the pad and running beyond it.
#pragma once

#include <optional>
#include <string>

#include "engine/scene.h"

class LocalPlayer;
class QXUISprite;

// The part of the screen in which a touch takes the joystick: percentages of its width and height.
class GameSettings {
public:
    static GameSettings& getInstance();
    static void destroyInstance();  // the next one reads the settings again

    int GetJoystickRangeX() const { return m_rangeX; }
    int GetJoystickRangeY() const { return m_rangeY; }
    void SetJoystickRangeX(int percent);
    void SetJoystickRangeY(int percent);

    GameSettings();

private:
    int m_rangeX, m_rangeY;
};

class Joystick : public engine::Layer {
public:
    using Vec2 = engine::Vec2;

    static Joystick* create() { return engine::make<Joystick>(); }
    bool init() override;
    void onExit() override;

    // It takes touches and steers from Active to Inactive.
    void Active();
    void Inactive();
    void update(float seconds) override;

    // Look and place. An empty id leaves that picture as it is.
    void SetJoyPic(const std::string& pad, const std::string& arrow, const std::string& thumb,
                   const std::string& restPad, const std::string& walkRing, const std::string& runRing);
    void UpdateSetState();  // follows the player's settings
    void SetCenterPos(const Vec2& centre);
    void SetMaxMoveDistance(int distance) { m_chosenMaxDistance = distance; }

    // Brakes: a short wait after a change of maps or the use of an item, and the server's freeze.
    void SetWait(float seconds) { m_wait = seconds; }
    void MoveInCD() { m_waitLeft = m_wait; }
    void SetCheatSleep(bool frozen);
    bool GetCheatSleep() const { return m_frozen; }

    // The touch.
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    void onTouchCancelled(const engine::Touch& touch) override { onTouchEnded(touch); }
    void DoTouchEnd();
    void CloseTouch();                            // and ignores the rest of it
    bool isActive() const { return m_active; }    // the thumb has moved and is still down
    bool isUseLast() const { return m_useLast; }  // it has moved during the latest touch
    int getTouchFrame() const { return m_active ? m_touchFrame : -1; }
    Vec2 getDirection() const { return (m_thumbPoint - m_centre).normalized(); }
    float getVelocity() const { return m_thumbPoint.distance(m_centre); }

private:
    enum class Zone { dead, walk, run };

    int getPadRadius() const;
    int getDeadZone() const;
    int getMaxDistance() const;
    Zone zoneAt(const Vec2& point) const;
    bool isInCorner(const Vec2& point) const;
    Vec2 getFixedCentre() const;
    void moveThumb(const Vec2& touched);
    void lightRing(Zone zone);
    void letGo();
    bool holdsStill(LocalPlayer& player, float seconds);
    void steer(LocalPlayer& player);

    QXUISprite *m_pad = nullptr, *m_arrow = nullptr, *m_walkRing = nullptr, *m_runRing = nullptr;
    QXUISprite* m_thumb = nullptr;
    QXUISprite* m_restPad = nullptr;  // shows where the fixed pad will appear

    // Settings.
    int m_moveLock = 0;
    bool m_isFixed = true, m_isUnbounded = true;
    std::optional<int> m_chosenMaxDistance;

    Vec2 m_centre, m_thumbPoint;
    Zone m_zone = Zone::dead;
    std::optional<int> m_finger;  // the one that holds it
    bool m_followsTouch = false, m_active = false, m_useLast = false;
    int m_touchFrame = 0;

    float m_wait = 0.5f, m_waitLeft = 0;
    bool m_frozen = false;
};
