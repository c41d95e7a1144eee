// What the player sees while the client comes back after a lost connection: it logs in again in the third
// second, and after the eleventh, if the game isn't back, says that it failed.
#pragma once

#include "engine/label.h"
#include "engine/scene.h"

class MessageBoxReLink : public engine::Layer {
public:
    static MessageBoxReLink* create() { return engine::make<MessageBoxReLink>(); }
    bool init() override;

    void UpdateWaitClose(float);  // every second
    static void BeginReLogin();

    bool onTouchBegan(const engine::Touch&) override { return true; }

private:
    engine::Ref<engine::Label> m_message;
    int m_ticks = 0;
};
