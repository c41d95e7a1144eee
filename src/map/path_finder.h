// Finds a way between two cells: an A* search over the eight neighbours. One search at a time.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_set>
#include <vector>

#include "map/map_point.h"

class ZMPAreaZone;

// The cells that a search has yet to look at, the most promising on top. Of equal ones the newest rises.
class OpenZVMapPointBinaryHeap {
public:
    void enlargeSize(size_t cells);  // makes room for the numbers below this one
    void push(int cell, int key);
    int pop();  // -1 when it is empty
    void update(int cell, int lowerKey);
    void clear() { m_entries.clear(); }
    bool isEmpty() const { return m_entries.empty(); }

private:
    struct Entry {
        int cell, key;
    };
    void siftUp(size_t place, Entry entry);
    void put(size_t place, Entry entry);

    std::vector<Entry> m_entries;
    std::unique_ptr<uint32_t[]> m_places;  // by cell; only those of the cells on the heap mean something
    size_t m_capacity = 0;
};

class PathFinder {
public:
    using Blocks = std::unordered_set<int>;  // keys of cells that are in the way for one search
    static constexpr int noLimit = 10000000;
    static int keyOf(const ZVMapPoint& cell) { return (cell.x << 16) | cell.y; }

    explicit PathFinder(std::shared_ptr<const ZMPAreaZone> zone) : m_zone(std::move(zone)) {}
    const ZMPAreaZone& getZone() const { return *m_zone; }

    // The path leads from the first step after the start to the end, which may itself be blocked. Without a
    // way it is empty and the answer true. False: the way is longer than `limit` straight steps, and the
    // path leads to where the search gave up.
    bool route(const ZVMapPoint& start, const ZVMapPoint& end, std::vector<ZVMapPoint>& path,
               const Blocks& blocks = {}, int limit = noLimit);
    // The same over the cells with x0 <= x < x1 and y0 <= y < y1.
    bool route(int x0, int y0, int x1, int y1, const ZVMapPoint& start, const ZVMapPoint& end,
               std::vector<ZVMapPoint>& path, const Blocks& blocks = {}, int limit = noLimit);

    bool canReach(const ZVMapPoint& cell, const Blocks& blocks) const;
    static bool isTmpBlock(const Blocks& blocks, int key) { return blocks.contains(key); }
    static int getH(const ZVMapPoint& a, const ZVMapPoint& b) {
        return std::abs(a.x - b.x) + std::abs(a.y - b.y);
    }

private:
    class Search;

    const std::shared_ptr<const ZMPAreaZone> m_zone;

    // Kept between searches, for the cells of the largest window so far.
    OpenZVMapPointBinaryHeap m_open;
    std::vector<uint8_t> m_marks;
    std::unique_ptr<int[]> m_costs;  // only those of marked cells mean something
};
