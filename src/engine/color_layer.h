// A layer filled with its colour. It is as large as the window until it gets another size.
#pragma once

#include "engine/renderer.h"
#include "engine/scene.h"

namespace engine {

class ColorLayer : public Layer {
public:
    static ColorLayer* create(const Color4& color = {0, 0, 0, 255}) { return make<ColorLayer>(color); }
    bool init(const Color4& color);

    void draw(Renderer& renderer) override;
};

}  // namespace engine
