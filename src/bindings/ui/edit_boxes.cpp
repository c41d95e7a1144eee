// Boxes to type in.
#include <algorithm>

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_edit_box.h"

namespace {

using Alignment = engine::Label::Horizontal;
using InputFlag = QXEditBox::InputFlag;
using InputMode = QXEditBox::InputMode;

// The grey is set again with every text, so a placeholder from the script looks like the one set
// at creation.
void setPlaceholder(QXEditBox& box, const std::string& text) {
    box.setPlaceholder(text);
    box.setPlaceholderColor({166, 166, 166});
}

template <Origin origin>
int createBox(engine::Node& parent, const std::string& name, int x, int y, lua::Length width,
              lua::Length height) {
    // A box is at least 10 by 10: a width of 0 becomes 10, and 200 stays 200. The type is spelled
    // out in std::max<int> because a lua::Length and an int literal would give it two different
    // types to choose from.
    QXEditBox* box =
        QXEditBox::create(engine::Size(std::max<int>(width, 10), std::max<int>(height, 10)), nullptr);
    box->setFontSize(20);
    box->setTextColor({255, 255, 255});
    // This limit holds until EditSetMaxCharNum or EditSetBNumber sets another.
    box->setMaxLength(255);
    setPlaceholder(*box, "");
    return bindings::add(*box, parent, name, origin, x, y);
}

// The unnamed int is ignored and keeps the later arguments in their positions. Switching to
// numbers here leaves the maximum length alone, which EditSetBNumber does not.
int setProperties(QXEditBox& box, lua::Flag visible, lua::Flag enabled, int, lua::Flag centred,
                  engine::Color3 color, lua::Flag numbersOnly, const std::string& text) {
    box.setVisible(visible);
    box.setEnabled(enabled);
    // False leaves the alignment as it was; to move the text back to a side, scripts use
    // EditSetHorizontalAlignment.
    if (centred) box.setAlignment(Alignment::center);
    box.setTextColor(color);
    box.setInputMode(numbersOnly ? InputMode::numbers : InputMode::any);
    box.setText(text);
    return 1;
}

// The text.

void setText(QXEditBox& box, const std::string& text) {
    box.setText(text);
    // CppLua hears of an emptied box only from here: setNumber and setProperties set the text
    // without this call.
    if (text.empty()) CppLua::getInstance().ClearEditBox(&box);
}

// Without the brackets of mark-up.
std::string getText(QXEditBox& box) {
    // The replacing is done on a copy, so the box keeps what was typed. The length stays the same:
    // "<b>5" is returned as "*b*5".
    std::string text = box.getText();
    std::replace(text.begin(), text.end(), '<', '*');
    std::replace(text.begin(), text.end(), '>', '*');
    return text;
}

// The input mode isn't changed. In a box that isn't set to numbers the figure is shown, but
// getNumber gives 0 for it.
void setNumber(QXEditBox& box, int number) {
    box.setText(std::to_string(number));
}

// Outside the numbers mode the text isn't read at all. An empty box gives 0 as well, since atoi
// finds no digits.
int getNumber(QXEditBox& box) {
    return box.getInputMode() == InputMode::numbers ? std::atoi(box.getText().c_str()) : 0;
}

bool centre(QXEditBox& box) {
    box.setAlignment(Alignment::center);
    return true;
}

// 0 is left and 1 is centre; any other number, such as 2 or -1, is right.
bool align(QXEditBox& box, int side) {
    box.setAlignment(side == 0 ? Alignment::left : side == 1 ? Alignment::center : Alignment::right);
    return true;
}

// Rules of typing. Numbers, one line and several lines are one setting: each ends the others.

void setNumbersOnly(QXEditBox& box, lua::Flag numbersOnly) {
    box.setInputMode(numbersOnly ? InputMode::numbers : InputMode::any);
    // Nine digits make at most 999999999, which fits a 32-bit int when getNumber reads it; ten
    // could pass 2147483647. Switching the rule off leaves the limit at 9 until EditSetMaxCharNum
    // changes it.
    if (numbersOnly) box.setMaxLength(9);
}

// This gives 1 or 0, while isSingleLine gives a bool. In Lua 1 is not equal to true, so changing
// either type would break comparisons in scripts.
int isNumbersOnly(QXEditBox& box) {
    return box.getInputMode() == InputMode::numbers;
}

// 0 asks for one line, and any other number for several.
void setMultiLine(QXEditBox& box, double multiLine) {
    box.setInputMode(multiLine == 0 ? InputMode::singleLine : InputMode::any);
}

// After EditSetMultiLineEdit with 0 this is true. In the numbers mode it is false, as it is with
// several lines.
bool isSingleLine(QXEditBox& box) {
    return box.getInputMode() == InputMode::singleLine;
}

void setPassword(QXEditBox& box, lua::Flag password) {
    // Switching the password off sets the capitals flag; whatever flag was there before is not
    // restored.
    box.setInputFlag(password ? InputFlag::password : InputFlag::capitals);
}

int isPassword(QXEditBox& box) {
    return box.getInputFlag() == InputFlag::password;
}

void setMaxLength(QXEditBox& box, int characters) {
    // 0 and negative limits become 1, so a box can take at least one character.
    box.setMaxLength(std::max(characters, 1));
}

int getMaxLength(QXEditBox& box) {
    return box.getMaxLength();
}

void setEnabled(QXEditBox& box, lua::Flag enabled) {
    box.setEnabled(enabled);
}

int isEnabled(QXEditBox& box) {
    return box.isEnabled();
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_EditCreate", lua::native<createBox<Origin::engine>>},
    {"EditCreate", lua::native<createBox<Origin::window>>},
    {"EditSetProp", lua::native<setProperties>},
    {"EditSetPlaceHolder", lua::native<setPlaceholder>},
    {"EditSetTextM", lua::native<setText>},
    {"EditGetTextM", lua::native<getText>},
    {"EditSetInt", lua::native<setNumber>},
    {"EditGetInt", lua::native<getNumber>},
    {"EditSetTextColor", lua::method<&QXEditBox::setTextColor, QXEditBox>},
    {"EditSetFontM", lua::method<&QXEditBox::setFontName, QXEditBox>},
    {"EditSetFontCenter", lua::native<centre>},
    {"EditSetHorizontalAlignment", lua::native<align>},
    {"EditSetBNumber", lua::native<setNumbersOnly>},
    {"EditGetBNumber", lua::native<isNumbersOnly>},
    {"EditSetCheckNum", lua::method<&QXEditBox::SetCheckNum>},
    {"EditSetMultiLineEdit", lua::native<setMultiLine>},
    {"EditGetMultiLineEdit", lua::native<isSingleLine>},  // the opposite of its name, as scripts expect
    {"EditSetIsPassWord", lua::native<setPassword>},
    {"EditGetIsPassWord", lua::native<isPassword>},
    {"EditSetMaxCharNum", lua::native<setMaxLength>},
    {"EditGetMaxCharNum", lua::native<getMaxLength, 1>},
    {"EditSetCanEdit", lua::native<setEnabled>},
    {"EditGetCanEdit", lua::native<isEnabled>},
};

}  // namespace

void registerEditBoxFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
