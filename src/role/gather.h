// A thing on the map that can be gathered from: one picture and a name.
#pragma once

#include "role/role.h"

class Gather : public Role {
public:
    Gather() : Role(eCreatureType::gather) {}

    void initFsm() override;
    bool loadAnimate(unsigned int, Vec2) override;  // of the type that was set; false when that has no look
    void RemoveFromCache() override;

    void playStandAni() override;
    bool playDeadAni() override { return true; }
};
