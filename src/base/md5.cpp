#include "base/md5.h"

#include <openssl/evp.h>

#include <array>
#include <cstring>
#include <fstream>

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

std::string base::fileDigest(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    EVP_DigestInit_ex(context.get(), EVP_md5(), nullptr);
    std::array<char, 1 << 16> piece;
    bool empty = true;
    while (file.read(piece.data(), piece.size()), file.gcount() > 0) {
        EVP_DigestUpdate(context.get(), piece.data(), file.gcount());
        empty = false;
    }
    if (empty || file.bad()) return "";
    std::string bytes(16, '\0');
    EVP_DigestFinal_ex(context.get(), reinterpret_cast<unsigned char*>(bytes.data()), nullptr);
    return toHex(bytes);
}
