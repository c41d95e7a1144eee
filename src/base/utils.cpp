/*
 * Shortens picture paths to names, converts texts while remembering the last result, and packs
 * data blocks. The length that compressZip() puts in front serves uncompressZip() as the limit for
 * what may come out. Callers of hInstance() share one remembered text, so U2A() answers whatever
 * any of them converted last.
 */
#include "base/utils.h"

#include <zlib.h>

#include <cstring>

#include "base/utf16.h"

CUtils& CUtils::hInstance() {
    static CUtils* instance = new CUtils;
    return *instance;
}

std::string CUtils::getNameForFullPath(const std::string& path) const {
    std::string name = path;
    // One ending at most is cut: "a/b.png.png" becomes "b.png".
    for (const std::string ending : {".png", ".pvr.ccz"}) {
        if (!name.ends_with(ending)) continue;
        name.resize(name.size() - ending.size());
        break;
    }
    // Without a slash rfind() gives npos, and npos + 1 wraps to 0, which keeps the whole name.
    return name.substr(name.rfind('/') + 1);
}

std::string CUtils::A2U(const std::string& text) {
    unsigned short units[256] = {};
    Utf8ToUtf16(text.c_str(), units, std::size(units));
    m_converted = std::string(reinterpret_cast<const char*>(units), sizeof units).c_str();
    return m_converted;
}

std::string CUtils::U2A() const {
    return m_converted;
}

static std::unique_ptr<ZipBuffer> toBuffer(const std::string& bytes) {
    auto buffer = std::make_unique<ZipBuffer>();
    // make_unique fills the array with zeros, so the extra byte is the ending zero.
    buffer->data = std::make_unique<char[]>(bytes.size() + 1);
    std::memcpy(buffer->data.get(), bytes.data(), bytes.size());
    buffer->size = bytes.size();
    return buffer;
}

std::unique_ptr<ZipBuffer> CUtils::compressZip(const void* data, int32_t length) {
    if (length < 0) return nullptr;
    uLongf size = compressBound(length);
    std::string block(4 + size, '\0');
    // Lowest byte first: a length of 300, 0x12C, is stored as 2C 01 00 00.
    for (int i = 0; i < 4; ++i) block[i] = static_cast<char>(length >> (8 * i));
    if (compress(reinterpret_cast<Bytef*>(block.data() + 4), &size, static_cast<const Bytef*>(data),
                 length) != Z_OK) {
        return nullptr;
    }
    block.resize(4 + size);
    return toBuffer(block);
}

std::unique_ptr<ZipBuffer> CUtils::uncompressZip(const void* block, int32_t size) {
    if (size < 4) return nullptr;
    auto* bytes = static_cast<const uint8_t*>(block);
    // The highest byte is widened before its shift, since 128 or more shifted by 24 doesn't fit an
    // int.
    uint32_t length = bytes[0] | bytes[1] << 8 | bytes[2] << 16 | uint32_t(bytes[3]) << 24;
    if (length > INT32_MAX) return nullptr;

    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) return nullptr;
    stream.next_in = const_cast<Bytef*>(bytes + 4);  // only read
    stream.avail_in = size - 4;
    std::string data;
    int result = Z_OK;
    char piece[16384];
    // The limit is checked between pieces, so at most 16384 bytes more than the stated length are
    // gathered. Input that ends too early makes inflate() return an error, which ends the loop
    // too.
    while (result == Z_OK && data.size() <= length) {
        stream.next_out = reinterpret_cast<Bytef*>(piece);
        stream.avail_out = sizeof piece;
        result = inflate(&stream, Z_NO_FLUSH);
        data.append(piece, sizeof piece - stream.avail_out);
    }
    inflateEnd(&stream);
    return result == Z_STREAM_END && data.size() <= length ? toBuffer(data) : nullptr;
}
