// The two places where the start-up hands over to the player, the list of servers and the login screen, and
// the way from the first to the second.
#pragma once

#include <functional>
#include <string>

namespace login {

// Each replaces the running scene.
void openServerList();
void openLoginScreen();
void returnToRoleSelection();  // from the world, without a connection

// Brings the files of the chosen server up to date (by its `oemid`), then opens the login screen. The
// application hands in how.
void updateServerFiles(const std::string& oemId);
void setServerUpdate(std::function<void(const std::string& oemId)> update);

}  // namespace login
