// Pictures from files: PNG, JPEG, and PVR version 3 inside the compressed container ".ccz" (ETC2, RGBA8888
// and RGBA4444). On any thread.
#pragma once

#include <span>
#include <string>

#include "engine/texture.h"

namespace engine {

// Null, with a line in the log, when the file is missing, broken or of another kind. The file is the image's
// origin.
Ref<Image> loadImage(const std::string& file);

// The same from memory, into an image that stands already. The name is for the log.
bool decodeImage(Image& image, std::span<const uint8_t> data, const std::string& name);

// Takes nothing but PVR version 3 inside the compressed container.
bool decodeCompressedPvr(Image& image, std::span<const uint8_t> data, const std::string& name);

}  // namespace engine
