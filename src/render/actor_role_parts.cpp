// The modes that a creature puts its parts in: disguised, simple, mounted, far away.
#include "render/actor_role.h"
#include "resource/texture_data.h"
#include "role/role_manager.h"

// Both ends count. The loops below take every value between them as a riding action.
static constexpr int firstRideSheet = ACT_RIDE_STAND, lastRideSheet = ACT_RIDE_ATTACK;

const std::vector<int>& CActorRole::commonMonsterActions() {
    static const std::vector<int> actions{ACT_STAND, ACT_WALK, ACT_ATTACKED, ACT_DEATH, ACT_ATTACK};
    return actions;
}

void CActorRole::setBodyPart(const std::string&, int part) {
    m_part = part;
    m_gradeMask =
        RoleManager::getInstance().getGradeByPart(part == ActorPart::cloak ? ActorPart::extraCloak : part);
}

// Disguises.

void CActorRole::changeToAvatarMode(bool enter, const std::string& avatarLook, bool monsterForm, bool show) {
    if (!enter) return leaveAvatar(show);
    if (m_avatar && avatarLook == wantedLook()) return;
    // This clears m_avatarLook, so the new one is stored after it. With show, the look drawn
    // before stays until the sheets of the disguise are there.
    enterAvatar(monsterForm, show);
    m_avatarLook = avatarLook;
    if (show) awaitLook(avatarLook, monsterForm ? commonMonsterActions() : actionsToLoad());
}

void CActorRole::avatarProEx(bool enter, bool monsterForm, bool show) {
    if (!enter) return leaveAvatar(show);
    // If a look is still pending, enterAvatar runs again to drop it.
    if (m_avatar && m_pendingLook.empty()) return;
    enterAvatar(monsterForm, show);
}

void CActorRole::enterAvatar(bool monsterForm, bool show) {
    if (!m_avatar) m_fartherVisible = show;
    m_avatar = true;
    m_monsterForm = monsterForm;
    // checkNeedGrade leaves disguised parts alone, so the grade is cleared here and judged anew
    // after the disguise.
    m_graded = false;
    m_avatarLook.clear();
    m_pendingLook.clear();
    if (!show) setLook("");
}

void CActorRole::leaveAvatar(bool show) {
    m_fartherVisible = show;
    if (!std::exchange(m_avatar, false)) return;
    m_avatarLook.clear();
    // A row may have set a blend, and a player's actions without rows wouldn't change it back.
    if (m_monsterForm) setBlend({});
    restoreOwnLook();
}

void CActorRole::changeToSingleMode(bool on, bool) {
    if (m_roleType == npcType || std::exchange(m_single, on) == on) return;
    // Otherwise the new mode waits until restoreOwnLook runs.
    if (!m_graded && !m_avatar) restoreOwnLook();
}

// Riding.

void CActorRole::loadRideTextureData() {
    // A preloaded look has no sheets, so there is nothing to load, and isLoadRideFinish answers
    // true at once.
    if (m_look.empty() || (m_preloaded && m_pendingLook.empty())) return;
    for (int action = firstRideSheet; action <= lastRideSheet; ++action) useSheet(wantedLook(), action, true);
}

void CActorRole::releasRideTextureData() {
    releaseSheets([this](const Sheet& sheet) {
        // A sheet for all actions has action -1, below this range, and is kept.
        return sheet.look == wantedLook() && sheet.action >= firstRideSheet && sheet.action <= lastRideSheet;
    });
}

bool CActorRole::isLoadRideFinish() const {
    if (m_look.empty() || (m_preloaded && m_pendingLook.empty())) return true;
    for (int action = firstRideSheet; action <= lastRideSheet; ++action) {
        const CTextureData* sheet = findSheet(wantedLook(), action);
        if (!sheet || !sheet->isCanPaint()) return false;
    }
    return true;
}

bool CActorRole::isRideStatusOk() const {
    // On foot the action lies below the range, so the sheet for standing on the mount is checked.
    const CTextureData* sheet = findSheet(m_look, std::max(m_action, firstRideSheet));
    return sheet && sheet->isStatusOK();
}

// Showing.

void CActorRole::SetFartherVisible(bool visible, bool avatarAware) {
    if (!(m_avatar && avatarAware)) m_fartherVisible = visible;
}

bool CActorRole::isCanShow() const {
    // While the memory grade puts default looks in place, only body, weapon, head and shadow may
    // show.
    return m_running && (!m_graded || isSinglePart() || m_part == ActorPart::shadow);
}
