// A player at the game's own windows, against the sandbox's living servers. He starts in the village:
//
//     TEST_F(Playing, TheBagOpens) {
//         give(hero, makeItem(servers.realm(), 3006));  // sandbox/servers/rules.h
//         enter();
//         tap("OpenQXBag");
//         EXPECT_TRUE(comesTo("整理"));
//         photograph("bag");
//     }
//
// Things are found by their name or text; "A/B" is the B inside an A. An error of a script fails the test.
#pragma once

#include <gtest/gtest.h>

#include "role/role_manager.h"
#include "sandbox/servers/rules.h"
#include "sandbox/servers/servers.h"
#include "support/client_program.h"
#include "support/stage.h"

class Playing : public testing::Test {
protected:
    static constexpr int village = 1001, wood = 1002;

    explicit Playing(int profession = sandbox::Player::warrior);

    void enter();  // returns once the map is loaded and the role stands

    // Time passes in fast motion, without drawing.
    void play(float seconds);
    bool playUntil(const std::function<bool()>& condition, float seconds = 60);
    void react();  // a moment, in which the servers have answered whatever was asked

    // Looking at the screen.
    engine::Node* find(const std::string& path) const;
    bool isShown(const std::string& path) const { return find(path) != nullptr; }
    bool comesTo(const std::string& path);  // waits for it
    void photograph(const std::string& name);

    // Touching the screen. A tap waits for its thing, and leaves the game a moment to answer.
    void tap(const std::string& path);
    void tapAt(const engine::Vec2& point);
    // The finger rests for so many seconds before it moves, and after.
    void drag(const engine::Vec2& from, const engine::Vec2& to, float before = 0, float after = 0);
    void tapCreature(int64_t id);
    void tapItem(int typeId);  // its slot in the open bag
    void type(const std::string& boxName, const std::string& text);
    void strike(char key);

    static LocalPlayer& player() { return *RoleManager::getInstance().getLocalPlayer(); }
    sandbox::Item* itemOfType(int typeId);  // one of the hero's, or null
    sandbox::Native& native(int typeId);    // the first of that type

    ClientProgram program;
    sandbox::Servers servers;
    sandbox::Player& hero;     // the own role, as the servers have it
    std::map<int, int> asked;  // how often the clients have sent each command

private:
    void waitForPictures();
};
