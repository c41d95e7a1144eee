// The ten ways of using an item when life or magic runs low: what they are set to, and how that is saved.
#include "base/settings.h"
#include "config/tables.h"
#include "engine/log.h"
#include "skill/auto_game_set_mgr.h"

// Fills the protection entries from the table, lays the role's saved values over them, and then
// changes and saves them as the player chooses. In the settings a value is found by its name and
// entry, such as "iValueNum_3". saveProtection also marks the entry with iMyBaoHuData, and only
// that mark makes readProtection prefer the saved values to the table's. Delays are milliseconds
// in the table, the settings and the setters' parameters, but seconds in the entries.
static std::string settingName(const char* name, int entry) {
    return engine::format("%s_%d", name, entry);
}

// Dividing by 1000.0 keeps the fraction: 1500 becomes 1.5, where a whole-number division would
// give 1.
static float secondsOf(int milliseconds) {
    return static_cast<float>(milliseconds / 1000.0);
}

// Loading: the table's values, unless the player has set the entry.

void AutoGameSetMgr::readProtection() {
    const auto& rows = ConfigTable::ProtectConfig::s_kInstance.rows();
    for (int entry = 0; entry < protectionCount; ++entry) {
        BaoHuData& data = m_vecBaoHuData[entry];
        int delay = 0;
        // An entry beyond the table's rows keeps what it holds, except that its delay starts from
        // 0.
        if (entry < std::ssize(rows)) {
            const ConfigTable::Protect& row = rows[entry];
            // The default item is the first of the list, up to the '#'. Without a '#', find
            // returns npos and substr takes the whole text. Assigning the whole struct also sets
            // the time of the last use back to 0.
            data = {row.open, findItemType(row.items.substr(0, row.items.find('#'))), row.items, row.useRate,
                    row.value};
            delay = row.time;
        }
        const auto saved = [&](const char* name, int fallback) {
            return AutoGameCfg::getInstance().getInt(m_strSection, settingName(name, entry), fallback);
        };
        // Entries 0, 1, 4, 5, 8 and 9 are offered by default. This is read outside the check of
        // the mark because SetBaoHuInvate doesn't set it.
        data.iInvate = saved("iInvate", entry % 4 < 2);  // the first two of each kind
        // Each value falls back to the table's, so an entry where only the threshold was changed
        // still takes its item and delay from the table.
        if (saved("iMyBaoHuData", 0) == 1) {
            data.iStartUp = saved("iStartUp", data.iStartUp);
            data.iItemTypeID = saved("iItemTypeID", static_cast<int>(data.iItemTypeID));
            data.iValueType = saved("iValueType", data.iValueType);
            data.iValueNum = saved("iValueNum", data.iValueNum);
            delay = saved("iDelayTime", delay);
        }
        data.iDelayTime = secondsOf(delay);
    }
}

// Setting.

BaoHuData* AutoGameSetMgr::getOneBaoHuData(int entry) {
    return entry >= 0 && entry < protectionCount ? &m_vecBaoHuData[entry] : nullptr;
}

// Null stands for a bad number as well as for an entry without an item, so the setters that call
// this need one check before they change or save anything.
BaoHuData* AutoGameSetMgr::protectionWithItem(int entry) {
    BaoHuData* data = getOneBaoHuData(entry);
    return data && data->iItemTypeID != 0 ? data : nullptr;
}

// Writes all values and the mark before a single flush. A setting written without the mark would
// be passed over by readProtection at the next load.
void AutoGameSetMgr::saveProtection(int entry, std::initializer_list<std::pair<const char*, int>> values) {
    AutoGameCfg& file = AutoGameCfg::getInstance();
    for (const auto& [name, value] : values) file.setInt(m_strSection, settingName(name, entry), value);
    file.setInt(m_strSection, settingName("iMyBaoHuData", entry), 1);
    file.flush();
}

void AutoGameSetMgr::SetBaoHuStartUp(int entry, int value) {
    BaoHuData* data = protectionWithItem(entry);
    if (!data) return;
    data->iStartUp = value;
    saveProtection(entry, {{"iStartUp", value}});
}

void AutoGameSetMgr::SetBaoHuValue(int entry, int value) {
    BaoHuData* data = protectionWithItem(entry);
    if (!data) return;
    data->iValueNum = value;
    saveProtection(entry, {{"iValueNum", value}});
}

void AutoGameSetMgr::SetBaoHuDelay(int entry, int milliseconds) {
    BaoHuData* data = protectionWithItem(entry);
    if (!data) return;
    data->iDelayTime = secondsOf(milliseconds);
    saveProtection(entry, {{"iDelayTime", milliseconds}});
}

void AutoGameSetMgr::SetBaoHuOneValueType(int entry, int valueType) {
    BaoHuData* data = protectionWithItem(entry);
    if (!data) return;
    data->iValueType = valueType;
    saveProtection(entry, {{"iValueType", valueType}});
}

// This works on an entry that has no item yet, which is how it gets one. A type of 0 is ignored,
// so an item can be replaced but not taken away.
void AutoGameSetMgr::SetBaoHuItem(int entry, uint32_t typeId) {
    BaoHuData* data = getOneBaoHuData(entry);
    if (!data || typeId == 0) return;
    data->iItemTypeID = typeId;
    saveProtection(entry, {{"iItemTypeID", static_cast<int>(typeId)}});
}

void AutoGameSetMgr::SetBaoHuInvate(int entry, int value) {
    BaoHuData* data = getOneBaoHuData(entry);
    if (!data) return;
    data->iInvate = value;
    AutoGameCfg::getInstance().setInt(m_strSection, settingName("iInvate", entry), value);
}

// Sets everything at once with one flush. As it brings its own item, it also works on an entry
// that had none, where the single setters would do nothing.
void AutoGameSetMgr::SetOneBaoHuData(int entry, int startUp, int value, int milliseconds, int valueType,
                                     uint32_t typeId) {
    BaoHuData* data = getOneBaoHuData(entry);
    if (!data || typeId == 0) return;
    data->iStartUp = startUp;
    data->iDelayTime = secondsOf(milliseconds);
    data->iItemTypeID = typeId;
    data->iValueType = valueType;
    data->iValueNum = value;
    saveProtection(entry, {{"iStartUp", startUp},
                           {"iDelayTime", milliseconds},
                           {"iItemTypeID", static_cast<int>(typeId)},
                           {"iValueType", valueType},
                           {"iValueNum", value}});
}

// Unlike SetBaoHuOneValueType, this also reaches entries without an item. The type is kept as a
// switch too, and GetBaoHuValueType answers from that, not from the entries.
void AutoGameSetMgr::SetBaoHuValueType(int valueType) {
    for (int entry = 0; entry < protectionCount; ++entry) {
        m_vecBaoHuData[entry].iValueType = valueType;
        AutoGameCfg::getInstance().setInt(m_strSection, settingName("iValueType", entry), valueType);
    }
    SetAutoGameFunEvent(GameSwitch::protectionValueType, valueType);
}
