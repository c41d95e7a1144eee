#include "engine/retries.h"

#include <curl/curl.h>

#include <algorithm>
#include <utility>

#include "engine/main_loop.h"

namespace engine {

static constexpr double longestSilence = 30, firstPause = 0.5, longestPause = 8;  // seconds
static constexpr int mostRefusals = 4;
static constexpr int shortestRest = 50, longestRest = 1000;  // milliseconds

void Line::came() {
    if (m_silence == never) return;
    m_silent += MainLoop::getInstance().getTime() - m_silence;
    m_silence = never;
}

void Line::failed() {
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
    const double now = MainLoop::getInstance().getTime();
    const bool standsStill = std::exchange(m_lastLook, now) == now;
    return m_step = standsStill ? std::clamp(2 * m_step, shortestRest, longestRest) : shortestRest;
}

// Whether the same request may be answered in a moment.
static bool isPassing(int code, long status) {
    if (status >= 400) return status >= 500 || status == 429;
    return code != CURLE_OK && code != CURLE_WRITE_ERROR && code != CURLE_URL_MALFORMAT &&
           code != CURLE_UNSUPPORTED_PROTOCOL;
}

// Waiting for a place or a connection isn't its trouble.
void Retries::begin(const Line& line) {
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
    if (isRefusal && ++m_refusals == mostRefusals) return std::nullopt;
    if (!mayPass) return 0;
    if (line.isLost() || line.getTime() - m_since >= longestSilence) return std::nullopt;
    // Where others have found the line silent, a file doesn't begin with the shortest pause.
    const double least = m_pauses == 0 ? std::min(line.getSilence(), longestPause) : 0;
    const double pause = std::max(nextPause(), least);
    m_due = line.getTime() + pause;
    return pause;
}

double Retries::nextPause() {
    return std::min(firstPause * (1 << std::min(m_pauses++, 10)), longestPause);
}

}  // namespace engine
