// The ways to the screens of the way in: from the start-up to the list of servers, from there to the login
// screen, and from the world back to the choice of a role.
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
