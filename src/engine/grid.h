// Pictures that waver: the children of a grid node are drawn off screen and shown through a grid whose
// vertices can be moved.
#pragma once

#include <vector>

#include "engine/action.h"
#include "engine/canvas.h"

namespace engine {

class GridNode : public Node {
public:
    static GridNode* create() { return make<GridNode>(); }
    bool init() override;

    // The part of the screen that the grid covers: the window until it is set.
    void setArea(const Rect& area);
    const Rect& getArea() const { return m_area; }

    // Shows the children through so many cells; without any, or with more than 65,536 vertices, they are
    // drawn as they are.
    void setGrid(int columns, int rows);
    int getColumns() const { return m_columns; }
    int getRows() const { return m_rows; }

    // Vertices, from 0 to the number of columns and rows, from the lower left corner. Their places are those
    // of the screen; a greater z is nearer to the eye. Outside the grid there are none: reading gives 0.
    Vec3 getOriginalVertex(int column, int row) const;
    Vec3 getVertex(int column, int row) const;
    void setVertex(int column, int row, const Vec3& place);

    void onExit() override;
    void visit(Renderer& renderer) override;

private:
    bool hasVertex(int column, int row) const;
    void drawGrid(Renderer& renderer);

    Rect m_area;
    int m_columns = 0, m_rows = 0;
    std::vector<Vec3> m_vertices;  // row by row
    std::vector<uint16_t> m_triangles;
    Ref<Canvas> m_canvas;  // as large as the screen, so it is kept for the next grid
};

// Moves the vertices of the grid node it runs on. The node has a grid while it runs.
class GridAction : public IntervalAction {
public:
    bool initWithDuration(float seconds, int columns, int rows);
    int getColumns() const { return m_columns; }
    int getRows() const { return m_rows; }

    void startWithTarget(Node* target) override;
    void stop() override;

protected:
    // Null for a target that is none.
    GridNode* getGrid() const { return m_grid; }

private:
    int m_columns = 0, m_rows = 0;
    GridNode* m_grid = nullptr;
};

}  // namespace engine
