/*
 * Keeps three sprites, one for each press state, and shows one at a time under an optional
 * caption. Whenever a picture or the state changes, showPressState() leads to one of the handlers,
 * which passes its sprite to show(); that picks the visible one and lays everything out again
 * through arrange(). The sprites must exist before this path is taken, so init() makes them first.
 */
#include "engine/button.h"

namespace engine {

bool Button::init() {
    if (!PictureControl::init()) return false;
    initRenderer();
    showPressState();
    return true;
}

bool Button::init(const Picture& normal, const Picture& pressed, const Picture& disabled) {
    if (!Button::init()) return false;
    setPictures(normal, pressed, disabled);
    return true;
}

void Button::initRenderer() {
    for (Ref<SlicedSprite>* renderer : {&m_normalRenderer, &m_pressedRenderer, &m_disabledRenderer}) {
        *renderer = SlicedSprite::create();
        addProtectedChild(*renderer, -1);
    }
}

void Button::setPictures(const Picture& normal, const Picture& pressed, const Picture& disabled) {
    setPressedPicture(pressed);
    setDisabledPicture(disabled);
    setNormalPicture(normal);
}

// A sprite without a texture is how show() knows that a state has no picture of its own.
static void showPicture(Sprite& renderer, const Picture& picture) {
    if (picture) {
        renderer.setFrame(picture);
    } else {
        renderer.setTexture(nullptr);
    }
}

// The button takes its size from this picture alone; a null one leaves the size as it was.
void Button::setNormalPicture(const Picture& picture) {
    showPicture(*m_normalRenderer, picture);
    showPressState();
    if (picture) takePictureSize(picture->getOriginalSize());
}

void Button::setPressedPicture(const Picture& picture) {
    showPicture(*m_pressedRenderer, picture);
    // The choice is made anew because it depends on which sprites have textures: a button held
    // down while it gains a pressed picture switches to it at once.
    showPressState();
}

void Button::setDisabledPicture(const Picture& picture) {
    showPicture(*m_disabledRenderer, picture);
    showPressState();
}

void Button::onPressStateChangedToNormal() {
    show(m_normalRenderer);
}
void Button::onPressStateChangedToPressed() {
    show(m_pressedRenderer);
}
void Button::onPressStateChangedToDisabled() {
    show(m_disabledRenderer);
}

void Button::show(SlicedSprite* wanted) {
    // The normal sprite stays the visible one even when it has no texture either.
    if (!wanted->getTexture()) wanted = m_normalRenderer;
    for (SlicedSprite* renderer : {m_normalRenderer.get(), m_pressedRenderer.get(), m_disabledRenderer.get()})
        renderer->setVisible(renderer == wanted);
    arrange();
}

void Button::arrange() {
    for (SlicedSprite* renderer :
         {m_normalRenderer.get(), m_pressedRenderer.get(), m_disabledRenderer.get()}) {
        // The base class may lay itself out before initRenderer() has run.
        if (!renderer) return;  // not initialised yet
        renderer->setContentSize(storedContentSize());
        place(renderer);
    }
    // The caption is only placed, while the sprites are also stretched to the button's size.
    if (m_caption) place(m_caption);
}

// Caption.

Label* Button::getCaptionLabel() {
    // Setting a font size or colour makes the label too, so these can come before the text.
    if (!m_caption) {
        m_caption = Label::create();
        addProtectedChild(m_caption);
        place(m_caption);
    }
    return m_caption;
}

void Button::setCaption(const std::string& text) {
    getCaptionLabel()->setString(text);
}
void Button::setCaptionFontSize(float size) {
    getCaptionLabel()->setFontSize(size);
}
void Button::setCaptionColor(const Color3& color) {
    getCaptionLabel()->setColor(color);
}

}  // namespace engine
