// The line in the log for something that shouldn't happen, after which the game goes on.
#pragma once

#include "engine/log.h"

namespace base {

inline void logFailedCheck(const char* file = __builtin_FILE(), const char* function = __builtin_FUNCTION(),
                           int line = __builtin_LINE()) {
    engine::log("%s function:%s line:%d", file, function, line);
}

}  // namespace base
