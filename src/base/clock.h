// The game's running clock in milliseconds. The per-frame driver advances it; everything else reads it.
#pragma once

#include <cstdint>

namespace base {

int64_t gameTime();
void setGameTime(int64_t milliseconds);

}  // namespace base
