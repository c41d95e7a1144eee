// A logo that fills the screen: one of three, by chance. A scene of its own, which the start doesn't use.
#pragma once

#include "engine/scene.h"
#include "engine/sprite.h"

class CSceneGameLogo : public engine::Layer {
public:
    static engine::Scene* createScene();
    static CSceneGameLogo* create() { return engine::make<CSceneGameLogo>(); }
    bool init() override;

private:
    engine::Ref<engine::Sprite> m_logo;
};
