// The application's package on a phone: a zip archive whose files are read in place and never unpacked.
// Usable from every thread. The game reaches it through Files.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "engine/file_reader.h"

namespace engine {

class AppPackage {
public:
    // Reads the table of contents. False when the file is no archive.
    bool load(const std::string& path);

    // Names count from the top of the archive, as in "assets/map/1.png". They answer as those of Files do.
    int64_t size(const std::string& name) const;
    bool isDirectory(const std::string& name) const;
    std::vector<std::string> list(const std::string& name) const;
    std::unique_ptr<FileReader> open(const std::string& name) const;

private:
    struct Entry {
        uint64_t place, number;  // in the table of contents
        int64_t size, packedSize;
    };
    struct Closer {
        void operator()(void* archive) const;
    };

    std::map<std::string, Entry> m_entries;
    std::shared_ptr<FileReader> m_bytes;  // of the whole archive
    mutable std::mutex m_mutex;           // for m_archive, which tells where the bytes of an entry begin
    std::unique_ptr<void, Closer> m_archive;
};

}  // namespace engine
