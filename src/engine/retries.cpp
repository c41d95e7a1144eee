/*
 * Decides whether and when a failed download is tried again. Line keeps a clock that stops during
 * a shared silence, Retries measures one file by that clock, and Rest paces whoever waits for
 * frames. A caller reports begin, came and next in turn; next gives the pause, or nothing to give
 * up.
 */
#include "engine/retries.h"

#include <curl/curl.h>

#include <algorithm>
#include <random>
#include <utility>

#include "engine/main_loop.h"

namespace engine {

static constexpr double longestSilence = 30, longestPause = 8;  // seconds
static constexpr int mostRefusals = 4;
static constexpr int shortestRest = 50, longestRest = 1000;  // milliseconds

void Line::came() {
    if (m_silence == never) return;
    // Failure at 10 and an answer at 25 add 15, so getTime goes on from where it stood.
    m_silent += MainLoop::getInstance().getTime() - m_silence;
    m_silence = never;
}

void Line::failed() {
    // Further failures keep the start of the silence.
    m_silence = std::min(m_silence, MainLoop::getInstance().getTime());
}

double Line::getSilence() const {
    return std::max(MainLoop::getInstance().getTime() - m_silence, 0.);
}

bool Line::isLost() const {
    return getSilence() >= longestSilence;
}

double Line::getTime() const {
    return std::min(m_silence, MainLoop::getInstance().getTime()) - m_silent;
}

int Rest::next() {
    const double time = MainLoop::getInstance().getTime();
    if (std::exchange(m_time, time) != time) m_seen = Clock::now();
    const auto still = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - m_seen);
    // Sleeping as long as the standstill has lasted roughly doubles it each time.
    return static_cast<int>(std::clamp<int64_t>(still.count(), shortestRest, longestRest));
}

// Whether the same request may be answered in a moment.
static bool isPassing(int code, long status) {
    if (status >= 400) return status >= 500 || status == 429;
    return code != CURLE_OK && code != CURLE_WRITE_ERROR && code != CURLE_URL_MALFORMAT &&
           code != CURLE_UNSUPPORTED_PROTOCOL;
}

bool isTurnedAway(int code, long status) {
    return isBusy(status) || (status == 0 && code != CURLE_OPERATION_TIMEDOUT);
}

// Waiting for a place or a connection isn't its trouble.
void Retries::begin(const Line& line) {
    // Due at 12 but begun at 15, m_since moves on by 3. Without a due time the wait is minus
    // infinity and counts as 0, so a second call changes nothing.
    const double waited = line.getTime() - std::exchange(m_due, never);
    m_since = std::min(m_since + std::max(waited, 0.), line.getTime());
}

void Retries::came(Line& line) {
    line.came();
    *this = {};
    begin(line);
}

std::optional<double> Retries::next(int code, long status, Line& line) {
    begin(line);  // when no connection came about
    const bool mayPass = isPassing(code, status);
    if (mayPass) {
        line.failed();
    } else if (status > 0) {
        line.came();
    }
    const bool isRefusal = !mayPass || (status >= 500 && !isBusy(status));
    // Busy answers and lost connections don't count here; only the 30 seconds below end those.
    if (isRefusal && ++m_refusals == mostRefusals) return std::nullopt;
    if (!mayPass) return 0;
    if (line.isLost() || line.getTime() - m_since >= longestSilence) return std::nullopt;
    // A host that serves others has time soon; where all have found it silent, no file hurries.
    const double first = isTurnedAway(code, status) ? 0.1 : firstPause;
    const double pause = nextPause(first, std::min(line.getSilence(), 1.));
    m_due = line.getTime() + pause;
    return pause;
}

double Retries::nextPause(double first, double least) {
    static thread_local std::minstd_rand chance{std::random_device()()};
    // From 0.5 the upper ends run 0.5, 1, 2, 4, 8, and the pause falls between half of that and
    // the whole. Capping the exponent keeps the shift from overflowing.
    const double most = std::clamp(first * (1 << std::min(m_pauses++, 10)), least, longestPause);
    return std::uniform_real_distribution(most / 2, most)(chance);
}

}  // namespace engine
