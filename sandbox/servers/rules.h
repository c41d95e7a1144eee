// The rules of the sandbox's world, a source for each subject, and what they ask of each other.
#pragma once

#include <optional>

#include "sandbox/servers/realm.h"

namespace sandbox {

// login.cpp: accounts and their roles.
void addLoginRules(Realm& realm);
Account& addAccount(Realm& realm, const std::string& name, const std::string& digest);

// roles.cpp: what a role is born with, and how it looks and grows.
Player& createRole(Realm& realm, const std::string& name, int profession, int sex);
void describeLooks(const Player& player, st_RoleAvatarAtt* face, st_AvatarEquip* clothes);
int displayPositionOf(int wornSlot);    // -1 for what isn't seen
void reckonAttributes(Player& player);  // from level, equipment and title; tells the player
void setVital(Creature& creature, Attribute::Id which, int64_t value);  // life or magic, within its bounds
void gainExperience(Player& player, int64_t amount);
void setState(Player& player, Player::State state, bool on);
int powerOf(const Player& player);
std::string guildNameOf(const Player& player);

// entry.cpp: coming into the world and leaving it.
void addEntryRules(Realm& realm);
void expect(Player& player, const std::string& device);  // its account has chosen it there
void throwOut(Player& player);
void loseLink(Player& player);

// places.cpp: who sees whom, steps, and the ways between maps.
void addPlaceRules(Realm& realm);
constexpr int stepsPerMinute = 100, ridingStepsPerMinute = 150;
ZVMapPoint startOf(const Map& map);  // near the middle, where nothing hides whoever stands there
ZVMapPoint directionTo(const ZVMapPoint& from, const ZVMapPoint& to);  // -1 to 1 on each axis
ZVMapPoint freeCellNear(Realm& realm, const Map& map, const ZVMapPoint& cell);
void step(Creature& creature, const ZVMapPoint& to, bool runs);
void stepTowards(Creature& creature, const ZVMapPoint& goal, bool runs = false);  // a run takes two cells
void carry(Player& player, const Map& map, const ZVMapPoint& cell);
void sendPlace(Player& player);
void updateView(Player& player);
void vanish(Creature& creature);

// fights.cpp, monsters.cpp
void addFightRules(Realm& realm);
void showCast(Creature& caster, Creature* target, int skillId, const ZVMapPoint& at);
void strike(Creature& attacker, Creature& target, int skillId);
void heal(Creature& healer, Creature& target, int64_t amount);
int waitFor(const Player& player, int skillId);  // milliseconds until it can be cast again
void addMonsterRules(Realm& realm);
void monsterDies(Native& monster, Player* killer);
void gather(Player& player, Native& plant);
void callUp(Player& master);           // a skeleton, or his old one anew
Player* masterOf(Creature& creature);  // a player is his own; null for a wild one

// belongings.cpp: every change of items and money, told to the player.
Item makeItem(Realm& realm, int typeId, int count = 1);
bool isEquipment(const Realm& realm, const Item& item);
Item* findItem(Player& player, int64_t serial, std::optional<int> container = {});
Item* itemAt(Player& player, int container, int slot);
int sizeOf(const Player& player, int container);
int freeSlots(Player& player, int container = bag);
std::optional<int> freeSlot(Player& player, int container = bag);
void putAt(Item& item, int container, int slot);
bool give(Player& player, Item item);                              // false when the bag has no room
Item takeAway(Player& player, Item& item, int count = INT32_MAX);  // answers what was taken
void earn(Player& player, Coin coin, int64_t amount);
bool pay(Player& player, Coin coin, int64_t amount);  // false when there isn't enough
void sendBelongings(Player& player);

// For the messages that show a creature.
template <class Message>
void describeBuffs(const Creature& creature, Message* message) {
    for (auto [id, end] : creature.buffs) {
        st_BuffMsgInfo* buff = message->add_s_buff();
        buff->set_dw_bufftypeid(id);
        buff->set_n_persisttimeleft(static_cast<int>(end - creature.realm.now));
        buff->set_n_maxpersisttime(Creature::buffSeconds);
    }
    message->set_n_buffnum(message->s_buff_size());
}

// For the messages that have a list of items and a list of equipment.
template <class Message>
void addItemTo(Message& message, const Realm& realm, const Item& item) {
    if (isEquipment(realm, item)) {
        *message.add_s_equipdata() = item;
    } else {
        *message.add_s_itemdata() = item.item_info();
    }
}
// And for those that have one of either.
template <class Message>
void setItemOf(Message& message, const Realm& realm, const Item& item) {
    if (isEquipment(realm, item)) {
        *message.mutable_s_equipdata() = item;
    } else {
        *message.mutable_s_itemdata() = item.item_info();
    }
}

// bag.cpp, equipment.cpp, loot.cpp
void addBagRules(Realm& realm);
void addEquipmentRules(Realm& realm);
void dismount(Player& player);
bool suitsClass(const Player& player, const Item& item);
bool isWornAt(const Realm& realm, const Item& item, int position);
// An item has moved from one container to another, and the one that lay there the other way. What is taken
// off counts as the other one, with no moved one; it goes from the first container to the second.
void tellMove(Player& player, int from, int to, const Item* moved, int movedSlot, const Item* other,
              int otherSlot, int error = 0);
void addLootRules(Realm& realm);
void drop(Realm& realm, const Item& item, const Map& map, const ZVMapPoint& near,
          const Player* owner = nullptr);
void showLoot(Player& player);

// Trade: shops.cpp, market.cpp, exchange.cpp, stalls.cpp.
void addShopRules(Realm& realm);
void addMarketRules(Realm& realm);
void offerOnMarket(Player& seller, Item item, st_jimai_item_price price);
void addExchangeRules(Realm& realm);
void addStallRules(Realm& realm);

// People: talk.cpp, chat.cpp, teams.cpp, friends.cpp, mail.cpp, renown.cpp, guilds.cpp.
void addTalkRules(Realm& realm);
const Native* npcNear(Player& player, int64_t id);  // null when the player can't talk to it from there
void addChatRules(Realm& realm);
void addTeamRules(Realm& realm);
void addFriendRules(Realm& realm);
void addEnemy(Player& victim, Player& killer);
void addMailRules(Realm& realm);
void post(Player& receiver, Mail mail);
void addRenownRules(Realm& realm);
void addGuildRules(Realm& realm);
void addGuildRelationRules(Realm& realm);
Guild& foundGuild(Player& leader, const std::string& name);
Guild* findGuild(Realm& realm, int id);
Guild* findGuild(Realm& realm, const std::string& name);
void sendRelations(Player& member);

// townsfolk.cpp: the players that the sandbox plays itself.
void addCompanion(Realm& realm);
void addCrowd(Realm& realm, int count);

}  // namespace sandbox
