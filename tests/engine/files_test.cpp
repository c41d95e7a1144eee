/*
 * Checks how Files finds, reads, lists and writes files in its search paths, which may be plain
 * folders or the inside of a package. A name is tried in one path after the other, while a full
 * path goes straight to its file. What is missing gives an empty text and a size of -1. Each test
 * works in a temporary folder of its own, but they share the one instance of Files.
 */
#include "engine/files.h"

#include <random>
#include <thread>

#include "base/md5.h"
#include "support/archives.h"
#include "support/temporary_folder.h"

using engine::Files;

TEST(Files, SearchPathsAreTriedInOrderAndNothingIsRemembered) {
    TemporaryFolder folder;
    Files& files = Files::getInstance();
    const std::string root = folder.path();
    files.setPackagedPath(root + "packaged");
    // Passing true puts the path in front, so the order is upd, packaged, late. The doubled slash
    // is gone from the full path checked below.
    files.addSearchPath(root + "upd//", true);
    files.addSearchPath(root + "late");
    ASSERT_TRUE(files.makeDirectories(root + "packaged/map") && files.makeDirectories(root + "upd") &&
                files.makeDirectories(root + "late"));

    EXPECT_EQ(files.readText("a.txt"), "");
    EXPECT_EQ(files.size("a.txt"), -1);
    // The lookup just before failed; if that answer were kept, this file would stay unseen.
    files.write(root + "late/a.txt", "late");
    EXPECT_EQ(files.readText("a.txt"), "late");
    files.write(root + "packaged/a.txt", "packaged");
    EXPECT_EQ(files.readText(".//a.txt"), "packaged");
    files.write(root + "upd/a.txt", "updated");
    EXPECT_EQ(files.readText("a.txt"), "updated");
    EXPECT_EQ(files.fullPath("a.txt"), root + "upd/a.txt");
    files.remove(root + "upd/a.txt");
    EXPECT_EQ(files.readText("a.txt"), "packaged");
    EXPECT_EQ(files.readText(root + "late//a.txt"), "late");
    EXPECT_EQ(files.list(root + "packaged"), (std::vector<std::string>{"a.txt", "map/"}));
}

TEST(Files, ThePackageReadsLikeAFolder) {
    TemporaryFolder folder;
    Files& files = Files::getInstance();
    const std::string assets = folder.path() + "base.apk/assets/";
    files.addSearchPath(folder.path() + "upd", true);
    files.addSearchPath(folder.path());
    installPackage(folder.path(), {{"map/1/a.png", "stored"},
                                   {"map/1/名.txt", "compressed"},
                                   {"map/empty", ""},
                                   {"map.txt", "beside"},
                                   {"void/", ""}});
    // Sizes are those of the content, so "compressed" has 10 however it is packed. A folder needs
    // no entry of its own: map exists for what lies beneath it, while ma is only the start of a
    // name. A trailing slash asks for a folder, which map.txt isn't.
    const struct {
        std::string name, content;
        int64_t size;
        bool isDirectory = false;
    } cases[] = {
        {"map/1/a.png", "stored", 6},
        {"./map//1/名.txt", "compressed", 10},
        {assets + "map/../map.txt", "beside", 6},
        {"../assets/map.txt", "beside", 6},
        {"map/empty", "", 0},
        {"map", "", -1, true},
        {"map/1/", "", -1, true},
        {"void/", "", -1, true},
        {"ma", "", -1},
        {"map.txt/", "", -1},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        EXPECT_EQ(files.readText(each.name), each.content);
        EXPECT_EQ(files.size(each.name), each.size);
        EXPECT_EQ(files.isDirectory(each.name), each.isDirectory);
        EXPECT_EQ(files.exists(each.name), each.size >= 0 || each.isDirectory);
    }
    // Only one level is listed, each folder once. The dot sorts before the slash, so map.txt
    // precedes map/.
    EXPECT_THAT(files.list(assets), testing::ElementsAre("map.txt", "map/", "void/"));
    EXPECT_THAT(files.list(assets + "map"), testing::ElementsAre("1/", "empty"));
    EXPECT_THAT(files.list(assets + "void"), testing::IsEmpty());
    EXPECT_EQ(base::fileDigest(files.fullPath("map.txt")), c_md5_creator().make("beside"));

    files.write(folder.path() + "map.txt", "later in the order");
    // Failing to open another package leaves the open one in place, so map.txt still comes from
    // it.
    EXPECT_FALSE(files.openPackage(folder.path() + "map.txt"));
    EXPECT_FALSE(files.openPackage(folder.path() + "missing.apk"));
    EXPECT_EQ(files.readText("map.txt"), "beside");
    files.makeDirectories(folder.path() + "upd");
    files.write(folder.path() + "upd/map.txt", "updated");
    EXPECT_EQ(files.readText("map.txt"), "updated");
}

TEST(Files, ADamagedEntryOfThePackageGivesNothing) {
    TemporaryFolder folder;
    Files& files = Files::getInstance();
    const std::string zeros(1 << 22, '\0'), path = folder.path() + "base.apk";
    // Four megabytes of zeros pack very tightly, and the check that refuses impossible sizes must
    // still let them through.
    installPackage(folder.path(), {{"damaged", std::string(5000, 'a') + "end"}, {"zeros", zeros}});
    const std::string whole = files.readText(path);
    // In a zip entry's header the method stands at 8, the packed size from 18 and the full size
    // from 22, low byte first. So the byte at 18 shortens the packed size, while those at 21 and
    // 25 raise a size to about two billion. Only the shortened entry opens, as its damage shows
    // when the bytes run out.
    const struct {
        const char* damage;
        size_t at;  // in the entry's own header; the table of contents has the field two bytes later
        char byte;
        bool opens;
    } cases[] = {
        {"an unknown method", 8, 0x63, false},
        {"bytes that end too early", 18, 0x14, true},
        {"more bytes than the package has", 21, 0x7f, false},
        {"a size that the bytes can't give", 25, 0x7f, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.damage);
        std::string damaged = whole;
        // The first entry's header starts at 0 and its record in the table of contents at the
        // signature searched for. Adding 2 there makes one offset hit the same field in both, so
        // the two agree on the wrong value.
        for (size_t header : {size_t{0}, whole.find("PK\1\2") + 2}) damaged[header + each.at] = each.byte;
        files.write(path, damaged);
        ASSERT_TRUE(files.openPackage(path));
        ASSERT_EQ(files.open("damaged") != nullptr, each.opens);
        // Even where the entry opens, the part that could be unpacked isn't handed out.
        EXPECT_EQ(files.readText("damaged").size(), 0u);
        EXPECT_TRUE(files.readText("zeros") == zeros);
    }
}

TEST(Files, AFileIsReadAtAnyPlaceBySeveralThreads) {
    TemporaryFolder folder;
    std::minstd_rand random;
    std::string content(300000, ' ');
    // Only 40 different byte values keep the content compressible, and the default seed makes it
    // the same in each run.
    for (char& c : content) c = static_cast<char>(random() % 40);
    installPackage(folder.path(),
                   {{"stored.mp4", content}, {"compressed", content}, {"last", "another file"}});
    Files::getInstance().write(folder.path() + "plain", content);

    auto readAbout = [&content](const std::string& name) {
        const auto file = Files::getInstance().open(name);
        ASSERT_TRUE(file) << name;
        // The places jump back and forth, so a compressed entry can't just be unpacked onwards.
        // From 299990 only 10 bytes are left and from 300000 on none; min keeps substr from
        // throwing at 400000.
        for (size_t from : {0, 70000, 200001, 5, 299990, 300000, 400000, 100000}) {
            std::string piece(70000, ' ');
            piece.resize(file->read(from, piece.data(), piece.size()));
            EXPECT_TRUE(piece == content.substr(std::min(from, content.size()), 70000))
                << name << " at " << from;
        }
    };
    std::vector<std::thread> readers;
    for (int round = 0; round < 3; ++round) {
        for (const std::string name : {"stored.mp4", "compressed"}) readers.emplace_back(readAbout, name);
    }
    readAbout(folder.path() + "plain");
    for (std::thread& reader : readers) reader.join();
}

TEST(Files, AFailedWriteKeepsTheOldFile) {
    TemporaryFolder folder;
    Files& files = Files::getInstance();
    std::string path = folder.path() + "kept";
    ASSERT_TRUE(files.makeDirectories(path + "/inside"));
    EXPECT_FALSE(files.write(path, "new"));  // a folder stands there
    EXPECT_TRUE(files.isDirectory(path + "/inside"));
    // The failed write leaves no unfinished file beside the folder.
    EXPECT_EQ(files.list(folder.path()), std::vector<std::string>{"kept/"});
}

// Its folders are made when it is written.
TEST(Files, ThereMayBeRoomForAFileWhoseFoldersAreMissing) {
    TemporaryFolder folder;
    const std::string path = folder.path() + "not/there/yet";
    EXPECT_TRUE(engine::Files::getInstance().hasRoom(path, 1));
    // The shift needs 64 bits; an int would overflow.
    EXPECT_FALSE(engine::Files::getInstance().hasRoom(path, int64_t(1) << 60));
}

TEST(Files, WhatAKillLeftIsRemovedButNotWhatIsBeingWritten) {
    TemporaryFolder folder;
    const engine::Files& files = engine::Files::getInstance();
    files.makeDirectories(folder.path() + "deep/");
    for (const char* name : {"deep/a.7-1.new", "deep/b.unzip", "deep/c.png", "deep/fresh.new"}) {
        const std::string path = folder.path() + name;
        files.write(path, "text");
        // All but the last age by an hour. c.png is old too but has neither ending, and fresh.new
        // has the ending but is too young, so both stay.
        if (!path.ends_with("fresh.new"))
            std::filesystem::last_write_time(path,
                                             std::filesystem::last_write_time(path) - std::chrono::hours(1));
    }
    files.removeLeftovers(folder.path(), {".new", ".unzip"});
    EXPECT_THAT(files.list(folder.path() + "deep/"), testing::ElementsAre("c.png", "fresh.new"));
}
