// The actors of players, monsters and NPCs. They differ in which moves they have, and in how many frames.
#pragma once

#include "render/actor_role.h"

class CActorPlayer final : public CActorRole {
public:
    static CActorPlayer* create() { return engine::make<CActorPlayer>(); }
    CActorPlayer() : CActorRole(playerType) {}

    void setSelect(bool selected) override;

private:
    void play(Move move, int dir, float time) override;
};

// Also of the pets that pick up items.
class CActorMonster final : public CActorRole {
public:
    static CActorMonster* create() { return engine::make<CActorMonster>(); }
    CActorMonster() : CActorRole(monsterType) {}

    // Takes the monster's actions from the look's rows of ModelAction; setPerAction comes first.
    void setBodyPart(const std::string& look, int part) override;
    void setSelect(bool selected) override;
    void addGrayShader(bool gray) override { addGray(gray); }

private:
    void play(Move move, int dir, float time) override;

    bool m_hasHitAction = false;
};

// Also of things to gather.
class CActorNPC final : public CActorRole {
public:
    static CActorNPC* create() { return engine::make<CActorNPC>(); }
    CActorNPC() : CActorRole(npcType) {}

private:
    void play(Move move, int dir, float time) override;
};
