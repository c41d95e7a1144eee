// Menus. They are made at their parent's origin; the script places them. Their buttons are known by tags.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_menu.h"

namespace {

// One click function is given for the whole menu; addButton takes none, only a tag.
int createMenu(engine::Node& parent, const std::string& name, lua::PictureKey frame, int columns,
               const std::string& clickFunction) {
    return QXMenu::create(frame.id, columns, clickFunction)->joinWindow(parent, name);
}

int addButton(QXMenu& menu, const std::string& name, int tag, const std::string& caption,
              lua::PictureKey picture, engine::Color3 color) {
    // A button uses three pictures in a row, the given one and offsets 1 and 2. Its tag is for
    // getButton and removeButton, while its name makes the path under which it joins the menu.
    QXNormalButton* button =
        menu.AddMenuBtn(picture.id, picture.plus(1), picture.plus(2), caption, color, tag);
    // If the menu gives no button back, nothing is joined and the script gets 0.
    return button ? button->joinWindow(menu, name) : 0;
}

// The button may be held a little longer, under a finger; its path is free at once.
void removeButton(QXMenu& menu, int tag) {
    QXNormalButton* button = menu.GetMenuBtn(tag);
    if (!button) return;
    // The path has to be freed before DelMenuBtn, while the button is sure to exist, since its
    // name and address are needed for it. A new button can then take the same name straight away.
    CppLua::getInstance().DelNodeInfo(menu.getRootLayerID(), button->getNodeName(), button);
    menu.DelMenuBtn(tag);
}

int getButton(QXMenu& menu, int tag) {
    return bindings::handleOf(menu.GetMenuBtn(tag));
}

// The four margins run top, left, bottom, right, and then come the gaps. All six have the same
// type, so a swapped pair would compile without a word.
void setDistances(QXMenu& menu, lua::Length top, lua::Length left, lua::Length bottom, lua::Length right,
                  lua::Length columnGap, lua::Length rowGap) {
    menu.SetDistance(top, left, bottom, right, columnGap, rowGap);
}

void setFontSize(QXMenu& menu, lua::FontSize size) {
    menu.SetBtnFontSize(size);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"MenuCreate", lua::native<createMenu>},
    {"MenuAddItem", lua::native<addButton>},
    {"MenuDelItem", lua::native<removeButton>},
    {"MenuGetItem", lua::native<getButton>},
    {"MenuSetDistance", lua::native<setDistances>},
    {"MenuSetFontSize", lua::native<setFontSize>},
    {"MenuSetTouchThrough", lua::method<&QXMenu::SetTouchThrough>},
};

}  // namespace

void registerMenuFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
