#include "base/mem_pool.h"

#include <bit>
#include <cstdlib>
#include <new>

// Stands before the bytes of the caller.
struct alignas(std::max_align_t) c_mem_pool::Block {
    Block* next = nullptr;
    Block* previous = nullptr;
    size_t size;
    int sizeClass;
    uint32_t reuseCount = 0;  // how often it was handed out again
};

int c_mem_pool::_size2idx(size_t size, size_t& blockSize) {
    blockSize = size <= 32 ? 32 : size <= 1 << 20 ? std::bit_ceil(size) : size;
    return blockSize > 1 << 20 ? -1 : std::countr_zero(blockSize / 32);
}

c_mem_pool::~c_mem_pool() {
    for (FreeList& list : m_free) {
        while (Block* block = list.first) {
            unlink(block);
            std::free(block);
        }
    }
}

void* c_mem_pool::alloc(size_t size) {
    size_t blockSize;
    int sizeClass = _size2idx(size, blockSize);
    if (sizeClass >= 0) {
        std::lock_guard lock(m_mutex);
        if (Block* block = m_free[sizeClass].first) {
            unlink(block);
            ++block->reuseCount;
            return block + 1;
        }
    }
    if (blockSize > SIZE_MAX - sizeof(Block)) return nullptr;
    void* memory = std::malloc(sizeof(Block) + blockSize);
    if (!memory) return nullptr;
    return new (memory) Block{.size = blockSize, .sizeClass = sizeClass} + 1;
}

void c_mem_pool::dealloc(void* memory) {
    if (!memory) return;
    Block* block = static_cast<Block*>(memory) - 1;
    if (block->sizeClass >= 0) {
        std::lock_guard lock(m_mutex);
        if (m_cachedBytes + block->size > cacheLimit && block->reuseCount > 0) {
            _gc(2 * block->size, block->reuseCount);
        }
        if (m_cachedBytes + block->size <= cacheLimit) {
            FreeList& list = m_free[block->sizeClass];
            block->next = list.first;
            (list.first ? list.first->previous : list.last) = block;
            list.first = block;
            m_cachedBytes += block->size;
            return;
        }
    }
    std::free(block);
}

// Makes room for a block that was reused more often than others: the largest go first, the oldest among
// equals.
void c_mem_pool::_gc(size_t wanted, uint32_t reuseCount) {
    size_t released = 0;
    for (int sizeClass = m_free.size() - 1; sizeClass >= 0; --sizeClass) {
        Block* previous;
        for (Block* block = m_free[sizeClass].last; block; block = previous) {
            previous = block->previous;
            if (block->reuseCount >= reuseCount) continue;
            unlink(block);
            released += block->size;
            std::free(block);
            if (released >= wanted) return;
        }
    }
}

void c_mem_pool::unlink(Block* block) {
    FreeList& list = m_free[block->sizeClass];
    (block->previous ? block->previous->next : list.first) = block->next;
    (block->next ? block->next->previous : list.last) = block->previous;
    block->next = block->previous = nullptr;
    m_cachedBytes -= block->size;
}
