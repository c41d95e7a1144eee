// The bits of the two states that the server keeps for a creature, as its records and messages carry them.
#pragma once

#include <cstdint>

namespace StateBit {
enum : int64_t {
    // Of the state that every creature has.
    dead = 1,

    // Of a player's role state.
    inCombat = 2,
    trading = 0x200,
    stall = 0x400,
    riding = 0x2000,
    coPractice = 0x1000000,
};
}
