/*
 * Builds effects from the rows of the buff's group and moves between starting, looping, beating
 * and ending. A phase stops the effects it replaces, sets m_state, attaches its effect to the
 * creature and plays it. Finished effects come back through onEffectPlayOver, which goes on to the
 * loop or lets removeBuff take the buff off the creature.
 */
#include "render/effect_skill_buffer.h"

#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "render/effect_manager.h"
#include "role/role_manager.h"

bool CEffectSkillBuffer::init(int buffId) {
    m_buffId = buffId;
    const int group = MapManager::getInstance().getBufferForDB(buffId)->BuffEffectId;
    for (int key = start; key < keyCount; ++key) {
        const stuSkillEffectItem* row = CEffectManager::getInstance().getBufferEffectItem(group, key);
        // The keys run start, loop, end, beat, secondStart, so this break also leaves out the beat
        // and the second start.
        if (row && key == end && m_effectCount == 0) break;  // an end effect alone isn't shown
        m_items[key] = CEffectItem::create(row);
        if (!m_items[key]) continue;
        m_items[key]->setEventCallBack(this);
        ++m_effectCount;
    }
    return true;
}

CEffectSkillBuffer::~CEffectSkillBuffer() {
    for (CEffectItem* item : m_items) {
        if (!item) continue;
        // Cut off first, so that nothing the stop sets off can call an object that is being
        // destroyed.
        item->setEventCallBack(nullptr);
        item->stopEffect(true);
    }
}

int CEffectSkillBuffer::direction() const {
    return m_role ? m_role->getRoleDir() : DIR_UP;
}

// From this key to the last one: stopItems(loop) spares only start, which may play on while the
// end is shown.
void CEffectSkillBuffer::stopItems(Key first) {
    for (int key = first; key < keyCount; ++key) {
        if (!m_items[key]) continue;
        m_items[key]->stopEffect(true);
        m_items[key]->toLoadBuffer();
    }
}

// Puts an effect on the creature. It is heard only when that is in the player's view.
void CEffectSkillBuffer::attach(Key key) {
    if (!m_role) return;
    const Role* own = RoleManager::getInstance().getLocalPlayer();
    m_items[key]->setPlaySound(own && !Role::isOutsideView(m_role->getPosition(), own->getPosition(), false));
    m_role->addEffectNode(m_items[key]);
}

// The phases.

bool CEffectSkillBuffer::playEffect(Role* role) {
    m_role = role;
    stopItems(start);
    if (!m_items[start]) return playLoop();
    m_state = State::starting;
    for (Key key : {start, secondStart}) {
        if (!m_items[key]) continue;
        attach(key);
        m_items[key]->playBufferStart(key == start);
    }
    return true;
}

bool CEffectSkillBuffer::continuePlayEffect(Role* role) {
    m_role = role;
    // An ending buff isn't taken back to its loop; the end plays out and then removes the buff.
    if (m_state == State::ending) return true;
    stopItems(start);
    return playLoop();
}

bool CEffectSkillBuffer::playLoop() {
    if (!m_items[loop]) return false;
    m_state = State::looping;
    attach(loop);
    m_items[loop]->playBuffer(direction());
    return true;
}

void CEffectSkillBuffer::PlayBeat() {
    // Only a running loop gives way to a beat, so further hits during a beat don't begin it again.
    if (m_effectOnce || !m_items[beat] || m_state != State::looping) return;
    stopItems(loop);
    m_state = State::beating;
    attach(beat);
    m_items[beat]->playBufferBeat(direction());
}

bool CEffectSkillBuffer::PlayEndEffect() {
    if (!m_items[end]) {
        removeBuff();
        return true;
    }
    stopItems(loop);
    m_state = State::ending;
    attach(end);
    m_items[end]->playBufferEnd(direction());
    return true;
}

void CEffectSkillBuffer::onEffectPlayOver(CEffectItem* item) {
    const int key = item->getRow().key;
    if (m_state == State::ending && key != end) return;  // a start that outlasts its buff brings no loop
    stopItems(start);
    // A finished end, or a start without a loop to follow, removes the buff; after a beat the loop
    // starts again.
    if (key == end || (!playLoop() && key == start)) removeBuff();
}

void CEffectSkillBuffer::removeBuff() {
    // The creature holds this object and may let go of it in the call, while stopBufferEffect
    // still needs the members.
    const engine::Ref<CEffectSkillBuffer> held(this);
    if (m_role) m_role->removeEffectBufferID(m_buffId, true);
    stopBufferEffect(true);
}

void CEffectSkillBuffer::stopBufferEffect(bool remove) {
    for (CEffectItem* item : m_items) {
        if (!item) continue;
        item->stopEffect(remove);
        if (remove) item->setEventCallBack(nullptr);
    }
    if (!remove) return;
    m_items = {};
    m_role = nullptr;
    removeFromParent();
}

// Following the creature.

void CEffectSkillBuffer::switchRole(Role* role) {
    // The phase stays as it is; with null the effects are only taken off.
    m_role = role;
    for (CEffectItem* item : m_items) {
        if (!item || item->isFree()) continue;
        item->removeFromParent(false);
        if (role) role->addEffectNode(item);
    }
}

void CEffectSkillBuffer::UpdateBuffDir() {
    for (CEffectItem* item : m_items) {
        if (item) item->SetBuffDir(direction());
    }
}

void CEffectSkillBuffer::setRider(bool rider) {
    for (CEffectItem* item : m_items) {
        if (item) item->setRider(rider);
    }
}

void CEffectSkillBuffer::setOpacity(uint8_t opacity) {
    Node::setOpacity(opacity);
    for (CEffectItem* item : m_items) {
        if (item) item->setOpacity(opacity);
    }
}
