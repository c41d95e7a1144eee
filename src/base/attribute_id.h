// The attributes of creatures that the client itself reads or writes. Servers, tables and scripts know them
// and many more by these numbers, so they pass for an int.
#pragma once

namespace Attribute {

enum Id : int {
    maxHp = 8,
    hp = 9,
    maxMp = 10,
    mp = 11,
    groundSpeed = 29,  // steps a minute, times 10000 / 60
    attackSpeed = 30,  // 1000 is normal
    rideSpeed = 32,    // like groundSpeed
    luck = 61,
    weightLimit = 84,
    equipmentWeightLimit = 85,
    wristPower = 86,

    // Kept by the client alone.
    pkValue = 10000,
    positionX = 10001,  // in pixels of the map, as is the next
    positionY = 10002,
    horizontalFacing = 10003,
    verticalFacing = 10004,
    riding = 10005,
    profession = 10006,
    sex = 10007,
    dead = 10008,
    moveSpeed = 10009,  // steps a minute, as are the other speeds below
    coPractice = 10010,
    stall = 10011,
    trading = 10012,
    inCombat = 10013,
    battleMode = 10014,
    rideWalkSpeed = 10015,
    power = 10016,
    charm = 10017,
    honor = 10018,
    hair = 10019,
    walkSpeed = 10020,
    runSpeed = 10021,
    rideRunSpeed = 10022,
};

}  // namespace Attribute
