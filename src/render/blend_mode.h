// The column "blendfun" of the tables of actions and effects.
#pragma once

#include <optional>

#include "engine/renderer.h"

namespace render {

// 1 adds light, 2 and 3 shine through. Other numbers name no blend of their own.
inline std::optional<engine::BlendMode> specialBlend(int mode) {
    constexpr uint32_t one = 1, oneMinusSourceColor = 0x0301, destinationAlpha = 0x0304;
    if (mode == 1) return engine::BlendMode{one, one};
    if (mode == 2 || mode == 3) return engine::BlendMode{destinationAlpha, oneMinusSourceColor};
    return std::nullopt;
}

}  // namespace render
