// The small messages about roles: their names, switches and counters.
#include <algorithm>

#include "base/player_text.h"
#include "base/text.h"
#include "config/string_mgr.h"
#include "guild/guild_mgr.h"
#include "item/consign_manager.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "resource/sound_mgr.h"
#include "role/monster.h"
#include "role/progress_bars.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "social/chat_mgr.h"
#include "social/email_mgr.h"
#include "social/social_mgr.h"
#include "social/team_mgr.h"
#include "widgets/dialogs/tips.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

// Applies the server's smaller updates about roles, mostly one effect to a message. The handlers
// look up the role concerned, drop the message if it is not there, and pass the value on to the
// role or to a manager. Counters and the pending start of auto fight are kept in m_visit, and the
// own role's custom variables in a map that is filled and cleared by separate messages. The
// methods for leave experience at the end take plain numbers and share one wording for the amount.
void World::onRoleDayClear(const SIS_WORD_RoleDayClear& message) {
    constexpr int flagCount = 40, announcedFlag = 13, announcement = 2184;
    LocalPlayer* player = localPlayer();
    if (!player) return;
    // A short message leaves the later flags as they were, and entries beyond 40 are ignored.
    const int count = std::min(message.by_dayclear_size(), flagCount);
    // The tip appears when flag 13 goes from 0 to 1, so a repeated message does not show it again.
    // This has to run before the loop, which overwrites the old value, and the message needs at
    // least 14 entries to hold that flag.
    if (count > announcedFlag && message.by_dayclear(announcedFlag) == 1 &&
        player->getRoleDayClearInfo(announcedFlag) == 0) {
        showTip(announcement);
    }
    for (int flag = 0; flag < count; ++flag)
        player->setRoleDayClearInfo(flag, static_cast<uint8_t>(message.by_dayclear(flag)));
}

void World::onCreatureCallResult(const SIS_WORD_CreatureCallResult& message) {
    Role* role = findSubject(message.dw_creatureid());
    // The cast to Monster below relies on this test.
    if (!role || !role->IsMonster()) return;
    role->setOwnerID(message.dw_targetid());
    static_cast<Monster*>(role)->setOwnName(true);
    if (localPlayer() && localPlayer()->isTaoist())
        localPlayer()->setPetBySummon(static_cast<uint32_t>(role->getID()));
}

// The bodies of monsters go by themselves, and the player's own stays until he revives.
void World::onDeathBobyDisappear(const SIS_WORD_CreatureDeathBobyDisappear& message) {
    Role* role = findSubject(message.dw_id(), true);
    if (!role || !role->isDead() || role->IsMonster() || role == localPlayer()) return;
    // The position is copied now, because the role must not be touched once it is freed, and the
    // skeleton is laid down after that.
    const engine::Vec2 position = role->getPosition();
    role->stopAni();
    role->removeFromMap();
    roles().freeRole(message.dw_id());
    MapManager::getInstance().addSkeletionToMap(position);
}

void World::onHangUpSet(const SIS_WORD_HangUpSet& message) {
    SkillManager::getInstance().setHangUp(message.ul_open() == 1, 0);
}

void World::onNicknameColor(const SIS_WORD_NicknameColor& message) {
    Role* role = findSubject(message.ul_roleid());
    if (!role) return;
    // Each part keeps its low eight bits, so 255 stays and 256 would become 0. Color3 has no room
    // for alpha, which is set separately.
    role->setNameColor(engine::Color3{static_cast<uint8_t>(message.ul_red()),
                                      static_cast<uint8_t>(message.ul_green()),
                                      static_cast<uint8_t>(message.ul_blue())});
    role->setNameOpacity(message.ul_alpha());
}

void World::onAttackCityActivity(const SIS_WORD_AttackCityActivity& message) {
    SetAttackCityState(message.ui_activity());
}

void World::onSoundHelp(const SIS_WORD_SoundHelp& message) {
    constexpr int cryForHelp = 2;
    constexpr float earshot = 2000;
    // Only sound id 0 is acted upon, and the sender has to be known here, since his distance
    // decides.
    const Role* role = message.dw_soundid() == 0 ? findSubject(message.dw_roleid()) : nullptr;
    // The limit itself is out of earshot: a sender 1200 across and 1600 up is exactly 2000 away
    // and is not heard.
    if (role && localPlayer() && (role->getPosition() - localPlayer()->getPosition()).length() < earshot) {
        CSoundMgr::getHinstance().playSoundEffect(cryForHelp);
    }
}

void World::onRoleCustomVarLoad(const SIS_Role_Custom_var_Load& message) {
    if (!isOwnRole(message.role_id())) return;
    // A variable that is sent again replaces the old one, and those not in the list stay. Two keys
    // also take effect on the player right away, besides being stored.
    for (const st_custom_var& variable : message.var_list_()) {
        const std::string& key = variable.sz_key();
        (*GetRoleCustomVar())[key] = {key, variable.dw_value(), variable.sz_value(), variable.clear_type()};
        if (key == "change_footprint") localPlayer()->DoMyFootPrintMsg(variable.sz_value());
        if (key == "small_head_id") localPlayer()->DoMyHeadMsg(variable.sz_value());
    }
}

void World::onClearCustomver(const game::SIS_clear_custom_var& message) {
    const uint32_t type = message.clear_type();
    // The clear type came with each variable when it was loaded. Clearing type 1 removes the
    // entries stored with 1 and leaves the rest.
    std::erase_if(*GetRoleCustomVar(), [type](const auto& entry) { return entry.second.clear_type == type; });
}

void World::onChangePlayerIDName(const game::SIS_modify_role_name& message) {
    const int64_t id = message.role_id();
    const std::string& sent = message.new_name();
    // The name may come in either of two encodings. Bytes that are valid UTF-8 are kept, and
    // others are taken for GBK and converted, so that what follows deals with UTF-8 alone.
    const std::string name = utf8_check(sent.data(), sent.size()) ? sent : GBKToUTF8(sent);
    if (Role* role = isOwnRole(id) ? localPlayer() : roles().findRoleOny(id))
        role->setName(base::plainName(name));

    // The managers are told even if the role is not around, because they keep names by id on their
    // own. They get the whole name, while the role got it through plainName.
    ChatMgr::getInstance().ChangeIDName(id, name);
    TeamMgr::getInstance().ChangeIDName(id, name);
    SocialMgr::getInstance().ChangeIDName(id, name);
    GuildMgr::getInstance().ChangeIDName(id, name);
    EmailMgr::getInstance().ChangeIDName(id, name);
    PackageManager::getInstance().ChangeIDName(id, name);
    ConsignManager::getInstance().ChangeIDName(id, name);
}

void World::onSetPlayerCallName(const game::SIS_role_call_name& message) {
    if (Player* player = findPlayer(message.role_id())) player->SetCallName(message.call_name());
}

void World::onSetPlayerVIP(const game::SIS_role_vip_info& message) {
    if (Player* player = findPlayer(message.role_id())) player->setVIPLevel(message.vip_level());
}

void World::onSetAutoPlay(const game::SIS_start_auto_run& message) {
    const bool starts = message.start_() == 1;
    LocalPlayer* player = localPlayer();
    AutoActionMgr& autoFight = AutoActionMgr::getInstance();
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    // A start counts as pending only while there is a player to carry it out. An order to stop
    // clears the flag.
    m_visit.autoFightPending = starts && player;
    roles().FreePass();
    if (starts) {
        // This wipes the point the player was last sent to by touch, so that it does not compete
        // with auto fight.
        SetTouchRunPos(-1, -1);
        settings.SetOpenAutoFightPickItem(false);
        settings.SetRefuseAutoCommand(RefuseAuto::none);
        autoFight.InitAutoFightData(true);
    } else {
        if (player) player->SetAutoFightPower(false);
        autoFight.SetAutoFightStart(false);
        autoFight.InitAutoFightData(false);
        // Coordinates of zero or less mean that no touched point is set, as with the -1 written
        // above. With (300, 200) the player is on his way there by touch and is not stopped.
        const engine::Vec2 touched = roles().GetTouchRunPos();
        if (player && touched.x <= 0 && touched.y <= 0) player->StopMove();
    }
    // The setting is switched last in both cases, after the auto fight data has been prepared or
    // reset.
    settings.SetAutoFight(starts);
}

void World::onSetActivity(const game::SIS_update_activity_count& message) {
    for (const auto& activity : message.list_())
        m_visit.activityCounts[activity.activity_id()] = activity.activity_count();
}

void World::onRoleAttackTimeResult(const SIS_Role_GlobalVariable& message) {
    // The server sends thousandths and the fields hold whole units: 1500 becomes 1.5. The f makes
    // it a floating division, which keeps the fraction. The fields are static and so apply to all
    // roles.
    Role::gRoleAttackTime = message.dw_attack_time() / 1000.f;
    Role::gRoleMagicTime = message.dw_magic_time() / 1000.f;
    Role::gRolePreAttackTime = message.dw_prepare_time() / 1000.f;
    Role::gRoleAttackEndTime = message.dw_attackend_time() / 1000.f;
}

void World::onUseProgress(const game::SIS_progerss_bar& message) {
    UseItemProgressUI* bar = ProgressBars::getInstance().getUseItemBar();
    if (!bar || !localPlayer()) return;
    // The bar is given the names of what to call when it is done or broken off, together with
    // their parameter.
    bar->RunUseItemProgress(localPlayer()->getID(), message.bar_time(), message.bar_title(),
                            message.bar_ove_fun(), message.bar_break_fun(), message.bar_param());
}

void World::onInitActiveInfo(const tagActiveData& activities) {
    if (localPlayer()) localPlayer()->setActiveData(activities);
}

static std::string describeLeaveExp(int amount) {
    constexpr int textBefore = 13018, textAfter = 13019;
    // The amount stands between two configured texts, so the wording can change without the code.
    // The chat line and the tip both use it.
    return config::text(textBefore) + std::to_string(amount) + config::text(textAfter);
}

void World::onGetLeaveExp(int amount) {
    if (amount > 0) ChatMgr::getInstance().addSystemLine(describeLeaveExp(amount));
}

void World::onGetLeaveExpInfo(int amount, int kind) {
    // Zero is ignored here, so this cannot clear a stored amount; onPickupLeaveExp does that.
    if (localPlayer() && amount != 0) localPlayer()->setLeaveExp(amount, kind);
}

void World::onPickupLeaveExp(int amount, int result) {
    constexpr int pickedUp = 0, refused = 20, refusalText = 164;
    if (result == refused) showTip(refusalText);
    // Past this point the pickup succeeded. A refusal has shown its tip, and other results end
    // without a word and leave the stored amount alone.
    if (result != pickedUp) return;
    if (amount > 0) showTip(describeLeaveExp(amount));
    // The stored amount is cleared even if the amount picked up was zero and no tip appeared.
    if (localPlayer()) localPlayer()->setLeaveExp(0, 0);
}
