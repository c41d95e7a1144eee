// The way to another place, map or map server.
#include "engine/main_loop.h"
#include "guild/guild_mgr.h"
#include "item/exchange_business_mgr.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "item/pick_item_act_layer.h"
#include "login/link_box.h"
#include "login/role_state.h"
#include "login/select_role.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "proto/world_message_defind.pb.h"
#include "render/effect_font_manager.h"
#include "resource/sound_mgr.h"
#include "role/pick_pet.h"
#include "role/role_states.h"
#include "skill/skill_anim_manager.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

namespace {

constexpr int newMapSound = 1;

// The layer may not exist, in which case there is nothing to clear. Used for moves and also when
// the server hands the role over to another one.
void forgetPickFlights() {
    if (PickItemActLayer* layer = PackageManager::getInstance().getPickItemLayer()) layer->ClearAllItemAct();
}

// Runs for each order that leads to a known map, before it is decided what kind of move it is.
// Auto fight only pauses for half a second here, so it survives a jump within the map; a real map
// change stops it in forgetMap.
void interruptWhatMoves() {
    forgetPickFlights();
    MapManager::getInstance().SetJoyInCD();
    if (AutoActionMgr& autoFight = AutoActionMgr::getInstance(); autoFight.isRuning())
        autoFight.SetSleep(0.5f);
    roles().StartTouchRunPosTime();
    EffectFontManager::getInstance().RetrieveAllShoot();
}

// Shared by both ways to a new place. The player carries the new map's id from here on, even
// though that map may be opened only later by gotoNewMapUpdate.
void movePlayer(LocalPlayer& player, const SIS_WORD_GotoNewMap& message) {
    player.SetMapID(message.dw_mapid());
    player.ResetRoleHeadBlood();
    login::takePlace(player, message);
    player.cancelCollision();
    MapManager::getInstance().setCross(message.b_crosspeople(), message.b_crossmonster());
}

void leavePlace(LocalPlayer& player) {
    player.FaBaoBack();
    player.switchMap();
    MapManager::getInstance().switchMap();
}

void bringPetAlong(const LocalPlayer& player) {
    LocalPickPet* pet = workingPet();
    if (!pet) return;
    pet->ResetCommand();
    // The pet's own will is off while its owner moves. goOnThisServer turns it on again after a
    // move on the same map, openNextMap once the new map is open.
    pet->SetRunAI(false);
    pet->playStandAni();
    pet->setPosition(player.getPosition());
    pet->setDirection(player.getDirection());
}

// After a jump within the map.
void keepNearTargets(const PlaceReport& place) {
    // The selected role and the found-out role are checked separately, but losing either one also
    // resets the saved selection. RelinkSelectedRole runs in each case.
    if (place.findFarRole(roles().getSelectRole())) {
        roles().setSelectedRole(0);
        roles().SaveSelectedRole(0);
    }
    if (place.findFarRole(roles().getFindOutRole())) {
        roles().setFindOutRole(0);
        roles().SaveSelectedRole(0);
    }
    roles().RelinkSelectedRole();
}

void askForCities(uint32_t mapId) {
    // Only maps for which GuildMgr has attack information cause a question to the server.
    if (GuildMgr& guild = GuildMgr::getInstance(); guild.GetAttackMapInfo(mapId))
        guild.GetCityListFromServer(mapId);
}

}  // namespace

// The first order on a new connection lets the role in again. Those behind it are moves like any other, also
// before its state has come.
void World::onGotoNextMap(const SIS_WORD_GotoNewMap& message) {
    if (!localPlayer()) return;
    const LinkState link = ClientState::getInstance().getLinkState();
    const bool comesBack = link != LinkState::mapServer && link != LinkState::relinkEntered;
    // This stands before all changes, so an order to an unknown map leaves the player, the pet and
    // auto fight as they were.
    if (!login::isKnownMap(message.dw_mapid())) {
        if (comesBack) c_tcp_client::getSingleton()->heartTimeout();  // nothing else would ever follow
        return;
    }
    interruptWhatMoves();
    if (comesBack) {
        enterAgain(message);
    } else {
        goOnThisServer(message);
    }
}

// The server takes the role to be where its last order has led. Once a change has begun that is the next map,
// and what has come since belongs there.
bool World::isOnMap(uint32_t mapId) const {
    // If the role stands on map 3 and a change to map 5 has begun, a further order for 5 is a move
    // within the map, and an order for 3 starts a new change.
    if (ClientState::getInstance().m_bMapChanging) return m_visit.nextMapId == mapId;
    const MapManager& map = MapManager::getInstance();
    return map.getMapId() == mapId || map.getRequestedMapId() == mapId;
}

void World::goOnThisServer(const SIS_WORD_GotoNewMap& message) {
    LocalPlayer& player = *localPlayer();
    player.SetLuaGotoPoint(false, 0, 0);
    movePlayer(player, message);
    player.SetPriFootPos(player.getMapTitlePoint());
    leavePlace(player);
    bringPetAlong(player);

    const uint32_t subMap = message.dw_submapid();
    if (isOnMap(message.dw_mapid())) {
        player.inNewMap();
        player.SendStand();
        if (LocalPickPet* pet = workingPet()) pet->SetRunAI(true);
        // A sub-map of 0 means no change of sub-map. With the player on sub-map 2, an order with 0
        // or 2 is a plain jump that keeps the near targets, while 3 forgets all creatures.
        if (subMap != 0 && subMap != player.GetSubMapID()) {
            SetTouchRunPos(-1, -1);
            player.SetSubMapID(subMap);
            forgetCreatures();
        } else {
            GroundItemManager::getInstance().updateLand(player.getMapTitlePoint(), false);
            keepNearTargets(m_visit.place);
        }
    } else {
        player.SetSubMapID(subMap);
        startMapChange(message.dw_mapid());
        // nextMapId is set by startMapChange, so this has to come after it.
        askForCities(m_visit.nextMapId);
    }
    raiseFaceAct(FaceAct::changedPlace);
}

// On a new connection. The role's state, which is asked for here, ends the way back.
void World::enterAgain(const SIS_WORD_GotoNewMap& message) {
    // onRoleInitStateAtt accepts the role's state only in relinkEntered, and then moves on to
    // mapServer. Further orders that arrive before that go through goOnThisServer.
    ClientState::getInstance().setLinkState(LinkState::relinkEntered);
    if (engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene()) {
        scene->removeChildByName(widgets::relinkBoxName);
        scene->removeChildByName(widgets::linkBoxName);
    }
    stopAutoFight();
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_AUTOFIGHTBTN, "%s%i%i", "0", 0, 0);

    LocalPlayer& player = *localPlayer();
    movePlayer(player, message);
    player.SetSubMapID(message.dw_submapid());
    player.resetMove();
    if (isOnMap(message.dw_mapid())) {
        MapManager::getInstance().UnLockMapUpdate();
        player.SetPriFootPos(player.getMapTitlePoint());
    } else {
        CloseAllNpcLayer();
        leavePlace(player);
        startMapChange(message.dw_mapid());
    }
    askForCities(m_visit.nextMapId);
    GetRoleCustomVar()->clear();
    SendRoleInitState(0);
    login::takePlace(player, message);  // leaving the old place may have ended a step there
}

// Only notes the target and clears what belongs to the old map; the new one is opened by
// gotoNewMapUpdate. If a change is already under way, the new id replaces the old one and the
// steps begin again at openMap.
void World::startMapChange(uint32_t mapId) {
    MapManager& map = MapManager::getInstance();
    map.LockMapUpdate();
    map.LeaveOldMap();
    roles().m_bForceShowOther = map.forceShowOther(mapId);
    ClientState::getInstance().m_bMapChanging = true;
    m_visit.nextMapId = mapId;
    m_visit.mapStep = MapStep::openMap;
    forgetMap();
}

void World::gotoNewMapUpdate(float) {
    // A reference, so the last step below ends the change by writing through it into ClientState.
    bool& isChanging = ClientState::getInstance().m_bMapChanging;
    if (!isChanging || !localPlayer()) return;
    // Each call does one step and returns, so the change is spread over four updates. Without a
    // local player the step waits where it is.
    switch (m_visit.mapStep) {
        case MapStep::openMap:
            openNextMap();
            m_visit.mapStep = MapStep::showGroundItems;
            break;
        case MapStep::showGroundItems:
            CSoundMgr::getHinstance().playSoundEffect(newMapSound);
            GroundItemManager::getInstance().init();
            GroundItemManager::getInstance().switchMap();
            MapManager::getInstance().inNewMap();
            m_visit.mapStep = MapStep::showOwnBuffs;
            break;
        case MapStep::showOwnBuffs:
            localPlayer()->updateEffectBuffer();
            m_visit.mapStep = MapStep::showCreatures;
            break;
        case MapStep::showCreatures:
            // Cleared before the creatures are added. From now on isOnMap asks MapManager again
            // instead of nextMapId.
            isChanging = false;
            roles().addNewMapRole();
            break;
    }
}

void World::openNextMap() {
    MapManager& map = MapManager::getInstance();
    SkillAnimManager::getInstance().clearAll();
    map.changeMap(m_visit.nextMapId);
    // The ground items are set up again by init in the next step, when the new map is open.
    GroundItemManager::getInstance().destroy();
    map.closeMap(false);
    map.openMap();
    CreateWhiteData();
    m_visit.regionsPending = true;

    LocalPlayer& player = *localPlayer();
    player.addToMap();
    player.UpdateShowTitle();
    raiseFaceAct(FaceAct::changedPlace);
    if (LocalPickPet* pet = workingPet()) {
        pet->addToMap();
        pet->SetRunAI(true);
    }
    roles().RaplayTitle();
    // While cross-mapping, the player keeps the state it is in instead of being put to a stand.
    if (!map.isCrossMapping()) player.enterState<LocalPlayerStateStand>();
}

// It goes on like the way back after a lost connection, from the map server on.
void World::onChangeServerToNewMap(const w2m_change_map_ret& message) {
    forgetPickFlights();
    forgetConnection();
    // A partner id other than 0 means that a trade is open. It can't go on from another server, so
    // the scripts are told that it is cancelled.
    if (ExchangeBusinessMgr::getInstance().getPartnerId() != 0)
        raiseLuaEvent(LuaEvent::Exchange_MsgEvent, "%s%i%i", "RecvCancel", 0, 0);
    // The login has to be stored before the connection is started, because it is what gets sent as
    // soon as the connection stands.
    ClientState::getInstance().SetLoginMapServerInfo(SelectRole::getInstance().makeMapServerLogin(
        message.role_id(), SelectRole::MapLogin::fromOtherServer));
    // This sets relinkMapServer, a state in which onGotoNextMap takes the next order as a return
    // and hands it to enterAgain.
    connectToMapServer(message.svr_ip(), message.svr_port());
}
