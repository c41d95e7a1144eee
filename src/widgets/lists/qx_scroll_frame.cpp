/*
 * Keeps a list of child nodes by key, lays them out in lines and columns, and tells scripts which
 * one is selected. One container holds the order, one finds items by key, and a queue keeps
 * removed nodes for reuse. After changing the list, callers run UpdateNodeFrame, which places the
 * items, sets the column's height and settles the scroll position. The selection is remembered by
 * key, so it stays with its item when the indices shift.
 */
#include "widgets/lists/qx_scroll_frame.h"

#include <algorithm>
#include <cmath>

#include "lua/script.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Size;
using engine::Vec2;

namespace {

enum Order { boxBelow = 1, itemOrder = 10, boxAbove = 255 };
constexpr const char* radioName = "QXRadioButton";

}  // namespace

QXScrollFrame::QXScrollFrame() : ScrollingFrame(nodeType) {}

// An item may outlive the list, so its pointer to the list's cell size is cleared.
QXScrollFrame::~QXScrollFrame() {
    for (QXListNode* item : m_items) item->setUserData(nullptr);
}

bool QXScrollFrame::init(const Size& size, bool twoColumns) {
    auto* background = QXStretchScale9Sprite::create();
    background->loadPIR("6000100131");
    if (!ScrollingFrame::init(background, 0, boxBelow)) return false;
    m_columns = twoColumns ? 2 : 1;
    // The width is that of the whole frame, even with two columns, until SetItemHeight divides it.
    m_cellSize = {size.width, 0};
    setUserData(&m_frameSize);
    ResetItemSize(size);
    return true;
}

void QXScrollFrame::setVisible(bool visible) {
    m_madeVisible = visible;
    ScrollingFrame::setVisible(visible);
}

// Adding and removing.

QXListNode* QXScrollFrame::AddItem(int64_t key) {
    m_largestKey = std::max(m_largestKey, key);
    const int tag = GetItemCount() + 1;
    // For an unknown key this adds a null entry, which the next line fills through the reference.
    // A known key keeps its item and its place in the order.
    QXListNode*& item = m_itemsByKey[key];
    if (!item) m_items.push_back(item = takeItem());
    item->setContentSize(m_cellSize);
    // The items share this pointer, so a later SetItemHeight shows through it at once, while their
    // content size stays as it was.
    item->setUserData(&m_cellSize);
    item->setVisible(true);
    item->setTag(tag);
    item->SetKey(key);
    return item;
}

QXListNode* QXScrollFrame::takeItem() {
    // A parked node is still a child of the column and needs no adding. Whether it is meant for
    // scripts was settled when it was created.
    if (m_parked.empty()) {
        QXListNode* item = QXListNode::create(m_itemsForScripts);
        item->SetParentList(this);
        m_content->addChild(item, itemOrder);
        return item;
    }
    QXListNode* item = m_parked.front();
    m_parked.pop_front();
    return item;
}

QXRadioButton* QXScrollFrame::AddRadioBtn(const std::string& back, const std::string& backSelected,
                                          const std::string& cross, const std::string& backDisabled,
                                          const std::string& crossDisabled, int64_t key) {
    if (!m_radios) {
        addChild(m_radios = QXRadioButtonGroup::create());
        m_radios->setChangeListener({this, &QXScrollFrame::onRadioSelected});
        m_radios->setTellsLate(false);  // the tap on the row is told anyway
    }
    QXListNode* item = GetItem(key);
    if (!item) item = AddItem(key);
    // The button goes to the middle of the cell in whole units: 201 by 61 gives 100 and 30.
    QXRadioButton* button =
        m_radios->AddOneRadio(back, backSelected, cross, backDisabled, crossDisabled,
                              std::trunc(m_cellSize.width / 2), std::trunc(m_cellSize.height / 2), true);
    item->addChild(button, 0, radioName);
    button->setSwallowsTouches(false);
    return button;
}

void QXScrollFrame::DelItem(int64_t key) {
    QXListNode* item = GetItem(key);
    if (!item) return;
    // The item leaves the list before it is parked, so that scripts which run meanwhile find it
    // gone.
    unlist(item);
    park(item);
}

void QXScrollFrame::DelItemWithIndex(int index, bool) {
    if (const QXListNode* item = GetItemWithIndex(index)) DelItem(item->GetKey());
}

void QXScrollFrame::ReleaseAllItem(bool) {
    if (m_radios) m_radios->removeAllButtons();
    m_largestKey = 0;
    m_selectedKey = noKey;
    m_selectionBox->setVisible(false);
    m_itemsByKey.clear();
    // The items are held and the list is emptied before the first one is parked, as scripts may
    // add items or delete nodes during the loop.
    const std::vector<engine::Ref<QXListNode>> items(m_items.begin(), m_items.end());
    m_items.clear();
    for (QXListNode* item : items) park(item);
}

// Takes the item out of the order, the lookup, the radio group and the selection, but leaves the
// node itself alone: DelItem then parks it, while forget lets it go.
void QXScrollFrame::unlist(const QXListNode* item) {
    std::erase(m_items, item);
    m_itemsByKey.erase(item->GetKey());
    if (m_radios) m_radios->removeButton(dynamic_cast<QXRadioButton*>(item->getChildByName(radioName)));
    if (item->GetKey() == m_selectedKey) m_selectedKey = noKey;
    showSelection();
}

// The children go last: their scripts may do anything to the list when they hear of it.
void QXScrollFrame::park(QXListNode* item) {
    // Parked items no longer point to the cell size, so the destructor has to clear only the
    // listed ones.
    item->setUserData(nullptr);
    if (item->getParent() != m_content) return;
    // Both stay alive to the end of the function, whatever the scripts drop. They may also take
    // the item out of the column, so its parent is checked again before it is queued for reuse.
    const engine::Ref<engine::Node> list(this), held(item);
    item->setPosition(1000, -200);
    item->setVisible(false);
    if (m_emptiesRemoved) item->removeAllChildren();
    if (item->getParent() == m_content) m_parked.push_back(item);
}

void QXScrollFrame::forget(const engine::Node* node) {
    std::erase(m_parked, node);
    if (const auto found = std::find(m_items.begin(), m_items.end(), node); found != m_items.end()) {
        (*found)->setUserData(nullptr);
        // The erasing in unlist invalidates the iterator, but the pointer is passed by value and
        // stays good.
        unlist(*found);
    }
}

// Finding.

QXListNode* QXScrollFrame::GetItem(int64_t key) const {
    const auto found = m_itemsByKey.find(key);
    return found == m_itemsByKey.end() ? nullptr : found->second;
}

QXListNode* QXScrollFrame::GetItemWithIndex(int index, bool) const {
    return index >= 0 && index < GetItemCount() ? m_items[index] : nullptr;
}

QXListNode* QXScrollFrame::GetItemWithLineAndColumn(int line, int column) const {
    const int64_t index = int64_t{line} * m_columns + column;
    return line >= 0 && column >= 0 && index < GetItemCount() ? m_items[index] : nullptr;
}

int QXScrollFrame::GetLineCount() const {
    // Rounded up: 5 items in 2 columns make 4 / 2 + 1 = 3 lines. An empty list needs its own case,
    // as -1 / 2 + 1 would give 1.
    return m_items.empty() ? 0 : (GetItemCount() - 1) / m_columns + 1;
}

int QXScrollFrame::indexOf(const QXListNode* item) const {
    const auto found = std::find(m_items.begin(), m_items.end(), item);
    return found == m_items.end() ? -1 : static_cast<int>(found - m_items.begin());
}

// Layout.

void QXScrollFrame::SetItemHeight(int height) {
    m_cellSize = {m_frameSize.width / m_columns, static_cast<float>(height)};
    m_selectionBox->setSize(m_cellSize);
}

void QXScrollFrame::SetColumnCount(int columns) {
    if (columns == m_columns) return;
    // At least 1, because widths and indices are divided by it, and placeItems steps by it and
    // would never end with 0.
    m_columns = std::max(columns, 1);
    m_cellSize.width = std::trunc(m_frameSize.width / m_columns);
}

void QXScrollFrame::ResetItemSize(const Size& size) {
    m_frameSize = size;
    resize(size, 0);
}

void QXScrollFrame::UpdateNodeFrame(bool resetPosition) {
    // This comes first: the selection box is put on an item's new place, and the scrolling depends
    // on the new height.
    placeItems();
    if (m_items.empty()) m_selectedKey = noKey;
    showSelection();
    if (resetPosition || m_items.empty()) {
        if (m_locksDown) {
            MoveToDown();
        } else {
            MoveToTop();
        }
    } else {
        // The position is kept, except where a shorter list no longer reaches that far.
        keepWithinEnd();
    }
}

// The first item of each line counts for the column's height, the last one for the place of the next line.
void QXScrollFrame::placeItems() {
    int height = 0;
    for (size_t i = 0; i < m_items.size(); i += m_columns)
        height = static_cast<int>(height + widgets::sizeOf(*m_items[i]).height);
    setColumnHeight(height);

    // Lines go downwards from the upper edge. With a top of 150, two columns and items of 100 by
    // 50 anchored at their middle, the third item gets x = 50 and y = 100 - 25 = 75.
    float top = m_content->getContentSize().height;
    int column = 0;
    for (QXListNode* item : m_items) {
        const Size size = widgets::sizeOf(*item);
        const Vec2 anchor = item->getAnchorPoint();
        item->setPosition((anchor.x + column) * size.width, std::trunc(top - (1 - anchor.y) * size.height));
        column = (column + 1) % m_columns;
        if (column == 0) top = std::trunc(top - size.height);
    }
}

// Position.

void QXScrollFrame::SetMovePos(const Vec2& position) {
    moveTo(position.y);
}

bool QXScrollFrame::IsInDown() const {
    // Only the whole part of the position counts: with an end of 100, 99.6 is taken as 99 and
    // isn't down yet.
    return getEnd() == std::trunc(GetCurPos().y);
}

bool QXScrollFrame::IsHightThanFrame() const {
    return m_content->getContentSize().height > m_frameSize.height;
}

void QXScrollFrame::MoveBegin() {
    // Items that were hidden at the last stop must be visible before the column moves, or gaps
    // would scroll into view.
    for (QXListNode* item : m_items) item->setVisible(true);
}

void QXScrollFrame::MoveEnd() {
    Span view = getView();
    // The span reaches one cell further down than the view: a bottom of 200 becomes 150 with cells
    // 50 high.
    view.bottom -= m_cellSize.height;
    for (QXListNode* item : m_items) cull(*item, view);
}

// Selection.

int QXScrollFrame::GetSelItemIndex() const {
    // The key is compared first, since an item may really have the key noKey. A key without an
    // item gives -1 too, through the null that GetItem returns.
    return m_selectedKey == noKey ? -1 : indexOf(GetItem(m_selectedKey));
}

int QXScrollFrame::GetSelItemColumn() const {
    // No selection counts as index 0. With one column the result is the index itself: item 3 gives
    // 3, but 1 in two columns.
    const int index = std::max(GetSelItemIndex(), 0);
    return m_columns > 1 ? index % m_columns : index;
}

void QXScrollFrame::SetSelItem(int64_t key) {
    m_selectedKey = key;
    m_selectionBox->setVisible(false);
    const int index = GetSelItemIndex();
    // With radio buttons the group reports the choice through onRadioSelected, so it isn't
    // announced here as well.
    if (m_radios) return m_radios->select(index);
    announceSelection(index);
}

void QXScrollFrame::SetSelItemWithIndex(int index) {
    m_selectedKey = noKey;
    m_selectionBox->setVisible(false);
    const QXListNode* item = GetItemWithIndex(index);
    // An index outside the list just clears the selection.
    if (!item) return;
    if (m_radios) return m_radios->select(index);
    m_selectedKey = item->GetKey();
    announceSelection(index);
}

// An item may have the key that otherwise stands for no selection.
void QXScrollFrame::announceSelection(int index) {
    const QXListNode* item = GetItem(m_selectedKey);
    if (!item) return;
    // The box is placed before the script runs, as the script may change the list.
    showSelection();
    tellScript(m_singleClickLua, *item, index);
}

void QXScrollFrame::onRadioSelected(QXRadioButton* button, int index) {
    // AddRadioBtn puts each button directly into its item, so the parent tells which row was
    // chosen.
    const auto* item = dynamic_cast<const QXListNode*>(button->getParent());
    if (!item || m_singleClickLua.empty()) return;
    m_selectedKey = item->GetKey();
    tellScript(m_singleClickLua, *item, index);
}

void QXScrollFrame::ShowSelect(QXUISprite* box, QXListNode* item, bool show) {
    if (!box) return;
    if (!show || !m_showsBox) return box->setVisible(false);
    // Without an item, the box stays as it is.
    if (item) placeBox(*box, *item, widgets::sizeOf(*item));
}

void QXScrollFrame::showSelection() {
    QXListNode* item = GetItem(m_selectedKey);
    ShowSelect(m_selectionBox, item, item != nullptr);
}

void QXScrollFrame::ResetSelBox(const std::string& picture, int opacity, bool onTop) {
    loadSelectionBox(picture, opacity, onTop ? boxAbove : boxBelow);
    m_selectionBox->setSize(m_cellSize);
}

void QXScrollFrame::tellScript(const std::string& function, const QXListNode& item, int index) const {
    if (function.empty()) return;
    // The key is sent as text and as a number. Where Lua's numbers are doubles, only the text is
    // exact for all keys beyond 2 to the power of 53.
    LuaControl::GetInstance()->CallFunc(function, "%ui%i%s%ll", item.getThisHandleID(), index,
                                        std::to_string(item.GetKey()), item.GetKey());
}
