/*
 * Cuts the picture's triangles down to the share to be shown and gives what remains to the
 * renderer. draw turns the percentage into regions bounded by lines: a rectangle for a bar, one or
 * two wedges for a sweep. addRegion passes the picture's triangles to addTriangle, which clips
 * them and appends the result to m_vertices and m_triangles, both emptied at the start of a
 * drawing. ProgressFromTo merely sets the percentage as time goes on.
 */
#include "engine/progress_timer.h"

#include <algorithm>
#include <numbers>

namespace engine {

bool ProgressTimer::init() {
    setAnchorPoint({0.5f, 0.5f});
    setLookReachesProtected(true);
    return true;
}

bool ProgressTimer::init(Sprite* picture) {
    if (!ProgressTimer::init()) return false;
    setPicture(picture);
    return true;
}

// The picture is a hidden piece of the timer: so it stands where it must, but doesn't draw itself.
void ProgressTimer::setPicture(Sprite* picture) {
    if (picture == m_picture) return;
    // Must come before the assignment, which drops the timer's own reference to the old picture.
    if (m_picture) removeProtectedChild(m_picture);
    m_picture = picture;
    if (!picture) return;
    picture->setVisible(false);
    // With anchor and position at zero the picture's coordinates are the timer's own, so lines
    // computed from the timer's size fit the picture's corners.
    picture->setAnchorPoint({});
    picture->setPosition(Vec2());
    addProtectedChild(picture);
    setContentSize(picture->getContentSize());
}

void ProgressTimer::setContentSize(const Size& size) {
    Node::setContentSize(size);
    if (m_picture) m_picture->setContentSize(size);
}

void ProgressTimer::setPercentage(float percentage) {
    m_percentage = std::clamp(percentage, 0.f, 100.f);
}

void ProgressTimer::draw(Renderer& renderer) {
    if (!m_picture || !m_picture->getTexture() || !m_picture->getTexture()->hasPixels() || m_percentage <= 0)
        return;
    m_vertices.clear();
    m_triangles.clear();
    if (m_type == Type::bar) {
        addBar();
    } else {
        addSweep();
    }
    if (m_triangles.empty()) return;
    // The renderer takes the indices, which count from this timer's first vertex, and answers
    // where the vertices are to be written.
    std::copy(m_vertices.begin(), m_vertices.end(),
              renderer.addTriangles(m_picture->getMaterial(), m_vertices.size(), m_triangles.data(),
                                    m_triangles.size()));
}

void ProgressTimer::addBar() {
    const Size& whole = storedContentSize();
    float part = m_percentage / 100;
    // A rate of 1 follows the percentage fully. At 25 percent a width of 200 becomes 200 * (1 -
    // 0.75) = 50; with a rate of 0.5 it is 200 * (1 - 0.375) = 125.
    Size size{whole.width * (1 - m_barChangeRate.x * (1 - part)),
              whole.height * (1 - m_barChangeRate.y * (1 - part))};
    // The midpoint divides what is left over: with 150 of 200 hidden and a midpoint of 0.5, the
    // bar spans 75 to 125.
    Vec2 low((whole.width - size.width) * m_midpoint.x, (whole.height - size.height) * m_midpoint.y);
    Vec2 high(low.x + size.width, low.y + size.height);
    // Bottom, right, top and left side, directed counter-clockwise, so that the inside lies to the
    // left of each.
    addRegion(std::array<Line, 4>{{{low, {1, 0}}, {high, {0, 1}}, {high, {-1, 0}}, {low, {0, -1}}}});
}

// The sweep is drawn in pieces of half a turn at most, as each is the region between two lines through the
// midpoint.
void ProgressTimer::addSweep() {
    const Size& whole = storedContentSize();
    Vec2 middle(whole.width * m_midpoint.x, whole.height * m_midpoint.y);
    auto sweep = [&](float fromPart, float toPart) {
        // Part 0 points up and part 0.25 to the right, or to the left when reversed.
        auto direction = [&](float part) {
            float angle = part * 2 * std::numbers::pi_v<float>;
            return Vec2(m_reverse ? -std::sin(angle) : std::sin(angle), std::cos(angle));
        };
        // Clockwise, the wedge lies to the right of its first line and to the left of its last, so
        // the first is turned round. Reversed, it is the last that must turn.
        Line from{middle, direction(fromPart)}, to{middle, direction(toPart)};
        (m_reverse ? to : from).direction = -(m_reverse ? to : from).direction;
        addRegion(std::array{from, to});
    };
    float part = m_percentage / 100;
    // At 75 percent this gives one wedge from 0 to 0.5 and another from 0.5 to 0.75.
    sweep(0, std::min(part, 0.5f));
    if (part > 0.5f) sweep(0.5f, part);
}

void ProgressTimer::addRegion(Region region) {
    const Frame::SharedPolygon& mesh = m_picture->getPolygon();
    // Without a polygon the picture is its rectangle, split into two triangles. A polygon lists
    // its triangles as three indices each.
    if (!mesh) {
        Rect rect = m_picture->getPictureRect();
        Vec2 lowerLeft(rect.minX(), rect.minY()), lowerRight(rect.maxX(), rect.minY());
        Vec2 upperLeft(rect.minX(), rect.maxY()), upperRight(rect.maxX(), rect.maxY());
        addTriangle(region, {lowerLeft, lowerRight, upperLeft});
        addTriangle(region, {upperLeft, lowerRight, upperRight});
        return;
    }
    auto corner = [&](size_t i) { return m_picture->toContent(mesh->vertices[mesh->triangles[i]]); };
    for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3)
        addTriangle(region, {corner(i), corner(i + 1), corner(i + 2)});
}

// Adds what of a triangle lies in the region.
void ProgressTimer::addTriangle(Region region, const std::array<Vec2, 3>& corners) {
    std::array<Vec2, 3 + 4> shape{corners[0], corners[1], corners[2]}, cut;  // a line adds one corner
    size_t count = 3;
    // Clips one line at a time, as Sutherland and Hodgman do: the corners left by one line are the
    // input of the next. Once none are left, the remaining lines do nothing.
    for (const Line& line : region) {
        size_t left = 0;
        for (size_t i = 0; i < count; ++i) {
            const Vec2 &here = shape[i], &next = shape[(i + 1) % count];
            // Positive to the left of the line and zero on it. A corner exactly on the line is
            // kept but makes no crossing, so it isn't added twice.
            float side = line.direction.cross(here - line.from);
            float nextSide = line.direction.cross(next - line.from);
            if (side >= 0) cut[left++] = here;
            // The crossing lies where the side reaches zero: 3 here and -1 at the next corner put
            // it at 3 / (3 + 1) = 0.75 of the way.
            if ((side > 0 && nextSide < 0) || (side < 0 && nextSide > 0))
                cut[left++] = here.lerp(next, side / (side - nextSide));
        }
        std::swap(shape, cut);
        count = left;
    }
    if (count < 3) return;
    size_t first = m_vertices.size();
    for (size_t i = 0; i < count; ++i) m_vertices.push_back(m_picture->vertexAt(shape[i]));
    // A clipped triangle stays convex, so a fan from its first corner fills it: four corners give
    // 0, 1, 2 and 0, 2, 3.
    for (size_t i = 2; i < count; ++i) {
        for (size_t corner : {first, first + i - 1, first + i})
            m_triangles.push_back(static_cast<uint16_t>(corner));
    }
}

bool ProgressFromTo::init(float seconds, float from, float to) {
    m_from = from;
    m_to = to;
    return initWithDuration(seconds);
}

void ProgressFromTo::update(float progress) {
    auto* timer = dynamic_cast<ProgressTimer*>(getTarget());
    // The end value is set as it is, since the sum could miss it by a rounding error.
    if (timer) timer->setPercentage(progress == 1 ? m_to : m_from + (m_to - m_from) * progress);
}

}  // namespace engine
