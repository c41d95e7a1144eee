// Reports a tapped person to the server. Quests themselves are run by the server's scripts and their windows.
#pragma once

#include <cstdint>

class TaskManager {
public:
    static TaskManager& GetInstance();

    // A tap on a name plate. False when it comes within half a second of the last one and is ignored.
    bool DoNPCScript(uint32_t npcTypeId, int64_t npcId);
    bool IsLuaNpc(int typeId) const;                     // a person whose whole dialog is a script
    uint32_t getQuestNpc() const { return m_questNpc; }  // the last other one that was tapped

    // Without effect.
    // The servers send no quests for the client to run, so there is no state and no id.
    int GetTaskState(uint16_t /*questId*/) const { return 0; }
    uint16_t GetYaBiaoTaskID() const { return 0; }
    uint16_t GetRandomGongXunTaskID() const { return 0; }

private:
    uint32_t m_lastTap = 0;  // on the game's clock
    uint32_t m_questNpc = 0;
};
