// The own role's title, experience and looks.
#include "base/text.h"
#include "config/string_mgr.h"
#include "config/tables.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Title.pb.h"
#include "role/player_title_ui.h"
#include "role/role_fabao_node.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tips.h"
#include "widgets/windows.h"

namespace {

enum LeaveExpType : int { doubled = 2, tripled = 3 };
enum ProfileText : int { notEnoughMoney = 164, askDoubled = 2293, askTripled = 2294 };

// The type is itself the factor, so it enters the price as a number: tripled with a count of 5
// costs 3 * 3 * 5 = 45. The 64-bit constant stands first, so the whole product is computed in 64
// bits.
int64_t priceOf(int type, int count) {
    constexpr int64_t perFactor = 3;
    return perFactor * type * count;
}

// The pieces are separated by "#": "12#7" gives 12 and 7, in that order, and callers take the
// first as the one in use. A piece that doesn't begin with a number becomes 0, because atoi
// reports no failure.
std::vector<int> readNumbers(const std::string& text) {
    std::vector<int> numbers;
    for (const std::string& piece : base::split(text, "#")) numbers.push_back(atoi(piece.c_str()));
    return numbers;
}

}  // namespace

// The title.

void LocalPlayer::sendInitTitle() {
    SIC_Title_GetAllTitles request;
    request.set_dw_roleid(getID());
    net::send(ID_COMMAND_Title_C_GetAllTitles, request);
}

// Only sends the request; m_title stays as it was until insterTitle, SetTitleShow or removeTitle
// changes it.
void LocalPlayer::sendSetTitle(uint32_t id) {
    SIC_Title_UseTitle request;
    request.set_dw_roleid(getID());
    request.set_dw_titleid(id);
    request.set_n_index(0);
    net::send(ID_COMMAND_Title_C_UseTitle, request);
}

void LocalPlayer::sendRemoveTitle(uint32_t id) {
    SIC_Title_StopTitle request;
    request.set_dw_roleid(getID());
    request.set_n_titleid(id);
    net::send(ID_COMMAND_Title_C_StopTitle, request);
}

void LocalPlayer::sendShowTitle(uint32_t id, bool show) {
    SIC_Title_ShowActiveTitle request;
    request.set_dw_titleid(id);
    request.set_b_show(show);
    net::send(ID_COMMAND_Title_C_ShowActiveTitle, request);
}

// A title in another state is ignored and leaves the present one standing. Nothing is redrawn
// here; that takes a call of UpdateShowTitle.
void LocalPlayer::insterTitle(const tagTitleData& title) {
    if (title.state == tagTitleData::shown) m_title = title;
}

void LocalPlayer::SetTitleShow(uint32_t id, int show) {
    m_title.id = id;
    m_title.state = show;
    UpdateShowTitle();
}

// Removing a title other than the current one must not touch the display, hence the comparison
// before clearTitle.
void LocalPlayer::removeTitle(uint32_t id) {
    if (id != m_title.id) return;
    clearTitle();
    UpdateShowTitle();
}

void LocalPlayer::UpdateShowTitle() {
    InitTitleUI();
    // Both an id and the shown state are needed. Otherwise the slot receives -1 and false, which
    // is also how SetTitleShow hides a title while m_title keeps its id.
    const bool shows = m_title.id != 0 && m_title.state == tagTitleData::shown;
    setCurTilleData(0, shows ? static_cast<int>(m_title.id) : -1, shows);
    if (m_titleUi) m_titleUi->SetRide(isRider());
    updateTitleUi();
}

// Experience.

void LocalPlayer::updateCurMaxExp() {
    constexpr int keysPerClass = 100000;
    const bool hasClass = getAttribute(Attribute::profession) == getRoleType();
    // Rows for a class lie 100000 apart. Level 80 with role type 2 reads row 200080 once the
    // profession attribute equals the role type, and the plain row 80 before that. Without a row
    // the former maximum stays.
    const int key = getLevel() + (hasClass ? getRoleType() * keysPerClass : 0);
    const ConfigTable::PlayerMaxExp* row = ConfigTable::PlayerMaxExpConfig::s_kInstance.Get(key);
    if (row) m_maxLevelExp = atoll(row->MaxExp.c_str());
}

void LocalPlayer::setLeaveExp(int amount, int count) {
    m_leaveExp.amount = amount;
    m_leaveExp.count = count;
}

// No server takes the pick-up itself any more; the question and the refusal are left.
void LocalPlayer::SendPickupLeaveExp(int type) {
    if (m_leaveExp.amount <= 0 || m_leaveExp.count == 0 || (type != doubled && type != tripled)) return;
    // Stored before the box opens, because the button's callback carries no arguments and
    // ConfirmPickupLeaveExp reads the choice from here.
    m_leaveExp.chosenType = type;
    std::string question = config::text(type == doubled ? askDoubled : askTripled);
    replace_str(question, "**", std::to_string(priceOf(type, m_leaveExp.count)));
    MessageBoxUi* box = MessageBoxUi::createWithTwoBtn("提示", question.c_str(), "确定", "取消");
    if (!box) return;
    // The callback captures nothing and looks the player up when the button is pressed, so a box
    // that outlasts the player holds no dangling pointer.
    box->okPressed().connect([] {
        if (LocalPlayer* player = RoleManager::getInstance().getLocalPlayer())
            player->ConfirmPickupLeaveExp();
    });
    widgets::Windows::getInstance().showDialog(box);
}

void LocalPlayer::ConfirmPickupLeaveExp() {
    // Worked out anew from m_leaveExp, so a setLeaveExp while the box was open changes the price
    // that is compared with the purse.
    const int64_t price = priceOf(m_leaveExp.chosenType, m_leaveExp.count);
    if (PackageManager::getInstance().GetCoin(ECT_Yuanbao) < price) showTip(notEnoughMoney);
}

// Looks.

void LocalPlayer::DoMyFootPrintMsg(const std::string& text) {
    m_ownedFootPrints = readNumbers(text);
    if (m_ownedFootPrints.empty()) return;
    // The first number is the one worn. With an empty list the method has already returned,
    // leaving the former level and node alone.
    SetFootPrintLevel(m_ownedFootPrints.front());
    InitFootNode();
}

void LocalPlayer::DoMyHeadMsg(const std::string& text) {
    m_ownedHeadFrames = readNumbers(text);
    if (!m_ownedHeadFrames.empty()) m_headFrame = m_ownedHeadFrames.front();
    // Raised even when the list was empty; the event then carries the frame that was set before.
    raiseLuaEvent(LuaEvent::PLAYER_FaceChange, "%i", m_headFrame);
}

void LocalPlayer::UpdateMyPlayerEquipHue(int slot) {
    // The slots that are seen, by the costume's mode.
    constexpr int weapons[] = {EquipPos::weapon, 102, 33};
    constexpr int clothes[] = {EquipPos::body, EquipPos::secondBody, EquipPos::costume};
    auto isShown = [slot](const int(&slots)[3], int mode) {
        // The mode is the index into the slots, so its range is checked first. With weapon mode 2,
        // for example, only slot 33 counts as seen, and a mode outside 0 to 2 shows none.
        return mode >= 0 && mode < 3 && slots[mode] == slot;
    };
    const bool isWeapon = isShown(weapons, getFashionWeapon());
    if (!isWeapon && !isShown(clothes, getFashionEquip())) return;

    const ItemDataInfo* item = PackageManager::getInstance().getWorn(slot);
    if (item) setPartHue(switchBodyIndex(isWeapon ? DISPLAY_WEAPON : DISPLAY_BODY), item->m_nHue);
    // Stands outside the check for an item, so it also runs when the body slot has become empty.
    if (slot == EquipPos::body) UpdateActorCloakAndTergiteHue();
}

void LocalPlayer::ResetRoleHeadBlood() {
    if (m_headUi) m_headUi->CloseTalk();
}

void LocalPlayer::FaBaoBack() {
    if (m_fabao) m_fabao->InitAction(getRoleDir());
}
