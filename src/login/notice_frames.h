// Two frames with what the operator has to say: his notice, and how he can be reached.
#pragma once

#include "engine/check_box.h"
#include "widgets/dialogs/popup.h"

class NoticeFrameUI : public Popup {
public:
    static NoticeFrameUI* create() { return engine::make<NoticeFrameUI>(); }
    bool init() override;

    // Whether the notice is to be shown now, by the operator's rule. Its text counts as seen from here on.
    static bool takeTurn();

private:
    void addNotice();
    void addTickBox();
    void OnAgreeFrameCallBack();
    void OnCloseAgreeFrameCallBack() { removeFromParent(); }

    engine::CheckBox* m_notAgainToday = nullptr;  // under the daily rule only
};

class ServiceFrameUI : public Popup {
public:
    static ServiceFrameUI* create() { return engine::make<ServiceFrameUI>(); }
    bool init() override;

private:
    void OnCloseAgreeFrameCallBack() { removeFromParent(); }
};
