// The local player's skills: which are learned, which are cooling down, which one to cast next, and the
// requests that cast them. Also the definitions of all skills.
#pragma once

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "map/map_point.h"
#include "net/messages.h"
#include "skill/skill_data.h"

class Role;
namespace engine {
class Texture;
}

class SkillManager final : public engine::Object {
public:
    static SkillManager& getInstance();

    // Starting and stopping, by the world, which also resets it after a reconnection.
    void init();
    void initData();
    void destroy();
    void update(float seconds);

    // Definitions, taken over from the tables in this order.
    void InitSkillRange();
    void InitSkillData();
    const SkillTypeData* GetSkillTypeData(int id) const;  // null: none
    const std::map<int, SkillTypeData>& getSkillTypes() const { return m_skillTypes; }
    int getNextLevel(int id, bool = false) const;
    std::string getSkillNameByID(int id) const;
    static bool isSkill(int type, int id) { return skillTypeOf(id) == type; }
    static bool isGatherSkill(int id) { return id >= 10000 && id <= 99999; }
    static bool isManaualSkill(int id) { return static_cast<unsigned>(id) / 100 % 100 == 7; }

    // Learned skills. A record stays where it is until its skill is removed or changes its level.
    void addSkill(int id, bool canUse);
    void addSkill(const SkillData& record);
    std::optional<SkillData> creatSkillDateBySkillID(int id) const;
    void removeSkill(int id);
    void activeSkill(int id);
    void deactiveSkill(int id);
    SkillData* getSkillData(int idOrType, bool byType);
    SkillData* getSkillDataByID(int id);
    SkillData* getSkillDataByType(int type);
    std::vector<SkillData*> getSkills();  // the ready ones, then the cooling ones
    int getSkillId(int type);             // -1: not learned
    bool isExistSkill(int id) const { return m_readySkills.contains(id) || m_coolingSkills.contains(id); }
    bool IsReadySkill(int type);

    // Casting and cool-downs (skill_manager_casting.cpp). A locked skill cools until the server tells the
    // time.
    eSkillQueryState canSkillRun(const SkillData* record, int64_t mana, bool ignoreBuffs) const;
    // The same, except that the plain attack can always be cast, and a second pet never called.
    eSkillQueryState canSkillRun(const SkillData* record, int64_t mana, float, const Role*,
                                 bool ignoreBuffs) const;
    void useSkill(int id, bool lock);
    eSkillQueryState userSkillHand(int id, float, float, bool cast);
    bool queryAndUseSkill(int id, bool cast);
    void ToCDSkill(int id);
    void ClearAllCDSkill();
    void shortenCoolDowns(float seconds);  // by time in which no frames ran
    void LockSkillCDForID(SkillData* record, bool lock);
    bool isDuringCommonCd() const { return m_commonCdRemaining > 0; }
    bool IsSkillInCD(int id) const { return m_coolingSkills.contains(id); }
    bool IsSkillTypeInCD(int type) const;
    SkillData* getCDSkillForID(int id);
    void UpdateLuaLayerSkillCD(int idOrType, int milliseconds);

    // Requests. srcH is 1 for a cast within range and -1 for one beyond it, where the caller knows.
    void sendUseSkillMessage(int mapId, int64_t targetId, int skillId, float srcX, float srcY, float destX,
                             float destY, int flyTime, float srcH);
    void sendChangeFaceMessage(int64_t roleId, float x, float y);
    void sendSkillLevelUp(int id, uint32_t npcId, int64_t itemId);
    void SendPetState(int state);
    int GetPetState() const { return m_petState; }
    static constexpr int firstPetState = 2;  // on every connection

    // Skills that a map forbids: true is forbidden.
    void AddSkillLimit(int idOrType, bool limited);
    void UpdateSkillLimit(int id, bool limited);
    bool IsSkillLimit(int id) const;
    // Automatic choices leave a forbidden skill out for a moment; after that the scripts are asked again.
    bool isPassedOver(int id) const { return m_passedOver.contains(id); }
    bool IsHadSkillLimit(int id) const { return m_checkSkillLimit && m_skillLimits.contains(id); }
    void SetCheckSkillLimit(bool check) { m_checkSkillLimit = check; }
    bool IsCheckSkillLimit() const { return m_checkSkillLimit; }
    void SetCheckAllSkillLimit(bool check) { m_checkAllSkillLimit = check; }
    bool IsCheckAllSkillLimit() const { return m_checkAllSkillLimit; }

    // Choosing (skill_manager_choice.cpp). The first three cast what they choose; -1 is none.
    int querySkill(eSkillQueryState& state, int sweepCount, int thrustTarget, bool useSkills, int allowKind5);
    int UseCiSha(const Role*, eSkillQueryState& state);
    int useSkillLieyan();
    int queryAutoSkill(Role* target);
    int queryAutoSkillWarrior(Role* target);
    int queryAutoSkillMagic();
    int queryAutoSkillTaoist();
    bool planUseManual(int id);
    int getHandSkillId() const { return m_handSkillId; }  // asked for by hand and not cast yet
    // Who stands around a cell: two cells ahead, one cell ahead, and how many a sweep at the cell would hit.
    bool GetCiShaForDir(const ZVMapPoint& cell, int dir) const;
    bool GetNumToCiSha(const ZVMapPoint& cell, int dir) const;
    int GetNumToBanYue(const ZVMapPoint& cell, int dir) const;

    // Hang-up mode (skill_manager_hang_up.cpp): hunting one kind of monster (0: any) around a place.
    void setHangUp(bool on, int roleType) { setHangUp(on, roleType, {-1, -1}, 0); }
    void setHangUp(bool on, int roleType, const engine::Vec2& center, int radius);
    bool getHangUp() const { return m_hangUp; }
    void setHangUpRoleTypeID(int roleType) { m_hangUpRoleTypeID = roleType; }
    int getHangUpRoleTypeID() const { return m_hangUpRoleTypeID; }
    void setHangUpCenter(const engine::Vec2& center) { m_hangUpCenter = center; }
    const engine::Vec2& getHangUpCenter() const { return m_hangUpCenter; }
    void setHangUpLenByCenter(int radius) { m_hangUpLenByCenter = radius; }
    int getHangUpLenByCenter() const { return m_hangUpLenByCenter; }
    // Its four skill types, which take turns.
    void ClearHangUpSkill() { m_hangUpSlots = {}; }
    int GetHangUpSkillSize() const;
    bool AddHangUpSkill(int type);
    bool ReplaceHangUpSkill(int oldType, int newType);
    bool HaveHangUpSkill(int type) const;
    void RemoveHangUpSkill(int type);
    void AutoAddHangUpSkill(int type);
    bool IsAutoAddHangUpSkill(int type);
    bool IsHangUpSkill(int type);
    void UpdateHangUpSkillToQueue();
    bool IsCanUseSkill(int type, const Role* target);
    int doHangUpSkill(Role*) { return SkillId::plainAttack; }
    int doHangUpSkillWarrior(Role* target);
    int doHangUpSkillMagic(Role* target);
    int doHangUpSkillTaoist(Role* target);

    // What windows and scripts see (skill_manager_views.cpp). Panel positions count from 1, indexes from 0.
    std::vector<SkillData*> getVecSkills();
    bool IsForbiddenShow(int id) const { return m_forbiddenShow.contains(id); }
    SkillData* getSkillDataByIndex(int position);
    std::string getSkillIcon(int index);
    int getSkillIdByIndex(int index);
    void SetPriUseSkillTypeID(int type) { m_priUseSkillTypeID = type; }
    int GetPriUseSkillTypeID() const { return m_priUseSkillTypeID; }
    void SetJoyStickSkillTypeID(int type) { m_joyStickSkillTypeID = type; }
    int GetJoyStickSkillTypeID() const { return m_joyStickSkillTypeID; }
    // Keys; 0 is none.
    int GetSkillKey(int idOrType) const;
    int GetKeySkill(int key);
    void UpdateKeySkill(int idOrType, int key);
    // The atlases of a skill's effects are fetched when it is learned, and loaded one at a time.
    void reloadSkillTexture(int id);
    void addPlistAsync(const std::string& name);

    // Without effect.
    void CancelSkillCDForID(int) {}
    bool planUseManual() { return false; }
    int queryManualSkill(bool) { return SKILL_QUERY_NO_MANA; }
    void UpdateHangUpSkillToSet() {}
    void UpdateHangUpSkillFrSet() {}
    void updateSkillUi() {}

private:
    using Skills = std::map<int, SkillData>;  // by id
    enum class Class { none, warrior, mage, taoist };
    struct Choice;
    // Where the local player and a target stand.
    struct Surroundings {
        bool facesIt, someoneAhead, someoneTwoAhead;
        int sweepCount;
    };

    SkillManager() = default;

    // Lists and messages.
    void onRoleSkillList(const SIS_Skill_RoleSkillList& message);
    void onAddOneSkill(const SIS_Skill_AddOneSkill& message);
    void onRemoveSkill(const SIS_Skill_RemoveSkill& message);
    void onFollowPetChange(const SIS_Skill_FollowPetChange& message);
    void onSkillLevelUp(const SIS_Skill_LevelUp& message);
    void onSkillUpdate(const SIS_Skill_Update& message);
    void onSkillCooldown(const SIS_Skill_Cooldwon& message);
    void onPetState(const SIS_Skill_PetState& message);
    std::optional<SkillData> makeRecord(int id) const;
    void setActivity(SkillData& record, bool on);
    static SkillData* find(Skills& skills, int idOrType, bool byType);
    void readSkillKey(int type);
    int keyOfType(int type) const;
    static std::string settingsSection();
    static int typeOf(int idOrType);
    int atLearnedLevel(int id);
    static int64_t ownMana();

    // Choosing.
    Choice choose(bool asAttack, const std::function<bool(const SkillData&)>& isCandidate) const;
    int withHalfMoon(int chosenId);
    Surroundings surroundingsOf(const Role& target) const;
    static bool wantsHalfMoon(int sweepCount);
    static bool wantsThrust(bool hasTarget);

    // Hang-up mode.
    bool addMagicHangUpSkill(int type);
    int rotateHangUpSkills(const Role* target, const std::function<bool(int type)>& fits);
    static bool hasPoisonInBag();  // item/skill_manager_needs.cpp

    // Atlases.
    void downloadFinished(const std::string&, const std::string& file, bool present);
    void loadNextAtlas();
    void pvrPlistImageAsyncCallback(engine::Texture* texture);

    std::map<int, stuGroupItem> m_skillRanges;
    std::map<int, SkillTypeData> m_skillTypes;  // by id

    net::Handlers m_handlers;
    Class m_class = Class::none;
    Skills m_readySkills, m_coolingSkills, m_unusableSkills;
    std::set<int> m_forbiddenShow;
    std::map<int, int> m_skillKeys;  // by type
    int m_priUseSkillTypeID = 0, m_joyStickSkillTypeID = 0;
    bool m_followPet = false;
    int m_petState = 0;

    float m_commonCdRemaining = 0;  // seconds
    int m_lastSkillId = SkillId::none, m_handSkillId = SkillId::none;
    std::map<int, bool> m_skillLimits;  // by id
    std::map<int, float> m_passedOver;  // seconds left, by id
    bool m_checkSkillLimit = false, m_checkAllSkillLimit = false;

    bool m_hangUp = false;
    int m_hangUpRoleTypeID = 0;
    engine::Vec2 m_hangUpCenter{-1, -1};
    int m_hangUpLenByCenter = 0;
    std::array<int, 4> m_hangUpSlots{};  // 0: free
    std::deque<int> m_hangUpQueue;

    std::deque<std::string> m_pendingAtlases;  // files without their endings; the first may be loading
    bool m_atlasLoaderFree = true;
};
