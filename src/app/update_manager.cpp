#include "app/update_manager.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/file_check.h"
#include "app/start_widgets.h"
#include "base/day_time.h"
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

constexpr int mostDownloads = 32;
constexpr float secondsUntilAskedAgain = 3;  // for the list, and whether there is room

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

// What doesn't fit now would be fetched in vain again and again.
void UpdateManager::waitForRoom(int64_t bytes) {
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
    const bool hasOtherFiles =
        !m_newPackage.empty() || (isForEverybody() && Files::getInstance().exists(base::fetchedFilesPath()));
    if (!hasOtherFiles &&
        base::fileDigest(m_remoteListPath) == base::fileDigest(Files::getInstance().fullPath(listName))) {
        enter(US_SUCCEED);
    } else {
        checkUpdate();
    }
}

void UpdateManager::readLists() {
    const Files& files = Files::getInstance();
    m_round = {};
    readJson(m_round.served, files.exists(m_localListPath) || !isForEverybody()
                                 ? m_localListPath
                                 : update::installedListPath());
    m_round.known = m_round.kept = m_round.served;
    readJson(m_round.remote, m_remoteListPath);
    std::erase_if(m_round.remote, [](const auto& entry) {
        bool refused = !update::staysInside(entry.first) || isStep(entry.first);
        if (refused) engine::log("The update list names %s, which isn't fetched", entry.first.c_str());
        return refused;
    });
    if (isForEverybody()) {
        m_round.fetched = files.readText(base::fetchedFilesPath());
        std::vector<std::string> names;
        DayTime::stringSplit(m_round.fetched, "\n", names);
        for (const std::string& name : names) m_round.known.erase(name);
    } else {
        const std::string updated = m_updPath + listName;
        readJson(m_round.everybodys, files.exists(updated) ? updated : update::installedListPath());
    }
}

// Only what the lists tell apart is looked at; after a new package everything is, as copies of its files may
// be older.
void UpdateManager::checkUpdate() {
    changState(US_CHECK_UPDATE);
    readLists();
    std::vector<downLoadItemInfo> doubtful;
    for (const auto& [path, file] : m_round.remote) {
        const auto known = m_round.known.find(path);
        const bool isKnown = known != m_round.known.end() && known->second.md5 == file.md5;
        if (!isKnown) m_round.kept[path] = file;
        if (!isKnown || !(m_newPackage.empty() || update::isArchive(path))) doubtful.push_back(file);
    }
    m_listSizeAtStart = doubtful.empty() ? 0 : static_cast<int>(m_round.kept.size());
    if (doubtful.empty()) {
        complete();
    } else {
        look(doubtful, true);
    }
}

void UpdateManager::look(const std::vector<downLoadItemInfo>& doubtful, bool isToChange) {
    auto check = std::make_shared<FileCheck>(m_storagePath, m_localListPath, m_round.known, isForEverybody());
    for (const downLoadItemInfo& file : doubtful) check->add(file);
    auto prepared = std::make_shared<bool>(true);
    TaskPool::getInstance().run(
        TaskPool::Kind::other,
        [check, prepared, isToChange] {
            check->look();
            if (isToChange) *prepared = check->prepare();
        },
        [check, prepared, manager = engine::Ref<UpdateManager>(this)] {
            if (!*prepared) return manager->waitForRoom(0);
            manager->m_round.known = check->known;
            for (const std::string& name : check->arrived) manager->noteArrival(name);
            manager->fetch(std::move(check->missing));
        });
}

// The files.

void UpdateManager::fetch(std::vector<downLoadItemInfo> missing) {
    m_round.totalSize = m_round.received = 0;
    for (downLoadItemInfo& file : missing) {
        if (isEverybodysHere(file)) {
            removeOwnCopy(file);
            continue;
        }
        m_round.totalSize += file.size;
        m_round.queue.push_back(file.path);
        m_round.downloads.emplace(file.path, downInfoData{file});
    }
    if (m_round.downloads.empty()) return endDownloads();
    batchDownload();
}

void UpdateManager::batchDownload() {
    enter(US_DOWNLOADING);
    while (!m_round.queue.empty()) {
        const downLoadItemInfo& file = m_round.downloads.at(m_round.queue.back()).file;
        m_round.queue.pop_back();
        m_downloader->start(addressOf(file), placeOf(file), file.path, termsOf(expected(file)));
    }
}

std::string UpdateManager::placeOf(const downLoadItemInfo& file) const {
    return (file.isPreload() ? m_updPath : m_storagePath) + file.path;
}

std::string UpdateManager::addressOf(const downLoadItemInfo& file) const {
    const loggerCofig& addresses = gameConfig::getInstance()->logger;
    std::string folder = isForEverybody() || file.isPreload() ? firstOf(addresses.officialurl)
                                                              : firstOf(addresses.oemurl) + m_oemDir + "/";
    return folder + file.path;
}

// A server's list marks what is everybody's, and their list knows its digest.
const downLoadItemInfo& UpdateManager::expected(const downLoadItemInfo& file) const {
    const auto everybodys = m_round.everybodys.find(file.path);
    return file.isPreload() && everybodys != m_round.everybodys.end() ? everybodys->second : file;
}

// Their archives are gone once they are unpacked.
bool UpdateManager::isEverybodysHere(const downLoadItemInfo& file) const {
    if (isForEverybody() || !file.isPreload()) return false;
    return Files::getInstance().size(placeOf(file)) > 0 ||
           (update::isArchive(file.path) && m_round.everybodys.contains(file.path));
}

// A file that was the server's own and is everybody's now would go on hiding that.
void UpdateManager::removeOwnCopy(const downLoadItemInfo& file) const {
    const std::string own = m_storagePath + file.path;
    if (own != placeOf(file)) Files::getInstance().remove(own);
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
    removeOwnCopy(download->second.file);
    noteArrival(identifier);
    noteProgress(download->second.file, std::numeric_limits<double>::infinity());
    leave(identifier);
}

void UpdateManager::noteArrival(const std::string& name) {
    if (update::isArchive(name)) {
        m_round.archives.insert(name);
    } else {
        m_round.arrived.push_back(placeOf(m_round.remote.at(name)));
    }
}

void UpdateManager::onError(const std::string& url, int code, const std::string& identifier,
                            const std::string& text) {
    engine::log("------- Download onError [%s] ------- %s (status %d)", url.c_str(), text.c_str(), code);
    if (identifier == listName) {
        if (code == engine::Downloader::notKept) return waitForRoom(0);
        fail(url);
        engine::MainLoop::getInstance().getTimers().start(
            this, "list",
            [this, url](float) {
                m_downloader->start(url, m_temporaryPath + listName, listName, termsOfList());
            },
            secondsUntilAskedAgain, 1);
        return;
    }
    const auto download = m_round.downloads.find(identifier);
    if (download == m_round.downloads.end()) return;
    giveUp(download->second, code);
    leave(identifier);
}

// The next start tries again, as the file isn't in the list. So does this one, unless it is the file's own
// trouble: the line may be back, and the host list another version.
void UpdateManager::giveUp(const downInfoData& download, int code) {
    const downLoadItemInfo& file = download.file;
    if (!m_round.repeated.contains(file.path)) m_round.kept.erase(file.path);
    if (code >= 0) return;
    m_round.isHalf = true;
    if (code == engine::Downloader::notKept) {
        m_round.refused += std::max<int64_t>(file.size, static_cast<int64_t>(download.received));
    }
    noteProgress(file, code == engine::Downloader::lineLost ? download.received : 0);
}

// One that always fails alike ends the update, also when each list has another version of it. A line that
// breaks at one place does so at nearly the same byte.
void UpdateManager::noteProgress(const downLoadItemInfo& file, double received) {
    constexpr double step = 1.1;
    const std::string version = received > 0 ? file.path + ' ' + file.md5 : file.path;
    double& furthest = m_furthest.try_emplace(version, -1).first->second;
    m_round.gotFurther = m_round.gotFurther || received > step * furthest;
    furthest = std::max(furthest, received);
}

void UpdateManager::leave(const std::string& name) {
    m_round.downloads.erase(name);
    if (m_round.downloads.empty()) endDownloads();
}

void UpdateManager::endDownloads() {
    const bool isFull = m_round.refused > 0 && !Files::getInstance().hasRoom(m_updPath, m_round.refused);
    if (isFull) return waitForRoom(m_round.refused);
    if (m_round.isHalf && m_round.gotFurther) return downloadVersion();
    downloadFinished();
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

// The end.

void UpdateManager::downloadFinished() {
    if (m_round.archives.empty()) return complete();
    const std::vector<downLoadItemInfo> behind = archivesBehind();
    if (!behind.empty()) {
        for (const downLoadItemInfo& archive : behind) m_round.repeated.insert(archive.path);
        return look(behind, false);
    }
    holdBackArchives();
    if (m_round.archives.empty()) return complete();
    // From now on the files of these may be covered by others.
    const size_t known = m_round.known.size();
    for (const std::string& name : m_round.repeated) m_round.known.erase(name);
    if (m_round.known.size() < known && !writeJson(m_round.known, m_localListPath)) return waitForRoom(0);
    decompressZip();
}

// Of several archives with the same file, the last one by its path wins. So what is unpacked is followed by
// those behind it, also when they had been unpacked before.
std::vector<downLoadItemInfo> UpdateManager::archivesBehind() const {
    std::vector<downLoadItemInfo> behind;
    for (auto entry = m_round.remote.upper_bound(*m_round.archives.begin()); entry != m_round.remote.end();
         ++entry) {
        const auto& [name, archive] = *entry;
        const bool isAsked = m_round.archives.contains(name) || m_round.repeated.contains(name);
        if (update::isArchive(name) && !archive.isPreload() && !isAsked && m_round.kept.contains(name))
            behind.push_back(archive);
    }
    return behind;
}

// Where one that had been unpacked can't be had again, those before it wait here for the next start. Its
// files stay in their places.
void UpdateManager::holdBackArchives() {
    std::string last;
    for (const std::string& name : m_round.repeated) {
        if (!m_round.archives.contains(name)) last = name;
    }
    std::erase_if(m_round.archives, [&](const std::string& name) {
        if (name > last) return false;
        if (!m_round.repeated.contains(name)) m_round.kept.erase(name);
        return true;
    });
    std::erase_if(m_round.repeated, [&](const std::string& name) { return name <= last; });
}

// In the order of their paths, so that the latest wins. One that is unpacked again only gives back what the
// others have covered: single files may have come later than it.
void UpdateManager::decompressZip() {
    enter(US_UNZIP);
    if (m_round.archives.empty()) return;
    struct Outcome {
        bool isUnpacked = false;
        int64_t refused = 0;
    };
    auto outcome = std::make_shared<Outcome>();
    const std::string name = m_round.archives.extract(m_round.archives.begin()).value();
    TaskPool::getInstance().run(
        TaskPool::Kind::other,
        [archive = placeOf(m_round.remote.at(name)), isRepeated = m_round.repeated.contains(name),
         covered = m_round.covered, outcome] {
            const Files& files = Files::getInstance();
            const std::string folder = base::basename(archive) + '/';
            const auto isCovered = [&](const std::string& entry) {
                return covered->contains(folder + entry);
            };
            // What lies beside the archive belongs to the same update and stays.
            outcome->isUnpacked =
                ZipTool::decompress(archive, true, isRepeated ? isCovered : ZipTool::Wanted());
            const int64_t room = outcome->isUnpacked ? 0 : ZipTool::roomFor(archive);
            if (room > 0 && !files.hasRoom(archive, room)) {
                outcome->refused = room;
                return;
            }
            for (const auto& [entry, size] : ZipTool::list(archive)) covered->insert(folder + entry);
            files.remove(archive);
        },
        [name, outcome, manager = engine::Ref<UpdateManager>(this)] {
            if (outcome->refused > 0) return manager->waitForRoom(outcome->refused);
            manager->decompressFinished(name, outcome->isUnpacked);
        });
}

// A broken archive with the right digest would be as broken when it came again.
void UpdateManager::decompressFinished(const std::string& name, bool unpacked) {
    if (!unpacked) {
        engine::log("%s couldn't be unpacked", name.c_str());
        if (!m_round.remote.at(name).hasDigest()) m_round.kept.erase(name);
    }
    if (m_round.archives.empty()) {
        complete();
    } else {
        decompressZip();
    }
}

// The files reach the disk before the list that vouches for them; otherwise a power cut could leave them
// empty for good.
void UpdateManager::complete() {
    auto flushed = std::make_shared<bool>(true);
    TaskPool::getInstance().run(
        TaskPool::Kind::other,
        [flushed, paths = std::exchange(m_round.arrived, {})] {
            std::set<std::string> folders;
            for (const std::string& path : paths) folders.insert(base::basename(path));
            *flushed = Files::getInstance().flushAll(paths);
            Files::getInstance().flushAll({folders.begin(), folders.end()});
        },
        [flushed, manager = engine::Ref<UpdateManager>(this)] {
            if (!*flushed || !manager->saveUpdateList()) return manager->waitForRoom(0);
            Files::getInstance().remove(manager->m_remoteListPath);
            engine::FrameCache::getInstance().refresh();
            manager->enter(US_SUCCEED);
        });
}

bool UpdateManager::saveUpdateList() {
    const Files& files = Files::getInstance();
    // While the list of the installed package says it all, that one serves; so an empty one isn't written.
    const bool isNeeded =
        !m_round.kept.empty() && (m_round.kept != m_round.served || files.exists(m_localListPath));
    if (isNeeded && !writeJson(m_round.kept, m_localListPath)) return false;
    if (!m_newPackage.empty()) files.write(packageMark(), m_newPackage);
    if (files.readText(base::fetchedFilesPath()) == m_round.fetched) files.remove(base::fetchedFilesPath());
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
