// Waves that skills send over the ground: a heat shimmer, a split and a water ripple. They all distort one
// grid, which is there for as long as one of them runs.
#pragma once

#include <memory>
#include <vector>

#include "engine/grid.h"

class NodeEffectGrid;

class HotWave3D : public engine::GridAction {
public:
    using Vec2 = engine::Vec2;
    enum em_WAVE { left, upLeft, up, upRight, right, downRight, down, downLeft };
    static em_WAVE directionOf(const Vec2& movement);  // left for none

    static HotWave3D* create(const engine::Size& cells) { return engine::make<HotWave3D>(cells); }
    HotWave3D();
    ~HotWave3D() override;
    bool init(const engine::Size& cells);

    // Each wave waits for its delay, then travels from start to end, which are places in the map. Without a
    // map it stays at its start, in the window. Only the heat shimmer has a radius.
    void run(engine::Node* map, const Vec2& start, const Vec2& end, em_WAVE kind, float delay, float duration,
             float radius, float extra);
    void runKaitian(engine::Node* map, const Vec2& start, const Vec2& end, em_WAVE direction, float delay,
                    float duration, float radius, float extra);
    void ruanWaterRipple(engine::Node* map, const Vec2& start, const Vec2& end, float delay, float duration,
                         float radius, float extra);

    engine::Vec3* getVec3(int column, int row);  // as this frame's waves have moved it; null outside the grid

    void step(float seconds) override;

private:
    std::vector<std::unique_ptr<NodeEffectGrid>> m_waves;
    std::vector<engine::Vec3> m_vertices;  // row by row
};
