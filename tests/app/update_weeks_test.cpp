// Weeks of a game's life with every trouble that a player meets: the host publishes files, archives, packages
// and a server's own files, corrects them and takes them back, while starts of the game lose the line, meet a
// busy or half broken host or somebody's login page, have no room, and are killed. After one undisturbed
// start the player has what the host lists, and earlier if the trouble was over before the start was.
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

// What the host has: files, and archives of files.
struct Folder {
    Texts files;
    std::map<std::string, Texts> archives;
    std::set<std::string> everybodys;  // marked so in a server's list
};

struct Host {
    Folder everybody, server;
};

class Weeks {
public:
    explicit Weeks(unsigned seed) : m_dice(seed) {
        gameConfig::getInstance()->logger.officialurl = {m_server.url("/update/")};
        gameConfig::getInstance()->logger.oemurl = {m_server.url("/servers/")};
        m_server.answerBy("/", [this](const HttpServer::Request& request) { return answer(request.path); });
        for (int i = 0; i < 4; ++i) changeFiles();
        installPackage();
    }

    void pass() {
        for (int change = chance(3); change >= 0; --change) publish();
        for (int start = chance(3); start > 0; --start) troubledStart();
        m_trouble = Trouble::none;
        publishWaiting();
        const int status = start(60);
        EXPECT_TRUE(isPlaying(status)) << "the update doesn't end";
        compare(m_host);
    }

private:
    enum class Trouble {
        none,
        gap,
        busy,
        page,
        publishing,
        full,
        fileGone,
        fileBusy,
        fileCut,
        filePage,
        count
    };

    int chance(int count) { return std::uniform_int_distribution<int>(0, count - 1)(m_dice); }
    std::string newText(const std::string& name) {
        std::string text = name + " " + std::to_string(++m_versions) + " ";
        text.resize(text.size() + (chance(4) == 0 ? 60000 : chance(300)), 'x');
        return text;
    }

    // The host.

    void publish() {
        m_former.push_back(m_host);
        switch (chance(8)) {
            case 0:
                return installPackage();
            case 1:
                return takeBack(m_former[chance(m_former.size())].everybody);
            case 2:
            case 3:
                return changeArchive(m_host.everybody, "week" + std::to_string(1 + chance(5)) + ".zip",
                                     "packed/");
            case 4:
                return changeArchive(m_host.server, "own" + std::to_string(1 + chance(3)) + ".zip", "own/");
            case 5: {
                const std::string name = "file" + std::to_string(chance(8));
                m_host.server.everybodys.erase(name);
                m_host.server.files.erase(name);
                if (chance(2) == 0 || !m_host.everybody.files.contains(name)) {
                    m_host.server.files[name] = newText("own " + name);
                } else {
                    m_host.server.everybodys.insert(name);
                }
                return;
            }
            default:
                return changeFiles();
        }
    }
    // What is taken off a list stays on the devices, so what had no former version stays listed.
    void takeBack(const Folder& former) {
        for (const auto& [name, text] : former.files) m_host.everybody.files[name] = text;
        for (const auto& [name, inside] : former.archives) m_host.everybody.archives[name] = inside;
    }
    void changeFiles() {
        for (int i = chance(3); i >= 0; --i) {
            const std::string name = "file" + std::to_string(chance(8));
            m_host.everybody.files[name] = newText(name);
        }
        if (chance(2) == 0) m_host.everybody.files["rawImg/1.png"] = newText("picture");
        if (chance(2) == 0) m_host.everybody.files["rawImg/1.plist"] = newText("atlas");
    }
    void changeArchive(Folder& folder, const std::string& name, const std::string& inside) {
        Texts& files = folder.archives[name];
        if (files.empty()) {
            for (int i = 0; i < 3; ++i) files[inside + std::to_string(chance(5))];
        }
        for (auto& [path, text] : files) text = newText(name + " " + path);
    }

    // A new client comes with all that the host has by now, but for what is fetched when it is needed.
    void installPackage() {
        Files& files = Files::getInstance();
        files.removeDirectory(m_package.path());
        files.makeDirectories(m_package.path() + "packed");
        for (const auto& [name, text] : m_host.everybody.files) {
            if (!isLate(name)) files.write(m_package.path() + name, text);
        }
        for (const auto& [archive, inside] : m_host.everybody.archives) {
            for (const auto& [name, text] : inside) files.write(m_package.path() + name, text);
        }
        files.write(m_package.path() + "flist.txt", listOf(m_host.everybody));
    }
    static bool isLate(const std::string& name) { return name.starts_with("rawImg/"); }

    std::string packed(const Texts& inside) {
        const std::string key = [&] {
            std::string all;
            for (const auto& [name, text] : inside) all += name + text;
            return md5(all);
        }();
        std::string& bytes = m_packed[key];
        if (bytes.empty()) {
            const std::string path = m_scratch.path() + "a.zip";
            writeArchive(path, {inside.begin(), inside.end()});
            bytes = Files::getInstance().readText(path);
        }
        return bytes;
    }
    std::string listOf(const Folder& folder) {
        UpdateList list;
        auto add = [&list](const std::string& name, const std::string& digest, size_t size) {
            list[name] = {name, digest, static_cast<int32_t>(size)};
        };
        for (const auto& [name, text] : folder.files) add(name, md5(text), text.size());
        for (const auto& [name, inside] : folder.archives) {
            const std::string bytes = packed(inside);
            add(name, md5(bytes), bytes.size());
        }
        for (const std::string& name : folder.everybodys) add(name, "preload", 0);
        if (list.empty()) return R"({"files": []})";
        writeJson(list, m_scratch.path() + "list");
        return Files::getInstance().readText(m_scratch.path() + "list");
    }

    HttpServer::Answer find(const std::string& path) {
        const bool isServers = path.starts_with("/servers/east/");
        const Folder& folder = isServers ? m_host.server : m_host.everybody;
        const std::string name = path.substr(isServers ? 14 : 8);
        if (name == "flist.txt") {
            (isServers ? m_listed.server : m_listed.everybody) = folder;
            return {.body = listOf(folder)};
        }
        if (const auto file = folder.files.find(name); file != folder.files.end())
            return {.body = file->second};
        if (const auto file = folder.archives.find(name); file != folder.archives.end())
            return {.body = packed(file->second)};
        return {.status = 404, .body = "There is no such file"};
    }
    HttpServer::Answer answer(const std::string& path) {
        std::lock_guard lock(m_mutex);
        ++m_requests;
        const bool isLate = m_requests > m_troubleStart;
        const bool isList = path.ends_with("flist.txt");
        const bool isBroken =
            !isList && std::hash<std::string>()(path + std::to_string(m_troubleStart)) % 3 == 0;
        const HttpServer::Answer loginPage{.body = "<html>{} Please log in to this network</html>"};
        if (m_trouble == Trouble::publishing && isLate) publishWaiting();
        HttpServer::Answer answer = find(path);
        switch (m_trouble) {
            case Trouble::gap:
                if (isLate && m_requests < m_troubleStart + m_troubleLength) answer.breakAfter = 0;
                break;
            case Trouble::busy:
                if (isLate && m_requests < m_troubleStart + m_troubleLength) return {.status = 503};
                break;
            case Trouble::page:
                if (isLate && m_requests < m_troubleStart + m_troubleLength) return loginPage;
                break;
            case Trouble::fileGone:
                if (isBroken) return {.status = 404};
                break;
            case Trouble::fileBusy:
                if (isBroken) return {.status = 500};
                break;
            case Trouble::fileCut:
                if (isBroken) answer.breakAfter = answer.body.size() / 2;
                break;
            case Trouble::filePage:
                if (isBroken) return loginPage;
                break;
            default:
                break;
        }
        return answer;
    }
    void publishWaiting() {
        if (!m_next) return;
        m_host = *m_next;
        m_next.reset();
    }

    // The player.

    void troubledStart() {
        m_trouble = static_cast<Trouble>(chance(static_cast<int>(Trouble::count)));
        m_requests = 0;
        m_troubleStart = chance(6);
        m_troubleLength = chance(2) == 0 ? 10 + chance(60) : 1000000;
        if (m_trouble == Trouble::publishing) {
            const Host before = m_host;
            publish();
            m_next = std::exchange(m_host, before);
        }
        const bool isKilled = chance(2) == 0;
        const int status = start(isKilled ? 0.005 * (1 + chance(40)) : 60);
        std::lock_guard lock(m_mutex);
        SCOPED_TRACE("trouble " + std::to_string(static_cast<int>(m_trouble)));
        const bool isFiles = m_trouble >= Trouble::fileGone && m_trouble <= Trouble::filePage;
        if (isFiles && !isKilled) {
            EXPECT_TRUE(isPlaying(status)) << "a few files keep the player out";
        }
        if (!isFiles && isPlaying(status)) compare(m_listed);
        publishWaiting();
    }
    static bool isPlaying(int status) { return WIFEXITED(status) && WEXITSTATUS(status) == 0; }

    // In a process of its own, which is killed when it takes longer.
    int start(double seconds) {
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
                if (m_trouble != Trouble::none && manager->getState() == US_FAILED && ++failed > 70) _exit(1);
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
    static bool frames(const std::function<bool()>& condition) {
        for (int i = 0; i < 20000; ++i) {
            if (condition()) return true;
            engine::MainLoop::getInstance().frame(0.2f);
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

    void expect(const std::string& name, const std::string& text) const {
        const std::string found = Files::getInstance().readText(name);
        EXPECT_EQ(found.substr(0, 30), text.substr(0, 30)) << name;
        EXPECT_EQ(found.size(), text.size()) << name;
    }
    // By the same search paths as the game.
    void compare(const Host& host) const {
        searchDevice();
        for (const auto& [name, text] : host.everybody.files) {
            // What came when it was needed is only compared by the next start.
            const bool isSeen =
                !isLate(name) || (m_trouble == Trouble::none && Files::getInstance().exists(name));
            if (isSeen) expect(name, text);
        }
        Texts unpacked;
        for (const auto& [archive, inside] : host.everybody.archives) {
            for (const auto& [name, text] : inside) unpacked[name] = text;
        }
        for (const auto& [name, text] : unpacked) expect(name, text);

        std::vector<std::string> paths = Files::getInstance().getSearchPaths();
        paths.insert(paths.begin(), m_device.path() + "east/");
        Files::getInstance().setSearchPaths(paths);
        unpacked = host.server.files;
        for (const auto& [archive, inside] : host.server.archives) {
            for (const auto& [name, text] : inside) unpacked[name] = text;
        }
        for (const std::string& name : host.server.everybodys) {
            const auto everybodys = host.everybody.files.find(name);
            if (everybodys != host.everybody.files.end()) unpacked[name] = everybodys->second;
        }
        for (const auto& [name, text] : unpacked) expect(name, text);
    }

    std::mt19937 m_dice;
    int m_versions = 0;
    TemporaryFolder m_device, m_package, m_scratch;
    Texts m_packed;  // archives

    std::mutex m_mutex;     // for what the server's threads read
    Host m_host, m_listed;  // now, and when the lists were asked for last
    std::vector<Host> m_former;
    std::optional<Host> m_next;
    Trouble m_trouble = Trouble::none;
    int m_requests = 0, m_troubleStart = 0, m_troubleLength = 0;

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
