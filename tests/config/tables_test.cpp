// The configuration tables, read from real files.
#include "config/tables.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "config/text_loader.h"
#include "engine/files.h"
#include "support/places.h"
#include "support/temporary_folder.h"

using namespace ConfigTable;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Game data in a folder of its own. Packaged files stand in "packaged/", updated ones in "upd/".
class TablesTest : public testing::Test {
protected:
    // The names are appended to the folder's path directly, here as in write(), so both arrive at
    // the same places.
    TablesTest() {
        m_files.setWritablePath(m_folder.path());
        m_files.setPackagedPath(m_folder.path() + "packaged");
        m_files.addSearchPath(m_folder.path() + "upd", true);
    }

    // The tables are looked for in "xml" under a search path, so for the place "upd" a file goes
    // to "upd/xml/". The folders have to be there before the file can be written.
    void write(const std::string& place, const std::string& name, const std::string& text) {
        m_files.makeDirectories(m_folder.path() + place + "/xml");
        m_files.write(m_folder.path() + place + "/xml/" + name, text);
    }

    // Every table with one row, whose first column is `key`.
    void writeAll(const std::string& place, int key) {
// tables.def is included with TABLE defined as a write, so it yields one call for each table it
// lists. NAME gives both the file and the instance: for Shop and the key 1 it writes Shop.xml with
// one row, whose first column, taken from ShopConfig, is "1".
#define TABLE(NAME, ...)                                                                  \
    write(place, #NAME ".xml",                                                            \
          "<root><content " + NAME##Config::s_kInstance.columns().begin()->name + "=\"" + \
              std::to_string(key) + "\"/></root>");
// Only the first column is filled, so a table of two keys needs nothing of its own here.
#define TWO_KEY_TABLE TABLE
#include "config/tables.def"
    }

    // Load() adds to the rows a table already has, and the tables are shared instances. Tests that
    // count rows therefore rely on a table that is empty when they begin.
    bool load(config::AnyTable& table, const std::string& text) {
        write("packaged", table.file(), text);
        return table.Load(m_loader, false);
    }

    TemporaryFolder m_folder;
    // This is the one instance which the tables read through as well, so the paths set in the
    // constructor hold for them too.
    engine::Files& m_files = engine::Files::getInstance();
    TextLoader m_loader;
};

// One text holds the odd forms an attribute can take. Numbers are read as far as they are decimal
// digits, and what can't be read becomes a default instead of making the load fail.
TEST_F(TablesTest, RowsHoldWhatTheirAttributesSay) {
    auto& items = PackageDataConfig::s_kInstance;
    ASSERT_TRUE(load(items, R"(<?xml version="1.0" encoding="UTF-8"?>
        <root>
            <comment TypeId="9"/>
            <content TypeId="5" Name="剑 &lt;旧&gt;" CD=" -3" price="12abc" uselv="abc" level="0x10" period=""
                     vocation="4294967295"
                     color="{300,128,0}" strokecolor="red" unknown="7"/>
            <other price="8" Name="" TypeId="6"/>
            <content TypeId="5" Name="刀"/>
        </root>)"));

    // The two content elements and the one called other are rows, whatever their names, but the
    // comment element isn't, which is why Get(9) finds nothing. Both rows with the key 5 are kept.
    ASSERT_EQ(items.rows().size(), 3u);
    const PackageData& first = items.rows()[0];
    EXPECT_EQ(first.Name, "剑 <旧>");
    EXPECT_EQ(first.CD, -3);
    EXPECT_EQ(first.price, 12);
    EXPECT_EQ(first.uselv, 0);
    // Reading stops at the x of "0x10", so only the leading 0 counts.
    EXPECT_EQ(first.level, 0);
    EXPECT_EQ(first.period, 0);
    // 4294967295 is 2^32 - 1, whose 32 bits are those of -1 in a signed number.
    EXPECT_EQ(first.vocation, -1);
    // The row has no such attribute. A missing number is 0 and a missing text is empty.
    EXPECT_EQ(first.StackNumber, 0);
    EXPECT_EQ(first.Icon, "");
    // Each part keeps its lowest eight bits: 300 - 256 = 44.
    EXPECT_EQ(first.color, (engine::Color3{44, 128, 0}));
    // A color that can't be read becomes white, not black.
    EXPECT_EQ(first.strokecolor, (engine::Color3{255, 255, 255}));
    EXPECT_EQ(items.Get(6)->price, 8);
    EXPECT_EQ(items.Get(5)->Name, "刀") << "the last row of a key is found";
    EXPECT_EQ(items.Get(9), nullptr);

    load(EquipDataConfig::s_kInstance,
         R"(<root><content typeId="1" ZAtcMin="5000000000" Life="-12x"/></root>)");
    // The value is beyond 32 bits, so this column needs a wider type than the vocation above,
    // which wraps.
    EXPECT_EQ(EquipDataConfig::s_kInstance.Get(1)->ZAtcMin, 5000000000);
    EXPECT_EQ(EquipDataConfig::s_kInstance.Get(1)->Life, -12);

    load(EquipSuitDataConfig::s_kInstance,
         R"(<root><content SuitID="1" SuitNeedCount_1="2" SuitAttriValue_20="9"/></root>)");
    // Numbered columns fill an array. They count from 1 and the array from 0, so _1 goes to [0]
    // and _20 to [19].
    EXPECT_EQ(EquipSuitDataConfig::s_kInstance.Get(1)->SuitNeedCount_[0], 2);
    EXPECT_EQ(EquipSuitDataConfig::s_kInstance.Get(1)->SuitAttriValue_[19], 9);

    load(GlobalVariableConfig::s_kInstance, R"(<root><content key="run_speed" value="60"/></root>)");
    EXPECT_EQ(GlobalVariableConfig::s_kInstance.Get("run_speed")->value, 60);
}

// All three rows stay in rows(), but the two that share 3 and "aura" have one place in the index,
// and the later one takes it.
TEST_F(TablesTest, RowsOfTwoKeysAreFoundByBothOrByTheFirst) {
    auto& effects = RoleEffectConfig::s_kInstance;
    ASSERT_TRUE(load(effects, R"(<effects>
            <e key="3" id="aura" name="1"/>
            <e key="3" id="aura" name="2"/>
            <e key="4" id="aura" name="3"/>
        </effects>)"));
    EXPECT_EQ(effects.rows().size(), 3u);
    EXPECT_EQ(effects.Get(3, "aura")->name, "2");
    EXPECT_EQ(effects.Get(3, "glow"), nullptr);
    EXPECT_EQ(effects.Get(5, "aura"), nullptr);
    // Get() with the first key alone gives the group of that key. It has one entry here, as the
    // second "aura" replaced the first.
    EXPECT_EQ(effects.Get(3)->size(), 1u);
    EXPECT_EQ(effects.Get(5), nullptr);
}

TEST_F(TablesTest, ReadingAgainChangesKnownRowsInPlace) {
    auto& shops = ShopConfig::s_kInstance;
    load(shops, R"(<root><content shopid="1" name="old" bind="1"/><content shopid="2" name="kept"/></root>)");
    // Taken before the table is read again, to see that the row keeps its address and that
    // pointers to it stay good.
    const Shop* first = shops.Get(1);

    write("packaged", "Shop.xml", R"(<root><content shopid="1" shoptype="5"/><content shopid="3"/></root>)");
    // With false, rows that the new file lacks are kept: 1 is changed, 2 stays and 3 is added,
    // which makes three.
    ASSERT_TRUE(shops.ReLoad(m_loader, false));
    EXPECT_EQ(shops.Get(1), first);
    EXPECT_EQ(first->shoptype, 5);
    // It was 1 before, and the new file doesn't mention it.
    EXPECT_EQ(first->bind, 0);
    EXPECT_EQ(first->name, "old") << "only numbers are reset by a missing attribute";
    EXPECT_EQ(shops.rows().size(), 3u);

    // With true, rows that the file lacks are dropped, so 2 goes while 1 and 3 remain.
    ASSERT_TRUE(shops.ReLoad(m_loader, true));
    EXPECT_EQ(shops.rows().size(), 2u);
    EXPECT_EQ(shops.Get(2), nullptr);
}

// The first three texts fail to load: an empty file, broken XML and a wrong root. The last two
// load all the same and only leave a note. A root without rows is fine and logs nothing, since
// there is no row that could lack a column.
TEST_F(TablesTest, FaultsAreLoggedWithTheNameOfTheTable) {
    struct {
        const char* text;
        bool loads;
        const char* logged;
    } cases[] = {
        {"", false, "Shop.xml"},
        {"<root><content shopid='1'></root>", false, "Shop.xml"},
        {"<shops><content shopid='1'/></shops>", false, "Shop.xml"},
        {"<root/>", true, ""},
        {"<root><content shopid='1'/></root>", true, "Shop.xml: no row has the columns shoptype name"},
        {"<root><content shopid='1'/>\n<content shopid='x'/></root>", true, "shopid=\"x\" in line 2"},
    };
    for (const auto& [text, loads, logged] : cases) {
        // Empties the shared table, so that a case doesn't begin with the rows of the one before.
        ShopConfig::s_kInstance.Release();
        testing::internal::CaptureStderr();
        EXPECT_EQ(load(ShopConfig::s_kInstance, text), loads) << text;
        std::string log = testing::internal::GetCapturedStderr();
        EXPECT_THAT(log, HasSubstr(logged)) << text;
        // An empty text is found in every log, so the line above can't show that nothing was
        // logged. This one does.
        EXPECT_EQ(log.empty(), !*logged) << log;
    }
}

// Functions are registered out of order on purpose. They run in the order of their receivers,
// after the tables are read, and a second function for the same receiver takes the place of the
// first.
TEST_F(TablesTest, ManagersTakeOverInTheirOrderWhateverFails) {
    std::vector<std::string> taken;
    TextLoader::handTo(TableReceiver::InitMiscellaneous, [&] { taken.push_back("last"); });
    TextLoader::handTo(TableReceiver::InitShop, [&] { taken.push_back("replaced"); });
    TextLoader::handTo(TableReceiver::InitShop, [&] {
        // Counts the rows at the time of the call, which shows that the table was filled before
        // its manager took over.
        taken.push_back("shops " + std::to_string(ShopConfig::s_kInstance.rows().size()));
    });
    TextLoader::handTo(TableReceiver::InitPackageData, [&] { taken.push_back("first"); });

    writeAll("packaged", 1);
    m_files.remove(m_folder.path() + "packaged/xml/BannedWord.xml");
    EXPECT_TRUE(TextLoader::LoadAllTable()) << "the game starts without an optional table";
    EXPECT_THAT(taken, ElementsAre("first", "shops 1", "last"));

    // Shop.xml is a needed table, unlike BannedWord.xml, so now the whole load reports failure.
    m_files.remove(m_folder.path() + "packaged/xml/Shop.xml");
    testing::internal::CaptureStderr();
    EXPECT_FALSE(TextLoader::LoadAllTable());
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("can't start without Shop.xml"));
    // Three calls from each of the two loads: the managers take over even when the load has
    // failed.
    EXPECT_EQ(taken.size(), 6u);
    // The same file was read twice, and each reading added its row. This table comes before the
    // failed one.
    EXPECT_EQ(PackageDataConfig::s_kInstance.rows().size(), 2u);
    EXPECT_EQ(ShopItemConfig::s_kInstance.rows().size(), 1u)
        << "the needed tables after a failed one aren't read";
    EXPECT_EQ(AvatarConfig::s_kInstance.rows().size(), 2u) << "the optional ones are";
}

TEST_F(TablesTest, UpdatedCopiesComeBeforePackagedOnes) {
    writeAll("packaged", 1);
    write("upd", "MapInfo.xml", R"(<root><content id="2"/></root>)");
    write("upd", "AniTime.xml", R"(<root><content name="2"/></root>)");
    ASSERT_TRUE(TextLoader::LoadAllTable());
    // The key 1 stands only in the packaged copy, which isn't read once there is an updated one.
    EXPECT_EQ(MapInfoConfig::s_kInstance.Get(1), nullptr);
    EXPECT_NE(MapInfoConfig::s_kInstance.Get(2), nullptr);
    EXPECT_EQ(AniTimeConfig::s_kInstance.rows().size(), 2u) << "read as updated and as found";
    // There is no updated copy of this table, so its packaged one is read.
    EXPECT_EQ(SkillEffectConfig::s_kInstance.rows().size(), 1u);
}

// Every number or name by which a row of the sandbox's tables refers to another one leads somewhere. 0 and an
// empty text refer to nothing.
template <class Rows, class Field, class Target>
void expectFound(const Rows& rows, Field field, const Target& target) {
    for (const auto& row : rows.rows()) {
        const auto& reference = row.*field;
        // The decayed type drops const and the reference, so this compares with 0 for a number and
        // with "" for a text.
        if (reference == std::decay_t<decltype(reference)>()) continue;
        EXPECT_TRUE(target.Get(reference))
            << rows.file() << " refers to " << reference << ", which isn't in " << target.file();
    }
}

// This test doesn't use the fixture: it reads the data of the sandbox itself, not files in a
// temporary folder.
TEST(SandboxTablesTest, FitTogether) {
    engine::Files::getInstance().setPackagedPath(sourceFolder() + "/sandbox/data");
    // Loading succeeds even if columns are missing, and only the log tells of them. So the log has
    // to be caught and found empty.
    testing::internal::CaptureStderr();
    EXPECT_TRUE(TextLoader::LoadAllTable());
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "") << "the first row of a table has all columns";

    const auto& items = PackageDataConfig::s_kInstance;
    expectFound(EquipDataConfig::s_kInstance, &EquipData::typeId, items);
    expectFound(EquipDataConfig::s_kInstance, &EquipData::suit_id_1, EquipSuitDataConfig::s_kInstance);
    expectFound(EquipLevelUpConfig::s_kInstance, &EquipLevelUp::baoshiid, items);
    expectFound(SculptureDataConfig::s_kInstance, &SculptureData::HoleGemID, items);
    expectFound(ForgingFormulaConfig::s_kInstance, &ForgingFormula::ItemId, items);
    expectFound(ShopItemConfig::s_kInstance, &ShopItem::itemid, items);
    expectFound(ShopItemConfig::s_kInstance, &ShopItem::shopid, ShopConfig::s_kInstance);

    expectFound(MapInfoConfig::s_kInstance, &MapInfo::mapcopy, MapBaseXMLConfig::s_kInstance);
    expectFound(mapiconConfig::s_kInstance, &mapicon::MapId, MapInfoConfig::s_kInstance);
    expectFound(mapiconConfig::s_kInstance, &mapicon::MonsterId, CreatureInfoConfig::s_kInstance);
    expectFound(CreatureInfoConfig::s_kInstance, &CreatureInfo::map, MapInfoConfig::s_kInstance);
    expectFound(CreatureInfoConfig::s_kInstance, &CreatureInfo::DeathSound, SoundEffectConfig::s_kInstance);

    expectFound(SkillDataConfig::s_kInstance, &SkillData::EffectFile, SkillEffectConfig::s_kInstance);
    expectFound(SkillDataConfig::s_kInstance, &SkillData::StartSound, SoundEffectConfig::s_kInstance);
    expectFound(SkillEffectConfig::s_kInstance, &SkillEffect::name, AniTimeConfig::s_kInstance);
    expectFound(BufferConfig::s_kInstance, &Buffer::SkillId, SkillDataConfig::s_kInstance);
    expectFound(BufferConfig::s_kInstance, &Buffer::BuffEffectId, BufferEffectConfig::s_kInstance);
    expectFound(BufferConfig::s_kInstance, &Buffer::avatar, AvatarConfig::s_kInstance);

    const auto& sounds = SoundEffectConfig::s_kInstance;
    expectFound(items, &PackageData::HitSound, sounds);
    expectFound(SkillEffectConfig::s_kInstance, &SkillEffect::sound, sounds);
    expectFound(WalkSoundConfig::s_kInstance, &WalkSound::WalkLeft, sounds);
    const auto& files = engine::Files::getInstance();
    for (const SoundEffect& sound : sounds.rows()) {
        // The table gives only the name of a file, not its folder, so either of the two will do.
        EXPECT_TRUE(files.exists("Audio/SoundEft/" + sound.MusicFile) ||
                    files.exists("Audio/Background/" + sound.MusicFile))
            << sound.MusicFile;
    }
}

}  // namespace
