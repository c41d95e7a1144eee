/*
 * Describes a picture as part of a texture, perhaps trimmed, turned or outlined by triangles, and
 * derives smaller pictures from it. `init` brings four formats of atlas entries into the same
 * fields. `cut` and `mask` both go through `withPart`, which moves the rectangle within the
 * texture and has `Polygon::cut` clip the triangles. Two directions meet here: rectangles count
 * down from the upper left corner, polygon vertices up from the lower left one.
 */
#include "engine/frame.h"

#include <algorithm>

namespace engine {

bool Polygon::contains(const Vec2& point) const {
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        if (triangleContains(vertices[triangles[i]], vertices[triangles[i + 1]], vertices[triangles[i + 2]],
                             point))
            return true;
    }
    return false;
}

namespace {

struct MeshCorner {
    Vec2 place, inTexture;
};

// What is left of a convex outline on the side of a line to which `inward` points.
std::vector<MeshCorner> cutOff(const std::vector<MeshCorner>& outline, const Vec2& onLine,
                               const Vec2& inward) {
    std::vector<MeshCorner> left;
    for (size_t i = 0; i < outline.size(); ++i) {
        const MeshCorner &from = outline[i], &to = outline[(i + 1) % outline.size()];
        // Positive is inside, zero on the line. A corner on the line is kept, and its product of
        // zero adds no second one.
        const float fromSide = (from.place - onLine).dot(inward), toSide = (to.place - onLine).dot(inward);
        if (fromSide >= 0) left.push_back(from);
        if (fromSide * toSide >= 0) continue;
        // The signs differ here, so the divisor isn't zero. With sides of 3 and -1 the crossing
        // lies 3/4 of the way along, in the texture as in the picture.
        const float part = fromSide / (fromSide - toSide);
        left.push_back({from.place + (to.place - from.place) * part,
                        from.inTexture + (to.inTexture - from.inTexture) * part});
    }
    return left;
}

}  // namespace

Polygon Polygon::cut(const Rect& part, const Vec2& newOrigin) const {
    constexpr size_t mostVertices = 65536;
    const Vec2 far(part.maxX(), part.maxY());
    Polygon piece;
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        std::vector<MeshCorner> outline;
        for (size_t corner = i; corner < i + 3; ++corner)
            outline.push_back({vertices[triangles[corner]], textureCoordinates[triangles[corner]]});
        // One cut for each side of `part`. Each adds at most one corner to a convex outline, so a
        // triangle ends with no more than 7.
        outline = cutOff(cutOff(outline, part.origin, {1, 0}), part.origin, {0, 1});
        outline = cutOff(cutOff(outline, far, {-1, 0}), far, {0, -1});
        const size_t first = piece.vertices.size();
        // With fewer than 3 corners nothing is left to show. The limit keeps each index within the
        // 16 bits that `triangles` holds.
        if (outline.size() < 3 || first + outline.size() > mostVertices) continue;
        for (const MeshCorner& corner : outline) piece.addVertex(corner.place - newOrigin, corner.inTexture);
        // A fan around the first corner, which a convex outline allows: 5 corners give 3
        // triangles.
        for (size_t next = first + 2; next < piece.vertices.size(); ++next) {
            for (size_t corner : {first, next - 1, next})
                piece.triangles.push_back(static_cast<uint16_t>(corner));
        }
    }
    return piece;
}

void Polygon::addVertex(const Vec2& vertex, const Vec2& inTexture) {
    // The first vertex starts the rectangle, since merging with the default one could draw in the
    // origin.
    rect = vertices.empty() ? Rect(vertex, {}) : rect.merged(Rect(vertex, {}));
    vertices.push_back(vertex);
    textureCoordinates.push_back(inTexture);
}

Polygon Polygon::create(const Size& originalSize, const std::vector<int>& vertices,
                        const std::vector<int>& textureCoordinates, const std::vector<int>& triangles) {
    size_t count = vertices.size() / 2;
    bool known = std::all_of(triangles.begin(), triangles.end(),
                             [count](int index) { return index >= 0 && size_t(index) < count; });
    // One bad value refuses the whole mesh, as `contains` and `cut` use the indices unchecked.
    // `setPolygon` turns the empty result into no polygon.
    if (!known || count > 65536 || textureCoordinates.size() != vertices.size() ||
        triangles.size() % 3 != 0 || triangles.empty())
        return {};
    Polygon polygon;
    for (size_t i = 0; i < count; ++i) {
        // The input counts y from the top, the polygon from the bottom: with a height of 100, 30
        // becomes 70.
        polygon.addVertex(Vec2(vertices[2 * i], originalSize.height - vertices[2 * i + 1]),
                          Vec2(textureCoordinates[2 * i], textureCoordinates[2 * i + 1]));
    }
    polygon.triangles.assign(triangles.begin(), triangles.end());
    return polygon;
}

bool Frame::init(Texture* texture, const Rect& rect) {
    return init(texture, rect, false, {}, rect.size);
}

bool Frame::init(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset,
                 const Size& originalSize) {
    m_texture = texture;
    m_rect = rect;
    m_rotated = rotated;
    m_offset = offset;
    m_originalSize = originalSize;
    return true;
}

bool Frame::init(Texture* texture, const PropertyList& entry, int format) {
    auto numbers = [&entry](const char* key) {
        std::vector<int> row;
        // Converting a float beyond the range of int is undefined, hence the clamp.
        for (float number : entry[key].getNumbers())
            row.push_back(static_cast<int>(std::clamp(number, -1e6f, 1e6f)));
        return row;
    };
    switch (format) {
        case 0: {
            Size size{entry["width"].getFloat(), entry["height"].getFloat()};
            // The sign is dropped. A zero original size stands for an untrimmed picture, whose own
            // size is taken, as in the other formats.
            Size original{std::abs(entry["originalWidth"].getFloat()),
                          std::abs(entry["originalHeight"].getFloat())};
            Vec2 offset(entry["offsetX"].getFloat(), entry["offsetY"].getFloat());
            Vec2 corner(entry["x"].getFloat(), entry["y"].getFloat());
            init(texture, Rect(corner, size), false, offset, original == Size() ? size : original);
            break;
        }
        case 1:
        case 2: {
            Rect rect = entry["frame"].getRect();
            Size original = entry["sourceSize"].getSize();
            // The key for turned pictures counts in format 2 only.
            init(texture, rect, format == 2 && entry["rotated"].getBool(), entry["offset"].getPoint(),
                 original == Size() ? rect.size : original);
            break;
        }
        case 3: {
            Rect rect(entry["textureRect"].getRect().origin, entry["spriteSize"].getSize());
            Size original = entry["spriteSourceSize"].getSize();
            init(texture, rect, entry["textureRotated"].getBool(), entry["spriteOffset"].getPoint(),
                 original == Size() ? rect.size : original);
            if (entry.has("vertices"))
                setPolygon(Polygon::create(m_originalSize, numbers("vertices"), numbers("verticesUV"),
                                           numbers("triangles")));
            if (entry.has("anchor")) m_anchor = entry["anchor"].getPoint();
            break;
        }
        default:
            return false;
    }
    return m_originalSize != Size();
}

void Frame::setPolygon(Polygon polygon) {
    m_polygon = polygon.isEmpty() ? nullptr : std::make_shared<const Polygon>(std::move(polygon));
}

Frame* Frame::clone() const {
    Frame* frame = create(m_texture, m_rect, m_rotated, m_offset, m_originalSize);
    // The polygon is shared, not copied, which works because it is const.
    frame->m_polygon = m_polygon;
    frame->m_anchor = m_anchor;
    frame->m_centre = m_centre;
    return frame;
}

Frame* Frame::cut(const Rect& part) const {
    return withPart(part, part);
}

Frame* Frame::mask(const Rect& part) const {
    // Keeps the original size, so what still shows stays where it was.
    return withPart(part, Rect({}, m_originalSize));
}

// All in pixels from the upper left corner of the untrimmed picture.
Frame* Frame::withPart(const Rect& part, const Rect& whole) const {
    // The offset leads from the middle of the untrimmed picture to that of the trimmed one, with y
    // up. A picture of 100 by 80, trimmed to 60 by 40 with offset (5, 10), begins at (20 + 5, 20 -
    // 10) = (25, 10).
    Rect trimmed((m_originalSize.width - m_rect.size.width) / 2 + m_offset.x,
                 (m_originalSize.height - m_rect.size.height) / 2 - m_offset.y, m_rect.size.width,
                 m_rect.size.height);
    Rect shown = trimmed.intersection(part);
    Vec2 in = shown.origin - trimmed.origin;
    // The size is that of the upright picture, which lies a quarter turn clockwise in the texture.
    // In 60 by 40, a part of 20 by 15 at (10, 5) is found at (40 - 5 - 15, 10) = (20, 10).
    if (m_rotated) in = Vec2(m_rect.size.height - in.y - shown.size.height, in.x);
    Vec2 offset(shown.midX() - whole.midX(), whole.midY() - shown.midY());
    Frame* frame = create(m_texture, Rect(m_rect.origin + in, shown.size), m_rotated, offset, whole.size);
    if (!m_polygon) return frame;

    // In a tightly packed atlas the rectangle holds the neighbours too; only the polygon is this picture's.
    auto fromBelow = [this](const Rect& rect) {
        return Vec2(rect.minX(), m_originalSize.height - rect.maxY());
    };
    frame->setPolygon(m_polygon->cut({fromBelow(part), part.size}, fromBelow(whole)));
    // No triangle reaches into the part, so the rectangle is emptied; otherwise it would show the
    // neighbours.
    if (!frame->m_polygon) frame->m_rect.size = {};
    return frame;
}

}  // namespace engine
