// What changes the look of many creatures at once, and the effects that the server puts on them.
#include "base/lookup.h"
#include "lua/event_manage.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "role/monster.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/skill_manager.h"

using engine::Vec2;

namespace {

// Walks the live map, so the change must not add or remove roles. The kind comes from
// getCreatureType, which lets a caller cast the role to the class of that kind.
template <class Change>
void forEachOf(const RoleManager::Roles& roles, eCreatureType kind, Change change) {
    for (const auto& [id, role] : roles) {
        if (role->getCreatureType() == kind) change(*role);
    }
}

// The setter comes as a pointer to a member of Role, so one loop serves names, titles, guilds and
// wings. A virtual setter still reaches the override of the role's own class.
void switchAll(const RoleManager::Roles& roles, eCreatureType kind, void (Role::*set)(bool), bool on) {
    forEachOf(roles, kind, [&](Role& role) { (role.*set)(on); });
}

// For settings that concern the own role as well. It is reached through its own pointer, which may
// be null before the player exists, and then the players in the map follow.
void switchPlayers(RoleManager& manager, void (Role::*set)(bool), bool on) {
    if (Role* own = manager.getLocalPlayer()) (own->*set)(on);
    switchAll(manager.getRoles(), eCreatureType::player, set, on);
}

}  // namespace

// The player's settings.

void RoleManager::showPlayerNames(bool show) {
    switchPlayers(*this, &Role::ShowName, show);
}

void RoleManager::GreenPlayerNames(bool on) {
    // Goes through the map alone, without the separate call for the own role that switchPlayers
    // makes.
    switchAll(m_mapRole, eCreatureType::player, &Role::showNameLight, on);
}

void RoleManager::showMonsterNames(bool show) {
    switchAll(m_mapRole, eCreatureType::monster, &Role::ShowName, show);
}

void RoleManager::showPlayerTitles(bool show) {
    switchPlayers(*this, &Role::setTitlePart, show);
}

void RoleManager::showGuildNames(bool show) {
    switchPlayers(*this, &Role::ShowClass, show);
}

void RoleManager::setWing(bool show) {
    switchAll(m_mapRole, eCreatureType::player, &Role::setWing, show);
}

void RoleManager::SetRoleSingleView(eCreatureType kind, bool on) {
    forEachOf(m_mapRole, kind, [&](Role& role) { role.SetSingleModeView(kind, on); });
}

void RoleManager::ShowAllPickPet(eCreatureType kind, bool visible) {
    // Other kinds are ignored, so a call for monsters or NPCs changes nothing.
    if (kind != eCreatureType::pickPet && kind != eCreatureType::player) return;
    switchAll(m_mapRole, kind, &Role::setRoleHide, visible);
}

void RoleManager::showAllRole(bool visible) {
    if (m_pLocalPlayer) m_pLocalPlayer->setVisiable(visible);
    // The proxies are switched along with the roles, or they would stay on the screen when the
    // rest is hidden.
    for (const Roles* roles : {&m_mapRole, &m_mapProxy}) {
        for (const auto& [id, role] : *roles) role->setVisiable(visible);
    }
}

// The more players there are, the fewer of their parts move.
void RoleManager::setRenderMode(int) {
    // Players are counted in the order of the map, not by distance. Of 20 players the first 5 get
    // the full mode, the next 10 the middle one and the last 5 the low one. The argument plays no
    // part.
    constexpr int mostInFull = 5, mostInPart = 15;
    int count = 0;
    forEachOf(m_mapRole, eCreatureType::player, [&](Role& player) {
        ++count;
        player.setMode(count <= mostInFull   ? Role::fullMode
                       : count <= mostInPart ? Role::midMode
                                             : Role::lowMode,
                       true);
    });
}

void RoleManager::setCurrentScale(float scale) {
    for (const auto& [id, role] : m_mapRole) role->setCurrentScale(scale);
}

// Death.

void RoleManager::SetDeadView() {
    // Ids left from an earlier death are dropped first, since the loop below collects the grey
    // roles anew.
    m_backColourIds.clear();
    for (const auto& [id, role] : m_mapRole) {
        // One that is grey from before and out of sight must get its colour back, too.
        if (!role->isVisible() && !role->IsPlayerDeadView()) continue;
        role->SetPlayerDeadView(true);
        // Each role that turns grey is queued here, and BackRoleColour takes the ids out one a
        // frame once the own role lives again.
        AddBackColourRoleID(id);
    }
    // The own role isn't queued. SetLifeView gives it its colour back directly.
    if (m_pLocalPlayer) m_pLocalPlayer->SetPlayerDeadView(true);
}

void RoleManager::SetLifeView() {
    if (m_pLocalPlayer) m_pLocalPlayer->SetPlayerDeadView(false);
    // Those in sight change at once. Hidden ones are left to the queue from SetDeadView, which
    // isn't emptied here, so a visible role may be told a second time.
    for (const auto& [id, role] : m_mapRole) {
        if (role->isVisible()) role->SetPlayerDeadView(false);
    }
}

// A new map.

void RoleManager::addNewMapRole() {
    // Proxies and roles go through the same two steps, with the dynamic flag cleared before the
    // figure is added to the map. The roles then refresh their buff effects as well, once they are
    // on it.
    for (const auto& [id, proxy] : m_mapProxy) {
        proxy->setDynamic(false);
        proxy->addToMap();
    }
    for (const auto& [id, role] : m_mapRole) {
        role->setDynamic(false);
        role->addToMap();
        role->updateEffectBuffer();
    }
}

void RoleManager::RaplayTitle() {
    forEachOf(m_mapRole, eCreatureType::player, [](Role& role) {
        // The cast holds because forEachOf hands over players alone.
        if (role.CanSelect()) static_cast<Player&>(role).ReplayTitleUI();
    });
}

// Effects and buffs.

void RoleManager::AddRoleEffectData(int64_t roleId, int64_t effectId, const Vec2& offset, int count,
                                    float period) {
    // A role has one such effect, so a new one replaces the old along with its count. The period
    // is given twice: once as the time that remains, which UpdateRoleSelfEffect counts down, and
    // once as the value that it is reset to.
    m_roleEffects[roleId] = {roleId, effectId, offset, period, period, count};
}

void RoleManager::DelRoleEffectData(int64_t roleId, int64_t effectId) {
    const RoleEffectData* effect = GetRoleEffectData(roleId);
    // The effect's id is compared because the entry is found by role. If effect 8 has replaced 7,
    // a late removal of 7 leaves 8 in place.
    if (effect && effect->effectId == effectId) m_roleEffects.erase(roleId);
}

// Gives null when the role has no effect. The pointer leads into the map, so it must not be kept
// past a removal of the entry, which UpdateRoleSelfEffect may do in a later frame.
const RoleEffectData* RoleManager::GetRoleEffectData(int64_t roleId) const {
    return base::findIn(m_roleEffects, roleId);
}

void RoleManager::SetMonsterDeadEffect(int64_t id, const std::string& effect, const Vec2& offset, float scale,
                                       int hidesBody, float delay) {
    Role* role = findRoleOny(id);
    // The type must be tested before the cast below. An id that is unknown or belongs to another
    // kind is ignored.
    if (!role || !role->IsMonster()) return;
    static_cast<Monster*>(role)->SetOtherDeadInfo(effect, offset, scale, hidesBody, delay);
}

// The scripts show which strikes are charged.
void RoleManager::DoSpecialBuffEvent(int buffId, bool added) {
    const int skillId = MapManager::getInstance().getBufferForDB(buffId)->SkillId;
    const SkillTypeData* skill = SkillManager::getInstance().GetSkillTypeData(skillId);
    // A buff leads to its skill and the skill to its row. Buffs whose skill has no row, or is of
    // another kind, raise no event.
    if (!skill || skill->WarriorType != WarriorKind::chargedStrike) return;
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_BUFFSHOW, "%s%i%i", skill->ICON, added ? 1 : 0,
                  skillTypeOf(skillId));
}

void RoleManager::RemoveMyAllBuff() {
    if (m_pLocalPlayer) m_pLocalPlayer->RemoveMyAllBuff();
}

// The charge that the player waits for won't come.
void RoleManager::setCollideEnd(int64_t) {
    // Applies just while the player waits for the charge to begin. If the charge is already under
    // way the state is another one, and this call must not break it off.
    if (!m_pLocalPlayer || !m_pLocalPlayer->isInState<RoleStateBeforeCollide>()) return;
    m_pLocalPlayer->enterStandState();
    m_pLocalPlayer->FabaoBack();
}
