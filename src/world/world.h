// The game as long as a role is in it: opens and closes it, drives what has no frame of its own, and plays
// out the server's messages about the map and its creatures. Each group of operations has a source of its
// own.
//
// Folders below this one reach the services at their homes, which the forwarders in world_services.cpp name.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene.h"
#include "map/map_point.h"
#include "net/messages.h"
#include "world/losses.h"
#include "world/place_report.h"
#include "world/rate_check.h"
#include "world/server_notices.h"

class Role;
class st_RemoteCreatureData;
class st_RemoteRoleData;
struct stCustomVar;
struct tagActiveData;

class World {
public:
    static World& getInstance();

    // Starting and stopping (world.cpp). The world opens when the role's first state has come, and closes
    // once the game has left it.
    void open();
    void close(bool withoutPlayer = false);
    bool isOpen() const { return m_handlers.isStarted(); }
    engine::Scene* getScene();      // made on first use
    bool IsInitLuaLayerOK() const;  // the windows of the scripts can be used
    void SendRoleInitState(int block);
    void returnToSelectRole();  // within a second
    void applicationDidEnterBackground() { getScene()->setVisible(false); }
    void applicationWillEnterForeground() { getScene()->setVisible(true); }

    // Coming back after a lost connection, or to another server, which sends everything again. The first is
    // for the end of the old connection (world_forgetting.cpp), the others for the beginning of the new one.
    void forgetConnection();
    void InitData();
    void RelinkDeleteAllData();

    // Every frame (world_update.cpp); during a change of maps its next step instead (world_map_change.cpp).
    void update(float seconds);
    void gotoNewMapUpdate(float seconds);

    // Windows over the game, found by name. A new one lies above the others and replaces those of its name.
    void AddOtherPopLayer(engine::Node* layer, const std::string& name);
    bool DoDeleteLayer(const std::string& name);
    engine::Node* GetChildLayer(const std::string& name) const;
    const std::vector<std::string>& GetAllUILayer() const;
    int GetTopstZOrder() const;
    void CloseAllNpcLayer(bool = false);  // all but those of the main interface
    void SetLeaveNPCDistance(int cells) { m_visit.place.setLeaveNpcDistance(cells); }
    void ShowVersion(bool shown);
    void ShowNewEquip(int64_t serial);
    void UpdateNewEquip();
    void CloseNewEquip();
    void ShowSellUI();
    void ShowSellPlayerUI(int64_t roleId);
    void startRideProgress(bool shown);
    void StopUseItemProgress();

    // The notice boards.
    void BindVerticalZoetrope(engine::Node* board);
    void BindWaitVerticalBoardUI(engine::Node* board);
    void BindIECBoardUI(engine::Node* board);
    void BindHorizontalZoetrope(engine::Node* board);
    void BindHoriFlashZoetrope(engine::Node* board);
    void PlayVerticalMsg(const std::string& text);
    void PlayWaitVerticalMsg(const std::string& text);
    void AddIECBoardInfo(const std::string& text);
    void PlayBoardMsg(const std::string& text, int queue, int count, float speed, bool append);
    void PlayFlashMsg(const std::string& text, int queue, int count, float speed, bool append);

    // What the interface shows of the player. Previews of equipment start again together.
    void UpdateHpMpExp(float = 0);
    void UpdatePlayerPower(float = 0);
    bool IsCyclePlayLevelUp() const;
    void SetCyclePlayLevelUp(bool cycles);
    void AddUpdateEquipViewTime();
    void AddUpdateLuaEquipViewTime();

    // The flight of a picked item to the bag.
    void AddPickItemActData(int64_t id, int typeId, const engine::Vec2& position, int64_t amount);
    void UpdatePickItemBagPos();
    void DeletePickItemActData(int64_t id);
    void PlayPickItemActData(int64_t id);

    // The map, and the run to a touched place on it.
    bool isInSafeArea(int type) const;
    void CreateWhiteData();
    std::optional<ZVMapPoint> GetRandPos(int region) const;
    void SetTouchRunPos(int x, int y);
    void SetWaitTouchRunPosTime(float seconds);
    void StartTouchRunPosTime();
    void DoTest(int);  // darkens the map, or lights it again

    // The player and the others.
    void onManualAttackBtnPressed(int skill);
    void slotReviveOk(int type);
    void changeRoleName(const std::string& name);
    int getCurBattleMode() const;
    bool isPlayer(int64_t id) const;
    void getCreatureNameByID(uint32_t typeId, std::string& name) const;
    void CreateOtherPickPet(int64_t ownerId, uint32_t petType, int64_t speed, const std::string& petName,
                            bool = false);

    // The day's activities, and experience gained while away. No server of today sends these.
    void onInitActiveInfo(const tagActiveData& activities);
    void onGetLeaveExp(int amount);
    void onGetLeaveExpInfo(int amount, int kind);
    void onPickupLeaveExp(int amount, int result);

    // What the server says about the role, for the scripts.
    std::map<std::string, stCustomVar>* GetRoleCustomVar();
    const std::map<int, int>* GetActivityData() const { return &m_visit.activityCounts; }
    void SetAttackCityState(uint32_t state) { m_visit.attackCityState = state; }
    uint32_t GetAttackCityState() const { return m_visit.attackCityState; }

    // Counts of uses, by two numbers, until the map changes. Clearing with -1 as the second number clears all
    // counts of the first number.
    void useKuLouSkill(int first, int second) { ++m_visit.useCounts[first][second]; }
    int getKouLouSkill(int first, int second) const;
    void clearKoulouSkill(int first, int second);

    // The bag, money and top-ups.
    void SetSortOutCD(float seconds) { m_fSortCD = seconds; }
    bool IsCanSort() const { return m_fSortCD < 0; }
    int GetNoMsgShowCD() const;
    void SetWaitMoneyTime(float seconds);
    bool IsWaitMoneyTime() const;
    float GetWaitMoneyTime() const;
    void addFeeExchange(int kind, int value);
    int getExchangeBytype(int kind) const;

    // The account's phone number. Asking is refused without a number, and when one is bound already.
    void SetBindPhone(const std::string& phone) { m_strBindPhone = phone; }
    const std::string& GetBindPhone() const { return m_strBindPhone; }
    bool SendBindPhone(const std::string& phone, const std::string& code);

    // The server's watch over the client's pace.
    void SetServerCheck(bool on);
    void DoSendTickCount() { m_visit.rateCheck.send(); }
    void CheckTick(float seconds) { m_visit.rateCheck.showFrameRate(seconds); }
    int64_t GetServetTick() { return m_visit.rateCheck.estimate(); }

    // Words that nobody shall read. The file is read off the main thread, once; don't filter before that
    // ends.
    void doReadKeyWords();
    bool isReadKeyWords() const { return m_bReadKeyWords; }
    void ReadBannedWordXml();
    bool FilterText(std::string& text) const;

    // Pictures: the sizes of those of the interface, known before they are loaded, and the one behind the
    // login.
    void ParsePngInfo(const std::string& path);
    engine::Size getPngInfo(const std::string& file) const;
    void SetLoginPic(const std::string& name) { m_visit.loginPicture = name; }
    const std::string& GetLoginPic() const { return m_visit.loginPicture; }

    // Also for what the choice of a role has kept while the world was loading.
    void onDeathBobyDisappear(const SIS_WORD_CreatureDeathBobyDisappear& message);

    // Without effect.
    // The scripts' windows do these things.
    void ReviveBackCity() {}
    engine::Node* GetPlayerGuiderDir() const { return nullptr; }
    int preInitUIOneByOne() { return 0; }
    uint32_t getCompleteOneByOne() const { return 1; }
    void StopHorseProgress() {}
    void openRoleShow(int) {}
    void onSystemUiTaskBtnPressed() {}
    void runAcceptTaskEffect() {}
    void runFinishedTaskEffect() {}
    void taskEffectFinishedCallback() {}

private:
    // A change of maps takes a frame for each of these.
    enum class MapStep { openMap, showGroundItems, showOwnBuffs, showCreatures };

    // All that ends when the world closes.
    struct Visit {
        PlaceReport place;
        RateCheck rateCheck;
        NoticeQueue notices;
        Losses losses;

        uint32_t nextMapId = 0;
        MapStep mapStep = MapStep::openMap;
        bool regionsPending = true;     // those of the map, once it is loaded
        bool autoFightPending = false;  // likewise

        int returnCountdown = 0;  // frames
        float chooseAgainIn = 0;  // seconds, while coming back to a map server that isn't ready
        uint32_t chosenMapId = 0;
        float secondTime = 0, siegeColourTime = 1, warColourTime = 1, warReportTime = 0;

        uint32_t attackCityState = 0;
        std::map<int, int> activityCounts;
        std::map<int, std::map<int, int>> useCounts;
        std::string bindingPhone;  // of the last request
        std::string loginPicture;
    };

    // Opening and closing (world.cpp).
    void InitUI();
    int DoLuaGlobalFun();  // world_script_settings.cpp; answers the handle of the bag's button
    void MsgRegister();
    void DestoryMsg() { m_handlers.stop(); }
    void DataMgrInit();
    void DataMgrDestory();
    void roleInitState();
    void enterDead();
    void DestoryUI();

    // What ends with a map, and with the role's visit (world_forgetting.cpp).
    void forgetMap();
    void forgetCreatures();
    void ClearAllData();

    // The frame (world_update.cpp).
    void UpdateProgressUI(float seconds);
    void UpdateSBKAndGuildWar(float seconds);
    void UpdateEquipState(float seconds);
    void startOnLoadedMap();
    void BeginToSelectRole();
    void updateEverySecond(float seconds);
    void UpdateWaitPlayBoard() { m_visit.notices.pass(); }

    // Moves (world_movement.cpp).
    void onWordMoveFail(const SIS_WORD_MoveFailed& message);
    void onChangeFace(const SIS_WORD_ChangeFace& message);
    void onMonsterTurnHead(const SIC_WORD_MonsterChangeFace& message);
    void onSynchronizeStand(const SIS_WORD_SynchronizeStand& message);
    void onSynchronizeTeleport(const SIS_WORD_SynchronizeTeleport& message);
    void onSynchronizeWalk(const SIS_WORD_SynchronizeWalk& message);
    void onSynchronizeRun(const SIS_WORD_SynchronizeRun& message);
    void onMoveloading(const SIS_WORD_MoveLoading& message);
    void onMoveSpeedChange(const SIS_WORD_MoveSpeedChange& message);
    void onRunFastCheck(const SIS_Word_TickCount& message);
    void onSetRoleCheat(const SIS_Word_Cheat& message);
    void onSetRolePrison(const SIS_Word_Prison& message);
    void onUpdateMoveFailePos(const SIS_WORD_updatemovefailedpos& message);

    // Creatures that come and go (world_creatures.cpp).
    void onGetRemoteRoleState(const SIS_WORD_RemoteRoleState& message);
    void onGetOutLineRemoteRoleState(const SIS_WORD_RemoteRoleState& message);
    void onGetRemoteCreatureState(const SIS_WORD_GetRemoteCreatureState& message);
    void onRemoveRemoteResult(const SIS_WORD_RemoveRemote& message);
    void addRemoteRoleState(const st_RemoteRoleData& data, bool offline);
    void addRemoteCreatureState(const st_RemoteCreatureData& data);

    // Pets that pick items (world_pick_pets.cpp).
    void onPickPetCreate(const SIS_PickPet_Create& message);
    void onPickPetSetRange(const SIS_PickPet_CreateEx& message);
    void onPickPetDel(const SIS_PickPet_Del& message);
    void onPickPetMove(const SICS_PickPet_Move& message);
    void onPickPetSetPickFilter(const SIS_Allow_Pick& message);

    // Casts and hits (world_combat.cpp).
    void onWorldSkill(const SIS_WORD_skill& message);
    void onTriggerUnLock() {}  // without effect: the client never locks its steps
    void onRoleHpChange(const SIS_WORD_RoleHpChange& message);
    void onSpecialMoveSkill(const SIS_WORD_SpecialMoveSkill& message);
    void onHitTarget(const SIS_WORD_HitTarget& message);
    void refuseOwnCast(const SIS_WORD_skill& message);
    void ShowSkillError(uint32_t code, int skillId);

    // Life, death and numbers (world_attributes.cpp).
    void onRoleDead(const SIS_WORD_RoleDead& message);
    void onRoleRevive(const SIS_WORD_RoleRevive& message);
    void onSingleRoleAttChange(const SIS_WORD_SingleRoleAttChange& message);
    void onMutipleRoleAttChange(const SIS_WORD_MutipleRoleAttChange& message);
    void onSingleRemoteAttChange(const SIS_WORD_SingleRemoteAttChange& message);
    void onMutipleRemoteAttChange(const SIS_WORD_MutipleRemoteAttChange& message);
    void onChangeRoleLevel(const SIS_WORD_ChangeRoleLevel& message);
    void onChangeRoleExp(const SIS_WORD_ChangeRoleExp& message);
    void changeOwnAttribute(int id, int64_t value);
    void changeRemoteAttribute(Role& role, int id, int64_t value);

    // Other maps and servers (world_map_change.cpp).
    void onGotoNextMap(const SIS_WORD_GotoNewMap& message);
    void onChangeServerToNewMap(const world::w2m_change_map_ret& message);
    bool isOnMap(uint32_t mapId) const;
    void goOnThisServer(const SIS_WORD_GotoNewMap& message);
    void enterAgain(const SIS_WORD_GotoNewMap& message);
    void startMapChange(uint32_t mapId);
    void openNextMap();

    // Coming back and being thrown out (world_connection.cpp).
    void onLoginGameServerResult();
    void onAllRoleInfo(const login::SIS_AllRoleInfo& message);
    void onSelectRoleResult(const login::SIS_Login_SelectRoleResult& message);
    void onRoleInitStateAtt(const SIS_WORD_GetRoleInitStateAtti& message);
    void onGameGetOut(const SIC_WORD_RoleKickOut& message);
    void onHeartbeatMsg();
    void chooseRoleAgain();
    void connectToMapServer(const std::string& address, int port);
    void leaveForRoleSelection();

    // Names, switches and values of roles (world_role_state.cpp).
    void onRoleDayClear(const SIS_WORD_RoleDayClear& message);
    void onChangeRoleNameResult() {}  // without effect: the new name comes in a message of its own
    void onCreatureCallResult(const SIS_WORD_CreatureCallResult& message);
    void onCreatureDeathBoby() {}  // without effect: bodies are shown from the death on
    void onHangUpSet(const SIS_WORD_HangUpSet& message);
    void onNicknameColor(const SIS_WORD_NicknameColor& message);
    void onAttackCityActivity(const SIS_WORD_AttackCityActivity& message);
    void onSoundHelp(const SIS_WORD_SoundHelp& message);
    void onRoleCustomVarLoad(const SIS_Role_Custom_var_Load& message);
    void onClearCustomver(const game::SIS_clear_custom_var& message);
    void onChangePlayerIDName(const game::SIS_modify_role_name& message);
    void onSetPlayerCallName(const game::SIS_role_call_name& message);
    void onSetPlayerVIP(const game::SIS_role_vip_info& message);
    void onSetAutoPlay(const game::SIS_start_auto_run& message);
    void onSetActivity(const game::SIS_update_activity_count& message);
    void onRoleAttackTimeResult(const SIS_Role_GlobalVariable& message);
    void onUseProgress(const game::SIS_progerss_bar& message);

    // Notices and dialogs (world_notices.cpp).
    void onPaomadengVertical(const SIS_WORD_PaomadengVertical& message);
    void onPlayMsgBoard(const game::SIS_broadcast_message& message);
    void onOtherServerNotice(const SIS_Other_ServerNotice& message);
    void onOpenSysInputDlg(const game::SIS_system_input_wnd& message);
    void onBindPhoneResult(const game::SIS_bind_phone_code_ret& message);

    net::Handlers m_handlers;
    Visit m_visit;
    bool m_bShowMPFly = false;  // changes of magic float like those of life
    float m_fSortCD = 5;
    std::string m_strBindPhone;
    bool m_bReadKeyWords = false;
};
