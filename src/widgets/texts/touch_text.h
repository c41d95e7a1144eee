// A text that can be tapped: it calls a script's function, or does what its link says. It stands by itself in
// a window, or within a rich text.
#pragma once

#include "engine/shape_node.h"
#include "widgets/texts/link_code.h"
#include "widgets/texts/qx_label.h"

class TouchText : public Widget<engine::Node, ENT_TOUCH_TEXT> {
public:
    static TouchText* create() { return engine::make<TouchText>(); }
    bool init() override;

    // Everything at once. A code that can't be read shows an error text.
    void InitWithCode(const std::string& code, int usualLook);
    void StringToEquip(const std::string& code) { m_link.item = widgets::game().readItem(code); }
    const ItemDataInfo* GetTipData() const { return m_link.item.data.get(); }  // or null

    // Look.
    void CreateLineFont(int size);
    void SetLineFontSize(int size) { CreateLineFont(size); }
    void SetLineFontColor(const engine::Color3& color, const engine::Color3& hoverColor);
    void SetLineShowWord(const std::string& text, int look);
    void setStroke(bool on) { m_label->SetStroke(on); }
    void raiseLetters(float pixels) { m_label->setPositionY(pixels); }
    engine::Size getTextDimensionWith(const std::string& text) const;

    // What a tap does: a script's function is called with the handle and the value. A link that belongs to a
    // task takes the tap and does nothing.
    void SetLineLuaEvent(const std::string& function, const std::string& value);
    void setSoundKey(int sound) { m_link.soundId = sound; }
    void setTaskID(int id) { m_taskId = id; }
    // The person whose dialog holds the link, and whether scripts of the server hear it as theirs.
    void SetNPCTypdeIDAndID(uint32_t typeId, uint32_t id) { m_npcTypeId = typeId, m_npcId = id; }
    void SetUseNPC(bool use) { m_usesNpc = use; }
    void SetInsideRichtext(bool inside) { m_insideRichText = inside; }

    // Touches. A little beside the text counts too. The tests answer whether the tap was taken.
    void setTouchEnabled(bool enabled) { m_touchEnabled = enabled; }
    bool getTouchEnabled() const { return m_touchEnabled; }
    bool hitText(const engine::Vec2& world) const;
    virtual bool onClicked(const engine::Touch& touch) { return onClicked2(touch.location); }
    virtual bool onClicked2(const engine::Vec2& world) { return isOnText(world) && onPointClicked(); }
    virtual bool onPointClicked();

    // A pointer over the text gives it another colour.
    void onMouseFloat(const engine::Vec2& world);
    void BackNorColor();

    // Without effect.
    void DoTransport() {}
    void DoNPCSelct() {}
    void OpenShangCheng() {}

private:
    void CreateErrorText();
    void layOut();
    bool isOnText(const engine::Vec2& world) const;
    bool onTouchBegan(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);

    void WorldFlashStart();
    void WorldFlashOver() { m_label->setColor(m_link.color); }

    void callLua();
    void callServer();
    bool followLink();
    void GoToTargetPos();
    void GoToNPCPos();
    void OpenItemShow();
    void DoJoinToTeam();

    LinkCode m_link;
    engine::Ref<QXLabel> m_label;
    engine::Ref<engine::ShapeNode> m_underline;  // in the colour of the label
    bool m_isHovered = false;
    bool m_touchEnabled = true;
    bool m_insideRichText = false;
    int m_taskId = 0;
    uint32_t m_npcTypeId = 0, m_npcId = 0;
    bool m_usesNpc = true;
};
