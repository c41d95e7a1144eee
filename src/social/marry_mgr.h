// The dialog of the NPC who marries players.
#pragma once

#include <cstdint>

class MarryMgr {
public:
    static MarryMgr& getInstance();

    // The player opens an NPC's script, and picks one of its options.
    void doTransScript(uint32_t scriptId, uint32_t value);
    void onSelect(uint32_t option);

private:
    bool m_isOpen = false;
};
