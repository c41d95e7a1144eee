// A thread that starts with its object and ends with it: the destructor asks it to stop and waits for it.
#pragma once

#include <atomic>
#include <mutex>
#include <thread>

using c_mutex = std::mutex;

class c_thread {
public:
    // `run` works until isRunning() turns false; `wake` (may be null) ends whatever `run` waits for. Both are
    // called with this object, `wake` on the thread that destroys it.
    c_thread(void* (*run)(void* thread), void (*wake)(void* thread), void* userData);
    ~c_thread();
    c_thread(const c_thread&) = delete;
    static void freeThread(c_thread* thread) { delete thread; }

    // For the thread's own loop.
    bool isRunning() const { return m_running; }
    static void yield();  // sleeps a millisecond

    // The user data, locked until it is given back. Null is not locked and not given back.
    void* lock_user_data();
    void unlock_user_data() { m_mutex.unlock(); }

    // False when the system had no thread to give.
    bool isStarted() const { return m_thread.joinable(); }

private:
    void (*m_wake)(void*);
    c_mutex m_mutex;  // guards the user data
    void* m_userData;
    std::atomic<bool> m_running = true;
    std::thread m_thread;  // last, so that it finds the others made
};
