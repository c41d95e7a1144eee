// The answer to a search for a way.
#pragma once

#include <vector>

#include "map/map_point.h"

struct stuFinderAStar {
    enum Result { none, succeeded, failed };

    ZVMapPoint start, end;
    // From the first step after the start to the end. Empty after a search that succeeded: there is no way,
    // unless start and end are one cell.
    std::vector<ZVMapPoint> path;
    Result result = none;
};
