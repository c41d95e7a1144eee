// What a skill button shows: its skill or item, the cool-down, digits and marks.
#include "play/qx_skill_node.h"

#include <cstdlib>

#include "base/clock.h"
#include "base/pictures.h"
#include "config/animations.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_pic_number.h"

using engine::Ref;
using engine::Vec2;

namespace {

// Orders of the button's children. The sweep lies over the icon, the digits over the sweep, and
// the animations over the frame, so that a flash or glow isn't cut by it.
enum Order {
    backOrder = 0,
    iconOrder = 5,
    sweepOrder = 10,
    digitOrder = 11,
    pressOrder = 13,
    frameOrder = 15,
    priorityOrder = 20,
    flashOrder = 110,
    glowOrder = 116,
};
constexpr int once = 1, endless = -1;

std::string orUsual(const std::string& id, const std::string& usual) {
    return id.empty() ? usual : id;
}

// Shows an animation and plays it from its start, or hides and stops it.
void play(QXAnimNode* animation, bool shown) {
    // Decorations are optional, so callers pass their pointers here without a test.
    if (!animation) return;
    if (shown) {
        animation->PlayAgain();
    } else {
        animation->Stop();
    }
    animation->setVisible(shown);
}

// Like play, but an animation that is shown already isn't restarted.
void keepPlaying(QXAnimNode& animation, bool shown) {
    // Only a request to show what is shown already is dropped. UpdateLieHuoState runs at many
    // points of a cool-down, and without this test each run would throw the loop back to its first
    // picture.
    if (!shown || !animation.isVisible()) play(&animation, shown);
}

template <class Piece>
void discard(Ref<Piece>& piece) {
    // The piece leaves its parent before the reference is dropped. Null then tells the other
    // methods that there is no such decoration.
    if (piece) piece->removeFromParent();
    piece = nullptr;
}

}  // namespace

QXSkillNode* QXSkillNode::create(const std::string& back, const std::string& sweep, const std::string& frame,
                                 const std::string& onMark, const std::string& emptyIcon) {
    return engine::make<QXSkillNode>(back, sweep, frame, onMark, emptyIcon);
}

QXSkillNode::QXSkillNode() {
    setWndTag(true);
}

QXSkillNode::~QXSkillNode() = default;

bool QXSkillNode::init(const std::string& back, const std::string& sweep, const std::string& frame,
                       const std::string& onMark, const std::string& emptyIcon) {
    if (!Node::init()) return false;
    QXUISprite* background = QXUISprite::create(orUsual(back, "6000100035"));
    m_size = background->getContentSize();
    // The size also gives the sweep its measures and the button its touch radius, so a background
    // without width or height is replaced by 80 by 80, which means a radius of 40.
    if (m_size.width == 0 || m_size.height == 0) m_size = {80, 80};
    setContentSize(m_size);
    setAnchorPoint({0.5f, 0.5f});
    addCentred(background, backOrder);

    m_emptyIcon = orUsual(emptyIcon, m_emptyIcon);
    // The empty icon is loaded first because its size becomes the frame for all later icons, which
    // showIcon needs.
    m_icon = addPicture(m_emptyIcon, iconOrder);
    m_iconSize = m_icon->getContentSize();

    constexpr int radial = 0;
    m_sweep = QXNormalLuaProgress::create(orUsual(sweep, "6000100036"), "", static_cast<int>(m_size.width),
                                          static_cast<int>(m_size.height), radial);
    // The cool-down methods use the sweep without a test, so a button without one must not come
    // into being.
    if (!m_sweep) return false;
    m_sweep->SetProgressPercent(0, 100);
    m_sweep->setReverseDirection(true);
    addCentred(m_sweep, sweepOrder);

    if (frame != "0") addPicture(orUsual(frame, "6000100038"), frameOrder);
    if (!onMark.empty()) m_onMark = addPicture(onMark, frameOrder);
    SetLightVisible(false);
    // The empty id makes the count from the usual digits, hidden. SetID and showCount rely on its
    // being there, whereas the countdown stays null until SetCDNum.
    SetCountNum("", {});
    listenToTouches();
    return true;
}

// Animations stop when they leave the scene, as they do when the button is moved onto a turntable.
void QXSkillNode::onEnter() {
    Node::onEnter();
    for (QXAnimNode* animation :
         {m_readyAnimation, m_pressAnimation, m_onAnimation, m_fireStrikeAnimation, m_priorityAnimation}) {
        if (animation && animation->isVisible()) animation->PlayAgain();
    }
}

void QXSkillNode::addCentred(Node* piece, int order) {
    piece->setPosition(getCentre());
    addChild(piece, order);
}

QXUISprite* QXSkillNode::addPicture(const std::string& id, int order) {
    QXUISprite* picture = QXUISprite::create(id);
    addCentred(picture, order);
    return picture;
}

// What it stands for.

void QXSkillNode::SetID(int kind, int typeId, int secondTypeId) {
    // The fields come first because findSkill, showCount and takeCoolDown read them. The flags are
    // cleared here and set again only by showSkill, so nothing of the former skill remains.
    m_kind = kind;
    m_typeId = typeId;
    m_secondTypeId = secondTypeId;
    m_isSwitch = m_isPriority = m_isFireStrike = false;
    m_icon->setGray(false);
    SetLightVisible(false);
    play(m_priorityAnimation, false);

    if (typeId == 0 || typeId == SkillType::plainAttack) {
        showIcon(m_emptyIcon);
        SetLieHuoVisible(false);
    } else if (kind != skillKind) {
        showIcon(PackageManager::getInstance().getItemTypeData(typeId).Icon);
    } else if (const SkillData* record = findSkill()) {
        showSkill(*record);
    } else {
        showIcon(m_emptyIcon);
    }

    // This must follow showSkill, which sets m_isSwitch: a switch gets no cool-down.
    takeCoolDown();
    // Starting an item's cool-down may have shown the count already. It is hidden for skills and
    // empty buttons, and shown again below if either type is given, so a button with only a bundle
    // has a count, too.
    m_count->setVisible(false);
    if (kind != skillKind && (typeId > 0 || secondTypeId > 0)) showCount(secondTypeId);
    UpdateLieHuoState();
    // New content on one button cancels a priority skill that was chosen on another, since the
    // choice is common to them. Without a choice no event is raised.
    if (SkillManager::getInstance().GetPriUseSkillTypeID() > 0) setPrioritySkill(0);
}

const SkillData* QXSkillNode::findSkill() const {
    return SkillManager::getInstance().getSkillDataByType(m_typeId);
}

void QXSkillNode::showIcon(const std::string& id) {
    // An id that names no atlas picture falls back to the empty icon.
    m_icon->loadPIR(AtlasPicture::isId(id) ? id : m_emptyIcon, m_iconSize);
}

void QXSkillNode::showSkill(const SkillData& record) {
    showIcon(record.iconFrameName);
    m_isFireStrike = record.WarriorType == WarriorKind::chargedStrike;
    m_isSwitch = record.isOnOff == 1;
    // A switch returns before the priority flag is read, so a skill is never both, even if its
    // record says so.
    if (m_isSwitch) return showSwitch();
    m_isPriority = record.UseMagicType == 1;
    // Made when the first priority skill arrives. It stays hidden until UpdatePriSkillState finds
    // that this skill is the chosen one.
    if (m_isPriority && !m_priorityAnimation)
        setAnimation(m_priorityAnimation, m_priorityPicture, m_priorityScale, priorityOrder, endless);
}

void QXSkillNode::showSwitch() {
    SetLightVisible(AutoGameSetMgr::getInstance().GetOpenSkillState(m_typeId) == 1);
}

void QXSkillNode::UpdateItemCount() {
    if (m_kind == itemKind) showCount(m_secondTypeId);
}

void QXSkillNode::showCount(int secondTypeId) {
    constexpr int bundle = 6;
    const auto inBag = [](int typeId) {
        return typeId > 0 ? PackageManager::getInstance().getItemNumber(EICT_Bag, typeId) : 0;
    };
    // Bundles count as six single items: 3 singles and 2 bundles give 3 + 6 * 2 = 15. The product
    // is taken in 64 bits so that a large stack can't overflow.
    const int64_t count = inBag(m_typeId) + int64_t{bundle} * inBag(secondTypeId);
    m_count->setNumber(std::to_string(count));
    m_count->setVisible(true);
    // For items grey means that none is left; for skills it means cooling. That is why the
    // cool-down methods touch the grey of skills only.
    m_icon->setGray(count < 1);
}

void QXSkillNode::setPrioritySkill(int typeId) {
    // The choice is kept by SkillManager and not by the button; 0 means that none is chosen.
    SkillManager::getInstance().SetPriUseSkillTypeID(typeId);
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_PRI, "");
}

// The cool-down.

// Shows the one that the skill or the item is in.
void QXSkillNode::takeCoolDown() {
    constexpr float usualLength = 1000;
    if (m_typeId < 1 || m_isSwitch) return setCDTime(0, usualLength);
    if (m_kind != skillKind) {
        const int end = CppLua::getInstance().GetItemEndCD(m_typeId);
        // An end of -1 stands for no cool-down.
        const int remaining = end == -1 ? 0 : static_cast<int>(end - getCurSysTime());
        // An end that has passed gives a negative rest, which must become 0: with the end at 5000
        // and the time at 5001 the rest would be -1, which setCDTime takes for the whole
        // cool-down.
        return setCDTime(std::max(remaining, 0), PackageManager::getInstance().getItemTypeData(m_typeId).CD);
    }
    const SkillData* record = m_typeId == SkillType::plainAttack ? nullptr : findSkill();
    if (record) {
        // The record counts in seconds, the button's interface in milliseconds.
        setCDTime(record->cdTime * 1000, record->cd * 1000);
    } else {
        setCDTime(0, usualLength);
    }
}

void QXSkillNode::setCDTime(float remaining, float length) {
    m_length = length < 0 ? 0.1f : length;
    // Replaced before the test for 0, so the whole of a cool-down without length ends at once.
    // With a length of 8000, -1 becomes 8000; locked passes on to RunCDTime as it is.
    if (remaining == float{whole}) remaining = length;
    if (remaining == 0) {
        CDOver();
    } else {
        RunCDTime(m_kind, m_typeId, m_secondTypeId, remaining);
    }
}

void QXSkillNode::RunCDTime(int kind, int typeId, int secondTypeId, float remaining) {
    if (kind != m_kind || typeId != m_typeId) return;
    if (m_isSwitch) return showSwitch();
    // The count is brought up to date before the returns below, so it is right even if the new
    // time is then ignored.
    if (m_kind == itemKind) showCount(m_secondTypeId > 0 ? secondTypeId : 0);
    // Truncated, so that -2.4 is still taken as locked. The test must come before the one for
    // times of 0 or less, which would end the cool-down.
    if (std::trunc(remaining) == float{locked}) return lock();
    if (remaining == float{whole}) remaining = m_length;

    const bool isInLastSecond = m_remaining > 0.01f && m_remaining < 1;
    // A cool-down in its last second runs out undisturbed: with 0.6 s left, a new time of 800 ms
    // or 0 is ignored and the end animation still comes, while 1500 ms starts a longer one.
    if (isInLastSecond && remaining < 1000) return;
    // About 23 days. The cap keeps the seconds within the range of the int that the countdown is
    // made from.
    constexpr float longest = 2e9f;
    if (remaining > 0) {
        startSweep(std::min(remaining, longest));
    } else {
        CDOver();
    }
}

void QXSkillNode::lock() {
    // Stops the running sweep and its timer first, so nothing ends the lock by itself. m_remaining
    // is 0 afterwards, so the last-second rule of RunCDTime can't hold back the time that lifts
    // it.
    stopCooling();
    m_cooling = true;
    m_sweep->SetProgressPercent(100, 100);
    UpdateLieHuoState();
}

// A sweep that is under way goes on from where it is.
void QXSkillNode::startSweep(float remaining) {
    m_remaining = remaining / 1000;
    if (m_kind == skillKind) m_icon->setGray(true);
    int percent = m_sweep->GetProgressPercent();
    // Only a cool-down that begins sets the percentage: 3000 of 12000 ms start at 25, and a time
    // not below the length starts at 100, which also avoids dividing by a length of 0. One that
    // runs keeps its percentage and merely gets a new duration: from 40 percent with 5000 ms it
    // shrinks to 0 in 5 s.
    if (!std::exchange(m_cooling, true)) {
        percent = remaining < m_length ? static_cast<int>(remaining * 100 / m_length) : 100;
        m_sweep->SetProgressPercent(percent, 100);
    }
    // The end of this sequence ends the cool-down, through CDPlayOver. The timer below only
    // counts.
    m_sweep->RunProgress(engine::Sequence::create({engine::ProgressFromTo::create(m_remaining, percent, 0),
                                                   engine::Call::create({this, &QXSkillNode::CDPlayOver})}));
    if (m_countdown) {
        m_countdown->setNumber(std::to_string(static_cast<int>(m_remaining)));
        m_countdown->setVisible(true);
    }
    // Stopped before it is started, so that a renewed cool-down doesn't count twice.
    stopTimer({this, &QXSkillNode::RuningTime});
    startTimer({this, &QXSkillNode::RuningTime}, 0.1f);
    UpdateLieHuoState();
}

void QXSkillNode::RuningTime(float seconds) {
    // Counted even without a countdown to show, because RunCDTime asks whether the last second has
    // begun.
    m_remaining = std::max(m_remaining - seconds, 0.f);
    if (!m_countdown) return;
    // Whole seconds are cut off, not rounded, and the last second gets tenths: 7.9 shows 7, 0.52
    // shows 0.5.
    m_countdown->setNumber(m_remaining < 1 ? engine::format("%0.1f", m_remaining)
                                           : std::to_string(static_cast<int>(m_remaining)));
}

// Puts the sweep, the timer and the countdown to rest but leaves the icon grey. Each caller
// decides about that: CDOver restores the colour at once, CDPlayOver leaves it to the animation,
// and lock doesn't restore it.
void QXSkillNode::stopCooling() {
    m_cooling = false;
    m_remaining = 0;
    m_sweep->StopProgress();
    m_sweep->SetProgressPercent(0, 100);
    stopTimer({this, &QXSkillNode::RuningTime});
    if (m_countdown) m_countdown->setVisible(false);
}

void QXSkillNode::CDOver() {
    stopCooling();
    m_enabled = true;
    // Cuts off an end animation that may still be running from the cool-down before.
    play(m_readyAnimation, false);
    showReady();
}

// The icon stays grey for the first half of the animation.
void QXSkillNode::CDPlayOver() {
    if (!m_readyAnimation) return CDOver();
    stopCooling();
    m_enabled = true;
    play(m_readyAnimation, true);
    // The cool-down is over for taps and for the fire strike mark from here on, though the icon is
    // still grey.
    UpdateLieHuoState();
}

void QXSkillNode::showReady() {
    if (m_kind == skillKind) m_icon->setGray(false);
    UpdateLieHuoState();
}

// The next cool-down may have begun meanwhile.
void QXSkillNode::onCDOverAnimHalf(Node*) {
    if (m_kind == skillKind && !m_cooling) showReady();
}

void QXSkillNode::onCDOverAnimOver(Node* animation) {
    // Hidden, it no longer counts as running, so onEnter won't play it again when the button
    // returns to the scene.
    animation->setVisible(false);
    UpdateLieHuoState();
}

// Digits.

void QXSkillNode::SetCDNum(const std::string& firstDigit, const Vec2& offset) {
    setDigits(m_countdown, firstDigit, offset);
}

void QXSkillNode::SetCountNum(const std::string& firstDigit, const Vec2& offset) {
    setDigits(m_count, firstDigit, offset);
}

void QXSkillNode::setDigits(Ref<QXPicNumber>& number, const std::string& firstDigit, const Vec2& offset) {
    constexpr int characters = 19, centred = 1;
    // Both numbers share this field: an empty id takes the digits that were last given to either
    // of them.
    m_firstDigit = orUsual(firstDigit, m_firstDigit);
    std::vector<std::string> pictures;
    for (int i = 0; i < characters; ++i) pictures.push_back(getNextImageName(m_firstDigit, i));
    if (!number) addChild(number = QXPicNumber::create({}), digitOrder);
    number->ReSetPic(pictures);
    number->SetStyle(centred);
    // Hidden until showCount or startSweep shows it, so new digits given in between stay out of
    // sight until the next of those calls.
    number->setVisible(false);
    number->setPosition(getCentre() + offset);
}

// Decorations.

void QXSkillNode::setAnimation(Ref<QXAnimNode>& node, const std::string& picture, float scale, int order,
                               int loops) {
    if (picture.empty()) return discard(node);
    if (!node) addCentred(node = QXAnimNode::create(), order);
    // An id without a row leaves the node with the pictures and the scale it had.
    if (const AniTimeData* row = config::findAnimation(std::atoll(picture.c_str()))) {
        node->loadPIRAnim(row->name, row->Count, row->time, loops);
        node->setScale(scale);
    }
    // New animations wait hidden, and a shown one that gets a new picture is hidden, too, until
    // its state is set again.
    play(node, false);
}

void QXSkillNode::SetCDOverAnim(const std::string& picture, float scale) {
    setAnimation(m_readyAnimation, picture, scale, flashOrder, once);
    // An empty id has just removed the animation, so there is nothing to attach the handlers to.
    if (!m_readyAnimation) return;
    m_readyAnimation->DoSetHafLua(true);
    m_readyAnimation->addEventPlayHalf({this, &QXSkillNode::onCDOverAnimHalf});
    m_readyAnimation->addEventPlayOver({this, &QXSkillNode::onCDOverAnimOver});
}

void QXSkillNode::SetTouchLightAnimNodeInfo(const std::string& picture, float scale) {
    setAnimation(m_pressAnimation, picture, scale, flashOrder, once);
    if (m_pressAnimation) m_pressAnimation->addEventPlayOver({this, &QXSkillNode::onTouchLightAnimOver});
}

void QXSkillNode::setActAnimNodeInfo(const std::string& picture, float scale) {
    setAnimation(m_onAnimation, picture, scale, glowOrder, endless);
}

void QXSkillNode::setLieHuoAnimNodeInfo(const std::string& picture, float scale) {
    setAnimation(m_fireStrikeAnimation, picture, scale, glowOrder, endless);
}

void QXSkillNode::SetTouchLightImage(const std::string& picture) {
    discard(m_pressPicture);
    if (!picture.empty()) m_pressPicture = addPicture(picture, pressOrder);
    SetTouchLightVisible(false);
}

void QXSkillNode::SetPriSkillAnimPic(const std::string& picture, float scale) {
    m_priorityPicture = picture;
    m_priorityScale = scale;
}

// Marks.

void QXSkillNode::SetLightVisible(bool visible) {
    if (m_onMark) m_onMark->setVisible(visible);
    play(m_onAnimation, visible);
}

void QXSkillNode::SetTouchLightVisible(bool visible) {
    if (m_pressPicture) m_pressPicture->setVisible(visible);
}

void QXSkillNode::showPressed() {
    SetTouchLightVisible(true);
    play(m_pressAnimation, true);
}

void QXSkillNode::SetLieHuoVisible(bool visible) {
    // Without the animation the script isn't told either.
    if (!m_fireStrikeAnimation) return;
    keepPlaying(*m_fireStrikeAnimation, visible);
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_SHOW_LIEHUO, "%i", visible ? 1 : 0);
}

void QXSkillNode::UpdateLieHuoState() {
    const SkillData* record = m_isFireStrike ? findSkill() : nullptr;
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // The mark needs the skill's record and a player. While the button cools it shows only if the
    // player's HadLieYan says yes for this skill, so callers must set m_cooling before they come
    // here.
    SetLieHuoVisible(record && player && (!m_cooling || player->HadLieYan(record->id)));
}

void QXSkillNode::UpdatePriSkillState() {
    if (!m_isPriority || !m_priorityAnimation) return;
    keepPlaying(*m_priorityAnimation, SkillManager::getInstance().GetPriUseSkillTypeID() == m_typeId);
}
