#include "app/file_check.h"

#include <algorithm>

#include "engine/files.h"

using engine::Files;

FileCheck::FileCheck(std::string folder, std::string listPath, UpdateList known, bool hasPackage)
    : known(std::move(known)),
      m_folder(std::move(folder)),
      m_listPath(std::move(listPath)),
      m_hasPackage(hasPackage) {}

void FileCheck::look() {
    if (m_hasPackage) readJson(m_installed, update::installedListPath());
    m_hadArchives =
        Files::getInstance().exists(m_listPath) &&
        std::ranges::any_of(known, [](const auto& entry) { return update::isArchive(entry.first); });
    for (const downLoadItemInfo& file : m_doubtful) {
        if (!isHere(file)) missing.push_back(file);
    }
}

bool FileCheck::prepare() {
    const size_t before = known.size();
    for (const downLoadItemInfo& file : missing) known.erase(file.path);
    for (const downLoadItemInfo& file : m_doubtful) {
        if (!isKnown(file)) known.erase(file.path);
    }
    if (known.size() < before && !writeJson(known, m_listPath)) return false;
    for (const std::string& copy : m_outdated) Files::getInstance().remove(copy);
    return true;
}

bool FileCheck::isKnown(const downLoadItemInfo& file) const {
    const auto entry = known.find(file.path);
    return entry != known.end() && entry->second.md5 == file.md5;
}

bool FileCheck::isHere(const downLoadItemInfo& file) {
    const Files& files = Files::getInstance();
    const std::string copy = m_folder + file.path;
    if (!files.exists(copy)) return isInstalled(file);
    // One that still lies here waits to be unpacked.
    if (update::isArchive(file.path)) {
        const bool isIntact = file.hasDigest() && update::isIntact(copy, file);
        if (isIntact) arrived.push_back(file.path);
        return isIntact;
    }
    if (isKnown(file) && (m_hadArchives || !file.hasDigest())) return true;
    if (file.hasDigest() && update::isIntact(copy, file)) {
        if (!isKnown(file)) arrived.push_back(file.path);
        return true;
    }
    // The copy goes only for the right file: a list may name what its package lacks, or has in another
    // version.
    const std::string installed = files.getPackagedPath() + file.path;
    if (!isInstalled(file) || !files.exists(installed) || !update::isIntact(installed, file)) return false;
    m_outdated.push_back(copy);
    return true;
}

// What an archive of the package holds may be hidden by files that came out of older ones, so archives are
// always unpacked here.
bool FileCheck::isInstalled(const downLoadItemInfo& file) const {
    if (!m_hasPackage || update::isArchive(file.path)) return false;
    const auto listed = m_installed.find(file.path);
    if (listed != m_installed.end()) return listed->second.md5 == file.md5;
    // The list of a package may name only some of its files.
    const Files& files = Files::getInstance();
    const std::string installed = files.getPackagedPath() + file.path;
    return isKnown(file) && files.exists(installed) && update::isIntact(installed, file);
}
