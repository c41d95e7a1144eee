/*
 * Subscribes a small manager to server messages through net::Handlers and plays frames to it from
 * a sandbox server, while static assertions pin down which pairs of command and message compile.
 * Duel writes each call into one string, so a test sees both which handlers ran and in what order.
 * Its handlers also stop and restart the subscription while a message is being delivered.
 */
#include "net/messages.h"

#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "support/connection.h"

using sandbox::GameServer;

// A manager as they all are.
class Duel {
public:
    void init() {
        // Two handlers share one command and must run in the order of this list. A handler may
        // take the message or, like the last two, nothing.
        m_handlers.start(this, {{ID_COMMAND_WORD_RoleDead, &Duel::onRoleDead},
                                {ID_COMMAND_WORD_RoleDead, &Duel::onAnyDeath},
                                {ID_COMMAND_WORD_trigger_unlock, &Duel::onUnlock}});
    }
    void destroy() { m_handlers.stop(); }

    std::string heard;

private:
    void onRoleDead(const SIS_WORD_RoleDead& message) {
        heard += "dead " + std::to_string(message.dw_roleid()) + ", ";
        // Role 2 ends the subscription in the middle of a delivery, so onAnyDeath must not run for
        // the same message.
        if (message.dw_roleid() == 2) destroy();  // its own handler among them
    }
    void onAnyDeath() { heard += "any, "; }
    void onUnlock() {
        heard += "unlock, ";
        // Stopping and starting again inside a handler must neither call it twice for this message
        // nor lose later ones.
        destroy();
        init();
    }

    net::Handlers m_handlers;
};

template <class Command, class Message>
concept CanSend = requires(Command command, Message message) {
    net::send(command, message);
};
template <class Command>
concept CanSendAlone = requires(Command command) {
    net::send(command);
};
template <class Command, class Argument>
concept CanHandle = std::is_constructible_v < net::Handler<Duel>,
        Command,
void (Duel::*)(const Argument&) > ;
// The command constants have types of their own, which the concepts need without the const.
#define TYPE(COMMAND) std::remove_const_t<decltype(COMMAND)>

// The compiler refuses a message that isn't the command's, and a command that doesn't travel that way.
static_assert(CanSend<TYPE(ID_COMMAND_WORD_C_Stand), SIC_WORD_Stand>);
static_assert(!CanSend<TYPE(ID_COMMAND_WORD_C_Stand), SIC_WORD_TouchRun>);
static_assert(!CanSend<TYPE(ID_COMMAND_WORD_RoleDead), SIS_WORD_RoleDead>);
static_assert(CanSendAlone<TYPE(ID_COMMAND_Skill_C_PetRest)> && !CanSendAlone<TYPE(ID_COMMAND_WORD_C_Stand)>);
static_assert(CanHandle<TYPE(ID_COMMAND_WORD_RoleDead), SIS_WORD_RoleDead>);
static_assert(!CanHandle<TYPE(ID_COMMAND_WORD_RoleDead), SIS_WORD_RoleRevive>);
static_assert(!CanHandle<TYPE(ID_COMMAND_WORD_C_Stand), SIC_WORD_Stand>);

TEST_F(Connection, AManagerListsItsHandlersOnce) {
    GameServer server;
    ASSERT_TRUE(connect(server));
    Duel duel;
    auto play = [&](int role) {
        SIS_WORD_RoleDead death;
        death.set_dw_roleid(role);
        server.send(ID_COMMAND_WORD_RoleDead, death);
        server.sendBytes(GameServer::frame(ID_COMMAND_WORD_trigger_unlock, ""));
        server.sendBytes(GameServer::frame(ID_COMMAND_WORD_ShutDownTime, ""));  // nobody listens
        // The loop counts messages, not handler calls, so it also ends when nobody listens.
        // Reading the count sets it back, hence the sum.
        for (size_t count = 0; count < 3; count += client.getHeartCount()) client.step(0);
        return std::exchange(duel.heard, "");
    };
    EXPECT_EQ(play(1), "");
    duel.init();
    // A second start must not double the handlers: each word appears once below.
    duel.init();
    EXPECT_EQ(play(1), "dead 1, any, unlock, ");
    EXPECT_EQ(play(2), "dead 2, ") << "stopped by its own handler";
    duel.init();
    EXPECT_EQ(play(1), "dead 1, any, unlock, ");
    duel.destroy();
    duel.destroy();
    EXPECT_EQ(play(1), "");
}
