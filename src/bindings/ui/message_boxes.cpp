// Questions to the player. Each button has a script's function and the text with which that is called.
#include "bindings/binding.h"
#include "bindings/ui/ui.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/windows.h"

namespace {

using Text = const std::string&;

// The script gets no handle and no result: the answer comes later, through the function named
// here. If the box can't be made, nothing is shown and that function isn't called by it.
void tell(Text title, Text message, Text ok, Text okFunction, Text okArgument) {
    auto* box = MessageBoxUi::createWithOneBtn(title.c_str(), message.c_str(), ok.c_str());
    if (!box) return;
    // The function is set before the box is shown, so the button has its work by the time the
    // player can press it.
    box->SetLuaOKEvent(okFunction, okArgument);
    widgets::Windows::getInstance().showDialog(box);
}

// Both buttons get a function and an argument of their own. The eight texts have one type, so
// their order is all that tells them apart.
void ask(Text title, Text message, Text ok, Text cancel, Text okFunction, Text okArgument,
         Text cancelFunction, Text cancelArgument) {
    auto* box = MessageBoxUi::createWithTwoBtn(title.c_str(), message.c_str(), ok.c_str(), cancel.c_str());
    if (!box) return;
    box->SetLuaOKEvent(okFunction, okArgument);
    box->SetLuaCancelEvent(cancelFunction, cancelArgument);
    widgets::Windows::getInstance().showDialog(box);
}

void askWithCheck(Text title, Text message, Text ok, Text cancel, Text okFunction, Text okArgument,
                  Text cancelFunction, Text cancelArgument, Text checkCaption, int ticked,
                  Text checkFunction) {
    // The check box starts ticked for any number but 0.
    auto* box = MessageBoxUi::createWithTwoBtnWithCheck(title.c_str(), message.c_str(), ok.c_str(),
                                                        cancel.c_str(), ticked != 0, checkCaption);
    if (!box) return;
    box->SetLuaOKEvent(okFunction, okArgument);
    box->SetLuaCancelEvent(cancelFunction, cancelArgument);
    // The check box has a function but, unlike the buttons, no argument text to go with it.
    box->SetLuaCheckEvent(checkFunction);
    widgets::Windows::getInstance().showDialog(box);
}

// The number at the end of a name tells the kinds apart: 1 has one button, 2 has two, and 3 has
// two and a check box.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Wnd_MessageBoxCreate1", lua::native<tell>},
    {"Wnd_MessageBoxCreate2", lua::native<ask>},
    {"Wnd_MessageBoxCreate3", lua::native<askWithCheck>},
};

}  // namespace

void registerMessageBoxFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
}
