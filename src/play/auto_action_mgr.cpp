/*
 * Fights and roams on behalf of the player. `Update` runs a tick: while the player has taken over
 * it only waits, otherwise `fight` runs the step that m_iState names. Choosing settles on a target
 * and then a skill; when the role has to stand elsewhere, approaching goes on over several ticks;
 * a cast or a target given up leads back to choosing. Without a target the role roams the nine
 * regions of the map. The steps share m_llMonsterID, where 0 is no target, and m_iUseSkill, an
 * index into m_vecSkill, whose entries carry their own waiting times.
 */
#include "play/auto_action_mgr.h"

#include "map/map_manager.h"
#include "play/auto_fight_rules.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"

using namespace AutoFight;

namespace {

// The count has to be above this: after 10 misses a monster is still a target, after 11 it isn't.
constexpr int mostMisses = 10;

// The map's 3 x 3 regions in the order of roaming: around the edge, then the middle.
constexpr std::array<int, 9> ring{0, 1, 2, 5, 8, 7, 6, 3, 4};

void runTo(LocalPlayer& player, const ZVMapPoint& cell) {
    player.runPathTo(MapManager::getInstance().getMapForTitle(cell));
}

// A strike that is charged first and lands with the next plain blow.
bool isChargedStrike(int skillType) {
    const SkillData* skill = SkillManager::getInstance().getSkillDataByType(skillType);
    return skill && skill->WarriorType == WarriorKind::chargedStrike;
}

// From place 8, the middle, a step of 1 leads to 0; from 0 a step of -1 leads back to 8.
int nextOnRing(int index, int direction) {
    const int last = static_cast<int>(ring.size()) - 1;
    index += direction;
    return index > last ? 0 : index < 0 ? last : index;
}

// The 1 added to a third keeps column and row at 2 or less: a map 100 cells wide has regions of
// 34, and cell 99 falls in column 2. On a map of 100 x 100, cell (10, 50) is in region 3, which is
// place 7 on the ring.
int placeOnRing(const ZVMapPoint& cell) {
    const engine::Size cells = MapManager::getInstance().getMapSize();
    const int width = static_cast<int>(cells.width / 3 + 1), height = static_cast<int>(cells.height / 3 + 1);
    auto found = std::find(ring.begin(), ring.end(), 3 * (cell.y / height) + cell.x / width);
    return found == ring.end() ? 0 : static_cast<int>(found - ring.begin());
}

}  // namespace

AutoActionMgr::AutoActionMgr() = default;
AutoActionMgr::~AutoActionMgr() = default;

AutoActionMgr& AutoActionMgr::getInstance() {
    static auto* instance = new AutoActionMgr;
    return *instance;
}

// Starting and stopping.

void AutoActionMgr::Init() {
    m_iSkillIndex = 0;
}

void AutoActionMgr::Destroy() {
    m_bStart = m_bEnable = false;
    m_vecSkill.clear();  // the next role may be of another class
    m_vecTempBlock.clear();
}

void AutoActionMgr::InitAutoFightData(bool enable) {
    if (enable) ResetAutoFightData();
    m_bEnable = enable;
}

void AutoActionMgr::SetAutoFightStart(bool start) {
    if (m_bStart && !start) MapManager::getInstance().hideRoadFlag();
    m_mapMissMonster.clear();
    m_bStart = start;
    if (!start) return;
    m_lastRoamCell = noCell;
    m_lastRoamPos = {};
    m_iRoamDir = 1;
}

void AutoActionMgr::ResetAutoFightData() {
    m_fTickLeft = tickTime;
    m_castCell = m_roamCell = noCell;
    // Otherwise a waiting time that is told again unchanged would count as known and never reach
    // the list copied below.
    m_mapSkillCDTime.clear();
    m_iSkillIndex = 0;
    LocalPlayer* player = localPlayer();
    if (!player) return;

    player->SetNextGoIndex(-1);
    m_lastSelfPos = player->getPosition();
    const auto* skills = AutoGameSetMgr::getInstance().GetAutoFightSkillData(player->getRoleType());
    if (skills && !skills->empty()) m_vecSkill = *skills;
    m_iUseSkill = noSkill;
    m_iState = State::choose;

    const int64_t selected = RoleManager::getInstance().getSelectRole();
    // An enemy the player has already selected and is attacking stays the target, except in the
    // mode for monsters only.
    if (player->getAttactOptType() != monstersOnly && player->getAttackState() && selected >= 1) {
        m_llMonsterID = selected;
    } else {
        setTarget(0);
    }
}

// The tick.

void AutoActionMgr::Update(float dt) {
    if (!isRuning() || m_vecSkill.empty()) return;
    m_fRoamWait -= dt;
    m_fTickLeft -= dt;
    if (m_fSleep >= 0) m_fSleep -= dt;
    if (m_fTickLeft > 0 || m_fSleep > 0) return;

    LocalPlayer* player = localPlayer();
    // Leaving before the tick is set anew means that the next frame tries again. A stiff role,
    // below, uses up its tick instead.
    if (!player || player->GetCheatSleep()) return;
    m_fTickLeft = tickTime;
    if (player->isStiffTime()) return;

    if (AutoGameSetMgr::getInstance().GetRefuseAutoCommand() > RefuseAuto::none) {
        waitForPlayer(*player);
    } else {
        fight(*player);
    }
    // Written after the step, so that `hasMoved` compares with where the role stood at the tick
    // before.
    m_lastSelfPos = player->getPosition();
}

// The player has taken over. Automatic fighting resumes when the role has stood still for a while, or when
// the joystick is let go.
void AutoActionMgr::waitForPlayer(LocalPlayer& player) {
    constexpr int mostStillTicks = 5;
    GiveUpMonster();
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    if (settings.GetRefuseAutoCommand() == RefuseAuto::joystick) return;
    // Only a run of its own that gets somewhere resets the count; any other tick adds one, and the
    // sixth in a row gives control back. With the joystick, the return above leaves the count
    // alone, and this class doesn't end the refusal.
    m_iStillCount = player.isAutoRun() && hasMoved(player) ? 0 : m_iStillCount + 1;
    if (m_iStillCount > mostStillTicks) settings.SetRefuseAutoCommand(RefuseAuto::none);
}

void AutoActionMgr::fight(LocalPlayer& player) {
    m_iStillCount = 0;
    m_selfCell = player.getRoleRealMapPoint();
    m_llSelfMP = player.getRoleMP();
    m_bLieYan = player.CanLieYan();
    // Waiting times pass only on ticks that fight, not while the player is in control or the role
    // is stiff.
    shortenWaits(tickTime);
    switch (m_iState) {
        case State::choose:
            return QXAutoFightDoFindMonsterAndSkill();
        case State::approach:
            return QXAutoFightDoGotuPos();
        case State::cast:
            return QXAutoFightDoUseSkill();
    }
}

bool AutoActionMgr::hasMoved(LocalPlayer& player) const {
    return !IsSamePos(player.getPosition(), m_lastSelfPos);
}

// Choosing.

void AutoActionMgr::QXAutoFightDoFindMonsterAndSkill() {
    LocalPlayer* player = localPlayer();
    if (!player) return;
    m_iUseSkill = noSkill;
    m_castCell = noCell;
    if (m_llMonsterID >= 1 && IsMonsterGiveUp(m_llMonsterID)) setTarget(0);
    if (m_llMonsterID == 0) {
        const Role* found = RoleManager::getInstance().FindOutCanAttackMonster();
        if (!found) return roam(*player);
        m_llMonsterID = found->getID();
    }
    setTarget(m_llMonsterID);
    m_roamCell = noCell;

    // The plain attack goes ahead of the skills' turns here, without a look at the distance. A
    // list without one falls back on its last skill.
    if (player->CanLieYan()) {
        auto plain = std::find_if(m_vecSkill.begin(), m_vecSkill.end(), [](const AutoFightSkillData& skill) {
            return skill.skillGroupId == SkillType::plainAttack;
        });
        m_iUseSkill = plain == m_vecSkill.end() ? lastSkill() : static_cast<int>(plain - m_vecSkill.begin());
        return QXAutoFightDoUseSkill();
    }
    const bool mayEscape = player->getAttactOptType() == monstersOnly;
    if (!chooseSkill(mayEscape) && mayEscape && m_llMonsterID >= 1) QXAutoFightEscape();
}

// The skills take turns. False when none of them led to anything.
bool AutoActionMgr::chooseSkill(bool mayEscape) {
    const bool isNear = AutoFightMonsterNear(m_llMonsterID);
    auto castsAtOnce = [&](int index) { return isNear && m_vecSkill[index].skillStrategy != twoCellsAway; };

    for (size_t tries = m_vecSkill.size(); tries > 0; --tries) {
        // The index outlives the call, so the next choice starts behind the skill tried last.
        // After a reset to 0, four skills are tried in the order 1, 2, 3, 0.
        m_iSkillIndex = m_iSkillIndex < lastSkill() ? m_iSkillIndex + 1 : 0;
        const int index = m_iSkillIndex;
        AutoFightSkillData& skill = m_vecSkill[index];
        // The wait has to be exceeded: with a wait of 1000 ms, a skill at exactly 1000 is still
        // passed over.
        if (skill.elapsed <= skill.wait) continue;

        const int type = skill.skillGroupId;
        const SkillUse use = GetAutoFightSkillCanUseState(m_selfCell, m_llSelfMP, type, m_llMonsterID);
        if (use == skillUsable) {
            const bool atOnce = castsAtOnce(index);
            if (isChargedStrike(type)) AutoFightUseSkill(m_llMonsterID, type);
            goAndCast(index, atOnce);
            return true;
        }
        // A skill that can't be used now waits its full time before it is asked again. One that is
        // off is skipped whatever its errorCast says; `escape` outside the mode for monsters only
        // is skipped as well.
        skill.elapsed = 0;
        if (use == skillOff) continue;
        if (skill.errorCast == escape && mayEscape) {
            QXAutoFightEscape();
        } else if (skill.errorCast == walkThere) {
            goAndCast(index, false);
        } else if (skill.errorCast == useLastSkill) {
            goAndCast(lastSkill(), castsAtOnce(lastSkill()));
        } else {
            continue;
        }
        return true;
    }
    return false;
}

// The index has to be set first, since both ways read it. The first step of an approach is taken
// in this same tick; later ticks come back to it through m_iState.
void AutoActionMgr::goAndCast(int index, bool castsAtOnce) {
    m_iUseSkill = index;
    if (castsAtOnce) return QXAutoFightDoUseSkill();
    m_iState = State::approach;
    QXAutoFightDoGotuPos();
}

int AutoActionMgr::lastSkill() const {
    return static_cast<int>(m_vecSkill.size()) - 1;
}

// Approaching.

void AutoActionMgr::QXAutoFightDoGotuPos() {
    LocalPlayer* player = localPlayer();
    if (!player) return;
    if (m_iUseSkill < 0 || m_iUseSkill > lastSkill()) return GiveUpMonster();
    AutoFightSkillData& skill = m_vecSkill[m_iUseSkill];

    const ZVMapPoint cell = findCastCell(skill, *player);
    if (cell == noCell) {
        // No cell to cast from. Only a skill for two cells away is replaced by the last one; for
        // the others the target is dropped.
        skill.elapsed = 0;
        if (skill.skillStrategy == twoCellsAway) {
            castLastSkill();
        } else {
            GiveUpMonster();
        }
    } else if (cell == m_selfCell) {
        castFromHere(skill);
    } else if (AutoFightAroundMonster()) {
        // From here the role doesn't walk: it casts if the monster is near and otherwise looks for
        // another target.
        skill.elapsed = 0;
        if (AutoFightMonsterNear(m_llMonsterID)) {
            QXAutoFightDoUseSkill();
        } else {
            GiveUpMonster();
        }
    } else {
        walkToCastCell(skill, cell, *player);
    }
}

void AutoActionMgr::castFromHere(AutoFightSkillData& skill) {
    if (!isChargedStrike(skill.skillGroupId)) return QXAutoFightDoUseSkill();
    // The strike is ready already, so charging it again would gain nothing; the last skill is cast
    // instead.
    if (m_bLieYan) {
        skill.elapsed = 0;
        return castLastSkill();
    }
    m_castCell = noCell;
    AutoFightUseSkill(m_llMonsterID, skill.skillGroupId);
    // Charging is no blow yet. The next tick chooses again, and there `CanLieYan` brings the plain
    // attack forward.
    m_iState = State::choose;
}

void AutoActionMgr::walkToCastCell(AutoFightSkillData& skill, const ZVMapPoint& cell, LocalPlayer& player) {
    switch (skill.errorPosition) {
        case escape:
            skill.elapsed = 0;
            return QXAutoFightEscape();
        case walkThere:
            // A run to the same cell that still makes headway is left alone. If the cell has
            // changed or the role has stopped, a new path is started. The state stays at approach,
            // so the cell is looked for again each tick.
            if (cell == m_castCell && hasMoved(player)) return;
            m_castCell = cell;
            return runTo(player, cell);
        case passOver:
            skill.elapsed = 0;
            // The role still walks to the cell, but with the last skill in hand, and the next tick
            // approaches for that one.
            if (skill.skillStrategy == twoCellsAway) {
                m_iUseSkill = lastSkill();
                return runTo(player, cell);
            }
            m_iState = State::choose;
            m_iUseSkill = noSkill;
            return;
        default:
            return QXAutoFightDoUseSkill();
    }
}

// Casting.

void AutoActionMgr::castLastSkill() {
    m_iUseSkill = lastSkill();
    QXAutoFightDoUseSkill();
}

void AutoActionMgr::QXAutoFightDoUseSkill() {
    m_iState = State::cast;
    if (!localPlayer()) return;
    bool used = false;
    if (m_iUseSkill >= 0 && m_iUseSkill <= lastSkill()) {
        AutoFightSkillData& skill = m_vecSkill[m_iUseSkill];
        // Set before the outcome is known: a cast that fails has to wait as long as one that
        // worked.
        skill.elapsed = 0;
        used = AutoFightUseSkill(m_llMonsterID, skill.skillGroupId);
    }
    if (!used) GiveUpMonster();
    m_iState = State::choose;
}

// True means that the strike was asked for, not that it hit. False, for a missing target or for a
// player where the mode doesn't allow one, makes the caller drop the target.
bool AutoActionMgr::AutoFightUseSkill(int64_t id, int skillType) {
    RoleManager& roles = RoleManager::getInstance();
    LocalPlayer* player = roles.getLocalPlayer();
    const Role* target = roles.findRoleOny(id);
    if (!player || !target) return false;
    if (player->getAttactOptType() != playersToo && !target->IsMonster()) return false;

    engage(*player, id);
    player->setAutoRun(false);
    strike(*player, id, skillType);
    return true;
}

void AutoActionMgr::engage(LocalPlayer& player, int64_t id) {
    RoleManager::getInstance().setFindOutRole(id);
    RoleManager::getInstance().setSelectedRole(id);
    player.setEnterAttackState();
    LocalPlayer::raiseFaceAct(LocalPlayer::faceActSkill);
}

void AutoActionMgr::strike(LocalPlayer& player, int64_t id, int skillType) {
    if (skillType == SkillType::plainAttack) return player.attackTo(id);
    const SkillData* skill = SkillManager::getInstance().getSkillDataByType(skillType);
    if (!skill) return;
    if (skillType != SkillType::thrust) return player.onUserSkillActive(skill->id, {});
    player.onUserSkillActiveEX(skill->id, {});
    player.AttackToRole(RoleManager::getInstance().findRoleOny(id));
}

void AutoActionMgr::setAutoFightSkillDataCDTime(int skillId, int milliseconds) {
    const int type = skillTypeOf(skillId);
    if (type >= skillTypeOf(SkillId::plainAttack) && type <= skillTypeOf(SkillId::taoistAttack)) return;
    // The server's ids are kept per skill, the list per type. Told 1000 twice, the second call
    // ends here; told 800 after that, the entry's wait becomes 800. A skill that isn't in the list
    // is only remembered.
    auto [known, isNew] = m_mapSkillCDTime.try_emplace(skillId, milliseconds);
    if (!isNew && std::exchange(known->second, milliseconds) == milliseconds) return;
    auto found = std::find_if(m_vecSkill.begin(), m_vecSkill.end(),
                              [&](const AutoFightSkillData& skill) { return skill.skillGroupId == type; });
    if (found != m_vecSkill.end()) found->wait = milliseconds;
}

void AutoActionMgr::shortenWaits(float seconds) {
    // In milliseconds, about 28 hours. The limit keeps a skill that is never cast from running
    // past the range of int.
    constexpr float longAgo = 100000000;
    for (AutoFightSkillData& skill : m_vecSkill)
        skill.elapsed = static_cast<int>(std::min(skill.elapsed + seconds * 1000, longAgo));
}

bool AutoActionMgr::HadBanYue() const {
    return std::any_of(m_vecSkill.begin(), m_vecSkill.end(), [](const AutoFightSkillData& skill) {
        return skill.skillGroupId == SkillType::halfMoon;
    });
}

// The monster.

void AutoActionMgr::setTarget(int64_t id) {
    // The role manager's two marks have to follow the target; changing m_llMonsterID alone would
    // leave the old role selected.
    m_llMonsterID = id;
    RoleManager::getInstance().setFindOutRole(id);
    RoleManager::getInstance().setSelectedRole(id);
}

void AutoActionMgr::GiveUpMonster() {
    const LocalPlayer* player = localPlayer();
    Role* target = m_llMonsterID >= 1 ? RoleManager::getInstance().findRoleOny(m_llMonsterID) : nullptr;
    // A living player stays the target where players may be attacked; only the skill and the cells
    // are forgotten. Monsters are always let go.
    const bool keepsEnemy = player && player->getAttactOptType() == playersToo && target &&
                            target->IsPlayer() && !target->isDead();
    m_iUseSkill = noSkill;
    m_castCell = m_roamCell = noCell;
    if (!keepsEnemy) setTarget(0);
    m_iState = State::choose;
}

void AutoActionMgr::GiveUpMonsterWithTempBlock() {
    if (isRuning() && !m_vecSkill.empty()) GiveUpMonster();
}

bool AutoActionMgr::IsMonsterGiveUp(int64_t id) const {
    LocalPlayer* player = localPlayer();
    Role* target = RoleManager::getInstance().findRoleOny(id);
    if (!player || !target || target->getOwnerID() > 0) return true;
    if (target->getRoleHP() == 0 || IsMissMonster(id) || target->isDead()) return true;
    // Players are spared the test for walls below, but not those for death and misses above. That
    // last test concerns warriors only.
    if (player->getAttactOptType() == playersToo && target->IsPlayer()) return false;
    return player->isWarrior() && RoleManager::isWalledIn(target->getRoleRealMapPoint());
}

bool AutoActionMgr::IsMissMonster(int64_t id) const {
    auto found = m_mapMissMonster.find(id);
    return found != m_mapMissMonster.end() && found->second > mostMisses;
}

// Roaming.

void AutoActionMgr::QXAutoFightEscape() {
    m_roamCell = GetRandPos();
    if (LocalPlayer* player = localPlayer()) runTo(*player, m_roamCell);
}

void AutoActionMgr::roam(LocalPlayer& player) {
    constexpr int nearlyThere = 6;  // cells
    constexpr float secondsBetweenRuns = 1;
    const bool moves = hasMoved(player);
    // `Update` counts the second down, so a new run starts once a second at most. A role under way
    // is left alone until it is within 6 cells of its goal; one that stands still gets a new goal
    // at once.
    if (m_fRoamWait >= 0 || (moves && m_selfCell.LineDistance(m_roamCell) > nearlyThere)) return;

    MapManager& maps = MapManager::getInstance();
    m_roamCell = GetRandPos();
    if (!moves && maps.isGhostBlock(m_roamCell.x, m_roamCell.y)) {  // the regions are of another map
        maps.CreateWhiteData();
        ResetAutoFightData();
    }
    if (m_roamCell == m_lastRoamCell && player.getPosition() == m_lastRoamPos) {  // a dead end: turn round
        player.SetNextGoIndex(-1);
        player.SetNextGoPos(noCell);
        m_iRoamDir = -m_iRoamDir;
        m_roamCell = GetRandPos();
    }
    m_lastRoamCell = m_roamCell;
    m_lastRoamPos = player.getPosition();
    // No usable goal: the second isn't started, so the next tick may try again.
    if (m_roamCell.x < 1 || m_roamCell.y < 1) return;
    player.setExitAttackState();
    runTo(player, m_roamCell);
    m_fRoamWait = secondsBetweenRuns;
}

// The call that finds the player arrived still answers the old place; the next one draws a new place.
ZVMapPoint AutoActionMgr::getRoamGoal(int direction) {
    constexpr int arrived = 5;  // cells
    LocalPlayer* player = localPlayer();
    if (!player) return noCell;
    MapManager& maps = MapManager::getInstance();
    const ZVMapPoint cell = player->getRoleRealMapPoint(), waypoint = player->GetNextGoPos();
    int index = player->GetNextGoIndex();
    // Keeps the local index and the player's in step; the search below reads the first, the next
    // call the second.
    auto moveOn = [&](int from) { player->SetNextGoIndex(index = nextOnRing(from, direction)); };

    if (index < 0 || index >= static_cast<int>(ring.size())) {  // the scripts set it, too
        player->SetNextGoPos(noCell);
        index = 0;
        // Moving on from the region underfoot makes the first goal a neighbour on the ring. A
        // player in region 3, place 7, starts with place 8 in direction 1 and with place 6 in
        // direction -1.
        if (maps.isMapOpened()) moveOn(placeOnRing(cell));
    } else if (waypoint.LineDistance(cell) <= arrived) {
        player->SetNextGoPos(noCell);
        moveOn(index);
    }
    if (waypoint.x != 0 && waypoint.y != 0) return waypoint;

    // A region without a free place is passed over; after all nine have failed there is no goal.
    for (size_t tries = ring.size(); tries > 0; --tries) {
        if (const std::optional<ZVMapPoint> place = maps.GetRandPos(ring[index])) {
            player->setExitAttackState();
            player->SetNextGoPos(*place);
            return *place;
        }
        moveOn(index);
    }
    return noCell;
}

// Refused cells.

void AutoActionMgr::AddTempBlock(const ZVMapPoint& cell, int direction) {
    // What gets blocked is the neighbour one step from `cell` in that direction, not `cell`
    // itself. A direction outside the eight adds nothing.
    if (direction >= 0 && direction < octDirCount) m_vecTempBlock.push_back(cell + stepOf(direction));
}

bool AutoActionMgr::IsTempBlock(const ZVMapPoint& cell) const {
    return std::find(m_vecTempBlock.begin(), m_vecTempBlock.end(), cell) != m_vecTempBlock.end();
}
