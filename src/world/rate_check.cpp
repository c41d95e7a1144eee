/*
 * Keeps a copy of the server's clock and measures freezes with it. takeReply stores a server tick
 * with the device's second, and estimate carries that pair forward for update to send. freeze asks
 * for a reply that sets m_freezeStart; later replies move m_freezeNow, and update releases the
 * player when the two are far enough apart. Both marks come from the server, so the device's clock
 * can't shorten a freeze.
 */
#include "world/rate_check.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/log.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/messages.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"

static constexpr int sendPeriod = 3;       // seconds
static constexpr int64_t giveaway = 5000;  // added to an estimate that the server should notice

// A steady clock, which setting the device's time doesn't move; it serves the measured delay, not
// the estimate.
static int64_t milliseconds() {
    using namespace std::chrono;
    return duration_cast<std::chrono::milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void RateCheck::update(float seconds) {
    m_sinceSend += seconds;
    if (m_sinceSend >= sendPeriod && ClientState::getInstance().m_bServerCheck) {
        m_sinceSend = 0;
        // A hold is counted in whole periods: 10 goes to 7, 4, 1 and 0, so sending starts again at
        // the fourth.
        m_holdTime = std::max(m_holdTime - sendPeriod, 0);
        if (m_holdTime == 0) send();
    }

    m_sinceReleaseTest += seconds;
    if (m_sinceReleaseTest < 1) return;
    m_sinceReleaseTest = 0;
    const bool measured = !m_freezeStartPending && m_freezeStart >= 1 && m_freezeNow >= 1;
    // In milliseconds: a window of 60 needs more than 60000. A window set by the server lasts for
    // one such release, then the usual one returns.
    if (measured && m_freezeNow - m_freezeStart > m_releaseWindow * int64_t{1000}) {
        release();
        m_releaseWindow = usualReleaseWindow;
    }
}

int64_t RateCheck::estimate(int64_t now) {
    if (m_tickBase < 1 || m_baseSecond < 1) return 0;
    // A base of 100000 taken at second 50 gives 103000 at second 53.
    int64_t tick = (now - m_baseSecond) * 1000 + m_tickBase;
    const int64_t sinceLast = now - std::exchange(m_lastEstimateSecond, now);
    if (sinceLast < -1) tick += giveaway;  // the device's clock was set back
    if (sinceLast >= sendPeriod) {
        // One estimate that follows too soon is let pass. Of those at seconds 10, 12 and 14 the
        // third gets the extra 5000.
        m_quickEstimates = 0;
    } else if (m_quickEstimates++ > 0) {
        tick += giveaway;
    }
    return tick;
}

void RateCheck::send() {
    sendTick(estimate());
    m_sendMillisecond = milliseconds();
}

void RateCheck::sendTick(int64_t tick) {
    SIS_Word_TickCount message;
    message.set_tick_count(tick);
    net::send(ID_COMMAND_WORD_CS_TickCount, message);
    m_sendSecond = timeout_gettime();
}

void RateCheck::takeReply(int64_t serverTick, int64_t now) {
    if (m_sendSecond == 0) return engine::log("The server's clock came unasked");
    if (m_sendMillisecond != 0)
        raiseLuaEvent(LuaEvent::UPDATE_DELAYTIME, "%ll", (milliseconds() - m_sendMillisecond) / 2);

    const int64_t delay = (now - m_sendSecond) * 500, tick = serverTick - delay;
    const bool frozen = MapManager::getInstance().GetJoyCheatSleep();
    if (frozen) m_freezeNow = tick;
    // The first reply during a freeze becomes its start, however slow it was.
    const bool measuresFreeze = m_freezeStartPending && (frozen || delay < m_bestDelay);
    if (measuresFreeze) {
        m_freezeStart = tick;
        m_freezeStartPending = false;
    }
    // Otherwise a slower reply doesn't replace the base, unless there is none yet.
    if (measuresFreeze || delay < m_bestDelay || m_tickBase == 0) {
        m_tickBase = tick;
        m_bestDelay = delay;
        m_baseSecond = now;
    }
}

void RateCheck::forgetClock() {
    // With m_sendSecond at 0, a late reply from the old connection is refused by takeReply.
    m_sendSecond = m_sendMillisecond = 0;
    m_tickBase = m_baseSecond = 0;
    m_bestDelay = longDelay;
    m_lastEstimateSecond = m_quickEstimates = 0;
    m_freezeStartPending = MapManager::getInstance().GetJoyCheatSleep();
}

// A freeze within a freeze counts from the start again.
void RateCheck::freeze() {
    MapManager& map = MapManager::getInstance();
    if (!map.GetJoyCheatSleep()) {
        map.SetJoyCheatSleep(true);
        AutoActionMgr& autoPlay = AutoActionMgr::getInstance();
        if (autoPlay.isRuning()) autoPlay.GiveUpMonsterWithTempBlock();
        if (LocalPlayer* player = RoleManager::getInstance().getLocalPlayer()) player->StopMove();
    }
    // Sent without waiting for the next period, and during a hold too, so that a reply can set the
    // start.
    sendTick(0);
    m_freezeStartPending = true;
}

void RateCheck::setReleaseWindow(int seconds) {
    m_holdTime = 0;
    m_releaseWindow = seconds;
}

void RateCheck::releaseAndHold(int seconds) {
    release();
    m_holdTime = std::max(seconds, 0);
}

void RateCheck::release() {
    // Makes the difference 0, so update doesn't release again.
    m_freezeNow = m_freezeStart;
    MapManager::getInstance().SetJoyCheatSleep(false);
}

void RateCheck::showFrameRate(float seconds) {
    constexpr int mostFrames = 61;
    const time_t now = time(nullptr), before = std::exchange(m_countedSecond, now);
    if (before != 0) ++m_countedFrames;
    if (now == before) return;
    const int frames = std::exchange(m_countedFrames, 0);
    // A gap of three seconds or more, as after a pause, says nothing about the frame rate and is
    // skipped.
    if (now - before >= 3) return;
    tm local{};
    localtime_r(&now, &local);
    showTip(engine::format("one ft = %f", seconds));
    showTip(engine::format("time  = %d  %d  %d  %d", frames, local.tm_hour, local.tm_min, local.tm_sec));
    if (frames > mostFrames) showTip("fast");
}
