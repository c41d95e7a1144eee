// Teams: inviting, applying, leaving, and what members know of each other wherever they are.
#include "proto/Game_Team.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/public_message_defind.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// Counts the leader too. A team of 12 can still take one more, a team of 13 is full.
constexpr size_t mostMembers = 13;

// The numbers go to the client as dw_error. noError must stay 0, because callers test an error as
// a truth value.
enum TeamError {
    noError = 0,
    notLeader = 1,
    noSuchTeam = 2,
    hasTeam = 3,
    isFull = 4,
    otherHasTeam = 7,
    away = 8,
    declined = 15,
    refused = 17
};

bool leads(const Player& player) {
    return player.team && player.team->leader == &player;
}

// Why the other one can't come into the team, or into one that is made for him.
TeamError errorOfJoining(const Player* other, const Team* team) {
    // Somebody without a link has nobody behind him who could answer, so he counts as away just
    // like an unknown player.
    if (!other || !other->link) return away;
    if (other->team) return otherHasTeam;
    // A null team stands for one that will be founded when the invited player agrees, so it can't
    // be full.
    return team && team->members.size() >= mostMembers ? isFull : noError;
}

// Telling.

// The player himself hears 0 for no team, the others -1.
void showTeam(Player& player) {
    for (Player* viewer : view(player)) {
        viewer->send(ID_COMMAND_Team_SetLeader, [&](auto& state) {
            state.set_dw_roleid(player.id);
            state.set_dw_teamid(player.team ? player.team->id : viewer == &player ? 0 : -1);
            state.set_b_leader(leads(player));
        });
    }
}

void introduce(Player& member, Player& to) {
    to.send(ID_COMMAND_Team_MemberInfo, [&](auto& info) {
        // Members may be on other maps, so the place goes out with its map's id. The map's y is
        // the client's z.
        const engine::Vec2 place = member.map->centreOf(member.cell);
        info.set_dw_roleid(member.id);
        info.set_w_name(member.name);
        info.set_w_guild_name(guildNameOf(member));
        info.set_e_classex(member.profession);
        info.set_by_sex(member.sex);
        info.set_n_level(member.level);
        info.set_n_maxhp(member.attributes[Attribute::maxHp]);
        info.set_n_hp(member.attributes[Attribute::hp]);
        info.set_n_maxmp(member.attributes[Attribute::maxMp]);
        info.set_n_mp(member.attributes[Attribute::mp]);
        info.set_dw_mapid(member.map->id);
        info.set_f_x(place.x);
        info.set_f_z(place.y);
        info.set_b_online(member.isPresent);
        info.set_b_leader(leads(member));
    });
}

// A copy in the order of joining, empty for a player without a team. Callers can therefore loop
// over it without asking for a team first, and erasing the player from it leaves the team as it
// is.
std::vector<Player*> matesOf(Player& player) {
    std::vector<Player*> mates = player.team ? player.team->members : std::vector<Player*>();
    std::erase(mates, &player);
    return mates;
}

void introduceToMates(Player& player) {
    for (Player* mate : matesOf(player)) introduce(player, *mate);
}

// Tells the player about his team: his own state first, then the leader, then each mate. The mates
// learn nothing about him here; join() and comeBack() see to that.
void sendTeam(Player& player) {
    if (!player.team) return;
    showTeam(player);
    player.send(ID_COMMAND_Team_SetInfo, [&](auto& info) {
        const Player& leader = *player.team->leader;
        info.set_dw_teamid(player.team->id);
        info.set_dw_leader_id(leader.id);
        info.set_sz_leader_name(leader.name);
        info.set_sz_leader_guild_name(guildNameOf(leader));
    });
    for (Player* mate : matesOf(player)) introduce(*mate, player);
}

// The mates have known the player since he joined, so they only hear that he is online again,
// while he needs the whole team anew.
void comeBack(Player& player) {
    sendTeam(player);
    sendToEach(matesOf(player), ID_COMMAND_Team_MemberOnline,
               [&](auto& news) { news.set_dw_roleid(player.id); });
}

// Also to those who see the player: what they hear of several attributes at once doesn't count for the team.
void shareShape(Player& player) {
    for (Player* mate : matesOf(player)) {
        // One message for each attribute and mate: in a team of 4, a change of shape sends 12.
        for (auto id : {Attribute::maxHp, Attribute::hp, Attribute::maxMp, Attribute::mp}) {
            mate->send(ID_COMMAND_WORD_SingleRemoteAttChange, [&](auto& change) {
                change.set_dw_roleid(player.id);
                change.set_e_type(id);
                change.set_n_value(player.attributes[id]);
            });
        }
    }
}

void sharePlaces(Realm& realm) {
    // Players without a team cost no message, since matesOf() gives them an empty list.
    for (Player* player : everybody(realm)) {
        sendToEach(matesOf(*player), ID_COMMAND_Team_MemberPos, [&](auto& place) {
            place.set_dw_roleid(player->id);
            place.set_dw_mapid(player->map->id);
            place.set_f_x(player->map->centreOf(player->cell).x);
            place.set_f_z(player->map->centreOf(player->cell).y);
        });
    }
}

// Joining.

void join(Player& player, Team& team) {
    // Player::team and Team::members must always agree, and both must be set before the messages,
    // which read them. Whether there is room, and whether the player is free, has to be checked by
    // the caller.
    player.team = &team;
    team.members.push_back(&player);
    sendTeam(player);
    introduceToMates(player);
}

void create(Player& player) {
    // The answer must come before join(): afterwards player.team would be set and a success would
    // read as hasTeam.
    player.send(ID_COMMAND_Team_Create,
                [&](auto& result) { result.set_dw_error(player.team ? hasTeam : noError); });
    if (player.team) return;
    auto& teams = player.realm.teams;
    // Ids start at 1 because showTeam() uses 0 for no team. Emptied teams stay in the list, so its
    // size gives a fresh id: after two teams the third gets 3. The leader is set at once, since
    // join() already reads him.
    join(player, teams.emplace_back(Team{.id = 1 + static_cast<int>(teams.size()), .leader = &player}));
}

void invite(Player& player, const SIC_Team_InviteYouJoin& request) {
    Player* other = player.realm.findPlayer(request.dw_destroleid());
    // The id goes first; the name counts only when no player has that id.
    if (!other) other = player.realm.findPlayer(request.w_rolename());
    if (other == &player) return;
    // A player without a team may invite too, and the team is founded once somebody agrees. Within
    // a team only the leader may.
    const TeamError error = player.team && !leads(player) ? notLeader : errorOfJoining(other, player.team);
    if (error) {
        return player.send(ID_COMMAND_Team_InviteByLeader,
                           [&](auto& refusal) { refusal.set_dw_error(error); });
    }
    // answerInvitation() accepts a reply only if this note exists, so it is made before the other
    // one hears of the invitation.
    noteQuestion(*other, ID_COMMAND_Team_InviteYouJoin, player.id);
    sendToEach(std::array{&player, other}, ID_COMMAND_Team_InviteYouJoin, [&](auto& invitation) {
        invitation.set_dw_leaderid(player.id);
        invitation.set_dw_destroleid(other->id);
        invitation.set_w_selfrolename(player.name);
    });
}

void answerInvitation(Player& player, const SIC_Team_InviteReply& request) {
    Player* inviter = player.realm.findPlayer(request.dw_leaderid());
    if (!inviter || !takeQuestion(player, ID_COMMAND_Team_InviteYouJoin, inviter->id)) return;
    // Checked again, because since the invitation the team may have filled up or the player may
    // have joined another.
    const TeamError error = request.b_agree() ? errorOfJoining(&player, inviter->team) : declined;
    const bool joins = !error && inviter->isPresent;
    inviter->send(ID_COMMAND_Team_InviteResult, [&](auto& result) {
        result.set_w_name(player.name);
        result.set_b_agree(joins);
        result.set_dw_error(error);
    });
    if (!joins) return;
    // Founded only now, so that an invitation that is declined leaves no team of one behind. The
    // inviter becomes its leader.
    if (!inviter->team) create(*inviter);
    join(player, *inviter->team);
}

void apply(Player& player, const SIC_Team_ApplyJoin& request) {
    const Player* member = player.realm.findPlayer(request.dw_applyid());
    // The player may apply through any member of the team, not just its leader. His own team is
    // checked first, so errorOfJoining() is left to find whether he can be reached and whether
    // there is room.
    const TeamError error = player.team                ? hasTeam
                            : !member || !member->team ? noSuchTeam
                                                       : errorOfJoining(&player, member->team);
    player.send(ID_COMMAND_Team_ApplySendResult, [&](auto& result) { result.set_dw_error(error); });
    if (error) return;
    noteQuestion(*member->team->leader, ID_COMMAND_Team_PlayerApplyYou, player.id);
    member->team->leader->send(ID_COMMAND_Team_PlayerApplyYou, [&](auto& application) {
        application.set_w_sendername(player.name);
        st_ApplyRoleData* applicant = application.mutable_s_roledata();
        applicant->set_dw_roleid(player.id);
        applicant->set_e_classex(player.profession);
        applicant->set_by_sex(player.sex);
        applicant->set_n_level(player.level);
        applicant->set_guild_name(guildNameOf(player));
    });
}

void answerApplication(Player& player, const SIC_Team_ApplyJoinReply& request) {
    Player* applicant = player.realm.findPlayer(request.dw_destroleid());
    if (!applicant || !takeQuestion(player, ID_COMMAND_Team_PlayerApplyYou, applicant->id)) return;
    // Things may have changed since the application: the leadership may have passed on, the team
    // filled up or the applicant found another. Each of these ends as a refusal. On success he
    // hears of the team through join() instead.
    if (request.b_apply() && leads(player) && !errorOfJoining(applicant, player.team))
        return join(*applicant, *player.team);
    applicant->send(ID_COMMAND_Team_ApplyFailReason, [&](auto& refusal) {
        refusal.set_dw_applyroleid(applicant->id);
        refusal.set_dw_error(refused);
    });
}

void listTeams(Player& player) {
    player.send(ID_COMMAND_Team_MapTeamInfo, [&](auto& list) {
        for (const Team& team : player.realm.teams) {
            // A team that everybody has left stays in the list with its last leader, so the empty
            // ones are sorted out before he is read. A team is listed on the map where its leader
            // is, wherever the others are.
            if (team.members.empty() || team.leader->map != player.map) continue;
            st_MapTeamInfo* entry = list.add_s_data();
            entry->set_dw_leaderid(team.leader->id);
            entry->set_str_teamleadername(team.leader->name);
            entry->set_str_leader_guild_name(guildNameOf(*team.leader));
            entry->set_dw_member_count(team.members.size());
        }
        list.set_n_teamnum(list.s_data_size());
    });
}

// Parting.

void remove(Player& player) {
    // Needs a player who has a team. It neither tells the former mates nor picks a new leader;
    // callers do both beforehand, while the player still belongs to the team.
    std::erase(player.team->members, &player);
    player.team = nullptr;
    showTeam(player);
}

void leave(Player& player) {
    if (!player.team) return;
    Team& team = *player.team;
    // The leadership goes to the mate who joined first: if A leads A, B and C, B takes over. A
    // leader who is alone keeps it, and his team stays behind empty.
    if (leads(player) && team.members.size() > 1) team.leader = matesOf(player).front();
    // Sent before remove(), so the one who leaves hears it as well.
    sendToEach(team.members, ID_COMMAND_Team_Leave, [&](auto& news) {
        news.set_dw_roleid(player.id);
        news.set_dw_leaderid(team.leader->id);
    });
    remove(player);
}

Player* mateOfLeader(Player& leader, int64_t id) {
    Player* mate = leader.realm.findPlayer(id);
    // leads() comes first: it makes sure that there is a team, as otherwise two players without
    // one would pass as mates. Callers may use the leader's team whenever the result isn't null.
    return leads(leader) && mate && mate != &leader && mate->team == leader.team ? mate : nullptr;
}

void expel(Player& player, const SIC_Team_FireMember& request) {
    Player* mate = mateOfLeader(player, request.dw_destroleid());
    if (!mate) return;
    // The expelled member is still in the list here and so hears of it himself.
    sendToEach(player.team->members, ID_COMMAND_Team_Fire,
               [&](auto& news) { news.set_dw_destroleid(mate->id); });
    remove(*mate);
}

void handOver(Player& player, const SIC_Team_ChangeLeader& request) {
    Player* mate = mateOfLeader(player, request.dw_newleader());
    if (!mate) return;
    player.team->leader = mate;
    sendToEach(player.team->members, ID_COMMAND_Team_ChangeLeader, [&](auto& news) {
        news.set_dw_leaderid(player.id);
        news.set_dw_newleaderid(mate->id);
    });
}

void dissolve(Player& player) {
    if (!leads(player)) return;
    // A copy, because remove() erases from the team's own list, and player.team is null once the
    // leader himself has been removed.
    const std::vector<Player*> members = player.team->members;
    sendToEach(members, ID_COMMAND_Team_Destroy);
    for (Player* member : members) remove(*member);
}

}  // namespace

void addTeamRules(Realm& realm) {
    realm.on(ID_COMMAND_Team_C_Create, create);
    realm.on(ID_COMMAND_Team_C_InviteYouJoin, invite);
    realm.on(ID_COMMAND_Team_C_InviteReply, answerInvitation);
    realm.on(ID_COMMAND_Team_C_ApplyJoin, apply);
    realm.on(ID_COMMAND_Team_C_ApplyJoinReply, answerApplication);
    realm.on(ID_COMMAND_Team_C_GetOtherTeam, listTeams);
    realm.on(ID_COMMAND_Team_C_Leave, leave);
    realm.on(ID_COMMAND_Team_C_FireMember, expel);
    realm.on(ID_COMMAND_Team_C_ChangeLeader, handOver);
    realm.on(ID_COMMAND_Team_C_Destroy, dissolve);
    realm.loaded.connect(comeBack);
    // Going offline doesn't end the membership. The mates get the player's data once more,
    // including whether he is present.
    realm.left.connect(introduceToMates);
    realm.shapeChanged.connect(shareShape);
    realm.every(3, sharePlaces);
}

}  // namespace sandbox
