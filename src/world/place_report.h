// Looks five times a second where the player stands. On a new cell the scripts hear of it, and what he has
// walked away from is let go: the windows of persons, and his targets.
#pragma once

#include <cstdint>

#include "map/map_point.h"

class Role;

class PlaceReport {
public:
    void UpdateMyMapPos(float seconds);
    void setLeaveNpcDistance(int cells) { m_nLeaveNpcDistance = cells; }

    // The creature, when it is out of a target's range from the cell that was reported last; otherwise null.
    const Role* findFarRole(int64_t id) const;

private:
    static constexpr int targetRange = 10;  // cells

    void CheckAllPopFramesMoveClose() const;
    void dropFarTargets() const;

    float m_fMapPosTime = 0;  // seconds to the next look
    int64_t m_nMapId = -1;
    ZVMapPoint m_ptMyCell{-1, -1};
    int m_nLeaveNpcDistance = 7;
    static inline bool s_wasInAnArea = false;  // areas are reported only once the player has been in one
};
