/*
 * Runs a scripted window from opening to closing and sorts its touches. FlashOpen, FlashHide and
 * TrueClose share one scaling animation, kept in m_flash and stepped by a timer, whose end
 * callback stops it and, on the way out, hides or closes the window. onTouchBegan decides whether
 * a finger is taken and notes those beside the window in m_outsideFingers, from which onTouchEnded
 * chooses the script's function. Removing children watches for the main frame, since the animation
 * depends on it.
 */
#include "widgets/qx_layer.h"

#include <cmath>

#include "lua/script.h"
#include "widgets/cpp_lua.h"
#include "widgets/touch_finger.h"
#include "widgets/windows.h"

namespace {

constexpr float smallScale = 0.25f;
constexpr float flashSeconds = 0.125f;

// Whether a point of the world lies in what is seen of the node.
bool isHit(const engine::Node* node, const engine::Vec2& point) {
    return node && node->isVisible() && node->containsWorldPoint(point);
}

}  // namespace

bool QXLayer::init() {
    if (!engine::Layer::init()) return false;
    RegisterHandle();
    setSwallowsTouches(true);
    setTouchEnabled(true);
    return true;
}

// The base class releases the handle after this, and that calls the script's close function.
QXLayer::~QXLayer() {
    CppLua& lua = CppLua::getInstance();
    lua.ClearNodeValueType(this);
    // The id may belong to another layer by now, whose entry has to stay.
    if (lua.GetUsedLayerWithID(getRootLayerID()) == this) lua.DelLayerNode(getRootLayerID());
}

void QXLayer::SetLayerNameAndID(const std::string& name, int id) {
    m_name = name;
    setRootLayerID(id);
    setRootLayerName(name);
}

void QXLayer::SetCloseLua(const std::string& function) {
    m_closeLua = function;
    CppLua::getInstance().AddCloseLua(getThisHandleID(), function);
}

// Opening and closing.

// A timer plays the flash and not an action, as scripts stop all actions of a frame whenever they start one.
void QXLayer::playFlash(float from, float to, const engine::Callback<void()>& end) {
    stopFlash();
    m_flash = Flash{from, to, end};
    getFlashTarget().setScale(from);
    getFlashTarget().stopAllActions();
    startTimer({this, &QXLayer::stepFlash});
}

void QXLayer::stepFlash(float seconds) {
    engine::Node& target = getFlashTarget();
    // FlashOpen shows only the layer, so the first step of an opening also shows a main frame that
    // was hidden.
    if (m_flash->elapsed == 0 && m_open) target.setVisible(true);
    m_flash->elapsed += seconds;
    const Flash flash = *m_flash;  // a copy, as its end callback resets m_flash
    // Opening from 0.25 to 1 gives 0.625 at half the time; the minimum keeps a long frame from
    // overshooting the end scale.
    target.setScale(std::lerp(flash.from, flash.to, std::min(flash.elapsed / flashSeconds, 1.f)));
    if (flash.elapsed >= flashSeconds) flash.end();
}

void QXLayer::stopFlash() {
    m_flash.reset();
    stopTimer({this, &QXLayer::stepFlash});
}

void QXLayer::FlashOpen() {
    m_open = true;
    setVisible(true);
    if (m_openFlash && m_mainFrame) return playFlash(smallScale, 1, {this, &QXLayer::FlashOpenOver});
    // An earlier hiding animation may have left the frame small.
    if (m_mainFrame) m_mainFrame->setScale(1);
    stopFlash();
}

void QXLayer::FlashHide() {
    m_open = false;
    if (m_openFlash && m_mainFrame) return playFlash(1, smallScale, {this, &QXLayer::FlashHideOver});
    FlashHideOver();
}

void QXLayer::FlashHideOver() {
    stopFlash();
    setVisible(false);
}

// Unlike FlashHide, this also animates without a main frame, by scaling the layer itself. m_open
// is cleared first, so that removeChild can tell a closing from an opening if the frame leaves
// midway.
void QXLayer::TrueClose() {
    m_open = false;
    if (!m_openFlash) return CloseLayer();
    setScale(1);
    playFlash(1, smallScale, {this, &QXLayer::CloseLayer});
}

void QXLayer::CloseLayer() {
    // Leaving the parent may drop the last other reference, and the object must outlive this
    // method.
    engine::Ref<QXLayer> held(this);
    stopFlash();
    if (m_inside) {
        CppLua::getInstance().ClearNodeValueType(this);
        CppLua::getInstance().DelLayerNode(getRootLayerID());
        removeFromParent();
    } else if (getParent()) {  // else it is closed already, and its name may be a newer window's
        widgets::Windows::getInstance().remove(m_name);
    }
}

// Touches.

void QXLayer::AddTouchNode(engine::Node* widget) {
    // Entries whose widgets are gone are dropped here, which keeps the list from growing with each
    // new widget.
    std::erase_if(m_touchNodes, [](const WidgetPointer& node) { return !node.get(); });
    m_touchNodes.emplace_back(widget);
}

std::vector<engine::Node*> QXLayer::getTouchNodeVec() const {
    std::vector<engine::Node*> nodes;
    for (const WidgetPointer& node : m_touchNodes) {
        if (CppLua::getInstance().GetNodeType(node.get()) != ENT_NONE) nodes.push_back(node.get());
    }
    return nodes;
}

bool QXLayer::IsMouseIn(const engine::Node* node, const engine::Touch& touch) {
    return isHit(node, touch.location);
}

bool QXLayer::IsMouseInWndWithPos(const engine::Vec2& point) const {
    return isHit(m_mainFrame, point);
}

bool QXLayer::isInside(const engine::Touch& touch) const {
    if (IsMouseIn(m_mainFrame, touch)) return true;
    const std::vector<engine::Node*> nodes = getTouchNodeVec();
    return std::any_of(nodes.begin(), nodes.end(), [&](const auto* node) { return IsMouseIn(node, touch); });
}

bool QXLayer::onTouchBegan(const engine::Touch& touch) {
    // An earlier touch with the same id may have left its mark, and onTouchEnded would take the
    // new one for an outside touch.
    std::erase(m_outsideFingers, touch.id);
    if (!isShown()) return false;
    if (!CppLua::getInstance().GetUsedLayer(m_name))
        return true;  // an unregistered window closes at the end of the touch
    if (!m_mainFrame || !m_mainFrame->isVisible() || m_touchThrough) return false;
    m_touchStart = touch.location;
    if (isInside(touch)) {
        widgets::showTouchFinger(true);
        return true;
    }
    // With no script function, no closing and no claim to all touches, a touch beside the window
    // is refused.
    if (m_clickOutLua.empty() && !m_closesOutside && !m_takesAll) return false;
    m_outsideFingers.push_back(touch.id);
    return true;
}

void QXLayer::onTouchMoved(const engine::Touch& touch) {
    constexpr float slack = 25;
    const engine::Vec2 step = touch.location - touch.previous, way = touch.location - m_touchStart;
    if (std::abs(step.x) < 1 && std::abs(step.y) < 1) return;
    // The way is measured on each axis by itself: 20, 20 from the start is no move yet, 26, 0 is
    // one.
    if (std::abs(way.x) > slack || std::abs(way.y) > slack) onMove(touch);
}

void QXLayer::onTouchEnded(const engine::Touch& touch) {
    // Erased before the early returns, so that a finished finger doesn't stay in the list.
    const bool beganOutside = std::erase(m_outsideFingers, touch.id) > 0;
    if (!CppLua::getInstance().GetUsedLayer(m_name)) return CloseLayer();
    if (!isVisible()) return;
    LuaControl::GetInstance()->CallFunc(beganOutside ? m_clickOutLua : m_clickLua, "%ui", getThisHandleID());
    if (beganOutside && m_closesOutside && !m_takesAll) CloseLayer();
}

// Its widgets.

// A flash ends when its main frame leaves.
void QXLayer::removeChild(engine::Node* child, bool cleanup) {
    engine::Ref<QXLayer> held(this);
    const bool isMainFrame = child && child == m_mainFrame;
    engine::Layer::removeChild(child, cleanup);
    if (!isMainFrame) return;
    if (m_flash && m_mainFrame) m_mainFrame->setScale(1);  // it may go on in another parent
    m_mainFrame = m_npcContent = nullptr;
    // m_open is false while the window hides or closes. Its animation can't reach its end without
    // the frame, so the window closes at once, even if it was only to be hidden.
    if (m_flash && !m_open) return CloseLayer();
    stopFlash();
}

void QXLayer::removeAllChildren(bool cleanup) {
    engine::Ref<QXLayer> held(this);
    // The main frame goes through removeChild first, so that a running animation is ended and the
    // pointers to the frame are cleared.
    if (m_mainFrame && m_mainFrame->getParent() == this) removeChild(m_mainFrame, cleanup);
    engine::Layer::removeAllChildren(cleanup);
}

void QXLayer::AddNodeInfo(const std::string& path, engine::Node* node) {
    if (node && !path.empty()) m_named[path] = node;
}

void QXLayer::DelNodeInfo(const std::string& path, engine::Node* node) {
    auto found = m_named.find(path);
    // Another widget may have taken the path through AddNodeInfo since; its entry must survive the
    // old one's leaving.
    if (found != m_named.end() && found->second == node) m_named.erase(found);
}

engine::Node* QXLayer::GetNodeByName(const std::string& path) const {
    auto found = m_named.find(path);
    return found == m_named.end() ? nullptr : found->second;
}
