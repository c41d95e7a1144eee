/*
 * Converts texts between UTF-8 and UTF-16 within given buffer sizes and compares name hashes with
 * known numbers.
 */
#include "base/utf16.h"

#include "base/name_hash.h"

TEST(Utf16, TextsAreConvertedWithinTheirBuffers) {
    unsigned short units[300] = {};
    Utf8ToUtf16("a中😀", units, 300);
    // The emoji lies beyond U+FFFF and takes two units: 1 + 1 + 2.
    EXPECT_EQ(_utf_length(units), 4u);
    char text[16] = "before";
    Utf16ToUtf8(units, text, sizeof(text));
    EXPECT_STREQ(text, "a中😀");
    // Two bytes hold the letter and the final zero. The next character needs three, so it is left
    // out whole.
    Utf16ToUtf8(units, text, 2);
    EXPECT_STREQ(text, "a");
    Utf16ToUtf8(nullptr, text, sizeof(text));
    EXPECT_STREQ(text, "");

    Utf8ToUtf16("broken \xE4\xB8", units, 300);
    // Broken input writes nothing, so the four units from above remain.
    EXPECT_EQ(_utf_length(units), 4u);
    Utf8ToUtf16(std::string(400, 'x').c_str(), units, 300);
    // The last unit is kept for the final zero.
    EXPECT_EQ(_utf_length(units), 299u);
}

TEST(NameHash, KnownValues) {
    // Up to four bytes the result is the bytes themselves, filled with zeros on the right.
    const std::pair<const char*, uint32_t> names[] = {
        {"", 0xFFFFFFFF},     {"a", 0x61000000},     {"abc", 0x61626300},
        {"abcd", 0x61626364}, {"abcde", 0x7BF0FF0E}, {"NET_SIC_get_raid_att", 0x7D0A3F5D}};
    for (auto [name, id] : names) EXPECT_EQ(message_id_crc(name), id) << name;

    const unsigned short two[] = {'a', 'b', 0}, packed[] = {0x6261, 0x6463, 0x2165, 0},
                         zeroLow[] = {0x100, 0};
    EXPECT_EQ(message_id_crc_32(two), 0x61006200u);
    EXPECT_EQ(message_id_crc_32(packed), message_id_crc("abcde!")) << "the bytes of the units, low one first";
    // The low byte of the unit is zero and ends the name at once, as if it were empty.
    EXPECT_EQ(message_id_crc_32(zeroLow), 0xFFFFFFFFu);
}
