/*
 * Turns a move, such as walking or dying, into the action, frame count and loops with which an
 * actor plays it. Players, monsters and NPCs have a table each, and their play methods hand it to
 * playFrom, which looks up the row and starts the action. Being hit is filtered beforehand: for
 * players by a setting, for monsters by what setBodyPart found in the configuration. A move
 * without a row leaves the actor as it is.
 */
#include "render/actor_kinds.h"

#include <span>

#include "render/effect_manager.h"
#include "skill/auto_game_set_mgr.h"

using Move = CActorRole::Move;

namespace {

constexpr int forever = -1, once = 1;
constexpr int cutMode = 3;  // the mode in which a player's moves set the frame cutter

// The tables fill the fields by position, so their order matters. A stretch of 0.5 turns a
// caller's time of 2 into 1.
struct Play {
    Move move;
    eRoleAct action;
    int frames;
    int loops;
    int cutter = 1;
    float stretch = 1;  // of the caller's time
};

constexpr Play playerPlays[] = {
    {Move::stand, ACT_STAND, 4, forever, 60},
    {Move::walk, ACT_WALK, 6, forever, 3},
    {Move::run, ACT_RUN, 12, forever, 3},
    {Move::attacked, ACT_ATTACKED, 3, once, 60},
    {Move::attack, ACT_ATTACK, 6, once, 2},
    {Move::magic, ACT_MAGIC, 6, once, 3},
    {Move::meditation, ACT_MAGIC, 6, forever, 60},
    {Move::collect, ACT_COLLECT, 4, forever, 60},
    {Move::attackEnd, ACT_ATTACK_END, 1, once, 60},
    {Move::death, ACT_DEATH, 4, once, 2, 0.5f},
    {Move::collide, ACT_COLLIDE, 8, forever, 3},
    {Move::repel, ACT_WALK, 6, forever, 3},
    {Move::rest, ACT_REST, 12, once, 60, 2},
    {Move::rest2, ACT_REST2, 12, once, 60, 2},
    {Move::taoistMagic, ACT_TAOIST_MAGIC, 6, once, 3, 0.5f},
    {Move::jumpAttack, ACT_JUMP_ATTACK, 7, once, 2},
    {Move::rideStand, ACT_RIDE_STAND, 6, forever, 60},
    {Move::rideWalk, ACT_RIDE_WALK, 8, forever, 2},
    {Move::rideRun, ACT_RIDE_RUN, 8, forever, 2},
    {Move::rideAttacked, ACT_RIDE_ATTACKED, 3, once, 1},
    {Move::rideDeath, ACT_RIDE_DEATH, 6, once, 3},
    {Move::rideAttack, ACT_RIDE_ATTACK, 6, once, 3},
    {Move::rideMagic, ACT_RIDE_MAGIC, 6, once, 3},
};

// Magic borrows the attack here. Colliding, resting and riding have no rows, so a monster asked
// for them goes on with what it was playing.
constexpr Play monsterPlays[] = {
    {Move::stand, ACT_STAND, 4, forever},       {Move::walk, ACT_WALK, 6, forever},
    {Move::run, ACT_RUN, 7, forever},           {Move::attacked, ACT_ATTACKED, 3, once},
    {Move::attack, ACT_ATTACK, 6, once},        {Move::magic, ACT_ATTACK, 6, once},
    {Move::meditation, ACT_MAGIC, 6, forever},  {Move::collect, ACT_COLLECT, 4, forever},
    {Move::attackEnd, ACT_ATTACK_END, 1, once}, {Move::death, ACT_DEATH, 3, once},
    {Move::repel, ACT_WALK, 6, forever},
};

constexpr Play npcPlays[] = {
    {Move::stand, ACT_STAND, 4, forever},
    {Move::walk, ACT_WALK, 6, once},
    {Move::run, ACT_RUN, 8, once},
    {Move::attacked, ACT_ATTACKED, 3, once},
    {Move::attack, ACT_ATTACK, 6, once},
    {Move::magic, ACT_MAGIC, 6, once},
    {Move::meditation, ACT_MAGIC, 6, forever},
    {Move::collect, ACT_COLLECT, 4, forever},
    {Move::attackEnd, ACT_ATTACK_END, 1, once},
    {Move::death, ACT_DEATH, 4, once},
};

// The first row for the move wins, so a second one for the same move would have no effect. The
// cutter counts only with cuts set, which just the player asks for.
void playFrom(std::span<const Play> plays, CActorRole& actor, Move move, int dir, float time,
              bool cuts = false) {
    for (const Play& play : plays) {
        if (play.move != move) continue;
        if (cuts) actor.setFrameCutter(play.cutter);
        // Being repelled has no pictures of its own: its rows name ACT_WALK, which is played in
        // reverse.
        const bool backwards = move == Move::repel;
        // The remainder keeps a direction of octDirCount or more within the range by starting
        // again from 0.
        return actor.playActor(play.action, dir % octDirCount, play.frames, time * play.stretch, play.loops,
                               backwards);
    }
}

void brighten(CActorRole& actor, bool selected) {
    if (actor.IsHueMode()) actor.SetLight(selected ? 1.5f : 1);
}

}  // namespace

void CActorPlayer::play(Move move, int dir, float time) {
    // Any value of the setting but 1 drops the move, and the action under way isn't interrupted.
    if (move == Move::attacked &&
        AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::hitAction) != 1) {
        return;
    }
    playFrom(playerPlays, *this, move, dir, time, m_mode == cutMode);
}

void CActorPlayer::setSelect(bool selected) {
    brighten(*this, selected);
}

void CActorMonster::play(Move move, int dir, float time) {
    if (move != Move::attacked || m_hasHitAction) playFrom(monsterPlays, *this, move, dir, time);
}

void CActorMonster::setBodyPart(const std::string& look, int part) {
    m_part = part;
    m_actions.clear();
    // Without actions of its own per look, the monster keeps an empty list, and its m_hasHitAction
    // isn't touched.
    if (!m_perAction) return;
    for (const stuActConfigItem& row : CEffectManager::getInstance().getActionConfigItems(look)) {
        m_actions.push_back(row.actionid);
        // Lets play() show a hit; while the flag is false, Move::attacked is dropped there.
        if (row.actionid == ACT_ATTACKED) m_hasHitAction = true;
    }
    // A look without rows in the configuration gets the common list, so m_actions isn't left empty
    // for want of an entry.
    if (m_actions.empty()) m_actions = commonMonsterActions();
}

void CActorMonster::setSelect(bool selected) {
    brighten(*this, selected);
}

void CActorNPC::play(Move move, int dir, float time) {
    playFrom(npcPlays, *this, move, dir, time);
}
