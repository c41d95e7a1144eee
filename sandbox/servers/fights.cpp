// Casts, blows, buffs, death and revival.
#include "proto/Game_Role.pb.h"
#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

enum CastError { granted = 0, notReady = 4, failed = 7, tooFar = 11, noMagic = 13, noWay = 64 };
constexpr int peace = 0;

// Values of the column SkillTarget.
constexpr int ownRole = 2, runsAhead = 6, isChargedFirst = 7;

// Why one player can't hurt another; null when he can.
const char* protectionOf(const Player& other, const Player& attacker) {
    if (!attacker.map->allowsDuels) return "这里不能攻击其他玩家。";
    if (attacker.battleMode == peace) return "和平模式下不能攻击其他玩家。";
    return other.team && other.team == attacker.team ? "不能攻击队友。" : nullptr;
}

bool mayHit(Player& attacker, Creature& target) {
    if (!target.isPresent || target.isDead() || target.map != attacker.map || &target == &attacker)
        return false;
    if (target.kind == Creature::monster) return !static_cast<Native&>(target).master;
    const Player* other = target.asPlayer();
    return other && !protectionOf(*other, attacker);
}

// What a buff does follows from its key name.
bool isUnder(const Creature& creature, const char* kind) {
    return std::ranges::any_of(creature.buffs, [&](const auto& buff) {
        const auto* type = creature.realm.lore.buffs.Get(buff.first);
        return type && type->keyname.find(kind) != std::string::npos;
    });
}

void removeBuff(Creature& creature, int id) {
    if (!creature.buffs.erase(id)) return;
    sendToEach(view(creature), ID_COMMAND_Role_RemoveBuffer, [&](auto& message) {
        message.set_dw_roleid(creature.id);
        message.set_dw_bufftypeid(id);
    });
}

void addBuff(Creature& creature, int id) {
    constexpr int seconds = Creature::buffSeconds;
    Realm& realm = creature.realm;
    auto fill = [&](auto& message) {
        message.set_dw_roleid(creature.id);
        message.mutable_s_buff()->set_dw_bufftypeid(id);
        message.mutable_s_buff()->set_n_persisttimeleft(seconds);
        message.mutable_s_buff()->set_n_maxpersisttime(seconds);
    };
    if (creature.buffs.contains(id)) {
        sendToEach(view(creature), ID_COMMAND_Role_UpdateBuffer, fill);
    } else {
        sendToEach(view(creature), ID_COMMAND_Role_AddBuffer, fill);
    }
    const double end = creature.buffs[id] = realm.now + seconds;
    realm.after(seconds, [&creature, id, end] {
        const auto buff = creature.buffs.find(id);
        if (buff != creature.buffs.end() && buff->second == end) removeBuff(creature, id);
    });
}

// Buffs end with death, so neither a player who is revived nor a monster that comes again has any.
void die(Creature& victim, Creature& killer) {
    sendToEach(view(victim), ID_COMMAND_WORD_RoleDead, [&](auto& death) {
        death.set_dw_roleid(victim.id);
        death.set_dw_srcroleid(killer.id);
        if (killer.asPlayer()) death.set_w_name(killer.name);
    });
    while (!victim.buffs.empty()) removeBuff(victim, victim.buffs.begin()->first);
    if (victim.kind == Creature::monster) return monsterDies(static_cast<Native&>(victim), masterOf(killer));
    if (killer.asPlayer()) addEnemy(*victim.asPlayer(), *killer.asPlayer());
}

// Shows the number, takes the life, and makes an enemy. No damage is a miss.
void hurt(Creature& attacker, Creature& target, int skillId, int damage, bool isCritical) {
    sendToEach(view(target), ID_COMMAND_WORD_RoleHpChange, [&](auto& number) {
        number.set_dw_roleid(target.id);
        number.set_dw_srcroleid(attacker.id);
        number.set_dw_misc(skillId);
        number.set_n_hpchange(-damage);
        number.set_b_miss(damage == 0);
        number.set_b_crit(isCritical);
        number.set_sz_tmgtype(damage == 0 ? "闪避" : "普攻");
    });
    setVital(target, Attribute::hp, target.attributes[Attribute::hp] - damage);
    if (target.kind == Creature::monster) static_cast<Native&>(target).foe = &attacker;
    if (target.isDead()) die(target, attacker);
}

void letPoisonWork(Realm& realm) {
    auto work = [](Creature& creature) {
        const bool isAffected = creature.isPresent && !creature.isDead() && isUnder(creature, "poison");
        if (!isAffected || !creature.poisoner) return;
        hurt(*creature.poisoner, creature, 0, 3 + creature.poisoner->level / 2, false);
    };
    std::ranges::for_each(realm.natives, work);
    std::ranges::for_each(realm.players, work);
}

// Casting.

// A skill for the own role, and a charge, need no other, whoever is named or stands where they aim.
Creature* targetOf(Player& player, const SIC_WORD_SkillAttack& request, const ConfigTable::SkillData* skill) {
    if (skill && skill->SkillTarget == ownRole) return &player;
    if (skill && skill->SkillTarget == runsAhead) return nullptr;
    if (Creature* named = player.realm.find(request.dw_targetroleid())) return named;
    const ZVMapPoint cell = cellOf(*player.map, request.f_dpos());
    for (Creature* creature : player.seen) {
        if (creature->cell == cell && mayHit(player, *creature)) return creature;
    }
    return nullptr;
}

// A blow with what the caster has charged before.
bool isRelease(const Player& player, const ConfigTable::SkillData& skill, const Creature* target) {
    return skill.SkillTarget == isChargedFirst && target != &player;
}

// One cell more than the table says, as the target may have begun a step that the caster hasn't seen yet.
CastError check(Player& player, const ConfigTable::SkillData* skill, const Creature* target) {
    constexpr int pixelsPerCell = 40;
    const bool isPlainBlow = skill && skill->ID == player.profession * 100 + 1;
    if (!skill || player.isDead() || !(isPlainBlow || player.skills.contains(skill->ID))) return failed;
    if (isRelease(player, *skill, target)) {
        if (!player.buffs.contains(skill->ID)) return failed;
    } else {
        if (waitFor(player, skill->ID) > 0) return notReady;
        if (player.attributes[Attribute::mp] < skill->MP) return noMagic;
    }
    if (target && !player.isNear(*target, skill->AttackRange / pixelsPerCell + 1)) return tooFar;
    return granted;
}

// A skill with a buff of its id gives that, others heal or call up a creature, and all the rest hurt.
void takeEffect(Player& player, const ConfigTable::SkillData& skill, Creature* target, const ZVMapPoint& at) {
    const bool isHostile = target && mayHit(player, *target);
    if (isRelease(player, skill, target)) {
        removeBuff(player, skill.ID);
        if (isHostile) strike(player, *target, skill.ID);
        return;
    }
    if (player.realm.lore.buffs.Get(skill.ID)) {
        if (isHostile) target->poisoner = &player;
        if (isHostile || target == &player) addBuff(*target, skill.ID);
        return;
    }
    if (skill.KeyName.starts_with("summon")) return callUp(player);
    if (skill.KeyName.starts_with("heal")) return heal(player, target && !isHostile ? *target : player, 40);
    if (!skill.groupAttack) {
        if (isHostile) strike(player, *target, skill.ID);
        return;
    }
    for (Creature* creature : std::set(player.seen)) {
        if (creature->cell.isNear(at) && mayHit(player, *creature)) strike(player, *creature, skill.ID);
    }
}

// A charge: some cells in the caster's facing, whatever the request names, pushing the first one in the way.
struct Charge {
    ZVMapPoint way, end;
    Creature* pushed = nullptr;
};

Charge planCharge(Player& player) {
    constexpr int longest = 3;
    const engine::Vec2 facing = player.facing.normalized();
    Charge charge{{static_cast<int>(std::lround(facing.x)), static_cast<int>(std::lround(facing.y))},
                  player.cell};
    for (int i = 0; i < longest && charge.way != ZVMapPoint(); ++i) {
        const ZVMapPoint next = charge.end + charge.way;
        for (Creature* creature : player.seen) {
            if (!charge.pushed && creature->cell == next && mayHit(player, *creature))
                charge.pushed = creature;
        }
        if (player.map->ground.isBlock(charge.pushed ? next + charge.way : next)) break;
        charge.end = next;
    }
    return charge;
}

void displace(Creature& creature, const ZVMapPoint& to, int kind) {
    creature.cell = to;
    sendToEach(view(creature), ID_COMMAND_WORD_SpecialMoveSkill, [&](auto& move) {
        move.set_e_type(kind);
        move.set_dw_roleid(creature.id);
        setPlace(move.mutable_v_destpos(), creature);
    });
}

void runCharge(Player& player, const Charge& charge, int skillId) {
    displace(player, charge.end, 1);
    if (!charge.pushed) return;
    displace(*charge.pushed, charge.end + charge.way, 0);
    strike(player, *charge.pushed, skillId);
}

// Blows at a player who can't be hurt are shown, and so is the reason. The client goes on striking by itself,
// so it is told once for each target, and again after a minute.
void explainPeace(Player& player, const ConfigTable::SkillData& skill, Creature* target) {
    if (!target || target == &player || skill.KeyName.starts_with("heal")) return;
    const Player* other = target->asPlayer();
    const char* reason = other && !other->isDead() ? protectionOf(*other, player) : nullptr;
    const std::pair explained(target, reason);
    if (std::exchange(player.explainedPeace, explained) == explained || !reason) return;
    tell(player, reason);
    player.realm.after(60, [&player] { player.explainedPeace = {}; });
}

void cast(Player& player, const SIC_WORD_SkillAttack& request) {
    const int id = request.dw_skillid();
    const ConfigTable::SkillData* skill = player.realm.lore.skills.Get(id);
    Creature* target = targetOf(player, request, skill);
    const ZVMapPoint at = target ? target->cell : cellOf(*player.map, request.f_dpos());
    const bool runs = skill && skill->SkillTarget == runsAhead;
    const Charge charge = runs ? planCharge(player) : Charge();
    CastError error = check(player, skill, target);
    if (!error && !isRelease(player, *skill, target))
        player.readyAt[id] = player.realm.now + skill->CD / 1000.;
    if (!error && runs && charge.end == player.cell) error = noWay;  // and cools down all the same
    if (error == granted) {
        // A rider can cast no skill, and automatic fighting would try again and again. But the client renews
        // a mage's shield on horseback too.
        if (target != &player) dismount(player);
        showCast(player, target, id, at);
        if (!isRelease(player, *skill, target))
            setVital(player, Attribute::mp, player.attributes[Attribute::mp] - skill->MP);
        explainPeace(player, *skill, target);
        if (runs) runCharge(player, charge, id);
        const double flight = std::clamp<int>(request.n_flytime(), 200, 2000) / 1000.;
        player.realm.after(flight, [&player, skill, target, at] { takeEffect(player, *skill, target, at); });
    } else {
        player.send(ID_COMMAND_WORD_skill, [&](auto& refusal) {
            refusal.set_dw_srcroleid(player.id);
            refusal.set_dw_skillid(id);
            refusal.set_dw_errorcode(error);
        });
    }
    player.send(ID_COMMAND_Skill_Cooldown, [&](auto& wait) {
        wait.set_dw_skillid(id);
        wait.set_dw_cooldown(waitFor(player, id));
    });
}

// Revival, the battle mode and recovery.

// In the middle of the village.
void revive(Player& player) {
    if (!player.isDead()) return;
    const Map& village = player.realm.lore.maps.begin()->second;
    const bool isThere = player.map == &village;
    for (auto vital : {Attribute::hp, Attribute::mp}) setVital(player, vital, INT64_MAX);
    if (isThere) displace(player, freeCellNear(player.realm, village, startOf(village)), 2);
    sendToEach(view(player), ID_COMMAND_WORD_RoleRevive,
               [&](auto& revival) { revival.set_dw_roleid(player.id); });
    if (!isThere) carry(player, village, startOf(village));
}

void setBattleMode(Player& player, const SIC_WORD_SetNewPKValue& request) {
    player.battleMode = request.e_newstate();
    player.send(ID_COMMAND_Role_SetBattleMode, [&](auto& mode) {
        mode.set_dw_roleid(player.id);
        mode.set_e_pkstate(player.battleMode);
    });
}

void recover(Realm& realm) {
    for (Player* player : everybody(realm)) {
        if (player->isDead()) continue;
        for (auto vital : {Attribute::hp, Attribute::mp})
            setVital(*player, vital, player->attributes[vital] + 4);
    }
}

}  // namespace

void showCast(Creature& caster, Creature* target, int skillId, const ZVMapPoint& at) {
    sendToEach(view(caster), ID_COMMAND_WORD_skill, [&](auto& cast) {
        cast.set_dw_srcroleid(caster.id);
        cast.set_dw_tarroleid(target ? target->id : 0);
        cast.set_dw_skillid(skillId);
        setPlace(cast.mutable_v_srcpos(), caster);
        setPoint(cast.mutable_v_dstpos(), caster.map->centreOf(at));
        if (target == &caster) cast.set_v_srcpos(1, -1);  // keeps its facing
    });
}

// Of twenty blows one misses, and one is doubled, with luck one more for each point of it. Learned skills hit
// half as hard again with each level.
void strike(Creature& attacker, Creature& target, int skillId) {
    Realm& realm = attacker.realm;
    auto between = [&](const Creature& whose, int least) {
        return realm.random(static_cast<int>(whose.attributes[least]),
                            static_cast<int>(whose.attributes[least + 1]));
    };
    const int throwOfDice = realm.random(1, 20);
    const bool misses = throwOfDice == 1;
    const bool isCritical = throwOfDice >= 20 - attacker.attributes[Attribute::luck];
    const bool isLearned = attacker.asPlayer() && attacker.asPlayer()->skills.contains(skillId);
    const int skillLevel = isLearned ? skillId % 100 : 0;
    const int force = between(attacker, leastAttack) * (2 + skillLevel) / 2 * (isCritical ? 2 : 1);
    const int damage = (force - between(target, leastDefence)) / (isUnder(target, "shield") ? 2 : 1);
    if (!misses) {
        sendToEach(view(target), ID_COMMAND_WORD_HitTarget, [&](auto& hit) {
            hit.set_dw_roleid(target.id);
            hit.set_dw_srcroleid(attacker.id);
            hit.set_dw_misc(skillId);
        });
    }
    hurt(attacker, target, skillId, misses ? 0 : std::max(1, damage), isCritical);
}

void heal(Creature& healer, Creature& target, int64_t amount) {
    if (target.isDead()) return;
    sendToEach(view(target), ID_COMMAND_WORD_RoleHpChange, [&](auto& number) {
        number.set_dw_roleid(target.id);
        number.set_dw_srcroleid(healer.id);
        number.set_n_hpchange(amount);
    });
    setVital(target, Attribute::hp, target.attributes[Attribute::hp] + amount);
}

int waitFor(const Player& player, int skillId) {
    const auto ready = player.readyAt.find(skillId);
    return ready == player.readyAt.end()
               ? 0
               : std::max(0, static_cast<int>(std::ceil((ready->second - player.realm.now) * 1000)));
}

void addFightRules(Realm& realm) {
    realm.on(ID_COMMAND_WORD_C_SkillAttack, cast);
    realm.on(ID_COMMAND_WORD_C_RoleReviveAsk, revive);
    realm.on(ID_COMMAND_WORD_C_SetNewPKValue, setBattleMode);
    realm.every(5, recover);
    realm.every(2, letPoisonWork);
}

}  // namespace sandbox
