/*
 * Finds ways over the map's cells with an A* search on top of a binary heap. route clips the
 * window to the map and builds a Search, whose run pops the cheapest cell, closes it and visits
 * its neighbours until the end comes up, the limit is passed or the heap is empty. tracePath then
 * walks back by the step stored in each mark. The marks, costs and heap belong to the PathFinder
 * and are reused, so two searches must not overlap on one finder.
 */
#include "map/path_finder.h"

#include <cstring>

#include "map/map_file.h"

// The open list.

void OpenZVMapPointBinaryHeap::enlargeSize(size_t cells) {
    if (cells <= m_capacity) return;
    m_places = std::make_unique_for_overwrite<uint32_t[]>(cells);
    m_capacity = cells;
    for (size_t place = 0; place < m_entries.size(); ++place) put(place, m_entries[place]);
}

// Entries are moved only through here, so that m_places keeps telling where each cell is; update
// relies on it.
void OpenZVMapPointBinaryHeap::put(size_t place, Entry entry) {
    m_entries[place] = entry;
    m_places[entry.cell] = static_cast<uint32_t>(place);
}

void OpenZVMapPointBinaryHeap::siftUp(size_t place, Entry entry) {
    // Equal keys move down too, which is how the newest rises. The parent of place 5 is (5 - 1) /
    // 2 = 2.
    while (place > 0 && m_entries[(place - 1) / 2].key >= entry.key) {
        put(place, m_entries[(place - 1) / 2]);
        place = (place - 1) / 2;
    }
    put(place, entry);
}

void OpenZVMapPointBinaryHeap::push(int cell, int key) {
    m_entries.emplace_back();
    siftUp(m_entries.size() - 1, {cell, key});
}

void OpenZVMapPointBinaryHeap::update(int cell, int lowerKey) {
    siftUp(m_places[cell], {cell, lowerKey});
}

int OpenZVMapPointBinaryHeap::pop() {
    if (m_entries.empty()) return -1;
    const int top = m_entries.front().cell;
    const Entry last = m_entries.back();
    m_entries.pop_back();
    const size_t count = m_entries.size();
    if (count == 0) return top;
    size_t place = 0;
    for (size_t child = 1; child < count; child = 2 * place + 1) {
        if (child + 1 < count && m_entries[child + 1].key < m_entries[child].key) ++child;
        if (m_entries[child].key >= last.key) break;
        put(place, m_entries[child]);
        place = child;
    }
    put(place, last);
    return top;
}

// One search. It works on a copy of the window's cells with a rim of walls around, so that no step has to
// test for an edge. The rim is two cells wide because the start may lie in it.
class PathFinder::Search {
public:
    Search(PathFinder& finder, const ZVMapRect& window, const Blocks& blocks, const ZVMapPoint& end)
        : m_finder(finder),
          m_corner(window.x1 - rim, window.y1 - rim),
          m_width(window.x2 - window.x1 + 1 + 2 * rim),
          m_end(end - m_corner) {
        // For a window of ten columns from 0 the width is 14, and cell (0, 0) gets the index 2 + 2
        // * 14 = 30.
        const size_t count = static_cast<size_t>(m_width) * (window.y2 - window.y1 + 1 + 2 * rim);
        // The capacity of the marks stands for the length of the costs too, so it is compared
        // before reserve changes it.
        if (count > finder.m_marks.capacity()) finder.m_costs = std::make_unique_for_overwrite<int[]>(count);
        finder.m_marks.clear();
        finder.m_marks.reserve(count);
        finder.m_marks.resize(count, wall);
        finder.m_open.clear();
        finder.m_open.enlargeSize(count);
        m_marks = finder.m_marks.data();
        m_costs = finder.m_costs.get();

        const ZMPAreaZone& zone = *finder.m_zone;
        for (int y = window.y1; y <= window.y2; ++y) {
            std::memcpy(&m_marks[indexOf({window.x1, y})], &zone.cells[zone.numberOf({window.x1, y})],
                        m_width - 2 * rim);
        }
        for (int key : blocks) {
            const ZVMapPoint cell(key >> 16, key & 0xFFFF);
            if (window.PointInRect(cell)) m_marks[indexOf(cell)] |= wall;
        }
        // Comes after the blocks, so that the end can be entered even when it is one of them. With
        // the end outside the window m_endIndex stays -1 and no cell matches it.
        if (window.PointInRect(end)) m_marks[m_endIndex = indexOf(end)] &= ~wall;
    }

    bool run(const ZVMapPoint& start, int limit, std::vector<ZVMapPoint>& path) {
        const int startIndex = indexOf(start);
        m_costs[startIndex] = 0;
        // The start is pushed without a look at its mark, so a walker can leave a blocked cell.
        m_finder.m_open.push(startIndex, 0);
        while (!m_finder.m_open.isEmpty()) {
            const int best = m_finder.m_open.pop();
            // With a limit of 3 the bound is 30: two diagonal steps cost 28 and pass, three cost
            // 42 and end the search. The product is taken in 64 bits so that a big limit can't
            // overflow.
            const bool tooFar = m_costs[best] > int64_t(straightCost) * limit;
            if (tooFar || best == m_endIndex) {
                tracePath(startIndex, best, path);
                return !tooFar;
            }
            m_marks[best] |= closed;
            visitNeighbours(best);
        }
        return true;
    }

private:
    static constexpr int rim = 2, straightCost = 10, diagonalCost = 14;
    // The low bits of a mark are the ground's flags, the high ones the step by which the cell was reached.
    static constexpr uint8_t wall = ZMPAreaZone::block, open = 8, closed = 16;
    // Three bits remain for the eight steps: an open cell reached by step 3 is marked 8 + 96 =
    // 104.
    static constexpr int stepShift = 5;
    // Their order decides between ways of equal length. The odd ones are diagonal.
    static constexpr ZVMapPoint steps[] = {{0, -1}, {1, -1}, {1, 0},  {1, 1},
                                           {0, 1},  {-1, 1}, {-1, 0}, {-1, -1}};

    int indexOf(const ZVMapPoint& cell) const { return offsetOf(cell - m_corner); }
    int offsetOf(const ZVMapPoint& step) const { return step.x + step.y * m_width; }
    ZVMapPoint placeOf(int index) const { return {index % m_width, index / m_width}; }

    void visitNeighbours(int from) {
        const ZVMapPoint place = placeOf(from);
        const int costSoFar = m_costs[from];
        for (int step = 0; step < octDirCount; ++step) {
            const int next = from + offsetOf(steps[step]);
            const uint8_t mark = m_marks[next];
            if (mark & (wall | closed)) continue;
            const int cost = costSoFar + (step % 2 ? diagonalCost : straightCost);
            if ((mark & open) && cost >= m_costs[next]) continue;
            m_marks[next] = open | step << stepShift;
            m_costs[next] = cost;
            // The estimate counts a diagonal as two straight steps, 20 against the real 14. That
            // draws the search towards the end, but the way found isn't always the cheapest.
            const int key = cost + straightCost * getH(place + steps[step], m_end);
            if (mark & open) {
                m_finder.m_open.update(next, key);
            } else {
                m_finder.m_open.push(next, key);
                // The end now has the lowest key and is popped next: from a cell diagonal to it
                // with cost g, it gets g + 14, every other neighbour at least g + 20.
                if (next == m_endIndex) return;
            }
        }
    }

    void tracePath(int start, int last, std::vector<ZVMapPoint>& path) const {
        for (int at = last; at != start; at -= offsetOf(steps[m_marks[at] >> stepShift]))
            path.push_back(placeOf(at) + m_corner);
        std::reverse(path.begin(), path.end());
    }

    PathFinder& m_finder;
    const ZVMapPoint m_corner;  // of the rim, on the map
    const int m_width;
    const ZVMapPoint m_end;  // from the corner
    int m_endIndex = -1;
    uint8_t* m_marks = nullptr;
    int* m_costs = nullptr;
};

bool PathFinder::route(const ZVMapPoint& start, const ZVMapPoint& end, std::vector<ZVMapPoint>& path,
                       const Blocks& blocks, int limit) {
    return route(0, 0, m_zone->columns, m_zone->rows, start, end, path, blocks, limit);
}

bool PathFinder::route(int x0, int y0, int x1, int y1, const ZVMapPoint& start, const ZVMapPoint& end,
                       std::vector<ZVMapPoint>& path, const Blocks& blocks, int limit) {
    path.clear();
    const ZVMapRect window(std::max(x0, 0), std::max(y0, 0), std::min(x1, m_zone->columns) - 1,
                           std::min(y1, m_zone->rows) - 1);
    const ZVMapRect inReach(window.x1 - 1, window.y1 - 1, window.x2 + 1, window.y2 + 1);
    if (start == end || window.x1 > window.x2 || window.y1 > window.y2 || !inReach.PointInRect(start))
        return true;
    return Search(*this, window, blocks, end).run(start, limit, path);
}

bool PathFinder::canReach(const ZVMapPoint& cell, const Blocks& blocks) const {
    // Looks at this cell alone, not at whether a way leads to it.
    return !m_zone->isBlock(cell) && !isTmpBlock(blocks, keyOf(cell));
}
