// A list or a page view, as the widgets inside it see it: it says which touches may reach them, and scrolls
// by itself while an item is carried over its edge.
#pragma once

#include "engine/node.h"

class ScrollingArea {
public:
    // The nearest one that holds the node, or null.
    static ScrollingArea* around(const engine::Node& node);
    // Whether the node is seen at this place of the world: nothing above it is hidden or cuts it off.
    static bool shows(const engine::Node& node, const engine::Vec2& world);

    // Whether the area is on the screen, and the place in it.
    virtual bool IsTouchIn(const engine::Vec2& world) const = 0;
    bool CheckTouchIn(const engine::Touch& touch) const { return IsTouchIn(touch.location); }

    // For whoever carries an item: the area stops following this finger, and is told where the item is.
    virtual void SetCanMove(bool follows) = 0;
    virtual void MoveToNaxtPageCheck(const engine::Vec2& world) = 0;

protected:
    ~ScrollingArea() = default;

    // Where a place lies that counts from the area's corner: 1 in the narrow band below it or to its right,
    // -1 in the one above or to its left, else 0. A carried item has to stay there for some frames.
    static int verticalEdge(const engine::Vec2& place, const engine::Size& size);
    static int horizontalEdge(const engine::Vec2& place, const engine::Size& size);
    static constexpr int edgeFrames = 30;
};
