// Unpacks the archives of the hot update.
#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <string>

class ZipTool {
public:
    using Wanted = std::function<bool(const std::string& entry)>;

    // Unpacks into the folder that holds the archive. Unless the existing ones are kept, the files there are
    // removed first, but for folders and ".zip" files. An archive that would write outside the folder is
    // refused before anything changes. On a later failure the files written so far stay, each of them whole.
    // Without `isWanted` all entries are.
    static bool decompress(const std::string& zipPath, bool keepExisting, const Wanted& isWanted = nullptr);

    // The files in an archive that can be unpacked, and the most bytes that doing so needs beside those that
    // it replaces.
    static std::set<std::string> list(const std::string& zipPath);
    static int64_t roomFor(const std::string& zipPath);
};
