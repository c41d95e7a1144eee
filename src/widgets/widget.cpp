#include "widgets/widget.h"

#include "widgets/cpp_lua.h"

WidgetIdentity::WidgetIdentity(engine::Node* node, ENodeType kind) : m_node(node) {
    setKind(kind);
}

WidgetIdentity::~WidgetIdentity() {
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
    if (!lua.IsHandleOf(m_handle, m_node)) m_handle = static_cast<int>(lua.RegisterNodeHandle(m_node));
    return m_handle;
}

int WidgetIdentity::joinWindow(engine::Node& parent, const std::string& name, int order) {
    CppLua& lua = CppLua::getInstance();
    const sNodeRootInfo place = lua.GetNodeRootInfo(&parent);
    m_rootLayerName = place.rootLayerName;
    m_rootLayerId = place.rootLayerID;
    m_nodeName = place.nodeName.empty() ? name : place.nodeName + "," + name;
    parent.addChild(m_node, order, name);
    if (!name.empty()) lua.AddNodeInfo(m_rootLayerId, m_nodeName, m_node);
    return RegisterHandle();
}
