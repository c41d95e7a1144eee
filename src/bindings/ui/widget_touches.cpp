// Touches on widgets of any kind: who takes them, who hears of them, and where the last one was.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "engine/view.h"
#include "item/qx_item_node.h"
#include "play/qx_big_map.h"
#include "play/qx_skill_set_node.h"
#include "widgets/controls/qx_edit_box.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/controls/qx_normal_slider.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/lists/qx_tree_frame.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"
#include "widgets/texts/qx_rich_text.h"

namespace {

using bindings::noPosition;
using bindings::positionOf;
using engine::Node;
using engine::Vec2;

void setEventFunction(Node& widget, int event, const std::string& function) {
    CppLua::getInstance().SetNodeTouchLua(&widget, event, function);
}

// Who takes touches. The kinds of widgets, by what they call their switch:

using Controls = lua::OneOf<QXEditBox, QXNormalButton, QXNormalCheckBox, QXRadioButton, QXNormalSlider>;
using Pictures = lua::OneOf<QXLuaScale9Sprite, QXUISprite, TouchText, QxRichText, QXBigMap>;
using Holders = lua::OneOf<QXScrollFrame, QXTreeFrame, QXItemNode>;

// A main frame speaks for its whole window.
void setTakesTouches(Node& widget, int flag) {
    QXLayer* window = CppLua::getInstance().getWindow(&widget);
    if (window && window->getMainFrame() == &widget) return window->SetTouchThrough(flag == 0);
    const bool takes = flag == 1;
    Controls(&widget).visit([&](engine::Control& control) { control.setTouchEnabled(takes); });
    Pictures(&widget).visit([&](auto& picture) { picture.setTouchEnabled(takes); });
    Holders(&widget).visit([&](auto& holder) { holder.SetCanTouch(takes); });
    if (auto* slot = CppLua::getInstance().cast<QXSkillSetNode>(&widget)) slot->SetEnableTake(takes);
}

int takesTouches(Node& widget) {
    bool takes = true;
    Controls(&widget).visit([&](engine::Control& control) { takes = control.isTouchEnabled(); });
    Pictures(&widget).visit([&](auto& picture) { takes = picture.getTouchEnabled(); });
    Holders(&widget).visit([&](auto& holder) { takes = holder.GetCanTouch(); });
    if (auto* slot = CppLua::getInstance().cast<QXSkillSetNode>(&widget)) takes = slot->GetEnableTake();
    return takes;
}

void setSwallows(Node& widget, bool swallows) {
    lua::OneOf<QXUISprite, QXLuaScale9Sprite>(&widget).visit(
        [&](WidgetTouches& picture) { picture.QXSetSwallowTouches(swallows); });
    lua::OneOf<QXNormalButton, QXNormalCheckBox, QXRadioButton>(&widget).visit(
        [&](engine::Control& control) { control.setSwallowsTouches(swallows); });
    if (auto* slot = CppLua::getInstance().cast<QXItemNode>(&widget)) slot->setNodeSwallowTouches(swallows);
}

// Where touches are.

const Vec2& lastTouch() {
    return CppLua::getInstance().GetTouchPoint();
}

bool contains(Node& widget, float x, float y) {
    const engine::Size size = bindings::sizeOf(widget);
    const Vec2 anchor = widget.getAnchorPoint();
    return engine::Rect(-anchor.x * size.width, -anchor.y * size.height, size.width, size.height)
        .contains(widget.toNodeFromAnchor({x, y}));
}

bool containsTouch(Node& widget) {
    return contains(widget, lastTouch().x, lastTouch().y);
}

lua::Record getTouch() {
    return positionOf(lastTouch());
}

lua::Record getTouchFromTop() {
    return positionOf({lastTouch().x, engine::View::getInstance().getVisibleSize().height - lastTouch().y});
}

lua::Record getTouchIn(Node& widget) {
    return positionOf(widget.toNode(lastTouch()));
}

lua::Record getTouchFromTopOf(Node& widget) {
    const Vec2 place = widget.toNode(lastTouch());
    return positionOf({place.x, widget.getContentSize().height - std::trunc(place.y)});
}

// As if the player had tapped this place of the world.
void tap(float x, float y) {
    constexpr int finger = 0;
    engine::Input::getInstance().touchBegan(finger, {x, y});
    engine::Input::getInstance().touchEnded(finger, {x, y});
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"WndRegistScript", lua::native<setEventFunction>},
    {"WndSetCanRevMsg", lua::native<setTakesTouches>},
    {"WndGetCanRevMsg", lua::native<takesTouches>},
    {"WndSetSwallowTouches", lua::native<setSwallows>},
    {"WndIsPointInFrame", lua::native<contains>},
    {"WndIsTouchInFrame", lua::native<containsTouch>},
    {"Nivra_WndGetTouchPos", lua::native<getTouch>},
    {"WndGetTouchPos", lua::native<getTouchFromTop>},
    {"Nivra_WndGetTouchPosM", lua::native<getTouchIn, noPosition>},
    {"WndGetTouchPosM", lua::native<getTouchFromTopOf, noPosition>},
    {"WndTouchPos", lua::native<tap>},
};

}  // namespace

void registerWidgetTouchFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
