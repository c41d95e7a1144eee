// What the tables SkillEffect, BufferEffect, RoleEffect and ModelAction say, in the form that effects and
// actors use. CEffectManager keeps them for the life of the process.
#pragma once

#include <map>
#include <string>

enum EFFECT_KIND { EFFECT_KIND_SKILL = 0, EFFECT_KIND_BUFFER = 1, EFFECT_KIND_OTHER = 2 };

// One animation of an effect.
struct stuSkillEffectItem {
    std::string id;    // its group, for skills and roles
    int bufferId = 0;  // ... and for buffs
    int key = 0;       // what it is for within the group
    std::string name;  // picture id of the frames; without one nothing shows
    int wait = 0;      // milliseconds before it shows
    int offX = 0, offY = 0;
    int zorder = 0;        // below 0: on the ground; 0: among the creatures; above: over everything
    int speedbullet = 0;   // pixels a second
    int follow = 0;        // 1: moves with its creature
    int offsetRiderX = 0;  // on both axes, in place of the offset, while the creature rides
    int blendfun = 0;
    EFFECT_KIND rowKind = EFFECT_KIND_SKILL;
    int sound = 0;
    int size = 100;           // percent
    int count = 0, time = 0;  // frames, and milliseconds for each
    int isonedirection = 0;
    bool repeat = false;
    bool remain = true;                        // the last frame stays
    int StartSize = 100, bulletEndSize = 100;  // percent, of bullets that fan out
    int SpecialBulletAngle = 0, SpecialBulletNumber = 0;
};

// A speed too low to be meant stands for the usual one.
constexpr int usableBulletSpeed(int pixelsPerSecond) {
    return pixelsPerSecond < 10 ? 1000 : pixelsPerSecond;
}

struct stuSkillEffect {
    std::string id;
    std::map<int, stuSkillEffectItem> items;  // by key
};

struct stuBufferEffect {
    int id = 0;
    std::map<int, stuSkillEffectItem> items;  // by key
};

// One action of one model.
struct stuActConfigItem {
    int id = 0;
    int modeltype = 0;
    std::string modelid;
    int actionid = 0;
    std::string desc;
    int count = 0;       // frames
    float duration = 0;  // seconds for all of them
    int blendfun = 0;
};
