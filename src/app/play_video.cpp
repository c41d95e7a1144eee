/*
 * Plays the film over a cleared black background and then gives way to the update scene. A touch
 * or the timer that starts on entering leads there, both through the same method.
 */
#include "app/play_video.h"

#include "app/film_scene.h"
#include "app/update_scene.h"
#include "engine/actions.h"
#include "engine/main_loop.h"
#include "engine/renderer.h"

static constexpr float seconds = 3;

bool PlayVideo::init() {
    if (!Scene::init()) return false;
    engine::Renderer::getInstance().setClearColor({0, 0, 0, 0});
    addChild(FilmScene::createFilm());
    auto* listener = engine::MultiTouchListener::create();
    listener->began = [this](const engine::MultiTouchListener::Touches&) { updateHide(); };
    addTouchListener(listener);
    return true;
}

void PlayVideo::onEnter() {
    Scene::onEnter();
    // Started here and not in init, so the three seconds count from the moment the scene is
    // entered.
    runAction(engine::Sequence::create(
        {engine::Delay::create(seconds), engine::Call::create({this, &PlayVideo::updateHide})}));
}

void PlayVideo::updateHide() {
    engine::MainLoop::getInstance().replaceScene(UpdateScene::createForEverybody());
}
