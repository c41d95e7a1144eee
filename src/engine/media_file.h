// One stream of a sound or film file, decoded piece by piece. For one thread at a time. What is repeated is
// opened anew: only so does each kind of file begin the second time as it did the first.
#pragma once

#include <memory>
#include <string>

struct AVFrame;

namespace engine {

class MediaFile {
public:
    enum class Stream { sound, picture };

    // Null when the file has no such stream, or, with a line in the log, when it can't be played.
    static std::unique_ptr<MediaFile> open(const std::string& path, Stream stream);
    ~MediaFile();

    // The next piece, or null at the end. It lasts until the next call.
    AVFrame* read();

    // When the piece that was read last begins, in seconds from the beginning of the file.
    double getTime() const;

private:
    struct Parts;
    explicit MediaFile(std::unique_ptr<Parts> parts);

    std::unique_ptr<Parts> m_parts;
};

}  // namespace engine
