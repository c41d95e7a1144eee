// Boxes with a mark: one that is switched by itself, and those of which a group selects one.
#pragma once

#include <array>
#include <vector>

#include "engine/control.h"
#include "engine/sprite.h"

namespace engine {

// The look that check boxes and radio buttons share.
class MarkControl : public PictureControl {
public:
    bool init() override;

    // The box, the box while pressed, the mark, and the two while disabled. A missing one is replaced by that
    // of the usual state.
    void setPictures(const Picture& box, const Picture& pressedBox, const Picture& mark,
                     const Picture& disabledBox, const Picture& disabledMark);
    bool isSelected() const { return m_selected; }

protected:
    void showSelected(bool selected);
    void onPressStateChangedToNormal() override;
    void onPressStateChangedToPressed() override;
    void onPressStateChangedToDisabled() override;
    void arrange() override;

private:
    void show(const Picture& box, const Picture& mark);

    Picture m_box, m_pressedBox, m_mark, m_disabledBox, m_disabledMark;
    Ref<Sprite> m_boxSprite, m_markSprite;
    bool m_selected = false;
};

class CheckBox : public MarkControl {
public:
    enum class Event { selected, unselected };
    using SelectCallback = Callback<void(CheckBox*, Event)>;

    static CheckBox* create() { return make<CheckBox>(); }

    // Doesn't call the callback: only the player's taps do.
    void setSelected(bool selected) { showSelected(selected); }
    void setSelectCallback(const SelectCallback& callback) { m_selectCallback = callback; }
    void onTouchEnded(const Touch& touch) override;

private:
    SelectCallback m_selectCallback;
};

class RadioGroup;

class RadioButton : public MarkControl {
public:
    static RadioButton* create() { return make<RadioButton>(); }
    ~RadioButton() override;

    RadioGroup* getGroup() const { return m_group; }
    void onTouchEnded(const Touch& touch) override;

private:
    friend class RadioGroup;
    RadioGroup* m_group = nullptr;
};

// Keeps one of its buttons selected. They stand anywhere in the scene, and the group holds none of them.
class RadioGroup : public Node {
public:
    enum class Event { selected };
    using SelectCallback = Callback<void(RadioButton*, int index, Event)>;

    static RadioGroup* create() { return make<RadioGroup>(); }
    ~RadioGroup() override;

    // The first one is selected as it comes; `tells` is whether the callback hears of that. When the selected
    // button leaves, the first of the others is selected without a word.
    void addButton(RadioButton* button, bool tells = true);
    void removeButton(RadioButton* button);
    void removeAllButtons();
    int getButtonCount() const { return static_cast<int>(m_buttons.size()); }
    RadioButton* getButton(int index) const;  // null when there is none

    // The callback hears of every selection in code, also of the button that is selected, and of each tap
    // that selects another button. A tap on the selected one reaches it only if it hasn't heard of that yet.
    void select(int index) { select(getButton(index)); }
    void select(RadioButton* button);
    RadioButton* getSelectedButton() const { return m_selected; }
    int getSelectedIndex() const;  // -1 for none
    void setSelectCallback(const SelectCallback& callback) { m_selectCallback = callback; }
    // Off where somebody else tells of that tap.
    void setTellsLate(bool tellsLate) { m_tellsLate = tellsLate; }

private:
    friend class RadioButton;
    int getIndex(const RadioButton* button) const;
    void mark(RadioButton* button);
    void buttonTapped(RadioButton* button);

    std::vector<RadioButton*> m_buttons;
    RadioButton* m_selected = nullptr;
    bool m_isTold = false;  // the callback has heard of the selected one
    bool m_tellsLate = true;
    SelectCallback m_selectCallback;
};

}  // namespace engine
