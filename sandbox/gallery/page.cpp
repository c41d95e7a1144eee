/*
 * Keeps the list of the gallery's pages in order and gives a page the means to set out its
 * widgets. Entries put themselves into the list as they are constructed, and whoever shows the
 * gallery walks through it. A page adds headings, captions and widgets as its own children, and
 * keeps its openers both as buttons and as a list, so that they can be called without a touch.
 */
#include "sandbox/gallery/page.h"

#include <algorithm>

#include "engine/main_loop.h"
#include "sandbox/gallery/gallery.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/controls/qx_normal_button.h"

Page::Entry::Entry(int order, const std::string& title, const std::vector<void (*)(Page&)>& parts)
    : order(order), title(title), parts(parts) {
    // Finds the first entry with a greater order, so those of equal order stay as they came. With
    // 10, 30 and 50 present, 40 goes in before 50.
    const auto later =
        std::find_if(all().begin(), all().end(), [&](const Entry* other) { return other->order > order; });
    // The list holds the address, so an entry must neither move nor end while the list is in use.
    all().insert(later, this);
}

std::vector<const Page::Entry*>& Page::Entry::all() {
    // Made at the first call, so it exists for entries of other sources whatever order these are
    // initialised in.
    static std::vector<const Entry*> entries;
    return entries;
}

void Page::heading(const std::string& text, float x, float y) {
    auto* label = engine::Label::create(text, 20);
    label->setAnchorPoint({0, 0.5f});
    label->setColor({255, 244, 191});
    label->setPosition(x, y);
    addChild(label);
}

void Page::caption(const std::string& text, float x, float y) {
    auto* label = engine::Label::create(text, 14);
    label->setColor({170, 176, 190});
    label->setPosition(x, y);
    addChild(label);
}

void Page::show(engine::Node* widget, const std::string& caption, float x, float y) {
    widget->setPosition(x, y);
    addChild(widget);
    // Bars lie around their position, whatever their anchor says.
    const engine::Size size = widget->getContentSize();
    const bool isAround = dynamic_cast<QXBaseLuaProgress*>(widget);
    const engine::Vec2 anchor = isAround ? engine::Vec2(0.5f, 0.5f) : widget->getAnchorPoint();
    // Finds the middle of the lower edge and goes 14 below. A widget 100 by 40 at (200, 300) with
    // its anchor in the middle gets its caption at (200, 266); with the anchor at its lower left
    // corner, at (250, 286).
    this->caption(caption, x + (0.5f - anchor.x) * size.width * widget->getScaleX(),
                  y - anchor.y * size.height * widget->getScaleY() - 14);
}

engine::Node* Page::addOpener(const std::string& name, float x, float y, const std::function<void()>& open) {
    m_openers.emplace_back(name, open);
    auto* button = QXNormalButton::CreateByPIR("6002900022");
    button->SetBtnText(name);
    button->SetQxBtnFontSize(18);
    // The callback keeps its own copy of the function, and acts only when a touch ends on the
    // button.
    button->setTouchCallback([open](engine::Control*, engine::TouchEvent event) {
        if (event == engine::TouchEvent::ended) open();
    });
    button->setPosition(x, y);
    addChild(button);
    return button;
}

void Page::tell(const std::string& text) {
    // Does nothing when the running scene isn't a gallery.
    if (auto* gallery = dynamic_cast<Gallery*>(engine::MainLoop::getInstance().getRunningScene()))
        gallery->tell(text);
}
