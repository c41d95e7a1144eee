/*
 * Builds a standing figure on the map from its creature record and keeps it running. `loadAnimate`
 * fetches the record and lets `buildLook` make the layers, parts, picture and lasting effect. The
 * two update methods then wait for the parts to load, start the standing animation once, and
 * compare the local player's cell with the figure's own for the speech bubble and the triggered
 * effect. Lasting and triggered effects share `m_effectShown`, which keeps a running effect from
 * being started again. `NPCMgr` reads the same records to answer which function a type offers.
 */
#include "role/npc.h"

#include "config/animations.h"
#include "lua/script.h"
#include "render/actor_kinds.h"
#include "render/effect_skill.h"
#include "role/beast.h"
#include "role/creature_info.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "role/task_manager.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

using namespace ActorPart;

NPC::NPC() : Role(eCreatureType::npc) {}

NPC::~NPC() {
    // The head display got a pointer to this object in `initBloodUi`. Clearing it keeps a display
    // that outlives the NPC from reaching a destroyed owner.
    if (m_headUi) m_headUi->setOwner(nullptr);
}

void NPC::initFsm() {
    constexpr std::pair<int, int> orders[] = {{body, 7}, {head, 8},   {weapon, 9},
                                              {wing, 3}, {shadow, 0}, {held, 7}};
    for (auto [part, order] : orders) makeLayer(part, order);
}

void NPC::initBloodUi() {
    initBloodUiEx(RoleHeadBloodUi::npcKind);
    m_headUi->setOwner(this);
}

// An NPC that came during a change of maps stood on the old map, and its animations ended with that.
void NPC::addToMap() {
    // Must be read before `Role::addToMap`, because the test asks whether the node had a parent
    // until now. A set `m_info` means that the look was built earlier, so there is something to
    // restart.
    const bool comesAgain = m_info && !m_node->getParent();
    Role::addToMap();
    if (!comesAgain) return;
    if (auto* animation = dynamic_cast<QXAnimNode*>(m_picture.get())) animation->PlayAgain();
    if (m_enterEffect) m_enterEffect->stopEffect();
    // Without this, `playEnterEffect` would take the effect for a running one and return at once.
    m_effectShown = false;
    playLastingEffect();
}

void NPC::RemoveFromCache() {
    Role::RemoveFromCache();
    destroyStateMachine();
    setVisiable(false);
    // The member is emptied before the node is detached, so it no longer refers to the picture
    // while that goes. The effect and the added nodes below are treated the same way.
    if (auto picture = std::exchange(m_picture, nullptr)) picture->removeFromParent();
    if (auto effect = std::exchange(m_enterEffect, nullptr)) effect->stopEffect();
    for (engine::Node* node : std::exchange(m_effectNodes, {})) node->removeFromParent();
    m_effectShown = false;
    // Back to the default cell, so that the first look at a player elsewhere counts as a move and
    // updates the bubble.
    m_playersLastCell = {};
    m_sinceUpdate = 0;
    RoleManager::getInstance().removeNPC(this);
}

// The look.

bool NPC::loadAnimate(unsigned int typeId, Vec2) {
    const CreatureInfo& info = RoleManager::getInstance().getCreatureInfo(typeId);
    if (m_headUi) {
        m_headUi->HideHP();
        m_headUi->SetNPCNameOffset(info.nameOffsetX, info.nameOffsetY);
    }
    // `m_lookReady` turns true only when the parts have loaded. A second call before that runs
    // `buildLook` again, which is harmless to existing pieces: `loadPart` reuses its actors and
    // `loadPicture` returns early.
    if (!m_lookReady) {
        m_info = &info;
        buildLook();
    }
    if (isVisible()) setVisiable(true);
    return true;
}

void NPC::buildLook() {
    // The layers have to exist first, since `loadPart` attaches its actors to them and the body
    // layer is moved below.
    NPC::initFsm();
    setRoleBound(m_info->touchRects);
    loadPart(wing, m_info->WingAniName, false);
    loadPart(weapon, m_info->WeaponAniName, false);
    loadPart(head, m_info->HeadAniName, false);
    loadPart(shadow, m_info->AnimaterShadowFile, true);
    if (CActorRole* actor = loadPart(body, m_info->AnimaterFileName, true)) {
        actor->setPosition(m_info->XFileOffset, m_info->YFileOffset);
        m_hasTextures = true;
    }
    m_layers[body]->setPositionY(m_info->offsets[0]);
    if (CActorRole* actor = loadPart(held, m_info->holdingeffect, true)) {
        // The size is a percentage and replaces the scale set by `loadPart`: 150 gives 1.5, while
        // 0 stands for the normal size of 1.
        actor->setScale(m_info->holdingSize == 0 ? 1 : m_info->holdingSize / 100.f);
        actor->setPosition(m_info->holdingOffsetX, m_info->holdingOffsetY);
        // With a trigger radius the held effect starts hidden.
        if (m_info->TriggerRadius > 0) showActor(*actor, false);
    }
    loadPicture();
    playLastingEffect();
    setNameColor(m_info->color);
    setName(creature::replaceString(m_info->CreatureName));
}

CActorRole* NPC::loadPart(int part, const std::string& look, bool split) {
    // A name of at most one character, such as "0", means that the creature has no such part.
    // Callers must therefore expect null.
    if (look.size() <= 1) return nullptr;
    CActorRole* actor =
        m_actors[part] ? m_actors[part].get() : adoptActor(part, CActorNPC::create(), m_layers[part]);
    if (!actor) return nullptr;
    actor->setPositionY(gAnimOffsetY);
    actor->setScale(creature::scaleOf(*m_info));
    actor->SetForbidenHue(true);
    actor->setPerAction(split);
    if (part == body) actor->setBodyPart(look, body);
    actor->loadActor(look, false, false, m_needsFirstState, false, false);
    return actor;
}

void NPC::loadPicture() {
    // Either an empty name or "0" means no picture. An existing picture is kept, so a repeated
    // build adds no second one.
    if (m_picture || m_info->imageFile.empty() || m_info->imageFile == "0") return;
    if (m_info->imageIsAni == 1) {
        QXAnimNode* node = QXAnimNode::create();
        // For an animation the image field holds its id as text: "120" looks up animation 120. If
        // that isn't found, the node is still placed, but without an animation loaded here.
        if (const AniTimeData* animation = config::findAnimation(std::atoll(m_info->imageFile.c_str())))
            node->loadPIRAnim(animation->name, animation->Count, animation->time, -1, true, true);
        m_picture = node;
    } else {
        m_picture = QXUISprite::create(m_info->imageFile);
    }
    m_picture->setPosition(m_info->imageOffsetX, m_info->imageOffsetY);
    m_node->addChild(m_picture);
}

void NPC::addEffectUI(engine::Node* node) {
    // A node that already has a parent is left alone, so it can't be added twice. Accepted nodes
    // are remembered for `RemoveFromCache` to detach.
    if (!node || node->getParent()) return;
    m_node->addChild(node, 10);
    m_effectNodes.emplace_back(node);
}

// Every frame.

void NPC::update(float seconds) {
    updateLook(seconds);
    if (isVisible()) updateRealPosition();
    watchPlayer(true);
}

void NPC::updateInvisible(float seconds) {
    constexpr float interval = 0.5f;
    m_sinceUpdate += seconds;
    // Out of view the look is updated only about twice a second. With frames of 0.2 seconds the
    // sum passes 0.5 on the third, at 0.6, and starts again from 0. The player is still watched in
    // each call.
    if (m_sinceUpdate > interval) {
        m_sinceUpdate = 0;
        updateLook(seconds);
    }
    watchPlayer(false);
}

void NPC::updateLook(float seconds) {
    Role::update(seconds);
    // Once true, this stays true and the parts are no longer asked. The exchange below then lets
    // the first standing animation start a single time.
    m_lookReady = m_lookReady || (m_info && arePartsLoaded());
    if (m_lookReady && std::exchange(m_needsFirstState, false)) playStandAni();
}

// It talks to a player beside it, and its effect plays while the player is within its radius.
void NPC::watchPlayer(bool inView) {
    const Role* player = RoleManager::getInstance().getLocalPlayer();
    if (!player || !m_headUi || !m_lookReady) return;
    const ZVMapPoint cell = player->getMapTitlePoint();
    // The bubble is decided only when the player's cell has changed, so a player who stands still
    // doesn't set it off again each frame.
    if (std::exchange(m_playersLastCell, cell) != cell)
        m_headUi->showPaoPao(cell.isNear(getMapTitlePoint()), m_info->title);
    if (m_info->TriggerRadius <= 0) return;
    if (cell.isDistance(getMapTitlePoint(), m_info->TriggerRadius)) {
        // An effect starts only in view, but the branch below ends it out of view as well.
        // `m_enterEffect` can't be null there, because `m_effectShown` is set only in
        // `playEnterEffect`, which creates the effect.
        if (inView) playEnterEffect(true);
    } else if (std::exchange(m_effectShown, false)) {
        m_enterEffect->PlayEndEffect(getRoleDir());
    }
}

void NPC::playLastingEffect() {
    // Radius 0 means a lasting effect. A positive radius leaves the start to `watchPlayer`, and a
    // negative one starts neither kind.
    if (!m_info->EnterEffect.empty() && m_info->TriggerRadius == 0) playEnterEffect(false);
}

void NPC::playEnterEffect(bool triggered) {
    if (std::exchange(m_effectShown, true)) return;
    if (!m_enterEffect) m_enterEffect = CEffectSkill::create(0);
    m_enterEffect->palyNpcEffect(this, getPosition(), m_info->EnterEffect, getRoleDir(), 1, triggered);
}

// Touches and animations.

void NPC::onHitTest() {
    TaskManager::GetInstance().DoNPCScript(m_typeId, m_id);
}

void NPC::onMouseTest(bool light) {
    forEachActor([&](CActorRole& actor, int) { actor.setLight(light); });
}

void NPC::playStandAni() {
    playOnParts(&CActorRole::playStand, 1);
}

void NPC::playWalkAni() {
    playOnParts(&CActorRole::playRun, 1);
}

bool NPC::playDeadAni() {
    playOnParts(&CActorRole::playDeath, 1);
    return false;
}

NPCMgr& NPCMgr::getInstance() {
    static NPCMgr instance;
    return instance;
}

int NPCMgr::GetNPCFunID(unsigned int typeId, int functionType, int& opens) const {
    const CreatureInfo& info = RoleManager::getInstance().getCreatureInfo(typeId);
    // `opens` is written only on a match. If the record has type 3 and the caller asks for 2, the
    // answer is -1 and `opens` keeps its old value.
    if (info.funtype != functionType) return -1;
    opens = info.doopen;
    return info.funid;
}

void NPCMgr::OpenNpcFunFrame(unsigned long, long, int kind) {
    constexpr int storage = 2;
    if (kind != storage) return;
    // The script file is run first, so that the function it defines exists when it is called.
    LuaControl::GetInstance()->ToExeFile("Script/Storage.lua");
    LuaControl::GetInstance()->CallFunc("Storage.main", "");
}
