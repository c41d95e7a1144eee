/*
 * Plays one effect of a skill or buff from its table row: a still effect, a bullet in flight, or a
 * buff on a creature. A caller sets the start and destination, puts the item on the map or a
 * creature, then calls one of the play methods, which load the animation and start it. For skills
 * and bullets, update then counts down the wait, reveals the animation with its sound and moves
 * bullets. An effect ends through onPlayOverEvent, a bullet through its flight; both go through
 * stopEffect, which takes the item out of the scene.
 */
#include "render/effect_item.h"

#include "map/map_manager.h"
#include "render/effect_manager.h"
#include "render/skill_item_node.h"
#include "resource/sound_mgr.h"
#include "role/role_manager.h"

using engine::Vec2;

static constexpr int usualFrames = 4;
static constexpr float farthestFlight = 1500;  // pixels
// Drawing orders. On the map: that of a new effect, and what is added to lie above all else. Among a
// creature's parts: behind and before the body.
static constexpr int firstOrder = 15, aboveEverything = 100, behindBody = 1, beforeBody = 14;

unsigned CEffectItem::gEffectID = 1;

static float secondsOf(int milliseconds) {
    return static_cast<float>(milliseconds) / 1000;
}

// Setting up.

bool CEffectItem::init(const stuSkillEffectItem* row) {
    if (!row || row->name.empty()) return false;
    // The row is kept by pointer and read throughout the item's life, so it must outlive the item.
    m_row = row;
    m_kind = row->rowKind;
    m_offset = Vec2(row->offX, row->offY);
    m_riderOffset = Vec2(row->offsetRiderX, row->offsetRiderX);
    if (row->rowKind == EFFECT_KIND_BUFFER) {
        // Buffs load their animation ahead and stay hidden until a phase is played.
        loadArmature(0, row->count);
        stopEffect(false);
    }
    resetWait();
    CEffectManager::getInstance().additem(this);
    return true;
}

// An animation stops when it leaves the scene, as it does on its way to another creature.
void CEffectItem::onEnter() {
    Node::onEnter();
    CEffectManager::getInstance().additem(this);
    if (m_playing) m_anim->startUpdates();
}

void CEffectItem::setWaitTime(float seconds) {
    // Has no effect before the animation is loaded, and the next start overwrites it.
    if (m_anim) m_anim->startDelay = seconds;
}

void CEffectItem::setOpacity(uint8_t opacity) {
    Node::setOpacity(opacity);
    if (m_anim) m_anim->setOpacity(opacity);
}

void CEffectItem::addRoleEffect(Role* role) {
    // The creature is remembered by its id, since it may be gone before the effect ends. A null
    // role clears the id.
    m_roleId = role ? std::optional(role->getID()) : std::nullopt;
    if (role && (m_isBullet || m_row->follow == 1)) role->addEffect(this);
}

void CEffectItem::setRolePos(const Vec2& place) {
    if (m_isBullet) {
        // A guided bullet follows a moving target this way, while its flight time stays as
        // playBullet set it.
        m_destPos = place;
    } else if (m_row->follow == 1) {
        setPosition(place);
    }
}

void CEffectItem::BulletSetScale(float start, float end) {
    m_scaleAtStart = start;
    m_scaleAtEnd = end;
}

int CEffectItem::getEffectSpeed() const {
    return m_effectSpeed > 0 ? m_effectSpeed : m_row->speedbullet;
}

void CEffectItem::addEndEffect(CEffectItem* item) {
    if (item) m_endEffects.emplace_back(item);
}

// Placing.

void CEffectItem::toLoad(bool atStart, const Role* zRole) {
    MapManager& map = MapManager::getInstance();
    // Clears free flight, so this belongs before playBullet, which may switch it on.
    m_freeFlight = false;
    resetWait();
    setPosition((atStart ? m_startPos : m_destPos) + m_offset);
    map.addWorldChild(this,
                      zRole ? static_cast<int>(map.getMaxZOrderAtPoint(zRole->getPosition())) : firstOrder);
}

void CEffectItem::toLoadBuffer() {
    m_isBullet = m_freeFlight = false;
    resetWait();
    setPosition(0, 0);
}

void CEffectItem::resetWait() {
    // A negative wait counts as none. Clearing the started flag lets the sound play again.
    m_waitLeft = secondsOf(std::max(m_row->wait, 0));
    m_started = false;
}

void CEffectItem::placeAnimation() {
    m_anim->setPosition(m_rider ? m_riderOffset : m_offset);
}

void CEffectItem::updateZorder() {
    const MapManager& map = MapManager::getInstance();
    // Below 0 the order is plainly 0, at 0 it is that of the spot on the map, and above 0 the
    // effect lies over all there: a value of 2 gives the highest order plus 102.
    if (m_row->zorder < 0) return setOrder(0);
    if (m_row->zorder == 0) return setOrder(static_cast<int>(map.getZOrderAtPoint(getPosition())));
    setOrder(static_cast<int>(map.getMaxZOrderAtPoint(getPosition())) + aboveEverything + m_row->zorder);
}

int CEffectItem::directionOfTravel() const {
    return CEffectManager::getEffectDir(m_destPos - m_startPos);
}

// The animation.

void CEffectItem::loadArmature(int dir, int frames) {
    // The node is made once and then reloaded, so the callback is registered a single time.
    if (!m_anim) {
        m_anim = SkillItemNode::create();
        m_anim->setOpacity(getOpacity());
        m_anim->addEventPlayOver({this, &CEffectItem::onPlayOverEvent});
        addChild(m_anim);
    }
    // While this is set, onPlayOverEvent ignores reports from the animation that is being
    // replaced.
    m_ending = Ending::never;
    m_anim->setScale(static_cast<float>(m_row->size) / 100);
    m_anim->setBlendFun(m_row->blendfun);
    m_anim->setFrameFps(secondsOf(m_row->time));
    m_anim->setRemain(m_row->remain);
    m_anim->loadPIRAnim(m_row->name, dir, frames);
}

void CEffectItem::loadFacing(int dir) {
    m_direction = dir;
    loadArmature(m_row->isonedirection ? 0 : dir, m_row->count < 1 ? usualFrames : m_row->count);
}

// Its time runs whether or not its atlas has arrived, and it is never over before the next frame.
void CEffectItem::runAnimation(bool endless, Ending ending) {
    m_ending = Ending::never;
    m_anim->startDelay = 0;
    m_anim->playRepeat(endless ? -1 : 1);
    m_anim->startUpdates();
    m_anim->startDelay = m_waitLeft;
    m_anim->setVisible(m_waitLeft <= 0);
    // An endless animation, or one that remains on its last picture by its row, does not end the
    // effect; somebody must stop it.
    m_ending = endless || m_row->remain ? Ending::never : ending;
    m_playing = true;
    setVisible(true);
    placeAnimation();
    updateZorder();
}

void CEffectItem::playOnce(float speedFactor, Ending ending) {
    // Written this way round so that it catches NaN as well as zero and negative factors.
    if (!(speedFactor > 0)) speedFactor = 1;
    resetWait();
    runAnimation(m_row->repeat, ending);
    // Comes after runAnimation, which sets the delay: 300 ms at a factor of 1.5 become 0.2
    // seconds.
    m_anim->startDelay /= speedFactor;
    if (m_speedUp) m_anim->setFrameFps(secondsOf(m_row->time) / speedFactor);
    startUpdates();
}

void CEffectItem::onPlayOverEvent(SkillItemNode*) {
    if (m_ending == Ending::never) return;
    // The listener or the removal from the scene may drop the last other reference, so this one
    // keeps the item alive to the end of the method.
    const engine::Ref<CEffectItem> held(this);
    if (m_ending == Ending::withNotice && m_listener) m_listener->onEffectPlayOver(this);
    // Stops the effect even if the listener has just started it again.
    stopEffect(true);
}

void CEffectItem::stopEffect(bool remove) {
    stopUpdates();
    m_playing = false;
    // Set before the animation stops, so that stopping is not taken for a natural end.
    m_ending = Ending::never;
    setVisible(false);
    if (m_anim) m_anim->stop();
    // An item outside the scene is only stopped. Removal comes last, because the parent may hold
    // the last reference.
    if (!remove || !getParent()) return;
    CEffectManager::getInstance().delitem(this);
    removeFromParent();
}

// Skills.

void CEffectItem::playSkillStart(float speedFactor, int dir) {
    // A direction of -1 asks for the one from start to destination.
    loadFacing(dir == -1 ? directionOfTravel() : dir);
    // Replaces the scale that loading took from the row, so it must follow the loading.
    m_anim->setScale(m_actScale.x, m_actScale.y);
    playOnce(speedFactor, Ending::withNotice);
    // Places the effect at once, and without a wait also starts its sound, instead of a frame
    // later.
    update(0);
}

void CEffectItem::playKnifeLight(float speedFactor, int dir) {
    m_direction = dir;
    loadArmature(dir, m_row->count);
    playOnce(speedFactor, Ending::withNotice);
}

void CEffectItem::playSkillTarget() {
    m_direction = directionOfTravel();
    if (!m_anim) loadArmature(0, m_row->count);
    playOnce(1, Ending::withNotice);
}

void CEffectItem::playSkillFallDown() {
    m_direction = directionOfTravel();
    loadArmature(m_direction, usualFrames);
    playOnce(1, Ending::withNotice);
}

void CEffectItem::update(float seconds) {
    if (!m_anim) return;
    placeAnimation();
    // An effect without a creature is pinned to its destination; the offset of the row is carried
    // by the animation within it.
    if (!m_roleId && !m_isBullet) setPosition(m_destPos);
    if (m_waitLeft > 0) {
        // The update that uses up the wait still returns, so the effect begins with the next one.
        m_waitLeft -= seconds;
        return;
    }
    if (!std::exchange(m_started, true)) {
        m_anim->setVisible(true);
        const bool isHeard = m_playSound && getParent() && getParent()->isVisible();
        if (isHeard) CSoundMgr::getHinstance().playSoundEffect(m_row->sound);
    }
    if (!m_isBullet) return updateZorder();
    if (m_freeFlight) {
        flyFree(seconds);
    } else {
        flyGuided(seconds);
    }
}

// Bullets. Their one direction of frames is turned to where they fly.

void CEffectItem::playBullet() {
    m_isBullet = true;
    m_direction = directionOfTravel();
    m_elapsed = 0;
    const auto speed = static_cast<float>(usableBulletSpeed(getEffectSpeed()));
    m_velocity = (m_destPos - m_startPos).normalized() * speed;
    // 600 pixels at a speed of 300 take 2 seconds.
    m_flightTime = m_startPos.distance(m_destPos) / speed;
    if (m_row->follow == 1 && !m_roleId) m_freeFlight = true;

    loadArmature(0, m_row->count);
    resetWait();
    // A bullet is ended by its flight, so the end of its animation is ignored.
    runAnimation(m_row->repeat, Ending::never);
    // Hidden until the first update after the wait, which also turns and scales it, so it is not
    // seen unturned.
    m_anim->setVisible(false);
    startUpdates();
}

void CEffectItem::flyFree(float seconds) {
    setPosition(getPosition() + m_velocity * seconds);
    // Flies past its destination until it is 1500 pixels from the start, or ends at once if it has
    // no velocity. Its end effects are dropped, as it hit nothing.
    if (m_velocity != Vec2() && getPosition().distance(m_startPos) <= farthestFlight) return shapeBullet();
    m_endEffects.clear();
    stopEffect(true);
}

void CEffectItem::flyGuided(float seconds) {
    m_elapsed += seconds;
    // Comes before the division: with start and destination equal the flight time is 0 and the
    // bullet arrives at once.
    if (m_elapsed >= m_flightTime) return arrive();
    setPosition(m_startPos.lerp(m_destPos, m_elapsed / m_flightTime));
    const MapManager& map = MapManager::getInstance();
    // From the next update on, a blocked bullet flies straight on with its launch velocity and no
    // longer arrives.
    if (m_blockCheck && map.isBlock(map.getTitleForMap(getPosition()))) m_freeFlight = true;
    shapeBullet();
}

void CEffectItem::shapeBullet() {
    const Vec2 way = m_destPos - m_startPos;
    m_anim->setRotation(CEffectManager::getEffectRotate({way.x, -way.y}));
    const float covered = std::trunc(getPosition().distance(m_startPos));
    const float total = std::max(std::trunc(way.length()), 1.f);
    // Halfway, a scale from 1 to 2 gives 1.5. In free flight the distance can exceed the total,
    // and the scale goes on growing or shrinking. The total is at least 1 to avoid dividing by
    // zero.
    m_anim->setScale(m_scaleAtStart + (m_scaleAtEnd - m_scaleAtStart) * covered / total);
    updateZorder();
}

void CEffectItem::arrive() {
    setPosition(m_destPos);
    // The list is emptied before the effects start, so each is played once.
    for (CEffectItem* effect : std::exchange(m_endEffects, {})) {
        effect->setStartPos(m_destPos);
        // On a creature the effect's destination is where the bullet came from, so its direction
        // points back there.
        effect->setDestPos(m_roleId ? m_startPos : m_destPos);
        if (m_roleId) effect->addRoleEffect(RoleManager::getInstance().findRoleOny(*m_roleId));
        // With an id set, update does not pin the effect to its destination, which here is the
        // bullet's start.
        effect->m_roleId = m_roleId;  // also of a creature that is gone, so that the effect stays here
        effect->toLoad(true, nullptr);
        if (!m_roleId) effect->setPosition(m_destPos);
        effect->playSkillTarget();
    }
    stopEffect(true);
}

// Buffs.

void CEffectItem::playBufferStart(bool notify) {
    loadFacing(directionOfTravel());
    setPosition(m_offset);
    playOnce(1, notify ? Ending::withNotice : Ending::byItself);
    update(0);
}

void CEffectItem::playBuffer(int dir) {
    playBufferPhase(dir, true);
}

void CEffectItem::playBufferBeat(int dir) {
    playBufferPhase(dir, false);
}

void CEffectItem::playBufferEnd(int dir) {
    // Makes the closing phase wait afresh; the other phases use what is left of the wait.
    resetWait();
    playBufferPhase(dir, false);
}

void CEffectItem::playBufferPhase(int dir, bool endless) {
    if (!m_anim) loadArmature(0, m_row->count);
    setPosition(m_offset);
    SetBuffDir(dir);
    runAnimation(endless, Ending::withNotice);
}

void CEffectItem::SetBuffDir(int dir) {
    // Rows with one direction have no other frames to turn to, so they keep their direction and
    // order.
    if (!m_anim || m_row->isonedirection) return;
    m_direction = dir;
    m_anim->setFrameDir(dir);
    // Relies on the downward directions being neighbours in the enumeration: within that range the
    // buff lies behind the body, otherwise in front.
    setOrder(dir >= DIR_DOWN_RIGHT && dir <= DIR_DOWN_LEFT ? behindBody : beforeBody);
}
