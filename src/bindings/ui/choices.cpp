// Check boxes and radio buttons. The five pictures of each follow one id; which of them serves for which
// state differs from function to function, and the scripts' pictures are drawn to fit.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/controls/qx_radio_button.h"

namespace {

using CheckBox = QXNormalCheckBox;

// Check boxes.

void setUsualCaption(CheckBox& box, const std::string& caption) {
    // Size 20 and white are shared by createBox and setProperties, so a change here alters both.
    box.SetText(caption, 20, {255, 255, 255});
}

template <Origin origin>
int createBox(engine::Node& parent, const std::string& name, lua::PictureKey picture,
              const std::string& caption, int x, int y) {
    CheckBox* box = CheckBox::create();
    // The two origins differ in the last picture: offset 1 for Nivra_CheckBoxCreate, offset 3 for
    // CheckBoxCreate.
    box->LoadByPIR(picture.id, picture.plus(1), picture.plus(3), picture.plus(2),
                   picture.plus(origin == Origin::engine ? 1 : 3));
    if (!caption.empty()) setUsualCaption(*box, caption);
    if (bindings::liesInListItem(parent)) box->setSwallowsTouches(false);  // the list is dragged by it, too
    return bindings::add(*box, parent, name, origin, x, y);
}

// The unnamed int is read and ignored; it keeps the later arguments in the positions from which
// scripts pass them. The pictures given at creation are replaced, here with offsets 2, 3, 2, 3.
int setProperties(CheckBox& box, lua::Flag visible, lua::Flag enabled, int, lua::Flag ticked,
                  const std::string& caption, lua::PictureKey picture) {
    box.LoadByPIR(picture.id, picture.plus(2), picture.plus(3), picture.plus(2), picture.plus(3));
    box.setVisible(visible);
    box.setEnabled(enabled);
    box.setSelected(ticked);
    // Unlike at creation, an empty caption is passed on too. Size 20 and white are passed again,
    // whatever CheckBoxTextSetSizeColor was given before.
    setUsualCaption(box, caption);
    return 1;
}

int setPictures(CheckBox& box, lua::PictureKey picture) {
    box.LoadByPIR(picture.id, picture.plus(2), picture.plus(3), picture.plus(3), picture.plus(3));
    return 1;
}

void tick(CheckBox& box, lua::Flag ticked) {
    box.setSelected(ticked);
}

// The bool becomes an int, 1 or 0. In a Lua condition 0 counts as true, so scripts have to compare
// the result with a number.
int isTicked(CheckBox& box) {
    return box.isSelected();
}

// Either kind of widget is accepted, since the lambda takes both as their common base
// MarkedChoice.
void linkWidget(lua::OneOf<CheckBox, QXRadioButton> choice, engine::Node& other) {
    choice.visit([&](MarkedChoice& marked) { marked.SetLinkNode(&other); });
}

// Radio buttons.

// A group has a path, which those of its buttons begin with, but can't be looked up by it.
int createGroup(engine::Node& parent, const std::string& name, const std::string& changeFunction) {
    QXRadioButtonGroup* group = QXRadioButtonGroup::create();
    group->SetLua(changeFunction);
    group->SetLayerNode(&parent);
    // The handle is taken before the name is added to the path below; buttons are added later and
    // so join under the longer path.
    const int handle = group->joinWindow(parent, "");
    group->setName(name);
    group->setNodeName(group->getNodeName() + name);
    return handle;
}

// It is placed by the size of its picture, whatever size it is given.
template <Origin origin>
int addButton(QXRadioButtonGroup& group, const std::string& name, lua::PictureKey picture, int x, int y,
              lua::FineLength width, lua::FineLength height) {
    // The place is passed here, before the size is changed below, so a size from the script has no
    // part in placing the button.
    QXRadioButton* button = group.AddOneRadio(picture.id, picture.plus(1), picture.plus(3), picture.plus(2),
                                              picture.plus(3), x, y, origin == Origin::engine);
    // The tag is 1 for RadioBtnAdd and 0 for Nivra_RadioBtnAdd.
    button->setWndTag(origin == Origin::window);
    button->setSizeFollowsPicture(false);
    // Both measures must be above 0 to count: 50 by 0 leaves the button as AddOneRadio made it.
    if (width > 0 && height > 0) button->setContentSize({width, height});
    return button->joinWindow(group, name);
}

// An index without a button leaves the selection as it is. The check comes first, so that
// StopPlaySoundOnce isn't called without a selection to follow it.
void selectButton(QXRadioButtonGroup& group, int index) {
    if (!group.getButton(index)) return;
    group.StopPlaySoundOnce();
    group.select(index);
}

// The group hands its buttons out as a more general type. The cast relies on their being
// QXRadioButton, which is what AddOneRadio makes.
int getButton(QXRadioButtonGroup& group, int index) {
    return bindings::handleOf(static_cast<QXRadioButton*>(group.getButton(index)));
}

// Where lua::method has a second argument, it states the widget's type outright: the type of a
// member pointer names the class that declares the member, and that may be a base.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_CheckBoxCreate", lua::native<createBox<Origin::engine>>},
    {"CheckBoxCreate", lua::native<createBox<Origin::window>>},
    {"CheckSetProp", lua::native<setProperties>},
    {"CheckSetImageID", lua::native<setPictures>},
    {"CheckBoxSetCheck", lua::native<tick>},
    {"CheckBoxGetCheck", lua::native<isTicked>},
    {"CheckBoxTextSetSizeColor", lua::method<&CheckBox::SetFontSizeAndColor, CheckBox>},
    {"CheckBoxSetText", lua::method<&CheckBox::SetString, CheckBox>},
    {"CheckBoxSetTextEx", lua::method<&CheckBox::SetStringEx, CheckBox>},
    {"CheckBoxGetText", lua::method<&CheckBox::GetString, CheckBox>},
    {"CheckLinkWnd", lua::native<linkWidget>},
    {"CheckSetClickLua", lua::method<&CheckBox::SetLuaClickEvent>, "P_CheckSetClickLua"},

    {"RadioBtnCreate", lua::native<createGroup>, "P_RadioBtnCreate"},
    {"Nivra_RadioBtnAdd", lua::native<addButton<Origin::engine>>, "Nivra_P_RadioBtnAdd"},
    {"RadioBtnAdd", lua::native<addButton<Origin::window>>, "P_RadioBtnAdd"},
    {"RadioBtnSetSelect", lua::native<selectButton>, "P_RadioBtnSetSelect"},
    {"RadioBtnSetString", lua::method<&QXRadioButton::SetStringEx, QXRadioButton>},
    {"RadioBtnSetSizeColor", lua::method<&QXRadioButton::SetFontSizeAndColor, QXRadioButton>},
    {"RadioBtnGetRadioWithIndex", lua::native<getButton>, "P_RadioBtnGetRadioWithIndex"},
};

}  // namespace

void registerChoiceFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
