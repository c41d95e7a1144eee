// A picture cut into nine pieces: the corners keep their size, the edges stretch along their side, the centre
// both ways. A new picture leaves the sprite its place, anchor and size; only a sprite without size takes the
// picture's.
#pragma once

#include <array>

#include "engine/sprite.h"

namespace engine {

class SlicedSprite : public Sprite {
public:
    // The centre counts from the upper left corner of the untrimmed picture. Without one, that of the frame
    // is taken, or the middle third; with one that doesn't fit into the picture nothing is cut, and all of it
    // stretches.
    static SlicedSprite* create() { return make<SlicedSprite>(); }
    static SlicedSprite* create(const std::string& file, const Rect& centre = {}) {
        return make<SlicedSprite>(file, centre);
    }
    static SlicedSprite* create(Frame* frame, const Rect& centre = {}) {
        return make<SlicedSprite>(frame, centre);
    }
    SlicedSprite();
    bool init() override { return true; }
    bool init(const std::string& file, const Rect& centre = {});
    bool init(Frame* frame, const Rect& centre = {});

    void setFrame(Frame* frame) override;  // cut like the one before
    void setCentre(const Rect& centre);
    // Off: all of the picture stretches.
    void setSliced(bool sliced);
    bool isSliced() const { return m_sliced; }

    void draw(Renderer& renderer) override;

private:
    void updatePieces();

    Rect m_centre;       // as asked for
    Rect m_frameCentre;  // as the frame has it
    bool m_sliced = true;
    bool m_cut = false;  // whether the vertices are those of nine pieces
    std::array<Vertex, 16> m_vertices{};
};

}  // namespace engine
