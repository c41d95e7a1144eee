// Widgets that show their children only inside a shape, or only outside it.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_button_ex.h"
#include "widgets/pictures/qx_sprite.h"

namespace {

using engine::Node;
using engine::Size;
using engine::Vec2;
using Clipping = lua::OneOf<QXClippingNode, QXButtonEx>;

// The new widget has no shape yet. The script gives it one with ClippingSetArea, ClippingAddArea
// or ClippingWithImage.
int create(Node& parent, const std::string& name, float alphaThreshold, bool inverted) {
    auto* clipping = QXClippingNode::create();
    clipping->setAlphaThreshold(alphaThreshold);
    clipping->setInverted(inverted);
    return clipping->joinWindow(parent, name);
}

int createWithPicture(Node& parent, const std::string& name, lua::PictureKey picture, bool inverted) {
    auto* clipping = QXPicClippingNode::create(picture.id, inverted);
    // If no widget could be made from the picture, nothing joins the window and the script gets 0
    // for a handle.
    return clipping ? clipping->joinWindow(parent, name) : 0;
}

// The stencil is set up first, so the two settings from the script are the last word, whatever
// initStencil does to them. A QXButtonEx can be reset in the same way as a clipping node.
void reset(Clipping clipping, float alphaThreshold, bool inverted) {
    clipping->initStencil();
    clipping->setInverted(inverted);
    clipping->setAlphaThreshold(alphaThreshold);
}

// One measure is the radius of a circle, two are the sides of a rectangle.

void setArea(Clipping clipping, int a, std::optional<int> b) {
    // The script chooses the shape by how many numbers it passes: 40 alone is a circle of radius
    // 40, while 40 and 20 are a rectangle 40 wide and 20 high.
    if (b) {
        clipping->setHoldSize(Size{static_cast<float>(a), static_cast<float>(*b)});
    } else {
        clipping->setHoldRadius(a);
    }
}

// The choice between circle and rectangle is that of setArea, but the shape is added, with a
// position of its own.
void addArea(Clipping clipping, int x, int y, int a, std::optional<int> b) {
    if (b) {
        clipping->addHoldSize(Vec2(x, y), Size{static_cast<float>(a), static_cast<float>(*b)});
    } else {
        clipping->addHoldRadius(Vec2(x, y), a);
    }
}

// The shape comes from a picture given by name, not by a PictureKey as in createWithPicture, and
// it is added to a widget that exists already.
void addPicture(Clipping clipping, const std::string& name, int x, int y) {
    QXSprite* picture = QXSprite::create(name);
    picture->setPosition(x, y);
    clipping->addHoldNode(picture);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"ClippingCreate", lua::native<create>, "P_ClippingCreate"},
    {"ClippingReset", lua::native<reset>, "P_ClippingReset"},
    {"ClippingSetArea", lua::native<setArea>, "P_ClippingSetArea"},
    {"ClippingAddArea", lua::native<addArea>, "P_ClippingAddArea"},
    {"ClippingWithImage", lua::native<addPicture>, "P_ClippingWithImage"},
    {"PicClippingCreate", lua::native<createWithPicture>},
};

}  // namespace

void registerClippingFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
