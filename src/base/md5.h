// MD5 digests: of salted passwords, and of what signs a web request.
#pragma once

#include <cstddef>
#include <string>

class c_md5_creator {
public:
    // The digest as 32 lower-case hexadecimal characters; its 16 bytes also go to `digest`, when there is
    // one.
    std::string make(const char* text, unsigned char* digest = nullptr);
    std::string make(const void* data, size_t length, unsigned char* digest = nullptr);
};

namespace base {

// The digest of a whole file, read piece by piece. Empty for a missing or an empty file.
std::string fileDigest(const std::string& path);

}  // namespace base
