/*
 * Draws a frame of variable size from nine pictures: the corners keep their size, while the edges
 * and the middle are filled with repeated tiles instead of being stretched. loadPIR and loadPIR2
 * work out the picture names and ask for the atlases; when a load reports back, updateSize looks
 * the pictures up in the shared frame cache and lays out the pieces again. setSizeEx ends in the
 * same layout, so size and pictures may come in either order. Pieces, names and sizes share one
 * numbering: 0 to 2 along the top, 3 to 5 across the middle, 6 to 8 along the bottom.
 */
#include "widgets/qx_lua_scale9_sprite.h"

#include "base/pictures.h"
#include "engine/frame_cache.h"

using engine::Rect;
using engine::Size;
using engine::Vec2;

// One picture, repeated over its content size from the lower left corner.
class QXLuaScale9Sprite::Tiles : public engine::Sprite {
public:
    static Tiles* create() { return engine::make<Tiles>(); }

    void cover(const Rect& area) {
        setPosition(area.origin);
        setContentSize(area.size);
    }

    void draw(engine::Renderer& renderer) override {
        const Size tile = getUntrimmedSize(), area = storedContentSize();
        // The tile's size is the step of both loops, so a side of 0 would never let them end.
        if (!getTexture() || !getTexture()->hasPixels() || tile.width < 1 || tile.height < 1) return;
        for (float y = 0; y < area.height; y += tile.height) {
            for (float x = 0; x < area.width; x += tile.width) {
                // The last tile of a row or column is cut to what is left: over a width of 100,
                // tiles of 64 are drawn 64 and 36 wide.
                const float width = std::min(tile.width, area.width - x);
                const float height = std::min(tile.height, area.height - y);
                // Of a cut one the upper left part shows.
                const Rect part = Rect(0, tile.height - height, width, height).intersection(getTrimmedRect());
                // The offset takes back the height at which the cut part starts within the tile.
                // With tiles of 64 and an area 100 high, the second row has y 64 and shows the
                // part from 28 to 64; the offset of 36 brings it to 64 up to 100.
                addTile(renderer, part, Vec2(x, y - (tile.height - height)));
            }
        }
    }

private:
    // The part is given in the picture's own coordinates. The offset moves only the place on the
    // screen, while the texture is read at the unmoved point.
    void addTile(engine::Renderer& renderer, const Rect& part, const Vec2& offset) const {
        const engine::Color4 color = getVertexColor();
        engine::Vertex* vertex = renderer.addQuad(m_material);
        for (float y : {part.minY(), part.maxY()}) {
            for (float x : {part.minX(), part.maxX()}) {
                const Vec2 place = getWorldTransform().apply(Vec2(x, y) + offset),
                           inTexture = toTexture({x, y});
                *vertex++ = {place.x, place.y, 0, color, inTexture.x, inTexture.y};
            }
        }
    }
};

QXLuaScale9Sprite::QXLuaScale9Sprite() : WidgetTouches(this, this, 49) {}

bool QXLuaScale9Sprite::init() {
    // This hands out the member's address, so a reader sees the size stored last, but only as long
    // as the sprite lives.
    setUserData(&m_preferredSize);
    setLookReachesProtected(true);
    // The nine pieces are made once and stay; updateSize only changes their frames, places and
    // visibility. The even numbers except 4 are the corners 0, 2, 6 and 8.
    for (size_t i = 0; i < m_pieces.size(); ++i) {
        m_pieces[i] = Tiles::create();
        m_pieces[i]->setAnchorPoint({0, 0});
        addProtectedChild(m_pieces[i], i % 2 == 0 && i != 4 ? 2 : 1);  // corners above the rest
    }
    return true;
}

void QXLuaScale9Sprite::loadPIR(const std::string& id) {
    // An id that is too short leaves the present look as it is.
    if (id.size() < 6) return;
    std::array<std::string, 9> ids;
    ids.fill(id);
    loadPIR2(ids);
}

void QXLuaScale9Sprite::loadPIR2(std::array<std::string, 9> ids) {
    for (std::string& id : ids) {
        if (id.empty() || id == "0") id = "6000100064";
    }
    if (ids[0].size() < 6) return;
    m_name = ids[0];
    // The names have to be complete before the loads below start, because their callback runs
    // updateSize, which searches by them.
    for (int i = 0; i < 9; ++i) m_pictures[i] = getZPKImageName(ids[i], i) + ".png";

    auto before = std::exchange(m_atlases, {});  // what stays in use isn't given back in between
    for (int i = 0; i < 9; ++i) {
        // Ids with the same first five characters share an atlas, which is loaded once. Nine equal
        // ids therefore lead to a single load.
        const bool isAsked = std::any_of(ids.begin(), ids.begin() + i, [&](const std::string& other) {
            return other.substr(0, 5) == ids[i].substr(0, 5);
        });
        if (isAsked) continue;
        m_atlases.push_back(std::make_unique<AtlasPicture>());
        m_atlases.back()->load(ids[i], [this](bool) { updateSize(); });
    }
}

void QXLuaScale9Sprite::setSizeEx(const Size& size) {
    PriSetSize(size);
    // updateSize reads the content size, so it has to be set first.
    setContentSize(size);
    updateSize();
}

// Only remembers the size; the pieces stay where they are.
void QXLuaScale9Sprite::PriSetSize(const Size& size) {
    m_preferredSize = size;
}

// A missing piece leaves out the edges that need it, and the middle.
void QXLuaScale9Sprite::updateSize() {
    std::array<Size, 9> size;
    std::array<bool, 9> isThere;
    for (int i = 0; i < 9; ++i) {
        engine::Frame* frame = engine::FrameCache::getInstance().find(m_pictures[i]);
        isThere[i] = frame != nullptr;
        if (!frame) continue;
        m_pieces[i]->setFrame(frame);
        m_pieces[i]->setAnchorPoint({0, 0});
        size[i] = frame->getOriginalSize();
    }
    const float width = getContentSize().width, height = getContentSize().height;
    // Lays out one piece and shows it only if it, the two others named and an area of at least 1 x
    // 1 are there. The edges are cut to whole numbers, not the widths, so two pieces that share an
    // edge get the same number for it and meet without a gap.
    auto cover = [&](int piece, int one, int other, float left, float bottom, float right, float top) {
        left = std::trunc(left), bottom = std::trunc(bottom);
        const Rect area(left, bottom, std::trunc(right) - left, std::trunc(top) - bottom);
        m_pieces[piece]->cover(area);
        m_pieces[piece]->setVisible(isThere[piece] && isThere[one] && isThere[other] &&
                                    area.size.width >= 1 && area.size.height >= 1);
    };
    // A corner names itself as both of the others, so it depends on no other piece.
    auto corner = [&](int piece, float x, float y) {
        cover(piece, piece, piece, x, y, x + size[piece].width, y + size[piece].height);
    };
    corner(0, 0, height - size[0].height);
    corner(2, width - size[2].width, height - size[2].height);
    corner(6, 0, 0);
    corner(8, width - size[8].width, 0);
    // With corners 20 and 30 wide, a frame of 100 gets a top edge from 20 to 70. In a frame of 40
    // it would run from 20 to 10, and the negative width hides it.
    cover(1, 0, 2, size[0].width, height - size[1].height, width - size[2].width, height);
    cover(7, 6, 8, size[6].width, 0, width - size[8].width, size[7].height);
    cover(3, 0, 6, 0, size[6].height, size[3].width, height - size[0].height);
    cover(5, 2, 8, width - size[5].width, size[8].height, width, height - size[2].height);
    cover(4, 0, 8, size[0].width, size[8].height, width - size[8].width, height - size[0].height);
}

void QXLuaScale9Sprite::SetGray(bool gray) {
    for (const auto& piece : m_pieces) piece->setGray(gray);
}

bool QXLuaScale9Sprite::IsGray() const {
    // SetGray treats all nine alike, so the first one speaks for them.
    return m_pieces[0]->isGray();
}
