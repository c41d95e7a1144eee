// Telegrams: how the server's handlers, the player's input and a creature itself ask it to do something.
// They are delivered at once; the creature's state decides whether one is taken.
#pragma once

#include <cstdint>
#include <variant>

#include "engine/geometry.h"
#include "engine/object.h"

struct s_net_cmd;

// What a telegram carries stands behind its kind.
enum class eMessage : int32_t {
    run = 0,       // the own player takes its next step
    stand = 1,     // the own player
    moveTo = 2,    // a point
    position = 3,  // a point: the server's correction
    sit = 4,
    standUp = 5,
    attack = 6,        // AttackOrder
    beAttacked = 7,    // Attacker, or nothing
    manualAttack = 8,  // the own player
    collide = 9,       // the point to charge to
    beCollided = 10,   // the point to be pushed to
    dead = 11,
    moveTarget = 12,  // the point that the own player finds its way to
    revive = 13,
    autoUse = 14,  // the own player casts its class's skill on itself
    dizzy = 15,
    previousState = 16,  // the end of dizziness
    updateDisplay = 17,
    dismounted = 18,
    standAndFace = 21,  // the own player stands and tells the server its facing
    queueFacing = 22,   // the vector to face once the moves are done
    clearCollisions = 23,
};

// The kinds of telegram that a state takes: a bit for each.
template <class... Messages>
constexpr uint32_t maskOf(Messages... messages) {
    return (0u | ... | (1u << (static_cast<uint32_t>(messages) & 31)));
}

struct AttackOrder {
    int skillId = 0;
    int64_t targetId = 0;
    engine::Vec2 targetPoint, ownPoint;
    bool flag = false;  // whether the skill's effects are shown
};

struct Attacker {
    int64_t id = 0;
};

class GameEntity;

struct Telegram {
    using Extra = std::variant<std::monostate, engine::Vec2, AttackOrder, Attacker>;

    GameEntity* sender = nullptr;
    GameEntity* receiver = nullptr;
    eMessage message = eMessage::stand;
    Extra extra;

    bool isIn(uint32_t mask) const { return mask & maskOf(message); }
    // What it carries; null when that is something else.
    template <class Record>
    const Record* get() const {
        return std::get_if<Record>(&extra);
    }
};

// Whatever takes telegrams.
class GameEntity : public engine::Object {
public:
    virtual bool HandleMessage(const Telegram& telegram) = 0;  // whether it was taken
    virtual int HandleNetCmd(s_net_cmd*) { return 0; }

    // The short form of MessageDispatcher::DispatchMsg.
    bool tell(eMessage message, const Telegram::Extra& extra = {}) {
        engine::Ref<GameEntity> held(this);
        return HandleMessage({nullptr, this, message, extra});
    }
};

class MessageDispatcher {
public:
    static constexpr double atOnce = -1;

    static MessageDispatcher& Instance() {
        static MessageDispatcher instance;
        return instance;
    }

    // Without a receiver nothing happens. Telegrams are never kept for later: one with a delay is dropped.
    void DispatchMsg(double delay, GameEntity* sender, GameEntity* receiver, eMessage message,
                     const Telegram::Extra& extra = {}) {
        if (!receiver || delay > 0) return;
        engine::Ref<GameEntity> held(receiver);
        receiver->HandleMessage({sender, receiver, message, extra});
    }
};
