/*
 * Answers which window or list a widget lies in, and turns places into script tables and script
 * coordinates into engine positions. CppLua knows the kinds and windows of nodes; the reckoning
 * from the upper left corner is left to the widgets functions.
 */
#include "bindings/binding.h"

std::string LuaGetRootLayerName(const engine::Node* node) {
    return CppLua::getInstance().GetNodeRootInfo(node).rootLayerName;
}

lua::Record bindings::positionOf(const engine::Vec2& place) {
    return {{"PosX", static_cast<int>(lua::toInteger(place.x))},
            {"PosY", static_cast<int>(lua::toInteger(place.y))}};
}

lua::Record bindings::noPosition() {
    return positionOf({});
}

bool bindings::liesInListItem(const engine::Node& node) {
    // Begins with the node itself, so an item counts as lying in a list. ENT_NONE is the only
    // other way out, and GetNodeType() has to give it above the topmost node.
    for (const engine::Node* above = &node;; above = above->getParent()) {
        const ENodeType kind = CppLua::getInstance().GetNodeType(above);
        if (kind == ENT_LIST_NODE || kind == ENT_NONE) return kind == ENT_LIST_NODE;
    }
}

engine::Vec2 bindings::toEngine(const engine::Node& widget, const engine::Size& size,
                                const engine::Node& parent, int x, int y) {
    return widgets::positionFromTop(widget, size, sizeOf(parent).height, x, y);
}

void bindings::place(engine::Node& widget, const engine::Node& parent, Origin origin, int x, int y) {
    if (origin == Origin::window) return widgets::placeFromTop(widget, sizeOf(parent).height, x, y);
    widget.setPosition(x, y);
}
