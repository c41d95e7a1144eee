// The identifier by which the servers know this device.
#pragma once

#include <functional>
#include <string>

std::string getUUID();

namespace base {
// Hands in the system's identifier at the start. Without it the identifier is empty.
void setDeviceId(std::function<std::string()> source);
}  // namespace base
