#include "net/points.h"

#include <cinttypes>
#include <cmath>

#include "engine/log.h"

void UpMgr::CopyRolePosError(const char* what, int64_t creatureId) {
    engine::log("Bad point from the server: %s, creature %" PRId64, what, creatureId);
}

engine::Vec2 net::checkedPoint(float x, float y, const char* what, int64_t creatureId) {
    constexpr float limit = 1e9f;  // far beyond any map, and still a whole number of 32 bits
    if (std::abs(x) < limit && std::abs(y) < limit) return {x, y};
    UpMgr::CopyRolePosError(what, creatureId);
    return {};
}
