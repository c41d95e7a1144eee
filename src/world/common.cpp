/*
 * Gathers short steps over the game's managers: finding the role a message is about, turning the
 * view grey around a dead player, opening notice and revive windows, and passing on how a monster
 * dies. Apart from the last missing id in findSubject, it keeps no state of its own.
 */
#include "world/common.h"

#include <cinttypes>
#include <utility>

#include "engine/log.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "play/auto_action_mgr.h"
#include "role/creature_info.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/windows.h"

namespace world {

Role* findSubject(int64_t id, bool request) {
    static int64_t lastMissing = 0;
    Role* role = roles().findRole(id, request, true);
    // The exchange runs only on a miss, so misses of 7, 7, 9 and 7 log three lines, and a hit in
    // between doesn't start a new run.
    if (!role && std::exchange(lastMissing, id) != id)
        engine::log("Message about the unknown creature %" PRId64, id);
    return role;
}

Player* findPlayer(int64_t id) {
    Role* role = findSubject(id);
    return role && role->IsPlayer() ? static_cast<Player*>(role) : nullptr;
}

void raiseFaceAct(FaceAct act) {
    raiseLuaEvent(LuaEvent::UPDATE_FaceAct, "%s%i%i", "FaceActChace", static_cast<int>(act), 0);
}

void stopAutoFight() {
    AutoGameSetMgr::getInstance().SetAutoFight(false);
    AutoActionMgr::getInstance().SetAutoFightStart(false);
}

void showNoticeBox(const std::string& text) {
    widgets::Windows::getInstance().showDialog(MessageBoxUi::createWithOneBtn("提示", text.c_str(), "确定"));
}

void showWorldGrey(bool grey) {
    if (grey) {
        roles().SetDeadView();
    } else {
        roles().SetLifeView();
    }
    if (ZVTMXTiledMapFast* map = MapManager::getInstance().getCurMap()) map->SetZMPNodeGray(grey);
}

void greyForDeadPlayer(Role& role) {
    const LocalPlayer* player = localPlayer();
    if (!player || player->getAttribute(Attribute::dead) != 1) return;
    // A role that is in the dead view already is passed over, so its id isn't recorded again.
    if (!role.isVisible() || role.IsPlayerDeadView()) return;
    role.SetPlayerDeadView(true);
    roles().AddBackColourRoleID(role.getID());
}

void openReviveWindow(const std::string& killerName) {
    G_LoadLuaFileForce(reviveWindow, killerName, "", reviveWindow);
}

std::optional<int> findAreaType(const engine::Vec2& position) {
    // The first hit wins, so the answer is the smallest area only as long as GetAreaVector lists
    // smaller areas before the larger ones around them.
    for (const MapManager::MapArea& area : MapManager::getInstance().GetAreaVector()) {
        if (area.rect.contains(position)) return area.type;
    }
    return std::nullopt;
}

void restartCorpseTime(Role& monster) {
    monster.setWaitRemoveTick(roles().getCreatureInfo(monster.getTypeID()).deadbodytime);
}

void setDeathEffect(int64_t id, const std::string& effect, base::Fields& fields) {
    // Each read takes the next field, so the order of these lines is the format. The fields 10,
    // 20, 0, 1 give the offset (10, 20), scale 1, a hidden body and delay -1: a scale of 0 counts
    // as not given, while atEnd() tells a missing delay from a delay of 0.
    const engine::Vec2 offset = fields.point();
    const float scale = fields.fraction();
    const int hidesBody = fields.number();
    const float delay = fields.atEnd() ? -1 : fields.fraction();
    roles().SetMonsterDeadEffect(id, effect, offset, scale != 0 ? scale : 1, hidesBody, delay);
}

}  // namespace world
