// The system's fonts where fontconfig knows none, as on a phone: the files of one folder.
#pragma once

#include <string>
#include <vector>

namespace engine {

// Before the first text is made.
void setFontFolder(const std::string& folder);

// Full paths, in the order in which the files are to be asked for a character.
std::vector<std::string> listFontFolder();

}  // namespace engine
