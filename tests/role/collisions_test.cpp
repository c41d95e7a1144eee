// Pushes and charges, and all that the server can say while one is shown.
#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/log.h"
#include "item/ground_item_manager.h"
#include "role/role_states.h"
#include "support/arena.h"

namespace {

// The numbers are sent as e_type in the messages, so they can't be changed freely.
enum Move { push = 0, charge = 1, blink = 2 };
enum Fate { lives, lies, isGone };
enum Whom { anybody, onlyOwn, onlyOthers, onlyPets };

struct Kind {
    const char* name;
    int64_t id;
};

// googletest finds this by its name and prints the kind in failures, instead of the bytes of the
// struct.
void PrintTo(const Kind& kind, std::ostream* out) {
    *out << kind.name;
}

// A pick pet has no id of its own in the messages about it. It is known by the negative id of its
// owner, here -500002, so the owner must be there as well.
constexpr int64_t bystander = 500002, monster = 900001, pickPet = -bystander;
// Offsets in cells from startCell. The pushes run from 0 to 4 along a line, and far lies off it,
// so a wrong end can't pass for the right one.
constexpr ZVMapPoint from{0, 2}, to{4, 2}, next{5, 2}, far{-3, -3};

}  // namespace

// Runs each test for the player's own role, another player, a monster and a pick pet. The helpers
// write messages as the server sends them, for the creature whose id is the parameter. Most end
// with a line break, so that they can be joined and heard in one go.
class Collisions : public Arena, public testing::WithParamInterface<Kind> {
protected:
    // Messages about the creature under test.
    std::string about(std::string text) const {
        replace_str(text, "#", std::to_string(id));
        return text;
    }
    static std::string place(const ZVMapPoint& offset) { return point(startCell + offset); }
    std::string move(Move kind, const ZVMapPoint& offset) const {
        return about(
            engine::format("ID_COMMAND_WORD_SpecialMoveSkill dw_roleid: # e_type: %d v_destpos: %s\n", kind,
                           place(offset).c_str()));
    }
    // The default speed gets a step over quickly. Tests that need one under way pass a lower
    // speed.
    std::string step(const ZVMapPoint& start, const ZVMapPoint& end, int speed = 10000) const {
        return about("ID_COMMAND_WORD_SynchronizeWalk dw_roleid: # f_fxzspeed: " + std::to_string(speed) +
                     " f_srcpos: " + place(start) + " f_dstpos: " + place(end) + "\n");
    }
    // Pets are named by their owner and placed by coordinates, not cells. The y of the plane is
    // sent as z.
    static std::string petMove(const ZVMapPoint& offset, bool jumps) {
        return engine::format(
            "ID_COMMAND_WORD_CS_PickPetMove owner_id: 500002 pettype: 5001 iFast: %d pos_x: %g pos_z: %g\n",
            jumps, at(offset).x, at(offset).y);
    }
    static std::string goTo(int map, const ZVMapPoint& offset) {
        return engine::format("ID_COMMAND_WORD_goto_new_map dw_mapid: %d f_pir: [0, 0, -1] f_pos: %s\n", map,
                              place(offset).c_str());
    }

    // Sends the creature to far, looking right. There is no line break at the end, so nothing can
    // follow it in the same text.
    std::string correction() const {
        return about(engine::format(
            "ID_COMMAND_WORD_S_updateMoveFalePos role_1_id: # pos_1_x: %g pos_1_z: %g dir_1_x: 1", at(far).x,
            at(far).y));
    }

    // Alive on the first map, with nobody else and nothing on the ground.
    void standAtTheStart() {
        // Undoes what the case before may have left: a dead own role, the second map, and the
        // dropped item 31.
        hear("ID_COMMAND_WORD_RoleRevive dw_roleid: 500001\n" + goTo(firstMap, isOwn ? from : ZVMapPoint()) +
             "ID_COMMAND_Other_RoleGroundItemDisappear n64_serial: 31");
        RoleManager::getInstance().clearAllRemote(true);
        settle();
        if (id == bystander) addPlayer(id, from);
        if (id == monster) addMonster(id, from);
        if (id == pickPet) {
            // The owner comes first, since the pet is created for it, and stands off the path of
            // the pushes.
            addPlayer(bystander, {0, -2});
            hear("ID_COMMAND_WORD_S_PickPetCreate owner_id: 500002 pettype: 5001 speed: 120\n" +
                 petMove(from, true));
        }
        role(id)->setAttribute(Attribute::attackSpeed, 1000);
        settle();
    }

    // Shows that nothing of the push still holds the creature: it has to walk one more cell. The
    // own role is steered as by the player, the others move at the server's word.
    bool takesOrders(const ZVMapPoint& cell) {
        const ZVMapPoint goal = cell + ZVMapPoint(0, 1);
        if (isOwn) {
            player().runPathTo(at(goal));
        } else {
            hear(step(cell, goal));
        }
        const bool arrives = passUntil([&] { return role(id)->getPosition() == at(goal); }, 600);
        pass(0.1f);
        return arrives;
    }

    // Has to stand before isOwn, as members are initialized in the order of their declaration.
    const int64_t id = GetParam().id;
    const bool isOwn = id == ownId;
};

TEST_P(Collisions, EndWhereTheServerSaysWhateverArrivesMeanwhile) {
    enterArena();
    // The cast starts at the cell where the push ends, so the creature has to end there too.
    const std::string cast =
        about("ID_COMMAND_WORD_skill dw_srcroleid: # dw_skillid: 1020601 dw_play_type: 1") +
        " v_srcpos: " + place(to) + " v_dstpos: " + place(next) + "\n";
    const std::string blocked =
        about("ID_COMMAND_WORD_skill dw_srcroleid: # dw_skillid: 1010701 dw_errorcode: 64\n");
    const std::string hit = about(
        "ID_COMMAND_WORD_HitTarget dw_roleid: # dw_srcroleid: 9\n"
        "ID_COMMAND_WORD_RoleHpChange dw_roleid: # dw_srcroleid: 9 n_hpchange: -149\n");
    const std::string death = about("ID_COMMAND_WORD_RoleDead dw_roleid: #\n");
    const std::string revival = about("ID_COMMAND_WORD_RoleRevive dw_roleid: #\n");
    const std::string drop =
        about("ID_COMMAND_Other_DropItemData n64_serial: 31 dw_dataid: 1001 dw_putdownunitid: # f_pos: ") +
        place({2, -4}) + "\n";
    const std::string dropIsTaken = "ID_COMMAND_Other_RoleGroundItemDisappear n64_serial: 31\n";
    const std::string removal = about("ID_COMMAND_WORD_RemoveRemote dw_roleid: #\n");
    const std::string teleport =
        about("ID_COMMAND_WORD_SynchronizeTeleport dw_roleid: # f_dstpos: ") + place(far);
    // What arrives during the move, and what must be true afterwards. A case with nothing but
    // messages expects a living creature at the end of the first move and an empty ground. Where
    // several moves are joined, the last one decides: after far, from and next it stands on next.
    // Death doesn't stop the push, so the body lies where the push was to end. A drop outlives the
    // removal of its creature, but not the change of the map.
    const struct {
        const char* what;
        std::string messages;
        ZVMapPoint end = to;
        Fate fate = lives;
        int items = 0;
        Whom whom = anybody;
    } cases[] = {
        {"a cast", cast},
        {"a blocked charge", blocked},
        {"a hit", hit},
        {"a push", move(push, next), next},
        {"a charge", move(charge, next), next},
        {"both in turn", move(push, far) + move(charge, from) + move(push, next), next},
        {"a blink", move(push, next) + move(blink, far), far},
        {"a correction", correction(), far},
        {"a refused step", "ID_COMMAND_WORD_movefailed f_curpos: " + place(far), far, lives, 0, onlyOwn},
        {"a step", step(to, next), next, lives, 0, onlyOthers},
        {"a teleport", teleport, far, lives, 0, onlyOthers},
        {"a pet's step", petMove(next, false), next, lives, 0, onlyPets},
        {"a pet's jump", petMove(far, true), far, lives, 0, onlyPets},
        {"a pet's removal", "ID_COMMAND_WORD_RemoveRemote dw_roleid: 500002", to, isGone, 0, onlyPets},
        {"a pet left behind", goTo(secondMap, {}), to, isGone, 0, onlyPets},
        {"death", death, to, lies},
        {"death and a cast", death + cast, to, lies},
        {"a step and death", step(to, next) + death, next, lies, 0, onlyOthers},
        {"death and a blink", death + move(blink, far), far, lies},
        {"death and a jump", death + goTo(firstMap, far), far, lies, 0, onlyOwn},
        {"death and revival", death + revival},
        {"a drop", drop, to, lives, 1},
        {"a drop and death", drop + death, to, lies, 1},
        {"a drop that is taken", drop + dropIsTaken},
        {"a drop and removal", drop + removal, to, isGone, 1, onlyOthers},
        {"another map", drop + goTo(secondMap, {1, 0}), {1, 0}, isOwn ? lives : isGone},
        {"another map and a push", goTo(secondMap, {}) + move(push, {1, 0}), {1, 0}, lives, 0, onlyOwn},
    };
    for (const auto& [what, messages, end, fate, items, whom] : cases) {
        // Leaves out the cases of the other side: a monster never hears of a refused step, and the
        // own role never of a teleport.
        if (whom == (isOwn ? onlyOthers : onlyOwn)) continue;
        // A pick pet doesn't die, and neither a drop nor a correction can name its id.
        const bool sparesPets = fate == lies || messages.starts_with(drop) || messages == correction();
        if (id == pickPet ? sparesPets : whom == onlyPets) continue;
        for (const Move kind : {push, charge}) {
            SCOPED_TRACE(what + std::string(kind == push ? " during a push" : " during a charge"));
            standAtTheStart();
            hear(move(kind, to));
            pass(0.1f);
            // The messages have to arrive in the middle of the move. At either end the case would
            // prove nothing.
            ASSERT_NE(role(id)->getPosition(), at(from));
            ASSERT_NE(role(id)->getPosition(), at(to));
            hear(messages);
            pass(1.5f);
            settle();

            EXPECT_EQ(GroundItemManager::getInstance().GetUseItemSize(), items);
            // Asserted, because the lines below use the role and it must not be null there.
            ASSERT_EQ(role(id) == nullptr, fate == isGone);
            if (fate == isGone) continue;
            EXPECT_EQ(role(id)->getPosition(), at(end));
            EXPECT_EQ(role(id)->isDead(), fate == lies);
            // A cast that comes late must not make a dead one stand up.
            if (fate == lies) hear(cast);
            EXPECT_EQ(role(id)->getRoleAct(), fate == lies ? ACT_DEATH : ACT_STAND);
            // The dead are revived, so that they too can show that they obey again.
            if (fate == lies) hear(revival);
            EXPECT_TRUE(takesOrders(end));
        }
    }
}

TEST_P(Collisions, ACorrectionEndsAStepToo) {
    constexpr int speed = 60;
    if (id == pickPet) return;  // it can't name one
    enterArena();
    for (const bool rides : {false, true}) {
        SCOPED_TRACE(rides ? "riding" : "on foot");
        standAtTheStart();
        role(id)->setAttribute(Attribute::riding, rides);
        if (isOwn) {
            // Pressed and let go: the role is on its way to the next cell and finishes this step
            // without a key.
            player().runWithDir(DIR_UP, false, true);
            pass(0.1f);
            player().runWithDir(DIR_NONE, false, false);
        } else {
            // The second step waits behind the first. The correction has to drop both.
            hear(step(from, {0, 3}, speed) + step({0, 3}, {0, 4}, speed));
        }
        pass(0.1f);
        ASSERT_NE(role(id)->getPosition(), at(from));
        // Between two cells, and not at the middle of the one it counts as being in.
        ASSERT_NE(role(id)->getPosition(), at(role(id)->getRoleRealMapPoint() - startCell));
        hear(correction());
        // At once, without any time passing. The check after 1.5 then shows that no rest of the
        // old step moves it away again.
        EXPECT_EQ(role(id)->getRoleAct(), ACT_STAND);
        pass(1.5f);
        EXPECT_EQ(role(id)->getPosition(), at(far));
        EXPECT_EQ(role(id)->getRoleDir(), DIR_RIGHT);
        EXPECT_TRUE(takesOrders(far));
    }
}

// 500001 is also written out in the revival in standAtTheStart(), so the two must agree.
INSTANTIATE_TEST_SUITE_P(EachKind, Collisions,
                         testing::Values(Kind{"own", 500001}, Kind{"player", bystander},
                                         Kind{"monster", monster}, Kind{"pickPet", pickPet}));
