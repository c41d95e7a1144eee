// The film before the game: for three seconds, or until the player touches it.
#pragma once

#include "engine/scene.h"

class PlayVideo : public engine::Scene {
public:
    static PlayVideo* createScene() { return engine::make<PlayVideo>(); }
    bool init() override;
    void onEnter() override;

    void updateHide();  // on to the update
};
