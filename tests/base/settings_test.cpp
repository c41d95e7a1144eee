/*
 * Sets values through the ClientCfg and AutoGameCfg singletons, has them written, and reads the
 * files again, often with a fresh CFGReader2 that knows nothing of what the singletons hold in
 * memory. Changes reach the disk by flushChanged(), by flush() as frames go by, or when the
 * process ends. Each test that uses the singletons points the writable path at its own folder
 * before it touches them. Others cover the lenient parser and the built-in resource folders.
 */
#include "base/settings.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/device_secret.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"
#include "engine/view.h"
#include "support/temporary_folder.h"

using engine::Files;

// The file that a reader writes again after reading this text.
static std::string written(const std::string& text) {
    TemporaryFolder folder;
    Files::getInstance().write(folder.path() + "in", text);
    EXPECT_EQ(CFGReader2(folder.path() + "in").write(folder.path() + "out"), 0);
    return Files::getInstance().readText(folder.path() + "out");
}

TEST(Settings, FilesAreReadLeniently) {
    // A section that comes again replaces the earlier one, and a repeated key takes the last
    // value. A value ends at a second '=', lines without a key or a value are dropped, and a
    // carriage return stays in the value. Sections and keys are written in byte order, capitals
    // first.
    const std::pair<const char*, const char*> cases[] = {
        {"[a]\nx=1\ny=2\n[b]\nz=3\n", "[a]\nx=1\ny=2\n[b]\nz=3\n"},
        {"[a]\r\nk=v\r\n", "[a]\nk=v\r\n"},
        {"[a]\nk=1\n[a]\nm=2\n", "[a]\nm=2\n"},
        {"[a]\nk=1\nk=2\n", "[a]\nk=2\n"},
        {"[a]\nab\nk=v=w\n=x\nl==y\nm=\n", "[a]\nk=v\nl=y\n"},
        {"[a]\nb=1\nZ=2\n[B]\n", "[B]\n[a]\nZ=2\nb=1\n"},
        {"stray\n[\n]]][[a", ""},
    };
    for (const auto& [read, expected] : cases) EXPECT_EQ(written(read), expected) << read;
}

TEST(Settings, AnyTextComesBackAndHarmsNoOther) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    // Brackets, '=' and a line break would each end or split an entry if they were written as they
    // are.
    const std::string odd = "[buy] a=b\nc]\x1b";
    AutoGameCfg& settings = AutoGameCfg::getInstance();
    settings.setString("Secret_1", "m_Talk_OneInfo_0", odd);
    settings.setInt("Secret_1", "zz", -5);
    settings.setString("Secret_1", "text", "12abc");
    base::SettingsFile::flushChanged();

    CFGReader2 again(folder.path() + "AutoGame.cfg");
    EXPECT_EQ(again.get_profile_string("Secret_1", "m_Talk_OneInfo_0", ""), odd);
    EXPECT_EQ(again.get_profile_string("Secret_1", "zz", ""), "-5");
    // A number is read as far as its digits go. The default is for missing keys only: "abc" gives
    // 0, not 7.
    EXPECT_EQ(settings.getInt("Secret_1", "text", 7), 12);
    EXPECT_EQ(settings.getInt("Secret_1", "missing", -7), -7);
    settings.setString("Secret_1", "text", "abc");
    EXPECT_EQ(settings.getInt64("Secret_1", "text", 7), 0);
}

TEST(Settings, ThePasswordIsNeverHeldInTheClear) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    // Keeps the device's key in the temporary folder too; it must be set before the first password
    // is stored.
    setenv("XDG_DATA_HOME", (folder.path() + "user").c_str(), 1);
    ClientCfg& settings = ClientCfg::getInstance();
    settings.setString("general", "pwd", "sesame=[1]");
    base::SettingsFile::flushChanged();
    EXPECT_EQ(settings.getString("general", "pwd", ""), "sesame=[1]");
    std::string stored =
        CFGReader2(folder.path() + "ClientConfig.cfg").get_profile_string("general", "pwd", "");
    // Two hex digits for each byte: 10 bytes are the password's own length and 28 are added, 76
    // digits in all.
    EXPECT_EQ(stored.size(), 2 * (12 + 10 + 16));
    EXPECT_EQ(stored.find_first_not_of("0123456789abcdef"), std::string::npos);

    base::setDeviceKey([] { return std::string(32, 'k'); });  // a copy on another device
    // With another key the stored text can't be opened, and counts as missing.
    EXPECT_EQ(settings.getString("general", "pwd", "none"), "none");
    base::setDeviceKey([] { return std::string(); });
    settings.setString("general", "pwd", "sesame");
    // Without a key the password isn't stored. The entry itself exists but is empty, hence not
    // "none".
    EXPECT_EQ(settings.getString("general", "pwd", "none"), "");
}

TEST(Settings, NoBackupOfAPhoneHoldsThePasswordAndItsKey) {
    TemporaryFolder app;
    const Files& files = Files::getInstance();
    const std::string old = app.path() + "files/key/device.key", kept = app.path() + "no_backup/device.key";
    files.makeDirectories(app.path() + "files");
    Files::getInstance().setWritablePath(app.path() + "files");
    // Without these variables the key falls back to the writable folder.
    for (const char* variable : {"HOME", "XDG_DATA_HOME"}) unsetenv(variable);
    ClientCfg& settings = ClientCfg::getInstance();
    settings.setString("general", "pwd", "sesame");
    ASSERT_TRUE(files.exists(old)) << "as on a desktop without a home, and once on phones";

    engine::View::getInstance().setOnPhone();
    // A plain file where the folder should be keeps the key from moving; it must then go on
    // working from its old place.
    files.write(app.path() + "no_backup", "no folder");
    EXPECT_EQ(settings.getString("general", "pwd", ""), "sesame") << "where the key can't move";
    files.remove(app.path() + "no_backup");
    EXPECT_EQ(settings.getString("general", "pwd", ""), "sesame");
    // Reading the password was enough to move the key.
    EXPECT_FALSE(files.exists(old));
    EXPECT_TRUE(files.exists(kept));

    files.write(kept, std::string(32, 'k'));  // on the device that a backup came to
    // The key is read from its file again, so the exchanged one takes effect at once and no longer
    // fits.
    EXPECT_EQ(settings.getString("general", "pwd", "none"), "none");
    files.removeDirectory(app.path() + "no_backup");
    files.write(app.path() + "no_backup", "no folder");
    settings.setString("general", "pwd", "new");
    EXPECT_EQ(settings.getString("general", "pwd", ""), "new") << "until the end, where no key can be kept";
    // Even when the new place can't be used, no key is written back to the old one.
    EXPECT_FALSE(files.exists(old));
}

TEST(Settings, RolesKeepTheirLookAndMap) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    ClientCfg& settings = ClientCfg::getInstance();
    settings.setMap("plain");
    // From here on, the map and the look belong to role 2; the map set before belongs to no role.
    settings.SetRoleidx(2);
    settings.setMap("city");
    settings.SaveRole("b", "w", "g");
    base::SettingsFile::flushChanged();
    EXPECT_EQ(settings.getMapName(), (std::vector<std::string>{"plain", "city"}));
    // "old" shows that reading a role without a look empties the texts, not just leaves them.
    std::string body, weapon, wing = "old";
    settings.ReadRole(2, body, weapon, wing);
    EXPECT_EQ(body + weapon + wing, "bwg");
    settings.ReadRole(0, body, weapon, wing);
    EXPECT_EQ(body + weapon + wing, "");
    EXPECT_NE(Files::getInstance().readText(folder.path() + "ClientConfig.cfg").find("[Role2]"),
              std::string::npos);
}

TEST(Settings, AKilledProcessLeavesTheOldFileOrTheNewOne) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    // Twenty rounds, each killing the child a little later, to hit different moments of writing.
    for (int round = 0; round < 20; ++round) {
        pid_t child = fork();
        if (child == 0) {
            // The child never leaves this loop; only the kill ends it. Both values carry the same
            // letter at each flush, so a file mixed from two versions would show two letters.
            for (char letter = 'a';; letter = letter == 'z' ? 'a' : letter + 1) {
                AutoGameCfg::getInstance().setString("s", "first", std::string(50000, letter));
                AutoGameCfg::getInstance().setString("s", "last", std::string(50000, letter));
                base::SettingsFile::flushChanged();
            }
        }
        while (!Files::getInstance().exists(folder.path() + "AutoGame.cfg")) usleep(1000);
        usleep(500 * round);
        kill(child, SIGKILL);
        // Once the child is gone, nothing can change the file while it is read.
        waitpid(child, nullptr, 0);
        CFGReader2 left(folder.path() + "AutoGame.cfg");
        std::string first = left.get_profile_string("s", "first", "");
        ASSERT_EQ(first.size(), 50000u);
        ASSERT_EQ(left.get_profile_string("s", "last", ""), first);
    }
}

TEST(Settings, UnflushedChangesAreWrittenWhenTheProcessEnds) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    // The block runs in a child process that ends by exit() without any flush, so the writing must
    // happen in what exit() itself runs.
    EXPECT_EXIT(
        {
            ClientCfg::getInstance().setInt("Game_Data_Set", "Fps", 30);
            std::exit(0);
        },
        testing::ExitedWithCode(0), "");
    // This process has set nothing: 30 can only come from the child's file.
    EXPECT_EQ(ClientCfg::getInstance().getInt("Game_Data_Set", "Fps", 60), 30);
}

// As a volume slider does that is moved for three seconds.
TEST(Settings, AreWrittenOnceASecondAndNotWhenEqual) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    const std::string path = folder.path() + "ClientConfig.cfg";
    ClientCfg& settings = ClientCfg::getInstance();
    std::set<std::string> versions;
    for (int step = 1; step <= 60; ++step) {
        // The value changes during the first 30 steps, three seconds of frames, and then stays
        // equal for three more.
        settings.setInt("s", "volume", std::min(step, 30));
        settings.flush();
        engine::MainLoop::getInstance().frame(0.1f);
        while (!engine::TaskPool::getInstance().isIdle(engine::TaskPool::Kind::other)) usleep(100);
        // The version is added to the text so that writing the same text again would count too.
        versions.insert(Files::getInstance().readText(path) + Files::getInstance().versionOf(path));
    }
    // One for the missing file and three for the writes, one a second.
    EXPECT_EQ(versions.size(), 4u) << "the first is that of the missing file";
    EXPECT_EQ(CFGReader2(path).get_profile_string("s", "volume", ""), "30");
}

TEST(Settings, OnlyChangedFilesAreFlushedTogether) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    // Writes whatever is still waiting, so that the list below shows this test's changes alone.
    base::SettingsFile::flushChanged();
    EXPECT_EQ(ClientCfg::getInstance().getInt("s", "k", 7), 7);
    AutoGameCfg::getInstance().setInt("s", "k", 1);
    base::SettingsFile::flushChanged();
    EXPECT_EQ(Files::getInstance().list(folder.path()), std::vector<std::string>{"AutoGame.cfg"});
    Files::getInstance().remove(folder.path() + "AutoGame.cfg");
    base::SettingsFile::flushChanged();
    // The removed file doesn't come back, because nothing has changed since it was written.
    EXPECT_TRUE(Files::getInstance().list(folder.path()).empty());
}

TEST(Settings, AnotherClientsChangesStay) {
    TemporaryFolder folder;
    Files::getInstance().setWritablePath(folder.path());
    const std::string path = folder.path() + "AutoGame.cfg";
    AutoGameCfg& settings = AutoGameCfg::getInstance();
    for (const char* key : {"ours", "shared", "theirs"}) settings.setInt("s", key, 1);
    base::SettingsFile::flushChanged();

    // Stands for a second client that writes the same file: it adds a section, changes two values
    // and drops "ours".
    Files::getInstance().write(path, "[other]\nnew=2\n[s]\nshared=2\ntheirs=2\n");
    settings.setInt("s", "shared", 1);
    base::SettingsFile::flushChanged();
    // Only keys set since the last flush are laid over the file as it is now. So "theirs" stays 2
    // and "ours" stays away, though this client still holds both as 1.
    EXPECT_EQ(Files::getInstance().readText(path), "[other]\nnew=2\n[s]\nshared=1\ntheirs=2\n")
        << "what is set last counts, though this client has nothing new to say";

    Files::getInstance().remove(path);
    settings.setInt("s", "shared", 4);
    base::SettingsFile::flushChanged();
    // With no file to build on, everything this client holds is written, with its own older value
    // of "theirs".
    EXPECT_EQ(Files::getInstance().readText(path), "[s]\nours=1\nshared=4\ntheirs=1\n") << "all of its own";
}

TEST(Settings, FoldersOfResourcesAreBuiltIn) {
    CFGReader& folders = CFGReader::instance();
    EXPECT_EQ(folders.get_profile_string("Audio", "SoundEft", ""), "Audio/SoundEft/");
    EXPECT_EQ(folders.get_profile_string("Art", "none", "x"), "x");
    EXPECT_EQ(folders.get_profile_custom_string("Art", "Role", ""), "custom/Art/Role/");
    // The custom folder is put before the default as well.
    EXPECT_EQ(folders.get_profile_custom_string("Art", "none", "x"), "custom/x");
}
