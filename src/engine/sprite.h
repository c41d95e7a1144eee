// A picture in the scene: a texture, a part of one, or a frame of an atlas.
#pragma once

#include <string>

#include "engine/node.h"
#include "engine/renderer.h"

namespace engine {

class Sprite : public Node {
public:
    static Sprite* create() { return make<Sprite>(); }
    static Sprite* create(Texture* texture) { return make<Sprite>(texture); }
    static Sprite* create(Texture* texture, const Rect& rect) { return make<Sprite>(texture, rect); }

    bool init() override;
    bool init(Texture* texture);
    bool init(Texture* texture, const Rect& rect);

    void setTexture(Texture* texture);
    Texture* getTexture() const { return m_texture; }
    void setTextureRect(const Rect& rect);

    void draw(Renderer& renderer) override;

private:
    Ref<Texture> m_texture;
    Rect m_rect;  // in pixels of the texture, from its upper left corner
    Vertex m_vertices[4] = {};
    Material m_material;
};

}  // namespace engine
