// Rich texts with every kind of mark-up. A tap beside their links closes the page.
#pragma once

#include "widgets/dialogs/popup.h"

class RichTextPage : public Popup {
public:
    static RichTextPage* create() { return engine::make<RichTextPage>(); }
    bool init() override;
    void onTouchEnded(const engine::Touch&) override { removeFromParent(); }

private:
    void add(float x, float y, int horizontal, const std::string& markup);
};
