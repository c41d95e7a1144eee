// A picture of what is on the screen, as a PNG file.
#pragma once

#include <string>

#include "engine/callback.h"

namespace engine {

// Takes the next frame, as it is shown, and writes it into the writable directory. The callback comes on a
// later frame, with the full path of the file; an engine object whose member function it is lives until then.
void captureScreen(const std::string& fileName, Callback<void(bool success, const std::string& path)> done);

}  // namespace engine
