// Windows, each named by the handle of any of its widgets or by its name, and the ways to their widgets.
#include "widgets/windows.h"

#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/qx_layer.h"

namespace {

// Finding widgets.

int handleOf(const engine::Node* node) {
    // The thisHandleID of a widget's root info is the number that scripts hold for it. Each search
    // in this group ends here, so all of them answer with the same kind of handle.
    return CppLua::getInstance().GetNodeRootInfo(node).thisHandleID;
}

int countChildren(engine::Node& widget) {
    return static_cast<int>(widget.getChildrenCount());
}

int getChild(engine::Node& widget, const std::string& name) {
    return handleOf(widget.getChildByName(name));
}

int getParent(engine::Node& widget) {
    return handleOf(widget.getParent());
}

// In the window of a widget, or without one in all windows. A window answers with its main frame.
int findWidget(engine::Node* neighbour, const std::string& path) {
    CppLua& lua = CppLua::getInstance();
    engine::Node* found = lua.GetNode(LuaGetRootLayerName(neighbour), path);
    // The cast gives null for anything but a QXLayer, so other widgets answer with their own
    // handle.
    const QXLayer* window = lua.cast<QXLayer>(found);
    return handleOf(window ? window->getMainFrame() : found);
}

int getMainFrame(const std::string& name) {
    const QXLayer* window = CppLua::getInstance().GetUsedLayer(name);
    // 0 stands for a name under which no window is registered.
    return window ? handleOf(window->getMainFrame()) : 0;
}

// Being open and closing.

bool isOpen(QXLayer* window) {
    return window != nullptr;
}

// Since closeWindow unregisters first, this can be false while the window is still on the screen
// playing its closing animation.
bool isOpenByName(const std::string& name) {
    return isOpen(CppLua::getInstance().GetUsedLayer(name));
}

// The window is unregistered at once, before its closing animation ends. A window that is playing its opening
// or closing animation is left alone.
void closeWindow(QXLayer& window) {
    if (window.IsPlayFlash()) return;
    CppLua& lua = CppLua::getInstance();
    const std::string name = window.GetLayerName();
    // A comma marks a window inside a widget: openInside names it by its outer window's name, a
    // comma and its own name. The search starts at index 1, so a comma in first place doesn't
    // count. The parent is needed to find the outer window's id.
    if (window.getParent() && name.find(',', 1) != std::string::npos) {
        lua.DelNodeInfo(lua.GetNodeRootInfo(window.getParent()).rootLayerID, name, &window);
    }
    lua.ClearNodeValueType(&window);
    lua.DelLayerNode(window.getRootLayerID());
    // Comes last, because the steps above still read the window's name, parent and id.
    window.TrueClose();
}

void closeByName(const std::string& name) {
    // Goes to the windows that openPopUp adds to, not through closeWindow, so closeWindow's check
    // for a running animation doesn't run here.
    widgets::Windows::getInstance().remove(name);
}

void setAnimated(QXLayer& window, lua::Flag animated) {
    window.SetOpenFlash(animated);
}

int isAnimated(QXLayer& window) {
    return window.GetOpenFlash();
}

void setVisible(const std::string& name, bool visible) {
    QXLayer* window = CppLua::getInstance().GetUsedLayer(name);
    if (!window) return;
    window->setVisible(visible);
    // The frame is made visible even when the window is being hidden. Only the window's own flag
    // follows the argument, and a frame that was hidden by itself comes back with the window.
    if (engine::Node* frame = window->getMainFrame()) frame->setVisible(true);
}

void setOrder(const std::string& name, int order) {
    if (QXLayer* window = CppLua::getInstance().GetUsedLayer(name)) window->setOrder(order);
}

// Touches.

int contains(QXLayer& window, int x, int y) {
    return window.IsMouseInWndWithPos(engine::Vec2(x, y));
}

// The answer is 1 in every case; it doesn't tell whether a function of that name exists.
int setTapFunction(QXLayer& window, const std::string& function) {
    window.SetLayerLClickEvent(function);
    return 1;
}

// The area comes in addition to the main frame, which addMainFrame registers by the same call.
void addTouchArea(QXLayer& window, engine::Node& area) {
    window.AddTouchNode(&area);
}

// Scripts call these functions by the quoted names, so changing one breaks them. The entries with
// lua::method lead straight to QXLayer, the others to the functions above.
constexpr std::initializer_list<LuaEntry> functions = {
    {"WndGetChildCount", lua::native<countChildren>},
    {"WndGetChild", lua::native<getChild>},
    {"WndGetParentM", lua::native<getParent>},
    {"WndFindWindow", lua::native<findWidget>},
    {"WndGetMainFrame", lua::native<getMainFrame>},
    {"WndIsLive", lua::native<isOpen>},
    {"WndIsLiveName", lua::native<isOpenByName>},
    {"WndClose", lua::native<closeWindow>},
    {"WndCloseName", lua::native<closeByName>},
    {"WndSetCloseLua", lua::method<&QXLayer::SetCloseLua>},
    {"WndSetMagicUI", lua::native<setAnimated>},
    {"WndGetMagicUI", lua::native<isAnimated>},
    {"WndSetWndVisible", lua::native<setVisible>},
    {"WndSetWndZorder", lua::native<setOrder>},
    {"WndSetAutoClose", lua::method<&QXLayer::SetTouchOutsideClose>},
    {"WndPtInWindowM", lua::native<contains>},
    {"WndClick", lua::native<setTapFunction>},
    {"WndAddTouchFrame", lua::native<addTouchArea>, "P_WndAddTouchFrame"},
    {"WndSetDepriveAllTouch", lua::method<&QXLayer::SetDepriveAllTouch>, "P_WndSetDepriveAllTouch"},
    {"WndGetDepriveAllTouch", lua::method<&QXLayer::IsDepriveAllTouch>},
};

}  // namespace

// The window frame functions are registered under the same "QX_UI", so a name should stand in only
// one of the two lists.
void registerWindowFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
