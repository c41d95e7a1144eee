// What the loading of pictures needs to know of the game above it. The application fills it in at its start.
#pragma once

#include <functional>

namespace resource {

struct Game {
    // Downloads that aren't urgent wait while the map loads.
    std::function<bool()> isMapLoadFinish = [] { return true; };

    // How much detail roles are drawn with; asked for again when the pictures in use change.
    std::function<void(int)> setRoleMemoryStrategy = [](int) {};
};

Game& game();

}  // namespace resource
