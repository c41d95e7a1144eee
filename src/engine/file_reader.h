// One open file, read at any place, wherever it lies. Files::open finds one by name.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace engine {

class FileReader {
public:
    // A plain file of the file system; null when there is none. This kind of reader may be shared by threads.
    static std::unique_ptr<FileReader> openPlain(const std::string& path);

    FileReader(const FileReader&) = delete;
    FileReader& operator=(const FileReader&) = delete;
    virtual ~FileReader() = default;

    int64_t getSize() const { return m_size; }
    // Answers how many bytes came: fewer than asked for only at the end, or where the file is broken.
    size_t read(int64_t from, void* to, size_t count);

protected:
    explicit FileReader(int64_t size) : m_size(size) {}

private:
    virtual size_t readInside(int64_t from, char* to, size_t count) = 0;  // never beyond the size

    const int64_t m_size;
};

}  // namespace engine
