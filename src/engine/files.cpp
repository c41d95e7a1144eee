/*
 * Finds files by trying an ordered list of folders, and reads, replaces and tidies them. One
 * archive can take part: a path that begins with its folder is answered from the archive, other
 * paths by the system. Lookups by name pass through `fullPath` and then `inPackage`, while changes
 * hand their full path straight to the system. Folders and archive are shared behind one mutex,
 * which is held to copy or replace them but not while files are read.
 */
#include "engine/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <mutex>
#include <optional>
#include <system_error>
#include <thread>

#include "engine/app_package.h"
#include "engine/log.h"

namespace fs = std::filesystem;

namespace engine {

namespace {

// The mutex isn't recursive, so a method that holds it reads these fields directly. Calling
// `getPackagedPath` there would lock up.
struct Places {
    std::mutex mutex;
    std::string writable;
    std::string packaged;
    std::vector<std::string> search;
    std::shared_ptr<const AppPackage> package;
    std::string packageFolder;  // what the paths into the package begin with
};

// Never destroyed: objects that live until the process ends still read files.
Places& places() {
    static Places* instance = new Places;
    return *instance;
}

// Without doubled slashes and steps to the same folder or the one above.
std::string fold(const std::string& path) {
    if (path.find("//") == std::string::npos && path.find("./") == std::string::npos) return path;
    return fs::path(path).lexically_normal().string();
}

std::string asFolder(const std::string& path) {
    std::string folder = fold(path);
    if (!folder.empty() && folder.back() != '/') folder += '/';
    return folder;
}

bool isAbsolute(const std::string& path) {
    return !path.empty() && path[0] == '/';
}

// Holds its own share of the archive, so a reader can finish with it after `openPackage` has put
// another in its place.
struct PackagedName {
    std::shared_ptr<const AppPackage> package;
    std::string name;
};

// Nothing when the path doesn't lead into the package.
std::optional<PackagedName> inPackage(const std::string& path) {
    const std::string folded = fold(path);
    std::lock_guard lock(places().mutex);
    // With "/app/base.apk/" as the folder, "/app/base.apk/assets/a.png" gives "assets/a.png". The
    // closing slash keeps "/app/base.apk.new" from matching.
    if (!places().package || !folded.starts_with(places().packageFolder)) return std::nullopt;
    return PackagedName{places().package, folded.substr(places().packageFolder.size())};
}

bool isThere(const std::string& path) {
    const auto inside = inPackage(path);
    if (!inside) return access(path.c_str(), F_OK) == 0;
    return inside->package->size(inside->name) >= 0 || inside->package->isDirectory(inside->name);
}

template <class Bytes>
Bytes readWhole(const std::unique_ptr<FileReader>& file) {
    Bytes bytes;
    if (!file) return bytes;
    bytes.resize(file->getSize());
    if (file->read(0, bytes.data(), bytes.size()) != bytes.size()) return {};  // half a file is none
    return bytes;
}

}  // namespace

Files& Files::getInstance() {
    static Files* instance = new Files;
    return *instance;
}

// Needs no lock: it runs once, for the static in `getInstance`, and other threads wait there until
// it is done.
Files::Files() {
    std::error_code error;
    std::string current = asFolder(fs::current_path(error).string());
    places().writable = current;
    places().packaged = current;
    places().search = {current};
}

std::string Files::getWritablePath() const {
    std::lock_guard lock(places().mutex);
    return places().writable;
}

void Files::setWritablePath(const std::string& path) {
    std::lock_guard lock(places().mutex);
    places().writable = asFolder(path);
}

std::string Files::getPackagedPath() const {
    std::lock_guard lock(places().mutex);
    return places().packaged;
}

void Files::setPackagedPath(const std::string& path) {
    std::lock_guard lock(places().mutex);
    std::string folder = asFolder(path);
    // Must come before the new folder is stored, as the old one marks the entries to change.
    // Entries that were joined to the old folder, such as its "res/", keep their path.
    std::replace(places().search.begin(), places().search.end(), places().packaged, folder);
    places().packaged = folder;
}

bool Files::openPackage(const std::string& path) {
    auto package = std::make_shared<AppPackage>();
    // Loaded before the lock is taken, so that other threads aren't held up. A failure leaves the
    // archive opened before in place.
    if (!package->load(path)) return false;
    std::lock_guard lock(places().mutex);
    places().package = std::move(package);
    places().packageFolder = asFolder(path);
    return true;
}

std::vector<std::string> Files::getSearchPaths() const {
    std::lock_guard lock(places().mutex);
    return places().search;
}

void Files::setSearchPaths(std::vector<std::string> paths) {
    std::lock_guard lock(places().mutex);
    // With "/app/data/" as the packaged folder, "res" becomes "/app/data/res/", and an empty path
    // the packaged folder itself.
    for (auto& path : paths) path = asFolder(isAbsolute(path) ? path : places().packaged + path);
    places().search = std::move(paths);
}

void Files::addSearchPath(const std::string& path, bool inFront) {
    std::lock_guard lock(places().mutex);
    auto& search = places().search;
    search.insert(inFront ? search.begin() : search.end(),
                  asFolder(isAbsolute(path) ? path : places().packaged + path));
}

// The first folder that has the name wins, so an earlier one can replace single files of a later
// one. The loop runs over a copy of the folders, with the mutex free, since `isThere` takes it for
// each try.
std::string Files::fullPath(const std::string& name) const {
    if (name.empty()) return "";
    std::string folded = fold(name);
    if (isAbsolute(folded)) return isThere(folded) ? folded : "";
    for (const std::string& folder : getSearchPaths()) {
        std::string path = folder + folded;
        if (isThere(path)) return path;
    }
    return "";
}

bool Files::exists(const std::string& name) const {
    return !fullPath(name).empty();
}

bool Files::isDirectory(const std::string& name) const {
    const std::string path = fullPath(name);
    if (const auto inside = inPackage(path)) return inside->package->isDirectory(inside->name);
    std::error_code error;
    return fs::is_directory(path, error);
}

std::string Files::versionOf(const std::string& name) const {
    // For a packaged file the system has no time to give and a constant stands in its place, so
    // only path and size tell versions apart.
    const std::string path = fullPath(name);
    std::error_code error;
    // None of what lies in the package.
    const auto written = static_cast<int64_t>(fs::last_write_time(path, error).time_since_epoch().count());
    return path + ' ' + std::to_string(written) + ' ' + std::to_string(size(path));
}

std::string Files::readText(const std::string& name) const {
    return readWhole<std::string>(open(name));
}

std::vector<uint8_t> Files::readBytes(const std::string& name) const {
    return readWhole<std::vector<uint8_t>>(open(name));
}

int64_t Files::size(const std::string& name) const {
    const std::string path = fullPath(name);
    if (const auto inside = inPackage(path)) return inside->package->size(inside->name);
    std::error_code error;
    auto size = fs::file_size(path, error);
    return error ? -1 : static_cast<int64_t>(size);
}

std::unique_ptr<FileReader> Files::open(const std::string& name) const {
    const std::string path = fullPath(name);
    if (const auto inside = inPackage(path)) return inside->package->open(inside->name);
    return FileReader::openPlain(path);
}

// The process id keeps processes apart, the atomic counter threads and repeated calls: "a.xml"
// gives "a.xml.812-0.new", then "a.xml.812-1.new". Staying in the target's folder keeps it on the
// same file system, which `rename` needs.
std::string Files::nameBeside(const std::string& path) {
    static std::atomic<unsigned> number{0};
    return path + format(".%d-%u.new", static_cast<int>(getpid()), number++);
}

bool Files::write(const std::string& path, const void* data, size_t size) const {
    const std::string beside = nameBeside(path);
    FILE* file = std::fopen(beside.c_str(), "wb");
    if (!file) {
        log("Can't write %s", path.c_str());
        return false;
    }
    bool written = std::fwrite(data, 1, size, file) == size;
    // The order matters: `fflush` hands the buffer to the system, `fsync` brings it to the disk,
    // and only then may the rename replace the old file. Otherwise a power cut could leave the
    // name with half its content. `written` stands last in each line so that every step runs,
    // above all the closing, even after a failed one.
    written = std::fflush(file) == 0 && written;
    written = fsync(fileno(file)) == 0 && written;
    written = std::fclose(file) == 0 && written;
    if (written && std::rename(beside.c_str(), path.c_str()) == 0) return true;
    log("Can't write %s", path.c_str());
    std::remove(beside.c_str());
    return false;
}

bool Files::write(const std::string& path, const std::string& text) const {
    return write(path, text.data(), text.size());
}

// Free room may still be refused, as by a quota. Where files can do that, it is set aside for a moment.
bool Files::hasRoom(const std::string& path, int64_t bytes) const {
    constexpr int64_t spare = 32 << 20;
    std::error_code error;
    // On a full device the folder may not stand yet.
    fs::path folder = fs::path(path).parent_path();
    while (!fs::exists(folder, error) && folder != folder.parent_path()) folder = folder.parent_path();
    // Where only "/data" stands, "/data/a/b/file" has led the loop up to "/data". The root is its
    // own parent, which ends the climb.
    const auto room = fs::space(folder, error);
    if (error || room.available < static_cast<uintmax_t>(bytes + spare)) return false;
    const std::string beside = nameBeside((folder / "room").string());
    const int file = ::open(beside.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) return false;
    std::remove(beside.c_str());  // whatever ends the program, nothing stays of it
    // A file system that can't set room aside passes on the word of `fs::space` alone. Closing the
    // file gives the room back, as it has no name any more.
    const bool isKept = fallocate(file, 0, 0, bytes + spare) == 0 || errno == EOPNOTSUPP;
    close(file);
    return isKept;
}

bool Files::flush(const std::string& path) const {
    // Opening to read is enough for `fsync`, and it works for folders too, which can't be opened
    // to write.
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    const bool flushed = fsync(file) == 0;
    return close(file) == 0 && flushed;
}

// The system brings files to the disk together when several threads wait for theirs. Where it starts no more,
// those that run do it all.
bool Files::flushAll(const std::vector<std::string>& paths) const {
    constexpr size_t mostHelpers = 15;
    std::atomic<size_t> next{0};
    std::atomic<bool> flushed{true};
    const auto flushNext = [&] {
        for (size_t index = next++; index < paths.size(); index = next++) {
            if (!flush(paths[index])) flushed = false;
        }
    };
    std::vector<std::thread> helpers;
    try {
        // The caller works too, so 3 paths start 2 helpers, and at most 16 threads share the list.
        // Adding on the left keeps an empty list from wrapping around, as `paths.size() - 1`
        // would.
        while (helpers.size() < mostHelpers && helpers.size() + 1 < paths.size())
            helpers.emplace_back(flushNext);
    } catch (const std::system_error& error) {
        log("No more threads: %s", error.what());
    }
    flushNext();
    // The helpers use this method's locals by reference, so it can't return before they end.
    for (std::thread& helper : helpers) helper.join();
    return flushed;
}

void Files::removeLeftovers(const std::string& folder, const std::vector<std::string>& endings) const {
    const auto lastLeft = fs::file_time_type::clock::now() - std::chrono::minutes(1);
    // Two codes, because a failed look at one entry must not end the walk, as `error` does.
    std::error_code error, ignored;
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string ending = entry->path().extension();
        if (std::find(endings.begin(), endings.end(), ending) == endings.end()) continue;
        if (entry->is_regular_file(ignored) && entry->last_write_time(ignored) < lastLeft)
            remove(entry->path());
    }
}

bool Files::makeDirectories(const std::string& path) const {
    std::error_code error;
    fs::create_directories(path, error);
    // Asked anew, since `create_directories` answers false for a folder that already stands.
    return fs::is_directory(path, error);
}

bool Files::rename(const std::string& from, const std::string& to) const {
    return std::rename(from.c_str(), to.c_str()) == 0;
}

bool Files::remove(const std::string& path) const {
    return std::remove(path.c_str()) == 0;
}

bool Files::removeDirectory(const std::string& path) const {
    std::error_code error;
    fs::remove_all(path, error);
    return !error;
}

std::vector<std::string> Files::list(const std::string& path) const {
    if (const auto inside = inPackage(path)) return inside->package->list(inside->name);
    std::vector<std::string> names;
    std::error_code error;
    // A folder that can't be read gives an empty list, not an exception.
    for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code ignored;
        names.push_back(entry->path().filename().string() + (entry->is_directory(ignored) ? "/" : ""));
    }
    std::sort(names.begin(), names.end());
    return names;
}

}  // namespace engine
