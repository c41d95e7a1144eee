// A picture whose colours can be turned about the grey axis and lit, or be taken away.
#pragma once

#include "engine/sprite.h"

class ZVSpriteWithHue : public engine::Sprite {
public:
    static ZVSpriteWithHue* create() { return engine::make<ZVSpriteWithHue>(); }

    // The turn, in hundredths of a radian and in radians, and the light, from 0.1 to 2. Both show in hue
    // mode.
    void setHue(int hundredths);
    int GetHueEx() const { return m_hue; }
    float getHue() const { return m_hue / 100.f; }
    void SetLight(float light);

    // Modes. BackGray leaves the grey one for the one before.
    void InitHue();
    void InitNormal();
    void InitGray();
    void BackGray();
    bool IsHueMode() const { return m_mode == Mode::hue; }
    bool IsNormalMode() const { return m_mode == Mode::normal; }
    bool IsGrayMode() const { return m_mode == Mode::gray; }
    // While it is forbidden, hue mode is the normal one.
    void SetForbidenHue(bool forbidden) { m_hueForbidden = forbidden; }
    bool IsForbiddenHue() const { return m_hueForbidden; }

protected:
    void onLookChanged() override;

private:
    enum class Mode { normal, hue, gray };
    bool changesColors() const { return m_hue != 0 || m_light != 1; }
    void chooseHueShader();
    void updateColorMatrix();

    Mode m_mode = Mode::normal;
    Mode m_colorMode = Mode::normal;  // the one that grey goes back to
    int m_hue = 0;
    float m_light = 1;
    bool m_hueForbidden = false;
};
