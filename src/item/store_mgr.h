// The NPC who keeps the player's storage; requests about the storage carry its id. The server's scripts open
// the storage without the keeper's menu, so the id stays 0.
#pragma once

#include <cstdint>

class StoreMgr {
public:
    static StoreMgr& getInstance() {
        static StoreMgr instance;
        return instance;
    }

    uint32_t getNpcId() const { return m_npcId; }

    // Without effect.
    void doTransScript(uint32_t /*npcTypeId*/, uint32_t /*npcId*/) {}
    void onSelect(uint32_t /*index*/) {}

private:
    uint32_t m_npcId = 0;
};
