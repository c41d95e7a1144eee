/*
 * Receives two kinds of message from the server and turns them into texts, Lua events and visual
 * changes. Init subscribes both: error texts go to on_common_error_string, notifications to
 * on_Ohter_LuaNotify, which picks a handler by the key. The handlers read their parameters through
 * base::Fields one after another, so the order of the reads is the format and can't be changed on
 * this side alone. Roles are named by id and may be out of view, which the handlers must allow
 * for.
 */
#include "world/extern_mgr.h"

#include "base/fields.h"
#include "config/animations.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "proto/Game_Other.pb.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "world/common.h"
#include "world/server_notices.h"

using namespace world;

ExternMgr& ExternMgr::getInstance() {
    static auto* instance = new ExternMgr;
    return *instance;
}

void ExternMgr::Init() {
    m_handlers.start(this, {{ID_COMMAND_Other_error_string, &ExternMgr::on_common_error_string},
                            {ID_COMMAND_Other_C_LuaNotify, &ExternMgr::on_Ohter_LuaNotify}});
    initData();
}

// The handlers stop first, so no message can arrive after the reset. The item's type is stored in
// PackageManager, not here.
void ExternMgr::Destroy() {
    m_handlers.stop();
    initData();
}

void ExternMgr::SetBuyUseItemID(int typeId) {
    PackageManager::getInstance().SetBuyUseItemID(typeId);
}

int ExternMgr::GetBuyUseItemID() const {
    return PackageManager::getInstance().GetBuyUseItemID();
}

void ExternMgr::on_common_error_string(const SIS_Other_error_string& message) {
    Notice notice{.text = message.str_info(), .queue = 2, .speed = 1};
    notice.readTail();
    // Tested after readTail, so that it judges the text as it would be shown.
    if (notice.text.empty()) return;
    const auto place = static_cast<NoticePlace>(message.show_pos());
    if (place == NoticePlace::scripts)
        return raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", "other", notice.text, 0);
    notice.show(place);
}

// Keys must match exactly; an unknown one is ignored without a word.
void ExternMgr::on_Ohter_LuaNotify(const SI_Other_LuaNotify& message) {
    const std::string &key = message.key(), &parameters = message.str_parameter();
    if (key == "change_footprint") return DoFootMsg(parameters);
    if (key == "talvo_color_change") return DoEquipMsg(parameters);
    if (key == "deathbody_explode") return DoMonsterDeadMsg(parameters);
    if (key == "thunder_effect") return DoLightingMsg(parameters);
    if (key == "add_map_effect") return DoMapEffectMsg(parameters, true);
    if (key == "del_map_effect") return DoMapEffectMsg(parameters, false);
    if (key == "add_player_effect") return DoPlayerEffectAdd(parameters);
    if (key == "del_player_effect") return DoPlayerEffectDel(parameters);
}

void ExternMgr::DoFootMsg(const std::string& parameters) {
    base::Fields fields(parameters, "#");
    Player* player = findPlayer(fields.longNumber());
    if (!player) return;
    player->SetFootPrintLevel(fields.number());
    player->InitFootNode();
}

// The scripts count the parts as they are worn, not as they are shown.
void ExternMgr::DoEquipMsg(const std::string& parameters) {
    enum Worn { weapon = 0, clothes = 2 };
    base::Fields fields(parameters, "#");
    Player* player = fields.count() >= 3 ? findPlayer(fields.longNumber()) : nullptr;
    // The player's own hue isn't changed from here, and parts other than 0 and 2 are ignored.
    if (!player || player == localPlayer()) return;
    // Declarations run from left to right, so the part is read before the hue. As arguments of one
    // call the two reads would have no fixed order.
    const int part = fields.number(), hue = fields.number();
    if (part == weapon) player->setDisplayHue(DISPLAY_WEAPON, hue, true);
    if (part == clothes) player->setDisplayHue(DISPLAY_BODY, hue, true);
}

void ExternMgr::DoMonsterDeadMsg(const std::string& parameters) {
    base::Fields fields(parameters, "#");
    const int64_t id = fields.longNumber();
    const std::string effect = fields.text();
    // The fields are handed over already moved past id and effect, so setDeathEffect goes on with
    // x.
    setDeathEffect(id, effect, fields);
}

void ExternMgr::DoLightingMsg(const std::string& parameters) {
    constexpr int lightningSkill = 1011501, usualLength = 8;
    base::Fields fields(parameters, "#");
    Role* from = findSubject(fields.longNumber());
    Role* to = findSubject(fields.longNumber());
    if (!from || !to) return;
    const std::string effect = fields.text();
    // The length may be left out: "5#9#bolt" gives 8 cells, "5#9#bolt#4" gives 4.
    const int length = fields.atEnd() ? usualLength : fields.number();
    CEffectManager::getInstance().createEffect(lightningSkill)->playLightingEffect(from, to, effect, length);
}

void ExternMgr::DoMapEffectMsg(const std::string& parameters, bool add) {
    MapManager& map = MapManager::getInstance();
    base::Fields fields(parameters, "#");
    // The count is tested first, and the comparison itself takes the map's id from the fields. To
    // add "3#700#10#12#5000#0" on map 3 shows animation 700 at cell 10, 12 for 5000 milliseconds
    // to everyone.
    if (fields.count() < (add ? 6u : 4u) || fields.longNumber() != map.getMapId()) return;
    const int64_t animation = fields.longNumber();
    const int x = fields.number(), y = fields.number();
    if (!add) return map.DelMapEffect(animation, {x, y});

    const int milliseconds = fields.number();
    const int64_t onlyFor = fields.longNumber();
    // A role of 0 or less means everyone. While there is no local player to compare with, the
    // effect is added as well.
    if (onlyFor <= 0 || !localPlayer() || isOwnRole(onlyFor))
        map.AddMapEffect(animation, {x, y}, milliseconds);
}

// It is also kept, for a role that is out of view now or will be.
void ExternMgr::DoPlayerEffectAdd(const std::string& parameters) {
    base::Fields fields(parameters, "#");
    const int64_t id = fields.longNumber(), effect = fields.longNumber();
    const bool isPrivate = fields.number() == 1;
    // Another role's private effect is neither played nor kept.
    if (isPrivate && localPlayer() && !isOwnRole(id)) return;
    const engine::Vec2 offset = fields.point();
    const int loops = fields.number();
    if (Role* role = roles().findRole(id)) role->PlayRoleSelfEffect(effect, offset, loops);
    const AniTimeData* animation = config::findAnimation(effect);
    // The length kept is time by Count, such as 100 * 8 = 800, or 1 when the table doesn't know
    // the animation.
    roles().AddRoleEffectData(id, effect, offset, loops, animation ? animation->time * animation->Count : 1);
}

void ExternMgr::DoPlayerEffectDel(const std::string& parameters) {
    base::Fields fields(parameters, "#");
    const int64_t id = fields.longNumber(), effect = fields.longNumber();
    if (Role* role = roles().findRole(id)) role->StopRoleSelfEffect(effect);
    // The kept entry has to go too, even if the role isn't in view, or the effect could come back
    // with the role.
    roles().DelRoleEffectData(id, effect);
}
