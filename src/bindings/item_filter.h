// The table with which a script says which items of the bag it wants, as a parameter of native functions:
//
//     {iNeedType = 1, iBind = "0", EquipPart = "1,3"}
//
// What is no table asks for every item.
#pragma once

#include "item/item_data_info.h"
#include "lua/native.h"

template <>
NeedItemData lua::read<NeedItemData>(lua_State* state, int index);
