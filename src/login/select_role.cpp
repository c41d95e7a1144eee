/*
 * Keeps the account's roles and handles the messages between login and world. open() registers the
 * handlers and close() removes them. The list of roles fills m_roles and the lists of worn things,
 * then refreshes the screen; creating, deleting and regaining send a request, and the handler of
 * its result updates the screen and, for the first two, m_roles. The screen may be absent when an
 * answer comes, so m_screen is checked before use.
 */
#include "login/select_role.h"

#include <algorithm>
#include <array>

#include "android/java_bridge.h"
#include "base/settings.h"
#include "base/text.h"
#include "base/utf16.h"
#include "config/filter_mgr.h"
#include "item/package_manager.h"
#include "login/find_back_role_frame_ui.h"
#include "login/link_box.h"
#include "login/login.h"
#include "login/screens.h"
#include "login/select_role_layer_ui.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "resource/sound_mgr.h"
#include "world/world.h"

namespace {

constexpr int noJob = 7;
constexpr int forbiddenNameError = 16;  // of the table RoleError

bool hasClass(const st_SimRole& role) {
    return role.e_classtype() >= 1 && role.e_classtype() <= 3;
}

int jobOf(const st_SimRole& role) {
    // Numbers class and sex together: class 2 gives 2 for sex 1 and 3 for sex 0, and classes 1 to
    // 3 fill 0 to 5. createRole() does the reverse, so both must change together. Without a valid
    // class, the class number itself is returned.
    return hasClass(role) ? 2 * (role.e_classtype() - 1) + (role.s_avatar().dw_sex() == 0)
                          : role.e_classtype();
}

// The error of the table that tells what is wrong with a name; 0 when nothing is.
int checkName(const std::string& name) {
    constexpr int longestName = 12;
    const FilterMgr& filter = FilterMgr::getInstance();
    if (filter.IsNameInNameFilterFile(name) != FilterMgr::accepted) return forbiddenNameError;
    std::array<unsigned short, 512> units{};
    Utf8ToUtf16(name.c_str(), units.data(), units.size());
    const int result = filter.IsNameLegal(units.data(), longestName);
    const bool hasText = result == FilterMgr::tooLong || result == FilterMgr::empty;
    // Names that are too long or empty keep their own message; any other refusal is shown as a
    // forbidden name.
    return result == FilterMgr::accepted || hasText ? result : forbiddenNameError;
}

void showRoleError(int error) {
    const std::string text = PackageManager::getInstance().getMSG(error);
    login::showError(text.empty() ? login::unknownFailureText(error) : text);
}

void showCreationError(int error) {
    constexpr int creationForbidden = 2;
    if (error == creationForbidden) return login::showError("禁止创建角色");
    // Only these codes are looked up as they are. 14 shows its own message, while 25 shows that of
    // a forbidden character.
    const bool hasText = error == 1 || (error >= 10 && error <= 19) || error == 60 || error == 61;
    showRoleError(hasText ? error : FilterMgr::forbiddenCharacter);
}

// The account that logged in again isn't let in any more.
void turnAway(const std::string& reason) {
    // The connection is closed before the box appears; its button then leads to the login screen
    // through onBackToLogin().
    c_tcp_client::getSingleton()->close();
    widgets::showLinkBox("错误", reason.c_str(), "确定",
                         {&SelectRole::getInstance(), &SelectRole::onBackToLogin});
}

}  // namespace

SelectRole& SelectRole::getInstance() {
    static auto* instance = new SelectRole;
    return *instance;
}

void SelectRole::destroyInstance() {
    // Rebuilds the object at the same address, so references from getInstance() still reach it,
    // while its fields are back at their initial values.
    std::destroy_at(&getInstance());
    std::construct_at(&getInstance());
}

void SelectRole::open() {
    ClientState::getInstance().m_bLinkNotice = true;
    // Messages of the world are among these, such as the change of map and the role's state, so
    // they are handled from here as well.
    m_handlers.start(this, {{ID_COMMAND_PROOFRESULT, &SelectRole::onProofResult},
                            {ID_COMMAND_LoginGameServerResult, &SelectRole::onLoginGameServerResult},
                            {ID_COMMAND_AllRoleInfo, &SelectRole::onAllRoleInfo},
                            {ID_COMMAND_CreateRoleResult, &SelectRole::onCreateRoleResult},
                            {ID_COMMAND_DeleteRoleResult, &SelectRole::onDeleteRoleResult},
                            {ID_COMMAND_SelectRoleResult, &SelectRole::onSelectRoleResult},
                            {ID_COMMAND_S2C_Deleted_Result, &SelectRole::onAskDeletedRoleListResult},
                            {ID_COMMAND_S2C_SaveThisRole_Result, &SelectRole::onSaveThisRoleResult},
                            {ID_COMMAND_WORD_MoveLoading, &SelectRole::onMoveloading},
                            {ID_COMMAND_WORD_RoleRevive, &SelectRole::onRoleRevive},
                            {ID_COMMAND_WORD_goto_new_map, &SelectRole::onGotoNextMap},
                            {ID_COMMAND_WORD_CreatureDeathBoby, &SelectRole::onCreatureDeathBoby},
                            {ID_COMMAND_WORD_CreatureDeathBobyDisappear, &SelectRole::onDeathBobyDisappear},
                            {ID_COMMAND_WORD_AttackCityActivity, &SelectRole::onAttackCityActivity},
                            {ID_COMMAND_WORD_GetRoleInitStateAtti, &SelectRole::onRoleInitStateAtt},
                            {ID_COMMAND_RET_IP_MACHINEID, &SelectRole::onMachineidResult},
                            {ID_COMMAND_RET_BIND_PHONE, &SelectRole::onBindPhoneResult}});
}

void SelectRole::close() {
    m_handlers.stop();
    // What was waiting is dropped, so that it can't carry over into the next open().
    m_choiceWaits = false;
    m_hasMap = false;
    m_vanishedBodies.clear();
}

void SelectRole::onBackToLogin() {
    clearRole();
    ClientState::getInstance().m_bLinkNotice = false;
    login::openLoginScreen();
}

// The account.

void SelectRole::SetAccountID(int id) {
    m_accountId = id;
    ClientCfg::getInstance().setInt("general", "AccountID", id);
    ClientCfg::getInstance().flush();
}

void SelectRole::DoReload() {
    const ClientCfg& settings = ClientCfg::getInstance();
    // Uses the server that SelectServerUIEx::saveLastZoneInfo() stored, so it works without the
    // list of servers having been shown in this run.
    Login::logInAgain({.address = settings.getString("general", "_IP", ""),
                       .port = settings.getString("general", "_Port", ""),
                       .version = settings.getString("general", "_Version", ""),
                       .id = settings.getInt("general", "iServeriD", 0)},
                      login::rememberedAccount());
}

void SelectRole::onProofResult(const login::L2C_ProofResult& result) {
    const int code = result.error_code();
    // Success needs nothing here, since the roles come with a message of their own.
    if (code != Login::accepted && code != Login::untold) turnAway(Login::textOfRefusal(code));
}

void SelectRole::onMachineidResult(const game::SIS_ret_ip_machineID& result) {
    // 0 means no ban. Otherwise Login is given the ban, and the login screen opens at once,
    // without the box that turnAway() shows.
    if (result.error_() == 0) return;
    Login::getInstance().SetOutInfo(Login::banOf(result.error_()));
    c_tcp_client::getSingleton()->close();
    CSoundMgr::getHinstance().stopBackGround(false);
    onBackToLogin();
}

void SelectRole::onBindPhoneResult(const game::SIS_ret_bind_phone& result) {
    World::getInstance().SetBindPhone(result.phone_number());
}

// The list.

// The login server expects a length here, though there is no message.
void SelectRole::askForRoles() {
    login::BaseMsg envelope;
    envelope.set_id(ID_COMMAND_GetAllRole);
    envelope.set_len(0);
    c_tcp_client::getSingleton()->send_net_cmd(&envelope);
}

void SelectRole::takeRoles(const login::SIS_AllRoleInfo& list) {
    m_roles.clear();
    // Entries are only ever appended and are tied to a role by its id, so a second list would
    // double them without this.
    ClearEquipDataAndHue();
    for (const st_SimRole& record : list.s_roleinfo()) {
        // Records beyond the limit are ignored, along with what they wear.
        if (m_roles.size() < login::mostRoles) addRole(record, jobOf(record), record.b_forbid());
    }
    // Set once a list has come, even an empty one; clearRole() takes it back.
    m_mayCreate = true;
}

void SelectRole::addRole(const st_SimRole& record, int job, bool isBanned) {
    const int64_t id = record.dw_roleid();
    for (const st_EquipDisplay& worn : record.s_avatarequip().s_avatarequip()) {
        // Each worn thing makes two entries, one for its type and one for its color, matched by
        // role id and position.
        AddVecEquipData(id, worn.by_displaypos(), worn.dw_dataid(), equipment);
        AddVecEquipData(id, worn.by_displaypos(), worn.n8_colorid(), colors);
    }
    addRole({id, job, record.by_level(), record.w_rolename(), isBanned, record.dw_mapid()});
}

void SelectRole::clearRole() {
    m_roles.clear();
    m_mayCreate = false;
}

void SelectRole::AddVecEquipData(int64_t roleId, int position, int value, WornList list) {
    (list == equipment ? m_equipment : m_colors).push_back({roleId, position, value});
}

void SelectRole::ClearEquipDataAndHue() {
    m_equipment.clear();
    m_colors.clear();
}

void SelectRole::onAllRoleInfo(const login::SIS_AllRoleInfo& list) {
    // Checked before anything is taken, so a banned account leaves the list and the link state as
    // they were.
    if (list.dw_error() == Login::accountBanned) return turnAway(Login::accountBannedText);
    ClientState::getInstance().setLinkState(LinkState::mapServer);
    takeRoles(list);
    if (m_screen) {
        // The screen reads the new roles, so this has to follow takeRoles().
        m_screen->ResetAllRole();
        m_screen->SetReloadTag(false);
        m_screen->AutoSelectOneRole();
        if (!m_roles.empty()) m_screen->BackSelectRoleFrame();
    }
    // A choice made before the list came is sent now. The flag is cleared before the call, so it
    // goes out once.
    if (std::exchange(m_choiceWaits, false)) sendChoice();
}

// Making a role.

void SelectRole::createRole(std::string name, int job, int camp) {
    if (job == noJob || name.empty()) return;
    if (const int error = checkName(trim_left_right(name))) {
        showRoleError(error);
        // No request goes out, so no answer would enable the button again.
        if (m_screen) m_screen->enableOkBtn();
        return;
    }
    login::SIC_BeginCreateRole request;
    request.set_w_rolename(name);
    request.set_e_camp(camp);
    // A job outside the range is sent without class and sex. Job 3 becomes class 3 / 2 + 1 = 2 and
    // sex 0, job 2 the same class and sex 1.
    if (job >= 0 && job < login::roleTypes) {
        request.set_e_classtype(job / 2 + 1);
        request.mutable_s_roleatt()->set_dw_sex(job % 2 == 0);
    }
    net::send(ID_COMMAND_BeginCreateRole, request);
}

void SelectRole::onCreateRoleResult(const login::SIS_CreateRoleResult& result) {
    if (m_screen) m_screen->enableOkBtn();
    if (result.dw_error() != 0) return showCreationError(result.dw_error());
    const st_SimRole& record = result.s_simroleinfo();
    // A record with an odd class or sex counts as job 0 here, whereas takeRoles() keeps its class
    // number. A new role is entered as not banned.
    addRole(record, hasClass(record) && record.s_avatar().dw_sex() <= 1 ? jobOf(record) : 0, false);
    if (m_screen) {
        m_screen->ResetAllRole();
        m_screen->OnCreateClickCancel();
        m_screen->AutoSelectOneRole();
    }
    android_umengCreateRole(record.w_rolename());
}

// Deleting and regaining one.

void SelectRole::deleteRole(int64_t roleId) {
    login::SIC_DeleteRole request;
    // The role stays in the list until onDeleteRoleResult() reports success.
    request.set_dw_roleid(roleId);
    net::send(ID_COMMAND_DeleteRole, request);
}

void SelectRole::onDeleteRoleResult(const login::SIS_DeleteRoleResult& result) {
    constexpr int64_t tooExperienced = 70, fightsOffline = 71;
    if (const int64_t error = result.dw_error(); error != 0) {
        // The number follows in each case, so an error without a text still shows its code: 70
        // gives "level over 20  70".
        const std::string reason = error == tooExperienced  ? "level over 20"
                                   : error == fightsOffline ? "离线挂机不能删除"
                                                            : "";
        login::showError(reason + "  " + std::to_string(error));
    } else {
        const auto deleted = std::ranges::find(m_roles, result.dw_roleid(), &RoleInfo::id);
        // An id that isn't in the list changes nothing here; the screen is told all the same.
        if (deleted != m_roles.end()) m_roles.erase(deleted);
        if (m_screen) m_screen->DelRoleToUI(result.dw_roleid());
    }
    if (m_screen) m_screen->EnterBtnBack();
}

void SelectRole::onAskDeletedRoleListResult(const login::S2C_Deleted_ResultMsg& list) {
    FindBackRoleFrameUI* frame = m_screen ? m_screen->GetFindBackRoleFrameLayer() : nullptr;
    // An empty answer leaves the frame as it is.
    if (!frame || list.s_deleteroleinfo().empty()) return;
    // Without this, a repeated answer would add the same roles again.
    frame->ClearAllReaginPlayerData();
    for (const auto& role : list.s_deleteroleinfo())
        frame->AddRegainPlayerData(role.u_role_id(), role.s_name(), role.n_level());
    frame->UpdateRoleList();
}

void SelectRole::onSaveThisRoleResult(const login::S2C_SaveThisRole_ResultMsg& result) {
    constexpr int regained = 0, noRoom = -1;
    const int error = result.ierror();
    if (FindBackRoleFrameUI* frame = m_screen ? m_screen->GetFindBackRoleFrameLayer() : nullptr) {
        if (error == regained) {
            frame->SaveSucess();
        } else {
            frame->SaveFailed();
        }
    }
    // Stands outside the check of the frame, so a failure is reported even if the frame has been
    // closed.
    if (error != regained)
        login::showError(error == noRoom ? "当前已有三个角色，无法恢复角色" : "角色恢复失败");
}
