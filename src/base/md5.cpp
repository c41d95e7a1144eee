#include "base/md5.h"

#include <openssl/evp.h>

#include <array>
#include <cstring>
#include <memory>

#include "base/codecs.h"
#include "engine/files.h"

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
    const auto file = engine::Files::getInstance().open(path);
    if (!file || file->getSize() == 0) return "";
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), &EVP_MD_CTX_free);
    EVP_DigestInit_ex(context.get(), EVP_md5(), nullptr);
    std::array<char, 1 << 16> piece;
    for (int64_t done = 0; done < file->getSize();) {
        const size_t count = file->read(done, piece.data(), piece.size());
        if (count == 0) return "";
        EVP_DigestUpdate(context.get(), piece.data(), count);
        done += count;
    }
    std::string bytes(16, '\0');
    EVP_DigestFinal_ex(context.get(), reinterpret_cast<unsigned char*>(bytes.data()), nullptr);
    return toHex(bytes);
}
