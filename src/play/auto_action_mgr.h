// Lets the player fight on its own. Four times a second it keeps or finds a monster, takes the next skill of
// its class's list, walks to a cell from which that can be cast, and casts it. Without a monster it roams the
// map, region by region.
#pragma once

#include <map>
#include <vector>

#include "map/map_point.h"

class LocalPlayer;
class Role;
struct AutoFightSkillData;

class AutoActionMgr {
public:
    // Whether a group of skills may be used.
    enum SkillUse : int { skillOff = -1, skillNotNow = 0, skillUsable = 1 };
    static constexpr ZVMapPoint noCell{0, 0};

    static AutoActionMgr& getInstance();

    // Starting and stopping. Automatic fighting runs while it is both enabled (by the server) and started
    // (once the map is there).
    void Init();
    void Destroy();
    void InitAutoFightData(bool enable);
    void SetAutoFightStart(bool start);
    void ResetAutoFightData();
    bool isRuning() const { return m_bEnable && m_bStart; }
    void SetSleep(float seconds) { m_fSleep = seconds; }

    // Every frame, and the steps of a fight.
    void Update(float dt);
    void QXAutoFightDoFindMonsterAndSkill();
    void QXAutoFightDoGotuPos();
    void QXAutoFightDoUseSkill();
    void QXAutoFightEscape();
    bool AutoFightUseSkill(int64_t id, int skillType);
    ZVMapPoint GetRandPos() { return getRoamGoal(m_iRoamDir); }

    // The steps that scripts take too, when they lead the fight: a role becomes the target, and is attacked;
    // where to roam next, on the way around the map's regions (1) or back (-1).
    static void engage(LocalPlayer& player, int64_t id);
    static void strike(LocalPlayer& player, int64_t id, int skillType);
    static ZVMapPoint getRoamGoal(int direction);

    // The monster.
    void SetFightMonster(int64_t id) { m_llMonsterID = id; }
    int64_t GetFightMonster() const { return m_llMonsterID; }
    void GiveUpMonster();
    void GiveUpMonsterWithTempBlock();
    bool IsMonsterGiveUp(int64_t id) const;

    // Monsters that were missed too often are left alone. Nothing counts as a miss so far.
    bool IsMissMonster(int64_t id) const;
    void DeleteMissMonster(int64_t id) { m_mapMissMonster.erase(id); }

    // Cells that the server didn't let the player enter, avoided for the next few ways.
    void AddTempBlock(const ZVMapPoint& cell, int direction);  // the neighbour in that direction
    bool IsTempBlock(const ZVMapPoint& cell) const;
    const std::vector<ZVMapPoint>& GetTempBlock() const { return m_vecTempBlock; }
    void ClearTempBlock() { m_vecTempBlock.clear(); }

    // The skills.
    void setAutoFightSkillDataCDTime(int skillId, int milliseconds);
    void shortenWaits(float seconds);
    bool HadBanYue() const;
    SkillUse GetAutoFightSkillCanUseState(const ZVMapPoint& selfCell, int64_t mp, int skillType,
                                          int64_t monsterId) const;

    // From where to cast on a monster; noCell when there is none.
    ZVMapPoint AutoFightFindRoundSkillPos(int runStrategy, int skillType, int64_t monsterId) const;
    ZVMapPoint AutoFightFindSingleFarAttackSkillPos(int runStrategy, int skillType, int64_t monsterId) const;
    ZVMapPoint AutoFightFindSingleNearAttackSkillPos(int64_t monsterId) const;
    ZVMapPoint AutoFightFindLineSkillPos(int runStrategy, int skillType, int64_t monsterId) const;
    ZVMapPoint AutoFightFindSeparationSkillPos(int64_t monsterId) const;
    bool AutoFightAroundMonster() const;  // no cell around the player is free
    bool AutoFightMonsterNear(int64_t monsterId) const;
    static bool IsSamePos(const engine::Vec2& a, const engine::Vec2& b);  // in whole pixels

    // Without effect.
    void UpdateMissMonster(int64_t, int) {}

private:
    enum class State { choose, approach, cast };
    static constexpr float tickTime = 0.25f;
    static constexpr int noSkill = -1;

    AutoActionMgr();
    ~AutoActionMgr();

    void fight(LocalPlayer& player);
    void waitForPlayer(LocalPlayer& player);
    bool hasMoved(LocalPlayer& player) const;
    void setTarget(int64_t id);
    bool chooseSkill(bool mayEscape);
    void goAndCast(int index, bool castsAtOnce);
    void castLastSkill();
    int lastSkill() const;
    ZVMapPoint findCastCell(const AutoFightSkillData& skill, LocalPlayer& player) const;
    ZVMapPoint findOnLines(int64_t monsterId, int steps) const;
    void castFromHere(AutoFightSkillData& skill);
    void walkToCastCell(AutoFightSkillData& skill, const ZVMapPoint& cell, LocalPlayer& player);
    void roam(LocalPlayer& player);

    bool m_bStart = false;
    bool m_bEnable = false;
    float m_fTickLeft = tickTime;  // seconds, as are the next two
    float m_fSleep = 0;
    float m_fRoamWait = 0;
    State m_iState = State::choose;

    // The player at the last tick.
    int64_t m_llSelfMP = 0;
    ZVMapPoint m_selfCell;
    engine::Vec2 m_lastSelfPos;
    bool m_bLieYan = false;
    int m_iStillCount = 0;  // ticks without a move since the player took over

    int64_t m_llMonsterID = 0;
    std::vector<AutoFightSkillData> m_vecSkill;
    std::map<int, int> m_mapSkillCDTime;  // milliseconds by skill id
    int m_iSkillIndex = 0;                // whose turn it was
    int m_iUseSkill = noSkill;            // the chosen one
    ZVMapPoint m_castCell;

    ZVMapPoint m_roamCell, m_lastRoamCell;
    engine::Vec2 m_lastRoamPos;
    int m_iRoamDir = 1;  // around the ring of regions, or -1 for the other way

    std::vector<ZVMapPoint> m_vecTempBlock;
    std::map<int64_t, int> m_mapMissMonster;
};
