// Shows an agreement over a screen: the user agreement from the client's own pictures, the privacy policy
// from the login site. A touch that ends beside the frame closes it.
#pragma once

#include "engine/scroll_view.h"
#include "widgets/dialogs/popup.h"

class WebFrameUI : public Popup {
public:
    enum Kind { userAgreement, privacyPolicy };

    static WebFrameUI* create(const std::string& address, Kind kind) {
        return engine::make<WebFrameUI>(address, kind);
    }
    ~WebFrameUI() override;
    bool init(const std::string& address, Kind kind);
    void onTouchEnded(const engine::Touch& touch) override;

    // Fill a holder, also that of the logo scene.
    static void addAgreementPages(engine::Node* holder);
    static engine::Node* addWebPage(engine::Node* holder, const std::string& address);

private:
    void OnCloseAgreeFrameCallBack() { removeFromParent(); }

    engine::Sprite* m_paper = nullptr;  // null without its file
};
