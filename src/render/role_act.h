// What a creature is doing, and the parts it is drawn of.
#pragma once

// The numbers stand in the names of sheets and frames and in ModelAction.
enum eRoleAct : int {
    ACT_STAND = 0,
    ACT_WALK,
    ACT_RUN,
    ACT_ATTACKED,
    ACT_DEATH,
    ACT_ATTACK_END,
    ACT_ATTACK,
    ACT_MAGIC,
    ACT_TAOIST_MAGIC,
    ACT_COLLECT,
    ACT_COLLIDE,
    ACT_REST,
    ACT_JUMP_ATTACK,
    ACT_REST2,
    ACT_MEDITATION,  // these two have no frames of their own
    ACT_REPEL,
    ACT_RIDE_STAND = 20,
    ACT_RIDE_WALK,
    ACT_RIDE_RUN,
    ACT_RIDE_ATTACKED,
    ACT_RIDE_DEATH,
    ACT_RIDE_ATTACK,
    ACT_RIDE_MAGIC,
};

// What a player is seen doing when it uses a skill of this kind (the column `skillkind`).
constexpr eRoleAct actOfSkillKind(int kind) {
    switch (kind) {
        case 1:
            return ACT_MAGIC;
        case 2:
            return ACT_TAOIST_MAGIC;
        case 3:
            return ACT_JUMP_ATTACK;
        default:
            return ACT_ATTACK;
    }
}

// The numbers stand in the preload list and in the table of drawing orders.
namespace ActorPart {
enum : int {
    mount = 0,
    mountHead,
    body,
    weapon,
    wing,
    head,  // helmet or hair
    cloak,
    shield,
    extraCloak,
    backPiece,
    whole,
    shadow,
    held,  // in a person's hand
    count,
};
}
