// A player in the world, and a table of what happens with what must come of it:
//
//     expect({{"ID_COMMAND_Team_Destroy dw_error: 1", "tip(#203)"},
//             {[&] { team.LeaveTeam(); }, "1828()"},
//             {"Team_GetTeamMeberNum()", "0"}});
//
// A step is the server's messages, a deed, or a script's expression. What comes of it is told in this order:
// the scripts' events, the expression's results, the new lines of the chat, the requests. Every numbered text
// reads as its number.
#pragma once

#include <functional>

#include "support/in_world.h"
#include "support/script_values.h"

class Exchanges : public InWorld {
protected:
    struct Step {
        Step(const char* messages, std::string outcome) : messages(messages), outcome(std::move(outcome)) {}
        Step(std::string messages, std::string outcome)
            : messages(std::move(messages)), outcome(std::move(outcome)) {}
        Step(std::function<void()> deed, std::string outcome)
            : deed(std::move(deed)), outcome(std::move(outcome)) {}

        std::string messages;
        std::function<void()> deed;
        std::string outcome;
    };

    // Enters the world and listens to the events, each of which is then told by its short name.
    void start(const std::map<std::string, std::string>& shortNames);
    void expect(const std::vector<Step>& steps);
    std::string outcome(const std::string& results = "");  // since the last look

private:
    std::map<std::string, std::string> m_shortNames;
    uint32_t m_lastLine = 0;
};
