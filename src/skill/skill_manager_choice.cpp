// Which skill an attack uses when the player names none.
#include "base/day_time.h"
#include "engine/log.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "skill/svr_config_msg.h"

// Picks the skill for an attack from the ready list. Each chooser describes its candidates in a
// filter, and choose applies the checks of canSkillRun and compares priorities. querySkill,
// UseCiSha and useSkillLieyan also start the cool-down through useSkill, while the queryAutoSkill
// methods only return an id. The warrior's filter depends on who stands around, which the
// functions at the end read from the map cells. Skills that are passed over after a map forbade
// them are left out throughout.
static constexpr int64_t slowChoice = 20;  // milliseconds

static int switchOf(int number) {
    // Some switches are numbered like the skill type they belong to, so callers also pass a type
    // here.
    return AutoGameSetMgr::getInstance().GetAutoGameFunEvent(number);
}

static int automaticUseOf(int type) {
    return AutoGameSetMgr::getInstance().GetOpenSkillState(type);
}

static bool isOffered(const SkillData& record) {
    return record.activity && !SkillManager::isGatherSkill(record.id);
}

static bool replacesAttack(const SkillData& record) {
    // Such a skill may take the place of a plain blow; -1 marks one that does not.
    return record.replaceId != -1;
}

static bool strikesByChance(const SkillData& record, const Role* target) {
    const Role* own = RoleManager::getInstance().getLocalPlayer();
    // Without a player or a target the answer is no, and the target must also be around the
    // player.
    return SvrConfigMsg::getInstance().useGongSha(record.id) && own && target &&
           target->getMapPosForMap().isAround(own->getMapPosForMap());
}

bool SkillManager::wantsHalfMoon(int sweepCount) {
    // A count of 2 is the target and one flank. This covers the switch at 1; withHalfMoon covers
    // it at 0, so the two do not overlap.
    return automaticUseOf(SkillType::halfMoon) == 1 && sweepCount >= 2 &&
           switchOf(GameSwitch::halfMoonAtCrowds) == 1;
}

bool SkillManager::wantsThrust(bool hasTarget) {
    // What counts as a target is up to the caller: querySkill passes on its argument, the
    // warrior's choice whether the second cell ahead is taken.
    return automaticUseOf(SkillType::thrust) == 1 && hasTarget;
}

// The comparison.

struct SkillManager::Choice {
    int id = SkillId::none;
    eSkillQueryState state = SKILL_QUERY_NONE;  // of the chosen one, or why there is none
};

// The lowest priority number wins, and of equal ones the higher id. A mage's last spell only fills a gap.
SkillManager::Choice SkillManager::choose(bool asAttack,
                                          const std::function<bool(const SkillData&)>& isCandidate) const {
    // Learned skills may all be cooling, so an empty list is reported as that and not as having
    // none.
    if (m_readySkills.empty()) return {SkillId::none, SKILL_QUERY_COOLING};
    const int64_t mana = ownMana();
    const SkillData* best = nullptr;
    Choice choice;
    for (const auto& [id, record] : m_readySkills) {
        // Records left out here do not influence the reported reason either.
        if (isPassedOver(id) || !isCandidate(record)) continue;
        const eSkillQueryState state =
            asAttack ? canSkillRun(&record, mana, 0, nullptr, false) : canSkillRun(&record, mana, false);
        const bool isPreferred = state == SKILL_QUERY_OK || state == SKILL_QUERY_SHIELD;
        // The map runs upwards by id, so accepting an equal priority lets the higher id win: of
        // ids 20 and 30, both with priority 1, 30 is kept.
        if (isPreferred ? !best || record.priority <= best->priority
                        : state == SKILL_QUERY_REPEATED && !best) {
            best = &record;
            // A repeated spell that is chosen is reported as OK, so callers need not know that
            // state.
            choice = {id, isPreferred ? state : SKILL_QUERY_OK};
        } else if (!best) {
            // While nothing is chosen, the smallest state met is kept as the reason, so the order
            // of the enum's values matters here.
            choice.state = std::min(choice.state, state == SKILL_QUERY_BLOCKED ? SKILL_QUERY_COOLING : state);
        }
    }
    return choice;
}

// Replaces a plain blow by the half-moon sweep, if the player wants that against single enemies too.
int SkillManager::withHalfMoon(int chosenId) {
    const SkillData* halfMoon = getSkillDataByType(SkillType::halfMoon);
    // Any skill other than the plain attack stays. The mana is tested here because the sweep did
    // not go through canSkillRun for this.
    if (chosenId != SkillId::plainAttack || !halfMoon || ownMana() < halfMoon->mp) return chosenId;
    if (isPassedOver(halfMoon->id)) return chosenId;
    const AutoActionMgr& autoFight = AutoActionMgr::getInstance();
    // During an automatic fight HadBanYue must agree as well; outside of one the two settings
    // decide alone.
    const bool isWanted = automaticUseOf(SkillType::halfMoon) == 1 &&
                          switchOf(GameSwitch::halfMoonAtCrowds) == 0 &&
                          (!autoFight.isRuning() || autoFight.HadBanYue());
    return isWanted ? halfMoon->id : chosenId;
}

// Choosing and casting.

int SkillManager::querySkill(eSkillQueryState& state, int sweepCount, int thrustTarget, bool useSkills,
                             int allowKind5) {
    // Set before returning, so the caller can tell waiting from having no skill.
    state = isDuringCommonCd() ? SKILL_QUERY_COOLING : SKILL_QUERY_NONE;
    if (isDuringCommonCd()) return SkillId::none;
    if (!useSkills) {
        // This path does not go through useSkill, so the plain attack starts no cool-down here.
        SvrConfigMsg::getInstance().addGongShaRate();
        return SkillId::plainAttack;
    }
    const Choice choice = choose(true, [&](const SkillData& record) {
        // Id 1 passes even while it is inactive, but must still meet the conditions below.
        if (!isOffered(record) && record.id != 1) return false;
        // With allowKind5 a charged strike may be chosen although it does not replace the attack.
        if (!replacesAttack(record) && !(allowKind5 && record.WarriorType == WarriorKind::chargedStrike))
            return false;
        switch (skillTypeOf(record.id)) {
            case SkillType::halfMoon:
                return wantsHalfMoon(sweepCount);
            case SkillType::thrust:
                return wantsThrust(thrustTarget != 0);
            case SkillType::chanceStrike:
                return strikesByChance(record, RoleManager::getInstance().findSelectedRole());
        }
        return true;
    });
    state = choice.state;
    // Runs after the comparison, because only a plain attack that has won is exchanged. State
    // still describes the first choice.
    const int id = withHalfMoon(choice.id);
    useSkill(id, true);
    return id;
}

int SkillManager::UseCiSha(const Role*, eSkillQueryState& state) {
    // Only an active thrust that replaces the attack is considered. The common cool-down is not
    // looked at here.
    const Choice choice = choose(true, [](const SkillData& record) {
        return record.activity && isSkill(SkillType::thrust, record.id) && replacesAttack(record);
    });
    state = choice.state;
    useSkill(choice.id, true);
    return choice.id;
}

int SkillManager::useSkillLieyan() {
    if (isDuringCommonCd()) return SkillId::none;
    const Choice choice = choose(
        true, [](const SkillData& record) { return record.WarriorType == WarriorKind::chargedStrike; });
    // useSkill sets the common cool-down to 0 for this kind, so the next skill need not wait for
    // it.
    useSkill(choice.id, true);
    return choice.id;
}

bool SkillManager::planUseManual(int id) {
    // Only remembers the id, without checking or casting it; getHandSkillId hands it out.
    m_handSkillId = id;
    return true;
}

// Choosing by class.

int SkillManager::queryAutoSkill(Role* target) {
    const int64_t start = DayTime::getMilliseconds();
    // Stays the answer for a character whose class is none.
    int id = SkillId::plainAttack;
    if (m_class == Class::warrior) id = queryAutoSkillWarrior(target);
    if (m_class == Class::mage) id = queryAutoSkillMagic();
    if (m_class == Class::taoist) id = queryAutoSkillTaoist();
    const int64_t taken = DayTime::getMilliseconds() - start;
    if (taken > slowChoice) engine::log("queryAutoSkill[%d]", static_cast<int>(taken));
    return id;
}

SkillManager::Surroundings SkillManager::surroundingsOf(const Role& target) const {
    // The player is not tested, so callers must make sure that there is one.
    const Role& own = *RoleManager::getInstance().getLocalPlayer();
    const engine::Vec2 way =
        MapManager::getInstance().getStandardMap(target.getPosition()) - own.getPosition();
    const eOctDir dir = Role::getDirForPoint(way.normalized());
    // The cells ahead are counted from the player, but the sweep at the target's cell.
    return {dir == own.getRoleDir(), GetNumToCiSha(own.getMapTitlePoint(), dir),
            GetCiShaForDir(own.getMapTitlePoint(), dir), GetNumToBanYue(target.getMapTitlePoint(), dir)};
}

int SkillManager::queryAutoSkillWarrior(Role* target) {
    // Also protects surroundingsOf, which needs both.
    if (!target || !RoleManager::getInstance().getLocalPlayer()) return 0;
    if (isDuringCommonCd()) return SkillId::plainAttack;
    const Surroundings around = surroundingsOf(*target);
    const Choice choice = choose(false, [&](const SkillData& record) {
        const int type = skillTypeOf(record.id);
        // Types in this range have a switch under their own number; the others use their automatic
        // setting. Skills that replace the attack need neither.
        const bool hasSwitch = type >= SkillType::fireStrike && type <= SkillType::charge;
        if (!isOffered(record)) return false;
        if (!replacesAttack(record) && (hasSwitch ? switchOf(type) : automaticUseOf(type)) == 0) return false;
        switch (type) {
            case SkillType::halfMoon:
                return wantsHalfMoon(around.sweepCount);
            case SkillType::thrust:
                return wantsThrust(around.someoneTwoAhead);
            case SkillType::chanceStrike:
                return strikesByChance(record, target);
            case SkillType::charge:
                // A charge needs someone on the next cell and a player who already faces that way.
                return around.someoneAhead && around.facesIt;
        }
        return true;
    });
    // If nothing was chosen, the plain attack is returned without trying the half-moon sweep.
    return choice.id == SkillId::none ? SkillId::plainAttack : withHalfMoon(choice.id);
}

int SkillManager::queryAutoSkillMagic() {
    if (isDuringCommonCd()) return SkillId::none;
    const auto isCandidate = [](const SkillData& record) {
        // The shield may be chosen through its switch even if it does not replace the attack.
        const bool shields =
            isSkill(SkillType::magicShield, record.id) && switchOf(GameSwitch::autoMagicShield) != 0;
        return isOffered(record) && (replacesAttack(record) || shields);
    };
    return choose(false, isCandidate).id;
}

int SkillManager::queryAutoSkillTaoist() {
    if (isDuringCommonCd()) return SkillId::none;
    const auto isCandidate = [](const SkillData& record) {
        // Poison and stealth each have a switch that admits them without replacing the attack.
        const bool poisons = isSkill(SkillType::poison, record.id) && switchOf(GameSwitch::autoPoison) != 0;
        const bool hides = isSkill(SkillType::stealth, record.id) && switchOf(SkillType::stealth) != 0;
        return isOffered(record) && (replacesAttack(record) || poisons || hides);
    };
    return choose(false, isCandidate).id;
}

// Who stands where. What is no direction leads to the cell itself.

static bool isTaken(const ZVMapPoint& cell) {
    return RoleManager::getInstance().PointRoleForMap(cell) != 0;
}

static bool checkDirection(int dir, const char* caller) {
    if (dir >= 0 && dir < octDirCount) return true;
    // The caller's name is logged because the line number is the same for all of them.
    engine::log("%s function:%s line:%d", __FILE__, caller, __LINE__);
    return false;
}

bool SkillManager::GetCiShaForDir(const ZVMapPoint& cell, int dir) const {
    checkDirection(dir, __func__);
    return isTaken(cell + stepOf(dir) + stepOf(dir));
}

bool SkillManager::GetNumToCiSha(const ZVMapPoint& cell, int dir) const {
    checkDirection(dir, __func__);
    return isTaken(cell + stepOf(dir));
}

int SkillManager::GetNumToBanYue(const ZVMapPoint& cell, int dir) const {
    // Without a direction there are no flanks to look at, so a taken cell counts as a full sweep
    // of 3, enough for wantsHalfMoon.
    if (!checkDirection(dir, __func__)) return isTaken(cell) ? 3 : 0;
    // An empty target cell gives 0 even if the flanks are taken.
    if (!isTaken(cell)) return 0;
    // The flanks are the two cells that lie next to both the target and the one who sweeps.
    const ZVMapPoint sweeper = cell - stepOf(dir);
    // For direction 0 the flanks are the sweeper's steps 1 and octDirCount - 1. Adding octDirCount
    // - 1 instead of subtracting 1 keeps the remainder from going negative.
    return 1 + isTaken(sweeper + stepOf((dir + 1) % octDirCount)) +
           isTaken(sweeper + stepOf((dir + octDirCount - 1) % octDirCount));
}
