// The records of skills. A skill id is 100 times the skill's type, and its level.
#pragma once

#include <string>
#include <vector>

#include "config/tables.h"

constexpr int skillLevelsPerType = 100;
constexpr int skillTypeOf(int skillId) {
    return skillId / skillLevelsPerType;
}

namespace SkillId {
enum : int {
    none = -1,
    plainAttack = 101,  // the warrior's, and any class's blow without a skill
    magicAttack = 201,
    taoistAttack = 301,
};
}

// The types that have rules of their own.
namespace SkillType {
enum : int {
    plainAttack = 1,
    chanceStrike = 10101,
    halfMoon = 10102,
    thrust = 10103,
    fireStrike = 10104,
    charge = 10107,
    magicShield = 10203,
    poison = 10302,
    summonSkeleton = 10303,
    blessing = 10304,
    summonBeast = 10305,
    stealth = 10310,
};
}

// The column WarriorType, where it has rules of its own.
namespace WarriorKind {
enum : int { neverCast = 3, chargedStrike = 5, charge = 6, withoutTarget = 23 };
}

// The column SkillTarget: at what a skill is aimed.
namespace SkillTarget {
enum : int { ahead, selected, self, selectedOrSelf, ground, direction, charge, toggle };
}

// The column AttackRange counts pixels.
constexpr int cellsOfRange(int attackRange) {
    return attackRange / 40;
}

// Whether a skill can be cast now. Where several reasons hold, the lowest number is told.
enum eSkillQueryState : int {
    SKILL_QUERY_OK = 0,
    SKILL_QUERY_REPEATED = 1,  // a mage's last spell again: possible, but not preferred
    SKILL_QUERY_SHIELD = 2,    // the magic shield: possible
    SKILL_QUERY_OUT_OF_REACH = 3,
    SKILL_QUERY_COOLING = 4,
    SKILL_QUERY_BLOCKED = 5,  // by a buff or the pet
    SKILL_QUERY_NO_MANA = 6,
    SKILL_QUERY_NONE = 7,
};

constexpr bool isCastable(eSkillQueryState state) {
    return state == SKILL_QUERY_OK || state == SKILL_QUERY_SHIELD;
}

// A cell of a skill's area, counted from its middle.
struct stuGroupItem {
    int x = 0, y = 0;
    bool operator==(const stuGroupItem&) const = default;
};

// The definition of one skill id: its row, with the area as cells.
struct SkillTypeData : ConfigTable::SkillData {
    std::vector<stuGroupItem> groupArea;
};

// A skill that the local player has learned.
struct SkillData {
    int id = 0;
    int replaceId = -1;  // not -1: takes the place of the plain attack, and switches this type off
    int type = 0;        // the column SkillType, not id / 100; 1: of use in hang-up mode
    int iPassive = 0;
    int mp = 0;
    int range = 0;     // the column AttackRange
    int priority = 0;  // lower is preferred
    int proficiency = 0, maxProficienty = 0;
    int level = 0;
    int nextLevel = 0;  // the role's level that the skill's next level needs
    int num = 1;
    float readyTime = 0;
    float cd = 0, cdTime = 0;  // seconds of the cool-down: all, and left
    bool activity = false;     // switched on
    bool canUse = false;
    int isOnOff = 0, UseMagicType = 0, ListShowType = 0;
    int NeedTarget = 0, UseOnMount = 0, AutoLockTarget = 0, AutoLockLastTarget = 0;
    std::string iconFrameName, icon;  // the columns CircleICON and ICON
    std::string skillName, desc;
    int effectType = 0;
    int targetType = 0;  // the column SkillTarget
    int WarriorType = 0;
    int AttackSpeedChangeEffect = 0, angulation = 0;
};
