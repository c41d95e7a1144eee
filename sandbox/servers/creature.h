// Who lives in the sandbox's world, and what players own. Creatures stay for as long as the servers run, also
// when they are dead, away or deleted, so pointers to them never dangle.
#pragma once

#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/attribute_id.h"
#include "proto/CommonStruct.pb.h"
#include "sandbox/servers/connection.h"
#include "sandbox/servers/lore.h"

namespace sandbox {

struct Realm;
struct Player;
struct Team;
struct Guild;

// The attributes that only the servers reckon with.
enum ServerAttribute {
    leastDefence = 12,
    mostDefence = 13,
    leastMagicDefence = 14,
    mostMagicDefence = 15,
    accuracy = 16,
    agility = 17,
    leastAttack = 33,
    mostAttack = 34,
    attributeCount = 125
};

struct Creature {
    enum Kind { player, monster, gatherable, npc };  // as on the wire

    Creature(Realm& realm, Kind kind, int64_t id) : realm(realm), kind(kind), id(id) {}
    virtual ~Creature() = default;

    bool isDead() const { return attributes[Attribute::hp] <= 0; }
    bool isNear(const Creature& other, int cells) const {
        return map == other.map && cell.isDistance(other.cell, cells);
    }
    Player* asPlayer();  // or null

    Realm& realm;
    const Kind kind;
    const int64_t id;
    std::string name;
    int level = 1;
    std::array<int64_t, attributeCount> attributes{};
    std::map<int, double> buffs;  // until when, on the realm's clock
    static constexpr int buffSeconds = 30;
    Player* poisoner = nullptr;  // the last one

    bool isPresent = false;  // on its map, for others to see
    const Map* map = nullptr;
    ZVMapPoint cell;
    engine::Vec2 facing{0, -1};
};

// A monster, a person to talk to or a thing to gather.
struct Native : Creature {
    using Creature::Creature;

    const ConfigTable::CreatureInfo* type = nullptr;
    ZVMapPoint home;
    Player* master = nullptr;  // who has called it up
    Creature* foe = nullptr;
    double nextAct = 0;
};

// Equipment, or any other item in its `item_info`.
using Item = st_db_Equip_info;

inline int64_t serialOf(const Item& item) {
    return item.item_info().n64_serial();
}
inline int typeOf(const Item& item) {
    return item.item_info().dw_data_id();
}
inline int countOf(const Item& item) {
    return item.item_info().dw_num();
}
inline int containerOf(const Item& item) {
    return item.item_info().econtype();
}
inline int slotOf(const Item& item) {
    return item.item_info().n16index();
}

enum Container { bag = 1, storage = 4, worn = 5, market = 13, stable = 14, secondSet = 16 };
constexpr int moneyType = 1;                                     // of money on the ground
constexpr int weaponSlot = 0, clothesSlot = 2, horseSlot = 13;   // among what is worn
enum class Coin { silver, yuanbao, boundSilver, boundYuanbao };  // numbered as the mall's prices

struct Mail {
    uint32_t id = 0;
    int64_t senderId = -1;
    std::string title, text;
    int64_t silver = 0, yuanbao = 0;
    std::vector<Item> items;
    bool isRead = false;
    uint32_t sentAt = 0;  // a tagDWORDTime
};

// One side of a trade between two.
struct Trade {
    struct Offer {
        int64_t serial = 0;  // 0: a free slot
        int count = 0;
    };
    Player* partner = nullptr;
    std::array<Offer, 10> offers;
    int64_t silver = 0, yuanbao = 0;
    bool isLocked = false, isConfirmed = false;
};

struct Stall {
    struct Offer {
        int64_t serial = 0, price = 0;  // of one piece
    };
    std::string title;
    std::map<int, Offer> offers;  // by slot
};

struct Player : Creature {
    enum Class { warrior = 1, mage, taoist };
    enum State : int64_t { trading = 512, keepingStall = 1024, riding = 0x2000 };

    Player(Realm& realm, int64_t id) : Creature(realm, player, id) {}

    // Nothing is sent to who is away.
    template <class Command, class... Content>
    void send(Command command, const Content&... content) {
        if (link) link->send(command, content...);
    }
    int64_t& purse(Coin coin) { return coins[static_cast<int>(coin)]; }

    // Presence.
    Link* link = nullptr;
    bool isLoaded = false;     // the client has its windows, and is told who is around
    int arrivals = 0;          // counts its ways into the world
    std::string expectedFrom;  // the device on which its account has chosen it
    double expectedUntil = 0;  // on the realm's clock
    std::set<Creature*> seen;
    std::set<int64_t> seenLoot;

    // The role.
    int profession = warrior, sex = 1, hair = 1;
    bool isDeleted = false;
    int64_t experience = 0;
    int64_t states = 0;
    int battleMode = 0;
    double stepEnds = 0;            // on the realm's clock
    std::set<int> skills;           // full ids
    std::map<int, double> readyAt;  // when a skill that was cast can be cast again, on the realm's clock
    std::pair<Creature*, const char*> explainedPeace;  // the last target, and why it can't be hurt
    std::map<int, int64_t> hotKeys;
    std::set<int> titles;
    int wornTitle = 0;
    bool hidesTitle = false;

    // Belongings.
    std::map<int64_t, Item> items;  // by serial
    std::array<int64_t, 4> coins{};
    int bagSize = 40, storageSize = 48;
    int tidiedContainer = bag;
    std::map<int, double> usableAt;  // by the type of an item, or less its group, on the realm's clock
    std::vector<Mail> mails;
    Trade trade;
    Stall stall;

    // Company.
    Team* team = nullptr;
    Guild* guild = nullptr;
    std::set<Player*> friends, shunned, enemies;
    std::set<std::pair<int, int64_t>> questions;  // that others have put: the command that asked, and who
};

inline Player* Creature::asPlayer() {
    return kind == player ? static_cast<Player*>(this) : nullptr;
}

struct Team {
    int id = 0;
    Player* leader = nullptr;
    std::vector<Player*> members;
};

struct Guild {
    enum Position { member, leader, deputy, elite };

    Player* getLeader() const;

    int id = 0;
    std::string name, tenet, board;
    int level = 1, leastLevel = 1;
    bool takesEverybody = false;
    std::map<Player*, int> members;  // with their positions; none when it is dissolved
    std::map<int, std::string> positions{
        {member, "帮会成员"}, {leader, "会长"}, {deputy, "副会长"}, {elite, "精英"}};
    std::set<Player*> applicants;
    std::set<Guild*> allies, foes;
};

}  // namespace sandbox
