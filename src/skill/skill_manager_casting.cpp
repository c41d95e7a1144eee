// Cool-downs, the checks before a cast, and the requests.
#include "base/day_time.h"
#include "lua/event_manage.h"
#include "net/points.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "widgets/dialogs/tips.h"

// Moves the local player's skills between the ready and the cooling list and builds the messages
// that cast them. A cast is first checked by canSkillRun, then useSkill moves the record to the
// cooling list with a provisional time. The server's answer replaces that time in onSkillCooldown,
// and update counts it down and makes the skill ready again. useSkill sends nothing itself; the
// request goes out through sendUseSkillMessage. The limits kept at the end can stop that request
// and make the automatic choice leave a skill out.
static constexpr float commonCoolDown = 0.1f;      // seconds after any cast
// About eleven and a half days, so a locked skill stays cooling in practice until onSkillCooldown
// overwrites the time.
static constexpr float untilServerTells = 999999;  // seconds
static constexpr int firstFullType = 10000, lastFullType = 99999;

int64_t SkillManager::ownMana() {
    // Without a player the mana is 0, so a skill that costs mana is refused and a free one is not.
    return localPlayer() ? localPlayer()->getRoleMP() : 0;
}

// Scripts name a skill by its type as well as by its id.
int SkillManager::typeOf(int idOrType) {
    // Small numbers and five-digit ones are taken as types and come back unchanged. Any other
    // number is an id and is reduced to its type.
    const bool isType =
        idOrType < skillLevelsPerType || (idOrType >= firstFullType && idOrType <= lastFullType);
    return isType ? idOrType : skillTypeOf(idOrType);
}

// Checks.

eSkillQueryState SkillManager::canSkillRun(const SkillData* record, int64_t mana, bool ignoreBuffs) const {
    if (!record) return SKILL_QUERY_NONE;
    // Mana comes before the special cases, so a shield that cannot be paid for is reported as
    // lacking mana.
    if (mana < record->mp) return SKILL_QUERY_NO_MANA;
    // The shield has a state of its own, which callers must accept beside SKILL_QUERY_OK. As it
    // returns here, it is never reported as repeated.
    if (isSkill(SkillType::magicShield, record->id)) return SKILL_QUERY_SHIELD;
    const Role* own = localPlayer();
    if (!own) return SKILL_QUERY_OK;
    // A blessing that still lasts is not cast again, unless the caller ignores buffs as
    // userSkillHand does.
    if (isSkill(SkillType::blessing, record->id) && !ignoreBuffs &&
        (own->hasHighBuff(record->id) || own->hasBuff(record->id))) {
        return SKILL_QUERY_BLOCKED;
    }
    // A mage's last spell is marked, not forbidden: choose may still take it, userSkillHand turns
    // the state into OK, and queryAndUseSkill refuses it.
    return own->isMagic() && record->id == m_lastSkillId ? SKILL_QUERY_REPEATED : SKILL_QUERY_OK;
}

eSkillQueryState SkillManager::canSkillRun(const SkillData* record, int64_t mana, float, const Role*,
                                           bool ignoreBuffs) const {
    if (!record) return SKILL_QUERY_NONE;
    if (record->id == SkillId::plainAttack) return SKILL_QUERY_OK;
    const bool summons =
        isSkill(SkillType::summonSkeleton, record->id) || isSkill(SkillType::summonBeast, record->id);
    // The mana test keeps the reason right: with a pet out and too little mana, the call below
    // answers SKILL_QUERY_NO_MANA instead of blocked.
    if (summons && m_followPet && mana >= record->mp) return SKILL_QUERY_BLOCKED;
    return canSkillRun(record, mana, ignoreBuffs);
}

// Casting.

void SkillManager::useSkill(int id, bool lock) {
    // An id that is not in the ready list changes nothing, so the choosers can pass on their
    // result without testing it.
    SkillData* record = find(m_readySkills, id, false);
    if (!record || record->WarriorType == WarriorKind::neverCast) return;
    if (id != SkillId::plainAttack) m_commonCdRemaining = commonCoolDown;
    // This also ends a common cool-down that was already running, so another cast may follow at
    // once.
    if (record->WarriorType == WarriorKind::chargedStrike) m_commonCdRemaining = 0;
    LockSkillCDForID(record, lock);
    // Extracting moves the map node itself, so pointers to the record stay valid and the time set
    // just before goes with it.
    m_coolingSkills.insert(m_readySkills.extract(id));
    m_lastSkillId = id;
}

eSkillQueryState SkillManager::userSkillHand(int id, float, float, bool cast) {
    // Tested before the id is remembered, so a request during the common cool-down leaves the
    // earlier one in place.
    if (isDuringCommonCd()) return SKILL_QUERY_COOLING;
    // Remembered even if the skill is refused below. It stays until a cast here clears it or
    // another request replaces it.
    m_handSkillId = id;
    if (id == SkillId::none) return SKILL_QUERY_NONE;
    const SkillData* record = find(m_readySkills, id, false);
    // Skills that stand in for the plain attack are not cast by hand and are reported as cooling.
    if (!record || record->replaceId != -1) return SKILL_QUERY_COOLING;
    const eSkillQueryState state = canSkillRun(record, ownMana(), true);
    if (state == SKILL_QUERY_NO_MANA) return state;
    if (cast) {
        useSkill(id, true);
        m_handSkillId = SkillId::none;
    }
    return state == SKILL_QUERY_REPEATED ? SKILL_QUERY_OK : state;
}

bool SkillManager::queryAndUseSkill(int id, bool cast) {
    const SkillData* record = find(m_readySkills, id, false);
    if (isDuringCommonCd() || !record || !record->activity || record->cdTime > 0) return false;
    const eSkillQueryState state = canSkillRun(record, ownMana(), 0, nullptr, false);
    // SKILL_QUERY_REPEATED is not accepted here, so a mage cannot cast the same spell twice in a
    // row this way.
    if (state != SKILL_QUERY_OK && state != SKILL_QUERY_SHIELD) return false;
    if (cast) useSkill(id, true);
    return true;
}

// Cool-downs.

void SkillManager::update(float seconds) {
    // The iterator steps on before its record is extracted, because an extracted one can no longer
    // lead to the next.
    for (auto next = m_coolingSkills.begin(); next != m_coolingSkills.end();) {
        const auto cooling = next++;
        cooling->second.cdTime -= seconds;
        if (cooling->second.cdTime <= 0) m_readySkills.insert(m_coolingSkills.extract(cooling));
    }
    // The rest may fall below zero, which isDuringCommonCd treats as over. With frames of 0.04
    // seconds, 0.1 becomes 0.06, 0.02 and then -0.02.
    if (isDuringCommonCd()) m_commonCdRemaining -= seconds;
    for (auto& [id, left] : m_passedOver) left -= seconds;
    std::erase_if(m_passedOver, [](const auto& entry) { return entry.second <= 0; });
    loadNextAtlas();
}

// A cast that raises its skill is answered with the old level, when the new one has taken its place already.
int SkillManager::atLearnedLevel(int id) {
    const SkillData* learned = getSkillData(skillTypeOf(id), true);
    return learned ? learned->id : id;
}

void SkillManager::ToCDSkill(int id) {
    id = atLearnedLevel(id);
    // Thrust is not moved here, and a skill that is cooling already keeps its time.
    if (isSkill(SkillType::thrust, id) || IsSkillInCD(id)) return;
    // The move leaves cdTime as it is. A caller that wants a cool-down must set it afterwards,
    // since update returns a record with nothing left in the next frame.
    if (m_readySkills.contains(id)) {
        m_coolingSkills.insert(m_readySkills.extract(id));
    } else if (const auto record = creatSkillDateBySkillID(id)) {
        m_coolingSkills[id] = *record;
    }
}

void SkillManager::ClearAllCDSkill() {
    // Ready records are expected to have no time left, which queryAndUseSkill tests.
    for (auto& [id, record] : m_coolingSkills) record.cdTime = 0;
    m_readySkills.merge(m_coolingSkills);
    m_coolingSkills.clear();
}

// What is over becomes ready with the next frame. The scripts that are told may change the lists.
void SkillManager::shortenCoolDowns(float seconds) {
    AutoActionMgr::getInstance().shortenWaits(seconds);
    std::vector<std::pair<int, int>> left;  // ids and milliseconds
    for (auto& [id, record] : m_coolingSkills) {
        // A locked time lies far above half the placeholder, so the scripts are not told a number
        // that the server never gave.
        const bool isTold = record.cdTime < untilServerTells / 2;
        // With 5 seconds left and 8 passed the result is 0, so no negative time reaches the
        // scripts.
        record.cdTime = std::max(record.cdTime - seconds, 0.f);
        if (isTold && id != SkillId::plainAttack)
            left.emplace_back(id, static_cast<int>(record.cdTime * 1000));
    }
    for (const auto& [id, milliseconds] : left) UpdateLuaLayerSkillCD(id, milliseconds);
}

void SkillManager::LockSkillCDForID(SkillData* record, bool lock) {
    if (!record) return;
    const bool hasCoolDown = record->cd > 0.001;
    // For a skill with a cool-down of 0.8 seconds, unlocked gives 0.8 and locked gives the
    // placeholder. One without a cool-down gets 0 even if locked, and is ready again with the next
    // frame.
    record->cdTime = !lock ? record->cd : hasCoolDown ? untilServerTells : 0;
}

bool SkillManager::IsSkillTypeInCD(int type) const {
    return std::ranges::any_of(m_coolingSkills,
                               [type](const auto& entry) { return isSkill(type, entry.first); });
}

SkillData* SkillManager::getCDSkillForID(int id) {
    return find(m_coolingSkills, id, false);
}

void SkillManager::onSkillCooldown(const SIS_Skill_Cooldwon& message) {
    if (!localPlayer()) return;
    const int id = atLearnedLevel(static_cast<int>(message.dw_skillid()));
    const auto milliseconds = static_cast<int>(message.dw_cooldown());
    // This must come before the lookup, so that a skill not moved by useSkill is found in the
    // cooling list too.
    ToCDSkill(id);
    SkillData* record = getCDSkillForID(id);
    if (!record) return;
    // Replaces the placeholder of a locked cast; 1500 milliseconds become 1.5 seconds.
    record->cdTime = static_cast<float>(milliseconds) / 1000;
    if (id == SkillId::plainAttack) return;
    AutoGameSetMgr::getInstance().setAutoFightSkillDataCDTime(id, milliseconds);
    AutoActionMgr& autoFight = AutoActionMgr::getInstance();
    if (autoFight.isRuning()) autoFight.setAutoFightSkillDataCDTime(id, milliseconds);
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_CD, "%i%i%i", 0, skillTypeOf(id), milliseconds);
}

void SkillManager::UpdateLuaLayerSkillCD(int idOrType, int milliseconds) {
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_CD, "%i%i%i", 0, typeOf(idOrType), milliseconds);
}

// Requests.

void SkillManager::sendUseSkillMessage(int mapId, int64_t targetId, int skillId, float srcX, float srcY,
                                       float destX, float destY, int flyTime, float srcH) {
    if (IsSkillLimit(skillId)) {
        // No server will tell when its cool-down is over.
        SkillData* locked = getCDSkillForID(skillId);
        // More time left than the skill's own cool-down means that it is locked. With 0 the next
        // update makes it ready, while a cool-down that really runs is kept.
        if (locked && locked->cdTime > locked->cd) locked->cdTime = 0;
        return showTip("此技能在这里受到限制");
    }
    SIC_WORD_SkillAttack request;
    request.set_dw_mapid(mapId);
    net::writePoint(*request.mutable_f_spos(), {srcX, srcY}, srcH);
    request.set_dw_targetroleid(targetId);
    request.set_dw_skillid(skillId);
    // Only the low 32 bits of the time are kept, so the number wraps about every 49.7 days.
    request.set_dw_serial(static_cast<uint32_t>(DayTime::getMilliseconds()));
    net::writePoint(*request.mutable_f_dpos(), {destX, destY});
    request.set_n_flytime(flyTime);
    net::send(ID_COMMAND_WORD_C_SkillAttack, request);
}

void SkillManager::sendChangeFaceMessage(int64_t roleId, float x, float y) {
    SIS_WORD_ChangeFace request;
    request.set_dw_roleid(roleId);
    net::writePoint(*request.mutable_f_faceto(), {x, y});
    net::send(ID_COMMAND_WORD_changeface, request);
}

void SkillManager::sendSkillLevelUp(int id, uint32_t npcId, int64_t itemId) {
    SIC_Skill_SkillLevelUp request;
    // The request names the type, so any level of the skill may be passed in.
    request.set_dw_skillid(skillTypeOf(id));
    request.set_dw_npcid(npcId);
    request.set_n64_itemid(itemId);
    net::send(ID_COMMAND_Skill_C_SkillLevelUp, request);
}

void SkillManager::SendPetState(int state) {
    game::SIS_change_pet_state request;
    // m_petState is not changed here, so GetPetState keeps its old answer after this call.
    request.set_pet_state(state);
    net::send(ID_COMMAND_CHANGE_PET_STATE, request);
}

// Skills that a map forbids.

void SkillManager::AddSkillLimit(int idOrType, bool limited) {
    // Only a five-digit type is spread over its levels, from 1 to skillLevelsPerType - 1. Any
    // other number gets a single entry under itself.
    if (idOrType < firstFullType || idOrType > lastFullType) {
        m_skillLimits[idOrType] = limited;
        return;
    }
    for (int level = 1; level < skillLevelsPerType; ++level) {
        m_skillLimits[idOrType * skillLevelsPerType + level] = limited;
    }
}

void SkillManager::UpdateSkillLimit(int id, bool limited) {
    constexpr float secondsUntilAskedAgain = 2;
    // An answer for an id without an entry is dropped unless all skills are checked.
    if (m_checkAllSkillLimit || m_skillLimits.contains(id)) m_skillLimits[id] = limited;
    // IsSkillLimit also needs one of the two checks switched on. With both off, a forbidden skill
    // is not passed over either.
    if (IsSkillLimit(id)) {
        m_passedOver[id] = secondsUntilAskedAgain;
    } else {
        m_passedOver.erase(id);
    }
}

bool SkillManager::IsSkillLimit(int id) const {
    const auto found = m_skillLimits.find(id);
    // A skill without an entry counts as allowed.
    return (m_checkAllSkillLimit || m_checkSkillLimit) && found != m_skillLimits.end() && found->second;
}
