// File names of pictures, texts in UTF-16, and data blocks compressed with zlib.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

// Bytes with their number; a zero follows the last one.
struct ZipBuffer {
    std::unique_ptr<char[]> data;
    int32_t size = 0;
};

class CUtils {
public:
    static CUtils& hInstance();

    // "b" for "a/b.png" and "a/b.pvr.ccz".
    std::string getNameForFullPath(const std::string& path) const;

    // The text in UTF-16, and the one converted last, as bytes up to the first zero.
    std::string A2U(const std::string& text);
    std::string U2A() const;

    // A block: the length of the data in 4 bytes, little-endian, then the data compressed. Null when it
    // fails: for a damaged block and for one that holds more than it says. Memory grows with what really
    // comes out.
    static std::unique_ptr<ZipBuffer> compressZip(const void* data, int32_t length);
    static std::unique_ptr<ZipBuffer> uncompressZip(const void* block, int32_t size);

private:
    std::string m_converted;
};
