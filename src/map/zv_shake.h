// Actions that shake a node about the place where it stood at their start, and put it back there.
#pragma once

#include "engine/action.h"
#include "engine/geometry.h"

// Grows stronger towards its end, and keeps to whole pixels. The strengths are the largest offsets.
class ZVShake : public engine::IntervalAction {
public:
    static ZVShake* create(float seconds, float strengthX, float strengthY) {
        return engine::make<ZVShake>(seconds, strengthX, strengthY);
    }
    static ZVShake* createWithStrength(float seconds, float strengthX, float strengthY) {
        return create(seconds, strengthX, strengthY);
    }
    bool init(float seconds, float strengthX, float strengthY);

    void startWithTarget(engine::Node* target) override;
    void update(float progress) override;
    void stop() override;

protected:
    engine::Vec2 randomPlace(float partOfStrength) const;

private:
    engine::Vec2 m_start, m_strength;
};

// Dies away.
class ZVFallOffShake : public ZVShake {
public:
    static ZVFallOffShake* create(float seconds, float strengthX, float strengthY) {
        return engine::make<ZVFallOffShake>(seconds, strengthX, strengthY);
    }
    static ZVFallOffShake* createWithStrength(float seconds, float strengthX, float strengthY) {
        return create(seconds, strengthX, strengthY);
    }

    void update(float progress) override;
};
