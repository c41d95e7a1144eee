// The player's own role. It acts at once and tells the server, which puts it back when it disagrees. Whenever
// it stands, a frame decides what comes next: a blow, a step of the joystick, the hang-up battle, the way to
// a place, to an enemy or to somebody to talk to.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "map/map_point.h"
#include "role/player.h"

struct SkillData;

struct tagTitleData {
    static constexpr int shown = 1;

    uint32_t id = 0;
    int time = 0;
    int state = 0;
};

// The day's activities, as the server keeps them.
struct tagActiveData {
    std::array<uint8_t, 104> bytes{};
};

class LocalPlayer : public Player {
public:
    using Route = std::vector<ZVMapPoint>;

    // What the scripts are told the player does, so that they can end what it was busy with.
    enum FaceAct : int { faceActStep = 1, faceActSkill = 3, faceActArrived = 6 };
    static void raiseFaceAct(FaceAct act);

    LocalPlayer();

    // Starting and stopping, states and attributes.
    void initFsm() override;
    void initBloodUi() override;
    void forgetConnection();  // drops all that the server has put on it, and stands still
    void update(float dt) override;
    bool changeState(uint32_t mask, const Telegram& telegram) override;
    void setAttribute(int id, int64_t value) override;
    // The last change of each attribute.
    const std::map<int, int64_t>& getAttributeChanges() const { return m_attributeChanges; }
    void clearAttributeChanges() { m_attributeChanges.clear(); }
    void checkToRide(float dt);
    void setAutoRide(bool on) { m_autoRide = on; }

    // What it is doing.
    bool isMoving() const override { return m_moveActive; }
    bool isAttackStatus() const { return m_act == ACT_ATTACK; }
    bool isCollectStatus() const { return m_act == ACT_COLLECT; }
    bool isDoneStatus() const;  // ready for the next thing
    bool isStiffTime() const;   // after a cast, dizzy, charging or pushed
    bool isLoadFisnish() const;
    bool hasNotMovedYet() const { return m_notMovedYet; }   // on this map
    void SetCheatSleep(bool frozen) { m_frozen = frozen; }  // the server found it too fast
    bool GetCheatSleep() const { return m_frozen; }

    // Ending what it does on its own.
    void stopRoleAct();
    void stopToWaitTrade();
    void StopTask();
    void StopMove();

    // Orders to move. Points are map pixels.
    void runWithDir(eOctDir dir, bool turnOnly, bool run);  // the joystick; DIR_NONE lets go
    void GetRunDirData(eOctDir& dir, bool& turnOnly, bool& run) const;
    void runOneDir(eOctDir dir, Vec2 point);
    void runPathTo(const Vec2& point, int = -1);  // where the state allows
    void runToPoint(const Vec2& point);           // as soon as it stands
    void SetLuaGotoPoint(bool on, int x, int y);  // the scripts hear when it stands on this cell
    void StartTouchRunPosTime();                  // forwards to RoleManager

    // The automatic run and its route.
    void setAutoRun(bool on);
    bool isAutoRun() const { return m_autoRun; }
    const Vec2& getAutoRunPoint() const { return m_autoRunPoint; }
    const Route& getRoute() const { return m_route; }  // the cells still to pass
    void clearRoute() { m_route.clear(); }
    void ClearAutoEnd() { m_routeTarget = {-1, -1}; }
    bool RunToPoint(Vec2 point, bool keepTarget);  // one frame of the way; false when there is none
    static void removeBegin(Route& route, const ZVMapPoint& cell);
    static void removeEnd(Route& route, const ZVMapPoint& cell);

    // The decision of a frame. Each answers whether it has used the frame.
    void updateRun(float dt);
    bool CalculateRoleMove(eOctDir, bool standIfBlocked);
    bool CalculateAutoRun();
    bool CalculateRoleRunAttack(float dt);
    bool RunToAim(float);
    bool ToHangUp();

    // Steps: a walk of one cell or a run of two.
    bool getRunDirVector(const Vec2& position, std::vector<Vec2>& steps, eOctDir dir, bool run, bool slide);
    void autoRunOrWalk();
    bool startMove();
    void walkPath(bool = false);
    void RunPath();
    void walkPathCallback() { walkPath(); }
    void runPathCallback() { RunPath(); }
    bool onRunCallBack() override;
    void DisMoveEvent() override;
    void updateMovePos();
    int getRunTwoStep() const { return static_cast<int>(m_steps.size()); }
    Vec2 getRunDestPoint() const;
    bool onlyWalk() const;

    // Speeds, in steps a minute.
    float getRoleTime(emRoleMove kind) const override;
    void setRoleBaseSpeed(int speed) override;
    void setRoleRunBaseSpeed(int speed) override;
    void setRoleRiderSpeed(int speed) override;
    void setRoleRiderRunSpeed(int speed) override;

    // The server's word on moves.
    void sendwalkMsg(const Vec2& from, const Vec2& to);
    void sendrunMsg(const Vec2& from, const Vec2& to);
    void SendStand();
    void moveFail(const Vec2& point);
    void delayNextStep();  // until the one under way would have ended
    void switchMap();
    void inNewMap();

    // Ways across maps, and to somebody or something.
    bool GotoNPCForID(const std::string& mapName, int npcId, int taskId);
    bool GotoMapForName(const std::string& mapName, const ZVMapPoint& cell, int taskId);
    int getWantedNpc() const { return m_wantedNpc; }  // the type that it travels to, or 0
    void onGotoNPCCallBack(int result, int taskId);
    void clickAim(Vec2 point, bool thenHangUp);
    void clickAim(Vec2 point, uint32_t taskId);
    void setClickAim(bool on) { m_aim.isOn = on; }
    bool getClickAim() const { return m_aim.isOn; }
    void CancelClickAim();

    // Skills. One asked for during a step or a blow is cast when that ends.
    void onManualAttackBtnPressed(int skill);
    void onUserSkillActive(int skill, Vec2 point);
    void onUserSkillActiveEX(int skill, Vec2 point);  // without asking for mana, cool-down and the freeze
    bool doUserSkillActive(bool fromCallback);
    void TestLimitSkill(int skill);
    bool isForbidden(int skill);  // for automatic play: asks the scripts, unless they have just said no
    void SendMsgAttackToRole(int skill, int64_t target, const Vec2& point);
    void SendMsgAttackToSelf(int skill) { SendMsgAttackToRole(skill, getID(), getPosition()); }
    void DoAutoMagicShield();

    // Attacks. In the attack state it follows the selected role and strikes whenever it can.
    bool getAttackState() const override { return m_attacking; }
    void setEnterAttackState() { m_attacking = true; }
    void setExitAttackState() { m_attacking = false; }
    void attackTo(int64_t id);
    int64_t GetAttackRoleID() const { return m_attackTarget; }
    void gotoEnemy() { m_autoRun = true; }
    bool AttackToRole(Role* role);
    void AttackToPoint(const Vec2& point);

    // The attack button without a target strikes straight ahead.
    void doAttack() { ++m_shiftAttacks; }
    void resetAttact() { m_shiftAttacks = 0; }
    void doShiftAttack();
    void ShiftAttackBegin() { m_shiftHeld = true; }
    void ShiftAttackEnd() { m_shiftHeld = false; }
    bool isShiftAttack() const { return m_shiftHeld; }

    // Warriors thrust two cells far (CiSha), and keep charged strikes ready (LieYan).
    bool CanCiSha(const Role* role) const;
    bool CiShaToRole(Role* role);
    void modifyEndMapPoint(Role* role);
    int UseLieYan(const Role* role) const;  // the strike that reaches the role, or -1
    bool CanLieYan() const { return !m_chargedStrikes.empty(); }
    bool HadLieYan(int skill) const;
    bool HadLieYanWithType(int type) const;
    bool RemoveLieYan(int skill);
    void ResetLieYan(float) { m_chargedStrikes.clear(); }

    // Cells and directions.
    ZVMapPoint getActRound(int dir) const { return getMapTitlePoint() + stepOf(dir); }
    static eOctDir GetMapPointDir(const ZVMapPoint& from, const ZVMapPoint& to) {
        return getDirForMapPoint(from, to);
    }
    static int GetDirNearValue(int a, int b);  // eighths of a turn between two directions

    // Animations. A blow is followed by its end, then by a pause.
    void playAttackAni() override;
    void playMagicAni() override;
    void playMagicActive(int skillKind);
    void scriptPlayMagic(int skillKind) { playMagicActive(skillKind); }
    void doAttackEnd();
    void doPreAttack();
    void ToStandCallForTime(float seconds);
    void callStandBack();
    void playWalkAniForTime(float seconds) override;
    void playRunAniForTime(float seconds) override;
    void playCollideAniForTime(float seconds) override;
    void playRepelAniForTime(float seconds) override;
    bool playDeadAni() override;
    void onAttackedPlay() override;
    void stopAni() override;

    // The hang-up battle: own items first, then the nearest monster, else a stroll.
    bool DoHangUpPickItems();
    bool RunToPickAim(float);
    void DoHangUpBattle();
    Role* DoHangUpSearch(bool anyMonster);
    void DoHangUpRunToSearch(bool roam);
    bool DoHangUpMove(Role* role, float distance);
    void DoHangUpAttack(Role* role, int skill);
    bool DoHangUpMagicShield();
    void DoHangUpProtectAutoSkill() { DoHangUpMagicShield(); }
    void DoHangUpProtectAutoMagic() { DoHangUpMagicShield(); }
    void DoAutoPlay() { DoAutoMagicShield(); }
    void DoAutoMagic() { DoAutoMagicShield(); }
    void SetPickItemId(int64_t serial) { m_pickItem = serial; }
    int64_t GetPickItemId() const { return m_pickItem; }
    void PickAim(const Vec2&, int64_t serial, uint32_t);
    void SetPickAim(bool on) { m_pickAim = on; }
    bool GetPickAim() const { return m_pickAim; }
    void setReplenish(int type, int key, float value) { m_replenish[key] = {type, value}; }
    void clearReplenish() { m_replenish.clear(); }

    // Kept for automatic fighting. With the attack option 1 it fights players too.
    void SetAutoFightPower(bool on) { m_autoFightPower = on; }
    bool HadAutoFightPower() const { return m_autoFightPower; }
    void setAttactOptType(int option) { m_attackOption = option; }
    int getAttactOptType() const { return m_attackOption; }
    void SetNextGoIndex(int index) { m_nextGoIndex = index; }
    int GetNextGoIndex() const { return m_nextGoIndex; }
    void SetNextGoPos(const ZVMapPoint& cell) { m_nextGoPos = cell; }
    const ZVMapPoint& GetNextGoPos() const { return m_nextGoPos; }
    void SetRefuseAutoCommandPos(const ZVMapPoint& cell) { m_refusePos = cell; }
    const ZVMapPoint& GetRefuseAutoCommandPos() const { return m_refusePos; }

    // Gathering with a tool, and collecting from corpses.
    void ClickGather(Vec2 place, Vec2 faced);
    void SetClickGather(bool on) { m_gather.isOrdered = on; }
    bool GetClickGather() const { return m_gather.isOrdered; }
    bool ToGather(float dt);
    bool RunToGather(float);
    bool DoGather(float dt);
    void SndGatherSkill(int skill) { SendMsgAttackToRole(skill, 0, getPosition()); }
    void StopGather();
    void StealTo(int64_t id) { m_stealTarget = id; }
    bool StealRole(float dt);

    // Buffs, and what they leave the player free to do.
    void addBufferId(int id) override;
    void addBufferIdSingle(int id) { Role::addBufferId(id); }
    void removeBufferId(int id) override;
    void UpdateSpecialBuffer(bool added, int id) override;
    void RemoveMyAllBuff();
    void keepOnlyBuffs(const std::vector<int>& ids);
    bool IsBuffCanRun() const { return may(mayRun); }
    bool IsBuffCanWalk() const { return may(mayWalk); }
    bool IsBuffCanUseSkill() const { return may(mayUseSkills); }
    bool IsBuffCanUseItem() const { return may(mayUseItems); }
    bool IsBuffCanEquip() const { return may(mayEquip); }
    bool IsBuffCanSee() const { return may(maySee); }
    bool IsBuffFreedonMode() const { return may(mayChangeMode); }
    void SetBuffCanRun(bool can) { allow(mayRun, can); }
    void SetBuffCanWalk(bool can) { allow(mayWalk, can); }
    void SetBuffCanUseSkill(bool can) { allow(mayUseSkills, can); }
    void SetBuffCanUseItem(bool can) { allow(mayUseItems, can); }
    void SetBuffCanEquip(bool can) { allow(mayEquip, can); }
    void SetBuffCanSee(bool can) { allow(maySee, can); }
    void SetBuffFreedonMode(bool can) { allow(mayChangeMode, can); }
    void SetBuffGhost(bool ghost) { m_isGhost = ghost; }  // a ghost walks through players and monsters
    bool IsBuffGhost() const { return m_isGhost; }

    // The title over the head.
    void sendInitTitle();
    void sendSetTitle(uint32_t id);
    void sendRemoveTitle(uint32_t id);
    void sendShowTitle(uint32_t id, bool show);
    void insterTitle(const tagTitleData& title);
    void clearTitle() { m_title.id = 0; }
    void SetTitleShow(uint32_t id, int show);
    void UpdateShowTitle();
    void removeTitle(uint32_t id);
    bool isSetTitle(uint32_t id) const { return getCurTitle() == static_cast<int>(id); }

    // Experience within the level, and what fills it.
    void setCurLevelExp(int64_t value) { m_levelExp = value; }
    int64_t getCurLevelExp() const { return m_levelExp; }
    int64_t getMaxLevelExp() const { return m_maxLevelExp; }
    void updateCurMaxExp();

    // Experience that was gained away from the game, picked up for a price.
    void setLeaveExp(int amount, int count);
    void SendPickupLeaveExp(int type);
    void ConfirmPickupLeaveExp();

    // Looks. The texts are numbers between "#"; the first is the one in use.
    void DoMyFootPrintMsg(const std::string& text);
    void DoMyHeadMsg(const std::string& text);
    int GetPlayerHeadID() const { return m_headFrame; }
    const std::vector<int>& GetPlayerHadHeadID() const { return m_ownedHeadFrames; }
    const std::vector<int>& GetPlayerHadFootID() const { return m_ownedFootPrints; }
    void UpdateMyPlayerEquipHue(int slot);
    void ResetRoleHeadBlood();
    void FaBaoBack();
    void SetSingleModeView(eCreatureType, bool) override {}  // switched off for the own role

    // What else the server says about the role.
    void setRoleDayClearInfo(int index, uint8_t value);
    uint8_t getRoleDayClearInfo(int index) const;
    void setInstanceData(uint32_t passed) { m_instancesPassed = passed; }
    bool isInstancePassByIndex(int index) const;
    void setActiveData(const tagActiveData& data) { m_activeData = data; }
    const tagActiveData& getActiveData() const { return m_activeData; }
    void SetGrownups(bool adult) { m_isAdult = adult; }
    bool IsGrownups() const { return m_isAdult; }
    void setGuildPos(int position) { m_guildPos = position; }
    int getGuildPos() const { return m_guildPos; }
    void DownMouseStatus(int status) { m_touchStatus = status; }
    void ReleaseMouse(int status);

    // Without effect.
    void onGotoMapCallBack(int, int) {}
    // The servers take no such commands, and the scripts show these things.
    void sendInitActiveData() {}
    void sendReceiveActive(int) {}
    void sendActivedone(int, int) {}
    void sndInterruptSkill(uint32_t) {}
    void SndGatherSkill(Role*) {}
    void loadLocalPlayerTitleData() {}
    void autoSetCurTitle() {}
    void showLevelUpGuideInfo(int) {}
    void openSkillProgressUI(int, uint32_t) {}
    void closeSkillProgressUI(uint32_t) {}
    int onSkillProgressComplete(engine::Node*) { return 0; }
    int closeProgressUIAndInterruptSkill() { return 0; }
    int getProgressUISkillID() const { return 0; }
    void setEnterAutoAttack() {}
    void setExitAutoAttack() {}
    void onKeyLMouseAltStatus(bool) {}
    bool IsUnableToMove(Role*) const { return true; }
    void kvzpos(const Vec2&) {}
    void kvzreset() {}
    void DoHangUpProtectAutoTaoist() {}
    int DoHangUpTaoistSummon() { return 0; }
    int DoHangUpTaoistGhostShield() { return 0; }
    int DoHangUpTaoistHolyBattlegear() { return 0; }
    int DoHangUpTaoistPoison() { return 0; }
    void DoAutoTaoist() {}
    void DoTaoistStealth() {}
    void DoHangUpReplenish() {}
    void useReplenish(float, float) {}

private:
    enum Permission : unsigned {
        mayRun = 1,
        mayWalk = 2,
        mayUseSkills = 4,
        mayUseItems = 8,
        mayEquip = 16,
        maySee = 32,
        mayChangeMode = 64,
    };
    enum class Slide { none, clockwise, counterClockwise };
    enum class AttackPhase { blow, end, pause };
    struct Cast;
    static inline const Vec2 nowhere{-1, -1};

    bool may(Permission what) const { return !((m_forbidden | m_forbiddenForGood) & what); }
    void allow(Permission what, bool on) { m_forbidden = on ? m_forbidden & ~what : m_forbidden | what; }
    static unsigned forbiddenBy(int effectType);
    bool canMove() const { return IsBuffCanRun() || IsBuffCanWalk(); }

    // States.
    bool isCharging() const;
    bool isOccupied() const;
    void onAttackOrder();
    void onDeath();
    void onRevival();
    void onRecovery();
    bool onOrderWithPoint(const Telegram& telegram);
    void endHangUpAndTravel();

    // Moves.
    bool staysPut();
    bool isBlocked(const ZVMapPoint& cell) const;
    bool turnTowards(eOctDir dir);
    bool slideAlongWall(const ZVMapPoint& cell, eOctDir dir, std::vector<Vec2>& steps);
    void startAutoRun(const Vec2& point);
    void aimRouteAt(const ZVMapPoint& goal);
    bool takeRoute(const ZVMapPoint& goal, bool withGoal);
    void arrive(const ZVMapPoint& cell);
    void giveBackToAutoFight(const ZVMapPoint& cell);
    void orderStep();
    void takeStep(emRoleMove kind);
    void playFootsteps(float seconds, int firstSound);
    void reportLuaGoto();
    void watchTriggers(float dt);
    void meet(const Role& role);

    // Casts.
    bool mayCast(const SkillData& skill);
    Cast prepareCast(const SkillData& skill) const;
    void aimCast(Cast& cast, const SkillData& skill);
    void sendCast(const Cast& cast);
    void showCast(const Cast& cast, const SkillData& skill);
    bool castMagicShield(const Vec2& point, bool stiffens);
    Vec2 getFacingOffset() const;
    bool shakeFor(int skill);  // false for one that shakes nothing
    void playGestureOf(int skill);
    void playThenStand(eRoleAct act, float seconds);

    // Blows.
    void showBlow(int skill, int64_t target, const Vec2& point);
    int chooseBlow(Role* role);
    void chargeStrike(int skill);
    bool canThrust() const;
    bool strikeAsWarrior(Role& enemy);
    void approach(Role& enemy);

    std::map<int, int64_t> m_attributeChanges;
    bool m_frozen = false;
    float m_stiffTime = 0;  // seconds, as are all times here
    float m_stepDelay = 0;
    float m_rideTime = 1;
    bool m_autoRide = false;

    struct {
        eOctDir dir = DIR_NONE;
        bool turnOnly = false, run = false;
        Slide slide = Slide::none;  // kept until a straight step succeeds
    } m_joystick;
    std::vector<Vec2> m_steps;  // the one or two cells of the step about to start
    Route m_route;
    ZVMapPoint m_routeTarget{-1, -1};
    bool m_autoRun = false;
    Vec2 m_autoRunPoint;
    std::optional<ZVMapPoint> m_luaGoal;
    ZVMapPoint m_lastCell;  // where the items on the ground were last looked at
    bool m_notMovedYet = true;
    bool m_switchingMap = false;

    struct {
        bool hasWalked = false;  // since the last look for a trigger
        int id = 0;
        float wait = 0;
    } m_trigger;

    struct {
        bool isOn = false;
        Vec2 point{-1, -1};
        bool thenHangUp = false;
        uint32_t taskId = 0;
    } m_aim;
    int m_wantedNpc = 0;

    int m_pendingSkill = 0;
    Vec2 m_skillPoint;
    AttackPhase m_attackPhase = AttackPhase::blow;
    bool m_attacking = false;
    int64_t m_attackTarget = 0;
    int m_shiftAttacks = 0;
    bool m_shiftHeld = false;
    std::vector<int> m_chargedStrikes;  // skills, the newest last

    int64_t m_pickItem = 0;
    bool m_pickAim = false;
    Vec2 m_roamPoint{-1, -1};
    std::map<int, std::pair<int, float>> m_replenish;  // type and value by key

    bool m_autoFightPower = false;
    int m_attackOption = 0;
    int m_nextGoIndex = -1;
    ZVMapPoint m_nextGoPos, m_refusePos;

    struct {
        bool isOrdered = false, isSwinging = false;
        Vec2 place, faced;
        float nextSwing = 0, nextCast = 0;
    } m_gather;
    int64_t m_stealTarget = 0;
    float m_nextSteal = 0;

    unsigned m_forbidden = 0;         // by the buffs it has
    unsigned m_forbiddenForGood = 0;  // by buffs that have ended; holds until the world is entered again
    bool m_isGhost = false;

    tagTitleData m_title;
    int64_t m_levelExp = 0, m_maxLevelExp = 1;
    struct {
        int amount = 0, count = 0, chosenType = 0;
    } m_leaveExp;
    int m_headFrame = 0;
    std::vector<int> m_ownedHeadFrames, m_ownedFootPrints;
    std::array<uint8_t, 40> m_dayFlags{};
    uint32_t m_instancesPassed = 0;
    tagActiveData m_activeData;
    bool m_isAdult = false;
    int m_guildPos = -1;
    int m_touchStatus = 0;
};
