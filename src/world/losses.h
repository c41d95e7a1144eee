// What the managers forget when a new connection begins, and the scripts' windows still show. The windows
// hear of it as they would in play, once the role is back and they can ask the managers and the server again;
// but not of what the server has told anew by then.
#pragma once

#include <array>
#include <cstdint>

class Losses {
public:
    void note();                 // before the managers forget
    void update(float seconds);  // every frame in the world

private:
    enum Kind {
        tradeInvitations,
        teamRequests,
        friendRequests,
        allianceOffers,
        ownStall,
        visitedStall,
        betterEquipment,
        marketGoods,
        petState,
        team,
        kinds
    };
    using Belongings = std::array<int64_t, kinds>;  // the stalls by their keepers' ids; 0: nothing to lose

    static Belongings look();
    static void tell(int kind, int64_t lost);

    Belongings m_lost{};      // and not told yet
    float m_sinceReturn = 0;  // seconds
};
