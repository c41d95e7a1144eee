// The name of an object on the GPU, and its owner. A name holds in the drawing context in which it was made:
// after the loss of that context it is 0. It is made on the main thread and may be given up on any.
#pragma once

#include <atomic>
#include <utility>

namespace engine {

class GpuName {
public:
    enum class Kind { texture, program, framebuffer, renderbuffer };

    GpuName() = default;
    explicit GpuName(Kind kind);  // of a new object
    GpuName(GpuName&& other) noexcept
        : m_kind(other.m_kind), m_name(std::exchange(other.m_name, 0)), m_context(other.m_context) {}
    GpuName& operator=(GpuName other) noexcept;
    ~GpuName();

    operator unsigned() const { return m_context == getContext() ? m_name : 0; }

    // Contexts are counted from 1. A new one knows none of the names that were made before.
    static unsigned getContext() { return s_context.load(std::memory_order_relaxed); }
    static void beginContext();
    // Deletes the objects whose names were given up. On the main thread.
    static void deleteDiscarded();

private:
    static inline std::atomic<unsigned> s_context{0};

    Kind m_kind = Kind::texture;
    unsigned m_name = 0;
    unsigned m_context = 0;
};

}  // namespace engine
