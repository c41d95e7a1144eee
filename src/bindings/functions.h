// The native functions offered to scripts, registered on every way into the world. Scripts find them in the
// global tables QX_TOOL, QX_UI, QX_SYS and QX_DATA.
#pragma once

void RegisterLuaTools();      // QX_TOOL, and a few globals
void RegistLuaLumethUI();     // QX_UI: windows and widgets, in bindings/ui
void RegistLuaLumethLogic();  // QX_SYS: what the game does, in bindings/data
void RegistLuaData();         // QX_DATA: what the game knows, in bindings/data
