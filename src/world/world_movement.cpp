// Where creatures stand and go, and the server's corrections of the player's own steps.
#include <algorithm>
#include <cmath>

#include "map/map_manager.h"
#include "net/points.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "role/role_proxy.h"
#include "role/role_states.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;
using engine::Vec2;
using net::readPoint;

namespace {

// The others' steps are played a little faster than they were taken, so that they never lag behind.
constexpr float walkHaste = 1.173f, runHaste = 1.172f;

// Makes a whole number of a speed that came over the net. NaN is caught first, because clamp would
// let it through and turning it into an int is undefined. The limits of a billion either way keep
// the cast within the range of an int. The fraction is cut off and not rounded, so 119.9 gives
// 119; onMoveSpeedChange adds a little beforehand for that reason.
int wholeSpeed(float speed) {
    return std::isnan(speed) ? 0 : static_cast<int>(std::clamp(speed, -1e9f, 1e9f));
}

// Stands for a creature until its record comes.
Role* addPlaceholder(int64_t id, const Vec2& position, const Vec2* facing = nullptr) {
    // The id, the state machine and the place are set before the proxy joins the roles and the
    // map, so neither gets a half-made creature.
    RoleProxy* proxy = roles().newRoleProxy();
    proxy->initBloodUi();
    proxy->setID(id);
    proxy->initFsm();
    proxy->setPosition(position);
    // A walk or run passes no facing. A stand message has one to give.
    if (facing) proxy->setDirection(*facing);
    roles().addProxy(proxy);
    proxy->addToMap();
    proxy->update(0);
    return proxy;
}

// The role that takes a step; null for the own role and the dead. An unknown role gets a placeholder, as far
// along the step as it has come.
Role* findMover(int64_t id, const Vec2& from, const Vec2& to, float covered) {
    // The own role's steps are not replayed from walk and run messages. The server corrects them
    // through onWordMoveFail and onUpdateMoveFailePos.
    if (id == 0 || isOwnRole(id)) return nullptr;
    // A dead role yields null here and must not fall through to the placeholder, or a second
    // creature would be made under its id.
    if (Role* role = roles().findRole(id, true, true)) return role->isDead() ? nullptr : role;
    // The direction is brought to length one and stretched by the distance covered. From (0, 0) to
    // (300, 400) with 100 covered, the direction is (0.6, 0.8) and the place is (60, 80).
    const Vec2 reached = from + (to - from).normalized() * covered;
    return addPlaceholder(id, net::checkedPoint(reached.x, reached.y, "the place within a step", id));
}

// Takes up the fight again after the server has corrected the player's place, which broke off what
// he was doing. Without a selected role, or when that role is no longer there, he is left as he
// is.
void resumeAttack(LocalPlayer& player) {
    const int64_t target = roles().getSelectRole();
    if (target < 1 || !roles().findRoleOny(target)) return;
    player.setEnterAttackState();
    player.attackTo(target);
}

// A step that is under way ends there, and the own role's like any other: it arrives, and goes on. But the
// next step begins no sooner for that.
void putBack(int64_t id, int x, int y, const Vec2& facing) {
    constexpr int noEffect = 0;
    // onUpdateMoveFailePos passes two roles in turn, and an id of zero or less skips its half of
    // the message.
    if (id <= 0) return;
    // The player is used without a test here and at the end, because the caller returns early when
    // there is none.
    if (isOwnRole(id)) localPlayer()->delayNextStep();
    if (Role* role = findSubject(id, true)) {
        role->setDirection(facing);
        role->RoleTransport(net::checkedPoint(x, y, "ID_COMMAND_WORD_S_updateMoveFalePos pos", id), noEffect);
        // This is kept in a variable because the next line takes the role out of the running
        // state, while the answer is needed once more below.
        const bool isOwnStep = role->isInState<LocalPlayerStateRun>();
        if (isOwnStep) role->enterStandState();
        const bool staysDizzy = role->getRoleState(EState::dizzy);  // an order to stand would end it
        if (!staysDizzy) role->tell(eMessage::queueFacing, facing);
        // The callback comes after the role stands at its new place and its facing is queued, so
        // whatever goes on from here starts from the corrected state.
        if (isOwnStep) role->onRunCallBack();
    }
    if (isOwnRole(id)) resumeAttack(*localPlayer());
}

}  // namespace

// The server has refused a step of the own player. Without auto fight he is put back at once,
// stops and resumes his attack. With auto fight the spot that stopped him is marked as blocked and
// he runs to the server's position, so that the next path can avoid it.
void World::onWordMoveFail(const SIS_WORD_MoveFailed& message) {
    LocalPlayer* player = localPlayer();
    if (!player) return;
    const Vec2 position =
        readPoint(message.f_curpos(), "ID_COMMAND_WORD_movefailed f_curpos", player->getID());
    // While isTestBlock is off, a refusal changes nothing.
    if (!MapManager::getInstance().isTestBlock()) return;

    AutoActionMgr& autoFight = AutoActionMgr::getInstance();
    if (!autoFight.isRuning()) {
        player->delayNextStep();
        player->moveFail(position);
        player->StopMove();
        return resumeAttack(*player);
    }
    // The cell and the direction are those at the moment of the refusal, so they must be read
    // before the player is sent elsewhere. The block is added even if his position already agrees
    // with the server's.
    autoFight.AddTempBlock(player->getMapTitlePoint(), player->getRoleDir());
    // With no difference in position there is nothing to walk back, and the current monster is
    // kept.
    if (player->getPosition() == position) return;
    autoFight.GiveUpMonsterWithTempBlock();
    autoFight.SetSleep(0.5f);
    player->runPathTo(position);
}

// Others take the facing as it was sent. The own role turns only if i_bechange is 1, and then the
// opposite way: a sent (3, -1) becomes (-3, 1).
void World::onChangeFace(const SIS_WORD_ChangeFace& message) {
    const int64_t id = message.dw_roleid();
    Role* role = findSubject(id, true);
    if (!role) return;
    const Vec2 facing = readPoint(message.f_faceto(), "ID_COMMAND_WORD_changeface f_faceto", id);
    if (!isOwnRole(id)) {
        role->tell(eMessage::queueFacing, facing);
    } else if (message.i_bechange() == 1) {
        role->tell(eMessage::queueFacing, Vec2(-facing.x, -facing.y));
    }
}

void World::onMonsterTurnHead(const SIC_WORD_MonsterChangeFace& message) {
    const int64_t id = message.u_monstermapid();
    if (Role* role = findSubject(id)) {
        role->tell(eMessage::queueFacing,
                   readPoint(message.f_faceto(), "ID_COMMAND_WORD_MonsterChangeFace f_faceto", id));
    }
}

void World::onSynchronizeStand(const SIS_WORD_SynchronizeStand& message) {
    const int64_t id = message.dw_roleid();
    if (id == 0 || isOwnRole(id)) return;
    const Vec2 position = readPoint(message.f_curpos(), "ID_COMMAND_WORD_SynchronizeStand Msg f_curpos", id);
    // This serves only the placeholder. A role that is already known gets the new position but
    // keeps its own facing.
    const Vec2 facing = readPoint(message.f_faceto(), "ID_COMMAND_WORD_SynchronizeStand Msg f_faceto", id);
    Role* role = roles().findRole(id, true, true);
    if (!role) {
        role = addPlaceholder(id, position, &facing);
    } else if (role->isDead()) {
        // A stand message for a dead monster starts its corpse time anew. No dead role is given
        // the position, so a body stays where it fell.
        if (role->IsMonster()) restartCorpseTime(*role);
        return;
    }
    role->tell(eMessage::position, position);
}

// Unlike a walk or a run, a teleport makes no placeholder for an unknown role; the message is
// dropped.
void World::onSynchronizeTeleport(const SIS_WORD_SynchronizeTeleport& message) {
    Role* role = findSubject(message.dw_roleid(), true);
    if (!role || role->isDead()) return;
    const Vec2 to =
        readPoint(message.f_dstpos(), "ID_COMMAND_WORD_SynchronizeTeleport f_dstpos", role->getID());
    role->setActionPoint(to);
    // The flag is set before the order goes out, because the order is the same moveTo that walks
    // and runs use.
    role->setRoleTeleport(true);
    role->tell(eMessage::moveTo, to);
}

void World::onSynchronizeWalk(const SIS_WORD_SynchronizeWalk& message) {
    const int64_t id = message.dw_roleid();
    // Both ends are read before the role is looked up, since findMover needs them to place a
    // creature that is not known yet.
    const Vec2 from = readPoint(message.f_srcpos(), "ID_COMMAND_WORD_SynchronizeWalk Msg f_srcpos", id);
    const Vec2 to = readPoint(message.f_dstpos(), "ID_COMMAND_WORD_SynchronizeWalk Msg f_dstpos", id);
    const float speed = message.f_fxzspeed() * walkHaste;
    Role* role = findMover(id, from, to, speed * message.f_curtime());
    if (!role) return;
    // Worked example for the speed below: a monster's 8000 becomes 9384 with walkHaste, and if
    // gRoleBaseSpeed were 100, that would give 93.84, stored as 93. A player's 100 becomes 117.3,
    // stored as 117.
    role->setRoleWalk(true);
    // Players' speeds come as steps a minute, the others' in ten thousandths of the base speed.
    role->setAttribute(Attribute::moveSpeed,
                       wholeSpeed(role->IsPlayer() ? speed : speed * Role::gRoleBaseSpeed / 10000));
    role->tell(eMessage::moveTo, to);
    greyForDeadPlayer(*role);
}

void World::onSynchronizeRun(const SIS_WORD_SynchronizeRun& message) {
    const int64_t id = message.dw_roleid();
    const Vec2 from = readPoint(message.f_srcpos(), "ID_COMMAND_WORD_SynchronizeRun Msg f_srcpos", id);
    const Vec2 to = readPoint(message.f_dstpos(), "ID_COMMAND_WORD_SynchronizeRun Msg f_dstpos", id);
    const float speed = message.f_fxzspeed() * runHaste;
    Role* role = findMover(id, from, to, speed * message.f_curtime());
    if (!role) return;
    // Here the speed of monsters is not scaled by the base speed as it is for a walk. A sent 200
    // becomes 234.4 with runHaste and is stored as 234 for players and monsters alike.
    role->setAttribute(Attribute::moveSpeed, wholeSpeed(speed));
    role->setActionPoint(to);
    // This also ends the walking mode that an earlier onSynchronizeWalk may have left on.
    role->setRoleWalk(false);
    role->tell(eMessage::moveTo, to);
    greyForDeadPlayer(*role);
}

void World::onMoveloading(const SIS_WORD_MoveLoading& message) {
    if (isOwnRole(message.dw_role_id()))
        localPlayer()->setRoleWeight(message.u_load(), message.i_itemsweight());
}

// The four speeds are the player's own, riding and on foot, and are taken without the haste that
// is added to the steps of others.
void World::onMoveSpeedChange(const SIS_WORD_MoveSpeedChange& message) {
    LocalPlayer* player = localPlayer();
    if (!player) return;
    auto whole = [](float speed) { return wholeSpeed(speed + 0.001f); };  // 119.9995 means 120
    player->setRoleRiderSpeed(whole(message.m_ridewalkspeed()));
    player->setRoleRiderRunSpeed(whole(message.m_riderunspeed()));
    player->setRoleBaseSpeed(whole(message.m_walkspeed()));
    player->setRoleRunBaseSpeed(whole(message.m_runspeed()));
}

// This handler and the two after it work on the same m_visit.rateCheck: the tick counts feed it,
// and the server's verdicts on the own role freeze it or govern its release.
void World::onRunFastCheck(const SIS_Word_TickCount& message) {
    m_visit.rateCheck.takeReply(message.tick_count());
}

void World::onSetRoleCheat(const SIS_Word_Cheat& message) {
    constexpr int tooFast = 1;
    // Other cheat types and other roles' ids are ignored.
    if (isOwnRole(message.role_id()) && message.cheat_type() == tooFast) m_visit.rateCheck.freeze();
}

void World::onSetRolePrison(const SIS_Word_Prison& message) {
    if (!isOwnRole(message.role_id())) return;
    // The same time field has two uses: with type 0 it goes with an immediate release, and with
    // other types it sets the window for a later one.
    if (message.cheat_type() == 0) {
        m_visit.rateCheck.releaseAndHold(message._time());
    } else {
        m_visit.rateCheck.setReleaseWindow(message._time());
    }
}

void World::onUpdateMoveFailePos(const SIS_WORD_updatemovefailedpos& message) {
    if (!localPlayer()) return;
    // The message calls the second map coordinate z; it is handed on as y. The two roles are put
    // back independently, so a skipped first one does not hold up the second.
    putBack(message.role_1_id(), message.pos_1_x(), message.pos_1_z(),
            Vec2(message.dir_1_x(), message.dir_1_z()));
    putBack(message.role_2_id(), message.pos_2_x(), message.pos_2_z(),
            Vec2(message.dir_2_x(), message.dir_2_z()));
}
