/*
 * Runs a function on its own thread for the object's lifetime and lends out one pointer under a
 * lock.
 */
#include "base/thread.h"

#include <chrono>
#include <system_error>

c_thread::c_thread(void* (*run)(void*), void (*wake)(void*), void* userData)
    : m_wake(wake), m_userData(userData) {
    try {
        m_thread = std::thread(run, this);
    } catch (const std::system_error&) {
        m_running = false;
    }
}

c_thread::~c_thread() {
    // Cleared before the wake call, so that a loop that wakes up finds it false.
    m_running = false;
    if (m_wake) m_wake(this);
    if (m_thread.joinable()) m_thread.join();
}

void c_thread::yield() {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

void* c_thread::lock_user_data() {
    if (m_userData) m_mutex.lock();
    return m_userData;
}
