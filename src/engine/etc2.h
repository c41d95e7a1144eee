// The pixels of a picture that is compressed in ETC2, for what has to be done to them before the GPU has it.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace engine {

// Four bytes a pixel, rows from the top. The blocks have colour and opacity, and must be enough for the size.
std::vector<uint8_t> decodeEtc2Rgba(std::span<const uint8_t> blocks, int width, int height);

}  // namespace engine
