// Bytes as texts and back, and the XXTEA cipher.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

namespace base {

// Two lower-case digits a byte. Back: either case; empty for a text that isn't of that form.
std::string toHex(const std::string& bytes);
std::string fromHex(const std::string& text);

}  // namespace base

// Base64. Nothing when the length isn't a multiple of 4. Characters outside the alphabet count as 0.
std::string base64_encode(const std::string& data);
std::optional<std::string> base64_decode(const std::string& text);

// The table of the decoder: 256 values, made by the first call. After the clean-up the next call makes it
// again. Main thread only, like base64_decode.
const uint8_t* build_decoding_table();
void base64_cleanup();

// XXTEA over whole words, with the length in a last one. A key has 16 bytes: a shorter one is filled with
// zeros. Nothing when the key is wrong or the data damaged.
std::string xxtea_encrypt(const std::string& data, const std::string& key);
std::optional<std::string> xxtea_decrypt(const std::string& data, const std::string& key);
