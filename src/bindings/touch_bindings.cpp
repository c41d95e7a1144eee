// What happens to widgets, and the scripts' functions for it.
#include "item/qx_item_node.h"
#include "play/qx_skill_set_node.h"
#include "widgets/controls/qx_edit_box.h"
#include "widgets/controls/qx_menu.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/controls/qx_normal_slider.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/cpp_lua.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/lists/qx_tab_frame_ui.h"
#include "widgets/lists/qx_tree_frame.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"

namespace {

// By the scripts' numbers.
enum Event {
    tap = 0,  // also: another check, page, choice or entry
    doubleTap = 1,
    itemChange = 2,
    countChange = 3,
    put = 4,
    // The list has no event 5, so this value is set by hand; a script that passes 5 matches no
    // binding.
    end = 6,          // of an animation
    valueChange = 7,  // of a slider
    editTap = 8,
    putDown = 9,
    hide = 10,
    emptyTap = 11,
    textChange = 12,
    outside = 13
};

// One row of the table below: for widgets of this kind, this event is set with this function. The
// function takes the base class, so that rows for unrelated widget classes fit into one array.
struct Binding {
    ENodeType kind;
    int event;
    // Casts without checking, so it may only be called with a node whose kind equals the row's.
    void (*set)(engine::Object* node, const std::string& function);
};

// The setter is a template argument, not a captured value, because only a lambda without captures
// converts to the plain function pointer that the row stores. Kind gives both the tag and the
// cast, so the two can't disagree.
template <class Kind, auto setter>
constexpr Binding on(Event event) {
    return {Kind::nodeType, event, [](engine::Object* node, const std::string& function) {
                (static_cast<Kind*>(node)->*setter)(function);
            }};
}

// A new event for a widget needs just a row here. Each pair of class and event appears once.
constexpr Binding bindings[] = {
    on<QXLayer, &QXLayer::SetLayerLClickEvent>(tap),
    on<QXLayer, &QXLayer::SetLayerLClickOutEvent>(outside),
    on<QXUISprite, &QXUISprite::setTouchLua>(tap),
    on<QXUISprite, &QXUISprite::setTouchOutsideLua>(outside),
    on<QXEditBox, &QXEditBox::SetLuaClickEvent>(editTap),
    on<QXEditBox, &QXEditBox::SetLuaTextChangeEvent>(textChange),
    on<QXItemNode, &QXItemNode::SetSingleClickLua>(tap),
    on<QXItemNode, &QXItemNode::SetDoubleClickLua>(doubleTap),
    on<QXItemNode, &QXItemNode::SetItemChangeLua>(itemChange),
    on<QXItemNode, &QXItemNode::SetNumChangeLua>(countChange),
    on<QXItemNode, &QXItemNode::SetPutLua>(put),
    on<QXNormalButton, &QXNormalButton::SetLuaClickEvent>(tap),
    on<QXLuaScale9Sprite, &QXLuaScale9Sprite::setTouchLua>(tap),
    on<QXNormalCheckBox, &QXNormalCheckBox::SetLuaClickEvent>(tap),
    on<QXAnimNode, &QXAnimNode::SetEndLua>(end),
    on<QXNormalSlider, &QXNormalSlider::SetLuaChangeEvent>(valueChange),
    on<QXMenu, &QXMenu::SetClickLua>(tap),
    on<QXMenu, &QXMenu::SetHideEventLua>(hide),
    on<QXScrollFrame, &QXScrollFrame::setSingleClickLuaEvent>(tap),
    on<QXScrollFrame, &QXScrollFrame::setDoubleClickLuaEvent>(doubleTap),
    on<QXScrollFrame, &QXScrollFrame::setEmptyClickEvent>(emptyTap),
    on<QXScrollFrame, &QXScrollFrame::setTouchOutsideEvent>(outside),
    on<QXTabFrameUI, &QXTabFrameUI::setPageChangeLua>(tap),
    on<QXRadioButtonGroup, &QXRadioButtonGroup::SetLua>(tap),
    on<QXTreeFrame, &QXTreeFrame::setSingleClickLuaEvent>(tap),
    on<QXTreeFrame, &QXTreeFrame::setDoubleClickLuaEvent>(doubleTap),
    on<QXTreeFrame, &QXTreeFrame::setTouchOutsideEvent>(outside),
    on<QXSkillSetNode, &QXSkillSetNode::SetPutDownLua>(putDown),
};

}  // namespace

// For example, event 1 on a QXItemNode calls SetDoubleClickLua. The same event on a QXNormalButton
// has no row, so nothing happens and the script isn't told.
void CppLua::SetNodeTouchLua(engine::Object* node, int event, const std::string& function) {
    const ENodeType kind = GetNodeType(node);
    // Kinds are compared for equality, so a row doesn't cover a derived class that has a kind of
    // its own. The search doesn't stop at a match: two rows with the same pair would both be
    // applied.
    for (const Binding& binding : bindings) {
        if (binding.kind == kind && binding.event == event) binding.set(node, function);
    }
}
