// The files of the game: a writable directory, and read-only names found through ordered search paths.
// Usable from every thread. Nothing is remembered about what was found or missing: files come and go.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/file_reader.h"

namespace engine {

class Files {
public:
    static Files& getInstance();

    // Places. Both end in a separator. The packaged folder is the last place every name is looked for
    // until search paths are given.
    std::string getWritablePath() const;
    void setWritablePath(const std::string& path);
    std::string getPackagedPath() const;
    void setPackagedPath(const std::string& path);
    // From now on the archive at this full path reads like a folder: "/app/base.apk/assets/config.xml". Only
    // this class can follow such a path, so never hand one to a library. False when it is no archive.
    bool openPackage(const std::string& path);

    // Search paths, in the order they are tried. A relative one counts from the packaged folder.
    std::vector<std::string> getSearchPaths() const;
    void setSearchPaths(std::vector<std::string> paths);
    void addSearchPath(const std::string& path, bool inFront = false);

    // The file or folder that a name stands for, with doubled slashes folded; empty when there is none.
    // Absolute names are taken as they are.
    std::string fullPath(const std::string& name) const;
    bool exists(const std::string& name) const;
    bool isDirectory(const std::string& name) const;
    // Another text once the name stands for another file, or the file has been replaced.
    std::string versionOf(const std::string& name) const;

    // Whole files, found like fullPath; a missing one is empty. `size` is -1 for a missing file.
    std::string readText(const std::string& name) const;
    std::vector<uint8_t> readBytes(const std::string& name) const;
    int64_t size(const std::string& name) const;
    // For a file that is read in pieces; null when it is missing.
    std::unique_ptr<FileReader> open(const std::string& name) const;

    // Changes, by full path. A write replaces the file in one step: the old content or the new one stands,
    // never half of one. Folders are made with those above them. All answer whether it is done.
    bool write(const std::string& path, const void* data, size_t size) const;
    bool write(const std::string& path, const std::string& text) const;
    bool makeDirectories(const std::string& path) const;
    bool rename(const std::string& from, const std::string& to) const;
    bool remove(const std::string& path) const;           // one file or an empty folder
    bool removeDirectory(const std::string& path) const;  // with all that it holds

    // For files that are written in another way: a name beside the file, never given twice, to write it under
    // until it is whole. It ends in ".new".
    static std::string nameBeside(const std::string& path);
    // Whether a file of so many bytes can be written beside this one now, with some room left.
    bool hasRoom(const std::string& path, int64_t bytes) const;
    // Waits until a file or folder has reached the disk.
    bool flush(const std::string& path) const;
    // Waits for many, which takes far less time than one after the other.
    bool flushAll(const std::vector<std::string>& paths) const;
    // Removes what was left half written, when a process was killed, anywhere in a folder: files of these
    // endings that nobody has touched for a while.
    void removeLeftovers(const std::string& folder, const std::vector<std::string>& endings) const;

    // Names in a folder, without the folder, folders ending in a separator; sorted.
    std::vector<std::string> list(const std::string& path) const;

private:
    Files();
};

}  // namespace engine
