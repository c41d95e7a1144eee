// What monsters and pick pets share: a look of up to four parts, built from the record of their type, and
// animations that go straight to where the server sends them.
#pragma once

#include "role/role.h"

class Beast : public Role {
public:
    void initFsm() override;
    void RemoveFromCache() override;

    // The grade in the creature table; 0 is an ordinary one.
    int GetBoss() const;

    void updateInvisible(float seconds) override { updateNormal(seconds); }
    void checkLoadFinish();  // a look of several sheets is ready when all are loaded

    using Role::getRoleTime;
    float getRoleTime() const { return getRoleTime(moveWalk); }
    float getActionTime(eRoleAct act) const override;
    void playWalkAni() override { playWalkAniForTime(getRoleTime()); }
    void playRepelAni() { playRepelAniForTime(0); }
    void playRepelAniForTime(float seconds) override;  // 0 seconds: the action's own time
    void ToStandCallForTime(float seconds) { callAfter(seconds, &Role::CallStandBack); }
    void DisMoveEvent() override { endStepAtOnce(); }

    void ShowName(bool show) override;
    void onMouseTest(bool light) override;

    // Without effect.
    void fixPosition(unsigned int) {}
    void setScale(int) {}
    void updateHuoQiangZOrder() {}

protected:
    using Role::Role;

    void readRecord();
    void loadParts(bool single);
    CActorRole* preparePart(int part, const std::string& look, engine::Node* layer);
    virtual void onLookLoaded() {}
    bool updateFirstState();       // true when it was chosen just now
    void playSound(int id) const;  // while it is visible
    void lieDown();
};

// For all that are built from the creature table.
namespace creature {

std::string replaceString(std::string text);  // each backslash with an n becomes a line break
float scaleOf(const CreatureInfo& info);

}  // namespace creature
