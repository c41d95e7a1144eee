// Moves along circles and ellipses.
#pragma once

#include <cmath>

#include "engine/action.h"
#include "engine/geometry.h"

// An ellipse in the parent of the node that moves; angles in degrees, counter-clockwise from the right.
struct OvalConfig {
    engine::Vec2 center;
    float radiusX = 0, radiusY = 0;
    bool anticlockwise = false;  // the way of MoveOvalBy
    float startAngle = 0;        // where MoveOvalTo begins
    float sweepAngle = 0;        // how far it turns; below 0 the other way
};

// Turns a node about a centre by an angle in degrees, a step each frame. With each step its distance grows by
// a share of the first one.
class CircleMoveAct : public engine::IntervalAction {
public:
    static CircleMoveAct* create(float duration, const engine::Vec2& centre, float radiusStep, float angle) {
        return engine::make<CircleMoveAct>(duration, centre, radiusStep, angle);
    }
    bool init(float duration, const engine::Vec2& centre, float radiusStep, float angle) {
        return initWithDuration(duration, centre, radiusStep, angle);
    }
    bool initWithDuration(float duration, const engine::Vec2& centre, float radiusStep, float angle);
    void startWithTarget(engine::Node* target) override;
    void update(float progress) override;

private:
    engine::Vec2 m_centre, m_start;
    float m_radiusStep = 0, m_radiusScale = 1;
    float m_anglePerUpdate = 0;  // radians
    int m_updates = 0;
};

// Moves a node over an ellipse by the angle that belongs to a part of the way.
class OvalMove : public engine::IntervalAction {
public:
    bool init(float duration, const OvalConfig& config) { return initWithDuration(duration, config); }
    bool initWithDuration(float duration, const OvalConfig& config);
    void update(float progress) override;

protected:
    virtual float angleAt(float progress) const = 0;  // radians

    OvalConfig m_config;
};

// Once around.
class MoveOvalBy : public OvalMove {
public:
    static MoveOvalBy* create(float duration, const OvalConfig& config) {
        return engine::make<MoveOvalBy>(duration, config);
    }
    // The offset from the centre at a part of the way.
    float getPositionXAtOval(float progress) const { return m_config.radiusX * std::cos(angleAt(progress)); }
    float getPositionYAtOval(float progress) const { return m_config.radiusY * std::sin(angleAt(progress)); }

protected:
    float angleAt(float progress) const override;
};

// Along an arc.
class MoveOvalTo : public OvalMove {
public:
    static MoveOvalTo* create(float duration, const OvalConfig& config) {
        return engine::make<MoveOvalTo>(duration, config);
    }
    // The offset from the centre at an angle in radians.
    float getPositionXAtOval(float angle) const { return m_config.radiusX * std::cos(angle); }
    float getPositionYAtOval(float angle) const { return m_config.radiusY * std::sin(angle); }

protected:
    float angleAt(float progress) const override;
};
