// Asks whether the player wants to leave the game, and leaves it.
#pragma once

#include "widgets/dialogs/popup.h"

class ExitGameAskUI : public Popup {
public:
    static ExitGameAskUI* create() { return engine::make<ExitGameAskUI>(); }
    bool init() override;
    void onEnter() override;
    void onExit() override;

    // Until the dialog stands, a moment after it was opened: another question, a single button that closes
    // it, and a function called when the game goes on.
    void SetTipInfo(const std::string& text) { m_question = text; }
    void SetOneBtn(bool one) { m_oneButton = one; }
    void setEndCallBack(const engine::Callback<void(engine::Node*)>& callback) { m_endCallback = callback; }

    void onTouchEnded(const engine::Touch& touch) override;

private:
    void InitItem();
    void OnExitCallBack();
    void OnCancelCallBack();

    std::string m_question;
    bool m_oneButton = false;
    engine::Callback<void(engine::Node*)> m_endCallback;
    QXNormalButton* m_ok = nullptr;
    QXNormalButton* m_cancel = nullptr;
};
