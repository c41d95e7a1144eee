// The player on an empty map of 40 x 30 cells with the walls that a test asks for, and with skills and buffs
// of every kind. Nothing is drawn. Cells are counted from the one where the player starts.
#pragma once

#include "support/in_world.h"

namespace TestSkill {
enum : int {
    blow = 101,            // the plain attack
    thrust = 1010301,      // two cells far
    fireStrike = 1010401,  // charged first; its buff has the same id
    charge = 1010701,
    fireball = 1020101,  // at the selected role within 6 cells, for 8 of mana; stiff for half a second
    lance = 1020401,     // only on a mount
    storm = 1020501,     // on the ground
    flame = 1020601,     // straight ahead
    shield = 1020301,    // its buff has the same id
    heal = 1030101,      // the selected role or the player
};
}

namespace TestBuff {
enum : int { root = 11, silence, blindness, lastingRoot };
}

class Arena : public InWorld {
protected:
    using Cells = std::vector<ZVMapPoint>;

    // The fields are those of InWorld::enter. The cells from (5, 5) to (6, 6) are a trigger.
    void enterArena(const Cells& walls = {}, const std::string& stateFields = "");
    static Cells wall(const ZVMapPoint& from, const ZVMapPoint& to);  // a filled rectangle
    static void learn(std::initializer_list<int> skills);
    void addBuff(int id, int64_t roleId = ownId);
    void removeBuff(int id, int64_t roleId = ownId);

    static engine::Vec2 at(const ZVMapPoint& offset) { return middle(startCell + offset); }
    static ZVMapPoint offsetOf(const engine::Vec2& position);
    static ZVMapPoint here() { return offsetOf(player().getPosition()); }

    // Game time in small steps.
    void pass(float seconds);
    bool passUntil(const std::function<bool()>& condition, float seconds = 20);
    void passUntilStill();

    // What the client has sent since the last look. As a text, its steps, casts and triggers:
    // "run 2,0; walk 3,1; 101 on 7 at 4,1; trigger 1". A step must be a walk of one cell or a run of two.
    std::vector<Person::BaseMsg> takeSent();
    std::string sent();
    static std::string lastTip();
};
