// What a new connection begins with.
#pragma once

#include <cstdint>
#include <optional>

namespace app {

// Who comes: the device, and the account once there is one.
void sendDevice(std::optional<int64_t> accountId = std::nullopt);

// Lets the chosen role in at the map server.
void sendMapServerLogin();

}  // namespace app
