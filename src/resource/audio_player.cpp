/*
 * Finds the path of a sound by its name and lets engine::Audio play it, keeping the ids that come
 * back. Music is a single id beside the last name asked for; the name is kept through muting, so
 * that switching on can start it again. The ids of effects wait in a queue, so that switching
 * effects off can stop them.
 */
#include "resource/audio_player.h"

#include <algorithm>
#include <utility>

#include "base/cfg_reader.h"
#include "base/settings.h"
#include "engine/files.h"

using engine::Audio;

static constexpr const char* section = "Game_Data_Set";
static constexpr size_t shortestName = 3, mostEffects = 256;

static int play(const std::string& path, bool loop, float volume) {
    // A missing file counts as nothing playing, so asking for the same music again tries once
    // more.
    if (!engine::Files::getInstance().exists(path)) return Audio::none;
    return Audio::getInstance().play(path, loop, volume);
}

AudioPlayer* AudioPlayer::getSigletonPtr() {
    static auto* instance = new AudioPlayer;
    return instance;
}

AudioPlayer::AudioPlayer() {
    ReadSoundCfg();
    m_musicVolume = ClientCfg::getInstance().getInt(section, "GameMusicValue", 50) / 100.f;
    m_effectVolume = ClientCfg::getInstance().getInt(section, "GameSoundValue", 50) / 100.f;
    setFilmVolume();
}

void AudioPlayer::ReadSoundCfg() {
    const auto& settings = ClientCfg::getInstance();
    m_muted = settings.getInt(section, "AllSoundMute", 0) == 1;
    // Only 1 means on; any other number is off.
    m_musicOn = settings.getInt(section, "GameHadMusic", 1) == 1;
    m_effectsOn = settings.getInt(section, "GameHadSound", 1) == 1;
}

std::string AudioPlayer::getAudioPath(const std::string& name, bool effect) {
    // Folder and name are joined without a separator, so one of them must bring it.
    std::string path =
        CFGReader::instance().get_profile_string("Audio", effect ? "SoundEft" : "Background", "") + name;
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

// Music.

void AudioPlayer::playerMusic(const std::string& name, bool loop) {
    // A short name leaves the present music and its name alone; after stopMusic(true) the cleared
    // name thus starts nothing.
    if (name.size() < shortestName) return;
    if (!m_muted) {
        if (m_music != Audio::none && name == m_musicName) return;
        silenceMusic();
        if (m_musicOn) m_music = play(getAudioPath(name, false), loop, m_musicVolume);
    }
    m_musicName = name;
}

void AudioPlayer::stopMusic(bool forget) {
    if (forget) m_musicName.clear();
    silenceMusic();
}

void AudioPlayer::silenceMusic() {
    Audio::getInstance().stop(std::exchange(m_music, Audio::none));
}

void AudioPlayer::setFilmVolume() {
    const bool allOff = m_muted || !(m_musicOn || m_effectsOn);
    Audio::getInstance().setFilmVolume(allOff ? 0 : m_musicVolume);
}

// Effects.

int AudioPlayer::playerEffect(const std::string& name, bool loop) {
    if (m_muted || !m_effectsOn || name.size() < shortestName) return -1;
    // Ended effects aren't taken out, so the queue is bounded: the 257th start stops and drops the
    // first.
    if (m_effects.size() == mostEffects) {
        Audio::getInstance().stop(m_effects.front());
        m_effects.pop_front();
    }
    m_effects.push_back(play(getAudioPath(name, true), loop, m_effectVolume));
    return 0;
}

// Settings.

void AudioPlayer::SetSoundMute(bool muted) {
    if (std::exchange(m_muted, muted) == muted) return;
    setFilmVolume();
    if (muted) {
        silenceMusic();
    } else {
        // The new switch is already stored, which playerMusic relies on; it looks at the music
        // switch itself, and the piece now loops.
        playerMusic(m_musicName, true);
    }
}

void AudioPlayer::SetCanPlayMusic(bool on) {
    if (std::exchange(m_musicOn, on) == on) return;
    setFilmVolume();
    if (on) {
        playerMusic(m_musicName, true);
    } else {
        silenceMusic();
    }
}

void AudioPlayer::SetCanPlaySound(bool on) {
    m_effectsOn = on;
    setFilmVolume();
    if (on) return;
    for (int id : std::exchange(m_effects, {})) Audio::getInstance().stop(id);
}

void AudioPlayer::setBackgroundVolumeEX(float volume) {
    m_musicVolume = volume;
    setFilmVolume();
    Audio::getInstance().setVolume(m_music, volume);
}

void AudioPlayer::setEffectVolumeEX(float volume) {
    m_effectVolume = volume;
}
