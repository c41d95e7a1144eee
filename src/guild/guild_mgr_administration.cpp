// The guild: its level and money, its texts and rules, appointments and expulsions.
#include "guild/guild_helpers.h"
#include "proto/Game_word.pb.h"

using namespace guild;

// Sends the requests by which a player runs the guild and applies the server's messages to the
// data kept here. The send methods leave that data alone; a change takes effect when the matching
// handler receives the server's message, and the handler then tells the player or the windows. A
// position lives in two places, in the entry of the member list and on the player's own role, so
// the handlers for appointments have to deal with both. The limit below holds for the tenet and
// for the board text.
static constexpr int longestText = 100;

// Level and money.

int GuildMgr::getMaxMoney(int level) const {
    // Answers for levels outside the table, which includes the level above the highest one that
    // sendUpgradeGuild can ask about.
    constexpr int ofUnknownLevels = 100;
    // Levels count from 1 and the table from 0, so level 1 reads entry 0.
    return level >= 1 && level <= GetGuildMaxLevel() ? m_moneyOfLevels[level - 1] : ofUnknownLevels;
}

void GuildMgr::sendUpgradeGuild() {
    // The price that counts is that of the next level. The level is capped before the step up:
    // with a highest level of 5, a guild at level 5 asks for the price of level 6, and so would
    // one whose level is above 5.
    const int nextLevel = std::min(m_guild.level, GetGuildMaxLevel()) + 1;
    if (m_guild.money < getMaxMoney(nextLevel)) return showTip(Text::tooLittleMoney);
    SIC_GUILD_BeginLevelUp request;
    request.set_e_type(0);
    net::send(ID_COMMAND_GUILD_C_BeginLevelUp, request);
}

// Sets the level alone, whereas onGuildLevelUP hands a whole guild record to readFigures.
void GuildMgr::onGuildUpgrade(const SIS_GUILD_BuildUpgrade& message) {
    m_guild.level = static_cast<int>(message.by_newlevel());
    report("RecvUpgrade");
}

void GuildMgr::onGuildLevelUP(const SIS_GUILD_LevelUP& message) {
    readFigures(message.s_guildinfo());
}

void GuildMgr::onGuildMoneyChanged(const SIS_GUILD_MoneyChange& message) {
    // The message carries a difference, not the new total: 500 with a change of -120 gives 380.
    // The sum is formed in 64 bits because two ints could overflow when added.
    m_guild.money = static_cast<int>(int64_t{m_guild.money} + message.n_changevalue());
}

void GuildMgr::onGuildDonateResult(const SIS_GUILD_DonateResult& message) {
    constexpr uint32_t tooHigh = 190;
    if (message.dw_error() == 0) return showTip(Text::donated);
    // Only this one code has a text of its own; every other failure shares the general one.
    showTip(message.dw_error() == tooHigh ? Text::donationTooHigh : Text::donationFailed);
}

void GuildMgr::onGuildContributionChanged(const SIS_GUILD_ContributionChange& message) {
    GuildMemberInfo* member = findMember(message.dw_roleid());
    // Without the member's old value the difference can't be formed, so for a stranger the total
    // stays as it is too.
    if (!member) return;
    // replaceMembers sets m_contribution to the sum over the members. Here the member's old value
    // leaves that sum and the new one enters: a total of 900 and a member who goes from 40 to 65
    // give 925. This has to happen before the entry is overwritten below.
    m_contribution =
        static_cast<int>(int64_t{m_contribution} + message.n_contribution() - member->contribution);
    member->contribution = message.n_contribution();
}

// The tenet and the board.

void GuildMgr::sendLocalGuildTenet() {
    net::send(ID_COMMAND_GUILD_C_GetTenet);
}

void GuildMgr::onGuildTenetInfo(const SIS_GUILD_TenetInfo& message) {
    m_tenet = base::plainText(message.w_guildtenet());
    raiseLuaEvent(LuaEvent::Guild_MsgEvent, "%s", "RecvNotice");
}

void GuildMgr::sendModifyGuild(const std::string& tenet) {
    // Nothing is sent unless checkText agrees. m_tenet keeps the old text until
    // onGuildChangeTenetResult brings the new one.
    if (!checkText(tenet, 1, longestText, Text::tenetTooLong)) return;
    SIC_GUILD_ChangeTenet request;
    request.set_w_tenet(tenet);
    net::send(ID_COMMAND_GUILD_C_ChangeTenet, request);
}

void GuildMgr::onGuildChangeTenetResult(const SIS_GUILD_ChangeTenetResult& message) {
    m_tenet = base::plainText(message.w_tenet());
    report("RecvModifyNotice");
    announce("EditGuildNotice", "", 0);
}

void GuildMgr::sendGuildBring(const std::string& boardText) {
    if (!checkText(boardText, 1, longestText, Text::boardTooLong)) return;
    SIC_Guild_NewBring request;
    request.set_w_newbring(boardText);
    net::send(ID_COMMAND_GUILD_C_NewBring, request);
}

void GuildMgr::onGuildAdvertisement(const SIS_GUILD_Advertisement& message) {
    // onGuildRecruitInfo sets m_boardText as well, when the board that was asked for is that of
    // the player's own guild.
    m_boardText = base::plainText(message.w_text());
    report("RecvModifySymbol");
}

// Who may join.

void GuildMgr::sendModifyLevel(int joinLevel) {
    SIC_Guild_ChangeApplyLevel request;
    request.set_n_level(joinLevel);
    net::send(ID_COMMAND_GUILD_C_ChangeApplyLevel, request);
}

void GuildMgr::onMinApplyLevel(const SIS_GUILD_MinApplyLevel& message) {
    // After a refusal the old level stays in force. The windows are told either way.
    if (message.dw_error() == 0) m_joinLevel = message.n_joinlevel();
    report("RecvModifyLevel");
}

void GuildMgr::SendPass(bool pass) {
    SIC_Guild_ExamineSet request;
    request.set_b_pass(pass);
    net::send(ID_COMMAND_GUILD_C_ExamineSet, request);
}

// The answer has the same type as the request. SendPass doesn't touch m_guild.pass, so the value
// that comes back here is the one that counts.
void GuildMgr::onPassResult(const SIC_Guild_ExamineSet& message) {
    m_guild.pass = message.b_pass();
    report("PassSetSuccess", m_guild.pass ? 1 : 0);
}

// Appointments.

void GuildMgr::sendGuildAppoint(int64_t roleId, int position) {
    if (!localPlayer()) return;
    if (isLocalPlayer(roleId)) return showTip(Text::cannotAppointYourself);
    SIC_Guild_Appoint request;
    request.set_dw_roleid(roleId);
    request.set_e_pos(position);
    net::send(ID_COMMAND_GUILD_C_Appoint, request);
}

void GuildMgr::onGuildAppointmentResult(const SIS_GUILD_AppointmentResult& message) {
    const int64_t id = message.dw_dstroleid();
    GuildMemberInfo* member = findMember(id);
    if (!member) return;
    member->position = static_cast<int>(message.e_guildpos());
    const std::string position = strGetGuildPosName(member->position);
    // The list already has the new number at this point. A position without a name ends the method
    // here, so neither the player's role nor the windows hear of it.
    if (!localPlayer() || position.empty()) return;
    if (isLocalPlayer(id)) localPlayer()->setGuildPos(member->position);
    showTip((isLocalPlayer(id) ? config::text(Text::you) : member->name) + config::text(Text::wasAppointed) +
            position);
    report("UpdateOneMenber", Long64ToString(id));
}

// Also tells of players of other guilds, and of the guild 0 for those who are in none any more.
void GuildMgr::onGuildRolePositionChange(const SIS_GUILD_RolePositionChange& message) {
    const uint32_t guildId = message.dw_guildid();
    // The player's own case is dealt with entirely by changeOwnPosition. What follows is for
    // others, who may have a role here, an entry in the member list, both or neither.
    if (isLocalPlayer(message.dw_roleid())) return changeOwnPosition(guildId, message.e_guildpos());

    Role* role = RoleManager::getInstance().findRole(message.dw_roleid());
    if (role && guildId == 0) showGuildOn(*role, 0, "");
    // If the message brings no name, the role keeps what it shows now instead of getting an empty
    // name.
    if (role && guildId != 0 && !message.w_guild_name().empty())
        showGuildOn(*role, guildId, message.w_guild_name());
    GuildMemberInfo* member = findMember(message.dw_roleid());
    // A position in some other guild must not be written into this guild's list.
    if (member && localPlayer() && guildId == localPlayer()->getGuildID())
        member->position = message.e_guildpos();
}

void GuildMgr::changeOwnPosition(uint32_t guildId, int position) {
    constexpr int guildBlock = 9;  // of the role's state
    // The caller comes here only after isLocalPlayer has matched the role, so the pointer isn't
    // tested again.
    LocalPlayer& player = *localPlayer();
    // Has to be compared before setGuild overwrites the old id, because afterwards the two would
    // be equal in every case.
    const bool staysInGuild = guildId == player.getGuildID();
    player.setGuild(guildId);
    player.setGuildPos(position);
    // Going from guild 7 to 0 forgets the guild. Staying in 7 with a changed position asks the
    // server for the role's state and the members again. Coming from 0 to 7 does no more than set
    // the two values above.
    if (guildId == 0) {
        showGuildOn(player, 0, "");
        forgetGuild();
    } else if (staysInGuild) {
        SIC_WORD_GetRoleInitStateAtti request;
        request.set_e_type(guildBlock);
        net::send(ID_COMMAND_WORD_C_GetRoleInitStateAtti, request);
        sendLocalGuildMember();
    }
}

void GuildMgr::confirmTrunover(int64_t newLeaderId) {
    SIC_Guild_Handover request;
    request.set_dw_roleid(newLeaderId);
    request.set_dw_code(0);
    net::send(ID_COMMAND_GUILD_C_Handover, request);
}

void GuildMgr::onGuildTrunoverResult(const SIS_GUILD_TrunoverResult& message) {
    // Sets the position in both places. Either may not apply: the id may belong to someone else's
    // role, or have no entry in the list.
    auto appoint = [this](int64_t id, EGuildMemberPos position) {
        if (isLocalPlayer(id)) localPlayer()->setGuildPos(position);
        if (GuildMemberInfo* member = findMember(id)) member->position = position;
    };
    // The exchange hands back the old name while the new one goes in, so that the report can give
    // both.
    const std::string formerName = std::exchange(m_guild.leaderName, base::plainName(message.dst_name()));
    m_guild.leaderId = message.dw_dstroleid();
    appoint(message.dw_dstroleid(), EGMP_Leader);
    // The former leader becomes vice leader, not a plain member.
    appoint(message.dw_srcroleid(), EGMP_ViceLeader);
    report("RecvChangeLeader", m_guild.leaderName, formerName);
}

// Expulsions and refusals.

void GuildMgr::sendGuildFire(int64_t roleId) {
    SIC_Guild_Fire request;
    request.set_dw_roleid(roleId);
    net::send(ID_COMMAND_GUILD_C_Fire, request);
}

void GuildMgr::onGuildFireMember(const SIS_GUILD_FireMember& message) {
    const int64_t id = message.dw_dstroleid();
    const std::string byWhom = base::plainName(message.role_name());
    if (isLocalPlayer(id)) return beExpelled(byWhom);
    // removeMember answers the name it found in the list. For someone who wasn't there the name is
    // empty and no log entry is written.
    report("FireMember", removeMember(id, GuildMenberLog::expelled, byWhom), byWhom);
    report("RecvFire", Long64ToString(id), byWhom);
}

void GuildMgr::beExpelled(const std::string& byWhom) {
    leaveGuild();
    report("RecvFire", Long64ToString(localPlayer()->getID()), byWhom);
}

void GuildMgr::onGuildFailedDisposal(const SIS_GUILD_FailedDisposal& message) {
    ShowError(static_cast<int>(message.dw_error()));
}
