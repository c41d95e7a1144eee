/*
 * Makes the one Game at the first call and keeps it.
 */
#include "resource/game.h"

resource::Game& resource::game() {
    static auto* instance = new Game;
    return *instance;
}
