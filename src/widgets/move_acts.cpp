#include "widgets/move_acts.h"

#include <cmath>
#include <numbers>

#include "engine/main_loop.h"
#include "engine/node.h"

using engine::Vec2;
using std::numbers::pi_v;

bool CircleMoveAct::initWithDuration(float duration, const Vec2& centre, float radiusStep, float angle) {
    if (!IntervalAction::initWithDuration(duration)) return false;
    m_centre = centre;
    m_radiusStep = radiusStep;
    const float perSecond = duration > 0 ? angle / duration : 0;
    m_anglePerUpdate = perSecond * engine::MainLoop::getInstance().getSecondsPerFrame() * pi_v<float> / 180;
    return true;
}

void CircleMoveAct::startWithTarget(engine::Node* target) {
    IntervalAction::startWithTarget(target);
    m_start = target->getPosition();
}

void CircleMoveAct::update(float) {
    if (!getTarget()) return;
    m_radiusScale += m_radiusStep;
    const float angle = m_anglePerUpdate * static_cast<float>(++m_updates);
    const Vec2 from = m_start - m_centre;
    const Vec2 turned(from.x * std::cos(angle) - from.y * std::sin(angle),
                      from.x * std::sin(angle) + from.y * std::cos(angle));
    getTarget()->setPosition(m_centre + turned * m_radiusScale);
}

bool OvalMove::initWithDuration(float duration, const OvalConfig& config) {
    m_config = config;
    return IntervalAction::initWithDuration(duration);
}

void OvalMove::update(float progress) {
    if (!getTarget()) return;
    const float angle = angleAt(progress);
    getTarget()->setPosition(m_config.center +
                             Vec2(m_config.radiusX * std::cos(angle), m_config.radiusY * std::sin(angle)));
}

float MoveOvalBy::angleAt(float progress) const {
    return (m_config.anticlockwise ? progress : 1 - progress) * 2 * pi_v<float>;
}

float MoveOvalTo::angleAt(float progress) const {
    return (m_config.startAngle + m_config.sweepAngle * progress) * pi_v<float> / 180;
}
