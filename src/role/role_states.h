// The states of creatures: what each does on entry and every frame, and which telegrams may interrupt it.
// "LocalPlayer..." are the own player's, "RoleState..." the others'; collisions and the display's update
// serve both. Use them as `role->enterState<RoleStateStand>()` and `role->isInState<RoleStateStand>()`.
#pragma once

#include "role/role.h"

// The telegrams that the states take.
namespace StateMask {

using enum eMessage;

constexpr uint32_t facing = maskOf(standAndFace, queueFacing);
constexpr uint32_t whileDead = facing | maskOf(revive, updateDisplay);
constexpr uint32_t whileDizzy = facing | maskOf(dead, previousState, updateDisplay);
constexpr uint32_t whileUpdating = facing | maskOf(sit, standUp, dead, dizzy, previousState);
constexpr uint32_t whileBusy = facing | maskOf(beCollided, dead, dizzy, updateDisplay);

constexpr uint32_t ownCasting = whileBusy | maskOf(run, sit, beAttacked, manualAttack, collide, moveTarget);
constexpr uint32_t ownStanding = ownCasting | maskOf(attack, autoUse);
constexpr uint32_t ownMoving = ownStanding | maskOf(stand);
constexpr uint32_t ownSitting = facing | maskOf(standUp, updateDisplay);
constexpr uint32_t ownDismounting =
    facing | maskOf(run, stand, beAttacked, beCollided, dead, moveTarget, autoUse, dizzy);

constexpr uint32_t otherHurt = whileBusy | maskOf(moveTo, position, collide);
constexpr uint32_t otherAttacking = otherHurt | maskOf(attack);
constexpr uint32_t otherMoving = otherAttacking | maskOf(sit);
constexpr uint32_t otherStanding = otherMoving | maskOf(run);
constexpr uint32_t otherSitting = ownSitting | maskOf(dead);

}  // namespace StateMask

// A state that has one instance and leaves the telegrams of its mask to the creature.
template <class Self, uint32_t accepted>
class RoleState : public State<Role> {
public:
    static constexpr uint32_t mask = accepted;

    static Self* getInstance() {
        static auto* instance = new Self;
        return instance;
    }
    bool OnMessage(Role* role, const Telegram& telegram) override {
        return role->changeState(mask, telegram);
    }
};

// One that shows an animation, which ends with it.
template <class Self, uint32_t accepted>
class AnimatedState : public RoleState<Self, accepted> {
public:
    void Exit(Role* role) override { role->stopAni(); }
};

// The own player.

class LocalPlayerStateStand : public AnimatedState<LocalPlayerStateStand, StateMask::ownStanding> {
public:
    void setFaceOnEnter() { m_faceOnEnter = true; }  // the next entry tells the server the facing
    void Enter(Role* role) override;
    void Execute(Role* role, float seconds) override;

private:
    bool m_faceOnEnter = false;
};

class LocalPlayerStateRun : public RoleState<LocalPlayerStateRun, StateMask::ownMoving> {
public:
    void Enter(Role* role) override;
    void Execute(Role* role, float seconds) override { role->updateMove(seconds); }
    void Exit(Role* role) override;

    // Without effect.
    void setWalk(bool) {}  // the step itself says whether it is walked
};

// Walks up to the selected target until the skill can be cast.
class LocalPlayerStatePreAttack : public RoleState<LocalPlayerStatePreAttack, StateMask::ownMoving> {
public:
    void Enter(Role* role) override;
    void Execute(Role* role, float seconds) override;
    void Exit(Role* role) override;

private:
    void showCannotCastTip();

    float m_sinceReport = 0;  // seconds
    int64_t m_lastTip = 0;    // the clock's seconds
};

class LocalPlayerStateAttack : public AnimatedState<LocalPlayerStateAttack, StateMask::whileBusy> {
public:
    void Enter(Role* role) override;
};

// Dismounts first, and attacks when that is done.
class LocalPlayerStateAttackUnRide
    : public RoleState<LocalPlayerStateAttackUnRide, StateMask::ownDismounting> {
public:
    void Enter(Role* role) override;
    bool OnMessage(Role* role, const Telegram& telegram) override;
};

class LocalPlayerStateManualAttack
    : public AnimatedState<LocalPlayerStateManualAttack, StateMask::ownCasting> {
public:
    void Enter(Role* role) override;
};

class LocalPlayerStateBeAttack : public AnimatedState<LocalPlayerStateBeAttack, StateMask::whileBusy> {
public:
    void Enter(Role* role) override { role->playAttackedAni(); }
};

class LocalPlayerStateDead : public AnimatedState<LocalPlayerStateDead, StateMask::whileDead> {
public:
    void Enter(Role* role) override;
};

class LocalPlayerStateSit : public AnimatedState<LocalPlayerStateSit, StateMask::ownSitting> {
public:
    void Enter(Role* role) override { role->playSitAni(); }
    bool OnMessage(Role* role, const Telegram& telegram) override;
};

// Casts the protecting skill of the class on oneself.
class LocalPlayerAutoUse : public AnimatedState<LocalPlayerAutoUse, StateMask::whileBusy> {
public:
    void Enter(Role* role) override;
    void revertToPreviousState(Role* role);
};

// The states of other creatures.

class RoleStateStand : public RoleState<RoleStateStand, StateMask::otherStanding> {
public:
    void Enter(Role* role) override { role->playStandAni(); }
    void Execute(Role* role, float seconds) override;
    void Exit(Role* role) override;
};

class RoleStateRunTo : public AnimatedState<RoleStateRunTo, StateMask::otherMoving> {
public:
    void Enter(Role* role) override { role->moveToActionPoint(); }
};

class RoleStateAttack : public AnimatedState<RoleStateAttack, StateMask::otherAttacking> {
public:
    void Enter(Role* role) override { role->doAttackState(); }
};

class RoleStateBeAttack : public AnimatedState<RoleStateBeAttack, StateMask::otherHurt> {
public:
    void Enter(Role* role) override { role->playAttackedAni(); }
};

class RoleStateDead : public AnimatedState<RoleStateDead, StateMask::whileDead> {
public:
    void Enter(Role* role) override;
};

class RoleStateSit : public AnimatedState<RoleStateSit, StateMask::otherSitting> {
public:
    void Enter(Role* role) override { role->playSitAni(); }
};

// The states that the own player and other creatures share.

template <class Self>
class DizzyState : public RoleState<Self, StateMask::whileDizzy> {
public:
    void Enter(Role* role) override {
        role->playStandAni();
        role->playDizzyAni();
    }
    void Exit(Role* role) override {
        role->stopAni();
        role->stopDizzyAni();
    }
};
class LocalPlayerDizzyState : public DizzyState<LocalPlayerDizzyState> {};
class RoleStateDizzy : public DizzyState<RoleStateDizzy> {};

// Waits for its charge, charges, is pushed. The moves are the creature's own.
class RoleStateBeforeCollide
    : public RoleState<RoleStateBeforeCollide, maskOf(eMessage::collide, eMessage::beCollided)> {};

template <class Self, eMessage stretch>
class CollisionState : public RoleState<Self, maskOf(stretch, eMessage::clearCollisions)> {
public:
    // A map that closes stops the actions of all nodes on it, and so the move.
    void Execute(Role* role, float) override {
        if (role->getNode()->getRunningActionsCount() == 0) role->endCollision();
    }
    void Exit(Role* role) override { role->onLeaveCollision(); }
    bool OnMessage(Role* role, const Telegram& telegram) override {
        return role->deferMove(telegram) || role->changeState(this->mask, telegram);
    }
};
class RoleStateCollide : public CollisionState<RoleStateCollide, eMessage::collide> {};
class RoleStateBeCollide : public CollisionState<RoleStateBeCollide, eMessage::beCollided> {};

// Lasts one frame, after which the former state is entered again and shows the changed look.
class RoleStateUpdateDisplay : public RoleState<RoleStateUpdateDisplay, StateMask::whileUpdating> {
public:
    void Execute(Role* role, float seconds) override;
};
