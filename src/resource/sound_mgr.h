// The game's music, one piece at a time, which repeats; and the sounds of what happens.
#pragma once

#include <string>

#include "engine/audio.h"

class CSoundMgr {
public:
    static CSoundMgr& getHinstance();

    // A file of the music folder. An empty name leaves the music as it is.
    void playSoundBackGround(const std::string& file);

    // By its number in the table of sounds; others are silent.
    void playSoundEffect(int id);

private:
    int m_music = engine::Audio::none;
};
