// The numbers by which the table AutoFight and the scripts steer automatic fighting.
#pragma once

namespace AutoFight {

// LocalPlayer::getAttactOptType.
enum AttackOption : int { monstersOnly = 0, playersToo = 1 };

// The column skillStrategy: from where a skill is cast.
enum Strategy : int {
    aroundSelf = 1,
    nextToMonster = 2,
    onLine = 3,
    twoCellsAway = 4,
    nextToMonster2 = 5,
    inRange = 6,
    onLine2 = 7,
    inRange2 = 8,
    anywhere = 9,
    onLine3 = 10,
};

// The column runStrategy: a distance in place of the skill's own range.
enum Distance : int { twoCells = 21, oneCell = 23 };

// The columns errorPosition and errorCast: what to do when the player stands wrong, or the skill isn't ready.
enum Remedy : int { passOver = 31, walkThere = 32, escape = 33, useLastSkill = 34 };

}  // namespace AutoFight
