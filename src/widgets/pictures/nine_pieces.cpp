/*
 * Lays out nine tiled sprites as a frame and draws their tiles. arrange works out the area of each
 * piece from the whole size and the sizes of the corners, and hands it to Tiles::cover as position
 * and content size. Tiles::draw later fills that area with quads, so a new size needs another
 * arrange but no new sprites. Coordinates start at the lower left, while the pieces are numbered
 * from the upper left.
 */
#include "widgets/pictures/nine_pieces.h"

#include "engine/sprite.h"

using engine::Rect;
using engine::Size;
using engine::Vec2;

// One picture, repeated over its content size from the lower left corner.
class NinePieces::Tiles : public engine::Sprite {
public:
    static Tiles* create() { return engine::make<Tiles>(); }

    void cover(const Rect& area) {
        constexpr float longestSide = 8192;  // a script may ask for any size, and each tile is drawn
        setPosition(area.origin);
        setContentSize({std::min(area.size.width, longestSide), std::min(area.size.height, longestSide)});
    }

    void draw(engine::Renderer& renderer) override {
        const Size tile = getUntrimmedSize(), area = storedContentSize();
        // A tile size of 0 would keep the loops below from ending.
        if (!getTexture() || !getTexture()->hasPixels() || tile.width < 1 || tile.height < 1) return;
        for (float y = 0; y < area.height; y += tile.height) {
            for (float x = 0; x < area.width; x += tile.width) {
                const float width = std::min(tile.width, area.width - x);
                const float height = std::min(tile.height, area.height - y);
                // A tile that doesn't fit whole shows its upper left part.
                const Rect part = Rect(0, tile.height - height, width, height).intersection(getTrimmedRect());
                // The offset undoes the part's own start: with tiles of 10 in a height of 25, the
                // last row has y = 20 and shows 5 to 10 of the tile, so an offset of 15 puts it at
                // 20 to 25.
                addTile(renderer, part, Vec2(x, y - (tile.height - height)));
            }
        }
    }

private:
    void addTile(engine::Renderer& renderer, const Rect& part, const Vec2& offset) const {
        const engine::Color4 color = getVertexColor();
        engine::Vertex* vertex = renderer.addQuad(m_material);
        // The corners go lower left, lower right, upper left, upper right.
        for (float y : {part.minY(), part.maxY()}) {
            for (float x : {part.minX(), part.maxX()}) {
                const Vec2 place = getWorldTransform().apply(Vec2(x, y) + offset),
                           inTexture = toTexture({x, y});
                *vertex++ = {place.x, place.y, 0, color, inTexture.x, inTexture.y};
            }
        }
    }
};

NinePieces::NinePieces(engine::Node& owner) {
    for (size_t i = 0; i < m_pieces.size(); ++i) {
        m_pieces[i] = Tiles::create();
        m_pieces[i]->setAnchorPoint({0, 0});
        m_pieces[i]->setVisible(false);
        owner.addProtectedChild(m_pieces[i], i % 2 == 0 && i != 4 ? 2 : 1);  // corners above the rest
    }
}

NinePieces::~NinePieces() = default;

// A missing piece leaves out the edges that need it, and the middle.
void NinePieces::arrange(const std::array<engine::Frame*, 9>& frames, const Size& whole) {
    std::array<Size, 9> size;
    std::array<bool, 9> isThere;
    for (int i = 0; i < 9; ++i) {
        isThere[i] = frames[i] != nullptr;
        // The piece keeps its earlier picture, but cover hides it.
        if (!frames[i]) continue;
        m_pieces[i]->setFrame(frames[i]);
        m_pieces[i]->setAnchorPoint({0, 0});
        size[i] = frames[i]->getOriginalSize();
    }
    const float width = whole.width, height = whole.height;
    auto cover = [&](int piece, int one, int other, float left, float bottom, float right, float top) {
        // Both ends are cut to whole pixels, not the length, so that neighbours still meet: in a
        // width of 100.6 a corner of 20 covers 80 to 100, and the edge beside it also ends at 80.
        left = std::trunc(left), bottom = std::trunc(bottom);
        const Rect area(left, bottom, std::trunc(right) - left, std::trunc(top) - bottom);
        m_pieces[piece]->cover(area);
        // In a frame narrower than its two corners, the edge between them gets a negative width
        // and is hidden: with corners of 20 in a width of 30 it would run from 20 to 10.
        m_pieces[piece]->setVisible(isThere[piece] && isThere[one] && isThere[other] &&
                                    area.size.width >= 1 && area.size.height >= 1);
    };
    auto corner = [&](int piece, float x, float y) {
        cover(piece, piece, piece, x, y, x + size[piece].width, y + size[piece].height);
    };
    corner(0, 0, height - size[0].height);
    corner(2, width - size[2].width, height - size[2].height);
    corner(6, 0, 0);
    corner(8, width - size[8].width, 0);
    cover(1, 0, 2, size[0].width, height - size[1].height, width - size[2].width, height);
    cover(7, 6, 8, size[6].width, 0, width - size[8].width, size[7].height);
    cover(3, 0, 6, 0, size[6].height, size[3].width, height - size[0].height);
    cover(5, 2, 8, width - size[5].width, size[8].height, width, height - size[2].height);
    // With corners of 20 x 20 in 100 x 60, the middle covers 20 to 80 across and 20 to 40 upwards.
    cover(4, 0, 8, size[0].width, size[8].height, width - size[8].width, height - size[0].height);
}

void NinePieces::setGray(bool gray) {
    for (const auto& piece : m_pieces) piece->setGray(gray);
}

bool NinePieces::isGray() const {
    // setGray treats the pieces alike, so the first one answers for them.
    return m_pieces[0]->isGray();
}
