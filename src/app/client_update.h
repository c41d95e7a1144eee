// Drives the game: a tick every 17 ms steps the connection and the managers, and follows the screens from the
// start to the world and back. It also keeps the connection: it knows what a new one is for, tells the player
// of a lost one, and brings him back into the world.
//
// The state that the game's other folders read and write stands in "net/client_state.h".
#pragma once

#include <cstdint>

#include "base/clock.h"
#include "net/client_state.h"

class ClientUpdate {
public:
    static ClientUpdate& getInstance();

    // Starting and stopping, with the application. Stopping waits for all threads.
    void init();
    void destroy();
    void update(float seconds);

    // When the program left the screen, when it came back, and when the world's connection was lost: they
    // decide whether the player may come back.
    enum class Moment { enterBackground, enterForeground, disconnect, count };
    void SaveTime(Moment moment, int64_t time = timeout_gettime());

    // Told by the connection.
    void connected();
    void disconnected();

    void ReLinkGame();  // the player wants to come back
    // Goes back to the login screen at the end of the next tick.
    void gotoSeverListMsg() { ClientState::getInstance().m_bBackToLogin = true; }

private:
    void followGameState();
    void leaveWorld();
    void updateWorld(float seconds);

    void linkLost();
    void linkLostInWorld();
    void haltWorld();
    bool wasAwayTooLong(int64_t now) const;
    int64_t getTime(Moment moment) const { return m_times[static_cast<int>(moment)]; }

    bool m_worldWasLeft = false;  // as of the last tick; the world closes one tick after it is left
    int64_t m_times[static_cast<int>(Moment::count)] = {};
};
