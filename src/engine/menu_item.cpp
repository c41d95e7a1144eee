/*
 * Keeps up to three protected images and shows one at a time: setImages stores and centres them,
 * and each change of state ends in showImage, which picks one.
 */
#include "engine/menu_item.h"

namespace engine {

bool MenuItem::init() {
    setAnchorPoint({0.5f, 0.5f});
    setLookReachesProtected(true);
    return true;
}

bool MenuItem::init(Node* normal, Node* selected, Node* disabled) {
    if (!MenuItem::init()) return false;
    setImages(normal, selected, disabled);
    return true;
}

void MenuItem::setImages(Node* normal, Node* selected, Node* disabled) {
    // The old images leave while the Refs still hold them, so one that is passed in again survives
    // and has no parent when it is added.
    removeAllProtectedChildren();
    m_normal = normal;
    m_selected = selected;
    m_disabled = disabled;
    if (normal) setContentSize(normal->getContentSize());
    for (Node* image : {normal, selected, disabled}) {
        if (!image) continue;
        image->setAnchorPoint({0.5f, 0.5f});
        image->setPosition(storedContentSize().width / 2, storedContentSize().height / 2);
        addProtectedChild(image);
    }
    showImage();
}

void MenuItem::selected() {
    m_isSelected = true;
    showImage();
}

void MenuItem::unselected() {
    m_isSelected = false;
    showImage();
}

void MenuItem::setEnabled(bool enabled) {
    m_isEnabled = enabled;
    showImage();
}

void MenuItem::showImage() {
    // Disabled outranks selected: an item that is both shows m_disabled, or m_normal if that is
    // null.
    Node* wanted = !m_isEnabled ? m_disabled : m_isSelected ? m_selected : m_normal;
    if (!wanted) wanted = m_normal;
    for (Node* image : {m_normal.get(), m_selected.get(), m_disabled.get()}) {
        if (image) image->setVisible(image == wanted);
    }
}

}  // namespace engine
