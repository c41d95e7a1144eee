#include "app/file_check.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <utility>

#include "base/day_time.h"
#include "base/file_tools.h"
#include "base/md5.h"
#include "engine/files.h"
#include "engine/log.h"

using engine::Files;
using update::listName;

static bool hasChecksum(const std::string& path, uint32_t expected) {
    const auto file = Files::getInstance().open(path);
    if (!file) return false;
    uLong checksum = crc32(0, nullptr, 0);
    std::array<unsigned char, 1 << 16> piece;
    for (int64_t done = 0; done < file->getSize();) {
        const size_t count = file->read(done, piece.data(), piece.size());
        if (count == 0) return false;
        checksum = crc32(checksum, piece.data(), count);
        done += count;
    }
    return checksum == expected;
}

// An archive in another one would be taken for the one that is listed. A name with a line feed couldn't be
// noted.
static bool isUnpacked(const std::string& name) {
    return name != listName && !update::isArchive(name) && name.find('\n') == std::string::npos;
}

FileCheck::FileCheck(std::string folder, UpdateList listed, bool isForEverybody)
    : listed(std::move(listed)),
      m_folder(std::move(folder)),
      m_listPath(m_folder + listName),
      m_isForEverybody(isForEverybody),
      m_records(m_folder) {
    UpdateList& everybodys = isForEverybody ? m_stored : m_everybodys;
    const std::string updated = base::updateFolder() + listName;
    readJson(everybodys, Files::getInstance().exists(updated) ? updated : update::installedListPath());
    if (!isForEverybody) readJson(m_stored, m_listPath);
    m_known = m_stored;
}

bool FileCheck::isKnown(const downLoadItemInfo& file) const {
    const auto entry = m_known.find(file.path);
    return entry != m_known.end() && entry->second.md5 == file.md5;
}

bool FileCheck::isOwnArchive(const downLoadItemInfo& file) const {
    return update::isArchive(file.path) && !isEverybodys(file);
}

bool FileCheck::isNeeded() const {
    const auto isNew = [this](const auto& entry) { return !isKnown(entry.second); };
    const auto isGone = [this](const auto& entry) {
        return isOwnArchive(entry.second) && !listed.contains(entry.first);
    };
    return Files::getInstance().exists(base::notesPath(m_folder)) || std::ranges::any_of(listed, isNew) ||
           std::ranges::any_of(m_known, isGone);
}

void FileCheck::look() {
    missing.clear();
    packed.clear();
    const std::string installed = update::installedListPath();
    if (m_isForEverybody && Files::getInstance().exists(installed)) readJson(m_installed, installed);
    m_notes = Files::getInstance().readText(base::notesPath(m_folder));
    std::vector<std::string> noted;
    DayTime::stringSplit(m_notes, "\n", noted);
    std::set<std::string> names(noted.begin(), noted.end());
    lookAtArchives(names);
    for (const auto& [name, file] : listed) {
        if (!isOwnArchive(file) && !isKnown(file)) names.insert(name);
    }
    for (const std::string& name : names) lookAt(name);
    for (const std::string& archive : packed) missing.erase(archive);
    m_known = list();
}

// An archive without a record was installed, or came before there were records, so nobody knows its files.
// They are right as long as no archive before it has replaced any file since.
void FileCheck::lookAtArchives(std::set<std::string>& names) {
    std::set<std::string, ArchiveRecords::ByNumber> archives;
    for (const UpdateList* list : {&std::as_const(listed), &std::as_const(m_known)}) {
        for (const auto& [name, file] : *list) {
            if (isOwnArchive(file) && archives.insert(name).second) m_records.read(name);
        }
    }
    bool mayBeCovered = false;
    for (const std::string& name : archives) {
        const auto entry = listed.find(name);
        const bool isListed = entry != listed.end(), isSettled = isListed && isKnown(entry->second);
        const ArchiveRecords::Record* record = m_records.find(name);
        mayBeCovered = mayBeCovered || (record && record->hasReplaced);
        if (isSettled && (record || !mayBeCovered)) continue;
        if (record) {
            for (const auto& [path, file] : record->files) names.insert(path);
        }
        if (!isListed) continue;
        if (!record || record->md5 != entry->second.md5) missing.insert(name);
        lookForPacked(entry->second);
    }
}

void FileCheck::lookForPacked(const downLoadItemInfo& archive) {
    const std::string place = placeOf(archive);
    if (!Files::getInstance().exists(place)) return;
    if (archive.hasDigest() && update::isIntact(place, archive)) {
        packed.insert(archive.path);
    } else {
        m_outdated.insert(archive.path);
    }
}

void FileCheck::lookAt(const std::string& name) {
    const std::string archive = m_records.ownerOf(name, listed);
    const auto single = listed.find(name);
    if (!archive.empty()) {
        if (!missing.contains(archive) && !isThere(name, m_records.find(archive)->files.at(name)))
            missing.insert(archive);
    } else if (single != listed.end() && !isOwnArchive(single->second) && !isHere(single->second)) {
        missing.insert(name);
    }
}

bool FileCheck::isThere(const std::string& name, const ArchiveRecords::File& file) const {
    const std::string path = m_folder + name;
    return Files::getInstance().size(path) == file.size && hasChecksum(path, file.checksum);
}

bool FileCheck::isAnyThere(const std::string& name) const {
    const Files& files = Files::getInstance();
    return files.exists(m_folder + name) ||
           (m_isForEverybody && files.exists(files.getPackagedPath() + name));
}

bool FileCheck::isHere(const downLoadItemInfo& file) {
    const Files& files = Files::getInstance();
    const std::string copy = m_folder + file.path;
    if (isEverybodys(file)) {
        const bool isThere = update::isArchive(file.path)  // those are gone once they are unpacked
                                 ? isKnown(file) || m_everybodys.contains(file.path)
                                 : files.size(placeOf(file)) > 0;
        if (!isThere) return false;
        if (files.exists(copy))
            m_outdated.insert(file.path);  // one of the server's own would go on hiding it
        return true;
    }
    if (!files.exists(copy)) return isInstalled(file);
    if (!file.hasDigest() && isKnown(file)) return true;
    if (file.hasDigest() && update::isIntact(copy, file)) {
        if (!isKnown(file)) m_unsettled.push_back(copy);
        return true;
    }
    // The copy goes only for the right file: a list may name what its package lacks, or has in another
    // version.
    const std::string installed = files.getPackagedPath() + file.path;
    if (!isInstalled(file) || !files.exists(installed) || !update::isIntact(installed, file)) return false;
    m_outdated.insert(file.path);
    return true;
}

// A package without a list vouches for nothing.
bool FileCheck::isInstalled(const downLoadItemInfo& file) const {
    const auto entry = m_installed.find(file.path);
    return entry != m_installed.end() && entry->second.md5 == file.md5;
}

// What comes.

std::string FileCheck::placeOf(const downLoadItemInfo& file) const {
    return (isEverybodys(file) ? base::updateFolder() : m_folder) + file.path;
}

// A server's list only marks what is everybody's, and their list knows its digest.
const downLoadItemInfo& FileCheck::expected(const downLoadItemInfo& file) const {
    const auto everybodys = m_everybodys.find(file.path);
    return isEverybodys(file) && everybodys != m_everybodys.end() ? everybodys->second : file;
}

void FileCheck::came(const downLoadItemInfo& file) {
    if (update::isArchive(file.path)) {
        packed.insert(file.path);
        return;
    }
    m_known[file.path] = file;
    m_unsettled.push_back(placeOf(file));
    if (!isEverybodys(file)) return;
    base::noteFetched(file.path);
    Files::getInstance().remove(m_folder + file.path);
}

ZipTool::Outcome FileCheck::unpack(const std::string& archive) {
    const Files& files = Files::getInstance();
    const downLoadItemInfo& file = listed.at(archive);
    const std::string place = placeOf(file);
    // One that comes again in the same version stays older than the single files that came since.
    const ArchiveRecords::Record* former = m_records.find(archive);
    if (isOwnArchive(file) && (!former || former->md5 != file.md5)) {
        ArchiveRecords::Record record = recordOf(archive);
        if (files.exists(place) && !m_records.write(archive, std::move(record)))
            return ZipTool::Outcome::notKept;
    }
    const ZipTool::Outcome outcome = ZipTool::unpack(place, [&](const std::string& entry) {
        const std::string name = ArchiveRecords::pathOf(archive, entry);
        if (!isUnpacked(name)) return false;
        const bool isTaken =
            isEverybodys(file) ? files.exists(base::updateFolder() + name) : isAnyThere(name);
        return !isTaken || m_records.ownerOf(name, listed) == archive;
    });
    // When it is gone, the next look tells what is missing.
    if (!files.exists(place)) return ZipTool::Outcome::unpacked;
    if (outcome == ZipTool::Outcome::notKept) return outcome;
    if (outcome == ZipTool::Outcome::broken) {
        // With the right digest it would be as broken when it came again.
        engine::log("%s couldn't be unpacked", archive.c_str());
        if (isOwnArchive(file)) m_records.write(archive, {.md5 = file.hasDigest() ? file.md5 : "broken"});
    } else if (isEverybodys(file)) {
        m_known[archive] = file;
    }
    files.remove(place);
    return outcome;
}

ArchiveRecords::Record FileCheck::recordOf(const std::string& archive) const {
    const downLoadItemInfo& file = listed.at(archive);
    ArchiveRecords::Record record{.md5 = file.md5};
    for (const auto& [entry, content] : ZipTool::list(placeOf(file))) {
        const std::string name = ArchiveRecords::pathOf(archive, entry);
        if (!isUnpacked(name)) continue;
        record.hasReplaced = record.hasReplaced || isAnyThere(name);
        record.files[name] = {content.size, content.checksum, singleBeside(file, name)};
    }
    return record;
}

// The digest of the single file that was listed when the archive came. One that is installed came with the
// package, which may hold a single file that was newer even then: that is another than any.
std::string FileCheck::singleBeside(const downLoadItemInfo& archive, const std::string& name) const {
    const bool isPackaged = isInstalled(archive);
    const UpdateList& list = isPackaged ? m_installed : listed;
    const auto single = list.find(name);
    if (single == list.end()) return "";
    const std::string installed = Files::getInstance().getPackagedPath() + name;
    return isPackaged && update::isIntact(installed, single->second) ? "newer" : single->second.md5;
}

// The list.

UpdateList FileCheck::list() const {
    UpdateList list = listed;
    for (const std::string& name : missing) list.erase(name);
    for (const std::string& name : packed) list.erase(name);
    for (const auto& [name, file] : m_known) {
        const bool isLeft = !listed.contains(name) && !isOwnArchive(file) && !m_outdated.contains(name);
        if (isLeft && m_records.ownerOf(name, listed).empty()) list[name] = file;
    }
    return list;
}

bool FileCheck::save() {
    const Files& files = Files::getInstance();
    std::set<std::string> folders;
    for (const std::string& path : m_unsettled) folders.insert(base::basename(path));
    if (!files.flushAll(std::exchange(m_unsettled, {}))) return false;
    files.flushAll({folders.begin(), folders.end()});

    // Nothing vouches for what a copy still hides, as the game may be ended at any moment.
    UpdateList list = this->list(), seen = list;
    for (const std::string& name : m_outdated) seen.erase(name);
    if (!m_outdated.empty() && !store(seen)) return false;
    for (const std::string& name : std::exchange(m_outdated, {})) {
        if (!files.remove(m_folder + name)) list.erase(name);
    }
    if (!store(list)) return false;
    const std::string notes = base::notesPath(m_folder);
    if (files.readText(notes) == m_notes) files.remove(notes);
    return true;
}

// While the list of the installed package says it all, that one serves.
bool FileCheck::store(const UpdateList& list) {
    if (list != m_stored && !writeJson(list, m_listPath)) return false;
    m_stored = list;
    return true;
}
