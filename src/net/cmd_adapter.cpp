/*
 * Turns messages into LZO-compressed frames and back, with work memory from the pool. A frame is
 * an 8-byte header, whose second number is the length with the header counted in, then the
 * serialized message. pack compresses a single frame; unpack walks through all that a block holds.
 */
#include "net/cmd_adapter.h"

#include <lzo/lzo1x.h>

#include <array>
#include <cstring>

#include "proto/Game_Person.pb.h"

static constexpr uint32_t headerSize = 8;

void c_cmd_adapter::pack(const Person::BaseMsg* message, unsigned int& size, unsigned char** out) {
    std::array<unsigned char, 20480> frame;
    const uint32_t length = message->ByteSizeLong() + headerSize;
    if (length > frame.size()) return;
    const uint32_t header[] = {0, length};
    std::memcpy(frame.data(), header, headerSize);
    message->SerializePartialToArray(frame.data() + headerSize, length - headerSize);

    *out = static_cast<unsigned char*>(m_pool->alloc(length + length / 16 + 67));  // the worst case
    void* work = m_pool->alloc(LZO1X_1_MEM_COMPRESS);
    lzo_uint packedSize = 0;
    if (!*out || !work || lzo1x_1_compress(frame.data(), length, *out, &packedSize, work) != LZO_E_OK) {
        m_pool->dealloc(*out);
        *out = nullptr;
    }
    m_pool->dealloc(work);
    size = packedSize;
}

int c_cmd_adapter::unpack(const char* packed, unsigned int packedSize, unsigned int unpackedSize,
                          std::list<std::unique_ptr<Person::BaseMsg>>& out) {
    auto* frames = static_cast<unsigned char*>(m_pool->alloc(unpackedSize));
    if (!frames) return 0;
    // Goes in as the room in the buffer, which the decompressor keeps to, and comes out as the
    // bytes written.
    lzo_uint size = unpackedSize;
    uint32_t length = 0;
    if (lzo1x_decompress_safe(reinterpret_cast<const unsigned char*>(packed), packedSize, frames, &size,
                              nullptr) == LZO_E_OK) {
        // Frames of 20 and 8 bytes make size 28: start goes 0, 20, 28, and there fewer than 8
        // bytes remain.
        for (size_t start = 0; size - start >= headerSize; start += length) {
            std::memcpy(&length, frames + start + 4, sizeof(length));
            // A length of 0 would never move start on, and one below 8 would wrap in the
            // subtraction for the payload.
            if (length < headerSize || length > size - start) break;
            // A bare header adds no message, but start still moves past it.
            if (length == headerSize) continue;
            out.push_back(std::make_unique<Person::BaseMsg>());
            out.back()->ParsePartialFromArray(frames + start + headerSize, length - headerSize);
        }
    }
    m_pool->dealloc(frames);
    return length;
}
