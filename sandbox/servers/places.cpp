// Who sees whom, steps, and the ways between maps.
#include "proto/Game_Other.pb.h"
#include "proto/Game_word.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

constexpr uint32_t noTeam = 4294967295;

// Seeing.

template <class Data>
void describeCreature(const Creature& creature, Data* data) {
    // One template serves players and natives, as both messages have these fields under the same
    // names.
    data->set_dw_id(creature.id);
    data->set_n_level(creature.level);
    setPlace(data->mutable_f_pos(), creature);
    setFacing(data->mutable_f_faceto(), creature);
    describeBuffs(creature, data);
}

void describePlayer(Player& player, st_RemoteRoleData* data) {
    describeCreature(player, data);
    describeLooks(player, data->mutable_s_avatar(), data->mutable_s_avatarequip());
    data->set_w_name(player.name);
    data->set_e_classtype(player.profession);
    data->set_dw_state(player.isDead());
    data->set_n64_rolestate(player.states);
    data->mutable_natt()->Add(player.attributes.begin(), player.attributes.end());
    data->set_dw_teamid(player.team ? player.team->id : noTeam);
    data->set_b_leader(player.team && player.team->leader == &player);
    data->set_dw_guildid(player.guild ? player.guild->id : 0);
    data->set_w_guild_name(guildNameOf(player));
    data->add_u_curacttitleid(player.wornTitle && !player.hidesTitle ? player.wornTitle : 65536);
    if (const Item* horse = itemAt(player, worn, horseSlot)) data->set_dw_mountridetypeid(typeOf(*horse));
}

void announce(Player& viewer, Creature& creature) {
    if (Player* player = creature.asPlayer()) {
        return viewer.send(ID_COMMAND_WORD_RemoteRoleState,
                           [&](auto& state) { describePlayer(*player, state.mutable_s_roledata()); });
    }
    viewer.send(ID_COMMAND_WORD_GetRemoteCreatureState, [&](auto& state) {
        st_RemoteCreatureData* data = state.mutable_s_creaturedata();
        describeCreature(creature, data);
        // Whatever isn't a player must be a Native, or this cast is wrong.
        const Native& native = static_cast<Native&>(creature);
        data->set_dw_dataid(native.type->AnimaterId);
        data->set_dw_targetid(native.master ? native.master->id : 0);
        data->set_b_newcreate(native.master != nullptr);  // it rises from the ground
        data->set_e_cretype(creature.kind);
        // Only the attributes before leastAttack are sent, while describePlayer sends them all.
        data->mutable_n_atta()->Add(creature.attributes.begin(), creature.attributes.begin() + leastAttack);
    });
}

// A creature that is seen already stays in sight a little farther, so that nobody flickers at the edge.
bool canSee(const Player& viewer, const Creature& creature, bool isSeen) {
    // A creature 22 cells to the side stays in view if it was seen, but isn't newly seen, as that
    // takes 20 or fewer.
    const ZVMapPoint away = creature.cell - viewer.cell;
    const ZVMapPoint reach = isSeen ? ZVMapPoint(24, 18) : ZVMapPoint(20, 15);
    // Those who saw a monster alive keep its corpse in view; whoever comes later isn't shown it.
    const bool isCorpse = creature.kind == Creature::monster && creature.isDead();
    return creature.isPresent && creature.map == viewer.map && &creature != &viewer &&
           (isSeen || !isCorpse) && std::abs(away.x) <= reach.x && std::abs(away.y) <= reach.y;
}

void updateViews(Realm& realm) {
    for (Player& player : realm.players) updateView(player);
}

// Steps.

bool isOpenWay(const Map& map, ZVMapPoint from, const ZVMapPoint& to) {
    // Goes diagonally first and then straight, and tests each cell it enters, the last one too but
    // not the first. From (0,0) to (3,1) these are (1,1), (2,1) and (3,1).
    while (from != to) {
        from = from + directionTo(from, to);
        if (map.ground.isBlock(from)) return false;
    }
    return true;
}

int paceOf(const Player& player) {
    return player.states & Player::riding ? ridingStepsPerMinute : stepsPerMinute;
}

// The way counts from the server's cell: a client that was refused may have sent further steps meanwhile.
void walkOrRun(Player& player, const Floats& destination, bool runs) {
    constexpr int longestStep = 3;
    constexpr double tolerance = 0.7;  // seconds: a step, as messages don't travel evenly
    const ZVMapPoint to = cellOf(*player.map, destination);
    const double now = player.realm.now;
    // The step is allowed to the living, over a short and open way, and if the one before is over
    // or nearly so.
    if (!player.isDead() && player.cell.isDistance(to, longestStep) &&
        isOpenWay(*player.map, player.cell, to) && player.stepEnds <= now + tolerance) {
        // An early step is added to the end of the last one, so the tolerance can't be gained anew
        // each time. At 120 steps a minute, with a step ending at 10.4, a request at 10.0 passes
        // and moves the end to 10.9; another at 10.1 is refused, as 10.9 is more than 10.8. After
        // a pause the time counts from now.
        if (to != player.cell) player.stepEnds = std::max(player.stepEnds, now) + 60. / paceOf(player);
        return step(player, to, runs);
    }
    // Tells the client where the server has him, as its own picture may have run ahead.
    player.send(ID_COMMAND_WORD_movefailed, [&](auto& refusal) {
        setPlace(refusal.mutable_f_curpos(), player);
        setFacing(refusal.mutable_f_faceto(), player);
    });
}

void walk(Player& player, const SIC_WORD_TouchWalk& request) {
    walkOrRun(player, request.f_dpos(), false);
}

void run(Player& player, const SIC_WORD_TouchRun& request) {
    walkOrRun(player, request.f_dpos(), true);
}

void face(Player& player, const Floats& direction) {
    // The middle number is the height and is left out. With any other count of numbers the old
    // facing stays.
    if (direction.size() == 3) player.facing = engine::Vec2(direction[0], direction[2]);
}

void stand(Player& player, const SIC_WORD_Stand& request) {
    face(player, request.f_dpos());
    // The place is the server's own cell, whereas the direction goes on just as the client sent
    // it.
    sendToEach(onlookers(player), ID_COMMAND_WORD_SynchronizeStand, [&](auto& stand) {
        stand.set_dw_roleid(player.id);
        setPlace(stand.mutable_f_curpos(), player);
        *stand.mutable_f_faceto() = request.f_dpos();
    });
}

void turn(Player& player, const SIS_WORD_ChangeFace& request) {
    SIS_WORD_ChangeFace turned = request;
    // The id is always the sender's own, whatever the message held, so the onlookers turn the
    // right one.
    turned.set_dw_roleid(player.id);
    face(player, request.f_faceto());
    sendToEach(onlookers(player), ID_COMMAND_WORD_changeface, turned);
}

void movePet(Player& player, const SICS_PickPet_Move& move) {
    // Passed on unchanged; the server keeps nothing of where the pet is.
    sendToEach(onlookers(player), ID_COMMAND_WORD_CS_PickPetMove, move);
}

// Other maps.

ZVMapPoint arrivalOf(const ZMPAreaInfo& way, const Map& map) {
    ZVMapPoint cell;
    // "{12,34}" gives the cell (12,34). Unless both numbers are read, the start of the map is
    // taken.
    return std::sscanf(way.customValue("Arrival").c_str(), "{%d,%d}", &cell.x, &cell.y) == 2 ? cell
                                                                                             : startOf(map);
}

void useTransfer(Player& player, const SIC_Other_RoleMapEvent& request) {
    const auto& ways = player.map->objects.triggers;
    // The client counts ways from 1. A 0 wraps round to a huge index, which the test below turns
    // away like any other that is too large.
    const size_t index = request.dw_mapid() - 1;
    const Map* map =
        index < ways.size() ? player.realm.lore.findMap(ways[index].customValue("MapName")) : nullptr;
    if (map) carry(player, *map, arrivalOf(ways[index], *map));
}

// The wanted cell that is nearest to this one, or this one when none is wanted.
template <class Condition>
ZVMapPoint nearestCell(const Map& map, const ZVMapPoint& cell, const Condition& isWanted) {
    // Searches in square rings, so a diagonal cell is as near as a straight one, and in a ring the
    // lowest y wins, then the lowest x. The rings may reach beyond the map's edge, so the
    // condition must have an answer for cells out there.
    for (int ring = 0; ring < std::max(map.ground.columns, map.ground.rows); ++ring) {
        for (int y = -ring; y <= ring; ++y) {
            // The first and last row of a ring are tested whole, the rows between only at both
            // ends: in ring 2, y = -2 tries x from -2 to 2, but y = 0 only -2 and 2. Ring 0 counts
            // as a first row, which keeps this stride from being 0.
            for (int x = -ring; x <= ring; x += std::abs(y) == ring ? 1 : 2 * ring) {
                if (isWanted(cell + ZVMapPoint(x, y))) return cell + ZVMapPoint(x, y);
            }
        }
    }
    return cell;
}

}  // namespace

// Searches from the middle of the map for an open cell where no mask covers the point 30 off its
// centre, so that an arriving player isn't hidden. If there is none, it is the middle itself.
ZVMapPoint startOf(const Map& map) {
    return nearestCell(map, {map.ground.columns / 2, map.ground.rows / 2}, [&](const ZVMapPoint& cell) {
        const engine::Vec2 chest = map.centreOf(cell) + engine::Vec2(0, 30);
        auto hides = [&](const stuMaskRect& mask) {
            return engine::Rect(mask.x, mask.y, mask.width, mask.height).contains(chest);
        };
        return !map.ground.isBlock(cell) && std::ranges::none_of(map.ground.masks, hides);
    });
}

// Each axis is cut to one cell: from (5,5) to (9,4) it is (1,-1). It is (0,0) only when both are
// the same.
ZVMapPoint directionTo(const ZVMapPoint& from, const ZVMapPoint& to) {
    return {std::clamp(to.x - from.x, -1, 1), std::clamp(to.y - from.y, -1, 1)};
}

// The nearest one without a wall, a transfer, a creature or something on the ground.
ZVMapPoint freeCellNear(Realm& realm, const Map& map, const ZVMapPoint& cell) {
    // Whoever is to be placed should be made absent first, as carry and keepWithMaster do with
    // vanish; otherwise his own cell counts as taken. If no cell is free, the wanted one is
    // returned after all.
    auto isFree = [&](const ZVMapPoint& place) {
        auto stands = [&](const Creature& one) {
            return one.isPresent && one.map == &map && one.cell == place;
        };
        auto lies = [&](const auto& entry) { return entry.second.map == &map && entry.second.cell == place; };
        // Keeps arrivals from being put right onto a way to another map.
        auto leadsAway = [&](const ZMPAreaInfo& way) { return way.rect.PointInRect(place); };
        return !map.ground.isBlock(place) && std::ranges::none_of(map.objects.triggers, leadsAway) &&
               std::ranges::none_of(realm.players, stands) && std::ranges::none_of(realm.natives, stands) &&
               std::ranges::none_of(realm.loot, lies);
    };
    return nearestCell(map, cell, isFree);
}

// Tells the onlookers and moves the creature, without testing walls or distance; that is up to the
// callers. Who comes into view by it is found out by the next updateViews.
void step(Creature& creature, const ZVMapPoint& to, bool runs) {
    constexpr int monsterWalk = 10000;  // a step a second
    const Player* player = creature.asPlayer();
    const int speed = player ? paceOf(*player) : runs ? stepsPerMinute : monsterWalk;
    auto fill = [&](auto& step) {
        step.set_dw_roleid(creature.id);
        setPlace(step.mutable_f_srcpos(), creature);
        setPoint(step.mutable_f_dstpos(), creature.map->centreOf(to));
        step.set_f_fxzspeed(speed);
    };
    if (to == creature.cell) return;
    if (runs) {
        sendToEach(onlookers(creature), ID_COMMAND_WORD_SynchronizeRun, fill);
    } else {
        sendToEach(onlookers(creature), ID_COMMAND_WORD_SynchronizeWalk, fill);
    }
    const ZVMapPoint way = directionTo(creature.cell, to);
    creature.facing = engine::Vec2(way.x, way.y);
    // Only now, as the messages take the old cell for their start and the facing is reckoned from
    // it.
    creature.cell = to;
}

void stepTowards(Creature& creature, const ZVMapPoint& goal, bool runs) {
    const ZMPAreaZone& ground = creature.map->ground;
    const ZVMapPoint straight = directionTo(creature.cell, goal);
    // When the diagonal is blocked, it tries along x and then along y, and so slides along walls.
    // If all are blocked, or the goal is reached, the creature stays.
    for (const ZVMapPoint& way : {straight, ZVMapPoint(straight.x, 0), ZVMapPoint(0, straight.y)}) {
        const ZVMapPoint next = creature.cell + way, second = next + way;
        if (way == ZVMapPoint() || ground.isBlock(next)) continue;
        // A runner takes two cells at once if the second is open, and could pass a goal one cell
        // away. So follow runs only when the master is more than two cells off.
        return step(creature, runs && !ground.isBlock(second) ? second : next, runs);
    }
}

void sendPlace(Player& player) {
    player.send(ID_COMMAND_WORD_goto_new_map, [&](auto& place) {
        place.set_dw_mapid(player.map->id);
        setPlace(place.mutable_f_pos(), player);
        setFacing(place.mutable_f_pir(), player);
        place.set_b_crosspeople(true);
        place.set_b_crossmonster(true);
    });
}

// On another map the client drops all creatures by itself.
void carry(Player& player, const Map& map, const ZVMapPoint& cell) {
    // Done while the player is still at the old place, so that those who see him there lose him at
    // once and his old cell is free.
    vanish(player);
    // On the same map the lists stay, and updateView sends only what has changed.
    if (player.map != &map) {
        player.seen.clear();
        player.seenLoot.clear();
    }
    player.map = &map;
    player.cell = freeCellNear(player.realm, map, cell);
    player.isPresent = true;
    // Must go before updateView: the client drops its creatures on a new map, and would lose those
    // announced earlier.
    sendPlace(player);
    updateView(player);
}

// Compares what the client was told with what can be seen now and sends only the differences.
// Until the client has loaded, nothing is sent or noted, so the first call after that announces
// everything in reach.
void updateView(Player& player) {
    if (!player.isLoaded) return;
    SIS_WORD_RemoveRemote gone;
    auto look = [&](Creature& creature) {
        const bool isSeen = player.seen.contains(&creature);
        if (canSee(player, creature, isSeen) == isSeen) return;
        if (isSeen) {
            player.seen.erase(&creature);
            gone.add_dw_roleid(creature.id);
        } else {
            player.seen.insert(&creature);
            announce(player, creature);
        }
    };
    std::ranges::for_each(player.realm.natives, look);
    std::ranges::for_each(player.realm.players, look);
    // Those who left go in one message, while newcomers were announced one by one above.
    if (gone.dw_roleid_size() > 0) player.send(ID_COMMAND_WORD_RemoveRemote, gone);
    showLoot(player);
}

// Tells the onlookers at once instead of at the next updateViews. Being absent first, the creature
// can't be announced again until someone sets it present.
void vanish(Creature& creature) {
    creature.isPresent = false;
    for (Player* player : onlookers(creature)) {
        player->seen.erase(&creature);
        player->send(ID_COMMAND_WORD_RemoveRemote, [&](auto& gone) { gone.add_dw_roleid(creature.id); });
    }
}

void addPlaceRules(Realm& realm) {
    realm.on(ID_COMMAND_WORD_C_TouchWalk, walk);
    realm.on(ID_COMMAND_WORD_C_TouchRun, run);
    realm.on(ID_COMMAND_WORD_C_Stand, stand);
    realm.on(ID_COMMAND_WORD_changeface, turn);
    realm.on(ID_COMMAND_WORD_CS_PickPetMove, movePet);
    realm.on(ID_COMMAND_Other_C_RoleMapEvent, useTransfer);
    realm.every(0.25, updateViews);
}

}  // namespace sandbox
