// The game's running clock in milliseconds, and the device's clock in the forms that the game uses.
#pragma once

#include <cstdint>
#include <string>

namespace base {

// ClientUpdate advances the clock in every frame; everything else reads it.
int64_t gameTime();
void setGameTime(int64_t milliseconds);

}  // namespace base

// On the game's clock: its low 32 bits, and whether this call comes 51 to 299 ms after the one before.
uint32_t getCurSysTime();
bool IsDoubleClick();

// On the device's clock, which may be set back: since 1970 in milliseconds and in seconds, and the local time
// as "20240305 14:07:09".
int64_t getcurrTimeEx();
int64_t timeout_gettime();
std::string getcurrTime();
