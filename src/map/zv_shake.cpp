/*
 * Each update sets the target to the place noted by startWithTarget plus a fresh random offset, so
 * the shake can't drift and stop can put the node back.
 */
#include "map/zv_shake.h"

#include <cstdlib>

#include "engine/node.h"

bool ZVShake::init(float seconds, float strengthX, float strengthY) {
    m_strength = {strengthX, strengthY};
    return initWithDuration(seconds);
}

void ZVShake::startWithTarget(engine::Node* target) {
    IntervalAction::startWithTarget(target);
    m_start = target->getPosition();
}

engine::Vec2 ZVShake::randomPlace(float partOfStrength) const {
    // Gives -1 to 1. The 2.0 makes the product a double, which can't overflow as an int might.
    const auto swing = [] { return static_cast<float>(2.0 * std::rand() / RAND_MAX - 1); };
    const float x = swing() * m_strength.x, y = swing() * m_strength.y;
    return m_start + engine::Vec2(x, y) * partOfStrength;
}

void ZVShake::update(float progress) {
    const engine::Vec2 place = randomPlace(progress);
    getTarget()->setPosition(std::trunc(place.x), std::trunc(place.y));
}

void ZVShake::stop() {
    if (getTarget()) getTarget()->setPosition(m_start);
    IntervalAction::stop();
}

void ZVFallOffShake::update(float progress) {
    // At progress 0.25 three quarters of the strength are left.
    getTarget()->setPosition(randomPlace(1 - progress));
}
