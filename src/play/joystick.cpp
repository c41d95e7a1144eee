/*
 * Turns a touch in a corner of the layer into walking and running orders for the local player.
 * onTouchBegan claims one finger and places the pad, and onTouchMoved records the zone and the
 * thumb's place and sets m_active. The orders to move come from update, which reads that state
 * every frame and steers once the touch has lasted a few frames. Letting go, closing the touch or
 * going inactive hides the pad and stops the player. GameSettings holds the size of the corner and
 * keeps it in the client's configuration.
 */
#include "play/joystick.h"

#include <numbers>

#include "base/settings.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "play/map_input.h"
#include "role/occupation.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/scene_order.h"

using engine::Vec2;

static const char* const section = "Game_joystick";

static void stopPlayer() {
    if (localPlayer()) localPlayer()->runWithDir(DIR_NONE, false, false);
}

// The corner.

static std::optional<GameSettings> gameSettings;

GameSettings::GameSettings()
    : m_rangeX(ClientCfg::getInstance().getInt(section, "RangeX", 33)),
      m_rangeY(ClientCfg::getInstance().getInt(section, "RangeY", 50)) {}

// Built at first use, which is when the configuration is read; after destroyInstance the next call
// reads it again.
GameSettings& GameSettings::getInstance() {
    return gameSettings ? *gameSettings : gameSettings.emplace();
}

void GameSettings::destroyInstance() {
    gameSettings.reset();
}

void GameSettings::SetJoystickRangeX(int percent) {
    ClientCfg::getInstance().setInt(section, "RangeX", m_rangeX = percent);
}

void GameSettings::SetJoystickRangeY(int percent) {
    ClientCfg::getInstance().setInt(section, "RangeY", m_rangeY = percent);
}

// Starting and stopping.

bool Joystick::init() {
    Layer::init();
    setSwallowsTouches(true);
    m_isFixed = ClientCfg::getInstance().getInt(section, "PosLock", 1) == 1;
    m_isUnbounded = ClientCfg::getInstance().getInt(section, "TouchLock", 1) == 1;
    m_moveLock = AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::moveLock);

    const auto add = [](engine::Node* parent, int order) {
        QXUISprite* picture = QXUISprite::create();
        picture->setVisible(false);
        parent->addChild(picture, order);
        return picture;
    };
    m_pad = add(this, 0);
    m_restPad = add(this, 0);
    m_thumb = add(this, 10);
    m_arrow = add(m_pad, 0);
    m_walkRing = add(m_pad, 8);
    m_runRing = add(m_pad, 9);
    // The arrow is a child of the pad, so it still appears and vanishes with it.
    m_arrow->setVisible(true);
    SetJoyPic("6000700001", "6000700416", "6000700002", "6000700365", "6000700363", "6000700364");
    if (m_isFixed) SetCenterPos(getFixedCentre());
    return true;
}

void Joystick::onExit() {
    Inactive();
    Layer::onExit();
}

void Joystick::Active() {
    setTouchEnabled(true);
    startUpdates();
}

void Joystick::Inactive() {
    // Makes a second call harmless: onExit after Inactive doesn't stop the player again.
    if (!isTouchEnabled()) return;
    stopUpdates();
    setTouchEnabled(false);
    m_active = false;
    // The end of a touch that is under way won't be heard.
    if (m_finger) {
        // Frees the finger as well; if it stayed claimed, later touches would be taken without
        // steering.
        letGo();
    } else {
        stopPlayer();
    }
}

// Look and place.

void Joystick::SetJoyPic(const std::string& pad, const std::string& arrow, const std::string& thumb,
                         const std::string& restPad, const std::string& walkRing,
                         const std::string& runRing) {
    const std::pair<QXUISprite*, const std::string&> pictures[] = {
        {m_pad, pad},         {m_arrow, arrow},       {m_thumb, thumb},
        {m_restPad, restPad}, {m_walkRing, walkRing}, {m_runRing, runRing}};
    for (const auto& [sprite, id] : pictures) {
        // An empty id keeps the present picture, so that callers can replace just some of them.
        if (!id.empty()) sprite->loadPIR(id);
    }
    // Anchored at the middle of its left edge, the arrow turns about the pad's centre.
    m_arrow->setAnchorPoint({0, 0.5f});
}

Vec2 Joystick::getFixedCentre() const {
    // An eighth of the width plus 50, for both coordinates: a layer 800 wide gives (150, 150).
    const float fromCorner = std::trunc(getContentSize().width * 0.125f + 50);
    return {fromCorner, fromCorner};
}

void Joystick::UpdateSetState() {
    const AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    m_moveLock = settings.GetAutoGameFunEvent(GameSwitch::moveLock);
    m_isFixed = settings.GetAutoGameFunEvent(GameSwitch::joystickFixed) == 1;
    m_isUnbounded = settings.GetAutoGameFunEvent(GameSwitch::joystickUnbounded) == 1;
    if (m_isFixed) SetCenterPos(getFixedCentre());
    m_restPad->setVisible(m_isFixed);
}

void Joystick::SetCenterPos(const Vec2& centre) {
    m_centre = centre;
    m_restPad->setPosition(centre);
    m_pad->setPosition(centre);
}

// The measures follow the pictures, which may arrive late or be replaced.
int Joystick::getPadRadius() const {
    return static_cast<int>(m_pad->getContentSize().width / 2);
}

int Joystick::getDeadZone() const {
    return static_cast<int>(m_thumb->getContentSize().width / 4);
}

int Joystick::getMaxDistance() const {
    // Half of both widths together, unless a distance was chosen: a pad of 200 and a thumb of 80
    // give 140, where the thumb just touches the pad from outside.
    const float widths = m_pad->getContentSize().width + m_thumb->getContentSize().width;
    return m_chosenMaxDistance.value_or(static_cast<int>(widths / 2));
}

// With a pad of 200 and a thumb of 80, the radius is 100 and the dead zone 20: a touch 15 from the
// centre is dead, 60 walks and 120 runs.
Joystick::Zone Joystick::zoneAt(const Vec2& point) const {
    const float distance = point.distance(m_centre);
    if (distance > getPadRadius()) return Zone::run;
    return distance < getPadRadius() && distance > getDeadZone() ? Zone::walk : Zone::dead;
}

void Joystick::moveThumb(const Vec2& touched) {
    m_thumbPoint = touched;
    // A bounded thumb stops at the greatest distance in the finger's direction; an unbounded one
    // stays under the finger.
    if (!m_isUnbounded && getVelocity() > getMaxDistance())
        m_thumbPoint = m_centre + getDirection() * getMaxDistance();
    m_thumb->setPosition(m_thumbPoint);
    m_pad->setPosition(m_centre);
    // These are children of the pad, so half its size is its centre in their coordinates.
    for (QXUISprite* part : {m_arrow, m_walkRing, m_runRing})
        part->setPosition(Vec2(m_pad->getContentSize()) / 2);
    m_arrow->setRotation(-getDirection().angle() * 180 / std::numbers::pi_v<float>);
}

void Joystick::lightRing(Zone zone) {
    m_walkRing->setVisible(zone == Zone::walk);
    m_runRing->setVisible(zone == Zone::run);
}

// The touch.

bool Joystick::isInCorner(const Vec2& point) const {
    const GameSettings& range = GameSettings::getInstance();
    return point.x < range.GetJoystickRangeX() / 100.f * getContentSize().width &&
           point.y < range.GetJoystickRangeY() / 100.f * getContentSize().height;
}

bool Joystick::onTouchBegan(const engine::Touch& touch) {
    LocalPlayer* player = localPlayer();
    if (player && isSeatedOrTrading(*player)) return false;
    // Marks the next move as the first of its touch, for onTouchMoved.
    m_useLast = false;
    if (!isInCorner(touch.location)) return false;
    // A second touch is claimed, which keeps it from what lies below, but its id never matches
    // m_finger, so its moves and end are ignored.
    if (m_finger) return true;  // the ball of the thumb neither steers nor taps
    m_finger = touch.id;
    m_followsTouch = true;

    MapManager::getInstance().hideRoadFlag();
    interruptAutoFight(RefuseAuto::joystick);
    if (player) {
        player->CancelClickAim();
        player->setAutoRun(false);
    }
    // A pad that isn't fixed is centred on the finger, so the touch begins without a direction.
    if (!m_isFixed) m_centre = touch.location;
    moveThumb(touch.location);
    m_restPad->setVisible(false);
    m_pad->setVisible(true);
    m_thumb->setVisible(true);
    const Zone locked = m_moveLock == MoveLock::walk ? Zone::walk : Zone::run;
    // A lock lights its ring at once, even while the finger is still in the dead zone.
    lightRing(m_moveLock == MoveLock::none ? zoneAt(m_thumbPoint) : locked);
    setOrder(SceneOrder::touchedJoystick);
    return true;
}

void Joystick::onTouchMoved(const engine::Touch& touch) {
    // After CloseTouch the finger is still held but no longer followed, so its moves do nothing
    // until a new touch begins.
    if (!m_followsTouch || m_finger != touch.id) return;
    AutoActionMgr::getInstance().ClearTempBlock();
    // Taken from the finger itself, not from the bounded thumb, and kept without the lock; the
    // lock changes only the lit ring here, and steer applies it again for the pace.
    m_zone = zoneAt(touch.location);
    Zone lit = m_zone;
    if (lit != Zone::dead && m_moveLock == MoveLock::walk) lit = Zone::walk;
    if (lit != Zone::dead && m_moveLock == MoveLock::run) lit = Zone::run;
    lightRing(lit);
    moveThumb(touch.location);
    // What follows is done only at the first move of a touch. The frame count starts again only if
    // steering wasn't already active.
    if (std::exchange(m_useLast, true)) return;
    if (!std::exchange(m_active, true)) m_touchFrame = 0;
    if (localPlayer()) localPlayer()->resetAttact();
}

// Shared by the normal end of a touch and by Inactive. It lifts the refusal that onTouchBegan
// placed on automatic fighting.
void Joystick::letGo() {
    m_finger.reset();
    AutoGameSetMgr::getInstance().SetRefuseAutoCommand(RefuseAuto::none);
    DoTouchEnd();
}

void Joystick::onTouchEnded(const engine::Touch& touch) {
    if (m_finger != touch.id) return;
    letGo();
    LocalPlayer::raiseFaceAct(LocalPlayer::faceActArrived);
}

void Joystick::DoTouchEnd() {
    if (m_isFixed) m_restPad->setVisible(true);
    m_pad->setVisible(false);
    m_thumb->setVisible(false);
    lightRing(Zone::dead);
    stopPlayer();
    m_active = false;
    setOrder(SceneOrder::joystick);
}

// Leaves m_finger set, so the finger stays claimed until it is lifted and onTouchEnded releases
// it.
void Joystick::CloseTouch() {
    m_followsTouch = false;
    DoTouchEnd();
}

// Steering.

void Joystick::SetCheatSleep(bool frozen) {
    m_frozen = frozen;
    // Takes back the flag that holdsStill set on the player while frozen.
    if (!frozen && localPlayer() && localPlayer()->GetCheatSleep()) localPlayer()->SetCheatSleep(false);
}

bool Joystick::holdsStill(LocalPlayer& player, float seconds) {
    // The wait doesn't run down while frozen, so what is left of it still applies afterwards.
    if (!m_frozen && m_waitLeft > 0) m_waitLeft -= seconds;
    if (!m_frozen && m_waitLeft <= 0) return false;
    stopPlayer();
    if (m_frozen) player.SetCheatSleep(true);
    return true;
}

void Joystick::update(float seconds) {
    LocalPlayer* player = localPlayer();
    // holdsStill comes before the test of m_active, so that the wait runs down and the player is
    // held even without a touch.
    if (!player || holdsStill(*player, seconds) || !m_active) return;
    // Steering by hand replaces any walk under way, so its goal and route are dropped before new
    // orders are given.
    RoleManager::getInstance().SetTouchRunPos(-1, -1);
    player->clearRoute();
    MapManager::getInstance().reloadAstarFinder();

    constexpr int framesOfAFlick = 4, mostFrames = 100000000;
    m_touchFrame = std::min(m_touchFrame + 1, mostFrames);
    // The first four frames give no order and the fifth does, so a brief flick doesn't move the
    // player. The cap above keeps the count from overflowing in a long touch.
    if (m_touchFrame <= framesOfAFlick) return;
    if (player->getAttackState()) player->setExitAttackState();
    steer(*player);
}

// The player is told only of changes.
void Joystick::steer(LocalPlayer& player) {
    eOctDir currentDir = DIR_NONE;
    bool onlyTurns = false, runs = false;
    player.GetRunDirData(currentDir, onlyTurns, runs);
    if (getVelocity() <= getDeadZone()) {
        if (currentDir != DIR_NONE) stopPlayer();
        return;
    }
    const eOctDir dir = Role::getDirForPoint(getDirection());
    // Too much weight beats the lock on running: the player then walks even with MoveLock::run.
    const bool mustWalk = player.getRoleWeightFull() || m_moveLock == MoveLock::walk;
    const bool isFree = !mustWalk && m_moveLock == MoveLock::none;
    const bool wantsToRun = isFree ? m_zone == Zone::run : !mustWalk;
    // Direction and pace are both unchanged, so there is nothing to tell the player.
    if (dir == currentDir && !onlyTurns && runs == wantsToRun) return;

    const bool mayWalk = player.IsBuffCanWalk() && (isFree || mustWalk);
    const bool mayRun = player.IsBuffCanRun() && !mustWalk;
    if (!mayWalk && !mayRun) return stopPlayer();
    // With both paces allowed the wish decides; otherwise the only allowed one is taken. If a buff
    // forbids running, a finger in the run zone makes an unlocked player walk.
    player.runWithDir(dir, false, mayWalk && mayRun ? wantsToRun : mayRun);
}
