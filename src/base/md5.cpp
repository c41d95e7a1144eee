#include "base/md5.h"

#include <openssl/evp.h>

#include <cstring>

#include "base/codecs.h"

std::string c_md5_creator::make(const char* text, unsigned char* digest) {
    return make(text, std::strlen(text), digest);
}

std::string c_md5_creator::make(const void* data, size_t length, unsigned char* digest) {
    std::string bytes(16, '\0');
    EVP_Digest(data, length, reinterpret_cast<unsigned char*>(bytes.data()), nullptr, EVP_md5(), nullptr);
    if (digest) std::memcpy(digest, bytes.data(), bytes.size());
    return base::toHex(bytes);
}
