/*
 * Draws a picture as a grid of four by four vertices, whose nine pieces stretch differently. Each
 * axis is cut on its own: Cuts pairs positions in the picture with positions in the content, then
 * shortens them to what trimming has left. updatePieces combines both axes into world-space
 * vertices and decides whether cutting is possible at all. If it isn't, draw falls back to the
 * plain sprite.
 */
#include "engine/sliced_sprite.h"

#include "engine/texture_cache.h"

namespace engine {

// Not in init, which may come again once the anchor is set.
SlicedSprite::SlicedSprite() {
    Node::setAnchorPoint({0.5f, 0.5f});
}

bool SlicedSprite::init(const std::string& file, const Rect& centre) {
    Texture* texture = TextureCache::getInstance().load(file);
    return texture && init(Frame::create(texture, Rect({}, texture->getSize())), centre);
}

bool SlicedSprite::init(Frame* frame, const Rect& centre) {
    if (!frame) return false;
    setFrame(frame);
    setCentre(centre);
    return true;
}

void SlicedSprite::setFrame(Frame* frame) {
    if (!frame) return;
    // Size and anchor are read first because Sprite::setFrame overwrites the size with the
    // picture's and may take over an anchor from the frame.
    Size size = storedContentSize();
    Vec2 anchor = getAnchorPoint();
    Sprite::setFrame(frame);
    setAnchorPoint(anchor);
    if (size != Size()) setContentSize(size);
    m_frameCentre = frame->getCentre();
}

void SlicedSprite::setCentre(const Rect& centre) {
    m_centre = centre;
    setVerticesDirty();
}

void SlicedSprite::setSliced(bool sliced) {
    m_sliced = sliced;
    setVerticesDirty();
}

// The three stretches along one side: where they begin and end in the picture, and in the content.
struct Cuts {
    Cuts(float length, float centreStart, float centreLength, float contentLength)
        : picture{0, centreStart, centreStart + centreLength, length} {
        // A picture of 30 cut at 10 and 20, in a content of 100, gives 0, 10, 90, 100. In a
        // content of 10 the two ends, 20 together, are halved and the centre vanishes: 0, 5, 5,
        // 10.
        float after = length - picture[2], fixed = centreStart + after;
        float scale =
            fixed > contentLength && fixed > 0 ? contentLength / fixed : 1;  // no room for the corners
        content = {0, centreStart * scale, contentLength - after * scale, contentLength};
    }

    // Leaves out what was trimmed away.
    void trim(float from, float to) {
        // The copy keeps the untrimmed cuts, which later rounds still need once earlier entries
        // are overwritten. Trimming the 30 above to 5..25 turns the content 0, 10, 90, 100 into 5,
        // 10, 90, 95.
        Cuts whole = *this;
        for (int i = 0; i < 4; ++i) {
            picture[i] = std::clamp(picture[i], from, to);
            int piece = 0;
            while (piece < 2 && picture[i] > whole.picture[piece + 1]) ++piece;
            // A stretch may have no length, for instance when the centre starts at 0; the check
            // below then avoids dividing by zero.
            float length = whole.picture[piece + 1] - whole.picture[piece];
            float part = length > 0 ? (picture[i] - whole.picture[piece]) / length : 0;
            content[i] = std::lerp(whole.content[piece], whole.content[piece + 1], part);
        }
    }

    std::array<float, 4> picture, content;
};

void SlicedSprite::updatePieces() {
    const Size &picture = getUntrimmedSize(), &content = storedContentSize();
    // An empty rectangle means "not given": first the caller's centre, then the frame's, then the
    // middle third.
    Rect centre = m_centre != Rect() ? m_centre : m_frameCentre;
    if (centre == Rect())
        centre = {picture.width / 3, picture.height / 3, picture.width / 3, picture.height / 3};
    m_cut = m_sliced && centre.minX() >= 0 && centre.minY() >= 0 && centre.maxX() <= picture.width &&
            centre.maxY() <= picture.height;
    if (!m_cut) return;
    Cuts columns(picture.width, centre.minX(), centre.size.width, content.width);
    // Rows count from below while the centre counts from above: in a height of 30, a centre from 4
    // to 14 starts at row position 16.
    Cuts rows(picture.height, picture.height - centre.maxY(), centre.size.height, content.height);
    Rect trimmed = getTrimmedRect();
    columns.trim(trimmed.minX(), trimmed.maxX());
    rows.trim(trimmed.minY(), trimmed.maxY());
    const Transform& world = getWorldTransform();
    Color4 color = getVertexColor();
    for (int i = 0; i < 16; ++i) {
        int column = i % 4, row = i / 4;
        Vec2 place(columns.content[column], rows.content[row]);
        // Only the place is mirrored, while the texture position stays with its column, so a
        // flipped sprite also swaps its unequal borders.
        if (isFlippedX()) place.x = content.width - place.x;
        if (isFlippedY()) place.y = content.height - place.y;
        place = world.apply(place);
        Vec2 inTexture = toTexture({columns.picture[column], rows.picture[row]});
        m_vertices[i] = {place.x, place.y, 0, color, inTexture.x, inTexture.y};
    }
}

void SlicedSprite::draw(Renderer& renderer) {
    if (!getTexture() || !getTexture()->hasPixels()) return Sprite::draw(renderer);
    Changes changes = takeChanges();
    // The vertices hold world positions, so any change, not just one of the picture, calls for new
    // ones. m_cut is then valid for the test below.
    if (changes != unchanged) updatePieces();
    if (!m_cut) {
        if (changes != unchanged) setVerticesDirty();  // takeChanges has hidden them from Sprite::draw
        Sprite::draw(renderer);
        return;
    }
    static const std::array<uint16_t, 54> triangles = [] {
        std::array<uint16_t, 54> indices{};
        size_t next = 0;
        for (uint16_t piece = 0; piece < 9; ++piece) {
            // The lower left vertex of a piece in the grid of four columns: piece 4, the centre,
            // starts at 5 and uses 5, 6, 9 and 9, 6, 10.
            uint16_t corner = static_cast<uint16_t>(piece / 3 * 4 + piece % 3);
            for (int offset : {0, 1, 4, 4, 1, 5}) indices[next++] = static_cast<uint16_t>(corner + offset);
        }
        return indices;
    }();
    std::copy(m_vertices.begin(), m_vertices.end(),
              renderer.addTriangles(m_material, m_vertices.size(), triangles.data(), triangles.size()));
}

}  // namespace engine
