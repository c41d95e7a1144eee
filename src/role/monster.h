// Monsters, the pets that players summon, and the walls of fire that stand on the map like creatures.
#pragma once

#include "role/beast.h"

class QXUISprite;

class Monster : public Beast {
public:
    // How it dies when a script gave it an effect of its own.
    struct DeathEffect {
        std::string name;
        Vec2 offset;
        float scale = 1;
        bool hidesBody = false;
        float delay = -1;  // seconds until the body is hidden; 0 or less: the length of its death
    };

    Monster();
    ~Monster() override;

    // Starting and stopping. The look is that of the type which was set before.
    bool loadAnimate(unsigned int, Vec2) override;
    void addToMap() override;
    void removeFromMap() override;
    void RemoveFromCache() override;
    void setKuLouAppear() override;  // a summoned one shows after its effect
    void updateNormal(float seconds) override;
    void loadImageSuccess(const std::string& file);

    // What it is.
    static bool MonsterCannotHit(int typeId);
    static bool isNoteDeadBodyForType(int typeId);
    bool isNotDeadBody() const override;
    bool CanSelect() const override;
    bool isRock() const override;
    bool isBlock() const override { return !isGroundEffect(); }
    void setHasTab(bool has) override { m_hasTab = has; }
    bool isHasTab() const override { return m_hasTab; }

    // A pet's name ends with its owner's. setOwnName(true) has it written again.
    void setOwnerID(int64_t id) override;
    void setOwnName(bool again) { m_nameIsDone = !again; }
    void updateBloodUIState() override;

    // Look.
    bool isTouched(const Vec2& point) const override { return isTouchedOnBody(point); }
    bool checkNeedSingle(bool single) const;
    void SetSingleModeView(eCreatureType kind, bool single) override;
    void changeToAvatar(bool on, int avatarId) override;

    // Animations.
    void playStandAni() override;
    void playRunAni() override;
    void playWalkAniForTime(float seconds) override;
    void playAttackAni() override;
    void playMagicAni() override;
    void playAttackedAni() override;
    void onAttackedPlay() override;

    // Death. With its animations switched off, doDead gives the monster back to its pool.
    void doDead() override;
    bool changeState(uint32_t mask, const Telegram& telegram) override;
    bool playDeadAni() override;
    bool playDeadBodyAni() override;
    void SetOtherDeadInfo(const std::string& name, Vec2 offset, float scale, int hide, float delay);
    const DeathEffect& getOtherDeadInfo() const { return m_otherDeath; }
    void loadDeathIcon();
    void HideBody() { setVisiable(false); }

private:
    bool isGroundEffect() const;
    void buildLook();
    bool staysHidden() const override { return m_otherDeath.hidesBody && isDead(); }
    void onLookLoaded() override { attachAvatar(); }
    void placeGroundEffects();
    void placeGroundEffect(const Vec2& point);
    void stopGroundEffects();
    void shakeOwnersMap(int skillId) const;
    bool updateReveal(float seconds);
    void updateOwnerName();
    void leaveOwner();
    bool beginAction(eRoleAct act);
    bool playThenStand(eRoleAct act, Play play, float seconds);
    void showAsDead();
    void playDeathEffect();

    std::string m_ownName;
    bool m_nameIsDone = false;
    bool m_hasTab = false;
    bool m_standSoundIsDue = true;
    float m_revealDelay = 0;  // seconds until its body shows
    std::vector<engine::Ref<CEffectItem>> m_groundEffects;
    engine::Ref<QXUISprite> m_deathIcon;
    engine::Ref<CEffectSkill> m_deathEffect;
    DeathEffect m_otherDeath;
};

// What stays of a monster that vanishes without its death being shown: nothing.
class MonsterDeadAnimation {
public:
    static MonsterDeadAnimation& getInstance();

    void animationCallback(engine::Node* node) { node->removeFromParent(); }

    // Without effect.
    void runAnimation(const engine::Vec2&) {}
};
