// What taps on the map and the joystick share.
#pragma once

#include <functional>
#include <string>

// The values of the setting GameSwitch::moveLock.
namespace MoveLock {
enum : int { none = 0, walk = 1, run = 2 };
}

// The player steers: automatic fighting stops picking up, and waits with that RefuseAuto code.
void interruptAutoFight(int code);

// Where the scripts' pictures of the joystick come from: six ids between commas. Handed in at the start.
void setJoystickPictures(std::function<std::string()> pictures);
