// The operations of MapManager that concern the player's input: taps, the road flag, the finger, the
// joystick.
#include "base/fields.h"
#include "base/text.h"
#include "config/miscellaneous.h"
#include "config/tables.h"
#include "map/map_animations.h"
#include "map/map_manager.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "net/client_state.h"
#include "play/c_touch_finger.h"
#include "play/joystick.h"
#include "play/map_input.h"
#include "play/map_touch_handle.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/scene_order.h"
#include "widgets/touch_finger.h"
#include "widgets/windows.h"

using engine::Vec2;

namespace {

// They last from one map to the next. All but the taps are made when the first map opens.
struct MapInput {
    engine::Ref<MapTouchHandle> taps = MapTouchHandle::create();
    engine::Ref<CTouchFinger> finger;
    engine::Ref<Joystick> joystick;
    engine::Ref<QXAnimNode> roadFlag;
    std::function<std::string()> joystickPictures;
};

// Made at the first call and never deleted, so no destructor releases these nodes while the
// program shuts down.
MapInput& input() {
    static auto* instance = new MapInput;
    return *instance;
}

constexpr int64_t roadFlagPicture = 6104800000;

void addJoystick(engine::Scene& scene) {
    scene.addChild(input().joystick, SceneOrder::joystick);
    const std::vector<std::string> ids =
        base::split(input().joystickPictures ? input().joystickPictures() : "", ",");
    // The ids are used by position, so a list of any other length is dropped whole and the
    // joystick keeps the pictures it has.
    if (ids.size() == 6) input().joystick->SetJoyPic(ids[0], ids[1], ids[2], ids[3], ids[4], ids[5]);
}

// A row of values between "|", each with a remark after a "#".
void readMovementSettings() {
    constexpr int movementRow = 40;
    // Counted from 0: the third and the sixth value of the row.
    constexpr size_t waitField = 2, serverCheckField = 5;
    const std::vector<std::string> fields = base::split(config::miscellaneous(movementRow), "|");
    if (fields.size() > waitField && !fields[waitField].empty()) {
        // The table holds milliseconds: a field that starts with 500 before its remark gives 0.5
        // seconds. A missing or empty field leaves the earlier wait in force.
        const float seconds = base::Fields(fields[waitField], "#").fraction() / 1000;
        input().joystick->SetWait(seconds);
        RoleManager::getInstance().SetWaitTouchRunPosTime(seconds);
    }
    if (fields.size() > serverCheckField && !fields[serverCheckField].empty())
        ClientState::getInstance().m_bServerCheck = base::Fields(fields[serverCheckField], "#").number() == 1;
}

}  // namespace

void interruptAutoFight(int code) {
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    settings.SetOpenAutoFightPickItem(false);
    // Picking up stops in any case, but the code is set only while automatic fighting is on, as
    // otherwise there is nothing to hold back.
    if (settings.GetAutoFight()) settings.SetRefuseAutoCommand(code);
}

void setJoystickPictures(std::function<std::string()> pictures) {
    input().joystickPictures = std::move(pictures);
}

// Starting and stopping.

void MapManager::initInput() {
    // A handler that is still entered stays, because it is receiving touches; one that has left is
    // replaced by a fresh one.
    if (!input().taps->isEntered()) input().taps = MapTouchHandle::create();
}

void MapManager::openInput() {
    MapInput& hands = input();
    // The finger stands for all three nodes: they are made together, so testing one is enough here
    // and in closeInput.
    if (!hands.finger) {
        hands.finger = CTouchFinger::create();
        hands.joystick = Joystick::create();
        hands.roadFlag = QXAnimNode::create();
        widgets::setTouchFinger([](bool show) { input().finger->ShowTouchEffect(show); });
    }
    engine::Scene& scene = *widgets::Windows::getInstance().getWorldScene();
    // A new world scene takes over the finger and the joystick. The references in MapInput keep
    // them alive between the removal and the new parent.
    if (hands.finger->getParent() != &scene) {
        hands.finger->removeFromParent();
        hands.joystick->removeFromParent();
        scene.addChild(hands.finger, SceneOrder::finger);
        addJoystick(scene);
    }
    hands.finger->Active();
    hands.joystick->Active();
    // Needs the joystick, so it can't come before the nodes are made. It runs at each opening and
    // replaces a wait set earlier by SetJoyStickWait if the table has one.
    readMovementSettings();
    // The tap handler isn't added to the scene, so it is entered by hand. The check here and the
    // one in closeInput keep onEnter and onExit paired when either is called twice.
    if (!hands.taps->isEntered()) hands.taps->onEnter();
}

void MapManager::closeInput() {
    MapInput& hands = input();
    if (hands.taps->isEntered()) hands.taps->onExit();
    // The taps exist from the start, but before the first map opens there are no other nodes to
    // stop.
    if (!hands.finger) return;
    hands.finger->Inactive();
    // The flag hangs on the map, not on the scene. Taking it off lets showRoadFlag attach it to
    // the next map.
    hands.roadFlag->removeFromParent();
    hands.joystick->Inactive();
}

// Taps.

void MapManager::switchMap() {
    input().taps->switchMap();
}

void MapManager::SetTouchNPCDistance(int cells) {
    input().taps->setTalkDistance(cells);
}

void MapManager::TouchLuaNPC(const std::string& keyName) {
    if (keyName.empty()) return;
    const Role* npc = RoleManager::getInstance().FindOutRoleByKeyName(keyName);
    // canTalkTo also makes sure that there is a local player, whom talkTo uses without asking. The
    // pause between two talks applies to taps only, not to this call.
    if (npc && input().taps->canTalkTo(*npc)) MapTouchHandle::talkTo(*npc);
}

void MapManager::showRoadFlag(const Vec2& position) {
    constexpr int aboveGround = 10000;
    QXAnimNode* flag = input().roadFlag;
    if (!flag || !m_map) return;
    if (!flag->getParent()) m_map->addChild(flag, aboveGround);
    flag->setPosition(position);
    // If the picture isn't among the listed animations, it is loaded by its number instead.
    if (!playListedAnimation(*flag, roadFlagPicture)) flag->loadPIRAnim(std::to_string(roadFlagPicture));
    flag->setVisible(true);
}

void MapManager::hideRoadFlag() {
    if (!input().roadFlag) return;
    input().roadFlag->setVisible(false);
    input().roadFlag->Stop();
}

// The finger.

void MapManager::ShowFingerTouchEffect(bool show) {
    // Takes the way through widgets, which calls the function that openInput handed over.
    widgets::showTouchFinger(show);
}

void MapManager::SetFingerNodePic(const std::string& picture, float scaleX, float scaleY) {
    if (input().finger) input().finger->SetTouchNodePic(picture, scaleX, scaleY);
}

void MapManager::MoveFingerNode(const Vec2& inWindow) {
    if (input().finger) input().finger->MoveTouchNode(inWindow);
}

void MapManager::HideFingerNode() {
    if (input().finger) input().finger->HideTouchNode();
}

Vec2 MapManager::getLastTouchPoint() const {
    return input().finger ? input().finger->getLastTouchPoint() : Vec2();
}

// The joystick.

void MapManager::UpdateJoyStickSet() {
    // Before the first map opens there is no joystick. This call and the ones below then do
    // nothing, and a value passed that early isn't kept for later.
    if (input().joystick) input().joystick->UpdateSetState();
}

void MapManager::CloseJoyStick() {
    if (input().joystick) input().joystick->CloseTouch();
}

void MapManager::SetJoyStickCenterPos(const Vec2& inWindow) {
    if (input().joystick) input().joystick->SetCenterPos(inWindow);
}

void MapManager::SetJoyStickMaxMoveDistance(int distance) {
    if (input().joystick) input().joystick->SetMaxMoveDistance(distance);
}

void MapManager::SetJoyStickZorder(int order) {
    if (input().joystick) input().joystick->setOrder(order);
}

void MapManager::SetJoyStickWait(float seconds) {
    if (input().joystick) input().joystick->SetWait(seconds);
}

void MapManager::SetJoyInCD() {
    if (input().joystick) input().joystick->MoveInCD();
}

void MapManager::SetJoyCheatSleep(bool frozen) {
    if (input().joystick) input().joystick->SetCheatSleep(frozen);
}

bool MapManager::GetJoyCheatSleep() const {
    return input().joystick && input().joystick->GetCheatSleep();
}

bool MapManager::isJoystickActive() const {
    return input().joystick && input().joystick->isActive();
}

bool MapManager::isJoystickUseLast() const {
    // Unlike isJoystickActive, this stays true after the thumb is lifted, so a tap that ends later
    // can still tell that the player was steering.
    return input().joystick && input().joystick->isUseLast();
}

int MapManager::getJoystickTouchFrame() const {
    // -1 stands for a joystick that isn't in use as well as for none at all, so 0 already means a
    // moving thumb.
    return input().joystick ? input().joystick->getTouchFrame() : -1;
}
