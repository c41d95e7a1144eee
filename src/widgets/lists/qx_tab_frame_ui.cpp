/*
 * Builds a set of pages with a tab for each and switches between them. AddOnePage() puts a page
 * and its radio button on the background and files both under one index in m_tabs, which the other
 * methods use to find them. A selection in the button group arrives in onChangedPageEvent(), which
 * shows the matching page, plays the click sound and calls the script. UpdateBtnPos() lines the
 * tabs up along the chosen side from their sizes, and runs again after each addition or new
 * offset.
 */
#include "widgets/lists/qx_tab_frame_ui.h"

#include <algorithm>
#include <cmath>

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/qx_layer.h"

using engine::Size;
using engine::Vec2;

static constexpr int textTag = 1;

QXTabFrameUI::QXTabFrameUI() = default;

QXTabFrameUI::~QXTabFrameUI() {
    if (m_group) m_group->removeAllButtons();  // one of them may be held under a finger
}

bool QXTabFrameUI::init(const std::string& backPicture, const Size& pageSize, int side,
                        const std::string& pageChangeFunction) {
    if (!Node::init()) return false;
    m_side = side;
    m_pageChangeLua = pageChangeFunction;
    // A page measures at least 10 by 10, so a size of 0 by 200 becomes 10 by 200 for the
    // background, the pages and the places of the tabs.
    m_pageSize = {std::max(pageSize.width, 10.f), std::max(pageSize.height, 10.f)};
    setContentSize(pageSize);
    m_background = QXLuaScale9Sprite::create();
    m_background->loadPIR(backPicture.empty() ? "6000300030" : backPicture);
    m_background->setSizeEx(m_pageSize);
    addChild(m_background, 0);
    m_group = QXRadioButtonGroup::create();
    m_group->SetLayerNode(m_background);
    m_group->setChangeListener({this, &QXTabFrameUI::onChangedPageEvent});
    addChild(m_group, 100, 1);
    return true;
}

void QXTabFrameUI::SetBacksetOpacity(int opacity) {
    m_background->setOpacity(std::clamp(opacity, 0, 255));
}

// Pages.

QXListNode* QXTabFrameUI::AddOnePage(const std::string& back, const std::string& backSelected,
                                     const std::string& cross, const std::string&, const std::string&,
                                     const std::string& text, int fontSize, const engine::Color3& color,
                                     unsigned int& buttonHandle) {
    // The first page starts visible and one step above the others, as its tab does. These orders
    // last until the first selection, when onChangedPageEvent() deals out new ones.
    const int order = m_tabs.empty() ? 2 : 1;
    QXListNode* page = QXListNode::create(true);
    page->setContentSize(m_pageSize);
    page->SetParentList(this);
    page->setRootLayerName(getRootLayerName());
    page->setRootLayerID(getRootLayerID());
    page->setVisible(m_tabs.empty());
    m_background->addChild(page, order);

    QXRadioButton* button = addTab(back, backSelected, cross);
    button->setOrder(order);
    buttonHandle = button->RegisterHandle();
    if (!text.empty()) {
        QXLabel* label = QXLabel::create(false);
        label->setFontSize(fontSize);
        label->setLineHeight(fontSize + 1);
        label->setColor(color);
        label->setString(text);
        label->setPosition(Vec2(widgets::sizeOf(*button)) / 2);
        button->addChild(label, 0, textTag);
    }
    // The pair is filed before the layout, since UpdateBtnPos() places just the buttons it finds
    // in m_tabs.
    m_tabs.push_back({page, button});
    UpdateBtnPos();
    return page;
}

// A tab lies outside the window's main frame, where a touch would close the window.
QXRadioButton* QXTabFrameUI::addTab(const std::string& back, const std::string& backSelected,
                                    const std::string& cross) {
    // Passed on at every call and not in init(), so a layer name given to the frame after its
    // creation still reaches the group.
    m_group->setRootLayerName(getRootLayerName());
    m_group->setRootLayerID(getRootLayerID());
    QXRadioButton* button = m_group->AddOneRadio(back, backSelected, cross, backSelected, cross, 0, 0, true);
    if (QXLayer* window = CppLua::getInstance().GetUsedLayer(getRootLayerName()))
        window->AddTouchNode(button);
    return button;
}

// Null for an index out of range, and also where the page itself is gone: its entry stays in
// m_tabs, so the later pages keep their numbers.
QXListNode* QXTabFrameUI::GetListNode(int index) const {
    return hasTab(index) ? static_cast<QXListNode*>(m_tabs[index].page.get()) : nullptr;
}

void QXTabFrameUI::TurnToPage(int index) {
    // No page is touched here. They change in onChangedPageEvent(), the group's listener, so
    // selecting in code and tapping share one path.
    m_group->select(GetPageBtn(index));
}

void QXTabFrameUI::onChangedPageEvent(QXRadioButton* selected, int) {
    const int count = static_cast<int>(m_tabs.size());
    int shown = 0;
    for (int i = 0; i < count; ++i) {
        const bool isSelected = GetPageBtn(i) == selected;
        if (isSelected) shown = i;
        // The selected tab gets the highest number, count + 1, and the others fall with their
        // index, so among those an earlier tab overlaps a later one.
        const int order = count + 1 - (isSelected ? 0 : i);
        if (QXListNode* page = GetListNode(i)) {
            page->setVisible(isSelected);
            page->setOrder(order);
        }
        if (QXRadioButton* button = GetPageBtn(i)) button->setOrder(order);
    }
    // The wish for silence is used up by this one selection, and the next one sounds again.
    if (!std::exchange(m_silentOnce, false)) CSoundMgr::getHinstance().playSoundEffect(clickSound);
    // The script comes last, when pages and tabs already show the new state.
    if (!m_pageChangeLua.empty())
        LuaControl::GetInstance()->CallFunc(m_pageChangeLua, "%ui%i", getThisHandleID(), shown);
}

// Tabs.

QXRadioButton* QXTabFrameUI::GetPageBtn(int index) const {
    return hasTab(index) ? static_cast<QXRadioButton*>(m_tabs[index].button.get()) : nullptr;
}

void QXTabFrameUI::SetBtnEnable(int index, bool enabled) {
    if (QXRadioButton* button = GetPageBtn(index)) button->setEnabled(enabled);
}

void QXTabFrameUI::SetBtnOffset(int start, int gap, int distance) {
    m_start = start;
    m_gap = gap;
    m_distance = distance;
    UpdateBtnPos();
}

void QXTabFrameUI::SetBtnTextPos(int index, int toRight, int down) {
    const QXRadioButton* button = GetPageBtn(index);
    Node* text = button ? button->getChildByTag(textTag) : nullptr;
    // A tab that was made with an empty text has no label to move.
    if (!text) return;
    const Size size = widgets::sizeOf(*button);
    // Offsets count from the middle of the tab: for one of 80 by 30, 5 to the right and 3 down
    // give 45, 12.
    text->setPosition(std::trunc(size.width / 2 + toRight), std::trunc(size.height / 2 - down));
}

// A row runs from left to right, a column from the top down.
void QXTabFrameUI::UpdateBtnPos() {
    const bool isRow = m_side == above || m_side == below;
    // In a row this is the left edge of the next tab, in a column its upper edge. It advances by
    // the sizes alone; the gaps are added from the index.
    float next = isRow ? m_start : std::trunc(m_pageSize.height + m_start);
    for (int i = 0; hasTab(i); ++i) {
        QXRadioButton* button = GetPageBtn(i);
        if (!button) continue;
        const Size size = widgets::sizeOf(*button);
        const float gaps = static_cast<float>(m_gap) * i;
        Vec2 corner;  // the lower left one
        if (isRow) {
            corner.x = next + gaps;
            corner.y =
                m_side == above ? std::trunc(m_pageSize.height + m_distance) : -size.height - m_distance;
        } else {
            corner.x = m_side == left ? -size.width - m_distance : std::trunc(m_pageSize.width + m_distance);
            corner.y = next - size.height - gaps;
        }
        // Buttons are placed by their middle. Above pages 300 high, with start 10, gap 4 and
        // distance 5, two tabs of 80 by 30 have their corners at 10, 305 and 94, 305, and so their
        // middles at 50, 320 and 134, 320.
        button->setPosition(std::trunc(corner.x + size.width / 2), std::trunc(corner.y + size.height / 2));
        next = std::trunc(isRow ? next + size.width : next - size.height);
    }
}
