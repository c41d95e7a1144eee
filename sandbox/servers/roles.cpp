// What a role is born with, how it looks, and how it grows.
#include "base/text.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_word.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// The first level of every skill of the class: ids 1CCxx01.
void teach(Player& player) {
    constexpr int plainAttack = 101;
    // Put in by hand, since 101 doesn't fit the pattern below.
    player.skills.insert(plainAttack);
    for (const auto& skill : player.realm.lore.skills.rows()) {
        // With class 2, skill 1020301 fits: 1020301 / 10000 is 102, and the rest by 100 is 1. Its
        // next level, 1020302, is left out.
        if (skill.ID / 10000 == 100 + player.profession && skill.ID % 100 == 1)
            player.skills.insert(skill.ID);
    }
}

// The weapon waits in the bag, so that the first thing to do is to take it up.
void outfit(Player& player) {
    Realm& realm = player.realm;
    Item clothes = makeItem(realm, realm.lore.itemNamed(player.sex == 1 ? "cloth_male" : "cloth_female"));
    // The place is written into the item before it is copied into the player's items; a later
    // change of this local one wouldn't reach him. It doesn't go through give, which would put it
    // into the bag.
    putAt(clothes, worn, clothesSlot);
    player.items[serialOf(clothes)] = clothes;
    const char* weapons[] = {"bronze_sword", "oak_staff", "peach_sword"};
    const std::pair<const char*, int> goods[] = {
        {weapons[player.profession - 1], 1}, {"hp_small", 20}, {"mp_small", 20}, {"return_scroll", 3}};
    for (auto [name, count] : goods) give(player, makeItem(realm, realm.lore.itemNamed(name), count));
    player.coins = {5000, 100, 300, 50};
}

// The skills lie on the wheel of the main screen, and potions beside it.
void setHotKeys(Player& player) {
    // Skills start at key 2 and potions lie on 11 and 12, which leaves keys 2 to 10, nine in all,
    // for skills.
    constexpr int firstOfWheel = 2, firstPotion = 11, skillMark = 1'000'000'000;
    int key = firstOfWheel;
    for (int skill : player.skills) {
        const auto* row = player.realm.lore.skills.Get(skill);
        // A key holds the skill without its level: 1020301 becomes 1000010203. The plain attack
        // drops out because 101 / 100 is 1, and so do passive skills and those without a row.
        if (skill / 100 > 1 && row && !row->passive) player.hotKeys[key++] = skillMark + skill / 100;
    }
    player.hotKeys[firstPotion] = player.realm.lore.itemNamed("hp_small");
    player.hotKeys[firstPotion + 1] = player.realm.lore.itemNamed("mp_small");
}

// Only adds, so the caller must have set the values back first. The three pairs of attack figures
// flow into a single range: a piece with greatest values 5, 0 and 2 raises mostAttack by 7.
void addEquipment(Player& player, const ConfigTable::EquipData& type) {
    auto& values = player.attributes;
    values[leastAttack] += type.ZAtcMin + type.FAtcMin + type.DAtcMin;
    values[mostAttack] += type.ZActMax + type.FAtcMax + type.DAtcMiax;
    values[leastDefence] += type.WFangMin;
    values[mostDefence] += type.WFangMax;
    values[leastMagicDefence] += type.MFangMin;
    values[mostMagicDefence] += type.MFangMax;
    values[accuracy] += type.Hit;
    values[agility] += type.Miss;
    values[Attribute::maxHp] += type.Life;
    values[Attribute::maxMp] += type.Mafa;
}

// "attribute:how it is shown:value|..."
void addTitle(Player& player, const ConfigTable::TitleData& title) {
    for (const std::string& part : base::split(title.Attr, "|")) {
        int attribute = 0, value = 0;
        // The starred number is read but not counted, so a whole part gives 2. "5:1:20|7:0:3" adds
        // 20 to attribute 5 and 3 to attribute 7. A broken part is passed over, and the others
        // still count.
        const bool isWhole = std::sscanf(part.c_str(), "%d:%*d:%d", &attribute, &value) == 2;
        // The bounds keep a wrong id in the table from writing outside the array.
        if (isWhole && attribute > 0 && attribute < attributeCount) player.attributes[attribute] += value;
    }
}

// Who sees him, himself, and his team wherever it is.
void tellLevel(Player& player) {
    std::vector<Player*> hearers = view(player);
    for (Player* mate : player.team ? player.team->members : std::vector<Player*>()) {
        // A mate who is also in view is already among the hearers, and shouldn't be told twice.
        if (!std::ranges::count(hearers, mate)) hearers.push_back(mate);
    }
    sendToEach(hearers, ID_COMMAND_WORD_ChangeRoleLevel, [&](auto& change) {
        change.set_dw_roleid(player.id);
        change.set_n_level(player.level);
    });
}

int64_t experienceToFill(const Player& player) {
    // Class and level make up the key: class 2 at level 35 is row 200035. Without such a row the
    // answer is 0, by which gainExperience knows that the levels have ended.
    const auto* row = player.realm.lore.experience.Get(player.profession * 100000 + player.level);
    return row ? std::atoll(row->MaxExp.c_str()) : 0;
}

}  // namespace

Player& createRole(Realm& realm, const std::string& name, int profession, int sex) {
    // The id comes from the size of the list before this role joins it: the first gets
    // firstPlayerId, the next one more. Taking a player out of the list would therefore give an id
    // twice; rank shows that deleted ones are only marked.
    Player& player = realm.players.emplace_back(realm, realm.firstPlayerId + realm.players.size());
    player.name = name;
    // Profession and sex must stand before teach, outfit and reckonAttributes, which choose skills
    // and goods by them or count the clothes.
    player.profession = std::clamp<int>(profession, Player::warrior, Player::taoist);
    player.sex = sex == 1;
    player.hair = player.sex == 1 ? 1 : 2;
    player.map = &realm.lore.maps.begin()->second;
    player.cell = freeCellNear(realm, *player.map, startOf(*player.map));
    teach(player);
    outfit(player);
    // Comes after teach, as it lays out the skills learnt there.
    setHotKeys(player);
    reckonAttributes(player);
    // The upper bounds are known only once the attributes are reckoned. Written directly rather
    // than by setVital, so no message goes out for it.
    player.attributes[Attribute::hp] = player.attributes[Attribute::maxHp];
    player.attributes[Attribute::mp] = player.attributes[Attribute::maxMp];
    return player;
}

// Looks.

int displayPositionOf(int wornSlot) {
    return wornSlot == clothesSlot ? 0 : wornSlot == weaponSlot ? 2 : -1;
}

// The face is always filled in; clothes may be null, and then the items are left out.
void describeLooks(const Player& player, st_RoleAvatarAtt* face, st_AvatarEquip* clothes) {
    face->set_dw_sex(player.sex);
    face->set_dw_class(player.profession);
    face->set_dw_hairmdlid(player.hair);
    for (const auto& [serial, item] : player.items) {
        const int position = displayPositionOf(slotOf(item));
        // The slot alone doesn't tell that a piece is worn, since other containers number their
        // slots too.
        if (!clothes || containerOf(item) != worn || position < 0) continue;
        st_EquipDisplay* piece = clothes->add_s_avatarequip();
        piece->set_dw_dataid(typeOf(item));
        piece->set_by_displaypos(position);
    }
}

std::string guildNameOf(const Player& player) {
    return player.guild ? player.guild->name : "";
}

// Attributes.

void reckonAttributes(Player& player) {
    // Builds all from the ground up: first what the level gives, then worn equipment, then the
    // title, and last the caps on life and magic. Callers change the player first and then call
    // this; there is no way to add or take off a single piece.
    auto& values = player.attributes;
    // A copy, to find out at the end what has changed.
    const auto before = values;
    // At level 10 that makes 380 life and, below, 190 magic, before equipment.
    values[Attribute::maxHp] = 180 + 20 * player.level;
    values[Attribute::maxMp] = 90 + 10 * player.level;
    values[leastAttack] = 4 + player.level;
    values[mostAttack] = 8 + 2 * player.level;
    values[leastDefence] = player.level / 2;
    values[mostDefence] = player.level;
    // Equipment adds to these further down. Were they not set back, each call would count the same
    // pieces again.
    values[leastMagicDefence] = values[mostMagicDefence] = values[accuracy] = values[agility] = 0;
    values[Attribute::luck] = 0;
    // Multiplied before it is divided, as these are whole numbers: 100 steps a minute give 16666,
    // while 100 / 60 first would leave only 10000. Riding gives 25000.
    values[Attribute::groundSpeed] = stepsPerMinute * 10000 / 60;
    values[Attribute::rideSpeed] = ridingStepsPerMinute * 10000 / 60;
    values[Attribute::attackSpeed] = 1000;
    values[Attribute::weightLimit] = 5000;
    values[Attribute::equipmentWeightLimit] = values[Attribute::wristPower] = 100;
    for (const auto& [serial, item] : player.items) {
        const auto* type = player.realm.lore.equipment.Get(typeOf(item));
        if (!type || containerOf(item) != worn) continue;
        addEquipment(player, *type);
        // Luck belongs to the single piece, not to its type, so addEquipment can't know it.
        values[Attribute::luck] += item.byluck();
    }
    if (const auto* title = player.realm.lore.titles.Get(player.wornTitle)) addTitle(player, *title);
    // Only lowers: taking off a piece may cut life down to the new bound, but putting it on again
    // doesn't bring the life back.
    values[Attribute::hp] = std::min(values[Attribute::hp], values[Attribute::maxHp]);
    values[Attribute::mp] = std::min(values[Attribute::mp], values[Attribute::maxMp]);
    // Makes a call without effect silent, such as takeTitleOff when no title is worn.
    if (values == before) return;

    SIS_WORD_MutipleRoleAttChange own;
    for (int id = 0; id < attributeCount; ++id) {
        if (values[id] == before[id]) continue;
        st_RoleAttValue* change = own.add_s_attvalue();
        change->set_e_type(id);
        change->set_n_value(values[id]);
    }
    player.send(ID_COMMAND_WORD_MutipleRoleAttChange, own);
    sendToEach(onlookers(player), ID_COMMAND_WORD_MutipleRemoteAttChange, [&](auto& changes) {
        changes.set_dw_roleid(player.id);
        *changes.mutable_s_value() = own.s_attvalue();
    });
    player.realm.shapeChanged(player);
}

void setVital(Creature& creature, Attribute::Id which, int64_t value) {
    const int64_t most = creature.attributes[which == Attribute::hp ? Attribute::maxHp : Attribute::maxMp];
    // Callers may hand in more than the bound; gainExperience fills up with INT64_MAX.
    value = std::clamp<int64_t>(value, 0, most);
    // The exchange answers the old value, so nobody hears of a change that is none, such as
    // healing at full life.
    if (std::exchange(creature.attributes[which], value) == value) return;
    sendToEach(onlookers(creature), ID_COMMAND_WORD_SingleRemoteAttChange, [&](auto& change) {
        change.set_dw_roleid(creature.id);
        change.set_e_type(which);
        change.set_n_value(value);
    });
    Player* player = creature.asPlayer();
    // Other creatures have nobody to tell but their onlookers.
    if (!player) return;
    player->send(ID_COMMAND_WORD_SingleRoleAttChange, [&](auto& change) {
        change.set_e_type(which);
        change.set_n_value(value);
    });
    player->realm.shapeChanged(*player);
}

// The last level is the last one that the table has a row for.
void gainExperience(Player& player, int64_t amount) {
    const int levelBefore = player.level;
    player.experience += amount;
    // One gain can bring several levels, and each asks for its own amount: with 100 and then 150
    // needed, 300 from nothing lead two levels up and leave 50.
    for (int64_t needed; (needed = experienceToFill(player)) > 0 && player.experience >= needed;) {
        ++player.level;
        // No row for the next level: the step is taken back, and experience stops one short of
        // full, which also ends the loop.
        if (experienceToFill(player) == 0) {
            --player.level;
            player.experience = needed - 1;
        } else {
            player.experience -= needed;
        }
    }
    if (player.level != levelBefore) tellLevel(player);
    player.send(ID_COMMAND_WORD_ChangeRoleExp, [&](auto& change) {
        change.set_n_exp(player.experience);
        change.set_n_change(amount);
    });
    if (player.level == levelBefore) return;
    // Raises the bounds for the new level, so it must come before life and magic are filled up to
    // them.
    reckonAttributes(player);
    if (player.isDead()) return;  // only a revival gives life back
    for (auto vital : {Attribute::hp, Attribute::mp}) setVital(player, vital, INT64_MAX);
}

void setState(Player& player, Player::State state, bool on) {
    // The states are bits in one number; the others stay as they are. The message carries only the
    // bit that changed.
    player.states = on ? player.states | state : player.states & ~state;
    auto fill = [&](auto& change) {
        change.set_dw_roleid(player.id);
        change.set_n64_state(state);
    };
    if (on) {
        sendToEach(view(player), ID_COMMAND_Role_SetState, fill);
    } else {
        sendToEach(view(player), ID_COMMAND_Role_UnsetState, fill);
    }
}

int powerOf(const Player& player) {
    const auto& values = player.attributes;
    // At level 10 with nothing on: 380 + 10 * (28 + 10) = 760.
    return static_cast<int>(values[Attribute::maxHp] + 10 * (values[mostAttack] + values[mostDefence]));
}

}  // namespace sandbox
