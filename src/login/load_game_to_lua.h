// The layouts that the game's scripts give the shared dialogs: where their parts stand, and how they look.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/geometry.h"

// Of one kind of dialog. Places are measured from the frame's upper left corner, y downwards; parts that the
// scripts leave out stand far outside.
struct sMsgBoxPicData {
    struct Button {
        std::string picture;
        int fontSize = 18;
        engine::Color3 color{};
        engine::Vec2 position{1100, -5150};
        std::string text{};
    };
    struct Title {
        int fontSize = 18;
        int anchor = 0;  // 0 left, 1 centre, otherwise right
        engine::Color3 color;
        engine::Vec2 position{1100, -5150};
        std::string text;
    };
    struct Message {
        int width = 100;  // of a line
        int horizontal = 0, vertical = 0;
        engine::Vec2 position;
        int fontSize = 20;
        std::string text;
        engine::Color3 color;
    };

    std::string framePicture = "6002300050";
    engine::Size frameSize{200, 100};
    Button ok{"6002300018"};
    Button cancel{"6002300022"};
    Button check{"6000100001"};
    Title title;
    Message message;
    std::string closePicture = "6000300027";
    engine::Vec2 closePosition{200, -5150};
};

class LoadGameToLua {
public:
    static LoadGameToLua& getInstance();

    // Offers the scripts the functions by which they give the layouts.
    void Init();

    // The script's function "Login_SetMessageBoxInfo": `text` gives the texts of its table by their keys.
    void SetMessageBoxInfo(int type, const std::function<std::string(const char* key)>& text);

    // Null for a kind of dialog that no script laid out.
    const sMsgBoxPicData* GetMessageBoxUIPicData(int type) const;

private:
    std::map<int, sMsgBoxPicData> m_messageBoxes;
};
