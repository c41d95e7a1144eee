// The client's half of the server's watch over how fast it runs. Every three seconds it tells the server what
// it takes the server's clock to be; it freezes the player when ordered to, and frees him again once the
// server's clock has moved on far enough.
#pragma once

#include <cstdint>
#include <ctime>

#include "base/clock.h"

class RateCheck {
public:
    void update(float seconds);  // every frame in the world

    // The exchange of clocks. `now` is the device's, in seconds; the server's counts milliseconds.
    int64_t estimate(int64_t now = timeout_gettime());  // 0 before the first reply
    void send();
    void takeReply(int64_t serverTick, int64_t now = timeout_gettime());
    void forgetClock();  // with the connection, as the next server has its own; a freeze then counts anew

    // The server's orders.
    void freeze();
    void setReleaseWindow(int seconds);
    void releaseAndHold(int seconds);  // no exchange for so long

    // For developers, when called every frame: tips that count the frames of each second.
    void showFrameRate(float seconds);

private:
    static constexpr int usualReleaseWindow = 60;
    static constexpr int64_t longDelay = 1000;

    void sendTick(int64_t tick);
    void release();

    // The exchange.
    float m_sinceSend = 0;
    int64_t m_sendSecond = 0;
    int64_t m_sendMillisecond = 0;
    int m_holdTime = 0;  // seconds

    // The reply that came fastest: the server's clock, the device's second then, and its delay one way.
    int64_t m_tickBase = 0;
    int64_t m_baseSecond = 0;
    int64_t m_bestDelay = longDelay;

    // Estimates that follow each other too fast tell the server that the client runs ahead.
    int64_t m_lastEstimateSecond = 0;
    int m_quickEstimates = 0;

    // The freeze, on the server's clock.
    bool m_freezeStartPending = false;
    int64_t m_freezeStart = 0;
    int64_t m_freezeNow = 0;
    int m_releaseWindow = usualReleaseWindow;  // seconds
    float m_sinceReleaseTest = 0;

    time_t m_countedSecond = 0;
    int m_countedFrames = 0;
};
