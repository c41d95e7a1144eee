// The root of a window that scripts build: it takes the touches inside its main frame, closes on those
// outside, and knows the window's widgets by their names.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene.h"
#include "widgets/widget.h"

namespace base {
class Fields;
}

class QXLayer : public Widget<engine::Layer, ENT_LAYER> {
public:
    static QXLayer* create(bool = true) { return engine::make<QXLayer>(); }
    ~QXLayer() override;
    bool init() override;

    // Who it is. An inside window lies in another window's widget and not in the scene.
    void SetLayerNameAndID(const std::string& name, int id);
    const std::string& GetLayerName() const { return m_name; }
    int GetLayerID() const { return getRootLayerID(); }
    void SetInsideLayer(bool inside) { m_inside = inside; }
    bool IsInsideLayer() const { return m_inside; }
    void SetOpenStyle(int style) { m_openStyle = style; }
    int GetOpenStyle() const { return m_openStyle; }
    void SetConstLayer(int constant) { m_constant = constant; }  // stays open on the way to another map
    int GetConstLayer() const { return m_constant; }

    // Opening and closing, each with a short animation when that is switched on.
    void SetOpenFlash(bool on) { m_openFlash = on; }
    bool GetOpenFlash() const { return m_openFlash; }
    void FlashOpen();
    void FlashHide();
    void TrueClose();
    void CloseLayer();
    bool IsPlayFlash() const { return m_flash.has_value(); }
    bool IsOpenState() const { return m_open; }
    void SetCloseLua(const std::string& function);  // called when the window is gone
    const std::string& GetCloseLua() const { return m_closeLua; }

    // The area of the window, and further nodes in which a touch counts as inside.
    void setMainFrame(engine::Node* frame) { m_mainFrame = frame; }
    engine::Node* getMainFrame() const { return m_mainFrame; }
    void setTitleBar(engine::Node* bar) { m_titleBar = bar; }
    engine::Node* getTitleBar() const { return m_titleBar.get(); }
    virtual void AddTouchNode(engine::Node* widget);
    std::vector<engine::Node*> getTouchNodeVec() const;  // those that aren't gone
    static bool IsMouseIn(const engine::Node* node, const engine::Touch& touch);
    bool IsMouseInWndWithPos(const engine::Vec2& point) const;

    // Touches: the scripts' functions for a tap inside and outside, and what a touch outside does.
    void SetLayerLClickEvent(const std::string& function) { m_clickLua = function; }
    const std::string& GetLayerLClickEvent() const { return m_clickLua; }
    void SetLayerLClickOutEvent(const std::string& function) { m_clickOutLua = function; }
    const std::string& GetLayerLClickOutEvent() const { return m_clickOutLua; }
    void SetTouchOutsideClose(bool closes) { m_closesOutside = closes; }
    void SetDepriveAllTouch(bool all) { m_takesAll = all; }  // takes outside touches too, and stays open
    bool IsDepriveAllTouch() const { return m_takesAll; }
    void SetTouchThrough(bool through) { m_touchThrough = through; }
    bool onTouchBegan(const engine::Touch& touch) override;
    void onTouchMoved(const engine::Touch& touch) override;
    void onTouchEnded(const engine::Touch& touch) override;
    virtual void onMove(const engine::Touch&) {}

    // Its widgets, also by their paths.
    void removeChild(engine::Node* child, bool cleanup = true) override;
    void removeAllChildren(bool cleanup = true) override;
    void AddNodeInfo(const std::string& path, engine::Node* node);
    void DelNodeInfo(const std::string& path, engine::Node* node);
    engine::Node* GetNodeByName(const std::string& path) const;

    // The person whom the window is about, and how the server wants the dialog laid out.
    void SetNPCTypeIDAndID(uint32_t typeId, uint32_t id) { m_npcTypeId = typeId, m_npcId = id; }
    void SetNPCID(uint32_t id) { m_npcId = id; }
    uint32_t GetNPCTypeID() const { return m_npcTypeId; }
    uint32_t GetNPCID() const { return m_npcId; }
    void SetNpcUISet(const std::string& layout) { m_npcLayout = layout; }
    void CreateNPCUI();

    // Kept for the scripts' functions.
    void SetConType(int type) { m_containerType = type; }
    virtual int getConType() const { return m_containerType; }
    void SetOldPos(const engine::Vec2& position) { m_oldPosition = position; }
    const engine::Vec2& GetOldPos() const { return m_oldPosition; }

private:
    struct Flash {
        float from, to;  // scales
        engine::Callback<void()> end;
        float elapsed = 0;
    };
    void playFlash(float from, float to, const engine::Callback<void()>& end);
    void stepFlash(float seconds);
    void stopFlash();
    engine::Node& getFlashTarget() { return m_mainFrame ? *m_mainFrame : *this; }
    void FlashOpenOver() { stopFlash(); }
    void FlashHideOver();
    bool isInside(const engine::Touch& touch) const;

    // The items of a dialog's layout, and what each kind of them builds from its fields.
    static std::vector<std::string> SeparationWord(const std::string& layout);
    bool buildNpcItem(const std::string& item);
    void ResetFrameSizePos(base::Fields& fields);
    void CreateNPCPic(base::Fields& fields);
    void CreateListFrame(base::Fields& fields);
    void CreateRichText(base::Fields& fields);

    std::string m_name;
    int m_openStyle = 0;
    int m_constant = 0;
    bool m_inside = false;
    bool m_open = false;
    bool m_openFlash = false;
    std::optional<Flash> m_flash;  // the animation of opening or closing, while it plays
    std::string m_closeLua;

    engine::Ref<engine::Node> m_mainFrame;
    WidgetPointer m_titleBar;
    std::vector<WidgetPointer> m_touchNodes;
    std::map<std::string, engine::Node*> m_named;

    std::string m_clickLua;
    std::string m_clickOutLua;
    bool m_closesOutside = true;
    bool m_takesAll = false;
    bool m_touchThrough = false;
    std::vector<int> m_outsideFingers;  // those that last came down beside the window
    engine::Vec2 m_touchStart;

    uint32_t m_npcTypeId = 0, m_npcId = 0;
    std::string m_npcLayout;
    engine::Ref<engine::Node> m_npcContent;  // holds what the layout built
    WidgetPointer m_npcList;
    int m_containerType = 0;
    engine::Vec2 m_oldPosition;
};
