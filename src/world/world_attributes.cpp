// Death and revival, levels, experience and the attributes of all creatures.
#include "base/player_text.h"
#include "base/text.h"
#include "config/string_mgr.h"
#include "login/role_state.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "render/effect_font_manager.h"
#include "resource/sound_mgr.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/tips.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

namespace {

// Attributes of the player with rules of their own.
constexpr int silentAttribute = 7;      // the scripts aren't told
constexpr int announcedAttribute = 73;  // a gain is written into the chat

constexpr int gainText = 2124;
constexpr int levelUpSound = 9;

// Subtracts as unsigned numbers, because a signed subtraction of two values far apart could
// overflow, which is undefined. Otherwise it is the plain difference: 5 after 8 gives -3.
int64_t difference(int64_t value, int64_t before) {
    return static_cast<int64_t>(static_cast<uint64_t>(value) - static_cast<uint64_t>(before));
}

// Answers an empty name when the message names no killer or the killer isn't among the known
// roles. For a player the name in the message goes first, and looking up the id in the chat is the
// fallback.
std::string nameOfKiller(const SIS_WORD_RoleDead& death) {
    const Role* killer = death.dw_srcroleid() != 0 ? roles().findRole(death.dw_srcroleid()) : nullptr;
    if (!killer) return "";
    if (!killer->IsPlayer()) return killer->getNameUtf8();
    return !death.w_name().empty() ? base::plainName(death.w_name())
                                   : ChatMgr::getInstance().GetPlayerNameWithID(killer->getID());
}

void killOwnRole(LocalPlayer& player, const SIS_WORD_RoleDead& death) {
    raiseFaceAct(FaceAct::died);
    player.tell(eMessage::dead);
    if (AutoGameSetMgr::getInstance().GetAutoFight()) stopAutoFight();
    showWorldGrey(true);
    openReviveWindow(nameOfKiller(death));
    player.setAttribute(Attribute::dead, 1);
    player.setExitAttackState();
    raiseFaceAct(FaceAct::died);
}

void killOther(Role& role, const SIS_WORD_RoleDead& death) {
    // What is needed later is copied now, since the role may be gone after doDead. That is also
    // why the body is looked up again by its id, and left alone when it isn't found.
    const int64_t id = role.getID();
    const bool isPlayer = role.IsPlayer(), isMonster = role.IsMonster();
    role.doDead();  // may take a monster off the map at once
    if (isMonster) {
        if (AutoActionMgr& autoFight = AutoActionMgr::getInstance(); autoFight.isRuning())
            autoFight.DeleteMissMonster(id);
        if (Role* body = roles().findRoleOny(id)) restartCorpseTime(*body);
    }
    if (!isOwnRole(death.dw_srcroleid())) return;
    if (localPlayer()->HadAutoFightPower()) roles().FreePass();
    if (isPlayer) raiseFaceAct(FaceAct::killedPlayer);
}

int reviveErrorText(uint32_t error) {
    return error == 56 ? 2130 : error == 59 ? 2129 : 2131;
}

// Call it before the new value is stored.
void floatManaChange(const Role& role, int64_t value, bool onSelf) {
    // Measured against the mana still stored in the role. If the new value were stored first, the
    // change would be 0 and nothing would float.
    const int64_t change = difference(value, role.getRoleMP());
    if (change == 0) return;
    EffectFontManager::getInstance().AddHpChange(
        change, change < 0 ? HpChangeKind::manaLoss : HpChangeKind::manaGain, false, role.getPosition(),
        std::trunc(MapManager::getInstance().getMaxZOrderAtPoint({})), role.getRoleDir(), onSelf,
        role.IsPlayer(), true);
}

}  // namespace

void World::onRoleDead(const SIS_WORD_RoleDead& message) {
    if (isOwnRole(message.dw_roleid())) return killOwnRole(*localPlayer(), message);
    if (Role* role = findSubject(message.dw_roleid())) killOther(*role, message);
}

void World::onRoleRevive(const SIS_WORD_RoleRevive& message) {
    const bool isOwn = isOwnRole(message.dw_roleid());
    if (message.dw_error() != 0) {
        // When two requests were sent and the first one worked, the refusal of the second finds
        // the player alive and is dropped. Refusals for others are dropped too.
        if (!isOwn || !localPlayer()->isDead()) return;  // a second wish comes too late
        showTip(reviveErrorText(message.dw_error()));
        return openReviveWindow("");
    }
    Role* role = findSubject(message.dw_roleid());
    if (!role) return;
    if (isOwn) raiseFaceAct(FaceAct::revived);
    role->setAttribute(Attribute::dead, 0);
    role->tell(eMessage::revive);
    if (!isOwn) return;
    showWorldGrey(false);
    DoDeleteLayer(reviveWindow);
}

// What a change alone and one of a batch have in common.
void World::changeOwnAttribute(int id, int64_t value) {
    // The id comes straight from the server's message. One outside 0 to lastServerAttribute is
    // neither stored nor announced.
    if (id < 0 || id > lastServerAttribute) return;
    LocalPlayer& player = *localPlayer();
    const int64_t before = player.getAttribute(id);
    if (id == Attribute::mp && m_bShowMPFly) floatManaChange(player, value, true);
    player.setAttribute(id, value);
    tellAttributeChange(id, before, value);
}

// The scripts get the id and the amount of the change, not the new value: from 100 to 130 they get
// 30. Equal values and the silent attributes raise nothing.
void world::tellAttributeChange(int id, int64_t before, int64_t now) {
    const bool isSilent = id == silentAttribute || id == Attribute::mp || id == Attribute::groundSpeed ||
                          id == Attribute::rideSpeed;
    if (now != before && !isSilent)
        raiseLuaEvent(LuaEvent::UPDATE_ROLE_ATTRI, "%i%ll", id, difference(now, before));
}

// Speeds and the announced attribute pass by changeOwnAttribute here, so they raise no
// UPDATE_ROLE_ATTRI. Everything else takes the common way.
void World::onSingleRoleAttChange(const SIS_WORD_SingleRoleAttChange& message) {
    LocalPlayer* player = localPlayer();
    if (!player) return;
    const int id = message.e_type();
    const int64_t value = message.n_value();
    if (id == Attribute::groundSpeed) {
        player->setRoleAttSpeed(static_cast<int>(value));
    } else if (id == Attribute::rideSpeed) {
        player->setAttribute(Attribute::rideWalkSpeed,
                             login::stepsPerMinute(value, 1000));  // in a batch the unit is 10000
    } else if (id == announcedAttribute) {
        // The gain has to be taken before the new value is stored. Going from 40 to 55 puts 15 in
        // the place of ** in the chat line; an equal or lower value is stored without a line.
        const int64_t gain = difference(value, player->getAttribute(id));
        player->setAttribute(id, value);
        if (gain < 1) return;
        std::string line = config::text(gainText);
        replace_str(line, "**", std::to_string(gain));
        ChatMgr::getInstance().addSystemLine(line);
    } else {
        changeOwnAttribute(id, value);
        if (id == Attribute::hp || id == Attribute::mp) UpdateHpMpExp();
    }
    UpdatePlayerPower();
}

void World::onMutipleRoleAttChange(const SIS_WORD_MutipleRoleAttChange& message) {
    LocalPlayer* player = localPlayer();
    if (!player) return;
    // Emptied first, so that what the list holds after the loop comes from this batch alone.
    player->clearAttributeChanges();
    for (const st_RoleAttValue& entry : message.s_attvalue()) {
        if (entry.e_type() == Attribute::groundSpeed) {
            player->setRoleAttSpeed(static_cast<int>(entry.n_value()));
            player->setAttribute(Attribute::groundSpeed, entry.n_value());
        } else if (entry.e_type() == Attribute::rideSpeed) {
            player->setAttribute(Attribute::rideWalkSpeed, login::stepsPerMinute(entry.n_value()));
        } else {
            // The announced attribute takes this way too: within a batch its gain is told to the
            // scripts and not written into the chat.
            changeOwnAttribute(entry.e_type(), entry.n_value());
        }
    }
    UpdateHpMpExp();
    UpdatePlayerPower();
    // The event carries no values and comes at most once for a batch, however many attributes have
    // changed.
    const bool isWanted =
        AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::attributeChangeEvent) == 1;
    if (isWanted && !player->getAttributeChanges().empty())
        raiseLuaEvent(LuaEvent::UPDATE_CHANGE_ARRIBUTE, "");
}

void World::changeRemoteAttribute(Role& role, int id, int64_t value) {
    if (id == Attribute::mp && m_bShowMPFly) floatManaChange(role, value, false);
    role.setAttribute(id, value);
    // Only life and mana concern the head displays. The role that getFindOutRole names raises two
    // events, its own and the one sent for any role.
    if (id != Attribute::hp && id != Attribute::mp) return;
    const std::string roleId = std::to_string(role.getID());
    if (role.getID() == roles().getFindOutRole())
        raiseLuaEvent(LuaEvent::UPDATE_SelectRoleHead_HP, "%s", roleId);
    raiseLuaEvent(LuaEvent::UPDATE_AnyRoleHead_HP, "%s", roleId);
}

void World::onSingleRemoteAttChange(const SIS_WORD_SingleRemoteAttChange& message) {
    if (Role* role = findSubject(message.dw_roleid()))
        changeRemoteAttribute(*role, message.e_type(), message.n_value());
}

void World::onMutipleRemoteAttChange(const SIS_WORD_MutipleRemoteAttChange& message) {
    // The player's own role is left out here. The reference keeps the role alive through the loop,
    // as each entry may raise events for the scripts.
    const engine::Ref<Role> role =
        isOwnRole(message.dw_roleid()) ? nullptr : findSubject(message.dw_roleid());
    if (!role) return;
    for (const st_RoleAttValue& entry : message.s_value())
        changeRemoteAttribute(*role, entry.e_type(), entry.n_value());
}

void World::onChangeRoleLevel(const SIS_WORD_ChangeRoleLevel& message) {
    Player* player = findPlayer(message.dw_roleid());
    if (!player) return;
    const int level = message.n_level();
    // While the level-up is played in a cycle, the new level is only handed over as the one to end
    // with; nothing below happens, not even setLevel.
    if (IsCyclePlayLevelUp()) return player->SetCycleEndLevel(level);

    // Compared before setLevel overwrites the old level. From 30 to 31 the effect and the sound
    // play; the same or a lower level is stored quietly.
    if (player->isVisible() && player->getLevel() < level) {
        player->runLevelUpEffect();
        CSoundMgr::getHinstance().playSoundEffect(levelUpSound);
    }
    player->setLevel(level);
    if (player != localPlayer()) return;
    raiseLuaEvent(LuaEvent::UPDATE_ROLE_LEVEl, "%i", level);
    CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_LEVEL);
    localPlayer()->updateCurMaxExp();
    UpdateHpMpExp();
}

void World::onChangeRoleExp(const SIS_WORD_ChangeRoleExp& message) {
    if (!localPlayer()) return;
    // n_exp replaces the stored experience and isn't added to it; n_change serves only the notice,
    // which is left out when it is 0.
    localPlayer()->setCurLevelExp(message.n_exp());
    UpdateHpMpExp();
    if (message.n_change() != 0)
        raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", "EXP", std::to_string(message.n_change()), 0);
}
