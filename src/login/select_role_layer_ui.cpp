/*
 * Shows the account's roles in slots beside a dressed figure and hands the player's wish to enter
 * or delete one to SelectRole, which owns the list. Entering the scene builds both panels, fills
 * the slots, selects a role and then logs in again, or opens the creation when there are no roles.
 * After a change of the list ResetAllRole must run before AutoSelectOneRole, which ranks the
 * filled slots and not the list. The selection is kept as a role id, not as a slot number. The
 * enter button is locked during an entry or a deletion and comes back through EnterBtnBack.
 */
#include "login/select_role_layer_ui.h"

#include <algorithm>

#include "base/player_text.h"
#include "base/settings.h"
#include "engine/texture_cache.h"
#include "login/find_back_role_frame_ui.h"
#include "login/link_box.h"
#include "login/load_game_to_lua.h"
#include "login/login.h"
#include "login/select_role.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "resource/sound_mgr.h"

using namespace login;

namespace {

constexpr int music = 226;
constexpr float longestStay = 180;  // seconds on this screen, after which the connection is closed
// In seconds. Both an entry and a deletion use it as the wait after which the enter button may
// come back without an answer.
constexpr float enterLock = 5;
constexpr const char* regainFrameName = "FindBackRoleFrameUI";

// A reference to SelectRole's own vector, so a pointer or an element taken from it must not be
// kept across a change of the list.
const std::vector<RoleInfo>& roles() {
    return SelectRole::getInstance().GetAllRoleInfo();
}

// Takes the entries of this role; of two for the same part the later one counts.
void takeWorn(std::array<int, Worn::count>& values, const std::vector<PosHue>& entries, int64_t roleId) {
    using namespace Worn;
    // The index is the display position, the value the part it dresses. Positions 3 and 5 both
    // lead to the hat, so an entry for either sets the same value.
    constexpr Part byDisplayPosition[] = {body, wing, weapon, hat, cloak, hat, shield, treasure, back};
    for (const PosHue& entry : entries) {
        // The cast also rejects negative positions: -1 becomes the largest size_t and fails the
        // same test as 9, the first position past the table.
        if (entry.roleId == roleId && static_cast<size_t>(entry.position) < std::size(byDisplayPosition))
            values[byDisplayPosition[entry.position]] = entry.value;
    }
}

// The account's name is part of the key, so accounts on one device remember their roles
// separately.
std::string lastRoleSetting() {
    return ClientCfg::getInstance().getString("general", "user", "") + "_SelUserID";
}

// Flushed at once, so that the last step reached is still in the settings if the program ends
// while entering.
void noteEnterStep(int step) {
    ClientCfg::getInstance().setInt("general", "EnterGameSteps", step);
    ClientCfg::getInstance().flush();
}

}  // namespace

// Starting and stopping.

bool SelectRoleLayerUI::init() {
    ClientState::getInstance().m_nGameState = GameState::roleSelection;
    if (!Scene::init()) return false;
    setName("SelectRoleLayerUI");
    ClientCfg::getInstance().setInt("general", "AllowAgreement_3", 0);
    SetSelectRoleLayePicData(LoadGameToLua::getInstance().GetSelectRolePlayerUIPicData());
    m_names.read();
    return true;
}

// The children go first because they hold textures. Left to the base class, they would still be in
// use when the cache is asked to drop the unused ones.
SelectRoleLayerUI::~SelectRoleLayerUI() {
    removeAllChildren();
    engine::TextureCache::getInstance().removeUnused();
}

void SelectRoleLayerUI::SetSelectRoleLayePicData(const sSelectRoleLayerPicData* record) {
    if (record) m_layout.read(*record);
}

void SelectRoleLayerUI::onEnter() {
    Scene::onEnter();
    addFilm(this, "Video/selectRole.mp4", true);
    InitAllCtrl();
    Login::getInstance().tellThrownOut();
}

// SelectRole outlives this screen, so its pointer is cleared here; otherwise a later answer from
// the server would call into a destroyed scene.
void SelectRoleLayerUI::onExit() {
    Scene::onExit();
    SelectRole::getInstance().SetRoleLayer(nullptr);
    SelectRole::getInstance().close();
}

// Builds once; a second call returns at the first line. Both panels must exist before the timer
// starts, since RuningTipTime uses both figures, and the screen is registered before DoReload, so
// that answers find it. The remembered id is read before AutoSelectOneRole, which prefers it.
void SelectRoleLayerUI::InitAllCtrl() {
    if (m_choice) return;
    buildChoice();
    buildCreation();
    startTimer({this, &SelectRoleLayerUI::RuningTipTime}, 1);
    startTimer({this, &SelectRoleLayerUI::WaitToEnterTime}, 1, 1);
    SelectRole::getInstance().SetRoleLayer(this);
    SelectRole::getInstance().open();
    CSoundMgr::getHinstance().playSoundBackGround(music);

    ReadLastSelectRoleID();
    ResetAllRole();
    AutoSelectOneRole();
    ResetAllFramePos();
    if (m_bReloadTag) return SelectRole::getInstance().DoReload();
    if (roles().empty()) openCreation();
}

void SelectRoleLayerUI::buildChoice() {
    // The figure lies below the holder (10 against 13), so the list frame and the buttons are
    // drawn over it.
    constexpr int choiceOrder = 50, figureOrder = 10;
    addChild(m_choice = engine::Layer::create(), choiceOrder);
    m_choice->addChild(m_figure = RolePreview::create(RolePreview::ofChoice, m_layout.figure), figureOrder);
    Node* holder = addHolder(m_choice, {"6000100001", {}}, 13);
    Node* frame = addPicture(holder, m_layout.listFrame.inWindow());
    for (int index = 0; index < mostRoles; ++index) buildSlot(frame, index);

    auto add = [&](const char* name, const Anchored& look, void (SelectRoleLayerUI::*pressed)()) {
        QXNormalButton* button = addButton(holder, name, look.inWindow(), {this, pressed});
        button->SetQxBtnFontSize(32);
        return button;
    };
    m_enterButton = add("enter", m_layout.enterButton, &SelectRoleLayerUI::OnClickEnter);
    m_deleteButton = add("delete", m_layout.deleteButton, &SelectRoleLayerUI::OnClickRemoveRole);
    add("regain", m_layout.regainButton, &SelectRoleLayerUI::OnClickRegainRole);
    add("quit", m_layout.quitButton, &SelectRoleLayerUI::OnClickQuit);
}

// Makes both faces of a slot, the button to create and the button to select; ResetAllRole shows
// one of them at a time. Portrait, highlight and labels are children of the select button and
// vanish with it.
void SelectRoleLayerUI::buildSlot(Node* frame, int index) {
    auto place = [index](const SelectRoleLayout::SlotButtons& look) {
        return Placed{look.picture, look.positions[index]};
    };
    RoleSlot& slot = m_slots[index];
    slot.createButton = addButton(frame, "create", place(m_layout.createButtons),
                                  {this, &SelectRoleLayerUI::OnClickCreateRole});
    slot.selectButton = addButton(frame, "role" + std::to_string(index), place(m_layout.selectButtons),
                                  [this, index] { OnClickRole(index); });
    slot.portrait = addPicture(slot.selectButton, {m_layout.portraits[0], m_layout.portraitPosition}, 5);
    slot.highlight = addPicture(slot.selectButton, m_layout.highlight, 1);
    auto addLabel = [&](const SelectRoleLayout::SlotLabel& look) {
        return addGameText(slot.selectButton, look.fontSize, look.selected, look.position, 0);
    };
    slot.name = addLabel(m_layout.name);
    slot.level = addLabel(m_layout.level);
    slot.job = addLabel(m_layout.job);
}

void SelectRoleLayerUI::ResetAllFramePos() {
    m_choice->setVisible(!m_bCreateMode);
    m_creation->setVisible(m_bCreateMode);
}

void SelectRoleLayerUI::SetNodePicPostion(Node* node, int anchor, const engine::Vec2& offset) {
    if (node) node->setPosition(Anchored{"", anchor, offset}.inWindow().position);
}

// Runs about once a second. The time counts from the opening of the screen and clicks do not reset
// it: with steps of exactly 1, the 180th still passes and the 181st closes the connection. Setting
// it back to 0 keeps the next tick from showing the box again.
void SelectRoleLayerUI::RuningTipTime(float seconds) {
    m_figure->catchUp();
    m_newFigure->catchUp();
    m_fIdleTime += seconds;
    if (m_fIdleTime <= longestStay) return;
    m_fIdleTime = 0;
    c_tcp_client::getSingleton()->close();
    widgets::showLinkBox("提示", "与服务器断开连接..", "确定", {this, &SelectRoleLayerUI::gotoSelectServer});
}

// The slots.

void SelectRoleLayerUI::ResetAllRole() {
    for (size_t index = 0; index < m_slots.size(); ++index) {
        RoleSlot& slot = m_slots[index];
        // A job outside the known types leaves the slot looking empty, with id 0, because fillSlot
        // uses the job as an index into the portraits and the names.
        const bool isTaken =
            index < roles().size() && roles()[index].job >= 0 && roles()[index].job < roleTypes;
        slot.createButton->setVisible(!isTaken);
        slot.selectButton->setVisible(isTaken);
        slot.highlight->setVisible(false);
        slot.roleId = 0;
        if (isTaken) fillSlot(slot, roles()[index]);
    }
    m_deleteButton->setEnabled(!roles().empty());
    if (roles().empty()) m_figure->undress();
}

void SelectRoleLayerUI::fillSlot(RoleSlot& slot, const RoleInfo& role) {
    constexpr const char* jobNames[] = {"战士", "法师", "道士"};
    slot.roleId = role.id;
    slot.roleType = role.job;
    // The job number holds class and sex: 5 gives 5 % 2 = 1, a woman, and 5 / 2 = 2, the third
    // name. Starting from a new outfit also drops what the slot's former role wore.
    slot.outfit = {.sex = static_cast<Sex>(role.job % 2)};
    takeWorn(slot.outfit.equipment, SelectRole::getInstance().GetVecEquipData(), role.id);
    takeWorn(slot.outfit.colors, SelectRole::getInstance().GetVecEquipHue(), role.id);
    slot.name->setString(role.name);
    slot.level->setString("等级:" + std::to_string(role.level));
    slot.job->setString(jobNames[role.job / 2]);
    slot.portrait->loadPIR(m_layout.portraits[role.job]);
}

// The one just made, else the one chosen before, else the first.
void SelectRoleLayerUI::AutoSelectOneRole() {
    m_enterButton->setEnabled(false);
    if (roles().empty()) return;
    // Taken and cleared in one step, so that the new role is preferred once and later refreshes
    // keep the player's own choice. With an empty list the return above leaves the name for the
    // next call.
    const std::string newName = std::exchange(m_strNewRoleName, "");
    auto rank = [&](const RoleSlot& slot) {
        if (slot.roleId <= 0) return 0;
        if (!newName.empty() && slot.name->getString() == newName) return 3;
        return slot.roleId == m_llSelRoleID ? 2 : 1;
    };
    // Of equal ranks the first slot wins. With ids 11, 12 and 13 and 12 remembered, the ranks are
    // 1, 2, 1 and 12 is chosen; if 13 bears the new name they are 1, 2, 3 and 13 is. When all
    // slots are empty the best has id 0 and nothing is selected.
    const auto best = std::ranges::max_element(m_slots, {}, rank);
    if (best->roleId > 0) UpdateSelRole(static_cast<int>(best - m_slots.begin()));
    if (!m_bReloadTag) EnterBtnBack();
}

// The slot must hold a role. All slots are restyled, which takes the highlight from the one chosen
// before.
void SelectRoleLayerUI::UpdateSelRole(int index) {
    const RoleSlot& chosen = m_slots[index];
    for (const RoleSlot& slot : m_slots) {
        const bool isChosen = &slot == &chosen;
        auto colorOf = [=](const SelectRoleLayout::SlotLabel& look) {
            return isChosen ? look.selected : look.normal;
        };
        slot.highlight->setVisible(isChosen);
        slot.portrait->loadPIR((isChosen ? m_layout.selectedPortraits : m_layout.portraits)[slot.roleType]);
        slot.name->setColor(colorOf(m_layout.name));
        slot.level->setColor(colorOf(m_layout.level));
        slot.job->setColor(colorOf(m_layout.job));
    }
    m_llSelRoleID = chosen.roleId;
    m_figure->dress(chosen.outfit);
}

void SelectRoleLayerUI::OnClickRole(int index) {
    const int64_t id = m_slots[index].roleId;
    if (id != 0 && id != m_llSelRoleID) UpdateSelRole(index);
}

// Searches the list afresh by id, so it gives null when the remembered role is no longer there.
// The pointer is good until the list changes.
const RoleInfo* SelectRoleLayerUI::selectedRole() const {
    const auto found = std::ranges::find(roles(), m_llSelRoleID, &RoleInfo::id);
    return found == roles().end() ? nullptr : &*found;
}

void SelectRoleLayerUI::ReadLastSelectRoleID() {
    m_llSelRoleID = ClientCfg::getInstance().getInt64("general", lastRoleSetting(), 0);
}

void SelectRoleLayerUI::SaveLastSelectRoleID() const {
    ClientCfg& settings = ClientCfg::getInstance();
    settings.setInt64("general", lastRoleSetting(), m_llSelRoleID);
    for (const RoleSlot& slot : m_slots) {
        if (slot.roleId == m_llSelRoleID) settings.setInt("general", "Sex", slot.outfit.sex == man);
    }
    settings.flush();
}

// Entering.

void SelectRoleLayerUI::OnClickEnter() {
    noteEnterStep(0);
    const RoleInfo* role = selectedRole();
    if (role && role->isBanned) return showNotice("该角色已经被封");
    CSoundMgr::getHinstance().stopBackGround(false);
    SaveLastSelectRoleID();
    noteEnterStep(1);
    SelectRole::getInstance().gameStart(m_llSelRoleID, role ? role->mapId : 0, m_bReloadTag);
    // While this is set EnterBtnBack does nothing, so neither another timer nor a refresh of the
    // roles can unlock the button before WaitEnterBtnBack clears it.
    m_bEnterWaiting = true;
    m_enterButton->setEnabled(false);
    startTimer({this, &SelectRoleLayerUI::WaitEnterBtnBack}, enterLock, 1);
}

void SelectRoleLayerUI::WaitEnterBtnBack(float) {
    m_bEnterWaiting = false;
    EnterBtnBack();
}

void SelectRoleLayerUI::EnterBtnBack() {
    if (m_bEnterWaiting) return;
    m_enterButton->setEnabled(
        std::ranges::any_of(m_slots, [](const RoleSlot& slot) { return slot.roleId > 0; }));
}

// Deleting and regaining.

void SelectRoleLayerUI::OnClickRemoveRole() {
    if (m_bReloadTag) return;
    const RoleInfo* role = selectedRole();
    // Locked while the question is open. Cancelling gives the button back at once; confirming
    // leaves it locked until the answer or the timer.
    m_enterButton->setEnabled(false);
    ask("要删除角色 [" + base::plainName(role ? role->name : "") + "] ?", this,
        {this, &SelectRoleLayerUI::DesideDeleteRole}, {this, &SelectRoleLayerUI::DesideCancle});
}

void SelectRoleLayerUI::DesideDeleteRole() {
    SelectRole::getInstance().deleteRole(m_llSelRoleID);
    // A timer left from the opening or an earlier deletion would otherwise unlock the button
    // before this request has had its full wait.
    stopTimer({this, &SelectRoleLayerUI::WaitToEnterTime});
    startTimer({this, &SelectRoleLayerUI::WaitToEnterTime}, enterLock, 1);  // should no answer come
}

// Ignores the id and reads the list again, so the role must already be gone from it. Clearing the
// choice lets the first remaining role be selected.
void SelectRoleLayerUI::DelRoleToUI(int64_t) {
    m_llSelRoleID = 0;
    ResetAllRole();
    AutoSelectOneRole();
}

void SelectRoleLayerUI::OnClickRegainRole() {
    if (m_bReloadTag || GetFindBackRoleFrameLayer()) return;
    addChild(FindBackRoleFrameUI::create(), popupOrder, regainFrameName);
}

FindBackRoleFrameUI* SelectRoleLayerUI::GetFindBackRoleFrameLayer() const {
    return dynamic_cast<FindBackRoleFrameUI*>(getChildByName(regainFrameName));
}

// Leaving.

void SelectRoleLayerUI::gotoSelectServer() {
    // Reached from the quit button and from the box shown after the longest stay; in the second
    // case the connection has been closed before.
    LoadGameToLua::getInstance().runLayoutScript();
    c_tcp_client::getSingleton()->close();
    CSoundMgr::getHinstance().stopBackGround(false);
    SelectRole::getInstance().onBackToLogin();
}
