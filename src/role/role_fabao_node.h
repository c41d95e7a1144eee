// The magic treasure that floats beside a player: it swings round when the player turns, dips while the
// player moves, and has an animation for attacks.
#pragma once

#include <optional>
#include <string>

#include "engine/node.h"
#include "render/role_act.h"

class QXAnimNode;

class RoleFabaoNode : public engine::Node {
public:
    static RoleFabaoNode* create(const std::string& name, int dir) {
        return engine::make<RoleFabaoNode>(name, dir);
    }
    virtual bool init(const std::string& name, int dir);
    void loadAnimate(const std::string& name);
    void addToWorld();
    void update(float seconds) override;

    // Steering. A turn locks it for a moment.
    void updatePos(const engine::Vec2& position, int = 0);
    void InitAction(int dir);  // turns at once
    void UpdateTestDir(int dir, eRoleAct action, const engine::Vec2& position);
    void movEndToStand();
    void resetPos();
    void UpdateTestBack();  // sinks again and again
    bool isTurnLock() const { return m_turnLock; }
    void releaseLock() { m_turnLock = false; }
    void UpdateTestUnLock() { releaseLock(); }
    float getOrbitAngle() const { return m_orbit->getRotation(); }
    float getFloatHeight() const { return m_float->getPositionY(); }

    // Look.
    void playFabaoAttact(bool play);
    void OutsidePro(bool visible);
    void ShowAvantaID(int avatarId);

private:
    // A number on its way to another. Every step of every player starts some, so they are no actions, which
    // would have to be allocated.
    struct Glide {
        enum class Curve { even, sineOut, exponentialOut };

        float from = 0, to = 0;
        float duration = 0;
        Curve curve = Curve::even;
        float elapsed = 0;  // below 0 it waits
        void (RoleFabaoNode::*then)() = nullptr;
        bool running = true;

        float advance(float seconds);
    };

    void initFabaoNode();
    void loadAnimations();
    void onAttackOver(engine::Node*);
    void swingTo(int dir, float seconds);
    void setOrbitAngle(float degrees);
    void riseTo(float height, float seconds, Glide::Curve curve);
    void turnTo(int dir, const engine::Vec2& position);

    engine::Node *m_orbit = nullptr, *m_float = nullptr, *m_upright = nullptr;
    QXAnimNode *m_idle = nullptr, *m_attack = nullptr;
    Glide m_swing, m_rise;
    std::string m_animationName;
    int m_dir = 0;
    std::optional<eRoleAct> m_dippedFor = ACT_STAND;  // the owner's action at the last dip; none after a turn
    bool m_turnLock = false;
    bool m_avatarAllows = true;
};
