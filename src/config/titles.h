// The table of titles, which holds the horses too. A title and a horse may have the same id.
#pragma once

#include <cstdint>

namespace ConfigTable {
struct TitleData;
}

namespace config {

enum TitleRowType { titleRow, horseRow };

// The title of an id, of two rows the later one; null when only a horse or nothing has that id.
const ConfigTable::TitleData* findTitle(uint32_t id);

}  // namespace config
