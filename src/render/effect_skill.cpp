/*
 * Plays what belongs to one skill: a cast with its start effects, bullets and hits, and also blows
 * received, deaths, NPCs and lightning. Effects are made from the rows of a named group, put on
 * the map with toLoad and then played, in that order. Some are remembered in m_slots under a key,
 * where stopping, scaling and ending can reach them; bullets and the additional start effects
 * aren't, and run until they are over. A newer effect takes over the slot of an older one, which
 * is stopped first only for NPCs.
 */
#include "render/effect_skill.h"

#include <numbers>

#include "config/tables.h"
#include "map/map_manager.h"
#include "render/effect_manager.h"
#include "role/role_manager.h"

using engine::Vec2;

namespace {

// What the rows of a group are for.
namespace Key {
constexpr int fallDown = 0, start = 1, bullet = 2, hit = 3, leaving = 4, critical = 6;
constexpr int secondBullet = 23, secondLeaving = 24, secondCritical = 25, firstBeHit = 26;
constexpr int fan = 36, secondFan = 37;
// The number of entries matters: playAttacedEffect pairs them with the keys from 26 on, so ten use
// 26 to 35 and an eleventh would reach the fan at 36.
constexpr int hits[] = {hit, 7, 8, 9, 10, 11, 12, 13, 14, 15};
constexpr int moreStarts[] = {5, 16, 17, 18, 19, 20, 21, 22};
}  // namespace Key

// Values of the columns SkillTarget and WarriorType.
constexpr int atEnemy = 1, atPlace = 4;
constexpr int hitsOnlyTargets = 1, showsNoHits[] = {17, 23};

constexpr int chargeSkillType = 10107;
constexpr float waveRadius = 240;
constexpr float radiansPerDegree = std::numbers::pi_v<float> / 180;

const ConfigTable::SkillData* findSkill(int id) {
    return ConfigTable::SkillDataConfig::s_kInstance.Get(id);
}

const stuSkillEffectItem* findRow(const std::string& group, int key) {
    return CEffectManager::getInstance().getSkillEffectItem(group, key);
}

bool isInView(const Role* role) {
    const Role* own = RoleManager::getInstance().getLocalPlayer();
    if (!role) return false;
    // Without a local player everybody counts as in view, and the player's own character does in
    // any case.
    return !own || role == own || !Role::isOutsideView(role->getPosition(), own->getPosition(), false);
}

// An effect that isn't placed yet; null when the group has no such row.
CEffectItem* makeItem(const std::string& group, int key, Role* role, bool rider, const Vec2& start,
                      const Vec2& destination) {
    CEffectItem* item = CEffectItem::create(findRow(group, key));
    if (!item) return nullptr;
    item->setKind(EFFECT_KIND_SKILL);
    item->setRider(rider);
    item->addRoleEffect(role);
    item->setStartPos(start);
    item->setDestPos(destination);
    return item;
}

// Start and destination are the same, so the effect has no way to travel. It is placed but not yet
// playing; that is left to the caller.
CEffectItem* placeItem(const std::string& group, int key, Role* role, bool rider, const Vec2& place) {
    CEffectItem* item = makeItem(group, key, role, rider, place, place);
    if (item) item->toLoad(true, nullptr);
    return item;
}

void playHit(CEffectItem& item, const ConfigTable::SkillData& skill, float speedFactor, const Role& facing) {
    // A row with one direction is played as up, whoever is facing where. Otherwise the facing is
    // the caster's for a cast, and the victim's for a blow received.
    item.setSpeedUp(skill.AttackSpeedChangeEffect);
    item.playKnifeLight(speedFactor, item.getRow().isonedirection == 1 ? DIR_UP : facing.getRoleDir());
}

// The order of the tests decides: the excluded types show no hits even with a target, and any
// other type shows them with one. Without a target, type 1 shows none; the rest need a skill aimed
// at a place, or at enemies without NeedTarget being 1.
bool showsHits(const ConfigTable::SkillData& skill, bool hasTarget) {
    if (std::ranges::count(showsNoHits, skill.WarriorType) > 0) return false;
    if (hasTarget) return true;
    if (skill.WarriorType == hitsOnlyTargets) return false;
    return skill.SkillTarget == atPlace || (skill.SkillTarget == atEnemy && skill.NeedTarget != 1);
}

// The degrees of the bullets of a fan: all around, or left and right of the facing in turn.
float fanAngle(const stuSkillEffectItem& fan, int count, int index, int facing) {
    constexpr float ofDirection[octDirCount] = {90, 35, 0, 315, 270, 215, 180, 145};
    const float base = facing >= 0 && facing < octDirCount ? ofDirection[facing] : 0;
    // The caller ensures that count isn't 0. With 90 degrees and 3 bullets the step is 30, and a
    // facing of 0 degrees gives 0, 30 and -30: index 0 is the middle, odd ones go to one side,
    // even ones to the other. A full circle of 8 goes round in steps of 45.
    const float step = static_cast<float>(fan.SpecialBulletAngle) / count;
    if (fan.SpecialBulletAngle == 360) return base + step * index;
    const int steps = (index + 1) / 2;
    return base + step * (index % 2 == 0 ? -steps : steps);
}

// The row's offset in the turned space of a bolt, from the bolt's middle.
Vec2 boltOffset(const stuSkillEffectItem& row, const Vec2& way, float degrees) {
    float angle = CEffectManager::getEffectRotate(Vec2(row.offX, row.offY));
    if (row.offX != 0 && row.offY != 0) {
        const int slope = row.offY / row.offX;
        angle = std::atan(static_cast<float>(slope)) / radiansPerDegree + (row.offX < 0 ? 180 : 0);
    }
    const float length = Vec2(row.offX, row.offY).length(), turn = (angle - degrees) * radiansPerDegree;
    // Taking off the bolt's own angle makes x run along the bolt. With a bolt 300 long pointing
    // straight up and an offset of (0, 40), the turn is 0 and the result (190, 0).
    return {way.length() / 2 + std::trunc(std::cos(turn) * length), std::trunc(std::sin(turn) * length)};
}

}  // namespace

// Bundles the arguments of one playSkillEffect call. It holds plain references, so it must not
// outlive that call, and target can be null.
struct CEffectSkill::Cast {
    const ConfigTable::SkillData& skill;
    Role& caster;
    Role* target;
    Vec2 start, destination;
    float speedFactor;

    CEffectItem* makeItem(int key, Role* role) const {
        return ::makeItem(skill.EffectFile, key, role, caster.isRider(), start, destination);
    }
    void shoot(CEffectItem& bullet) const {
        bullet.setBlockCheck(skill.MagicBlock);
        bullet.toLoad(true, nullptr);
        bullet.playBullet();
    }
};

bool CEffectSkill::init(int skillId) {
    m_skillId = skillId;
    return true;
}

CEffectSkill::~CEffectSkill() {
    // The map holds these effects too, so without this they would play on, and looping ones
    // without end.
    for (const auto& [key, item] : m_slots) item->stopEffect(true);
}

void CEffectSkill::stopEffect() {
    // The slots are emptied before the loop, so nothing that happens while stopping can change the
    // map being walked.
    for (const auto& [key, item] : std::exchange(m_slots, {})) item->stopEffect(true);
    removeFromParent();
}

void CEffectSkill::setScale(float scale) {
    Node::setScale(scale);
    // Reaches the effects remembered now; those made later don't take over the scale.
    for (const auto& [key, item] : m_slots) {
        if (key == Key::start || key == Key::leaving || key == Key::secondLeaving) item->setScale(scale);
    }
}

// A cast.

void CEffectSkill::playSkillEffect(Role* caster, const Vec2& startPos, Role* target, const Vec2& destPos,
                                   float speedFactor, bool show) {
    const ConfigTable::SkillData* skill = findSkill(m_skillId);
    if (!show || !skill || !isInView(caster)) return;
    const Cast cast{*skill, *caster, target, startPos, destPos, speedFactor};
    playStartEffects(cast);
    // Bullets come before hits, because the hits are hung on the bullet, if there is one, instead
    // of being played at once.
    CEffectItem* bullet = playBullets(cast);
    if (showsHits(*skill, target)) playHitEffects(cast, bullet);
}

void CEffectSkill::playStartEffects(const Cast& cast) {
    const auto play = [&cast](CEffectItem& item, const Role* zRole, int dir) {
        item.toLoad(true, zRole);
        item.setSpeedUp(cast.skill.AttackSpeedChangeEffect);
        item.playSkillStart(cast.speedFactor, dir);
    };
    CEffectItem* first = cast.makeItem(Key::start, &cast.caster);
    // Without this row the additional start effects are left out as well.
    if (!first) return;
    const int wave = cast.skill.angulation;
    if (wave >= MapManager::hotWave && wave <= MapManager::waterRipple) {
        // The wave is given the row's wait in seconds and half the length of the animation: 10
        // frames of 100 ms make 0.5.
        const stuSkillEffectItem& row = first->getRow();
        MapManager::getInstance().addMapWaveEffect(wave, cast.start, cast.destination, row.wait / 1000.f,
                                                   row.count * row.time / 1000.f / 2, waveRadius, 1);
    }
    play(*first, cast.target, cast.caster.getRoleDir());
    m_slots[Key::start] = first;

    // Dividing by 100 takes in the ids 1010700 to 1010799. With start and destination equal, -1
    // would find no direction between them, so the caster's facing is used.
    const bool chargesOnTheSpot = m_skillId / 100 == chargeSkillType && cast.start == cast.destination;
    for (int key : Key::moreStarts) {
        CEffectItem* item = cast.makeItem(key, &cast.caster);
        if (item) play(*item, nullptr, chargesOnTheSpot ? cast.caster.getRoleDir() : -1);
    }
}

// Answers the bullet that carries the hits, if there is one.
CEffectItem* CEffectSkill::playBullets(const Cast& cast) {
    CEffectItem* bullet = cast.makeItem(Key::bullet, cast.target);
    if (bullet) cast.shoot(*bullet);
    if (CEffectItem* second = cast.makeItem(Key::secondBullet, cast.target)) cast.shoot(*second);
    CEffectItem* middleOfFan = playFan(cast, Key::fan);
    playFan(cast, Key::secondFan);
    // Just one bullet carries the hits, or they would play once for each. The fan's goes first;
    // the second bullet and second fan never carry them.
    return middleOfFan ? middleOfFan : bullet;
}

CEffectItem* CEffectSkill::playFan(const Cast& cast, int key) {
    // Both fans take number, angle and scales from this row; the second brings its own pictures
    // and speed.
    const stuSkillEffectItem* fan = findRow(cast.skill.EffectFile, Key::fan);
    if (!fan) return nullptr;
    // At least 1, since fanAngle divides by it. The range is divided as a whole number first: 400
    // and 403 both give 600.
    const int count = std::max(fan->SpecialBulletNumber, 1), range = cast.skill.AttackRange / 4 * 6;
    CEffectItem* first = nullptr;
    for (int index = 0; index < count; ++index) {
        CEffectItem* bullet = cast.makeItem(key, cast.target);
        if (!bullet) break;
        const float angle = fanAngle(*fan, count, index, cast.caster.getRoleDir()) * radiansPerDegree;
        const Vec2 way(std::cos(angle), std::sin(angle));
        // Straight up, way.y is 1 and the factor 1 / sqrt(2.25), or 2/3: a range of 600 becomes
        // 400. The speed shrinks alike, so bullets of a fan need about the same time in all
        // directions.
        const float squeeze = 1 / std::sqrt(1 + 1.25f * way.y * way.y);  // cells are 2/3 as high as wide
        bullet->setEffectSpeed(static_cast<int>(squeeze * bullet->getEffectSpeed()));
        bullet->setDestPos(cast.start + way * (squeeze * range));
        bullet->BulletSetScale(fan->StartSize / 100.f, fan->bulletEndSize / 100.f);
        cast.shoot(*bullet);
        if (!first) first = bullet;
    }
    return first;
}

void CEffectSkill::playHitEffects(const Cast& cast, CEffectItem* bullet) {
    const std::string& group = cast.skill.EffectFile;
    Role* onWhom = cast.skill.SkillTarget == atPlace ? nullptr : cast.target;
    for (int key : Key::hits) {
        // With a bullet the hits are neither placed nor played here; the bullet does that where it
        // arrives. They get a slot either way, so that stopEffect reaches them.
        CEffectItem* item = bullet ? CEffectItem::create(findRow(group, key))
                                   : placeItem(group, key, onWhom, cast.caster.isRider(), cast.destination);
        if (!item) continue;
        m_slots[key] = item;
        if (bullet) {
            bullet->addEndEffect(item);
        } else {
            playHit(*item, cast.skill, cast.speedFactor, cast.caster);
        }
    }
}

// What a skill does to a creature.

void CEffectSkill::playAttacedEffect(Role* role, const Vec2& pos, float speedFactor) {
    const ConfigTable::SkillData* skill = findSkill(m_skillId);
    if (!skill || !isInView(role)) return;
    Role* onWhom = skill->SkillTarget == atPlace ? nullptr : role;
    int key = Key::firstBeHit;
    for (int slot : Key::hits) {
        // The key moves on even when a row is missing, which keeps the pairs fixed: slot 3 has key
        // 26, slot 7 has 27, and slot 15 has 35.
        CEffectItem* item = placeItem(skill->EffectFile, key++, onWhom, false, pos);
        if (!item) continue;
        playHit(*item, *skill, speedFactor, *role);
        m_slots[slot] = item;
    }
}

bool CEffectSkill::playEffectCrit(Role* role, const Vec2& pos) {
    const ConfigTable::SkillData* skill = findSkill(m_skillId);
    // The answer depends on the first critical row alone; without it the second isn't tried.
    if (!skill || !findRow(skill->EffectFile, Key::critical)) return false;
    for (int key : {Key::critical, Key::secondCritical}) {
        CEffectItem* item = placeItem(skill->EffectFile, key, role, role && role->isRider(), pos);
        if (item) item->playSkillTarget();
    }
    return true;
}

void CEffectSkill::playEffectFallDown(Role* role, const Vec2& pos) {
    const ConfigTable::SkillData* skill = findSkill(m_skillId);
    if (!skill) return;
    CEffectItem* falling = placeItem(skill->EffectFile, Key::fallDown, role, role && role->isRider(), pos);
    if (falling) falling->playSkillFallDown();
    for (const auto& [key, item] : m_slots) {
        item->setStartPos(pos);
        item->setDestPos(pos);
    }
}

// Deaths and NPCs.

void CEffectSkill::palyDeathEffect(Role* role, const Vec2& pos, const std::string& groupId,
                                   float speedFactor) {
    for (int key : {Key::start, Key::leaving, Key::secondLeaving}) {
        // A group without a leaving row ends here, so its second leaving effect isn't played
        // either.
        if (key == Key::leaving && !findRow(groupId, key)) return;
        CEffectItem* item = placeItem(groupId, key, role, false, pos);
        if (!item) continue;
        item->setKind(EFFECT_KIND_OTHER);
        item->playSkillStart(speedFactor, -1);
        m_slots[key] = item;
    }
}

void CEffectSkill::palyNpcEffect(Role* role, const Vec2& pos, const std::string& groupId, int dir,
                                 float speedFactor, bool showStart) {
    if (!findRow(groupId, Key::start)) return;
    if (CEffectItem* start = showStart ? placeItem(groupId, Key::start, role, false, pos) : nullptr) {
        start->setKind(EFFECT_KIND_OTHER);
        start->playSkillStart(speedFactor, dir);
        m_slots[Key::start] = start;
    }
    if (CEffectItem* standing = placeItem(groupId, Key::hit, role, false, pos)) {
        standing->playSkillStart(speedFactor, dir);
        // With no start effect to wait for, it shows at once.
        if (!showStart) standing->setWaitTime(0);
        // This effect loops for ever, so the one that it replaces is stopped here; nothing else could.
        if (auto before = std::exchange(m_slots[Key::hit], standing)) before->stopEffect(true);
    }
    // Placed but not played: it stands ready until PlayEndEffect. An earlier one may still be
    // waiting, so it is taken away.
    if (CEffectItem* leaving = placeItem(groupId, Key::leaving, role, false, pos)) {
        if (auto before = std::exchange(m_slots[Key::leaving], leaving)) before->stopEffect(true);
    }
}

void CEffectSkill::PlayEndEffect(int dir) {
    // Stops and forgets everything but the leaving effects, which are then played. They keep their
    // slots, and must have been placed before; otherwise this just stops the group.
    std::erase_if(m_slots, [](const auto& slot) {
        if (slot.first == Key::leaving || slot.first == Key::secondLeaving) return false;
        slot.second->stopEffect(true);
        return true;
    });
    for (const auto& [key, item] : m_slots) item->playSkillStart(1, dir);
}

// Chains of lightning.

void CEffectSkill::playLightingEffect(Role* from, Role* to, const std::string& groupId, int span) {
    if (!isInView(from) || !to || groupId.empty() || !findRow(groupId, Key::start)) return;
    const Vec2 way = to->getPosition() - from->getPosition();
    // Two creatures on the same spot leave no direction or length for a bolt.
    if (std::abs(way.x) < 1 && std::abs(way.y) < 1) return;
    playBolt(*from, *to, groupId, span);
    for (int key : Key::hits) {
        CEffectItem* item = placeItem(groupId, key, to, from->isRider(), to->getPosition());
        if (!item) continue;
        item->playKnifeLight(1, DIR_UP);
        m_slots[key] = item;
    }
}

void CEffectSkill::playBolt(Role& from, const Role& to, const std::string& groupId, int span) {
    constexpr int usualSpan = 8, pixelsPerCell = 60;
    const Vec2 overlap(120, 80);  // the bolt reaches into both bodies
    const Vec2 way = to.getPosition() - from.getPosition(), extent(std::abs(way.x), std::abs(way.y));
    const float degrees = CEffectManager::getEffectRotate(way);
    // The picture is taken to be span cells of 60 pixels long, 480 for the usual 8. A way of (264,
    // 208) grows by the overlap to (384, 288), which is 480 long, so the stretch is 1; with a span
    // of 4 it would be 2.
    const float stretch = (extent + overlap).length() / ((span < 1 ? usualSpan : span) * pixelsPerCell);
    const auto make = [&](int key) {
        CEffectItem* item =
            makeItem(groupId, key, &from, from.isRider(), from.getPosition(), to.getPosition());
        // Stretched along its length alone, so a long bolt isn't thicker than a short one.
        if (item) item->SetActSclale({stretch, 1});
        return item;
    };

    CEffectItem* bolt = make(Key::start);
    if (!bolt) return;
    bolt->setRotation(-degrees);
    bolt->SetOffset(boltOffset(bolt->getRow(), way, degrees));
    bolt->toLoad(true, &to);
    bolt->playSkillStart(1, from.getRoleDir());
    m_slots[Key::start] = bolt;
    for (int key : Key::moreStarts) {
        CEffectItem* item = make(key);
        if (!item) continue;
        item->setRotation(degrees);
        item->SetOffset(extent);
        item->toLoad(true, nullptr);
        item->playSkillStart(1, -1);
    }
}
