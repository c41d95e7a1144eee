#include "engine/audio.h"

#include <SDL2/SDL.h>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

#include <array>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <numbers>
#include <thread>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/media_file.h"
#include "engine/task_pool.h"

namespace engine {

namespace {

constexpr int samplesPerSecond = 44100, channels = 2;

// What is mixed at once.
constexpr std::chrono::milliseconds blockTime{10};
using Block = std::array<float, samplesPerSecond * channels / 100>;
constexpr int blocksAhead = 4;                       // what starts now is heard after these
constexpr ptrdiff_t mostVoices = 64;                 // besides those that fade out
constexpr std::chrono::seconds timeBetweenTries{2};  // to open a device

struct Closer {
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(SwrContext* converter) const { swr_free(&converter); }
};

// The samples of a file in the form of the mix.
class SoundReader {
public:
    explicit SoundReader(const std::string& path) : m_file(MediaFile::open(path, MediaFile::Stream::sound)) {}

    // Adds the next samples to a block, while the volume goes from one value to another; false when the sound
    // has ended.
    bool mixInto(Block& block, bool loop, float from, float to) {
        const float step = (to - from) / block.size();
        bool readSomething = true;
        for (auto sample = block.begin(); sample != block.end();) {
            if (m_left == 0 && !convertNext()) {
                if (!loop || !m_file || !std::exchange(readSomething, false)) return false;
                m_file->rewind();
                continue;
            }
            readSomething = true;
            for (; m_left > 0 && sample != block.end(); --m_left, ++sample) {
                *sample += *m_next++ * (from + step * (sample - block.begin()));
            }
        }
        return true;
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

    std::unique_ptr<MediaFile> m_file;
    std::unique_ptr<SwrContext, Closer> m_converter{swr_alloc()};
    std::unique_ptr<AVFrame, Closer> m_converted{av_frame_alloc()};
    const float* m_next = nullptr;
    size_t m_left = 0;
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
        return sound->mixInto(block, loop, before, heard) && !stopped;
    }
};

// The thread that owns the voices, and the device that it feeds a little ahead of time.
class Audio::Mixer {
public:
    using Command = std::function<void(std::vector<Voice>&)>;

    // Runs the command on the thread, before the next block.
    void post(Command command) {
        std::lock_guard lock(m_mutex);
        m_commands.push_back(std::move(command));
        m_wake.notify_one();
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
        post([this](std::vector<Voice>&) { m_stopping = true; });
        m_thread.join();
        m_commands.clear();
    }

    void work() {
        std::vector<Voice> voices;
        while (!m_stopping) {
            for (const Command& command : takeCommands(!anyPlays(voices))) command(voices);
            if (anyPlays(voices)) keepDevice();
            queueBlocks(voices);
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

    static bool anyPlays(const std::vector<Voice>& voices) {
        return std::any_of(voices.begin(), voices.end(), std::mem_fn(&Voice::plays));
    }

    // Waits for a command, or for the time of the next block.
    std::vector<Command> takeCommands(bool silent) {
        std::unique_lock lock(m_mutex);
        auto any = [this] { return !m_commands.empty(); };
        if (silent) {
            m_wake.wait(lock, any);
        } else {
            m_wake.wait_for(lock, std::chrono::milliseconds(5), any);
        }
        return std::exchange(m_commands, {});
    }

    // Handed over at once, so that the device never runs dry between the first blocks of a sound.
    void queueBlocks(std::vector<Voice>& voices) {
        m_blocks.clear();
        for (int queued = countQueued(); queued < blocksAhead && anyPlays(voices); ++queued) {
            Block& block = m_blocks.emplace_back();
            std::erase_if(voices, [&](Voice& voice) { return voice.plays() && !voice.mixInto(block); });
            m_limiter.apply(block);
        }
        if (m_device != 0) SDL_QueueAudio(m_device, m_blocks.data(), m_blocks.size() * sizeof(Block));
        m_unheardUntil = std::max(m_unheardUntil, Clock::now()) + m_blocks.size() * blockTime;
    }

    int countQueued() const {
        if (m_device != 0) return static_cast<int>(SDL_GetQueuedAudioSize(m_device) / sizeof(Block));
        // After a silence nothing is ahead, however long it was.
        return static_cast<int>(std::max(m_unheardUntil - Clock::now(), Clock::duration(0)) / blockTime);
    }

    SDL_AudioDeviceID m_device = 0;    // 0 without a sound device
    Clock::time_point m_nextTry;       // to open one
    bool m_isMissed = false;           // the log says so
    Clock::time_point m_unheardUntil;  // without a device: when the blocks mixed so far would end
    std::vector<Block> m_blocks;
    Limiter m_limiter;
    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::vector<Command> m_commands;
    std::thread m_thread;
    bool m_stopping = false;  // set by the last command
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
    // Opening may take longer than the mixer is ahead.
    TaskPool::getInstance().run(TaskPool::Kind::sounds, [=, this] {
        auto sound = std::make_shared<SoundReader>(path);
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
