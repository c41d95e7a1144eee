// A player's figure on the map: a stack of parts that all play the same action, with its mount, stall, title
// and the magic treasure beside it. LocalPlayer is the one that is played here.
#pragma once

#include <bitset>

#include "role/role.h"

class PlayerStallStateUi;
namespace ConfigTable {
struct Avatar;
}

// The places of what a player wears, as the server numbers them.
enum ePlayerDisplayAttr : int32_t {
    DISPLAY_BODY,
    DISPLAY_WING,
    DISPLAY_WEAPON,
    DISPLAY_HELMET,
    DISPLAY_CLOAK,
    DISPLAY_HAT,
    DISPLAY_SHIELD,
    DISPLAY_FABAO,
    DISPLAY_BACK,
    DISPLAY_BODY_CLOAK,  // these two come with the body's equipment
    DISPLAY_BODY_BACK,
    DISPLAY_COUNT,
};

// A stretch that the magic treasure has yet to follow.
struct fabaoPathInfo {
    eOctDir newDir = DIR_DOWN;
};

class Player : public Role {
public:
    enum Fashion : int { noFashion = 0, fullFashion = 1, fashionWithHelmet = 2 };

    Player();
    ~Player() override;

    // Starting and stopping.
    void initFsm() override;
    void initBloodUi() override;
    void RemoveFromCache() override;

    // Who it is.
    bool isWarrior() const override { return getRoleType() == 1; }
    bool isMagic() const override { return getRoleType() == 2; }
    bool isTaoist() const override { return getRoleType() == 3; }
    bool hasWeapon() const override;
    bool isInRoleStateAny(int attribute) const { return attribute >= 0 && getAttribute(attribute) > 0; }
    std::string getHeadFrameName() const override;
    void setHasTab(bool has) override { m_hasTab = has; }
    bool isHasTab() const override { return m_hasTab; }
    virtual int getAttackSound() const { return m_attackSound; }
    virtual int getHitSound() const { return m_hitSound; }

    // What it wears, by ePlayerDisplayAttr; other positions are ignored. loadAnimate then shows it.
    void setDisplayAttr(int position, uint32_t value);
    uint32_t getDisplayAttr(int position) const;
    void setDisplayHue(int position, int hue, bool = false);
    bool loadAnimate(unsigned int, Vec2 position) override;
    static int switchBodyIndex(int position);  // the part that shows it, or -1
    void creatActorRoleByTag(const std::string& look, int part);
    void checkAllPartReady();
    virtual void updateWeaponZOrder();

    // Dyes.
    void attachHue() override;
    void UpdateActorBodyHue(int position);
    void UpdateActorCloakAndTergiteHue();

    // Costumes, which hide other parts.
    void setFashionEquip(int mode);
    int getFashionEquip() const { return m_fashion; }
    bool isFashionEquip() const { return m_fashion == fullFashion; }
    void FashionEquipPro();
    void setFashionWeapon(int mode) { m_fashionWeapon = mode; }
    int getFashionWeapon() const { return m_fashionWeapon; }
    bool isFashionWeapon() const { return m_fashionWeapon == fullFashion; }
    void setWearFashion(bool wears) { m_wearsFashion = wears; }
    bool isWearFashion() const { return m_wearsFashion; }

    // Avatars. The newest shows, and the one before when it ends.
    void changeToAvatar(bool on, int avatarId) override;
    void changeToAvatar(bool on, const ConfigTable::Avatar& avatar);
    static std::string getAvatarRes(const ConfigTable::Avatar& avatar, int part, bool& shown);

    // Visibility and touches.
    void setVisiable(bool visible) override;
    void setRoleHide(bool visible) override;
    void setWing(bool show) override;
    void setAlpha(bool translucent) override { Role::setAlpha(translucent || m_alwaysTranslucent); }
    void SetPlayerDeadView(bool on) override;
    void SetSingleModeView(eCreatureType kind, bool single) override;
    virtual void SingleModePro(bool single);
    void onMouseTest(bool light) override;
    bool isTouched(const Vec2& point) const override;

    // Every frame.
    void update(float seconds) override;
    void updateInvisible(float seconds) override;
    void updateNormal(float seconds) override;
    void updateMid(float seconds) override;
    void updateHigh(float seconds) override;
    virtual void checkEnterState();

    // Moves and death.
    void doneWalkRun(Vec2 destination, bool walk, float seconds) override;
    void DisMoveEvent() override { endStepAtOnce(); }
    virtual bool turnDir(const Vec2& point, int = -1);  // true when it stood and has turned
    void doDead() override;

    // Animations.
    float getActionTime(eRoleAct act) const override;
    virtual eRoleAct changeActor(bool riding, eRoleAct act) const;  // what the parts play for it
    void doPlayAnimal(eRoleAct act, float seconds) override;        // 0 seconds: the action's own time
    void playStandAni() override;
    void playWalkAni() override;
    void playRunAni() override;
    virtual void playRepelAni();
    void playWalkAniForTime(float seconds) override;
    void playRunAniForTime(float seconds) override;
    void playCollideAniForTime(float seconds) override;
    void playRepelAniForTime(float seconds) override;
    void playAttackAni() override;
    void playMagicAni() override;
    void playMeditation() override;
    void playAttackedAni() override;
    bool playDeadAni() override;
    bool playDeadBodyAni() override;
    void playRestAni(int action) override;
    void playCollect() override;
    void playCollide() override;
    void playRepel() override;
    void ToAttackCallForTime(float seconds) override;
    bool onAttackCallBack() override;
    void onAttackedPlay() override;

    // Mount. It rides once the mount's pictures are loaded; isRiding is true until then.
    void setRideId(uint32_t typeId) { m_rideId = typeId; }
    uint32_t getRideId() const { return m_rideId; }
    void setRideLv(int level) { m_rideLevel = level; }
    int getRideLv() const { return m_rideLevel; }
    void enterRideState(uint32_t typeId);
    void exitRideState();
    void resetRideState();
    bool isRider() const override { return getAttribute(Attribute::riding) != 0; }
    virtual bool isRiding() const { return m_mounting; }

    // Stall, and sitting in joint practice.
    void enterStallState();
    void exitStallState();
    bool isStallState() const { return m_stallUi != nullptr; }
    void setStallName(const std::string& name);
    std::string GetStallName() const;
    void enterShuangxiuState() { tell(eMessage::sit); }
    void exitShuangxiuState() { tell(eMessage::standUp); }

    // The magic treasure, which follows one stretch a frame.
    void addFaBaoData(const fabaoPathInfo& stretch);
    void startUpdateFabao(float seconds);
    void fabaoMovEnd() override;
    void fabaoMoveEndCall() { FabaoBack(); }
    void UpdateMyFabaoVisible();
    eOctDir getFabaoDir(eOctDir dir) const override;  // the opposite one
    float getFaBaoAngle(eOctDir dir) const override;
    Vec2 calEffectPosByDir(eOctDir dir, bool, Vec2 point) const override;

    // Level-ups, of which several are shown one after the other.
    void runLevelUpEffect();
    void SetCycleEndLevel(int level) { m_cycle.endLevel = level; }
    void PlayCycleLevelUpEffect(float seconds) override;

    // Head display.
    void updateBloodUIState() override;
    void ShowName(bool show) override;
    void ShowClass(bool show) override;
    void SetCallName(const std::string& name);
    const std::string& GetCallName() const { return m_callName; }
    void setVIPLevel(int level);
    int getVIPLevel() const { return m_vipLevel; }
    void ResetBoodDataPos(int row);
    void UpdateBloodAllPos();
    void ResetBloodNameSize();
    void ResetBloodHpShow();
    void ResetBloodHpPointShow();

    // Title. A player wears one, so the indexes mean nothing.
    void setCurTilleData(int /*index*/, int titleId, bool shown) {
        m_titleId = titleId;
        m_titleShown = shown;
    }
    void setCurTille(int index, int titleId, bool shown);  // and shows it
    int getCurTitle(int /*index*/ = 0) const { return m_titleId; }
    int GetTitleIndex(int /*titleId*/ = 0) const { return 0; }
    void InitTitleUI();
    void updateTitleUi();
    void ReplayTitleUI();
    void ClearTitleUi();
    void setTitlePart(bool show) override;
    void SetTitleOutSideView(bool visible) override;

    // Without effect.
    void fabaoMoveEnd() {}
    void setRedLip(bool) {}
    void startSpecialEffect() {}
    void stopSpecialEffect() {}
    void stopLevelUpEffect() {}
    void loadImageSuccess(const std::string&) {}
    void loadResAsync(float) {}

protected:
    void forgetStallAndEquipment();                       // the look stays until it is loaded again
    void queueFabaoStep(eOctDir oldDir, eOctDir newDir);  // for a step that begins
    void playHurtSound() const;
    void setPartHue(int part, int hue);  // unless it has that hue

private:
    struct Look;
    struct LevelCycle {
        int endLevel = 0;  // 0: none is running
        float wait = 0;    // seconds
        bool barIsFull = false;
    };

    Look getLook(uint32_t displayValue) const;
    CActorRole* makeActor(int part, bool takesDye);
    CActorRole* loadPart(int part, const std::string& name, bool split, bool simplified);
    void loadShadow(const Look& body, bool simplified);
    Look getBodyLook() const;
    void loadHead(bool simplified);
    void loadMount();
    void loadFabao(const std::string& name);
    void showLoadedParts();
    bool fashionShows(int part) const;
    int getOwnDye(int position, int currentHue) const;
    int getOthersDye(int position) const;
    void applyAvatar(bool on, int avatarId);

    void updateBehaviour(float seconds);
    void play(eRoleAct act, float seconds);
    void endHurt();
    void showCorpse();
    void resetLook();
    void playDeathSound() const;
    float getDistanceToLocalPlayer() const;
    void updateMounting();
    void setRider(bool rides);
    bool showNextOwnLevel();
    void changeLevel(int level);

    std::array<uint32_t, DISPLAY_COUNT> m_displayValues{};
    std::array<int, DISPLAY_COUNT> m_displayHues{};
    int m_fashion = noFashion, m_fashionWeapon = noFashion;
    bool m_wearsFashion = false;
    std::bitset<ActorPart::count> m_splitParts;  // those whose own look has a sheet for each action
    std::vector<int> m_avatars;                  // ids, the newest last
    static constexpr int bareHandSound = 157;
    int m_attackSound = bareHandSound, m_hitSound = bareHandSound;
    bool m_hasTab = false;

    uint32_t m_rideId = 0;
    int m_rideLevel = 0;
    bool m_mounting = false, m_rideChanged = false;
    std::bitset<ActorPart::count> m_partsMounting;  // those whose riding pictures are on their way

    std::unique_ptr<PlayerStallStateUi> m_stallUi;
    std::vector<fabaoPathInfo> m_fabaoPath;  // the oldest first
    float m_fabaoLockTime = 0;
    LevelCycle m_cycle;
    std::string m_callName;
    int m_vipLevel = 0;
    int m_titleId = 0;
    bool m_titleShown = false;
};
