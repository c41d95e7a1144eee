// The version of the installed program, as the system tells it; empty on a desktop.
#pragma once

#include <functional>
#include <string>

std::string getCurVersion();

namespace base {
// Hands in the way to ask the system.
void setAppVersion(std::function<std::string()> ask);
}  // namespace base
