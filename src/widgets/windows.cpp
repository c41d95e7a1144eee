#include "widgets/windows.h"

#include <algorithm>

#include "engine/main_loop.h"
#include "widgets/cpp_lua.h"
#include "widgets/scene_order.h"

namespace widgets {

Windows& Windows::getInstance() {
    static auto* instance = new Windows;
    return *instance;
}

engine::Scene* Windows::getScene() const {
    return m_scene ? m_scene.get() : engine::MainLoop::getInstance().getRunningScene();
}

void Windows::add(engine::Node* window, const std::string& name) {
    if (!getScene()) return;
    remove(name);
    int order = 0;
    for (const std::string& otherName : m_names) {
        const engine::Node* other = getScene()->getChildByName(otherName);
        if (other && other->getOrder() <= SceneOrder::highestWindow)
            order = std::max(order, other->getOrder());
    }
    getScene()->addChild(window, order + 1, name);
    m_names.push_back(name);
}

bool Windows::remove(const std::string& name) {
    if (auto known = std::find(m_names.begin(), m_names.end(), name); known != m_names.end()) {
        m_names.erase(known);
    }
    if (name.empty() || !getScene()) return false;
    std::vector<engine::Ref<engine::Node>> found;
    for (const auto& child : getScene()->getChildren()) {
        if (child->getName() == name) found.push_back(child);
    }
    CppLua& lua = CppLua::getInstance();
    for (const auto& window : found) {
        // The node may outlive its removal, so unregister it from the scripts here.
        const int id = lua.GetNodeRootInfo(window).rootLayerID;
        lua.ClearNodeValueType(window);
        lua.DelLayerNode(id);
        window->removeFromParent();
    }
    return !found.empty();
}

// A window's closing script may open another window; that one goes with the scene.
void Windows::removeAll() {
    for (const std::string& name : std::exchange(m_names, {})) remove(name);
    m_names.clear();
}

}  // namespace widgets
