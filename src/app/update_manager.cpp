#include "app/update_manager.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <limits>

#include "app/new_package.h"
#include "app/start_widgets.h"
#include "base/deployment.h"
#include "base/file_tools.h"
#include "base/md5.h"
#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/json.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"
#include "map/map_file.h"
#include "resource/zq_animation_cache.h"

using engine::Downloader;
using engine::Files;
using engine::TaskPool;
using update::listName;

namespace {

// Downloads of these names are steps of the update; a list can't have files of such names fetched.
constexpr const char* serverListName = "serverlist.xml";
constexpr const char* privateDigestName = "PRIVATE.MD5";
constexpr const char* privateArchiveName = "PRIVATE.zip";
constexpr const char* gameCode = "game_qxgm_17";

constexpr int mostDownloads = 32;
constexpr int mostVainRounds = 2;            // in a row
constexpr float secondsUntilAskedAgain = 3;  // for the list, and whether there is room

bool isStep(const std::string& name) {
    return name == listName || name == serverListName || name == privateDigestName ||
           name == privateArchiveName;
}

std::string versionOf(const downLoadItemInfo& file) {
    return file.path + ' ' + file.md5;
}

// The chosen server's own files are found before all others. Those of one chosen earlier, and what was read
// from them, are forgotten.
void searchServerFolder(const std::string& folder) {
    static auto* chosen = new std::string;
    Files& files = Files::getInstance();
    std::vector<std::string> paths = files.getSearchPaths();
    std::erase(paths, std::exchange(*chosen, folder));
    if (!folder.empty()) paths.insert(paths.begin(), folder);
    files.setSearchPaths(std::move(paths));
    MapXMLArea::getInstance().clear();
    engine::FrameCache::getInstance().refresh();
}

std::string firstOf(const std::vector<std::string>& addresses) {
    return addresses.empty() ? "" : addresses.front();
}

}  // namespace

UpdateManager* UpdateManager::createWithUrl(const std::string& oemDir, bool flag) {
    return engine::make<UpdateManager>(oemDir, flag);
}

UpdateManager* UpdateManager::create() {
    auto* manager = new UpdateManager;
    engine::keepForFrame(manager);
    return manager;
}

UpdateManager::UpdateManager() : m_updPath(base::updateFolder()) {
    setStoragePath();
    openDownloader(mostDownloads);
}

UpdateManager::~UpdateManager() {
    engine::MainLoop::getInstance().getTimers().stopAll(this);
    endTurn();
}

void UpdateManager::openDownloader(int most) {
    m_downloader = std::make_unique<engine::Downloader>(most);
    m_downloader->onError = {this, &UpdateManager::onError};
    m_downloader->onProgress = {this, &UpdateManager::onProgress};
    m_downloader->onSuccess = {this, &UpdateManager::onSuccess};
}

bool UpdateManager::init(const std::string& oemDir, bool /*flag*/) {
    m_oemDir = oemDir;
    setPathAndPriority(oemDir);
    if (!isForEverybody()) openDownloader(1);  // the files of a server come one at a time
    return true;
}

void UpdateManager::setStoragePath() {
    m_storagePath = m_updPath;
    m_temporaryPath = m_storagePath + "temp/";
    Files::getInstance().makeDirectories(m_temporaryPath);
}

void UpdateManager::setPathAndPriority(const std::string& oemDir) {
    if (oemDir.empty()) {
        searchServerFolder("");
        setStoragePath();
        return;
    }
    if (!update::staysInside(oemDir)) {
        m_storagePath.clear();  // without a storage path nothing is fetched
        return;
    }
    Files& files = Files::getInstance();
    m_storagePath = files.getWritablePath() + oemDir + "/";
    m_temporaryPath = files.getWritablePath() + "temp/";
    files.makeDirectories(m_storagePath);
    files.makeDirectories(m_temporaryPath);
    update::followNewPackage(m_storagePath);
    searchServerFolder(m_storagePath);
}

void UpdateManager::update() {
    if (m_state == US_NONE) {
        downloadVersion();
    } else if (m_state == US_SUCCEED) {
        enter(US_FINISH);
    }
}

// Reports.

void UpdateManager::changState(UpdateState state) {
    if (m_state == state) return;
    m_state = state;
    m_percentage = 0;
}

void UpdateManager::enter(UpdateState state) {
    changState(state);
    updateUIInterface();
}

void UpdateManager::fail(const std::string& tip) {
    m_tip = tip;
    enter(US_FAILED);
}

void UpdateManager::updateUIInterface() {
    if (m_interface) m_interface->onUpdatePercent(m_state, m_percentage, m_tip, m_filePercentage);
}

void UpdateManager::updateTips(const std::string& text) {
    if (m_interface) m_interface->onUpdateTips(m_state, text);
}

// The lists.

std::string UpdateManager::GetVersion() {
    engine::json::Document list = engine::json::parse(Files::getInstance().readText(listName));
    if (list.IsObject()) return engine::json::text(list, "version", "1.0.0");
    engine::log("获取版本号失败！");
    return "";
}

// A round begins with the host's list.

void UpdateManager::downloadVersion() {
    enter(US_DOWN_VERSION);
    if (m_storagePath.empty()) {
        fail(m_oemDir);
        return;
    }
    const loggerCofig& addresses = gameConfig::getInstance()->logger;
    std::string folder =
        m_oemDir.empty() ? firstOf(addresses.officialurl) : firstOf(addresses.oemurl) + m_oemDir + "/";
    askForList(folder + listName);
}

void UpdateManager::askForList(const std::string& url) {
    if (takeTurn()) {
        m_downloader->start(url, m_temporaryPath + listName, listName, termsOfList());
    } else {
        askLater(url);
    }
}

void UpdateManager::askLater(const std::string& url) {
    engine::MainLoop::getInstance().getTimers().start(
        this, "list", [this, url](float) { askForList(url); }, secondsUntilAskedAgain, 1);
}

// Of several clients on one device only one updates it at a time. Each would take for its own what another
// one has replaced. Whoever has to wait for a host, or for room, lets the others go on.
bool UpdateManager::takeTurn() {
    if (m_turn >= 0) return true;
    m_turn = open(m_updPath.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (m_turn < 0 || flock(m_turn, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
    endTurn();
    return false;
}

void UpdateManager::endTurn() {
    if (m_turn >= 0) close(std::exchange(m_turn, -1));
}

// An error page or an empty answer must not pass for a list that names nothing new. A server may have nothing
// of its own to name, though. Whoever answers so may have answered for the files, too.
Downloader::Terms UpdateManager::termsOfList() const {
    const auto isList = [isForEverybody = isForEverybody()](const std::string& path) {
        const std::string text = Files::getInstance().readText(path);
        const bool isEmpty = text.find_first_not_of(" \t\r\n") == std::string::npos;
        const engine::json::Document list = engine::json::parse(isEmpty ? "{}" : text);
        const engine::json::Value& files = engine::json::member(list, "files");
        return list.IsObject() && (files.IsArray() || (files.IsNull() && !isForEverybody));
    };
    return {.check =
                [isList, wasOther = m_wasOtherAnswer](const std::string& path) {
                    if (isList(path)) return true;
                    *wasOther = true;
                    return false;
                },
            .mostBytes = 32 << 20};
}

void UpdateManager::checkVersion() {
    enter(US_CHECK_VERSION);
    if (m_wasOtherAnswer->exchange(false)) m_hopeless.clear();
    m_remoteListPath = m_temporaryPath + listName;
    m_round = {};
    const Files& files = Files::getInstance();
    if (!files.exists(base::notesPath(m_storagePath)) &&
        base::fileDigest(m_remoteListPath) == base::fileDigest(files.fullPath(listName))) {
        succeed();
    } else {
        checkUpdate();
    }
}

void UpdateManager::checkUpdate() {
    changState(US_CHECK_UPDATE);
    UpdateList listed;
    readJson(listed, m_remoteListPath);
    std::erase_if(listed, [](const auto& entry) {
        bool refused = !update::staysInside(entry.first) || isStep(entry.first);
        if (refused) engine::log("The update list names %s, which isn't fetched", entry.first.c_str());
        return refused;
    });
    m_round.files = std::make_shared<FileCheck>(m_storagePath, std::move(listed), isForEverybody());
    m_listSize = static_cast<int>(m_round.files->list().size());
    m_listSizeAtStart = 0;
    if (m_round.files->isNeeded()) {
        look(&UpdateManager::fetch);
    } else {
        succeed();
    }
}

// The device's list is written each time: before anything changes it stops vouching for what is missing, and
// in the end it vouches for what has come.
void UpdateManager::look(void (UpdateManager::*next)()) {
    auto isSaved = std::make_shared<bool>(false);
    TaskPool::getInstance().run(
        TaskPool::Kind::other,
        [files = m_round.files, isSaved] {
            files->look();
            *isSaved = files->save();
        },
        [isSaved, next, manager = engine::Ref<UpdateManager>(this)] {
            if (*isSaved) return (manager.get()->*next)();
            if (manager->makeRoomFor("")) return manager->look(next);
            manager->noteRefusal(0);
            manager->endRound();
        });
}

bool UpdateManager::saveUpdateList() {
    return m_round.files && m_round.files->save();
}

// The files.

void UpdateManager::fetch() {
    const FileCheck& files = *m_round.files;
    if (files.missing.empty() && files.packed.empty()) return endRound();
    m_listSizeAtStart = m_listSize;
    for (const std::string& name : files.missing) {
        const downLoadItemInfo& file = files.listed.at(name);
        if (m_hopeless.contains(versionOf(file))) {
            m_round.left.insert(name);
        } else {
            m_round.totalSize += file.size;
            m_round.queue.push_back(name);
        }
    }
    // The player may have made room for all, and for what is in the archives.
    const auto needed = static_cast<int64_t>(3 * m_round.totalSize);
    m_isTight = m_isTight && !Files::getInstance().hasRoom(m_updPath, needed);
    // With little room the archives come last, and the smallest of them first.
    const auto roomOf = [&](const std::string& name) {
        return update::isArchive(name) ? 1 + int64_t(files.listed.at(name).size) : 0;
    };
    if (m_isTight) std::ranges::stable_sort(m_round.queue, std::greater(), roomOf);
    goOn();
}

// What lies here is unpacked first, which gives its room back.
void UpdateManager::goOn() {
    if (m_round.queue.empty() || !m_round.files->packed.empty()) {
        downloadFinished();
    } else {
        batchDownload();
    }
}

void UpdateManager::batchDownload() {
    enter(US_DOWNLOADING);
    while (!m_round.queue.empty()) {
        const downLoadItemInfo& file = m_round.files->listed.at(m_round.queue.back());
        m_round.queue.pop_back();
        m_round.downloads.emplace(file.path, downInfoData{file});
        m_downloader->start(addressOf(file), m_round.files->placeOf(file), file.path, termsOf(file));
        if (m_isTight) break;
    }
}

std::string UpdateManager::addressOf(const downLoadItemInfo& file) const {
    const loggerCofig& addresses = gameConfig::getInstance()->logger;
    std::string folder = isForEverybody() || file.isPreload() ? firstOf(addresses.officialurl)
                                                              : firstOf(addresses.oemurl) + m_oemDir + "/";
    return folder + file.path;
}

// The listed size only serves the progress and may be out of date, so the bound lies far above it.
Downloader::Terms UpdateManager::termsOf(const downLoadItemInfo& file) const {
    Downloader::Terms terms{.check = [expected = m_round.files->expected(file)](const std::string& path) {
        return update::isIntact(path, expected);
    }};
    if (file.size > 0) terms.mostBytes = 4 * int64_t(file.size) + (64 << 20);
    terms.part = partOf(file);
    return terms;
}

void UpdateManager::onSuccess(const std::string& url, const std::string& /*path*/,
                              const std::string& identifier) {
    engine::log("------- Download onSuccess [%s][%s] -------", identifier.c_str(), url.c_str());
    if (identifier == listName) return checkVersion();
    if (identifier == serverListName) return downloadUpdateList();
    if (identifier == privateDigestName) return downloadCheckMD5();
    if (identifier == privateArchiveName) return decompressRes();
    const auto download = m_round.downloads.find(identifier);
    if (download == m_round.downloads.end()) return;
    m_round.files->came(download->second.file);
    leave(identifier);
}

void UpdateManager::onError(const std::string& url, int code, const std::string& identifier,
                            const std::string& text) {
    engine::log("------- Download onError [%s] ------- %s (status %d)", url.c_str(), text.c_str(), code);
    if (identifier == listName) {
        *m_wasOtherAnswer = true;
        if (code == Downloader::notKept) return removeParts({}) ? downloadVersion() : waitForRoom(0);
        endTurn();
        fail(url);
        return askLater(url);
    }
    const auto download = m_round.downloads.find(identifier);
    if (download == m_round.downloads.end()) return;
    giveUp(download->second, code);
    leave(identifier);
}

// A wrong file may have come because the host has published the next update, which the next list tells.
void UpdateManager::giveUp(const downInfoData& download, int code) {
    constexpr int tooManyRequests = 429;
    const downLoadItemInfo& file = download.file;
    const bool isRefused = code >= 400 && code < 500 && code != tooManyRequests;
    --m_listSize;
    if (isRefused || code == Downloader::notExpected) m_hopeless.insert(versionOf(file));
    if (isRefused) m_round.left.insert(file.path);
    if (code == Downloader::notKept)
        noteRefusal(std::max<int64_t>(file.size, static_cast<int64_t>(download.received)));
}

void UpdateManager::leave(const std::string& name) {
    m_round.downloads.erase(name);
    if (m_round.downloads.empty()) goOn();
}

void UpdateManager::onProgress(double expected, double received, const std::string& /*url*/,
                               const std::string& identifier) {
    if (identifier == listName || identifier == serverListName || identifier == privateDigestName) return;
    m_tip = identifier.substr(identifier.find('/') + 1);
    m_filePercentage = expected > 0 ? std::floor(received * 100 / expected) : 0;
    auto download = m_round.downloads.find(identifier);
    if (download != m_round.downloads.end()) {
        m_round.received += received - std::exchange(download->second.received, received);
        const double part = m_round.totalSize > 0 ? m_round.received / m_round.totalSize : 0;
        m_percentage = static_cast<float>(std::clamp(100 * part, 0., 100.));
    }
    updateUIInterface();
}

// What has come.

void UpdateManager::downloadFinished() {
    if (m_round.files->packed.empty()) {
        look(&UpdateManager::endRound);
    } else {
        decompressZip();
    }
}

// The smallest one first, as it may make room for the others. What belongs to each doesn't depend on the
// order.
void UpdateManager::decompressZip() {
    enter(US_UNZIP);
    const std::shared_ptr<FileCheck> files = m_round.files;
    if (files->packed.empty()) return;
    const std::string name = *std::ranges::min_element(
        files->packed, {}, [&](const std::string& archive) { return files->listed.at(archive).size; });
    auto outcome = std::make_shared<ZipTool::Outcome>();
    TaskPool::getInstance().run(
        TaskPool::Kind::other, [files, name, outcome] { *outcome = files->unpack(name); },
        [name, outcome, manager = engine::Ref<UpdateManager>(this)] {
            manager->decompressFinished(name, *outcome == ZipTool::Outcome::notKept);
        });
}

void UpdateManager::decompressFinished(const std::string& name, bool isRefused) {
    if (isRefused) {
        const std::string place = m_round.files->placeOf(m_round.files->listed.at(name));
        const int64_t needed = ZipTool::roomFor(place);
        if (!Files::getInstance().hasRoom(place, needed) && makeRoomFor(name)) return decompressZip();
        noteRefusal(needed);
    }
    m_round.files->packed.erase(name);
    goOn();
}

// The end of a round. What is missing is late, unless the host refuses it, and as long as something is late,
// another round follows. When several in a row bring nothing of it, the game starts with what there is.

void UpdateManager::endRound() {
    const bool isFurther = gotFurther();
    const std::vector<downLoadItemInfo> late = findLate();
    for (const downLoadItemInfo& file : late) m_late.try_emplace(versionOf(file), Late{file, amountOf(file)});
    if (late.empty()) return succeed();
    if (m_round.refused > 0) {
        removeParts({});
        const bool wasTight = std::exchange(m_isTight, true);
        const bool isFull = !Files::getInstance().hasRoom(m_updPath, m_round.refused);
        if (wasTight && isFull && !isFurther) return waitForRoom(m_round.refused);
    }
    m_vainRounds = isFurther ? 0 : m_vainRounds + 1;
    if (m_vainRounds < mostVainRounds) {
        downloadVersion();
    } else {
        succeed();
    }
}

std::vector<downLoadItemInfo> UpdateManager::findLate() const {
    std::vector<downLoadItemInfo> late;
    if (!m_round.files) return late;
    for (const auto* names : {&m_round.files->missing, &m_round.files->packed}) {
        for (const std::string& name : *names) {
            if (!m_round.left.contains(name)) late.push_back(m_round.files->listed.at(name));
        }
    }
    return late;
}

// Than in any round before. What was never late doesn't count: a file that changes with every list would keep
// the player out for ever.
bool UpdateManager::gotFurther() {
    bool isFurther = false;
    for (auto& [version, late] : m_late) {
        const double amount = amountOf(late.file);
        isFurther = isFurther || amount > late.amount;
        late.amount = std::max(late.amount, amount);
    }
    return isFurther;
}

// How much of a version is here, in bytes as long as it isn't whole.
double UpdateManager::amountOf(const downLoadItemInfo& file) const {
    const FileCheck& files = *m_round.files;
    const auto listed = files.listed.find(file.path);
    const bool isListed = listed != files.listed.end() && listed->second.md5 == file.md5;
    if (isListed && files.packed.contains(file.path)) return std::numeric_limits<double>::max();
    if (isListed && !files.missing.contains(file.path)) return std::numeric_limits<double>::infinity();
    return static_cast<double>(std::max<int64_t>(Files::getInstance().size(partOf(file)), 0));
}

void UpdateManager::succeed() {
    const Files& files = Files::getInstance();
    removeParts(findLate());
    files.remove(m_remoteListPath);
    engine::FrameCache::getInstance().refresh();
    endTurn();
    enter(US_SUCCEED);
}

// What came of a file before its download ended. Empty when nothing may stay.
std::string UpdateManager::partOf(const downLoadItemInfo& file) const {
    if (!m_round.files->expected(file).hasDigest()) return "";
    const std::string version = versionOf(file);
    return m_temporaryPath + "parts/" + c_md5_creator().make(version.data(), version.size());
}

// All but those of the given files. False when there were none.
bool UpdateManager::removeParts(const std::vector<downLoadItemInfo>& kept) const {
    bool isRemoved = false;
    const std::string folder = m_temporaryPath + "parts/";
    std::set<std::string> parts;
    for (const downLoadItemInfo& file : kept) parts.insert(partOf(file));
    for (const std::string& name : Files::getInstance().list(folder)) {
        if (parts.contains(folder + name)) continue;
        isRemoved = Files::getInstance().remove(folder + name) || isRemoved;
    }
    return isRemoved;
}

// Little room.

void UpdateManager::noteRefusal(int64_t bytes) {
    bytes = std::max<int64_t>(bytes, 1);
    m_round.refused = m_round.refused > 0 ? std::min(m_round.refused, bytes) : bytes;
}

// The other archives that lie here give way, and the parts. False when there were none.
bool UpdateManager::makeRoomFor(const std::string& archive) {
    bool isMade = removeParts({});
    for (const auto& [name, file] : m_round.files->listed) {
        if (name == archive || !update::isArchive(name)) continue;
        isMade = Files::getInstance().remove(m_round.files->placeOf(file)) || isMade;
        m_round.files->packed.erase(name);
    }
    return isMade;
}

// What doesn't fit now would be fetched in vain again and again.
void UpdateManager::waitForRoom(int64_t bytes) {
    endTurn();
    enter(US_FAILED);
    updateTips(app::storageIsFull);
    engine::MainLoop::getInstance().getTimers().start(
        this, "room",
        [this, bytes](float) {
            const Files& files = Files::getInstance();
            files.hasRoom(files.getWritablePath(), bytes) ? downloadVersion() : waitForRoom(bytes);
        },
        secondsUntilAskedAgain, 1);
}

// Lists and private files at the update address.

void UpdateManager::downloadServerList() {
    enter(US_DOWN_SERVER_LIST);
    m_downloader->start(base::deployment().updateAddress + gameCode + "/" + serverListName,
                        m_storagePath + serverListName, serverListName);
}

void UpdateManager::downloadUpdateList() {
    enter(US_DOWN_UPDATE_LIST);
    askForList(base::deployment().updateAddress + gameCode + "/" + listName);
}

static std::string privateFile(const char* extension) {
    return engine::format("%sphone/ClientData/%s.%s", base::deployment().updateAddress.c_str(),
                          ZQAnimationCache::getInstance().getServerID().c_str(), extension);
}

void UpdateManager::downloadPrivateMD5() {
    enter(US_DOWN_PRIVATE_MD5);
    m_downloader->start(privateFile("md5"), m_temporaryPath + privateDigestName, privateDigestName);
}

void UpdateManager::downloadCheckMD5() {
    enter(US_CHECK_PRIVATE_MD5);
    const Files& files = Files::getInstance();
    std::string fresh = m_temporaryPath + privateDigestName;
    if (files.readText(fresh) != files.readText(getMD5FilePath(m_storagePath))) return downloadPrivateRes();
    files.remove(fresh);
    enter(US_FINISH);
}

void UpdateManager::downloadPrivateRes() {
    enter(US_DOWN_PRIVATE_RES);
    std::string digest = Files::getInstance().readText(m_temporaryPath + privateDigestName);
    m_downloader->start(privateFile("zip"), Files::getInstance().getWritablePath() + privateArchiveName,
                        privateArchiveName,
                        {.check = [digest = digest.substr(0, 32)](const std::string& path) {
                            return base::fileDigest(path) == digest;
                        }});
}

void UpdateManager::decompressRes() {
    enter(US_UNZIP_PRIVATE_RES);
    std::string archive = Files::getInstance().getWritablePath() + privateArchiveName;
    auto unpacked = std::make_shared<bool>(false);
    TaskPool::getInstance().run(
        TaskPool::Kind::other,
        [archive, unpacked] {
            *unpacked = ZipTool::decompress(archive, true);
            Files::getInstance().remove(archive);
        },
        [unpacked, manager = engine::Ref<UpdateManager>(this)] {
            // The new digest replaces the old one only when the archive was unpacked.
            const Files& files = Files::getInstance();
            std::string fresh = manager->m_temporaryPath + privateDigestName;
            if (*unpacked) files.rename(fresh, getMD5FilePath(manager->m_storagePath));
            manager->enter(US_FINISH);
        });
}
