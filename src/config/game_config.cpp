/*
 * Holds the settings taken from JSON: numbered texts, the addresses in logger, and zones with
 * their groups of servers. Each read method takes over one part. readZones names its zone by
 * logger.agentid, which readAddresses sets, so the addresses have to be read first. curServer may
 * point into a stored zone and is cleared when a zone is replaced.
 */
#include "config/game_config.h"

#include <algorithm>
#include <cstdlib>

#include "base/deployment.h"

namespace json = engine::json;

namespace {

// Returns a reference to the pointer itself, so that getInstance can fill it and destroyInstance
// can reset it.
gameConfig*& instance() {
    static gameConfig* config = nullptr;
    return config;
}

// A text that doesn't begin with a number gives 0.
int number(const json::Value& object, const char* name) {
    return std::atoi(json::text(object, name).c_str());
}

// One text, or a list of them.
void append(std::vector<std::string>& list, const json::Value& object, const char* name) {
    const json::Value& value = json::member(object, name);
    if (!value.IsArray()) {
        list.push_back(json::text(object, name));
        return;
    }
    // An entry that is no text is kept as an empty one, so the later entries keep their positions.
    for (const json::Value& text : value.GetArray()) list.push_back(text.IsString() ? text.GetString() : "");
}

// "LOW-HIGH"; the last dash divides, so that the lower bound may be negative.
broadData readSpread(const json::Value& row) {
    broadData spread;
    spread.scale = static_cast<int>(json::integer(row, "scale"));
    std::string interval = json::text(row, "interval");
    // "-50-100" is divided at index 3, into -50 and 100. Without a dash both bounds keep the
    // values that broadData starts with.
    size_t dash = interval.rfind('-');
    if (dash != std::string::npos) {
        spread.low = std::atoi(interval.substr(0, dash).c_str());
        spread.high = std::atoi(interval.substr(dash + 1).c_str());
    }
    return spread;
}

ServerItem readServer(const json::Value& value) {
    ServerItem server;
    server.name = json::text(value, "name");
    server.serverleftname = json::text(value, "serverleftname");
    server.ip = json::text(value, "ip");
    server.port = number(value, "port");
    server.id = json::text(value, "id");
    server.oemid = json::text(value, "oemid");
    server.serverid = number(value, "serverid");
    server.landId = number(value, "land_id");
    const json::Value& spreads = json::member(value, "spread_scalelist");
    if (spreads.IsArray()) {
        for (const json::Value& row : spreads.GetArray()) server.spreadList.push_back(readSpread(row));
    }
    return server;
}

}  // namespace

gameConfig* gameConfig::getInstance() {
    // After destroyInstance the next call makes a new object, and pointers from earlier calls are
    // no longer valid.
    if (!instance()) instance() = new gameConfig;
    return instance();
}

void gameConfig::destroyInstance() {
    // Deleting null does nothing, so this may be called twice or before the first getInstance.
    delete std::exchange(instance(), nullptr);
}

std::string gameConfig::getStrInfo(int index) const {
    auto found = m_texts.find(index);
    return found == m_texts.end() ? "" : found->second;
}

std::string gameConfig::getLoginSite() const {
    std::string site = getStrInfo(loginSite);
    // Tests the text and not the entry, since readContacts makes an entry even for an empty text.
    return site.empty() ? base::deployment().loginSiteAddress : site;
}

void gameConfig::addZoneItem(ServerZoneItem zone) {
    std::string name = zone.name;
    // A new name gets a null entry here, so a filled one means that a zone is being replaced. The
    // old zone is destroyed by the assignment below, along with its groups and servers.
    auto& place = m_zones[name];
    // The current server may lie in the zone that goes.
    if (place) curServer = nullptr;
    place = std::make_unique<ServerZoneItem>(std::move(zone));
}

// The pointer stays valid while other zones are added, but not once a zone of the same name is.
const ServerZoneItem* gameConfig::getZoneItem(const std::string& name) const {
    auto found = m_zones.find(name);
    return found == m_zones.end() ? nullptr : found->second.get();
}

int gameConfig::getSubmitPersentByCost(int cost) const {
    if (!curServer) return 0;
    for (const broadData& spread : curServer->spreadList) {
        // The upper bound is excluded: with 0-100 and 100-200, a cost of 100 belongs to the
        // second. Where spreads overlap, the first in the list wins.
        if (spread.low <= cost && cost < spread.high) return spread.scale;
    }
    return 0;
}

void gameConfig::readContacts(const json::Value& config) {
    logger.paymoney = json::text(config, "paymoney");
    logger.changepasswd = json::text(config, "changepasswd");
    logger.downloadurl = json::text(config, "downloadurl");
    logger.findpasswd = json::text(config, "findpasswd");
    // The JSON names partly differ from the constants, such as "wx" for weChat and "baseurl" for
    // loginSite. "downloadurl" is kept both here and in logger.
    const std::pair<int, const char*> texts[] = {
        {qq, "qq"},
        {weChat, "wx"},
        {telephone, "tel"},
        {mainAddress, "mainurl"},
        {agentId, "agentid"},
        {downloadAddress, "downloadurl"},
        {notice, "Notice"},
        {noticeWay, "NoticeWay"},
        {loginSite, "baseurl"},
    };
    for (const auto& [index, name] : texts) setStrInfo(index, json::text(config, name));
}

void gameConfig::readAddresses(const json::Value& config) {
    setStrInfo(landerId, json::text(config, "landerid"));
    setStrInfo(landerName, json::text(config, "landername"));
    // The two lists grow with each call, while the single values are overwritten.
    append(logger.officialurl, config, "officialurl");
    logger.registerUrl = json::text(config, "register");
    append(logger.oemurl, config, "oemurl");
    // The current id is the default, so a configuration without one keeps it for readZones.
    logger.agentid = json::text(config, "agentid", logger.agentid);
}

void gameConfig::readZones(const json::Value& zones) {
    // Without a list the stored zones and curServer stay as they are.
    if (!zones.IsArray()) return;
    // All groups go into this one zone. Reading again under the same agent id replaces it and
    // doesn't double the groups.
    ServerZoneItem zone{logger.agentid, {}};
    for (const json::Value& value : zones.GetArray()) {
        groupItem group{json::text(value, "name"), {}};
        const json::Value& servers = json::member(value, "server");
        if (servers.IsArray()) {
            for (const json::Value& server : servers.GetArray()) group.servers.push_back(readServer(server));
        } else {
            // A single server may stand without a list around it. Anything that is no list adds
            // exactly one entry.
            group.servers.push_back(readServer(servers));
        }
        zone.groups.push_back(std::move(group));
    }
    addZoneItem(std::move(zone));
}
