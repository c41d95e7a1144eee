// A short notice for the player: in the middle of the screen, in the world a line of the chat. Also knows the
// web page on the screen, which dialogs move out of the way.
#pragma once

#include <string>

#include "widgets/pictures/qx_ui_sprite.h"

class QxRichText;

struct sToolTipPicData {
    std::string backPicture;
    bool isSet = false;  // by the layout script
};

class ToolTip {
public:
    static ToolTip& getInstance();

    static void push(const std::string& text, int seconds);

    // The floating one. A second notice replaces the first.
    void show(const std::string& text, int seconds);
    void hide();
    void Close() { hide(); }
    void UpdateCenter();  // back to the middle, when the window has changed
    void setPosition(const engine::Vec2& position) { m_root->setPosition(position); }
    void SetPicData(const sToolTipPicData* look);

    // The web page isn't owned: null when it goes. Mode 1 moves it out of sight, any other one back.
    void SetWebNode(engine::Node* node);
    void MoveOutWebNode(int mode);

private:
    ToolTip();
    void UpdateWait(float seconds);

    engine::Ref<engine::Node> m_root;  // in a scene while a notice is shown
    QXUISprite* m_back = nullptr;
    QxRichText* m_text = nullptr;
    float m_timeLeft = 0;
    engine::Node* m_webNode = nullptr;
    engine::Vec2 m_webPosition;
};
