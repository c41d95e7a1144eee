/*
 * Builds the layered look of a creature from the record of its type and plays its actions on it.
 * readRecord makes the layers and sets m_info, so it has to run before loadParts, which fills
 * those layers with actors. When the parts have arrived, checkLoadFinish sets m_lookReady, and
 * from then on updateFirstState can pick the first state and playRepelAniForTime has an effect.
 * RemoveFromCache takes the state machine down again and hides the role.
 */
#include "role/beast.h"

#include "base/text.h"
#include "render/actor_kinds.h"
#include "resource/sound_mgr.h"
#include "role/creature_info.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "role/role_states.h"

std::string creature::replaceString(std::string text) {
    replace_str(text, "\\n", "\n");
    return text;
}

float creature::scaleOf(const CreatureInfo& info) {
    constexpr int smallest = 10;  // percent
    return info.monstersize < smallest ? 1 : info.monstersize / 100.f;
}

void Beast::initFsm() {
    makeLayer(ActorPart::body, 7);
    makeLayer(ActorPart::head, 8);  // also for the wings
    makeLayer(ActorPart::weapon, 9);
    createStateMachine();
}

void Beast::RemoveFromCache() {
    Role::RemoveFromCache();
    destroyStateMachine();
    setVisiable(false);
}

int Beast::GetBoss() const {
    return m_info ? m_info->boss : 0;
}

// The look.

void Beast::readRecord() {
    // The qualified name picks this version even where a derived class overrides initFsm. The
    // layers must exist before the body layer is positioned below.
    Beast::initFsm();
    m_info = &RoleManager::getInstance().getCreatureInfo(m_typeId);
    setRoleBound(m_info->touchRects);
    setNameColor(m_info->color);
    // One number moves the body layer on both axes: with offsets 4, 10 and 20 it shifts by 4 right
    // and 4 in y, while 10 and 20 go to the head display.
    const int shift = m_info->offsets[0];
    m_layers[ActorPart::body]->setPosition(m_info->XFileOffset + shift, m_info->YFileOffset + shift);
    if (m_headUi) m_headUi->offetBlood(m_info->offsets[1], m_info->offsets[2]);
}

CActorRole* Beast::preparePart(int part, const std::string& look, engine::Node* layer) {
    // A name of at most one character means that the type has no such part. An actor left from an
    // earlier look is dropped, and the null tells loadParts to load nothing.
    if (look.size() <= 1) {
        dropActor(part);
        return nullptr;
    }
    // An actor that is already there is reused with its new look; the layer matters just for a new
    // one.
    CActorRole* actor =
        m_actors[part] ? m_actors[part].get() : adoptActor(part, CActorMonster::create(), layer);
    if (!actor) return nullptr;
    actor->setPositionY(gAnimOffsetY);
    actor->setScale(creature::scaleOf(*m_info));
    actor->SetForbidenHue(IsMonster());
    return actor;
}

void Beast::loadParts(bool single) {
    using namespace ActorPart;
    auto load = [this](CActorRole* actor, const std::string& look, bool simple) {
        if (actor) actor->loadActor(look, false, false, m_needsFirstState, false, simple);
    };
    load(preparePart(wing, m_info->WingAniName, m_layers[head]), m_info->WingAniName, false);
    if (CActorRole* actor = preparePart(weapon, m_info->WeaponAniName, m_layers[weapon])) {
        actor->setBodyPart(m_info->WeaponAniName, weapon);
        load(actor, m_info->WeaponAniName, single);
    }
    load(preparePart(head, m_info->HeadAniName, m_layers[head]), m_info->HeadAniName, false);
    if (CActorRole* actor = preparePart(body, m_info->AnimaterFileName, m_layers[body])) {
        actor->setPerAction(IsMonster() || m_info->issplited != 0);
        actor->setBodyPart(m_info->AnimaterFileName, body);
        load(actor, m_info->AnimaterFileName, single);
    }
}

void Beast::checkLoadFinish() {
    // m_lookReady lets the rest run once for each look, so this can be called again and again
    // while sheets are loading.
    if (m_lookReady || !m_info || !arePartsLoaded()) return;
    m_lookReady = m_hasTextures = true;
    forEachActor([](CActorRole& actor, int) { actor.setVisible(true); });
    onLookLoaded();
}

bool Beast::updateFirstState() {
    if (!m_needsFirstState || !m_hasMachine || !m_lookReady) return false;
    if (isDead()) {
        playDeadBodyAni();
        setFirstState<RoleStateDead>();
    } else {
        playStandAni();
        setFirstState<RoleStateStand>();
    }
    return true;
}

void Beast::ShowName(bool show) {
    if (m_headUi) m_headUi->showName(show && m_info && m_info->IsShowName != 0);
}

void Beast::onMouseTest(bool light) {
    if (!CanSelect()) return;
    forEachActor([&](CActorRole& actor, int) { actor.setLight(light); });
    // Without the light, the name stays on a living creature that is wounded: at 80 of 100 points
    // it remains, at 100 it goes.
    ShowName(light || (!isDead() && getRoleHP() < getRoleHPMax()));
}

// Animations.

float Beast::getActionTime(eRoleAct act) const {
    switch (act) {
        case ACT_STAND:
        case ACT_ATTACK:
        case ACT_MAGIC:
            return 1;
        case ACT_WALK:
        case ACT_RUN:
            // A run lasts as long as a walk, because getRoleTime without an argument asks for
            // moveWalk.
            return getRoleTime();
        case ACT_DEATH:
            return 1.5f;
        case ACT_REPEL:
            return 0.2f;
        default:
            return 0.5f;
    }
}

void Beast::playSound(int id) const {
    if (isVisible()) CSoundMgr::getHinstance().playSoundEffect(id);
}

void Beast::playRepelAniForTime(float seconds) {
    if (!m_lookReady) return;
    m_act = ACT_REPEL;
    stopMotion();
    playOnParts(&CActorRole::playRepel, seconds == 0 ? getActionTime(ACT_REPEL) : seconds);
}

void Beast::lieDown() {
    enterState<RoleStateStand>();
    setAttribute(Attribute::dead, 1);
    // Set after enterState, so that nothing the standing state does to m_act on entry can replace
    // the death act.
    m_act = ACT_DEATH;
    stopMotion();
}
