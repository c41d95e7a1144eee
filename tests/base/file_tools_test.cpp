/*
 * Tries the file helpers on real folders: making, listing and loading files, the log, and the AES
 * functions for single files and for whole folders. The cipher functions return 0 on success and 1
 * on failure. The file variants may write over their own input, so several tests look at what a
 * failure leaves behind.
 */
#include "base/file_tools.h"

#include <iostream>
#include <sstream>

#include "base/codecs.h"
#include "base/day_time.h"
#include "engine/files.h"
#include "support/temporary_folder.h"

using engine::Files;
using Texts = std::vector<std::string>;

TEST(FileTools, FoldersFilesAndTheLog) {
    TemporaryFolder folder;
    const std::string root = folder.path();
    Files::getInstance().setWritablePath(root);
    EXPECT_TRUE(DoMkFile(root + "a/b/c.txt"));
    WriteToFile(root + "a/b/c.txt", "one");
    // A file that is already there counts as success and keeps its text; WriteToFile then appends
    // to it.
    EXPECT_TRUE(DoMkFile(root + "a/b/c.txt"));
    WriteToFile(root + "a/b/c.txt", "two\n");
    EXPECT_EQ(Files::getInstance().readText(root + "a/b/c.txt"), "onetwo\n");
    EXPECT_FALSE(DoMkFile("not-there"));
    EXPECT_FALSE(DoMkDir(root + "a/b/c.txt"));
    // 2 << 20 is 2,097,152 bytes. The log of that size is dropped: the first call starts anew, and
    // the second continues the line.
    Files::getInstance().write(root + "LogOut.txt", std::string(2 << 20, 'x'));
    LogOut("line");
    LogOut("s\n", true);
    EXPECT_EQ(Files::getInstance().readText(root + "LogOut.txt"), "lines\n");

    Texts list;
    ListDir(root, list);
    // Only what lies directly in the folder is listed, with a slash after folders; "a/b" is
    // missing.
    EXPECT_EQ(list, (Texts{root + "LogOut.txt", root + "a/"}));
    SplitDir(root, list);
    EXPECT_EQ(list, (Texts{"LogOut.txt", "a/"}));
    // What remains is the part before the last separator of either kind, not the name after it.
    EXPECT_EQ(base::basename("a/b\\c"), "a/b");
    EXPECT_EQ(base::basename("a/"), "a");
    EXPECT_EQ(base::basename("a"), "a");

    std::string text = "old";
    // A missing file and a folder both fail, and the text passed in stays as it was.
    EXPECT_FALSE(DayTime::loadFile(root + "none", text));
    EXPECT_FALSE(DayTime::loadFile(root, text));
    EXPECT_EQ(text, "old");
    EXPECT_TRUE(DayTime::loadFile(root + "LogOut.txt", text));
    EXPECT_EQ(text, "lines\n");
}

TEST(FileTools, CipherKeepsTheLengthAndTheTail) {
    TemporaryFolder folder;
    const std::string path = folder.path() + "file", key = "0123456789abcdef0123456789abcdef";
    Files::getInstance().write(path, "sixteen letters!tail");
    std::string hidden, plain;
    // Only the first 32 characters of the key count, so the shorter key below opens the text.
    ASSERT_EQ(EncryptAes(path, hidden, key + "only 32 count"), 0);
    EXPECT_EQ(base::toHex(hidden.substr(0, 16)), "14bce73bd8fac68e1f9ea7a83fa57ddc");
    // Whole blocks of 16 bytes are enciphered; the rest, here four bytes, stays as it is.
    EXPECT_EQ(hidden.substr(16), "tail");
    ASSERT_EQ(EncryptAesFile(path, path, key), 0);
    EXPECT_EQ(Files::getInstance().readText(path), hidden);
    ASSERT_EQ(DecryptAes(path, plain, key), 0);
    EXPECT_EQ(plain, "sixteen letters!tail");

    // No block, a rest alone, exactly one block, and two blocks with a rest of one byte.
    for (size_t size : {0, 15, 16, 33}) {
        Files::getInstance().write(path, std::string(size, '\0'));
        std::string out;
        EXPECT_EQ(EncryptAesFile(path, path, "short"), 0);
        EXPECT_EQ(DecryptAes(path, out, "short"), 0);
        EXPECT_EQ(out, std::string(size, '\0'));
    }
    EXPECT_EQ(EncryptAes(path, hidden, std::string(63, 'k')), 0);
    // A key of 64 characters is refused, though 63 still pass.
    EXPECT_EQ(EncryptAes(path, hidden, std::string(64, 'k')), 1);
}

TEST(FileTools, AFailedCipherHarmsNoFile) {
    TemporaryFolder folder;
    const std::string root = folder.path();
    Files::getInstance().write(root + "old", "precious");
    // The three ways to fail are a missing input, a key too long and a missing output folder. In
    // the first two the output exists already and must keep its text.
    EXPECT_EQ(EncryptAesFile(root + "none", root + "old", "key"), 1);
    EXPECT_EQ(EncryptAesFile(root + "old", root + "old", std::string(64, 'k')), 1);
    EXPECT_EQ(EncryptAesFile(root + "old", root + "none/new", "key"), 1);
    EXPECT_EQ(Files::getInstance().readText(root + "old"), "precious");
    // No half-written or temporary file stays either.
    EXPECT_EQ(Files::getInstance().list(root), Texts{"old"});
}

TEST(FileTools, AFolderIsCipheredByDialogue) {
    TemporaryFolder folder;
    const std::string root = folder.path(), text = "a text of more than one block";
    const Files& files = Files::getInstance();
    ASSERT_TRUE(files.makeDirectories(root + "in/below") && files.write(root + "in/a", text) &&
                files.write(root + "in/below/b", text));

    // The answers to all the questions below: encrypting takes two lines, a folder and where to
    // write, decrypting only one.
    std::istringstream input(root + "in/\n" + root + "out/\n" + root + "out/a\n" + root + "none\n");
    std::ostringstream output;
    auto* console = std::cin.rdbuf(input.rdbuf());
    auto* screen = std::cout.rdbuf(output.rdbuf());
    ToCmdEncrypt("key");
    // Must be read now, since the next call deciphers the file in place.
    EXPECT_NE(files.readText(root + "out/a"), text);
    ToCmdDecrypt("key");
    ToCmdDecrypt("key");
    // Both buffers are locals, so the streams must get their own back before this test ends.
    std::cin.rdbuf(console);
    std::cout.rdbuf(screen);

    EXPECT_EQ(output.str(),
              "input Encrypt Dir or File:\ninput Encrypt Out Dir:\nEncrypt complete.\n"
              "input Decrypt Dir or File:\n"
              "input Decrypt Dir or File:\ninput Dir or File is not exist.\n");
    EXPECT_EQ(files.readText(root + "out/a"), text);
    EXPECT_EQ(files.list(root + "out"), (Texts{"a", "below/"}));
    // The folder below is made, but its file isn't enciphered.
    EXPECT_TRUE(files.list(root + "out/below").empty());
}
