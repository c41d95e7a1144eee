// Frames in real time, for what other threads and other processes do.
#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "engine/main_loop.h"

// Runs frames until the condition holds; false when it doesn't within the time. Longer frames make the
// client's own waiting short.
inline bool framesUntil(const std::function<bool()>& condition, double seconds = 60, float frame = 0.002f) {
    auto start = std::chrono::steady_clock::now();
    while (!condition()) {
        if (std::chrono::steady_clock::now() - start > std::chrono::duration<double>(seconds)) return false;
        engine::MainLoop::getInstance().frame(frame);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return true;
}
