// The instanced dungeons: their list, and whether the player is in one.
#pragma once

#include <string>
#include <vector>

namespace ConfigTable {
struct MapInfo;
}

struct tagInstanceInfo {
    std::string title;
    int level = 0;  // the least to enter
    std::string icon;
    int stationId = 0;
    std::string bossDrops;
};

class InstanceMgr {
public:
    static InstanceMgr& getInstance();

    void InitInstanceInfo();
    void Destroy() { m_instances.clear(); }
    const std::vector<tagInstanceInfo>& getInstanceList() const { return m_instances; }

    bool IsPlayerInInstanceMap() const;
    const ConfigTable::MapInfo* GetPlayerInInstanceMapInfo() const;  // of any current map; or null

    // Without effect.
    // The servers offer no sweeps of dungeons, so there is no time to keep.
    void update(float /*seconds*/) {}

private:
    std::vector<tagInstanceInfo> m_instances;
};
