/*
 * Unpacks small archives, packed on the spot, inside a temporary folder and compares what then
 * lies on the disk; the last test works on compressed blocks in memory instead. Each packed file
 * holds its own name as its text, so a lost or mixed-up entry shows when it is read back. The
 * temporary folder's path ends with a slash, which is why names are simply appended to it.
 */
#include "base/utils.h"
#include "base/zip_tool.h"
#include "engine/files.h"
#include "support/archives.h"
#include "support/temporary_folder.h"

using engine::Files;
using Texts = std::vector<std::string>;

static const Files& files() {
    return Files::getInstance();
}

// An archive of files and folders, each file holding its own name.
static void pack(const std::string& path, const Texts& names) {
    ArchiveEntries entries;
    // A name with a slash at its end becomes a folder entry and so gets no text.
    for (const std::string& name : names) entries.emplace_back(name, name.ends_with('/') ? "" : name);
    writeArchive(path, entries);
}

TEST(Archive, UnpacksBesideItself) {
    TemporaryFolder folder;
    const std::string root = folder.path();
    // The archive holds a file of its own name: the rest is still read from the old one.
    pack(root + "new.zip", {"map/", "map/a", "new.zip", "Art/UI/b", "old"});
    files().write(root + "old", "old");
    files().write(root + "other.zip", "zip");
    files().write(root + "gone", "gone");
    files().makeDirectories(root + "kept");
    files().write(root + "kept/file", "kept");

    EXPECT_TRUE(ZipTool::decompress(root + "new.zip", false));
    // With false, loose files that the archive doesn't bring are removed: "gone" is missing here.
    // Another zip file stays, and so does the folder "kept" with its file.
    EXPECT_EQ(files().list(root), (Texts{"Art/", "kept/", "map/", "new.zip", "old", "other.zip"}));
    for (const char* name : {"map/a", "new.zip", "Art/UI/b", "old"})
        EXPECT_EQ(files().readText(root + name), name);
    EXPECT_EQ(files().readText(root + "kept/file"), "kept");

    // One name twice in an archive is no error. With these two and the 300 below, the count of
    // entries also no longer fits into one byte.
    Texts many{"old", "old"};
    for (int i = 0; i < 300; ++i) many.push_back("many/" + std::to_string(i));
    // The entry "new.zip" has replaced the archive by plain text, so it must be packed anew.
    pack(root + "new.zip", many);
    files().write(root + "gone", "still here");
    EXPECT_TRUE(ZipTool::decompress(root + "new.zip", true));
    EXPECT_EQ(files().readText(root + "gone"), "still here");
    EXPECT_EQ(files().list(root + "many").size(), 300u);
    EXPECT_EQ(files().readText(root + "many/299"), "many/299");
    EXPECT_FALSE(ZipTool::decompress("new.zip", true));
}

TEST(Archive, HostileOnesChangeNothing) {
    TemporaryFolder folder;
    const std::string inside = folder.path() + "a/b/";
    files().makeDirectories(inside);
    files().write(inside + "kept", "kept");
    // In the first list a good entry comes before the bad one: nothing of it may be left, so
    // refusing halfway is not enough. "x/.." would not even leave the folder and is refused all
    // the same.
    const Texts names[] = {{"good", "../out"},     {"/out"}, {"x/../../out"}, {"..\\out"}, {".."}, {"x/.."},
                           {std::string(600, 'n')}};
    for (const Texts& entries : names) {
        pack(inside + "bad.zip", entries);
        EXPECT_FALSE(ZipTool::decompress(inside + "bad.zip", false)) << entries.back();
        // "kept" is still there although false was passed, so a refused archive must not cause the
        // removal of loose files either.
        EXPECT_EQ(files().list(inside), (Texts{"bad.zip", "kept"}));
        // From a/b/, both "../out" and "x/../../out" would land in this folder.
        EXPECT_EQ(files().list(folder.path() + "a"), Texts{"b/"});
    }
}

TEST(Archive, ADamagedEntryReplacesNothing) {
    TemporaryFolder folder;
    const std::string path = folder.path() + "cut.zip";
    pack(path, {"first", "second"});
    std::string bytes = files().readText(path);
    // The first match is the entry's name in front of its data; + 10 passes its six letters and
    // four bytes more. One flipped bit leaves all lengths as they were, so only the content can
    // give the damage away.
    bytes[bytes.find("second") + 10] ^= 1;  // in the compressed text
    files().write(path, bytes);
    files().write(folder.path() + "second", "old");
    EXPECT_FALSE(ZipTool::decompress(path, true));
    // Entries before the damaged one are already in place: false doesn't mean that nothing was
    // written. The damaged one leaves the old file alone and no partial file behind.
    EXPECT_EQ(files().readText(folder.path() + "first"), "first");
    EXPECT_EQ(files().readText(folder.path() + "second"), "old");
    EXPECT_EQ(files().list(folder.path()), (Texts{"cut.zip", "first", "second"}));
}

TEST(Archive, BlocksHoldWhatTheySay) {
    const std::string data = "data " + std::string(100000, 'x');
    auto block = CUtils::compressZip(data.data(), data.size());
    ASSERT_TRUE(block);
    auto back = CUtils::uncompressZip(block->data.get(), block->size);
    ASSERT_TRUE(back);
    EXPECT_EQ(std::string(back->data.get(), back->size), data);

    // Cutting the end off must fail, as must a block too short for the four bytes of its length.
    EXPECT_FALSE(CUtils::uncompressZip(block->data.get(), block->size - 5));
    EXPECT_FALSE(CUtils::uncompressZip(block->data.get(), 3));
    // The declared length: one less than the data, a huge one (harmless: only what comes out is held), a
    // negative one.
    const std::pair<uint32_t, bool> lengths[] = {
        {data.size() - 1, false}, {0x7FFFFFFF, true}, {0xFFFFFFFF, false}};
    for (const auto& [length, opens] : lengths) {
        // The length stands in the first four bytes, lowest byte first: 100004 is 0x186A4 and
        // becomes A4 86 01 00.
        for (int i = 0; i < 4; ++i) block->data[i] = static_cast<char>(length >> 8 * i);
        EXPECT_EQ(CUtils::uncompressZip(block->data.get(), block->size) != nullptr, opens) << length;
    }
    EXPECT_EQ(CUtils::hInstance().getNameForFullPath("rawImg/12345.png"), "12345");
    // The folder and the whole double ending go, but an ending such as ".bak" keeps the name as it
    // is.
    EXPECT_EQ(CUtils::hInstance().getNameForFullPath("a/b.pvr.ccz"), "b");
    EXPECT_EQ(CUtils::hInstance().getNameForFullPath("x.png.bak"), "x.png.bak");
}
