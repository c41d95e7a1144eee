// The search for a way with nothing but arrays, step by step as the game's rules have it. Tests compare
// PathFinder's ways with it, benchmarks its time.
#pragma once

#include <vector>

#include "map/map_point.h"

// An A* search over a grid. `walls` has columns * rows cells, row by row, and anything but 0
// blocks. The working arrays are kept from one search to the next, so one object can't serve two
// searches at once.
struct PlainSearch {
    int columns, rows;
    std::vector<uint8_t> walls;

    // The way leaves out the start and finishes with the end. It is empty if the end can't be
    // reached or is the start itself. Both must lie on the grid.
    std::vector<ZVMapPoint> route(const ZVMapPoint& start, const ZVMapPoint& end) {
        constexpr int stepX[] = {0, 1, 1, 1, 0, -1, -1, -1}, stepY[] = {-1, -1, 0, 1, 1, 1, 0, -1};
        const int first = start.x + start.y * columns, last = end.x + end.y * columns;
        m_state.assign(walls.size(), unseen);
        // Old values stay in the costs and parents; they are only read for cells that this search
        // has already seen.
        m_costs.resize(walls.size());
        m_parents.resize(walls.size());
        m_costs[first] = 0;
        m_heap = {{first, 0}};
        while (!m_heap.empty() && m_state[last] != closed) {
            const int best = pop(), bestX = best % columns, bestY = best / columns;
            m_state[best] = closed;
            for (int i = 0; i < 8; ++i) {
                const int x = bestX + stepX[i], y = bestY + stepY[i], next = x + y * columns;
                if (x < 0 || y < 0 || x >= columns || y >= rows) continue;
                // The end may be a wall itself. Only the cell stepped on is tested, so a diagonal
                // step can slip between two walls that touch at a corner.
                if ((next != last && walls[next]) || m_state[next] == closed) continue;
                // Odd directions are the diagonal ones.
                const int cost = m_costs[best] + (i % 2 ? 14 : 10);
                const bool isNew = m_state[next] == unseen;
                // At equal cost the earlier parent stays, which decides between ways of the same
                // length.
                if (!isNew && cost >= m_costs[next]) continue;
                m_state[next] = open;
                m_parents[next] = best;
                m_costs[next] = cost;
                size_t place = isNew ? m_heap.size() : 0;
                if (isNew) m_heap.push_back({next, 0});
                while (m_heap[place].cell != next) ++place;
                // The estimate counts no diagonals: a diagonal neighbour of the end is put at 20
                // although the step costs 14. So the way found isn't always the cheapest, and a
                // better estimate would change the ways.
                m_heap[place].key = cost + 10 * (std::abs(x - end.x) + std::abs(y - end.y));
                // With `>=`, an entry also rises past others with the same key. That settles the
                // order of ties and so the shape of the way.
                for (; place > 0 && m_heap[(place - 1) / 2].key >= m_heap[place].key; place = (place - 1) / 2)
                    std::swap(m_heap[(place - 1) / 2], m_heap[place]);
                // The end is only open now; the search ends when it is taken from the heap.
                if (isNew && next == last) break;
            }
        }
        std::vector<ZVMapPoint> path;
        for (int at = last; m_state[last] == closed && at != first; at = m_parents[at])
            path.emplace_back(at % columns, at / columns);
        return {path.rbegin(), path.rend()};
    }

    // The heap mustn't be empty. The last entry moves to the top and sinks below smaller children;
    // of two equal children the left one is taken.
    int pop() {
        const int top = m_heap[0].cell;
        m_heap[0] = m_heap.back();
        m_heap.pop_back();
        for (size_t place = 0, child = 1; child < m_heap.size(); place = child, child = 2 * place + 1) {
            if (child + 1 < m_heap.size() && m_heap[child + 1].key < m_heap[child].key) ++child;
            if (m_heap[child].key >= m_heap[place].key) break;
            std::swap(m_heap[child], m_heap[place]);
        }
        return top;
    }

    enum State : uint8_t { unseen, open, closed };
    struct Entry {
        int cell, key;
    };
    std::vector<State> m_state{};
    std::vector<int> m_costs{}, m_parents{};
    std::vector<Entry> m_heap{};
};
