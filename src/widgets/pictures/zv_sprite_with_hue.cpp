#include "widgets/pictures/zv_sprite_with_hue.h"

#include "engine/shader.h"

using engine::Shader;

// One program for all: its values belong to each sprite.
static Shader* hueShader() {
    static auto* shader = new engine::Ref<Shader>;
    if (!*shader) *shader = Shader::createFromFiles("shaders/hueChange.vsh", "shaders/hueChange.fsh");
    return *shader;
}

void ZVSpriteWithHue::setHue(int hundredths) {
    if (std::exchange(m_hue, hundredths) != hundredths) chooseHueShader();
}

void ZVSpriteWithHue::SetLight(float light) {
    m_light = std::clamp(light, 0.1f, 2.f);
    chooseHueShader();
}

void ZVSpriteWithHue::InitHue() {
    if (m_hueForbidden) return InitNormal();
    if (IsHueMode()) return;
    m_mode = m_colorMode = Mode::hue;
    chooseHueShader();
}

// A picture with values of its own costs a draw call, so one whose colours stay as they are is drawn plainly.
void ZVSpriteWithHue::chooseHueShader() {
    if (!IsHueMode()) return;
    setShader(changesColors() ? hueShader() : nullptr);
    updateColorMatrix();
}

void ZVSpriteWithHue::InitNormal() {
    if (!IsNormalMode()) setShader(nullptr);
    m_mode = m_colorMode = Mode::normal;
}

void ZVSpriteWithHue::InitGray() {
    if (!IsGrayMode()) DrawnNode::setGray(true);
    m_mode = Mode::gray;
}

void ZVSpriteWithHue::BackGray() {
    if (m_colorMode == Mode::hue) {
        InitHue();
    } else {
        InitNormal();
    }
}

void ZVSpriteWithHue::onLookChanged() {
    Sprite::onLookChanged();
    updateColorMatrix();
}

// Turns the colours about the grey axis: white and grey stay as they are, 0 changes nothing.
void ZVSpriteWithHue::updateColorMatrix() {
    if (!IsHueMode() || !changesColors()) return;
    const float alpha = getDisplayedOpacity() / 255.f, strength = alpha * m_light;
    const float c = std::cos(getHue()), s = std::sin(getHue()), third = (1 - c) / 3,
                part = s / std::sqrt(3.f);
    const float same = (c + third) * strength, next = (third + part) * strength,
                last = (third - part) * strength;
    setShaderValue("u_hue", {same, next, last, last, same, next, next, last, same});
    setShaderValue("u_alpha", {alpha});
}
