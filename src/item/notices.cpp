/*
 * Words notices about items and money and hands them on, as a box with one button in the running
 * scene or as an event for the Lua scripts.
 */
#include "item/notices.h"

#include "base/text.h"
#include "config/string_mgr.h"
#include "engine/main_loop.h"
#include "engine/scene.h"
#include "lua/event_manage.h"
#include "widgets/dialogs/message_box_ui.h"

std::string item::textWith(int textId, const std::string& value) {
    std::string text = config::text(textId);
    replace_str(text, "**", value);
    return text;
}

std::string item::magnitudeText(int64_t amount) {
    // Cutting off the minus as text also works for the lowest int64_t, which has no positive
    // counterpart.
    return std::to_string(amount).substr(amount < 0 ? 1 : 0);
}

void item::showErrorBox(const std::string& text) {
    if (engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene())
        scene->addChild(MessageBoxUi::createWithOneBtn("错误", text.c_str(), "确定"), SceneOrder::dialog);
}

void item::tellForbidden(Forbidden action) {
    raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", "OtherString", "", static_cast<int>(action));
}
