// Starts the effects of a skill that any creature casts. They play and end by themselves, so nothing is left
// here to stop.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

struct SkillEffect;

// What a skill's definition says about its effects.
struct SkillEffectInfo {
    std::string effectFile, rideEffectFile;
    int effectType = 0;
    int modelType = 0;
    std::string musicEffect;
    int shakeX = 0, shakeY = 0;  // delay and duration of the map's shake, in milliseconds
};

class SkillAnimManager {
public:
    static SkillAnimManager& getInstance();

    SkillEffectInfo getSkillInfoFromDB(int skillId);  // empty for an unknown skill
    void reLoad();
    size_t getMapSize() const { return m_rideEffectNames.size(); }

    // Towards a point, or where the caster stands. Others' casts don't show while their effects are hidden.
    void useAnims(int skillId, int64_t casterId, int64_t targetId, float x, float y, bool, float speed,
                  bool show);
    void useAnims(int skillId, int64_t casterId, int64_t targetId, bool, float speed);
    void useBuffer(int buffId, int64_t casterId, int64_t targetId);
    int converBufferIdToSkillId(int buffId) const;

    // Effects that somebody wants to find again by creature and skill. They stay that caller's.
    void addSkillEffectToSkillMap(int64_t roleId, int skillId, SkillEffect* effect);
    void removeSkillEffectFromSkillMap(int64_t roleId, int skillId);
    SkillEffect* findSkillAnim(int64_t roleId, int skillId) const;

    // Without effect.
    bool isSkillStoped(int /*skillId*/, int64_t /*roleId*/) const { return true; }
    void stopAnims(int64_t /*roleId*/, int /*skillId*/) {}
    void stopBuffer(int64_t /*roleId*/, int /*buffId*/) {}
    void continueBufferAnims(int /*buffId*/, int64_t /*casterId*/, int64_t /*targetId*/) {}
    void removeAnims(SkillEffect*) {}
    void removeRoleSkillEffect(int64_t /*roleId*/) {}
    void removeAllRemoteRoleSkill() {}
    void clearAll() {}
    void update(float) {}
    void startLoad() {}
    void reLoadRes() {}

private:
    SkillAnimManager() = default;

    std::set<std::string> m_rideEffectNames;
    std::map<std::pair<int64_t, int>, SkillEffect*> m_roleEffects;
};
