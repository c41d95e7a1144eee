// Scrolling lists. Their items are known by keys, and take their places with ListUpdateItem.
#include <limits>

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/lists/qx_scroll_frame.h"

namespace {

using List = QXScrollFrame;

// addLine gives its label this name and getText finds it by the same one, so the two have to
// agree.
constexpr const char* lineTextName = "ListText";

template <Origin origin>
int createList(engine::Node& parent, const std::string& name, int x, int y, lua::Length width,
               lua::Length height) {
    // A list is at least 10 by 10, so a width of 0 becomes 10.
    List* list = List::create(engine::Size(std::max<int>(width, 10), std::max<int>(height, 10)));
    // With this off, a script can add many items and have them laid out once, by ListUpdateItem,
    // rather than after every one.
    list->SetAutoUpdate(false);
    list->setVisible(true);
    list->SetShowSelBoxVisible(true);
    list->SetBacksetOpacity(255);
    return bindings::add(*list, parent, name, origin, x, y);
}

// Layout and look.

void setItemHeight(List& list, lua::Length height) {
    // Heights below 10 become 10: 3 gives 10, and 45 stays 45.
    list.SetItemHeight(std::max<int>(height, 10));
}

void resize(List& list, lua::FineLength width, lua::FineLength height) {
    // The minimum here is 20 for each measure, not the 10 that applies at creation.
    list.ResetItemSize({std::max<float>(20.f, width), std::max<float>(20.f, height)});
}

// Scripts call this after adding items; addItem, addLine and addRadioButton don't lay the list out
// themselves.
void layOut(List& list) {
    list.UpdateNodeFrame(true);
}

void setSelectionPicture(List& list, lua::PictureKey picture, int opacity, bool onTop) {
    list.ResetSelBox(picture.id, opacity, onTop);
}

// The result is true whatever was passed; it tells the script nothing about the former state.
bool showSelection(List& list, bool shown) {
    list.SetShowSelBoxVisible(shown);
    return true;
}

bool setBackOpacity(List& list, int opacity) {
    list.SetBacksetOpacity(opacity);
    return true;
}

// Adding and removing.

int addItem(List& list, int64_t key) {
    // The script gets a handle to the new item, through which it can fill it.
    return list.AddItem(key)->RegisterHandle();
}

void addLine(List& list, const std::string& text, lua::FontSize fontSize, engine::Color3 color) {
    // The new line's key is the greatest key plus 1: after 3 and 7 it is 8. At the greatest
    // int64_t that sum would overflow, which is undefined for signed numbers, so no line is added
    // then.
    if (list.GetCurMaxKey() == std::numeric_limits<int64_t>::max()) return;
    QXLabel* label = QXLabel::create(false);
    label->setFontSize(fontSize);
    label->setAnchorPoint({0.5f, 0.5f});
    label->setColor(color);
    label->setString(text);
    // Half the item's size, together with the anchor in the label's middle, centres the text: in
    // an item of 200 by 40 the label stands at 100, 20. The size is read now, so the label isn't
    // moved from here if the items are resized later.
    label->setPosition(engine::Vec2(list.GetItemSize()) / 2);
    list.AddItem(list.GetCurMaxKey() + 1)->addChild(label, 0, lineTextName);
}

// The pictures go in the same order of offsets as for RadioBtnAdd: 1, 3, 2, 3. The button is known
// by its key, like any other item.
int addRadioButton(List& list, lua::PictureKey picture, int64_t key) {
    return list
        .AddRadioBtn(picture.id, picture.plus(1), picture.plus(3), picture.plus(2), picture.plus(3), key)
        ->RegisterHandle();
}

// Unlike adding, removing lays the list out at once, so scripts needn't call ListUpdateItem after
// it.
void removeItem(List& list, int64_t key) {
    list.DelItem(key);
    list.UpdateNodeFrame(false);
}

void removeItemAt(List& list, int index) {
    // The index is turned into a key, which is copied before the item is deleted. An index without
    // an item does nothing.
    if (const QXListNode* item = list.GetItemWithIndex(index)) removeItem(list, item->GetKey());
}

// Of a line with several columns only the first item goes.
void removeLine(List& list, int line) {
    // A line is counted in rows, not in items: with 3 columns, one line can hold 3 items.
    const QXListNode* item = list.GetItemWithLine(line);
    if (!item) return;
    list.DelItem(item->GetKey());
    list.UpdateNodeFrame(true);
}

void clear(List& list) {
    list.ReleaseAllItem();
}

// Finding.

int getItem(List& list, int64_t key) {
    return bindings::handleOf(list.GetItem(key));
}

// The index is the item's position, which can change as others are removed; getItem goes by the
// key, which stays with the item.
int getItemAt(List& list, int index) {
    return bindings::handleOf(list.GetItemWithIndex(index));
}

// The key comes from the item alone. The list is unnamed and unused, but scripts have to pass it
// first.
int64_t getKey(List&, QXListNode& item) {
    return item.GetKey();
}

std::string getText(List& list, int line, int column) {
    const QXListNode* item = list.GetItemWithLineAndColumn(line, column);
    // The text is empty in three cases: there is no item at that place, the item has no child of
    // that name, or the child isn't a QXLabel. The dynamic_cast passes a null child on as null, so
    // one test below covers them all.
    const auto* label = item ? dynamic_cast<QXLabel*>(item->getChildByName(lineTextName)) : nullptr;
    return label ? label->getString() : "";
}

// Column 0 is the first one, so in a list with several columns the others are left out.
std::string getLineText(List& list, int line) {
    return getText(list, line, 0);
}

// A double holds whole numbers exactly up to 9007199254740992, which is 2 to the power of 53.
// Greater keys can be rounded: 9007199254740993 becomes 9007199254740992. ListGetCurSelKey goes to
// the list without this cast.
double getSelectedKeyAsNumber(List& list) {
    return static_cast<double>(list.GetCurSelKey());
}

// Two names are easily confused: ListSetCanTouch leads to SetCanSel, which concerns selecting, and
// ListBoxSetCanTouch to SetCanTouch.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_ListBoxCreate", lua::native<createList<Origin::engine>>},
    {"ListBoxCreate", lua::native<createList<Origin::window>>},

    // Layout and look.
    {"ListBoxItemHeight", lua::native<setItemHeight>, "P_ListBoxItemHeight"},
    {"ListBoxSetColumnNum", lua::method<&List::SetColumnCount>},
    {"ListResetFrameSize", lua::native<resize>, "P_ListResetFrameSize"},
    {"ListUpdateItem", lua::native<layOut>, "P_ListUpdateItem"},
    {"ListMoveToDown", lua::method<&List::MoveToDown, List>, "P_ListMoveToDown"},
    {"ListResetSelPic", lua::native<setSelectionPicture>, "P_ListResetSelPic"},
    {"ListSetSelBoxVisible", lua::native<showSelection>, "P_ListSetSelBoxVisible"},
    {"ListSetBacksetOpacity", lua::native<setBackOpacity>, "P_ListSetBacksetOpacity"},

    // Adding and removing.
    {"ListAddNewItem", lua::native<addItem>, "P_ListAddNewItem"},
    {"ListBoxAddString", lua::native<addLine>},
    {"ListAddRadioBtn", lua::native<addRadioButton>, "P_ListAddRadioBtn"},
    {"ListDeleteItem", lua::native<removeItem>, "P_ListDeleteItem"},
    {"ListDeleteItemWithIndex", lua::native<removeItemAt>},
    {"ListBoxDelString", lua::native<removeLine>},
    {"ListBoxClear", lua::native<clear>},

    // Finding.
    {"ListGetItem", lua::native<getItem>, "P_ListGetItem"},
    {"ListGetItemWithIndex", lua::native<getItemAt>, "P_ListGetItemWithIndex"},
    {"ListGetItemKey", lua::native<getKey>, "P_ListGetItemKey"},
    {"ListBoxGetString", lua::native<getText>},
    {"ListBoxGetLineString", lua::native<getLineText>},
    {"ListBoxGetItemCount", lua::method<&List::GetItemCount>},
    {"ListBoxGetLineCount", lua::method<&List::GetLineCount>},

    // Selection and touches.
    {"ListSetCurSel", lua::method<&List::SetSelItem>, "P_ListSetCurSel"},
    {"ListSetCurSelIndex", lua::method<&List::SetSelItemWithIndex>, "P_ListSetCurSelIndex"},
    {"ListGetCurSelIndex", lua::method<&List::GetSelItemIndex>, "P_ListGetCurSelIndex"},
    {"ListGetCurSelKey", lua::method<&List::GetCurSelKey, List>, "P_ListGetCurSelKey"},
    {"ListGetCurSelKeyInt", lua::native<getSelectedKeyAsNumber>},
    {"ListBoxGetCurSelCol", lua::method<&List::GetSelItemColumn>},
    {"ListSetSingleClickEvent", lua::method<&List::setSingleClickLuaEvent, List>,
     "P_ListSetSingleClickEvent"},
    {"ListSetCanTouch", lua::method<&List::SetCanSel, List>, "P_ListSetCanTouch"},
    {"ListBoxSetCanTouch", lua::method<&List::SetCanTouch, List>},
};

}  // namespace

void registerListFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
