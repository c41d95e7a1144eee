// Radio buttons of windows, and the group that keeps one of them selected and draws it on top.
#pragma once

#include "widgets/controls/marked_choice.h"

class QXRadioButton : public Widget<engine::RadioButton, ENT_RADIO_BUTTON>, public MarkedChoice {
public:
    static QXRadioButton* create() { return engine::make<QXRadioButton>(); }
    QXRadioButton() : MarkedChoice(static_cast<engine::MarkControl&>(*this)) {}

    bool isHit(const engine::Vec2& world) const override;
    bool onTouchBegan(const engine::Touch& touch) override;
};

class QXRadioButtonGroup : public Widget<engine::RadioGroup, ENT_RADIO_GROUP> {
public:
    using ChangeListener = engine::Callback<void(QXRadioButton*, int index)>;

    static QXRadioButtonGroup* create() { return engine::make<QXRadioButtonGroup>(); }
    bool init() override;

    // A new button is a child of the layer node; without one the caller has to give it a parent. Its place is
    // its position, or else that of its upper left corner from the layer node's. The first one is selected
    // without a sound or a call, which follow when the player taps it.
    void SetLayerNode(engine::Node* widget) { m_layer = widget; }
    QXRadioButton* AddOneRadio(const std::string& back, const std::string& backSelected,
                               const std::string& cross, const std::string& backDisabled,
                               const std::string& crossDisabled, float x, float y, bool absolute);

    // A selection plays a sound and calls the script's function with the handle and the button's index.
    void SetLua(const std::string& function) { m_changeLua = function; }
    void setSoundKey(int sound) { m_sound = sound; }
    void StopPlaySoundOnce() { m_silentOnce = true; }
    // In place of all that a selection does.
    void setChangeListener(const ChangeListener& listener) { m_listener = listener; }

private:
    void onChangedRadioButtonGroup(engine::RadioButton* button, int index, Event);
    void stackButtons(const engine::RadioButton* onTop);

    WidgetPointer m_layer;
    ChangeListener m_listener;
    std::string m_changeLua;
    int m_sound = clickSound;
    bool m_silentOnce = false;
};
