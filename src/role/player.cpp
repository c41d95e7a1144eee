// Player: its life, its frames, its moves and its death.
#include "role/player.h"

#include "role/player_title_ui.h"

Player::Player() : Role(eCreatureType::player) {}

Player::~Player() = default;
