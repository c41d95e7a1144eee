// The hot update against a real web server, with real files.
#include "app/update_manager.h"

#include <signal.h>
#include <sys/wait.h>

#include <random>

#include "app/new_package.h"
#include "base/file_tools.h"
#include "base/md5.h"
#include "config/text_loader.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "map/map_file.h"
#include "sandbox/web.h"
#include "support/archives.h"
#include "support/frames.h"
#include "support/full_device.h"
#include "support/small_disk.h"
#include "support/temporary_folder.h"

using testing::Contains;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

// The fixture is itself the interface that the manager reports to. A test changes the host with
// publish(), brings the device up to date with run() or start(), and then compares what lies on
// the device, which states came and what the web server was asked for.
class UpdateTest : public testing::Test, protected UpdateInterface {
protected:
    // The members are built before this body runs, so the folders and the web server exist when
    // their paths and addresses are handed on. Files and the configuration are singletons that
    // outlive a test, so each test has to point them at its own folders again.
    UpdateTest() {
        engine::Files& files = engine::Files::getInstance();
        files.setWritablePath(device.path());
        files.setPackagedPath(packaged.path());
        files.addSearchPath(device.path() + "upd/", true);
        loggerCofig& addresses = gameConfig::getInstance()->logger;
        // The list has a single address, so a request that fails here can't be answered by another
        // host. ALostLineLeavesNoHalfUpdate relies on this when it changes just the front one.
        addresses.officialurl = {web.url("/update/")};
        addresses.oemurl = {web.url("/servers/")};
    }
    // This body runs before any member is destroyed, so the manager, the web server and the
    // folders are still there while the loop closes.
    ~UpdateTest() override { engine::MainLoop::getInstance().close(); }

    // The folders are made first, so a test may name a file in a folder that doesn't exist yet:
    // "upd/map/1/ground" makes "upd/map/1". The path needs a slash, as rfind() would otherwise
    // give npos and the whole path would be taken for the folder.
    static void write(const std::string& path, const std::string& text) {
        engine::Files::getInstance().makeDirectories(path.substr(0, path.rfind('/')));
        engine::Files::getInstance().write(path, text);
    }
    // The name is relative to the root of the host: "update/a" is what the address /update/a
    // brings. The folder of a server starts with "servers/" in the same way.
    void publish(const std::string& name, const std::string& text) { write(host.path() + name, text); }
    // A list as the host has it, whatever files there are.
    void publishList(const std::string& path, const std::string& files) {
        // The files are put between the brackets as they are, so the caller joins the entries with
        // commas and leaves none at the end. The answer takes the place of the list that the web
        // server makes from the folder, and stays until another answer is given for this address.
        web.answer(path + "flist.txt\n text {\"version\": \"9\", \"files\": [" + files + "]}");
    }

    using Texts = std::map<std::string, std::string>;  // by name
    // A new package with the list that the host has too, at its first start. What is only listed comes when
    // it is needed.
    void install(const Texts& files, const Texts& onlyListed = {}) {
        UpdateList list;
        for (const auto& [name, text] : files) {
            engine::Files::getInstance().write(packaged.path() + name, text);
            list[name] = {name, md5(text), static_cast<int32_t>(text.size())};
        }
        // These are listed but not written into the package, so the update has to find them on the
        // device or fetch them. The size is a plain 1, for longer texts too.
        for (const auto& [name, text] : onlyListed) list[name] = {name, md5(text), 1};
        writeJson(list, packaged.path() + "flist.txt");
        // The host gets the very text of the package's list, so the two don't differ in a byte. A
        // later publish() to the update folder doesn't change this list; a test that wants that
        // asks for "list update" or calls publishList().
        publish("list", engine::Files::getInstance().readText(packaged.path() + "flist.txt"));
        web.answer("/update/flist.txt\n file list");
        // This has to come last: a package is recognized by some of its files, the list among
        // them, so they must all be in place.
        update::followNewPackage();
    }

    void start(const std::string& oemDir = "", bool flag = true) {
        states.clear();
        // The mark is set before the manager exists, so that latestRequests() has everything that
        // this update asks for, its list included.
        requestsBefore = web.requests().size();
        // The former manager is let go here, unless a test holds a reference of its own to it. The
        // interface is set before update(), so that the first report isn't missed.
        manager = UpdateManager::createWithUrl(oemDir, flag);
        manager->setInterface(this);
        manager->update();
    }
    UpdateState run(const std::string& oemDir = "", bool flag = true) {
        start(oemDir, flag);
        constexpr double enoughUnderASanitizer = 240;  // seconds, for a large file on a busy machine
        // ASSERT_TRUE can't be used in a method that returns a value. After a time-out the state
        // is returned as it is, and the caller's comparison fails as well.
        EXPECT_TRUE(framesUntil([this] { return isDone(); }, enoughUnderASanitizer));
        return manager->getState();
    }
    // A failed update counts as done, although the manager goes on trying by itself. Tests that
    // expect it to recover wait for US_SUCCEED instead.
    bool isDone() const { return manager->getState() == US_SUCCEED || manager->getState() == US_FAILED; }
    void onUpdatePercent(UpdateState state, float percent, std::string tip, float) override {
        // Repeated reports of one state are noted once, but a state that comes back after another
        // one is noted again. Downloading, downloading, succeed gives two entries.
        if (states.empty() || states.back() != state) states.push_back(state);
        // This is called for each report and not just for a new state, so a hook that should act
        // once has to remember that it did.
        if (reported) reported(state);
        EXPECT_LE(percent, 100);
        lastTip = tip;
    }

    // The last text stays until a test clears it, as start() doesn't. An empty one means that the
    // player was told nothing.
    void onUpdateTips(UpdateState, const std::string& text) override { tips = text; }

    // This reads from the writable folder alone. What the game would see, with the search through
    // server, updates and package, is what Files::readText() gives for the bare name. A missing
    // file reads as an empty text here, so the two can't be told apart.
    std::string onDevice(const std::string& name) const {
        return engine::Files::getInstance().readText(device.path() + name);
    }
    // The list is read from the device anew at each call. A name that isn't in it gives an empty
    // text, which tests use to see that a file was not noted as present.
    std::string listed(const std::string& name, const std::string& list = "upd/flist.txt") const {
        UpdateList files;
        readJson(files, device.path() + list);
        return files.contains(name) ? files[name].md5 : "";
    }
    static std::string md5(const std::string& text) { return c_md5_creator().make(text.data(), text.size()); }
    // There is no size in such an entry. The name goes in unescaped, so a backslash would have to
    // be doubled by the caller.
    static std::string entry(const std::string& name, const std::string& text) {
        return R"({"file": ")" + name + R"(", "md5": ")" + md5(text) + "\"}";
    }
    std::vector<std::string> latestRequests() const {
        std::vector<std::string> names = web.requests();
        // The web server keeps its requests for the whole test. With three noted at the start and
        // five by now, the last two remain. What an older manager that is still alive asks for
        // meanwhile is among them.
        names.erase(names.begin(), names.begin() + static_cast<ptrdiff_t>(requestsBefore));
        return names;
    }
    // Of the latest update, but for the lists.
    std::vector<std::string> fetched() const {
        std::vector<std::string> names = latestRequests();
        std::erase_if(names, [](const std::string& name) { return name.ends_with("flist.txt"); });
        // Files may arrive in any order, so the names are sorted, and expectations have to be
        // written in that order. A file that was asked for twice is there twice.
        std::sort(names.begin(), names.end());
        return names;
    }

    // The order is kept, so the names must be given sorted as text to match fetched():
    // "week10.zip" stands before "week9.zip".
    static std::vector<std::string> inUpdate(std::vector<std::string> names) {
        for (std::string& name : names) name.insert(0, "/update/");
        return names;
    }

    // The folders come before the web server, which needs the path of the host while it is built.
    // Members are destroyed in reverse, so the manager goes first, then the server, and the
    // folders last.
    TemporaryFolder host, device, packaged;
    // Each address has its answer on the indented line below it. The two lists are made from what
    // is in the folders, so a publish() is enough to change them.
    sandbox::Web web{host.path(),
                     "/update/\n folder update\n/update/flist.txt\n list update\n"
                     "/servers/\n folder servers\n/servers/east/flist.txt\n list servers/east"};
    engine::Ref<UpdateManager> manager;
    std::vector<UpdateState> states;
    std::function<void(UpdateState)> reported;
    std::string lastTip, tips;
    size_t requestsBefore = 0;
};

// Bases are built in the order they are written, so the disk is there before the fixture with its
// folders, and is torn down after them.
class UpdateOfASmallDisk : protected SmallDisk, public UpdateTest {};

// A zip archive with one stored entry.
std::string zip(const std::string& name, const std::string& text) {
    // This takes the lowest bytes of the value as they lie in memory, which on a little-endian
    // machine is the order that zip wants. number(20, 2) gives the bytes 0x14 and 0x00. The size
    // may be four at most.
    auto number = [](uint32_t value, int size) {
        return std::string(reinterpret_cast<const char*>(&value), size);
    };
    // The CRC-32 starts with all bits set and is inverted when it is written into the entry. An
    // empty text thus gives 0.
    uint32_t crc = ~0u;
    for (unsigned char byte : text) {
        crc ^= byte;
        for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xedb88320 : 0);
    }
    // This stretch of fields is the same in the local and in the central header, so it is built
    // once. As the entry is stored and not compressed, its two sizes are equal.
    std::string entry = number(20, 2) + number(0, 2) + number(0, 2) + number(0, 4) + number(~crc, 4) +
                        number(text.size(), 4) + number(text.size(), 4) + number(name.size(), 2) +
                        number(0, 2);
    std::string local = "PK\3\4" + entry + name + text;
    // The last number before the name is the offset of the local header: 0, since the one entry
    // starts the archive.
    std::string central = "PK\1\2" + number(20, 2) + entry + number(0, 2) + number(0, 2) + number(0, 2) +
                          number(0, 4) + number(0, 4) + name;
    // The central directory starts right after the local part, so its offset is the size of that
    // part. A wrong number here would keep a reader from finding the entry at all.
    return local + central + "PK\5\6" + number(0, 4) + number(1, 2) + number(1, 2) +
           number(central.size(), 4) + number(local.size(), 4) + number(0, 2);
}

}  // namespace

TEST_F(UpdateTest, FetchesWhatIsNewOrChangedAndKeepsTheRest) {
    publish("update/xml/a.xml", "one");
    // A space and letters outside ASCII have to survive the list, the address and the name on the
    // device.
    publish("update/文 件.txt", "two");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_THAT(states, ElementsAre(US_DOWN_VERSION, US_CHECK_VERSION, US_DOWNLOADING, US_SUCCEED));
    EXPECT_EQ(onDevice("upd/xml/a.xml"), "one");
    EXPECT_EQ(onDevice("upd/文 件.txt"), "two");
    EXPECT_EQ(UpdateManager::GetVersion(), "1.0.0");

    size_t before = web.requests().size();
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_THAT(states, ElementsAre(US_DOWN_VERSION, US_CHECK_VERSION, US_SUCCEED));
    // The one request is for the list. As nothing in it differs from what is noted on the device,
    // US_DOWNLOADING doesn't come up either.
    EXPECT_EQ(web.requests().size(), before + 1);

    // A file that the host no longer has disappears from its list, too. That is no order to delete
    // it: both the file and its entry stay on the device.
    engine::Files::getInstance().remove(host.path() + "update/文 件.txt");
    publish("update/xml/a.xml", "another");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(onDevice("upd/xml/a.xml"), "another");
    EXPECT_EQ(listed("文 件.txt"), md5("two"));
    EXPECT_EQ(onDevice("upd/文 件.txt"), "two");
}

TEST_F(UpdateTest, KnowsWhatTheInstalledPackageHolds) {
    publish("update/a", "packaged");
    // Just the list goes into the package here, not the file itself. If the entry weren't
    // believed, "a" would be fetched from the host, which has it.
    engine::Files::getInstance().write(
        packaged.path() + "flist.txt",
        R"({"files": [{"file": "a", "md5": ")" + md5("packaged") + R"(", "size": 8}]})");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(run("", false), US_SUCCEED);  // of a server without files of its own
    EXPECT_THAT(fetched(), IsEmpty());
    publish("update/b", "new");
    EXPECT_EQ(run(), US_SUCCEED);
    // This looks at all requests since the test began, while fetched() above covers the latest
    // update alone.
    EXPECT_THAT(web.requests(), Not(Contains("/update/a")));
    EXPECT_EQ(onDevice("upd/b"), "new");
}

TEST_F(UpdateTest, ANewPackageIsntHiddenByOlderCopies) {
    const engine::Files& files = engine::Files::getInstance();
    for (const bool hadUpdates : {false, true}) {
        SCOPED_TRACE(hadUpdates);
        install({{"atlas", "1"}, {"table", "1"}}, {{"map", "1"}});
        EXPECT_EQ(run(), US_SUCCEED);
        // "map" is listed but is neither in the package nor on the device. The list of the package
        // counts it as known, so it isn't fetched now.
        EXPECT_THAT(fetched(), IsEmpty());
        EXPECT_EQ(onDevice("upd/flist.txt"), "");
        // These are older copies of four kinds: one that the next package lists but lacks, one it
        // knows nothing of, and two that it will hold without listing them.
        for (const char* name : {"map", "unlisted", "no longer listed", "config.xml"})
            files.write(device.path() + "upd/" + name, "1");
        // Once the older table comes by a complete update, which also notes it in a list on the
        // device, and once it lies there without any list. The new package has to win over both.
        if (hadUpdates) {
            publish("update/table", "2");
            publishList("/update/", R"({"file": "table", "md5": ")" + md5("2") + "\"}");
            EXPECT_EQ(run(), US_SUCCEED);
        } else {
            files.write(device.path() + "upd/table", "2");  // of an update that ended half way
        }

        // These go into the package but not into its list, so their older copies can be recognized
        // only by looking for the files themselves.
        for (const char* name : {"no longer listed", "config.xml"}) files.write(packaged.path() + name, "3");
        install({{"atlas", "3"}, {"table", "3"}}, {{"map", "3"}, {"sound", "3"}});
        publish("update/map", "3");
        EXPECT_EQ(run(), US_SUCCEED);
        // "map" is fetched because an outdated copy on the device would hide what the list
        // promises. "sound" is just as absent from the package, but has no copy on the device, so
        // it can wait.
        EXPECT_THAT(fetched(), ElementsAre("/update/map"));
        for (const char* name : {"atlas", "table", "map", "no longer listed", "config.xml"})
            EXPECT_EQ(files.readText(name), "3") << name;
        EXPECT_EQ(files.readText("unlisted"), "1");

        // From now on the lists are enough, until the next package. That one lacks a file.
        files.write(device.path() + "upd/map", "not looked at");
        EXPECT_EQ(run(), US_SUCCEED);
        EXPECT_EQ(onDevice("upd/map"), "not looked at");
        // The host still lists atlas, table, map and sound as "3", while this package has and
        // lists atlas alone. "table" is gone, "map" has the wrong text and "sound" is no longer
        // covered by the package's list, so all three are fetched.
        files.remove(packaged.path() + "table");
        files.write(packaged.path() + "flist.txt",
                    R"({"files": [{"file": "atlas", "md5": ")" + md5("3") + "\"}]}");
        update::followNewPackage();
        publish("update/table", "3");
        publish("update/sound", "3");
        EXPECT_EQ(run(), US_SUCCEED);
        EXPECT_THAT(fetched(), ElementsAre("/update/map", "/update/sound", "/update/table"));
        EXPECT_EQ(onDevice("upd/table"), "3");
        // The second round has to begin without the copies and the list of the first one.
        files.removeDirectory(device.path() + "upd/");
    }
}

// The last package is known by its place and by three of its files. Another one's copies go from the folder
// of updates alone: what else lies beside may be the player's own.
TEST_F(UpdateTest, OnlyAnotherPackageTakesCopiesAway) {
    const TemporaryFolder phone;
    ArchiveEntries assets;
    // Each file goes into the packaged folder and into the archive alike. So the package that is
    // later installed at another place differs from this one by its place alone.
    const auto add = [&](const std::string& name) {
        write(packaged.path() + name, "new");
        assets.emplace_back(name, "new");
    };
    for (const char* name : {"atlas", "map/1/ground"}) add(name);
    // The order of the cases matters: each one is compared with the package that the case before
    // it left. "The same" changes nothing, so the copies must stay.
    const struct {
        const char* package;
        std::function<void()> install;
        bool isAnother = true;
    } cases[] = {
        {"the first that is known", [] {}},
        {"the same", [] {}, false},
        {"another list", [&] { add("flist.txt"); }},
        {"another company", [&] { add("config.xml"); }},
        {"other keys", [&] { add("deployment.ini"); }},
        {"the same again", [] {}, false},
        {"the same at another place", [&] { installPackage(phone.path(), assets); }},
        {"and once more", [] {}, false},
    };
    // The copies have names that the package holds, except for the server list, which lies outside
    // the folder of updates and goes as well. Of the others one isn't in the package, and the rest
    // share a name with it but lie elsewhere.
    const std::vector<std::string> copies{"upd/atlas", "upd/map/1/ground", "CliOServerList.json"},
        others{"upd/fetched", "atlas", "west/atlas", "temp/atlas"};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.package);
        // All files are written anew for each case, so that one case can't profit from what
        // another one removed.
        for (const auto& names : {copies, others})
            for (const std::string& name : names) write(device.path() + name, "old");
        each.install();
        update::followNewPackage();
        for (const std::string& name : copies) EXPECT_EQ(onDevice(name), each.isAnother ? "" : "old") << name;
        for (const std::string& name : others) EXPECT_EQ(onDevice(name), "old") << name;
    }
}

// Killed at any moment, or without room for what it notes: the next start does it all. Some of what the
// package lacks is on the device already, in the right version or in another one.
TEST_F(UpdateTest, TheFirstStartOfAPackageMayEndHalfWay) {
    constexpr int trials = 10;
    const engine::Files& files = engine::Files::getInstance();
    // "film" is on the device as the package's list wants it and "map" is not, so just "map" has
    // to be fetched in the end.
    Texts inside, copies{{"film", "new"}, {"map", "old"}};
    for (int i = 0; i < 30; ++i) {
        inside["atlas" + std::to_string(i)] = "new";
        // The atlas files are in the package too, so their old copies have to go. The others are
        // unknown to the package and have to stay.
        for (const char* name : {"atlas", "fetched when it was needed"})
            copies[name + std::to_string(i)] = "old";
    }
    for (const char* name : {"film", "map"}) publish(std::string("update/") + name, "new");
    install(inside, {{"film", "new"}, {"map", "new"}});

    std::chrono::duration<double> whole{};  // what a start takes that nobody ends
    const auto killed = [&](int trial) {
        // The first trial runs to its end and is timed. The others are killed after a growing
        // share of that time: with 50 ms for the whole, trial 3 ends after 15 ms.
        if (trial == 0) {
            const auto begin = std::chrono::steady_clock::now();
            update::followNewPackage();
            whole = std::chrono::steady_clock::now() - begin;
            return;
        }
        const pid_t game = fork();
        if (game == 0) {
            update::followNewPackage();
            // The child is a copy of the test process. With _exit() it leaves without running the
            // handlers and static destructors that are the business of the parent.
            _exit(0);
        }
        std::this_thread::sleep_for(whole * trial / trials);
        kill(game, SIGKILL);
        // This waits until the child is really gone, so that it can't write any more while the
        // test goes on. A child that had already finished remains until this call, so the signal
        // can't hit another process.
        waitpid(game, nullptr, 0);
    };
    const auto withoutRoom = [](int trial) {
        // The trials leave room for 0, 400, 800 and so on up to 3600 bytes. The limit ends with
        // this function, so the start that follows has room again.
        const FullDevice full(trial * 400);
        update::followNewPackage();
    };
    int package = 0;
    for (const std::function<void(int)>& start : {std::function<void(int)>(killed), {withoutRoom}}) {
        for (int trial = 0; trial < trials; ++trial) {
            SCOPED_TRACE(trial);
            UpdateList former;
            // Each trial restores the device as the former package left it: the copies, and a list
            // that names all of them.
            for (const auto& [name, text] : copies) {
                files.write(device.path() + "upd/" + name, text);
                former[name] = {name, md5(text), 3};
            }
            writeJson(former, device.path() + "upd/flist.txt");
            // A number that wasn't used before makes this another package in each trial. Otherwise
            // followNewPackage() would have nothing to do after the first one.
            files.write(packaged.path() + "deployment.ini", std::to_string(++package));
            // This is the local function, which hides the fixture's method of that name. run()
            // below still calls the method.
            start(trial);

            update::followNewPackage();
            EXPECT_EQ(run(), US_SUCCEED);
            EXPECT_THAT(fetched(), ElementsAre("/update/map"));
            for (const auto& [name, text] : copies)
                EXPECT_EQ(files.readText(name), name.starts_with("fetched") ? "old" : "new") << name;
        }
    }
}

// The host's lists begin anew with a package, and their archives count from one again. Whoever chooses a
// server only after the next package has its files as well.
TEST_F(UpdateTest, AfterANewPackageTheFormerListsCountForNothing) {
    for (const std::string folder : {"", "east"}) {
        const std::string address = folder.empty() ? "update/" : "servers/east/";
        const Texts first{{"a", "2"}, {"b", "2"}};
        // The rows build on each other, first for everybody's folder and then for a server's. In
        // the first row b is in both archives and the later one wins: a from week1 is 2, b and c
        // from week2 are 3, hence "233".
        const struct {
            const char* change;
            std::vector<std::string> packages;  // what is in all files of each
            std::map<std::string, Texts> archives;
            std::string there;  // at a, b and c
            std::vector<std::string> fetched;
        } weeks[] = {
            {"two weeks",
             {"1"},
             {{"week1", first}, {"week2", {{"b", "3"}, {"c", "3"}}}},
             "233",
             {"start", "week1.zip", "week2.zip"}},
            {"two packages", {"4", "5"}, {}, "555", {}},
            {"the archive of the first week again", {}, {{"week1", first}}, "225", {"week1.zip"}},
            {"another second week", {}, {{"week2", {{"b", "6"}}}}, "265", {"week2.zip"}},
        };
        for (const auto& [change, packages, archives, there, expected] : weeks) {
            SCOPED_TRACE(folder + ": " + change);
            for (const std::string& text : packages) {
                engine::Files::getInstance().removeDirectory(host.path() + address);
                // The text stays the same with each package, so the file is fetched in the first
                // row and not again.
                publish(address + "start", "the same");
                for (const char* name : {"a", "b", "c", "config.xml"}) write(packaged.path() + name, text);
                // It is called for each package, but the update runs just once after them. In the
                // row with 4 and 5 the folder is thus not looked at while package 4 is installed.
                update::followNewPackage();
            }
            for (const auto& [name, files] : archives)
                writeArchive(host.path() + address + name + ".zip", {files.begin(), files.end()});
            // It is written after the package was followed, so the update itself must leave it
            // alone. An earlier one would have been taken away with the former package.
            write(device.path() + "CliOServerList.json", "of this start");
            EXPECT_EQ(run(folder, folder.empty()), US_SUCCEED);
            EXPECT_NE(onDevice("CliOServerList.json"), "");
            std::string seen;
            for (const char* name : {"a", "b", "c"}) seen += engine::Files::getInstance().readText(name);
            EXPECT_EQ(seen, there);
            std::vector<std::string> names = fetched();
            // This cuts the address and its leading slash: "/update/week1.zip" loses the seven
            // characters of "update/" and one more, and "week1.zip" remains.
            for (std::string& name : names) name.erase(0, address.size() + 1);
            EXPECT_EQ(names, expected);
        }
    }
}

// The list of the server is everybody's by now, to the last byte.
TEST_F(UpdateTest, AServersFormerFilesHideNoNewPackage) {
    publish("servers/east/map", "east");
    install({{"atlas", "1"}}, {{"map", "1"}});
    EXPECT_EQ(run("east", false), US_SUCCEED);
    install({{"atlas", "2"}}, {{"map", "2"}});
    // The server now answers with the same file that everybody's list comes from. Its own copy of
    // "map" from the first run must not hide the new version.
    web.answer("/servers/east/flist.txt\n file list");
    for (const char* name : {"atlas", "map"}) publish(std::string("servers/east/") + name, "2");
    EXPECT_EQ(run("east", false), US_SUCCEED);
    EXPECT_EQ(engine::Files::getInstance().readText("map"), "2");
}

// Whatever comes in place of a file, the old one stays, and the next start fetches the new one.
TEST_F(UpdateTest, NoGoodFileIsReplacedByABadOne) {
    publish("update/script.lua", "old");
    publish("update/other", "old");
    ASSERT_EQ(run(), US_SUCCEED);
    publish("update/script.lua", "the new script");
    publish("update/other", "new");

    // The expected reasons are regular expressions, so the dot in the first one matches any single
    // character. A refused request is made four times in one update, while a file with the wrong
    // contents is asked for once.
    const std::string isOther = "The file isn't what was expected";
    const struct {
        const char* trouble;
        std::string reason;
        int requests;
    } troubles[] = {{"status 403", "The server refused .status 403", 4},
                    {"text <html>Please log in to this network</html>", isOther, 1},
                    {"text ", isOther, 1}};
    for (const auto& [trouble, reason, expected] : troubles) {
        SCOPED_TRACE(trouble);
        web.answer(std::string("/update/script.lua\n ") + trouble);
        size_t before = web.requests().size();
        testing::internal::CaptureStderr();
        // The update succeeds although one file couldn't be replaced. The list on the device must
        // still show that file as outdated, or the last run of this test wouldn't fetch it.
        EXPECT_EQ(run(), US_SUCCEED);
        EXPECT_THAT(testing::internal::GetCapturedStderr(), ContainsRegex(reason));
        auto requests = web.requests();
        EXPECT_EQ(std::count(requests.begin() + before, requests.end(), "/update/script.lua"), expected);
        EXPECT_EQ(onDevice("upd/script.lua"), "old");
        EXPECT_EQ(onDevice("upd/other"), "new");
    }
    // An address without an answer below it takes the special answer back, and the file from the
    // folder is served again.
    web.answer("/update/script.lua");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(onDevice("upd/script.lua"), "the new script");
    // Nothing of the rejected answers may remain beside the files.
    EXPECT_THAT(engine::Files::getInstance().list(device.path() + "upd/"),
                ElementsAre("flist.txt", "other", "script.lua", "temp/"));
}

TEST_F(UpdateTest, AListThatDoesNotComeOrIsNoneChangesNothing) {
    publish("update/a", "one");
    ASSERT_EQ(run(), US_SUCCEED);
    std::string list = onDevice("upd/flist.txt");

    publish("nothing", "");
    // Spaces before the list are valid JSON and the list itself is the good one, so the size of
    // more than 33 MiB is the one thing that speaks against it.
    publish("huge", std::string(33 << 20, ' ') + list);
    for (std::string answer : {"text <html>Not today</html>", "file nothing", "file huge"}) {
        web.answer("/update/flist.txt\n " + answer);
        EXPECT_EQ(run(), US_FAILED) << answer;
        EXPECT_EQ(onDevice("upd/flist.txt"), list);
    }

    web.answer("/update/flist.txt\n status 404");
    EXPECT_EQ(run(), US_FAILED);
    EXPECT_EQ(lastTip, web.url("/update/flist.txt"));
    EXPECT_EQ(onDevice("upd/flist.txt"), list);
}

TEST_F(UpdateTest, AsksForAListUntilItComes) {
    publish("update/a", "one");
    publish("servers/east/b", "two");
    for (const auto& [folder, path] :
         {std::pair("", "/update/flist.txt"), {"east", "/servers/east/flist.txt"}}) {
        web.answer(std::string(path) + "\n status 404");
        EXPECT_EQ(run(folder, !*folder), US_FAILED);
        web.answer(std::string(path) + "\n list " + (*folder ? "servers/east" : "update"));
        // There is no new start here: the manager that has just failed asks again by itself and
        // has to get through.
        EXPECT_TRUE(framesUntil([this] { return manager->getState() == US_SUCCEED; }, 60, 0.1f));
    }
    EXPECT_EQ(onDevice("upd/a") + onDevice("east/b"), "onetwo");
}

// The line goes while the files come, and for longer than they are asked for. Some address may never answer.
TEST_F(UpdateTest, ALostLineLeavesNoHalfUpdate) {
    for (const bool returns : {true, false}) {
        const std::string name = returns ? "a" : "b";
        publish("update/" + name, name);
        // With returns set, exchange() gives true once, so the address is spoilt at the first
        // report of a download and stays right after that. Otherwise it is spoilt at each one.
        // When the list is asked for, the right address is put back, so just the files are out of
        // reach.
        reported = [&, toLose = true](UpdateState state) mutable {
            auto& host = gameConfig::getInstance()->logger.officialurl.front();
            if (state == US_DOWNLOADING && (std::exchange(toLose, false) || !returns))
                host = "http://127.0.0.1:9/";
            if (state == US_DOWN_VERSION) host = web.url("/update/");
        };
        start();
        ASSERT_TRUE(framesUntil([this] { return isDone(); }, 60, 0.1f));
        // The update ends well even if the file can never be had. What matters then is that
        // nothing of it is on the device.
        EXPECT_EQ(manager->getState(), US_SUCCEED);
        EXPECT_EQ(onDevice("upd/" + name), returns ? name : "");
    }
}

// One of the listed files changes all the time, as a log of the host does, and with it the list.
TEST_F(UpdateTest, AnUpdateEndsThoughTheListNeverStaysTheSame) {
    publish("update/log", "one");
    // Each time the list is asked for, it has the digest of a new number. The file says "one"
    // throughout and so never fits, yet the manager must not go round for ever.
    reported = [&, number = 0](UpdateState state) mutable {
        if (state != US_DOWN_VERSION) return;
        const std::string digest = md5(std::to_string(++number));
        publishList("/update/", R"({"file": "log", "md5": ")" + digest + R"("})");
    };
    start();
    EXPECT_TRUE(framesUntil([this] { return manager->getState() == US_SUCCEED; }, 60, 0.1f));
}

// Whatever is wrong with a file for good, it is asked for a bounded number of times, and the player gets in.
TEST_F(UpdateTest, AFewBrokenFilesKeepNobodyOut) {
    // The numbers hold for one start. A file that isn't found is asked for four times under one
    // list, wrong contents once although the list is fetched again, and a server error four times
    // under each of two lists. 0 means that the requests aren't counted.
    const struct {
        const char* answer;
        bool isListChanging;  // each time, with one of its files
        ptrdiff_t asked, lists;
    } troubles[] = {{"status 404", false, 4, 1},  {"text another", false, 1, 2},
                    {"text another", true, 1, 2}, {"status 500", false, 4 + 4, 2},
                    {"status 503", false, 0, 2},  {"cut 0", true, 0, 2}};
    publish("update/log", "one");
    publish("update/broken", "broken");
    for (const auto& [answer, isListChanging, asked, lists] : troubles) {
        SCOPED_TRACE(answer);
        // The text differs in each row, so the good file has to be fetched each time, and must
        // arrive in spite of the broken one.
        const std::string good = answer + std::to_string(isListChanging);
        publish("update/good", good);
        web.answer(std::string("/update/broken\n ") + answer);
        reported = [&, number = 0](UpdateState state) mutable {
            if (state != US_DOWN_VERSION) return;
            publishList("/update/", entry("log", isListChanging ? std::to_string(++number) : "one") + "," +
                                        entry("broken", "broken") + "," + entry("good", good));
        };
        start();
        ASSERT_TRUE(framesUntil([this] { return manager->getState() == US_SUCCEED; }, 60, 0.2f));
        EXPECT_EQ(onDevice("upd/good"), good);
        const std::vector<std::string> requests = latestRequests();
        EXPECT_EQ(std::ranges::count(requests, "/update/flist.txt"), lists);
        if (asked == 0) continue;  // that depends on the time
        EXPECT_EQ(std::ranges::count(requests, "/update/broken"), asked);
    }
}

// The player ends the game while a large file comes.
TEST_F(UpdateTest, WhatHasComeOfAFileStaysForTheNextStart) {
    std::string film(3000000, ' ');
    // The bytes vary over the file, so a rest that was joined on at the wrong place would show in
    // the comparison at the end.
    for (size_t i = 0; i < film.size(); ++i) film[i] = static_cast<char>(i * i >> 8);
    publish("update/film", film);
    web.answer("/update/film\n slow 2000000");
    const std::string parts = device.path() + "upd/temp/parts/";
    // This gives 0 if there is no part at all, so a part that is removed and begun anew is noticed
    // just like one that is cut.
    const auto partSize = [&] {
        const std::vector<std::string> names = engine::Files::getInstance().list(parts);
        return names.empty() ? int64_t(0) : engine::Files::getInstance().size(parts + names.front());
    };
    start();
    ASSERT_TRUE(framesUntil([&] { return partSize() > 1000000; }));
    manager = nullptr;
    // The condition is never true, so this just lets the loop run for a while. Whatever was still
    // under way can end before the size is taken.
    framesUntil([] { return false; }, 0.1);
    const int64_t came = partSize();
    EXPECT_GT(came, 1000000);

    // The smallest size seen after the new start must be the one that was left. If the download
    // began from nothing again, this would drop below it, even if the file was complete in the
    // end.
    int64_t least = came;
    start();
    ASSERT_TRUE(framesUntil([&] {
        least = std::min(least, partSize());
        return partSize() > came;
    }));
    EXPECT_EQ(least, came);
    EXPECT_TRUE(framesUntil([this] { return manager->getState() == US_SUCCEED; }, 60));
    EXPECT_EQ(onDevice("upd/film"), film);
    EXPECT_THAT(engine::Files::getInstance().list(parts), IsEmpty());
}

// All that is new would need more room than there is, but each new file replaces an old one.
TEST_F(UpdateOfASmallDisk, BringsTheFilesOneByOneWhenThereIsLittleRoom) {
    constexpr size_t large = 1000000, small = 100000;
    if (!mountAt(device.path(), 40 << 20)) GTEST_SKIP() << "no disk can be mounted here";
    for (const char version : {'1', '2'}) {
        std::mt19937 dice(version);
        const auto text = [&](size_t size) {
            // The first byte tells the version and is checked below. The rest is random, so the
            // archives can't be much smaller than their contents, and one version takes 12 ×
            // 100000 + 5 × 1000000 = 6200000 bytes when unpacked.
            std::string bytes(size, version);
            std::ranges::generate(bytes.begin() + 1, bytes.end(), [&] { return static_cast<char>(dice()); });
            return bytes;
        };
        for (int i = 0; i < 12; ++i) publish("update/" + std::to_string(i), text(small));
        for (int i = 0; i < 5; ++i) {
            const std::string name = "week" + std::to_string(i);
            writeArchive(host.path() + "update/" + name + ".zip", {{name, text(large)}});
        }
        start();
        EXPECT_TRUE(framesUntil([this] { return manager->getState() == US_SUCCEED; }, 60, 0.1f));
        for (int i = 0; i < 12; ++i) EXPECT_EQ(onDevice("upd/" + std::to_string(i)).front(), version);
        for (int i = 0; i < 5; ++i) EXPECT_EQ(onDevice("upd/week" + std::to_string(i)).front(), version);
        fill(2500000);
    }
    // The player must not have been asked for room at any time, in neither of the two rounds.
    EXPECT_EQ(tips, "");
}

TEST_F(UpdateTest, OfTwoClientsOneUpdatesAtATime) {
    publish("update/a", "one");
    // The delay keeps the first client busy with its file while the second one starts.
    web.answer("/update/a\n wait 0.2");
    start();
    // Without this reference the next start() would let go of the first manager in the middle of
    // its update.
    const engine::Ref<UpdateManager> first = manager;
    start();
    EXPECT_TRUE(framesUntil([this] { return manager->getState() == US_SUCCEED; }, 60, 0.1f));
    EXPECT_EQ(first->getState(), US_SUCCEED);
    // The second client asks for its list only after the first one has its file, and then finds
    // "a" on the device and doesn't fetch it.
    EXPECT_THAT(web.requests(), ElementsAre("/update/flist.txt", "/update/a", "/update/flist.txt"));

    // One that waits for its server holds up nobody.
    web.answer("/servers/east/flist.txt\n status 404");
    EXPECT_EQ(run("east", false), US_FAILED);
    // This keeps the failed manager alive, so it goes on trying to reach its server while
    // everybody's update runs.
    const engine::Ref<UpdateManager> waiting = manager;
    EXPECT_EQ(run(), US_SUCCEED);
}

// Of all files only the small ones can be kept, then also the archive, but not what is in it.
TEST_F(UpdateTest, WaitsForRoomOnAFullDevice) {
    publish("update/small", "s");
    publish("update/large", std::string(100000, 'l'));
    writeArchive(host.path() + "update/week1.zip", {{"inside", std::string(200000, 'i')}});
    engine::Files::getInstance().makeDirectories(device.path() + "upd/temp/parts/not/removed");
    // With 50000 bytes the small file fits and the large one of 100000 doesn't. With 150000 that
    // one fits as well, but not the 200000 that come out of the archive.
    for (const rlim_t most : {50000, 150000}) {
        const FullDevice full(most);
        tips.clear();
        start();
        ASSERT_TRUE(framesUntil([this] { return !tips.empty(); }));
        // While there is no room, nothing may be asked for again and again: the count must be the
        // same half a second later.
        const size_t requests = web.requests().size();
        framesUntil([] { return false; }, 0.5, 0.1f);
        EXPECT_EQ(web.requests().size(), requests);
        EXPECT_EQ(manager->getState(), US_FAILED);
    }
    // Whoever makes room may remove the folder of the updates as well.
    engine::Files::getInstance().removeDirectory(device.path() + "upd");
    // The limit ended with the loop's scope. The same manager has to notice that by itself, and to
    // make its folders again.
    EXPECT_TRUE(framesUntil([this] { return manager->getState() == US_SUCCEED; }, 60, 0.1f));
    EXPECT_EQ(onDevice("upd/small") + onDevice("upd/large"), "s" + std::string(100000, 'l'));
    EXPECT_EQ(onDevice("upd/inside"), std::string(200000, 'i'));
}

// The process ends half way: the next start fetches only what is missing.
TEST_F(UpdateTest, GoesOnWhereItWasEnded) {
    for (int i = 0; i < 40; ++i) publish("update/" + std::to_string(i), "file " + std::to_string(i));
    web.answer("/update/1\n silent");  // nor do 10 to 19 come
    start();
    ASSERT_TRUE(framesUntil([this] {
        const auto names = engine::Files::getInstance().list(device.path() + "upd/");
        // The names of the files have one or two characters, so the list and the temporary folder
        // aren't counted. Of 40 files the silent ones are 1 and 10 to 19, which leaves 29.
        return std::count_if(names.begin(), names.end(), [](auto& name) { return name.size() <= 2; }) == 29;
    }));
    manager = nullptr;
    framesUntil([] { return false; }, 0.1);
    // The list is written when the update is complete. Without it, the next start has to find out
    // from the files themselves what is there.
    EXPECT_EQ(onDevice("upd/flist.txt"), "");

    web.answer("/update/1");
    size_t before = web.requests().size();
    EXPECT_EQ(run(), US_SUCCEED);
    // Eleven files are missing, and the list makes twelve.
    EXPECT_LE(web.requests().size() - before, 12u);
    for (int i = 0; i < 40; ++i) {
        EXPECT_EQ(onDevice("upd/" + std::to_string(i)), "file " + std::to_string(i));
    }
}

// The host lists the former version again while half of the bad one is here.
TEST_F(UpdateTest, ABadUpdateThatIsTakenBackLeavesNothing) {
    for (const bool hadUpdates : {false, true}) {
        SCOPED_TRACE(hadUpdates);
        install({{"script", "good"}});
        publish("update/script", "good");
        if (hadUpdates) {
            // install() has left a fixed list at this address. From here on the list follows the
            // folder again.
            web.answer("/update/flist.txt\n list update");
            publish("update/more", "good");
            EXPECT_EQ(run(), US_SUCCEED);
        }
        publish("update/script", "bad");
        publish("update/slow", "bad");
        // The silent file keeps the update from ending, so the bad script is on the device while
        // the update is still half done.
        web.answer("/update/flist.txt\n list update\n/update/slow\n silent");
        start();
        ASSERT_TRUE(framesUntil([this] { return onDevice("upd/script") == "bad"; }));
        manager = nullptr;

        // The package is the same as before, so its start has no reason to take copies away. It is
        // left to the update to see that the bad script hides the good one.
        install({{"script", "good"}});
        publish("update/script", "good");
        web.answer("/update/slow");
        EXPECT_EQ(run(), US_SUCCEED);
        EXPECT_EQ(engine::Files::getInstance().readText("script"), "good");
        engine::Files::getInstance().removeDirectory(device.path() + "upd/");
    }
}

// Of several archives with the same file the last one by its path wins, and an archive over a single file
// that hasn't changed since, in whatever order they come. Only what is really missing is fetched.
TEST_F(UpdateTest, WhatLiesAtANameFollowsFromTheList) {
    // The rows build on each other. In the first, week10 counts as later than week9, so a is X,
    // while b comes from week9 and c doesn't exist yet: "X9". When week9 is corrected, a stays X
    // and just b becomes 8. A name that isn't UTF-8 must not get in the way.
    const struct {
        const char* change;
        Texts singles;
        std::map<std::string, Texts> archives;
        std::string there;  // at a, b and c
        std::vector<std::string> fetched;
    } weeks[] = {
        {"numbers count by value",
         {{"a", "0"}},
         {{"week9", {{"a", "9"}, {"b", "9"}}}, {"week10", {{"a", "X"}, {"\xc6\xe4", "not UTF-8"}}}},
         "X9",
         {"a", "week10.zip", "week9.zip"}},
        {"an old archive is corrected", {}, {{"week9", {{"a", "8"}, {"b", "8"}}}}, "X8", {"week9.zip"}},
        {"an old one comes late",
         {},
         {{"week2", {{"a", "2"}, {"b", "2"}, {"c", "2"}}}},
         "X82",
         {"week2.zip"}},
        {"a single file changes", {{"a", "1"}}, {}, "182", {"a"}},
        {"and another, before its archive",
         {{"b", "1"}},
         {{"week11", {{"b", "Y"}}}},
         "1Y2",
         {"b", "week11.zip"}},
        {"a correction no longer has a file", {}, {{"week11", {{"c", "Y"}}}}, "11Y", {"b", "week11.zip"}},
        {"and again", {}, {{"week11", {{"a", "Y"}}}}, "Y12", {"week11.zip", "week2.zip"}},
        {"one holds an archive of another one's name",
         {},
         {{"week1", {{"week9.zip", "0"}}}, {"week9", {{"b", "7"}, {"d", "7"}}}},
         "Y72",
         {"week1.zip", "week9.zip"}},
    };
    // When a corrected archive no longer holds a file, the one below it shows again and has to be
    // fetched, as it was overwritten. Without b in week11 the single b is needed, and without c in
    // it, week2.
    for (const auto& [change, singles, archives, there, expected] : weeks) {
        SCOPED_TRACE(change);
        for (const auto& [name, text] : singles) publish("update/" + name, text);
        for (const auto& [name, files] : archives)
            writeArchive(host.path() + "update/" + name + ".zip", {files.begin(), files.end()});
        EXPECT_EQ(run(), US_SUCCEED);
        EXPECT_EQ(onDevice("upd/a") + onDevice("upd/b") + onDevice("upd/c"), there);
        EXPECT_EQ(fetched(), inUpdate(expected));
        // The second run shows that what was noted agrees with the host, so nothing is fetched
        // over and over.
        EXPECT_EQ(run(), US_SUCCEED);
        EXPECT_THAT(fetched(), IsEmpty());
    }

    // One that the host has lost keeps no others away, and what it brought stays.
    publish("update/week11.zip", "another");
    web.answer("/update/week11.zip\n status 404");
    // a stays Y from the lost week11, b stays 7 from week9, and c becomes 3, since week3 comes
    // after week2: "Y73".
    writeArchive(host.path() + "update/week3.zip", {{"a", "3"}, {"c", "3"}});
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(onDevice("upd/a") + onDevice("upd/b") + onDevice("upd/c"), "Y73");
}

// Nobody knows what was in the archives that came with the package. So those behind one that replaces any
// file come as well, once.
TEST_F(UpdateTest, ThePackageHoldsWhatWasInItsArchives) {
    const auto publishWeek = [&](const std::string& week, const std::string& text) {
        // "inside" is in each archive and shows which one wins. The other name belongs to one week
        // and shows whether that archive was unpacked.
        writeArchive(host.path() + "update/week" + week + ".zip", {{"inside", text}, {"only" + week, text}});
    };
    const engine::Files& files = engine::Files::getInstance();
    publish("update/inside", "0");
    // To the former package came others of these names.
    for (const char* week : {"1", "2", "3", "4"}) publishWeek(week, "former");
    EXPECT_EQ(run(), US_SUCCEED);
    files.remove(host.path() + "update/week4.zip");

    for (const char* week : {"1", "2", "3"}) publishWeek(week, week);
    UpdateList list;
    // The package lists the archives with their digests, but holds just what was in them. The text
    // of "inside" is that of week3, the last one.
    for (const char* name : {"inside", "week1.zip", "week2.zip", "week3.zip"})
        list[name] = {name, base::fileDigest(host.path() + "update/" + name), 1};
    writeJson(list, packaged.path() + "flist.txt");
    for (const auto& [name, text] : Texts{{"inside", "3"}, {"only1", "1"}, {"only2", "2"}, {"only3", "3"}})
        files.write(packaged.path() + name, text);
    update::followNewPackage();

    const auto seen = [&] {
        return files.readText("inside") + files.readText("only1") + files.readText("only2") +
               files.readText("only3");
    };
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_THAT(fetched(), IsEmpty());
    publishWeek("4", "4");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(fetched(), inUpdate({"week4.zip"}));
    EXPECT_EQ(seen(), "4123");
    // Its one file is new and replaces nothing, so the archives behind it needn't come, although
    // week2 and week3 sort after it.
    writeArchive(host.path() + "update/week1a.zip", {{"new", "1"}});
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(fetched(), inUpdate({"week1a.zip"}));
    // This one replaces "inside", and nobody knows yet whether week3 has that file, so week3 comes
    // as well. week4 was fetched before and its contents are known, so "inside" stays 4.
    publishWeek("2", "B");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(fetched(), inUpdate({"week2.zip", "week3.zip"}));
    EXPECT_EQ(seen(), "41B3");
    // By now the contents of the later archives are known, so the changed one comes alone.
    publishWeek("1", "A");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(fetched(), inUpdate({"week1.zip"}));
    EXPECT_EQ(seen(), "4AB3");
}

TEST_F(UpdateTest, UnpacksAnArchiveThatHadArrivedBeforeItWasEnded) {
    publish("update/pack.zip", zip("inside", "content"));
    publish("update/slow", "late");
    web.answer("/update/slow\n silent");
    start();
    // The archive lies complete on the device but is not unpacked while the silent file holds up
    // the update. It has to be unpacked at the next start.
    ASSERT_TRUE(framesUntil([this] { return !onDevice("upd/pack.zip").empty(); }));
    manager = nullptr;

    web.answer("/update/slow");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_EQ(onDevice("upd/inside"), "content");
}

TEST_F(UpdateTest, TakesEmptyFilesAndOtherSizesButNoEndlessOnes) {
    publish("update/empty", "");
    publish("update/grown", "longer than listed");
    publish("update/endless", std::string(65 << 20, 'x'));
    // With "preload" in place of a digest the contents can't be compared. So "grown" is taken with
    // 18 bytes although 3 are listed, while "endless" with 65 MiB instead of 1000 bytes is given
    // up and not noted.
    publishList(
        "/update/",
        R"({"file": "empty", "md5": "d41d8cd98f00b204e9800998ecf8427e", "size": 0},)"
        R"({"file": "grown", "md5": "preload", "size": 3}, {"file": "endless", "md5": "preload", "size": 1000})");
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_NE(listed("empty"), "");
    EXPECT_EQ(onDevice("upd/grown"), "longer than listed");
    EXPECT_EQ(listed("endless"), "");
    EXPECT_THAT(engine::Files::getInstance().list(device.path() + "upd/"),
                ElementsAre("empty", "flist.txt", "grown", "temp/"));
}

TEST_F(UpdateTest, TriesAFailedFileAgainBeforeTheOthers) {
    for (char name = 'a'; name <= 'h'; ++name) publish(std::string("servers/east/") + name, "text");
    web.answer("/servers/\n folder servers\n wait 0.05\n/servers/east/h\n status 404");
    EXPECT_EQ(run("east", false), US_SUCCEED);
    // "a" is asked for last of all. The repeated requests for "h" thus came before it and were not
    // put off until the other files were done.
    EXPECT_EQ(web.requests().back(), "/servers/east/a");
}

// As common tools write them, with digests in capitals.
TEST_F(UpdateTest, AListMayWriteItsNamesInOtherWays) {
    // The raw strings keep both backslashes, which JSON reads as one. The way of writing is also
    // the text of the files, so each round has something new to fetch.
    for (const std::string way : {"xml/", "./xml/", R"(xml\\)", R"(.\\xml\\)"}) {
        SCOPED_TRACE(way);
        publish("update/xml/a.xml", way);
        writeArchive(host.path() + "update/xml/week1.zip", {{"inside", way}});
        std::string entries;
        for (const char* name : {"a.xml", "week1.zip"}) {
            std::string digest = base::fileDigest(host.path() + "update/xml/" + name);
            std::ranges::transform(digest, digest.begin(), toupper);
            entries += R"({"file": ")" + way + name + R"(", "md5": ")" + digest + "\"},";
        }
        // JSON allows no comma after the last entry.
        entries.pop_back();
        publishList("/update/", entries);
        EXPECT_EQ(run(), US_SUCCEED);
        EXPECT_EQ(onDevice("upd/xml/a.xml") + onDevice("upd/xml/inside"), way + way);
        EXPECT_EQ(run(), US_SUCCEED);
        // A name must be noted in one form, however the list writes it. Otherwise each start would
        // take the files for new ones.
        EXPECT_THAT(fetched(), IsEmpty());
    }
}

TEST_F(UpdateTest, NothingIsWrittenOutsideTheUpdateFolders) {
    publish("update/a.zip", zip("../../escaped", "x"));
    publish("secret", "x");
    std::string entries;
    // Four backslashes are two in the string and one after the JSON is read. The names go up by
    // relative or absolute paths, are empty, or would replace the manager's own list.
    for (const char* name : {"../escaped", "/tmp/escaped", "a/../../escaped", "..\\\\escaped", "",
                             "flist.txt", "./flist.txt", "a\\\\..\\\\..\\\\escaped"}) {
        entries += std::string(R"({"file": ")") + name + R"(", "md5": ")" + md5("x") + "\", \"size\": 1},";
    }
    publishList("/update/",
                entries + R"({"file": "a.zip", "md5": ")" +
                    c_md5_creator().make(zip("../../escaped", "x").data(), zip("../../escaped", "x").size()) +
                    R"("})");
    // Such entries are passed over, and the update as a whole doesn't fail because of them. For a
    // server's folder that leads elsewhere, below, it does.
    EXPECT_EQ(run(), US_SUCCEED);
    EXPECT_THAT(engine::Files::getInstance().list(device.path()), ElementsAre("upd/"));
    EXPECT_THAT(engine::Files::getInstance().list(device.path() + "upd/"),
                ElementsAre("flist.txt", "temp/", "unpacked/"));
    EXPECT_EQ(run("../elsewhere", false), US_FAILED);
    EXPECT_THAT(engine::Files::getInstance().list(device.path()), ElementsAre("upd/"));
}

// It names nothing, which is no failure. Everybody's may not be empty.
TEST_F(UpdateTest, AServerMayHaveAnEmptyList) {
    publish("nothing", "");
    for (const auto& [answer, isList] : {std::pair("file nothing", true),
                                         {"file line", true},
                                         {"text {}", true},
                                         {"text {\"version\": \"1.0.0\"}", true},
                                         {"text {\"files\": []}", true},
                                         {"text <html>Please log in</html>", false},
                                         {"text []", false}}) {
        web.answer(std::string("/servers/east/flist.txt\n ") + answer);
        EXPECT_EQ(run("east", false), isList ? US_SUCCEED : US_FAILED) << answer;
    }
}

// Damaged files are removed, and required tables that can't be read, or are gone, are fetched again: from
// wherever they came.
TEST_F(UpdateTest, WhatLeavesTheDeviceComesAgain) {
    const engine::Files& files = engine::Files::getInstance();
    install({{"atlas", "old"}, {"map", "old"}});
    web.answer("/update/flist.txt\n list update");
    publish("update/atlas", "new");
    publish("servers/east/map", "east");
    for (const char* folder : {"", "east"}) EXPECT_EQ(run(folder, !*folder), US_SUCCEED);

    // This takes the bare name, as the game knows it. Once the copies of everybody and of the
    // server are gone, the search finds the package's own files again, hence "oldold".
    base::removeDamagedFile("atlas");
    base::removeDamagedFile("map");
    EXPECT_EQ(files.readText("atlas") + files.readText("map"), "oldold");
    // The lists of the host haven't changed, so the files come again because their removal was
    // noticed.
    for (const char* folder : {"", "east"}) EXPECT_EQ(run(folder, !*folder), US_SUCCEED);
    EXPECT_EQ(files.readText("atlas") + files.readText("map"), "neweast");

    publish("servers/east/xml/MapBaseXML.xml", "<root/>");
    EXPECT_EQ(run("east", false), US_SUCCEED);
    for (const bool isGone : {false, true}) {
        const std::string table = device.path() + "east/xml/MapBaseXML.xml";
        isGone ? files.remove(table) : files.write(table, "damaged");
        // The failed reading is what makes the next update look at the table. An update on its own
        // trusts its list and would leave damaged text alone.
        EXPECT_FALSE(TextLoader::LoadAllTable());
        EXPECT_EQ(run("east", false), US_SUCCEED);
        EXPECT_EQ(files.readText("xml/MapBaseXML.xml"), "<root/>");
    }
}

// A server's own files, archives among them, come into a folder that is looked through first.
TEST_F(UpdateTest, AServerHasItsOwnFiles) {
    publish("update/big.mp3", "music");
    publish("servers/east/logo.png", "east");
    publish("servers/east/ui.zip", zip("ui/a.txt", "unpacked"));
    publish("servers/east/more.zip", zip("b.txt", "too"));
    const std::string packed = zip("ui/a.txt", "unpacked"), more = zip("b.txt", "too");
    // This hides the fixture's method and takes a digest instead of a text, so that "preload" can
    // be given as one.
    auto entry = [](const char* name, const std::string& md5) {
        return std::string(R"({"file": ")") + name + R"(", "md5": ")" + md5 + "\"}";
    };
    publishList("/servers/east/", entry("logo.png", md5("east")) + "," + entry("big.mp3", "preload") + "," +
                                      entry("ui.zip", md5(packed)) + "," + entry("more.zip", md5(more)));
    EXPECT_EQ(run("east", false), US_SUCCEED);
    EXPECT_THAT(states, ElementsAre(US_DOWN_VERSION, US_CHECK_VERSION, US_DOWNLOADING, US_UNZIP, US_SUCCEED));
    EXPECT_EQ(engine::Files::getInstance().readText("logo.png"), "east");
    EXPECT_EQ(onDevice("east/ui/a.txt"), "unpacked");
    EXPECT_EQ(onDevice("east/b.txt"), "too");
    EXPECT_EQ(onDevice("east/ui.zip"), "");
    // The server lists this file with "preload", which stands for everybody's version. So it comes
    // from the common folder and into the common one.
    EXPECT_EQ(onDevice("upd/big.mp3"), "music");
    // The archive itself is gone after unpacking, and its digest in the list is what keeps it from
    // being fetched again.
    EXPECT_EQ(listed("ui.zip", "east/flist.txt"), md5(packed));
    EXPECT_EQ(listed("big.mp3", "east/flist.txt"), "preload");

    // What becomes everybody's again isn't hidden by the server's own, whether everybody's is here or not.
    publish("update/logo.png", "everybody");
    // In the first round everybody's logo isn't on the device yet and has to be fetched. In the
    // second it is there, and the server's copy alone has to go.
    for (const bool isHere : {false, true}) {
        publishList("/servers/east/", entry("logo.png", md5("east")));
        EXPECT_EQ(run("east", false), US_SUCCEED);
        EXPECT_EQ(engine::Files::getInstance().readText("logo.png"), "east");
        publishList("/servers/east/", entry("logo.png", "preload"));
        EXPECT_EQ(run("east", false), US_SUCCEED);
        EXPECT_EQ(engine::Files::getInstance().readText("logo.png"), "everybody") << isHere;
    }
    // From here on the logo exists in the server's folder alone, so whether it is found depends on
    // which server is chosen.
    engine::Files::getInstance().remove(device.path() + "upd/logo.png");
    publishList("/servers/east/", entry("logo.png", md5("east")));
    EXPECT_EQ(run("east", false), US_SUCCEED);

    for (const char* next : {"west", ""}) {
        // Creating a manager is enough to choose the folder that is searched first, without any
        // update. The manager itself isn't kept.
        UpdateManager::createWithUrl("east", false);
        EXPECT_TRUE(engine::Files::getInstance().exists("logo.png"));
        // What was loaded for one server must not be used for the next one, so this entry has to
        // be gone after the change, just like the server's files.
        MapXMLArea::getInstance().add("plain", std::make_shared<ZMPAreaZone>());
        UpdateManager::createWithUrl(next, false);
        EXPECT_FALSE(engine::Files::getInstance().exists("logo.png")) << next;
        EXPECT_FALSE(MapXMLArea::getInstance().getZMPZone("plain")) << next;
    }
}
