// Stands for a creature of which only moves are known, until its state arrives. Nothing of it is seen.
#pragma once

#include "role/role.h"

class RoleProxy : public Role {
public:
    RoleProxy() : Role(eCreatureType::proxy) {}

    void initFsm() override;
    void RemoveFromCache() override;
    void update(float seconds) override;

    // Switched off: a proxy has no look.
    bool loadAnimate(unsigned int, Vec2) override { return false; }
    void playStandAni() override {}
    void setAlpha(bool) override {}
    eOctDir getRoleDir() const override { return DIR_UP; }
};
