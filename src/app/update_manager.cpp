#include "app/update_manager.h"

#include <algorithm>
#include <cmath>

#include "app/file_check.h"
#include "base/deployment.h"
#include "base/file_tools.h"
#include "base/md5.h"
#include "base/zip_tool.h"
#include "engine/files.h"
#include "engine/frame_cache.h"
#include "engine/json.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"
#include "map/map_file.h"
#include "resource/zq_animation_cache.h"

using engine::Files;
using engine::TaskPool;

namespace {

// Downloads of these names are steps of the update; a list can't have files of such names fetched.
constexpr const char* listName = "flist.txt";
constexpr const char* serverListName = "serverlist.xml";
constexpr const char* privateDigestName = "PRIVATE.MD5";
constexpr const char* privateArchiveName = "PRIVATE.zip";
constexpr const char* gameCode = "game_qxgm_17";

constexpr int mostDownloads = 32, timeoutSeconds = 45;
constexpr float secondsUntilListIsAskedAgain = 3;

bool isStep(const std::string& name) {
    return name == listName || name == serverListName || name == privateDigestName ||
           name == privateArchiveName;
}

// The listed size only serves the progress and may be out of date, so the bound lies far above it.
engine::Downloader::Terms termsOf(const downLoadItemInfo& file) {
    engine::Downloader::Terms terms{
        .check = [file](const std::string& path) { return update::isIntact(path, file); }};
    if (file.size > 0) terms.mostBytes = 4 * int64_t(file.size) + (64 << 20);
    return terms;
}

// An error page or an empty answer must not pass for a list that names nothing new.
engine::Downloader::Terms termsOfList() {
    return {.check =
                [](const std::string& path) {
                    const engine::json::Document list =
                        engine::json::parse(Files::getInstance().readText(path));
                    return list.IsObject() && engine::json::member(list, "files").IsArray();
                },
            .mostBytes = 32 << 20};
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

// Holds the digest of the installed list that the files beside it were last held against.
std::string packageMark() {
    return base::updateFolder() + "installed.md5";
}

// Empty when that is still the same, and without an installed list.
std::string digestOfNewPackage() {
    const std::string digest = base::fileDigest(update::installedListPath());
    return digest == Files::getInstance().readText(packageMark()) ? "" : digest;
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
}

void UpdateManager::openDownloader(int most) {
    m_downloader = std::make_unique<engine::Downloader>(most, timeoutSeconds);
    m_downloader->onError = {this, &UpdateManager::onError};
    m_downloader->onProgress = {this, &UpdateManager::onProgress};
    m_downloader->onSuccess = {this, &UpdateManager::onSuccess};
}

bool UpdateManager::init(const std::string& oemDir, bool flag) {
    m_oemDir = oemDir;
    m_flag = flag;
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

void UpdateManager::downloadVersion() {
    enter(US_DOWN_VERSION);
    if (m_storagePath.empty()) {
        fail(m_oemDir);
        return;
    }
    const loggerCofig& addresses = gameConfig::getInstance()->logger;
    std::string folder =
        m_oemDir.empty() ? firstOf(addresses.officialurl) : firstOf(addresses.oemurl) + m_oemDir + "/";
    m_remoteListPath = m_temporaryPath + listName;
    m_downloader->start(folder + listName, m_remoteListPath, listName, termsOfList());
}

void UpdateManager::checkVersion() {
    enter(US_CHECK_VERSION);
    m_localListPath = m_storagePath + listName;
    m_remoteListPath = m_temporaryPath + listName;
    if (isForEverybody()) m_newPackage = digestOfNewPackage();
    if (m_newPackage.empty() &&
        base::fileDigest(m_remoteListPath) == base::fileDigest(Files::getInstance().fullPath(listName))) {
        enter(US_SUCCEED);
    } else {
        checkUpdate();
    }
}

void UpdateManager::readLists() {
    const Files& files = Files::getInstance();
    m_localList.clear();
    if (files.exists(m_localListPath)) {
        readJson(m_localList, m_localListPath);
    } else if (isForEverybody() && files.exists(listName)) {
        readJson(m_localList, listName);  // that of the installed package
    }
    readJson(m_remoteList, m_remoteListPath);
    std::erase_if(m_remoteList, [](const auto& entry) {
        bool refused = !update::staysInside(entry.first) || isStep(entry.first);
        if (refused) engine::log("The update list names %s, which isn't fetched", entry.first.c_str());
        return refused;
    });
}

// Only what the lists tell apart is looked at; after a new package everything is, as copies of its files may
// be older.
void UpdateManager::checkUpdate() {
    changState(US_CHECK_UPDATE);
    readLists();
    auto check = std::make_shared<FileCheck>(m_storagePath, m_localListPath, m_localList, isForEverybody());
    for (const auto& [path, file] : m_remoteList) {
        auto known = m_localList.find(path);
        const bool isKnown = known != m_localList.end() && known->second.md5 == file.md5;
        if (isKnown && (m_newPackage.empty() || update::isArchive(path))) continue;
        check->add(file);
        if (isKnown) continue;
        m_localList[path] = file;
        m_listChanged = true;
    }
    if (check->isEmpty()) {
        m_listSizeAtStart = 0;
        complete();
        return;
    }
    m_listSizeAtStart = static_cast<int>(m_localList.size());
    auto listed = std::make_shared<bool>(false);
    TaskPool::getInstance().run(
        TaskPool::Kind::other, [check, listed] { *listed = check->run(); },
        [check, listed, manager = engine::Ref<UpdateManager>(this)] {
            if (!*listed) return manager->enter(US_FAILED);
            for (const std::string& path : check->arrived) manager->noteArrival(path);
            manager->fetch(std::move(check->missing));
        });
}

// The files.

void UpdateManager::fetch(std::vector<downLoadItemInfo> missing) {
    if (missing.empty()) return downloadFinished();
    m_totalSize = m_received = 0;
    for (downLoadItemInfo& file : missing) {
        downInfoData download{std::move(file)};
        if (!isForEverybody() && download.isPreload() && Files::getInstance().size(placeOf(download)) > 0) {
            removeOwnCopy(download);
            continue;
        }
        m_totalSize += download.file.size;
        m_queue.push_back(download.file.path);
        m_downloads.emplace(download.file.path, std::move(download));
    }
    batchDownload();
    if (m_downloads.empty()) downloadFinished();
}

void UpdateManager::batchDownload() {
    enter(US_DOWNLOADING);
    while (!m_queue.empty()) {
        const downInfoData& download = m_downloads.at(m_queue.back());
        m_queue.pop_back();
        m_downloader->start(addressOf(download), placeOf(download), download.file.path,
                            termsOf(download.file));
    }
}

std::string UpdateManager::placeOf(const downInfoData& download) const {
    return (isForEverybody() || !download.isPreload() ? m_storagePath : m_updPath) + download.file.path;
}

// A file that was the server's own and is everybody's now would go on hiding that.
void UpdateManager::removeOwnCopy(const downInfoData& download) const {
    const std::string own = m_storagePath + download.file.path;
    if (own != placeOf(download)) Files::getInstance().remove(own);
}

std::string UpdateManager::addressOf(const downInfoData& download) const {
    const loggerCofig& addresses = gameConfig::getInstance()->logger;
    std::string folder = isForEverybody() || download.isPreload()
                             ? firstOf(addresses.officialurl)
                             : firstOf(addresses.oemurl) + m_oemDir + "/";
    return folder + download.file.path;
}

void UpdateManager::onSuccess(const std::string& url, const std::string& path,
                              const std::string& identifier) {
    engine::log("------- Download onSuccess [%s][%s] -------", identifier.c_str(), url.c_str());
    if (identifier == listName) return checkVersion();
    if (identifier == serverListName) return downloadUpdateList();
    if (identifier == privateDigestName) return downloadCheckMD5();
    if (identifier == privateArchiveName) return decompressRes();
    noteArrival(path);
    m_hasProgress = true;
    const auto download = m_downloads.find(identifier);
    if (download != m_downloads.end()) removeOwnCopy(download->second);
    leave(identifier);
}

void UpdateManager::noteArrival(const std::string& path) {
    if (update::isArchive(path)) {
        m_archives.insert(path);
    } else {
        m_arrived.push_back(path);
    }
}

void UpdateManager::onError(const std::string& url, int code, const std::string& identifier,
                            const std::string& text) {
    engine::log("------- Download onError [%s] ------- %s (status %d)", url.c_str(), text.c_str(), code);
    if (identifier == listName) {
        fail(url);
        engine::MainLoop::getInstance().getTimers().start(
            this, "list",
            [this, url](float) {
                m_downloader->start(url, m_temporaryPath + listName, listName, termsOfList());
            },
            secondsUntilListIsAskedAgain, 1);
        return;
    }
    if (!m_downloads.contains(identifier)) return;
    m_localList.erase(identifier);  // so that the next start tries again
    const bool isMissing = code >= 400 && code < 500;
    if (isMissing) m_remoteList.erase(identifier);  // no archive waits for it
    m_lostLine = m_lostLine || code == engine::Downloader::lineLost;
    leave(identifier);
}

void UpdateManager::leave(const std::string& path) {
    m_downloads.erase(path);
    if (!m_downloads.empty()) return;
    // Half an update would mix old files with new ones: it goes on when the list can be had again.
    if (std::exchange(m_lostLine, false) && std::exchange(m_hasProgress, false)) return downloadVersion();
    downloadFinished();
}

void UpdateManager::onProgress(double expected, double received, const std::string& /*url*/,
                               const std::string& identifier) {
    if (identifier == listName || identifier == serverListName || identifier == privateDigestName) return;
    m_tip = identifier.substr(identifier.find('/') + 1);
    m_filePercentage = expected > 0 ? std::floor(received * 100 / expected) : 0;
    auto download = m_downloads.find(identifier);
    if (download != m_downloads.end()) {
        m_received += received - std::exchange(download->second.received, received);
        m_percentage = m_totalSize > 0 ? std::clamp(100 * m_received / m_totalSize, 0., 100.) : 0;
    }
    updateUIInterface();
}

// The end.

void UpdateManager::downloadFinished() {
    if (m_archives.empty()) {
        complete();
    } else {
        decompressZip();
    }
}

// In the order of their paths, so that the latest wins.
void UpdateManager::decompressZip() {
    enter(US_UNZIP);
    if (m_archives.empty()) return;
    const std::string archive = m_archives.extract(m_archives.begin()).value();
    const bool comesAgain = lacksOlderArchive(archive);
    auto unpacked = std::make_shared<bool>(false);
    TaskPool::getInstance().run(
        TaskPool::Kind::other,
        [archive, comesAgain, unpacked] {
            // What lies beside the archive belongs to the same update and stays.
            *unpacked = ZipTool::decompress(archive, true);
            if (!*unpacked || !comesAgain) Files::getInstance().remove(archive);
        },
        [archive, unpacked, manager = engine::Ref<UpdateManager>(this)] {
            manager->decompressFinished(archive, *unpacked);
        });
}

void UpdateManager::decompressFinished(const std::string& archive, bool unpacked) {
    if (!unpacked) {
        engine::log("%s couldn't be unpacked and is fetched again at the next start", archive.c_str());
    }
    if (!unpacked || lacksOlderArchive(archive)) m_localList.erase(nameOf(archive));
    downloadFinished();
}

// An older archive that is still to come will lie over this one, which therefore has to be unpacked again
// then.
bool UpdateManager::lacksOlderArchive(const std::string& archive) const {
    return std::any_of(m_remoteList.begin(), m_remoteList.lower_bound(nameOf(archive)),
                       [this](const auto& entry) {
                           return update::isArchive(entry.first) && !m_localList.contains(entry.first);
                       });
}

std::string UpdateManager::nameOf(const std::string& archive) const {
    return archive.substr((archive.starts_with(m_storagePath) ? m_storagePath : m_updPath).size());
}

// The files reach the disk before the list that vouches for them; otherwise a power cut could leave them
// empty for good.
void UpdateManager::complete() {
    auto flushed = std::make_shared<bool>(true);
    TaskPool::getInstance().run(
        TaskPool::Kind::other,
        [flushed, paths = std::exchange(m_arrived, {})] {
            std::set<std::string> folders;
            for (const std::string& path : paths) folders.insert(base::basename(path));
            *flushed = Files::getInstance().flushAll(paths);
            Files::getInstance().flushAll({folders.begin(), folders.end()});
        },
        [flushed, manager = engine::Ref<UpdateManager>(this)] {
            const bool saved = *flushed && manager->saveUpdateList();
            Files::getInstance().remove(manager->m_remoteListPath);
            engine::FrameCache::getInstance().refresh();
            manager->enter(saved ? US_SUCCEED : US_FAILED);
        });
}

bool UpdateManager::saveUpdateList() {
    // While the list of the installed package says it all, that one serves; so an empty one isn't written.
    const bool isNeeded =
        !m_localList.empty() && (m_listChanged || Files::getInstance().exists(m_localListPath));
    if (isNeeded && !writeJson(m_localList, m_localListPath)) return false;
    if (!m_newPackage.empty()) Files::getInstance().write(packageMark(), m_newPackage);
    return true;
}

// Lists and private files at the update address.

void UpdateManager::downloadServerList() {
    enter(US_DOWN_SERVER_LIST);
    m_downloader->start(base::deployment().updateAddress + gameCode + "/" + serverListName,
                        m_storagePath + serverListName, serverListName);
}

void UpdateManager::downloadUpdateList() {
    enter(US_DOWN_UPDATE_LIST);
    m_downloader->start(base::deployment().updateAddress + gameCode + "/" + listName,
                        m_temporaryPath + listName, listName, termsOfList());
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
