/*
 * Plays sounds, many of them constant tones, and checks the samples that reach the output. A
 * constant tone has one height, so sums, volumes and lengths can be read off sample values and
 * counts, and a gap or click shows as a value that doesn't belong. The fixture names the folder
 * the sounds come from and closes the main loop after each test. Two tests put a pipe in place of
 * the output and so decide themselves when samples are taken.
 */
#include "engine/audio.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>

#include "engine/files.h"
#include "engine/task_pool.h"
#include "support/listener.h"
#include "support/places.h"

using engine::Audio;
using engine::Files;
using engine::TaskPool;

namespace {

bool isHeard(float sample) {
    return sample != 0;
}

// A device that takes 0.2 seconds at once, as much as a pipe holds. It goes away with this object.
class PipeDevice {
public:
    // A pipe holds 64 KiB by default on Linux: 16384 floats, or 8192 frames of two channels, which
    // last 186 ms at 44100 frames a second.
    static constexpr std::chrono::milliseconds time{186};

    explicit PipeDevice(const std::string& place) : m_place(place) {
        std::signal(SIGPIPE, SIG_IGN);
        // Made and opened under another name, because the rename can then replace whatever stands
        // at the place, even a symlink, in one step. Whoever opens the place finds a pipe that
        // already has a reader.
        mkfifo((place + ".new").c_str(), 0600);
        // Open in both directions, it neither blocks until a writer comes nor reports an end when
        // the writer leaves.
        m_end = open((place + ".new").c_str(), O_RDWR);
        std::filesystem::rename(place + ".new", place);
    }
    ~PipeDevice() {
        // The name goes before the reader does, since opening a pipe for writing blocks as long as
        // nobody reads it.
        std::filesystem::remove(m_place);
        close(m_end);
    }

    // Waits until there is something.
    std::vector<float> take() const {
        std::vector<float> samples(1 << 14);
        const ssize_t size = read(m_end, samples.data(), samples.size() * sizeof(float));
        samples.resize(std::max<ssize_t>(size, 0) / sizeof(float));
        return samples;
    }

private:
    const std::string m_place;
    int m_end;
};

}  // namespace

class Sound : public testing::Test, protected Listener {
protected:
    Sound() { Files::getInstance().setPackagedPath(folder.path()); }
    ~Sound() override { engine::MainLoop::getInstance().close(); }
};

TEST_F(Sound, SoundsOverlapAndEachObeysItsId) {
    makeSound("short.wav", 1, 0.25, 4410);
    makeSound("long.wav", 2, 0.5, 1000);
    Files::getInstance().write(folder.path() + "broken.mp3", std::string(5000, '\x5a'));
    Files::getInstance().write(folder.path() + "empty.mp3", "");
    Audio& audio = Audio::getInstance();
    EXPECT_EQ(audio.play("missing.wav"), Audio::none);
    EXPECT_EQ(audio.play("empty.mp3"), Audio::none);
    audio.play("broken.mp3", true);

    int looping = audio.play("long.wav", true, 0.25f);
    ASSERT_TRUE(waitFor(0.125f));
    constexpr ptrdiff_t whole = 2 * 4410;
    int first = audio.play("short.wav");
    // The looping sound gives 0.5 * 0.25 = 0.125 and the short one 0.25, together 0.375. Two
    // channels make 8820 samples of its 4410 frames.
    ASSERT_TRUE(waitFor(0.375f, whole));
    int second = audio.play("short.wav");
    EXPECT_NE(first, second);
    audio.stop(first);  // ended long ago
    // The old id must not reach the second sound: cut short, that one couldn't bring the count to
    // 17640.
    ASSERT_TRUE(waitFor(0.375f, 2 * whole));
    audio.setVolume(looping, 0.5f);
    ASSERT_TRUE(waitFor(0.25f));
    audio.stop(looping);
    ASSERT_TRUE(framesUntil([&] { return heard().back() == 0; }));

    EXPECT_EQ(count(0.375f), 2 * whole);

    const std::vector<float> samples = heard();
    const auto begin = std::ranges::find_if(samples, isHeard),
               end = std::ranges::find(begin, samples.end(), 0);
    EXPECT_EQ(std::count_if(end, samples.end(), isHeard), 0) << "a gap where the long sound repeats";
}

TEST_F(Sound, ADeviceThatTakesMuchAtOnceHearsNoGapAndNothingWakesOrGathersWhileItPauses) {
    makeSound("tone.wav", 2, 0.5, 44100);
    makeSound("hit.wav", 1, 0.25, 1000);
    // With no delay in SDL's disk driver itself, the full pipe alone holds the writer back.
    setenv("SDL_DISKAUDIODELAY", "0", 1);
    PipeDevice device(folder.path() + "heard");
    Audio::getInstance().play("tone.wav", true);
    std::vector<float> samples;
    while (samples.size() < 2 * 2 * 44100) {
        std::ranges::copy(device.take(), std::back_inserter(samples));
        std::this_thread::sleep_for(device.time);
    }
    const auto begin = std::ranges::find(samples, 0.5f);
    // Guards the next check, which would compare zero with zero if the tone had never come.
    EXPECT_GT(samples.end() - begin, 2 * 44100);
    EXPECT_EQ(std::count(begin, samples.end(), 0.5f), samples.end() - begin);

    auto countWakings = [] {
        rusage used;
        getrusage(RUSAGE_SELF, &used);
        return used.ru_nvcsw;
    };
    // Nobody reads the pipe from here on, so once it is full the writer is stuck, and few threads
    // should go to sleep and wake again.
    const long before = countWakings();
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    EXPECT_LT(countWakings() - before, 30);  // filling the pipe once more takes some on a busy machine

    for (int i = 0; i < 500; ++i) Audio::getInstance().play("hit.wav");
    EXPECT_TRUE(framesUntil([] { return TaskPool::getInstance().isIdle(TaskPool::Kind::sounds); }));
    const std::filesystem::directory_iterator openFiles("/proc/self/fd");
    EXPECT_LT(std::distance(openFiles, {}), 300);
}

TEST_F(Sound, MusicRepeatsWithoutAClickOrAPause) {
    Audio::getInstance().play(sourceFolder() + "/tests/data/hum.ogg", true);  // 135 waves of 98 samples
    std::vector<float> samples;
    ASSERT_TRUE(framesUntil([&] {
        samples = heard();
        samples.erase(samples.begin(), std::ranges::find_if(samples, isHeard));
        return samples.size() > 3 * 2 * 13230;
    }));
    constexpr size_t wave = 2 * 98;
    // Starts in the third wave, so the first is never the measure. A seam that adds or drops
    // samples shifts the wave and shows as a difference.
    for (size_t i = 2 * wave; i < samples.size(); ++i)
        ASSERT_NEAR(samples[i], samples[i - wave], 0.05) << "after " << i / 2 << " samples";
}

TEST_F(Sound, NoChangeOfItsVolumeClicks) {
    makeSound("tone.wav", 2, 0.5, 1000);
    Audio& audio = Audio::getInstance();
    const int id = audio.play("tone.wav", true);
    ASSERT_TRUE(waitFor(0.5f));
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"quieter", [&] { audio.setVolume(id, 0.25f); }},
        {"pause", [&] { audio.pause(id); }},
        {"resume", [&] { audio.resume(id); }},
        {"louder", [&] { audio.setVolume(id, 1); }},
        {"stop", [&] { audio.stop(id); }},
    };
    // Each takes most of a block of 882 samples to get from one height to the other.
    ptrdiff_t wanted = 0;
    for (const auto& [name, change] : changes) {
        change();
        // Samples of earlier changes stay in the recording, so the goal grows: 870 after the first
        // change, 1740 after the second, 4350 after the last.
        wanted += 870;
        EXPECT_TRUE(framesUntil([&] {
            const std::vector<float> samples = heard();
            // Leaves out the resting heights 0, 0.125 (0.5 * 0.25) and 0.5, so that samples on the
            // way between them count. A sudden jump would add none.
            return wanted <= std::count_if(samples.begin(), samples.end(), [](float sample) {
                       return sample > 0 && sample != 0.125f && sample < 0.5f;
                   });
        })) << name;
    }
    EXPECT_TRUE(settlesAt(0));
}

TEST_F(Sound, WhatIsTooLoudTogetherIsTurnedDown) {
    makeSound("tone.wav", {0.75f, 0.375f}, 1000);
    Audio& audio = Audio::getInstance();
    audio.play("tone.wav", true);
    EXPECT_TRUE(settlesAt(0.375f));
    const int second = audio.play("tone.wav", true);
    // Together the channels would reach 1.5 and 0.75. Divided by 1.5 they become 1 and 0.5; with
    // the loud one alone turned down, the other would stay at 0.75.
    EXPECT_TRUE(settlesAt(0.5f)) << "both channels alike";
    audio.stop(second);
    EXPECT_TRUE(settlesAt(0.375f)) << "up again";
    EXPECT_LE(std::ranges::max(heard()), 1.00001f);
}

TEST_F(Sound, WhatHasBeenStoppedLeavesItsPlaceAtOnce) {
    makeSound("quiet.wav", 1, 1 / 128.f, 441000);
    makeSound("tone.wav", 2, 0.25f, 1000);
    Audio& audio = Audio::getInstance();
    constexpr int most = 64;
    for (int i = 0; i < most; ++i) audio.play("quiet.wav", true);
    // 64 times 1/128 is 0.5, so this height shows that all of them are playing.
    ASSERT_TRUE(settlesAt(0.5f));
    audio.stopAll();
    audio.play("tone.wav", true);
    EXPECT_TRUE(settlesAt(0.25f));
}

TEST_F(Sound, ADeviceThatComesLateOrGoesAwayIsOpenedAgain) {
    makeSound("tone.wav", 2, 0.5, 1000);
    const std::string place = folder.path() + "heard";
    std::filesystem::create_symlink("/no/such/folder/heard", place);  // can't be opened
    testing::internal::CaptureStderr();
    Audio::getInstance().play("tone.wav", true);
    EXPECT_TRUE(framesUntil([] {
        return Files::getInstance().readText("/proc/self/fd/2").find("Sounds stay unheard") !=
               std::string::npos;
    }));
    {
        PipeDevice device(place);
        while (std::ranges::count(device.take(), 0.5f) == 0) {
        }
    }
    EXPECT_TRUE(waitFor(0.5f));
    const std::string log = testing::internal::GetCapturedStderr();
    // First and last find agree when the message stands there once, however often opening was
    // tried.
    EXPECT_EQ(log.find("Sounds stay unheard"), log.rfind("Sounds stay unheard")) << log;
}

TEST_F(Sound, AFileOfAnotherRateLosesNothing) {
    for (auto [rate, height] : {std::pair(22050, 0.5f), std::pair(48000, 0.25f)}) {
        makeSound("tone.wav", 1, height, rate / 2, rate);
        Audio::getInstance().play("tone.wav");
        constexpr int atItsEnds = 100;  // the converter smooths them
        // Half a second at either rate becomes 22050 frames, or 44100 samples. The heights differ
        // so that the second round doesn't count samples of the first.
        EXPECT_TRUE(waitFor(height, 44100 - atItsEnds)) << rate << ": " << count(height);
    }
}

TEST_F(Sound, PackedFilesPlayAndAMachineWithoutADeviceDoesToo) {
    int id = Audio::getInstance().playFilm(sourceFolder() + "/tests/data/film.mp4");
    EXPECT_TRUE(framesUntil([&] {
        std::vector<float> samples = heard();
        return std::any_of(samples.begin(), samples.end(), [](float height) { return height > 0.1f; });
    }));
    Audio::getInstance().stop(id);
    // SDL picks its driver when its audio starts, so the running one has to end before the name
    // changes.
    engine::MainLoop::getInstance().close();

    setenv("SDL_AUDIODRIVER", "nothing of this name", 1);
    EXPECT_NE(Audio::getInstance().playFilm(sourceFolder() + "/tests/data/film.mp4"), Audio::none);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
}
