// A slot of the window in which the skill bar is set up. It shows a skill or a type of item, whose picture
// can be dragged out; the script hears where it was dropped and decides what that means.
#pragma once

#include <memory>
#include <string>

#include "widgets/widget.h"

class QXUISprite;
struct ItemDataInfo;

class QXSkillSetNode : public Widget<engine::Node, ENT_SKILL_SET_NODE> {
public:
    // An empty id keeps the usual picture. The pictures lie around the node's origin.
    static QXSkillSetNode* create(const std::string& back, const std::string& blank,
                                  const std::string& frame);
    QXSkillSetNode();
    ~QXSkillSetNode() override;
    bool init(const std::string& back, const std::string& blank, const std::string& frame);
    void onExit() override;

    // Content. Any flag but 0 means an item; the type 0 is nothing.
    void initWithSkillItem(int isItem, int typeId);
    void setBlank();
    int GetSkillID() const;
    int GetSkillType() const;                                         // 1 for an item, else 0
    ItemDataInfo* GetCurItemData() const { return m_content.get(); }  // null when it is empty

    // The icon. Its scale is that of the dragged picture, too.
    void SetShowGray(bool gray);
    void SetIconScale(float width, float height);
    void UpdateIconScale();

    // Dragging. The script's function gets the handle, 1 for an item, the type and the place in the scene.
    void SetPutDownLua(const std::string& function) { m_putDownLua = function; }
    void SetEnableTake(bool enable) { m_canTake = enable; }
    bool GetEnableTake() const { return m_canTake; }
    void setSoundKey(int sound) { m_sound = sound; }
    bool IsMouseInIcon(const engine::Vec2& inNode) const { return m_body.contains(inNode); }
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchMoved(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);
    void onTouchCancelled(const engine::Touch&) { endDrag(); }

private:
    bool showsPlainAttack() const;
    void showIcon(const std::string& id);
    void endDrag();

    engine::Rect m_body;
    engine::Ref<QXUISprite> m_icon;
    std::string m_blankPicture = "6000100035";
    engine::Size m_blankSize;  // icons are stretched to it
    engine::Size m_iconTargetSize;
    engine::Vec2 m_iconScale{1, 1};

    std::unique_ptr<ItemDataInfo> m_content;
    std::string m_dragPicture;  // empty: none follows the finger

    bool m_canTake = true;
    bool m_isDragged = false;
    int m_sound = clickSound;
    std::string m_putDownLua;
};
