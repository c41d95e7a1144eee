// The pet that walks beside a player and collects items. Its id is that of its owner, negated.
#pragma once

#include "role/beast.h"

class PickPet : public Beast {
public:
    PickPet() : Beast(eCreatureType::pickPet) {}

    // Starting and stopping. The look is that of the type which was set before.
    bool loadAnimate(unsigned int, Vec2) override;
    void RemoveFromCache() override;
    void updateNormal(float seconds) override;
    void loadImageSuccess(const std::string& file);

    // Nothing touches, hits or stumbles over it.
    bool isTouched(const Vec2&) const override { return false; }
    bool CanSelect() const override { return false; }
    bool isBlock() const override { return false; }
    bool isNotDeadBody() const override { return true; }
    static bool isNoteDeadBodyForType(int) { return true; }
    static bool MonsterCannotHit(int) { return true; }
    void onAttackedPlay() override {}     // switched off
    void setOwnerID(int64_t) override {}  // switched off: its own id names the owner

    // Look.
    void setVisiable(bool visible) override;
    void setRoleHide(bool visible) override;
    void playStandAni() override;
    void playRunAni() override;
    void playWalkAniForTime(float seconds) override;
    bool playDeadAni() override;
    bool playDeadBodyAni() override;
    void stopAni() override { stopMotion(); }

    // Its place beside the owner.
    static ZVMapPoint GetEmptyPos(const ZVMapPoint& cell, int dir);  // a free neighbour, best the one behind
    void TurnToDir(const ZVMapPoint& to, const ZVMapPoint& from);
    void SetRunEndPos(const ZVMapPoint& cell) { m_runEnd = cell; }
    void DoPickPetStandBack() override;  // at the end of its way it faces the owner

    // Without effect.
    void setOwnName(bool) {}
    void loadDeathIcon() {}

private:
    ZVMapPoint m_runEnd;
    bool m_findSoundIsDue = false;
};

// The own player's pet: it decides where to go, and tells the server.
class LocalPickPet : public PickPet {
public:
    // Work and orders.
    void SetWork(bool on);
    bool IsWork() const { return m_works; }
    void SetRunAI(bool on) { m_decides = on; }
    void GoBack();
    void ResetCommand();
    void SetMyPetSpeed(int64_t speed) { m_petSpeed = speed; }
    void SetSpiratorPickRange(int cells) { m_spiratorRange = std::max(cells, 0); }
    void ResetAniLoaded() { m_lookReady = false; }  // the next loadAnimate builds the look again

    void update(float seconds) override;

    // Following a path. CalculateAutoRun answers whether it is on its way.
    bool CalculateAutoRun();
    void autoRunOrWalk();
    bool startMove();
    void RunPath();
    void SendPickPetRunMsg(int x, int y, int fast);

private:
    enum class Command { search, follow, fetch, back };

    void search(const Role& owner);
    void approach(const Role& owner);
    void follow(const Role& owner);
    void goOn(const Role& owner);
    void goBack(const Role& owner);
    void setOut(Command command, const ZVMapPoint& target, int64_t speed);
    void aimAt(const ZVMapPoint& target);
    void jumpTo(const ZVMapPoint& cell, const Role& owner);
    bool askForPath();
    bool pickIfArrived();

    Command m_command = Command::search;
    bool m_works = false, m_decides = false;
    float m_commandWait = 0.5f;  // seconds until it can be called back again
    ZVMapPoint m_target, m_fetchCell;
    ZVMapPoint m_ownersLastCell;  // (0, 0): not seen yet
    std::vector<ZVMapPoint> m_path;
    std::vector<Vec2> m_waypoints;  // of the next move
    Vec2 m_movePoint;
    int64_t m_petSpeed = 100;
    int m_backDistance = 14;  // cells from the owner, beyond which it jumps back
    int m_spiratorRange = 0;
    int m_picksUnderPlayers = 0, m_picksUnderMonsters = 0;
};
