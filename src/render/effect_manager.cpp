/*
 * Copies config table rows into maps by group and key, and answers from them how an effect looks
 * and how fast its bullet flies. Skills and roles share one map, so of two rows with the same id
 * and key the one taken over last stays. Lookups find nothing until the Init methods have run. Two
 * further maps hold references: to the groups of cast skills, kept until they are released, and to
 * the effects in the scene, dropped once they have no parent.
 */
#include "render/effect_manager.h"

#include <numbers>

#include "base/lookup.h"
#include "config/tables.h"
#include "render/effect_skill.h"
#include "render/effect_skill_buffer.h"
#include "resource/resours_load_mgr.h"

using engine::Vec2;

static constexpr int bulletKey = 2;
static constexpr int toldMillisecondsPerSecond = 900;  // so that the hit comes a little before the bullet

CEffectManager::CEffectManager() = default;
CEffectManager::~CEffectManager() = default;

CEffectManager& CEffectManager::getInstance() {
    static auto* instance = new CEffectManager;
    return *instance;
}

// The tables.

// The columns that all three tables have.
template <class Row>
static stuSkillEffectItem itemOf(const Row& row, EFFECT_KIND kind) {
    stuSkillEffectItem item;
    item.rowKind = kind;
    item.key = row.key;
    item.name = row.name;
    item.wait = row.wait;
    item.offX = row.offX;
    item.offY = row.offY;
    item.offsetRiderX = row.offsetRiderX;
    item.zorder = row.zorder;
    item.blendfun = row.blendfun;
    item.sound = row.sound;
    item.count = row.count;
    item.time = row.time;
    item.isonedirection = row.isonedirection;
    item.remain = false;
    // Role rows keep the defaults: they don't follow, and show at 100 percent. A size of 0 in the
    // other tables leaves the 100 as well.
    if (kind != EFFECT_KIND_OTHER) {
        item.follow = row.follow;
        if (row.size != 0) item.size = row.size;
    }
    return item;
}

void CEffectManager::InitSkillEffect() {
    for (const auto& row : ConfigTable::SkillEffectConfig::s_kInstance.rows()) {
        stuSkillEffectItem item = itemOf(row, EFFECT_KIND_SKILL);
        item.id = row.id;
        item.speedbullet = row.speedbullet;
        item.repeat = row.bulletrepeat != 0;
        item.StartSize = row.StartSize;
        item.bulletEndSize = row.size;
        item.SpecialBulletAngle = row.SpecialBulletAngle;
        item.SpecialBulletNumber = row.SpecialBulletNumber;
        // Overwrites a row with the same key in place. Nothing is cleared first, so rows from an
        // earlier run that don't occur again stay.
        getSkillEffect(row.id, true)->items[row.key] = item;
    }
}

void CEffectManager::InitBufferEffect() {
    for (const auto& row : ConfigTable::BufferEffectConfig::s_kInstance.rows()) {
        stuSkillEffectItem item = itemOf(row, EFFECT_KIND_BUFFER);
        item.bufferId = row.id;
        getBufferEffect(row.id, true)->items[row.key] = item;
    }
}

void CEffectManager::InitRoleEffect() {
    for (const auto& row : ConfigTable::RoleEffectConfig::s_kInstance.rows()) {
        stuSkillEffectItem item = itemOf(row, EFFECT_KIND_OTHER);
        item.id = row.id;
        item.repeat = row.bRepeat != 0;
        item.remain = row.bRemain != 0;
        getSkillEffect(row.id, true)->items[row.key] = item;
    }
}

void CEffectManager::InitModelAction() {
    // Rows are appended below, so a second run would otherwise list each action twice. References
    // that getActionConfigItems gave out earlier end here.
    m_actions.clear();
    for (const auto& row : ConfigTable::ModelActionConfig::s_kInstance.rows()) {
        // Going through double before dividing keeps the fraction: 8 frames of 90 ms give 0.72
        // seconds.
        const auto duration = static_cast<float>(static_cast<double>(row.count) * row.time / 1000);
        m_actions[row.modelid].push_back(
            {row.id, row.modeltype, row.modelid, row.actionid, row.desc, row.count, duration, row.blendfun});
    }
}

template <class Groups>
static auto* groupOf(Groups& groups, const typename Groups::key_type& id, bool create) {
    if (create) groups[id].id = id;
    return base::findIn(groups, id);
}

template <class Groups>
static const stuSkillEffectItem* rowOf(const Groups& groups, const typename Groups::key_type& id, int key) {
    // Uses find, not the subscript, so that asking for an unknown group adds none. The pointer
    // stays good while more rows are added, since map nodes don't move; effects keep it.
    const auto group = groups.find(id);
    if (group == groups.end()) return nullptr;
    const auto item = group->second.items.find(key);
    return item == group->second.items.end() ? nullptr : &item->second;
}

stuSkillEffect* CEffectManager::getSkillEffect(const std::string& id, bool create) {
    return groupOf(m_skillRows, id, create);
}

const stuSkillEffectItem* CEffectManager::getSkillEffectItem(const std::string& id, int key) const {
    return rowOf(m_skillRows, id, key);
}

stuBufferEffect* CEffectManager::getBufferEffect(int id, bool create) {
    return groupOf(m_bufferRows, id, create);
}

const stuSkillEffectItem* CEffectManager::getBufferEffectItem(int id, int key) const {
    return rowOf(m_bufferRows, id, key);
}

const std::vector<stuActConfigItem>& CEffectManager::getActionConfigItems(const std::string& modelid) const {
    static const std::vector<stuActConfigItem> none;
    const auto found = m_actions.find(modelid);
    return found == m_actions.end() ? none : found->second;
}

const stuActConfigItem* CEffectManager::getActionConfigItem(const std::string& modelid, int actionid) const {
    for (const stuActConfigItem& row : getActionConfigItems(modelid)) {
        if (row.actionid == actionid) return &row;
    }
    return nullptr;
}

void CEffectManager::GetAllSkillEffectID(std::vector<int>& ids) const {
    ids.clear();
    for (const auto& row : ConfigTable::SkillEffectConfig::s_kInstance.rows()) {
        ids.push_back(static_cast<int>(std::strtoll(row.name.c_str(), nullptr, 10)));
    }
}

// Groups.

CEffectSkill* CEffectManager::createEffect(int skillId) {
    engine::Ref<CEffectSkill>& group = m_groups[skillId];
    // Filled at the first cast. Later casts of the skill share the group, and with it the effects
    // it remembers.
    if (!group) group = CEffectSkill::create(skillId);
    return group;
}

CEffectSkillBuffer* CEffectManager::createEffectBuffer(int buffId) {
    return CEffectSkillBuffer::create(buffId);
}

void CEffectManager::removeAllSkillEffect(bool release) {
    // Stopping takes a group out of its parent, but the map's references keep it alive, without
    // release also for the next cast.
    for (const auto& [skillId, group] : m_groups) group->stopEffect();
    if (release) m_groups.clear();
}

// Bullets and angles.

int CEffectManager::getBulletSpeed(int skillId, bool) const {
    const ConfigTable::SkillData* skill = ConfigTable::SkillDataConfig::s_kInstance.Get(skillId);
    if (!skill || skill->EffectFile.empty()) return 0;
    const stuSkillEffectItem* bullet = getSkillEffectItem(skill->EffectFile, bulletKey);
    return bullet && bullet->speedbullet > 0 ? usableBulletSpeed(bullet->speedbullet) : 0;
}

int CEffectManager::getBulletTimeMove(int skillId, bool, const Vec2& from, const Vec2& to) const {
    const int speed = getBulletSpeed(skillId);
    // Testing for 0 avoids a division by zero for skills without a bullet. A flight of 600 pixels
    // at 1000 a second is told as 540 ms, not 600.
    return speed == 0 ? 0 : static_cast<int>(from.distance(to) / speed * toldMillisecondsPerSecond);
}

float CEffectManager::getEffectRotate(const Vec2& vector) {
    const float radians = vector.angle();
    const auto degrees = static_cast<float>(std::isnan(radians) ? 0 : radians / std::numbers::pi * 180);
    return degrees < 0 ? degrees + 360 : degrees;
}

// Takes the first sector whose end isn't below the angle, so the ends must rise: 20 degrees is
// still right, 21 is up right. Straight directions cover 40 degrees, diagonals 50. Right lies on
// both sides of 0, so angles above 340 pass the whole loop and get the last line.
eOctDir CEffectManager::getEffectDir(const Vec2& vector) {
    constexpr std::pair<float, eOctDir> sectorEnds[] = {
        {20, DIR_RIGHT}, {70, DIR_UP_RIGHT},   {110, DIR_UP},   {160, DIR_UP_LEFT},
        {200, DIR_LEFT}, {250, DIR_DOWN_LEFT}, {290, DIR_DOWN}, {340, DIR_DOWN_RIGHT}};
    const float degrees = getEffectRotate(vector);
    for (const auto& [end, direction] : sectorEnds) {
        if (degrees <= end) return direction;
    }
    return DIR_RIGHT;
}

// The effects in the scene.

void CEffectManager::additem(CEffectItem* item) {
    m_items.try_emplace(item->getEffectID(), item);
}

void CEffectManager::delitem(CEffectItem* item) {
    // The map may hold the last reference while the effect is leaving from within its own method,
    // so it is kept for the frame before the entry goes.
    item->retain();
    engine::keepForFrame(item);
    m_items.erase(item->getEffectID());
}

void CEffectManager::update(float) {
    // An entered effect needs a parent by the next update, or it is let go here.
    std::erase_if(m_items, [](const auto& entry) { return entry.second->isFree(); });
}

void CEffectManager::addFileItem(const std::string& file) {
    ResoursLoadMgr::getInstance().addFileItem(file);
}

bool CEffectManager::checkFileHasLoading(const std::string& file) const {
    return ResoursLoadMgr::getInstance().checkFileHasLoading(file);
}

void CEffectManager::removeFileItem(const std::string& file) {
    ResoursLoadMgr::getInstance().removeFileItem(file);
}
