/*
 * Distorts a grid of vertices with waves that travel, fade and end by themselves. The run
 * functions queue a wave; step then takes the grid's original vertices into m_vertices, lets the
 * waves shift them in turn and writes the result back. NodeEffectGrid keeps a wave's clock and
 * place, while its subclasses decide how far a vertex moves. Overlapping waves add up, as each
 * works on the places that the one before it left.
 */
#include "map/hot_wave_3d.h"

#include <cmath>

#include "engine/view.h"
#include "map/map_manager.h"

using engine::Vec2;

// One wave: a point that travels and fades, and moves the vertices around it.
class NodeEffectGrid {
public:
    // A wave changes its own copy: the delay counts down, and a duration set to 0 ends it early.
    struct Course {
        engine::Node* map;  // the action runs on one of its children
        Vec2 start, end;
        float delay, duration;
    };

    explicit NodeEffectGrid(const Course& course) : m_course(course) {}
    virtual ~NodeEffectGrid() = default;

    bool end() const { return m_elapsed >= m_course.duration; }

    void update(HotWave3D& grid, float seconds) {
        // The frame in which the delay runs out shows the wave at its start, and the excess isn't
        // carried over. With a delay of 0.05 and frames of 0.03, the second frame starts the wave
        // and the third brings m_elapsed to 0.03.
        if (m_course.delay > 0) {
            m_course.delay -= seconds;
            if (m_course.delay > 0) return;
        } else {
            m_elapsed += seconds;
        }
        if (m_course.duration <= 0) return;
        const float progress = m_elapsed / m_course.duration;
        Vec2 point = m_course.start;
        if (m_course.map) {
            // Both ends are converted anew in each frame, so the wave stays on its ground while
            // the map moves. One whose start lies outside the window is ended here, and step drops
            // it.
            const Vec2 start = m_course.map->toWorld(m_course.start);
            if (!engine::Rect({}, engine::View::getInstance().getVisibleSize()).contains(start)) {
                m_course.duration = 0;
                return;
            }
            point = start.lerp(m_course.map->toWorld(m_course.end), progress);
        }
        // The last frame can carry progress beyond 1; without the bound the fade would turn
        // negative and reverse the push.
        distort(grid, point, std::max(0.f, 1 - progress));
    }

protected:
    // Moves each vertex by what the function answers for its place. The outermost ones usually stay, so that
    // the window's edge remains covered.
    template <class Shift>
    static void moveVertices(HotWave3D& grid, bool outermostToo, Shift shiftAt) {
        // With 8 columns of cells the vertices run from 0 to 8, and a margin of 1 moves those from
        // 1 to 7.
        const int margin = outermostToo ? 0 : 1;
        for (int row = margin; row <= grid.getRows() - margin; ++row) {
            for (int column = margin; column <= grid.getColumns() - margin; ++column) {
                engine::Vec3& vertex = *grid.getVec3(column, row);
                const Vec2 shift = shiftAt(Vec2(vertex.x, vertex.y));
                vertex.x += shift.x;
                vertex.y += shift.y;
            }
        }
    }

private:
    // The fade falls from 1 to 0 over the wave's duration.
    virtual void distort(HotWave3D& grid, const Vec2& point, float fade) const = 0;

    Course m_course;
    float m_elapsed = 0;
};

namespace {

class NodeActopnHotWave : public NodeEffectGrid {
public:
    // A kind out of range becomes 0, left, as distort uses it as an index without a check.
    NodeActopnHotWave(const Course& course, int kind, float radius)
        : NodeEffectGrid(course), m_kind(kind > 0 && kind < octDirCount ? kind : 0), m_radius(radius) {}

private:
    void distort(HotWave3D& grid, const Vec2& point, float fade) const override {
        // The diagonal of a cell, which is 3 wide and 2 high, as a unit vector.
        constexpr float x = 0.8320503f, y = 0.5547002f;
        const Vec2 pushes[] = {{1, 0}, {-x, y}, {0, -1}, {-x, -y}, {-1, 0}, {x, -y}, {0, 1}, {x, y}};
        const float scale = MapManager::getInstance().getMapScale();
        // Both grow with the map's scale, so the wave covers the same piece of ground at any zoom.
        const float radius = scale * m_radius, strength = scale * 128;
        const bool outermostToo = m_kind == HotWave3D::left || m_kind == HotWave3D::downLeft;
        moveVertices(grid, outermostToo, [&](const Vec2& vertex) {
            const float distance = point.distance(vertex);
            if (distance >= radius) return Vec2();
            // The push falls off with the square: halfway to the edge it is a quarter, 128 * 0.25
            // = 32 at scale 1 and full fade. The check above also keeps a radius of 0 from being a
            // divisor.
            const float nearness = (radius - distance) / radius;
            return pushes[m_kind] * (fade * strength * nearness * nearness);
        });
    }

    int m_kind;
    float m_radius;
};

// Pushes the ground on one side of its line against its direction.
class NodeKaitianWave : public NodeEffectGrid {
public:
    NodeKaitianWave(const Course& course, int direction) : NodeEffectGrid(course), m_direction(direction) {}

private:
    void distort(HotWave3D& grid, const Vec2& point, float fade) const override {
        if (m_direction < 0 || m_direction >= octDirCount) return;
        constexpr float reach = 240, strength = 12;
        // The angles of a half plane; opposite directions share one, and take opposite sides.
        constexpr std::pair<float, float> halves[] = {
            {0, 3.1415930f}, {-0.5880030f, 2.5535901f}, {-1.5707960f, 1.5707960f}, {-2.5535901f, 0.5880030f}};
        // Left (0) and right (4) share the first pair: for right the vertices at angles from 0 to
        // pi move, for left the others.
        const float low = halves[m_direction % 4].first, high = halves[m_direction % 4].second;
        const bool inside = m_direction >= HotWave3D::right;
        // em_WAVE counts from left, so adding DIR_LEFT turns its 0 into the map's own number for
        // left.
        const ZVMapPoint step = stepOf((m_direction + DIR_LEFT) % octDirCount);
        moveVertices(grid, false, [&](const Vec2& vertex) {
            const float distance = point.distance(vertex);
            if (distance >= reach || distance <= 0) return Vec2();
            const float angle = (vertex - point).angle();
            if ((low <= angle && angle <= high) != inside) return Vec2();
            // At a distance of 180 the root is sqrt(60 / 240) = 0.5, which moves the vertex by 6
            // times the step at full fade.
            return Vec2(step.x, step.y) * (-strength * fade * std::sqrt((reach - distance) / reach));
        });
    }

    int m_direction;
};

class NodeWaterRipple : public NodeEffectGrid {
public:
    using NodeEffectGrid::NodeEffectGrid;

private:
    // Lengths are parts of the window.
    void distort(HotWave3D& grid, const Vec2& point, float fade) const override {
        const engine::Size window = engine::View::getInstance().getVisibleSize();
        // The fade serves as the reach, so the ripple draws in as it ages: at 0.5, vertices half a
        // window away already rest.
        const float reach = std::max(fade, 0.01f);
        moveVertices(grid, false, [&](const Vec2& vertex) {
            const Vec2 way((point.x - vertex.x) / window.width, (point.y - vertex.y) / window.height);
            const float distance = way.length();
            if (distance >= reach) return Vec2();
            // 20 radians to a window make about three rings (20 / 6.28), none higher than a
            // hundredth of the window and all flatter towards the reach.
            const float height = std::sin(20 * distance - 400) * 0.01f * (reach - distance) / reach;
            const Vec2 shift = way.normalized() * height;
            return Vec2(shift.x * window.width, shift.y * window.height);
        });
    }
};

}  // namespace

// Defined here, where NodeEffectGrid is a complete type, as the unique_ptrs in m_waves need that
// to delete their waves.
HotWave3D::HotWave3D() = default;
HotWave3D::~HotWave3D() = default;

HotWave3D::em_WAVE HotWave3D::directionOf(const Vec2& movement) {
    // Indexed by the signs of x and y, each plus 1: a movement of {5, 0} finds [2][1], right.
    // Lengths up to 0.1 count as no movement.
    constexpr em_WAVE directions[3][3] = {
        {downLeft, left, upLeft}, {down, left, up}, {downRight, right, upRight}};
    const auto sign = [](float length) { return (length > 0.1f) - (length < -0.1f); };
    return directions[sign(movement.x) + 1][sign(movement.y) + 1];
}

bool HotWave3D::init(const engine::Size& cells) {
    // Only an upper bound, as step ends the action with its last wave.
    constexpr float longerThanAnyWave = 30 * 24 * 3600;
    initWithDuration(longerThanAnyWave, std::max(1, static_cast<int>(cells.width)),
                     std::max(1, static_cast<int>(cells.height)));
    // Cells have one more corner than their number each way: 8 x 6 cells need 9 * 7 = 63 vertices.
    // The counts are there only after initWithDuration.
    m_vertices.resize((getColumns() + 1) * (getRows() + 1));
    return true;
}

void HotWave3D::run(engine::Node* map, const Vec2& start, const Vec2& end, em_WAVE kind, float delay,
                    float duration, float radius, float) {
    const NodeEffectGrid::Course course{map, start, end, delay, duration};
    m_waves.push_back(std::make_unique<NodeActopnHotWave>(course, kind, radius));
}

void HotWave3D::runKaitian(engine::Node* map, const Vec2& start, const Vec2& end, em_WAVE direction,
                           float delay, float duration, float, float) {
    const NodeEffectGrid::Course course{map, start, end, delay, duration};
    m_waves.push_back(std::make_unique<NodeKaitianWave>(course, direction));
}

void HotWave3D::ruanWaterRipple(engine::Node* map, const Vec2& start, const Vec2& end, float delay,
                                float duration, float, float) {
    const NodeEffectGrid::Course course{map, start, end, delay, duration};
    m_waves.push_back(std::make_unique<NodeWaterRipple>(course));
}

engine::Vec3* HotWave3D::getVec3(int column, int row) {
    if (column < 0 || row < 0 || column > getColumns() || row > getRows()) return nullptr;
    return &m_vertices[row * (getColumns() + 1) + column];
}

void HotWave3D::step(float seconds) {
    engine::GridNode* grid = getGrid();
    if (!grid) return setDone();
    const auto forEachVertex = [this](auto visit) {
        for (int row = 0; row <= getRows(); ++row) {
            for (int column = 0; column <= getColumns(); ++column) visit(column, row, *getVec3(column, row));
        }
    };
    // Starting from the original places in each frame keeps the shifts from piling up over time.
    forEachVertex(
        [&](int column, int row, engine::Vec3& vertex) { vertex = grid->getOriginalVertex(column, row); });
    for (const auto& wave : m_waves) wave->update(*this, seconds);
    forEachVertex([&](int column, int row, engine::Vec3& vertex) { grid->setVertex(column, row, vertex); });

    std::erase_if(m_waves, [](const auto& wave) { return wave->end(); });
    // A step without waves ends the action as well, so the first wave has to be queued before the
    // first step.
    if (m_waves.empty()) setDone();
}
