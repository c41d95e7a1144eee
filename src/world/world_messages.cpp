// The server's messages that the world listens to while it is open.
#include "proto/Game_Other.pb.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "proto/world_message_defind.pb.h"
#include "world/world.h"

// The table routes incoming server messages: it hands m_handlers this World and pairs message ids
// with the member functions that take them. A row names no message type, since the type stands in
// the handler's own parameter, so an id has to be paired with the handler whose parameter is the
// message sent under that id. To let the world listen to another message, write its handler and
// add a row here. Methods that take plain numbers, such as onGetLeaveExp and onPickupLeaveExp,
// have no row. One id is written with a leading :: because it is looked up in the global
// namespace.
void World::MsgRegister() {
    // clang-format off
    m_handlers.start(this, {
        // Moves
        {ID_COMMAND_WORD_movefailed, &World::onWordMoveFail},
        {ID_COMMAND_WORD_changeface, &World::onChangeFace},
        {ID_COMMAND_WORD_MonsterChangeFace, &World::onMonsterTurnHead},
        {ID_COMMAND_WORD_SynchronizeStand, &World::onSynchronizeStand},
        {ID_COMMAND_WORD_SynchronizeTeleport, &World::onSynchronizeTeleport},
        {ID_COMMAND_WORD_SynchronizeWalk, &World::onSynchronizeWalk},
        {ID_COMMAND_WORD_SynchronizeRun, &World::onSynchronizeRun},
        {ID_COMMAND_WORD_MoveLoading, &World::onMoveloading},
        {ID_COMMAND_WORD_MoveSpeedChange, &World::onMoveSpeedChange},
        {ID_COMMAND_WORD_CS_TickCount, &World::onRunFastCheck},
        {ID_COMMAND_WORD_S_Cheat, &World::onSetRoleCheat},
        {ID_COMMAND_WORD_S_Prison, &World::onSetRolePrison},
        {ID_COMMAND_WORD_S_updateMoveFalePos, &World::onUpdateMoveFailePos},
        // Creatures that come and go
        {ID_COMMAND_WORD_RemoteRoleState, &World::onGetRemoteRoleState},
        {ID_COMMAND_WORD_RemoteRoleStateOutLine, &World::onGetOutLineRemoteRoleState},
        {ID_COMMAND_WORD_GetRemoteCreatureState, &World::onGetRemoteCreatureState},
        {ID_COMMAND_WORD_RemoveRemote, &World::onRemoveRemoteResult},
        // Pets that pick items
        {ID_COMMAND_WORD_S_PickPetCreate, &World::onPickPetCreate},
        {ID_COMMAND_WORD_S_PickPetCreateEx, &World::onPickPetSetRange},
        {ID_COMMAND_WORD_S_PickPetDel, &World::onPickPetDel},
        {ID_COMMAND_WORD_CS_PickPetMove, &World::onPickPetMove},
        {ID_COMMAND_WORD_S_PickPetAllowPick, &World::onPickPetSetPickFilter},
        // Casts and hits
        {ID_COMMAND_WORD_skill, &World::onWorldSkill},
        {ID_COMMAND_WORD_trigger_unlock, &World::onTriggerUnLock},
        {ID_COMMAND_WORD_RoleHpChange, &World::onRoleHpChange},
        {ID_COMMAND_WORD_SpecialMoveSkill, &World::onSpecialMoveSkill},
        {ID_COMMAND_WORD_HitTarget, &World::onHitTarget},
        // Life, death and numbers
        {ID_COMMAND_WORD_RoleDead, &World::onRoleDead},
        {ID_COMMAND_WORD_RoleRevive, &World::onRoleRevive},
        {ID_COMMAND_WORD_SingleRoleAttChange, &World::onSingleRoleAttChange},
        {ID_COMMAND_WORD_MutipleRoleAttChange, &World::onMutipleRoleAttChange},
        {ID_COMMAND_WORD_SingleRemoteAttChange, &World::onSingleRemoteAttChange},
        {ID_COMMAND_WORD_MutipleRemoteAttChange, &World::onMutipleRemoteAttChange},
        {ID_COMMAND_WORD_ChangeRoleLevel, &World::onChangeRoleLevel},
        {ID_COMMAND_WORD_ChangeRoleExp, &World::onChangeRoleExp},
        // Other maps and servers
        {ID_COMMAND_WORD_goto_new_map, &World::onGotoNextMap},
        {::ID_W2M_CHANGE_MAP_RET, &World::onChangeServerToNewMap},
        // Coming back and being thrown out
        {ID_COMMAND_LoginGameServerResult, &World::onLoginGameServerResult},
        {ID_COMMAND_AllRoleInfo, &World::onAllRoleInfo},
        {ID_COMMAND_SelectRoleResult, &World::onSelectRoleResult},
        {ID_COMMAND_WORD_GetRoleInitStateAtti, &World::onRoleInitStateAtt},
        {ID_COMMAND_WORD_GetOut, &World::onGameGetOut},
        {ID_COMMAND_WORD_CS_heartbeat, &World::onHeartbeatMsg},
        // Names, switches and values of roles
        {ID_COMMAND_WORD_RoleDayClear, &World::onRoleDayClear},
        {ID_COMMAND_Role_ChangeNameResult, &World::onChangeRoleNameResult},
        {ID_COMMAND_WORD_CreatureCallResult, &World::onCreatureCallResult},
        {ID_COMMAND_WORD_CreatureDeathBoby, &World::onCreatureDeathBoby},
        {ID_COMMAND_WORD_CreatureDeathBobyDisappear, &World::onDeathBobyDisappear},
        {ID_COMMAND_WORD_HangUpSet, &World::onHangUpSet},
        {ID_COMMAND_WORD_NicknameColor, &World::onNicknameColor},
        {ID_COMMAND_WORD_AttackCityActivity, &World::onAttackCityActivity},
        {ID_COMMAND_SIS_SoundHelp, &World::onSoundHelp},
        {ID_COMMAND_ROLE_CUSTOM_VAR_LOAD, &World::onRoleCustomVarLoad},
        {ID_COMMAND_CLEAR_CUSTOMVAR, &World::onClearCustomver},
        {ID_COMMAND_MODIFY_ROLE_NAME, &World::onChangePlayerIDName},
        {ID_COMMAND_CALL_NAME, &World::onSetPlayerCallName},
        {ID_COMMAND_VIP_INFO, &World::onSetPlayerVIP},
        {ID_COMMAND_START_AUTO_RUN, &World::onSetAutoPlay},
        {ID_COMMAND_UPDATE_ACTIVITY_COUNT, &World::onSetActivity},
        {ID_COMMAND_Role_GlobalVariable, &World::onRoleAttackTimeResult},
        {ID_COMMAND_PROGRESS_BAR, &World::onUseProgress},
        // Notices and dialogs
        {ID_COMMAND_SIS_WORD_PaomadengVertical, &World::onPaomadengVertical},
        {ID_COMMAND_BROADCAST_MESSAGE, &World::onPlayMsgBoard},
        {ID_COMMAND_Other_ServerNotice, &World::onOtherServerNotice},
        {ID_COMMAND_SYSTEM_INPUT, &World::onOpenSysInputDlg},
        {ID_COMMAND_BIND_PHONE_RET, &World::onBindPhoneResult},
    });
    // clang-format on
}
