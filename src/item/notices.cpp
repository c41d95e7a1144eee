#include "item/notices.h"

#include "base/text.h"
#include "config/string_mgr.h"
#include "lua/event_manage.h"

std::string item::textWith(int textId, const std::string& value) {
    std::string text = config::text(textId);
    replace_str(text, "**", value);
    return text;
}

std::string item::magnitudeText(int64_t amount) {
    return std::to_string(amount).substr(amount < 0 ? 1 : 0);
}

void item::tellForbidden(Forbidden action) {
    raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", "OtherString", "", static_cast<int>(action));
}
