/*
 * Ties a node to the scripts' registry in CppLua: construction records its kind, joinWindow gives
 * it a path and a handle, and destruction takes them back. WidgetPointer follows a widget without
 * owning it, through a shared cell that the identity holds. The functions at the end turn
 * distances from the parent's upper left corner into node positions.
 */
#include "widgets/widget.h"

#include <cmath>

#include "widgets/cpp_lua.h"

WidgetIdentity::WidgetIdentity(engine::Node* node, ENodeType kind) : m_node(node) {
    setKind(kind);
}

WidgetIdentity::~WidgetIdentity() {
    // Drops the lasting owner of the cell, so WidgetPointers find nothing from here on.
    m_pointedAt = nullptr;
    CppLua& lua = CppLua::getInstance();
    lua.DelNodeInfo(m_rootLayerId, m_nodeName, m_node);
    lua.ClearNodeValueType(m_node);
    // A widget that outlives the world has a number that may be another's by now.
    if (lua.IsHandleOf(m_handle, m_node)) lua.DeleterNodeHodeHandle(m_handle);
}

void WidgetIdentity::setKind(ENodeType kind) {
    CppLua::getInstance().SetNodeType(m_node, kind, this);
}

int WidgetIdentity::RegisterHandle() {
    CppLua& lua = CppLua::getInstance();
    // A new number is taken only when the registry doesn't tie the present one to this node.
    if (!lua.IsHandleOf(m_handle, m_node)) m_handle = static_cast<int>(lua.RegisterNodeHandle(m_node));
    return m_handle;
}

// A widget that was given another parent already, such as a button of a menu, stays there and only takes its
// path from this one.
int WidgetIdentity::joinWindow(engine::Node& parent, const std::string& name, int order) {
    CppLua& lua = CppLua::getInstance();
    const sNodeRootInfo place = lua.GetNodeRootInfo(&parent);
    m_rootLayerName = place.rootLayerName;
    m_rootLayerId = place.rootLayerID;
    // Under a parent with the path "a,b" the name "c" gives "a,b,c".
    m_nodeName = place.nodeName.empty() ? name : place.nodeName + "," + name;
    if (!m_node->getParent()) parent.addChild(m_node, order, name);
    if (!name.empty()) lua.AddNodeInfo(m_rootLayerId, m_nodeName, m_node);
    return RegisterHandle();
}

WidgetPointer::WidgetPointer(engine::Node* widget) {
    auto* identity = dynamic_cast<WidgetIdentity*>(widget);
    if (!identity) return;
    // The cell is made once, and later pointers to the same widget share it.
    if (!identity->m_pointedAt) identity->m_pointedAt = std::make_shared<engine::Node*>(widget);
    m_widget = identity->m_pointedAt;
}

engine::Node* WidgetPointer::get() const {
    const auto widget = m_widget.lock();
    // A widget without references is being destroyed.
    return widget && (*widget)->getReferenceCount() > 0 ? *widget : nullptr;
}

engine::Size widgets::sizeOf(const engine::Node& node) {
    const engine::Size size = node.getContentSize();
    const auto* published = static_cast<const engine::Size*>(node.getUserData());
    return size == engine::Size() && published ? *published : size;
}

void widgets::placeFromTop(engine::Node& node, float parentHeight, float x, float y) {
    node.setPosition(positionFromTop(node, sizeOf(node), parentHeight, x, y));
}

// With the anchor (0.5, 0.5), a size of 100 x 40, a parent height of 480, x 10 and y 20, the
// result is (60, 440).
engine::Vec2 widgets::positionFromTop(const engine::Node& node, const engine::Size& size, float parentHeight,
                                      float x, float y) {
    const engine::Vec2 anchor = node.getAnchorPoint();
    return {std::trunc(anchor.x * size.width + x),
            std::trunc(parentHeight - y - (1 - anchor.y) * size.height)};
}
