#include "engine/media_file.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <cstdio>

#include "engine/files.h"
#include "engine/log.h"

namespace engine {

namespace {

// How the library's objects are given back.
struct Closer {
    void operator()(AVFormatContext* file) const { avformat_close_input(&file); }
    void operator()(AVCodecContext* decoder) const { avcodec_free_context(&decoder); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVIOContext* input) const {
        av_free(input->buffer);
        avio_context_free(&input);
    }
};

constexpr int64_t mostPixels = 4096 * 2304;

// The library gets the bytes from here, for it can't open a file that lies in the package.
class Source {
public:
    // Null when there is no such file. The answer lasts as long as this object.
    AVIOContext* open(const std::string& path) {
        constexpr int bufferSize = 1 << 15;
        m_file = Files::getInstance().open(path);
        if (!m_file) return nullptr;
        m_input.reset(avio_alloc_context(static_cast<uint8_t*>(av_malloc(bufferSize)), bufferSize, 0, this,
                                         read, nullptr, seek));
        return m_input.get();
    }

private:
    static int read(void* self, uint8_t* to, int count) {
        Source& source = *static_cast<Source*>(self);
        const size_t got = source.m_file->read(source.m_place, to, count);
        source.m_place += got;
        return got > 0 ? static_cast<int>(got) : AVERROR_EOF;
    }

    // The library counts from the beginning, once it has been told the size.
    static int64_t seek(void* self, int64_t place, int whence) {
        Source& source = *static_cast<Source*>(self);
        if (whence & AVSEEK_SIZE) return source.m_file->getSize();
        if ((whence & ~AVSEEK_FORCE) != SEEK_SET || place < 0) return AVERROR(EINVAL);
        return source.m_place = place;
    }

    std::unique_ptr<FileReader> m_file;
    int64_t m_place = 0;
    std::unique_ptr<AVIOContext, Closer> m_input;
};

}  // namespace

struct MediaFile::Parts {
    Source source;
    std::unique_ptr<AVFormatContext, Closer> file;
    std::unique_ptr<AVCodecContext, Closer> decoder;
    std::unique_ptr<AVPacket, Closer> packet{av_packet_alloc()};
    std::unique_ptr<AVFrame, Closer> frame{av_frame_alloc()};
    AVStream* stream = nullptr;
    bool fileEnded = false;
};

MediaFile::MediaFile(std::unique_ptr<Parts> parts) : m_parts(std::move(parts)) {}
MediaFile::~MediaFile() = default;

std::unique_ptr<MediaFile> MediaFile::open(const std::string& path, Stream stream) {
    av_log_set_level(AV_LOG_QUIET);
    AVMediaType type = stream == Stream::sound ? AVMEDIA_TYPE_AUDIO : AVMEDIA_TYPE_VIDEO;
    auto parts = std::make_unique<Parts>();

    // A play list in disguise must not lead to other places.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    av_dict_set(&options, "max_probe_packets", "0", 0);  // plain samples are taken as such, not looked into
    AVFormatContext* file = avformat_alloc_context();
    file->pb = parts->source.open(path);
    int opened = file->pb ? avformat_open_input(&file, path.c_str(), nullptr, &options) : AVERROR(ENOENT);
    av_dict_free(&options);
    parts->file.reset(file);

    // Most files name their streams at once; looking into them takes several milliseconds.
    const AVCodec* codec = nullptr;
    int number = opened < 0 ? opened : av_find_best_stream(file, type, -1, -1, &codec, 0);
    if (opened >= 0 && number < 0 && avformat_find_stream_info(file, nullptr) >= 0) {
        number = av_find_best_stream(file, type, -1, -1, &codec, 0);
    }
    if (number >= 0) {
        parts->stream = file->streams[number];
        parts->decoder.reset(avcodec_alloc_context3(codec));
        parts->decoder->max_pixels = mostPixels;
        if (avcodec_parameters_to_context(parts->decoder.get(), parts->stream->codecpar) >= 0 &&
            avcodec_open2(parts->decoder.get(), codec, nullptr) >= 0) {
            return std::unique_ptr<MediaFile>(new MediaFile(std::move(parts)));
        }
    }
    if (number != AVERROR_STREAM_NOT_FOUND) log("%s can't be played", path.c_str());
    return nullptr;
}

AVFrame* MediaFile::read() {
    Parts& parts = *m_parts;
    AVCodecContext* decoder = parts.decoder.get();
    // Broken pieces are passed over.
    while (avcodec_receive_frame(decoder, parts.frame.get()) < 0) {
        if (parts.fileEnded) return nullptr;
        if (av_read_frame(parts.file.get(), parts.packet.get()) < 0) {
            parts.fileEnded = true;
            avcodec_send_packet(decoder, nullptr);  // what the decoder still holds comes out
            continue;
        }
        if (parts.packet->stream_index == parts.stream->index)
            avcodec_send_packet(decoder, parts.packet.get());
        av_packet_unref(parts.packet.get());
    }
    return parts.frame.get();
}

double MediaFile::getTime() const {
    const Parts& parts = *m_parts;
    int64_t first = parts.stream->start_time == AV_NOPTS_VALUE ? 0 : parts.stream->start_time;
    int64_t time = parts.frame->best_effort_timestamp;
    return time == AV_NOPTS_VALUE ? 0 : static_cast<double>(time - first) * av_q2d(parts.stream->time_base);
}

}  // namespace engine
