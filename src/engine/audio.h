// Plays sound files, as many at once as wanted. They are read ahead on a thread of their own, and mixed when
// the sound device asks for more; on a machine without one they run their time unheard.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace engine {

class Audio {
public:
    static constexpr int none = -1;

    static Audio& getInstance();

    // Answers an id that is never used again, or none when there is no such file. Volumes go from 0 to 1.
    int play(const std::string& file, bool loop = false, float volume = 1);
    // Ids of sounds that have ended are harmless.
    void stop(int id);
    void stopAll();
    void setVolume(int id, float volume);

    // The sound of a film, by full path: stopAll passes it over. All films have one volume, now and later.
    int playFilm(const std::string& path);
    void setFilmVolume(float volume);
    void pause(int id);
    void resume(int id);

private:
    struct Voice;
    class Mixer;

    Audio();
    int start(const std::string& path, bool loop, float volume, bool ofFilm);
    void change(int id, std::function<void(Voice&)> apply);

    std::unique_ptr<Mixer> m_mixer;
    int m_lastId = 0;
    float m_filmVolume = 1;
};

}  // namespace engine
