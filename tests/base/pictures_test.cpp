/*
 * Checks how picture keys turn into ids, how an atlas is looked for, and how colours and blend
 * numbers are converted. Odd input gets a fallback value in these helpers, not an error.
 */
#include "base/pictures.h"

#include "engine/files.h"
#include "support/temporary_folder.h"

TEST(Pictures, KeysBecomeIds) {
    // An id has ten digits: shorter numbers are filled up with zeros, and a leading 1 before ten
    // digits marks a nine-part picture. An empty key, "0" and "90" give the default id, and twelve
    // digits pass unchanged.
    const std::tuple<const char*, const char*, bool> keys[] = {
        {"", "6000100143", false},
        {"0", "6000100143", false},
        {"90", "6000100143", true},
        {"16000100144", "6000100144", true},
        {"123", "0000000123", false},
        {"6000100144", "6000100144", false},
        {"600010014412", "600010014412", false},
    };
    for (const auto& [key, expected, ninePart] : keys) {
        std::string id;
        // Starts as the opposite of what is expected, so a flag left unset fails.
        bool flag = !ninePart;
        GetPicID(key, id, flag);
        EXPECT_EQ(id, expected) << key;
        EXPECT_EQ(flag, ninePart) << key;
    }
    EXPECT_EQ(getZPKImageName("6000100143", 2), "6000100145");
    // An offset of 0 returns even a key that is no number; otherwise such a key counts as 0.
    EXPECT_EQ(getNextImageName("x", 0), "x");
    EXPECT_EQ(getNextImageName("x", 1), "1");
}

TEST(Pictures, AnAtlasIsThereOrNot) {
    TemporaryFolder folder;
    engine::Files::getInstance().setPackagedPath(folder.path());
    EXPECT_FALSE(IsPicListExist("6000100143"));
    engine::Files::getInstance().makeDirectories(folder.path() + "rawImg");
    // Only the existence counts, as "x" is no valid list. The earlier "no" is not remembered.
    engine::Files::getInstance().write(folder.path() + "rawImg/60001.plist", "x");
    EXPECT_TRUE(IsPicListExist("6000100143"));
    EXPECT_FALSE(IsPicListExist("600010014"));
}

TEST(Pictures, Colours) {
    // Without '#', or with a digit too many, the result is black.
    const std::pair<const char*, int> texts[] = {
        {"#FF8000", 0xFF8000}, {"#00ff00", 0x00FF00}, {"00ff00", 0}, {"#0000000", 0}};
    for (const auto& [text, value] : texts) {
        EXPECT_EQ(ChangeColorFormat(text), value);
        EXPECT_EQ(ChangeColorToDWORD(ChangeDwordToColor(value)), value);
    }
    EXPECT_EQ(ChangeDwordToColor(0x010203), (engine::Color3{1, 2, 3}));
    // Zero and negative numbers give an empty text, so "FF" is all that is left.
    EXPECT_EQ(Change10To16(255) + Change10To16(0) + Change10To16(-1), "FF");
    // A distance of 0.008 is still the same hue, one of 0.010 is not.
    EXPECT_TRUE(SameHueValue(0.501f, 0.509f));
    EXPECT_FALSE(SameHueValue(0.501f, 0.511f));
    // Numbers start at 1 for GL_ZERO and 2 for GL_ONE; 3 to 11 then run from 0x300 to 0x308.
    // Beyond that, 0 is returned.
    const std::pair<int, unsigned> blends[] = {{1, 0}, {2, 1}, {3, 0x300}, {11, 0x308}, {12, 0}};
    for (const auto& [number, constant] : blends) EXPECT_EQ(getGLDefine(number), constant);
}
