#include "login/layout.h"

#include "base/node_helpers.h"

namespace login {

Placed Anchored::inWindow() const {
    int x = 0, y = 0;
    GetWinDirPos(x, y, anchor);
    return {picture, engine::Vec2(x, y) + offset};
}

std::string LayoutRecord::text(const std::string& key) const {
    const auto found = texts.find(key);
    return isSet && found != texts.end() ? found->second : "";
}

void LayoutRecord::Reader::take(Unused&) {
    fields.skip();
    ++taken;
}

void LayoutRecord::Reader::take(std::string& text) {
    text = fields.text();
    ++taken;
}

void LayoutRecord::Reader::take(int& number) {
    number = fields.number();
    ++taken;
}

void LayoutRecord::Reader::take(float& fraction) {
    fraction = fields.fraction();
    ++taken;
}

void LayoutRecord::Reader::take(engine::Vec2& point) {
    point = fields.point();
    taken += 2;
}

void LayoutRecord::Reader::take(engine::Size& size) {
    engine::Vec2 sides;
    take(sides);
    size = {sides.x, sides.y};
}

void LayoutRecord::Reader::take(engine::Color3& color) {
    color = fields.color();
    ++taken;
}

void LayoutRecord::Reader::take(Placed& placed) {
    take(placed.picture);
    take(placed.position);
}

void LayoutRecord::Reader::take(Anchored& anchored) {
    take(anchored.picture);
    take(anchored.anchor);
    take(anchored.offset);
}

void LayoutRecord::Reader::take(Animation& animation) {
    animation.id = fields.longNumber();
    ++taken;
    take(animation.position);
}

}  // namespace login
