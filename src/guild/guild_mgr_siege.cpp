// The guild: who holds the cities, who besieges them, and the colours of names during a siege.
#include <cmath>

#include "base/lookup.h"
#include "config/tables.h"
#include "guild/guild_helpers.h"
#include "map/map_file.h"
#include "map/map_manager.h"
#include "map/zv_tmx_tiled_map_fast.h"

using namespace guild;

namespace {

// The colours are chosen by what the player is to the city, and by what the other one is.
enum Side { guildless, onlooker, attacker, defender };
// The order of the values is part of the data: a Side picks the row and a Kind the column of
// m_siegeColours, and SetSBKFightColour takes both as plain numbers. Moving a value shifts the
// colours.
enum Kind { ofOwnGuild, ofNoGuild, ofOtherGuild, ofAttackers, ofHolder };

// The order of the tests matters. A city without a holder has holderId 0, so the guildless are
// sorted out before the holder is compared. The holder comes before the sign-ups, because
// readHolder enters it in signedUp too and it would otherwise count as an attacker.
Side sideOf(uint32_t guildId, const guildSBKAttackData& city) {
    if (guildId == 0) return guildless;
    if (guildId == city.holderId) return defender;
    return city.signedUp.contains(guildId) ? attacker : onlooker;
}

Kind kindOf(uint32_t guildId, uint32_t ownGuildId, const guildSBKAttackData& city) {
    // Must follow the order of Side, which is the index: an onlooker, 1, gives ofOtherGuild. The
    // test for 0 below keeps two players without a guild from passing as guild mates.
    constexpr Kind kinds[] = {ofNoGuild, ofOtherGuild, ofAttackers, ofHolder};  // by side
    return guildId != 0 && guildId == ownGuildId ? ofOwnGuild : kinds[sideOf(guildId, city)];
}

void readHolder(const st_city_guild& entry, guildSBKAttackData& city) {
    city.holderId = entry.guild_id();
    // Optional fields that the entry lacks keep their earlier values, while the holder's id is
    // replaced each time.
    if (entry.has_guild_name())
        city.signedUp[city.holderId] = city.holderName = base::plainName(entry.guild_name());
    if (entry.has_leader_name()) city.leaderName = base::plainName(entry.leader_name());
    if (entry.has_occp_time()) city.occupationTime = entry.occp_time();
}

// Answers whether the city's siege has just ended. Who won it is told by a message of its own.
bool readCity(const st_city_guild& entry, guildSBKAttackData& city) {
    // Compares with the state of the last message, so it has to come before inWar is overwritten.
    // A city seen for the first time starts with inWar false and can't have ended.
    const bool hasEnded = city.inWar && !entry.in_war();
    // When the siege has just ended, the old holder stays until endSiege sets the new one.
    if (!hasEnded) readHolder(entry, city);
    city.inWar = entry.in_war();
    city.mapId = entry.map_id();
    city.tempHolderId = entry.temp_guild_id();
    if (entry.has_temp_guild_name()) city.tempHolderName = base::plainName(entry.temp_guild_name());
    // This adds and renames, but removes nothing. Names leave signedUp in onCityGuildSignCancel,
    // for the player's guild, and in endSiege.
    for (const st_city_guild_info& guild : entry.join_list()) {
        city.signedUp[guild.guild_id()] = base::plainName(guild.guild_name());
    }
    return hasEnded;
}

}  // namespace

// The cities that there are.

void GuildMgr::InitAttackMap() {
    m_siegeMaps.clear();
    for (const auto& row : ConfigTable::AttackMapConfig::s_kInstance.rows()) {
        const AttackMapInfo map{static_cast<uint32_t>(row.Castleid),
                                row.CastleName,
                                static_cast<uint32_t>(row.MapId),
                                row.MapName,
                                row.Name,
                                static_cast<uint32_t>(row.id)};
        // One record under two keys lets GetAttackMapInfo take either id. Both kinds share one
        // range of numbers, so a number used as both would keep the row written last.
        m_siegeMaps[map.Castleid] = map;
        m_siegeMaps[map.MapId] = map;
    }
}

const AttackMapInfo* GuildMgr::GetAttackMapInfo(uint32_t castleOrMapId) const {
    return base::findIn(m_siegeMaps, castleOrMapId);
}

// Gives the key under which m_cities keeps a city. With a row of castle 3 on map 120, both 120 and
// 3 give 3; an id without a row, such as 500, comes back unchanged.
uint32_t GuildMgr::cityIdOf(uint32_t mapId) const {
    const AttackMapInfo* map = GetAttackMapInfo(mapId);
    return map ? map->Castleid : mapId;
}

// Signing up.

void GuildMgr::onCityGuildSignUP(const SIS_City_Guild_sign_up& message) {
    m_cities[cityIdOf(message.map_id())].signedUp[m_guild.id] = m_guild.name;
    reportSignUp("CityGuilfSignUP", message.map_id());
}

void GuildMgr::onCityGuildSignCancel(const SIS_City_Guild_sign_up& message) {
    // Looks the city up with find, since the index operator would create an empty city just to
    // erase from it.
    auto city = m_cities.find(cityIdOf(message.map_id()));
    if (city != m_cities.end()) city->second.signedUp.erase(m_guild.id);
    reportSignUp("CityGuilfSignCancel", message.map_id());
}

void GuildMgr::reportSignUp(const char* what, uint32_t mapId) const {
    const AttackMapInfo* map = GetAttackMapInfo(mapId);
    announce(what, m_guild.name, map ? map->Name : "");
}

// The state of the cities.

void GuildMgr::GetCityListFromServer(uint32_t mapId) {
    SIS_City_Guild_List_ask request;
    request.set_map_id(mapId);
    net::send(ID_COMMAND_CITY_GUILD_C_LIST, request);
}

void GuildMgr::onGetCityListResult(const SIS_City_Guild_Info_List& message) {
    bool hasOneEnded = false;
    for (const st_city_guild& entry : message.list()) {
        // The operator |= evaluates its right side even when the flag is already set, so later
        // entries are still read. A short-circuiting || would skip them after the first ended
        // siege.
        if (entry.map_id() != 0) hasOneEnded |= readCity(entry, m_cities[cityIdOf(entry.map_id())]);
    }
    // After an ended siege the stored holder may be out of date, so the titles wait for endSiege,
    // which rebuilds them.
    if (!hasOneEnded) {
        MakeWinnerCityName();
        SetAllRoleCityName();
    }
    updateSiegeState();
    raiseLuaEvent(LuaEvent::Guild_AttackCity, "%s%i%i", "GetAllGuildAttactList", 0, 0);
}

// In the next two messages `map_id` holds the id of the city, not that of a map.
void GuildMgr::onAttackCityWinner(const SIS_City_War_Win_Guild& message) {
    // The city's id also serves as its map id here, which works because m_siegeMaps has the castle
    // ids as keys too.
    endSiege(message.map_id(), message.guild_id(), message.map_id());
}

void GuildMgr::onCityWinnerClear(const SIS_GUILD_CityWarCancel& message) {
    // Titles are looked up by the stored map id, so with no table row under 0 the city gives no
    // title until a list brings its map again.
    endSiege(message.map_id(), message.guild_id(), 0);
}

// The common end of both messages. The city's fields are settled first, since the titles, the
// siege flag and the colours are all worked out from them.
void GuildMgr::endSiege(uint32_t cityId, uint32_t holderId, uint32_t mapId) {
    guildSBKAttackData& city = m_cities[cityId];
    city.holderId = holderId;
    city.mapId = mapId;
    city.inWar = false;
    city.tempHolderId = 0;
    city.tempHolderName.clear();
    city.signedUp.clear();
    MakeWinnerCityName();
    SetAllRoleCityName();
    updateSiegeState();
}

// The flag covers all cities, whereas the colours depend on the city of the current map alone.
void GuildMgr::updateSiegeState() {
    m_siegeRuns =
        std::any_of(m_cities.begin(), m_cities.end(), [](const auto& city) { return city.second.inWar; });
    DoCityAttackingStateColor();
}

// The holders' titles.

void GuildMgr::MakeWinnerCityName() {
    m_holderTitles.clear();
    for (const auto& [id, city] : m_cities) {
        // During a siege the title goes to whoever has the castle just now. With holder 7 and
        // temporary holder 9, guild 9 gets the map's name in brackets and 7 gets nothing for this
        // city. A guild with two cities collects both, as in "[A][B]".
        const uint32_t holderId = city.inWar && city.tempHolderId != 0 ? city.tempHolderId : city.holderId;
        const AttackMapInfo* map = GetAttackMapInfo(city.mapId);
        if (holderId != 0 && map)
            m_holderTitles[holderId] += "[" + (city.inWar ? map->MapName : map->Name) + "]";
    }
}

std::string GuildMgr::GetWinnerCityName(uint32_t guildId) const {
    auto found = m_holderTitles.find(guildId);
    return found == m_holderTitles.end() ? "" : found->second;
}

// Players whose guild has no title are given an empty one, which replaces a title they had before.
void GuildMgr::SetAllRoleCityName() {
    forAllPlayers([this](Role& player) { player.setCityName(GetWinnerCityName(player.getGuildID())); });
}

// The colours of names.

const guildSBKAttackData* GuildMgr::findSiegeHere() const {
    // The result points into m_cities and is null unless the current map's city is under siege, so
    // it must not be kept beyond a change to that map.
    auto found = m_cities.find(cityIdOf(MapManager::getInstance().getMapId()));
    return found != m_cities.end() && found->second.inWar ? &found->second : nullptr;
}

void GuildMgr::DoCityAttackingStateColor() {
    // While a siege runs here the colours belong to UpdateAllPlayerSBKNameColor; this method just
    // takes them back afterwards.
    if (findSiegeHere()) return;
    m_isInSiegeZone = false;
    BackAllPlayerSBKColour();
}

void GuildMgr::readSiegeAreas() {
    const MapManager& maps = MapManager::getInstance();
    // The areas are converted once for each change of map. The id is noted after these checks, so
    // a map that isn't ready is tried again at the next update.
    if (!maps.AreaHadRead() || !maps.getCurMap() || maps.getMapId() == m_siegeAreasMapId) return;
    m_siegeAreasMapId = maps.getMapId();
    m_siegeAreas.clear();
    const ZVMapPoint cell = maps.getCurMap()->getTitleTMXSize();
    for (const auto& [type, pixels] : maps.GetAreaVector()) {
        // Converts pixels to whole cells: with cells of 48 by 32, an origin of (100, 70) becomes
        // (2, 2), and a size of 480 by 320 becomes 10 by 10.
        m_siegeAreas.push_back(
            {type,
             {std::trunc(pixels.origin.x / cell.x), std::trunc(pixels.origin.y / cell.y),
              std::trunc(pixels.size.width / cell.x), std::trunc(pixels.size.height / cell.y)}});
    }
}

// Of areas that overlap, the first counts.
bool GuildMgr::isInSiegeZone(Role& role) const {
    const ZVMapPoint cell = role.getMapTitlePoint();
    for (const AreaTypeData& area : m_siegeAreas) {
        // The first area that contains the cell decides, even with a no: a siege area later in the
        // list doesn't count there.
        if (area.cells.contains(engine::Vec2(cell.x, cell.y))) return area.type == ZMPAreaInfo::siege;
    }
    return false;
}

void GuildMgr::UpdateAllPlayerSBKNameColor() {
    const guildSBKAttackData* city = findSiegeHere();
    if (!city) return DoCityAttackingStateColor();
    // Must come before the first call of isInSiegeZone, which would otherwise test against the
    // areas of the previous map.
    readSiegeAreas();
    const Side side = sideOf(m_guild.id, *city);
    auto colour = [&](Role& player, Kind kind) {
        // An onlooker sees guilds as uninvolved as his own in their usual colour, even inside the
        // zone.
        const bool isColoured = isInSiegeZone(player) && !(side == onlooker && kind == ofOtherGuild);
        if (isColoured) {
            player.setSBKNameColor(m_siegeColours[side][kind]);
        } else {
            player.BackSBKNameColor();
        }
    };
    m_isInSiegeZone = localPlayer() && isInSiegeZone(*localPlayer());
    if (localPlayer()) colour(*localPlayer(), ofOwnGuild);
    // A player without a guild has just his own name coloured; the others' names are left as they
    // are.
    if (side == guildless) return;
    forOtherPlayers([&](Role& player) { colour(player, kindOf(player.getGuildID(), m_guild.id, *city)); });
}

void GuildMgr::SetSBKFightColour(int state, int kind, int red, int green, int blue) {
    // The numbers index m_siegeColours directly, so a pair out of range is dropped here.
    if (state < guildless || state > defender || kind < ofOwnGuild || kind > ofHolder) return;
    m_siegeColours[state][kind] = clampColour(red, green, blue);
}
