/*
 * A sound number is turned into a file through the tables, and the file is what reaches the
 * player. Steps are first turned into sound numbers and then take the same path as other effects.
 * m_played holds the files started since the last endRound, so without that call at the end of a
 * frame each effect would be heard once and then stay silent. InitSoundEffect has to run before
 * effects or numbered music can be found.
 */
#include "resource/sound_mgr.h"

#include "config/tables.h"
#include "engine/actions.h"
#include "engine/main_loop.h"
#include "resource/audio_player.h"

CSoundMgr& CSoundMgr::getHinstance() {
    static auto* instance = new CSoundMgr;
    return *instance;
}

void CSoundMgr::InitSoundEffect() {
    // Cleared first, so that rows gone from the tables don't linger. When a key occurs twice, the
    // later row wins.
    m_files.clear();
    for (const auto& row : ConfigTable::SoundEffectConfig::s_kInstance.rows())
        m_files[row.Key] = row.MusicFile;
    m_firstSteps.clear();
    for (const auto& row : ConfigTable::WalkSoundConfig::s_kInstance.rows())
        m_firstSteps[row.Type] = row.WalkLeft;
}

// Number 0 means no sound, even if the table has a row for it.
std::string CSoundMgr::fileOf(int id) const {
    auto found = m_files.find(id);
    return id == 0 || found == m_files.end() ? "" : found->second;
}

void CSoundMgr::playSoundEffect(int id) {
    const std::string file = fileOf(id);
    // Compares files, not numbers: two numbers that share a file sound once in a frame.
    if (!file.empty() && m_played.insert(file).second)
        AudioPlayer::getSigletonPtr()->playerEffect(file, false);
}

void CSoundMgr::playSoundEffect(int id, float delay) {
    engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene();
    if (!scene || id == 0) return;
    // The action belongs to the running scene and ends with it. The number is looked up when the
    // delay is over, so the once-a-frame rule applies to that later frame.
    scene->runAction(engine::Sequence::create(
        {engine::Delay::create(delay), engine::Call::create([this, id] { playSoundEffect(id); })}));
}

// The steps of a ground have consecutive numbers: if its first is 100, step 2 is sound 102. An
// unknown ground gives 0, which playSoundEffect takes as silence.
int CSoundMgr::stepSound(int groundType, int step) const {
    auto found = m_firstSteps.find(groundType);
    return groundType == 0 || found == m_firstSteps.end() ? 0 : found->second + step;
}

void CSoundMgr::playGroundEffect(int groundType, int step) {
    playSoundEffect(stepSound(groundType, step));
}

void CSoundMgr::playGroundEffect(int groundType, float delay, int step) {
    playSoundEffect(stepSound(groundType, step), delay);
}

void CSoundMgr::playSoundBackGround(int id) {
    playSoundBackGround(fileOf(id));
}

void CSoundMgr::playSoundBackGround(const std::string& file) {
    AudioPlayer::getSigletonPtr()->playerMusic(file, true);
}

void CSoundMgr::stopBackGround(bool forget) {
    AudioPlayer::getSigletonPtr()->stopMusic(forget);
}
