/*
 * Returns a path that SOURCE_DIR fixes at compile time.
 */
#include "places.h"

std::string sourceFolder() {
    return SOURCE_DIR;
}
