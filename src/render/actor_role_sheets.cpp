// Which look an actor draws, and the sheets that it holds for it.
#include <algorithm>

#include "engine/log.h"
#include "render/actor_role.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "role/role_manager.h"

static constexpr size_t shortestLook = 2;  // tables write "0" or a blank for none

static bool isPreloaded(const std::string& look) {
    return ResoursLoadMgr::getInstance().isInPreLoad(look);
}

bool CActorRole::isBigResourse() const {
    return m_roleType == playerType && (m_part == ActorPart::body || m_part == ActorPart::weapon ||
                                        m_part == ActorPart::extraCloak || m_part == ActorPart::backPiece);
}

bool CActorRole::isSinglePart() const {
    return m_part == ActorPart::body || m_part == ActorPart::weapon || m_part == ActorPart::head;
}

std::string CActorRole::singleLook() const {
    const loadItem* entry = ResoursLoadMgr::getInstance().GetSingleConfig(m_part, m_roleType);
    return entry ? entry->id : "";
}

std::string CActorRole::defaultLook() const {
    if (isSinglePart()) return singleLook();
    const loadItem* entry = ResoursLoadMgr::getInstance().GetDefaultConfig(m_part, m_roleType);
    return entry ? entry->id : "";
}

// The actions that must be there before a look shows. Others are loaded when they are first played.
std::vector<int> CActorRole::actionsToLoad() const {
    if (!m_perAction || m_roleType == npcType) return {ACT_STAND};
    if (m_roleType == monsterType) return m_actions;
    if (m_ride) {
        return {ACT_RIDE_STAND,    ACT_RIDE_WALK,  ACT_RIDE_RUN,
                ACT_RIDE_ATTACKED, ACT_RIDE_DEATH, ACT_RIDE_ATTACK};
    }
    if (m_restOnly) return {ACT_STAND};
    return {ACT_STAND,      ACT_WALK,   ACT_RUN,   ACT_ATTACKED, ACT_DEATH,
            ACT_ATTACK_END, ACT_ATTACK, ACT_MAGIC, ACT_COLLIDE};
}

// Changing the look.

void CActorRole::loadActor(const std::string& look, bool own, bool ride, bool, bool, bool single) {
    m_own = own;
    m_ride = ride;
    m_single = single;
    m_ownLook = look.size() < shortestLook ? "" : look;
    m_loadFinished = false;
    if (m_avatar) return;
    if (m_ownLook.empty()) return stop();

    checkNeedGrade();
    if (m_single) {
        showStandIn(singleLook(), false);
    } else if (!m_graded) {
        if (look == wantedLook()) return;
        if (m_ride && m_action < ACT_RIDE_STAND) m_action = ACT_RIDE_STAND;
        if (!m_ride && m_action >= ACT_RIDE_STAND) m_action -= ACT_RIDE_STAND;
        requestLook(look);
    }
    update(0);
}

void CActorRole::requestLook(const std::string& look) {
    if (isPreloaded(look)) return showStandIn(look, false);
    m_pendingLook = look == m_look ? "" : look;
    releaseOtherSheets();
    load(look, false);
    for (int action : actionsToLoad()) useSheet(look, action, m_own || m_ride);
    if (!m_look.empty()) return;

    const std::string standIn = canPaint(look) ? "" : defaultLook();
    setLook(standIn.empty() ? std::exchange(m_pendingLook, "") : standIn);
}

void CActorRole::setLook(const std::string& look) {
    m_look = look;
    m_preloaded = !look.empty() && isPreloaded(look);
    m_shown.reset();
    if (look.empty()) clearPicture();
}

// Switches at once to a look that needs no sheets loaded, or to no look, and releases all sheets.
void CActorRole::showStandIn(const std::string& look, bool releaseAtOnce) {
    m_pendingLook.clear();
    setLook(look);
    releaseSheets([](const Sheet&) { return true; }, releaseAtOnce);
}

void CActorRole::awaitLook(const std::string& look, const std::vector<int>& actions) {
    m_pendingLook = look;
    m_loadFinished = false;
    releaseOtherSheets();
    if (isPreloaded(look)) return;
    for (int action : actions) useSheet(look, action, true);
}

// Returns to the actor's own look after a disguise, or a change of the memory grade or of the simple look.
void CActorRole::restoreOwnLook() {
    if (m_ownLook.empty()) return stop();
    if (m_single) return showStandIn(singleLook(), false);
    if (isPreloaded(m_ownLook)) return showStandIn(m_ownLook, false);
    awaitLook(m_ownLook, actionsToLoad());
}

void CActorRole::stop(bool) {
    m_running = m_graded = m_avatar = false;
    m_action = ACT_STAND;
    m_frameIndex = 0;
    m_ownLook.clear();
    showStandIn("", false);
}

// Every frame.

// Whether the local player's body or weapon is still loading. A sheet whose loading was given up doesn't
// count, so that other creatures don't wait for it.
static bool isOwnFigureComing() {
    RoleManager& roles = RoleManager::getInstance();
    if (roles.isLoadFisnish()) return false;
    const LocalPlayer* player = roles.getLocalPlayer();
    if (!player) return true;
    const auto isComing = [player](int part) {
        return player->getActor(part) && player->getActor(part)->hasSheetOnItsWay();
    };
    return isComing(ActorPart::body) || isComing(ActorPart::weapon);
}

// Sheets are loaded one after the other, and those of other creatures after the local player's.
void CActorRole::checkLoadFinish() {
    if (m_loadFinished || wantedLook().empty()) return;
    if (!m_own && isOwnFigureComing()) return;
    for (const Sheet& sheet : m_sheets) {
        if (sheet.look != wantedLook() || sheet.data->isCanPaint()) continue;
        return sheet.data->LoadTextrue();
    }
    if (!m_pendingLook.empty()) {
        setLook(std::exchange(m_pendingLook, ""));
        UpdateActorFrame();
        if (!m_avatar) load(m_look, true);  // the action may have changed meanwhile
    }
    releaseOtherSheets();
    m_loadFinished = true;
}

void CActorRole::checkNeedGrade() {
    if (m_roleType != playerType || m_avatar || m_ownLook.empty() || (m_own && isSinglePart())) return;
    const int grade = RoleManager::getInstance().GetRoleGrade();
    const bool givesWay = (grade & m_gradeMask) != 0 || (grade > 0 && m_part == ActorPart::shadow);
    if (givesWay && !m_graded) {
        m_graded = true;
        showStandIn(defaultLook(), true);
    } else if (!givesWay && m_graded && !m_single) {
        m_graded = false;
        restoreOwnLook();
    }
}

bool CActorRole::isStatusOK() const {
    if (m_look.empty() || m_preloaded || !m_pendingLook.empty()) return true;
    return m_ride ? isRideStatusOk() : canPaint(m_look);
}

bool CActorRole::isLoadFisnish() const {
    return std::ranges::all_of(m_sheets, [this](const Sheet& sheet) {
        return sheet.look != wantedLook() || sheet.data->isStatusOK();
    });
}

bool CActorRole::hasSheetOnItsWay() const {
    return std::ranges::any_of(m_sheets, [this](const Sheet& sheet) {
        return sheet.look == wantedLook() && sheet.data->isOnItsWay();
    });
}

// Sheets.

// Loads the look's sheet for the current action.
void CActorRole::load(const std::string& look, bool force) {
    if (look.empty() || isPreloaded(look)) return;
    // m_perAction already describes the look that is coming, so it can't name the old look's sheet.
    if (look != wantedLook() && !m_perAction) return;
    useSheet(look, m_ride ? std::max<int>(m_action, ACT_RIDE_STAND) : m_action, force || m_own || m_ride);
}

void CActorRole::useSheet(const std::string& look, int action, bool loadNow) {
    CTextureData* data = findSheet(look, action);
    if (!data) {
        const std::string key =
            m_perAction ? engine::format("%s%02d.png", look.c_str(), action) : look + ".png";
        data = CTextrueDataMgr::getInstance().GetTextureData(key, m_roleType, isBigResourse());
        m_sheets.push_back({look, m_perAction ? action : Sheet::allActions, data});
        data->addRef(false);
    }
    if (loadNow) data->LoadTextrue();
}

CTextureData* CActorRole::findSheet(const std::string& look, int action) const {
    for (const Sheet& sheet : m_sheets) {
        if ((sheet.action == action || sheet.action == Sheet::allActions) && sheet.look == look) {
            return sheet.data;
        }
    }
    return nullptr;
}

bool CActorRole::canPaint(const std::string& look) const {
    return std::ranges::all_of(
        m_sheets, [&look](const Sheet& sheet) { return sheet.look != look || sheet.data->isCanPaint(); });
}

// Sheets are shared, so only their last user may call off a download.
void CActorRole::releaseSheets(const std::function<bool(const Sheet&)>& which, bool atOnce) {
    std::erase_if(m_sheets, [&](const Sheet& sheet) {
        if (!which(sheet)) return false;
        if (sheet.data->getCurRef() == 1 && !sheet.data->isStatusOK()) sheet.data->toRelease();
        sheet.data->subRef(atOnce);
        return true;
    });
}

// Releases the sheets of looks that are neither shown nor awaited. Those of the own look stay during a
// disguise, so that it comes back at once.
void CActorRole::releaseOtherSheets() {
    releaseSheets([this](const Sheet& sheet) {
        return sheet.look != m_look && sheet.look != m_pendingLook && sheet.look != m_ownLook;
    });
}
