/*
 * Plays a film by decoding it on a thread of its own and showing the pictures on a sprite as a
 * clock reaches them. The thread converts each frame to RGBA and queues a few of them; update()
 * moves the clock, takes the latest picture that is due, fills the texture with it and starts the
 * sound with the first one. Both sides share the queue and the used pictures under one mutex,
 * while the shown picture stays out of the thread's reach. Closing the film stops and joins the
 * thread.
 */
#include "engine/video_player.h"

extern "C" {
#include <libavutil/frame.h>
#include <libswscale/swscale.h>
}

#include <atomic>
#include <condition_variable>
#include <deque>
#include <limits>
#include <mutex>
#include <thread>

#include "engine/audio.h"
#include "engine/files.h"
#include "engine/media_file.h"

namespace engine {

// The pictures of a film, decoded a little ahead on a thread of their own.
class VideoPlayer::Film {
public:
    struct Picture {
        int width = 0, height = 0;
        std::vector<uint8_t> pixels;
        double time = 0;
        bool isFirst = false;  // the film begins here, once more when it loops
    };

    // The thread starts in the body, when all the members are initialised, because work() uses
    // them at once.
    Film(std::string path, bool looping) : path(std::move(path)), m_looping(looping) {
        m_thread = std::thread([this] { work(); });
    }
    ~Film() {
        {
            // Set under the lock, so that the thread can't miss the wake between testing its
            // condition and falling asleep. The lock must be free again before the join, as the
            // thread needs it to finish.
            std::lock_guard lock(m_mutex);
            m_stopping = true;
        }
        m_wake.notify_one();
        m_thread.join();
    }

    const std::string path;

    // The picture that was taken last, whenever it is asked for: also after the film's end.
    ImageOrigin getOrigin() const {
        // The function shares ownership of the picture, so it can be called after the film is
        // gone. It reads what is shown when it is called, not when it was made.
        return ImageOrigin([shown = m_shown]() -> Ref<Image> {
            auto image = Ref<Image>::adopt(new Image);
            return image->init(shown->width, shown->height, PixelFormat::rgba8888, shown->pixels) ? image
                                                                                                  : nullptr;
        });
    }

    // The latest picture that is due, until the next call; null when there is no new one.
    const Picture* take(double time) {
        std::lock_guard lock(m_mutex);
        bool isFirst = false, isNew = false;
        // Pictures that are already late are passed over. With 0.00, 0.04 and 0.08 waiting and a
        // time of 0.05, the first two are taken, 0.04 remains as the shown one, and 0.00 goes to
        // the used ones.
        while (!m_ready.empty() && m_ready.front().time <= time) {
            m_old.push_back(std::exchange(*m_shown, std::move(m_ready.front())));
            m_ready.pop_front();
            // Gathered over the loop: if the first picture of a round is passed over, the one
            // shown instead must still start the sound.
            isFirst |= m_shown->isFirst;
            isNew = true;
        }
        m_shown->isFirst = isFirst;
        m_wake.notify_one();
        return isNew ? m_shown.get() : nullptr;
    }

    // The thread finishes ahead of the clock, so its end alone isn't enough: the queue must be
    // empty and the last picture must have had its time. A file that can't be opened leaves m_end
    // at 0 and has ended at once.
    bool hasEnded(double time) const {
        std::lock_guard lock(m_mutex);
        return m_ended && m_ready.empty() && time >= m_end;
    }

private:
    static constexpr size_t picturesAhead = 4;

    // All rounds lie on one time line. If the last picture comes at 9.96 and the step is 0.04, the
    // next round begins at 10.00.
    void work() {
        auto file = MediaFile::open(path, MediaFile::Stream::picture);
        double begin = 0, last = 0, step = 0;
        bool isFirst = true;
        while (file && !m_stopping) {
            if (const AVFrame* frame = file->read()) {
                double time = begin + std::max(0.0, file->getTime());
                // Keeps the latest distance between two pictures as the length of the last one.
                // The gap between two rounds and equal times don't count.
                if (!isFirst && time > last) step = time - last;
                last = time;
                Picture picture = takeOld();
                convert(*frame, picture);
                picture.time = time;
                picture.isFirst = std::exchange(isFirst, false);
                // Locked only after the slow conversion, so that take() isn't held up by it.
                std::lock_guard lock(m_mutex);
                m_ready.push_back(std::move(picture));
                m_end = time + step;
                continue;
            }
            if (!m_looping || isFirst) break;  // a film without pictures isn't repeated
            file = MediaFile::open(path, MediaFile::Stream::picture);
            begin = last + step;
            isFirst = true;
        }
        std::lock_guard lock(m_mutex);
        m_ended = true;
    }

    // Waits until another picture is wanted. Answers one whose memory can be used again.
    Picture takeOld() {
        std::unique_lock lock(m_mutex);
        // Only this thread adds pictures, one after each wait, so the queue holds four at most.
        // Stopping ends the wait too, or the destructor would hang in its join.
        m_wake.wait(lock, [this] { return m_stopping || m_ready.size() < picturesAhead; });
        if (m_old.empty()) return {};
        // The memory goes round from the queue to the shown picture, the used ones and back here,
        // so films of one size soon need no new memory.
        Picture picture = std::move(m_old.back());
        m_old.pop_back();
        return picture;
    }

    void convert(const AVFrame& frame, Picture& picture) {
        picture.width = frame.width;
        picture.height = frame.height;
        // The converter may write a little beyond the last row.
        picture.pixels.resize(static_cast<size_t>(frame.width) * frame.height * 4 + 64);
        // The call frees the old converter or returns it again, so the pointer must give up its
        // ownership first.
        SwsContext* converter = sws_getCachedContext(
            m_converter.release(), frame.width, frame.height, static_cast<AVPixelFormat>(frame.format),
            frame.width, frame.height, AV_PIX_FMT_RGBA, SWS_POINT, nullptr, nullptr, nullptr);
        m_converter.reset(converter);
        if (!converter) return;
        // Large films that don't say it use the colours of high definition.
        bool highDefinition = frame.colorspace == AVCOL_SPC_BT709 ||
                              (frame.colorspace == AVCOL_SPC_UNSPECIFIED && frame.height >= 720);
        // The target gets the full range of values. The last three numbers leave the picture as it
        // is: brightness 0, and contrast and saturation 1.0 in 16.16 fixed point.
        sws_setColorspaceDetails(converter,
                                 sws_getCoefficients(highDefinition ? SWS_CS_ITU709 : SWS_CS_DEFAULT),
                                 frame.color_range == AVCOL_RANGE_JPEG, sws_getCoefficients(SWS_CS_DEFAULT),
                                 1, 0, 1 << 16, 1 << 16);
        uint8_t* rows[] = {picture.pixels.data()};
        int rowLength[] = {frame.width * 4};
        sws_scale(converter, frame.data, frame.linesize, 0, frame.height, rows, rowLength);
    }

    struct Closer {
        void operator()(SwsContext* converter) const { sws_freeContext(converter); }
    };
    std::unique_ptr<SwsContext, Closer> m_converter;  // known to the thread alone

    // Guards m_ready, m_old, m_ended and m_end. m_stopping is atomic because work() also reads it
    // without the lock.
    mutable std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<Picture> m_ready;
    std::vector<Picture> m_old;
    const std::shared_ptr<Picture> m_shown = std::make_shared<Picture>();
    const bool m_looping;
    bool m_ended = false;
    double m_end = 0;  // of the last picture so far
    std::atomic<bool> m_stopping{false};
    std::thread m_thread;
};

VideoPlayer::VideoPlayer() = default;

VideoPlayer::~VideoPlayer() {
    close();
}

bool VideoPlayer::init() {
    setAnchorPoint({0.5f, 0.5f});
    setOpacityReachesChildren(true);
    m_picture = Sprite::create();
    m_picture->setPlacedByCorner(true);
    m_picture->setGlobalOrder(-std::numeric_limits<float>::infinity());
    addProtectedChild(m_picture);
    return true;
}

// The state stays, so a player that is playing opens the new file at its next update.
void VideoPlayer::setFile(const std::string& file) {
    close();
    m_file = file;
}

void VideoPlayer::play() {
    resume();
    m_state = State::playing;
}

// The film stays open and its clock stands still, since update() returns early. The thread sleeps
// once its queue is full.
void VideoPlayer::pause() {
    if (m_state != State::playing) return;
    m_state = State::paused;
    Audio::getInstance().pause(m_sound);
}

void VideoPlayer::resume() {
    if (m_state != State::paused) return;
    m_state = State::playing;
    Audio::getInstance().resume(m_sound);
}

void VideoPlayer::close() {
    m_film = nullptr;
    Audio::getInstance().stop(m_sound);
}

void VideoPlayer::onEnter() {
    startUpdates();
    Node::onEnter();
}

void VideoPlayer::onExit() {
    close();
    Node::onExit();
}

void VideoPlayer::setContentSize(const Size& size) {
    Node::setContentSize(size);
    m_picture->setContentSize(size);
}

void VideoPlayer::update(float seconds) {
    if (m_state != State::playing) return;
    if (!m_film) {
        std::string path = Files::getInstance().fullPath(m_file);
        m_film = std::make_unique<Film>(path.empty() ? m_file : path, m_looping);
        m_begun = false;
        m_time = 0;
    }
    // The clock waits for the first picture, so a slow opening doesn't skip the film's beginning.
    if (m_begun) m_time += seconds;
    if (const Film::Picture* picture = m_film->take(m_time)) {
        m_begun = true;
        if (picture->isFirst) {
            Audio::getInstance().stop(m_sound);
            m_sound = Audio::getInstance().playFilm(m_film->path);
        }
        show(picture->width, picture->height, picture->pixels.data());
    }
    if (!m_film->hasEnded(m_time)) return;
    // Closed and stopped before the call, so that a listener can call play() or setFile() without
    // its choice being overwritten here.
    m_film = nullptr;
    m_state = State::stopped;
    onCompleted();
}

void VideoPlayer::show(int width, int height, const void* pixels) {
    Texture* texture = m_picture->getTexture();
    Size size{static_cast<float>(width), static_cast<float>(height)};
    // A picture of the same size goes into the existing texture. Only another size needs a new
    // one.
    if (texture && texture->getSize() == size) {
        texture->fillPart(0, 0, width, height, pixels);
    } else {
        texture = Texture::create();
        if (!texture->fill(width, height, pixels)) return;
        m_picture->setTexture(texture);
        setContentSize(storedContentSize() == Size() ? size : storedContentSize());
    }
    texture->setOrigin(m_film->getOrigin());
}

}  // namespace engine
