// All that the sandbox's servers keep while they run, their clock, and who answers which command.
#pragma once

#include <ctime>
#include <deque>
#include <functional>
#include <list>
#include <random>

#include "base/signal.h"
#include "sandbox/servers/creature.h"
#include "sandbox/servers/login_site.h"

namespace sandbox {

struct Account {
    uint32_t id = 0;
    std::string digest;  // of the password
    std::vector<Player*> roles;
};

// A connection, and how far it has come.
struct Client : Connection {
    Client(Realm& realm, int socket) : Connection(socket), realm(realm) {}

    // Messages are on their way for as long as the realm says.
    void deliver(int command, const std::string& info) override;
    void travel();
    std::optional<Envelope> hear();

    Realm& realm;
    std::string device;  // its identifier, once the login has told it
    Account* account = nullptr;
    Player* player = nullptr;

private:
    using Messages = std::deque<std::pair<double, Envelope>>;  // with the time of their arrival
    Messages m_coming, m_going;
};

// Something on the ground. For a while it is kept for its owner and his team.
struct Loot {
    Item item;
    const Map* map = nullptr;
    ZVMapPoint cell;
    const Player* owner = nullptr;  // null: everybody's
    double keptUntil = 0;
};

// Something on the market.
struct Lot {
    Item item;
    Player* seller = nullptr;
    st_jimai_item_price price;
};

// What a client asks for after it has entered, by number.
enum class Topic {
    role = 0,
    dayCounts = 1,
    belongings = 2,
    friends = 4,
    hotKeys = 5,
    variables = 6,
    skills = 7,
    guild = 9,
    activities = 13,
    timings = 16
};

struct Realm {
    explicit Realm(const std::string& dataFolder) : lore(dataFolder) {}

    // Rules. One is a function of who asks, a Client or a Player in the world, and of the message if it needs
    // it.
    template <class Command, class Asker>
    void on(Command command, void (*rule)(Asker&, const typename Command::Sent&)) {
        add<Asker>(command, [rule](Asker& asker, const std::string& info) {
            rule(asker, read<typename Command::Sent>(info));
        });
    }
    template <class Command, class Asker>
    void on(Command command, void (*rule)(Asker&)) {
        add<Asker>(command, [rule](Asker& asker, const std::string&) { rule(asker); });
    }
    void handle(Client& client, const Envelope& message);
    void handle(Player& player, const Envelope& message);

    // Time, in seconds.
    void advance(double seconds);
    void after(double seconds, std::function<void()> function) {
        m_timers.emplace(now + seconds, std::move(function));
    }
    void every(double seconds, void (*function)(Realm&));

    // Finding. Null for whom there isn't.
    Creature* find(int64_t id);
    Player* findPlayer(int64_t id);
    Player* findPlayer(const std::string& name);
    int random(int least, int most) {
        return std::uniform_int_distribution(least, std::max(least, most))(m_dice);
    }
    int64_t newSerial() { return ++m_serial; }

    const Lore lore;
    double now = 0;
    double lag = 0;  // of the line to the clients, each way
    unsigned short port = 0;
    std::string accountsFile;  // where accounts are kept from one run to the next; may be empty
    LoginSite site;

    std::map<Topic, void (*)(Player&)> topics;
    c_signal<Player&> loaded, left, shapeChanged;  // the last: level, life or magic

    std::map<std::string, Account> accounts;  // by name
    std::list<Client> clients;
    std::deque<Player> players;
    std::deque<Native> natives;
    std::list<std::unique_ptr<Link>> minds;  // of the players that the sandbox plays
    std::map<int64_t, Loot> loot;            // by serial, as are the lots
    std::map<int64_t, Lot> lots;
    std::deque<Item> secondHand;
    std::deque<Team> teams;
    std::deque<Guild> guilds;
    uint32_t lastMailId = 3'000'000'000;

    // As long as those of a server with many players: ids fill 32 bits, serials 64. The roles of the next
    // world have others, as the client keeps a role's settings under its id.
    const int64_t firstPlayerId = 3'000'000'001 + std::time(nullptr) % 99'000'000 * 10;
    static constexpr int64_t firstNativeId = 4'000'000'001;

private:
    template <class Asker>
    using Rules = std::map<int, std::function<void(Asker&, const std::string&)>>;

    template <class Asker, class Rule>
    void add(int command, Rule rule) {
        std::get<Rules<Asker>>(m_rules)[command] = rule;
    }

    std::tuple<Rules<Client>, Rules<Player>> m_rules;
    std::multimap<double, std::function<void()>> m_timers;
    std::mt19937 m_dice;  // the same throws in every run
    int64_t m_serial = 7'000'000'000'000'000'000;
};

// Telling several.

template <class Players, class Command, class... Content>
void sendToEach(const Players& players, Command command, const Content&... content) {
    for (Player* player : players) player->send(command, content...);
}
std::vector<Player*> everybody(Realm& realm);        // who is in the world
std::vector<Player*> onlookers(Creature& creature);  // who sees it
std::vector<Player*> view(Creature& creature);       // those, and itself
std::vector<Player*> membersOf(const Guild& guild);

// Places on the wire: x, 0, y.
using Floats = google::protobuf::RepeatedField<float>;
void setPoint(Floats* point, const engine::Vec2& place);
void setPlace(Floats* point, const Creature& creature);
void setFacing(Floats* point, const Creature& creature);
ZVMapPoint cellOf(const Map& map, const Floats& point);

// A few words, which the scripts show over all windows.
void tell(Player& player, const std::string& text);

// The remark says whether the window opens or closes; its function `main` gets the argument.
void callWindow(Player& player, const std::string& window, const char* remark,
                const std::string& argument = "");

// An answer counts only for a question that was put, and only once.
inline void noteQuestion(Player& asked, int command, int64_t asker) {
    asked.questions.emplace(command, asker);
}
inline bool takeQuestion(Player& asked, int command, int64_t asker) {
    return asked.questions.erase({command, asker}) > 0;
}

}  // namespace sandbox
