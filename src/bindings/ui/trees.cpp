// Trees: menus, known by their tags, with items, known by their keys. A result of true only says that the
// handle was a tree's.
#include <algorithm>

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/lists/qx_tree_frame.h"

namespace {

using Tree = QXTreeFrame;

engine::Size treeSize(int width, int height) {
    return engine::Size(std::max(width, 10), std::max(height, 10));
}

template <Origin origin>
int createTree(engine::Node& parent, const std::string& name, int x, int y, lua::Length width,
               lua::Length height) {
    Tree* tree = Tree::create(treeSize(width, height));
    tree->SetAutoUpdate(false);
    tree->setVisible(true);
    tree->SetShowSelBoxVisible(true);
    tree->SetBacksetOpacity(255);
    return bindings::add(*tree, parent, name, origin, x, y);
}

// Layout and look.

void setLook(Tree& tree, lua::PictureKey selection, int selectionOpacity, lua::PictureKey closedMarker,
             lua::PictureKey openMarker, int markerX, int markerY, lua::FontSize fontSize,
             engine::Color3 color) {
    tree.SetTreePicData(selection.id, std::clamp(selectionOpacity, 0, 255), closedMarker.id, openMarker.id,
                        engine::Vec2(markerX, markerY), std::max<int>(fontSize, 10), color);
}

bool setSelectionPicture(Tree& tree, lua::PictureKey picture, int opacity, lua::Flag onTop) {
    tree.ResetSelBox(picture.id, opacity, onTop);
    return true;
}

bool showSelection(Tree& tree, bool shown) {
    tree.SetShowSelBoxVisible(shown);
    return true;
}

bool setBackOpacity(Tree& tree, int opacity) {
    tree.SetBacksetOpacity(opacity);
    return true;
}

bool resize(Tree& tree, lua::Length width, lua::Length height) {
    tree.ResetFrameSize(treeSize(width, height));
    return true;
}

bool layOut(Tree& tree) {
    tree.UpdateNodeFrame();
    tree.MoveToTop();
    return true;
}

// Adding and removing.

bool addMenu(Tree& tree, lua::PictureKey picture, const std::string& caption, int tag) {
    return tree.CreateTreeMenu(picture.id, picture.plus(1), picture.plus(3), picture.plus(2), picture.plus(1),
                               caption, tag);
}

int addItem(Tree& tree, int tag, int64_t key) {
    QXListNode* item = QXListNode::create();
    tree.AddItem(item, key, tag);
    item->SetParentList(&tree);
    return item->RegisterHandle();
}

bool removeItem(Tree& tree, int tag, int64_t key, bool dropEmptyMenu) {
    tree.DelItem(tag, key, dropEmptyMenu);
    return true;
}

bool emptyMenu(Tree& tree, int tag, bool dropMenu) {
    tree.DelMenu(tag, dropMenu);
    return true;
}

bool emptyAllMenus(Tree& tree, bool dropMenus) {
    tree.ReleaseAllItem(dropMenus);
    return true;
}

// Keys and the selection.

int64_t getKey(Tree&, QXListNode& item) {
    return item.GetKey();
}

double getKeyAsNumber(Tree&, QXListNode& item) {
    return static_cast<double>(item.GetKey());
}

double getSelectedKeyAsNumber(Tree& tree) {
    return static_cast<double>(tree.GetCurSelKey());
}

bool selectItem(Tree& tree, int tag, int64_t key) {
    tree.SetSelItem(tag, key);
    return true;
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_TreeCreate", lua::native<createTree<Origin::engine>>, "Nivra_P_TreeCreate"},
    {"TreeCreate", lua::native<createTree<Origin::window>>, "P_TreeCreate"},

    // Layout and look.
    {"TreeSetPicData", lua::native<setLook>, "P_TreeSetPicData"},
    {"TreeResetSelBox", lua::native<setSelectionPicture>, "P_TreeResetSelBox"},
    {"TreeSetSelBoxVisible", lua::native<showSelection>, "P_TreeSetSelBoxVisible"},
    {"TreeSetBacksetOpacity", lua::native<setBackOpacity>, "P_TreeSetBacksetOpacity"},
    {"TreeResetFrameSize", lua::native<resize>, "P_TreeResetFrameSize"},
    {"TreeUpdateItem", lua::native<layOut>, "P_TreeUpdateItem"},

    // Menus and items.
    {"TreeCreateMenu", lua::native<addMenu>, "P_TreeCreateMenu"},
    {"TreeAddNewItem", lua::native<addItem>, "P_TreeAddNewItem"},
    {"TreeDeleteItem", lua::native<removeItem>, "P_TreeDeleteItem"},
    {"TreeDeleteMenu", lua::native<emptyMenu>, "P_TreeDeleteMenu"},
    {"TreeDeleteAll", lua::native<emptyAllMenus>, "P_TreeDeleteAll"},
    {"TreeGetMenuCount", lua::method<&Tree::GetMenuCount>, "P_TreeGetMenuCount"},
    {"TreeGetItemCount", lua::method<&Tree::GetItemCount>, "P_TreeGetItemCount"},
    {"TreeGetAllItemCount", lua::method<&Tree::GetAllItemCount>, "P_TreeGetAllItemCount"},
    {"TreeGetItemKey", lua::native<getKey>, "P_TreeGetItemKey"},
    {"TreeGetItemKeyInt", lua::native<getKeyAsNumber>},

    // Selection and taps.
    {"TreeSetItemAct", lua::native<selectItem>, "P_TreeSetItemAct"},
    {"TreeGetCurSelItemKey", lua::method<&Tree::GetCurSelKey, Tree>, "P_TreeGetCurSelItemKey"},
    {"TreeGetCurSelItemKeyInt", lua::native<getSelectedKeyAsNumber>},
    {"TreeGetCurSelMenuKey", lua::method<&Tree::GetCurSelMenu>, "P_TreeGetCurSelMenuKey"},
    {"TreeGetCurSelItemIndex", lua::method<&Tree::GetSelItemIndex>, "P_TreeGetCurSelItemIndex"},
    {"TreeSetSingleClickEvent", lua::method<&Tree::setSingleClickLuaEvent, Tree>},
    {"TreeSetDoubleClickEvent", lua::method<&Tree::setDoubleClickLuaEvent, Tree>},
    {"TreeSetIDSingleClickEvent", lua::method<&Tree::setSingleClickLuaStrEvent>},
    {"TreeSetIDDoubleClickEvent", lua::method<&Tree::setDoubleClickLuaStrEvent>},
};

}  // namespace

void registerTreeFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
