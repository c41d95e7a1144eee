#include "role/role_states.h"

#include "role/gather.h"
#include "role/npc.h"
#include "role/pick_pet.h"
#include "role/progress_bars.h"
