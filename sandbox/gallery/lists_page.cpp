// Lists, trees, tabs and pages.
#include "sandbox/gallery/page.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/lists/qx_page_view.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/lists/qx_scroll_view.h"
#include "widgets/lists/qx_tab_frame_ui.h"
#include "widgets/lists/qx_tree_frame.h"
#include "widgets/pictures/qx_ui_sprite.h"

namespace {

// The caller gives the area, since the text needn't fill its node: with {240, 50} the label's
// middle lies at (120, 25), near the bottom of a taller sheet.
void write(engine::Node& on, const std::string& text, const engine::Size& area) {
    auto* label = engine::Label::create(text, 18);
    label->setPosition(engine::Vec2(area) / 2);
    on.addChild(label);
}

// Returns a list without items, ready to call the scripts. Columns and item height are set here,
// before a caller adds items; a caller that does so then calls UpdateNodeFrame.
QXScrollFrame* createList(int columns, int itemHeight) {
    QXScrollFrame* list = QXScrollFrame::create({220, 280});
    list->setVisible(true);
    list->SetColumnCount(columns);
    list->SetItemHeight(itemHeight);
    list->RegisterHandle();
    list->setSingleClickLuaEvent("Gallery.changed");
    list->setEmptyClickEvent("Gallery.tapped");
    return list;
}

void addLists(Page& page) {
    page.heading("列表", 30, 696);
    // The long list tries quantity, the other a last row that isn't full: eight cells in three
    // columns make rows of 3, 3 and 2.
    for (int columns : {1, 3}) {
        QXScrollFrame* list = createList(columns, columns == 1 ? 36 : 64);
        for (int row = 1; row <= (columns == 1 ? 2000 : 8); ++row)
            write(*list->AddItem(row), "第 " + std::to_string(row) + (columns == 1 ? " 行" : " 格"),
                  list->GetItemSize());
        // Comes once after the last item rather than for each of the 2000, and before the
        // selection and the move.
        list->UpdateNodeFrame(true);
        list->SetSelItem(5);
        // Only the long list is moved: three rows of 64 take 192 of the height of 280, so the
        // short one fits whole.
        if (columns == 1) list->SetMovePos({0, 50});
        page.show(list, columns == 1 ? "两千行" : "三列", columns == 1 ? 30 : 270, 390);
    }
    QXScrollFrame* radios = createList(1, 44);
    for (int zone = 1; zone <= 12; ++zone) {
        QXRadioButton* radio =
            radios->AddRadioBtn("6005200010", "6005200011", "6005200013", "6005200012", "6005200013", zone);
        // Centred on the button's own size, not on the list's item size as above.
        write(*radio, std::to_string(zone) + " 区", radio->getContentSize());
    }
    radios->UpdateNodeFrame(true);
    page.show(radios, "单选", 510, 390);
    // No item is added, so this one also gives a place to try the event for a tap on an empty
    // list.
    page.show(createList(1, 36), "空", 750, 390);
}

void addTree(Page& page) {
    QXTreeFrame* tree = QXTreeFrame::create({240, 280});
    tree->SetTreePicData("6000100073", 100, "6000100026", "6000100029", {22, 20}, 18, engine::white);
    tree->setSingleClickLuaEvent("Gallery.changed");
    const char* menus[] = {"武器", "防具", "药品", "没有内容"};
    for (int tag = 0; tag < 4; ++tag) {
        tree->CreateTreeMenu("6005200020", "6005200021", "6005200023", "6005200022", "6005200023", menus[tag],
                             tag);
        // Keys start again at 1 under each menu, so an item is known by its key and tag together.
        // Key 2 under tag 0 reads "20 级武器". The last menu, tag 3, gets no items and shows an empty
        // branch.
        for (int key = 1; tag < 3 && key <= 3; ++key) {
            auto* label = engine::Label::create("　　" + std::to_string(key * 10) + " 级" + menus[tag], 18);
            label->setLineHeight(32);
            // The label gets no position, so with this anchor it reaches up and to the right from
            // the item's corner.
            label->setAnchorPoint({0, 0});
            QXListNode* item = QXListNode::create();
            item->addChild(label);
            tree->AddItem(item, key, tag);
        }
    }
    // Follows the loop, as the item to select has to be in the tree by then.
    tree->SetSelItem(1, 2);
    page.show(tree, "树", 990, 390);
}

void addTabs(Page& page) {
    page.heading("页签与翻页", 30, 340);
    // The same three tabs in both layouts; only the size, the open page and the place differ.
    for (int side : {QXTabFrameUI::above, QXTabFrameUI::left}) {
        const bool isAbove = side == QXTabFrameUI::above;
        const engine::Size size = isAbove ? engine::Size(310, 160) : engine::Size(180, 200);
        QXTabFrameUI* tabs = QXTabFrameUI::create("", size, side, "Gallery.changed");
        tabs->RegisterHandle();
        for (const char* name : {"装备", "属性", "停用"}) {
            unsigned handle = 0;
            // The node that comes back is the page's content, so its text is centred on the whole
            // size of the frame.
            write(*tabs->AddOnePage("6005200010", "6005200012", "6005200013", "", "", name, 18, engine::white,
                                    handle),
                  std::string(name) + "页", size);
        }
        tabs->SetBtnOffset(0, 4, 2);
        // Tabs count from 0, so 2 is the one named "停用". The pages opened below are 0 and 1, never
        // the disabled one.
        tabs->SetBtnEnable(2, false);
        tabs->TurnToPage(isAbove ? 0 : 1);
        page.show(tabs, isAbove ? "页签在上" : "页签在左", isAbove ? 30 : 470, 110);
    }
}

void addViews(Page& page) {
    const engine::Size size{240, 200};
    QXPageView* pages = QXPageView::create();
    pages->setContentSize(size);
    pages->RegisterHandle();
    pages->SetChangePageLua("Gallery.changed");
    for (int number = 1; number <= 3; ++number) {
        auto* sheet = engine::Node::create();
        auto* back = QXUISprite::create("6005000001", {200, 200});
        // The middle is (120, 100), so the picture of 200 leaves 20 free on either side of the
        // sheet.
        back->setPosition(engine::Vec2(size) / 2);
        sheet->setContentSize(size);
        sheet->addChild(back);
        write(*sheet, "第 " + std::to_string(number) + " 页", {size.width, 50});
        pages->addItem(sheet);
    }
    page.show(pages, "翻页", 820, 210);

    QXScrollView* view = QXScrollView::create();
    view->setContentSize(size);
    // Larger than the view in both directions, which leaves 400 - 240 = 160 to scroll across and
    // 400 - 200 = 200 up and down.
    view->setInnerSize({400, 400});
    view->setDirection(QXScrollView::Direction::both);
    view->setBounces(true);
    auto* picture = QXUISprite::create("6005000001", {400, 400});
    // The middle of the inner area, which the picture of 400 by 400 then covers from edge to edge.
    picture->setPosition(200, 200);
    view->addChild(picture);
    page.show(view, "滚动", 1110, 210);
}

const Page::Entry entry(30, "列表", {addLists, addTree, addTabs, addViews});

}  // namespace
