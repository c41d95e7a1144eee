// The numbers that jump out of a creature when its life or magic changes, and the words for a dodged and an
// absorbed hit. Numbers for one place take turns, so that each can be read.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/geometry.h"

class CEffectFont;
namespace engine {
class Action;
}

// The kinds of numbers. The look of those above `heal` comes from the scripts.
namespace HpChangeKind {
enum : int8_t { none = -1, hit = 0, critical = 1, heal = 2, manaGain = 10, manaLoss = 11 };
}

class EffectFontManager {
public:
    // The look of one kind.
    struct HPChangeInfo {
        int64_t picBaseId = 0;  // picture of the digit 0; the other digits and the sign follow it
        int spacing = 0;
        engine::Vec2 offset;  // x: distance from the creature; y: height of gains
        engine::Vec2 moveBy;
        std::string wordPic;  // in front of the number
        engine::Vec2 wordShift;
        std::string name;  // the server's word for this kind of damage
        std::string pointPic, tenThousandPic, hundredMillionPic;
    };

    static EffectFontManager& getInstance();

    // On entering the world and on every map: takes back what is flying, and sets the three built-in looks.
    void initLabelCache();
    void RetrieveAllShoot();  // drops the numbers that wait
    void UpdateHP(float);     // every frame

    // Looks.
    void SetCustomHPChange(int8_t kind, const HPChangeInfo& look) { m_presets[kind] = look; }
    int FindOutActiveChangeType(const std::string& name) const;  // the kind, or -1
    void SetUsePoint(bool use) { m_usePoint = use; }             // 12345 as "1.2万"
    void SetShootCD(int updates);

    // Shows a number now, or when it is its turn. Losses are thrown out in the direction; without digits only
    // the word of the kind shows. Where many strike or heal, more numbers come than can be shown: those of
    // others come after the rest, and are dropped when they would be a second late.
    void AddHpChange(int64_t value, int8_t kind, bool critical, const engine::Vec2& point, float layer,
                     int direction, bool onSelf, bool onPlayer, bool showDigits, bool isOthers = false);
    // At once. Answers the size of the number.
    engine::Size hpChangeEffectEx(int64_t value, int8_t kind, const engine::Vec2& point, float layer,
                                  int direction, bool onSelf, bool onPlayer, bool showDigits);
    void missEffect(const engine::Vec2& point, float layer, int64_t roleId);
    void InvincibleEffect(const engine::Vec2& point, float layer, int64_t roleId);

    // How a number moves and fades. Each ends by handing the number back to the pool.
    static engine::Action* getChangeActionEx(CEffectFont* font, const engine::Vec2& drift, bool onPlayer);
    static engine::Action* getChangeAction(CEffectFont* font, const engine::Vec2& drift);
    static engine::Action* getAddAction(CEffectFont* font, const engine::Vec2& drift);
    static int getDirX(const engine::Vec2& way) { return way.x < 0 || (way.x == 0 && way.y > 0) ? -1 : 1; }

private:
    struct ShootEntry {
        int64_t value;
        int8_t kind;
        engine::Vec2 point;
        float layer;
        int direction;
        bool onSelf, onPlayer, showDigits;
        bool isOthers = false;
        int arrival = 0;
    };
    // The numbers of one place and kind. Times are counted in updates.
    struct ShootQueue {
        int idleTicks = 0;
        int cooldownTicks = 0;
        std::vector<ShootEntry> pending;
    };

    EffectFontManager() = default;
    engine::Size show(const ShootEntry& entry) const;

    std::map<int8_t, HPChangeInfo> m_presets;
    bool m_usePoint = false;
    std::map<int64_t, ShootQueue> m_queues;
    int m_updates = 0;
    int m_shootCd = 5;
};
