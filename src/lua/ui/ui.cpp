// QX_UI: windows and widgets. Each file of this folder offers those of one kind.
#include "lua/ui/ui.h"
#include "lua/functions.h"

void RegistLuaLumethUI() {
    registerTimerFunctions();
    registerWindowFunctions();
    registerItemSlotFunctions();
}
