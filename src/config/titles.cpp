/*
 * Searches all rows instead of stopping at the first match, since the last title row counts.
 */
#include "config/titles.h"

#include "config/tables.h"

const ConfigTable::TitleData* config::findTitle(uint32_t id) {
    const ConfigTable::TitleData* found = nullptr;
    for (const auto& row : ConfigTable::TitleDataConfig::s_kInstance.rows()) {
        if (row.Type == titleRow && static_cast<uint32_t>(row.id) == id) found = &row;
    }
    return found;
}
