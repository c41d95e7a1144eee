// The tunables of the table Miscellaneous. An entry is as a rule a row of values between "|", each with a
// remark after a "#".
#pragma once

#include <string>

#include "config/tables.h"

namespace config {

// Empty for a missing entry.
inline std::string miscellaneous(int entry) {
    const auto* row = ConfigTable::MiscellaneousConfig::s_kInstance.Get(entry);
    return row ? row->data : "";
}

}  // namespace config
