/*
 * Turns bytes into hexadecimal and Base64 texts and back, and enciphers with XXTEA. Both
 * directions of the cipher pack the bytes into 32-bit words, mix each word with its neighbours and
 * the key in several cycles, and unpack the result. Only the Base64 decoder keeps something
 * between calls, its table.
 */
#include "base/codecs.h"

#include <openssl/evp.h>

#include <array>
#include <memory>
#include <vector>

std::string base::toHex(const std::string& bytes) {
    static const char digits[] = "0123456789abcdef";
    std::string text;
    for (unsigned char byte : bytes) text += {digits[byte >> 4], digits[byte & 15]};
    return text;
}

std::string base::fromHex(const std::string& text) {
    std::string bytes;
    // The check comes first because std::stoi throws on a pair without digits.
    if (text.size() % 2 != 0 || text.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        return bytes;
    for (size_t i = 0; i < text.size(); i += 2) {
        bytes += static_cast<char>(std::stoi(text.substr(i, 2), nullptr, 16));
    }
    return bytes;
}

std::string base64_encode(const std::string& data) {
    std::string text((data.size() + 2) / 3 * 4 + 1, '\0');  // and the zero that the library adds
    text.resize(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                                reinterpret_cast<const unsigned char*>(data.data()), data.size()));
    return text;
}

static std::unique_ptr<std::array<uint8_t, 256>> decodingTable;

const uint8_t* build_decoding_table() {
    // The new table starts with zeros, so "=" also decodes as 0 and base64_decode has to take the
    // padding off itself.
    const std::string alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    decodingTable = std::make_unique<std::array<uint8_t, 256>>();
    for (size_t i = 0; i < alphabet.size(); ++i) (*decodingTable)[static_cast<uint8_t>(alphabet[i])] = i;
    return decodingTable->data();
}

void base64_cleanup() {
    decodingTable.reset();
}

std::optional<std::string> base64_decode(const std::string& text) {
    if (text.size() % 4 != 0) return std::nullopt;
    const uint8_t* values = decodingTable ? decodingTable->data() : build_decoding_table();
    std::string data;
    for (size_t i = 0; i < text.size(); i += 4) {
        uint32_t bits = 0;
        // Four characters give 6 bits each, 24 in all: "TWFu" has the values 19, 22, 5 and 46,
        // which make 0x4D616E, "Man".
        for (size_t j = i; j < i + 4; ++j) bits = bits << 6 | values[static_cast<uint8_t>(text[j])];
        data += {static_cast<char>(bits >> 16), static_cast<char>(bits >> 8), static_cast<char>(bits)};
    }
    // Each "=" stands for one byte too many: "TQ==" decodes to "M" and two zeros, which go here.
    if (text.ends_with('=')) data.pop_back();
    if (text.size() > 1 && text[text.size() - 2] == '=') data.pop_back();
    return data;
}

// XXTEA as published, over little-endian words.

using Words = std::vector<uint32_t>;

static Words toWords(const std::string& bytes) {
    Words words((bytes.size() + 3) / 4);
    // The cast to uint8_t keeps a byte above 0x7F from spreading its sign over the higher bytes of
    // the word.
    for (size_t i = 0; i < bytes.size(); ++i) words[i / 4] |= uint32_t(uint8_t(bytes[i])) << (i % 4 * 8);
    return words;
}

static std::string toBytes(const Words& words) {
    std::string bytes;
    for (uint32_t word : words) {
        for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(word >> shift);
    }
    return bytes;
}

static Words keyWords(std::string key) {
    // A longer key is cut, so only its first 16 bytes count.
    key.resize(16);
    return toWords(key);
}

static constexpr uint32_t delta = 0x9E3779B9;

static uint32_t mix(uint32_t before, uint32_t after, uint32_t sum, size_t place, const Words& key) {
    return (((before >> 5) ^ (after << 2)) + ((after >> 3) ^ (before << 4))) ^
           ((sum ^ after) + (key[(place & 3) ^ ((sum >> 2) & 3)] ^ before));
}

std::string xxtea_encrypt(const std::string& data, const std::string& key) {
    Words words = toWords(data), keys = keyWords(key);
    words.push_back(data.size());
    size_t count = words.size();
    if (count > 1) {
        uint32_t sum = 0;
        for (size_t cycles = 6 + 52 / count; cycles > 0; --cycles) {
            sum += delta;
            for (size_t i = 0; i < count; ++i) {
                // Each word is changed in place, so the next one is mixed with the new value of
                // the word before it. Deciphering must therefore go from the last word to the
                // first.
                words[i] += mix(words[(i + count - 1) % count], words[(i + 1) % count], sum, i, keys);
            }
        }
    }
    return toBytes(words);
}

std::optional<std::string> xxtea_decrypt(const std::string& data, const std::string& key) {
    // More than one word is needed, since the last one holds the length; an empty text would also
    // divide by zero below.
    if (data.size() <= 4) return std::nullopt;
    Words words = toWords(data), keys = keyWords(key);
    size_t count = words.size();
    // Starts at the sum that enciphering ended with and steps back to 0, which gives the same
    // number of cycles.
    for (uint32_t sum = (6 + 52 / count) * delta; sum != 0; sum -= delta) {
        for (size_t i = count; i-- > 0;) {
            words[i] -= mix(words[(i + count - 1) % count], words[(i + 1) % count], sum, i, keys);
        }
    }
    size_t length = words.back(), room = 4 * (count - 1);
    // Padding adds at most 3 bytes. With three words there is room for 8, so only lengths from 5
    // to 8 are accepted; a wrong key hardly ever yields one of them.
    if (length > room || length + 3 < room) return std::nullopt;
    std::string text = toBytes(words);
    text.resize(length);
    return text;
}
