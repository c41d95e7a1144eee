// Hears what the client plays: sound files of known heights in a folder, and the samples that come out.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/files.h"
#include "support/frames.h"
#include "support/temporary_folder.h"

class Listener {
protected:
    // The system library writes what it would play to a file.
    Listener() {
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", (folder.path() + "heard").c_str(), 1);
    }

    // A file of one unchanging height: where sounds overlap, the heights add up.
    void makeSound(const std::string& name, int channels, float height, int length, int rate = 44100) {
        makeSound(name, std::vector<float>(channels, height), length, rate);
    }
    // The same with a height for each channel.
    void makeSound(const std::string& name, const std::vector<float>& heights, int length, int rate = 44100) {
        std::string samples;
        for (int i = 0; i < length; ++i) {
            for (float height : heights) {
                int16_t value = static_cast<int16_t>(height * 32768);
                samples.append(reinterpret_cast<char*>(&value), 2);
            }
        }
        const auto channels = static_cast<uint32_t>(heights.size());
        auto number = [](uint32_t value) { return std::string(reinterpret_cast<char*>(&value), 4); };
        std::string head = "WAVEfmt " + number(16) + number(channels << 16 | 1) + number(rate) +
                           number(2 * rate * channels) + number(16 << 16 | 2 * channels) + "data" +
                           number(samples.size()) + samples;
        const std::string path = folder.path() + name;
        engine::Files::getInstance().makeDirectories(path.substr(0, path.rfind('/')));
        engine::Files::getInstance().write(path, "RIFF" + number(head.size()) + head);
    }

    std::vector<float> heard() const {
        std::string bytes = engine::Files::getInstance().readText(folder.path() + "heard");
        std::vector<float> samples(bytes.size() / sizeof(float));
        bytes.copy(reinterpret_cast<char*>(samples.data()), samples.size() * sizeof(float));
        return samples;
    }
    ptrdiff_t count(float height) const {
        std::vector<float> samples = heard();
        return std::count_if(samples.begin(), samples.end(),
                             [&](float sample) { return std::abs(sample - height) < 1e-5f; });
    }
    // Until so many samples of the height were heard in all.
    bool waitFor(float height, ptrdiff_t wanted = 1) const {
        return framesUntil([&] { return count(height) >= wanted; });
    }
    // Until it is the height that is heard now.
    bool settlesAt(float height) const {
        return framesUntil([&] {
            std::vector<float> samples = heard();
            return !samples.empty() && std::abs(samples.back() - height) < 1e-5f;
        });
    }

    TemporaryFolder folder;
};
