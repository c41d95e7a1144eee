// QX_UI: windows and widgets. Each file of this folder offers those of one kind.
#include "bindings/ui/ui.h"
#include "bindings/functions.h"

void RegistLuaLumethUI() {
    registerTimerFunctions();
    registerWindowFunctions();
    registerItemSlotFunctions();
    registerEditBoxFunctions();
    registerListFunctions();
    registerTabFunctions();
    registerProgressBarFunctions();
    registerMessageBoxFunctions();
    registerBoardFunctions();
    registerChoiceFunctions();
    registerViewFunctions();
    registerMenuFunctions();
    registerSliderFunctions();
    registerTreeFunctions();
}
