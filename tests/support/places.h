// Where the project's files lie.
#pragma once

#include <string>

// The folder of the whole project, without a separator at its end.
std::string sourceFolder();
