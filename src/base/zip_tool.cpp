/*
 * Unpacks zip archives into the folder that holds them, in two walks over the entries. The first,
 * in openWhole(), refuses an archive for an unreadable or outward-leading entry while nothing has
 * been written yet. The second, in unpackInto(), hands the wanted files to an Unpacking, which
 * writes them under temporary names and renames them in batches. Outcome::unpacked keeps a walk
 * going, and the first other value ends it.
 */
#include "base/zip_tool.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <utility>

#include "base/day_time.h"
#include "base/file_tools.h"
#include "engine/files.h"
#include "engine/log.h"

namespace {

using Archive = std::unique_ptr<void, decltype(&unzClose)>;

// A nearly full device has no room for all that an archive replaces, so its files go to their places at the
// latest after so many and so many bytes.
constexpr size_t mostWritten = 256;
constexpr int64_t mostBytes = 32 << 20;

using Outcome = ZipTool::Outcome;

struct NamedEntry : ZipTool::Entry {
    std::string name;

    bool isFolder() const { return name.ends_with('/'); }
};

// The current one, or nothing when it can't be read or leads out of the folder.
std::optional<NamedEntry> currentEntry(unzFile archive) {
    std::array<char, 512> buffer{};
    unz_file_info64 info{};
    // A name of 512 bytes or more wouldn't fit with its ending zero, and is refused rather than
    // cut.
    if (unzGetCurrentFileInfo64(archive, &info, buffer.data(), buffer.size(), nullptr, 0, nullptr, 0) !=
            UNZ_OK ||
        info.size_filename >= buffer.size()) {
        return std::nullopt;
    }
    std::string name = buffer.data();
    std::vector<std::string> steps;
    DayTime::stringSplit(name, "/\\", steps);
    // Steps are compared whole and not resolved: "a/../b" is refused although it would stay
    // inside, while "a..b" is a plain name.
    bool leaves =
        name.find_first_of("/\\") == 0 || std::find(steps.begin(), steps.end(), "..") != steps.end();
    if (steps.empty() || leaves) return std::nullopt;
    return NamedEntry{{static_cast<int64_t>(info.uncompressed_size), static_cast<uint32_t>(info.crc)}, name};
}

// Calls for every entry until one call fails.
Outcome forEachEntry(unzFile archive, const std::function<Outcome(const NamedEntry&)>& call) {
    unz_global_info64 info{};
    if (unzGetGlobalInfo64(archive, &info) != UNZ_OK) return Outcome::broken;
    for (uint64_t i = 0; i < info.number_entry; ++i) {
        // Moves the archive's current entry, which the call then reads. The call must not move it
        // itself.
        if ((i == 0 ? unzGoToFirstFile(archive) : unzGoToNextFile(archive)) != UNZ_OK) return Outcome::broken;
        const auto entry = currentEntry(archive);
        const Outcome outcome = entry ? call(*entry) : Outcome::broken;
        if (outcome != Outcome::unpacked) return outcome;
    }
    return Outcome::unpacked;
}

// The archive when all its entries can be read and stay in its folder, else null.
Archive openWhole(const std::string& zipPath) {
    Archive archive(unzOpen64(zipPath.c_str()), &unzClose);
    // Accepts whatever currentEntry() can read, so this checks names and directory records, not
    // contents. Damaged contents show up later, in Unpacking::write().
    const bool isWhole = archive && forEachEntry(archive.get(), [](const NamedEntry&) {
                                        return Outcome::unpacked;
                                    }) == Outcome::unpacked;
    if (isWhole) return archive;
    engine::log("%s is no archive that can be unpacked here", zipPath.c_str());
    return {nullptr, &unzClose};
}

Outcome copyEntry(unzFile archive, std::ofstream file) {
    std::array<char, 8192> buffer;
    int size = 0;
    while (file.good() && (size = unzReadCurrentFile(archive, buffer.data(), buffer.size())) > 0)
        file.write(buffer.data(), size);
    // Closing writes out what is still buffered, so a full device may show only here. That is why
    // the state is checked afterwards, and before the result of reading.
    file.close();
    if (!file.good()) return Outcome::notKept;
    // Reading gives 0 at the end and a negative number on an error. A 0 with data still left
    // counts as broken too.
    return size == 0 && unzeof(archive) == 1 ? Outcome::unpacked : Outcome::broken;
}

// Entries are written beside their places and renamed once they are on the disk, so that a broken one never
// replaces a good file. Many are brought there at a time.
class Unpacking {
public:
    Outcome write(unzFile archive, const std::string& path);
    bool settle();  // gives those that were written their names

private:
    static std::string besideOf(const std::string& path) { return path + ".unzip"; }

    // The final paths. Their temporary files are derived with besideOf().
    std::set<std::string> m_written;
    int64_t m_bytes = 0;  // of those
};

Outcome Unpacking::write(unzFile archive, const std::string& path) {
    const bool isFull = m_written.size() == mostWritten || m_bytes > mostBytes;
    // A path that an archive holds twice is settled before its second copy is written. Both copies
    // use the same temporary name, so a broken second one would otherwise take the first with it.
    if ((isFull || m_written.contains(path)) && !settle()) return Outcome::notKept;
    const std::string beside = besideOf(path);
    if (!DoMkDir(base::basename(path))) return Outcome::notKept;
    if (unzOpenCurrentFile(archive) != UNZ_OK) return Outcome::broken;
    Outcome outcome = copyEntry(archive, std::ofstream(beside, std::ios::binary | std::ios::trunc));
    const bool isIntact = unzCloseCurrentFile(archive) == UNZ_OK;  // compares the checksum
    // A failure to write keeps its own outcome, whatever closing the entry says.
    if (outcome == Outcome::unpacked && !isIntact) outcome = Outcome::broken;
    if (outcome != Outcome::unpacked) {
        // The path isn't in m_written yet, so settle() wouldn't clear this file away.
        engine::Files::getInstance().remove(beside);
        return outcome;
    }
    m_bytes += engine::Files::getInstance().size(beside);
    m_written.insert(path);
    return outcome;
}

bool Unpacking::settle() {
    const engine::Files& files = engine::Files::getInstance();
    std::vector<std::string> besides;
    for (const std::string& path : m_written) besides.push_back(besideOf(path));
    m_bytes = 0;
    bool settled = files.flushAll(besides);
    // The set is emptied up front, so a failed batch isn't tried again. After the first failure
    // the remaining temporary files are removed: if b fails among a, b and c, a has its new
    // content while b and c keep their old files.
    for (const std::string& path : std::exchange(m_written, {})) {
        if (settled && files.rename(besideOf(path), path)) continue;
        files.remove(besideOf(path));
        settled = false;
    }
    return settled;
}

Outcome unpackInto(const std::string& folder, const Archive& archive, const ZipTool::Wanted& isWanted) {
    Unpacking unpacking;
    const Outcome outcome = forEachEntry(archive.get(), [&](const NamedEntry& entry) {
        if (!isWanted(entry.name)) return Outcome::unpacked;
        const std::string path = folder + entry.name;
        if (!entry.isFolder()) return unpacking.write(archive.get(), path);
        return DoMkDir(path) ? Outcome::unpacked : Outcome::notKept;
    });
    // Settles even after a failed walk, so that files completed before the failure still get their
    // names. Failing here outranks the outcome of the walk.
    return unpacking.settle() ? outcome : Outcome::notKept;
}

void removeFiles(const std::string& folder) {
    const engine::Files& files = engine::Files::getInstance();
    for (const std::string& name : files.list(folder)) {
        if (!name.ends_with('/') && !name.ends_with(".zip")) files.remove(folder + name);
    }
}

}  // namespace

bool ZipTool::decompress(const std::string& zipPath, bool keepExisting) {
    const size_t separator = zipPath.find_last_of("/\\");
    if (separator == std::string::npos) return false;
    const std::string folder = zipPath.substr(0, separator + 1);
    const Archive archive = openWhole(zipPath);
    if (!archive) return false;
    // Comes after the archive has been checked, so a refused one leaves the folder as it was.
    if (!keepExisting) removeFiles(folder);
    return unpackInto(folder, archive, [](const std::string&) { return true; }) == Outcome::unpacked;
}

ZipTool::Outcome ZipTool::unpack(const std::string& zipPath, const Wanted& isWanted) {
    const Archive archive = openWhole(zipPath);
    return archive ? unpackInto(base::basename(zipPath) + '/', archive, isWanted) : Outcome::broken;
}

std::map<std::string, ZipTool::Entry> ZipTool::list(const std::string& zipPath) {
    std::map<std::string, Entry> files;
    const Archive archive = openWhole(zipPath);
    if (!archive) return files;
    forEachEntry(archive.get(), [&](const NamedEntry& entry) {
        // For a name that occurs twice the last entry counts, just as the later file replaces the
        // earlier one when unpacking.
        if (!entry.isFolder()) files[entry.name] = entry;
        return Outcome::unpacked;
    });
    return files;
}

int64_t ZipTool::roomFor(const std::string& zipPath) {
    int64_t largest = 0, all = 0;
    for (const auto& [name, entry] : list(zipPath)) {
        largest = std::max(largest, entry.size);
        all += entry.size;
    }
    // A batch may hold mostBytes and still take one more file. Ten files of 10 MiB need 32 + 10 =
    // 42 MiB instead of 100; a single file of 5 MiB needs just 5.
    return std::min(all, mostBytes + largest);
}
