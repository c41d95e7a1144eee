// Who lives on the maps, as their units (people) and waypoints (lairs) say. Monsters wander, hit back, die,
// drop things and come again. What players call up follows them and fights with them.
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

constexpr int plainBlow = 2000001;
constexpr int roaming = 4, longestChase = 12;  // cells from home
constexpr int skeleton = 2203019;              // the client knows its kind by this number
// The seconds that one step takes, so a follower acts again just as its last step ends.
constexpr double untilStep = 60. / stepsPerMinute;

// The thousands of a type's id tell its kind.
Creature::Kind kindOf(const ConfigTable::CreatureInfo& type) {
    // Whole division: 2015 gives 2, an npc; 4003 gives 4, gatherable; 12005 gives 12 and is a
    // monster, like every other result.
    const int thousands = type.AnimaterId / 1000;
    return thousands == 2 ? Creature::npc : thousands == 4 ? Creature::gatherable : Creature::monster;
}

// Used for the first appearance and for each return, so type, level, map and home must be set
// before. At level 10 it gives 140 life (560 for a boss), attacks from 12 to 24 and a defence of
// 5; a boss differs in life only.
void spawn(Native& native) {
    const int level = native.level, strength = native.type->boss ? 4 : 1;
    auto& values = native.attributes;
    values[Attribute::hp] = values[Attribute::maxHp] = (20 + 12 * level) * strength;
    values[leastAttack] = 2 + level;
    values[mostAttack] = 4 + 2 * level;
    values[mostDefence] = level / 2;
    values[Attribute::groundSpeed] = 10000;
    native.foe = nullptr;
    // An npc stands exactly at home, even if something is there. The others take the nearest free
    // cell.
    native.cell =
        native.kind == Creature::npc ? native.home : freeCellNear(native.realm, *native.map, native.home);
    native.isPresent = true;
}

void settle(Realm& realm, const Map& map, const ZMPAreaInfo& unit) {
    const ConfigTable::CreatureInfo* type = realm.lore.creatures.Get(std::atoi(unit.name.c_str()));
    // The unit's name is the number of a type; a unit whose type isn't known settles nobody.
    if (!type) return;
    const ZVMapRect& area = unit.rect;
    // A count that isn't a number reads as 0, which still makes one creature. With "5" there are
    // five, each with a random home of its own in the area.
    for (int i = 0; i < std::max(1, std::atoi(unit.customValue("Count").c_str())); ++i) {
        // The id is the first native id plus the place in the deque, and Realm::find counts back
        // from it. So natives may only be added at the end; timers hold references to them as
        // well.
        Native& native =
            realm.natives.emplace_back(realm, kindOf(*type), Realm::firstNativeId + realm.natives.size());
        native.type = type;
        native.name = type->CreatureName;
        native.level = std::max(1, type->Level);
        native.map = &map;
        native.home = {realm.random(area.x1, area.x2), realm.random(area.y1, area.y2)};
        spawn(native);
    }
}

// What its master fights.
Creature* findPrey(const Player& master) {
    // Takes the first in the deque's order, not the nearest. Another player's servant counts too,
    // if it is after the master.
    for (Native& native : master.realm.natives) {
        if (native.foe == &master && native.isPresent && !native.isDead()) return &native;
    }
    return nullptr;
}

double follow(Native& servant) {
    if (!servant.isNear(*servant.master, 2)) stepTowards(servant, servant.home, true);
    return untilStep;
}

// Answers the seconds until it acts again.
double act(Native& monster) {
    Realm& realm = monster.realm;
    // With home at the master's cell, the limit of the chase below is measured from him.
    if (monster.master) monster.home = monster.master->cell;
    if (monster.master && !monster.foe) monster.foe = findPrey(*monster.master);
    Creature* foe = monster.foe;
    // It is the foe's distance from home that counts, not the monster's: a foe 13 cells from home
    // is given up even by a monster right beside him.
    if (foe && (!foe->isPresent || foe->isDead() || foe->map != monster.map ||
                !foe->cell.isDistance(monster.home, longestChase))) {
        foe = monster.foe = nullptr;
    }
    if (!foe && monster.master) return follow(monster);
    if (!foe) {
        // The goal lies around home, not around the present cell, so a monster that was drawn away
        // comes back step by step. With home at x 50 the goal is between 46 and 54, and from 60 it
        // steps to 59.
        stepTowards(monster, monster.home + ZVMapPoint(realm.random(-roaming, roaming),
                                                       realm.random(-roaming, roaming)));
        return realm.random(3, 8);
    }
    if (!monster.isNear(*foe, 1)) {
        stepTowards(monster, foe->cell);
        return 1;
    }
    showCast(monster, foe, plainBlow, foe->cell);
    // The blow lands a moment after the gesture, and either may have died by then, so both are
    // looked at again.
    realm.after(0.4, [&monster, foe] {
        if (!monster.isDead() && !foe->isDead()) strike(monster, *foe, plainBlow);
    });
    // Longer than the 0.4 seconds above, so that a blow has landed before the next one begins.
    return 2;
}

// A master who goes to another map, or far away at once, finds it beside him. While he is dead or out of the
// world, it is gone.
void keepWithMaster(Native& servant) {
    const Player& master = *servant.master;
    const bool isNeeded = master.isPresent && !master.isDead();
    if (isNeeded && servant.isNear(master, longestChase)) return;
    // Must come before the move: it takes the servant from the views that still show its old
    // place, and keeps freeCellNear from counting its own cell as taken.
    vanish(servant);
    servant.map = master.map;
    servant.cell = freeCellNear(servant.realm, *master.map, master.cell);
    // Once it is absent, letMonstersAct passes it over; callUp makes it present again.
    servant.isPresent = isNeeded;
}

void letMonstersAct(Realm& realm) {
    for (Native& native : realm.natives) {
        if (native.kind != Creature::monster || native.isDead() || !native.isPresent) continue;
        if (native.master) keepWithMaster(native);
        // At 100, a rest until 107 is cut to 102. The next rounds leave it at 102, as their own
        // limit is later.
        if (native.foe) native.nextAct = std::min(native.nextAct, realm.now + 2);  // a blow ends its rest
        if (native.nextAct <= realm.now) native.nextAct = realm.now + act(native);
    }
}

// Always money, and in turn a potion, ore or a piece of equipment of about its level.
void dropLoot(Native& monster, const Player* killer) {
    Realm& realm = monster.realm;
    auto leave = [&](const Item& item) { drop(realm, item, *monster.map, monster.cell, killer); };
    leave(makeItem(realm, moneyType, realm.random(5, 20) * monster.level));
    // Each of these is equally likely: a third each, or a half if no equipment fits.
    std::vector<int> types = {realm.lore.itemNamed("hp_small"), realm.lore.itemNamed("iron_ore")};
    std::vector<int> equipment;
    for (const auto& type : realm.lore.equipment.rows()) {
        // There is no lower limit: a monster of level 10 may leave anything up to level 12.
        if (type.Level <= monster.level + 2 && type.PosIndex != horseSlot) equipment.push_back(type.typeId);
    }
    // Without this test an empty list would still be read at index 0, as random raises the upper
    // limit to the lower one.
    if (!equipment.empty())
        types.push_back(equipment[realm.random(0, static_cast<int>(equipment.size()) - 1)]);
    leave(makeItem(realm, types[realm.random(0, static_cast<int>(types.size()) - 1)]));
}

}  // namespace

// Whose deeds the creature's are: a player is his own master, and a monster that nobody called up
// has none.
Player* masterOf(Creature& creature) {
    return creature.kind == Creature::monster ? static_cast<Native&>(creature).master : creature.asPlayer();
}

void callUp(Player& master) {
    Realm& realm = master.realm;
    // Each master has one servant, whose entry is used again even when it is dead or far away.
    auto known = std::ranges::find(realm.natives, &master, &Native::master);
    Native& servant = known != realm.natives.end()
                          ? *known
                          : realm.natives.emplace_back(realm, Creature::monster,
                                                       Realm::firstNativeId + realm.natives.size());
    // Whoever still sees the old one is told that it is gone, so the new one gets announced
    // afresh.
    vanish(servant);
    servant.type = realm.lore.creatures.Get(skeleton);
    servant.name = servant.type->CreatureName;
    servant.level = master.level;
    servant.master = &master;
    servant.map = master.map;
    servant.home = master.cell;
    spawn(servant);
}

void monsterDies(Native& monster, Player* killer) {
    constexpr double bodyStays = 4, comesAgain = 15;
    monster.realm.after(bodyStays, [&monster] {
        // A servant may be called up again before its body goes: dead at 100 and back at 102, it
        // must not vanish at 104.
        if (monster.isDead()) vanish(monster);
    });
    // A servant leaves no loot, brings no experience and doesn't return by itself, but its body
    // goes like any other.
    if (monster.master) return;
    dropLoot(monster, killer);
    if (killer) {
        // Nothing is divided: each member on this map gets the full sum, at level 10 150 points,
        // or 750 for a boss.
        for (Player* player : killer->team ? killer->team->members : std::vector{killer}) {
            if (player->map == monster.map)
                gainExperience(*player, 15 * monster.level * (monster.type->boss ? 5 : 1));
        }
    }
    // Must be later than bodyStays. Otherwise those who saw the corpse would still have it in
    // view, and the living monster wouldn't be announced to them.
    monster.realm.after(comesAgain, [&monster] { spawn(monster); });
}

// The item is called as the plant.
void gather(Player& player, Native& plant) {
    constexpr int reach = 2;
    constexpr double growsAgain = 30;
    Realm& realm = player.realm;
    if (!plant.isPresent) return;
    if (!player.isNear(plant, reach)) return tell(player, "走近些才能采。");
    // The item is given first, so that a full bag leaves the plant standing.
    if (!give(player, makeItem(realm, realm.lore.itemNamed(plant.type->KeyName))))
        return tell(player, "背包已满。");
    vanish(plant);
    realm.after(growsAgain, [&plant] { spawn(plant); });
}

void addMonsterRules(Realm& realm) {
    // The map must be taken by reference: natives keep its address, and maps are compared by
    // address everywhere.
    for (const auto& [id, map] : realm.lore.maps) {
        for (const ZMPAreaInfo& unit : map.objects.units) settle(realm, map, unit);
        for (const ZMPAreaInfo& lair : map.objects.waypoints) settle(realm, map, lair);
    }
    realm.every(0.2, letMonstersAct);
}

}  // namespace sandbox
