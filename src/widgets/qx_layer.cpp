#include "widgets/qx_layer.h"

#include "base/text.h"
#include "engine/actions.h"
#include "engine/view.h"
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

// The base gives the handle up last: then the script's close function is called.
QXLayer::~QXLayer() {
    CppLua& lua = CppLua::getInstance();
    lua.ClearNodeValueType(this);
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

void QXLayer::playFlash(float from, float to, const engine::Callback<void()>& end) {
    engine::Node* target = m_mainFrame ? m_mainFrame.get() : this;
    m_flashPlays = true;
    target->setScale(from);
    target->stopAllActions();
    target->runAction(engine::Sequence::create(
        {engine::Show::create(), engine::ScaleTo::create(flashSeconds, to), engine::Call::create(end)}));
}

void QXLayer::FlashOpen() {
    m_open = true;
    setVisible(true);
    if (m_openFlash && m_mainFrame) return playFlash(smallScale, 1, [this] { m_flashPlays = false; });
    if (m_mainFrame) m_mainFrame->setScale(1);
    m_flashPlays = false;
}

void QXLayer::FlashHide() {
    auto hide = [this] {
        m_flashPlays = false;
        setVisible(false);
    };
    m_open = false;
    if (m_openFlash && m_mainFrame) return playFlash(1, smallScale, hide);
    hide();
}

void QXLayer::TrueClose() {
    m_open = false;
    m_flashPlays = true;
    if (!m_openFlash) return CloseLayer();
    playFlash(1, smallScale, {this, &QXLayer::CloseLayer});
}

void QXLayer::CloseLayer() {
    engine::Ref<QXLayer> held(this);
    m_flashPlays = false;
    if (m_inside) {
        CppLua::getInstance().ClearNodeValueType(this);
        CppLua::getInstance().DelLayerNode(getRootLayerID());
        removeFromParent();
    } else {
        widgets::Windows::getInstance().remove(m_name);
    }
}

// Touches.

bool QXLayer::IsMouseInWndWithPos(const engine::Vec2& point) const {
    return isHit(m_mainFrame, point);
}

bool QXLayer::isInside(const engine::Vec2& point) const {
    if (isHit(m_mainFrame, point)) return true;
    return std::any_of(m_touchNodes.begin(), m_touchNodes.end(), [&](const engine::Node* node) {
        return CppLua::getInstance().GetNodeType(node) != ENT_NONE && isHit(node, point);  // it may be gone
    });
}

bool QXLayer::onTouchBegan(const engine::Touch& touch) {
    m_callsOutside = false;
    if (!isVisible()) return false;
    if (!CppLua::getInstance().GetUsedLayer(m_name))
        return true;  // forgotten: the end of the touch closes it
    if (!m_mainFrame || !m_mainFrame->isVisible() || m_touchThrough) return false;
    m_touchStart = touch.location;
    if (isInside(touch.location)) {
        widgets::showTouchFinger(true);
        return true;
    }
    m_beganOutside = true;
    m_callsOutside = !m_clickOutLua.empty();
    return m_callsOutside || m_closesOutside || m_takesAll;
}

void QXLayer::onTouchMoved(const engine::Touch& touch) {
    constexpr float slack = 25;
    const engine::Vec2 step = touch.location - touch.previous, way = touch.location - m_touchStart;
    if (std::abs(step.x) < 1 && std::abs(step.y) < 1) return;
    if (std::abs(way.x) > slack || std::abs(way.y) > slack) onMove(touch);
}

void QXLayer::onTouchEnded(const engine::Touch&) {
    if (!CppLua::getInstance().GetUsedLayer(m_name)) return CloseLayer();
    if (!isVisible()) return;
    if (m_callsOutside) LuaControl::GetInstance()->CallFunc(m_clickOutLua, "%ui", getThisHandleID());
    if (!std::exchange(m_beganOutside, false)) {
        LuaControl::GetInstance()->CallFunc(m_clickLua, "%ui", getThisHandleID());
    } else if (m_closesOutside && !m_takesAll) {
        CloseLayer();
    }
}

// Its widgets.

void QXLayer::AddNodeInfo(const std::string& path, engine::Node* node) {
    if (node && !path.empty()) m_named[path] = node;
}

void QXLayer::DelNodeInfo(const std::string& path, engine::Node* node) {
    auto found = m_named.find(path);
    if (found != m_named.end() && found->second == node) m_named.erase(found);
}

engine::Node* QXLayer::GetNodeByName(const std::string& path) const {
    auto found = m_named.find(path);
    return found == m_named.end() ? nullptr : found->second;
}

// The dialog that the server lays out, as "[key=values][key=values]...".

void QXLayer::CreateNPCUI() {
    if (m_npcLayout.empty() || !m_mainFrame) return;
    const std::string layout = std::exchange(m_npcLayout, "");
    const std::string frameKey = "FramePosSize=";
    size_t start = 0, end = 0;
    while ((start = layout.find('[', end)) != std::string::npos &&
           (end = layout.find(']', start)) != std::string::npos) {
        const std::string item = layout.substr(start + 1, end - start - 1);
        std::vector<std::string> pieces;
        if (item.starts_with(frameKey)) {
            SplitString(item.substr(frameKey.size()), pieces, ",");
            resetFrame(pieces);
        }
    }
}

// Left, top, width and height: measured from where the frame would lie in the middle of the screen.
void QXLayer::resetFrame(const std::vector<std::string>& pieces) {
    if (pieces.size() != 4) return;
    int values[4];
    std::transform(pieces.begin(), pieces.end(), values,
                   [](const std::string& piece) { return atoi(piece.c_str()); });
    const auto [x, y, width, height] = values;
    const engine::Size screen = engine::View::getInstance().getWindowSize();
    const engine::Vec2 anchor = m_mainFrame->getAnchorPoint();
    const int left = static_cast<int>((screen.width - width) / 2),
              top = static_cast<int>((screen.height - height) / 2);
    m_mainFrame->setContentSize({static_cast<float>(width), static_cast<float>(height)});
    m_mainFrame->setPosition(std::trunc(anchor.x * width + x + left),
                             std::trunc(screen.height - (y + top) - (1 - anchor.y) * height));
}
