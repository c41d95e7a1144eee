/*
 * Draws the children of a node into a canvas and spreads that picture over triangles whose corners
 * can be moved. setGrid lays out the vertices, setVertex moves them, and at each visit with a grid
 * the canvas is filled again and drawGrid projects the vertices as they stand. An empty m_vertices
 * is the sign that there is no grid: visit and hasVertex go by it, not by the counts. GridAction
 * sets up the grid at its start and takes it away in stop.
 */
#include "engine/grid.h"

#include "engine/view.h"

namespace engine {

bool GridNode::init() {
    m_area = Rect({}, View::getInstance().getWindowSize());
    return true;
}

// Lays the grid out anew, so vertices moved by setVertex return to their original places.
void GridNode::setArea(const Rect& area) {
    m_area = area;
    setGrid(m_columns, m_rows);
}

void GridNode::setGrid(int columns, int rows) {
    m_columns = std::max(0, columns);
    m_rows = std::max(0, rows);
    m_vertices.clear();
    m_triangles.clear();
    constexpr int64_t mostVertices = 65536;  // as many as the triangles can name
    // The counts are kept even when no vertices are made. 255 by 255 cells just fit: 256 * 256 =
    // 65,536 vertices, the last with index 65,535.
    if (m_columns == 0 || m_rows == 0 || (m_columns + int64_t(1)) * (m_rows + 1) > mostVertices) return;
    for (int row = 0; row <= m_rows; ++row) {
        for (int column = 0; column <= m_columns; ++column) {
            const int corner = static_cast<int>(m_vertices.size()), above = corner + m_columns + 1;
            m_vertices.push_back(getOriginalVertex(column, row));
            if (column == m_columns || row == m_rows) continue;
            // Two triangles for the cell to the upper right of this vertex. With 2 columns the
            // first cell has corner 0 and above 3, which gives 0, 1, 3 and 3, 1, 4.
            for (int index : {corner, corner + 1, above, above, corner + 1, above + 1})
                m_triangles.push_back(static_cast<uint16_t>(index));
        }
    }
}

bool GridNode::hasVertex(int column, int row) const {
    return !m_vertices.empty() && column >= 0 && column <= m_columns && row >= 0 && row <= m_rows;
}

Vec3 GridNode::getOriginalVertex(int column, int row) const {
    if (m_columns == 0 || m_rows == 0) return {};
    return {m_area.minX() + m_area.size.width * column / m_columns,
            m_area.minY() + m_area.size.height * row / m_rows, 0};
}

Vec3 GridNode::getVertex(int column, int row) const {
    return hasVertex(column, row) ? m_vertices[row * (m_columns + 1) + column] : Vec3();
}

void GridNode::setVertex(int column, int row, const Vec3& place) {
    if (hasVertex(column, row)) m_vertices[row * (m_columns + 1) + column] = place;
}

void GridNode::onExit() {
    m_canvas = nullptr;
    Node::onExit();
}

void GridNode::visit(Renderer& renderer) {
    if (m_vertices.empty() || !isVisible()) return Node::visit(renderer);
    float scale = View::getInstance().getPixelsPerUnit();
    int width = static_cast<int>(std::lround(m_area.size.width * scale)),
        height = static_cast<int>(std::lround(m_area.size.height * scale));
    if (!m_canvas || m_canvas->getWidth() != width || m_canvas->getHeight() != height)
        m_canvas = Canvas::create(width, height);
    if (!m_canvas) return;
    m_canvas->begin(m_area);
    renderer.clear({0, 0, 0, 0});  // not before: a phone's chip would write it out and read it back
    Node::visit(renderer);
    m_canvas->end();
    renderer.setGlobalOrder(getGlobalOrder());
    drawGrid(renderer);
}

void GridNode::drawGrid(Renderer& renderer) {
    // The eye looks at the middle of the area from as far away as the area is high.
    Vec2 middle(m_area.midX(), m_area.midY());
    float distance = m_area.size.height;
    Material material;
    material.texture = m_canvas->getTexture();
    Vertex* vertex =
        renderer.addTriangles(material, m_vertices.size(), m_triangles.data(), m_triangles.size());
    // In the same order as setGrid, for the triangles name the vertices by their position in it.
    for (int row = 0; row <= m_rows; ++row) {
        for (int column = 0; column <= m_columns; ++column) {
            const Vec3& place = m_vertices[row * (m_columns + 1) + column];
            // With a height of 600, z = 300 gives 600 / 300 = 2, twice as far from the middle. The
            // floor of 1 keeps the divisor positive for vertices at the eye or behind it.
            float nearer = place.z == 0 ? 1 : distance / std::max(distance - place.z, 1.f);
            Vec2 seen = middle + (Vec2(place.x, place.y) - middle) * nearer;
            *vertex++ = {seen.x, seen.y, 0, {}, float(column) / m_columns, 1 - float(row) / m_rows};
        }
    }
}

bool GridAction::initWithDuration(float seconds, int columns, int rows) {
    m_columns = columns;
    m_rows = rows;
    return IntervalAction::initWithDuration(seconds);
}

void GridAction::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    m_grid = dynamic_cast<GridNode*>(target);
    if (m_grid) m_grid->setGrid(m_columns, m_rows);
}

void GridAction::stop() {
    // Without cells there are no vertices, so the next visit draws the children directly.
    if (m_grid) m_grid->setGrid(0, 0);
    m_grid = nullptr;
    IntervalAction::stop();
}

}  // namespace engine
