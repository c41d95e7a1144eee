/*
 * Function-local statics hold the current game, so game() works even during static initialisation.
 */
#include "widgets/game.h"

static widgets::Game*& current() {
    static widgets::Game none;
    static widgets::Game* game = &none;
    return game;
}

widgets::Game& widgets::game() {
    return *current();
}

void widgets::setGame(Game& game) {
    current() = &game;
}
