// Pages that scripts build with QX_UI, as they build the game's windows: see the folder "scripts".
#include "bindings/functions.h"
#include "engine/files.h"
#include "lua/script.h"
#include "sandbox/gallery/page.h"
#include "widgets/boards.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"

namespace {

// The script finds its window in `AttachPartent`, and the helpers of "page.lua".
void runScript(Page& page, const std::string& name) {
    CppLua& lua = CppLua::getInstance();
    QXLayer* window = QXLayer::create();
    const int id = static_cast<int>(lua.GetNewUsedID());
    window->SetLayerNameAndID(name, id);
    page.addChild(window);
    lua.AddLayerData(name, window, id);

    RegistLuaLumethUI();
    script_luac& script = *LuaControl::GetInstance();
    script.DoLuaDataInfo("AttachPartent = " + std::to_string(id));
    for (const std::string& file : {std::string("page"), name})
        script.DoLuaDataInfo(engine::Files::getInstance().readText(SCRIPTS "/" + file + ".lua"));
}

const Page::Entry basics(90, "脚本", {[](Page& page) { runScript(page, "basics"); }});

void addFamilies(Page& page) {
    runScript(page, "families");
    page.startTimer([](float seconds) { widgets::Boards::getInstance().UpdateMsgBoard(seconds); });
}

const Page::Entry families(91, "脚本二", {addFamilies});

}  // namespace
