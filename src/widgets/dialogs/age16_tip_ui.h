// From which age on the game may be played: a page of the login site in a frame.
#pragma once

#include "widgets/dialogs/popup.h"

class Age16TipUI : public Popup {
public:
    static Age16TipUI* create() { return engine::make<Age16TipUI>(); }
    ~Age16TipUI() override;
    bool init() override;

    void onTouchEnded(const engine::Touch& touch) override;

private:
    void InitItem();
};
