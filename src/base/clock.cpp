#include "base/clock.h"

#include <atomic>

namespace base {

static std::atomic<int64_t> time{0};

int64_t gameTime() {
    return time;
}
void setGameTime(int64_t milliseconds) {
    time = milliseconds;
}

}  // namespace base
