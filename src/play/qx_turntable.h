// A wheel of skill buttons and other widgets, which a finger turns around the widget's lower right corner. It
// rests on one of two pages. Skill buttons stay upright, and get the taps that don't turn it.
//
// Angles are degrees; rotations count clockwise.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "widgets/widget.h"

class QXSkillNode;

class QXTurntable : public Widget<engine::Node, ENT_TURNTABLE> {
public:
    static QXTurntable* create() { return engine::make<QXTurntable>(); }
    bool init() override;
    void onExit() override;
    void setContentSize(const engine::Size& size) override;
    void setAnchorPoint(const engine::Vec2& anchor) override;

    // The wheel. A widget comes from its parent, and keeps its position.
    void addTurntableChild(engine::Node* node);
    void updateBtnForce();  // shows exactly the widgets that lie in the window
    int getCurPage() const { return m_page; }
    void setCurPage(int page) { m_page = page; }

    // Turning. Enabling or disabling the wheel turns it back to page 0. Enabling it disables its skill
    // buttons, and the other way round.
    bool getEnabled() const { return m_enabled; }
    void setEnabled(bool enabled);
    void SetInsideRadius(float inner, float outer);  // the ring in which it takes touches
    int getTurnRotation() const { return m_turnRotation; }
    void setTurnRotation(int degrees) { m_turnRotation = degrees; }  // from one page to the other
    int getAccuracy() const { return m_accuracy; }
    void setAccuracy(int degrees) { m_accuracy = degrees; }  // a shorter drag swings back
    // The script's function is only kept; no turn calls it.
    void SetTurnEndEvent(const std::string& function) { m_turnEndLua = function; }
    const std::string& GetTurnEndEvent() const { return m_turnEndLua; }

    bool onTouchBegan(const engine::Touch& touch);
    void onTouchMoved(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);
    void onTouchCancelled(const engine::Touch& touch);

private:
    // A finger on the wheel, and the skill button under it.
    struct Press {
        engine::Vec2 start;
        WidgetPointer button;
    };
    // A widget on the wheel, as it was when the drag began.
    struct Carried {
        WidgetPointer widget;
        float rotation;
        bool staysUpright;
    };

    std::vector<engine::Ref<QXSkillNode>> getSkillButtons() const;
    void press(const engine::Touch& touch);
    void startDrag(int finger);
    QXSkillNode* letGo(const engine::Touch& touch);
    void forgetFingers();
    void releaseButtons();
    engine::Vec2 getTouchPos(const engine::Touch& touch) const;                // from the anchor
    float diffRotation(const engine::Touch& touch, const Press& press) const;  // how far it turns the wheel
    void turnToPage(float turned);
    void onTurnEnd();
    void updateBtnVisible(bool drag);

    engine::Ref<engine::Node> m_wheel;
    int m_page = 0;
    bool m_enabled = true;
    int m_turnRotation = 90, m_accuracy = 0;
    float m_innerRadius = 0, m_outerRadius = 120;
    std::string m_turnEndLua;

    std::map<int, Press> m_presses;   // by finger
    std::optional<int> m_dragFinger;  // the one that has moved enough to turn the wheel
    float m_startRotation = 0;
    std::vector<Carried> m_carried;
    bool m_dragging = false;
    bool m_turning = false;  // on its way to a page, after the finger has left
};

// Whether nothing above the node is hidden; true for none.
bool isAncestorsVisible(const engine::Node* node);
