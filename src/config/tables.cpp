/*
 * Expands the table list into code: each table gets its constructor, its one instance and a
 * describe() that registers the columns by name. The header expands the same list into the types.
 */
#include "config/tables.h"

namespace ConfigTable {

// The members themselves are passed along with their names, so one expansion serves all four
// kinds.
#define INT(...) columns.add(this, #__VA_ARGS__, __VA_ARGS__);
#define LONG INT
#define TEXT INT
#define COLOR INT
#define SERIES(FIRST, COUNT, ...) columns.addSeries(this, FIRST, #__VA_ARGS__, __VA_ARGS__);

#define ANY_TABLE(NAME, BASE, ...)                               \
    NAME##Config::NAME##Config() : BASE(#NAME) {}                \
    NAME##Config& NAME##Config::s_kInstance = *new NAME##Config; \
    void NAME::describe(config::Columns& columns) const {        \
        __VA_ARGS__                                              \
    }
#define TABLE(NAME, NEED, KEY, ...) ANY_TABLE(NAME, KeyTable, __VA_ARGS__)
#define TWO_KEY_TABLE(NAME, NEED, OUTER, INNER, ...) ANY_TABLE(NAME, TwoKeyTable, __VA_ARGS__)
#include "config/tables.def"

}  // namespace ConfigTable
