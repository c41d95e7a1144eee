/*
 * Finds the scrolling area around a node by climbing its parents, and tells from a place's
 * coordinates over which edge an item is carried.
 */
#include "widgets/lists/scrolling_area.h"

#include "engine/control.h"

ScrollingArea* ScrollingArea::around(const engine::Node& node) {
    for (engine::Node* above = node.getParent(); above; above = above->getParent()) {
        if (auto* area = dynamic_cast<ScrollingArea*>(above)) return area;
    }
    return nullptr;
}

bool ScrollingArea::shows(const engine::Node& node, const engine::Vec2& world) {
    if (!node.isShown() || engine::Control::isCutOff(&node, world)) return false;
    const ScrollingArea* area = around(node);
    return !area || area->IsTouchIn(world);
}

int ScrollingArea::verticalEdge(const engine::Vec2& place, const engine::Size& size) {
    constexpr float band = 40;
    if (place.x <= 0 || place.x >= size.width) return 0;
    if (place.y > -band && place.y < 0) return 1;
    return place.y > size.height && place.y < size.height + band ? -1 : 0;
}

int ScrollingArea::horizontalEdge(const engine::Vec2& place, const engine::Size& size) {
    // The axes are swapped and the sign turned: at 330, 100 in an area of 300 by 400,
    // verticalEdge() gives -1 and the result is 1, the right.
    return -verticalEdge({place.y, place.x}, {size.height, size.width});
}
