// The list of the game's files with their digests, "flist.txt": published by the update host, and kept beside
// the files that were fetched.
#pragma once

#include <cstdint>
#include <map>
#include <string>

struct downLoadItemInfo {
    std::string path;  // below the folder of the list, divided by "/"
    std::string md5;   // or "preload": a file that is fetched only while it is missing
    int32_t size = 0;

    bool isPreload() const { return md5 == "preload"; }
    bool hasDigest() const { return !md5.empty() && !isPreload(); }
    bool operator==(const downLoadItemInfo&) const = default;
};

using UpdateList = std::map<std::string, downLoadItemInfo>;  // by path

// Reads a list in place of what `list` holds. False, and an empty list, when there is none or it names no
// file.
bool readJson(UpdateList& list, const std::string& path);
bool writeJson(const UpdateList& list, const std::string& path);

// The older form in XML: digests by path.
bool readUpdate(std::map<std::string, std::string>& list, const std::string& path);

// Where the digest of the server's private archive is kept.
std::string getMD5FilePath(const std::string& folder);

namespace update {

inline constexpr const char* listName = "flist.txt";

// Whether a name from a list or a configuration stays below the folder it is put behind.
bool staysInside(const std::string& path);
bool isArchive(const std::string& path);
// Whether the file at a path is the one that the list means, as far as the list tells.
bool isIntact(const std::string& path, const downLoadItemInfo& file);
// That of the installed package; there may be none.
std::string installedListPath();

}  // namespace update
