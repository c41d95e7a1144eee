#include "engine/audio.h"

#include "engine/files.h"
#include "support/frames.h"
#include "support/places.h"
#include "support/temporary_folder.h"

using engine::Audio;
using engine::Files;

class Sound : public testing::Test {
protected:
    // The system library writes what it would play to a file.
    Sound() {
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", (folder.path() + "heard").c_str(), 1);
        Files::getInstance().setPackagedPath(folder.path());
    }
    ~Sound() override { engine::MainLoop::getInstance().close(); }

    // A file of one unchanging height: where sounds overlap, the heights add up.
    void makeSound(const std::string& name, int channels, float height, int length) {
        std::string samples;
        int16_t value = static_cast<int16_t>(height * 32768);
        for (int i = 0; i < channels * length; ++i) samples.append(reinterpret_cast<char*>(&value), 2);
        auto number = [](uint32_t value) { return std::string(reinterpret_cast<char*>(&value), 4); };
        std::string head = "WAVEfmt " + number(16) + number(channels << 16 | 1) + number(44100) +
                           number(88200 * channels) + number(16 << 16 | 2 * channels) + "data" +
                           number(samples.size()) + samples;
        Files::getInstance().write(folder.path() + name, "RIFF" + number(head.size()) + head);
    }

    std::vector<float> heard() const {
        std::string bytes = Files::getInstance().readText("heard");
        std::vector<float> samples(bytes.size() / sizeof(float));
        std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
        return samples;
    }
    ptrdiff_t count(float height) const {
        std::vector<float> samples = heard();
        return std::count_if(samples.begin(), samples.end(),
                             [&](float sample) { return std::abs(sample - height) < 1e-5f; });
    }
    // Until so many samples of the height were heard in all.
    bool waitFor(float height, ptrdiff_t wanted = 1) {
        return framesUntil([&] { return count(height) >= wanted; });
    }

    TemporaryFolder folder;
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
    ASSERT_TRUE(waitFor(0.375f, whole));
    int second = audio.play("short.wav");
    EXPECT_NE(first, second);
    audio.stop(first);  // ended long ago
    ASSERT_TRUE(waitFor(0.375f, 2 * whole));
    audio.setVolume(looping, 0.5f);
    ASSERT_TRUE(waitFor(0.25f));
    audio.stop(looping);
    ASSERT_TRUE(framesUntil([&] { return heard().back() == 0; }));

    // There is no gap wherever the long sound repeats. A busy machine makes a few.
    std::vector<float> samples = heard();
    EXPECT_EQ(count(0.375f), 2 * whole);
    int gaps = 0;
    for (size_t i = 1; i < samples.size(); ++i) gaps += samples[i] == 0 && samples[i - 1] != 0;
    EXPECT_LE(gaps, 5);
}

TEST_F(Sound, PackedFilesPlayAndAMachineWithoutADeviceDoesToo) {
    int id = Audio::getInstance().playFilm(sourceFolder() + "/tests/data/film.mp4");
    EXPECT_TRUE(framesUntil([&] {
        std::vector<float> samples = heard();
        return std::any_of(samples.begin(), samples.end(), [](float height) { return height > 0.1f; });
    }));
    Audio::getInstance().stop(id);
    engine::MainLoop::getInstance().close();

    setenv("SDL_AUDIODRIVER", "nothing of this name", 1);
    EXPECT_NE(Audio::getInstance().playFilm(sourceFolder() + "/tests/data/film.mp4"), Audio::none);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
}
