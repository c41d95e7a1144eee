/*
 * Lets a radio button be tapped by its text and has its group create, place and stack the buttons.
 * AddOneRadio adds a button to the group first and then to the layer, if there is one. A selection
 * goes through onChangedRadioButtonGroup, either to a listener or to sound, stacking and script.
 */
#include "widgets/controls/qx_radio_button.h"

#include "lua/script.h"
#include "resource/sound_mgr.h"
#include "widgets/touch_finger.h"

bool QXRadioButton::isHit(const engine::Vec2& world) const {
    return RadioButton::isHit(world) || isOnTextOrLink(world);
}

bool QXRadioButton::onTouchBegan(const engine::Touch& touch) {
    if (!RadioButton::onTouchBegan(touch)) return false;
    if (isSwallowsTouches()) widgets::showTouchFinger(true);
    return true;
}

// The group.

bool QXRadioButtonGroup::init() {
    if (!RadioGroup::init()) return false;
    setSelectCallback({this, &QXRadioButtonGroup::onChangedRadioButtonGroup});
    return true;
}

QXRadioButton* QXRadioButtonGroup::AddOneRadio(const std::string& back, const std::string& backSelected,
                                               const std::string& cross, const std::string& backDisabled,
                                               const std::string& crossDisabled, float x, float y,
                                               bool absolute) {
    QXRadioButton* button = QXRadioButton::create();
    button->LoadByPIR(back, backSelected, cross, backDisabled, crossDisabled);
    button->setRootLayerName(getRootLayerName());
    button->setRootLayerID(getRootLayerID());
    addButton(button, false);  // the caller, who would be told of the first selection, doesn't know it yet

    engine::Node* layer = m_layer.get();
    if (absolute || !layer) {
        button->setPosition(x, y);
    } else {
        // Here y counts from the layer's top, which needs the layer's height; without a layer the
        // numbers are taken as they are.
        widgets::placeFromTop(*button, widgets::sizeOf(*layer).height, x, y);
    }
    if (layer) layer->addChild(button);
    stackButtons(nullptr);
    return button;
}

void QXRadioButtonGroup::stackButtons(const engine::RadioButton* onTop) {
    const int count = getButtonCount();
    int lowest = 10000;
    for (int i = 0; i < count; ++i) lowest = std::min(lowest, getButton(i)->getOrder());
    // Orders rise with the index, and the chosen button gets one above them all: three buttons at
    // 5 with the second on top become 5, 8 and 7.
    for (int i = 0; i < count; ++i) getButton(i)->setOrder(lowest + (getButton(i) == onTop ? count : i));
}

void QXRadioButtonGroup::onChangedRadioButtonGroup(engine::RadioButton* button, int index, Event) {
    // A listener replaces all the rest: no sound, no stacking, no script, and m_silentOnce isn't
    // used up.
    if (m_listener) return m_listener(dynamic_cast<QXRadioButton*>(button), index);
    // The exchange clears the mark, so it silences a single change.
    if (!std::exchange(m_silentOnce, false)) CSoundMgr::getHinstance().playSoundEffect(m_sound);
    stackButtons(button);
    if (!m_changeLua.empty())
        LuaControl::GetInstance()->CallFunc(m_changeLua, "%ui%i", getThisHandleID(), index);
}
