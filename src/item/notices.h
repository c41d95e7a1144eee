// Pieces of the notices about items and money.
#pragma once

#include <cstdint>
#include <string>

namespace item {

// A numbered text with a value in place of its "**".
std::string textWith(int textId, const std::string& value);

// An amount without its sign.
std::string magnitudeText(int64_t amount);

// A box with the title "错误", above all else in the running scene.
void showErrorBox(const std::string& text);

// What a buff keeps the player from doing, by the scripts' numbers.
enum class Forbidden { use = 1, wear = 2, cast = 3, drop = 4 };
void tellForbidden(Forbidden action);

}  // namespace item
