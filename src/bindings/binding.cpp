#include "bindings/binding.h"

void bindings::place(engine::Node& widget, const engine::Node& parent, Origin origin, int x, int y) {
    if (origin == Origin::window) return widgets::placeFromTop(widget, sizeOf(parent).height, x, y);
    widget.setPosition(x, y);
}
