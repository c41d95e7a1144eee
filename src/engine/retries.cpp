#include "engine/retries.h"

#include <curl/curl.h>

#include <algorithm>

#include "engine/main_loop.h"

namespace engine {

static constexpr double longestSilence = 30, firstPause = 0.5, longestPause = 8;  // seconds
static constexpr int mostRefusals = 4;

void Silence::begin() {
    m_start = std::min(m_start, MainLoop::getInstance().getTime());
}

bool Silence::isLong() const {
    return MainLoop::getInstance().getTime() - m_start >= longestSilence;
}

// Whether the same request may be answered in a moment.
static bool isPassing(int code, long status) {
    if (status > 0) return status >= 500 || status == 429;
    return code != CURLE_PEER_FAILED_VERIFICATION && code != CURLE_URL_MALFORMAT &&
           code != CURLE_UNSUPPORTED_PROTOCOL;
}

std::optional<double> Retries::next(int code, long status, Silence& silence) {
    const bool mayPass = isPassing(code, status);
    if (mayPass || code != CURLE_OK) {  // an answer may also have broken off
        silence.begin();
    } else {
        silence.end();
    }
    if (!mayPass) return ++m_refusals < mostRefusals ? std::optional(0.) : std::nullopt;
    return silence.isLong() ? std::nullopt : std::optional(nextPause());
}

double Retries::nextPause() {
    return std::min(firstPause * (1 << std::min(m_pauses++, 10)), longestPause);
}

}  // namespace engine
