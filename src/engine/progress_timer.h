// A picture of which only a share is shown: swept around a point or cut along its axes.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/actions.h"
#include "engine/sprite.h"

namespace engine {

class ProgressTimer : public Node {
public:
    enum class Type { radial, bar };

    static ProgressTimer* create() { return make<ProgressTimer>(); }
    static ProgressTimer* create(Sprite* picture) { return make<ProgressTimer>(picture); }
    bool init() override;
    bool init(Sprite* picture);

    // The timer takes the picture's size. It may get one late or another one later; all else stays.
    void setPicture(Sprite* picture);
    Sprite* getPicture() const { return m_picture; }
    void setContentSize(const Size& size) override;

    // From 0 to 100.
    void setPercentage(float percentage);
    float getPercentage() const { return m_percentage; }

    // Radial: clockwise from above the midpoint. A bar grows from the midpoint: (0, 0) is the left and lower
    // edge, (1, 1) the right and upper one.
    void setType(Type type) { m_type = type; }
    Type getType() const { return m_type; }
    void setMidpoint(const Vec2& partOfSize) { m_midpoint = partOfSize; }
    const Vec2& getMidpoint() const { return m_midpoint; }
    // How much a bar's width and height follow the percentage, from 0 (always whole) to 1.
    void setBarChangeRate(const Vec2& rate) { m_barChangeRate = rate; }
    const Vec2& getBarChangeRate() const { return m_barChangeRate; }
    // Radial: counter-clockwise.
    void setReverseDirection(bool reverse) { m_reverse = reverse; }
    bool isReverseDirection() const { return m_reverse; }

    void draw(Renderer& renderer) override;

private:
    // What lies to the left of a line, seen along its direction. A region is what lies so to all its lines.
    struct Line {
        Vec2 from, direction;
    };
    using Region = std::span<const Line>;  // four at most

    void addBar();
    void addSweep();
    void addRegion(Region region);
    void addTriangle(Region region, const std::array<Vec2, 3>& corners);

    Ref<Sprite> m_picture;
    float m_percentage = 0;
    Type m_type = Type::radial;
    Vec2 m_midpoint{0.5f, 0.5f};
    Vec2 m_barChangeRate{1, 1};
    bool m_reverse = false;
    std::vector<Vertex> m_vertices;  // of this frame; kept for their memory
    std::vector<uint16_t> m_triangles;
};

// Carries the percentage of a progress timer from one value to another; nothing happens to other nodes.
class ProgressFromTo : public IntervalAction {
public:
    static ProgressFromTo* create(float seconds, float from, float to) {
        return make<ProgressFromTo>(seconds, from, to);
    }
    bool init(float seconds, float from, float to);
    void update(float progress) override;

private:
    float m_from = 0, m_to = 100;
};

}  // namespace engine
