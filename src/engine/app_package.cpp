/*
 * Finds and reads the files of a zip archive where they lie. Loading walks the table of contents
 * once into a sorted map, and the questions about sizes and folders are answered from that map
 * alone. Opening a file returns to the archive, under the mutex, to learn where its bytes begin,
 * then hands out a reader over the shared bytes; a compressed file gets a second reader around the
 * first. Loading fills the map without the lock, so it must be over before other threads ask.
 */
#include "engine/app_package.h"

#include <minizip/unzip.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <climits>

namespace engine {

namespace {

// The bytes of an entry as they lie in the archive.
class StoredReader : public FileReader {
public:
    // Shares ownership of the archive's bytes, so it may outlive the package.
    StoredReader(std::shared_ptr<FileReader> archive, int64_t begin, int64_t size)
        : FileReader(size), m_archive(std::move(archive)), m_begin(begin) {}

private:
    size_t readInside(int64_t from, char* to, size_t count) override {
        return m_archive->read(m_begin + from, to, count);
    }

    const std::shared_ptr<FileReader> m_archive;
    const int64_t m_begin;
};

// A compressed entry. A step back begins it anew, so films are better stored, as packaging tools do.
class DeflatedReader : public FileReader {
public:
    DeflatedReader(std::unique_ptr<FileReader> packed, int64_t size)
        : FileReader(size), m_packed(std::move(packed)) {
        // The negative window size announces bare deflate data, without zlib's header and
        // checksum, as zip entries hold it.
        inflateInit2(&m_stream, -MAX_WBITS);  // after a failure nothing is inflated
    }
    ~DeflatedReader() override { inflateEnd(&m_stream); }

private:
    // Inflating only goes forward. After 50000 bytes, a read from 40000 starts over and discards
    // 16384, 16384 and 7232 bytes first; a read from 60000 just discards 10000.
    size_t readInside(int64_t from, char* to, size_t count) override {
        if (from < getPlace()) {
            inflateReset(&m_stream);
            // Drops input fetched for the old place; the next fetch then starts at packed byte 0.
            m_stream.avail_in = 0;
        }
        while (getPlace() < from) {
            std::array<char, 1 << 14> passed;
            if (readOn(passed.data(), std::min<int64_t>(passed.size(), from - getPlace())) == 0) return 0;
        }
        return readOn(to, count);
    }

    int64_t getPlace() const { return static_cast<int64_t>(m_stream.total_out); }

    size_t readOn(char* to, size_t count) {
        const uInt wanted = std::min<size_t>(count, UINT_MAX);
        m_stream.next_out = reinterpret_cast<Bytef*>(to);
        m_stream.avail_out = wanted;
        for (int state = Z_OK; state == Z_OK && m_stream.avail_out > 0;) {
            if (m_stream.avail_in == 0) {
                m_stream.next_in = m_input.data();
                // All fetched input is used up here, so total_in is the place of the next packed
                // byte. When none is left, inflate soon reports an error and the loop ends.
                m_stream.avail_in = m_packed->read(m_stream.total_in, m_input.data(), m_input.size());
            }
            state = inflate(&m_stream, Z_NO_FLUSH);
        }
        return wanted - m_stream.avail_out;
    }

    const std::unique_ptr<FileReader> m_packed;
    z_stream m_stream{};
    std::array<Bytef, 1 << 15> m_input;
};

// What the names inside a folder begin with.
std::string beginningOf(const std::string& folder) {
    // The slash keeps "map" from matching "map2/1.png". An empty folder name stands for the top,
    // where every name matches.
    return folder.empty() || folder.ends_with('/') ? folder : folder + '/';
}

}  // namespace

void AppPackage::Closer::operator()(void* archive) const {
    unzClose(archive);
}

bool AppPackage::load(const std::string& path) {
    m_bytes = FileReader::openPlain(path);
    m_archive.reset(unzOpen64(path.c_str()));
    unzFile archive = m_archive.get();
    unz_global_info64 whole{};
    if (!m_bytes || unzGetGlobalInfo64(archive, &whole) != UNZ_OK) return false;
    // Zip stores a name's length in 16 bits, so any name fits, though the longest leaves no room
    // for a terminator; hence the length is taken from info.
    std::vector<char> name(UINT16_MAX);
    for (uint64_t i = 0; i < whole.number_entry; ++i) {
        unz_file_info64 info{};
        unz64_file_pos place{};
        if ((i > 0 && unzGoToNextFile(archive) != UNZ_OK) || unzGetFilePos64(archive, &place) != UNZ_OK ||
            unzGetCurrentFileInfo64(archive, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) !=
                UNZ_OK)
            return false;
        // Of entries with the same name the first is kept.
        m_entries.emplace(
            std::string(name.data(), info.size_filename),
            Entry{place.pos_in_zip_directory, place.num_of_file, static_cast<int64_t>(info.uncompressed_size),
                  static_cast<int64_t>(info.compressed_size)});
    }
    return true;
}

int64_t AppPackage::size(const std::string& name) const {
    const auto entry = m_entries.find(name);
    return entry == m_entries.end() || name.ends_with('/') ? -1 : entry->second.size;
}

// A folder needs no entry of its own.
bool AppPackage::isDirectory(const std::string& name) const {
    const std::string beginning = beginningOf(name);
    // In sorted order, the first name not below the beginning has it if any name does.
    const auto first = m_entries.lower_bound(beginning);
    return first != m_entries.end() && first->first.starts_with(beginning);
}

std::vector<std::string> AppPackage::list(const std::string& name) const {
    const std::string beginning = beginningOf(name);
    std::vector<std::string> names;
    // Passes over the folder's own entry, which would give an empty name.
    for (auto entry = m_entries.upper_bound(beginning);
         entry != m_entries.end() && entry->first.starts_with(beginning); ++entry) {
        const std::string rest = entry->first.substr(beginning.size());
        const size_t separator = rest.find('/');
        const std::string step = separator == std::string::npos ? rest : rest.substr(0, separator + 1);
        // Both "map/a/x" and "map/a/y" give "a/" for "map". Such names are neighbours in the map,
        // so comparing with the last is enough.
        if (names.empty() || names.back() != step) names.push_back(step);
    }
    return names;
}

std::unique_ptr<FileReader> AppPackage::open(const std::string& name) const {
    if (size(name) < 0) return nullptr;
    const Entry& entry = m_entries.at(name);
    constexpr int bestCompression = 1032;  // that the zip format can reach
    // Refuses sizes that can't be true: 1000 packed bytes can yield 1032000 at most.
    if (entry.packedSize < 0 || entry.packedSize > m_bytes->getSize() ||
        entry.size > entry.packedSize * bestCompression)
        return nullptr;
    const unz64_file_pos place{entry.place, entry.number};
    constexpr int asItLies = 1;
    int method = 0;
    // The archive has one current entry, so moving to it, opening, asking and closing must not mix
    // with another thread's.
    std::lock_guard lock(m_mutex);
    unzFile archive = m_archive.get();
    if (unzGoToFilePos64(archive, &place) != UNZ_OK ||
        unzOpenCurrentFile2(archive, &method, nullptr, asItLies) != UNZ_OK)
        return nullptr;
    auto packed =
        std::make_unique<StoredReader>(m_bytes, unzGetCurrentFileZStreamPos64(archive), entry.packedSize);
    unzCloseCurrentFile(archive);
    if (method == 0) return packed;
    return std::make_unique<DeflatedReader>(std::move(packed), entry.size);
}

}  // namespace engine
