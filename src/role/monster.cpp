/*
 * Builds a monster's look from its type's record, drives its animations and sounds, and takes it
 * through death to its removal. loadAnimate prepares a hidden creature, and updateNormal then
 * advances its reveal, state, name and corpse time each frame. The play methods pass through
 * beginAction, which guards the action in m_act that the death code relies on too. doDead either
 * leaves a body, which updateNormal marks for removal when its time is up, or frees the monster at
 * once. The two fires load no body parts: their effects are placed in addToMap and stopped in
 * removeFromMap.
 */
#include "role/monster.h"

#include "engine/log.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "render/actor_role.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "role/creature_info.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"
#include "widgets/pictures/qx_ui_sprite.h"

namespace {

// Types with rules of their own. The two fires keep their skill where others have a level.
constexpr uint32_t fireWall = 1, fireRing = 2;
constexpr int summonSkeletonSkill = 1030301, summonBeastSkill = 1030501;
constexpr int rockGrade = 10, faceless = 11;  // of the column `boss`
constexpr int structure = 6;                  // of the column `Type2`: always a bar, never the simple look

// The integer division drops the last two digits, so the types 2203000 to 2203099 all count as
// skeletons.
bool isSkeleton(uint32_t typeId) {
    return typeId / 100 == 22030;
}

bool isSummonedBeast(uint32_t typeId) {
    return typeId / 100 == 22110;
}

int switchValue(int number) {
    return AutoGameSetMgr::getInstance().GetAutoGameFunEvent(number);
}

}  // namespace

Monster::Monster() : Beast(eCreatureType::monster) {}

Monster::~Monster() = default;

// The object can be used again for another creature, so what belonged to this one is reset. A
// leftover m_otherDeath, for instance, would give the next one the same scripted death and let
// staysHidden hide its body.
void Monster::RemoveFromCache() {
    if (auto effect = std::exchange(m_deathEffect, nullptr)) effect->stopEffect();
    Beast::RemoveFromCache();
    m_ownName.clear();
    m_nameIsDone = m_hasTab = false;
    m_revealDelay = 0;
    m_otherDeath = {};
    RoleManager::getInstance().removeMonster(this);
}

void Monster::loadImageSuccess(const std::string& file) {
    engine::log("Monster::loadImageSuccess load file name is %s\n", file.c_str());
}

// What it is.

bool Monster::MonsterCannotHit(int typeId) {
    constexpr int trainingPost = 10000058;
    return typeId == fireWall || typeId == fireRing || typeId == trainingPost || RoleManager::isPet(typeId);
}

bool Monster::isNoteDeadBodyForType(int typeId) {
    return isSkeleton(typeId) || isSummonedBeast(typeId);
}

// Summoned skeletons and beasts pass whatever their `boss` value is; others need a value below 11.
bool Monster::isNotDeadBody() const {
    return GetBoss() < faceless || isNoteDeadBodyForType(m_typeId);
}

bool Monster::CanSelect() const {
    return GetBoss() < rockGrade;
}

bool Monster::isRock() const {
    return GetBoss() == rockGrade;
}

bool Monster::isGroundEffect() const {
    return m_typeId == fireWall || m_typeId == fireRing;
}

// The look.

bool Monster::loadAnimate(unsigned int, Vec2) {
    m_act = ACT_STAND;
    if (!m_lookReady) buildLook();
    m_standSoundIsDue = true;
    m_nameIsDone = false;
    // This cancels a pending reveal, so setKuLouAppear has to be called after loadAnimate for its
    // delay to count.
    m_revealDelay = 0;
    setVisiable(false);
    if (MonsterCannotHit(m_typeId)) m_layers[ActorPart::body]->setVisible(true);
    if (m_headUi) {
        if (GetBoss() == faceless || isRock() || isGroundEffect()) m_headUi->HideHP();
        if (m_info->Type2 == structure) m_headUi->SetShowHideValue(false, false, true, true);
        m_headUi->UPdateHPShow();
    }
    updateDistanceLocal();
    return true;
}

void Monster::buildLook() {
    // Must come first: the lines below read m_info. The plain name is kept in m_ownName because
    // the displayed one may later get the owner's name added.
    readRecord();
    m_ownName = creature::replaceString(m_info->CreatureName);
    setName(m_ownName);
    ShowName(switchValue(GameSwitch::monsterNames) == 1);
    if (!isRock() && !isGroundEffect())
        loadParts(switchValue(GameSwitch::simpleMonsters) == 1 && checkNeedSingle(true));
    if (m_info->issplited == 0) m_lookReady = m_hasTextures = true;
}

// Answers whether a change to the given mode is due, so it is false when that mode is already set.
// Pets, fires and structures never change. A missing record is tolerated here.
bool Monster::checkNeedSingle(bool single) const {
    return single != m_singleMode && !isPet() && !isGroundEffect() && !(m_info && m_info->Type2 == structure);
}

void Monster::SetSingleModeView(eCreatureType kind, bool single) {
    if (kind != eCreatureType::monster || !checkNeedSingle(single)) return;
    m_singleMode = single;
    forEachActor([&](CActorRole& actor, int part) {
        // Parts up to the weapon swap to their single form; those numbered after it have none here
        // and are hidden until the mode is left.
        if (part <= ActorPart::weapon) {
            actor.changeToSingleMode(single, true);
        } else {
            actor.setVisible(!single);
        }
    });
    m_layers[ActorPart::head]->setVisible(!single);  // an actor shows itself again with its next frame
}

void Monster::changeToAvatar(bool on, int avatarId) {
    const ConfigTable::Avatar* avatar = ConfigTable::AvatarConfig::s_kInstance.Get(avatarId);
    CActorRole* body = m_actors[ActorPart::body];
    if (!avatar || avatar->IsShowModol == 0 || !body) return;
    // The third argument stays true on the way back if the avatar uses a monster model. The scale
    // is then taken from the monster's own record again, undoing scaleForAvatar.
    body->changeToAvatarMode(on, avatar->ModolId, on || avatar->IsMonsterModel > 0, true);
    if (on) {
        scaleForAvatar(*body, avatar->Size);
    } else {
        body->setScale(creature::scaleOf(*m_info));
    }
}

void Monster::updateBloodUIState() {
    ShowName(switchValue(GameSwitch::monsterNames) != 0);
}

// On the map.

void Monster::addToMap() {
    Role::addToMap();
    if (isGroundEffect()) placeGroundEffects();
}

// The icon's member is emptied as it is detached, so loadDeathIcon can create one again if the
// object returns to a map.
void Monster::removeFromMap() {
    Role::removeFromMap();
    stopGroundEffects();
    if (auto icon = std::exchange(m_deathIcon, nullptr)) icon->removeFromParent();
}

void Monster::placeGroundEffects() {
    constexpr ZVMapPoint ring[] = {{-1, 2}, {1, 2}, {-2, 1}, {2, 1}, {-2, -1}, {2, -1}, {-1, -2}, {1, -2}};
    const MapManager& maps = MapManager::getInstance();
    const ZVMapPoint centre = getMapTitlePoint();
    // Clears the former effects first, so placing them twice doesn't leave two sets burning.
    stopGroundEffects();
    if (m_typeId == fireWall) {
        if (!maps.isBlockOnly(centre)) placeGroundEffect(getPosition());
        return;
    }
    // The ring surrounds the centre tile without covering it: around (10, 10) the first flame
    // stands at (9, 12). Blocked tiles are left out, so there may be fewer than eight.
    for (const ZVMapPoint& offset : ring) {
        if (!maps.isBlockOnly(centre + offset)) placeGroundEffect(maps.getMapForTitle(centre + offset));
    }
}

void Monster::placeGroundEffect(const Vec2& point) {
    constexpr int onTargetKey = 3;
    // For the fires getLevel gives a skill id, which is why it can be looked up here. Without such
    // a skill, or an effect for it, nothing is placed.
    const SkillTypeData* skill = SkillManager::getInstance().GetSkillTypeData(getLevel());
    if (!skill) return;
    CEffectItem* effect =
        CEffectItem::create(CEffectManager::getInstance().getSkillEffectItem(skill->EffectFile, onTargetKey));
    if (!effect) return;
    effect->setPlaySound(true);
    effect->setKind(EFFECT_KIND_OTHER);
    effect->setStartPos(point);
    effect->setDestPos(point);
    effect->toLoad(true, nullptr);
    effect->setOrder(static_cast<int>(MapManager::getInstance().getZOrderAtPoint(point)));
    effect->playSkillTarget();
    m_groundEffects.emplace_back(effect);
}

void Monster::stopGroundEffects() {
    // The list is emptied before the effects are stopped, so m_groundEffects never holds one that
    // has already ended.
    for (CEffectItem* effect : std::exchange(m_groundEffects, {})) effect->stopEffect(true);
}

void Monster::setKuLouAppear() {
    if (m_typeId != fireRing && !isNoteDeadBodyForType(m_typeId)) return;
    // Skeletons appear after 0.5 seconds, beasts and the ring of fire after 0.8. updateReveal
    // counts this down and shows the body layer again.
    m_revealDelay = isSkeleton(m_typeId) ? 0.5f : 0.8f;
    if (m_layers[ActorPart::body]) m_layers[ActorPart::body]->setVisible(false);
    if (m_typeId != fireRing) shakeOwnersMap(isSkeleton(m_typeId) ? summonSkeletonSkill : summonBeastSkill);
}

void Monster::shakeOwnersMap(int skillId) const {
    const SkillTypeData* skill = SkillManager::getInstance().GetSkillTypeData(skillId);
    // Only the local player's own summons shake the map. The test for 0 keeps an ownerless
    // creature from matching a local id of 0.
    if (!skill || m_ownerId == 0 || m_ownerId != RoleManager::getInstance().getLocalPlayerID()) return;
    const SkillEffectInfo info = SkillAnimManager::getInstance().getSkillInfoFromDB(skillId);
    MapManager::getInstance().playShake(info.shakeX, info.shakeY, skill->shakex, skill->shakey);
}

// Every frame.

void Monster::updateNormal(float seconds) {
    // A frame spent hidden makes the standing sound due again, so it is heard once after each
    // reappearance and not with every return to standing.
    if (!isVisible()) m_standSoundIsDue = true;
    Role::updateNormal(seconds);
    checkLoadFinish();
    // updateReveal stands on the left so that the countdown runs for every type. Only the ring of
    // fire then skips the rest of the frame; the others keep updating while their body is hidden.
    if (updateReveal(seconds) && m_typeId == fireRing) return;
    updateFirstState();
    updateState(seconds);
    if (!m_nameIsDone) updateOwnerName();
    updateOrderAndView();
    if (!isDead()) {
        if (getAppearFlag() && m_info) playSound(m_info->FindSound);
        // The first test means that a corpse time of 0 or less never expires here. With 0.01 left
        // and a frame of 0.016 the time falls to -0.006, the body becomes removable, and later
        // frames no longer enter.
        setAppearFlag(false);
    } else if (m_corpseTime > 0 && (m_corpseTime -= seconds) <= 0) {
        m_canRemove = true;
    }
}

// Counts down until the body appears. True when it was still hidden at the start of this frame.
bool Monster::updateReveal(float seconds) {
    if (m_revealDelay <= 0) return false;
    m_revealDelay -= seconds;
    if (m_revealDelay <= 0 && m_layers[ActorPart::body]) m_layers[ActorPart::body]->setVisible(true);
    // Also true in the frame that shows the body. With 0.5 seconds and frames of 0.25, the second
    // frame reveals it and the third is the first to return false.
    return true;
}

// Its owner.

void Monster::setOwnerID(int64_t id) {
    Role::setOwnerID(id);
    m_nameIsDone = false;
}

void Monster::updateOwnerName() {
    const Role* owner = RoleManager::getInstance().findRoleOny(m_ownerId);
    // An owner who isn't found yet or has no name leaves m_nameIsDone false, so updateNormal tries
    // again next frame. Once known, a "Wolf" owned by "Ann" becomes "Wolf(Ann)".
    if (m_ownerId != 0 && (!owner || owner->getNameUtf8().empty())) return;
    setName(owner ? m_ownName + "(" + owner->getNameUtf8() + ")" : m_ownName);
    m_nameIsDone = true;
}

void Monster::leaveOwner() {
    if (!m_nameIsDone) return;
    // The owner has to be found before setOwnerID(0) erases the id. That call also clears
    // m_nameIsDone, so a repeated leaveOwner returns at once until the name has been written
    // again.
    if (Role* owner = RoleManager::getInstance().findRoleOny(m_ownerId)) owner->setPetBySummon(0);
    setOwnerID(0);
    setName(m_ownName);
}

// Animations.

// Records the action, and answers whether there is anything to show it with. The dead begin none.
bool Monster::beginAction(eRoleAct act) {
    if (m_act == ACT_DEATH && act != ACT_STAND) return false;
    // Recorded even if the look isn't ready. The false answer then keeps callers from playing
    // parts or sounds.
    m_act = act;
    if (m_lookReady) stopMotion();
    return m_lookReady;
}

void Monster::playStandAni() {
    if (!beginAction(ACT_STAND)) return;
    playOnParts(&CActorRole::playStand, 1);
    // Visibility is tested first, so a hidden monster doesn't use up its one sound.
    if (isVisible() && std::exchange(m_standSoundIsDue, false)) playSound(m_info->StandbySound);
}

void Monster::playRunAni() {
    if (beginAction(ACT_RUN)) playOnParts(&CActorRole::playRun, getRoleTime());
}

void Monster::playWalkAniForTime(float seconds) {
    if (!beginAction(ACT_WALK)) return;
    const MapManager& maps = MapManager::getInstance();
    // An owned monster more than one tile from its destination gets its frames sped up, which must
    // be set before playWalk starts. Wild ones keep their pace.
    if (m_ownerId > 0 &&
        maps.getTitleForMapEx(getPosition()).LineDistance(maps.getTitleForMapEx(m_moveDst)) > 1)
        forEachActor([](CActorRole& actor, int) { actor.SetNextFrameSpeedUp(2); });
    playOnParts(&CActorRole::playWalk, seconds);
}

void Monster::playAttackAni() {
    if (playThenStand(ACT_ATTACK, &CActorRole::playAttack, 0.5f)) playSound(m_info->AttackedSound);
}

void Monster::playMagicAni() {
    playThenStand(ACT_MAGIC, &CActorRole::playMagic, 0.5f);
}

void Monster::playAttackedAni() {
    if (playThenStand(ACT_ATTACKED, &CActorRole::playAttacked, 0.3f)) playSound(m_info->BeAttackedSound);
}

bool Monster::playThenStand(eRoleAct act, Play play, float seconds) {
    if (!beginAction(act)) return false;
    playOnParts(play, seconds);
    ToStandCallForTime(seconds);
    return true;
}

void Monster::onAttackedPlay() {
    Role::onAttackedPlay();
    // The flinch is shown only from standing, so a hit doesn't break off a walk, an attack or a
    // push.
    if (!isColliding() && isStandStatus()) playAttackedAni();
}

// Death.

void Monster::doDead() {
    if (deferDeath()) return;
    // A monster that dies between two tiles is put on the one it was heading for, before the death
    // effect reads its position.
    if (isWalkStatus()) setPosition(m_moveDst);
    doGroundItem();
    RoleManager& roles = RoleManager::getInstance();
    if (roles.getSelectRole() == m_id) roles.setSelectedRole(0);
    raiseLuaEvent(LuaEvent::UPDATE_MonsetList, "");
    const bool leavesBody = playDeadAni();
    leaveOwner();
    // From here on no body remains. freeRole comes last because it gives this object away, and no
    // member may be used after it.
    if (leavesBody) return;
    MonsterDeadAnimation::getInstance().runAnimation(getPosition());
    setVisiable(false);
    roles.freeRole(m_id);
}

// A body lies in the standing state, which would let a late move or attack raise it.
bool Monster::changeState(uint32_t mask, const Telegram& telegram) {
    // Both conditions matter: a dead monster whose act has gone back to ACT_STAND takes its full
    // mask again.
    const bool hasFallen = isDead() && m_act == ACT_DEATH;
    return Role::changeState(hasFallen ? mask & StateMask::whileDead : mask, telegram);
}

// False means that no body stays, and doDead then frees the monster. One that is out of sight
// still leaves a body, but without the translucency and the death effect.
bool Monster::playDeadAni() {
    constexpr uint8_t corpseOpacity = 212;
    if (switchValue(GameSwitch::deathAnimation) == 0) return false;
    setSelect(false);
    if (!isVisible()) return playDeadBodyAni();
    showAsDead();
    forEachActor([](CActorRole& actor, int) { actor.setOpacity(corpseOpacity); });
    m_node->setOrder(0);
    playDeathEffect();
    return true;
}

bool Monster::playDeadBodyAni() {
    m_needsFirstState = false;
    showAsDead();
    return true;
}

void Monster::showAsDead() {
    m_standSoundIsDue = false;
    lieDown();
    if (m_headUi) m_headUi->outViewHide();
    loadDeathIcon();
    if (m_info) playSound(m_info->DeathSound);
    playOnParts(&CActorRole::playDeath, 1);
    setRoleOpacity(false);
}

void Monster::playDeathEffect() {
    const bool isScripted = !m_otherDeath.name.empty();
    // A scripted effect takes precedence over the record's own; with neither, the monster falls
    // without one.
    if (!isScripted && (!m_info || m_info->deatheffect.empty())) return;
    if (m_deathEffect) m_deathEffect->stopEffect();
    m_deathEffect = CEffectSkill::create(0);
    const float seconds = getActionTime(ACT_DEATH);
    if (!isScripted) return m_deathEffect->palyDeathEffect(this, getPosition(), m_info->deatheffect, seconds);
    m_deathEffect->palyDeathEffect(this, getPosition() + m_otherDeath.offset, m_otherDeath.name, seconds);
    m_deathEffect->setScale(m_otherDeath.scale);
    if (m_otherDeath.hidesBody)
        callAfter(m_otherDeath.delay > 0 ? m_otherDeath.delay : seconds, &Monster::HideBody);
}

void Monster::SetOtherDeadInfo(const std::string& name, Vec2 offset, float scale, int hide, float delay) {
    m_otherDeath = {name, offset, scale, hide == 1, delay};
}

void Monster::loadDeathIcon() {
    // The type is widened to 64 bits so that a negative switch value matches no type; compared as
    // unsigned, -1 would equal 4294967295. An icon already present is kept, not doubled.
    if (m_deathIcon || static_cast<int64_t>(m_typeId) != switchValue(GameSwitch::deathMarkType)) return;
    m_deathIcon = QXUISprite::create("6000100046");
    m_deathIcon->setPositionY(120);
    m_node->addChild(m_deathIcon);
}

MonsterDeadAnimation& MonsterDeadAnimation::getInstance() {
    static MonsterDeadAnimation instance;
    return instance;
}
