/*
 * Shows menus and their items as rows of one scrolling column and keeps track of the selected
 * item. Whatever changes the rows ends in UpdateNodeFrame(), which reads from the headers' ticks
 * which menus are open, sizes and stacks the rows, moves the selection box and brings the column
 * back within its ends. Removed rows leave m_menus through forget(), which the column calls while
 * the row is still alive. A tap comes from the base class to onTap(), which selects the item and
 * tells the script or, failing that, the callback set in code. The selection is stored as tag and
 * key, not as a pointer, so it outlasts a closed menu.
 */
#include "widgets/lists/qx_tree_frame.h"

#include <algorithm>
#include <cmath>

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Size;
using engine::Vec2;

namespace {

// Rows are added to the column with order 0, so the selection box lies either under all of them or
// over them.
enum BoxOrder { belowRows = -1, aboveRows = 255 };
constexpr float border = 2;

// The header's tick is the only record of this state, so ticking it in code opens the menu at the
// next layout.
bool isOpen(const QXTreeMenuData& menu) {
    return menu.header->isSelected();
}

// With equal keys in one menu the first item is found. The end of the list means that there is
// none.
auto findItem(const QXTreeMenuData& menu, int64_t key) {
    return std::find_if(menu.items.begin(), menu.items.end(),
                        [key](const QXListNode* item) { return item->GetKey() == key; });
}

}  // namespace

QXTreeFrame::QXTreeFrame() : ScrollingFrame(nodeType) {}

QXTreeFrame::~QXTreeFrame() = default;

bool QXTreeFrame::init(const Size& size) {
    // The background has to exist before the base class is set up, which adopts it as a child.
    m_back = QXLuaScale9Sprite::create();
    m_back->loadPIR("6000300030");
    if (!ScrollingFrame::init(m_back, 1, belowRows)) return false;
    m_givesWay = true;
    // Comes last, because the layout it may start needs the column and the selection box made by
    // the base class.
    ResetFrameSize(size);
    return true;
}

void QXTreeFrame::setVisible(bool visible) {
    if (visible == isVisible()) return;
    ScrollingFrame::setVisible(visible);
    // Resizing while hidden skips the layout, so it is made up for here.
    if (visible) UpdateNodeFrame();
}

// Look.

void QXTreeFrame::SetTreePicData(const std::string& selectionPicture, int selectionOpacity,
                                 const std::string& closedMarker, const std::string& openMarker,
                                 const Vec2& markerPosition, int fontSize, const engine::Color3& color) {
    // The order of the box is kept, and without a picture it becomes fully transparent. Loading
    // also hides it until the next UpdateSelect().
    loadSelectionBox(selectionPicture, selectionPicture.empty() ? 0 : selectionOpacity,
                     m_selectionBox->getOrder());
    m_closedMarker = closedMarker;
    m_openMarker = openMarker;
    m_markerPosition = markerPosition;
    m_fontSize = fontSize;
    m_textColor = color;
}

void QXTreeFrame::ResetSelBox(const std::string& picture, int opacity, bool onTop) {
    loadSelectionBox(picture, opacity, onTop ? aboveRows : belowRows);
}

void QXTreeFrame::ResetFrameSize(const Size& size) {
    // This puts the column back to its start and to the height of the frame, so the rows need a
    // new layout afterwards.
    resize(size, border);
    m_back->setSize(size);
    if (isVisible() && IsAutoUpdate()) UpdateNodeFrame();
}

// Adding.

bool QXTreeFrame::CreateTreeMenu(const std::string& back, const std::string& backSelected,
                                 const std::string& cross, const std::string& backDisabled,
                                 const std::string& crossDisabled, const std::string& text, int tag) {
    // A tag that is already in use counts as success, and the existing menu keeps its look and its
    // items.
    if (findMenu(tag)) return true;
    QXTreeMenuData menu;
    menu.header = QXNormalCheckBox::create();
    // The frame has to receive touches on headers too, or the column couldn't be dragged from
    // there.
    menu.header->setSwallowsTouches(false);
    menu.header->LoadByPIR(back, backSelected, cross, backDisabled, crossDisabled);
    // The callback asks a widget pointer instead of using this, because a header may be held
    // elsewhere and outlive the tree.
    menu.header->setSelectCallback([tree = WidgetPointer(this)](engine::CheckBox*, engine::CheckBox::Event) {
        if (tree.get()) static_cast<QXTreeFrame*>(tree.get())->UpdateNodeFrame();
    });
    // The tag on the header is the menu's only identity; findMenu() reads it from there.
    m_content->addChild(menu.header, 0, tag);
    if (!text.empty()) {
        engine::Label* label = engine::Label::create();
        label->setFontSize(m_fontSize);
        label->setColor(m_textColor);
        label->setString(text);
        label->setPosition(Vec2(menu.header->getContentSize()) / 2);
        menu.header->addChild(label, 1);
    }
    if (!m_closedMarker.empty()) {
        menu.marker = QXUISprite::create(m_closedMarker);
        menu.marker->setPosition(m_markerPosition);
        menu.marker->setVisible(false);
        menu.header->addChild(menu.marker, 0);
    }
    // No layout happens here. The header gets its place in the next UpdateNodeFrame(), so several
    // menus can be made before one layout.
    m_menus.push_back(std::move(menu));
    return true;
}

void QXTreeFrame::AddItem(QXListNode* item, int64_t key, int tag) {
    QXTreeMenuData* menu = findMenu(tag);
    // An item that already has a parent is refused: it may sit in another list, or in this one
    // under another menu.
    if (!item || item->getParent() || !menu) return;
    item->SetKey(key);
    m_content->addChild(item, 0);
    // The menu keeps a plain pointer. The item lives as a child of the column, and forget() takes
    // the pointer out before the column lets go of it.
    menu->items.push_back(item);
    showMarker(*menu);
    if (isOpen(*menu)) return UpdateNodeFrame();
    // In a closed menu the item takes up no height, so hiding it is enough and the other rows stay
    // where they are.
    item->SetTrueHide(true);
    item->setVisible(false);
}

void QXTreeFrame::showMarker(const QXTreeMenuData& menu) const {
    if (!menu.marker) return;
    menu.marker->setVisible(!menu.items.empty());
    const std::string& picture = isOpen(menu) ? m_openMarker : m_closedMarker;
    // This runs for every menu at each layout, so the picture is loaded only when it really
    // changes.
    if (menu.marker->getPicName() != picture) menu.marker->loadPIR(picture);
}

// Removing. Rows leave the menus in forget(), whoever removes them.

void QXTreeFrame::DelItem(int tag, int64_t key, bool dropEmptyMenu) {
    QXListNode* item = GetItem(tag, key);
    if (!item) return;
    // The last item goes by way of DelMenu(), which can take the header along.
    if (GetItemCount(tag) == 1) return DelMenu(tag, dropEmptyMenu);
    remove({item});
}

void QXTreeFrame::DelMenu(int tag, bool dropMenu) {
    const QXTreeMenuData* menu = tag >= 0 ? findMenu(tag) : nullptr;
    if (!menu) return;
    // Cleared beforehand, or forget() would hand the selection on from item to item while they are
    // removed.
    if (tag == m_selectedMenu) m_selectedKey = noKey;
    std::vector<engine::Ref<engine::Node>> rows;
    collectRows(*menu, dropMenu, rows);
    remove(rows);
}

void QXTreeFrame::ReleaseAllItem(bool dropMenus) {
    if (m_menus.empty()) return;
    m_selectedKey = noKey;
    m_selectedMenu = noMenu;
    // All rows are gathered first, because each removal changes m_menus and its lists through
    // forget().
    std::vector<engine::Ref<engine::Node>> rows;
    for (const QXTreeMenuData& menu : m_menus) collectRows(menu, dropMenus, rows);
    remove(rows);
}

void QXTreeFrame::collectRows(const QXTreeMenuData& menu, bool dropMenu,
                              std::vector<engine::Ref<engine::Node>>& rows) const {
    // Items go before their header, so forget() finds the menu already empty when the header
    // leaves.
    rows.insert(rows.end(), menu.items.begin(), menu.items.end());
    if (dropMenu) rows.emplace_back(menu.header);
}

// The rows are held until the tree is whole again: their scripts may do anything when they are destroyed.
void QXTreeFrame::remove(const std::vector<engine::Ref<engine::Node>>& rows) {
    // The column reports each row to forget() as it goes, and one layout afterwards serves them
    // all.
    for (engine::Node* row : rows) row->removeFromParent();
    UpdateNodeFrame();
}

// A child of the column that is neither header nor item, such as the selection box, passes through
// without effect.
void QXTreeFrame::forget(const engine::Node* node) {
    for (auto menu = m_menus.begin(); menu != m_menus.end(); ++menu) {
        const bool hasSelection = menu->header->getTag() == m_selectedMenu;
        if (menu->header == node) {
            if (hasSelection) m_selectedMenu = noMenu, m_selectedKey = noKey;
            // Removing an item calls forget() again. The items are therefore held in a copy and
            // the menu is erased first, so the nested calls find nothing to change and no iterator
            // is used after them.
            const std::vector<engine::Ref<QXListNode>> items(menu->items.begin(), menu->items.end());
            m_menus.erase(menu);
            for (QXListNode* item : items) item->removeFromParent();
            return;
        }
        const auto item = std::find(menu->items.begin(), menu->items.end(), node);
        if (item == menu->items.end()) continue;
        // The selection goes to the item that moves up into its place.
        const bool wasSelected = hasSelection && (*item)->GetKey() == m_selectedKey;
        const auto next = menu->items.erase(item);
        // With the keys 5, 7 and 9 and 7 selected, removing 7 selects 9. Removing a selected 9
        // leaves no selection, as nothing moves up.
        if (wasSelected) m_selectedKey = next == menu->items.end() ? noKey : (*next)->GetKey();
        return;
    }
}

// Finding.

const QXTreeMenuData* QXTreeFrame::findMenu(int tag) const {
    const auto found = std::find_if(m_menus.begin(), m_menus.end(), [tag](const QXTreeMenuData& menu) {
        return menu.header->getTag() == tag;
    });
    return found == m_menus.end() ? nullptr : &*found;
}

// The pointer is good only until a menu is added or removed, since the menus lie directly in the
// vector.
QXTreeMenuData* QXTreeFrame::findMenu(int tag) {
    return const_cast<QXTreeMenuData*>(std::as_const(*this).findMenu(tag));
}

QXListNode* QXTreeFrame::GetItem(int tag, int64_t key) const {
    const QXTreeMenuData* menu = findMenu(tag);
    // Negative tags and keys find nothing, so a selection with noMenu gives null as well.
    if (!menu || tag < 0 || key < 0) return nullptr;
    const auto found = findItem(*menu, key);
    return found == menu->items.end() ? nullptr : *found;
}

int QXTreeFrame::GetItemCount(int tag) const {
    const QXTreeMenuData* menu = findMenu(tag);
    return menu ? static_cast<int>(menu->items.size()) : 0;
}

int QXTreeFrame::GetAllItemCount() const {
    size_t count = 0;
    for (const QXTreeMenuData& menu : m_menus) count += menu.items.size();
    return static_cast<int>(count);
}

// Layout.

template <class Visit>
void QXTreeFrame::forEachRow(Visit visit) const {
    for (const QXTreeMenuData& menu : m_menus) {
        visit(*menu.header);
        for (QXListNode* item : menu.items) {
            // Relies on the flags set by AddItem() and UpdateNodeFrame(), not on visibility, which
            // also changes with scrolling.
            if (!item->GetTrueHide()) visit(*item);
        }
    }
}

void QXTreeFrame::UpdateNodeFrame() {
    // Flags and sizes have to be settled first, because the height and the places below are worked
    // out from them.
    for (const QXTreeMenuData& menu : m_menus) {
        showMarker(menu);
        for (QXListNode* item : menu.items) {
            item->SetTrueHide(!isOpen(menu));
            if (isOpen(menu)) {
                item->setContentSize(GetNodeCurSize(item));
            } else {
                item->setVisible(false);
            }
        }
    }
    int height = 0;
    forEachRow([&](const Node& row) { height = static_cast<int>(height + row.getContentSize().height); });
    setColumnHeight(height);
    // Rows are stacked downwards from the upper edge. In a column 300 high, a header of 40
    // anchored at its middle stands at 280, and an item of 60 anchored at its bottom follows at
    // 200.
    float top = m_content->getContentSize().height;
    forEachRow([&](Node& row) {
        const Size size = row.getContentSize();
        const Vec2 anchor = row.getAnchorPoint();
        row.setPosition(anchor.x * size.width, std::trunc(top - (1 - anchor.y) * size.height));
        top = std::trunc(top - size.height);
    });

    if (m_menus.empty()) m_selectedKey = noKey, m_selectedMenu = noMenu;
    // The box copies the item's position, so it can move only after the rows have theirs.
    UpdateSelect();
    if (m_menus.empty()) return MoveToTop();
    // Both ways out also hide the rows beyond the view, as they end in MoveEnd().
    keepWithinEnd();
}

Size QXTreeFrame::GetNodeCurSize(const QXListNode* item) {
    if (!item) return {};
    Vec2 least, most;
    for (const Node* child : item->getChildren()) {
        const Size size = child->getContentSize();
        const Vec2 anchor = child->getAnchorPoint();
        // The box around all children, each seen from its own anchor. One of 100 by 40 anchored at
        // its middle and one of 60 by 60 anchored at its lower left corner reach from -50, -20 to
        // 60, 60, which makes 110 by 80.
        least.x = std::min(least.x, std::trunc(-anchor.x * size.width));
        least.y = std::min(least.y, std::trunc(-anchor.y * size.height));
        most.x = std::max(most.x, std::trunc((1 - anchor.x) * size.width));
        most.y = std::max(most.y, std::trunc((1 - anchor.y) * size.height));
    }
    return {most.x - least.x, most.y - least.y};
}

void QXTreeFrame::MoveBegin() {
    // Undoes the hiding of rows beyond the view; MoveEnd() brings it back.
    forEachRow([](Node& row) { row.setVisible(true); });
}

void QXTreeFrame::MoveEnd() {
    forEachRow([view = getView()](Node& row) { cull(row, view); });
}

// Selection.

void QXTreeFrame::SetSelItem(int tag, int64_t key) {
    m_selectedKey = key;
    m_selectedMenu = tag;
    // The menu must be open before the layout, or the item would stay hidden and the script
    // wouldn't be told.
    if (const QXTreeMenuData* menu = findMenu(tag)) menu->header->setSelected(true);
    UpdateNodeFrame();
    // The layout has already placed the box. This call is for its result: the script hears only of
    // an item on which the box is shown.
    if (const QXListNode* item = UpdateSelect()) tellScript(false, *item);
}

int QXTreeFrame::GetSelItemIndex() const {
    if (!GetItem(m_selectedMenu, m_selectedKey)) return -1;
    // GetItem() has found the item, so the menu exists and the search below succeeds.
    const QXTreeMenuData& menu = *findMenu(m_selectedMenu);
    return static_cast<int>(findItem(menu, m_selectedKey) - menu.items.begin());
}

QXListNode* QXTreeFrame::UpdateSelect() {
    // Hidden first, so each early return leaves no box behind. The selection itself stays, and the
    // box comes back when its menu is opened.
    m_selectionBox->setVisible(false);
    QXListNode* item = GetItem(m_selectedMenu, m_selectedKey);
    if (!m_showsBox || !item || !isOpen(*findMenu(m_selectedMenu))) return nullptr;
    placeBox(*m_selectionBox, *item, {getContentSize().width, item->getContentSize().height});
    return item;
}

// A row counts in the whole width of the tree.
void QXTreeFrame::onTap(const Vec2& world) {
    if (!hitText(world)) return;
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
    for (const QXTreeMenuData& menu : m_menus) {
        if (!isOpen(menu)) continue;
        // The item is held by a reference of its own, as the script called below may remove it.
        // For the same reason the loops are left right after the call.
        for (const engine::Ref<QXListNode> item : menu.items) {
            if (!isOnRow(*item, {getContentSize().width, item->getContentSize().height}, world)) continue;
            m_selectedKey = item->GetKey();
            m_selectedMenu = menu.header->getTag();
            UpdateSelect();
            // Asked just once, because each call stores the time of the tap and a second one would
            // take this tap for a double.
            const bool isDouble = isDoubleTap();
            // The callback set in code is called only where the script has named no function for
            // this kind of tap.
            if (!tellScript(isDouble, *item)) (isDouble ? doubleClicked() : singleClicked())(item);
            return;
        }
    }
}

bool QXTreeFrame::tellScript(bool isDouble, const QXListNode& item) const {
    const std::string& withNumber = isDouble ? m_doubleClickLua : m_singleClickLua;
    const std::string& withText = isDouble ? m_doubleClickTextLua : m_singleClickTextLua;
    if (withNumber.empty() && withText.empty()) return false;
    // The function that takes the key as a number comes first; the one that takes a text is called
    // only in its absence.
    if (!withNumber.empty()) {
        LuaControl::GetInstance()->CallFunc(withNumber, "%ui%i%ll", item.getThisHandleID(), m_selectedMenu,
                                            item.GetKey());
    } else {
        LuaControl::GetInstance()->CallFunc(withText, "%ui%i%s", item.getThisHandleID(), m_selectedMenu,
                                            std::to_string(item.GetKey()));
    }
    return true;
}
