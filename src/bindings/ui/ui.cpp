// QX_UI: windows and widgets. Each file of this folder offers those of one kind.
#include "bindings/ui/ui.h"
#include "bindings/functions.h"

void RegistLuaLumethUI() {
    registerTimerFunctions();
    registerWindowFunctions();
    registerWindowFrameFunctions();
    registerPropertyFunctions();
    registerWidgetTouchFunctions();
    registerPictureFunctions();
    registerNumberFunctions();
    registerTextFunctions();
    registerButtonFunctions();
    registerAnimationFunctions();
    registerActionFunctions();
    registerSpotlightFunctions();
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
    registerSkillButtonFunctions();
    registerClippingFunctions();
    registerMapWidgetFunctions();
}
