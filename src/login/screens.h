// The two places where the start-up hands over to the player: the list of servers, and the login screen.
#pragma once

namespace login {

// Each replaces the running scene.
void openServerList();
void openLoginScreen();

}  // namespace login
