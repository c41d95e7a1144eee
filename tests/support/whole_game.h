// The whole client against the sandbox's living servers and its web, all on free ports. The test is the
// player:
//
//     TEST_F(WholeGame, AMageLooksAround) {
//         enterWorld("青岚", mage);
//         give(roleOnServer(), makeItem(servers.realm(), 3007));  // sandbox/servers/rules.h
//         ASSERT_TRUE(comesTo("星纹法袍"));
//         program.screenshot("robe");
//     }
//
// The servers run in the program's frames; a second player is a WirePlayer on `servers.port()`.
#pragma once

#include "sandbox/servers/servers.h"
#include "sandbox/web.h"
#include "support/client_program.h"
#include "support/stage.h"

class WholeGame : public testing::Test {
protected:
    enum Job { warrior, mage, taoist };
    enum Sex { man, woman };

    WholeGame();

    // The way in. Each step takes those before it that are missing, and ends on the screen that it names.
    // Before the first, files may be written with program.write.
    void openServerList();
    void openLoginScreen();  // with the form for a new account closed
    void logIn(const std::string& account = "guest", const std::string& password = "secret");  // the roles
    void createRole(const std::string& name, Job job = warrior, Sex sex = man);
    // With the selected role; an account that has none makes this one. The map is loaded, the role stands.
    void enterWorld(const std::string& name = "青岚", Job job = warrior, Sex sex = man);
    void askToLogIn(const std::string& account, const std::string& password);  // whatever the answer

    // Looking at the screen and touching it. Things are found by their name or text, as the program finds
    // them.
    bool comesTo(const std::string& nameOrText);                     // waits for it
    void tap(const std::string& nameOrText);                         // fails the test when it isn't there
    void type(const std::string& boxName, const std::string& text);  // in place of what stands there
    std::string textOf(const std::string& boxName) const;
    bool isEnabled(const std::string& buttonName) const;
    void play(float seconds);                  // of the game's time, a tenth of a second at a time
    void photograph(const std::string& name);  // once the films and pictures have had a moment to arrive

    sandbox::Player& roleOnServer();  // the one that was chosen

    sandbox::Servers servers;
    sandbox::Web web;
    ClientProgram program;

private:
    bool isOn(const std::string& sceneName) const;
    bool hurry(const std::function<bool()>& condition);  // without drawing, and in long frames
};
