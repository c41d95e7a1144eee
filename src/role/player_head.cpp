// Player: its head display, its title, and the level-ups that are shown one after the other.
#include "base/player_text.h"
#include "lua/event_manage.h"
#include "resource/sound_mgr.h"
#include "role/own_values.h"
#include "role/player.h"
#include "role/player_title_ui.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/cpp_lua.h"

namespace {

constexpr int levelUpEffect = 1000043, levelUpSound = 9;

// Any value but 0 counts as on. The switches that hide something are therefore negated by their
// callers.
bool isOn(int setting) {
    return AutoGameSetMgr::getInstance().GetAutoGameFunEvent(setting) != 0;
}

void showExperience(int64_t current, int64_t maximum) {
    CppLua::getInstance().UpdateNodeShowValue(current, maximum, ESV_EXP);
}

}  // namespace

void Player::initBloodUi() {
    // The head display has to exist first, since ShowName and ShowClass do nothing without it.
    initBloodUiEx(RoleHeadBloodUi::playerKind);
    updateBloodUIState();
}

void Player::updateBloodUIState() {
    setTitlePart(!isOn(GameSwitch::hideTitles));
    ShowName(isOn(GameSwitch::playerNames));
    ShowClass(isOn(GameSwitch::guildNames));
    showNameLight(isOn(GameSwitch::playerNameLight));
    setWing(!isOn(GameSwitch::hideWings));
}

void Player::ShowName(bool show) {
    if (m_headUi) m_headUi->showName(show);
}

void Player::ShowClass(bool show) {
    if (m_headUi) m_headUi->showGuildName(show);
}

// A call name is the server's text of several lines; the head display shortens each of them.
void Player::SetCallName(const std::string& name) {
    constexpr size_t mostCharacters = 1000;
    // What is kept, and returned by GetCallName, is the readable text and not the server's own.
    m_callName = base::readableText(name.c_str(), mostCharacters);
    if (m_headUi) m_headUi->setCallName(m_callName);
}

void Player::setVIPLevel(int level) {
    // Kept even without a head display, so getVIPLevel answers in either case.
    m_vipLevel = level;
    if (m_headUi) m_headUi->setVip(level);
}

void Player::ResetBoodDataPos(int row) {
    if (m_headUi) m_headUi->ResetTextPos(row);
}

void Player::UpdateBloodAllPos() {
    if (m_headUi) m_headUi->UpdateAllPos();
}

void Player::ResetBloodNameSize() {
    if (m_headUi) m_headUi->ResetNameSizeAndStroke();
}

void Player::ResetBloodHpShow() {
    if (m_headUi) m_headUi->ResetHPShow();
}

void Player::ResetBloodHpPointShow() {
    if (m_headUi) m_headUi->ResetHPPointShow();
}

// Title.

void Player::InitTitleUI() {
    // Made once and then reused; ClearTitleUi empties it but does not remove it.
    if (m_titleUi) return;
    m_titleUi = PlayerTitleUi::create();
    m_titleUi->setTitlePartShow(!isOn(GameSwitch::hideTitles));
    m_titleUi->SetFatherOutsideVisible(isVisible());
    m_titleUi->SetCurAvatarID(m_avatarId, false);
    m_titleUi->SetTitleGray(IsPlayerDeadView());
    m_titleUi->addToWorld();
}

void Player::setCurTille(int index, int titleId, bool shown) {
    setCurTilleData(index, titleId, shown);
    updateTitleUi();
}

void Player::updateTitleUi() {
    // The old title goes first, so a player whose title is no longer shown ends up with none. Past
    // the next line InitTitleUI guarantees that m_titleUi is set.
    ClearTitleUi();
    if (!m_titleShown) return;
    InitTitleUI();
    m_titleUi->setTitle(m_titleId, getSex());
    m_titleUi->SetRide(isRider());
    UpdateTitlePos();
}

void Player::ReplayTitleUI() {
    if (m_titleUi) m_titleUi->Replay();
}

void Player::ClearTitleUi() {
    if (m_titleUi) m_titleUi->clear();
}

void Player::setTitlePart(bool show) {
    if (!m_titleUi) return;
    m_titleUi->update(isRider());
    m_titleUi->setTitlePartShow(show);
}

void Player::SetTitleOutSideView(bool visible) {
    if (m_titleUi) m_titleUi->SetFatherOutsideVisible(visible);
}

// Level-ups.

void Player::runLevelUpEffect() {
    addEffectBufferID(levelUpEffect, true);
}

// Runs one step of a climb to m_cycle.endLevel; 0 means that none is running. The level itself
// tells when the climb is over, so the call after the last step does the clearing.
void Player::PlayCycleLevelUpEffect(float seconds) {
    if (m_cycle.endLevel == 0) return;
    if (m_cycle.endLevel <= getLevel()) {
        // The whole cycle is reset, its wait and bar included. If the level equals the target
        // nothing is left to do; if it is already above, as 40 with a target of 38, it is set to
        // 38 without an effect.
        const int level = std::exchange(m_cycle, {}).endLevel;
        if (level == getLevel()) return;
        changeLevel(level);
        if (isLocalPlayer()) OwnValues::getInstance().UpdateHpMpExp();
        return;
    }
    // The wait starts at 0, so the first step comes at once; later ones are a second apart unless
    // showNextOwnLevel shortens it.
    if ((m_cycle.wait -= seconds) >= 0) return;
    m_cycle.wait = 1;
    // Without the step-by-step display the level jumps to the target with a single effect.
    if (!OwnValues::getInstance().IsCyclePlayLevelUp())
        changeLevel(m_cycle.endLevel);
    else if (!isLocalPlayer())
        changeLevel(getLevel() + 1);
    else if (!showNextOwnLevel())
        return;
    // The level has changed by now; a player out of sight just misses the effect and the sound.
    if (!isVisible()) return;
    runLevelUpEffect();
    CSoundMgr::getHinstance().playSoundEffect(levelUpSound);
}

// The bar of experience is shown full for a moment first; false while it is.
bool Player::showNextOwnLevel() {
    const LocalPlayer& player = static_cast<LocalPlayer&>(*this);
    // Calls alternate between filling the bar and rising. From 10 to 12: full bar, 0.2 seconds,
    // level 11, a second, full bar, 0.2 seconds, level 12.
    m_cycle.barIsFull = !m_cycle.barIsFull;
    const bool rises = !m_cycle.barIsFull;
    if (rises)
        changeLevel(getLevel() + 1);
    else
        m_cycle.wait = 0.2f;
    // Read after changeLevel, which refreshes the maximum. At the last level the real experience
    // is shown; before it, the bar stays full.
    showExperience(getLevel() == m_cycle.endLevel ? player.getCurLevelExp() : player.getMaxLevelExp(),
                   player.getMaxLevelExp());
    return rises;
}

void Player::changeLevel(int level) {
    setLevel(level);
    // For other players the number is all that changes; the panel, the Lua event and the
    // experience limits belong to the local player.
    if (!isLocalPlayer()) return;
    CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_LEVEL);
    raiseLuaEvent(LuaEvent::UPDATE_ROLE_LEVEl, "%i", level);
    static_cast<LocalPlayer*>(this)->updateCurMaxExp();
}
