// What every widget has: a place, a size, a look, a text, a parent, and values that scripts keep beside it.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "engine/view.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/lists/qx_page_view.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/lists/qx_tree_frame.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/qx_layer.h"
#include "widgets/scene_order.h"
#include "widgets/texts/qx_rich_text.h"

namespace {

using bindings::noPosition;
using bindings::positionOf;
using bindings::sizeOf;
using engine::Node;
using engine::Size;
using engine::Vec2;

// Gives null when the widget is of another kind, so callers can test one kind after another in an
// if. The kind is decided by CppLua's cast and not by dynamic_cast.
template <class Kind>
Kind* as(Node& widget) {
    return CppLua::getInstance().cast<Kind>(&widget);
}

// Sizes, world places and the corners kept by reshape go through this one conversion, so they are
// made whole in the same way.
int whole(float number) {
    return static_cast<int>(lua::toInteger(number));
}

// Sizes as the scripts see them.

// Unlike the creators, these functions take a published size before the content size.
Size publishedSizeOf(const Node& widget) {
    // The user data of a widget is read as a pointer to a Size, so nothing else may be stored
    // there. A null pointer or a size equal to Size() counts as not published, and the content
    // size is used.
    const auto* published = static_cast<const Size*>(widget.getUserData());
    return published && *published != Size() ? *published : widget.getContentSize();
}

// A window's own children count unscaled: its opening animation scales the main frame.
Size scaled(const Node& widget, const Size& size) {
    // Only direct children of a window are exempt. Deeper down, a widget of 100 by 50 at scale 2
    // counts as 200 by 100.
    if (CppLua::getInstance().IsTrueNodeType(widget.getParent(), ENT_LAYER)) return size;
    return {size.width * widget.getScaleX(), size.height * widget.getScaleY()};
}

// The keys "width" and "height" are what scripts read from the table.
lua::Record describe(const Size& size) {
    return {{"width", whole(size.width)}, {"height", whole(size.height)}};
}

// Takes a pointer so that a missing widget can be answered with a size of 0 by 0. Otherwise the
// size includes the widget's scale, except for a window's own children.
lua::Record getSize(Node* widget) {
    return describe(widget ? scaled(*widget, publishedSizeOf(*widget)) : Size());
}

lua::Record getScreenSize() {
    // This is the visible size of the view, which belongs to no widget and isn't scaled.
    return describe(engine::View::getInstance().getVisibleSize());
}

// Places.

// A picture that takes its place in the window when it arrives, or null.
QXUISprite* asAwaited(Node& widget) {
    auto* picture = as<QXUISprite>(widget);
    // Null both for other widgets and for pictures that aren't waiting, so callers can treat the
    // two alike.
    return picture && picture->IsWindowPos() ? picture : nullptr;
}

// Expects the size without the scale, since scaled is applied here; passing a scaled size would
// count the scale twice. Without a parent nothing happens, because the place is reckoned within
// the parent.
void placeCorner(Node& widget, const Size& size, int x, int y) {
    if (const Node* parent = widget.getParent())
        widget.setPosition(bindings::toEngine(widget, scaled(widget, size), *parent, x, y));
}

void setCorner(Node& widget, int x, int y) {
    // A waiting picture only has its intended place replaced. Placing it now would use a size it
    // doesn't have yet.
    if (auto* picture = asAwaited(widget)) return picture->SetWindowsPos(true, Vec2(x, y));
    placeCorner(widget, publishedSizeOf(widget), x, y);
}

// Turns an engine position, which counts y upwards from the parent's bottom, into an upper left
// corner with y counted downwards. With anchor (0.5, 0.5), size 100 by 40, position (150, 200) and
// a parent 300 high, x is 150 - 50 = 100 and y is 300 - 200 - 20 = 80.
Vec2 cornerOf(const Node& widget, const Size& size, float parentHeight) {
    const Vec2 anchor = widget.getAnchorPoint();
    return {widget.getPositionX() - anchor.x * size.width,
            parentHeight - widget.getPositionY() - (1 - anchor.y) * size.height};
}

// The widget's upper left corner, reckoned as if it weren't scaled.
lua::Record getCorner(Node& widget) {
    const Node* parent = widget.getParent();
    // Without a parent there is no height to count down from, so the plain engine position is
    // returned.
    if (!parent) return positionOf(widget.getPosition());
    return positionOf(cornerOf(widget, publishedSizeOf(widget), sizeOf(*parent).height));
}

// Sets the engine position as it is: no corner, no anchor and no turning of y, unlike setCorner.
void setPosition(Node& widget, int x, int y) {
    widget.setPosition(x, y);
}

lua::Record getPosition(Node& widget) {
    return positionOf(widget.getPosition());
}

// A widget without a parent gives no record at all, rather than a place of zeros.
std::optional<lua::Record> getWorldPosition(Node& widget) {
    if (!widget.getParent()) return {};
    // A position is relative to the parent, so it's the parent that converts it; the widget's own
    // toWorld would start from the wrong space.
    const Vec2 place = widget.getParent()->toWorld(widget.getPosition());
    return lua::Record{{"Pos_X", whole(place.x)}, {"Pos_Y", whole(place.y)}};
}

void setAnchor(Node& widget, float x, float y) {
    // Each share is kept between 0 and 1, so the anchor can't leave the widget: (1.5, -1) becomes
    // (1, 0).
    widget.setAnchorPoint({std::clamp(x, 0.f, 1.f), std::clamp(y, 0.f, 1.f)});
}

void setCentered(Node& widget, bool centered) {
    // Switching this off sets the anchor to Vec2() and doesn't bring back an earlier one. The
    // position isn't adjusted for the new anchor either.
    widget.setAnchorPoint(centered ? Vec2(0.5f, 0.5f) : Vec2());
}

// Growing and shrinking.

// A widget that was placed by its upper left corner keeps that; others keep their anchor.
template <class Change>
void reshape(Node& widget, Change change) {
    // The change itself is skipped for a widget without a parent, so setScale and setSize have no
    // effect until it has one.
    if (!widget.getParent()) return;
    // Only widgets marked with wndTag are put back by their corner. A waiting picture has no
    // corner to keep yet, so it's changed without being moved.
    if (!CppLua::getInstance().GetNodeRootInfo(&widget).wndTag || asAwaited(widget)) return change();
    // The old corner must be taken before the change, as it depends on the old size and scale.
    const Size size = widget.getContentSize();
    const Vec2 corner = cornerOf(widget, {size.width * widget.getScaleX(), size.height * widget.getScaleY()},
                                 widget.getParent()->getContentSize().height);
    change();
    // The size is read again here, after the change, so that the same corner is reached with the
    // new measure. The corner is made whole on the way.
    placeCorner(widget, sizeOf(widget), whole(corner.x), whole(corner.y));
}

void setScale(Node& widget, float x, float y) {
    // A negative scale means 1 and not mirroring, while 0 goes through. The lambda may capture by
    // reference because reshape runs it before returning.
    reshape(widget, [&] { widget.setScale(x < 0 ? 1 : x, y < 0 ? 1 : y); });
}

// These kinds have resizing calls of their own, which are used in place of setContentSize. A new
// kind with such a call needs its line before the last one, or it would only get its content size
// changed.
void resize(Node& widget, const Size& size) {
    if (auto* frame = as<QXLuaScale9Sprite>(widget)) return frame->setSize(size);
    if (auto* picture = as<QXUISprite>(widget)) return picture->setSize(size);
    if (auto* list = as<QXScrollFrame>(widget)) return list->ResetItemSize(size);
    if (auto* tree = as<QXTreeFrame>(widget)) return tree->ResetFrameSize(size);
    if (auto* button = as<QXNormalButton>(widget)) return button->setBtnContentSize(size);
    widget.setContentSize(size);
}

// Goes through reshape, so a widget placed by its corner stays there. Lengths below 1 become 1.
void setSize(Node& widget, lua::Length width, lua::Length height) {
    reshape(widget, [&] { resize(widget, Size(std::max<int>(width, 1), std::max<int>(height, 1))); });
}

// Sets the bare content size: no call of the widget's own kind and no keeping of the corner. Here
// 0 is allowed, and only negative lengths are raised.
void setContentSize(Node& widget, lua::Length width, lua::Length height) {
    widget.setContentSize(Size(std::max<int>(width, 0), std::max<int>(height, 0)));
}

// Order and look.

// A main frame stands for its window.
Node& frontOf(Node& widget) {
    // Any widget inside a window finds that window, so the comparison is needed: only the main
    // frame is replaced by it, and the others stand for themselves.
    QXLayer* window = CppLua::getInstance().getWindow(&widget);
    return window && window->getMainFrame() == &widget ? *window : widget;
}

void setOrder(Node& widget, int order) {
    // Ordering a main frame must move the whole window, since inside it the frame is only compared
    // with the window's other children.
    frontOf(widget).setOrder(order);
}

void moveToTop(Node& widget) {
    // This only raises: a widget already at highestWindow or above keeps its order. Setting it
    // goes through setOrder, so for a main frame both the test and the change concern the window.
    if (frontOf(widget).getOrder() < SceneOrder::highestWindow) setOrder(widget, SceneOrder::highestWindow);
}

// A window and its main frame are kept alike, whichever of them a script names. Otherwise a frame
// shown again could stay unseen inside a hidden window.
void setVisible(Node& widget, bool visible) {
    widget.setVisible(visible);
    switch (CppLua::getInstance().GetNodeType(&widget)) {
        case ENT_LAYER:
            // The window itself was set above; its frame follows if there is one.
            if (Node* frame = as<QXLayer>(widget)->getMainFrame()) frame->setVisible(visible);
            break;
        case ENT_UI_SPRITE:
        case ENT_STRETCH_SCALE9_SPRITE:
        case ENT_LUA_SCALE9_SPRITE:
            // These are the kinds checked for being a main frame. For a picture that isn't one,
            // frontOf gives the same widget back and the second call just repeats the first.
            frontOf(widget).setVisible(visible);
            break;
        default:
            break;
    }
}

void setOpacity(Node& widget, int opacity) {
    widget.setOpacity(static_cast<uint8_t>(opacity));
}

// There is no argument and no entry in the table to turn this off again.
void fadeChildrenToo(Node& widget) {
    widget.setOpacityReachesChildren(true);
}

// Texts.

using Texted = lua::OneOf<QXLabel, QXBMLabel, QXPicNumber, QxRichText, QXNormalButton, QXNormalCheckBox>;

// One script function serves six kinds, each through its own setter. It answers 1 in any case. For
// a picture number the text is the number to be drawn.
int setText(Texted widget, const std::string& text) {
    if (auto* label = widget.as<QXLabel>()) label->setString(text);
    if (auto* label = widget.as<QXBMLabel>()) label->setString(text);
    if (auto* number = widget.as<QXPicNumber>()) number->setNumber(text);
    if (auto* rich = widget.as<QxRichText>()) rich->setString(text);
    if (auto* button = widget.as<QXNormalButton>()) button->SetBtnText(text);
    if (auto* box = widget.as<QXNormalCheckBox>()) box->SetString(text);
    return 1;
}

std::string getText(Texted widget) {
    if (auto* label = widget.as<QXLabel>()) return label->getString();
    if (auto* label = widget.as<QXBMLabel>()) return label->getString();
    if (auto* number = widget.as<QXPicNumber>()) return number->GetNumber();
    if (auto* rich = widget.as<QxRichText>()) return rich->getString();
    if (auto* button = widget.as<QXNormalButton>()) return button->GetBtnText();
    // The check box is the one kind left, so it's used without a test. A kind added to Texted
    // needs its own line above, or it would end up here.
    return widget.as<QXNormalCheckBox>()->GetString();
}

// What scripts keep beside a widget: a text, and a value that travels as a number or as decimal text.

void setId(Node& widget, int64_t value) {
    // A widget has a single such value. WndSetParamString, ImageSetParam and WndSetParam all write
    // it, so each replaces what another one stored.
    CppLua::getInstance().SetNodeValue(&widget, value);
}

int64_t getId(Node& widget) {
    return CppLua::getInstance().GetNodeValue(&widget);
}

void setNumber(Node& widget, lua::Whole value) {
    setId(widget, value);
}

double getNumber(Node& widget) {
    // As a double the value is exact only up to 2^53; scripts that keep larger ones should read
    // them through getId, which stays at 64 bits.
    return static_cast<double>(getId(widget));
}

int hasBits(Node& widget, lua::Whole mask) {
    // For values that aren't negative, one shared bit is enough: 6 with the mask 3 shares the bit
    // 2 and gives 1, while 4 with the mask 3 gives 0. It doesn't ask for all bits of the mask.
    return (getId(widget) & mask.value) >= 1;
}

void setNote(Node& widget, const std::string& text) {
    CppLua::getInstance().SetNodeString(&widget, text);
}

std::string getNote(Node* widget) {
    // A missing widget answers "0" and not an empty text.
    return widget ? CppLua::getInstance().GetNodeString(widget) : "0";
}

// Moving and removing.

bool exists(Node* widget) {
    // Whatever name the table gives it, this only tells whether the argument led to a widget.
    return widget != nullptr;
}

// The widgets inside it keep their paths.
void changeParent(Node& widget, Node& parent) {
    // The walk starts at the new parent itself, so it refuses both a widget put into itself and
    // one put into something it contains. Either would make a loop in the tree.
    for (const Node* above = &parent; above; above = above->getParent()) {
        if (above == &widget) return;
    }
    CppLua& lua = CppLua::getInstance();
    // The old entry, name and order are read before the move, because the calls below still need
    // them.
    const sNodeRootInfo from = lua.GetNodeRootInfo(&widget);
    const std::string name = widget.getName();
    const int order = widget.getOrder();
    // The widget must be taken out under its old window and path, before SetNodeRootInfo replaces
    // them. Otherwise the old path would go on leading to it.
    lua.DelNodeInfo(from.rootLayerID, from.nodeName, &widget);
    widget.removeFromParent(false);
    parent.addChild(&widget, order, name);
    if (as<QXLayer>(widget)) return;  // a window stays known by its own name and number

    const sNodeRootInfo to = lua.GetNodeRootInfo(&parent);
    // A path is the names from the window down, joined by commas: "c" moved into "a,b" becomes
    // "a,b,c". A parent with an empty path adds nothing, so the path is just "c".
    const std::string path = to.nodeName.empty() ? name : to.nodeName + "," + name;
    lua.SetNodeRootInfo(&widget, to.rootLayerName, path, to.rootLayerID);
    // A widget without a name still learns its new window, but it can't be looked up by a path, so
    // none is entered.
    if (!name.empty()) lua.AddNodeInfo(to.rootLayerID, path, &widget);
}

// The children that a widget made for itself may still be in its use, so they live as long as it does.
struct RemovedPieces : engine::Object {
    bool init() { return true; }
    Node::Children nodes;
};

void keepPieces(Node& widget) {
    for (const auto& child : widget.getChildren()) {
        // A handle other than 0 marks a widget known to scripts; such children aren't kept.
        if (CppLua::getInstance().GetNodeRootInfo(child).thisHandleID != 0) continue;
        // The holder is made for the first piece only. Later calls add to the same one, so the
        // pieces gather until the widget itself goes. A user object of another type isn't
        // replaced.
        if (!widget.getUserObject()) widget.setUserObject(engine::make<RemovedPieces>());
        if (auto* pieces = dynamic_cast<RemovedPieces*>(widget.getUserObject()))
            pieces->nodes.push_back(child);
    }
}

// Pages and the lines of a list's item have no handles either, but they are content and not pieces.
void removeChildren(Node& widget) {
    // The pieces have to be kept before the children are removed, as the removal may drop the last
    // hold on them.
    if (!as<QXPageView>(widget) && !as<QXListNode>(widget)) keepPieces(widget);
    widget.removeAllChildren();
}

// Some callbacks name a widget by its key. Only that of a living widget is followed.
void removeByKey(lua::Whole key) {
    auto* widget = static_cast<Node*>(CppLua::getInstance().findByKey(key));
    // A key that leads to nothing is ignored.
    if (widget && widget->getReferenceCount() > 0) widget->removeFromParent();
}

// The spelling of the names is what scripts call, so "Postion" or "Achpoint" can't be corrected
// here without breaking them. Some functions stand under several names, such as setAnchor and
// setId.
constexpr std::initializer_list<LuaEntry> functions = {
    {"WndGetSize", lua::native<getSize>},
    {"WndGetScreenSize", lua::native<getScreenSize>},
    {"WndSetPostion", lua::native<setCorner>},
    {"WndGetPostion", lua::native<getCorner, noPosition>},
    {"Nivra_WndSetPostion", lua::native<setPosition>},
    {"Nivra_WndGetPostion", lua::native<getPosition, noPosition>},
    {"WndGetWorldPostion", lua::native<getWorldPosition>},
    {"WndSetAchPoint", lua::native<setAnchor>},
    {"WndSetAchpoint", lua::native<setAnchor>, "P_WndSetAchpoint"},
    {"ImageSetDrawCenter", lua::native<setCentered>},
    {"WndSetScale", lua::native<setScale>},
    {"WndSetSize", lua::native<setSize>},
    {"WndSetContentSize", lua::native<setContentSize>},
    {"WndSetZorder", lua::native<setOrder>},
    {"WndGetZorder", lua::method<&Node::getOrder>},
    {"WndMoveToParentTop", lua::native<moveToTop>},
    {"WndSetVisible", lua::native<setVisible>},
    {"WndGetVisible", lua::method<&Node::isVisible>},
    {"WndSetTransparent", lua::native<setOpacity>},
    {"WndOpacityTogether", lua::native<fadeChildrenToo>},
    {"WndSetRotation", lua::method<&Node::setRotation>},
    {"WndGetRotation", lua::method<&Node::getRotation>},
    {"WndSetText", lua::native<setText>},
    {"WndGetText", lua::native<getText>},
    {"WndSetParamString", lua::native<setId>},
    {"WndGetParamString", lua::native<getId>},
    {"ImageSetParam", lua::native<setId>},
    {"ImageGetParam", lua::native<getId>},
    {"WndSetParam", lua::native<setNumber>},
    {"WndGetParam", lua::native<getNumber>},
    {"WndFlagMask", lua::native<hasBits, -1>},
    {"WndSetString", lua::native<setNote>},
    {"WndGetString", lua::native<getNote>},
    {"IsTextureExists", lua::native<exists>},
    {"WndChangeParent", lua::native<changeParent>},
    {"WndClear", lua::native<removeChildren>},
    {"WndDelItem", lua::native<removeByKey>},
};

}  // namespace

void registerPropertyFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
