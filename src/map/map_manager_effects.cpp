// What changes the look and sound of the map for a while.
#include <cstdlib>

#include "config/animations.h"
#include "engine/actions.h"
#include "engine/shape_node.h"
#include "engine/texture_cache.h"
#include "engine/view.h"
#include "map/map_animations.h"
#include "map/map_manager_state.h"
#include "map/zv_shake.h"
#include "resource/sound_mgr.h"
#include "widgets/scene_order.h"
#include "widgets/windows.h"

using engine::Particles;
using engine::Vec2;

// Runs the passing effects around the map: weather, darkness, shakes, waves, animations on cells,
// music and grid lines. Weather nodes are collected in m_state->weather so that removeWeather can
// detach them together and make room for the next kind. Animations on cells are entries in
// mapEffects: AddMapEffect creates or renews them, DelMapEffect and MapEffectPlayOver only mark
// them inactive, and UpdateMapEffect, called with the time passed, removes them in steps of a
// second. The grid is one drawing the size of the window, which updateMapGird shifts along with
// the map.
static engine::Size sizeOfWindow() {
    return engine::View::getInstance().getWindowSize();
}

// Weather. It lies in the scene, so that it stays in the window while the map moves.

void MapManager::addClimateObject(const Vec2& inWindow, const std::string& atlas) {
    State::Weather& weather = m_state->weather;
    // The flag is tested and set at once, so a second call adds nothing until removeWeather has
    // reset it.
    if (std::exchange(weather.isShown, true)) return;
    constexpr float drawnForHeight = 460;
    constexpr int usualFrames = 15;
    // The suffix joins the text before it is read as a number: atlas "12" becomes "1200400" and
    // then 1200400.
    const std::string usual = "7301600400", picture = atlas.empty() ? usual : atlas + "00400";
    engine::Node* climate = engine::Node::create();
    climate->addChild(createAnimation(std::atoll(picture.c_str()), usual, usualFrames));
    climate->setPosition(inWindow);
    // The picture grows with the visible height: 920 gives a scale of 2.
    climate->setScale(engine::View::getInstance().getVisibleSize().height / drawnForHeight);
    widgets::Windows::getInstance().getWorldScene()->addChild(climate);
    weather.nodes.emplace_back(climate);
}

// Besides showing the particles, this records them twice: in nodes, so that removeWeather finds
// them, and as the emitter that setEmitterPosition moves.
Particles* MapManager::State::Weather::addEmitter(Particles* particles, const std::string& picture) {
    particles->setTexture(engine::TextureCache::getInstance().load(picture));
    widgets::Windows::getInstance().getWorldScene()->addChild(particles, SceneOrder::weatherParticles);
    nodes.emplace_back(particles);
    return emitter = particles;
}

void MapManager::initSandStorm() {
    if (m_state->weather.isShown) return;
    Particles* sand = m_state->weather.addEmitter(Particles::createSmoke(), "Particles/fire.png");
    sand->settings.gravity = {-100, 0};
    sand->settings.speed.variance = 500;
    sand->setPosition(Vec2(sizeOfWindow()) / 2);
}

void MapManager::initRain() {
    if (std::exchange(m_state->weather.isShown, true)) return;
    Particles::Settings& rain =
        m_state->weather.addEmitter(Particles::createRain(), "Particles/fire.png")->settings;
    rain.life.middle = 1;
    rain.speed.middle = 2000;
    setEmitterPosition();
}

void MapManager::initSnow() {
    if (std::exchange(m_state->weather.isShown, true)) return;
    Particles::Settings& snow =
        m_state->weather.addEmitter(Particles::createSnow(), "Particles/snow.png")->settings;
    snow.life = {4, 1};
    snow.gravity = {0, -10};
    snow.speed = {130, 30};
    // Has to follow the new life: particles that live 4 seconds on average and are emitted at a
    // quarter of count per second keep about count of them in the air.
    snow.rate = snow.count / snow.life.middle;
    snow.startColor = {0.9f, 0.9f, 0.9f, 1};
    setEmitterPosition();
}

// Puts the emitter at the middle of the window's top edge, from where rain and snow fall; does
// nothing without an emitter.
void MapManager::setEmitterPosition() {
    if (m_state->weather.emitter)
        m_state->weather.emitter->setPosition(sizeOfWindow().width / 2, sizeOfWindow().height);
}

void MapManager::removeWeather() {
    // The nodes must leave the scene before the reset below, which empties the list that leads to
    // them.
    for (const auto& node : m_state->weather.nodes) node->removeFromParent();
    m_state->weather = {};
}

// Blindness.

void MapManager::ShowDark(bool show, int seconds) {
    // The darkness may be missing, and then calls have no effect. The seconds matter only for
    // showing.
    if (m_state->darkness) {
        if (show) {
            m_state->darkness->show(seconds);
        } else {
            m_state->darkness->hide();
        }
    }
}

bool MapManager::IsDark() const {
    return m_state->darkness && m_state->darkness->isVisible();
}

void MapManager::SetDark(const std::string& style) {
    if (m_state->darkness) m_state->darkness->setStyle(style);
}

// Shakes and waves.

void MapManager::playShake(int delayMs, int durationMs, int strengthX, int strengthY) {
    // The strengths only decide whether there is a shake at all; its force is the constant used by
    // the shorter form.
    if (durationMs != 0 && (strengthX != 0 || strengthY != 0)) playShake(delayMs, durationMs);
}

void MapManager::playShake(int delayMs, int durationMs) {
    if (!m_state->worldNode) return;
    constexpr float strength = 5;
    // Actions stop before the position is reset, so that none moves the node afterwards. This ends
    // every action on the world node, not just an earlier shake.
    m_state->worldNode->stopAllActions();
    resetMapPos();
    engine::Action* shake = ZVShake::create(durationMs / 1000.f, strength, strength);
    // Times arrive in milliseconds and the actions take seconds: a delay of 250 becomes 0.25.
    if (delayMs > 0) shake = engine::Sequence::create({engine::Delay::create(delayMs / 1000.f), shake});
    m_state->worldNode->runAction(shake);
}

void MapManager::addMapWaveEffect(int kind, const Vec2& from, const Vec2& to, float delay, float duration,
                                  float radius, float extra) {
    // A kind other than the three below is ignored.
    if (!m_map) return;
    if (kind == hotWave) m_map->addHotWaveEffect(from, to, delay, duration, radius, extra);
    if (kind == kaitianWave) m_map->addKaitianWaveEffect(from, to, delay, duration, radius, extra);
    if (kind == waterRipple) m_map->addWaterRippleEffect(from, to, delay, duration, radius, extra);
}

void MapManager::addMapEffectHotWave(const Vec2& from, const Vec2& to, float delay, float duration,
                                     float radius, float extra) {
    addMapWaveEffect(hotWave, from, to, delay, duration, radius, extra);
}

void MapManager::addMapEffectKaitianWave(const Vec2& from, const Vec2& to, float delay, float duration,
                                         float radius, float extra) {
    addMapWaveEffect(kaitianWave, from, to, delay, duration, radius, extra);
}

void MapManager::addMapEffectWaterRipple(const Vec2& from, const Vec2& to, float delay, float duration,
                                         float radius, float extra) {
    addMapWaveEffect(waterRipple, from, to, delay, duration, radius, extra);
}

// Animations on cells.

MapManager::State::MapEffectData* MapManager::State::findMapEffect(int64_t animation,
                                                                   const ZVMapPoint& cell) {
    // Animation and cell together identify an effect. The pointer leads into mapEffects, so use it
    // before entries are added or erased.
    for (MapEffectData& effect : mapEffects) {
        if (effect.animation == animation && effect.cell == cell) return &effect;
    }
    return nullptr;
}

// Those that repeat play only while they are in view.
static void playWhileInView(QXAnimNode& node, int64_t animation) {
    const bool inView = MapManager::getInstance().isInSight(node.getPosition());
    // Acts only on a change, so an animation in view is not restarted at each step.
    if (inView == node.isVisible()) return;
    if (!inView) node.Stop();
    // If the animation can't be played the node stays hidden, and the next step tries again.
    node.setVisible(inView && playListedAnimation(node, animation));
}

// Effects count rows from the opposite end: with 100 rows, row 0 is placed at row 99.
static Vec2 positionOfEffect(const MapManager& map, const ZVMapPoint& cell) {
    return map.getPostionForGird(cell.x, map.getMapSize().height - 1 - cell.y);
}

void MapManager::AddMapEffect(int64_t animation, ZVMapPoint cell, int durationMs) {
    using Effect = State::MapEffectData;
    // Fractions of a second are dropped: 2500 gives 2, and both 500 and -1 give 0.
    const int seconds = durationMs / 1000;
    if (Effect* known = m_state->findMapEffect(animation, cell)) {
        // An effect that plays once is inactive only after its last frame, and then has to be started again.
        const bool playsAgain = known->mode == Effect::once && !known->active;
        // A known effect is renewed instead of being doubled. It keeps its mode, and one marked
        // inactive but not yet removed comes back to life.
        known->secondsLeft = seconds;
        known->active = !playsAgain || playListedAnimation(*known->node, animation, 1);
        return;
    }
    if (!m_state->layers) return;
    // Zero stays until it is deleted, -1 plays one time, and other durations are counted down.
    const Effect::Mode mode = durationMs == 0    ? Effect::permanent
                              : durationMs == -1 ? Effect::once
                                                 : Effect::timed;
    QXAnimNode* node = QXAnimNode::create();
    node->setPosition(positionOfEffect(*this, cell));
    m_state->layers->mapEffects->addChild(node, 0);
    m_state->mapEffects.push_back({animation, cell, mode, seconds, true, node});
    if (mode == Effect::once) {
        // MapEffectPlayOver looks the node up in mapEffects, which is why the entry is added
        // before the animation starts.
        node->addEventPlayOver([this](engine::Node* played) { MapEffectPlayOver(played); });
        m_state->mapEffects.back().active = playListedAnimation(*node, animation, 1);
    } else {
        // playWhileInView takes a visible node for one that is already playing, so the node has to
        // start out hidden.
        node->setVisible(false);
        playWhileInView(*node, animation);
    }
}

// Effects may arrive before the map's file has told how many rows there are.
void MapManager::placeMapEffects() {
    for (const auto& effect : m_state->mapEffects)
        effect.node->setPosition(positionOfEffect(*this, effect.cell));
}

// Only marks the effect; its node stays until the next step of UpdateMapEffect, and AddMapEffect
// can revive it before then.
void MapManager::DelMapEffect(int64_t animation, ZVMapPoint cell) {
    if (auto* effect = m_state->findMapEffect(animation, cell)) effect->active = false;
}

// The node is still reporting its own end here, so its removal is left to UpdateMapEffect.
void MapManager::MapEffectPlayOver(engine::Node* node) {
    for (auto& effect : m_state->mapEffects) {
        if (effect.node.get() == node) effect.active = false;
    }
}

void MapManager::UpdateMapEffect(float seconds) {
    using Effect = State::MapEffectData;
    if ((m_state->effectClock += seconds) < 1) return;
    // The remainder is kept so that steps don't drift. After a long frame of 3.2 seconds one step
    // runs now and the next ones in the following calls.
    m_state->effectClock -= 1;
    for (Effect& effect : m_state->mapEffects) {
        // The count is compared before it drops: with 2 seconds left, two steps pass and the third
        // ends the effect. As the clock is shared, that takes between 2 and 3 seconds.
        if (effect.mode == Effect::timed && effect.active) effect.active = effect.secondsLeft-- >= 1;
        if (!effect.active) {
            effect.node->removeFromParent();
        } else if (effect.mode != Effect::once) {
            playWhileInView(*effect.node, effect.animation);
        }
    }
    // Entries are erased only after the loop, which must not lose its place. A missing parent
    // marks those detached above.
    std::erase_if(m_state->mapEffects, [](const Effect& effect) { return !effect.node->getParent(); });
}

// Music.

void MapManager::playMapMusic() {
    // Text that doesn't start with a number reads as 0, which means silence.
    const int music = std::atoi(getCurBgm().c_str());
    CSoundMgr& sounds = CSoundMgr::getHinstance();
    if (music != 0) {
        sounds.playSoundBackGround(music);
    } else {
        sounds.stopBackGround(true);
    }
}

void MapManager::switchMapBgm(bool special) {
    if (!m_map) return;
    constexpr int specialMusic = 225;
    CSoundMgr::getHinstance().stopBackGround(true);
    if (special) {
        CSoundMgr::getHinstance().playSoundBackGround(specialMusic);
    } else {
        playMapMusic();
    }
}

// The lines between the cells.

void MapManager::ShowLine(bool show) {
    if (!m_state->layers) return;
    // The choice is remembered here, whereas setGridView changes only what is visible.
    m_showsLines = show;
    setGridView(show);
}

void MapManager::setGridView(bool show) {
    if (m_state->layers) m_state->layers->lines->setVisible(show);
}

static engine::Node* drawLines(const engine::Size& window, const engine::Size& tile) {
    const engine::Color4 faintGreen(0, 255, 0, 26);
    engine::ShapeNode* lines = engine::ShapeNode::create();
    const auto add = [&](const Vec2& from, const Vec2& to) {
        // A polygon with doubled corners has no area, so its border of width 1 draws the line.
        lines->addPolygon({from, from, to, to}, faintGreen, 1, faintGreen);
    };
    // One cell more than the window keeps the far edges covered while the drawing is shifted. A
    // window of 1200 by 800 with tiles of 60 by 40 gets 22 lines each way. The tile must not be
    // empty, or the loops would never end.
    const Vec2 end = Vec2(window) + Vec2(tile);
    for (float x = 0; x <= end.x; x += tile.width) add({x, 0}, {x, end.y});
    for (float y = 0; y <= end.y; y += tile.height) add({0, y}, {end.x, y});
    // The window's size is stored without the extra cell, because updateMapGird compares it with
    // the current window.
    lines->setContentSize(window);
    return lines;
}

// They cover one window, and move on by whole cells.
void MapManager::updateMapGird() {
    if (!m_state->layers || !isMapLoaded()) return;
    constexpr float noticedChange = 10;
    engine::Ref<engine::Node>& drawing = m_state->lineDrawing;
    // Small changes of the window keep the old drawing: 6 wider and 8 higher is a distance of
    // exactly 10, which is not yet enough.
    if (!drawing || Vec2(drawing->getContentSize()).distance(Vec2(sizeOfWindow())) > noticedChange) {
        m_state->layers->lines->removeAllChildren();
        m_state->layers->lines->addChild(drawing = drawLines(sizeOfWindow(), getTileSize()));
    }
    drawing->setPosition(m_map->NormalPointGirlLB(getMousePointForMap()));
}
