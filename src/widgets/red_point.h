// The red dots on the buttons of the main screen, which say that something waits there.
#pragma once

#include "lua/event_manage.h"

// The scripts know them by these numbers.
enum class RedPoint {
    guildInvitation = 2,
    trade = 3,
    team = 6,
    friendRequest = 8,
    mail = 9,
    privateTalk = 10,
    alliance = 11,
};

inline void showRedPoint(RedPoint point, bool shown) {
    raiseLuaEvent(LuaEvent::UPDATE_RED_POINT_TIP, "%i%i", static_cast<int>(point), shown ? 1 : 0);
}
