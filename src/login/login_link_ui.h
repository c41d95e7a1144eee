// What the player sees while a chosen role is taken into the game: five seconds are counted, the role is
// asked for once more on the way, and then the player may try again or give up.
#pragma once

#include "widgets/dialogs/popup.h"

class LoginLinkUI : public Popup {
public:
    static LoginLinkUI* create(unsigned int mapId, int64_t roleId) {
        return engine::make<LoginLinkUI>(mapId, roleId);
    }
    bool init(unsigned int mapId, int64_t roleId);

    void RuningTime(float);  // every second

private:
    void offerButtons(bool offered);
    void OnLinkCallBack();
    void OnExitCallBack() { removeFromParent(); }

    unsigned int m_mapId = 0;
    int64_t m_roleId = 0;
    int m_ticks = 0;
    engine::Label* m_label = nullptr;
    QXNormalButton* m_retry = nullptr;
    QXNormalButton* m_exit = nullptr;
};
