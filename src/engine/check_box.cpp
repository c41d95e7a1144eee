/*
 * Shows a box and a mark as two sprites and keeps the mark in step with what is selected. The
 * press states of the base pick a pair of pictures, which show hands to the sprites and arrange
 * fits to the control. A check box switches itself when a pressed touch ends; a radio button
 * passes the tap to its group, which moves the mark and tells its callback. Buttons and group
 * point at each other without owning, so each clears the other's pointer as it goes.
 */
#include "engine/check_box.h"

#include <algorithm>

namespace engine {

bool MarkControl::init() {
    if (!PictureControl::init()) return false;
    m_boxSprite = Sprite::create();
    m_markSprite = Sprite::create();
    m_markSprite->setVisible(m_selected);
    addProtectedChild(m_boxSprite);
    addProtectedChild(m_markSprite);
    return true;
}

void MarkControl::setPictures(const Picture& box, const Picture& pressedBox, const Picture& mark,
                              const Picture& disabledBox, const Picture& disabledMark) {
    m_box = box;
    m_pressedBox = pressedBox ? pressedBox : box;
    m_mark = mark;
    m_disabledBox = disabledBox ? disabledBox : box;
    m_disabledMark = disabledMark ? disabledMark : mark;
    showPressState();
    if (box) takePictureSize(box->getOriginalSize());
}

void MarkControl::showSelected(bool selected) {
    m_selected = selected;
    m_markSprite->setVisible(selected);
}

void MarkControl::onPressStateChangedToNormal() {
    show(m_box, m_mark);
}
void MarkControl::onPressStateChangedToPressed() {
    show(m_pressedBox, m_mark);
}
void MarkControl::onPressStateChangedToDisabled() {
    show(m_disabledBox, m_disabledMark);
}

void MarkControl::show(const Picture& box, const Picture& mark) {
    m_boxSprite->setFrame(box);
    m_markSprite->setFrame(mark);
    arrange();
}

// The box fills the control; the mark is stretched as much.
void MarkControl::arrange() {
    if (!m_box) return;
    const Size &size = storedContentSize(), &natural = m_box->getOriginalSize();
    m_boxSprite->setContentSize(size);
    place(m_boxSprite);
    if (!m_mark || natural.width <= 0 || natural.height <= 0) return;
    // The usual box and mark are the measure in every state. With a box of 40 x 40 in a control of
    // 80 x 60, a mark of 20 x 20 becomes 40 x 30.
    const Size& mark = m_mark->getOriginalSize();
    m_markSprite->setContentSize(
        {mark.width * size.width / natural.width, mark.height * size.height / natural.height});
    place(m_markSprite);
}

void CheckBox::onTouchEnded(const Touch& touch) {
    // Read first, because the base ends the press and clears the highlight.
    bool pressed = isHighlighted();
    MarkControl::onTouchEnded(touch);
    if (!pressed) return;
    setSelected(!isSelected());
    m_selectCallback(this, isSelected() ? Event::selected : Event::unselected);
}

RadioButton::~RadioButton() {
    if (m_group) m_group->removeButton(this);
}

void RadioButton::onTouchEnded(const Touch& touch) {
    bool pressed = isHighlighted();
    MarkControl::onTouchEnded(touch);
    if (pressed && m_group) m_group->buttonTapped(this);
}

RadioGroup::~RadioGroup() {
    removeAllButtons();
}

void RadioGroup::addButton(RadioButton* button, bool tells) {
    if (!button || button->m_group == this) return;
    if (button->m_group) button->m_group->removeButton(button);
    button->m_group = this;
    m_buttons.push_back(button);
    if (m_buttons.size() > 1) return;
    if (tells) return select(button);
    mark(button);
}

void RadioGroup::removeButton(RadioButton* button) {
    if (!button || std::erase(m_buttons, button) == 0) return;
    button->m_group = nullptr;
    if (m_selected != button) return;
    // Cleared before mark, which would otherwise switch off the button that is leaving, perhaps
    // from its own destructor.
    m_selected = nullptr;
    if (!m_buttons.empty()) mark(m_buttons.front());
}

void RadioGroup::removeAllButtons() {
    // With nothing selected, removeButton doesn't mark a successor for each button that leaves.
    m_selected = nullptr;
    while (!m_buttons.empty()) removeButton(m_buttons.back());
}

RadioButton* RadioGroup::getButton(int index) const {
    return index >= 0 && index < getButtonCount() ? m_buttons[index] : nullptr;
}

int RadioGroup::getIndex(const RadioButton* button) const {
    auto found = std::find(m_buttons.begin(), m_buttons.end(), button);
    return found == m_buttons.end() ? -1 : static_cast<int>(found - m_buttons.begin());
}

int RadioGroup::getSelectedIndex() const {
    return getIndex(m_selected);
}

void RadioGroup::select(RadioButton* button) {
    int index = getIndex(button);
    if (index < 0) return;
    mark(button);
    // Set after mark, which resets it, and before the callback, which may change the selection
    // again.
    m_isTold = true;
    // The group owns no button, so this keeps it alive if the callback lets go of it.
    Ref<RadioButton> held(button);
    m_selectCallback(button, index, Event::selected);
}

void RadioGroup::mark(RadioButton* button) {
    // Off before on, so that marking the button that is already selected leaves it marked.
    if (m_selected) m_selected->showSelected(false);
    m_selected = button;
    m_isTold = false;
    button->showSelected(true);
}

void RadioGroup::buttonTapped(RadioButton* button) {
    // A button added with `tells` false is marked but untold: its first tap calls select, its
    // second doesn't.
    if (button != m_selected || (m_tellsLate && !m_isTold)) select(button);
}

}  // namespace engine
