#include "role/local_player.h"

#include <cstdlib>

#include "config/tables.h"

int64_t LocalPlayer::getMaxLevelExp() const {
    int key = static_cast<int>(getAttribute(Attribute::profession)) * 100000 + getLevel();
    const ConfigTable::PlayerMaxExp* row = ConfigTable::PlayerMaxExpConfig::s_kInstance.Get(key);
    return row ? atoll(row->MaxExp.c_str()) : 0;
}

void LocalPlayer::runToPoint(const engine::Vec2& point) {
    m_goal = Goal();
    m_goal->point = point;
}

void LocalPlayer::GotoNPCForID(const std::string& mapName, int npcId, int taskId) {
    m_goal = Goal();
    m_goal->mapName = mapName;
    m_goal->npcId = npcId;
    m_goal->taskId = taskId;
}

void LocalPlayer::GotoMapForName(const std::string& mapName, const ZVMapPoint& cell, int taskId) {
    m_goal = Goal();
    m_goal->mapName = mapName;
    m_goal->cell = cell;
    m_goal->taskId = taskId;
}
