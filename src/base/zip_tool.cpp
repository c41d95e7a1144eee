#include "base/zip_tool.h"

#include <minizip/unzip.h>

#include <algorithm>
#include <array>
#include <fstream>
#include <functional>
#include <memory>
#include <optional>

#include "base/day_time.h"
#include "base/file_tools.h"
#include "engine/files.h"
#include "engine/log.h"

namespace {

using Archive = std::unique_ptr<void, decltype(&unzClose)>;

// The name of the current entry, or nothing when it can't be read or leads out of the folder.
std::optional<std::string> entryName(unzFile archive) {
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
    return name;
}

// Calls for every entry until one call fails.
bool forEachEntry(unzFile archive, const std::function<bool(const std::string& name)>& call) {
    unz_global_info64 info{};
    if (unzGetGlobalInfo64(archive, &info) != UNZ_OK) return false;
    for (uint64_t i = 0; i < info.number_entry; ++i) {
        if ((i == 0 ? unzGoToFirstFile(archive) : unzGoToNextFile(archive)) != UNZ_OK) return false;
        auto name = entryName(archive);
        if (!name || !call(*name)) return false;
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

// Written beside its place and renamed, so that a broken entry never replaces a good file.
bool writeEntry(unzFile archive, const std::string& path) {
    const engine::Files& files = engine::Files::getInstance();
    std::string beside = path + ".unzip";
    if (!DoMkDir(base::basename(path)) || unzOpenCurrentFile(archive) != UNZ_OK) return false;
    bool copied = copyEntry(archive, std::ofstream(beside, std::ios::binary | std::ios::trunc));
    bool intact = unzCloseCurrentFile(archive) == UNZ_OK;  // compares the checksum
    if (copied && intact && files.flush(beside) && files.rename(beside, path)) return true;
    files.remove(beside);
    return false;
}

void removeFiles(const std::string& folder) {
    const engine::Files& files = engine::Files::getInstance();
    for (const std::string& name : files.list(folder)) {
        if (!name.ends_with('/') && !name.ends_with(".zip")) files.remove(folder + name);
    }
}

}  // namespace

bool ZipTool::decompress(const std::string& zipPath, bool keepExisting) {
    size_t separator = zipPath.find_last_of("/\\");
    if (separator == std::string::npos) return false;
    const std::string folder = zipPath.substr(0, separator + 1);

    Archive archive(unzOpen64(zipPath.c_str()), &unzClose);
    if (!archive || !forEachEntry(archive.get(), [](const std::string&) { return true; })) {
        engine::log("%s is no archive that can be unpacked here", zipPath.c_str());
        return false;
    }
    if (!keepExisting) removeFiles(folder);
    return forEachEntry(archive.get(), [&](const std::string& name) {
        return name.ends_with('/') ? DoMkDir(folder + name) : writeEntry(archive.get(), folder + name);
    });
}
