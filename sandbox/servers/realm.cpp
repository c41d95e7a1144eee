/*
 * Carries messages between the clients and the rules, and runs the clock that both depend on. A
 * client's messages wait in two queues, one each way, until the realm's lag is over; handle then
 * looks for the rule of a command among those for clients, then among those for players. Timers
 * share the same clock, and advance moves it from one to the next. The other functions find
 * creatures and players, gather those who should hear of something, and turn cells into points on
 * the wire and back.
 */
#include "sandbox/servers/realm.h"

#include "proto/Game_Other.pb.h"

namespace sandbox {

void Client::deliver(int command, const std::string& info) {
    m_going.emplace_back(realm.now + realm.lag, Envelope{command, info});
}

void Client::travel() {
    // Only the front is looked at, so messages keep their order even if the lag gets shorter
    // meanwhile.
    for (; !m_going.empty() && m_going.front().first <= realm.now; m_going.pop_front())
        Connection::deliver(m_going.front().second.command, m_going.front().second.info);
    exchange();
    while (auto message = take()) m_coming.emplace_back(realm.now + realm.lag, std::move(*message));
}

std::optional<Envelope> Client::hear() {
    if (m_coming.empty() || m_coming.front().first > realm.now) return {};
    Envelope message = std::move(m_coming.front().second);
    m_coming.pop_front();
    return message;
}

void Realm::handle(Client& client, const Envelope& message) {
    const auto& rules = std::get<Rules<Client>>(m_rules);
    // A command with a rule for clients never reaches the players' rules. One without any rule, or
    // a player's command before there is a player, is dropped silently.
    if (auto rule = rules.find(message.command); rule != rules.end())
        return rule->second(client, message.info);
    if (client.player) handle(*client.player, message);
}

void Realm::handle(Player& player, const Envelope& message) {
    const auto& rules = std::get<Rules<Player>>(m_rules);
    if (auto rule = rules.find(message.command); rule != rules.end()) rule->second(player, message.info);
}

void Realm::advance(double seconds) {
    const double end = now + seconds;
    while (!m_timers.empty() && m_timers.begin()->first <= end) {
        // Taken out before it runs, as it may set new timers. Those due before the end still run
        // in this call: from 10, advance(1) runs a timer of every 0.25 seconds four times.
        auto timer = m_timers.extract(m_timers.begin());
        // The clock shows the timer's own time, so that what it sets counts from there and
        // repeated timers don't drift.
        now = timer.key();
        timer.mapped()();
    }
    now = end;
}

void Realm::every(double seconds, void (*function)(Realm&)) {
    // The first run comes after one interval. The interval must be above 0, or advance would never
    // end.
    after(seconds, [=, this] {
        function(*this);
        every(seconds, function);
    });
}

Creature* Realm::find(int64_t id) {
    // An id below the first wraps round to a huge index, and so is looked for among the players.
    const size_t index = static_cast<size_t>(id) - firstNativeId;
    return index < natives.size() ? static_cast<Creature*>(&natives[index]) : findPlayer(id);
}

Player* Realm::findPlayer(int64_t id) {
    const size_t index = static_cast<size_t>(id) - firstPlayerId;
    // Deleted players keep their place in the deque, as the ids of those after them depend on it.
    return index < players.size() && !players[index].isDeleted ? &players[index] : nullptr;
}

Player* Realm::findPlayer(const std::string& name) {
    for (Player& player : players) {
        if (player.name == name && !player.isDeleted) return &player;
    }
    return nullptr;
}

std::vector<Player*> everybody(Realm& realm) {
    std::vector<Player*> present;
    for (Player& player : realm.players) {
        if (player.isPresent) present.push_back(&player);
    }
    return present;
}

std::vector<Player*> onlookers(Creature& creature) {
    std::vector<Player*> found;
    for (Player& player : creature.realm.players) {
        if (player.seen.contains(&creature)) found.push_back(&player);
    }
    return found;
}

std::vector<Player*> view(Creature& creature) {
    std::vector<Player*> found = onlookers(creature);
    if (Player* itself = creature.asPlayer()) found.push_back(itself);
    return found;
}

std::vector<Player*> membersOf(const Guild& guild) {
    std::vector<Player*> members;
    for (const auto& [member, position] : guild.members) members.push_back(member);
    return members;
}

Player* Guild::getLeader() const {
    for (const auto& [player, position] : members) {
        if (position == leader) return player;
    }
    return nullptr;
}

void setPoint(Floats* point, const engine::Vec2& place) {
    point->Clear();
    for (float number : {place.x, 0.f, place.y}) point->Add(number);
}

void setPlace(Floats* point, const Creature& creature) {
    setPoint(point, creature.map->centreOf(creature.cell));
}

void setFacing(Floats* point, const Creature& creature) {
    setPoint(point, creature.facing);
}

ZVMapPoint cellOf(const Map& map, const Floats& point) {
    // The first and third numbers count; a point with fewer than three gives a default cell.
    return point.size() < 3 ? ZVMapPoint() : map.cellAt(point[0], point[2]);
}

void tell(Player& player, const std::string& text) {
    constexpr int forScripts = 4;
    player.send(ID_COMMAND_Other_error_string, [&](auto& notice) {
        notice.set_str_info(text);
        notice.set_show_pos(forScripts);
    });
}

void callWindow(Player& player, const std::string& window, const char* remark, const std::string& argument) {
    player.send(ID_COMMAND_Other_C_LuaMessage, [&](auto& call) {
        call.set_str_filename(window);
        call.set_str_funname(window + ".main");
        call.set_str_remark(remark);
        call.set_str_parameter(argument);
    });
}

}  // namespace sandbox
