// Nine pictures in reading order as a frame of any size: the corners stand, the edges and the middle are
// repeated in their own size, and the last one is cut to fit.
#pragma once

#include <array>

#include "engine/frame.h"
#include "engine/node.h"

class NinePieces {
public:
    // They are protected children of the owner.
    explicit NinePieces(engine::Node& owner);
    ~NinePieces();

    void arrange(const std::array<engine::Frame*, 9>& frames, const engine::Size& whole);

    void setGray(bool gray);
    bool isGray() const;

private:
    class Tiles;
    std::array<engine::Ref<Tiles>, 9> m_pieces;
};
