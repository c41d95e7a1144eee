#include "engine/files.h"

#include "support/temporary_folder.h"

using engine::Files;

TEST(Files, SearchPathsAreTriedInOrderAndNothingIsRemembered) {
    TemporaryFolder folder;
    Files& files = Files::getInstance();
    const std::string root = folder.path();
    files.setPackagedPath(root + "packaged");
    files.addSearchPath(root + "upd//", true);
    files.addSearchPath(root + "late");
    ASSERT_TRUE(files.makeDirectories(root + "packaged/map") && files.makeDirectories(root + "upd") &&
                files.makeDirectories(root + "late"));

    EXPECT_EQ(files.readText("a.txt"), "");
    EXPECT_EQ(files.size("a.txt"), -1);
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

TEST(Files, AFailedWriteKeepsTheOldFile) {
    TemporaryFolder folder;
    Files& files = Files::getInstance();
    std::string path = folder.path() + "kept";
    ASSERT_TRUE(files.makeDirectories(path + "/inside"));
    EXPECT_FALSE(files.write(path, "new"));  // a folder stands there
    EXPECT_TRUE(files.isDirectory(path + "/inside"));
    EXPECT_EQ(files.list(folder.path()), std::vector<std::string>{"kept/"});
}

TEST(Files, WhatAKillLeftIsRemovedButNotWhatIsBeingWritten) {
    TemporaryFolder folder;
    const engine::Files& files = engine::Files::getInstance();
    files.makeDirectories(folder.path() + "deep/");
    for (const char* name : {"deep/a.7-1.new", "deep/b.unzip", "deep/c.png", "deep/fresh.new"}) {
        const std::string path = folder.path() + name;
        files.write(path, "text");
        if (!path.ends_with("fresh.new"))
            std::filesystem::last_write_time(
                path, std::filesystem::last_write_time(path) - std::chrono::minutes(1));
    }
    files.removeLeftovers(folder.path(), {".new", ".unzip"});
    EXPECT_THAT(files.list(folder.path() + "deep/"), testing::ElementsAre("c.png", "fresh.new"));
}
