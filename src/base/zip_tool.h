// Unpacks the archives of the hot update.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

class ZipTool {
public:
    // Unpacks into the folder that holds the archive. Unless the existing ones are kept, the files there are
    // removed first, but for folders and ".zip" files. An archive that would write outside the folder is
    // refused before anything changes. On a later failure the files written so far stay, each of them whole.
    static bool decompress(const std::string& zipPath, bool keepExisting);

    // The same for some of the entries, beside whatever is there. Tells a broken archive from files that
    // can't be written, as on a full device.
    enum class Outcome { unpacked, broken, notKept };
    using Wanted = std::function<bool(const std::string& entry)>;
    static Outcome unpack(const std::string& zipPath, const Wanted& isWanted);

    // The files in an archive, by name; none when it can't be unpacked.
    struct Entry {
        int64_t size = 0;
        uint32_t checksum = 0;  // CRC-32
    };
    static std::map<std::string, Entry> list(const std::string& zipPath);
    // The most bytes that unpacking needs at a time, besides the files that it replaces.
    static int64_t roomFor(const std::string& zipPath);
};
