// What the scenes have in common in which the player waits: a film that repeats behind everything, and the
// texts of the game's logo below.
#pragma once

#include "engine/label.h"
#include "engine/scene.h"
#include "engine/sprite.h"
#include "engine/video_player.h"

class FilmScene : public engine::Scene {
public:
    bool init() override;
    void onEnter() override;

    // The film, playing, so large that it covers the screen.
    static engine::VideoPlayer* createFilm();
};
