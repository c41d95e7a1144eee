// Weeks of a game's life with every trouble that a player meets: the host publishes files, archives, packages
// and a server's own files, corrects them and takes them back, while starts of the game lose the line, meet a
// crowded, outdated or half broken host or somebody's login page, have no room, and are killed. Every start
// ends, and fetches little more than it lacks. After an undisturbed one the player has what the host lists,
// and earlier if the trouble was over before the start was. What is broken on the host keeps nothing else
// away.
#include <gmock/gmock.h>
#include <signal.h>
#include <sys/wait.h>

#include <random>

#include "app/update_manager.h"
#include "base/md5.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "resource/down_load_manager.h"
#include "support/archives.h"
#include "support/full_device.h"
#include "support/http_server.h"
#include "support/temporary_folder.h"

using engine::Files;

namespace {

using Texts = std::map<std::string, std::string>;  // by name

std::string md5(const std::string& text) {
    return c_md5_creator().make(text.data(), text.size());
}

// In the order in which they count: by path, with numbers by their value.
const std::vector<std::string> archiveNames{"maps.zip",  "packed/8.zip", "packed/11.zip",
                                            "week2.zip", "week9.zip",    "week10.zip"};

struct File {
    std::string text;
    int edition = 0;  // grows with all that is published
};
struct Archive {
    Texts inside;
    std::string bytes;
    int edition = 0;
    bool isNew = true;  // the player may lack it yet
};
struct Folder {
    std::string address;
    std::map<std::string, File> files;
    std::map<int, Archive> archives;   // by their places among the names
    std::set<std::string> everybodys;  // marked so in a server's list
};
struct Host {
    Folder everybody{"/update/"}, server{"/servers/east/"};
};

// What belongs at a name, and the address that brings it.
struct Sight {
    std::string text, source;
};

// The rules of a list. Of several archives with the same file the last one counts. So does an archive's file
// over a single one, unless that was published after the archive had come to the player.
std::map<std::string, Sight> sightsOf(const Folder& folder) {
    std::map<std::string, Sight> sights;
    for (const auto& [name, file] : folder.files) sights[name] = {file.text, folder.address + name};
    for (const auto& [place, archive] : folder.archives) {
        for (const auto& [name, text] : archive.inside) {
            const auto single = folder.files.find(name);
            if (single != folder.files.end() && single->second.edition > archive.edition) {
                sights[name] = {single->second.text, folder.address + name};
            } else {
                sights[name] = {text, folder.address + archiveNames[place]};
            }
        }
    }
    return sights;
}

class Weeks {
public:
    explicit Weeks(unsigned seed) : m_dice(seed) {
        gameConfig::getInstance()->logger.officialurl = {m_server.url("/update/")};
        gameConfig::getInstance()->logger.oemurl = {m_server.url("/servers/")};
        m_server.answerBy("/", [this](const HttpServer::Request& request) { return admit(request); });
        m_host.everybody.files["clock"].text = "clock";
        for (int i = 0; i < 4; ++i) changeFiles(m_host.everybody);
        installPackage();
    }
    ~Weeks() { m_quiet.unlock(); }

    void pass() {
        m_isRestless = chance(3) == 0;
        for (int change = chance(4); change >= 0; --change) publish();
        for (int start = chance(3); start > 0; --start) troubledStart();

        beginTrouble(Trouble::none);
        if (chance(3) == 0) breakFiles(20);  // for good
        EXPECT_TRUE(isPlaying(start(60))) << "the update doesn't end";
        EXPECT_LE(m_bytes, 2 * bytesOf(m_host)) << "files come again and again";
        compare(m_host);
        for (Folder* folder : {&m_host.everybody, &m_host.server}) {
            for (auto& [place, archive] : folder->archives) {
                archive.isNew = m_broken.contains(folder->address + archiveNames[place]);
            }
        }
        m_isRestless = false;
        EXPECT_TRUE(isPlaying(start(60)));
        EXPECT_EQ(m_bytes, 0) << "what is here comes again";
        compare(m_host);
    }

private:
    enum class Trouble {
        none,
        crowded,
        cut,  // no connection brings a whole file
        publishing,
        // The player may have to wait for the end of these.
        full,
        gap,
        busy,
        page,
        // Some files are broken.
        fileGone,
        fileBusy,
        filePage,
        fileOutdated,
        count
    };

    int chance(int count) { return std::uniform_int_distribution<int>(0, count - 1)(m_dice); }
    File newFile(const std::string& name) {
        std::string text = name + " " + std::to_string(++m_editions) + " ";
        text.resize(text.size() + (chance(4) == 0 ? 60000 : chance(300)), 'x');
        return {text, m_editions};
    }

    // The host.

    void publish() {
        m_former.push_back(m_host);
        const bool isServers = chance(3) == 0;
        Folder& folder = isServers ? m_host.server : m_host.everybody;
        const Host& former = m_former[chance(m_former.size())];
        switch (chance(9)) {
            case 0:
                return installPackage();
            case 1:
                return takeBack(folder, isServers ? former.server : former.everybody);
            case 2:
            case 3:
            case 4:
                return changeArchive(folder);
            case 5:
            case 6:
                return changeSharedFile(folder);
            default:
                return changeFiles(folder);
        }
    }
    void changeFiles(Folder& folder) {
        const bool isServers = &folder == &m_host.server;
        for (int i = chance(4) == 0 ? 20 : chance(3); i >= 0; --i) {
            const std::string name = "file" + std::to_string(chance(20));
            if (isServers && m_host.everybody.files.contains(name) && chance(2) == 0) {
                folder.everybodys.insert(name);
            } else {
                folder.everybodys.erase(name);
                folder.files[name] = newFile(folder.address + name);
            }
        }
        if (isServers || chance(2) == 0) return;
        for (const std::string name : {"rawImg/1.png", "rawImg/1.plist"}) folder.files[name] = newFile(name);
    }
    // What archives have too. While it is open which of them reaches a player first, the host waits.
    void changeSharedFile(Folder& folder) {
        const std::string name = "packed/" + std::to_string(chance(6));
        for (const auto& [place, archive] : folder.archives) {
            if (archive.isNew && archive.inside.contains(name)) return;
        }
        folder.files[name] = newFile("single " + name);
    }
    void changeArchive(Folder& folder) {
        const int place = chance(archiveNames.size());
        Texts inside = folder.archives[place].inside;
        for (int i = inside.empty() ? 3 : chance(2); i > 0; --i)
            inside["packed/" + std::to_string(chance(6))];
        for (auto& [name, text] : inside) {
            if (text.empty() || chance(2) == 0) text = newFile(archiveNames[place] + " " + name).text;
        }
        putArchive(folder, place, inside);
    }
    void putArchive(Folder& folder, int place, const Texts& inside) {
        Archive& archive = folder.archives[place];
        if (archive.inside == inside) return;
        ArchiveEntries entries;
        const size_t below = archiveNames[place].rfind('/') + 1;  // it is unpacked where it lies
        for (const auto& [name, text] : inside) entries.emplace_back(name.substr(below), text);
        writeArchive(m_scratch.path() + "a.zip", entries);
        archive = {inside, Files::getInstance().readText(m_scratch.path() + "a.zip"), ++m_editions};
    }
    // What is taken off a list stays on the devices, so what had no former version stays listed.
    void takeBack(Folder& folder, const Folder& former) {
        for (const auto& [name, file] : former.files) {
            if (name.starts_with("packed/")) continue;
            folder.everybodys.erase(name);
            folder.files[name] = file;
        }
        for (const auto& [place, archive] : former.archives) {
            if (folder.archives[place].isNew) continue;
            Texts inside = archive.inside;
            inside.merge(Texts(folder.archives[place].inside));
            putArchive(folder, place, inside);
        }
    }

    // A new client comes with all that the host has by now, but for what is fetched when it is needed.
    void installPackage() {
        Files& files = Files::getInstance();
        files.removeDirectory(m_package.path());
        files.makeDirectories(m_package.path() + "packed");
        for (const auto& [name, sight] : sightsOf(m_host.everybody)) {
            if (!isLate(name)) files.write(m_package.path() + name, sight.text);
        }
        files.write(m_package.path() + "flist.txt", listOf(m_host.everybody));
    }
    static bool isLate(const std::string& name) { return name.find("rawImg/") != std::string::npos; }

    // All that can be fetched, by address.
    static Texts bodiesOf(const Folder& folder) {
        Texts bodies;
        for (const auto& [name, file] : folder.files) bodies[folder.address + name] = file.text;
        for (const auto& [place, archive] : folder.archives) {
            bodies[folder.address + archiveNames[place]] = archive.bytes;
        }
        return bodies;
    }
    static Texts bodiesOf(const Host& host) {
        Texts bodies = bodiesOf(host.everybody);
        bodies.merge(bodiesOf(host.server));
        return bodies;
    }
    std::string listOf(const Folder& folder) {
        UpdateList list;
        for (const auto& [address, body] : bodiesOf(folder)) {
            const std::string name = address.substr(folder.address.size());
            list[name] = {name, md5(body), static_cast<int32_t>(body.size())};
        }
        for (const std::string& name : folder.everybodys) list[name] = {name, "preload", 0};
        if (list.empty()) return R"({"files": []})";
        writeJson(list, m_scratch.path() + "list");
        return Files::getInstance().readText(m_scratch.path() + "list");
    }

    std::string giveList(Folder& folder) {
        const bool isServers = &folder == &m_host.server;
        if (m_isRestless && !isServers) folder.files["clock"].text = "clock " + std::to_string(++m_lists);
        (isServers ? m_listed.server : m_listed.everybody) = folder;
        return listOf(folder);
    }
    HttpServer::Answer answer(const HttpServer::Request& request) {
        std::lock_guard lock(m_mutex);
        const std::string& path = request.path;
        const bool isList = path.ends_with("flist.txt"), isBroken = m_broken.contains(path);
        if (++m_requests == m_troubleStart) {
            m_isDown = mayLast();
            publishWaiting();
        }
        const bool isDown = m_isDown;
        // Only the list shows that a network's login page has taken the place of everything.
        if (m_requests >= m_troubleEnd && (isList || m_trouble != Trouble::page)) m_isDown = false;

        HttpServer::Answer answer;
        if (isList) {
            answer.body =
                giveList(path.starts_with(m_host.server.address) ? m_host.server : m_host.everybody);
        } else {
            const bool isOutdated = isBroken && m_trouble == Trouble::fileOutdated;
            const Texts bodies = bodiesOf(isOutdated ? m_former[m_former.size() / 2] : m_host);
            if (!bodies.contains(path)) return {.status = 404};
            answer.body = bodies.at(path);
            answer.tag = md5(answer.body);
        }
        if (isDown || isBroken) {
            switch (m_trouble) {
                case Trouble::gap:
                    answer.breakAfter = 0;
                    break;
                case Trouble::busy:
                    return {.status = 503};
                case Trouble::page:
                case Trouble::filePage:
                    return {.body = "<html>{} Please log in to this network</html>"};
                case Trouble::none:
                case Trouble::fileGone:
                    return {.status = 404};
                case Trouble::fileBusy:
                    return {.status = 500};
                default:
                    break;
            }
        }
        if (isList || isLate(path)) return answer;
        if (m_trouble == Trouble::cut) answer.breakAfter = 1 + answer.body.size() / 3;
        const auto range = request.headers.find("range");  // "bytes=FIRST-"
        const size_t first = range == request.headers.end() ? 0 : std::stoul(range->second.substr(6));
        m_bytes += std::min(answer.breakAfter, answer.body.size() - std::min(first, answer.body.size()));
        return answer;
    }
    // Whoever comes beyond the few connections of a crowded host is sent away.
    HttpServer::Answer admit(const HttpServer::Request& request) {
        const bool isSentAway = ++m_guests > 4 && m_isCrowded;
        if (m_isCrowded) std::this_thread::sleep_for(std::chrono::milliseconds(2));
        HttpServer::Answer answer{.status = 503};
        if (!isSentAway) answer = this->answer(request);
        --m_guests;
        return answer;
    }
    void publishWaiting() {
        if (!m_next) return;
        m_host = *m_next;
        m_next.reset();
    }
    static size_t bytesOf(const Host& host) {
        size_t bytes = 0;
        for (const auto& [address, body] : bodiesOf(host)) bytes += body.size();
        return bytes;
    }

    // The player.

    void beginTrouble(Trouble trouble) {
        m_trouble = trouble;
        m_isCrowded = trouble == Trouble::crowded;
        m_isDown = false;
        m_troubleStart = 1 + chance(10);
        m_troubleEnd = chance(3) == 0 ? 1000000 : m_troubleStart + 1 + chance(60);
        m_broken.clear();
    }
    void breakFiles(int oneIn) {
        for (const auto& [address, body] : bodiesOf(m_host)) {
            if (chance(oneIn) == 0) m_broken.insert(address);
        }
    }

    void troubledStart() {
        beginTrouble(static_cast<Trouble>(1 + chance(static_cast<int>(Trouble::count) - 1)));
        if (m_trouble >= Trouble::fileGone) breakFiles(3);
        if (m_trouble == Trouble::publishing) {
            const Host before = m_host;
            publish();
            m_next = std::exchange(m_host, before);
        }
        const bool isKilled = chance(2) == 0;
        const int status = start(isKilled ? 0.005 * (1 + chance(40)) : 60);
        SCOPED_TRACE("trouble " + std::to_string(static_cast<int>(m_trouble)));
        EXPECT_TRUE(isKilled || mayLast() || isPlaying(status)) << "the trouble keeps the player out";
        if (isPlaying(status)) compare(m_listed);
        publishWaiting();
        EXPECT_LE(m_bytes, 5 * bytesOf(m_host)) << "files come again and again";
    }
    bool mayLast() const { return m_trouble >= Trouble::full && m_trouble <= Trouble::page; }
    static bool isPlaying(int status) { return WIFEXITED(status) && WEXITSTATUS(status) == 0; }

    // In a process of its own, which is killed when it takes longer.
    int start(double seconds) {
        m_requests = 0;
        m_bytes = 0;
        m_quiet.unlock();
        const pid_t game = fork();
        if (game == 0) play();
        int status = 0;
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (waitpid(game, &status, WNOHANG) == 0) {
            if (std::chrono::steady_clock::now() > end) {
                kill(game, SIGKILL);
                waitpid(game, &status, 0);
                break;
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        m_quiet.lock();
        return status;
    }

    [[noreturn]] void play() {
        if (!std::getenv("WEEKS_LOG")) freopen("/dev/null", "w", stderr);
        std::optional<FullDevice> full;
        if (m_trouble == Trouble::full) full.emplace(20000);
        searchDevice();
        for (const char* folder : {"", "east"}) {
            const engine::Ref<UpdateManager> manager = UpdateManager::createWithUrl(folder, !*folder);
            manager->update();
            int failed = 0;  // frames; the trouble may last
            const bool isDone = frames([&] {
                if (mayLast() && manager->getState() == US_FAILED && ++failed > 70) _exit(1);
                return manager->getState() == US_SUCCEED;
            });
            if (!isDone) _exit(1);
        }
        // The player comes to a place with a picture that he lacks.
        DownLoadManager& pictures = DownLoadManager::sharedInstance();
        pictures.downloadImage("1.plist", nullptr, false, true);
        const std::string url = resource::FileRequests::getCorrectUrl("rawImg/1.");
        frames(
            [&] { return !pictures.isExistRequest(url + "png") && !pictures.isExistRequest(url + "plist"); });
        _exit(0);
    }
    // Ten minutes at most. They pass slowly at first, lest a moment of a busy machine look like a lost line.
    static bool frames(const std::function<bool()>& condition) {
        for (int i = 0; i < 3100; ++i) {
            if (condition()) return true;
            engine::MainLoop::getInstance().frame(std::min(0.2f, 0.001f * i));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }
    void searchDevice() const {
        Files& files = Files::getInstance();
        files.setWritablePath(m_device.path());
        files.setPackagedPath(m_package.path());
        files.setSearchPaths({m_device.path() + "upd/", m_package.path()});
    }

    void expect(const std::string& name, const Sight& sight) const {
        if (m_broken.contains(sight.source) || sight.source.empty()) return;
        const std::string found = Files::getInstance().readText(name);
        EXPECT_EQ(found.substr(0, 50), sight.text.substr(0, 50)) << name << " of " << sight.source;
        EXPECT_EQ(found.size(), sight.text.size()) << name;
    }
    // By the same search paths as the game.
    void compare(const Host& host) const {
        searchDevice();
        std::map<std::string, Sight> everybodys = sightsOf(host.everybody), servers = sightsOf(host.server);
        for (const auto& [name, sight] : everybodys) {
            // What came when it was needed is only compared by the next start.
            const bool isSeen =
                !isLate(name) || (m_trouble == Trouble::none && Files::getInstance().exists(name));
            if (isSeen) expect(name, sight);
        }
        Files::getInstance().addSearchPath(m_device.path() + "east/", true);
        for (const std::string& name : host.server.everybodys) servers[name] = everybodys[name];
        for (const auto& [name, sight] : servers) expect(name, sight);
    }

    std::mt19937 m_dice;
    int m_editions = 0, m_lists = 0;
    TemporaryFolder m_device, m_package, m_scratch;

    std::mutex m_mutex;                             // for what the server's threads read
    std::unique_lock<std::mutex> m_quiet{m_mutex};  // only during a start do they answer
    Host m_host, m_listed;                          // when the lists were asked for last
    std::vector<Host> m_former;
    std::optional<Host> m_next;
    bool m_isRestless = false;  // each list brings another version of one file
    Trouble m_trouble = Trouble::none;
    std::set<std::string> m_broken;  // addresses of files
    int m_requests = 0, m_troubleStart = 0, m_troubleEnd = 0;
    bool m_isDown = false;
    std::atomic<bool> m_isCrowded = false;
    std::atomic<int> m_guests = 0;
    std::atomic<size_t> m_bytes = 0;  // of files, in this start

    HttpServer m_server;
};

}  // namespace

TEST(UpdateWeeks, ThePlayerHasWhatTheHostLists) {
    const char* first = std::getenv("WEEKS_SEED");
    const char* count = std::getenv("WEEKS_SEEDS");
    const unsigned start = first ? std::atoi(first) : 1, seeds = count ? std::atoi(count) : 4;
    for (unsigned seed = start; seed < start + seeds; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        Weeks weeks(seed);
        for (int week = 0; week < 5 && !testing::Test::HasFailure(); ++week) {
            SCOPED_TRACE("week " + std::to_string(week));
            weeks.pass();
        }
        if (testing::Test::HasFailure()) break;
    }
}
