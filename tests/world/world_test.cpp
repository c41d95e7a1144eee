// Words that nobody shall read, windows over the game, numbers read aloud.
#include "world/world.h"

#include "base/utf16.h"
#include "config/filter_mgr.h"
#include "config/string_mgr.h"
#include "support/frames.h"
#include "support/game_data.h"
#include "support/stage.h"
#include "widgets/cpp_lua.h"

TEST(World, WordsAreFoundOnceTheListIsRead) {
    GameData data;
    data.write("gamekey.txt", "head|bc||ab|坏人|xyz|xy|q*|");
    World& world = World::getInstance();
    std::string text = "abc";
    // True means that a word was hit, so text is refused until a list exists. World is a
    // singleton, so this holds only while nothing in the process has read a list before.
    EXPECT_TRUE(world.FilterText(text)) << "nothing passes before there is a list";

    world.doReadKeyWords();
    // The list is not ready when doReadKeyWords returns; frames must run until isReadKeyWords
    // turns true.
    ASSERT_TRUE(framesUntil([&] { return world.isReadKeyWords(); }));
    // A hit becomes one star whatever its length. In "abc" the earlier hit "ab" wins although "bc"
    // is listed first, and "xyz" must not end as "*z". The leading entry "head" is no word, the
    // empty entry matches nothing, and case counts.
    const std::tuple<std::string, std::string> cases[] = {
        {"abc", "*c"},    {"head", "head"},  {"AB", "AB"}, {"好坏人坏人好", "好**好"},
        {"人坏", "人坏"}, {"xyz xy", "* *"}, {"qab", "*"}, {"", ""},
    };
    for (const auto& [written, shown] : cases) {
        text = written;
        EXPECT_EQ(world.FilterText(text), written != shown) << written;
        EXPECT_EQ(text, shown);
    }
}

TEST(World, ANewWindowLiesAboveTheOthersAndReplacesItsNamesake) {
    Stage stage;
    World& world = World::getInstance();
    auto open = [&](const char* name) {
        auto* window = engine::Node::create();
        world.AddOtherPopLayer(window, name);
        return window;
    };
    auto* notice = engine::Node::create();
    // Added straight to the scene, so World does not count it as a window and close() must leave
    // it alone.
    stage.scene->addChild(notice, 5001, "notice");
    auto* bag = open("bag");
    auto* shop = open("shop");
    EXPECT_GT(shop->getOrder(), bag->getOrder());
    bag = open("bag");
    EXPECT_GT(bag->getOrder(), shop->getOrder());
    EXPECT_LT(bag->getOrder(), notice->getOrder());
    // The notice, the shop and the second bag; the first bag left when its namesake came.
    EXPECT_EQ(stage.scene->getChildrenCount(), 3u);

    EXPECT_TRUE(world.DoDeleteLayer("bag"));
    EXPECT_FALSE(world.DoDeleteLayer("bag"));
    world.close();
    EXPECT_EQ(stage.scene->getChildrenCount(), 1u) << "only the notice is no window";
}

TEST(World, PicturesHaveTheSizesOfTheList) {
    GameData data;
    // The mixed line ends and the line without commas must not disturb the entries around them.
    data.write("picinfo.txt", "6000100001.png,64,32\r\nbroken\r\n6000100002.png,8,9\n");
    World::getInstance().ParsePngInfo("picinfo.txt");
    EXPECT_EQ(World::getInstance().getPngInfo("6000100001.png"), (engine::Size{64, 32}));
    EXPECT_EQ(World::getInstance().getPngInfo("6000100002.png"), (engine::Size{8, 9}));
    EXPECT_EQ(World::getInstance().getPngInfo("broken"), engine::Size());
}

TEST(StringMgr, NumbersAreReadAloud) {
    // A leading ten drops its 一 (15), but not after a hundred (110). A run of zeros is read as a
    // single 零. From 亿 upwards the count of 亿 is itself read as a number, so 10^12 is 一万 followed
    // by 亿.
    const std::pair<int64_t, std::string> cases[] = {
        {-1, ""},
        {0, "零"},
        {15, "十五"},
        {110, "一百一十"},
        {1005, "一千零五"},
        {10005, "一万零五"},
        {100010, "十万零十"},
        {123456789, "一亿二千三百四十五万六千七百八十九"},
        {100000005, "一亿零五"},
        {1000000000000, "一万亿"},
        {INT64_MAX, "九百二十二亿三千三百七十二万零三百六十八亿五千四百七十七万五千八百零七"},
    };
    for (const auto& [number, words] : cases) {
        EXPECT_EQ(StringMgr::getInstance().GetNumReadWord(number, false), words);
    }
    EXPECT_EQ(StringMgr::getInstance().GetNumReadWord(3000105, true), "三\n百\n\n万\n零\n一\n百\n零\n五");
}

TEST(FilterMgr, NamesHaveNoPunctuationAndALimit) {
    const FilterMgr& filter = FilterMgr::getInstance();
    auto repeated = [](int count) {
        std::string name;
        while (count-- > 0) name += "侠";
        return name;
    };
    // Empty gives -353, too long -352, a forbidden character -354. 侠 takes one unit but three
    // bytes, so 13 of them break only the limit of 12 units, while 34 make 102 bytes and break
    // both.
    const std::tuple<std::string, int, int> cases[] = {
        // as UTF-16 with 12, and as bytes with 100
        {"", -353, -353},           {"Az09", 0, 0},      {repeated(12), 0, 0}, {repeated(13), -352, 0},
        {repeated(34), -352, -352}, {"a b", -354, -354}, {"a_", -354, -354},   {"a\n", -354, -354},
        {"侠，", -354, 0},
    };
    for (const auto& [name, asUnits, asBytes] : cases) {
        std::array<unsigned short, 64> units{};
        Utf8ToUtf16(name.c_str(), units.data(), units.size());
        EXPECT_EQ(filter.IsNameLegal(units.data(), 12), asUnits) << name;
        EXPECT_EQ(filter.IsNameLegal(name, 100), asBytes) << name;
    }

    const FilterMgr::Fragments fragments{"gm"};
    EXPECT_EQ(filter.CheckName("TheGM", 9, 0, &fragments), -351);
    std::string chat = "A GM, a Gm";
    // Without the last flag a hit is only reported; this call comes first because the next one
    // masks the words in place, a star per letter.
    EXPECT_EQ(filter.WordsFilterForChat(chat, &fragments, false), -354);
    EXPECT_EQ(filter.WordsFilterForChat(chat, &fragments, true), 0);
    EXPECT_EQ(chat, "A **, a **");
}

TEST(World, AWindowLiftedOverAllOthersDoesNotLiftTheNext) {
    Stage stage;
    auto *lifted = engine::Node::create(), *next = engine::Node::create();
    World::getInstance().AddOtherPopLayer(lifted, "lifted");
    lifted->setOrder(6000);
    World::getInstance().AddOtherPopLayer(next, "next");
    // The new order is not counted on from 6000, which would give 6001 and put the window above
    // notices such as the one at 5001.
    EXPECT_EQ(next->getOrder(), 1);
}

TEST(World, AClosedWindowIsNoSkillWindowAnyMore) {
    Stage stage;
    CppLua::getInstance().AddSkillLayer(openScriptWindow("Skills"));
    // The window is closed through World, yet the list kept by CppLua must lose it too.
    World::getInstance().DoDeleteLayer("Skills");
    EXPECT_TRUE(CppLua::getInstance().GetSkillLayer().empty());
}
