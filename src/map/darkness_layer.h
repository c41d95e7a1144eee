// The black cover over the map while the player is blind, with a caption, a countdown and perhaps a picture.
#pragma once

#include <string>

#include "engine/color_layer.h"

namespace base {
class Fields;
}
class QXLabel;
class QXPicNumber;
class QXUISprite;

class DarknessLayer : public engine::ColorLayer {
public:
    static DarknessLayer* create() { return engine::make<DarknessLayer>(); }
    bool init() override;

    void show(int seconds);
    void hide();

    // "CAPTION,SIZE,#COLOUR,X,Y|FIRST DIGIT,X,Y|PICTURE,X,Y", with places from the window's centre. Sections
    // and fields may be left out from the end.
    void setStyle(const std::string& style);

private:
    void setCaption(base::Fields fields);
    void setDigits(base::Fields fields);
    void setPicture(base::Fields fields);
    void place(engine::Node& child, base::Fields& fields, const engine::Vec2& usual) const;

    QXPicNumber* m_countdown = nullptr;
    QXLabel* m_caption = nullptr;
    QXUISprite* m_picture = nullptr;
};
