/*
 * Keeps the rows of the animation table in a map by number, which readAnimations refills and
 * findAnimation searches. A refill invalidates the pointers handed out before.
 */
#include "config/animations.h"

#include <cstdlib>
#include <unordered_map>

#include "base/lookup.h"
#include "config/tables.h"

static std::unordered_map<int64_t, AniTimeData>& animations() {
    static auto* byId = new std::unordered_map<int64_t, AniTimeData>;
    return *byId;
}

void config::readAnimations() {
    animations().clear();
    for (const auto& row : ConfigTable::AniTimeConfig::s_kInstance.rows()) {
        // A time of 50 becomes 0.05, and a name that doesn't begin with a number lands under id 0.
        animations()[std::atoll(row.name.c_str())] = {row.name,     row.time / 1000.f, row.Count,
                                                      row.blendsrc, row.blenddst,      row.width,
                                                      row.height,   row.imgformat};
    }
}

const AniTimeData* config::findAnimation(int64_t id) {
    return base::findIn(animations(), id);
}
