// The sizes of the interface's pictures, known from a list before they are loaded.
#pragma once

#include <string>

#include "engine/geometry.h"

namespace widgets {

void readPictureSizes(const std::string& path);        // each line is "name,width,height"
engine::Size getPictureSize(const std::string& file);  // 0 x 0 when it isn't listed

}  // namespace widgets
