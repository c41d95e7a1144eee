// A person who stands on the map and can be talked to. It has no states and never moves.
#pragma once

#include "role/role.h"

class NPC : public Role {
public:
    NPC();
    ~NPC() override;

    // Starting and stopping.
    void initFsm() override;
    void initBloodUi() override;
    bool loadAnimate(unsigned int typeId, Vec2) override;
    void addToMap() override;
    void RemoveFromCache() override;
    void update(float seconds) override;
    void updateInvisible(float seconds) override;

    void onHitTest();  // its name plate was tapped
    void onMouseTest(bool light) override;
    void addEffectUI(engine::Node* node) override;

    void playStandAni() override;
    void playWalkAni() override;
    bool playDeadAni() override;

private:
    void buildLook();
    CActorRole* loadPart(int part, const std::string& look, bool split);
    void loadPicture();
    void updateLook(float seconds);
    void watchPlayer(bool inView);
    void playLastingEffect();
    void playEnterEffect(bool triggered);

    engine::Ref<engine::Node> m_picture;
    std::vector<engine::Ref<engine::Node>> m_effectNodes;
    engine::Ref<CEffectSkill> m_enterEffect;
    bool m_effectShown = false;
    ZVMapPoint m_playersLastCell;
    float m_sinceUpdate = 0;  // seconds, while it is out of view
};

// What people offer by their row in the creature table. The server's scripts decide all of it now.
class NPCMgr {
public:
    static NPCMgr& getInstance();

    // The id of the person's function when that is of the type, otherwise -1.
    int GetNPCFunID(unsigned int typeId, int functionType, int& opens) const;
    void OpenNpcFunFrame(unsigned long, long taskId, int kind);

    // Without effect.
    void doExternNPCScript(unsigned int, unsigned long, bool) {}
    void DoSelectIndex(int) {}
};
