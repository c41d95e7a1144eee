// The parts of QX_SYS and QX_DATA.
#pragma once

void registerMessageFunctions();
void registerItemFunctions();
