/*
 * Carries out what widgets ask for by passing it on to the managers of items, roles, maps, teams
 * and chat. Nothing is kept here between calls: the state lies in those managers, in the local
 * player and in the nodes handed in. Questions about the player or a role get zeros when there is
 * none, and orders to walk are then dropped. An item read from its code travels as a shared
 * LinkedItem, from which slots and descriptions are filled later.
 */
#include "play/widget_answers.h"

#include "config/tables.h"
#include "item/ground_item.h"
#include "item/ground_item_manager.h"
#include "item/mall_mgr.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"
#include "social/team_mgr.h"
#include "widgets/dialogs/tips.h"

// Items.

widgets::LinkedItem WidgetAnswers::readItem(const std::string& code) {
    PackageManager& items = PackageManager::getInstance();
    auto item = std::make_shared<ItemDataInfo>();
    // Comes first because it fills in the serial and the type that the lines below read.
    items.StringToEquip(code, item.get());
    items.AddOtherCtrlGoodsData(item->m_n64Serial, item.get());
    return {item, item->m_dwTypeId, items.getItemTypeData(item->m_dwTypeId).Name};
}

engine::Node* WidgetAnswers::createSlot(const widgets::LinkedItem& item) {
    QXItemNode* slot = QXItemNode::create();
    slot->RegisterHandle();
    slot->initWithItem(item.data.get());
    slot->setInsideRichText(true);
    return slot;
}

// The window with the description finds the item through a slot, so the link gets a hidden one.
void WidgetAnswers::describeItem(const widgets::LinkedItem& item, engine::Node& link) {
    constexpr const char* name = "describedItem";
    // Found by its name, the slot of an earlier call is filled anew, so repeated taps don't pile
    // up slots in the link.
    auto* slot = dynamic_cast<QXItemNode*>(link.getChildByName(name));
    if (!slot) {
        slot = QXItemNode::create();
        slot->setVisible(false);
        slot->RegisterHandle();
        link.addChild(slot, 1, name);
    }
    slot->initWithItem(item.data.get());
    slot->DoSingleClickOpt();
}

// Creatures.

int64_t WidgetAnswers::getAttribute(int id) {
    return localPlayer() ? localPlayer()->getAttribute(id) : 0;
}

std::pair<int64_t, int64_t> WidgetAnswers::getExperience() {
    // Both numbers are 0 then, so a caller that divides by the second one has to test it.
    if (!localPlayer()) return {};
    return {localPlayer()->getCurLevelExp(), localPlayer()->getMaxLevelExp()};
}

int WidgetAnswers::getBodyFrame(int64_t roleId) {
    Role* role = RoleManager::getInstance().findRoleOny(roleId);
    // A role that is missing, hidden or dead gives 0, just like one whose frame is 0.
    return role && role->isVisible() && !role->isDead() ? role->getBodyFrame() : 0;
}

// Links.

std::string WidgetAnswers::getMapName(int mapId) {
    return MapManager::getInstance().getMapName(mapId);
}

widgets::LinkedNpc WidgetAnswers::findNpc(uint32_t typeId) {
    const auto& npc = RoleManager::getInstance().getCreatureInfo(typeId);
    return {npc.CreatureName, npc.mapname, {static_cast<float>(npc.xpos), static_cast<float>(npc.ypos)}};
}

void WidgetAnswers::goToPlace(int mapId, const engine::Vec2& place) {
    if (!localPlayer()) return;
    MapManager& maps = MapManager::getInstance();
    if (static_cast<int>(maps.getMapId()) != mapId) {
        // No way is looked for across maps: the player stays and is told to go to the other map
        // first.
        return showTip("请移动到" + getMapName(mapId) + "再进行寻路");
    }
    // Players count rows from the bottom of the map, cells from its top.
    ZVMapPoint cell(static_cast<int>(place.x), static_cast<int>(place.y));
    const auto* size = maps.GetMapBoxSize(maps.getMapCopyName(maps.getMapId()));
    // On a map 100 rows high, row 0 becomes 99 and row 99 becomes 0. If the size isn't found, the
    // row stays as it came.
    if (size) cell.y = size->SceneHeight - 1 - cell.y;
    localPlayer()->runToPoint(maps.getMapForTitle(cell));
}

void WidgetAnswers::goToNpc(int typeId, int taskId) {
    if (localPlayer()) localPlayer()->GotoNPCForID("", typeId, taskId);
}

void WidgetAnswers::joinTeam(int64_t leaderId) {
    TeamMgr& team = TeamMgr::getInstance();
    // An id of 0 means no team. With any other, no request is made and the script is told instead.
    if (team.getTeamId() != 0) {
        raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%i", "YouHadTeam", "", 0);
    } else {
        team.ApplyJoinTeam(leaderId);
    }
}

// Buttons.

void WidgetAnswers::useBagItem(int64_t serial) {
    PackageManager::getInstance().P_BagUseItem(serial);
}

void WidgetAnswers::useBagItemOfType(int typeId, uint32_t otherTypeId) {
    PackageManager::getInstance().useBagItemWithType(typeId, otherTypeId);
}

void WidgetAnswers::dropBagItem(int64_t serial) {
    PackageManager::getInstance().putDownBagItem(serial);
}

void WidgetAnswers::buyMallProduct() {
    MallMgr::getInstance().BuyProduct();
}

// During automatic fighting the button switches its picking up on and off.
void WidgetAnswers::pickUpItems() {
    GroundItemManager& ground = GroundItemManager::getInstance();
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    ground.ClearAllPickItemTag();
    // Switching off needs no item nearby, so it is settled before the search. Switching on happens
    // further down, and only if there is something to pick up.
    if (settings.GetAutoFight() && settings.GetOpenAutoFightPickItem()) {
        settings.SetOpenAutoFightPickItem(false);
        settings.SetRefuseAutoCommand(RefuseAuto::none);
        return;
    }
    LocalPlayer* player = localPlayer();
    const GroundItem* item = player ? ground.GetFirstPickItem(player->getMapTitlePoint(), true) : nullptr;
    // Without a player the item is null too, so the player can be used below. With nothing found,
    // the settings stay as they are.
    if (!item) return;
    if (settings.GetAutoFight()) {
        settings.SetRefuseAutoCommand(RefuseAuto::pickUp);
        settings.SetOpenAutoFightPickItem(true);
    }
    player->runPathTo(item->getPosition());
}

// Tips.

void WidgetAnswers::showTipInChat(const std::string& text) {
    ChatMgr::getInstance().addTipLine(text);
}

// Windows.

void WidgetAnswers::onWindowDeleted(QXLayer* window) {
    ChatMgr::getInstance().DelWndRecordFrame(window);
}
