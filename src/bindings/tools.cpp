// The scripts' tools: QX_TOOL, and the globals that stand by themselves.
#include "android/java_bridge.h"
#include "base/pictures.h"
#include "base/text.h"
#include "bindings/binding.h"
#include "bindings/functions.h"
#include "config/string_mgr.h"
#include "engine/files.h"
#include "map/map_point.h"
#include "widgets/dialogs/tips.h"
#include "world/world.h"

namespace {

// Globals.

void showMessage(const std::string& text) {
    // Text that isn't valid UTF-8 is taken for GBK and converted. Plain ASCII passes the check and
    // needs no conversion, as its bytes are the same in both.
    showTip(utf8_check(text.data(), text.size()) ? text : GBKToUTF8(text));
}

void openWindow(const std::string& window, const std::string& a, const std::string& b,
                const std::optional<std::string>& script) {
    // Without a script name the window's own name serves as one. The window "UIExample" is ignored
    // without any notice to the caller.
    if (window != "UIExample") G_LoadLuaFileForce(window, a, b, script.value_or(window));
}

void runScript(const std::string& name) {
    // Scripts give the name without folder and extension: "a/b" runs Script/a/b.lua.
    LuaControl::GetInstance()->ToExeFile("Script/" + name + ".lua");
}

void callFunction(const std::string& function, unsigned number) {
    LuaControl::GetInstance()->CallFunc(function, "%ui", number);
}

// The first parameter has no use here but must stay, because the number is read from the script's
// second argument.
void switchDarkness(const std::string&, int number) {
    World::getInstance().DoTest(number);
}

// Tools.

std::string getWritablePath() {
    return engine::Files::getInstance().getWritablePath();
}

lua::Record filterText(std::string text) {
    // This has to be a statement of its own before the record is built, so that the record holds
    // the text as the call left it.
    const bool changed = World::getInstance().FilterText(text);
    return {{"Text", text}, {"iResult", int(changed)}};
}

// The percentage without its fraction. Below 1 the fraction is kept, so that a small rest isn't shown as 0.
double getPercent(int64_t value, int64_t max) {
    const double percent = Get100_Percent(value, max);
    // So 45.7 becomes 45, while 0.4 stays 0.4. Truncating rather than rounding keeps 99.9 from
    // being shown as 100.
    return percent >= 1 ? std::trunc(percent) : percent;
}

std::string getNumberWords(int64_t value, lua::Flag breaks) {
    return StringMgr::getInstance().GetNumReadWord(value, breaks);
}

int getDistance(lua::Length x1, lua::Length y1, lua::Length x2, lua::Length y2) {
    return ZVMapPoint(x1, y1).LineDistance({x2, y2});
}

// For functions that scripts still call: pasting (the clipboard can't be read, so a text box keeps its text)
// and two tools of the developers.
void doNothing() {}

int isDesktop() {
    return 0;
}

// The names on the left are what scripts call and must not change; the functions behind them may.
// The list's array has static storage at namespace scope, so it is still there when it is
// registered.
constexpr std::initializer_list<LuaEntry> tools = {
    {"GetWritablePath", lua::native<getWritablePath>},
    {"WordsCut", lua::native<GetWordsCut>},
    {"CopyWord", lua::native<CopyWord>},
    {"DoStringPasting", lua::native<doNothing>},
    {"FilterText", lua::native<filterText>},
    {"GetPercent", lua::native<getPercent>},
    {"GetWordNumber", lua::native<getNumberWords>},
    {"TwoPoint_Distance", lua::native<getDistance>},
    {"GetVersion", lua::native<getCurVersion>},
    {"LoadLuaTestFile", lua::native<doNothing>},
    {"WriteWordLenthFile", lua::native<doNothing>},
    {"UTF8ToGBK", lua::native<UTF8ToGBK>},
    {"GBKToUTF8", lua::native<GBKToUTF8>},
    {"IS_PC", lua::native<isDesktop>},
};

}  // namespace

void RegisterLuaTools() {
    // The instance is dereferenced without a test, so the Lua control must exist before this is
    // called.
    script_luac& script = *LuaControl::GetInstance();
    script.RegFunc("msg", lua::native<showMessage>);
    script.RegFunc("LoadLuaFileForce", lua::native<openWindow>);
    script.RegFunc("LoadLuaFile", lua::native<runScript>);
    script.RegFunc("DoLuaEvent", lua::native<callFunction>);
    script.RegFunc("mkcolor", lua::native<ChangeColorFormat>);
    script.RegFunc("WorldDoTest", lua::native<switchDarkness>);
    script.RegFuncs("QX_TOOL", tools);
}
