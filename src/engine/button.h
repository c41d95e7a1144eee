// A button: a picture for each of its states, and a caption.
#pragma once

#include "engine/control.h"
#include "engine/label.h"
#include "engine/sliced_sprite.h"

namespace engine {

class Button : public PictureControl {
public:
    static Button* create() { return make<Button>(); }
    static Button* create(const Picture& normal, const Picture& pressed = {}, const Picture& disabled = {}) {
        return make<Button>(normal, pressed, disabled);
    }
    bool init() override;
    bool init(const Picture& normal, const Picture& pressed, const Picture& disabled);

    // The usual picture shows in every state that has none of its own.
    void setPictures(const Picture& normal, const Picture& pressed, const Picture& disabled);
    void setNormalPicture(const Picture& picture);
    void setPressedPicture(const Picture& picture);
    void setDisabledPicture(const Picture& picture);

    void setCaption(const std::string& text);
    std::string getCaption() const { return m_caption ? m_caption->getString() : ""; }
    void setCaptionFontSize(float size);
    void setCaptionColor(const Color3& color);
    Label* getCaptionLabel();  // for all else

protected:
    // Makes the sprites that show the pictures, as protected children below the caption.
    virtual void initRenderer();
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;
    void arrange() override;

    Ref<SlicedSprite> m_normalRenderer, m_pressedRenderer, m_disabledRenderer;

private:
    void show(SlicedSprite* wanted);

    Ref<Label> m_caption;  // null until it is asked for
};

}  // namespace engine
