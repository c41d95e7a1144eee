// The game's sounds by their numbers in the tables, and its music by number or file. An effect starts once a
// frame, however many ask for it.
#pragma once

#include <map>
#include <set>
#include <string>

class CSoundMgr {
public:
    static CSoundMgr& getHinstance();

    // Takes over the tables of the sounds and of the steps on each ground.
    void InitSoundEffect();

    // Effects. What isn't in the tables is silent. A delayed one isn't heard when the scene changes before.
    void playSoundEffect(int id);
    void playSoundEffect(int id, float delay);

    // A step on a ground: 0 and 1 are the two of walking, 2 and 3 those of running.
    void playGroundEffect(int groundType, int step);
    void playGroundEffect(int groundType, float delay, int step);

    // Music repeats. 0 and an empty name leave it as it is.
    void playSoundBackGround(int id);
    void playSoundBackGround(const std::string& file);
    void stopBackGround(bool forget);

    // The end of every frame.
    void endRound() { m_played.clear(); }

    // Without effect.
    void stopSoundEffect(int /*id*/) {}  // effects are short and play to their end

private:
    CSoundMgr() = default;
    std::string fileOf(int id) const;
    int stepSound(int groundType, int step) const;  // 0: none

    std::map<int, std::string> m_files;
    std::map<int, int> m_firstSteps;  // the sound of the first step, by ground
    std::set<std::string> m_played;   // files, in this frame
};
