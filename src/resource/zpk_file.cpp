/*
 * Turns the bytes of a package into a map of frames. readPackage() compares the check value, tests
 * the place of each texture, then walks folders and frames with a running offset. Every access
 * goes through Reader, whose flag stays set after the first one outside the file; later reads give
 * 0 and the loops stop, so one test at the end covers the whole walk.
 */
#include "resource/zpk_file.h"

#include <bit>
#include <cstring>

// The numbers are copied byte by byte, which is right only where memory has the file's byte order.
static_assert(std::endian::native == std::endian::little);

namespace resource {

namespace {

constexpr int64_t checkAt = 20, folderCountAt = 28, foldersAt = 32;
constexpr int64_t folderSize = 15, frameSize = 46;

// Reads numbers from any place. One outside the file is 0, and the file counts as broken.
class Reader {
public:
    explicit Reader(std::span<const uint8_t> file) : m_file(file) {}

    bool isBroken() const { return m_isBroken; }
    bool has(int64_t offset, int64_t size) {
        const int64_t whole = static_cast<int64_t>(m_file.size());
        // Compares with what is left behind the offset, since offset + size could overflow.
        if (offset < 0 || size < 0 || offset > whole || size > whole - offset) m_isBroken = true;
        return !m_isBroken;
    }
    template <class Number>
    Number at(int64_t offset) {
        Number number{};
        if (has(offset, sizeof(number))) std::memcpy(&number, m_file.data() + offset, sizeof(number));
        return number;
    }
    // The next row of coordinates; the offset moves behind it.
    std::vector<int> row(int64_t& offset, int count) {
        std::vector<int> numbers;
        if (count < 1 || !has(offset, count * int64_t(sizeof(int16_t)))) return numbers;
        for (; count > 0; --count, offset += sizeof(int16_t)) numbers.push_back(at<int16_t>(offset));
        return numbers;
    }

private:
    std::span<const uint8_t> m_file;
    bool m_isBroken = false;
};

stuFramesRead readFrame(Reader& file, int64_t at, int texture, bool hasRows) {
    auto number = [&file, at](int offset) { return file.at<int16_t>(at + offset); };
    stuFramesRead frame;
    frame.texture = texture;
    frame.offset = {file.at<float>(at + 20), file.at<float>(at + 24)};
    frame.rect = engine::Rect(number(36), number(38), number(28), number(30));
    frame.originalSize = engine::Size(number(32), number(34));
    if (hasRows) {
        // Counted from the start of the file, not of the frame. The three rows lie one behind the
        // other, and row() moves this offset along.
        int64_t rows = file.at<int32_t>(at + 12);
        frame.triangles = file.row(rows, number(40));
        frame.vertices = file.row(rows, number(42));
        frame.textureCoordinates = file.row(rows, number(44));
    }
    return frame;
}

}  // namespace

bool readPackage(std::span<const uint8_t> bytes, const stuZPKDBSaveResMD5& record, PackageFrames& frames) {
    Reader file(bytes);
    if (file.at<int64_t>(checkAt) != record.check) return false;
    for (const auto& [index, texture] : record.textures) file.has(texture.offset, texture.size);

    int64_t at = foldersAt;
    for (int folders = file.at<int32_t>(folderCountAt); folders > 0 && !file.isBroken(); --folders) {
        const int texture = file.at<uint8_t>(at);
        int count = file.at<int16_t>(at + 13);
        at += folderSize;
        for (; count > 0 && !file.isBroken(); --count) {
            const int64_t key = file.at<int64_t>(at);
            // A negative number counts as 0, so the offset moves on by at least 46. With 20 extra
            // bytes the next frame starts 66 further.
            const int32_t extra = std::max(0, file.at<int32_t>(at + 16));
            file.has(at, frameSize + extra);
            frames[key] = readFrame(file, at, texture, extra > 0);
            at += frameSize + extra;
        }
    }
    // On false, frames may already hold some entries, so the caller has to drop it.
    return !file.isBroken();
}

}  // namespace resource
