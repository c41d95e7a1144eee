// The numbered texts of teams. Those that say "a member" follow the member's name.
#pragma once

namespace TeamText {

enum Id {
    teamFull = 200,
    alreadyMember = 201,
    alreadyInTeam = 202,
    notLeader = 203,
    noSuchMember = 205,
    memberOffline = 206,
    applicationSent = 214,
    youWereRemoved = 216,
    dissolved = 217,
    youLead = 218,
    aMemberLeads = 219,
    youLeft = 221,
    aMemberLeft = 222,
    aMemberIsBack = 223,
    aMemberWasRemoved = 237,
    invitationSent = 13043,
};

}  // namespace TeamText
