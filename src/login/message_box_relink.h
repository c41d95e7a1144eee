// What the player sees while the client comes back after a lost connection: it logs in again in the third
// second, and after the eleventh, if the game isn't back, says that it failed.
#pragma once

#include "widgets/dialogs/popup.h"

class MessageBoxReLink : public Popup {
public:
    static MessageBoxReLink* create() { return engine::make<MessageBoxReLink>(); }
    bool init() override;

    void UpdateWaitClose(float);  // every second
    static void BeginReLogin();

private:
    std::string m_text;
    engine::Label* m_message = nullptr;
    int m_ticks = 0;
};
