// The parts of QX_UI.
#pragma once

void registerTimerFunctions();
void registerWindowFunctions();
void registerWindowFrameFunctions();
void registerPropertyFunctions();
void registerWidgetTouchFunctions();
void registerPictureFunctions();
void registerNumberFunctions();
void registerTextFunctions();
void registerButtonFunctions();
void registerAnimationFunctions();
void registerActionFunctions();
void registerSpotlightFunctions();
void registerItemSlotFunctions();
void registerEditBoxFunctions();
void registerListFunctions();
void registerTabFunctions();
void registerProgressBarFunctions();
void registerMessageBoxFunctions();
void registerBoardFunctions();
void registerChoiceFunctions();
void registerViewFunctions();
void registerMenuFunctions();
void registerSliderFunctions();
void registerTreeFunctions();
