/*
 * Moves particles in the node's own coordinates and draws each as one textured quad. init reserves
 * room and starts the updates. An update ages and moves the living, drops the expired and then
 * bears new ones, carrying the fraction of a birth over in m_due. A particle copies what it needs
 * from the settings at birth, so draw reads only the particles and the node's transform, color and
 * opacity.
 */
#include "engine/particles.h"

#include <cmath>
#include <numbers>

#include "engine/view.h"

namespace engine {

Particles* Particles::createSmoke() {
    Settings smoke;
    smoke.count = 200;
    smoke.rate = 50;
    smoke.life = {4, 1};
    smoke.area = {20, 0};
    smoke.angle = {90, 5};
    smoke.speed = {25, 10};
    smoke.startSize = {60, 10};
    smoke.startColor = {0.8f, 0.8f, 0.8f, 0.5f};
    smoke.endColor = {0.5f, 0.5f, 0.5f, 0};
    return create(smoke);
}

Particles* Particles::createRain() {
    Settings rain;
    rain.count = 1000;
    rain.rate = 220;
    rain.life = {4.5f, 0};
    // Half the width goes to either side of the node: a window 800 wide gives -400 to 400.
    rain.area = {View::getInstance().getWindowSize().width / 2, 0};
    rain.angle = {-90, 5};
    rain.speed = {130, 30};
    rain.gravity = {10, -10};
    rain.startSize = {4, 2};
    rain.startColor = {0.7f, 0.8f, 1, 1};
    rain.endColor = {0.7f, 0.8f, 1, 0.5f};
    return create(rain);
}

Particles* Particles::createSnow() {
    Settings snow;
    snow.count = 700;
    snow.rate = 10;
    snow.life = {45, 15};
    snow.area = {View::getInstance().getWindowSize().width / 2, 0};
    snow.angle = {-90, 5};
    snow.speed = {5, 1};
    snow.gravity = {0, -1};
    snow.startSize = {10, 5};
    snow.endColor = {1, 1, 1, 0};
    return create(snow);
}

bool Particles::init(const Settings& settings) {
    this->settings = settings;
    m_particles.reserve(settings.count);
    startUpdates();
    return true;
}

void Particles::setTexture(Texture* texture) {
    m_texture = texture;
    m_material.texture = texture;
}

float Particles::pick(const Range& range) {
    // Evenly spread over both sides of the middle: {4, 1} gives values from 3 to 5.
    return range.middle + range.variance * std::uniform_real_distribution<float>(-1, 1)(m_random);
}

void Particles::bear() {
    float angle = pick(settings.angle) * std::numbers::pi_v<float> / 180, speed = pick(settings.speed);
    Particle particle;
    particle.place = {pick({0, settings.area.x}), pick({0, settings.area.y})};
    particle.speed = Vec2(std::cos(angle), std::sin(angle)) * speed;
    particle.gravity = settings.gravity;
    // A variance larger than its middle can pick a negative number. Size stops at zero; life stops
    // just above it, since draw divides by it.
    particle.size = std::max(0.f, pick(settings.startSize));
    particle.growth = settings.growth;
    particle.life = std::max(0.01f, pick(settings.life));
    particle.age = 0;
    particle.from = settings.startColor;
    particle.to = settings.endColor;
    m_particles.push_back(particle);
}

void Particles::update(float seconds) {
    for (Particle& particle : m_particles) {
        particle.age += seconds;
        // The speed changes before the place, so gravity already counts in this step.
        particle.speed += particle.gravity * seconds;
        particle.place += particle.speed * seconds;
    }
    // Done before the births, so that the expired make room for them at once, and so that draw
    // finds every age below its life.
    std::erase_if(m_particles, [](const Particle& particle) { return particle.age >= particle.life; });
    size_t most = static_cast<size_t>(std::max(0, settings.count));
    // The backlog is capped at the count, so a long pause can't pile up births without end. A
    // birth that falls due while all places are taken is dropped, not put off. A rate of 50 over
    // 0.03 seconds gives 1.5: one particle is born and 0.5 waits for the next update.
    for (m_due = std::min(m_due + settings.rate * seconds, static_cast<float>(most)); m_due >= 1; --m_due) {
        if (m_particles.size() < most) bear();
    }
}

void Particles::draw(Renderer& renderer) {
    if (!m_texture || !m_texture->hasPixels()) return;
    const Transform& world = getWorldTransform();
    const Color3& tint = getDisplayedColor();
    float opacity = getDisplayedOpacity() / 255.f;
    for (const Particle& particle : m_particles) {
        float part = particle.age / particle.life;
        float alpha = std::lerp(particle.from.a, particle.to.a, part) * opacity;
        // The colors are multiplied by alpha here, as premultiplied blending needs. Smoke at
        // birth, with a white tint and full opacity, has 0.8 * 0.5 = 0.4, which becomes 102 of
        // 255.
        auto channel = [&](float from, float to, uint8_t tint) {
            return static_cast<uint8_t>(std::clamp(std::lerp(from, to, part) * alpha, 0.f, 1.f) * tint);
        };
        Color4 color(channel(particle.from.r, particle.to.r, tint.r),
                     channel(particle.from.g, particle.to.g, tint.g),
                     channel(particle.from.b, particle.to.b, tint.b),
                     static_cast<uint8_t>(std::clamp(alpha, 0.f, 1.f) * 255));
        float half = particle.size * std::lerp(1.f, particle.growth, part) / 2;
        Vertex* quad = renderer.addQuad(m_material);
        for (int i = 0; i < 4; ++i) {
            // Bit 0 of i chooses left or right, bit 1 bottom or top, so the corners run lower
            // left, lower right, upper left, upper right. The vertical texture coordinate runs the
            // other way, with 0 at the top.
            float right = static_cast<float>(i & 1), top = static_cast<float>(i >> 1);
            // The corner is offset before the transform, so the node's scale and rotation act on
            // the particle's shape as well as on its place.
            Vec2 place = world.apply(particle.place + Vec2(right * 2 - 1, top * 2 - 1) * half);
            quad[i] = {place.x, place.y, 0, color, right, 1 - top};
        }
    }
}

}  // namespace engine
