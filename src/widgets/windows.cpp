/*
 * Keeps windows as named children of one scene, the world's or else the running one. The scene
 * holds the nodes, while m_names lists their names in order of opening and serves to stack them
 * and to walk through them. A name may outlast its node until it is forgotten, so lookups by name
 * have to expect null.
 */
#include "widgets/windows.h"

#include <algorithm>

#include "android/java_bridge.h"
#include "engine/label.h"
#include "engine/main_loop.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"
#include "widgets/scene_order.h"

namespace widgets {

static constexpr int dialogTag = 109;
static constexpr const char *versionLabel = "(version)", *buildLabel = "(build time)";

Windows& Windows::getInstance() {
    static auto* instance = new Windows;
    return *instance;
}

engine::Scene* Windows::getWorldScene() {
    if (!m_scene) m_scene = m_makeScene();
    return m_scene;
}

engine::Scene* Windows::getScene() const {
    return m_scene ? m_scene.get() : engine::MainLoop::getInstance().getRunningScene();
}

void Windows::add(engine::Node* window, const std::string& name) {
    if (!getScene()) return;
    // The old window goes before the top order is read, so reopening the only window, at order 5,
    // puts the new one at 1 and not at 6.
    remove(name);
    getScene()->addChild(window, getTopOrder() + 1, name);
    m_names.push_back(name);
}

engine::Node* Windows::find(const std::string& name) const {
    return getScene() && !name.empty() ? getScene()->getChildByName(name) : nullptr;
}

// Nodes above highestWindow don't count, so a window placed up there doesn't lift the next ones
// out of the range. Without windows the answer is 0, and the first one gets 1.
int Windows::getTopOrder() const {
    int order = 0;
    for (const std::string& name : m_names) {
        const engine::Node* window = find(name);
        if (window && window->getOrder() <= SceneOrder::highestWindow)
            order = std::max(order, window->getOrder());
    }
    return order;
}

void Windows::forget(const std::string& name) {
    if (auto known = std::ranges::find(m_names, name); known != m_names.end()) m_names.erase(known);
}

bool Windows::remove(const std::string& name) {
    forget(name);
    if (name.empty() || !getScene()) return false;
    // The matches are gathered first because removeFromParent changes the list of children; the
    // references also keep the nodes alive until the loop is done.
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
    // The list is emptied up front, so the walk runs over a copy that forget() and add() can't
    // disturb.
    for (const std::string& name : std::exchange(m_names, {})) remove(name);
    m_names.clear();
}

// A window's closing script may open or close others, so this walks a copy of the names.
void Windows::closeThose(const std::function<bool(QXLayer&)>& shallClose) {
    for (const std::string& name : std::vector(m_names)) {
        engine::Node* node = find(name);
        // The reference keeps the window alive should TrueClose take it out of the scene.
        const engine::Ref<QXLayer> window = dynamic_cast<QXLayer*>(node);
        if (!node) {
            forget(name);
        } else if (window && shallClose(*window)) {
            // The name is forgotten before the closing, so that a window of the same name opened
            // by the closing script keeps its new entry.
            forget(name);
            window->TrueClose();
        }
    }
}

void Windows::showDialog(engine::Node* box) {
    if (!box) return;
    box->setTag(dialogTag);
    (getScene() ? getScene() : getWorldScene())->addChild(box, SceneOrder::dialog);
}

void Windows::createVersionLabels() {
    // The labels are children of the scene but not in m_names, so removeAll leaves them and
    // getTopOrder ignores them. They stay hidden until showVersion finds them by name.
    auto addLabel = [this](const char* name, const std::string& text, const engine::Vec2& position) {
        auto* label = engine::Label::create(text, 24);
        label->setColor({255, 0, 0});
        label->setPosition(position);
        label->setVisible(false);
        getWorldScene()->addChild(label, SceneOrder::version, name);
    };
    addLabel(versionLabel, std::string("Version") + getCurVersion(), {100, 50});
    addLabel(buildLabel, "2021/09/09 13:25:30", {130, 80});
}

void Windows::showVersion(bool shown) {
    for (const char* name : {versionLabel, buildLabel}) {
        if (engine::Node* label = find(name)) label->setVisible(shown);
    }
}

}  // namespace widgets
