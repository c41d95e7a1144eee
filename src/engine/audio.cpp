#include "engine/audio.h"

#include <SDL2/SDL.h>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

#include <array>
#include <atomic>
#include <chrono>
#include <mutex>
#include <numbers>
#include <span>
#include <thread>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/media_file.h"
#include "engine/task_pool.h"

namespace engine {

namespace {

constexpr int samplesPerSecond = 44100, channels = 2;

// What is mixed at once: 10 ms.
using Block = std::array<float, samplesPerSecond * channels / 100>;
constexpr size_t blocksAhead = 75;                   // of each sound: some devices take 0.4 seconds at once
constexpr ptrdiff_t mostVoices = 64;                 // besides those that fade out
constexpr std::chrono::seconds timeBetweenTries{2};  // to open a device

struct Closer {
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(SwrContext* converter) const { swr_free(&converter); }
};

// The samples of a file in the form of the mix. One thread reads them ahead, another mixes them.
class SoundReader {
public:
    SoundReader(const std::string& path, bool loop) : m_path(path), m_loop(loop) {
        m_file = MediaFile::open(m_path, MediaFile::Stream::sound);
        readAhead();
    }

    // Makes up for what has been mixed meanwhile.
    void readAhead() {
        bool readSomething = true;
        while (!m_hasEnded && m_end - m_begin < m_samples.size()) {
            if (m_left == 0 && !convertNext()) {
                m_hasEnded = !m_loop || !m_file || !std::exchange(readSomething, false);
                if (!m_hasEnded) m_file = MediaFile::open(m_path, MediaFile::Stream::sound);
                continue;
            }
            readSomething = true;
            const size_t end = m_end, place = end % m_samples.size();
            const size_t count =
                std::min({m_left, m_begin + m_samples.size() - end, m_samples.size() - place});
            std::copy_n(m_next, count, &m_samples[place]);
            m_next += count;
            m_left -= count;
            m_end = end + count;
        }
    }

    // Adds the next samples to a block, while the volume goes from one value to another; false when the sound
    // has ended.
    bool mixInto(Block& block, float from, float to) {
        const bool hasEnded = m_hasEnded;  // asked first, for more may come meanwhile
        const size_t begin = m_begin, count = std::min(block.size(), m_end - begin);
        if (count < block.size() && !hasEnded) return true;  // it comes too late for this block
        const float* samples = &m_samples[begin % m_samples.size()];
        const float step = (to - from) / block.size();
        for (size_t i = 0; i < count; ++i) block[i] += samples[i] * (from + step * i);
        m_begin = begin + count;
        return count == block.size();
    }

private:
    bool convertNext() {
        while (AVFrame* piece = m_file ? m_file->read() : nullptr) {
            // Plain samples don't say where their channels belong, and would pass for a new format each time.
            if (piece->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC) {
                av_channel_layout_default(&piece->ch_layout, piece->ch_layout.nb_channels);
            }
            AVFrame* converted = m_converted.get();
            av_frame_unref(converted);
            av_channel_layout_default(&converted->ch_layout, channels);
            converted->sample_rate = samplesPerSecond;
            converted->format = AV_SAMPLE_FMT_FLT;
            SwrContext* converter = m_converter.get();
            bool known = swr_is_initialized(converter) && swr_convert_frame(converter, converted, piece) >= 0;
            if (!known) {
                // The converter is set up for the first piece, and again when the pieces' format changes.
                swr_config_frame(converter, converted, piece);
                bool single = piece->ch_layout.nb_channels == 1;  // mono is raised to the loudness of stereo
                av_opt_set_double(converter, "rematrix_volume", single ? std::numbers::sqrt2 : 1, 0);
                if (swr_convert_frame(converter, converted, piece) < 0) continue;
            }
            if (converted->nb_samples == 0) continue;
            m_next = reinterpret_cast<const float*>(converted->data[0]);
            m_left = static_cast<size_t>(converted->nb_samples) * channels;
            return true;
        }
        return false;
    }

    const std::string m_path;
    const bool m_loop;
    std::unique_ptr<MediaFile> m_file;
    std::unique_ptr<SwrContext, Closer> m_converter{swr_alloc()};
    std::unique_ptr<AVFrame, Closer> m_converted{av_frame_alloc()};
    const float* m_next = nullptr;  // of the converted piece
    size_t m_left = 0;

    // What is read and not yet mixed goes from one count to the other, round and round in the array.
    std::array<float, blocksAhead * std::tuple_size_v<Block>> m_samples;
    std::atomic<size_t> m_begin{0}, m_end{0};
    std::atomic<bool> m_hasEnded{false};  // nothing comes after m_end
};

// Turns the mix down where it would pass 1, which a device cuts off flat, and slowly up again afterwards.
class Limiter {
public:
    void apply(Block& block) {
        float loudest = 1;
        for (float sample : block) loudest = std::max(loudest, std::abs(sample));
        constexpr float rise = 0.02f;  // in a block: half a second from silence
        const float next = std::min(1 / loudest, m_volume + rise);
        if (next == 1 && m_volume == 1) return;

        // It falls evenly over the block, or as much faster as its first loud samples need.
        float step = (next - m_volume) / block.size();
        for (size_t i = 0; i < block.size(); ++i) {
            step = std::min(step, (1 / std::abs(block[i]) - m_volume) / (i + 1));
        }
        for (size_t i = 0; i < block.size(); ++i) {
            const float volume = m_volume + step * (i + 1);
            block[i] *= step < 0 ? std::max(volume, next) : volume;
        }
        m_volume = next;
    }

private:
    float m_volume = 1;  // at the end of the last block
};

}  // namespace

struct Audio::Voice {
    int id;
    bool loop;
    float volume;
    bool ofFilm;
    bool paused = false, stopped = false;
    std::shared_ptr<SoundReader> sound{};  // null until its file is open
    float heard = 0;                       // the volume that the last block ended with

    float wanted() const { return paused || stopped ? 0 : volume; }
    // Also while it fades out.
    bool plays() const { return sound && (heard > 0 || !(paused || stopped)); }

    void begin(const std::shared_ptr<SoundReader>& opened) {
        sound = opened;
        heard = wanted();
    }
    // False when it is over at once, for there is nothing to fade out.
    bool fadeOut() {
        stopped = true;
        return plays();
    }
    // Without a click: a change of the volume is spread over the whole block. False when the sound has ended.
    bool mixInto(Block& block) {
        const float before = std::exchange(heard, wanted());
        return sound->mixInto(block, before, heard) && !stopped;
    }
};

// The voices and the device. Its thread mixes what it wants when it wants it, and waits for nobody. Another
// thread opens the device and reads the sounds ahead.
class Audio::Mixer {
public:
    using Command = std::function<void(std::vector<Voice>&)>;

    // Runs the command before the next block is mixed.
    void post(Command command) {
        {
            std::lock_guard lock(m_mutex);
            m_commands.push_back(std::move(command));
        }
        wake();
    }

    // Whether more waits than ever does for a device that plays.
    bool standsStill() {
        constexpr size_t mostCommands = 256;
        std::lock_guard lock(m_mutex);
        return m_commands.size() > mostCommands;
    }

    // Reads the sound ahead from now on, as long as somebody else holds it.
    void keep(std::shared_ptr<SoundReader> sound) {
        std::lock_guard lock(m_mutex);
        m_opened.push_back(std::move(sound));
    }

    void start() {
        if (m_thread.joinable()) return;
        m_stopping = false;
        m_nextTry = {};
        m_thread = std::thread([this] { work(); });
        MainLoop::getInstance().atClose([this] { close(); });
    }

private:
    using Clock = std::chrono::steady_clock;

    void close() {
        m_stopping = true;
        wake();
        m_thread.join();
        m_next = m_block.end();
        m_voices.clear();
        m_sounds.clear();
        std::lock_guard lock(m_mutex);
        m_commands.clear();
        m_opened.clear();
    }

    void wake() {
        m_isWanted = true;
        m_isWanted.notify_one();
    }

    void work() {
        while (!m_stopping) {
            m_isWanted.wait(false);
            m_isWanted = false;
            keepDevice();
            readAhead();
            if (m_device != 0) continue;
            // The sounds run their time all the same.
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            std::array<float, samplesPerSecond * channels / 10> unheard;
            give(unheard);
        }
        closeDevice();
        SDL_TLSCleanup();  // the thread isn't SDL's own
    }

    // The system's sound may start later than the game, and again while it runs.
    void keepDevice() {
        if (m_device != 0 && SDL_GetAudioDeviceStatus(m_device) == SDL_AUDIO_STOPPED) closeDevice();
        if (m_device != 0 || Clock::now() < m_nextTry) return;
        m_nextTry = Clock::now() + timeBetweenTries;

        SDL_AudioSpec wanted{};
        wanted.freq = samplesPerSecond;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = channels;
        wanted.samples = 1024;
        wanted.userdata = this;
        wanted.callback = [](void* self, Uint8* samples, int size) {
            static_cast<Mixer*>(self)->give({reinterpret_cast<float*>(samples), size / sizeof(float)});
        };
        const bool begun = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
        // Where there is none at all, the system complains at length of each try.
        const bool mayOpen = begun && (!m_isMissed || SDL_GetNumAudioDevices(0) != 0);
        if (mayOpen) m_device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (m_device != 0) {
            SDL_PauseAudioDevice(m_device, 0);
        } else {
            if (!m_isMissed) log("Sounds stay unheard until there is a device: %s", SDL_GetError());
            if (begun) SDL_QuitSubSystem(SDL_INIT_AUDIO);
        }
        m_isMissed = m_device == 0;
    }

    void closeDevice() {
        if (m_device == 0) return;
        SDL_CloseAudioDevice(std::exchange(m_device, 0));
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    void readAhead() {
        {
            std::lock_guard lock(m_mutex);
            for (auto& sound : m_opened) m_sounds.push_back(std::move(sound));
            m_opened.clear();
        }
        std::erase_if(m_sounds, [](const auto& sound) { return sound.use_count() == 1; });
        for (const auto& sound : m_sounds) sound->readAhead();
    }

    // Wakes the other thread while there is something for it to do.
    void give(std::span<float> samples) {
        bool isUsed = false;
        for (float& sample : samples) {
            if (m_next == m_block.end()) isUsed |= mixBlock();
            sample = *m_next++;
        }
        if (isUsed) wake();
    }

    // False when nothing has played or changed.
    bool mixBlock() {
        const std::vector<Command> commands = takeCommands();
        for (const Command& command : commands) command(m_voices);
        bool isUsed = !commands.empty();
        m_block.fill(0);
        std::erase_if(m_voices, [&](Voice& voice) {
            if (!voice.plays()) return false;
            isUsed = true;
            return !voice.mixInto(m_block);
        });
        m_limiter.apply(m_block);
        m_next = m_block.begin();
        return isUsed;
    }

    // Those that come in this very moment wait for the next block.
    std::vector<Command> takeCommands() {
        std::unique_lock lock(m_mutex, std::try_to_lock);
        return lock ? std::exchange(m_commands, {}) : std::vector<Command>();
    }

    // Of the device's thread, or of the other while there is no device.
    std::vector<Voice> m_voices;
    Limiter m_limiter;
    Block m_block;
    Block::iterator m_next = m_block.end();

    // Of the other thread.
    SDL_AudioDeviceID m_device = 0;  // 0 without a sound device
    Clock::time_point m_nextTry;     // to open one
    bool m_isMissed = false;         // the log says so
    std::vector<std::shared_ptr<SoundReader>> m_sounds;

    std::mutex m_mutex;
    std::vector<Command> m_commands;
    std::vector<std::shared_ptr<SoundReader>> m_opened;
    std::atomic<bool> m_isWanted{false}, m_stopping{false};
    std::thread m_thread;
};

Audio& Audio::getInstance() {
    static Audio* instance = new Audio;
    return *instance;
}

Audio::Audio() : m_mixer(std::make_unique<Mixer>()) {}

int Audio::play(const std::string& file, bool loop, float volume) {
    return start(Files::getInstance().fullPath(file), loop, volume, false);
}

int Audio::playFilm(const std::string& path) {
    return start(path, false, m_filmVolume, true);
}

void Audio::setFilmVolume(float volume) {
    m_filmVolume = std::clamp(volume, 0.f, 1.f);
    m_mixer->post([volume = m_filmVolume](std::vector<Voice>& voices) {
        for (Voice& voice : voices) {
            if (voice.ofFilm) voice.volume = volume;
        }
    });
}

int Audio::start(const std::string& path, bool loop, float volume, bool ofFilm) {
    if (Files::getInstance().size(path) <= 0) return none;
    int id = ++m_lastId;
    m_mixer->start();
    // Short sounds would gather, each with an open file, and be heard all at once in the end.
    if (!loop && !ofFilm && m_mixer->standsStill()) return id;
    m_mixer->post([=](std::vector<Voice>& voices) {
        if (std::ranges::count(voices, false, &Voice::stopped) >= mostVoices) {
            // The oldest that ends by itself gives way.
            auto oldest = std::find_if(voices.begin(), voices.end(), [](const Voice& voice) {
                return !voice.loop && !voice.ofFilm && !voice.stopped;
            });
            if (oldest == voices.end()) return;
            if (!oldest->fadeOut()) voices.erase(oldest);
        }
        voices.push_back({id, loop, std::clamp(volume, 0.f, 1.f), ofFilm});
    });
    TaskPool::getInstance().run(TaskPool::Kind::sounds, [=, this] {
        auto sound = std::make_shared<SoundReader>(path, loop);
        m_mixer->keep(sound);
        change(id, [=](Voice& voice) { voice.begin(sound); });
    });
    return id;
}

void Audio::stop(int id) {
    m_mixer->post([=](std::vector<Voice>& voices) {
        std::erase_if(voices, [&](Voice& voice) { return voice.id == id && !voice.fadeOut(); });
    });
}

void Audio::stopAll() {
    m_mixer->post([](std::vector<Voice>& voices) {
        std::erase_if(voices, [](Voice& voice) { return !voice.ofFilm && !voice.fadeOut(); });
    });
}

void Audio::change(int id, std::function<void(Voice&)> apply) {
    m_mixer->post([=](std::vector<Voice>& voices) {
        for (Voice& voice : voices) {
            if (voice.id == id) apply(voice);
        }
    });
}

void Audio::setVolume(int id, float volume) {
    change(id, [=](Voice& voice) { voice.volume = std::clamp(volume, 0.f, 1.f); });
}

void Audio::pause(int id) {
    change(id, [](Voice& voice) { voice.paused = true; });
}

void Audio::resume(int id) {
    change(id, [](Voice& voice) { voice.paused = false; });
}

}  // namespace engine
