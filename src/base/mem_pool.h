// Memory for short-lived buffers: blocks of sixteen sizes, from 32 bytes to 1 MiB, are kept when they come
// back and handed out again. Larger ones go straight to the heap and back.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "base/thread.h"

class c_mem_pool {
public:
    c_mem_pool() = default;
    ~c_mem_pool();  // frees the blocks that came back, not those still handed out
    c_mem_pool(const c_mem_pool&) = delete;

    // Null when the heap is exhausted. What comes back must come from this pool.
    void* alloc(size_t size);
    void dealloc(void* memory);

    // The class that a size belongs to, and the size of its blocks; -1 and the size itself above 1 MiB.
    static int _size2idx(size_t size, size_t& blockSize);

    size_t cachedBytes() const { return m_cachedBytes; }

private:
    struct Block;
    struct FreeList {
        Block* first = nullptr;  // the one that came back last
        Block* last = nullptr;
    };

    void _gc(size_t wanted, uint32_t reuseCount);
    void unlink(Block* block);

    static constexpr size_t cacheLimit = 16 << 20;
    std::array<FreeList, 16> m_free;
    c_mutex m_mutex;  // guards the lists and the sum
    size_t m_cachedBytes = 0;
};
