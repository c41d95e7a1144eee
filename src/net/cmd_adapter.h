// The older form of frames: compressed, and their length little-endian. No server is spoken to in it today.
#pragma once

#include <list>
#include <memory>

#include "base/mem_pool.h"

namespace Person {
class BaseMsg;
}

class c_cmd_adapter {
public:
    explicit c_cmd_adapter(c_mem_pool* pool) : m_pool(pool) {}

    // Compresses one message into a block of the pool, which the caller gives back; null when it can't be. A
    // message too long for a frame changes nothing.
    void pack(const Person::BaseMsg* message, unsigned int& size, unsigned char** out);

    // Appends the messages of a packed block, whose unpacked size must be known. Answers the length of the
    // last frame, 0 for a damaged block.
    int unpack(const char* packed, unsigned int packedSize, unsigned int unpackedSize,
               std::list<std::unique_ptr<Person::BaseMsg>>& out);

private:
    c_mem_pool* m_pool;
};
