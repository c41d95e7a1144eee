#include "bindings/binding.h"

#include <cmath>

engine::Size bindings::sizeOf(const engine::Node& node) {
    const engine::Size size = node.getContentSize();
    const auto* kept = static_cast<const engine::Size*>(node.getUserData());
    return size == engine::Size() && kept ? *kept : size;
}

void bindings::place(engine::Node& widget, const engine::Node& parent, Origin origin, int x, int y) {
    engine::Vec2 position(static_cast<float>(x), static_cast<float>(y));
    if (origin == Origin::window) {
        const engine::Size size = sizeOf(widget);
        const engine::Vec2 anchor = widget.getAnchorPoint();
        position = {std::trunc(anchor.x * size.width + position.x),
                    std::trunc(sizeOf(parent).height - position.y - (1 - anchor.y) * size.height)};
    }
    widget.setPosition(position);
}
