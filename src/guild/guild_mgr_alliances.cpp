// The guild: its allies, and the guilds that are hostile to it.
#include "guild/guild_helpers.h"

using namespace guild;

// Keeps the guild's lists of allies and hostile guilds in step with the server and sends the
// player's wishes to change them. Requests to begin or end a relation leave the lists alone. The
// results that change a single relation first pass reportRefusal, and only without a refusal do
// addRelation or endRelation change a list and write the log. Offers of an alliance wait in
// m_allianceOffers until the player answers them. onAllSocialGuildInfo replaces both lists at once
// and logs nothing.
template <class Command>
static void sendByName(Command command, const std::string& guildName) {
    typename Command::Sent request;
    request.set_w_guildname(base::serverName(guildName));
    net::send(command, request);
}

// The message type comes from the command itself, so a command can't be paired with the wrong
// request. Relations are ended by id, while they are begun by name.
template <class Command>
static void sendById(Command command, uint32_t guildId) {
    typename Command::Sent request;
    request.set_guild_id(guildId);
    net::send(command, request);
}

// Tells the windows when the server has refused, and answers whether it has.
template <class Message>
static bool reportRefusal(const Message& message) {
    if (message.ierror() != 0) report("DoMakeFriendError", static_cast<int>(message.ierror()));
    return message.ierror() != 0;
}

// Answers the end of the list for an unknown id, so callers have to compare before they use the
// result.
static auto findGuild(std::vector<SocialGuild>& list, uint32_t id) {
    return std::find_if(list.begin(), list.end(), [&](const auto& guild) { return guild.id == id; });
}

// Both lists.

void GuildMgr::onAllSocialGuildInfo(const SIS_GUILD_SocialGuildList& message) {
    constexpr uint32_t allied = 0;
    // The message brings both lists in full. Without emptying them first, a second message would
    // double the entries.
    m_allies.clear();
    m_hostiles.clear();
    for (const st_social_guild& guild : message.guild_list()) {
        // Every type other than 0 lands among the hostile guilds.
        auto& list = guild.social_type() == allied ? m_allies : m_hostiles;
        list.push_back({guild.guild_id(), base::plainName(guild.guild_name())});
    }
}

// Doesn't report the change itself: its callers do so once at their end, after a refusal too.
void GuildMgr::addRelation(std::vector<SocialGuild>& list, uint32_t id, const std::string& name,
                           GuildMenberLog::Kind entry) {
    list.push_back({id, base::plainName(name)});
    // Takes the name as it came, because SaveGuildLog applies plainName itself.
    SaveGuildLog(name, entry);
}

void GuildMgr::endRelation(std::vector<SocialGuild>& list, uint32_t id, GuildMenberLog::Kind entry) {
    auto found = findGuild(list, id);
    if (found == list.end()) return;
    // Has to be a copy, since the entry and its name are gone after the erasure, while the log
    // still needs the name.
    const std::string name = found->name;
    list.erase(found);
    SaveGuildLog(name, entry);
    report("UpdateGuildSocial");
}

// Alliances.

void GuildMgr::SendMakeGuildFriend(const std::string& guildName) {
    sendByName(ID_COMMAND_GUILD_C_MakeFriend, guildName);
}

// The guild that asks gets the same message.
void GuildMgr::onMakeGuildFriendAskResult(const SIS_GUILD_MakeFriendRequest& message) {
    if (reportRefusal(message)) return;
    if (message.guild_id() == m_guild.id) return showTip("结盟邀请已经发送成功");
    m_allianceOffers.push_back({message.guild_id(), 0, base::plainName(message.guild_name())});
    showRedPoint(RedPoint::alliance, true);
}

void GuildMgr::SendMakeGuildFriendAnswer(uint32_t guildId, bool agree) {
    auto offer = std::find_if(m_allianceOffers.begin(), m_allianceOffers.end(),
                              [&](const auto& other) { return other.guildId == guildId; });
    // The offer is used up whatever the player answers, even if nothing is sent below.
    if (offer != m_allianceOffers.end()) m_allianceOffers.erase(offer);
    // A guild that is already in one of the lists gets no answer.
    if (findGuild(m_allies, guildId) != m_allies.end() || findGuild(m_hostiles, guildId) != m_hostiles.end())
        return;
    SIC_GUILD_MakeAnswer answer;
    answer.set_guild_id(guildId);
    answer.set_b_agree(agree);
    net::send(ID_COMMAND_GUILD_C_MakeAnswer, answer);
}

void GuildMgr::MakeFriendAnswerResult(const SIS_GUILD_MakeFriendAnswerResult& message) {
    announce("GuildMakeFriendResult", base::plainName(message.guild_name()), message.b_agree() ? 1 : 0);
}

void GuildMgr::MakeFriendGuildResult(const SIS_GUILD_MakeFriendResult& message) {
    if (!reportRefusal(message)) {
        // The message names both guilds, and ours may be either of them. The other one goes into
        // the list: with our id 5, both a = 5, b = 9 and a = 9, b = 5 add guild 9.
        const bool isFirst = m_guild.id == message.a_guild_id();
        addRelation(m_allies, isFirst ? message.b_guild_id() : message.a_guild_id(),
                    isFirst ? message.b_guild_name() : message.a_guild_name(), GuildMenberLog::allied);
    }
    report("UpdateGuildSocial");
}

void GuildMgr::SendDelFriendGuild(uint32_t guildId) {
    sendById(ID_COMMAND_GUILD_C_Deletefriend, guildId);
}

void GuildMgr::OnDelFriendGuildResult(const SIS_GUILD_DelFriendResult& message) {
    // endRelation reports a change itself, so after a refusal the windows hear of the error only.
    if (!reportRefusal(message)) endRelation(m_allies, message.guild_id(), GuildMenberLog::allianceEnded);
}

// Hostilities.

void GuildMgr::SendAddHostileGuild(const std::string& guildName) {
    sendByName(ID_COMMAND_GUILD_C_MakeHostile, guildName);
}

void GuildMgr::OnAddHostileGuildResult(const SIS_GUILD_MakeHostileResult& message) {
    if (!reportRefusal(message)) {
        // Either guild may be the one named first. Each of the two tests covers one side, and what
        // enters the list is the guild that isn't ours.
        if (m_guild.id == message.guild_id()) {
            addRelation(m_hostiles, message.b_guild_id(), message.b_guild_name(), GuildMenberLog::hostile);
        }
        if (m_guild.id == message.b_guild_id()) {
            addRelation(m_hostiles, message.guild_id(), message.guild_name(), GuildMenberLog::hostile);
        }
    }
    report("UpdateGuildSocial");
}

void GuildMgr::SendDelHostileGuild(uint32_t guildId) {
    sendById(ID_COMMAND_GUILD_C_DelHostile, guildId);
}

void GuildMgr::OnDelHostileGuildResult(const SIS_GUILD_DelHostileResult& message) {
    if (!reportRefusal(message)) endRelation(m_hostiles, message.guild_id(), GuildMenberLog::hostilityEnded);
}
