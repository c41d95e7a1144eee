/*
 * Keeps a tree of nodes whose derived values are mostly worked out late. Setters store a value and
 * mark what depends on it: markWorld spreads down the tree until getWorldTransform brings a node
 * up to date from its parent, and a cleared m_drawnKnown makes visit list the children anew. The
 * displayed look is pushed down at once by updateLook. Children come and go through attach and
 * detach, which pass on onEnter and onExit; these switch timers, stepping and listeners on and
 * off.
 */
#include "engine/node.h"

#include <algorithm>
#include <atomic>
#include <numbers>

#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/renderer.h"

namespace engine {

// Children that only these lists hold die with them and just lose the parent pointer. One held
// elsewhere lives on as a root, with its transform and look worked out anew.
Node::~Node() {
    for (Children* list : {&m_children, &m_protected}) {
        for (Node* child : *list) {
            child->m_parent = nullptr;
            if (child->getReferenceCount() == 1) continue;  // it goes too
            child->markWorld(axesUnknown);
            child->updateLook();
        }
    }
    if (m_entered) {
        // Destroyed without having left: a static node at the process's end.
        m_entered = false;
        if (m_listeners) Input::getInstance().nodeLeft(this);
    }
    stopAllTimers();
    if (m_stepIndex >= 0) MainLoop::getInstance().stopStepping(this);
}

// Place.

void Node::setReshaped() {
    m_axesDirty = true;
    markWorld(axesUnknown);
}

// A node whose world transform is known has a parent whose transform is known too; so where a mark stands
// already, everything below has it.
void Node::markWorld(WorldMark mark) const {
    // The marks rise from known to axesUnknown: a weaker one stops at a node that has a stronger
    // one, while a stronger one goes on down.
    if (m_worldMark >= mark) return;
    m_worldMark = mark;
    m_changes = static_cast<Changes>(m_changes | moved);
    if (m_childless) return;
    for (const Children* list : {&m_children, &m_protected}) {
        for (Node* child : *list) child->markWorld(mark);
    }
}

// Axes don't depend on the position, so the weaker mark lets updateWorldTransform keep them here
// and below.
void Node::setPosition(const Vec2& position) {
    if (position == m_position) return;
    m_position = position;
    markWorld(placeUnknown);
}

void Node::setPosition(float x, float y) {
    Node::setPosition(Vec2(x, y));
}

void Node::setAnchorPoint(const Vec2& anchor) {
    if (anchor == m_anchor) return;
    m_anchor = anchor;
    setReshaped();
}

void Node::setContentSize(const Size& size) {
    if (size == m_contentSize) return;
    m_contentSize = size;
    setVerticesDirty();
    setReshaped();
}

void Node::setScale(float scale) {
    Node::setScale(scale, scale);
}

void Node::setScale(float scaleX, float scaleY) {
    if (scaleX == m_scaleX && scaleY == m_scaleY) return;
    m_scaleX = scaleX;
    m_scaleY = scaleY;
    setReshaped();
}

void Node::setRotation(float degrees) {
    if (degrees == m_rotation) return;
    m_rotation = degrees;
    setReshaped();
}

void Node::setPlacedByCorner(bool placedByCorner) {
    if (std::exchange(m_placedByCorner, placedByCorner) != placedByCorner) setReshaped();
}

void Node::setFlippedX(bool flipped) {
    m_flippedX = flipped;
    setVerticesDirty();
}

void Node::setFlippedY(bool flipped) {
    m_flippedY = flipped;
    setVerticesDirty();
}

// With size 100 x 50, anchor (0.5, 0.5), scale 2 and no rotation, m_shift is (100, 50), so
// position (200, 200) puts the corner at (100, 150). When placed by corner, the unscaled anchor
// (50, 25) is taken off and the corner is (150, 175): the box that starts at (200, 200), doubled
// about its middle.
void Node::updateAxes() const {
    float cosine = 1, sine = 0;
    if (m_rotation != 0) {
        // Degrees count clockwise, while cosine and sine turn the other way when y points up,
        // hence the minus.
        float angle = -m_rotation * std::numbers::pi_v<float> / 180;
        cosine = std::cos(angle);
        sine = std::sin(angle);
    }
    m_local = {cosine * m_scaleX, sine * m_scaleX, -sine * m_scaleY, cosine * m_scaleY, 0, 0};
    Vec2 anchor(m_anchor.x * m_contentSize.width, m_anchor.y * m_contentSize.height);
    m_shift = m_local.apply(anchor);
    if (m_placedByCorner) m_shift -= anchor;
    m_axesDirty = false;
}

const Transform& Node::getTransform() const {
    if (m_axesDirty) updateAxes();
    m_local.tx = m_position.x - m_shift.x;
    m_local.ty = m_position.y - m_shift.y;
    return m_local;
}

void Node::updateWorldTransform() const {
    static const Transform world;
    const Transform& above = m_parent ? m_parent->getWorldTransform() : world;
    if (m_axesDirty) updateAxes();
    // The place in m_local may be old here, but the corner overwrites it in the product. After a
    // mere move the axes in m_world still hold.
    if (m_worldMark == axesUnknown) m_world = above * m_local;
    Vec2 corner = above.apply(m_position - m_shift);
    m_world.tx = corner.x;
    m_world.ty = corner.y;
    m_worldMark = known;
}

Vec2 Node::toNode(const Vec2& world) const {
    return getWorldTransform().inverted().apply(world);
}
Vec2 Node::toWorld(const Vec2& inNode) const {
    return getWorldTransform().apply(inNode);
}

Vec2 Node::toNodeFromAnchor(const Vec2& world) const {
    return toNode(world) - Vec2(m_anchor.x * m_contentSize.width, m_anchor.y * m_contentSize.height);
}

Vec2 Node::toWorldFromAnchor(const Vec2& fromAnchor) const {
    return toWorld(fromAnchor + Vec2(m_anchor.x * m_contentSize.width, m_anchor.y * m_contentSize.height));
}

Rect Node::getBoundingBox() const {
    return getTransform().apply(Rect({}, m_contentSize));
}
bool Node::containsWorldPoint(const Vec2& world) const {
    return Rect({}, m_contentSize).contains(toNode(world));
}

// Look.

void Node::setVisible(bool visible) {
    if (m_visible != visible && m_parent) m_parent->m_drawnKnown = false;
    m_visible = visible;
}

void Node::setOpacity(uint8_t opacity) {
    m_opacity = opacity;
    updateLook();
}

void Node::setColor(const Color3& color) {
    m_color = color;
    updateLook();
}

void Node::setOpacityReachesChildren(bool reaches) {
    m_opacityReachesChildren = reaches;
    for (Node* child : m_children) child->updateLook();
    for (Node* child : m_protected) child->updateLook();
}

void Node::setColorReachesChildren(bool reaches) {
    m_colorReachesChildren = reaches;
    for (Node* child : m_children) child->updateLook();
    for (Node* child : m_protected) child->updateLook();
}

void Node::setLookReachesProtected(bool reaches) {
    m_lookReachesProtected = reaches;
    for (Node* child : m_protected) child->updateLook();
}

bool Node::isShown() const {
    const Node* node = this;
    while (node && node->m_visible) node = node->m_parent;
    return !node;
}

// The parent's displayed look already holds what came from above, so one multiplication is enough:
// 128 under 128 gives 128 * 128 / 255 = 64. A protected child may take both opacity and colour
// through m_lookReachesProtected alone.
void Node::updateLook() {
    auto share = [](uint8_t own, uint8_t above) { return static_cast<uint8_t>(own * above / 255); };
    uint8_t opacity = m_opacity;
    Color3 color = m_color;
    bool isPiece = m_parent && m_isProtected && m_parent->m_lookReachesProtected;
    if (isPiece || (m_parent && m_parent->m_opacityReachesChildren))
        opacity = share(opacity, m_parent->m_displayedOpacity);
    if (isPiece || (m_parent && m_parent->m_colorReachesChildren)) {
        const Color3& above = m_parent->m_displayedColor;
        color = {share(color.r, above.r), share(color.g, above.g), share(color.b, above.b)};
    }
    // What lies below depends on the displayed values, so the walk ends where they stay the same.
    // Setters that flip a switch therefore call updateLook on the children directly.
    if (opacity == m_displayedOpacity && color == m_displayedColor) return;
    m_displayedOpacity = opacity;
    m_displayedColor = color;
    setVerticesDirty();
    onLookChanged();
    if (m_opacityReachesChildren || m_colorReachesChildren) {
        for (Node* child : m_children) child->updateLook();
    } else if (!m_lookReachesProtected) {
        return;
    }
    for (Node* child : m_protected) child->updateLook();
}

// Children.

void Node::attach(Children& list, Node* child, int order) {
    static std::atomic<uint32_t> arrivals{0};  // trees are built on other threads too
    child->m_parent = this;
    child->m_isProtected = &list == &m_protected;
    child->m_order = order;
    child->m_arrival = ++arrivals;
    // An equal order is in place already, since its m_arrival is higher. Adding orders 0, 5, 5
    // keeps the list sorted; a following 3 clears the flag.
    if (!list.empty() && list.back()->m_order > order) m_childrenSorted = false;
    list.emplace_back(child);
    m_childless = false;
    m_drawnKnown = false;
    child->m_worldMark = known;  // so that the mark reaches everything below
    child->markWorld(axesUnknown);
    child->updateLook();
    if (!m_entered) return;
    Input::getInstance().orderChanged();
    child->onEnter();
}

void Node::addChild(Node* child, int order, int tag) {
    if (!child || child->m_parent) {
        if (child) log("A node that has a parent was added to another");
        return;
    }
    child->m_tag = tag;
    attach(m_children, child, order);
}

void Node::addChild(Node* child, int order, const std::string& name) {
    if (child) child->m_name = name;
    Node::addChild(child, order, child ? child->m_tag : noTag);
}

Node* Node::getChildByTag(int tag) const {
    for (Node* child : getChildren()) {
        if (child->m_tag == tag) return child;
    }
    return nullptr;
}

Node* Node::getChildByName(const std::string& name) const {
    for (Node* child : getChildren()) {
        if (child->m_name == name) return child;
    }
    return nullptr;
}

// The Ref keeps the child alive after the erase. m_parent stays set through onExit and cleanup, so
// these still see where the child was, and addChild refuses it until they are done.
void Node::detach(Children& list, Node* child, bool cleanup) {
    auto found = std::find(list.begin(), list.end(), child);
    if (found == list.end()) return;
    Ref<Node> held(child);
    list.erase(found);
    m_childless = m_children.empty() && m_protected.empty();
    m_drawnKnown = false;
    // visit may be walking m_drawn further up the call stack. A null entry is skipped there and
    // doesn't move the others.
    if (m_visiting) std::replace(m_drawn.begin(), m_drawn.end(), child, static_cast<Node*>(nullptr));
    if (child->m_entered) child->onExit();
    if (cleanup) child->cleanup();
    child->m_parent = nullptr;
    child->m_worldMark = known;
    child->markWorld(axesUnknown);
    child->updateLook();
}

// The list is read afresh each round, so children that come or go during onExit or cleanup do no
// harm.
void Node::detachAll(Children& list, bool cleanup) {
    while (!list.empty()) detach(list, list.back(), cleanup);
}

void Node::removeChild(Node* child, bool cleanup) {
    detach(m_children, child, cleanup);
}
void Node::removeAllChildren(bool cleanup) {
    detachAll(m_children, cleanup);
}

// removeChild may drop the last Ref, so the node holds itself. If the parent is still set
// afterwards, the node is looked for among the protected children.
void Node::removeFromParent(bool cleanup) {
    if (!m_parent) return;
    Ref<Node> held(this);
    m_parent->removeChild(this, cleanup);
    if (m_parent) m_parent->removeProtectedChild(this, cleanup);
}

void Node::addProtectedChild(Node* child, int order, int tag) {
    if (!child || child->m_parent) return;
    child->m_tag = tag;
    attach(m_protected, child, order);
}

Node* Node::getProtectedChildByTag(int tag) const {
    for (Node* child : m_protected) {
        if (child->m_tag == tag) return child;
    }
    return nullptr;
}

void Node::removeProtectedChild(Node* child, bool cleanup) {
    detach(m_protected, child, cleanup);
}
void Node::removeAllProtectedChildren(bool cleanup) {
    detachAll(m_protected, cleanup);
}

void Node::setOrder(int order) {
    if (order == m_order) return;
    m_order = order;
    if (m_parent) m_parent->m_childrenSorted = m_parent->m_drawnKnown = false;
    if (m_entered) Input::getInstance().orderChanged();
}

void Node::setGlobalOrder(float order) {
    m_globalOrder = order;
    m_hasGlobalOrder = order != 0;
    if (m_entered) Input::getInstance().orderChanged();
}

void Node::sortChildren() {
    if (std::exchange(m_childrenSorted, true)) return;
    // std::sort may swap equal elements, so m_arrival decides between them: of two children with
    // order 5, the one added first stays first.
    auto before = [](const Ref<Node>& a, const Ref<Node>& b) {
        return a->m_order != b->m_order ? a->m_order < b->m_order : a->m_arrival < b->m_arrival;
    };
    std::sort(m_children.begin(), m_children.end(), before);
    std::sort(m_protected.begin(), m_protected.end(), before);
}

// Entering and leaving the scene. Children come and go meanwhile, so the lists are copied.

void Node::onEnter() {
    if (m_entered) return;
    // Set before the rest, because updateStepping reads it and a child added from now on enters
    // through attach. The check on the child's m_entered below keeps such a child from entering
    // twice, and the one on m_parent skips a child removed meanwhile.
    m_entered = true;
    m_clockStart = MainLoop::getInstance().getTimers().getClock().nextStart();
    if (m_hasTimers) MainLoop::getInstance().getTimers().resume(this);
    updateStepping();
    if (m_listeners) Input::getInstance().nodeEntered(this);
    for (const Children& list : {m_children, m_protected}) {
        for (Node* child : list) {
            if (child->m_parent == this && !child->m_entered) child->onEnter();
        }
    }
}

// Timers are paused and actions stay in their list, so both can go on after another onEnter;
// cleanup is what ends them.
void Node::onExit() {
    if (!m_entered) return;
    m_entered = false;
    if (m_hasTimers) MainLoop::getInstance().getTimers().pause(this);
    updateStepping();
    if (m_listeners) Input::getInstance().nodeLeft(this);
    for (const Children& list : {m_children, m_protected}) {
        for (Node* child : list) {
            if (child->m_entered) child->onExit();
        }
    }
}

void Node::cleanup() {
    stopAllActions();
    stopAllTimers();
    for (const Children& list : {m_children, m_protected}) {
        for (Node* child : list) child->cleanup();
    }
}

// Timers and actions.

void Node::startTimer(const TimerCallback& callback, float interval, int times) {
    startTimer("", callback, interval, times);
}

void Node::startTimer(const std::string& name, const TimerCallback& callback, float interval, int times) {
    Timers& timers = MainLoop::getInstance().getTimers();
    // onEnter and onExit leave the timers alone while m_hasTimers is false, so the first timer
    // started outside the scene has to pause them here.
    if (!std::exchange(m_hasTimers, true) && !m_entered) timers.pause(this);
    timers.start(this, name, callback, interval, times, this);
}

void Node::stopTimer(const TimerCallback& callback) {
    if (m_hasTimers) MainLoop::getInstance().getTimers().stop(this, callback);
}

void Node::stopTimer(const std::string& name) {
    if (m_hasTimers) MainLoop::getInstance().getTimers().stop(this, name);
}

void Node::stopAllTimers() {
    m_updates = false;
    updateStepping();
    if (std::exchange(m_hasTimers, false)) MainLoop::getInstance().getTimers().stopAll(this);
}

void Node::startUpdates() {
    // step charges the actions' time through m_clockStart too. A new start while some are listed
    // would cost them time, so it is set only if there are none.
    if (!std::exchange(m_updates, true) && m_actions.empty()) {
        m_clockStart = MainLoop::getInstance().getTimers().getClock().nextStart();
    }
    updateStepping();
}

void Node::stopUpdates() {
    m_updates = false;
    updateStepping();
}

// Compares what the node needs with whether it is being stepped, and does nothing if they agree,
// so it can follow any change.
void Node::updateStepping() {
    bool wanted = m_entered && (m_updates || !m_actions.empty());
    if (wanted == (m_stepIndex >= 0)) return;
    MainLoop& loop = MainLoop::getInstance();
    if (wanted) {
        loop.startStepping(this);
    } else {
        loop.stopStepping(this);
    }
}

void Node::step(float seconds) {
    const FrameClock& clock = MainLoop::getInstance().getTimers().getClock();
    seconds = clock.charge(m_clockStart, seconds);
    if (m_updates) update(seconds);
    // The count is taken once, so an action started during the step waits for the next one.
    // Leaving the scene ends the loop early.
    for (size_t i = 0, count = m_actions.size(); i < count && m_entered; ++i) {
        Ref<Action> action = m_actions[i];
        if (!action) continue;
        action->step(clock.charge(action->m_clockStart, seconds));
        // An action stopped during its own step has left null here and must not be stopped twice.
        // The place is emptied before stop, so whatever stop sets off finds the action gone.
        if (m_actions[i] != action || !action->isDone()) continue;
        m_actions[i] = nullptr;
        action->stop();
    }
    // Empty places are removed only after the loop, whose indexes would shift otherwise. A node
    // with nothing left to do then leaves the stepping.
    std::erase(m_actions, nullptr);
    updateStepping();
}

Action* Node::runAction(Action* action) {
    if (!action) return nullptr;
    // Listed before startWithTarget, so that code called from there can already find or stop the
    // action.
    m_actions.emplace_back(action);
    action->m_clockStart = MainLoop::getInstance().getTimers().getClock().nextStart();
    action->startWithTarget(this);
    updateStepping();
    return action;
}

void Node::stopAction(Action* action) {
    auto found = std::find(m_actions.begin(), m_actions.end(), action);
    // Null is refused separately, since the search would match it with the empty place of a
    // stopped action. stopActionByTag passes null for an unknown tag.
    if (!action || found == m_actions.end()) return;
    Ref<Action> held = std::exchange(*found, nullptr);
    held->stop();
}

void Node::stopActionByTag(int tag) {
    stopAction(getActionByTag(tag));
}

void Node::stopAllActions() {
    // Actions started by a stop lie beyond count and go on. The size is asked again in case the
    // list got shorter meanwhile.
    for (size_t i = 0, count = m_actions.size(); i < count && i < m_actions.size(); ++i) {
        if (Ref<Action> action = std::exchange(m_actions[i], nullptr)) action->stop();
    }
}

Action* Node::getActionByTag(int tag) const {
    for (Action* action : m_actions) {
        if (action && action->getTag() == tag) return action;
    }
    return nullptr;
}

size_t Node::getRunningActionsCount() const {
    return m_actions.size() - std::count(m_actions.begin(), m_actions.end(), nullptr);
}

// Listeners.

void Node::addListener(Object* listener) {
    if (!m_listeners) m_listeners = std::make_unique<Listeners>();
    bool first = m_listeners->empty();
    if (auto* touch = dynamic_cast<TouchListener*>(listener)) m_listeners->touch.emplace_back(touch);
    if (auto* touches = dynamic_cast<MultiTouchListener*>(listener))
        m_listeners->multiTouch.emplace_back(touches);
    if (auto* key = dynamic_cast<KeyListener*>(listener)) m_listeners->key.emplace_back(key);
    if (first && m_entered) Input::getInstance().nodeEntered(this);
}

bool Node::hasListener(const Object* listener) const {
    auto among = [listener](const auto& list) {
        return std::find(list.begin(), list.end(), listener) != list.end();
    };
    return m_entered && m_listeners &&
           (among(m_listeners->touch) || among(m_listeners->multiTouch) || among(m_listeners->key));
}

void Node::addTouchListener(TouchListener* listener) {
    addListener(listener);
}
void Node::addTouchListener(MultiTouchListener* listener) {
    addListener(listener);
}
void Node::addKeyListener(KeyListener* listener) {
    addListener(listener);
}

void Node::removeListener(Object* listener) {
    if (!m_listeners || !listener) return;
    std::erase(m_listeners->touch, listener);
    std::erase(m_listeners->multiTouch, listener);
    std::erase(m_listeners->key, listener);
    // The empty struct is dropped because onEnter and onExit take a set m_listeners as the sign
    // that Input must be told.
    if (!m_listeners->empty()) return;
    if (m_entered) Input::getInstance().nodeLeft(this);
    m_listeners = nullptr;
}

// Drawing.

void Node::listDrawn() {
    // Children with orders -1, 0 and 2 and a protected one with order 0 give: -1, the node, the
    // protected one, 0, 2. Hidden children are left out, so setVisible makes the list stale.
    if (std::exchange(m_drawnKnown, true)) return;
    sortChildren();
    m_drawn.clear();
    auto list = [this](const Children& from, bool below) {
        for (Node* child : from) {
            if (child->m_visible && (child->m_order < 0) == below) m_drawn.push_back(child);
        }
    };
    list(m_children, true);
    list(m_protected, true);
    m_drawn.push_back(this);
    list(m_protected, false);
    list(m_children, false);
}

// The flag lies among the fields that every frame reads first, so m_globalOrder is fetched only
// for nodes that have one.
void Node::drawSelf(Renderer& renderer) {
    renderer.setGlobalOrder(m_hasGlobalOrder ? m_globalOrder : 0);
    draw(renderer);
}

void Node::visit(Renderer& renderer) {
    if (!m_visible) return;
    if (m_childless) {
        drawSelf(renderer);
        return;
    }
    listDrawn();
    bool visitedAlready = std::exchange(m_visiting, true);
    // Drawing may change the tree: a removed child has become null, an added one isn't listed
    // before listDrawn runs again, and one hidden meanwhile returns at its own check of m_visible.
    for (size_t i = 0; i < m_drawn.size(); ++i) {
        // Waiting for the nodes' memory takes longest, so it is asked for ahead.
        if (i + 2 < m_drawn.size()) __builtin_prefetch(m_drawn[i + 2]);
        if (m_drawn[i] == this) {
            drawSelf(renderer);
        } else if (m_drawn[i]) {
            m_drawn[i]->visit(renderer);
        }
    }
    m_visiting = visitedAlready;
}

// Numbers rise in the order that listDrawn uses, but hidden children count too. Where
// m_listeningBelow isn't this round, nothing below listens, so the node takes one number and its
// branch is skipped.
void Node::numberDrawOrder(uint32_t round, uint32_t& next) {
    if (m_listeningBelow != round) {
        m_drawNumber = next++;
        return;
    }
    sortChildren();
    size_t child = 0, inner = 0;
    while (child < m_children.size() && m_children[child]->m_order < 0)
        m_children[child++]->numberDrawOrder(round, next);
    while (inner < m_protected.size() && m_protected[inner]->m_order < 0)
        m_protected[inner++]->numberDrawOrder(round, next);
    m_drawNumber = next++;
    while (inner < m_protected.size()) m_protected[inner++]->numberDrawOrder(round, next);
    while (child < m_children.size()) m_children[child++]->numberDrawOrder(round, next);
}

}  // namespace engine
