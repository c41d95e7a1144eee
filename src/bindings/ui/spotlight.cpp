// The spotlight of the tutorial. There is one at a time.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/dialogs/qx_flash_man_layer.h"
#include "widgets/scene_order.h"
#include "widgets/windows.h"

namespace {

constexpr const char* layerName = "QXFlashManLayer";

// It has a window's name and number, but isn't one of the open windows.
template <class... Target>
int open(int opacity, float seconds, const std::string& endFunction, const Target&... target) {
    CppLua& lua = CppLua::getInstance();
    widgets::Windows& windows = widgets::Windows::getInstance();
    const int id = static_cast<int>(lua.GetNewUsedID());
    windows.remove(layerName);
    auto* spotlight = QXFlashManLayer::create(target..., std::clamp(opacity, 0, 255), seconds, endFunction);
    if (!spotlight || !windows.getScene()) return 0;
    lua.SetNodeRootInfo(spotlight, layerName, layerName, id);
    spotlight->setTag(id);
    windows.getScene()->addChild(spotlight, SceneOrder::spotlight, layerName);
    return spotlight->RegisterHandle();
}

int pointAtWidget(int opacity, float seconds, const std::string& endFunction, engine::Node& target) {
    return open(opacity, seconds, endFunction, &target);
}

int pointAtRectangle(int opacity, float seconds, const std::string& endFunction, lua::FineLength x,
                     lua::FineLength y, lua::FineLength width, lua::FineLength height) {
    constexpr float leastSide = 16;
    return open(opacity, seconds, endFunction, engine::Vec2(x, y),
                engine::Size(std::max<float>(leastSide, width), std::max<float>(leastSide, height)));
}

lua::Record getTarget(QXFlashManLayer& spotlight) {
    return bindings::positionOf(spotlight.GeFlashManPoint());
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"FlashMan_GuideNode", lua::native<pointAtWidget>},
    {"FlashMan_GuideRect", lua::native<pointAtRectangle>},
    {"FlashMan_GuideGetNodePos", lua::native<getTarget, bindings::noPosition>},
};

}  // namespace

void registerSpotlightFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
