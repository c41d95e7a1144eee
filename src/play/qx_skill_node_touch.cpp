// How a skill button takes touches, and what a tap does.
#include "item/notices.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "play/qx_skill_node.h"
#include "resource/sound_mgr.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "widgets/dialogs/tips.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Touch;
using engine::Vec2;

// The listener is kept in a member so that DeleteTouch can take it away again. The handlers still
// work when they are called directly.
void QXSkillNode::listenToTouches() {
    m_listener = engine::TouchListener::create();
    m_listener->swallows = true;
    m_listener->began = {this, &QXSkillNode::onTouchBegan};
    m_listener->ended = {this, &QXSkillNode::onTouchEnded};
    m_listener->cancelled = {this, &QXSkillNode::onTouchCancelled};
    addTouchListener(m_listener);
}

void QXSkillNode::DeleteTouch() {
    removeListener(m_listener);
    m_listener = nullptr;
}

bool QXSkillNode::onTouchBegan(const Touch& touch) {
    const Vec2 point = toNode(touch.location);
    // The button is a circle: at 80 wide it takes points up to 40 from its centre, and the corners
    // are left to whatever else listens. m_enabled isn't asked here, so a disabled button still
    // shows the press and only the tap is dropped.
    if (!isShown() || point.distance(getCentre()) > getTouchRadius()) return false;
    m_pressPoint = point;
    if (m_typeId > 0) {
        showPressed();
    } else {
        CSoundMgr::getHinstance().playSoundEffect(m_sound);
    }
    MapManager::getInstance().hideRoadFlag();
    MapManager::getInstance().ShowFingerTouchEffect(true);
    return true;
}

// A move between tapReach and slideReach counts as a tap if the finger is still well on the button.
void QXSkillNode::onTouchEnded(const Touch& touch) {
    constexpr float tapReach = 20, slideReach = 40;
    // Before the returns, so the light goes out even if the button was hidden or disabled during
    // the press.
    SetTouchLightVisible(false);
    if (!isShown() || !m_enabled) return;
    const Vec2 point = toNode(touch.location);
    const float moved = point.distance(m_pressPoint);
    const bool isOnButton = point.distance(getCentre()) <= getTouchRadius() * 0.8f;
    // On a button of radius 40 the inner part reaches to 32. A move of 15 is a tap anywhere, one
    // of 30 only if it ends within 32 of the centre, and one of 41 is a slide in any case.
    if (moved < tapReach || (moved <= slideReach && isOnButton)) {
        onTouchSkillOrItem();
    } else {
        CheckOtherTouch(touch);
    }
}

// Slides.

void QXSkillNode::AddNodeEvent(QXUISprite* picture, const std::string& function) {
    if (!picture) return;
    // Entries whose picture is gone are dropped here, so the list doesn't grow when pictures are
    // made anew.
    std::erase_if(m_pictureEvents, [](const PictureEvent& event) { return !event.picture.get(); });
    for (PictureEvent& event : m_pictureEvents) {
        if (event.picture.get() != picture) continue;
        // There is one entry for each picture. A second call replaces the function, and an empty
        // one switches the picture off, since CheckOtherTouch passes over it.
        event.function = function;
        return;
    }
    m_pictureEvents.push_back({picture, function});
}

void QXSkillNode::CheckOtherTouch(const Touch& touch) {
    for (const PictureEvent& event : m_pictureEvents) {
        const Node* picture = event.picture.get();
        if (!picture || event.function.empty() || !picture->containsWorldPoint(touch.location)) continue;
        // The name is copied and the loop left right after the call, because the script may call
        // AddNodeEvent, which can move or erase the entries. If pictures overlap, the one added
        // first wins.
        LuaControl::GetInstance()->CallFunc(std::string(event.function), "");
        return;
    }
}

// Taps.

void QXSkillNode::onTouchSkillOrItem() {
    // This comes before all else, so a locked button answers with the same message as a cooling
    // one.
    if (m_cooling) return raiseLuaEvent(LuaEvent::UPDATE_WMSG_MSG, "%s%i%i", "InCD", m_typeId, m_kind);
    if (m_typeId < 1) {
        if (!m_clickLua.empty()) LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui", getThisHandleID());
        return;
    }
    // The reference holds the player for the whole tap, whatever the calls below set off.
    const engine::Ref<LocalPlayer> player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    if (m_kind == itemKind) {
        if (!player->IsBuffCanUseItem()) return item::tellForbidden(item::Forbidden::use);
        PackageManager::getInstance().useBagItemWithType(m_typeId, m_secondTypeId);
    } else if (!player->IsBuffCanUseSkill()) {
        item::tellForbidden(item::Forbidden::cast);
    } else if (m_typeId == SkillType::plainAttack) {
        attack(*player);
    } else if (m_isSwitch) {
        switchSkill();
    } else if (m_isPriority) {
        // A second tap on the chosen skill takes the choice back. Nothing is cast here.
        setPrioritySkill(SkillManager::getInstance().GetPriUseSkillTypeID() == m_typeId ? 0 : m_typeId);
    } else {
        cast(*player);
    }
}

void QXSkillNode::DetermineAttackRole() {
    RoleManager& roles = RoleManager::getInstance();
    if (roles.getSelectRole() > 0) roles.UpdateCurFindOutRoleEffective();
    int64_t target = roles.getFindOutRole();
    // A role found earlier is kept, and a monster is looked for only if there is none. Without any
    // target the selection stays as it was.
    if (target == 0) {
        if (const Role* nearest = roles.FindOutCanAttackMonster()) target = nearest->getID();
    }
    if (target <= 0) return;
    roles.setFindOutRole(target);
    roles.setSelectedRole(target);
}

void QXSkillNode::attack(LocalPlayer& player) {
    RoleManager& roles = RoleManager::getInstance();
    // Must come before the selection is read, as it may change it.
    DetermineAttackRole();
    const int64_t target = roles.getSelectRole();
    // The selected role may have left meanwhile; then the tap does nothing, not even a blow
    // without a target.
    if (target > 0 && !roles.findRoleOny(target)) return;
    SkillManager::getInstance().SetJoyStickSkillTypeID(SkillType::plainAttack);
    if (target < 1) return player.doAttack();

    roles.SetTouchRunPos(-1, -1);
    player.setEnterAttackState();
    LocalPlayer::raiseFaceAct(LocalPlayer::faceActSkill);
    player.setAutoRun(false);
    player.ClearAutoEnd();
    player.attackTo(target);
}

void QXSkillNode::switchSkill() {
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    // Any state other than 0 is switched to 0.
    const int state = settings.GetOpenSkillState(m_typeId) == 0 ? 1 : 0;
    SetLightVisible(state == 1);
    // Stored before the event is raised: a RunCDTime that answers it ends in showSwitch, which
    // reads the stored state.
    settings.SetOpenSkillState(m_typeId, state);
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_CD, "%i%i%i", m_kind, m_typeId, 0);
    setPrioritySkill(0);

    const SkillData* record = findSkill();
    // The record is needed only for the messages; the switch has taken effect without it.
    if (!record) return;
    const std::string name = record->skillName;
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%i", "OnOffSkill", name, state);
    showTip((state == 1 ? "开启技能 [" : "关闭技能 [") + name + "]");
}

void QXSkillNode::cast(LocalPlayer& player) {
    // An ordinary cast drops a priority skill that still waits for its tap on the map.
    setPrioritySkill(0);
    RoleManager& roles = RoleManager::getInstance();
    const SkillData* record = findSkill();
    int64_t found = roles.getFindOutRole();
    // Only skills with AutoLockTarget look for a target themselves, and only if none has been
    // found yet.
    if (record && found == 0 && record->AutoLockTarget == 1) {
        if (const Role* nearest = roles.FindOutCanAttackRole()) found = nearest->getID();
    }
    // The selection follows the found role even to 0, so an old selection doesn't become the
    // target of this cast.
    if (roles.getSelectRole() != found) roles.setSelectedRole(found);
    if (!record) return;

    const int64_t target = roles.getSelectRole();
    // Checked after the search above, so the message comes only if that gave no target either.
    if (target == 0 && record->NeedTarget == 1) return showTip("此技能必须要有目标");
    if (target > 0) roles.SetTouchRunPos(-1, -1);
    SkillManager::getInstance().SetJoyStickSkillTypeID(skillTypeOf(record->id));
    player.onUserSkillActive(record->id, {});
}
