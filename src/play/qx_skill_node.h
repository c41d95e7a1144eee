// The round button of the skill bar. It shows one skill or one type of item of the bag, with its cool-down,
// its count and its marks; a tap casts the skill or uses the item.
#pragma once

#include <string>
#include <vector>

#include "widgets/widget.h"

class LocalPlayer;
class QXAnimNode;
class QXNormalLuaProgress;
class QXPicNumber;
class QXUISprite;
struct SkillData;

class QXSkillNode : public Widget<engine::Node, ENT_SKILL_NODE> {
public:
    enum Kind { skillKind = 0, itemKind = 1 };
    // In place of the time that is left of a cool-down: all of it; or no end until another time is given.
    enum Remaining { whole = -1, locked = -2 };

    // An empty id keeps the usual picture; the on mark has none. The frame "0" is no frame.
    static QXSkillNode* create(const std::string& back, const std::string& sweep, const std::string& frame,
                               const std::string& onMark, const std::string& emptyIcon);
    QXSkillNode();
    ~QXSkillNode() override;
    bool init(const std::string& back, const std::string& sweep, const std::string& frame,
              const std::string& onMark, const std::string& emptyIcon);
    void onEnter() override;

    // What it stands for; a type below 1 is nothing. An item's second type is a bundle of six, which is used
    // when no single one is left.
    void SetID(int kind, int typeId, int secondTypeId);
    void UpdateItemCount();

    // The cool-down, in milliseconds. RunCDTime is ignored unless kind and type are the button's.
    void setCDTime(float remaining, float length);
    void RunCDTime(int kind, int typeId, int secondTypeId, float remaining);
    void CDOver();  // at once, without the animation

    // Digits: the first of their pictures, and their place from the button's centre.
    void SetCDNum(const std::string& firstDigit, const engine::Vec2& offset);
    void SetCountNum(const std::string& firstDigit, const engine::Vec2& offset);

    // Decorations; an empty id removes one. That of the priority skill counts from the next SetID.
    void SetCDOverAnim(const std::string& picture, float scale);
    void SetTouchLightAnimNodeInfo(const std::string& picture, float scale);
    void setActAnimNodeInfo(const std::string& picture, float scale);
    void setLieHuoAnimNodeInfo(const std::string& picture, float scale);
    void SetTouchLightImage(const std::string& picture);
    void SetPriSkillAnimPic(const std::string& picture, float scale);

    // Marks: switched on, pressed, the charged fire strike (LieHuo), the skill that waits for a tap on the
    // map.
    void SetLightVisible(bool visible);
    void SetTouchLightVisible(bool visible);
    void SetLieHuoVisible(bool visible);
    void UpdateLieHuoState();
    void UpdatePriSkillState();

    // Touches (qx_skill_node_touch.cpp). After DeleteTouch the button gets only the touches that its wheel
    // hands on.
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);
    void onTouchCancelled(const engine::Touch&) { SetTouchLightVisible(false); }
    void DeleteTouch();
    void setEnabled(bool enabled) { m_enabled = enabled; }  // the end of a cool-down enables it, too
    // For an empty button: the sound of a press, and the script's function for a tap, which gets the handle.
    void setSoundKey(int sound) { m_sound = sound; }
    void setLuaClickEvent(const std::string& function) { m_clickLua = function; }
    const std::string& getLuaClickEvent() const { return m_clickLua; }
    // The script's function for a finger that slides from the button to a picture and is lifted there.
    void AddNodeEvent(QXUISprite* picture, const std::string& function);

    // Without effect.
    void onTouchMoved(const engine::Touch&) {}

private:
    struct PictureEvent {
        WidgetPointer picture;
        std::string function;
    };

    engine::Vec2 getCentre() const { return engine::Vec2(m_size) / 2; }
    void addCentred(engine::Node* piece, int order);
    QXUISprite* addPicture(const std::string& id, int order);
    void setDigits(engine::Ref<QXPicNumber>& number, const std::string& firstDigit,
                   const engine::Vec2& offset);
    void setAnimation(engine::Ref<QXAnimNode>& node, const std::string& picture, float scale, int order,
                      int loops);

    // What it stands for.
    const SkillData* findSkill() const;
    void showIcon(const std::string& id);
    void showSkill(const SkillData& record);
    void showSwitch();
    void showCount(int secondTypeId);
    void takeCoolDown();
    static void setPrioritySkill(int typeId);

    // The cool-down.
    void lock();
    void startSweep(float remaining);
    void stopCooling();
    void RuningTime(float seconds);
    void CDPlayOver();
    void showReady();
    void onCDOverAnimHalf(engine::Node*);
    void onCDOverAnimOver(engine::Node* animation);
    void onTouchLightAnimOver(engine::Node* animation) { animation->setVisible(false); }

    // Taps.
    void listenToTouches();
    void showPressed();
    int getTouchRadius() const { return static_cast<int>(m_size.width / 2); }
    void onTouchSkillOrItem();
    void CheckOtherTouch(const engine::Touch& touch);
    static void DetermineAttackRole();
    static void attack(LocalPlayer& player);
    void switchSkill();
    void cast(LocalPlayer& player);

    engine::Size m_size;
    engine::Size m_iconSize;  // of the empty icon; the others are stretched to it
    engine::Ref<QXUISprite> m_icon;
    engine::Ref<QXNormalLuaProgress> m_sweep;
    engine::Ref<QXPicNumber> m_count;
    // Null until they are given.
    engine::Ref<QXPicNumber> m_countdown;
    engine::Ref<QXUISprite> m_onMark, m_pressPicture;
    engine::Ref<QXAnimNode> m_readyAnimation, m_pressAnimation, m_onAnimation, m_fireStrikeAnimation;
    engine::Ref<QXAnimNode> m_priorityAnimation;
    std::string m_emptyIcon = "6000700242";
    std::string m_firstDigit = "6001500096";
    std::string m_priorityPicture = "6104500000";
    float m_priorityScale = 1;

    int m_kind = skillKind;
    int m_typeId = 0, m_secondTypeId = 0;
    bool m_isSwitch = false;    // a skill that is switched on and off
    bool m_isPriority = false;  // a skill that is chosen here and cast by a tap on the map
    bool m_isFireStrike = false;

    bool m_cooling = false;
    float m_length = 0;     // milliseconds
    float m_remaining = 0;  // seconds

    engine::Ref<engine::TouchListener> m_listener;
    bool m_enabled = true;
    engine::Vec2 m_pressPoint;
    int m_sound = clickSound;
    std::string m_clickLua;
    std::vector<PictureEvent> m_pictureEvents;
};
