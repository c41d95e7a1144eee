// What all creatures on the map share: who they are, their attributes, their moves and states, and what is
// seen of them. RoleManager keeps them in pools; RemoveFromCache makes one as good as new.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/attribute_id.h"
#include "engine/node.h"
#include "map/map_point.h"
#include "render/role_act.h"
#include "role/state_machine.h"

class CActorRole;
class CEffectItem;
class CEffectSkill;
class CEffectSkillBuffer;
class PlayerTitleUi;
class QXAnimNode;
class RoleFabaoNode;
class RoleHeadBloodUi;
class RoleMotion;
class SIS_Other_DropItemData;
struct CreatureInfo;

enum class eCreatureType : int32_t { player, monster, gather, npc, proxy, pickPet };

// The server's battle states. It knows more of them, up to 31.
enum class EState : int32_t { dizzy = 1, translucent = 5 };

// An action of another creature that waits to be shown: stand, walk, run or attack.
struct tagRoleAction {
    eRoleAct type = ACT_STAND;
    engine::Vec2 point{};  // where it stands, goes or attacks from
    int speed = 0;         // of a walk or a run
    bool onlyTurns = false;
    engine::Vec2 facing{};  // of a stand that only turns
    AttackOrder attack{};
};

class Role : public GameEntity, public ICallAnimationCache {
public:
    using Vec2 = engine::Vec2;
    using Color3 = engine::Color3;

    enum emRoleMove { moveWalk, moveRun, moveRideWalk, moveRideRun };
    // Display modes: the higher ones animate fewer parts.
    enum Mode : int { fullMode = 1, midMode = 2, lowMode = 3 };

    // Settings of all creatures, from the tables and the server. Speeds are steps a minute, times seconds.
    static inline int gRoleBaseSpeed = 60, gRoleRunBaseSpeed = 60;
    static inline float gRoleMagicTime = 0.6f, gRoleAttackTime = 0.535f;
    static inline float gRolePreAttackTime = 0.028f, gRoleAttackEndTime = 0.368f;
    static inline int64_t gPortalPoint = 7300100000;  // the animation of a way to another map
    static inline float gAnimOffsetY = 20, nameTitleY = 0;
    static inline int attackedActionDamage = -1, attackedActionDamagePct = 50;  // from which a hit hurts
    static inline std::string gStrRoleSimpleM, gStrRoleSimpleW, gStrMonsterSimple;
    static inline std::string gStrRoleLuotiM, gStrRoleLuotiW;

    ~Role() override;

    // Starting and stopping: a creature is taken from a pool, given a head display, a state machine and a
    // look, put on the map, given back.
    bool setRoleActive(bool active) {
        m_active = active;
        return true;
    }
    bool getRoleActive() const { return m_active; }
    virtual void initBloodUi();
    virtual void initBloodUiEx(int kind);  // a RoleHeadBloodUi::Kind
    virtual void initFsm() = 0;
    virtual bool loadAnimate(unsigned int typeId, Vec2 position) = 0;
    virtual void addToMap();
    virtual void addToScene(engine::Node* parent);
    virtual void removeFromMap();
    virtual void RemoveFromCache();                       // only its id, type and position stay to be read
    void SetIsNewCreate(bool isNew) { m_isNew = isNew; }  // a new one stays hidden
    void setDynamic(bool dynamic) { m_dynamic = dynamic; }
    bool isDynamic() const { return m_dynamic; }  // stays when RoleManager clears only some
    void setWaitRemoveTick(float seconds) { m_corpseTime = seconds; }
    bool getCanRemoveFlag() const { return m_canRemove; }

    // Who it is. The type is its row in the creature table.
    int64_t getID() const { return m_id; }
    void setID(int64_t id) { m_id = id; }
    eCreatureType getCreatureType() const { return m_kind; }
    uint32_t getTypeID() const { return m_typeId; }
    void setTypeID(uint32_t typeId) { m_typeId = typeId; }
    bool IsPlayer() const { return m_kind == eCreatureType::player; }
    bool IsMonster() const { return m_kind == eCreatureType::monster; }
    bool isNPC() const { return m_kind == eCreatureType::npc; }
    bool isPickPet() const { return m_kind == eCreatureType::pickPet; }
    bool isFightMonster() const { return m_kind == eCreatureType::proxy; }
    bool isPet() const;  // a summoned monster
    bool isLocalPlayer() const;
    void SetIsMy(bool mine) { m_isMy = mine; }
    bool IsMy() const { return m_isMy; }
    void setOfflineRobot(bool robot) { m_offlineRobot = robot; }
    bool isOfflineRobot() const { return m_offlineRobot; }
    virtual void setOwnerID(int64_t id) { m_ownerId = std::max<int64_t>(id, 0); }
    int64_t getOwnerID() const { return m_ownerId; }
    void setPetBySummon(uint32_t id) { m_summonedPet = id; }
    uint32_t getPetBySummon() const { return m_summonedPet; }
    void SetMapID(uint32_t id) { m_mapId = id; }
    uint32_t GetMapID() const { return m_mapId; }
    void SetSubMapID(uint32_t id) { m_subMapId = id; }
    uint32_t GetSubMapID() const { return m_subMapId; }

    // Name, level, guild and team. getName is its own name; getNameUtf8 the one shown, perhaps an avatar's.
    void setName(const std::string& name);
    void setName(const unsigned short* name);  // a field of 32 units
    const std::string& getName() const { return m_name; }
    const std::string& getNameUtf8() const;
    void setLevel(int level, bool = false);
    int getLevel() const { return m_level; }
    void setGuild(uint32_t id);
    uint32_t getGuildID() const { return m_guildId; }
    void setGuildName(const std::string& name);
    const std::string& GetGuildName() const { return m_guildName; }
    static constexpr uint32_t noTeam = 0xffffffff;
    uint32_t m_nTeamID = noTeam;
    bool m_bTeamLeader = false;

    // Attributes, by the numbers of base/attribute_id.h; 0 when never set.
    virtual void setAttribute(int id, int64_t value);
    int64_t getAttribute(int id) const;
    void ClearAllAttriValue() { m_attributes.clear(); }
    int64_t getRoleHP() const { return getAttribute(Attribute::hp); }
    int64_t getRoleHPMax() const { return getAttribute(Attribute::maxHp); }
    int64_t getRoleMP() const { return getAttribute(Attribute::mp); }
    int64_t getRoleMPMax() const { return getAttribute(Attribute::maxMp); }
    int64_t getRolePKValue() const { return getAttribute(Attribute::pkValue); }
    int getSex() const { return static_cast<int>(getAttribute(Attribute::sex)); }  // 0 is a woman
    int getRoleType() const;                                                       // its class, 1 to 3
    int getRoleTypeWithSex() const;                                                // 0 to 5
    bool isDead() const { return !m_active || m_dead; }
    bool getRoleWeightFull() const;
    bool CheckWeightFull(int itemType) const;  // with one more of that type
    void setRoleState(EState state, bool on);
    bool getRoleState(EState state) const;

    // What the kinds answer differently.
    virtual bool isWarrior() const { return false; }
    virtual bool isMagic() const { return false; }
    virtual bool isTaoist() const { return false; }
    virtual bool hasWeapon() const { return false; }
    virtual bool isRider() const { return false; }
    virtual bool getAttackState() const { return false; }
    virtual bool CanSelect() const { return true; }
    virtual bool isBlock() const { return true; }
    virtual bool isRock() const { return false; }
    virtual bool isNotDeadBody() const { return false; }
    virtual void setHasTab(bool) {}
    virtual bool isHasTab() const { return false; }
    virtual std::string getHeadFrameName() const { return "6000700026"; }
    virtual Vec2 getHeadPos() const { return {}; }

    // Speeds, and the seconds that things take. A step's time is finite also without a speed.
    virtual void setRoleBaseSpeed(int speed) { m_speeds[moveWalk] = speed; }
    virtual void setRoleRunBaseSpeed(int speed) { m_speeds[moveRun] = speed; }
    virtual void setRoleRiderSpeed(int speed) { m_speeds[moveRideWalk] = speed; }
    virtual void setRoleRiderRunSpeed(int speed) { m_speeds[moveRideRun] = speed; }
    virtual void setRoleAttSpeed(int speed) { m_attackSpeed = speed; }
    int getRoleAttSpeed() const { return m_attackSpeed; }
    virtual float getRoleTime(emRoleMove kind) const;
    float getRoleSpeedScale(emRoleMove kind) const { return 1 / getRoleTime(kind); }
    float getMonsterSpeed() const;
    float getAttactTime(float seconds) const;  // at its attack speed
    virtual float getActionTime(eRoleAct) const { return 2; }

    // Place, in map pixels and cells. While it moves, its real place is where the move ends.
    Vec2 getPosition() const { return m_node->getPosition(); }
    void setPosition(float x, float y);
    void setPosition(const Vec2& position);  // also sorts it among the others
    ZVMapPoint getMapTitlePoint() const;
    ZVMapPoint getMapPosForMap() const { return getMapTitlePoint(); }
    Vec2 getPostionForMap() const;
    Vec2 getMoveDst() const { return m_moveDst; }
    ZVMapPoint getMapTitleDstPoint() const;
    Vec2 getRoleRealPoint() const;
    ZVMapPoint getRoleRealMapPoint() const;
    bool isRoleBlock(const ZVMapPoint& cell) const;
    void setActionPoint(const Vec2& point) { m_actionPoint = point; }
    Vec2 getActionPoint() const { return m_actionPoint; }  // what the current move or collision aims at
    static bool isOutsideView(const Vec2& centre, const Vec2& point, bool near);
    static bool isOutSkillView(const ZVMapPoint& from, const ZVMapPoint& to, int range);
    static bool isEnvAnimOutsideView(const engine::Rect& area, const Vec2& centre);

    // Facing. Setting answers whether it changed. The vector that is answered is 1000 times as long.
    bool setDirection(const Vec2& direction);
    bool setDirection(float x, float y) { return setDirection(Vec2(x, y)); }
    Vec2 getDirection() const;
    void sendFacing(const engine::Vec2& direction) const;  // tells the server; the role itself does not turn
    float getRoleAngle() const { return getAngle(getDirection()); }
    virtual eOctDir getRoleDir() const { return m_dir; }
    void UpdateDir();
    static float getAngle(const Vec2& direction);
    static float getAngle(float x, float y) { return getAngle(Vec2(x, y)); }
    static eOctDir getDirForAngle(float radians);
    static eOctDir getDirForPoint(const Vec2& direction) { return getDirForAngle(getAngle(direction)); }
    static eOctDir getDirForMapPoint(const ZVMapPoint& from, const ZVMapPoint& to);
    static ZVMapPoint MapForDir(const ZVMapPoint& cell, int dir, bool far);

    // States (role/role_states.h). Without a state machine it is in none and enters none.
    StateMachine<Role>* getStateMachine() { return m_hasMachine ? &m_machine : nullptr; }
    template <class Kind>
    bool isInState() const {
        return m_machine.current() == Kind::getInstance();
    }
    template <class Kind>
    void enterState() {
        if (m_hasMachine) m_machine.change(Kind::getInstance());
    }
    void enterStandState();  // the own player's or the others'
    void revertToPreviousState();
    bool HandleMessage(const Telegram& telegram) override;
    virtual bool changeState(uint32_t mask, const Telegram& telegram);
    virtual void on_net_msg(s_net_cmd*) {}
    virtual void OnMsgPos() {}
    void doAttackState();
    virtual void doDead() {}
    void setDeadByCollide(bool dead) { m_deadByCollide = dead; }  // it falls when the move is over
    bool getDeadByCollide() const { return m_deadByCollide; }

    // What it is doing.
    eRoleAct getRoleAct() const { return m_act; }
    bool isStandStatus() const { return m_act == ACT_STAND; }
    bool isWalkStatus() const { return m_act == ACT_WALK; }
    bool isRunStatus() const { return m_act == ACT_RUN; }
    virtual bool isMoving() const { return m_node->getRunningActionsCount() > 0; }
    bool checkNeedMove() const;  // idle, so that the next action may start

    // The queue of actions that the server has told.
    void addRoleActionToStand(const Vec2& point);
    void addRoleActionToStandFaceTo(const Vec2& direction);
    void addRoleActionToWalk(const Vec2& point) { queueMove(ACT_WALK, point); }
    void addRoleActionToRun(const Vec2& point) { queueMove(ACT_RUN, point); }
    void addRoleActionToAttack(int64_t targetId, int skillId, const Vec2& targetPoint, const Vec2& ownPoint,
                               bool flag);
    void removeRoleAction(eRoleAct type);
    static bool checkMoveAction(const std::vector<tagRoleAction>& queue, const Vec2& point, eRoleAct type);
    void onRoleAction();  // starts the next one when it is idle
    void doRoleAction(const tagRoleAction& action);

    // Moves of the others. The flags say how the next telegram's move is made.
    using Sequel = void (Role::*)();
    void setRoleTeleport(bool teleport) { m_teleports = teleport; }
    void setRoleWalk(bool walk) { m_walks = walk; }
    bool getRoleWalk() const { return m_walks; }
    void setRoleFast(bool fast) { m_fast = fast; }
    bool getRoleFast() const { return m_fast; }
    void moveToActionPoint();
    void gotoPos(Vec2 point, bool, bool run);
    virtual void doneWalkRun(Vec2 destination, bool walk, float seconds);
    void runTo(Vec2 destination, bool);
    void doMoveAction(const Vec2& destination, float seconds, Sequel then);
    void RoleTransport(const Vec2& point, int effectId);
    virtual void DisMoveEvent() {}  // ends the step at once

    // The ends of moves and attacks.
    void standCallback();
    void CallStandBack();
    void PickPetCallStandBack();
    virtual void DoPickPetStandBack() {}
    void backToStand(float delay);
    virtual bool onAttackCallBack() { return true; }
    virtual bool onRunCallBack() { return true; }
    virtual bool onWalkCallBack() { return true; }
    void onMoveEventCallBack() { onRunCallBack(); }

    // The own player's step, which its state drives and onRunCallBack ends.
    void setRoleMoveTo(const Vec2& destination, float seconds, int /*oldDir*/ = 0, int /*newDir*/ = 0);
    void updateMove(float seconds);
    void resetMove();

    // Charges and pushes. No animation or wait interrupts them, and what waits for their end always follows.
    bool isColliding() const;
    void collideTo(Vec2 point, bool = false);
    void CallCollideBack();
    void beCollideTo(Vec2 point, bool = false);
    void CallBeCollideBack();
    bool deferMove(const Telegram& telegram);  // until the end; false for one that needn't wait
    void endCollision();                       // at its last point, at once
    void cancelCollision();                    // where it is: the server has put it there
    void onLeaveCollision();                   // for the two states, however they are left

    // Animations.
    virtual void playStandAni() = 0;
    virtual void playWalkAni() {}
    virtual void playRunAni() {}
    virtual void playAttackAni() {}
    virtual void playMagicAni() { playAttackAni(); }
    virtual void playAttackedAni() {}
    virtual void playCollide() {}
    virtual void playRepel() {}
    virtual void playSitAni() {}
    virtual void playMeditation() {}
    virtual void playCollect() {}
    virtual void playRestAni(int /*action*/) {}
    virtual bool playDeadAni() { return false; }
    virtual bool playDeadBodyAni() { return false; }
    virtual void playWalkAniForTime(float) { playWalkAni(); }
    virtual void playRunAniForTime(float) { playRunAni(); }
    virtual void playAttrackAniForTime(float) { playAttackAni(); }
    virtual void playCollideAniForTime(float) { playCollide(); }
    virtual void playRepelAniForTime(float) { playRepel(); }
    virtual void doPlayAnimal(eRoleAct, float /*seconds*/) {}
    virtual void ToAttackCallForTime(float) {}
    virtual void onAttackedPlay();  // it was hit
    virtual void stopAni() {}
    virtual bool isAnimationFinished() const { return true; }
    void playDizzyAni() { DisMoveEvent(); }
    void attackFinish() { playStandAni(); }
    void excuteStandAni() { playStandAni(); }

    // Every frame: update near the player, updateInvisible far away. The variants animate fewer parts.
    virtual void update(float seconds) { updateNormal(seconds); }
    virtual void updateInvisible(float) {}
    virtual void updateNormal(float seconds);
    virtual void updateMid(float seconds);
    virtual void updateHigh(float seconds);
    virtual void updateSimple(float seconds);
    virtual void updateRealPosition() { updateRoleOrderOnMap(); }
    void updateRoleOrderOnMap();
    void updateDistanceLocal();  // shows it within the player's view, hides it outside
    virtual void PlayCycleLevelUpEffect(float) {}

    // Visibility.
    engine::Node* getNode() const { return m_node; }
    virtual void setVisiable(bool visible);
    bool isVisible() const { return m_node->isVisible(); }
    virtual void setRoleHide(bool /*visible*/) {}
    virtual void setWing(bool) {}
    void setAppearFlag(bool appears) { m_appears = appears; }
    bool getAppearFlag() const { return m_appears; }
    virtual void setKuLouAppear() {}
    virtual void showDeathIcon() {}

    // Parts, by ActorPart. One that it doesn't have is null.
    CActorRole* getActor(int part) const;
    bool isCreateTextrue() const { return m_hasTextures; }
    int getBodyFrame() const;  // while it attacks, otherwise -1
    engine::Size GetBodySize() const;
    std::string GetActRoleLookKey(int part) const;
    int GetActRoleLookFrameCount(int part) const;
    void setMode(int mode, bool keep);
    void SetSingleMode(bool single);
    bool IsSingleMode() const { return m_singleMode; }
    virtual void SetSingleModeView(eCreatureType, bool) {}
    void setCurrentScale(float scale);

    // Colours. The dead view is how everything looks to a dead player.
    void setRoleColor(const Color3& color);
    void setRoleColor(int rgb);
    void updateRolleColor();  // from its buffs
    void setRoleGray(bool gray);
    virtual void SetPlayerDeadView(bool on);
    bool IsPlayerDeadView() const { return m_deadView; }
    virtual void setAlpha(bool translucent);
    void setRoleOpacity(bool translucent) { m_alwaysTranslucent = translucent; }
    void setSelect(bool selected);
    virtual void attachHue() {}

    // Touches.
    virtual bool isTouched(const Vec2& point) const;
    bool isInBody(const Vec2& point) const;
    void setRoleBound(const std::array<engine::Rect, octDirCount>& byFacing) { m_touchRects = byFacing; }
    void resetRoleBound() { m_touchRects = {}; }
    virtual void onMouseTest(bool) {}

    // Over its head. Without a head display these do nothing.
    RoleHeadBloodUi* getHeadUi() const { return m_headUi; }
    virtual void updateBloodUIState() {}  // applies the player's settings
    virtual void ShowName(bool) {}
    virtual void ShowClass(bool) {}  // the guild's name
    void showNameLight(bool on);
    void showRoleHeadHpUi(bool show);
    void ShowTalkPaoPao(const std::string& text);
    void setCityName(const std::string& name);
    void setNameColor(const Color3& color);
    void setNameColor(int rgb);
    Color3 getNameColor() const;
    void setNameOpacity(int opacity);
    void setGuildNameColor(const Color3& color);
    void setSBKNameColor(const Color3& color);
    void BackSBKNameColor();
    void setGuildWarColour(const Color3& color);
    void BackGuildWarColor();
    void SetPKGrayView(bool on);
    virtual void setTitlePart(bool) {}
    virtual void SetTitleOutSideView(bool /*visible*/) {}
    void UpdateTitlePos();

    // The magic treasure that floats beside a player.
    void changeFabaoEffect(bool attacks);
    void FabaoBack();
    void FabaoShowMagicInstrument(int avatarId);
    virtual void fabaoMovEnd() {}
    virtual void resetFabaoMov() {}
    virtual eOctDir getFabaoDir(eOctDir) const { return DIR_UP; }
    virtual float getFaBaoAngle(eOctDir) const { return 0; }
    virtual Vec2 calEffectPosByDir(eOctDir, bool, Vec2) const { return {}; }

    // Effects that follow it, and an animation of its own; with fewer loops than 1 that plays for ever.
    void addEffect(CEffectItem* effect);
    void delEffect(CEffectItem* effect);
    void removeAllEffect();
    void updateEffectPos();
    void SetEffect(CEffectSkill* effect);  // kept until a charge or a push ends
    void addEffectNode(engine::Node* node);
    virtual void addEffectUI(engine::Node*) {}
    void PlayRoleSelfEffect(int64_t animationId, Vec2 position, int loops);
    void StopRoleSelfEffect(int64_t animationId);
    void playKeptEffect();  // replaces its own animation with the rest of the effect that RoleManager keeps

    // Buffs. An id is its type times 100, plus its level.
    virtual void addBufferId(int id);
    virtual void removeBufferId(int id);
    const std::vector<int>& getBuffersId() const { return m_buffIds; }
    bool hasBuff(int id) const;
    bool hasTypeBuff(int type) const;
    bool hasHighBuff(int id) const;  // one of the same type and a higher level
    virtual void UpdateSpecialBuffer(bool fromList, int buffId);
    void SetBuffHide(bool hidden) { m_fromBuffs.hidden = hidden; }
    bool IsBuffHide() const { return m_fromBuffs.hidden || m_fromEndedBuff.hidden; }
    void SetBuffInvincible(bool invincible) { m_fromBuffs.invincible = invincible; }
    bool IsBuffInvincible() const { return m_fromBuffs.invincible || m_fromEndedBuff.invincible; }

    // The effects of buffs.
    void addEffectBufferID(int buffId, bool once);
    void continueMagicShield(int buffId);
    bool HadEffectBufferID(int buffId) const { return m_buffEffects.contains(buffId); }
    void removeEffectBufferID(int buffId, bool atOnce);
    void updateEffectBuffer();
    void switchEffectBuffer(Role* from);

    // Avatars: the shapes that buffs give it.
    int GetAvatar() const { return m_avatarId; }
    virtual void changeToAvatar(bool /*on*/, int /*avatarId*/) {}
    void attachAvatar();
    void UpdateShowAvantData();
    void UpdateAvantHueData(int part);

    // Footprints.
    void SetFootPrintLevel(int level) { m_footLevel = level; }
    int GetFootPrintLevel() const { return m_footLevel; }
    void SetPriFootPos(const ZVMapPoint& cell) { m_lastFootCell = cell; }
    ZVMapPoint GetPriFootPos() const { return m_lastFootCell; }
    void InitFootNode();
    void PlayMoveFootPrint();

    // Items that it drops during a push. They appear when that ends, or when it goes.
    void addGroundItem(const SIS_Other_DropItemData& drop);
    void doGroundItem();

    // Cache hints for a loop over thousands of creatures: the first prefetches the creature, the second its
    // parts.
    void prefetchFields() const;
    void prefetchParts() const;

    // Without effect.
    void setRoleWeight(unsigned int, unsigned int) {}  // the bag and the attributes hold the weights
    void setDeathBody(bool) {}                         // playDeadBodyAni shows the dead body
    void runToCallabck() {}  // the displays over its head follow every move by themselves
    void stopDizzyAni() {}
    void initGreyShader() {}
    void releaseAllLoadAnim() {}
    void setOpacity(uint8_t) {}
    void DebugRoleStartTime(const char*) {}
    void DebugRoleEndTime(const char*) {}
    // No kind of creature overrides these.
    virtual void checkDoRestAnimate(float) {}
    virtual void resetRestHangUp() {}
    virtual void resetRestTime() {}
    virtual void ResetBody() {}
    virtual void runMagicShield() {}
    virtual void stopMagicShield() {}
    virtual void onEffectCallBack() {}
    virtual void updateFabaoPosition() {}
    virtual void updateFaBaoMove() {}
    virtual void SetRoleMemoryStrategy(int) {}
    virtual CActorRole* getBodyAnimate() const { return nullptr; }
    virtual CActorRole* getWeaponAnimate() const { return nullptr; }
    virtual CActorRole* getWingAnimate() const { return nullptr; }

protected:
    explicit Role(eCreatureType kind);

    // States.
    void createStateMachine();   // without states; one that exists stays
    void destroyStateMachine();  // and the first state is chosen anew
    template <class Kind>
    void setFirstState() {
        m_machine.setCurrent(Kind::getInstance());
        m_needsFirstState = false;
    }
    void updateState(float seconds) { m_machine.update(seconds); }

    // Moves. One move or wait runs at a time, as an action of the node: stopping those drops its sequel.
    // During a charge or a push nothing is stopped, and no wait begins.
    void stopMotion();
    template <class Kind>
    void callAfter(float seconds, void (Kind::*then)()) {
        startWait(seconds, static_cast<Sequel>(then));
    }
    bool placeUnlessStepShows(const Vec2& destination);  // true when it was put there at once
    void endStepAtOnce();                                // of a walk or a run
    float getStepTime(int64_t speed, emRoleMove kind) const;
    void beginCollide(const Vec2& point);    // what the telegram does; queued during a charge
    void beginBeCollide(const Vec2& point);  // likewise
    void clearCollisions();
    bool deferDeath();  // true while it charges or is pushed

    // Parts hang in layers, which stay when the parts go back with the creature.
    engine::Node* makeLayer(int part, int order);  // unless it has that one
    CActorRole* adoptActor(int part, CActorRole* actor, engine::Node* layer, int order = 1);
    template <class Visit>
    void forEachActor(Visit visit) const {
        for (int part = 0; part < ActorPart::count; ++part) {
            if (m_actors[part]) visit(*m_actors[part].get(), part);
        }
    }
    using Play = void (CActorRole::*)(int dir, float seconds);
    void playOnParts(Play play, float seconds);  // while it is active
    bool arePartsLoaded() const;
    static void showActor(CActorRole& actor, bool shown);
    static void setShading(CActorRole& actor, bool dyed);  // a grey one stays grey
    void applyDyeMode(CActorRole& actor) const { setShading(actor, m_showsDye); }
    void dropActor(int part);
    static void scaleForAvatar(CActorRole& actor,
                               int size);  // size in ten-thousandths; the usual one changes nothing

    // Display.
    Vec2 getHeadAnchor() const;  // where the displays over its head stand
    void placeHeadDisplays();
    void showNode(bool visible);  // and tells the displays that it is in view or not
    void updateCompanionInView(bool visible);
    virtual bool staysHidden() const { return false; }  // also within the player's view
    void updateOrderAndView();
    static bool isInTouchZone(const Vec2& offset);
    const engine::Rect* getTouchRect() const;  // of its facing; null when that is empty
    bool isTouchedOnBody(const Vec2& point) const;
    void removeAllBuffs();         // their ids, their effects and the avatar
    void forgetStatesAndColors();  // battle states, the server's effect, and what its buffs have left

    const eCreatureType m_kind;
    int64_t m_id = -1;
    uint32_t m_typeId = 0;
    const CreatureInfo* m_info = nullptr;  // of its type, once the look is built
    int64_t m_ownerId = 0;
    bool m_active = false;
    bool m_offlineRobot = false;

    StateMachine<Role> m_machine{this};
    bool m_hasMachine = false;
    bool m_needsFirstState = true;  // chosen by the first update in which the look is ready
    eRoleAct m_act = ACT_STAND;
    int m_skillId = 0;  // of the attack that is shown
    std::vector<tagRoleAction> m_actionQueue;
    float m_corpseTime = 0;
    bool m_canRemove = false;

    Vec2 m_actionPoint, m_moveStart, m_moveDst;
    float m_moveDuration = 0, m_moveElapsed = 0;
    bool m_moveActive = false;
    std::array<int, 4> m_speeds;  // by emRoleMove

    const engine::Ref<engine::Node> m_node;
    std::array<engine::Ref<CActorRole>, ActorPart::count> m_actors;
    std::array<engine::Ref<engine::Node>, ActorPart::count> m_layers;
    bool m_lookReady = false;
    bool m_hasTextures = false;
    int m_mode = fullMode;
    bool m_singleMode = false;
    bool m_alwaysTranslucent = false;

    engine::Ref<RoleHeadBloodUi> m_headUi;
    engine::Ref<PlayerTitleUi> m_titleUi;
    engine::Ref<RoleFabaoNode> m_fabao;

    std::vector<int> m_buffIds;
    int m_avatarId = 0;

private:
    struct BuffPowers {
        bool hidden = false, invincible = false;
    };

    void resetIdentity();
    void resetMovement();
    void resetDisplay();
    void resetEffects();
    void colorPetName();

    void queueMove(eRoleAct type, const Vec2& point);
    void queueStand(const tagRoleAction& stand);
    void queueAction(const tagRoleAction& action);
    void skipLateActions();
    void startStand();
    void startQueuedMove(const tagRoleAction& move);
    void startAttack(const AttackOrder& order);
    void startWait(float seconds, Sequel then);
    void onMoveTo(const Vec2& point);
    void onPosition(const Vec2& point);
    bool onAttack(const AttackOrder* order);
    void onBeAttacked(const Attacker* attacker);
    bool isOnItsWay() const;  // in a state of walking or running

    void updateActor(int part, float seconds);
    void updateAllActors(float seconds);
    void showAvatar(int avatarId);
    void comeIntoView();
    void leaveView();
    void startBuffEffect(int buffId, bool once, bool continues);
    bool hasLastingBuffEffect(int buffId) const;  // one that isn't playing its end
    void stopBuffEffects();
    void turnBuffEffects();
    void updateBuffEffectsForMount();
    uint8_t getBuffEffectOpacity() const { return m_showsBuffEffects ? 255 : 0; }
    void onPlayRoleSelfEffectOver(engine::Node*);
    static void onPlayFootOverEvent(engine::Node* footprint);
    void hideFootprints();

    std::string m_name, m_guildName;
    int m_level = 0;
    uint32_t m_guildId = 0, m_summonedPet = 0, m_mapId = 0, m_subMapId = 0;
    bool m_isMy = false, m_isNew = false, m_dynamic = false;
    bool m_dead = false, m_deadByCollide = false;
    std::vector<std::pair<int, int64_t>> m_attributes;  // sorted by id
    uint32_t m_battleStates = 0;                        // a bit for each EState
    int m_attackSpeed = 0;

    const engine::Ref<RoleMotion> m_motion;
    eOctDir m_dir = DIR_DOWN;
    bool m_teleports = false, m_walks = false, m_fast = false;
    std::vector<Vec2> m_collideQueue, m_beCollideQueue;
    std::vector<Telegram> m_deferredMoves;

    std::array<engine::Rect, octDirCount> m_touchRects{};
    float m_tintTime = 0;  // seconds until the buff that tints it ends
    bool m_gray = false, m_deadView = false, m_appears = false;
    bool m_translucent = true;       // as the parts were last told
    uint8_t m_idleFrames = 0;        // frames until its hidden parts are updated again
    eRoleAct m_idleAct = ACT_STAND;  // another action than this ends that wait

    std::map<int, engine::Ref<CEffectItem>> m_effects;             // by effect id
    std::map<int, engine::Ref<CEffectSkillBuffer>> m_buffEffects;  // by buff id
    engine::Ref<CEffectSkill> m_collideEffect;
    bool m_buffEffectsRide = false;
    bool m_showsBuffEffects = true, m_showsDye = true;  // as the avatar allows
    BuffPowers m_fromBuffs, m_fromEndedBuff;
    engine::Ref<QXAnimNode> m_selfEffect;
    int64_t m_selfEffectId = 0;

    std::array<engine::Ref<QXAnimNode>, 6> m_footprints;
    size_t m_nextFootprint = 0;
    int m_footLevel = 0;
    ZVMapPoint m_lastFootCell;  // (0, 0): none yet
    std::vector<SIS_Other_DropItemData> m_drops;
};
