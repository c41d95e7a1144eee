/*
 * Builds a popup from a shade, a paper with a close button, and a holder that takes either a list
 * of page pictures or a web view. The web view is also made known to ToolTip, a shared object, so
 * the destructor has to withdraw it.
 */
#include "login/web_frame_ui.h"

#include "engine/files.h"
#include "engine/web_view.h"
#include "login/pieces.h"
#include "widgets/dialogs/tool_tip.h"

bool WebFrameUI::init(const std::string& address, Kind kind) {
    if (!Popup::init()) return false;
    login::addShade(this, 125, 1);
    m_paper = login::addFile(this, "agreement/6015400052.png", login::middleOf(this), 2);
    // Without its picture the popup still counts as made, but has only the shade; onTouchEnded
    // then closes it at a touch anywhere.
    if (!m_paper) return true;

    QXNormalButton* close = QXNormalButton::create();
    close->loadTexture("agreement/agreement_close_bigbtn_1.png", "agreement/agreement_close_bigbtn_2.png",
                       "agreement/agreement_close_bigbtn_3.png");
    close->setPosition(485, 425);
    login::onPress(close, {this, &WebFrameUI::OnCloseAgreeFrameCallBack});
    m_paper->addChild(close, 1, "close");

    QXUISprite* holder = login::addPicture(m_paper, {"6000400088", {254, 215}});
    login::addFile(m_paper, kind == userAgreement ? "agreement/6015400053.png" : "agreement/6015400054.png",
                   {254, 425});
    if (kind == userAgreement) {
        // The holder's own picture turns transparent, yet still gives the list its size and
        // middle.
        holder->setOpacity(0);
        addAgreementPages(holder);
    } else {
        ToolTip::getInstance().SetWebNode(addWebPage(holder, address));
    }
    return true;
}

// Runs for both kinds, so closing a user agreement clears the node in ToolTip too.
WebFrameUI::~WebFrameUI() {
    ToolTip::getInstance().SetWebNode(nullptr);
}

// Tries 6015400001 to 6015400051 and skips numbers without a file, so a gap leaves no empty page.
// The numbers don't fit into 32 bits.
void WebFrameUI::addAgreementPages(Node* holder) {
    constexpr int64_t firstPage = 6015400001, pageCount = 51;
    engine::ListView* pages = login::addList(holder, holder->getContentSize(), login::middleOf(holder));
    for (int64_t page = firstPage; page < firstPage + pageCount; ++page) {
        const std::string file = "agreement/" + std::to_string(page) + ".png";
        if (engine::Files::getInstance().exists(file)) login::addPage(pages, file);
    }
}

engine::Node* WebFrameUI::addWebPage(Node* holder, const std::string& address) {
    auto* web = engine::WebView::create();
    web->setContentSize(holder->getContentSize());
    // With the anchor in its middle and the holder's size, the view covers the holder exactly.
    web->setAnchorPoint({0.5f, 0.5f});
    web->setPosition(login::middleOf(holder));
    holder->addChild(web, 0, "webView");
    web->load(address);
    return web;
}

void WebFrameUI::onTouchEnded(const engine::Touch& touch) {
    if (!m_paper || !m_paper->containsWorldPoint(touch.location)) removeFromParent();
}
