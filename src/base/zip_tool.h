// Unpacks the archives of the hot update.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

class ZipTool {
public:
    using Wanted = std::function<bool(const std::string& entry)>;

    // Unpacks into the folder that holds the archive. Unless the existing ones are kept, the files there are
    // removed first, but for folders and ".zip" files. An archive that would write outside the folder is
    // refused before anything changes. On a later failure the files written so far stay, each of them whole.
    // Without `isWanted` all entries are.
    static bool decompress(const std::string& zipPath, bool keepExisting, const Wanted& isWanted = nullptr);

    // The files in an archive with their sizes; none when it can't be unpacked.
    static std::map<std::string, int64_t> list(const std::string& zipPath);
    // The most bytes that unpacking needs at a time, besides the files that it replaces.
    static int64_t roomFor(const std::string& zipPath);
};
