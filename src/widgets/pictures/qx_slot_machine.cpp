/*
 * Rolls a wheel of picture strips behind a clipping window. The strips lie end to end along the
 * direction, and the wheel moves the opposite way to bring a value into the window. SetEndValue
 * works out the target, DoRun moves the wheel there, and DoStopEvent ends the run through rest and
 * reports the value. While m_isRunning is set, new rounds and end values wait in the pending
 * fields until rest takes them over.
 */
#include "widgets/pictures/qx_slot_machine.h"

#include <algorithm>
#include <cmath>

#include "base/pictures.h"
#include "engine/actions.h"
#include "lua/script.h"
#include "resource/sound_mgr.h"

using engine::Vec2;

bool QXSlotMachine::init(const std::string& firstPicture, int count, int direction) {
    if (!Node::init() || count < 0) return false;
    m_direction = direction;
    m_pictures.push_back(firstPicture);
    for (int i = 1; i < count; ++i) m_pictures.push_back(getZPKImageName(firstPicture, i));

    // The first strip's pictures are made before it is placed, because the largest width and
    // height among them give the cell, on which all distances depend.
    m_firstStrip = makePictures();
    for (const QXUISprite* picture : m_firstStrip) {
        m_cell.width = std::max(m_cell.width, picture->getContentSize().width);
        m_cell.height = std::max(m_cell.height, picture->getContentSize().height);
    }
    setContentSize(m_cell);
    // Three pictures 80 high, laid out upwards, make a strip of 240.
    m_stripLength = static_cast<int>(cellExtent() * count);

    auto* shape = QXUISprite::create(firstPicture);
    shape->setSize(m_cell);
    shape->setAnchorPoint({0.5f, 0.5f});
    shape->setOpacity(0);
    auto* window = engine::ClippingNode::create(shape);
    window->setAlphaThreshold(1);
    addChild(window, 2, 1);
    m_wheel = engine::Node::create();
    window->addChild(m_wheel);
    addStrip(m_firstStrip);
    addStrip(makePictures());
    m_strips.back()->setVisible(false);
    if (count == 0) m_pictures.clear();  // a picture to look at, but no value to stop at
    return true;
}

std::vector<QXUISprite*> QXSlotMachine::makePictures() const {
    std::vector<QXUISprite*> pictures;
    for (const std::string& id : m_pictures) pictures.push_back(QXUISprite::create(id));
    return pictures;
}

Vec2 QXSlotMachine::placeOf(float distance) const {
    switch (m_direction) {
        case 0:
            return {0, distance};
        case 1:
            return {distance, 0};
        case 2:
            return {0, -distance};
        default:
            return {-distance, 0};
    }
}

void QXSlotMachine::addStrip(const std::vector<QXUISprite*>& pictures) {
    auto* strip = engine::Node::create();
    // The number of strips so far is the index of the new one: with a length of 240, the third
    // strip starts at 480.
    strip->setPosition(placeOf(static_cast<float>(m_strips.size()) * m_stripLength));
    m_wheel->addChild(strip);
    m_strips.push_back(strip);
    for (size_t i = 0; i < pictures.size(); ++i) {
        pictures[i]->setPosition(placeOf(cellExtent() * i));
        strip->addChild(pictures[i]);
    }
}

// Settings.

void QXSlotMachine::SetRound(int rounds) {
    if (rounds < 1 || rounds > 20 || rounds == m_rounds) return;
    if (m_isRunning) {
        m_pendingRounds = rounds;
        return;
    }
    // One strip more than the rounds is needed, because the wheel stops on the strip after the
    // last full round. Strips are never taken away when the rounds become fewer.
    while (m_strips.size() < static_cast<size_t>(rounds) + 1) {
        addStrip(makePictures());
        m_strips.back()->setVisible(false);
    }
    m_rounds = rounds;
}

void QXSlotMachine::SetSpeed(int speed) {
    m_speed = std::max(10, speed);
}

void QXSlotMachine::SetRunType(int type) {
    if (type == 0 || type == 1) m_runType = type;
}

void QXSlotMachine::SetSoundID(int rollingSound, int stopSound) {
    m_rollingSound = rollingSound;
    m_stopSound = stopSound;
}

void QXSlotMachine::SetStartValue(int value) {
    if (value < 0 || value >= static_cast<int>(m_pictures.size())) return;
    m_wheel->stopAllActions();
    m_isRunning = false;
    m_value = value;
    m_wheel->setPosition(wheelAt(cellExtent() * value));
    showAll();  // the end of a run has hidden the other values
}

void QXSlotMachine::SetEndValue(int value) {
    if (value < 0 || value >= static_cast<int>(m_pictures.size())) return;
    if (m_isRunning) {
        m_pendingEndValue = value;
        return;
    }
    m_endValue = value;
    // The rounds are read here and not in DoRun, so call SetRound before SetEndValue. With strips
    // of 240, cells of 80, 2 rounds and value 1, the distance is 2 * 240 + 80 = 560, which is
    // picture 1 of the third strip.
    m_runTarget = wheelAt(static_cast<float>(m_stripLength) * m_rounds + cellExtent() * value);
}

// Running.

void QXSlotMachine::showAll() {
    for (engine::Node* strip : m_strips) strip->setVisible(true);
    for (QXUISprite* picture : m_firstStrip) picture->setVisible(true);
}

// Ends a run: the wheel jumps to the end value on its first strip, which looks the same as on the last.
void QXSlotMachine::rest() {
    m_wheel->stopAllActions();
    // Must come before the two setters below, which would otherwise only store their values as
    // pending again.
    m_isRunning = false;
    m_wheel->setPosition(wheelAt(cellExtent() * m_endValue));
    m_value = m_endValue;
    // Rounds go first, since SetEndValue computes the target from them. Where nothing is pending,
    // none is -1, which both setters reject as out of range.
    SetRound(std::exchange(m_pendingRounds, none));
    SetEndValue(std::exchange(m_pendingEndValue, none));
}

void QXSlotMachine::DoRun() {
    // Finishes the old run without sound or script call, so that the new one starts from its end
    // value and uses the pending settings.
    if (m_isRunning) rest();
    showAll();
    if (m_rollingSound > 0) CSoundMgr::getHinstance().playSoundEffect(m_rollingSound);
    m_isRunning = true;

    const Vec2 start = m_wheel->getPosition();
    // SetSpeed keeps the speed at 10 or more, so this never divides by zero. A way of 560 at speed
    // 100 takes 5.6 seconds.
    const float seconds = start.distance(m_runTarget) / m_speed;
    std::vector<engine::Action*> steps;
    if (m_runType == 1) {
        steps = {engine::MoveTo::create(seconds, m_runTarget)};
    } else {
        // The first half of the way runs at full speed; the second half takes twice as long and
        // eases out. The 5.6 seconds of an even run become 2.8 + 5.6 = 8.4.
        steps = {
            engine::MoveTo::create(seconds / 2, start.lerp(m_runTarget, 0.5f)),
            engine::Ease::create(engine::Ease::Curve::sineOut, engine::MoveTo::create(seconds, m_runTarget))};
    }
    steps.push_back(engine::Call::create({this, &QXSlotMachine::DoStopEvent}));
    m_wheel->stopAllActions();
    m_wheel->runAction(engine::Sequence::create(steps));
}

void QXSlotMachine::DoStopEvent() {
    if (m_stopSound > 0) CSoundMgr::getHinstance().playSoundEffect(m_stopSound);
    // Sets m_value and moves the wheel back to the first strip, so it must come before the hiding
    // below, which leaves just that strip's picture of the value visible.
    rest();
    for (engine::Node* strip : m_strips) strip->setVisible(strip == m_strips.front());
    for (size_t i = 0; i < m_firstStrip.size(); ++i)
        m_firstStrip[i]->setVisible(static_cast<int>(i) == m_value);
    // The script comes last, when the wheel is at rest, so a DoRun called from it starts a fresh
    // run and its showAll isn't undone.
    if (!m_stopLua.empty())
        LuaControl::GetInstance()->CallFunc(m_stopLua, "%ui%i", getThisHandleID(), m_value);
}
