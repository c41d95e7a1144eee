// The message of a dialog or a notice: its lines lie around its place.
#pragma once

#include "engine/label.h"

class MessageText : public engine::Label {
public:
    // Lines longer than the width are broken.
    static MessageText* create(int fontSize, int lineWidth) {
        return engine::make<MessageText>(fontSize, lineWidth);
    }
    bool init(int fontSize, int lineWidth);

    // Where the place lies in the text: 0 left or top, 1 in the middle, 2 right or bottom.
    void SetDir(int horizontal, int vertical);
};
