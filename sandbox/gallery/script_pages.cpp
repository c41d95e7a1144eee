// Pages that scripts build with QX_UI, as they build the game's windows: see the folder "scripts".
#include "bindings/functions.h"
#include "engine/files.h"
#include "lua/script.h"
#include "sandbox/gallery/page.h"
#include "widgets/boards.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"

// The window has to be in the page and registered under its id before the scripts run, as they
// look it up by that id.
void Page::runScript(const std::string& name) {
    CppLua& lua = CppLua::getInstance();
    QXLayer* window = QXLayer::create();
    const int id = static_cast<int>(lua.GetNewUsedID());
    window->SetLayerNameAndID(name, id);
    addChild(window);
    lua.AddLayerData(name, window, id);

    RegistLuaLumethUI();
    script_luac& script = *LuaControl::GetInstance();
    // A global of the scripts, so each call replaces it: with id 7 the line run is "AttachPartent
    // = 7". Scripts need to read it while they load.
    script.DoLuaDataInfo("AttachPartent = " + std::to_string(id));
    // "page" goes first, because the named script uses its helpers.
    for (const std::string& file : {std::string("page"), name})
        script.DoLuaDataInfo(engine::Files::getInstance().readText(SCRIPTS "/" + file + ".lua"));
}

namespace {

const Page::Entry basics(90, "脚本", {[](Page& page) { page.runScript("basics"); }});

void addFamilies(Page& page) {
    page.runScript("families");
    // The script only builds the widgets; the message boards are given their time from here.
    page.startTimer([](float seconds) { widgets::Boards::getInstance().UpdateMsgBoard(seconds); });
}

const Page::Entry families(91, "脚本二", {addFamilies});

}  // namespace
