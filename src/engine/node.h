// A place in a scene: it has a position, a size, a look that its subclasses draw, children that move with it,
// and timers, actions and listeners that work while it is in the running scene.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/action.h"
#include "engine/geometry.h"
#include "engine/object.h"
#include "engine/timers.h"
#include "engine/touch.h"

namespace engine {

class Renderer;

class alignas(64) Node : public Object {
public:
    static constexpr int noTag = -1;
    using Children = std::vector<Ref<Node>>;

    static Node* create() { return make<Node>(); }
    ~Node() override;
    virtual bool init() { return true; }

    // Place. The position is where the anchor lies; the anchor is a part of the content size. Rotation is in
    // degrees, clockwise. The two forms of position and scale don't call each other: override both.
    virtual void setPosition(const Vec2& position);
    virtual void setPosition(float x, float y);
    const Vec2& getPosition() const { return m_position; }
    float getPositionX() const { return m_position.x; }
    float getPositionY() const { return m_position.y; }
    void setPositionX(float x) { setPosition(Vec2(x, m_position.y)); }
    void setPositionY(float y) { setPosition(Vec2(m_position.x, y)); }
    virtual void setAnchorPoint(const Vec2& anchor);
    const Vec2& getAnchorPoint() const { return m_anchor; }
    virtual void setContentSize(const Size& size);
    virtual Size getContentSize() const { return m_contentSize; }
    virtual void setScale(float scale);
    virtual void setScale(float scaleX, float scaleY);
    float getScale() const { return m_scaleX; }
    float getScaleX() const { return m_scaleX; }
    float getScaleY() const { return m_scaleY; }
    void setScaleX(float scale) { setScale(scale, m_scaleY); }
    void setScaleY(float scale) { setScale(m_scaleX, scale); }
    void setRotation(float degrees);
    float getRotation() const { return m_rotation; }
    // Placed by its lower left corner, while it still scales and turns about its anchor.
    void setPlacedByCorner(bool placedByCorner);
    bool isPlacedByCorner() const { return m_placedByCorner; }

    // Look. Flipping concerns the node's own picture. Opacity and colour reach the children only where that
    // is switched on.
    virtual void setVisible(bool visible);
    bool isVisible() const { return m_visible; }
    bool isShown() const;  // visible, and so is everything above it
    virtual void setOpacity(uint8_t opacity);
    uint8_t getOpacity() const { return m_opacity; }
    uint8_t getDisplayedOpacity() const { return m_displayedOpacity; }
    virtual void setColor(const Color3& color);
    const Color3& getColor() const { return m_color; }
    const Color3& getDisplayedColor() const { return m_displayedColor; }
    void setOpacityReachesChildren(bool reaches);
    void setColorReachesChildren(bool reaches);
    void setFlippedX(bool flipped);
    void setFlippedY(bool flipped);
    bool isFlippedX() const { return m_flippedX; }
    bool isFlippedY() const { return m_flippedY; }

    // Names and data for the game. User data is never touched; the user object is owned.
    int getTag() const { return m_tag; }
    void setTag(int tag) { m_tag = tag; }
    const std::string& getName() const { return m_name; }
    void setName(const std::string& name) { m_name = name; }
    void* getUserData() const { return m_userData; }
    void setUserData(void* data) { m_userData = data; }
    Object* getUserObject() const { return m_userObject; }
    void setUserObject(Object* object) { m_userObject = object; }

    // Children are drawn in their order, below the node when it is negative; equal ones as they were added.
    virtual void addChild(Node* child, int order, int tag);
    virtual void addChild(Node* child, int order, const std::string& name);
    void addChild(Node* child, int order) { addChild(child, order, child ? child->getTag() : noTag); }
    void addChild(Node* child) { addChild(child, child ? child->getOrder() : 0); }
    Node* getChildByTag(int tag) const;
    Node* getChildByName(const std::string& name) const;
    const Children& getChildren() const { return getChildHolder().m_children; }
    size_t getChildrenCount() const { return getChildren().size(); }
    Node* getParent() const { return m_parent; }
    // With clean-up the node's actions and timers end; without it the node goes on elsewhere.
    virtual void removeChild(Node* child, bool cleanup = true);
    void removeChildByTag(int tag, bool cleanup = true) { removeChild(getChildByTag(tag), cleanup); }
    void removeChildByName(const std::string& name, bool cleanup = true) {
        removeChild(getChildByName(name), cleanup);
    }
    virtual void removeAllChildren(bool cleanup = true);
    void removeFromParent(bool cleanup = true);

    // The inner pieces of a control: children that the calls above don't see.
    void addProtectedChild(Node* child, int order = 0, int tag = noTag);
    Node* getProtectedChildByTag(int tag) const;
    void removeProtectedChild(Node* child, bool cleanup = true);
    void removeAllProtectedChildren(bool cleanup = true);

    // The order among siblings, and one that lifts the node's own picture out of the order of the tree.
    int getOrder() const { return m_order; }
    void setOrder(int order);
    float getGlobalOrder() const { return m_globalOrder; }
    void setGlobalOrder(float order);

    // Entering and leaving the running scene. Overrides call the base.
    virtual void onEnter();
    virtual void onExit();
    bool isEntered() const { return m_entered; }
    void cleanup();  // ends the actions and timers of the node and of all below it

    // Timers. They wait while the node isn't in the running scene. startUpdates calls update every frame.
    virtual void update(float /*seconds*/) {}
    void startUpdates();
    void stopUpdates();
    void startTimer(const TimerCallback& callback, float interval = 0, int times = Timers::forever);
    void startTimer(const std::string& name, const TimerCallback& callback, float interval = 0,
                    int times = Timers::forever);
    void stopTimer(const TimerCallback& callback);
    void stopTimer(const std::string& name);
    void stopAllTimers();

    // Actions. They wait likewise.
    Action* runAction(Action* action);
    void stopAction(Action* action);
    void stopActionByTag(int tag);
    void stopAllActions();
    Action* getActionByTag(int tag) const;
    size_t getRunningActionsCount() const;

    // Listeners. One may be added before the node enters; removing an unknown one does nothing.
    void addTouchListener(TouchListener* listener);
    void addTouchListener(MultiTouchListener* listener);
    void addKeyListener(KeyListener* listener);
    void removeListener(Object* listener);

    // Places in the node (from its corner, or from its anchor) and in the world, also outside drawing.
    Vec2 toNode(const Vec2& world) const;
    Vec2 toWorld(const Vec2& inNode) const;
    Vec2 toNodeFromAnchor(const Vec2& world) const;
    Vec2 toWorldFromAnchor(const Vec2& fromAnchor) const;
    Rect getBoundingBox() const;  // in the parent
    bool containsWorldPoint(const Vec2& world) const;
    // Whether its own picture lies at a place, and whether it shows nothing of what it holds there.
    virtual bool covers(const Vec2& /*world*/) const { return false; }
    virtual bool hides(const Vec2& /*world*/) const { return false; }
    const Transform& getTransform() const;  // to the parent
    const Transform& getWorldTransform() const {
        if (m_worldMark != known) updateWorldTransform();
        return m_world;
    }

    // Drawing: visit draws the children and the node in their order, draw the node itself.
    virtual void visit(Renderer& renderer);
    virtual void draw(Renderer& /*renderer*/) {}

protected:
    // The node among whose children those of this one lie: a scroll view has an inner one.
    virtual const Node& getChildHolder() const { return *this; }
    // Ends the actions, so that each gets its stop while its target is whole.
    void onLastRelease() override { stopAllActions(); }
    // Called when the displayed colour or opacity changed.
    virtual void onLookChanged() {}
    // What happened since the last call: the node moved in the world, or its size, look or picture changed.
    enum Changes : uint8_t { unchanged = 0, moved = 1, changed = 2, movedAndChanged = 3 };
    Changes takeChanges() const { return std::exchange(m_changes, unchanged); }
    bool takeVerticesDirty() const { return takeChanges() != unchanged; }
    void setVerticesDirty() { m_changes = movedAndChanged; }
    // The displayed colour and opacity, as vertices carry them.
    Color4 getVertexColor() const { return Color4(m_displayedColor, m_displayedOpacity).premultiplied(); }
    const Size& storedContentSize() const { return m_contentSize; }
    const Children& getProtectedChildren() const { return m_protected; }
    // Opacity and colour always reach the protected children, as those of a control reach its pictures.
    void setLookReachesProtected(bool reaches);
    void sortChildren();

private:
    friend class Input;
    friend class MainLoop;

    struct Listeners {
        std::vector<Ref<TouchListener>> touch;
        std::vector<Ref<MultiTouchListener>> multiTouch;
        std::vector<Ref<KeyListener>> key;
        bool empty() const { return touch.empty() && multiTouch.empty() && key.empty(); }
    };

    void attach(Children& list, Node* child, int order);
    void detach(Children& list, Node* child, bool cleanup);
    void detachAll(Children& list, bool cleanup);
    // How much of the transform to the world has to be computed again: nothing, the place, or the axes too.
    enum WorldMark : uint8_t { known, placeUnknown, axesUnknown };
    void markWorld(WorldMark mark) const;
    void setReshaped();
    void updateAxes() const;
    void updateWorldTransform() const;
    void updateLook();
    void updateStepping();
    void step(float seconds);
    void addListener(Object* listener);
    bool hasListener(const Object* listener) const;
    void listDrawn();
    void drawSelf(Renderer& renderer);
    void numberDrawOrder(uint32_t round, uint32_t& next);

    // What every frame reads of every node comes first. Nodes are aligned for it: it fills one line of the
    // processor's cache.
    mutable WorldMark m_worldMark = axesUnknown;
    mutable Changes m_changes = movedAndChanged;
    mutable bool m_axesDirty = true;
    bool m_visible : 1 = true;
    bool m_childless : 1 = true;
    bool m_hasGlobalOrder : 1 = false;
    mutable Transform m_world;
    mutable Vec2 m_shift;  // from the corner to the position, in the parent
    Vec2 m_position;
    Node* m_parent = nullptr;

    std::vector<Node*> m_drawn;  // the visible children and the node itself, in the order of drawing
    Children m_children;
    Children m_protected;
    int m_order = 0;
    float m_globalOrder = 0;
    bool m_drawnKnown = false;
    bool m_visiting = false;
    bool m_flippedX = false, m_flippedY = false;
    bool m_placedByCorner = false;
    bool m_childrenSorted = true;
    bool m_entered = false;
    bool m_opacityReachesChildren = false, m_colorReachesChildren = false;
    bool m_lookReachesProtected = false;
    bool m_isProtected = false;  // among its parent's children
    bool m_updates = false;
    bool m_hasTimers = false;
    uint8_t m_opacity = 255, m_displayedOpacity = 255;
    Color3 m_color = white, m_displayedColor = white;
    mutable Transform m_local;  // its place is filled in when asked for
    Vec2 m_anchor;
    Size m_contentSize;
    float m_scaleX = 1, m_scaleY = 1;
    float m_rotation = 0;
    uint32_t m_arrival = 0;  // the order of adding, among equal orders
    // Kept by Input: the node's place in the order of drawing, and the last time that a node below it
    // listened.
    uint32_t m_drawNumber = 0, m_listeningBelow = 0;
    uint64_t m_clockStart = 0;  // the first frame whose time counts for it
    int m_stepIndex = -1;       // the place among the nodes that are stepped every frame
    int m_tag = noTag;
    std::string m_name;
    void* m_userData = nullptr;
    Ref<Object> m_userObject;
    std::vector<Ref<Action>> m_actions;  // stopped ones are null until the step's end
    std::unique_ptr<Listeners> m_listeners;
};

}  // namespace engine
