// The player's life, magic, experience and power as the interface last showed them. Whoever may have changed
// one calls here; windows and the automatic potions hear of it only when it did change.
#pragma once

#include <cstdint>

class OwnValues {
public:
    static OwnValues& getInstance();
    void reset();  // when the world closes

    void UpdateHpMpExp(float = 0);
    void UpdatePlayerPower(float = 0);

    // Whether several levels gained at once are shown one after the other.
    bool IsCyclePlayLevelUp() const { return m_bCyclePlayLevelUp; }
    void SetCyclePlayLevelUp(bool cycles) { m_bCyclePlayLevelUp = cycles; }

private:
    struct Change {
        bool any = false;
        bool dropped = false;  // by more than 1; a new maximum counts too
    };
    struct Gauge {
        Change take(int64_t newValue, int64_t newMaximum);

        int64_t value = -1;
        int64_t maximum = -1;
    };

    Gauge m_life, m_magic, m_experience;
    int64_t m_llPower = -1;
    bool m_bCyclePlayLevelUp = true;
};
