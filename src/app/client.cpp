#include "engine/log.h"

int runClient(int count, char** arguments) {
    engine::log("client: %d %s", count, arguments[0]);
    return 0;
}
