// Areas that the finger moves: freely, or from page to page.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/lists/qx_page_view.h"
#include "widgets/lists/qx_scroll_view.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"

namespace {

using Direction = engine::ScrollView::Direction;

// By the scripts' numbers.
enum Axis { vertical = 1, horizontal = 2 };
enum class End { top, left, bottom, right };

engine::Size viewSize(int width, int height) {
    constexpr int least = 30;
    return engine::Size(std::max(width, least), std::max(height, least));
}

// Scroll views.

void resize(QXScrollView& view, lua::Length width, lua::Length height) {
    view.setContentSize(viewSize(width, height));
    view.setInnerSize(view.getContentSize());
}

int createScrollView(engine::Node& parent, const std::string& name, int x, int y, lua::Length width,
                     lua::Length height) {
    QXScrollView* view = QXScrollView::create();
    view->setBounces(true);
    view->setScrollBarOffset({4, 4});
    view->setScrollBarOpacity(0);
    resize(*view, width, height);
    return bindings::add(*view, parent, name, Origin::window, x, y);
}

void setInnerSize(QXScrollView& view, lua::Length width, lua::Length height) {
    view.setInnerSize(viewSize(width, height));
}

void setAxis(QXScrollView& view, int axis) {
    if (axis == vertical) view.setDirection(Direction::vertical);
    if (axis == horizontal) view.setDirection(Direction::horizontal);
}

void jump(QXScrollView& view, End end) {
    switch (end) {
        case End::top:
            return view.jumpToTop();
        case End::left:
            return view.jumpToLeft();
        case End::bottom:
            return view.jumpToBottom();
        case End::right:
            return view.jumpToRight();
    }
}

int addItem(QXScrollView& view) {
    QXListNode* item = QXListNode::create();
    view.addChild(item);
    item->SetParentList(&view);
    return item->RegisterHandle();
}

// Page views.

int createPageView(engine::Node& parent, const std::string& name, int x, int y, lua::Length width,
                   lua::Length height, int axis, lua::Length pageDistance) {
    if (axis == 0) axis = vertical;
    const engine::Size size = viewSize(width, height);
    QXPageView* view = QXPageView::create();
    view->setContentSize(size);
    view->setColor({255, 0, 0});
    view->SetPageDir(axis);
    view->SetPageDistance(pageDistance);
    if (axis == vertical || axis == horizontal) {
        view->setDirection(axis == vertical ? Direction::vertical : Direction::horizontal);
        view->setTurnDistance((axis == vertical ? size.height : size.width) / 2);
    }
    return bindings::add(*view, parent, name, Origin::window, x, y);
}

// What the script gets and fills is an unseen picture as large as the page.
int addPage(QXPageView& view, const std::string& name, lua::PictureKey picture) {
    engine::Size size = view.getContentSize();
    (view.GetPageDir() == QXPageView::horizontalPages ? size.width : size.height) += view.GetPageDistance();

    QXStretchScale9Sprite* ground = QXStretchScale9Sprite::create();
    ground->loadPIR(picture.id);
    ground->setContentSize(size);
    ground->setPosition(engine::Vec2(size) / 2);
    ground->setOpacity(0);

    engine::Container* page = engine::Container::create();
    page->setContentSize(size);
    page->addChild(ground, 0, name);
    view.addItem(page);
    return ground->joinWindow(view, name);
}

void scrollToPage(QXPageView& view, int index) {
    view.scrollToPage(index);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"ScrollViewCreate", lua::native<createScrollView>, "P_QXScrollViewCreate"},
    {"ScrollViewSetDir", lua::native<setAxis>, "P_QXScrollViewSetDir"},
    {"ScrollViewSetSize", lua::native<resize>, "P_QXScrollViewSetSize"},
    {"ScrollViewSetInnerSize", lua::native<setInnerSize>, "P_QXScrollViewSetInnerSize"},
    {"ScrollViewJump", lua::native<jump>, "P_QXScrollViewJump"},
    {"ScrollViewAddNewItem", lua::native<addItem>, "P_QXScrollViewAddNewItem"},

    {"PageViewCreate", lua::native<createPageView>},
    {"PageViewAddPage", lua::native<addPage>},
    {"PageViewTurnPageLua", lua::method<&QXPageView::SetChangePageLua>},
    {"PageViewTurnDoneLua", lua::method<&QXPageView::SetChangePageDoneLua>},
    {"PageViewSetCanTouch", lua::method<&QXPageView::SetCanTouch>},
    {"PageViewSetCanScroll", lua::method<&QXPageView::SetCanScroll>},
    {"PageViewJumpToPage", lua::method<&QXPageView::jumpToPage, QXPageView>},
    {"PageViewScrollToPage", lua::native<scrollToPage>},
};

}  // namespace

void registerViewFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
