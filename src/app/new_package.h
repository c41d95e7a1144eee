// Who installs another package than before has what a new player has: copies of its files go from the folders
// of updates, as they would hide what it brings, some of them for good. What it lacks stays there, and the
// next update looks at that again.
#pragma once

#include <string>

#include "base/file_tools.h"

namespace update {

// The agent's last answer, in the writable folder. It led to the servers of the former package.
inline constexpr const char* lastAnswerName = "CliOServerList.json";

// To be called before anything reads the folder's files: for everybody's updates at the start, for a server's
// when it is chosen.
void followNewPackage(const std::string& folder = base::updateFolder());

}  // namespace update
