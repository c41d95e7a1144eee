// The names that the game proposes for a new role, from the three lists of "createname.txt".
#pragma once

#include <optional>
#include <random>
#include <string>
#include <vector>

class RoleNames {
public:
    // Leaves out what no role may be called, or what can't be shown.
    void read();

    // Half of the time two parts, else a whole name; nothing when there is no whole one.
    std::optional<std::string> draw();

private:
    using List = std::vector<std::string>;

    std::string drawFrom(const List& list);

    List m_firstParts, m_secondParts, m_wholeNames;
    std::minstd_rand m_chance{std::random_device()()};
};
