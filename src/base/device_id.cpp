/*
 * Asks the function that was handed in anew at each getUUID and keeps no copy of its answer.
 */
#include "base/device_id.h"

namespace {

std::function<std::string()>& source() {
    static auto* function = new std::function<std::string()>;
    return *function;
}

}  // namespace

std::string getUUID() {
    return source() ? source()() : "";
}

void base::setDeviceId(std::function<std::string()> function) {
    source() = std::move(function);
}
