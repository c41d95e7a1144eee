/*
 * Holds the game's time in one atomic number, so that a thread can set it while others read it.
 * The functions for the device's clock ask the system at each call and leave that number alone.
 */
#include "base/clock.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace base {

static std::atomic<int64_t> time{0};

int64_t gameTime() {
    return time;
}
void setGameTime(int64_t milliseconds) {
    time = milliseconds;
}

}  // namespace base

uint32_t getCurSysTime() {
    return static_cast<uint32_t>(base::gameTime());
}

// All callers share lastTap, and each call restarts the wait: calls at 1000, 1200 and 1900 answer
// true only for the second.
bool IsDoubleClick() {
    static int64_t lastTap = 0;
    int64_t since = base::gameTime() - lastTap;
    lastTap = base::gameTime();
    return since > 50 && since < 300;
}

int64_t getcurrTimeEx() {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

int64_t timeout_gettime() {
    return getcurrTimeEx() / 1000;
}

std::string getcurrTime() {
    time_t now = std::time(nullptr);
    tm local{};
    localtime_r(&now, &local);
    char text[64];
    return std::string(text, std::strftime(text, sizeof text, "%Y%m%d %H:%M:%S", &local));
}
