// A window onto a larger area that the finger moves, and the lists and pages made of it.
#pragma once

#include "engine/control.h"

namespace engine {

// Children land in the inner area, and are found, counted, removed and faded through the view. It is never
// smaller than the view, which first shows its upper left corner.
class ScrollView : public Container {
public:
    enum class Direction { none, vertical, horizontal, both };

    static ScrollView* create() { return make<ScrollView>(); }
    bool init() override;

    void setDirection(Direction direction) { m_direction = direction; }
    Direction getDirection() const { return m_direction; }
    void setInnerSize(const Size& size);
    Size getInnerSize() const { return m_inner->getContentSize(); }
    Node* getInnerContainer() const { return m_inner; }

    // Whether it gives way beyond its ends, and whether it runs on after the finger has left.
    void setBounces(bool bounces) { m_bounces = bounces; }
    bool isBounces() const { return m_bounces; }
    void setInertia(bool inertia) { m_inertia = inertia; }
    bool isInertia() const { return m_inertia; }

    // Thin bars at the right and the lower edge show which part is in view.
    void setScrollBarEnabled(bool enabled) { m_showsBars = enabled; }
    void setScrollBarOpacity(uint8_t opacity) { m_barOpacity = opacity; }
    void setScrollBarOffset(const Vec2& fromCorner) { m_barOffset = fromCorner; }

    // At once, without a movement.
    void jumpToTop();
    void jumpToBottom();
    void jumpToLeft();
    void jumpToRight();

    // The movement by itself, after a release or to a page.
    bool isScrolling() const { return m_scroll.running; }
    void stopScrolling() { m_scroll.running = false; }

    using Container::addChild;
    void addChild(Node* child, int order, int tag) override;
    void addChild(Node* child, int order, const std::string& name) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildren(bool cleanup = true) override;

    bool onTouchBegan(const Touch& touch) override;
    void onTouchMoved(const Touch& touch) override;
    void onTouchEnded(const Touch& touch) override;
    void onTouchCancelled(const Touch& touch) override;
    void losePress() override;
    bool keepsTouch() const override { return m_dragged; }
    void onExit() override;
    void visit(Renderer& renderer) override;

protected:
    // Every movement of the inner area passes through here. It stays between its ends unless it can bounce.
    virtual void moveInnerContainer(const Vec2& delta, bool canBounce);
    // The finger has left: starts the movement that follows.
    virtual void handleReleaseLogic();
    // A movement by itself has come to rest.
    virtual void onScrollDone() {}

    struct AutomaticScroll {
        Vec2 from, to;
        float seconds = 0;
        bool slowsDown = true;  // else it is even
        float elapsed = 0;
        bool running = false;
    };
    // Whoever starts one may change it afterwards. When there is no way to go it is done at once.
    void scrollTo(const Vec2& offset, float seconds, bool slowsDown = true);
    AutomaticScroll m_scroll;

    // How far the view has moved into the inner area, to the right and down from the upper left corner.
    const Vec2& getOffset() const { return m_offset; }
    Vec2 withinEnds(const Vec2& offset) const;
    void jumpTo(const Vec2& offset);
    Vec2 getFingerSpeed() const { return m_speed; }
    void letGo();  // of the finger, as if it was lifted

    bool hides(const Vec2& world) const override { return !containsWorldPoint(world); }
    const Node& getChildHolder() const override { return m_inner ? *m_inner : Node::getChildHolder(); }
    void onInnerTouch(Control* inner, TouchEvent event, const Touch& touch) override;
    void arrange() override;

private:
    Vec2 alongDirection(const Vec2& way) const;
    bool isDrag(const Touch& touch) const;
    void advance(float seconds);
    void drawBars(Renderer& renderer) const;

    Ref<Node> m_inner;
    Vec2 m_offset;
    Direction m_direction = Direction::vertical;
    bool m_bounces = false, m_inertia = true;
    bool m_showsBars = true;
    uint8_t m_barOpacity = 100;
    Vec2 m_barOffset{4, 4};

    static constexpr int noFinger = -1;
    int m_finger = noFinger;       // the one that is followed
    bool m_dragged = false;        // it has gone far enough to move the area
    Ref<Control> m_pressedInside;  // on which the finger came down
    Vec2 m_moved;                  // by the finger since the last frame
    Vec2 m_speed;                  // of the finger, in units a second
};

// Its children stand in a row, from the top down or from left to right, as they were added.
class ListView : public ScrollView {
public:
    static ListView* create() { return make<ListView>(); }

    void addItem(Node* item) { addChild(item); }
    void removeItem(size_t index) { removeChild(getItem(index)); }
    void removeAllItems() { removeAllChildren(); }
    size_t getItemCount() const { return getInnerContainer()->getChildrenCount(); }
    Node* getItem(size_t index) const;  // null beyond the last
    void setSpacing(float spacing);

    void visit(Renderer& renderer) override;

protected:
    // Makes an item fit for the row, before it gets its place there.
    virtual void remedyLayoutParameter(Node* item);
    void arrange() override;

private:
    float m_spacing = 0;
};

// Its items are pages as large as the view; it comes to rest on a whole one.
class PageView : public ListView {
public:
    enum class PageEvent { turned };
    using PageCallback = Callback<void(PageView*, PageEvent)>;

    static PageView* create() { return make<PageView>(); }
    bool init() override;

    // The page nearest to the middle of the view, also while it moves.
    int getCurrentPage() const;
    void scrollToPage(int index, float seconds = 0.3f);
    void jumpToPage(int index);
    // How far the finger drags a page to turn it; 0 is half the view.
    void setTurnDistance(float distance) { m_turnDistance = distance; }
    // Called when a movement has come to rest on another page.
    void setPageCallback(const PageCallback& callback) { m_pageCallback = callback; }

protected:
    void handleReleaseLogic() override;
    void onScrollDone() override;
    void remedyLayoutParameter(Node* page) override;

private:
    Vec2 getOffsetOf(int index) const;
    float along(const Vec2& vector) const;

    PageCallback m_pageCallback;
    float m_turnDistance = 0;
    int m_restingPage = 0;
};

}  // namespace engine
