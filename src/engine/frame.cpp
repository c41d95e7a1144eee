#include "engine/frame.h"

#include <algorithm>

namespace engine {

bool Polygon::contains(const Vec2& point) const {
    for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vec2& a = vertices[triangles[i]];
        const Vec2& b = vertices[triangles[i + 1]];
        const Vec2& c = vertices[triangles[i + 2]];
        // On the same side of all three edges, whichever way round they run.
        float ab = (b - a).cross(point - a), bc = (c - b).cross(point - b), ca = (a - c).cross(point - c);
        if ((ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0)) return true;
    }
    return false;
}

Polygon Polygon::create(const Size& originalSize, const std::vector<int>& vertices,
                        const std::vector<int>& textureCoordinates, const std::vector<int>& triangles) {
    size_t count = vertices.size() / 2;
    bool known = std::all_of(triangles.begin(), triangles.end(),
                             [count](int index) { return index >= 0 && size_t(index) < count; });
    if (!known || count > 65536 || textureCoordinates.size() != vertices.size() ||
        triangles.size() % 3 != 0 || triangles.empty())
        return {};
    Polygon polygon;
    for (size_t i = 0; i < count; ++i) {
        Vec2 vertex(vertices[2 * i], originalSize.height - vertices[2 * i + 1]);
        polygon.rect = i == 0 ? Rect(vertex, {}) : polygon.rect.merged(Rect(vertex, {}));
        polygon.vertices.push_back(vertex);
        polygon.textureCoordinates.emplace_back(textureCoordinates[2 * i], textureCoordinates[2 * i + 1]);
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
        for (float number : entry[key].getNumbers())
            row.push_back(static_cast<int>(std::clamp(number, -1e6f, 1e6f)));
        return row;
    };
    switch (format) {
        case 0: {
            Size size{entry["width"].getFloat(), entry["height"].getFloat()};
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
    frame->m_polygon = m_polygon;
    frame->m_anchor = m_anchor;
    frame->m_centre = m_centre;
    return frame;
}

Frame* Frame::cut(const Rect& part) const {
    return withPart(part, part);
}

Frame* Frame::mask(const Rect& part) const {
    return withPart(part, Rect({}, m_originalSize));
}

// All in pixels from the upper left corner of the untrimmed picture.
Frame* Frame::withPart(const Rect& part, const Rect& whole) const {
    Rect trimmed((m_originalSize.width - m_rect.size.width) / 2 + m_offset.x,
                 (m_originalSize.height - m_rect.size.height) / 2 - m_offset.y, m_rect.size.width,
                 m_rect.size.height);
    Rect shown = trimmed.intersection(part);
    Vec2 in = shown.origin - trimmed.origin;
    if (m_rotated) in = Vec2(m_rect.size.height - in.y - shown.size.height, in.x);
    Vec2 offset(shown.midX() - whole.midX(), whole.midY() - shown.midY());
    return create(m_texture, Rect(m_rect.origin + in, shown.size), m_rotated, offset, whole.size);
}

}  // namespace engine
