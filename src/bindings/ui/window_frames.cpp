// The frames of windows, the windows that are opened for them, and backdrops.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "engine/view.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"

namespace {

using engine::Size;

constexpr unsigned lastWindowId = 9'999'999;  // greater numbers are handles
constexpr int insideWindowOrder = 1000;
constexpr int backdropOrder = -1;

QXLayer* makeWindow(const std::string& name) {
    QXLayer* window = QXLayer::create(true);
    const int id = static_cast<int>(CppLua::getInstance().GetNewUsedID());
    window->SetOpenStyle(1);
    window->SetLayerNameAndID(name, id);
    window->setTag(id);
    return window;
}

QXLayer* openPopUp(const std::string& name) {
    QXLayer* window = makeWindow(name);
    widgets::Windows::getInstance().add(window, name);
    CppLua::getInstance().AddLayerData(name, window, window->GetLayerID());
    return window;
}

// The size of the outermost main frame around the widget.
Size insideWindowSize(const engine::Node& widget) {
    const CppLua& lua = CppLua::getInstance();
    Size size{1024, 768};
    for (auto* above = widget.getParent(); lua.GetNodeType(above) != ENT_NONE; above = above->getParent()) {
        const auto* window = lua.cast<QXLayer>(above);
        if (window && window->getMainFrame()) size = window->getMainFrame()->getContentSize();
    }
    return size;
}

// Unregisters a window that has left the scene but is still held by a touch. Otherwise its listeners would
// count as those of the next window of that name.
void forgetRemoved(const std::string& windowName) {
    CppLua& lua = CppLua::getInstance();
    const QXLayer* window = lua.GetUsedLayer(windowName);
    if (window && !window->isEntered()) lua.DelLayerNode(window->GetLayerID());
}

// It replaces the parent's child of that name.
QXLayer* openInside(engine::Node& parent, const std::string& name) {
    CppLua& lua = CppLua::getInstance();
    const sNodeRootInfo place = lua.GetNodeRootInfo(&parent);
    const Size size = insideWindowSize(parent);
    if (!name.empty()) parent.removeChildByName(name);
    QXLayer* window = makeWindow(place.rootLayerName + "," + name);
    forgetRemoved(window->GetLayerName());
    window->setNodeName(place.nodeName);
    window->SetTouchOutsideClose(false);
    window->SetInsideLayer(true);
    window->setContentSize(size);
    parent.addChild(window, insideWindowOrder, name);
    lua.AddLayerData(window->GetLayerName(), window, window->GetLayerID());
    return window;
}

// The window that gets a new frame. For a window's id: that window while it has no frame, otherwise a new
// pop-up. For a widget's handle: a new window inside that widget. Null when there is none.
QXLayer* chooseWindow(unsigned idOrHandle, const std::string& name) {
    CppLua& lua = CppLua::getInstance();
    if (idOrHandle <= lastWindowId) {
        QXLayer* window = lua.GetUsedLayerWithID(static_cast<int>(idOrHandle));
        return window && window->getMainFrame() ? openPopUp(name) : window;
    }
    if (const engine::Ref<engine::Node> parent = lua.find<engine::Node>(idOrHandle)) {
        return bindings::liesInListItem(*parent) ? nullptr : openInside(*parent, name);
    }
    if (lua.GetNodeHandleID(idOrHandle)) {
        widgets::Windows::getInstance().showDialog(
            MessageBoxUi::createWithOneBtn("提示", "界面不存在", "确定"));
    }
    return nullptr;
}

template <class Kind>
int addMainFrame(Kind& frame, QXLayer& window, const std::string& name, Origin origin, int x, int y) {
    window.setMainFrame(&frame);
    window.AddTouchNode(&frame);
    return bindings::add(frame, window, name, origin, x, y);
}

template <Origin origin>
int createFrame(unsigned parent, const std::string& name, const lua::PictureKey& picture, int x, int y,
                lua::FineLength width, lua::FineLength height) {
    const engine::Ref<QXLayer> window = chooseWindow(parent, name);
    if (!window) return 0;
    const bool hasSize = width >= 1 && height >= 1;
    if (!picture.ninePart) {
        auto* frame = QXUISprite::create(picture.id, hasSize ? Size(width, height) : Size());
        window->setTitleBar(frame);
        return addMainFrame(*frame, *window, name, origin, x, y);
    }
    // The scripts count on a frame being placed by its usual size, whatever size they give it.
    auto* frame = QXLuaScale9Sprite::create(picture.id);
    const int handle = addMainFrame(*frame, *window, name, origin, x, y);
    if (hasSize) frame->setSizeEx({width, height});
    return handle;
}

// Its path is its bare name, also in a window that has a path.
template <class Kind>
int addBackdrop(Kind& backdrop, QXLayer& window, const std::string& name, int opacity) {
    const Size screen = engine::View::getInstance().getWindowSize();
    const engine::Vec2 anchor = backdrop.getAnchorPoint();
    const engine::Vec2 corner = window.IsInsideLayer() ? window.toWorld({}) : engine::Vec2();
    backdrop.setSize(screen);
    backdrop.setPosition(engine::Vec2(anchor.x * screen.width, anchor.y * screen.height) - corner);
    backdrop.setOpacity(std::clamp(opacity, 0, 255));
    window.addChild(&backdrop, backdropOrder, name);

    CppLua& lua = CppLua::getInstance();
    lua.SetNodeRootInfo(&backdrop, window.GetLayerName(), name, window.GetLayerID());
    lua.AddNodeInfo(window.GetLayerID(), name, &backdrop);
    return backdrop.RegisterHandle();
}

int createBackdrop(unsigned idOrHandle, const std::string& name, const lua::PictureKey& picture,
                   int opacity) {
    CppLua& lua = CppLua::getInstance();
    QXLayer* window = idOrHandle <= lastWindowId ? lua.GetUsedLayerWithID(static_cast<int>(idOrHandle))
                                                 : lua.find<QXLayer>(idOrHandle);
    if (!window) return 0;
    return picture.ninePart ? addBackdrop(*QXLuaScale9Sprite::create(picture.id), *window, name, opacity)
                            : addBackdrop(*QXUISprite::create(picture.id), *window, name, opacity);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Nivra_WndCreateWnd", lua::native<createFrame<Origin::engine>>},
    {"WndCreateWnd", lua::native<createFrame<Origin::window>>},
    {"WndAddBackFrame", lua::native<createBackdrop>},
};

}  // namespace

void registerWindowFrameFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
