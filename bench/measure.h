// For benchmarks: counts what is allocated, and finds the usual time of a piece of work. Included once in a
// program.
#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <new>
#include <vector>

inline std::atomic<size_t> allocations;

[[gnu::noinline]] void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(size_t size, std::align_val_t alignment) {
    ++allocations;
    size_t unit = static_cast<size_t>(alignment);
    if (void* memory = std::aligned_alloc(unit, (size + unit - 1) / unit * unit)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, size_t, std::align_val_t) noexcept {
    std::free(memory);
}

// The median of what a piece of work takes, so that a busy machine disturbs less.
class Stopwatch {
public:
    Stopwatch() { m_times.reserve(100000); }

    template <class Work>
    void measure(Work work) {
        using Clock = std::chrono::steady_clock;
        auto start = Clock::now();
        work();
        m_times.push_back(std::chrono::duration<double>(Clock::now() - start).count());
    }
    double median() {
        std::nth_element(m_times.begin(), m_times.begin() + m_times.size() / 2, m_times.end());
        return m_times[m_times.size() / 2];
    }

private:
    std::vector<double> m_times;
};
