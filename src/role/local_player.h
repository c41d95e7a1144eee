// The player's own role.
#pragma once

#include <optional>

#include "map/map_point.h"
#include "role/player.h"

class LocalPlayer : public Player {
public:
    bool init(int64_t id) {
        setID(id);
        return setRoleActive(true);
    }

    // Experience within the level, and what fills it.
    void setCurLevelExp(int64_t value) { m_levelExp = value; }
    int64_t getCurLevelExp() const { return m_levelExp; }
    int64_t getMaxLevelExp() const;  // 0 at the last level

    void SetBuffGhost(bool ghost) { m_isGhost = ghost; }
    bool isBuffGhost() const { return m_isGhost; }

    // Where the player is sent. The newest goal counts.
    struct Goal {
        std::string mapName;  // empty: the current map, or the one where the NPC is
        std::optional<engine::Vec2> point;
        ZVMapPoint cell;
        int npcId = 0;
        int taskId = 0;
    };
    void runToPoint(const engine::Vec2& point);
    void GotoNPCForID(const std::string& mapName, int npcId, int taskId);
    void GotoMapForName(const std::string& mapName, const ZVMapPoint& cell, int taskId);
    const std::optional<Goal>& getGoal() const { return m_goal; }

private:
    int64_t m_levelExp = 0;
    bool m_isGhost = false;
    std::optional<Goal> m_goal;
};
