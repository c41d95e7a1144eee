/*
 * Opens a regular file and reads pieces of it by position. read cuts the request to the file's
 * size, and readInside fetches it.
 */
#include "engine/file_reader.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace engine {

namespace {

class PlainReader : public FileReader {
public:
    PlainReader(int descriptor, int64_t size) : FileReader(size), m_descriptor(descriptor) {}
    ~PlainReader() override { close(m_descriptor); }

private:
    size_t readInside(int64_t from, char* to, size_t count) override {
        size_t done = 0;
        // One call may bring less than asked or be interrupted, so it goes on until all is there,
        // the file ends or an error comes.
        while (done < count) {
            // A 32-bit phone's plain pread reaches only the first 2 GB of a package.
            const ssize_t got = pread64(m_descriptor, to + done, count - done, from + done);
            if (got < 0 && errno == EINTR) continue;
            if (got <= 0) break;
            done += got;
        }
        return done;
    }

    const int m_descriptor;
};

}  // namespace

std::unique_ptr<FileReader> FileReader::openPlain(const std::string& path) {
    const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return nullptr;
    struct stat info {};
    if (fstat(descriptor, &info) == 0 && S_ISREG(info.st_mode)) {
        // From here the reader owns the descriptor and closes it.
        return std::make_unique<PlainReader>(descriptor, info.st_size);
    }
    close(descriptor);
    return nullptr;
}

size_t FileReader::read(int64_t from, void* to, size_t count) {
    if (from < 0 || from >= m_size) return 0;
    // With a size of 100, 50 bytes from 90 become 10.
    return readInside(from, static_cast<char*>(to), std::min<uint64_t>(count, m_size - from));
}

}  // namespace engine
