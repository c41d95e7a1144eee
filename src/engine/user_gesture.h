// Whether the player is asking for what happens just now.
#pragma once

namespace engine {

// True while the listeners hear that a finger was lifted, which is when buttons and links act.
bool isAnsweringTouch();

}  // namespace engine
