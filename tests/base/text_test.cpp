/*
 * Feeds fixed inputs to the string helpers and compares the results: cutting, replacing,
 * splitting, number formatting, cleaning of player text and conversion between character sets.
 * Most helpers depend on their arguments alone. base::plainName is different, since it remembers
 * which shown form it gave to which name, and base::serverName reads that back. An earlier call
 * can therefore change what a later one returns, so some checks compare only the start of a result
 * or look for the replacement mark in it.
 */
#include "base/text.h"

#include <gmock/gmock.h>

#include "base/day_time.h"
#include "base/player_text.h"

using Texts = std::vector<std::string>;

TEST(Text, Cutting) {
    std::string text = "  a b  ";
    EXPECT_EQ(trim_left_right(text), "a b");
    // The assignment inside the argument yields the variable itself, so the helper works on a
    // named string with fresh content and not on a temporary.
    EXPECT_EQ(trim_left(text = "   "), "");
    EXPECT_EQ(trim_left(text = "\t a"), "\t a");
    EXPECT_EQ(DayTime::trimRight(text = "a;, ", " ;,"), "a");

    // A tag runs from an opening bracket to the next closing one. A closing bracket that comes
    // first ends the search: in the last pair the b tag is removed, then the stray bracket after c
    // keeps the e tag in the text.
    const std::pair<const char*, const char*> tagged[] = {
        {"a<b>c<d>e", "ace"}, {"x>y<z>w", "x>y<z>w"}, {"a<b", "a<b"}, {"<x>", ""}, {"a<b>c>d<e>", "ac>d<e>"}};
    for (const auto& [with, without] : tagged) EXPECT_EQ(trim_remove_xml(with), without);
    // The speaker is what stands before an ASCII or a full-width colon. A colon in first place
    // names nobody, so the line stays whole.
    const std::pair<const char*, const char*> lines[] = {
        {"name: hello", "name"}, {":abc", ":abc"}, {"nick：hi", "nick"}, {"plain", "plain"}};
    for (const auto& [line, speaker] : lines) EXPECT_EQ(trim_left_main(line), speaker);

    // The limit counts characters, not bytes. Five characters with a limit of 3 are cut and get
    // dots, a limit of 5 just fits, and 0 means no limit.
    EXPECT_EQ(GetWordsCut("你好世界啊", 3), "你好世...");
    EXPECT_EQ(GetWordsCut("你好世界啊", 5), "你好世界啊");
    EXPECT_EQ(GetWordsCut("你好", 0), "你好");
}

TEST(Text, Replacing) {
    EXPECT_EQ(replaceStr("get ** gold", "**", "5"), "get 5 gold");
    // The placeholder needn't occur in full: a single star is replaced although three were given.
    // A placeholder at the very start, or none at all, gives an empty string, as the next two
    // lines show.
    EXPECT_EQ(replaceStr("gold *", "***", "5"), "gold 5");
    EXPECT_EQ(replaceStr("**gold", "**", "5"), "");
    EXPECT_EQ(replaceStr("gold", "**", "5"), "");
    std::string text = "///";
    replace_str(text, "//", "/");
    // One pass without looking back: the first two slashes become one, the third stays, and the
    // new pair isn't replaced again.
    EXPECT_EQ(text, "//");
    replace_str(text, "/", "");
    // An empty replacement leaves the text as it is.
    EXPECT_EQ(text, "//");
    EXPECT_EQ(DayTime::replaceAll(text = "aaa", "a", "aa"), "aaaaaa");
}

TEST(Text, Splitting) {
    // An empty piece counts before and between separators but not after the last one, so "a,,b,"
    // gives three pieces and "," gives one.
    const std::pair<const char*, Texts> cases[] = {
        {"a,,b,", {"a", "", "b"}}, {",a", {"", "a"}}, {"", {}}, {"a", {"a"}}, {",", {""}}};
    // The old content shows that a call replaces the list and doesn't add to it.
    Texts pieces{"old"};
    for (const auto& [text, expected] : cases) {
        SplitString(text, pieces, ",");
        EXPECT_EQ(pieces, expected) << text;
    }
    SplitStringInVector("a你𝄞", pieces);
    EXPECT_EQ(pieces, (Texts{"a", "你", "𝄞"}));
    // Semicolon and blank each separate on their own. Cutting there gives "", "b", "c", "" and "",
    // which are the five returned, while the last piece stored is "c".
    EXPECT_EQ(DayTime::stringSplit(";b c;;", "; ", pieces), 5);
    EXPECT_EQ(pieces.back(), "c");
}

TEST(Text, Numbers) {
    EXPECT_FLOAT_EQ(Get100_Percent(50, 200), 25);
    EXPECT_FLOAT_EQ(Get100_Percent(-5, 200), 0);
    EXPECT_FLOAT_EQ(Get100_Percent(300, 200), 100);
    // Large values are scaled down before dividing: 61035 is 1000000000 / 16384 in whole numbers,
    // and the value stays 1 where scaling would make it 0.
    EXPECT_FLOAT_EQ(Get100_Percent(1, 1000000000), 100.0f / 61035);
    EXPECT_FLOAT_EQ(Get100_Percent(5, 0), 100);
    // A second number of -1 means that there is no upper end. Beyond 100000 in either direction
    // the rest is a percentage in hundredths, cut to whole: 100550 leaves 550, shown as 5%.
    // Exactly -100000 is still a plain number.
    const std::tuple<int, int, const char*> ranges[] = {{5, -1, "5"},
                                                        {5, 9, "5-9"},
                                                        {-100000, -1, "-100000"},
                                                        {100550, -1, "5%"},
                                                        {-100550, 101000, "-5%-10%"}};
    for (const auto& [a, b, expected] : ranges) {
        std::string text;
        GetNumString(text, a, b);
        EXPECT_EQ(text, expected);
    }
}

TEST(Text, OfPlayersKeepsOnlyValidCharacters) {
    // These lie on the edges of the valid ranges, on both sides of the surrogates and at the last
    // code point.
    for (const std::string valid : {"\u0800", "\uD7FF", "\uE000", "\U00010000", "\U0010FFFF"})
        EXPECT_EQ(base::plainText(valid), valid);
    // Overlong forms, surrogates, a value above U+10FFFF and a sequence that breaks off. The last
    // one is followed by a character that starts with the same two bytes, which must survive
    // whole.
    for (const std::string broken : {"\xC0\xBC", "\xE0\x80\xBC", "\xE0\x9F\xBF", "\xED\xA0\x80",
                                     "\xED\xBF\xBF", "\xF0\x8F\xBF\xBF", "\xF4\x90\x80\x80", "\xE9\x9D"}) {
        EXPECT_EQ(base::plainText("a" + broken + "青"), "a青") << testing::PrintToString(broken);
    }
}

TEST(Text, ANameShowsThatItHidesSomething) {
    using namespace std::string_literals;
    for (const std::string& hidden :
         {"\n"s, "\x1B"s, "\x7F"s, "\xFF"s, "\u0085"s, "\u00A0"s, "\u00AD"s, "\u200B"s, "\u200D"s, "\u202E"s,
          "\u2060"s, "\uE000"s, "\uFE0F"s, "\uFEFF"s, "\U000E0041"s, "\U00100000"s}) {
        SCOPED_TRACE(testing::PrintToString(hidden));
        // More marks may follow the first, because an earlier round has already used the shorter
        // form for another name.
        EXPECT_THAT(base::plainName("Bo" + hidden + "b"), testing::StartsWith("Bo\uFFFDb"));
        EXPECT_THAT(base::plainName(hidden), testing::StartsWith("\uFFFD"));
    }
    for (const std::string name : {"Bob", "青岚", "É b", "\U0001F600", "\uD7FF"}) {
        // Zero bytes at the end are mere padding and vanish, but text behind them is hidden
        // content and earns a mark.
        EXPECT_EQ(base::plainName(name + "\0\0"s), name);
        EXPECT_EQ(base::plainName(name + "\0\0more"s), name + "\uFFFD");
    }
    // What shapes its neighbours hides nothing: marks and joiners in a picture, and a blank between words.
    for (const std::string name :
         {"⚔\uFE0F天下", "❤\uFE0E", "\U0001F336\uFE0F", "7\uFE0F\u20E3", "8\u20E3", "❤\uFE0F\u200D\U0001F525",
          "\U0001F468\u200D⚕", "龙\u3164傲天", "⚔\uFE0F\u3164龙\uFFA0傲天"})
        EXPECT_EQ(base::plainName(name), name);
    // The same characters in places where they shape nothing: after ordinary text, doubled, or at
    // the edge of a name.
    for (const std::string name :
         {"天\uFE0F", "1\uFE0F", "★\uFE0F", "\uFE0F⚔", "⚔\uFE0F\uFE0F", "❤\u200D", "\u200D❤", "天\u200D❤",
          "❤\u200D天", "❤\u200D\u200D❤", "\u3164龙", "龙\u3164", "龙\u3164\u3164天", "龙 \u3164天", "\u3164"})
        EXPECT_THAT(base::plainName(name), testing::HasSubstr("\uFFFD")) << name;
}

TEST(Text, EachNameLooksDifferentAndLeadsBack) {
    using namespace std::string_literals;
    const std::string longest(32, 'a');
    // The order matters, since a name gets one more mark for each form that is already taken.
    // "Bob" with byte 1 takes one mark, so byte 2 gets two. Forms that merely look alike count as
    // taken too: the blank in the dragon name resembles the filler before it. Names longer than 32
    // letters are cut and marked.
    const std::pair<std::string, std::string> names[] = {
        {"Bob\x01", "Bob\uFFFD"},
        {"Bob\x02", "Bob\uFFFD\uFFFD"},
        {"Bob\0x"s, "Bob\uFFFD\uFFFD\uFFFD"},
        {"Bob", "Bob"},
        {"<天下>", "‹天下›"},
        {"＜天下＞", "＜天下＞"},
        {longest, longest},
        {longest + "b", longest + "\uFFFD"},
        {"a;b|c", "a\uFFFDb\uFFFDc"},
        {"龙\u3164傲天", "龙\u3164傲天"},
        {"龙 傲天", "龙 傲天\uFFFD"},
        {"龙\u2800傲天", "龙\u2800傲天\uFFFD\uFFFD"},
        {"龙傲天", "龙傲天"},
        {"❤龙", "❤龙"},
        {"❤\uFE0F龙", "❤\uFE0F龙\uFFFD"},
    };
    for (const auto& [name, shown] : names) EXPECT_EQ(base::plainName(name), shown);
    // A second round, after all names are known: each form leads back to its own name, and neither
    // the name nor its form changes when shown again.
    for (const auto& [name, shown] : names) {
        EXPECT_EQ(base::serverName(shown), name);
        EXPECT_EQ(base::plainName(name), shown);
        EXPECT_EQ(base::plainName(shown), shown);
    }
    // The names differ only behind the zero byte. "Ann" takes 3 bytes and a mark 3 more, so fewer
    // than 40 bytes allow at most 12 marks, however many such names come.
    for (int i = 0; i < 1000; ++i)
        EXPECT_LT(base::plainName("Ann\0"s + std::to_string(i)).size(), 40u) << "leftovers behind a name";
}

TEST(Text, CharacterSets) {
    const std::pair<std::string, bool> bytes[] = {{"\xE4\xB8\xAD", true}, {"\xE4\xB8", false},
                                                  {"\x80", false},        {"a\xE4z", false},
                                                  {"\xFE", false},        {"", true}};
    for (const auto& [text, valid] : bytes) EXPECT_EQ(utf8_check(text.data(), text.size()), valid);
    EXPECT_EQ(UTF8ToGBK("a中"), "a\xD6\xD0");
    // One broken sequence voids the whole result, including the valid letter before it.
    EXPECT_EQ(UTF8ToGBK("a\xE4"), "");
    const char16_t name[] = u"中a";
    EXPECT_EQ(convertName(reinterpret_cast<const unsigned short*>(name)), "中a");
    EXPECT_EQ(convertName(nullptr), "");
    // Blank, hash sign and non-ASCII bytes are escaped with lowercase digits, while the characters
    // that structure an address pass unchanged.
    EXPECT_EQ(DayTime::urlEncode("a b#c中&=/~"), "a%20b%23c%e4%b8%ad&=/~");
}
