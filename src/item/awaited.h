// Requests whose answers don't say which of them they mean. The server answers in the order of asking.
#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "base/clock.h"

namespace item {

// Milliseconds after which a request counts as unanswered. Twice the silence that ends a connection in the
// world: a line that comes back before has delivered the request by then, since the pauses between the
// system's attempts double.
inline constexpr int64_t answerTimeout = 30'000;

template <class Request>
class Awaited {
public:
    // Drops the unanswered ones first, which would otherwise take this one's answer.
    void add(const Request& request) {
        const int64_t now = base::gameTime();
        std::erase_if(m_waiting, [now](const Entry& entry) { return now - entry.sent >= answerTimeout; });
        m_waiting.push_back({request, now});
    }

    // The request that an answer belongs to; none for an answer that nobody waits for.
    std::optional<Request> take() {
        if (m_waiting.empty()) return std::nullopt;
        std::optional<Request> oldest = m_waiting.front().request;
        m_waiting.pop_front();
        return oldest;
    }

    void clear() { m_waiting.clear(); }

private:
    struct Entry {
        Request request;
        int64_t sent;
    };
    std::deque<Entry> m_waiting;
};

}  // namespace item
