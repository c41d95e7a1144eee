// Role: its effects, its buffs and the avatars they bring, its footprints and its drops.
#include "config/animations.h"
#include "item/ground_item_manager.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "render/actor_role.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "render/effect_skill_buffer.h"
#include "role/player_title_ui.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "widgets/pictures/qx_anim_node.h"

namespace {

constexpr int buffEffectOrder = 14, selfEffectOrder = 19;
// Ids carry the type in front and the level in the last two digits, so 1203 is level 3 of type 12.
constexpr int levelsPerBuffType = 100;
constexpr int makesInvincible = 10, hides = 22;  // what a buff's effect does

const stuDBBuffer& rowOf(int buffId) {
    return *MapManager::getInstance().getBufferForDB(buffId);
}

// Leaving the parent may drop a reference, so the caller has to hold one of its own until this
// returns.
void stopForGood(CEffectSkillBuffer& effect) {
    effect.stopBufferEffect(true);
    effect.removeFromParent();
}

void stopAndHide(QXAnimNode* animation) {
    if (!animation) return;
    animation->Stop();
    animation->setVisible(false);
}

}  // namespace

// Brings the role back to a state without buffs, effects or avatar. Unlike removeAllBuffs, it
// clears the lists and ids directly and does not call changeToAvatar for the buffs it drops.
void Role::resetEffects() {
    removeAllEffect();
    stopBuffEffects();
    m_collideEffect = nullptr;
    m_buffIds.clear();
    m_avatarId = 0;
    m_fromBuffs = m_fromEndedBuff = {};
    m_buffEffectsRide = false;
    m_showsBuffEffects = m_showsDye = true;
    if (auto effect = std::exchange(m_selfEffect, nullptr)) effect->removeFromParent();
    m_selfEffectId = 0;
    hideFootprints();
    // While the foot layer exists the print nodes are kept and used again. Without it they are let
    // go, and InitFootNode creates new ones.
    if (!MapManager::getInstance().getFootLayer()) m_footprints = {};
    m_nextFootprint = 0;
    m_footLevel = 0;
    m_lastFootCell = {};
    // Drops still waiting for this role are put on the ground now, as m_drops would otherwise
    // carry them past the reset.
    doGroundItem();
}

// Effects that follow it.

void Role::addEffect(CEffectItem* effect) {
    // The map is keyed by effect id, so a second effect with the same id takes the place of the
    // first.
    if (effect) m_effects[effect->getEffectID()] = effect;
}

void Role::delEffect(CEffectItem* effect) {
    if (effect) m_effects.erase(effect->getEffectID());
}

void Role::removeAllEffect() {
    m_effects.clear();
}

void Role::updateEffectPos() {
    if (m_effects.empty()) return;
    // For a dead role the test holds for each entry, so the whole list empties. For a living one
    // only freed effects leave, and they must do so before the loop below calls setRolePos on the
    // rest.
    std::erase_if(m_effects, [this](const auto& entry) { return isDead() || entry.second->isFree(); });
    for (const auto& [id, effect] : m_effects) effect->setRolePos(getPosition());
}

void Role::SetEffect(CEffectSkill* effect) {
    m_collideEffect = effect;
}

void Role::addEffectNode(engine::Node* node) {
    // A node that already has a parent stays where it is.
    if (node && !node->getParent()) m_node->addChild(node);
}

// One node serves all self effects in turn, so a new effect replaces the one playing. An id below
// 1 changes nothing, while an id without an animation still stops and hides the old effect.
void Role::PlayRoleSelfEffect(int64_t animationId, Vec2 position, int loops) {
    if (animationId < 1) return;
    if (!m_selfEffect) {
        m_selfEffect = QXAnimNode::create();
        m_selfEffect->addEventPlayOver({this, &Role::onPlayRoleSelfEffectOver});
        m_node->addChild(m_selfEffect, selfEffectOrder);
    }
    stopAndHide(m_selfEffect);
    m_selfEffectId = animationId;
    const AniTimeData* animation = config::findAnimation(animationId);
    if (!animation) return;
    // Any count below 1 is passed on as -1: 0 and -5 both become -1, while 3 stays 3.
    m_selfEffect->loadPIRAnim(animation->name, animation->Count, animation->time, loops < 1 ? -1 : loops);
    m_selfEffect->setPosition(position);
    m_selfEffect->setVisible(true);
}

// The id must match the effect now playing, so a late stop for one that has been replaced does no
// harm to its successor. Callers that want to stop whatever plays pass m_selfEffectId itself.
void Role::StopRoleSelfEffect(int64_t animationId) {
    if (animationId != m_selfEffectId) return;
    stopAndHide(m_selfEffect);
    m_selfEffectId = 0;
}

// Starts again the effect that RoleManager stores under this role's id. The current one stops
// first, even if nothing is stored.
void Role::playKeptEffect() {
    StopRoleSelfEffect(m_selfEffectId);
    if (const RoleEffectData* effect = RoleManager::getInstance().GetRoleEffectData(m_id))
        PlayRoleSelfEffect(effect->effectId, effect->offset, effect->count);
}

void Role::onPlayRoleSelfEffectOver(engine::Node*) {
    StopRoleSelfEffect(m_selfEffectId);
}

// The effects of buffs. One that has nothing left to play removes itself in the middle of any call, so it is
// held meanwhile, and lists are copied.

void Role::startBuffEffect(int buffId, bool once, bool continues) {
    removeEffectBufferID(buffId, true);  // the end of the same buff may still be playing
    engine::Ref<CEffectSkillBuffer> effect = CEffectManager::getInstance().createEffectBuffer(buffId);
    // An effect without parts never gets into m_buffEffects, so the methods that walk the map
    // don't meet it.
    if (!effect || effect->getEffectCount() < 1) return;
    effect->setRider(isRider());
    effect->SetEffectOnce(once);
    // The entry is made before playing starts, because an effect that ends at once takes itself
    // out of the map.
    m_buffEffects[buffId] = effect;
    const bool plays = continues ? effect->continuePlayEffect(this) : effect->playEffect(this);
    // The second test catches an effect that removed itself during the call above; attaching it
    // would leave a child that the map no longer knows.
    if (plays && HadEffectBufferID(buffId)) m_node->addChild(effect, buffEffectOrder);
    effect->setOpacity(getBuffEffectOpacity());
}

// An effect already in its end phase counts as missing. A buff that comes back during that phase
// therefore gets a new effect instead of the fading one.
bool Role::hasLastingBuffEffect(int buffId) const {
    const auto found = m_buffEffects.find(buffId);
    return found != m_buffEffects.end() && !found->second->isEndStatus();
}

// With a lasting effect in place, only a call with once set plays it again. Other repeated calls
// just refresh the opacity, so the running animation isn't disturbed.
void Role::addEffectBufferID(int buffId, bool once) {
    if (!hasLastingBuffEffect(buffId)) return startBuffEffect(buffId, once, false);
    engine::Ref<CEffectSkillBuffer> effect = m_buffEffects[buffId];
    if (once) {
        effect->setRider(isRider());
        effect->playEffect(this);
    }
    effect->setOpacity(getBuffEffectOpacity());
}

void Role::continueMagicShield(int buffId) {
    if (!hasLastingBuffEffect(buffId)) return startBuffEffect(buffId, false, true);
    engine::Ref<CEffectSkillBuffer> effect = m_buffEffects[buffId];
    // Unlike stopForGood, this passes false and leaves the effect in the map and under its parent,
    // since the same object goes on playing in the next line.
    effect->stopBufferEffect(false);
    effect->continuePlayEffect(this);
    effect->setOpacity(getBuffEffectOpacity());
}

// Either cuts the effect off or lets it play its ending. In the second case the entry is not
// erased here, and updateEffectBuffer clears it if it is still in its end phase by then.
void Role::removeEffectBufferID(int buffId, bool atOnce) {
    if (!HadEffectBufferID(buffId)) return;
    engine::Ref<CEffectSkillBuffer> effect = m_buffEffects[buffId];
    if (atOnce) {
        // The entry goes first, so that an effect which reports its own end while being stopped
        // finds nothing left to remove.
        m_buffEffects.erase(buffId);
        stopForGood(*effect);
    } else {
        effect->PlayEndEffect();
    }
}

void Role::stopBuffEffects() {
    // Swapping in an empty map first means that removals made during the loop can't disturb the
    // iteration, while the old map keeps the effects alive.
    for (const auto& [id, effect] : std::exchange(m_buffEffects, {})) stopForGood(*effect);
}

// Resumes the lasting effects with the present mount state. Those that are ending or were meant to
// play once are dropped, not started over.
void Role::updateEffectBuffer() {
    for (const auto& [id, effect] : std::map(m_buffEffects)) {
        if (effect->isEndStatus() || effect->getEffectOnce()) {
            removeEffectBufferID(id, true);
        } else {
            effect->setRider(isRider());
            effect->continuePlayEffect(this);
        }
    }
}

// Moves all buff effects from another role to this one without creating them anew. Where both have
// an effect for the same buff, the incoming one wins.
void Role::switchEffectBuffer(Role* from) {
    if (!from || from == this) return;
    for (const auto& [id, effect] : std::exchange(from->m_buffEffects, {})) {
        removeEffectBufferID(id, true);
        m_buffEffects[id] = effect;
        // A node can have only one parent, so it must leave the old one before addChild. The map
        // entry keeps it alive in between.
        effect->removeFromParent(false);
        m_node->addChild(effect, buffEffectOrder);
        effect->setOpacity(getBuffEffectOpacity());
        effect->switchRole(this);
    }
}

void Role::onAttackedPlay() {
    for (const auto& [id, effect] : std::map(m_buffEffects)) effect->PlayBeat();
}

void Role::turnBuffEffects() {
    for (const auto& [id, effect] : m_buffEffects) effect->UpdateBuffDir();
}

void Role::updateBuffEffectsForMount() {
    const bool rides = isRider();
    // Remembers the last mount state passed on, so effects hear of it only when it changes.
    // resetEffects sets it to false, which makes a role that is already mounted count as a change.
    if (std::exchange(m_buffEffectsRide, rides) == rides) return;
    for (const auto& [id, effect] : m_buffEffects) effect->setRider(rides);
}

// Buffs.

bool Role::hasBuff(int id) const {
    return std::find(m_buffIds.begin(), m_buffIds.end(), id) != m_buffIds.end();
}

bool Role::hasTypeBuff(int type) const {
    // Integer division drops the level: 1201 and 1207 both give type 12.
    return std::any_of(m_buffIds.begin(), m_buffIds.end(),
                       [&](int id) { return id / levelsPerBuffType == type; });
}

// Tells whether a stronger level of the same type is held. For id 1203 an own 1205 counts, but
// 1203 itself doesn't, nor does 1301, which is of another type.
bool Role::hasHighBuff(int id) const {
    return std::any_of(m_buffIds.begin(), m_buffIds.end(), [&](int own) {
        return own / levelsPerBuffType == id / levelsPerBuffType && own > id;
    });
}

// A buff already held is ignored, so its id is in the list once at most. If several bring avatars,
// the latest one added is shown.
void Role::addBufferId(int id) {
    if (hasBuff(id)) return;
    m_buffIds.push_back(id);
    const int avatar = rowOf(id).avatar;
    if (avatar <= 0 || avatar == m_avatarId) return;
    changeToAvatar(true, avatar);
    showAvatar(avatar);
}

void Role::removeBufferId(int id) {
    std::erase(m_buffIds, id);
    const int avatar = rowOf(id).avatar;
    if (avatar <= 0) return;
    changeToAvatar(false, avatar);
    showAvatar(0);
}

void Role::removeAllBuffs() {
    // The list is empty before the first avatar is taken off, so code reached from changeToAvatar
    // no longer finds these buffs.
    for (int id : std::exchange(m_buffIds, {})) {
        if (rowOf(id).avatar > 0) changeToAvatar(false, rowOf(id).avatar);
    }
    showAvatar(0);
    // Must follow showAvatar(0), because it works from m_avatarId; with 0 both buff effects and
    // dye are shown again.
    UpdateShowAvantData();
    stopBuffEffects();
}

void Role::forgetStatesAndColors() {
    m_battleStates = 0;
    m_fromEndedBuff = {};
    // Has to come before the stop, which sets m_selfEffectId to 0 and would lose the id needed
    // here.
    RoleManager::getInstance().DelRoleEffectData(m_id, m_selfEffectId);
    StopRoleSelfEffect(m_selfEffectId);
    setNameOpacity(255);
    updateRolleColor();
}

// Rebuilds the flags that buffs give. With fromList set, buffId isn't read and the flags of the
// last ended buff stay as they are.
void Role::UpdateSpecialBuffer(bool fromList, int buffId) {
    // The loop only adds flags, so those of buffs that have gone must be cleared first.
    m_fromBuffs = {};
    for (int id : m_buffIds) {
        const stuDBBuffer& row = rowOf(id);
        // Taken before the parameter test, so a buff without a lasting effect can still set the
        // avatar. The last such buff in the list wins.
        if (row.avatar > 0) m_avatarId = row.avatar;
        if (row.ContinuedParam_1 <= 0) continue;
        m_fromBuffs.invincible |= row.EffectType == makesInvincible;
        m_fromBuffs.hidden |= row.EffectType == hides;
    }
    if (fromList) return;
    const stuDBBuffer& ended = rowOf(buffId);
    // Assigned rather than combined: the buff that has just ended replaces what an earlier one
    // left.
    m_fromEndedBuff.invincible = ended.FinishParam_1 > 0 && ended.EndEffectType == makesInvincible;
    m_fromEndedBuff.hidden = ended.FinishParam_1 > 0 && ended.EndEffectType == hides;
}

// Avatars.

void Role::showAvatar(int avatarId) {
    m_avatarId = avatarId;
    if (m_headUi) m_headUi->SetCurAvatarID(avatarId, true);
    if (m_titleUi) m_titleUi->SetCurAvatarID(avatarId, true);
    FabaoShowMagicInstrument(avatarId);
}

// Sizes are in ten-thousandths, so 15000 gives a scale of 1.5. Zero, negative and 10000 leave the
// actor's present scale alone rather than setting it to 1.
void Role::scaleForAvatar(CActorRole& actor, int size) {
    constexpr int usual = 10000;
    if (size > 0 && size != usual) actor.setScale(static_cast<float>(size) / usual);
}

// Puts the avatars of the held buffs on again in list order, so the last one stays. Only
// m_avatarId is updated, without telling the head and title displays as showAvatar does.
void Role::attachAvatar() {
    for (int id : m_buffIds) {
        const int avatar = rowOf(id).avatar;
        if (avatar <= 0) continue;
        changeToAvatar(true, avatar);
        m_avatarId = avatar;
    }
}

void Role::UpdateShowAvantData() {
    const ConfigTable::Avatar* avatar = ConfigTable::AvatarConfig::s_kInstance.Get(m_avatarId);
    // An unknown avatar leaves both flags unchanged. Past this line the pointer is valid whenever
    // m_avatarId is above 0, which the next two lines rely on.
    if (m_avatarId > 0 && !avatar) return;
    const bool showsBuffEffects = m_avatarId <= 0 || avatar->IsShowBuffEffect;
    const bool showsDye = m_avatarId <= 0 || avatar->IsShowDye;
    if (std::exchange(m_showsBuffEffects, showsBuffEffects) != showsBuffEffects) {
        for (const auto& [id, effect] : m_buffEffects) effect->setOpacity(getBuffEffectOpacity());
    }
    if (std::exchange(m_showsDye, showsDye) != showsDye) {
        for (int part : {ActorPart::body, ActorPart::weapon, ActorPart::extraCloak, ActorPart::backPiece})
            UpdateAvantHueData(part);
    }
}

void Role::UpdateAvantHueData(int part) {
    CActorRole* actor = getActor(part);
    if (actor && actor->isRunning() && !actor->isMemoryGrade()) applyDyeMode(*actor);
}

// Footprints.

void Role::InitFootNode() {
    const int64_t animationId =
        m_footLevel > 0 ? RoleManager::getInstance().GetFootPrintData(m_footLevel) : 0;
    if (animationId <= 0) {
        // Level 0 makes PlayMoveFootPrint return at once, so an unknown level leaves no prints.
        m_footLevel = 0;
        return hideFootprints();
    }
    const AniTimeData* animation = config::findAnimation(animationId);
    for (engine::Ref<QXAnimNode>& footprint : m_footprints) {
        if (!footprint) {
            footprint = QXAnimNode::create();
            footprint->addEventPlayOver(&Role::onPlayFootOverEvent);
        }
        // A print that already has this animation is left alone and may finish playing where it
        // lies.
        if (!animation || footprint->strGetImageName() == animation->name) continue;
        footprint->loadPIRAnim(animation->name, animation->Count, animation->time, 1);
        stopAndHide(footprint);
    }
}

void Role::hideFootprints() {
    for (QXAnimNode* footprint : m_footprints) stopAndHide(footprint);
}

void Role::onPlayFootOverEvent(engine::Node* footprint) {
    footprint->setVisible(false);
}

// A print stays in the cell that it has just left.
void Role::PlayMoveFootPrint() {
    if (m_footLevel == 0 || m_offlineRobot || !isVisible()) return;
    if (!isOnItsWay() && !isInState<RoleStateBeforeCollide>() && !isColliding()) return;
    // The cell is recorded even if no print follows. The first call after a reset only gets the
    // empty cell back; entering B from A then yields A, where the print goes.
    const ZVMapPoint left = std::exchange(m_lastFootCell, getMapTitlePoint());
    if (left == ZVMapPoint() || left == m_lastFootCell) return;

    const MapManager& maps = MapManager::getInstance();
    QXAnimNode* footprint = m_footprints[m_nextFootprint];
    // The nodes form a ring, so the oldest print is the next to be reused. With four of them,
    // index 3 would be followed by 0.
    m_nextFootprint = (m_nextFootprint + 1) % m_footprints.size();
    if (!footprint || !maps.getFootLayer()) return;
    // Nodes outlive a change of map, so a print may still hang under an earlier layer or under
    // none.
    if (footprint->getParent() != maps.getFootLayer()) {
        footprint->removeFromParent();
        maps.getFootLayer()->addChild(footprint);
    }
    const Vec2 place = maps.getMapForTitle(left);
    footprint->setPosition(place);
    footprint->setOrder(static_cast<int>(maps.getZOrderAtPoint(place)) + 2);
    footprint->setOpacity(maps.isAlpha(place) ? 125 : 255);
    footprint->setVisible(true);
    footprint->PlayAgain();
}

// Drops.

void Role::addGroundItem(const SIS_Other_DropItemData& drop) {
    m_drops.push_back(drop);
    GroundItemManager::getInstance().holdDrop(drop.n64_serial());
}

// The list is swapped out first, so drops added meanwhile wait for the next call and none is shown
// twice. A drop that releaseDrop refuses is discarded without being shown.
void Role::doGroundItem() {
    GroundItemManager& ground = GroundItemManager::getInstance();
    for (const SIS_Other_DropItemData& drop : std::exchange(m_drops, {})) {
        if (ground.releaseDrop(drop.n64_serial())) ground.showDrop(drop, drop.n_create() != 0);
    }
}
