// The configuration tables. "config/tables.def" lists them with their columns; each becomes a record, such as
// ConfigTable::Shop, and a table, ConfigTable::ShopConfig. To be used once TextLoader has loaded them:
//
//     const auto& shops = ConfigTable::ShopConfig::s_kInstance;
//     const ConfigTable::Shop* shop = shops.Get(id);  // null when there is none
//     for (const ConfigTable::Shop& shop : shops.rows()) ...
#pragma once

#include <array>

#include "config/table.h"

namespace ConfigTable {

#define INT(...) int32_t __VA_ARGS__;
#define LONG(...) int64_t __VA_ARGS__;
#define TEXT(...) std::string __VA_ARGS__;
#define COLOR(...) engine::Color3 __VA_ARGS__;
#define SERIES(FIRST, COUNT, ...) std::array<int32_t, COUNT> __VA_ARGS__;

// The constructors stand in the source, which saves every user of a table seconds of compiling.
// The instances are never destroyed: their rows may be read until the process ends.
#define TABLE(NAME, NEED, KEY, ...)                                \
    struct NAME {                                                  \
        __VA_ARGS__ void describe(config::Columns& columns) const; \
    };                                                             \
    struct NAME##Config : config::KeyTable<NAME, &NAME::KEY> {     \
        NAME##Config();                                            \
        static NAME##Config& s_kInstance;                          \
    };
#define TWO_KEY_TABLE(NAME, NEED, OUTER, INNER, ...)                              \
    struct NAME {                                                                 \
        __VA_ARGS__ void describe(config::Columns& columns) const;                \
    };                                                                            \
    struct NAME##Config : config::TwoKeyTable<NAME, &NAME::OUTER, &NAME::INNER> { \
        NAME##Config();                                                           \
        static NAME##Config& s_kInstance;                                         \
    };
#include "config/tables.def"
#undef INT
#undef LONG
#undef TEXT
#undef COLOR
#undef SERIES
#undef TABLE
#undef TWO_KEY_TABLE

}  // namespace ConfigTable
