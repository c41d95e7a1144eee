// What lists and trees share: a frame that shows a part of a higher column, which the finger drags and
// flings, and a box on the selected item. Positions are those of the column: y is 0 at its top and grows to
// its end.
#pragma once

#include <optional>
#include <string>

#include "base/signal.h"
#include "widgets/lists/qx_list_node.h"

class QXUISprite;

class ScrollingFrame : public engine::Node, public WidgetIdentity {
public:
    static constexpr int64_t noKey = -1;

    ~ScrollingFrame() override;

    // Position. MoveEnd hides what is out of view, MoveBegin shows all again.
    engine::Vec2 GetCurPos() const { return m_content->getPosition(); }
    void MoveToTop();
    void MoveToDown();
    virtual void MoveBegin() = 0;
    virtual void MoveEnd() = 0;

    // Movements after a release: back from beyond an end (false when it isn't there), or on at the finger's
    // speed.
    bool BackOutsidePos();
    void AutoMove();
    void StopMoveFrame();
    void update(float seconds) override;

    // Selection.
    int64_t GetCurSelKey() const { return m_selectedKey; }
    void SetCanSel(bool can) { m_canSelect = m_showsBox = can; }
    void SetShowSelBoxVisible(bool shows) { m_showsBox = shows; }

    // The scripts' functions for taps. Where none is named, native listeners hear of a tapped item.
    void setSingleClickLuaEvent(const std::string& function) { m_singleClickLua = function; }
    void setDoubleClickLuaEvent(const std::string& function) { m_doubleClickLua = function; }
    void setTouchOutsideEvent(const std::string& function) { m_outsideLua = function; }
    c_signal<QXListNode*>& singleClicked() { return m_singleClicked; }
    c_signal<QXListNode*>& doubleClicked() { return m_doubleClicked; }
    void setSoundKey(int sound) { m_sound = sound; }

    // Touches.
    void SetCanTouch(bool can) { m_canTouch = can; }
    bool GetCanTouch() const { return m_canTouch; }
    bool isTouching() const { return m_finger.has_value(); }
    const engine::Touch& GetTouch() const { return m_lastRelease; }
    bool hitText(const engine::Vec2& world) const { return isVisible() && containsWorldPoint(world); }
    bool IsInFrame(const engine::Vec2& world) const { return m_canSelect && containsWorldPoint(world); }
    virtual bool onTouchBegan(const engine::Touch& touch);
    virtual void onTouchMoved(const engine::Touch& touch);
    virtual void onTouchEnded(const engine::Touch& touch);
    virtual void onTouchCancelled(const engine::Touch& touch);
    void onExit() override;

    // Settings.
    void SetBacksetOpacity(int opacity);
    void SetAutoUpdate(bool on) { m_autoUpdate = on; }
    bool IsAutoUpdate() const { return m_autoUpdate; }

protected:
    explicit ScrollingFrame(ENodeType kind);

    // The background fills the frame; the column is seen within the border.
    bool init(engine::Node* background, int backgroundTag, int boxOrder);
    void resize(const engine::Size& size, float border);
    void loadSelectionBox(const std::string& picture, int opacity, int order);
    static void placeBox(QXUISprite& box, const engine::Node& item, const engine::Size& size);

    // The column: as high as what it holds, and at least as the frame.
    void setColumnHeight(int height);
    float getEnd() const;  // the position at which its end is seen
    void moveTo(float y);  // ends a movement
    void keepWithinEnd();  // after a layout

    // The part of the column that is in view. Rows outside it are hidden, so that they cost no drawing.
    struct Span {
        float bottom, top;
    };
    Span getView() const;
    static void cull(engine::Node& row, const Span& view);

    virtual bool takesTouches() const;
    static bool isOnRow(const engine::Node& row, const engine::Size& size, const engine::Vec2& world);
    // A tap inside the frame, or a release elsewhere that went no further up or down than a tap does.
    virtual void onTap(const engine::Vec2& world) = 0;
    bool isDoubleTap();  // also remembers this tap for the next call
    // Somebody took a node out of the column.
    virtual void forget(const engine::Node* node) = 0;
    void callWithHandle(const std::string& function) const;

    engine::Ref<engine::Node> m_content;
    engine::Ref<QXUISprite> m_selectionBox;
    int64_t m_selectedKey = noKey;
    bool m_showsBox = true;
    bool m_givesWay = false;  // the finger may drag it beyond its ends
    bool m_follows = true;    // whether the column follows the present finger
    std::string m_singleClickLua, m_doubleClickLua, m_outsideLua;
    int m_sound = clickSound;

private:
    class Viewport;
    class Column;

    struct Glide {
        float from, to;
        float seconds;
        bool slowsDown;
        float elapsed = 0;
    };
    void scrollTo(float y);
    void glideTo(float y, float seconds, bool slowsDown);
    void stopGlide();
    void measureSpeed();
    bool isDrag(const engine::Touch& touch) const;

    engine::Ref<engine::Node> m_background;
    engine::Ref<Viewport> m_viewport;
    c_signal<QXListNode*> m_singleClicked, m_doubleClicked;
    bool m_canSelect = true, m_canTouch = true, m_autoUpdate = true;

    std::optional<int> m_finger;         // the one that came down inside
    std::optional<int> m_outsideFinger;  // the one that the script's function waits for
    float m_startY = 0, m_lastY = 0;     // of the finger, in the frame
    int m_lastStep = 0;
    float m_speed = 0;  // pixels a millisecond
    uint32_t m_lastMoveTime = 0;
    std::optional<uint32_t> m_lastTapTime;
    engine::Touch m_lastRelease;
    std::optional<Glide> m_glide;
};
