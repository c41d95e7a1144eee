// Casts, hits and the numbers that they cost.
#include "base/text.h"
#include "config/string_mgr.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/points.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "render/effect_font_manager.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "resource/sound_mgr.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"
#include "skill/svr_config_msg.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;
using engine::Vec2;

namespace {

// Why the server refuses a cast. Most others have a text in the table of strings.
enum CastError : uint32_t {
    none = 0,
    failed = 7,
    outOfRange = 11,
    noMana = 13,
    itemUnusable = 40,
    chargeBlocked = 64
};

// Values in the definitions of skills.
constexpr int selfTarget = 7;    // of SkillTarget
constexpr int rushingSkill = 6;  // of WarriorType: like the charge, it is shown by the move that follows

bool isCharge(int skillId) {
    return SkillManager::isSkill(SkillType::charge, skillId);
}

// The server uses the height of the caster's position as a flag: negative means that it keeps its facing.
bool turnsToTarget(const SIS_WORD_skill& cast) {
    // A position with fewer than two numbers keeps the facing as well. With (120, -1) the caster
    // doesn't turn, with (120, 0) it does.
    return cast.v_srcpos_size() > 1 && cast.v_srcpos(1) >= 0;
}

Vec2 destinationOf(const SIS_WORD_skill& cast) {
    return net::readPoint(cast.v_dstpos(), "ID_COMMAND_WORD_skill v_dstpos", cast.dw_srcroleid());
}

// Before a charge the player stands still until the server has answered.
void endWaitForCharge(LocalPlayer& player) {
    // Without effect in any other state, so the paths of a cast can call it without asking whether
    // a charge was under way.
    if (!player.isInState<RoleStateBeforeCollide>()) return;
    player.enterState<LocalPlayerStateStand>();
    player.FabaoBack();
}

void chargeOnTheSpot(Role& caster, const SIS_WORD_skill& cast) {
    // The goal is the caster's own position, so the charge is played without getting anywhere. It
    // is the same message that onSpecialMoveSkill sends for a real charge; a caster already
    // colliding is left alone.
    if (cast.dw_errorcode() == chargeBlocked && isCharge(cast.dw_skillid()) && !caster.isColliding())
        caster.tell(eMessage::collide, caster.getPosition());
}

// The codes with wording of their own are tested first, then those without a text, and the table
// comes last: code 3 reads text 13251 + 3 = 13254, code 62 reads 13313. Other codes above 62 give
// the name alone, and without skill data the name is empty.
std::string describe(uint32_t code, const SkillData* skill, int skillId) {
    constexpr int firstTextId = 13251;
    constexpr uint32_t lastWithText = 62;
    if (code == failed) return "技能使用失败";
    const std::string name = skill ? skill->skillName + " " : "";
    if (code == outOfRange) return name + "技能施放距离不符";
    if (code == noMana) {
        const SkillTypeData* type = SkillManager::getInstance().GetSkillTypeData(skillId);
        return name + "当前MP不足" + std::to_string(skill ? skill->mp : type ? type->MP : 0);
    }
    for (uint32_t withoutText : {0, 2, 6, 9, 10, 18}) {
        if (code == withoutText) return name;
    }
    return code <= lastWithText ? name + config::text(firstTextId + code) : name;
}

void startRush(LocalPlayer& player, int skillId, const SkillTypeData* type) {
    endWaitForCharge(player);
    // A charge gets here even when its id has no type data, so type may be null; only the shaking
    // is skipped then.
    if (type) {
        const SkillEffectInfo shake = SkillAnimManager::getInstance().getSkillInfoFromDB(skillId);
        MapManager::getInstance().playShake(shake.shakeX, shake.shakeY, type->shakex, type->shakey);
    }
    // This test must follow endWaitForCharge, which may have put the player into the standing
    // state a moment ago.
    if (isCharge(skillId) && player.isInState<LocalPlayerStateStand>())
        LocalPlayerStateStand::getInstance()->resetTimeTick();
}

// The player has played its own casts already, unless the server started this one.
void acceptOwnCast(LocalPlayer& player, const SIS_WORD_skill& cast) {
    constexpr int startedByServer = 1;
    SkillManager& skills = SkillManager::getInstance();
    const int skillId = cast.dw_skillid();
    const SkillTypeData* type = skills.GetSkillTypeData(skillId);
    if (isCharge(skillId) || (type && type->WarriorType == rushingSkill)) startRush(player, skillId, type);

    const bool isLearned = skills.getSkillData(skillId, false) != nullptr;
    if (isLearned && SkillManager::isSkill(SkillType::chanceStrike, skillId))
        SvrConfigMsg::getInstance().ResetGongShaRate();
    // Gathering ends here: neither the animation nor the turn towards the target follows.
    if (SkillManager::isGatherSkill(skillId)) return;

    if (cast.dw_play_type() == startedByServer) {
        // The client hasn't played this cast yet, so all of it is done now: the facing is reported
        // and taken on, then the animation runs towards the destination.
        const Vec2 to = destinationOf(cast), facing = (to - player.getPosition()).normalized();
        player.sendFacing(facing);
        player.setDirection(facing);
        player.scriptPlayMagic(type ? type->skillkind : 0);
        SkillAnimManager::getInstance().useAnims(skillId, player.getID(), cast.dw_tarroleid(), to.x, to.y,
                                                 false, 1, true);
    }
    if (isLearned && !isCharge(skillId) && turnsToTarget(cast)) {
        player.setDirection((destinationOf(cast) - player.getPosition()).normalized());
    }
}

void playOthersCast(Role& caster, const SIS_WORD_skill& cast) {
    constexpr float nowhere = -10000;
    const int skillId = cast.dw_skillid();
    const Vec2 to = destinationOf(cast);
    // Both coordinates have to lie below the limit for the cast to be dropped: (-20000, -20000) is
    // ignored, (-20000, 5) passes. A message without a proper point is dropped too.
    if (!net::isPoint(cast.v_dstpos()) || (to.x < nowhere && to.y < nowhere)) return;

    const SkillTypeData* type = SkillManager::getInstance().GetSkillTypeData(skillId);
    if (!type || type->WarriorType == rushingSkill) return;
    if (type->SkillTarget == selfTarget && cast.dw_tarroleid() == caster.getID()) return;
    // Like the rushing skills, these are left to the move that follows; an attack order from here
    // would show them twice.
    for (int shownByItsMove : {int{SkillType::charge}, 10207, 10307}) {
        if (SkillManager::isSkill(shownByItsMove, skillId)) return;
    }
    // The running effect is taken away before the attack order goes out, so that the shield's old
    // effect doesn't stay beside that of the new cast.
    if (SkillManager::isSkill(SkillType::magicShield, skillId)) caster.removeEffectBufferID(skillId, true);
    const Vec2 from = net::readPoint(cast.v_srcpos(), "ID_COMMAND_WORD_skill v_srcpos_size", caster.getID());
    caster.tell(eMessage::attack, AttackOrder{skillId, cast.dw_tarroleid(), to, from, turnsToTarget(cast)});
}

float layerAbove(const Role& role) {
    return std::trunc(MapManager::getInstance().getMaxZOrderAtPoint(role.getPosition()));
}

void showMiss(const Role& target, const SIS_WORD_RoleHpChange& blow) {
    constexpr int safeAreas[] = {2, 3};
    const Vec2 position = target.getPosition();
    // Misses against players in these two areas show nothing; those against other creatures still
    // do. Where no area is found, -1 matches neither number and the miss is shown.
    if (target.IsPlayer() && std::ranges::count(safeAreas, findAreaType(position).value_or(-1)) > 0) return;
    EffectFontManager& numbers = EffectFontManager::getInstance();
    // Immunity wins over a dodge when both hold, and a miss of any other type shows nothing.
    if (target.IsBuffInvincible() || blow.sz_tmgtype() == "免疫") {
        numbers.InvincibleEffect(position, layerAbove(target), target.getID());
    } else if (blow.sz_tmgtype() == "闪避") {
        numbers.missEffect(position, layerAbove(target), target.getID());
    }
}

bool makesFlinch(const Role& target, const SIS_WORD_RoleHpChange& blow) {
    if (blow.n_hpchange() >= 0 || isCharge(blow.dw_misc())) return false;
    if (blow.dw_srcroleid() < 0 && blow.dw_misc() == 0) return false;
    // The smallest 64-bit number has no positive counterpart, so the change is raised to at least
    // -INT64_MAX before its sign is turned. An ordinary -300 becomes 300.
    const int64_t damage = -std::max(blow.n_hpchange(), -INT64_MAX);
    const float percent = Get100_Percent(damage, std::max<int64_t>(target.getRoleHPMax(), 1));
    // Either limit is enough, and a limit of 0 is switched off. With 500 for the damage and 0 for
    // the percentage, a blow of 500 makes the target flinch and one of 499 doesn't.
    return (Role::attackedActionDamage != 0 && damage >= Role::attackedActionDamage) ||
           (Role::attackedActionDamagePct != 0 && percent >= Role::attackedActionDamagePct);
}

int numberKindOf(const SIS_WORD_RoleHpChange& blow) {
    // A named type wins if the font manager knows it. An unknown name and the plain attack fall
    // through to the tests below, where a critical blow outranks the sign: without one, -50 and 0
    // are hits and 50 is a heal.
    if (const std::string& name = blow.sz_tmgtype(); !name.empty() && name != "普攻") {
        if (const int kind = EffectFontManager::getInstance().FindOutActiveChangeType(name); kind >= 0)
            return kind;
    }
    if (blow.b_crit()) return HpChangeKind::critical;
    return blow.n_hpchange() < 1 ? HpChangeKind::hit : HpChangeKind::heal;
}

void playHitEffect(Role& target, int skillId) {
    constexpr int hitEffectKey = 26;
    if (skillId < 1 || !SkillManager::getInstance().GetSkillTypeData(skillId)) return;
    CEffectManager& effects = CEffectManager::getInstance();
    const std::string group = SkillAnimManager::getInstance().getSkillInfoFromDB(skillId).effectFile;
    if (effects.getSkillEffectItem(group, hitEffectKey))
        effects.createEffect(skillId)->playAttacedEffect(&target, target.getPosition(), 1);
}

// False when the player's settings hide this kind of blow.
bool showBlow(Role& target, const Role* source, const SIS_WORD_RoleHpChange& blow) {
    const int skillId = blow.dw_misc();
    if (source && source->IsPlayer() && source->isVisible() && skillId == SkillId::plainAttack) {
        CSoundMgr::getHinstance().playSoundEffect(static_cast<const Player*>(source)->getHitSound());
    }
    if (blow.b_crit() && skillId != 0)
        CEffectManager::getInstance().createEffect(skillId)->playEffectCrit(&target, target.getPosition());
    // Sound, critical effect and flinching come before the setting is asked, so hiding a number
    // doesn't hide them.
    if (makesFlinch(target, blow)) target.onAttackedPlay();

    const int kind = numberKindOf(blow);
    // Kinds up to heal can't be hidden. False also makes onRoleHpChange stop, so neither the head
    // display nor the player's reaction follows.
    if (kind > HpChangeKind::heal &&
        AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::hideSpecialNumbers) == 1)
        return false;
    const bool isOwnBlow = isOwnRole(blow.dw_srcroleid()) ||
                           (source && isOwnRole(source->getOwnerID()));  // or that of his summoned creature
    const bool hitsPlayer = isOwnRole(target.getID()) && !isOwnRole(blow.dw_srcroleid());
    // The source may be missing when it isn't among the known roles; the target's own direction
    // then stands in for it.
    EffectFontManager::getInstance().AddHpChange(blow.n_hpchange(), static_cast<int8_t>(kind), blow.b_crit(),
                                                 target.getPosition(), layerAbove(target),
                                                 (source ? source : &target)->getRoleDir(), hitsPlayer,
                                                 target.IsPlayer(), blow.dw_misc2() != 1, !isOwnBlow);
    playHitEffect(target, skillId);
    return true;
}

}  // namespace

void World::onWorldSkill(const SIS_WORD_skill& message) {
    Role* caster = findSubject(message.dw_srcroleid());
    LocalPlayer* player = localPlayer();
    if (!caster || !player) return;
    caster->changeFabaoEffect(true);
    const bool refused = message.dw_errorcode() != CastError::none;
    if (caster == player) {
        StartTouchRunPosTime();
        if (refused) return refuseOwnCast(message);
        return acceptOwnCast(*player, message);
    }
    if (!refused) return playOthersCast(*caster, message);
    chargeOnTheSpot(*caster, message);
    endWaitForCharge(*player);
}

void World::refuseOwnCast(const SIS_WORD_skill& message) {
    const int skillId = message.dw_skillid();
    ShowSkillError(message.dw_errorcode(), skillId);
    chargeOnTheSpot(*localPlayer(), message);
    if (message.dw_errorcode() == outOfRange && !isCharge(skillId)) {
        if (const Role* target = roles().findRole(message.dw_tarroleid())) {
            EffectFontManager::getInstance().missEffect(target->getPosition(), target->getNode()->getOrder(),
                                                        target->getID());
        }
    }
    // Comes last, since chargeOnTheSpot may already have led the player out of waiting; then
    // nothing is left to end.
    endWaitForCharge(*localPlayer());
}

// Only for what the player cast by hand.
void World::ShowSkillError(uint32_t code, int skillId) {
    SkillManager& skills = SkillManager::getInstance();
    if (AutoActionMgr::getInstance().isRuning() || skillTypeOf(skillId) != skills.GetJoyStickSkillTypeID())
        return;
    const SkillData* skill = skills.getSkillDataByType(skillTypeOf(skillId));
    if (skill && skill->iPassive == 1) return;
    if (code == itemUnusable) PackageManager::getInstance().ClearWaitID();
    raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", "SkillError", describe(code, skill, skillId), 0);
}

// It only shows the blow: life itself changes with the attributes.
void World::onRoleHpChange(const SIS_WORD_RoleHpChange& message) {
    // The reference keeps the target alive over the effects and reactions below, which run code
    // outside this class.
    const engine::Ref<Role> target = findSubject(message.dw_roleid());
    if (!target || !target->isVisible()) return;
    if (message.b_miss()) {
        showMiss(*target, message);
    } else if (!showBlow(*target, roles().findRole(message.dw_srcroleid()), message)) {
        return;
    }

    const bool isHit = isOwnRole(message.dw_roleid());
    // Goes on only when exactly one side is the player. A monster wounding the player and the
    // player wounding a monster pass; two strangers, the player harming himself and the blow of
    // his summoned creature end here.
    if (isHit == isOwnRole(message.dw_srcroleid())) return;
    // The change of life that follows a wound decides whether the number stays. After a miss, or a cure of
    // who is well, none comes.
    if (message.n_hpchange() < 0) target->showRoleHeadHpUi(true);
    if (!isHit) return;
    raiseFaceAct(FaceAct::wasHit);
    UpdateHpMpExp();
}

void World::onSpecialMoveSkill(const SIS_WORD_SpecialMoveSkill& message) {
    // A type without a case, such as 3, is ignored. The first two are told to the role as messages
    // with the goal; blink and leap both go through RoleTransport and differ only in their effect.
    enum Move { pushed = 0, charge = 1, blink = 2, leap = 4 };
    constexpr int blinkEffect = 1021101, leapEffect = 1040101;
    Role* role = findSubject(message.dw_roleid());
    if (!role) return;
    const Vec2 to =
        net::readPoint(message.v_destpos(), "ID_COMMAND_WORD_SpecialMoveSkill v_destpos", role->getID());
    switch (message.e_type()) {
        case pushed:
            role->tell(eMessage::beCollided, to);
            break;
        case charge:
            role->tell(eMessage::collide, to);
            break;
        case blink:
            role->RoleTransport(to, blinkEffect);
            break;
        case leap:
            role->RoleTransport(to, leapEffect);
            break;
    }
}

void World::onHitTarget(const SIS_WORD_HitTarget& message) {
    constexpr uint32_t bySkill = 0;
    if (message.dw_roleid() == message.dw_srcroleid()) return;
    // The player's own role isn't told about the attack here, but the sound below is still played
    // for it. Others that can't be seen are told and stay silent.
    if (!isOwnRole(message.dw_roleid())) {
        const engine::Ref<Role> target = findSubject(message.dw_roleid());
        if (!target) return;
        target->tell(eMessage::beAttacked);
        if (!target->isVisible()) return;
    }
    const SkillTypeData* type = SkillManager::getInstance().GetSkillTypeData(message.dw_misc());
    // dw_misc counts as a skill only with this cause; a number that happens to match a skill under
    // another cause must stay silent.
    if (type && message.e_cause() == bySkill) CSoundMgr::getHinstance().playSoundEffect(type->HitSound);
}
