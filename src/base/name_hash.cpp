#include "base/name_hash.h"

#include <array>
#include <cstddef>
#include <vector>

// CRC-32, most significant bit first.
static constexpr std::array<uint32_t, 256> table = [] {
    std::array<uint32_t, 256> result{};
    for (uint32_t i = 0; i < result.size(); ++i) {
        uint32_t value = i << 24;
        for (int bit = 0; bit < 8; ++bit) value = value << 1 ^ (value >> 31 ? 0x04C11DB7 : 0);
        result[i] = value;
    }
    return result;
}();

// The first four bytes stand as they are; only longer names are hashed.
static uint32_t hash(const std::vector<uint8_t>& bytes) {
    if (bytes.empty() || bytes[0] == 0) return 0xFFFFFFFF;
    uint32_t value = 0;
    for (size_t i = 0; i < 4; ++i) value = value << 8 | (i < bytes.size() ? bytes[i] : 0);
    if (bytes.size() <= 4) return value;
    value = ~value;
    for (size_t i = 4; i < bytes.size(); ++i) value = table[value >> 24] ^ (value << 8 | bytes[i]);
    return ~value;
}

uint32_t message_id_crc(const char* name) {
    std::vector<uint8_t> bytes;
    for (; *name; ++name) bytes.push_back(uint8_t(*name));
    return hash(bytes);
}

uint32_t message_id_crc_32(const unsigned short* text) {
    std::vector<uint8_t> bytes;
    for (; *text; ++text) {
        bytes.push_back(uint8_t(*text));
        bytes.push_back(uint8_t(*text >> 8));
    }
    return hash(bytes);
}
