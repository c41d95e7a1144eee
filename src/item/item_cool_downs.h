// The cool-downs of the player's items, which lie in CppLua as ends on the game's clock.
#pragma once

namespace item {

// By time in which that clock stood still.
void shortenCoolDowns(float seconds);

}  // namespace item
