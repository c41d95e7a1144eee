// The player's bar of hot keys: numbered slots with a skill or an item each. The server keeps it; a copy in
// the settings serves when the server has none.
#pragma once

#include <map>

#include "net/messages.h"

class QuickKeyMgr {
public:
    enum Kind { skill = 0, item = 1 };
    struct QuickKeyData {
        int id = 0;  // the type of the skill or of the item; 0: empty
        int kind = skill;
    };

    static QuickKeyMgr& getInstance();

    // Starting and stopping: it runs from the first map until the player leaves the world. The bar stays
    // until the server sends the next one.
    void init();
    void destroy() { m_handlers.stop(); }

    // Changes are saved and told to the server. Slot 1 is never empty: it falls back to the plain attack.
    static QuickKeyData contentFor(int slot, const QuickKeyData& wanted);  // what the slot would hold
    void SetQuickKey(int slot, int id, int kind);
    void SwitchQuickKey(int slotA, int slotB);
    // A skill that the player loses leaves its slots, and comes back to them when it is learned again.
    void DeleteQuikKey(int skillId);
    void RecoveQuikKey(int skillId);

    const QuickKeyData* GetQuickKey(int slot) const;  // null: never set
    void GetQuickKey(int slot, int& id, int& kind) const;
    int GetKeySkill(int slot) const;
    int GetSkillKey(int id) const;  // the first slot above 10 that holds it, or 0

    void SaveHotKey() const;
    void LoadHotKey();

private:
    QuickKeyMgr() = default;
    void onHotKeys(const SIS_Other_HotKeys& message);

    net::Handlers m_handlers;
    std::map<int, QuickKeyData> m_slots;
    std::map<int, int> m_removedSlots;  // the skill type that each one lost
};
