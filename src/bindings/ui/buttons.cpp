// Buttons: those of three pictures and a title, and those of one picture.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "item/qx_item_node.h"
#include "play/qx_skill_node.h"
#include "play/qx_skill_set_node.h"
#include "widgets/controls/qx_button_ex.h"
#include "widgets/controls/qx_menu.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/controls/qx_normal_slider.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/lists/qx_tree_frame.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/touch_text.h"

namespace {

using engine::Color3;
using Button = lua::OneOf<QXNormalButton, QXButtonEx>;

constexpr int leastSize = 10;  // of a side, and of the font

template <Origin origin>
int create(engine::Node& parent, const std::string& name, const lua::PictureKey& picture, int x, int y) {
    auto* button = QXNormalButton::CreateByPIR(picture.id);
    button->setTouchEnabled(true);
    // Inside a list item the touch must also reach the list, or dragging that starts on a button
    // couldn't scroll it. Elsewhere the button keeps the touch from what lies beneath. Scripts can
    // change this later through setSwallows().
    button->setSwallowsTouches(!bindings::liesInListItem(parent));
    // The size is the script's to set, so loading another picture must not change it.
    button->setSizeFollowsPicture(false);
    const int handle = bindings::add(*button, parent, name, origin, x, y);
    // Has to come after the button is added, because the name of the root layer can only be found
    // through its parents. The tip depends on both names, so renaming the button or the layer in
    // the scripts turns it off.
    button->TakeItemBtnTip(name == "TakeGroundItem" && button->getRootLayerName() == "QXMainUI_Skill");
    return handle;
}

// Look.

// Unless a third argument is given, a button of one picture is grey while it is disabled.
void setPictures(Button button, const lua::PictureKey& picture, std::optional<lua::Flag> third) {
    // What counts is whether the third argument is there, not its value: even a false one keeps
    // the button from turning grey.
    if (auto* simple = button.as<QXButtonEx>()) simple->setImage(picture.id, !third);
    // The script names the first of three pictures with consecutive keys: for 500 the button uses
    // 500, 501 and 502.
    if (auto* normal = button.as<QXNormalButton>())
        normal->loadTextureWithPic(picture.id, picture.plus(1), picture.plus(2));
}

// The unnamed number has no effect but must stay, since it holds the place of the script's
// argument before the picture.
void setState(Button button, lua::Flag visible, std::optional<lua::Flag> enabled, int,
              const lua::PictureKey& picture) {
    button.visit([&](engine::Control& control) {
        control.setVisible(visible);
        control.setEnabled(enabled.value_or(lua::Flag()));
    });
    // The optional flag is passed on as it came, so leaving it out has two effects: the button
    // gets the flag's default state, and one of a single picture is grey while disabled.
    setPictures(button, picture, enabled);
}

void setSize(Button button, lua::Length width, lua::Length height) {
    // Each side is raised on its own, so 5 by 40 becomes 10 by 40.
    const engine::Size size(std::max<int>(width, leastSize), std::max<int>(height, leastSize));
    if (auto* simple = button.as<QXButtonEx>()) simple->setSize(size);
    if (auto* normal = button.as<QXNormalButton>()) {
        normal->setBtnContentSize(size);
        // The title is placed by the button's size, so this must follow the new size.
        normal->UpdateBtnTextPos();
    }
}

// When `animated` is given, whatever its value, the key is taken as a picture's id without translation.
void setMark(QXNormalButton& button, const std::string& key, int x, int y, std::optional<int> animated) {
    // Three cases: left out, the key is translated and the mark stands still; 0 takes the key as
    // it is and stands still; 1 takes it as it is and moves.
    button.SetTipInfo(animated ? key : lua::PictureKey(key).id, x, y, animated.value_or(0) != 0);
}

// The title.

void setFontSize(QXNormalButton& button, lua::FontSize size) {
    button.SetQxBtnFontSize(std::max<int>(size, leastSize));
}

void setTitleColor(QXNormalButton& button, int state, Color3 color) {
    // Any other state, such as 1, changes no colour.
    enum State { usual = 0, pressed = 2 };
    if (state == usual) button.setTitleColorN(color);
    if (state == pressed) button.setTitleColorP(color);
}

void setTitleColors(QXNormalButton& button, Color3 usual, Color3 pressed) {
    button.setTitleColorN(usual);
    button.setTitleColorP(pressed);
}

// Touches.

void setClickFunction(lua::OneOf<QXNormalButton, QXButtonEx, QXSkillNode> button,
                      const std::string& function) {
    // The setters differ in spelling between the classes, so each kind is asked for by itself. The
    // widget is of one kind, so one of the three lines takes effect.
    if (auto* normal = button.as<QXNormalButton>()) normal->SetLuaClickEvent(function);
    if (auto* simple = button.as<QXButtonEx>()) simple->setLuaClickEvent(function);
    if (auto* skill = button.as<QXSkillNode>()) skill->setLuaClickEvent(function);
}

// True enables the widget, although scripts know this function as ButtonSetShowDisable;
// isEnabled() below follows the same sense.
void setEnabled(lua::OneOf<QXNormalButton, QXButtonEx, QXRadioButton, QXNormalCheckBox> button,
                bool enabled) {
    button.visit([&](engine::Control& control) { control.setEnabled(enabled); });
}

bool isEnabled(Button button) {
    const auto* normal = button.as<QXNormalButton>();
    // What isn't a QXNormalButton must be a QXButtonEx, as Button allows no third kind. Adding one
    // to Button would make this a null pointer, here and in hasAlphaTest().
    return normal ? normal->isEnabled() : button.as<QXButtonEx>()->isEnabled();
}

void setAlphaTest(Button button, lua::Flag on) {
    // The parameter is generic because the call is resolved on each class itself and not on
    // engine::Control.
    button.visit([&](auto& found) { found.setAlphaTest(on); });
}

int hasAlphaTest(Button button) {
    const auto* normal = button.as<QXNormalButton>();
    return normal ? normal->IsAlphaTest() : button.as<QXButtonEx>()->getAlphaTest();
}

// Replaces the choice that create() made from the parent, so a button in a list can be made to
// hold its touches after all.
void setSwallows(Button button, bool swallows) {
    button.visit([&](engine::Control& control) { control.setSwallowsTouches(swallows); });
}

using Sounding =
    lua::OneOf<QXNormalButton, TouchText, QXMenu, QXNormalCheckBox, QXRadioButtonGroup, QXNormalSlider,
               QXUISprite, QXSkillSetNode, QXSkillNode, QXItemNode, QXScrollFrame, QXTreeFrame>;

void setSound(Sounding widget, int sound) {
    // Compiled once for each class in Sounding, so a class added there needs a setSoundKey() that
    // takes a number.
    widget.visit([&](auto& found) { found.setSoundKey(sound); });
}

// Scripts still call it.
void doNothing() {}

// Rows that name a method of QXNormalButton, such as those for the title's text and the shine,
// serve that class alone. The rows with native functions on Button also accept a QXButtonEx.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_ButtonCreate", lua::native<create<Origin::engine>>},
    {"ButtonCreate", lua::native<create<Origin::window>>},
    {"ButtonSetImageID", lua::native<setPictures>},
    {"ButtonSetProp", lua::native<setState>},
    {"ButtonSetSize", lua::native<setSize>, "P_ButtonSetSize"},
    {"ButtonSetShine", lua::method<&QXNormalButton::PlayFlashBtn>},
    {"ButtonGetShine", lua::method<&QXNormalButton::IsPlayingFlash>},
    {"ButtonAddTipPic", lua::native<setMark>},
    {"ButtonShowTipPic", lua::method<&QXNormalButton::ShowTip>},
    {"ButtonSetText", lua::method<&QXNormalButton::SetBtnText>, "P_ButtonSetText"},
    {"ButtonGetText", lua::method<&QXNormalButton::GetBtnText>},
    {"ButtonSetFontSize", lua::native<setFontSize>, "P_ButtonSetFontSize"},
    {"ButtonSetStateTextColor", lua::native<setTitleColor>},
    {"ButtonSetTextColor", lua::native<setTitleColors>},
    {"ButtonSetClickLua", lua::native<setClickFunction>, "P_ButtonSetClickLua"},
    {"ButtonSetTouchBeginLua", lua::method<&QXNormalButton::SetTouchBeginLua>},
    {"ButtonSetShowDisable", lua::native<setEnabled>},
    {"ButtonGetShowDisable", lua::native<isEnabled>},
    {"ButtonSetCheckPoint", lua::native<setAlphaTest>},
    {"ButtonGetCheckPoint", lua::native<hasAlphaTest>},
    {"ButtonSetSwallow", lua::native<setSwallows>, "P_ButtonSetSwallow"},
    {"ButtonSetCanMoving", lua::method<&QXNormalButton::SetCanCarry>},
    {"ButtonSetSound", lua::native<setSound>, "P_ButtonSetSound"},
    {"ButtonSetUseTypeItem", lua::native<doNothing>},
};

}  // namespace

void registerButtonFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
