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

struct Entry {
    std::string name;
    int64_t size = 0;

    bool isFolder() const { return name.ends_with('/'); }
};

// The current one, or nothing when it can't be read or leads out of the folder.
std::optional<Entry> currentEntry(unzFile archive) {
    std::array<char, 512> buffer{};
    unz_file_info64 info{};
    if (unzGetCurrentFileInfo64(archive, &info, buffer.data(), buffer.size(), nullptr, 0, nullptr, 0) !=
            UNZ_OK ||
        info.size_filename >= buffer.size()) {
        return std::nullopt;
    }
    std::string name = buffer.data();
    std::vector<std::string> steps;
    DayTime::stringSplit(name, "/\\", steps);
    bool leaves =
        name.find_first_of("/\\") == 0 || std::find(steps.begin(), steps.end(), "..") != steps.end();
    if (steps.empty() || leaves) return std::nullopt;
    return Entry{name, static_cast<int64_t>(info.uncompressed_size)};
}

// Calls for every entry until one call fails.
bool forEachEntry(unzFile archive, const std::function<bool(const Entry&)>& call) {
    unz_global_info64 info{};
    if (unzGetGlobalInfo64(archive, &info) != UNZ_OK) return false;
    for (uint64_t i = 0; i < info.number_entry; ++i) {
        if ((i == 0 ? unzGoToFirstFile(archive) : unzGoToNextFile(archive)) != UNZ_OK) return false;
        const auto entry = currentEntry(archive);
        if (!entry || !call(*entry)) return false;
    }
    return true;
}

bool copyEntry(unzFile archive, std::ofstream file) {
    std::array<char, 8192> buffer;
    int size = 0;
    while ((size = unzReadCurrentFile(archive, buffer.data(), buffer.size())) > 0)
        file.write(buffer.data(), size);
    file.close();
    return size == 0 && unzeof(archive) == 1 && file.good();
}

// Entries are written beside their places and renamed once they are on the disk, so that a broken one never
// replaces a good file. Many are brought there at a time.
class Unpacking {
public:
    bool write(unzFile archive, const std::string& path);
    bool settle();  // gives those that were written their names

private:
    static std::string besideOf(const std::string& path) { return path + ".unzip"; }

    std::set<std::string> m_written;
    int64_t m_bytes = 0;  // of those
};

bool Unpacking::write(unzFile archive, const std::string& path) {
    const bool isFull = m_written.size() == mostWritten || m_bytes > mostBytes;
    if ((isFull || m_written.contains(path)) && !settle()) return false;
    const std::string beside = besideOf(path);
    if (!DoMkDir(base::basename(path)) || unzOpenCurrentFile(archive) != UNZ_OK) return false;
    const bool copied = copyEntry(archive, std::ofstream(beside, std::ios::binary | std::ios::trunc));
    const bool intact = unzCloseCurrentFile(archive) == UNZ_OK;  // compares the checksum
    if (!copied || !intact) {
        engine::Files::getInstance().remove(beside);
        return false;
    }
    m_bytes += engine::Files::getInstance().size(beside);
    return m_written.insert(path).second;
}

bool Unpacking::settle() {
    const engine::Files& files = engine::Files::getInstance();
    std::vector<std::string> besides;
    for (const std::string& path : m_written) besides.push_back(besideOf(path));
    m_bytes = 0;
    bool settled = files.flushAll(besides);
    for (const std::string& path : std::exchange(m_written, {})) {
        if (settled && files.rename(besideOf(path), path)) continue;
        files.remove(besideOf(path));
        settled = false;
    }
    return settled;
}

void removeFiles(const std::string& folder) {
    const engine::Files& files = engine::Files::getInstance();
    for (const std::string& name : files.list(folder)) {
        if (!name.ends_with('/') && !name.ends_with(".zip")) files.remove(folder + name);
    }
}

}  // namespace

bool ZipTool::decompress(const std::string& zipPath, bool keepExisting, const Wanted& isWanted) {
    size_t separator = zipPath.find_last_of("/\\");
    if (separator == std::string::npos) return false;
    const std::string folder = zipPath.substr(0, separator + 1);

    Archive archive(unzOpen64(zipPath.c_str()), &unzClose);
    if (!archive || !forEachEntry(archive.get(), [](const Entry&) { return true; })) {
        engine::log("%s is no archive that can be unpacked here", zipPath.c_str());
        return false;
    }
    if (!keepExisting) removeFiles(folder);
    Unpacking unpacking;
    const bool written = forEachEntry(archive.get(), [&](const Entry& entry) {
        if (isWanted && !isWanted(entry.name)) return true;
        const std::string path = folder + entry.name;
        return entry.isFolder() ? DoMkDir(path) : unpacking.write(archive.get(), path);
    });
    return unpacking.settle() && written;
}

std::map<std::string, int64_t> ZipTool::list(const std::string& zipPath) {
    std::map<std::string, int64_t> files;
    const Archive archive(unzOpen64(zipPath.c_str()), &unzClose);
    const bool isWhole = archive && forEachEntry(archive.get(), [&](const Entry& entry) {
                             if (!entry.isFolder()) files[entry.name] = entry.size;
                             return true;
                         });
    if (!isWhole) files.clear();
    return files;
}

int64_t ZipTool::roomFor(const std::string& zipPath) {
    int64_t largest = 0, all = 0;
    for (const auto& [name, size] : list(zipPath)) {
        largest = std::max(largest, size);
        all += size;
    }
    return std::min(all, mostBytes + largest);
}
