/*
 * Holds the hot-key bar in memory and passes its changes on to the settings and the server. A bar
 * sent by the server replaces the one in memory and is copied to the settings; a message without
 * keys makes the copy in the settings the source instead. Both stores use the same single number
 * for a slot's content, made by encode and read by decode. The settings section is named after the
 * local player's id, so without a local player nothing is saved or loaded. A second map remembers
 * which slots lost a skill, so that the skill can return to them.
 */
#include "skill/quick_key_mgr.h"

#include <cstdio>

#include "base/lookup.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/log.h"
#include "lua/event_manage.h"
#include "proto/Game_Other.pb.h"
#include "role/role_manager.h"
#include "skill/skill_data.h"

using QuickKeyData = QuickKeyMgr::QuickKeyData;

static constexpr int attackSlot = 1, lastSkillSlot = 10;
static constexpr const char* keysSetting = "HadQuickKey";

// On the wire and in the settings a skill is told from an item by this much more.
static constexpr int skillMark = 1'000'000'000;

// Skill type 10104 becomes 1000010104, while item 500 stays 500. Item ids must stay below
// skillMark, or decode would read them as skills.
static int encode(const QuickKeyData& key) {
    return static_cast<int>(static_cast<uint32_t>(key.id) + (key.kind == QuickKeyMgr::skill ? skillMark : 0));
}

static QuickKeyData decode(int value) {
    if (value >= skillMark) return {value - skillMark, QuickKeyMgr::skill};
    return {value, QuickKeyMgr::item};
}

static void tellServer(int slot, const QuickKeyData& key) {
    SIC_Other_SetHotKeys request;
    request.mutable_s_key()->set_dw_key(slot);
    // An empty slot goes out as plain 0, because encode would turn the default kind, skill, into
    // 1000000000.
    request.mutable_s_key()->set_dw_vaule(key.id == 0 ? 0 : encode(key));
    net::send(ID_COMMAND_Other_C_SetHotKeys, request);
}

static std::optional<std::string> settingsSection() {
    const Role* own = RoleManager::getInstance().getLocalPlayer();
    if (!own) return std::nullopt;
    return "HotKey_" + std::to_string(own->getID());
}

QuickKeyMgr& QuickKeyMgr::getInstance() {
    static auto* instance = new QuickKeyMgr;
    return *instance;
}

void QuickKeyMgr::init() {
    m_handlers.start(this, {{ID_COMMAND_Other_HotKeys, &QuickKeyMgr::onHotKeys}});
}

void QuickKeyMgr::onHotKeys(const SIS_Other_HotKeys& message) {
    m_slots.clear();
    // The notes belong to the old bar. If they were kept, RecoveQuikKey could write over slots of
    // the new one.
    m_removedSlots.clear();
    // The smaller of the announced and the actual count keeps the index inside the list.
    const int count = std::min(message.n_count(), message.s_keydata_size());
    for (int index = 0; index < count; ++index) {
        const st_ShortcutKey& key = message.s_keydata(index);
        m_slots[static_cast<int>(key.dw_key())] = decode(static_cast<int>(key.dw_vaule()));
    }
    if (count < 1) {
        LoadHotKey();
    } else {
        SaveHotKey();
    }
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_UI, "");
}

// Changing.

QuickKeyData QuickKeyMgr::contentFor(int slot, const QuickKeyData& wanted) {
    return slot == attackSlot && wanted.id == 0 ? QuickKeyData{SkillType::plainAttack, skill} : wanted;
}

void QuickKeyMgr::SetQuickKey(int slot, int id, int kind) {
    const QuickKeyData key = m_slots[slot] = contentFor(slot, {id, kind});
    SaveHotKey();
    // A slot set by hand no longer waits for its lost skill, so learning that skill again leaves
    // the new content alone.
    m_removedSlots.erase(slot);
    tellServer(slot, key);
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_UI, "%i%i%i", slot, key.id, key.kind);
}

void QuickKeyMgr::SwitchQuickKey(int slotA, int slotB) {
    // Both contents are copied first, since the first SetQuickKey overwrites slot B. Switching
    // slot 1, holding 10104, with an empty slot 3 puts 10104 into slot 3 and the plain attack into
    // slot 1.
    QuickKeyData a, b;
    GetQuickKey(slotA, a.id, a.kind);
    GetQuickKey(slotB, b.id, b.kind);
    SetQuickKey(slotB, a.id, a.kind);
    SetQuickKey(slotA, b.id, b.kind);
}

void QuickKeyMgr::DeleteQuikKey(int skillId) {
    for (auto& [slot, key] : m_slots) {
        // Slots hold types, so skill id 1010403 is compared as 10104. The check of the kind spares
        // an item with the same number.
        if (key.kind != skill || key.id != skillTypeOf(skillId)) continue;
        m_removedSlots[slot] = key.id;
        key = contentFor(slot, {});
        SaveHotKey();
        tellServer(slot, key);
    }
}

void QuickKeyMgr::RecoveQuikKey(int skillId) {
    const int type = skillTypeOf(skillId);
    if (m_removedSlots.empty() || type < 1) return;
    for (const auto& [slot, lost] : m_removedSlots) {
        if (lost == type) m_slots[slot] = {type, skill};
    }
    // Erased after the loop, because erasing inside it would invalidate the iterator that the loop
    // stands on.
    std::erase_if(m_removedSlots, [type](const auto& removed) { return removed.second == type; });
    SaveHotKey();
}

// Reading.

const QuickKeyData* QuickKeyMgr::GetQuickKey(int slot) const {
    return base::findIn(m_slots, slot);
}

void QuickKeyMgr::GetQuickKey(int slot, int& id, int& kind) const {
    const QuickKeyData* key = GetQuickKey(slot);
    id = key ? key->id : 0;
    kind = key ? key->kind : 0;
}

int QuickKeyMgr::GetKeySkill(int slot) const {
    const QuickKeyData* key = GetQuickKey(slot);
    return key ? key->id : 0;
}

int QuickKeyMgr::GetSkillKey(int id) const {
    for (const auto& [slot, key] : m_slots) {
        if (slot > lastSkillSlot && key.id == id) return slot;
    }
    return 0;
}

// The copy in the settings: "slot,value;slot,value".

void QuickKeyMgr::SaveHotKey() const {
    const auto section = settingsSection();
    if (!section) return;
    // With the plain attack in slot 1 and item 500 in slot 3 the text becomes
    // "1,1000000001;3,500".
    std::string text;
    for (const auto& [slot, key] : m_slots) {
        text += engine::format("%s%d,%d", text.empty() ? "" : ";", slot, encode(key));
    }
    ClientCfg::getInstance().setString(*section, keysSetting, text);
    ClientCfg::getInstance().flush();
}

void QuickKeyMgr::LoadHotKey() {
    m_slots.clear();
    const auto section = settingsSection();
    if (!section) return;
    for (const std::string& piece :
         base::split(ClientCfg::getInstance().getString(*section, keysSetting, ""), ";")) {
        int slot = 0, value = 0;
        // A piece without two numbers is skipped, which also covers a setting that was never
        // written.
        if (std::sscanf(piece.c_str(), "%d,%d", &slot, &value) == 2) m_slots[slot] = decode(value);
    }
}
