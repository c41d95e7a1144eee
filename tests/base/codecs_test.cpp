/*
 * Checks the digest, the text encoding and the cipher against fixed results, and by turning texts
 * of many lengths there and back. The generated texts hold arbitrary bytes, zeros among them, so a
 * codec that stops at a zero byte fails.
 */
#include "base/codecs.h"

#include "base/md5.h"

static std::string bytes(size_t length) {
    std::string text(length, '\0');
    // The text depends on its length too: three bytes are 3, 40, 77.
    for (size_t i = 0; i < length; ++i) text[i] = static_cast<char>(i * 37 + length);
    return text;
}

TEST(Codecs, Md5) {
    c_md5_creator md5;
    const std::pair<const char*, const char*> suite[] = {
        {"", "d41d8cd98f00b204e9800998ecf8427e"},
        {"abc", "900150983cd24fb0d6963f7d28e17f72"},
        {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
         "57edf4a22be3c955ac49da2e2107b67a"},
    };
    // One creator serves all six calls, so nothing of an earlier text may remain in it. The first
    // overload also fills in the 16 raw bytes.
    for (const auto& [text, expected] : suite) {
        unsigned char digest[16];
        EXPECT_EQ(md5.make(text, digest), expected);
        EXPECT_EQ(md5.make(text, strlen(text)), expected);
        EXPECT_EQ(base::toHex(std::string(reinterpret_cast<char*>(digest), 16)), expected);
    }
}

TEST(Codecs, Base64) {
    EXPECT_EQ(base64_encode("any+"), "YW55Kw==");
    // Lengths 0 to 19 meet each of the three cases of padding, and encoding must work again after
    // every cleanup.
    for (size_t length = 0; length < 20; ++length) {
        EXPECT_EQ(base64_decode(base64_encode(bytes(length))), bytes(length));
        base64_cleanup();
    }
    // Five characters are no whole groups of four.
    EXPECT_EQ(base64_decode("YW55K"), std::nullopt);
    EXPECT_EQ(base64_decode("====")->size(), 1u);
}

TEST(Codecs, XxteaComesBackOnlyWithItsKey) {
    // The usual example of the published cipher.
    EXPECT_EQ(base64_encode(xxtea_encrypt("Hello World! 你好，中国！", "1234567890")),
              "QncB1C0rHQoZ1eRiPM4dsZtRi9pNrp7sqvX76cFXvrrIHXL6");
    for (size_t length = 1; length < 70; ++length) {
        std::string hidden = xxtea_encrypt(bytes(length), "fourteen bytes");
        // The text is filled up to whole words of four bytes and one word is added: 5 bytes give 8
        // + 4 = 12.
        EXPECT_EQ(hidden.size(), (length + 3) / 4 * 4 + 4);
        // A key counts as 16 bytes: the 14 letters are filled up with zeros, and what follows the
        // sixteenth byte is ignored.
        EXPECT_EQ(xxtea_decrypt(hidden, std::string("fourteen bytes\0\0and more", 24)), bytes(length));
        EXPECT_EQ(xxtea_decrypt(hidden, "another key"), std::nullopt);
    }
    EXPECT_EQ(xxtea_encrypt("", "key"), std::string(4, '\0'));
    // A lone zero word is refused, so an empty text doesn't come back; the loop above therefore
    // starts at 1.
    EXPECT_EQ(xxtea_decrypt(std::string(4, '\0'), "key"), std::nullopt);
}
