// Requests about the own role: mount, costume and battle mode.
#include "map/instance_mgr.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"

namespace {

// The enumerators convert to plain int, so they can be handed to showTip as they are.
enum Refusal : int {
    trainedEnoughToday = 2187,
    mountAtHighestLevel = 2197,
    busySitting = 2199,
    insideInstance = 2200,
};

}  // namespace

// The mount.

bool RoleManager::mayMount() const {
    // Without an own player the answer is no, and no tip is shown.
    if (!m_pLocalPlayer) return false;
    const bool sits = m_pLocalPlayer->isInRoleStateAny(Attribute::coPractice) ||
                      m_pLocalPlayer->isInRoleStateAny(Attribute::stall);
    if (!sits && !InstanceMgr::getInstance().IsPlayerInInstanceMap()) return true;
    // Sitting is named first when both reasons apply.
    showTip(sits ? busySitting : insideInstance);
    return false;
}

void RoleManager::sendRideMsg() {
    // Asks for the sake of the tip; the request itself goes out in BeginSendRideMsg.
    if (m_pLocalPlayer && m_pLocalPlayer->isStandStatus()) mayMount();
}

void RoleManager::BeginSendRideMsg() {
    if (mayMount()) net::send(ID_COMMAND_WORD_C_BeginRide);
}

void RoleManager::sendUnRideMsg() {
    if (m_pLocalPlayer && m_pLocalPlayer->isStandStatus()) net::send(ID_COMMAND_WORD_C_CancelRide);
}

// No server takes this request any more; only its refusals are left.
void RoleManager::togRide(int) {
    constexpr int dayCounter = 6, mostADay = 30, highestLevel = 120;
    if (!m_pLocalPlayer) return;
    // The daily limit is looked at before the level, so a player at both limits sees just the
    // first tip.
    if (m_pLocalPlayer->getRoleDayClearInfo(dayCounter) >= mostADay) {
        showTip(trainedEnoughToday);
    } else if (m_pLocalPlayer->getRideLv() >= highestLevel) {
        showTip(mountAtHighestLevel);
    }
}

void RoleManager::setRideMax(int count) {
    // Starts a new count but keeps the number already loaded; reSetProgress is what zeroes both.
    m_nRideLoadMax = count;
    m_bRideRealFinish = false;
}

void RoleManager::reSetProgress() {
    m_nRideLoadMax = m_nRideLoaded = 0;
    m_bRideRealFinish = true;
}

float RoleManager::getCurrentValue() const {
    // A percentage: 1 of 4 gives 25. The test for 0 keeps an unset maximum from being divided by.
    return m_nRideLoadMax == 0 ? 0 : m_nRideLoaded * 100 / m_nRideLoadMax;
}

bool RoleManager::isLoadFisnish() const {
    return m_pLocalPlayer && m_pLocalPlayer->isLoadFisnish();
}

// The costume and the battle mode change when the server says so.

void RoleManager::SendShowFashionClothse(int mode) {
    // The request carries both settings, so the one that is not changing is sent with its present
    // value.
    if (m_pLocalPlayer) SendShowFashionWeaponAndClothes(m_pLocalPlayer->getFashionWeapon(), mode);
}

void RoleManager::SendShowFashionWeapon(int mode) {
    if (m_pLocalPlayer) SendShowFashionWeaponAndClothes(mode, m_pLocalPlayer->getFashionEquip());
}

void RoleManager::SendShowFashionWeaponAndClothes(int weaponMode, int clothesMode) {
    const LocalPlayer* player = m_pLocalPlayer;
    // Nothing is sent when both settings already hold.
    if (!player || (weaponMode == player->getFashionWeapon() && clothesMode == player->getFashionEquip()))
        return;
    SIC_Other_SetFashion request;
    request.set_n_fashion(clothesMode);
    request.set_n_weapon(weaponMode);
    net::send(ID_COMMAND_Other_C_SetFashion, request);
}

void RoleManager::SetBattleMode(int mode) {
    SIC_WORD_SetNewPKValue request;
    request.set_e_newstate(mode);
    // The own attribute is not touched here; onRoleBattleMode sets it from the answer or reports
    // the refusal.
    net::send(ID_COMMAND_WORD_C_SetNewPKValue, request);
}
