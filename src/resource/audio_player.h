// Plays the music, one piece at a time, and the effects, with the switches and volumes that the player has
// set. Films have the volume of the music, and are silent only while all else is.
#pragma once

#include <deque>
#include <string>

#include "engine/audio.h"

class AudioPlayer {
public:
    static AudioPlayer* getSigletonPtr();

    // Music, by its file's name. What plays already goes on; what is asked for while there is no music to be
    // heard starts as soon as there is.
    void playerMusic(const std::string& name, bool loop);
    void stopMusic(bool forget);
    const std::string& getMusicName() const { return m_musicName; }

    // Effects. -1 when the player wants none or the name is too short.
    int playerEffect(const std::string& name, bool loop);
    void clearSound() { m_effects.clear(); }  // they play on

    // The player's settings. They are read at the start; who changes one stores it too.
    void SetSoundMute(bool muted);
    void SetCanPlayMusic(bool on);
    void SetCanPlaySound(bool on);
    void setBackgroundVolumeEX(float volume);  // 0 to 1
    void setEffectVolumeEX(float volume);      // of the effects that start from now on
    void ReadSoundCfg();

    // Below the game's folders.
    static std::string getAudioPath(const std::string& name, bool effect);

private:
    AudioPlayer();
    void silenceMusic();
    void setFilmVolume();

    bool m_muted = false, m_musicOn = true, m_effectsOn = true;
    float m_musicVolume = 1, m_effectVolume = 1;
    std::string m_musicName;  // the last one asked for
    int m_music = engine::Audio::none;
    std::deque<int> m_effects;  // the latest starts; older ones have ended
};
