// What the checks of "base/item_checks.h" ask about items and the player. Handed in at the start:
//     base::setItemKnowledge(&item::knowledge());
#pragma once

#include "base/item_checks.h"

namespace item {

const base::ItemKnowledge& knowledge();

}  // namespace item
