/*
 * Sets up a waiting scene in two steps: init chooses the login picture and adds the health advice,
 * then onEnter adds a new film from createFilm.
 */
#include "app/film_scene.h"

#include <algorithm>
#include <ctime>

#include "engine/log.h"
#include "engine/view.h"
#include "login/pieces.h"
#include "world/world.h"

using engine::Vec2;

bool FilmScene::init() {
    if (!Scene::init()) return false;
    // Another picture behind the login screens each time.
    World::getInstance().SetLoginPic(
        engine::format("logo%d.png", static_cast<int>(std::time(nullptr) % 3) + 1));
    login::addHealthAdvice(this, 0);
    return true;
}

engine::VideoPlayer* FilmScene::createFilm() {
    const engine::Size filmSize{1920, 970}, visible = engine::View::getInstance().getVisibleSize();
    auto* film = engine::VideoPlayer::create();
    film->setPosition(Vec2(visible) / 2);
    film->setAnchorPoint({0.5f, 0.5f});
    film->setContentSize(filmSize);
    // The larger ratio wins, so no edge stays bare: on 1280 x 720 that is 0.742, not 0.667, and
    // the film, 1425 wide, is cut at the sides.
    film->setScale(std::max(visible.width / filmSize.width, visible.height / filmSize.height));
    film->setFile("Video/loop.mp4");
    film->setLooping(true);
    film->play();
    return film;
}

void FilmScene::onEnter() {
    constexpr int filmOrder = 2;
    addChild(createFilm(), filmOrder);
    Scene::onEnter();
}
