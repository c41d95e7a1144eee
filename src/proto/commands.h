// Every command of the wire as a constant that knows its message, so that sending or reading another one
// doesn't compile. Light to include, as the messages are only declared: who fills or reads one includes its
// area, such as "proto/Game_word.pb.h".
#pragma once

namespace login {
class C2L_BeginLogin;
class C2L_RegistAccountMsg;
class C2S_SaveThisRoleMsg;
class L2C_ProofResult;
class L2C_RegistResult;
class L2C_ServerTime;
class L2C_WaitLoginQueue;
class S2C_Deleted_ResultMsg;
class S2C_SaveThisRole_ResultMsg;
class SIC_BeginCreateRole;
class SIC_DeleteRole;
class SIC_SelectRole;
class SIS_AllRoleInfo;
class SIS_CreateRoleResult;
class SIS_DeleteRoleResult;
class SIS_LoginGameServerResult;
class SIS_Login_SelectRoleResult;
}  // namespace login

namespace game {
class C2M_login_mapserver;
class SIC_bind_phone;
class SIC_login_info;
class SIC_login_platform;
class SIC_modify_account_passw_ask;
class SIC_modify_account_passw_ret;
class SIC_qx_pay_ask;
class SIC_qx_pay_ret;
class SIC_role_level_rank;
class SIC_send_ip_machineID;
class SIS_bind_phone_code_ret;
class SIS_broadcast_message;
class SIS_change_pet_state;
class SIS_clear_custom_var;
class SIS_modify_role_name;
class SIS_progerss_bar;
class SIS_ret_bind_phone;
class SIS_ret_ip_machineID;
class SIS_role_call_name;
class SIS_role_level_rank;
class SIS_role_money_list;
class SIS_role_vip_info;
class SIS_start_auto_run;
class SIS_system_input_wnd;
class SIS_update_activity_count;
class SIS_update_item_new_id;
}  // namespace game

namespace pub {
class p2m_team_delete;
}  // namespace pub

namespace world {
class w2m_change_map_ret;
}  // namespace world

namespace proto {

// What a command carries when its id says it all.
class NoMessage {};

// A command: its id, the message it carries to the server and the one it carries from there; void where it
// never travels that way. Used where an id is wanted, it is the id.
template <int Id, class SentMessage, class ReceivedMessage>
struct Command {
    using Sent = SentMessage;
    using Received = ReceivedMessage;
    constexpr operator int() const { return Id; }
};

// The name of any id for log lines, also of those that only servers exchange: "ID_COMMAND_WORD_skill".
const char* commandName(int id);

}  // namespace proto

#define SENT(ID, NAME, MESSAGE) inline constexpr proto::Command<ID, class MESSAGE, void> NAME;
#define RECEIVED(ID, NAME, MESSAGE) inline constexpr proto::Command<ID, void, class MESSAGE> NAME;
#define BOTH(ID, NAME, TO, FROM) inline constexpr proto::Command<ID, class TO, class FROM> NAME;
#include "proto/commands.def"
#undef SENT
#undef RECEIVED
#undef BOTH
