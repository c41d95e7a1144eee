// What lies over what among the children of a scene.
#pragma once

namespace SceneOrder {

enum Order : int {
    version = 0,
    joystick = 0,  // under every window, while no thumb holds it
    weatherParticles = 10,
    touchedJoystick = 20,
    highestWindow = 5000,  // the windows of the scripts count up from 1
    itemTip = 6000,
    spotlight = 10000,
    toolTip = 10004,
    dialog = 19996,
    relinkProgress = 19997,
    linkDialog = 19998,  // about a lost connection
    progressBar = 19999,
    finger = 19999,
    carriedItem = 999998,
};

}  // namespace SceneOrder
