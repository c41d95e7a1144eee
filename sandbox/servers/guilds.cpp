// Guilds: founding, joining, leaving, and what their officers decide.
#include "proto/Game_Other.pb.h"
#include "proto/Game_guild.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// The fee is counted in silver. The member limit is both enforced in join and shown to the
// clients.
constexpr int mostMembers = 50, foundingFee = 1000, highestLevel = 5;

// These numbers go out as dw_error. Zero is kept free, because apply sends it for success.
enum GuildError {
    noSuchGuild = 1,
    nameTaken = 2,
    noMoney = 5,
    notAllowed = 10,
    hasGuild = 11,
    isFull = 14,
    otherHasGuild = 21,
    away = 22,
    noApplication = 27
};

// Works for a player without a guild too, who simply isn't a leader, so callers may use it as
// their first test.
bool isLeader(Player& player) {
    return player.guild && player.guild->getLeader() == &player;
}

bool isOfficer(Player& player) {
    // The lookup with [] would create an entry for a player missing from the map. That doesn't
    // happen as long as a player's guild pointer and his entry in members are set and cleared
    // together, as join, foundGuild and remove do.
    return isLeader(player) || (player.guild && player.guild->members[&player] == Guild::deputy);
}

std::vector<Player*> officersOf(const Guild& guild) {
    // This is a copy of the members, so removing the others from it leaves the guild as it was.
    std::vector<Player*> officers = membersOf(guild);
    std::erase_if(officers, [](Player* member) { return !isOfficer(*member); });
    return officers;
}

// Whether the player may; if not, he is told.
bool allows(Player& player, bool may, GuildError error = notAllowed) {
    // The condition is handed back unchanged, so checks can be chained. Because && and || stop
    // early, only the first failure is told: a player who has a guild and also sends an empty name
    // hears just hasGuild.
    if (!may)
        player.send(ID_COMMAND_GUILD_FailedDisposal, [&](auto& refusal) { refusal.set_dw_error(error); });
    return may;
}

// Another member who isn't the leader.
Player* fellowOf(Player& player, int64_t id) {
    // A result that isn't null also proves that the player has a guild, so callers may use
    // player.guild after testing it. The leader is left out, which keeps him from being expelled
    // or appointed to something else.
    Player* other = player.realm.findPlayer(id);
    return other && other != &player && player.guild && other->guild == player.guild && !isLeader(*other)
               ? other
               : nullptr;
}

// Telling.

void describe(const Guild& guild, st_GuildBase* base) {
    base->set_dw_id(guild.id);
    base->set_w_name(guild.name);
    base->set_dw_leaderroleid(guild.getLeader()->id);
    base->set_by_level(guild.level);
    base->set_n_applylevel(guild.leastLevel);
    base->set_b_pass(guild.takesEverybody);
    base->set_n_membernum(guild.members.size());
    base->set_n_maxnumber(mostMembers);
    // There is no ranking of its own: the id, which follows the order of founding, stands in as
    // the rank.
    base->set_n_rank(guild.id);
}

// The member must be in a guild, since both the guild and his entry in it are read without a test.
void describe(Player& member, st_GuildMemInfo* info) {
    info->set_dw_roleid(member.id);
    info->set_w_name(member.name);
    info->set_dw_guild_id(member.guild->id);
    info->set_n_guildpos(member.guild->members[&member]);
    info->set_by_level(member.level);
    info->set_by_sex(member.sex);
    info->set_by_class(member.profession);
    info->set_b_online(member.isPresent);
    info->set_n_rating(powerOf(member));
    // Neither time is recorded anywhere, so both are fixed texts and the same for each member.
    info->set_dw_jointime("2024-3-1 10:0:0");
    info->set_dw_timelastlogout("2024-3-5 14:7:9");
}

void sendPositions(Player& member) {
    member.send(ID_COMMAND_GUILD_AllPosInfo, [&](auto& list) {
        for (const auto& [number, name] : member.guild->positions) {
            st_GuildPosData* position = list.add_by_pos_data();
            position->set_n_guildpos(number);
            position->set_w_posname(name);
        }
    });
}

// Sends the whole picture in three steps: base data with all members, then the position names,
// then allies and foes. It runs for the guild topic and again after joining or founding. The test
// for a guild covers the two later calls, which don't make it themselves.
void sendGuild(Player& player) {
    if (!player.guild) return;
    player.send(ID_COMMAND_GUILD_INFO_MEMBER, [&](auto& all) {
        describe(*player.guild, all.mutable_s_base());
        for (Player* member : membersOf(*player.guild)) describe(*member, all.add_member_list());
    });
    sendPositions(player);
    sendRelations(player);
}

// Sends the player's own entry as a list of one. It is connected to loading and leaving, so that
// fellows see his online state change.
void showToFellows(Player& player) {
    if (!player.guild) return;
    sendToEach(membersOf(*player.guild), ID_COMMAND_GUILD_UpdateMemberInfo, [&](auto& update) {
        update.set_dw_guild_id(player.guild->id);
        describe(player, update.add_by_data());
    });
}

// Call this after the guild pointer has changed, for it reads the present state. A player who has
// just been removed is shown with guild 0 and position 0.
void showToOnlookers(Player& player) {
    sendToEach(view(player), ID_COMMAND_GUILD_RolePositionChange, [&](auto& change) {
        change.set_dw_roleid(player.id);
        change.set_w_name(player.name);
        change.set_dw_guildid(player.guild ? player.guild->id : 0);
        change.set_e_guildpos(player.guild ? player.guild->members[&player] : 0);
        change.set_w_guild_name(guildNameOf(player));
    });
}

// Lists.

void listGuilds(Player& player) {
    player.send(ID_COMMAND_GUILD_AllGuildInfo, [&](auto& list) {
        for (const Guild& guild : player.realm.guilds) {
            // Dissolved guilds stay in the realm without members. They must be skipped before the
            // leader is dereferenced below.
            if (guild.members.empty()) continue;
            st_GuildWarInfo* entry = list.add_s_guildinfo();
            entry->set_dw_guildid(guild.id);
            entry->set_w_guildname(guild.name);
            entry->set_dw_leader_id(guild.getLeader()->id);
            entry->set_w_leadername(guild.getLeader()->name);
            entry->set_by_level(guild.level);
            entry->set_n_applylevel(guild.leastLevel);
            entry->set_b_pass(guild.takesEverybody);
            entry->set_n_membernumber(guild.members.size());
            entry->set_n_maxnumber(mostMembers);
            entry->set_n_rank(guild.id);
        }
    });
}

void listMembers(Player& player) {
    if (!player.guild) return;
    player.send(ID_COMMAND_GUILD_AllMemberInfo, [&](auto& list) {
        for (Player* member : membersOf(*player.guild)) describe(*member, list.add_by_data());
    });
}

// Besides answering requests, this is sent by join to the officers so that their lists lose the
// new member.
void listApplicants(Player& player) {
    if (!player.guild) return;
    player.send(ID_COMMAND_GUILD_WantJoinList, [&](auto& list) {
        for (const Player* applicant : player.guild->applicants) {
            st_GuildWantJoinInfo* entry = list.add_s_joindata();
            entry->set_dw_roleid(applicant->id);
            entry->set_w_name(applicant->name);
            entry->set_n_level(applicant->level);
            entry->set_e_class(applicant->profession);
            entry->set_b_line(applicant->isPresent);
        }
    });
}

void sendTenet(Player& player) {
    if (player.guild)
        player.send(ID_COMMAND_GUILD_TenetInfo,
                    [&](auto& info) { info.set_w_guildtenet(player.guild->tenet); });
}

void sendBoard(Player& player, const SIC_GUILD_GetGuildBoardInfo& request) {
    // The guild is searched by id, so the board of a guild other than one's own can be read. An
    // unknown id gets no reply.
    const Guild* guild = findGuild(player.realm, request.dw_guildid());
    if (!guild) return;
    player.send(ID_COMMAND_GUILD_GuildRecruitInfo, [&](auto& board) {
        board.set_dw_guildid(guild->id);
        board.set_w_symbol(guild->board);
    });
}

void sendName(Player& player, const SIC_GUILD_GetName& request) {
    const Guild* guild = findGuild(player.realm, request.dw_guildid());
    if (!guild) return;
    player.send(ID_COMMAND_Other_GetGuildName, [&](auto& name) {
        name.set_dw_guildid(guild->id);
        name.set_w_guildname(guild->name);
    });
}

// Joining.

void withdrawApplications(Player& player) {
    // A player may have applied to several guilds at once, so all of them are gone through.
    // Erasing where he never applied does nothing.
    for (Guild& guild : player.realm.guilds) guild.applicants.erase(&player);
}

// The one way into an existing guild, shared by open guilds, approvals and accepted invitations.
// Refusals go to the joining player, even when an officer's approval led here.
void join(Player& player, Guild& guild) {
    if (!allows(player, !player.guild, hasGuild) ||
        !allows(player, guild.members.size() < mostMembers, isFull))
        return;
    // An officer who also stands within view would be in both groups. The set makes sure that he
    // gets the result once.
    std::set<Player*> told;
    for (const auto& some : {view(player), officersOf(guild)}) told.insert(some.begin(), some.end());
    // This has to come before the officers' lists are sent at the end, or the new member would
    // still appear there as an applicant.
    withdrawApplications(player);
    player.guild = &guild;
    // The pointer and the map entry belong together; the messages below read both.
    guild.members[&player] = Guild::member;
    sendToEach(told, ID_COMMAND_GUILD_AgreeJoinResult, [&](auto& result) {
        result.set_dw_roleid(player.id);
        result.set_dw_guild_id(guild.id);
        result.set_guild_name(guild.name);
    });
    sendGuild(player);
    showToFellows(player);
    sendToEach(membersOf(guild), ID_COMMAND_GUILD_JoinBroad, [&](auto& news) {
        news.set_dw_roleid(player.id);
        news.set_w_rolename(player.name);
    });
    for (Player* officer : officersOf(guild)) listApplicants(*officer);
}

void found(Player& player, const SIC_GUILD_Create& request) {
    const std::string& name = request.w_guildname();
    // Payment is the last condition because it takes the money. A founder who already has a guild,
    // or whose name is empty or taken, fails earlier and keeps his silver.
    if (allows(player, !player.guild, hasGuild) && allows(player, !name.empty()) &&
        allows(player, !findGuild(player.realm, name), nameTaken) &&
        allows(player, pay(player, Coin::silver, foundingFee), noMoney)) {
        foundGuild(player, name);
    }
}

void apply(Player& player, const SIC_GUILD_JoinGuildInRecruit& request) {
    Guild* guild = findGuild(player.realm, request.dw_guildid());
    // The guild is tested first, since its least level is read further on. A player below that
    // level gets notAllowed; one exactly at it passes.
    const int error = !guild                             ? noSuchGuild
                      : player.guild                     ? hasGuild
                      : player.level < guild->leastLevel ? notAllowed
                                                         : 0;
    // The result goes out in every case, with 0 for success. Whether the guild has room is not
    // tested here but in join.
    player.send(ID_COMMAND_GUILD_JoinGuildResult, [&](auto& result) {
        result.set_dw_guildid(request.dw_guildid());
        result.set_dw_error(error);
    });
    if (error) return;
    if (guild->takesEverybody) return join(player, *guild);
    // Applying again leaves a single entry in the set, though the officers are notified once more.
    guild->applicants.insert(&player);
    sendToEach(officersOf(*guild), ID_COMMAND_GUILD_Flash);
}

void withdraw(Player& player) {
    withdrawApplications(player);
    // The reply comes even if there was no application to withdraw.
    player.send(ID_COMMAND_GUILD_RevokeGuildResult);
}

void approve(Player& player, const SIC_Guild_AgreeJoin& request) {
    Player* applicant = player.realm.findPlayer(request.dw_roleid());
    // The officer check comes first, as it also proves that the player has a guild. An unknown
    // applicant is a null pointer, which the set never receives from apply, so the second check
    // stops it before it is dereferenced.
    if (allows(player, isOfficer(player)) &&
        allows(player, player.guild->applicants.contains(applicant), noApplication))
        join(*applicant, *player.guild);
}

void decline(Player& player, const SIC_Guild_RefuseJoin& request) {
    Player* applicant = player.realm.findPlayer(request.dw_roleid());
    if (!allows(player, isOfficer(player)) ||
        !allows(player, player.guild->applicants.erase(applicant), noApplication))
        return;
    sendToEach(std::array{&player, applicant}, ID_COMMAND_GUILD_DisagreeJoin,
               [&](auto& result) { result.set_dw_roleid(applicant->id); });
}

void invite(Player& player, Player* other) {
    // The order matters: the second check rules out a null player before the third looks at his
    // guild.
    if (!allows(player, isOfficer(player)) || !allows(player, other && other->link, away) ||
        !allows(player, !other->guild, otherHasGuild))
        return;
    // Noted with the guild's id, which answerInvitation must find again. The invitation thus
    // stands for the guild and not for the officer who sent it.
    noteQuestion(*other, ID_COMMAND_GUILD_InvatePlayerResult, player.guild->id);
    sendToEach(std::array{&player, other}, ID_COMMAND_GUILD_InvatePlayerResult, [&](auto& invitation) {
        invitation.set_dw_srcroleid(player.id);
        invitation.set_w_rolename(player.name);
        invitation.set_dw_guildid(player.guild->id);
        invitation.set_w_guildname(player.guild->name);
    });
}

void inviteById(Player& player, const SIC_Guild_RequestYouJoinByID& request) {
    invite(player, player.realm.findPlayer(request.dw_dstroleid()));
}

void inviteByName(Player& player, const SIC_Guild_RequestYouJoinByName& request) {
    invite(player, player.realm.findPlayer(request.w_name()));
}

void answerInvitation(Player& player, const SIC_Guild_JoinRequest& request) {
    constexpr int declined = 20;
    Guild* guild = findGuild(player.realm, request.dw_dstguildid());
    // If the guild was dissolved in the meantime, the search yields null and the player gets
    // notAllowed, as he does without an invitation.
    if (!allows(player, guild && takeQuestion(player, ID_COMMAND_GUILD_InvatePlayerResult, guild->id)))
        return;
    // An error of 0 means yes. The checks in join run now and not at the time of inviting, as the
    // guild may have filled up or the player may have joined another since.
    if (request.dw_error() == 0) return join(player, *guild);
    Player* inviter = player.realm.findPlayer(request.dw_dstroleid());
    if (!inviter) return;
    inviter->send(ID_COMMAND_GUILD_JoinRequestResult, [&](auto& result) {
        result.set_dw_error(declined);
        result.set_dw_inviterid(inviter->id);
        result.set_w_answername(player.name);
    });
}

// Leaving.

void remove(Player& member) {
    // The entry goes first, because the guild is reached through the pointer that the next line
    // clears. Onlookers are told last so that they see the player without a guild.
    member.guild->members.erase(&member);
    member.guild = nullptr;
    showToOnlookers(member);
}

void leave(Player& player) {
    // A leader can't leave. He has to hand the guild over first, or dissolve it.
    if (!allows(player, player.guild && !isLeader(player))) return;
    // The news is sent before the removal, while the leaving player still counts among the
    // members.
    sendToEach(membersOf(*player.guild), ID_COMMAND_GUILD_LeaveResult, [&](auto& news) {
        news.set_dw_srcroleid(player.id);
        news.set_role_name(player.name);
    });
    remove(player);
}

void expel(Player& player, const SIC_Guild_Fire& request) {
    Player* fellow = fellowOf(player, request.dw_roleid());
    // A deputy may expel another deputy, since fellowOf leaves out only the leader and the player
    // himself.
    if (!allows(player, fellow && isOfficer(player))) return;
    sendToEach(membersOf(*player.guild), ID_COMMAND_GUILD_FireMember, [&](auto& news) {
        news.set_dw_dstroleid(fellow->id);
        news.set_role_name(player.name);
    });
    remove(*fellow);
}

void dissolve(Player& player) {
    if (!allows(player, isLeader(player))) return;
    // The loop below needs this separate list, because remove erases from the guild's own map as
    // it goes.
    const std::vector<Player*> members = membersOf(*player.guild);
    sendToEach(members, ID_COMMAND_GUILD_DissolutionResult);
    // Afterwards the guild remains in the realm without members. It must not be erased there, for
    // ids are places in that container; having no members is what marks it as gone.
    for (Player* member : members) remove(*member);
}

// Governing.

void appoint(Player& player, const SIC_Guild_Appoint& request) {
    Player* fellow = fellowOf(player, request.dw_roleid());
    const int position = request.e_pos();
    // Leadership can't be given this way, or there would be two leaders; handOver is the way to do
    // it. The position must also be one that the guild has, including those added by editPosition.
    if (!allows(player, fellow && isLeader(player) && position != Guild::leader &&
                            player.guild->positions.contains(position)))
        return;
    player.guild->members[fellow] = position;
    sendToEach(membersOf(*player.guild), ID_COMMAND_GUILD_AppointmentResult, [&](auto& news) {
        news.set_dw_srcroleid(player.id);
        news.set_src_name(player.name);
        news.set_dw_dstroleid(fellow->id);
        news.set_dst_name(fellow->name);
        news.set_e_guildpos(position);
    });
}

void handOver(Player& player, const SIC_Guild_Handover& request) {
    Player* fellow = fellowOf(player, request.dw_roleid());
    if (!allows(player, fellow && isLeader(player))) return;
    // Both entries change before anything is sent, so that the guild again has exactly one leader
    // when the members hear of it.
    player.guild->members[&player] = Guild::deputy;  // as the clients take it
    player.guild->members[fellow] = Guild::leader;
    sendToEach(membersOf(*player.guild), ID_COMMAND_GUILD_TrunoverResult, [&](auto& news) {
        news.set_dw_srcroleid(player.id);
        news.set_scr_name(player.name);
        news.set_dw_dstroleid(fellow->id);
        news.set_dst_name(fellow->name);
    });
}

void editPosition(Player& player, const SIC_GUILD_EditPosInfo& request) {
    enum Edit { add, rename, erase };
    if (!allows(player, isLeader(player))) return;
    auto& positions = player.guild->positions;
    // A new position gets the highest number plus one, whatever number was requested: with 6 as
    // the highest it becomes 7. This needs at least one position to exist, which the limit on
    // erasing below helps to keep true.
    const int number = request.edit_type() == add ? positions.rbegin()->first + 1 : request.dw_pos();
    // Adding and renaming are the same write, as the map creates a missing number and overwrites a
    // present one.
    if (request.edit_type() != erase) {
        positions[number] = request.w_posname();
    } else if (allows(player, number > Guild::elite)) {
        positions.erase(number);
    }
    // The full list goes to all members, even after a refused erasure, so each client ends up with
    // what the guild really has.
    for (Player* member : membersOf(*player.guild)) sendPositions(*member);
}

// An officer's decision, which all members hear.
template <class Command, class Decision>
void decide(Player& player, Command command, Decision decision) {
    // Nothing is changed or sent unless this passes. The decision then both alters the guild and
    // fills the message, whose type comes from the command.
    if (!allows(player, isOfficer(player))) return;
    typename Command::Received news;
    decision(*player.guild, news);
    sendToEach(membersOf(*player.guild), command, news);
}

void setTenet(Player& player, const SIC_GUILD_ChangeTenet& request) {
    // The assignment happens inside the call and yields the stored value, so the members hear
    // exactly what the guild now holds. The three setters below work alike.
    decide(player, ID_COMMAND_GUILD_ChangeTenetResult,
           [&](Guild& guild, auto& news) { news.set_w_tenet(guild.tenet = request.w_tenet()); });
}

void setBoard(Player& player, const SIC_Guild_NewBring& request) {
    decide(player, ID_COMMAND_GUILD_Advertisement,
           [&](Guild& guild, auto& news) { news.set_w_text(guild.board = request.w_newbring()); });
}

void setLeastLevel(Player& player, const SIC_Guild_ChangeApplyLevel& request) {
    decide(player, ID_COMMAND_GUILD_MinApplyLevel,
           [&](Guild& guild, auto& news) { news.set_n_joinlevel(guild.leastLevel = request.n_level()); });
}

void setOpenness(Player& player, const SIC_Guild_ExamineSet& request) {
    decide(player, ID_COMMAND_GUILD_ExamineSetResult,
           [&](Guild& guild, auto& news) { news.set_b_pass(guild.takesEverybody = request.b_pass()); });
}

void levelUp(Player& player) {
    // From level 4 a guild can still rise to 5; at 5 the request is refused. The level has to be
    // tested here, because decide checks only the rank.
    if (!allows(player, isOfficer(player) && player.guild->level < highestLevel)) return;
    decide(player, ID_COMMAND_GUILD_Upgrade,
           [](Guild& guild, auto& news) { news.set_by_newlevel(++guild.level); });
    // The second message describes the whole guild and must follow the first, whose decision
    // raises the level.
    decide(player, ID_COMMAND_GUILD_LevelUP,
           [](Guild& guild, auto& news) { describe(guild, news.mutable_s_guildinfo()); });
}

}  // namespace

// Doesn't check the name, the fee or whether the leader already has a guild; found does so before
// calling.
Guild& foundGuild(Player& leader, const std::string& name) {
    auto& guilds = leader.realm.guilds;
    // The id is the new guild's place plus one, so the first gets 1. Players and relations keep
    // pointers to guilds, so the container must not move its elements when it grows.
    Guild& guild = guilds.emplace_back(Guild{.id = 1 + static_cast<int>(guilds.size()), .name = name});
    withdrawApplications(leader);
    // The leader has to be entered before anything is sent, because describe dereferences him.
    guild.members[&leader] = Guild::leader;
    leader.guild = &guild;
    sendGuild(leader);
    showToOnlookers(leader);
    return guild;
}

Guild* findGuild(Realm& realm, int id) {
    // An id of 0 or less wraps round to a huge index, so the single comparison with the size turns
    // down ids that are too low as well as too high.
    const size_t index = id - 1;
    return index < realm.guilds.size() && !realm.guilds[index].members.empty() ? &realm.guilds[index]
                                                                               : nullptr;
}

Guild* findGuild(Realm& realm, const std::string& name) {
    for (Guild& guild : realm.guilds) {
        // Dissolved guilds don't match, so their names are free for a new founding.
        if (guild.name == name && !guild.members.empty()) return &guild;
    }
    return nullptr;
}

void addGuildRules(Realm& realm) {
    realm.topics[Topic::guild] = sendGuild;
    realm.on(ID_COMMAND_GUILD_C_GetAllGuildInfo, listGuilds);
    realm.on(ID_COMMAND_GUILD_C_GetAllMember, listMembers);
    realm.on(ID_COMMAND_GUILD_C_GetAllGuildRecruiltInfo, listApplicants);
    realm.on(ID_COMMAND_GUILD_C_GetTenet, sendTenet);
    realm.on(ID_COMMAND_GUILD_C_GetGuildBoardInfo, sendBoard);
    realm.on(ID_COMMAND_GUILD_C_GetName, sendName);
    realm.on(ID_COMMAND_GUILD_C_Create, found);
    realm.on(ID_COMMAND_GUILD_C_JoinGuildInRecruit, apply);
    realm.on(ID_COMMAND_GUILD_C_CancelGuildInRecruit, withdraw);
    realm.on(ID_COMMAND_GUILD_C_AgreeJoin, approve);
    realm.on(ID_COMMAND_GUILD_C_RefuseJoin, decline);
    realm.on(ID_COMMAND_GUILD_C_RequestYouJoinByID, inviteById);
    realm.on(ID_COMMAND_GUILD_C_RequestYouJoinByName, inviteByName);
    realm.on(ID_COMMAND_GUILD_C_JoinRequest, answerInvitation);
    realm.on(ID_COMMAND_GUILD_C_LeaveGuild, leave);
    realm.on(ID_COMMAND_GUILD_C_Fire, expel);
    realm.on(ID_COMMAND_GUILD_C_Dissolution, dissolve);
    realm.on(ID_COMMAND_GUILD_C_Appoint, appoint);
    realm.on(ID_COMMAND_GUILD_C_Handover, handOver);
    realm.on(ID_COMMAND_GUILD_C_EditPosInfo, editPosition);
    realm.on(ID_COMMAND_GUILD_C_ChangeTenet, setTenet);
    realm.on(ID_COMMAND_GUILD_C_NewBring, setBoard);
    realm.on(ID_COMMAND_GUILD_C_ChangeApplyLevel, setLeastLevel);
    realm.on(ID_COMMAND_GUILD_C_ExamineSet, setOpenness);
    realm.on(ID_COMMAND_GUILD_C_BeginLevelUp, levelUp);
    // One handler serves both events, since the entry it sends carries the online state as it
    // stands at that moment.
    realm.loaded.connect(showToFellows);
    realm.left.connect(showToFellows);
}

}  // namespace sandbox
