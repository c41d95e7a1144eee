/*
 * Shows a web page on a framed dialog. init only schedules InitItem, which makes the frame first,
 * since the title, the button and the paper with the page all hang on it. The web view is also
 * handed to ToolTip, and the destructor takes it back.
 */
#include "widgets/dialogs/age16_tip_ui.h"

#include "config/site_address.h"
#include "engine/web_view.h"
#include "widgets/dialogs/tool_tip.h"

bool Age16TipUI::init() {
    if (!Popup::init()) return false;
    buildLater({this, &Age16TipUI::InitItem});
    return true;
}

Age16TipUI::~Age16TipUI() {
    // Without a frame InitItem never ran, so ToolTip has no view of this dialog to give up.
    if (m_frame) ToolTip::getInstance().SetWebNode(nullptr);
}

void Age16TipUI::InitItem() {
    addFrame("6000400050");
    addText({20, 1, {255, 214, 0}, {280, 500}, "适龄提示"});
    addButton({"6000400056", 20, engine::white, {280, 55}, ""}, [this] { removeFromParent(); });

    auto* paper = QXUISprite::create("6000400088");
    paper->setPosition(280, 282);
    m_frame->addChild(paper);
    const engine::Size size = paper->getContentSize();
    auto* web = engine::WebView::create();
    web->setContentSize(size);
    web->setPosition(engine::Vec2(size) / 2);
    web->load(config::siteAddress("ageProtect.html", {}));
    paper->addChild(web, 0, "webView");
    ToolTip::getInstance().SetWebNode(web);
}

// A tap before there is anything to read takes it away.
void Age16TipUI::onTouchEnded(const engine::Touch&) {
    if (!m_frame) removeFromParent();
}
