/*
 * Puts a layer into a scene of its own and gives it one picture, picked by the clock and scaled to
 * cover the window.
 */
#include "app/scene_game_logo.h"

#include <cmath>
#include <ctime>

#include "engine/log.h"
#include "engine/view.h"

engine::Scene* CSceneGameLogo::createScene() {
    auto* scene = engine::Scene::create();
    scene->addChild(create());
    return scene;
}

bool CSceneGameLogo::init() {
    if (!Layer::init()) return false;
    m_logo =
        engine::Sprite::create(engine::format("logo%d.png", static_cast<int>(std::time(nullptr) % 3) + 1));
    // Without its picture the layer stays empty, but creating it still succeeds.
    if (!m_logo) return true;
    const engine::Size window = engine::View::getInstance().getWindowSize(), logo = m_logo->getContentSize();
    // The larger ratio leaves no gap: a 640x480 logo in a 1280x720 window gets max(2, 1.5) = 2 and
    // overhangs in height.
    m_logo->setScale(std::max(window.width / logo.width, window.height / logo.height));
    m_logo->setPosition(std::floor(window.width / 2), std::floor(window.height / 2));
    addChild(m_logo);
    return true;
}
