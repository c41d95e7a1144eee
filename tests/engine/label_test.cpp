/*
 * Builds labels from bitmap fonts, outline files and system fonts, and checks their measured size
 * against what the stage really shows. The tiny bitmap font makes layouts exact enough to write
 * down pixel by pixel, while real fonts are judged by the amount of ink in a rectangle. Other
 * tests press on what labels share: the textures for letters, the search for a font that has a
 * character, and building on several threads. Broken fonts and texts have to leave existing labels
 * usable.
 */
#include "engine/label.h"

#include <thread>

#include "engine/files.h"
#include "engine/font_folder.h"
#include "support/archives.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

using namespace engine;
using testing::ElementsAre;

namespace {

const char* const outlines = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";  // has no Chinese
const char* const chinese = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";

// A font of two letters, 2 and 1 pixels wide and 3 high, on lines of 4 with the base line 3 below the top.
class BitmapFile {
public:
    // The picture is written as letters.png whatever the list names, so another name gives a font
    // whose picture can't be found. The second argument replaces the line for B, id 66, by other
    // characters.
    explicit BitmapFile(const std::string& picture = "letters.png",
                        const std::string& more =
                            "char id=66 x=2 y=0 width=1 height=3 xoffset=0 yoffset=0 "
                            "xadvance=2 page=0\n") {
        Files& files = Files::getInstance();
        files.write(folder.path() + "letters.png", png({"rrg", "r.g", "rrg"}));
        files.write(name,
                    "info face=\"two letters\" size=-4\n"
                    "common lineHeight=4 base=3 scaleW=3 scaleH=3 pages=1\n"
                    "page id=0 file=\"" +
                        picture +
                        "\"\n"
                        "chars count=2\n"
                        "char id=65   x=0  y=0  width=2  height=3  xoffset=0  yoffset=0  xadvance=3  page=0  "
                        "chnl=15\n" +
                        more + "kerning first=66 second=65 amount=-1\n");
    }

    TemporaryFolder folder;
    // Must stay below the folder, whose path it is built from.
    std::string name = folder.path() + "letters.fnt";
};

// With the anchor in the corner, the label's content fills the screen from x and y, so expected
// rows can be compared directly.
Label* addLabel(Stage& stage, Label* label, float x = 0, float y = 0) {
    label->setAnchorPoint({0, 0});
    label->setPosition(x, y);
    stage.scene->addChild(label);
    return label;
}

// The sum of a channel in a rectangle of the screen.
int ink(const Stage& stage, int x, int y, int width, int height, uint8_t Color4::*channel = &Color4::r) {
    // A fully lit pixel adds 255, so a check against 20 * 255 asks for the light of twenty full
    // pixels.
    int sum = 0;
    for (int row = y; row < y + height; ++row) {
        for (int column = x; column < x + width; ++column) sum += stage.pixel(column, row).*channel;
    }
    return sum;
}

}  // namespace

TEST(Label, ShowsAndMeasuresABitmapFont) {
    Stage stage(16, 8);
    BitmapFile file;
    Label* label = addLabel(stage, Label::createWithBitmapFont("ABA", file.name));
    // A advances by 3 and B by 2, and an A after a B moves back by 1: 3 + 2 - 1 + 3 is 7. One line
    // is 4 high.
    EXPECT_EQ(label->getContentSize(), Size(7, 4));
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 8, 4), ElementsAre("rr.grr..", "r..gr...", "rr.grr..", "........"));

    label->setString("BA\nB");
    EXPECT_EQ(label->getContentSize(), Size(4, 8));
    // The lines are 2 - 1 + 3 = 4 and 2 wide, so the lone B moves right by 2.
    label->setAlignment(Label::Horizontal::right, Label::Vertical::top);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 4, 8),
                ElementsAre("grr.", "gr..", "grr.", "....", "..g.", "..g.", "..g.", "...."));

    // Twice the font's own size of 4, so both sides double.
    label->setFontSize(8);
    EXPECT_EQ(label->getContentSize(), Size(8, 16));
    label->setFontSize(0);
    EXPECT_EQ(label->getContentSize(), Size(0, 0));
    stage.frame();
    EXPECT_EQ(ink(stage, 0, 0, 16, 8), 0);
    // A line break is no character that the font would need.
    EXPECT_TRUE(label->hasCharacters("AB\nA"));
    EXPECT_FALSE(label->hasCharacters("ABC"));
}

TEST(Label, WrapsAndAlignsInItsBox) {
    Stage stage(16, 16);
    BitmapFile file("letters.png",
                    "char id=66 x=2 y=0 width=1 height=3 xoffset=0 yoffset=0 xadvance=2 page=0\n"
                    "char id=32 xadvance=2\n");
    Label* label = addLabel(stage, Label::createWithBitmapFont("", file.name));
    struct Case {
        std::string text;
        float width;
        Size size;
    };
    // A takes 3 and a space 2, so "A A" is 8 wide and no longer fits into 7. "A AAA" then becomes
    // A, AA and A: three lines of 4. A break at the end of the text still opens a line, which
    // gives the last case four lines, 16 high.
    const Case cases[] = {
        {"", 0, {0, 0}},          {"", 9, {9, 0}},
        {"A A", 0, {8, 4}},       {"A ", 0, {5, 4}},   // spaces count where no line is broken
        {"A A", 8, {8, 4}},       {"A A", 7, {7, 8}},  // after a space
        {"A AAA", 7, {7, 12}},                         // a word too long for any line breaks where it must
        {"AA", 1, {1, 8}},                             // a letter too wide stands alone
        {"A\n\nA\n", 9, {9, 16}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.text);
        // A height of 0 leaves the height to the number of lines, while the width stays that of
        // the box.
        label->setBox({test.width, 0});
        label->setString(test.text);
        EXPECT_EQ(label->getContentSize(), test.size);
    }

    label->setString("A B");
    // "A B" is 7 wide and breaks in two. The lines are 8 high together, which leaves 2 empty rows
    // above and 2 below. A is moved by (5 - 3) / 2 = 1, and the 1.5 for B also ends in column 1.
    label->setBox({5, 12});
    label->setAlignment(Label::Horizontal::center, Label::Vertical::center);
    EXPECT_EQ(label->getContentSize(), Size(5, 12));
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 5, 12), ElementsAre(".....", ".....", ".rr..", ".r...", ".rr..", ".....",
                                                       ".g...", ".g...", ".g...", ".....", ".....", "....."));
    label->setAlignment(Label::Horizontal::right, Label::Vertical::bottom);
    // Two lines of 6 fill the box of 12. Each has 2 rows more than the font's 4, so the letters
    // start one row below the top of their line.
    label->setLineHeight(6);  // the letters stand in the middle of their lines
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 5, 12), ElementsAre(".....", "..rr.", "..r..", "..rr.", ".....", ".....",
                                                       ".....", "...g.", "...g.", "...g.", ".....", "....."));
}

TEST(Label, ShowsChineseWithAShadowInEveryFont) {
    Stage stage(64, 64);
    BitmapFile file;
    // Only the first label's font has the character itself. The other two have to borrow it from
    // another font.
    Ref<Label> labels[] = {Label::create("钱", 20), Label::createWithFontFile("钱", outlines, 20),
                           Label::createWithBitmapFont("钱", file.name)};
    labels[2]->setFontSize(20);
    EXPECT_TRUE(labels[0]->hasCharacters("钱A"));
    // Asks about the label's own font and not the ones it borrows from, or this would be true as
    // well.
    EXPECT_FALSE(labels[1]->hasCharacters("钱A"));
    for (Label* label : labels) {
        // Beside letters of a picture they are as large as its lines have room for.
        EXPECT_EQ(label->getContentSize().width, label == labels[2] ? 17 : 20);
        EXPECT_GE(label->getContentSize().height, 20);
        addLabel(stage, label, 20, 20);
        label->setColor({255, 0, 0});
        stage.frame();
        int text = ink(stage, 20, 20, 20, 24);
        EXPECT_GT(text, 20 * 255);
        // Equal sums mean that nothing was drawn outside the label's rectangle.
        EXPECT_EQ(ink(stage, 0, 0, 64, 64), text);
        EXPECT_EQ(ink(stage, 0, 0, 64, 64, &Color4::g), 0);

        // The shadow is a copy, moved, with its own colour.
        label->setShadow({0, 255, 0, 255}, {0, -20});
        stage.frame();
        EXPECT_EQ(ink(stage, 0, 0, 64, 64), text);
        EXPECT_EQ(ink(stage, 20, 0, 20, 24, &Color4::g), text);
        label->removeShadow();
        label->setOpacity(128);
        stage.frame();
        // 128 of 255 is about half. The two percent allow for rounding in each pixel.
        EXPECT_NEAR(ink(stage, 20, 20, 20, 24), text / 2, text / 50);
        EXPECT_EQ(ink(stage, 0, 0, 64, 64, &Color4::g), 0);
        // The array still holds the label, and the next one needs an empty screen for its sums.
        label->removeFromParent();
    }
}

// The font for Chinese lacks some pictures, though not the places for them.
TEST(Label, ALetterWithoutInkComesFromTheNextFont) {
    Stage stage(32, 32);
    Label* label = addLabel(stage, Label::create("", 20));
    const auto inkOf = [&](const char* text) {
        label->setString(text);
        stage.frame();
        return ink(stage, 0, 0, 32, 32);
    };
    // The empty name keeps the font that the label was created with. The second round sets the
    // font with the gaps directly.
    for (const char* file : {"", chinese}) {
        ASSERT_TRUE(!*file || label->setFontFile(file));
        for (const char* letter : {"Ⅴ", "Ⅹ", "℃", "ǎ"}) EXPECT_GT(inkOf(letter), 255) << letter << file;
        // Characters that are meant to be blank must not be taken for such gaps: they show nothing
        // but still take room.
        for (const char* blank : {" ", "\u3000", "\u00a0", "\u2800", "\u3164", "\uffa0"}) {
            EXPECT_EQ(inkOf(blank), 0);
            EXPECT_GT(label->getContentSize().width, 0);
        }
    }
}

TEST(Label, StaysWhenTheSharedTexturesOverflow) {
    Stage stage(64, 32);
    Label* label = addLabel(stage, Label::create("钱A", 24));
    stage.frame();
    auto before = View::getInstance().readPixels();
    EXPECT_GT(ink(stage, 0, 0, 64, 32), 0);
    Ref<Label> others = Label::create("", 128);
    // At size 128 these 2000 characters would cover about 33 million pixels if each filled its
    // square, far more than the label on the stage needs.
    for (char32_t character = 0x4e00; character < 0x4e00 + 2000; ++character) {
        // Puts the character together as three bytes of UTF-8, which holds for the whole range
        // used here: 0x4e00 becomes e4 b8 80.
        others->measure({char(0xe0 | character >> 12), char(0x80 | (character >> 6 & 0x3f)),
                         char(0x80 | (character & 0x3f))});
    }
    // The picture has to be right in the first frame after the overflow, not only once things have
    // settled.
    for (int i = 0; i < 3; ++i) {
        stage.frame();
        EXPECT_EQ(View::getInstance().readPixels(), before);
    }
    EXPECT_EQ(label->getContentSize(), label->measure("钱A"));
}

TEST(Label, IsBuiltOnAnyThread) {
    Stage stage(64, 32);
    // Created at full size, because each thread keeps a reference to its element and a growing
    // vector would move them.
    std::vector<Ref<Label>> labels(8);
    std::vector<std::thread> threads;
    for (Ref<Label>& label : labels) {
        // Takes over the reference that create leaves, so the count is 1 once the thread has
        // ended.
        threads.emplace_back([&label] { label = Ref<Label>::adopt(Label::create("钱袋", 16)); });
    }
    // Meanwhile this thread builds and draws labels too, so both sides use the shared fonts and
    // textures at once.
    for (int i = 0; i < 8; ++i) {
        addLabel(stage, Label::create("钱" + std::to_string(i), 16));
        stage.frame();
    }
    for (std::thread& thread : threads) thread.join();
    // Takes away this thread's labels, so the ink below can only come from those built on the
    // others.
    stage.scene->removeAllChildren();
    for (Label* label : labels) {
        EXPECT_EQ(label->getContentSize().width, 32);
        EXPECT_EQ(label->getReferenceCount(), 1);
        addLabel(stage, label);
    }
    stage.frame();
    EXPECT_GT(ink(stage, 0, 0, 32, 20), 0);
}

TEST(Label, WithoutFontconfigTheFontsComeFromAFolderOrThePackage) {
    TemporaryFolder folder, fonts;
    const Files& files = Files::getInstance();
    files.write(folder.path() + "fonts.conf", "<fontconfig/>");
    // An empty configuration gives fontconfig no fonts to offer. It has to be set before this test
    // asks for the first font, and it stays set for the rest of the process.
    setenv("FONTCONFIG_FILE", (folder.path() + "fonts.conf").c_str(), 1);
    installPackage(folder.path(), {{"own.ttf", files.readText(outlines)}});
    // The two fonts differ in the width of their letters, and each has characters that the other lacks.
    std::filesystem::create_symlink(outlines, fonts.path() + "AnyOther.ttf");
    std::filesystem::create_symlink(chinese, fonts.path() + "DroidSansFallback.ttf");
    // A font that can't be read has to be passed over, with the search going on to the other
    // files.
    files.write(fonts.path() + "NotoSansCJK-Regular.ttc", "broken");
    setFontFolder(fonts.path());

    Stage stage;
    Label* own = Label::createWithFontFile("mmmm", "own.ttf", 20);
    ASSERT_TRUE(own);
    // The packaged font has the wider letters, so the difference proves that it was used and not
    // the folder's default.
    EXPECT_GT(own->getContentSize().width, Label::create("mmmm", 20)->getContentSize().width);
    Label* label = addLabel(stage, Label::create("钱", 20));
    for (const char* name : {"", "Arial"}) {
        label->setSystemFont(name);
        stage.frame();
        EXPECT_EQ(label->getContentSize().width, 20);
        EXPECT_GT(ink(stage, 0, 0, 20, 24), 20 * 255);
        // The Chinese character is in one font and the Hebrew letter in the other, so this holds
        // only if both are searched. Arial is in neither place and has to end with the same fonts.
        EXPECT_TRUE(label->hasCharacters("钱A\u05d0"));
    }
}

TEST(Label, TakesBrokenFontsAndTextsWithoutHarm) {
    Stage stage(32, 32);
    // In turn: a good font, a picture outside the folder, a picture that doesn't exist, a letter
    // reaching past the 3 pixels of the picture, and a letter on page 7 where only page 0 exists.
    BitmapFile good, elsewhere("../letters.png"), without("none.png"),
        outside("letters.png", "char id=67 x=2 y=0 width=9 height=3 xadvance=2 page=0\n"),
        noPage("letters.png", "char id=67 x=0 y=0 width=1 height=3 xadvance=2 page=7\n");
    std::string text = good.folder.path() + "text.ttf";
    Files::getInstance().write(text, "not a font");
    for (const std::string& name :
         {elsewhere.name, without.name, outside.name, noPage.name, text, std::string("none")}) {
        SCOPED_TRACE(name);
        testing::internal::CaptureStderr();
        EXPECT_EQ(Label::createWithBitmapFont("A", name), nullptr);
        std::string logged = testing::internal::GetCapturedStderr();
        // One refusal, one line in the log. The capture ends before the next call, so what that
        // one logs isn't counted.
        EXPECT_EQ(std::count(logged.begin(), logged.end(), '\n'), 1) << logged;
        // None of these files is an outline font either, so the other way of loading has to refuse
        // them too.
        EXPECT_EQ(Label::createWithFontFile("A", name, 20), nullptr);
    }
    // A label keeps the font it has.
    Label* label = addLabel(stage, Label::createWithBitmapFont("A", good.name));
    EXPECT_FALSE(label->setBitmapFont("none"));
    EXPECT_FALSE(label->setFontFile(text));
    EXPECT_EQ(label->getContentSize(), Size(3, 4));
    // Bytes that are no character, and characters without a shape, take no room.
    label->setString(
        "\xff"
        "A\xe4\xb8"
        "A\xf3\xb0\x80\x80\xe4");
    // Only the two A's count, at 3 each. The stray byte, the two sequences that break off and the
    // private character add nothing, and reading goes on after each.
    EXPECT_EQ(label->getContentSize(), Size(6, 4));
    // Others that no font has are seen to be there.
    label->setString("A\u0378");
    // U+0378 is not assigned. It has to be as wide as U+FFFD, the usual sign for an unknown
    // character.
    const Size withUnknown = label->getContentSize();
    label->setString("A\uFFFD");
    EXPECT_EQ(label->getContentSize(), withUnknown);
    EXPECT_GT(withUnknown.width, 3);
    // Drawing has to cope with such a text as well as measuring does.
    stage.frame();
}
