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
