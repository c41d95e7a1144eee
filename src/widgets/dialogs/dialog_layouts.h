// Where the parts of the shared dialogs stand and how they look, as the scripts of the game lay them out.
#pragma once

#include <string>

#include "engine/geometry.h"

// The numbers under which the scripts lay the dialogs out.
namespace DialogKind {
enum : int {
    oneButton = 0,  // the first three are MessageBoxUi's
    twoButtons = 1,
    twoButtonsWithCheck = 2,
    loginLink = 3,
    input = 4,
    relink = 5,
    exitWithOneButton = 6,
    exitWithTwoButtons = 7,
};
}

// Of one kind of dialog. Places are measured from the frame's upper left corner, y downwards; parts that the
// scripts leave out stand far outside.
struct sMsgBoxPicData {
    struct Button {
        std::string picture;
        int fontSize = 18;
        engine::Color3 color = engine::white;
        engine::Vec2 position{1100, -5150};
        std::string text{};
    };
    struct Title {
        int fontSize = 18;
        int anchor = 0;  // 0 left, 1 centre, otherwise right
        engine::Color3 color = engine::white;
        engine::Vec2 position{1100, -5150};
        std::string text;
    };
    struct Message {
        int width = 100;  // of a line
        int horizontal = 0, vertical = 0;
        engine::Vec2 position;
        int fontSize = 20;
        std::string text;
        engine::Color3 color = engine::white;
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

namespace widgets {

void setDialogLayout(int type, const sMsgBoxPicData& layout);
const sMsgBoxPicData* findDialogLayout(int type);  // null for a kind that no script laid out

}  // namespace widgets
