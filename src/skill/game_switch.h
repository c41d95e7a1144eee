// The numbers of each role's settings, as AutoGameSetMgr, the scripts and "AutoGame.cfg" know them. The type
// of a skill is a switch too: whether it is used automatically.
#pragma once

namespace GameSwitch {
enum : int {
    playerNames = 0,
    combatNumbers = 1,
    hitAction = 4,  // players flinch
    deathAnimation = 5,
    hideWings = 6,
    simpleMonsters = 7,
    ownNameLight = 8,
    itemShine = 10,
    guildNames = 11,
    thrustAnimation = 12,  // a warrior's plain blow looks like the thrust
    simplePlayers = 15,
    hideTitles = 22,
    deathMarkType = 23,  // the kind of monster whose body is marked
    hideSpecialNumbers = 24,
    pickEverything = 35,
    showAllItemNames = 36,
    shout = 37,
    shoutInterval = 38,   // seconds
    firstShoutLine = 39,  // and the two after it
    shoutSound = 42,
    chatFilter = 43,
    autoReply = 44,
    protectionValueType = 45,
    attributeChangeEvent = 83,
    monsterNames = 84,
    playerNameLight = 85,
    tapToMove = 86,
    joystickFixed = 87,
    moveLock = 88,  // 1: walks only; 2: runs only
    joystickUnbounded = 89,
    mapScale = 90,
    hidePlayers = 91,
    hidePickPets = 92,
    autoMagicShield = 10203,
    autoPoison = 10317,
    autoThrust = 30003,
    halfMoonAtCrowds = 30004,  // 1: only against two or more; 0: in place of every plain blow
};
}

// Why automatic fighting pauses: the player is steering.
namespace RefuseAuto {
enum : int { none = 0, pickUp = 1, joystick = 2, path = 3, step = 4 };
}
