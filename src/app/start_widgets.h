// The pieces of which the scenes of the start are made: pictures by their ids, texts and bars. Each is added
// to its parent.
#pragma once

#include "engine/label.h"
#include "engine/progress_timer.h"
#include "engine/sprite.h"

namespace app {

constexpr engine::Color3 cream{255, 244, 191};

constexpr const char* storageIsFull = "存储空间已满，请清理设备空间，之后将自动继续";

// Null when it is missing: the scene does without it.
engine::Sprite* addPicture(engine::Node* parent, const std::string& id, const engine::Vec2& position);

// A bar that fills from the left.
engine::ProgressTimer* addBar(engine::Node* parent, const std::string& id, const engine::Vec2& position);

// The position is that of the text's left edge (0), its middle (0.5f) or its right edge (1).
engine::Label* addText(engine::Node* parent, const std::string& text, int size, const engine::Color3& color,
                       const engine::Vec2& position, float anchor);

}  // namespace app
