// Many small pictures that are born, fly and fade: smoke, rain, snow.
#pragma once

#include <random>
#include <vector>

#include "engine/drawn_node.h"

namespace engine {

class Particles : public DrawnNode {
public:
    // A value that differs from particle to particle by up to so much in both directions.
    struct Range {
        float middle = 0, variance = 0;
    };
    struct Color {
        float r = 1, g = 1, b = 1, a = 1;
    };
    struct Settings {
        int count = 100;         // at most at one time
        float rate = 10;         // born in a second
        Range life{1, 0};        // seconds
        Vec2 area;               // how far from the node's position they are born, to both sides
        Range angle{90, 0};      // of their flight, in degrees, counter-clockwise from the right
        Range speed;             // units a second
        Vec2 gravity;            // change of the speed in a second
        Range startSize{10, 0};  // units
        float growth = 1;        // the size at the end, as a part of that at the start
        Color startColor, endColor;
    };

    // Presets, born around the node's position: smoke rises from it; rain and snow fall from a line as wide
    // as the window.
    static Particles* createSmoke();
    static Particles* createRain();
    static Particles* createSnow();
    static Particles* create(const Settings& settings) { return make<Particles>(settings); }
    bool init(const Settings& settings);

    // May change at any time; particles that fly keep what they were born with.
    Settings settings;

    // Without one nothing is drawn.
    void setTexture(Texture* texture);

    size_t getParticleCount() const { return m_particles.size(); }
    void update(float seconds) override;
    void draw(Renderer& renderer) override;

private:
    struct Particle {
        Vec2 place, speed, gravity;
        float size, growth;
        float life, age;
        Color from, to;
    };
    float pick(const Range& range);
    void bear();

    Ref<Texture> m_texture;
    std::vector<Particle> m_particles;
    float m_due = 0;  // particles to be born, with the part of one that is left over
    std::minstd_rand m_random;
};

}  // namespace engine
