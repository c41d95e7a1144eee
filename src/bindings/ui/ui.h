// The parts of QX_UI.
#pragma once

void registerTimerFunctions();
void registerWindowFunctions();
void registerItemSlotFunctions();
