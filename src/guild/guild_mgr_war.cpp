// The guild: wars between two guilds, and the colours of names while the player's has one.
#include <cmath>

#include "base/clock.h"
#include "guild/guild_helpers.h"

using namespace guild;

namespace {

// The values index m_warColours and are what SetGuildFightColour takes as `kind`, so their order
// has to stay.
enum WarKind { thePlayer, guildMate, ofEnemy };

GuildWarData readWar(const st_guild_war& war) {
    return {war.guild_id_1(), base::plainName(war.guild_name_1()), war.guild_id_2(),
            base::plainName(war.guild_name_2()), std::max<int64_t>(war.end_time(), 0)};
}

void announceWar(const EnemyGuildData& enemy) {
    announce("GuilfWarStart", enemy.name, static_cast<int>(enemy.secondsLeft));
}

}  // namespace

// All wars are known before the scripts hear of the first.
void GuildMgr::onGuildWarUpdate(const SIS_guild_war_update& message) {
    // One flag for the whole message: its wars either all end or all run.
    const bool areOver = message.b_del_();
    for (const st_guild_war& entry : message.guild_war_()) {
        const GuildWarData war = readWar(entry);
        // Sorting the two ids gives a war one key whichever guild is named first: 12 against 5 and
        // 5 against 12 both become (5, 12).
        const std::pair<int, int> guilds = std::minmax(war.guildId1, war.guildId2);
        if (areOver) {
            m_wars.erase(guilds);
        } else {
            // A known war keeps the names and the order of its first message; just its end time is
            // renewed.
            m_wars.try_emplace(guilds, war).first->second.endTime = war.endTime;
        }
    }
    for (const st_guild_war& entry : message.guild_war_()) {
        const GuildWarData war = readWar(entry);
        const std::optional<EnemyGuildData> enemy = findEnemy(war);
        if (!enemy) {
            announce(areOver ? "OtherGuildWarEnd" : "OtherGuildWarStart", war.guildName1, war.guildName2);
        } else if (enemy->id != 0) {
            if (areOver) {
                endWar(*enemy);
            } else {
                beginWar(*enemy);
            }
        }
    }
}

// Nothing for a war of others. An enemy that is no guild has the id 0.
std::optional<EnemyGuildData> GuildMgr::findEnemy(const GuildWarData& war) const {
    const int ownId = static_cast<int>(m_guild.id);
    if (ownId != war.guildId1 && ownId != war.guildId2) return std::nullopt;
    const bool isFirst = ownId == war.guildId1;
    // A negative id is raised to 0 before the cast, as -1 would turn into 4294967295 and pass for
    // a guild. The seconds are the distance to the end: an end at 1000 with the clock at 940
    // leaves 60, and a past end gives a negative number.
    return EnemyGuildData{static_cast<uint32_t>(std::max(isFirst ? war.guildId2 : war.guildId1, 0)),
                          isFirst ? war.guildName2 : war.guildName1, war.endTime - timeout_gettime()};
}

// A repeated update renews the seconds left, but the announcement and the log entry are made just
// once, when the enemy is new.
void GuildMgr::beginWar(const EnemyGuildData& enemy) {
    const auto [known, isNew] = m_warEnemies.try_emplace(enemy.id, enemy);
    known->second.secondsLeft = enemy.secondsLeft;
    if (!isNew) return;
    announceWar(enemy);
    SaveGuildLog(enemy.name, GuildMenberLog::warBegan);
}

void GuildMgr::endWar(const EnemyGuildData& enemy) {
    // An enemy that wasn't listed ends without announcement or log entry.
    if (m_warEnemies.erase(enemy.id) > 0) {
        announce("GuilfWarEnd", enemy.name, 0);
        SaveGuildLog(enemy.name, GuildMenberLog::warEnded);
    }
    // The colours stay as long as another war is still going on.
    if (m_warEnemies.empty()) BackAllPlayerGuildWarColour();
}

// Wars may be told before the player's guild is.
void GuildMgr::ResetEnemyGuildData() {
    // Rebuilds the enemies from m_wars, with the time left counted afresh from the clock. It
    // announces and logs nothing.
    m_warEnemies.clear();
    for (const auto& [guilds, war] : m_wars) {
        const std::optional<EnemyGuildData> enemy = findEnemy(war);
        if (enemy && enemy->id != 0) m_warEnemies[enemy->id] = *enemy;
    }
    if (m_warEnemies.empty()) BackAllPlayerGuildWarColour();
}

void GuildMgr::ReportGuildWarInfo(float secondsPassed) {
    // Fractions are rounded up, so a call after 59.2 seconds takes off 60.
    for (auto& [id, enemy] : m_warEnemies)
        enemy.secondsLeft -= static_cast<int64_t>(std::ceil(secondsPassed));
    // Walks a copy, so that a change to m_warEnemies during an announcement can't break the loop.
    // Wars whose time has run out are passed over in silence but stay listed until endWar or
    // ResetEnemyGuildData removes them.
    for (const auto& [id, enemy] : std::map(m_warEnemies)) {
        if (enemy.secondsLeft >= 1) announceWar(enemy);
    }
}

// The colours of names.

void GuildMgr::UpdateGuildWarNameColor() {
    const uint32_t ownId = localPlayer() ? localPlayer()->getGuildID() : 0;
    if (localPlayer()) localPlayer()->setGuildWarColour(m_warColours[thePlayer]);
    forOtherPlayers([&](Role& player) {
        // Without the test for 0, players without a guild would count as each other's mates. Mates
        // are also tested before enemies.
        if (ownId != 0 && player.getGuildID() == ownId) {
            player.setGuildWarColour(m_warColours[guildMate]);
        } else if (m_warEnemies.contains(player.getGuildID())) {
            player.setGuildWarColour(m_warColours[ofEnemy]);
        } else {
            player.BackGuildWarColor();
        }
    });
}

void GuildMgr::SetGuildFightColour(int kind, int red, int green, int blue) {
    // `kind` is the index, so a value outside WarKind changes nothing.
    if (kind >= thePlayer && kind <= ofEnemy) m_warColours[kind] = clampColour(red, green, blue);
}
