#include "resource/sound_mgr.h"

#include "base/cfg_reader.h"
#include "config/tables.h"

CSoundMgr& CSoundMgr::getHinstance() {
    static auto* instance = new CSoundMgr;
    return *instance;
}

void CSoundMgr::playSoundBackGround(const std::string& file) {
    if (file.empty()) return;
    engine::Audio::getInstance().stop(m_music);
    std::string folder = CFGReader::instance().get_profile_string("Audio", "Background", "");
    m_music = engine::Audio::getInstance().play(folder + file, true);
}

void CSoundMgr::playSoundEffect(int id) {
    const ConfigTable::SoundEffect* sound = ConfigTable::SoundEffectConfig::s_kInstance.Get(id);
    if (!sound) return;
    std::string folder = CFGReader::instance().get_profile_string("Audio", "SoundEft", "");
    engine::Audio::getInstance().play(folder + sound->MusicFile);
}
